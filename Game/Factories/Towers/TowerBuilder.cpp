// How the tower factory builds a tower for a player.

#include "Game/Factories/Towers/TowerFactory.h"

#include "Framework/Math/Conversions.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerKeys.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <span>

namespace
{

constexpr float c_villageRange = 104.0f;

// What a player brings from the town into a game.
struct SLoadout
{
    std::vector<std::pair<std::string, int32_t>> buildings; // and their tiers
    std::vector<std::pair<std::string, uint32_t>> labItems; // and their values
};

SLoadout GetOwnLoadout(const CPlayerProfileV1* profile)
{
    SLoadout loadout;
    if (!profile)
        return loadout;
    for (const std::string& name : profile->Upgrades.Specialties)
        loadout.buildings.emplace_back(name, profile->GetSpecialtyBuildingLevel(name));
    for (const std::string& name : profile->LabItems)
    {
        const auto value = profile->Levels.Lab.find(name);
        loadout.labItems.emplace_back(name, value == profile->Levels.Lab.end() ? 0 : ClampToUnsigned(value->second));
    }
    return loadout;
}

// Names and numbers came over the network as separate lists, which need not be equally long.
SLoadout GetPartnerLoadout(const SCoopPartner& partner)
{
    // A missing number counts as 0, and surplus numbers are ignored.
    const auto numberAt = [](const std::vector<uint32_t>& numbers, size_t i)
    { return i < numbers.size() ? numbers[i] : 0; };
    SLoadout loadout;
    for (size_t i = 0; i < partner.Specialties.size(); ++i)
        loadout.buildings.emplace_back(partner.Specialties[i], numberAt(partner.SpecialtyLevels, i));
    for (size_t i = 0; i < partner.LabItems.size(); ++i)
        loadout.labItems.emplace_back(partner.LabItems[i], numberAt(partner.LabItemValues, i));
    return loadout;
}

std::unique_ptr<CBaseTower> CopyPrototype(CBaseTower& prototype, int owner)
{
    std::unique_ptr<CBaseTower> tower;
    // The class must follow the prototype, since aircraft have settings of their own. Both
    // assignments copy the settings part and nothing else; the modifiers are added afterwards by
    // Instantiate.
    if (const CAircraft* original = prototype.AsAircraft())
    {
        auto aircraft = std::make_unique<CAircraft>(owner);
        static_cast<SAircraftSettings&>(*aircraft) = *original;
        tower = std::move(aircraft);
    }
    else
    {
        tower = std::make_unique<CBaseTower>(owner);
    }
    static_cast<STowerSettings&>(*tower) = prototype;
    return tower;
}

// A modifier may give the tower another mode to start with; the definition's stays on offer.
std::vector<int32_t> ChooseTargetModes(CBaseTower& tower)
{
    std::vector<int32_t> selectable;
    // Needs the modifiers to be in place. If they turn mode 1 into 4, the tower starts with 4, and
    // 1 heads the list, followed by what the family of 4 adds.
    const int32_t mode = tower.Modifiers.TargetMode(tower.TargetMode);
    if (mode != tower.TargetMode)
        selectable.push_back(tower.TargetMode);
    tower.TargetMode = mode;
    AppendTargetModeFamily(selectable, mode);
    return selectable;
}

} // namespace

std::unique_ptr<CBaseTower> CTowerFactory::InstantiateTower(const std::string& name, int owner)
{
    return InstantiateByName(name, owner);
}

// Builds in a fixed order: settings, modifiers of buildings and lab, target mode, weapons,
// aircraft, sprite. The target mode is worked out from the modifiers, so those come first; the
// buildings' weapon modifiers come last, because the weapons must exist by then. The owner decides
// whose loadout counts, the profile's or the one the partner sent.
std::unique_ptr<CBaseTower> CTowerFactory::Instantiate(STowerInfo* info, int owner)
{
    if (!info)
        return nullptr;
    std::unique_ptr<CBaseTower> tower = CopyPrototype(*info->prototype, owner);
    tower->SetGameSystems(m_systems);

    const CGameProfile* game = m_systems->currentGame;
    // Without a running game there is no partner, and the profile's loadout is used.
    const bool isPartners = game && owner != game->m_coopRole;
    const SLoadout loadout = isPartners ? GetPartnerLoadout(game->m_partner) : GetOwnLoadout(m_systems->profile);
    // The prototype has the first tiers of this player's buildings. The partner's machine has his there, and both must
    // arrive at the same modifiers in the same order.
    if (isPartners)
        for (const auto& [building, tier] : loadout.buildings)
            ApplySpecialtyTowerModifiers(tower.get(), building, 1, false);
    else
        tower->Modifiers.AddModifiersOf(info->prototype->Modifiers);
    // Adds what lies between the first tier and the drawback, which are already in: II and III for
    // a chain of I, II, III, X.
    for (const auto& [building, tier] : loadout.buildings)
        ApplySpecialtyTowerModifiers(tower.get(), building, tier, true);
    if (tower->Type == TOWER_MONKEY_VILLAGE)
    {
        CTowerStatModifier reach;
        reach.Stats[STAT_TARGET_RANGE].Addition = c_villageRange;
        tower->Modifiers.AddModifier(reach, c_loadoutSlot);
    }
    for (const auto& [item, value] : loadout.labItems)
        ApplyLabModifier(tower.get(), item, value);
    // Needed for the partner's towers too, as it also sets the tower's own mode.
    std::vector<int32_t> targetModes = ChooseTargetModes(*tower);
    if (!isPartners) // his buildings have no say in what this player's towers offer
        info->selectableTargetModes = std::move(targetModes);

    const std::string typeName = GetTypeName(tower->Type);
    // A slot with an empty name is passed over, and the later ones keep their numbers.
    for (size_t slot = 0; slot < info->defaultWeapons.size(); ++slot)
        if (!info->defaultWeapons[slot].empty())
            AddWeaponToSlot(info, tower.get(), static_cast<int>(slot), info->IsSlotActive(slot),
                            info->defaultWeapons[slot], typeName);
    for (const std::string& aircraft : info->aircraftList)
        AddChildAircraft(tower.get(), aircraft);
    UpdateSpriteGraphic(tower.get(), info);
    tower->SetAngle(info->prototype->GetAngle());
    // Here the whole chain is used: the weapons are new, and the modifiers taken from the
    // prototype were those of the tower.
    for (const auto& [building, tier] : loadout.buildings)
        ApplySpecialtyWeaponModifiers(tower.get(), building, tier);
    return tower;
}

