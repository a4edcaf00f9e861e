// How the tower factory reads ".tower" files and modifiers. Keys are read in a fixed order, and the first required one
// that is missing ends the record.

#include "Game/Factories/Towers/TowerFactory.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Towers/TowerKeys.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/Aircraft.h"

namespace
{

constexpr const char* c_upgradeLooksFolder = "Assets/JSON/TowerSpriteUpgradeDefinitions/";

// Each key holds a pair of numbers that ReadStatPairs stores under the stat beside it, so a
// further stat of this form needs only a line here. The placement size is not in the table because
// it comes as two pairs under one key.
constexpr struct
{
    const char* key;
    TOWER_STAT stat;
} c_modifierStats[] = {{"Cost", STAT_COST},
                       {"TargetRange", STAT_TARGET_RANGE},
                       {"FireDelay", STAT_FIRE_DELAY},
                       {"Cooldown", STAT_COOLDOWN},
                       {"ProjectileLifetime", STAT_PROJECTILE_LIFETIME},
                       {"ProjectileCutOff", STAT_PROJECTILE_CUT_OFF},
                       {"StatusDuration", STAT_STATUS_DURATION},
                       {"StatusSpeedScale", STAT_STATUS_SPEED_SCALE},
                       {"WeaponTargetingArc", STAT_WEAPON_TARGETING_ARC},
                       {"CashPerPop", STAT_CASH_PER_POP},
                       {"Damage", STAT_DAMAGE},
                       {"MotionCurveLoops", STAT_MOTION_CURVE_LOOPS},
                       {"FireCount", STAT_FIRE_COUNT},
                       {"AbilityCooldown", STAT_ABILITY_COOLDOWN},
                       {"PoppingPower", STAT_POPPING_POWER},
                       {"AircraftSpeed", STAT_AIRCRAFT_SPEED},
                       {"ProjectileSpeed", STAT_PROJECTILE_SPEED}};

// [[...], [...]]: the list of path A, then that of path B.
template <class T> void ReadByPath(const JsonArray& lists, STowerInfo::ByPath<T>& out)
{
    // Replaces what a path had instead of adding to it. The outer list is read at positions 0 and
    // 1, one for each path.
    for (uint32_t path = 0; path < STowerInfo::c_Paths; ++path)
        out[path] = ElementAt<std::vector<T>>(lists, static_cast<int>(path));
}

// All of these keys are optional, and a missing one leaves the value that the aircraft was made
// with.
void ReadFlight(const JSON_PropertyReader& reader, const CTowerFactory& factory, SAircraftSettings& aircraft)
{
    TryGetFlagsAs(reader, aircraft.FlightMode, &factory, CTowerFactory::CATEGORY_FLIGHT_MODE, "InitialFlightMode");
    reader.TryGetValue(aircraft.TerminateAtEndOfPath, "TerminateAtEndOfPath");
    reader.TryGetValue(aircraft.AircraftRadius, "AircraftRadius");
    reader.TryGetValue(aircraft.AircraftSpeed, "AircraftSpeed");
    reader.TryGetValue(aircraft.FlightPathIndex, "DefaultFlightPath");
    AppendModes(reader, aircraft.AvailableFlightModes, factory, CTowerFactory::CATEGORY_FLIGHT_MODE,
                "AvailableFlightModes");
}

// Must run before ReadPlaceable and the looks, which both depend on IsAgent. That flag is read
// ahead of the required "TypeName", so it is known even when the name is missing.
void ReadIdentity(const JSON_PropertyReader& reader, const CTowerFactory& factory, STowerInfo& info)
{
    std::string typeName;
    reader.TryGetValue(info.prototype->IsAgent, "IsAgent");
    reader.GetValue(typeName, "TypeName");
    // A name that is not in the table gives type 0, by which CacheWeaponsForLevels knows a record
    // that it cannot use.
    info.prototype->Type = factory.GetTypeByName(typeName);
    reader.TryGetValue(info.newTower, "NewTower");
    reader.TryGetValue(info.hideWhenLocked, "HideWhenLocked");
    reader.TryGetValue(info.unlocksInGame, "UnlocksInGame");
}

// Mixes required and optional keys: GetValue and GetFlagsAs end the record when theirs is missing,
// TryGetValue keeps the prototype's value. What was read before the end stays.
void ReadArmament(const JSON_PropertyReader& reader, const CTowerFactory& factory, STowerInfo& info)
{
    STowerSettings& tower = *info.prototype;
    GetFlagsAs(reader, tower.TargetMode, &factory, CTowerFactory::CATEGORY_TARGET_MODE, "TargetingMode");
    reader.GetValue(tower.TargetIsWeaponOrigin, "TargetIsWeaponOrigin");
    reader.TryGetValue(tower.Duration, "Duration");
    reader.TryGetValue(tower.DestroyAfterPops, "DestroyAfterPops");
    reader.GetValue(info.defaultWeapons, "DefaultWeapons");
    reader.TryGetValue(tower.SlotsToFireOnPlimbEscape, "SlotsToFireOnPlimbEscape");
    reader.TryGetValue(tower.SlotsToFireEveryNShots, "SlotsToFireEveryNShots");
    reader.TryGetValue(tower.SlotsToFireOnDestroyAfterPops, "SlotsToFireOnDestroyAfterPops");
    reader.TryGetValue(tower.NumberOfShotsToFire, "NumberOfShotsToFire");
    reader.TryGetValue(tower.PlayAllAnimationsOnFire, "PlayAllAnimationsOnFire");
    reader.TryGetValue(tower.CanSpotForTowers, "CanSpotForTowers");
    reader.TryGetValue(info.activeWeaponSlots, "ActiveWeaponSlots");
    // An offset that is too short still takes its place: the list goes by slot.
    for (const JsonArray& offset : GetRows(reader, 0, "WeaponOffsets"))
        info.weaponOffsets.push_back(HasLength(offset.size(), 2, "WeaponOffsets") ? ToPair(offset) : CVec2());
}

// A missing key leaves the names, and so the cells, empty, which is no error: FindUpgradeCell then
// answers null.
void ReadUpgradeCells(const JSON_PropertyReader& reader, const CTowerFactory& factory, const char* key,
                      const char* texture, STowerInfo::ByPath<SSpriteInfo*>& cells)
{
    STowerInfo::ByPath<std::string> names;
    if (const JsonArray* lists = FindArray(reader, key))
        ReadByPath(*lists, names);
    for (uint32_t path = 0; path < STowerInfo::c_Paths; ++path)
        factory.LookUpSpriteInfos(cells[path], names[path], texture);
}

void ReadPrices(const JSON_PropertyReader& reader, const CTowerFactory& factory, STowerInfo& info)
{
    reader.GetValue(info.baseCost, "BaseCost");
    reader.GetValue(info.rankToUnlock, "RankToUnlock");
    reader.TryGetValue(info.popsToUnlock, "PopsToUnlock");
    // The lengths of these lists decide which upgrades exist, as IsValidUpgrade goes by them.
    // Prices, icons and avatars are matched to them by position only.
    ReadByPath(RequireArray(reader, "Upgrades"), info.upgradeNames);
    ReadByPath(RequireArray(reader, "UpgradePrices"), info.upgradePrices);
    ReadUpgradeCells(reader, factory, "UpgradeIcons", "upgrade_icons", info.upgradeIcons);
    ReadUpgradeCells(reader, factory, "UpgradeAvatars", "in_game_hud", info.upgradeAvatars);
}

// The list as a whole is optional, but an entry in it must have both values. An entry is added
// only once it is complete, so a broken one ends the record without leaving half a gateway.
void ReadGateways(const JSON_PropertyReader& reader, STowerInfo& info)
{
    STowerInfo::ByPath<JsonObject> entries;
    if (const JsonArray* lists = FindArray(reader, "UpgradeGateway"))
        ReadByPath(*lists, entries);
    for (uint32_t path = 0; path < STowerInfo::c_Paths; ++path)
    {
        for (const JsonObject& entry : entries[path])
        {
            SUpgradeGateway gateway;
            ReaderOf(entry).GetValue(gateway.rank, "Rank");
            ReaderOf(entry).GetValue(gateway.xp, "XP");
            info.upgradeGateways[path].push_back(gateway);
        }
    }
}

// The form of the footprint decides what is required: "PlacementRadius" when UseRadiusPlacement is
// set, otherwise both "PlacementW" and "PlacementH". The flag must be read before them.
void ReadPlacement(const JSON_PropertyReader& reader, STowerSettings& tower)
{
    reader.GetValue(tower.CanBePlacedInWater, "CanBePlacedInWater");
    reader.GetValue(tower.CanBePlacedOnLand, "CanBePlacedOnLand");
    reader.GetValue(tower.CanBePlacedOnPath, "CanBePlacedOnPath");
    reader.TryGetValue(tower.CanBeOverlapped, "CanBeOverlapped");
    reader.TryGetValue(tower.CanBePlacedMultipleTimes, "CanBePlacedMultipleTimes");
    reader.TryGetValue(tower.UseRadiusPlacement, "UseRadiusPlacement");
    if (tower.UseRadiusPlacement)
    {
        reader.GetValue(tower.PlacementRadius, "PlacementRadius");
        return;
    }
    reader.GetValue(tower.PlacementW, "PlacementW");
    reader.GetValue(tower.PlacementH, "PlacementH");
}

// What only a tower that the player places has. Agents are not bought or upgraded in a game.
void ReadPlaceable(const JSON_PropertyReader& reader, const CTowerFactory& factory, STowerInfo& info)
{
    reader.GetValue(info.icon, "Icon");
    reader.TryGetValue(info.frontEndAvatar, "FE_Avatar");
    // An agent's lists of upgrade names stay empty, so IsValidUpgrade refuses all of its upgrades.
    // Its gateways are still read below.
    if (!info.prototype->IsAgent)
        ReadPrices(reader, factory, info);
    ReadGateways(reader, info);
    reader.TryGetValue(info.aircraftList, "AircraftList");
    ReadPlacement(reader, *info.prototype);
}

void ReadBehaviour(const JSON_PropertyReader& reader, STowerInfo& info)
{
    CBaseTower& tower = *info.prototype;
    reader.GetValue(tower.CanTargetCamo, "CanTargetCamo");
    reader.GetValue(tower.RotatesToTarget, "RotatesToTarget");
    reader.TryGetValue(tower.FireWeaponAndDestroy, "FireWeaponAndDestroy");
    reader.TryGetValue(tower.FiresWeaponsInSequence, "FiresWeaponsInSequence");
    // A sequence in the file also sets one cursor for each of its steps to 0. Without the key both
    // stay as they are.
    ReadFiringSequence(reader, tower);
    reader.TryGetValue(tower.PlacementFiringSequence, "PlacementFiringSequence");
    reader.TryGetValue(tower.SkipFirstFrameWhenFiring, "SkipFirstFrameWhenFiring");
    reader.TryGetValue(tower.UseDefaultRangeCircle, "UseDefaultRangeCircle");
    reader.TryGetValue(tower.DefaultRangeSize, "DefaultRangeSize");
    reader.TryGetValue(tower.DontResetAnimation, "DontResetAnimation");
    reader.TryGetValue(tower.AnimationWeaponSlotIndex, "AnimationWeaponSlotIndex");
    reader.TryGetValue(tower.DrawWeaponsOnTop, "DrawWeaponsOnTop");
    reader.TryGetValue(tower.ConfirmLevel4FirstUpgrade, "ConfirmLevel4FirstUpgrade");
    // The record and the prototype hold the same answer; a change to one has to reach the other.
    info.confirmLevel4FirstUpgrade = tower.ConfirmLevel4FirstUpgrade;
    // Goes through a local because the angle is set by a method. Without the key the tower is
    // turned to 0.
    float angle = 0.0f;
    reader.TryGetValue(angle, "InitialAngle");
    tower.SetAngle(angle);
}

// Only the stats that the file names are written, so the rest keep what the modifier held before.
void ReadStatPairs(const JSON_PropertyReader& reader, CTowerStatModifier& modifier)
{
    // Shared by the reads below. Its value is used only after a read that succeeded, so no number
    // carries over from one key to the next.
    CVec2 pair;
    for (const auto& [key, stat] : c_modifierStats)
        if (TryGetPair(reader, pair, key))
            modifier.Stats[stat] = {pair.x, pair.y};
    // Written as a pair like the stats, but only the first number is used.
    if (TryGetPair(reader, pair, "DoublePierceChance"))
        modifier.DoublePierceChance = pair.x;
    const std::vector<JsonArray> sides = GetRows(reader, 2, "PlacementRect");
    // The key is looked for first, since a modifier without it is normal and its empty list should
    // not count as one of the wrong length. In [[1, 2], [3, 4]] the width gets 1 and 2, the height
    // 3 and 4.
    if (FindArray(reader, "PlacementRect") && HasLength(sides.size(), 2, "PlacementRect"))
    {
        modifier.Stats[STAT_PLACEMENT_W] = {ToPair(sides[0]).x, ToPair(sides[0]).y};
        modifier.Stats[STAT_PLACEMENT_H] = {ToPair(sides[1]).x, ToPair(sides[1]).y};
    }
}

// [given, value]
void ReadOverride(const JSON_PropertyReader& reader, std::optional<bool>& out, const char* key)
{
    // Has three outcomes: [true, false] forces the property off, [false, true] removes an override
    // whatever its second value, and a missing key leaves the present one alone.
    std::vector<bool> pair;
    if (TryGetTuple(reader, pair, 2, key))
        out = pair[0] ? std::optional<bool>(pair[1]) : std::nullopt;
}

// A missing key and a stage that does not load both leave the display that was there.
void ReadDisplay(const JSON_PropertyReader& reader, CTextureManager* textures, std::shared_ptr<CCompoundSprite>& out,
                 const char* key)
{
    std::string name;
    if (!reader.TryGetValue(name, key))
        return;
    if (SCompoundSprite* stage = LoadStage(textures, c_TowerSpriteFolder, name))
        out = MakeStageSprite(stage);
}

void ReadWeaponSwitches(const JSON_PropertyReader& reader, CTowerStatModifier& modifier)
{
    // A row is a number, a list of numbers and the switch: [0, [1, 2], false] turns off the
    // subtask addressed by 0 and the list 1, 2.
    for (const JsonArray& entry : GetRows(reader, 3, "EnabledSubtasks"))
        modifier.SetSubtaskEnabled({ElementAt<int>(entry, 0), ElementAt<std::vector<int>>(entry, 1)},
                                   ElementAt<bool>(entry, 2));
    // A list in the file replaces the earlier one, even when it is empty. Without the key the
    // earlier one stays, so the clearing depends on the key and not on the rows.
    if (FindArray(reader, "ActiveWeapon"))
        modifier.ActiveWeapon.clear();
    for (const JsonArray& entry : GetRows(reader, 2, "ActiveWeapon"))
        modifier.ActiveWeapon.push_back({ElementAt<int>(entry, 0), ElementAt<bool>(entry, 1)});
}

} // namespace

