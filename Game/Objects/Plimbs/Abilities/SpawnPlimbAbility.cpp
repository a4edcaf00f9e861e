#include "Game/Objects/Plimbs/Abilities/SpawnPlimbAbility.h"

#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"

namespace
{

// Each comes out this much further behind the boss than the one before.
constexpr float c_spawnSpacing = 5.0f;

} // namespace

CSpawnPlimbAbility::CSpawnPlimbAbility(CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack,
                                       int32_t sections, std::vector<uint32_t> spawns)
    : CPlimbAbility(PLIMB_ABILITY_SPAWN, systems, plimb, attack, sections), m_sectionsLeft(GetSectionsLeft()),
      m_spawns(std::move(spawns))
{
}

// The first scratch leaves one whole section less, but crosses no boundary.
void CSpawnPlimbAbility::Update(float)
{
    for (const int32_t now = GetSectionsLeft(); m_sectionsLeft > now; --m_sectionsLeft)
    {
        if (m_sectionsLeft != m_sections)
            Spawn(m_sections - m_sectionsLeft - 1);
    }
}

void CSpawnPlimbAbility::Spawn(int32_t index)
{
    const uint32_t* const type = GetEntry(m_spawns, index);
    CPlimbFactory& factory = *m_systems->plimbFactory;
    std::unique_ptr<CPlimb> plimb = type ? factory.Instantiate(factory.GetInfoByType(*type), 0) : nullptr;
    if (!plimb)
        return;
    plimb->distance = m_plimb->distance - c_spawnSpacing * static_cast<float>(index);
    m_systems->plimbManager->Add(plimb.release());
}
