// How a tower runs its weapons and finds their targets.

#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Weapons/WeaponInfo.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>

namespace
{

// A weapon that aims by itself looks from this far along the way to its muzzle, so that two of them can disagree about
// the closest Plimb.
constexpr float c_independentViewpoint = 0.1f;

constexpr SFilterCondition c_noCamo = {FILTER_STATUS_EFFECT, STATUS_CAMO, FILTER_EXCLUDE};

// A helicopter pad sees what its helicopter sees.
CBaseTower* GetLookout(CBaseTower& tower)
{
    // These conditions are put to the pad itself, not to its helicopter.
    if (!tower.IsActive || tower.IsExpired || !tower.CanSpotForTowers)
        return nullptr;
    if (tower.Type != TOWER_HELI_PILOT)
        return &tower;
    // A pad without a child tower sees nothing, and its empty list must not be asked for its
    // front.
    return tower.ChildTowers.empty() ? nullptr : tower.ChildTowers.front();
}

} // namespace

CWeaponSlot* CBaseTower::GetWeaponSlot(int32_t index) const
{
    // The sign is tested before the cast, so the -1 of FindWeaponSlotIndex gives null and not a
    // huge index.
    return index >= 0 && size_t(index) < WeaponSlots.size() ? WeaponSlots[size_t(index)].get() : nullptr;
}

CWeapon* CBaseTower::GetWeapon(int32_t index) const
{
    const CWeaponSlot* slot = GetWeaponSlot(index);
    return slot ? slot->GetWeapon() : nullptr;
}

// Fills the gap up to the index with empty slots: with one slot present, index 3 adds three. The
// slots live on the heap, so the reference stays valid when the vector grows later.
CWeaponSlot& CBaseTower::GetOrAddWeaponSlot(uint32_t index)
{
    while (WeaponSlots.size() <= index)
        WeaponSlots.push_back(std::make_unique<CWeaponSlot>(*this));
    return *WeaponSlots[index];
}

int32_t CBaseTower::FindWeaponSlotIndex(const CWeapon* weapon) const
{
    // The test for null matters, since a null weapon would otherwise match the first empty slot.
    for (size_t i = 0; weapon && i < WeaponSlots.size(); ++i)
        if (WeaponSlots[i]->GetWeapon() == weapon)
            return int32_t(i);
    return -1;
}

bool CBaseTower::IsSlotActive(int32_t index) const
{
    const CWeaponSlot* slot = GetWeaponSlot(index);
    // The slot's own flag is the starting value, which the modifiers may overrule either way. They
    // are not asked about a slot that doesn't exist.
    return slot && Modifiers.IsWeaponSlotActive(slot->IsEnabled, index, slot);
}

bool CBaseTower::IsWeaponActive(const CWeapon* weapon) const
{
    return IsSlotActive(FindWeaponSlotIndex(weapon));
}

// For sequences, the weapon under each cursor is refreshed and the others keep their flag until
// ProcessSlot reaches them.
void CBaseTower::RefreshWeaponEnables()
{
    const auto refresh = [this](int32_t index)
    {
        if (CWeapon* weapon = GetWeapon(index))
            weapon->IsEnabled = IsSlotActive(index);
    };
    if (!FiresWeaponsInSequence)
    {
        for (int32_t i = 0; i < std::ssize(WeaponSlots); ++i)
            refresh(i);
        return;
    }
    // New sequences start at cursor 0, while those already there keep their place.
    FiringSequenceCursor.resize(FiringSequence.size());
    for (size_t i = 0; i < FiringSequence.size(); ++i)
        if (FiringSequenceCursor[i] < FiringSequence[i].size())
            refresh(FiringSequence[i][FiringSequenceCursor[i]]);
}

void CBaseTower::RefreshWeapons()
{
    for (const auto& slot : WeaponSlots)
        if (CWeapon* weapon = slot->GetWeapon())
            weapon->AnnounceManualWeapon();
}

void CBaseTower::PayOut()
{
    if (!IsLocal()) // his own machine pays the partner
        return;
    for (const auto& slot : WeaponSlots)
        if (CWeapon* weapon = slot->GetWeapon())
            weapon->CollectMoney();
}

