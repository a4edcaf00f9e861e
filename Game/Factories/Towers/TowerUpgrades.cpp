// How the tower factory applies a bought upgrade.

#include "Game/Factories/Towers/TowerFactory.h"

#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Towers/TowerKeys.h"
#include "Game/Factories/Towers/UpgradeFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/Weapons/Weapon.h"

namespace
{

// Bounds the keys that ReplaceWeapons looks up, "0" to "34". A weapon under a higher key is not
// read.
constexpr int c_replaceableSlots = 35;

void EnableNamedSlots(const JSON_PropertyReader& reader, CBaseTower& tower)
{
    std::vector<int> slots;
    reader.TryGetValue(slots, "EnableSlots");
    // Appended after the list has been read, so an upgrade may use both keys. Without "EnableSlot"
    // the -1 stays in the list, and the loop relies on GetWeaponSlot returning null for it.
    reader.TryGetValue(slots.emplace_back(-1), "EnableSlot");
    for (int index : slots)
        if (CWeaponSlot* slot = tower.GetWeaponSlot(index))
            slot->IsEnabled = true;
}

// A key that is absent leaves the tower's value alone, so an upgrade names only what it changes.
void ChangeTowerSettings(const JSON_PropertyReader& reader, CBaseTower& tower)
{
    reader.TryGetValue(tower.SkipFirstFrameWhenFiring, "SkipFirstFrameWhenFiring");
    reader.TryGetValue(tower.UseDefaultRangeCircle, "UseDefaultRangeCircle");
    reader.TryGetValue(tower.DrawWeaponsOnTop, "DrawWeaponsOnTop");
    // Goes through a local because the angle has to be set with SetAngle, and only when the key is
    // there.
    if (float angle = 0.0f; reader.TryGetValue(angle, "InitialAngle"))
        tower.SetAngle(angle);
    ChangeIndexList(reader, tower.PlacementFiringSequence, "PlacementFiringSequence");
    if (!reader.baseObject) // the rest needs a "Replace"
        return;
    reader.TryGetValue(tower.CanTargetCamo, "CanTargetCamo");
    reader.TryGetValue(tower.RotatesToTarget, "RotatesToTarget");
    reader.TryGetValue(tower.FiresWeaponsInSequence, "FiresWeaponsInSequence");
    reader.TryGetValue(tower.DontResetAnimation, "DontResetAnimation");
    // Read from the base object, not from the changes that the lines above use.
    ReadFiringSequence(ReaderOf(*reader.baseObject), tower);
}

} // namespace

// False means that the tower, the upgrade or its file is not there, or that reading threw. The
// upgrade's name comes from the tower's own definition, by path and level, and is then looked up
// in the type's file. The separate path argument is only handed on to the weapon factory.
bool CTowerFactory::ApplyUpgrade(const STowerInfo* info, CBaseTower* tower, SUpgradeReference upgrade, int path)
{
    if (!tower || !IsValidUpgrade(info, upgrade))
        return false;
    const std::string file = GetTypeName(tower->Type) + ".upgrades";
    const std::string& name = info->upgradeNames[upgrade.path][upgrade.level];
    if (!m_systems->upgradeFactory->GetInfo(file))
        return false;
    const SUpgradeInfo* found = m_systems->upgradeFactory->FindUpgrade(file, name);
    // A name that the file does not contain counts as an upgrade without effect, so the purchase
    // still succeeds.
    if (!found)
        return true;
    // The JSON is read only now, while it is being applied, so a bad key shows up here. Steps that
    // ran before the exception are not undone.
    try
    {
        // Both branches yield a vector by value, so the loop runs over a copy and later changes to
        // ChildTowers do not disturb it. An aircraft upgrade on a tower without aircraft does
        // nothing and returns true.
        for (CBaseTower* target : found->isAircraftUpgrade ? tower->ChildTowers : std::vector<CBaseTower*>{tower})
        {
            // An aircraft's weapons lie in its own folder, where their shots look for them.
            if (found->hasTowerUpgrade)
                ApplyTowerUpgrade(target, info, GetTypeName(target->Type), found->towerUpgrade);
            // Must follow the tower part, which may put new weapons into the slots. In the other
            // order the upgrade would go to weapons that are about to be replaced.
            ApplyWeaponParts(*target, *found, path, c_EverySlot);
        }
        return true;
    }
    catch (const JSON_PropertyException& reason)
    {
        QZLog("%s, %s: %s", file, name, reason.what());
        return false;
    }
}

// Shared by a purchase, which passes c_EverySlot, and by ReplaceWeapons, which passes the one slot
// that has a new weapon. An upgrade without a list has an empty one, so the second call needs no
// check.
void CTowerFactory::ApplyWeaponParts(CBaseTower& tower, const SUpgradeInfo& upgrade, int path, int slotFilter)
{
    if (upgrade.hasWeaponUpgrade)
        ApplyWeaponUpgrade(&tower, upgrade.weaponUpgrade, path, slotFilter);
    ApplyWeaponUpgradeList(&tower, upgrade, path, slotFilter);
}

void CTowerFactory::ApplyWeaponUpgradeList(CBaseTower* tower, const SUpgradeInfo& upgrade, int path, int slotFilter)
{
    for (const JsonObject& object : upgrade.weaponUpgrades)
        ApplyWeaponUpgrade(tower, object, path, slotFilter);
}