// Gives a record even for a broken file. The steps after the reading run in that case too, so the
// record has its target modes and building changes whatever was missing.
std::unique_ptr<STowerInfo> CTowerFactory::Create(const JsonObject& object)
{
    auto info = std::make_unique<STowerInfo>();
    bool isAircraft = false;
    // Read ahead of all else, because it decides the class of the prototype, which cannot be
    // changed afterwards.
    ReaderOf(object).TryGetValue(isAircraft, "IsAircraft");
    info->prototype = isAircraft ? std::make_unique<CAircraft>(0) : std::make_unique<CBaseTower>(0);
    info->prototype->IsAircraft = isAircraft;
    // Catches only missing or wrong properties. The record keeps the values read up to then, and
    // the others stay at their defaults.
    try
    {
        ReadTower(object, *info);
    }
    catch (const JSON_PropertyException& reason)
    {
        ReportBroken(reason);
    }
    // For towers that were built before this record was read, or taken over from a partner.
    AppendTargetModeFamily(info->selectableTargetModes, info->prototype->TargetMode);
    // Comes after the reading, which would otherwise overwrite the changes. There may be no
    // profile, and then the prototype stays as the file has it. Towers built from it start with
    // the first tier already applied.
    if (m_systems->profile)
        for (const std::string& building : m_systems->profile->Upgrades.Specialties)
            ApplySpecialtyTowerModifiers(info->prototype.get(), building, 1, false);
    return info;
}