void CBaseTower::FireWithoutTarget(CWeapon& weapon)
{
    // Drops whatever target an earlier update left, so that the shot isn't aimed at it.
    weapon.Target = nullptr;
    weapon.Fire();
}

// Fires whatever state the weapon is in and starts no cooldown, unlike the shots in OnPlimbEscaped
// and FireEveryNShotsVolley.
void CBaseTower::FireWeaponsNow()
{
    if (!IsInPlay)
        return;
    for (const int32_t index : PlacementFiringSequence)
        if (CWeapon* weapon = GetWeapon(index); weapon && !weapon->IsDisabledByTargetMode())
            FireWithoutTarget(*weapon);
}

void CBaseTower::OnPlimbEscaped(CPlimb* plimb)
{
    for (const int32_t index : SlotsToFireOnPlimbEscape)
    {
        CWeapon* weapon = GetWeapon(index);
        if (!weapon || !weapon->IsEnabled)
            continue;
        // The target is set even if the weapon is still cooling down and can't fire at it now.
        weapon->Target = plimb;
        if (weapon->State != WEAPON_STATE_READY)
            continue;
        weapon->Fire();
        weapon->StartCooldown();
    }
}

void CBaseTower::FireEveryNShotsVolley()
{
    if (SlotsToFireEveryNShots.empty() || ShotCounter < NumberOfShotsToFire)
        return;
    for (const int32_t index : SlotsToFireEveryNShots)
        if (CWeapon* weapon = GetWeapon(index); weapon && weapon->State == WEAPON_STATE_READY)
        {
            weapon->Fire();
            weapon->StartCooldown();
        }
    // Shots beyond the threshold are not carried over: with a threshold of 5, a count of 7 also
    // goes back to 0. A weapon that wasn't ready misses this volley.
    ShotCounter = 0;
}

// Updates each filled slot and adds its shots to ShotCounter. The result tells whether any weapon
// aims by itself, not whether one fired.
bool CBaseTower::ProcessAllSlots(const SGameTime& time)
{
    bool anyIndependent = false;
    for (int32_t i = 0; i < std::ssize(WeaponSlots); ++i)
        if (const CWeapon* weapon = GetWeapon(i))
        {
            anyIndependent |= weapon->TargetsIndependently;
            ShotCounter += ProcessSlot(time, i);
        }
    return anyIndependent;
}

bool CBaseTower::ProcessSequences(const SGameTime& time)
{
    bool anyIndependent = false;
    FiringSequenceCursor.resize(FiringSequence.size());
    for (size_t i = 0; i < FiringSequence.size(); ++i)
    {
        const std::vector<int32_t>& sequence = FiringSequence[i];
        uint32_t& cursor = FiringSequenceCursor[i];
        // Also skips an empty sequence, which keeps the modulo below from dividing by zero.
        if (cursor >= sequence.size())
            continue;
        const CWeapon* weapon = GetWeapon(sequence[cursor]);
        // ProcessSlot dereferences the weapon, so an empty slot must be caught first. It also
        // refreshes IsEnabled, which the test for moving on reads afterwards.
        const bool fired = weapon && ProcessSlot(time, sequence[cursor]);
        ShotCounter += fired;
        anyIndependent |= weapon && weapon->TargetsIndependently;
        // Moves on after a shot, or past a slot that can't fire, so that it doesn't block the
        // sequence. A weapon that is merely cooling down or has no target keeps its turn. In a
        // sequence of three, cursor 2 goes to (2 + 1) % 3 = 0. There is one step per update, so
        // passing a disabled weapon costs one update.
        if (fired || !weapon || !weapon->IsEnabled || weapon->IsOutOfAmmo())
            cursor = (cursor + 1) % uint32_t(sequence.size());
    }

    // Abilities cool down beside the sequences.
    for (int32_t i = 0; i < std::ssize(WeaponSlots); ++i)
        if (const CWeapon* weapon = GetWeapon(i); weapon && weapon->ManuallyFired)
            ProcessSlot(time, i);
    return anyIndependent;
}

bool CBaseTower::ProcessSlot(const SGameTime& time, int32_t index)
{
    CWeapon& weapon = *GetWeapon(index);
    weapon.IsEnabled = IsSlotActive(index);
    return UpdateWeapon(time, weapon);
}