void CTowerFactory::ApplyWeaponUpgrade(CBaseTower* tower, const JsonObject& object, int path, int slotFilter)
{
    // Slot 0 is the default when neither key is present. "SlotIndex" wins over "SlotIndices",
    // which is then not read. With "SlotIndices" of 1 and 2 and a filter of 2, only the weapon in
    // slot 2 is upgraded.
    std::vector<int> slots = {0};
    if (!ReaderOf(object).TryGetValue(slots.front(), "SlotIndex"))
        ReaderOf(object).TryGetValue(slots, "SlotIndices");
    for (int slot : slots)
        if (slotFilter == c_EverySlot || slotFilter == slot)
            m_systems->GetWeaponFactory(tower->OwnerId)->ApplyUpgrade(tower->GetWeapon(slot), object, path);
}

// Weapons and enabled slots are read from the upgrade itself, everything after them from its
// changes. The info is that of the bought tower even when the tower is one of its aircraft,
// whereas typeName is the target's own.
void CTowerFactory::ApplyTowerUpgrade(CBaseTower* tower, const STowerInfo* info, const std::string& typeName,
                                      const JsonObject& object)
{
    if (const JsonObject* weapons = FindObject(ReaderOf(object), "Weapons"))
        ReplaceWeapons(*tower, *info, typeName, *weapons);
    // Comes after the weapons, because AddWeaponToSlot is given the active flag of the definition.
    // The upgrade's own wish must have the last word.
    EnableNamedSlots(ReaderOf(object), *tower);

    const std::optional<JSON_PropertyReader> reader = ReaderOfChanges(object);
    if (!reader)
        return;
    // Under a "Replace" the new aircraft take the place of the present ones, otherwise they join
    // them.
    if (std::vector<std::string> aircraft; reader->TryGetValue(aircraft, "Aircraft"))
        ReplaceAircraft(*tower, aircraft, reader->baseObject != nullptr);
    if (int32_t mode = TARGET_UNSET; TryGetFlagsAs(*reader, mode, this, CATEGORY_TARGET_MODE, "TargetingMode"))
    {
        // The mode's family is added first, so that the mode set next is among those the tower
        // offers.
        AppendTargetModeFamily(tower->AvailableTargetModes, mode);
        tower->TargetMode = mode;
        if (!m_buildingForCache)
            tower->FireWeaponsNow();
    }
    AppendModes(*reader, tower->AvailableTargetModes, *this, CATEGORY_TARGET_MODE, "AvailableTargetModes");
    ChangeTowerSettings(*reader, *tower);
    if (CAircraft* aircraft = tower->AsAircraft())
    {
        reader->TryGetValue(aircraft->AircraftSpeed, "AircraftSpeed");
        AppendModes(*reader, aircraft->AvailableFlightModes, *this, CATEGORY_FLIGHT_MODE, "AvailableFlightModes");
    }
}

// A new weapon catches up on all that was bought for its slot before, and goes on with the crop of a running round.
void CTowerFactory::ReplaceWeapons(CBaseTower& tower, const STowerInfo& info, const std::string& typeName,
                                   const JsonObject& weapons)
{
    // Named after the bought tower and not after typeName, since an aircraft's upgrades are listed
    // with its owner.
    const std::string file = GetTypeName(info.prototype->Type) + ".upgrades";
    for (int slot = 0; slot < c_replaceableSlots; ++slot)
    {
        std::string name;
        if (!ReaderOf(weapons).TryGetValue(name, std::to_string(slot)))
            continue;
        // An empty name takes the weapon out of the slot without a successor, while an absent key
        // leaves the slot as it is.
        if (name.empty())
        {
            if (CWeaponSlot* emptied = tower.GetWeaponSlot(slot))
                emptied->RetireWeapon();
            continue;
        }
        // Has to be fetched before AddWeaponToSlot changes what the slot holds. Its state is
        // needed further down.
        const CWeapon* const replaced = tower.GetWeapon(slot); // the tower keeps it
        CWeapon* const weapon =
            AddWeaponToSlot(&info, &tower, slot, info.IsSlotActive(static_cast<size_t>(slot)), name, typeName);
        if (!weapon)
            continue;
        // Replays path by path, not in the order of purchase: with levels 2 and 1 it applies A1,
        // A2, then B1. The slot as filter keeps these upgrades from being applied a second time to
        // weapons that were not replaced.
        for (uint32_t path = 0; path < STowerInfo::c_Paths; ++path)
        {
            const std::vector<std::string>& names = info.upgradeNames[path];
            // The level is signed and the index is not, hence cmp_less. Only levels below the
            // tower's count are replayed; the weapon parts of the upgrade being bought come from
            // ApplyUpgrade afterwards.
            for (size_t level = 0; level < names.size() && std::cmp_less(level, tower.GetUpgradeLevel(path)); ++level)
                if (const SUpgradeInfo* owned = m_systems->upgradeFactory->FindUpgrade(file, names[level]))
                    ApplyWeaponParts(tower, *owned, static_cast<int>(path), slot);
        }
        // Both weapons must be of the kind that fires on round start, or the old progress would
        // mean nothing to the new one. Copied after the replay, so the running values win over
        // whatever the upgrades set.
        if (replaced && replaced->AllowFiringOnlyOnRoundStart && weapon->AllowFiringOnlyOnRoundStart)
        {
            weapon->RemainingAmmo = replaced->RemainingAmmo;
            weapon->CooldownTime = replaced->CooldownTime;
            weapon->State = replaced->State;
            weapon->Timer = replaced->Timer;
        }
    }
}

void CTowerFactory::ReplaceAircraft(CBaseTower& tower, const std::vector<std::string>& names, bool dismissPresent)
{
    if (dismissPresent)
        tower.CBaseTower::RemoveChildren(); // an aircraft itself stays with its owner
    for (const std::string& name : names)
        AddChildAircraft(&tower, name);
    // Runs once after all have been added, so the reset covers the new aircraft together with any
    // that stayed.
    if (!m_buildingForCache)
        tower.ResetChildAircraft();
}