CWeapon* CTowerFactory::AddWeaponToSlot(const STowerInfo* info, CBaseTower* tower, int slot, bool enabled,
                                        const std::string& weaponName, const std::string& typeName)
{
    if (!tower || !m_systems || slot < 0)
        return nullptr;
    // The owner decides which factory is asked, and the tower's type is the first part of the
    // weapon's name. No slot is touched until the weapon is there, so a failure leaves the tower
    // as it was.
    std::unique_ptr<CWeapon> weapon =
        m_systems->GetWeaponFactory(tower->OwnerId)->InstantiateByName(typeName + "/" + weaponName, tower->OwnerId);
    if (!weapon)
        return nullptr;
    weapon->GameSystems = m_systems;
    weapon->SetTower(tower, !m_buildingForCache);
    const auto index = static_cast<uint32_t>(slot);
    // There may be fewer offsets than weapons; a weapon beyond them keeps the offset it has.
    if (info && index < info->weaponOffsets.size())
        weapon->Offset = info->weaponOffsets[index];
    CWeaponSlot& place = tower->GetOrAddWeaponSlot(index);
    place.IsEnabled = enabled;
    place.SetWeapon(std::move(weapon));
    // The slot has taken over the weapon; the caller gets a plain pointer to it.
    return place.GetWeapon();
}

CBaseTower* CTowerFactory::AddChildAircraft(CBaseTower* tower, const std::string& name, const std::string& extension)
{
    if (!tower || !m_systems)
        return nullptr;
    STowerInfo* info = GetInfo(name + extension);
    // The result of AsAircraft is used below without a test, so other towers must be turned away
    // here.
    if (!info || !info->prototype->IsAircraft)
        return nullptr;
    // The aircraft goes through all of Instantiate with the tower's owner, so the same player's
    // loadout applies. Its own list of aircraft must not lead back to itself, or the calls would
    // never end.
    CAircraft* aircraft = Instantiate(info, tower->OwnerId).release()->AsAircraft();
    aircraft->SetOwnerTower(tower);
    if (tower->IsInPlay)
        m_systems->aircraftManager->Add(aircraft);
    else if (!m_buildingForCache)
        m_systems->aircraftManager->AddPreviewTower(aircraft);
    return aircraft;
}

void CTowerFactory::ApplySpecialtyTowerModifiers(CBaseTower* tower, const std::string& building, int32_t tier,
                                                 bool skipEnds)
{
    CSpecialtyInfo* info = m_systems->specialtyFactory->GetInfo(building);
    if (!tower || !info)
        return;
    // The span looks into the building's own list, so nothing in the loop may ask that building
    // for another chain.
    std::span<const SSpecialtyTierInfo* const> chain = info->GetTierChain(tier);
    // With two tiers or fewer nothing lies between the ends, and for an empty chain size - 2 would
    // wrap.
    if (skipEnds)
        chain = chain.size() > 2 ? chain.subspan(1, chain.size() - 2) : chain.first(0);
    for (const SSpecialtyTierInfo* inForce : chain)
        for (const STowerModifierInfo& entry : inForce->towerModifiers)
            if (entry.filter.Matches(*tower))
                tower->Modifiers.AddModifier(entry.modifier, c_loadoutSlot);
}

void CTowerFactory::ApplySpecialtyWeaponModifiers(CBaseTower* tower, const std::string& building, int32_t tier)
{
    CSpecialtyInfo* info = m_systems->specialtyFactory->GetInfo(building);
    if (!tower || !info)
        return;
    for (const SSpecialtyTierInfo* inForce : info->GetTierChain(tier))
    {
        for (const SWeaponSlotModifierInfo& entry : inForce->weaponModifiers)
        {
            // The tower may have no weapon in that slot; the entry then has no effect.
            CWeapon* weapon = tower->GetWeapon(static_cast<int32_t>(entry.slotIndex));
            if (weapon && entry.filter.Matches(*tower))
                weapon->SetEveryNthShotModifier(entry.period, entry.modifier);
        }
    }
}

void CTowerFactory::ApplyLabModifier(CBaseTower* tower, const std::string& item, uint32_t value)
{
    // Lab items are named without the extension, unlike the buildings.
    const SLabInfo* info = m_systems->labFactory->GetInfo(item + ".json");
    // Just the level reached counts, without those below it. A value under the first threshold
    // gives level 0, for which GetLevel returns null.
    const SLabLevelInfo* level = info ? info->GetLevel(info->GetLevelForValue(value)) : nullptr;
    if (tower && level && level->hasTowerModifier)
        tower->Modifiers.AddModifier(level->towerModifier, c_loadoutSlot);
}