bool CBaseTower::UpdateWeapon(const SGameTime& time, CWeapon& weapon)
{
    if (FireWeaponAndDestroy)
        weapon.Fire();

    // Sight of camo borrowed from a spotter holds for this one weapon's Update. It is put back
    // afterwards, together with SpottingTower, or the next weapon would inherit both.
    const bool ownCamoSight = CanTargetCamo;
    if (!GameSystems || !GameSystems->plimbManager || !weapon.HasUseForTarget(time.frameTime))
        weapon.Target = nullptr;
    else if (ChooseTarget(weapon))
        CanTargetCamo = true;

    const bool fired = weapon.Update(time);
    CanTargetCamo = ownCamoSight;
    SpottingTower = nullptr;
    return fired;
}

// Sets the weapon's target and returns whether camo sight must be lent for the shot, which is not
// the same as whether a target was found.
bool CBaseTower::ChooseTarget(CWeapon& weapon)
{
    CPlimbManager& plimbs = *GameSystems->plimbManager;
    if (plimbs.GetObjects().empty())
    {
        weapon.Target = nullptr;
        return false;
    }

    const bool seesCamo = weapon.CanDetectCamo();
    // m_queryFilter is a member and still holds the conditions of the weapon before, so it is
    // filled afresh for each one.
    if (weapon.Info)
        m_queryFilter = weapon.Info->targetingFilter;
    else
        m_queryFilter.Clear();
    if (!seesCamo)
        m_queryFilter.MaskConditions.push_back(c_noCamo);
    const CPlimbManager::CFilterScope scope(plimbs, m_queryFilter);

    CVec2 origin = GetXY();
    // With the tower at x = 100 and the muzzle at x = 130, the search starts from x = 103.
    if (weapon.TargetsIndependently)
        origin += c_independentViewpoint * (weapon.GetFirePosition() - GetXY());
    CPlimb* target = FindTarget(weapon, origin, Modifiers.TargetRange(weapon.TargetRange));
    if (!target && weapon.CanSpotFromOtherTowers)
        target = FindTargetBySpotters(weapon, seesCamo);
    weapon.Target = target;
    // SpottingTower is still null when the tower found the target itself, because UpdateWeapon
    // clears it after each weapon.
    return !seesCamo && SpottingTower && SpottingTower->CanDetectCamo();
}

CPlimb* CBaseTower::FindTargetBySpotters(const CWeapon& weapon, bool seesCamo)
{
    // Sorts a copy, so the manager's own list keeps its order. Neighbours at equal distance stay
    // in that order, and squared distances are enough to compare.
    std::vector<CBaseTower*> neighbours = GameSystems->towerManager->GetObjects();
    std::ranges::stable_sort(neighbours, {},
                             [this](const CBaseTower* t) { return (t->GetXY() - GetXY()).LengthSquared(); });

    for (CBaseTower* neighbour : neighbours)
    {
        // The tower itself is left out, since its own search has just failed.
        CBaseTower* lookout = neighbour == this ? nullptr : GetLookout(*neighbour);
        if (!lookout)
            continue;
        const bool lendsCamoSight = !seesCamo && lookout->CanDetectCamo();
        if (lendsCamoSight)
            m_queryFilter.RemoveMaskCondition(c_noCamo);
        // The nearest neighbour that sees a suitable target settles it; targets of different
        // neighbours are not compared. The search uses the lookout's position and range, not those
        // of the weapon.
        if (CPlimb* target = FindTarget(weapon, lookout->GetXY(), lookout->GetEffectiveRange()))
        {
            SpottingTower = lookout;
            return target;
        }
        // The condition must return before the next neighbour's turn, or one that can't see camo
        // would search as if it could.
        if (lendsCamoSight)
            m_queryFilter.MaskConditions.push_back(c_noCamo);
    }
    return nullptr;
}

