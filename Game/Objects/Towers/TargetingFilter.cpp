/*
 * Reads the Plimb and tower properties that filter conditions ask about, and keeps the two
 * condition lists. Matches hands AllHold a reader, which it calls condition by condition until one
 * fails. A property that an object doesn't have reads as 0, so an include mask on it turns the
 * object away and an exclude mask lets it pass.
 */
#include "Game/Objects/Towers/TargetingFilter.h"

#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/BaseTower.h"

#include <algorithm>

void CTargetingFilter::AddCondition(FILTER_LIST list, const SFilterCondition& condition)
{
    if (list == FILTER_LIST_EXACT)
        ExactConditions.push_back(condition);
    else if (list == FILTER_LIST_MASK)
        MaskConditions.push_back(condition);
}

void CTargetingFilter::RemoveMaskCondition(const SFilterCondition& condition)
{
    // Only the first equal entry goes: a condition added twice stays in force until it is removed
    // twice, and one that isn't listed changes nothing.
    const auto found = std::ranges::find(MaskConditions, condition);
    if (found != MaskConditions.end())
        MaskConditions.erase(found);
}

void CTargetingFilter::Clear()
{
    ExactConditions.clear();
    MaskConditions.clear();
}

uint64_t CPlimbTargetingFilter::GetProperty(const CPlimb& plimb, uint32_t property)
{
    switch (property)
    {
    case FILTER_TYPE:
        return plimb.GetType();
    case FILTER_STATUS_EFFECT:
        return plimb.GetActiveEffects();
    case FILTER_STATUS_IMMUNITY:
        return plimb.statusImmunity;
    case FILTER_DAMAGE_IMMUNITY:
        return plimb.damageImmunity;
    case FILTER_ADDRESS:
        return reinterpret_cast<uintptr_t>(&plimb);
    case FILTER_ID:
        return static_cast<uint64_t>(plimb.GetUniqueId());
    case FILTER_UNDERGROUND:
        // The && turns the path flag into 0 or 1, which is what lets ExcludeUnderground test it
        // with a mask of 1.
        return (plimb.GetPathFlags() & POSITION_UNDERGROUND) && !plimb.IsVUVAClass();
    case FILTER_SMALL_UNDERGROUND:
        return (plimb.GetPathFlags() & (POSITION_UNDERGROUND | POSITION_HIDDEN)) && plimb.GetType() < PLIMB_GOLDEN;
    default:
        return 0;
    }
}

bool CPlimbTargetingFilter::Matches(const CPlimb& plimb) const
{
    return AllHold([&plimb](uint32_t property) { return GetProperty(plimb, property); });
}

void CPlimbTargetingFilter::ExcludeCamo()
{
    Exclude(FILTER_STATUS_EFFECT, STATUS_CAMO);
}

void CPlimbTargetingFilter::ExcludeUnderground()
{
    Exclude(FILTER_UNDERGROUND, 1);
    Exclude(FILTER_SMALL_UNDERGROUND, 1);
}

uint64_t CTowerTargetingFilter::GetProperty(const CBaseTower& tower, uint32_t property)
{
    return property == FILTER_TYPE ? tower.Type : 0;
}

bool CTowerTargetingFilter::Matches(const CBaseTower& tower) const
{
    return AllHold([&tower](uint32_t property) { return GetProperty(tower, property); });
}