// The order matters: ReadIdentity sets IsAgent for ReadPlaceable and for the looks. As the looks
// come last, a fault in them costs none of the values before.
void CTowerFactory::ReadTower(const JsonObject& object, STowerInfo& info) const
{
    const JSON_PropertyReader reader = ReaderOf(object);
    // AsAircraft gives null for an ordinary tower, which has no flight settings to fill.
    if (CAircraft* aircraft = info.prototype->AsAircraft())
        ReadFlight(reader, *this, *aircraft);
    ReadIdentity(reader, *this, info);
    ReadArmament(reader, *this, info);
    // Aircraft are not placed by the player, so their files need none of the icon, price and
    // placement keys that are required otherwise.
    if (!info.prototype->IsAircraft)
        ReadPlaceable(reader, *this, info);
    ReadBehaviour(reader, info);
    std::string name;
    // "DefaultSprite" is looked at only when there is no upgrade definition. UpdateSpriteGraphic
    // counts on this: a filled default sprite would hide the upgrade looks.
    if (reader.TryGetValue(name, "SpriteUpgradeDefinition"))
        ReadSpriteUpgradeDefinition(ReadJsonFile(c_upgradeLooksFolder + name), info);
    else if (reader.TryGetValue(name, "DefaultSprite"))
        info.defaultSprite.fill(name);
}