CPlimb* CBaseTower::FindTarget(const CWeapon& weapon, CVec2 origin, float range) const
{
    const CPlimbManager& plimbs = *GameSystems->plimbManager;
    // A weapon with a mode of its own ignores the tower's.
    switch (weapon.HasSelfTargetMode ? int32_t(weapon.SelfTargetMode) : TargetMode)
    {
    case TARGET_FIRST:
        return plimbs.GetFirstPlimbInRadius(origin, range);
    case TARGET_LAST:
        return plimbs.GetLastPlimbInRadius(origin, range);
    case TARGET_CLOSE:
    case TARGET_ANY_IN_RANGE:
        return plimbs.GetClosestPlimbInRadius(origin, range);
    case TARGET_STRONG:
        return plimbs.GetStrongestPlimbInRadius(origin, range);
    case TARGET_ANY:
    case TARGET_MANUAL_ACTIVE:
    case TARGET_MANUAL_PASSIVE:
        // These modes look over the whole map, so origin and range play no part.
        return plimbs.GetFirstPlimb();
    case TARGET_ARC:
        return FindTargetInArc(weapon, origin, range);
    default:
        return nullptr;
    }
}

CPlimb* CBaseTower::FindTargetInArc(const CWeapon& weapon, CVec2 origin, float range) const
{
    std::vector<CPlimb*> inRange;
    GameSystems->plimbManager->GetPlimbsInRadius(origin, range, inRange);

    const float facing = ToRadians(GetAngle() - 90.0f);
    // HalfTargetingArc is half the arc, but the modifiers work on the full one. A half of 30
    // degrees goes in as 60, and if a modifier makes that 90, the limit is 45 to either side.
    float smallestAngle = ToRadians(0.5f * Modifiers.WeaponTargetingArc(2.0f * weapon.HalfTargetingArc));
    CPlimb* best = nullptr;
    for (CPlimb* plimb : inRange)
    {
        // Without the wrap, directions of 179 and -179 degrees would seem 358 apart instead of 2.
        const float angle = std::abs(WrapAngle(AngleOf(plimb->GetXY() - origin) - facing));
        // The limit shrinks to the best angle so far, so the Plimb nearest the facing wins, and
        // the first found wins a tie. One exactly on the edge of the arc is outside.
        if (angle < smallestAngle)
        {
            smallestAngle = angle;
            best = plimb;
        }
    }
    return best;
}

void CBaseTower::FaceIndependentWeapons()
{
    CVec2 sum;
    bool anyAims = false;
    for (int32_t i = 0; i < std::ssize(WeaponSlots); ++i)
    {
        const CWeapon* weapon = GetWeapon(i);
        if (weapon && weapon->Target && weapon->TargetsIndependently && weapon->RotatesToTarget && weapon->ShowRange &&
            !weapon->ManuallyFired && IsSlotActive(i))
        {
            // Each aim counts as a unit vector, whatever its length. Aims of (1, 0) and (0, 1) add
            // up to (1, 1), and the tower faces halfway between them.
            sum += CVec2(weapon->AimDirection).Normalise();
            anyAims = true;
        }
    }
    // With nobody aiming the tower keeps its angle, as a zero sum has no direction.
    if (anyAims)
        SetAngle(FacingAngle(sum));
}

CWeapon* CBaseTower::FindLongestRangedWeapon() const
{
    CWeapon* longest = nullptr;
    for (int32_t i = 0; i < std::ssize(WeaponSlots); ++i)
    {
        CWeapon* weapon = GetWeapon(i);
        if (!weapon || weapon->ManuallyFired || !weapon->ShowRange || !IsSlotActive(i))
            continue;
        // Ranges are compared as modified, and on a tie the lower slot stays.
        if (!longest || Modifiers.TargetRange(weapon->TargetRange) > Modifiers.TargetRange(longest->TargetRange))
            longest = weapon;
    }
    return longest;
}

float CBaseTower::GetEffectiveRange() const
{
    // The default range goes before any weapon's. Without it, a tower with no active weapon that
    // shows its range has a range of 0.
    if (UseDefaultRangeCircle)
        return Modifiers.TargetRange(DefaultRangeSize);
    const CWeapon* weapon = FindLongestRangedWeapon();
    return weapon ? Modifiers.TargetRange(weapon->TargetRange) : 0.0f;
}

bool CBaseTower::CanDetectCamo() const
{
    // Being in the crucible counts as the tower's own sight, and the modifiers have the last word.
    return Modifiers.CanTargetCamo(CanTargetCamo || IsInCrucible);
}
