/*
 * Turns a boss's health into counts of sections and keeps the list of running abilities. The
 * concrete abilities take their section numbers from the base class, while the list owns them,
 * passes updates and draws on in the order they were added, and drops them by owner.
 */
#include "Game/Objects/Plimbs/Abilities/PlimbAbility.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Plimbs/Abilities/ShieldAbility.h"
#include "Game/Objects/Plimbs/Plimb.h"

// At least one section, or GetSectionsLost could return -1.
CPlimbAbility::CPlimbAbility(ePlimbAbilityKind kind, CGameSystemPointers* systems, CPlimb* plimb,
                             const SBossAttack& attack, int32_t sections)
    : m_plimb(plimb), m_systems(systems), m_sections(std::max(sections, 1)), m_level(attack.level), m_kind(kind),
      m_maximumHealth(attack.health > 0.0f ? attack.health : plimb->health)
{
}

// Late rounds give a boss more than its maximum.
float CPlimbAbility::GetHealthFraction() const
{
    return m_maximumHealth > 0.0f ? std::clamp(m_plimb->health / m_maximumHealth, 0.0f, 1.0f) : 0.0f;
}

int32_t CPlimbAbility::GetSectionsLost() const
{
    const float sections = static_cast<float>(m_sections);
    // The cut drops a section still in progress: 4 - 2.4 = 1.6 gives 1. At no health 4 is held to
    // 3.
    return std::min(static_cast<int32_t>(sections - GetHealthFraction() * sections), m_sections - 1);
}

int32_t CPlimbAbility::GetSectionsLeft() const
{
    return static_cast<int32_t>(GetHealthFraction() * static_cast<float>(m_sections));
}

void CPlimbAbilityList::RemoveOwnedBy(const CPlimb* plimb)
{
    std::erase_if(m_abilities, [plimb](const auto& ability) { return ability->GetPlimb() == plimb; });
}

void CPlimbAbilityList::UpdateAll(const SGameTime& time)
{
    // An index stays good when an Add during Update makes the vector move its storage.
    for (size_t i = 0; i < m_abilities.size(); ++i) // what a boss lets out may have abilities too
        m_abilities[i]->Update(time.frameTime);
}

void CPlimbAbilityList::DrawAll()
{
    for (const std::unique_ptr<CPlimbAbility>& ability : m_abilities)
        ability->Draw();
}

void CPlimbAbilityList::DrawAllAbove()
{
    for (const std::unique_ptr<CPlimbAbility>& ability : m_abilities)
        ability->DrawAbove();
}

std::vector<CShieldAbility*> CPlimbAbilityList::GetShieldAbilities() const
{
    std::vector<CShieldAbility*> shields;
    for (const std::unique_ptr<CPlimbAbility>& ability : m_abilities)
    {
        // The kind is what makes the cast below valid. The list keeps ownership of what it
        // returns.
        if (ability->GetKind() == PLIMB_ABILITY_SHIELD)
            shields.push_back(static_cast<CShieldAbility*>(ability.get()));
    }
    return shields;
}
