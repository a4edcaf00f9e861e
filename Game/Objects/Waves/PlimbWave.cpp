/*
 * Spawns the plimbs of one wave at even intervals. Update runs the clock and calls SpawnPlimb when
 * an interval is full, which makes a plimb, adds the wave's effects and hands it to the manager
 * until the count is used up.
 */
#include "Game/Objects/Waves/PlimbWave.h"

#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Waves/RoundManager.h"

// The clock starts below zero to wait for the start time. With a start of 2 s, 10 s and 5 plimbs,
// the interval is 2 s: the first comes at 4 s, the last at 12 s.
CPlimbWave::CPlimbWave(const SWaveInfo& info, CGameSystemPointers* systems)
    : m_systems(systems), m_info(info), m_remaining(info.count), m_elapsed(-info.startTime)
{
    if (info.count != 0)
        m_interval = info.duration / static_cast<float>(info.count);
    else
        QZLog("Wave has been told to spawn 0 plimbs");
}

void CPlimbWave::Update(float frameTime)
{
    m_elapsed += frameTime;
    if (m_elapsed < m_interval)
        return;
    SpawnPlimb();
    // Subtracted, not zeroed, so the rest of a frame counts towards the next plimb. A long frame's
    // backlog is worked off one plimb per update.
    m_elapsed -= m_interval;
}

void CPlimbWave::SpawnPlimb()
{
    if (!m_systems || m_remaining == 0)
        return;
    // Counted before the plimb is made, so a failed one is not tried again.
    --m_remaining;
    CPlimbFactory& factory = *m_systems->plimbFactory;
    std::unique_ptr<CPlimb> plimb = factory.Instantiate(factory.GetInfoByType(m_info.kind), 0);
    if (!plimb)
        return;

    if (m_info.camo)
        plimb->AddStatusEffect(std::make_unique<CCamoStatusEffect>());
    if (m_info.regen)
        plimb->AddStatusEffect(std::make_unique<CRegenStatusEffect>());
    if (IsFreeplay())
        plimb->AddStatusEffect(std::make_unique<CFreeplayStatusEffect>());
    m_systems->plimbManager->Add(plimb.release());
}

// An endless mode has a negative target, and so no last round to be beyond.
bool CPlimbWave::IsFreeplay() const
{
    const CGameRules* const rules = m_systems->gameRules;
    return rules && rules->targetRound >= 0 && m_systems->roundManager->GetRoundNumber() > rules->targetRound;
}