// Adds one entry for each name, null ones included, so that a position in `out` still equals the
// upgrade level. Without a texture manager all the entries are null.
void CTowerFactory::LookUpSpriteInfos(std::vector<SSpriteInfo*>& out, const std::vector<std::string>& names,
                                      const std::string& texture) const
{
    CTextureManager* textures = GetTextureManager();
    for (const std::string& name : names)
        out.push_back(textures ? textures->GetSpriteInfoPtr(texture, name) : nullptr);
}

// The modifier and the filter are independent: the filter is read from the object itself, not from
// "Modifier", and also when that is missing. The caller passes null when it has no filter.
void CTowerFactory::ReadStatModifier(const JsonObject& object, CTowerStatModifier* modifier,
                                     CTowerTargetingFilter* filter) const
{
    if (const JsonObject* changes = FindObject(ReaderOf(object), "Modifier"))
    {
        const JSON_PropertyReader reader = ReaderOf(*changes);
        ReadStatPairs(reader, *modifier);
        // This and the overrides below change the modifier only when their key is there, so values
        // set earlier can remain.
        TryGetFlagsAs(reader, modifier->TargetModeOverride, this, CATEGORY_TARGET_MODE, "TargetMode");
        ReadOverride(reader, modifier->CamoOverride, "CanTargetCamo");
        ReadOverride(reader, modifier->PopAllOverride, "CanPopAllPlimbs");
        ReadDisplay(reader, GetTextureManager(), modifier->Display, "Display");
        ReadDisplay(reader, GetTextureManager(), modifier->BaseDisplay, "BaseDisplay");
        ReadWeaponSwitches(reader, *modifier);
    }
    // The factory of slot 0 does this for either owner, as this method is not told whose tower it
    // is.
    if (filter)
        m_systems->weaponFactories[0]->ReadTargetingFilter(ReaderOf(object), *filter);
}
