// The tower factory's vocabulary: types and modes by name, the Pro versions of agents, and the keys of their texts.

#include "Game/Factories/Towers/TowerFactory.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/TowerTypes.h"

namespace
{

// In the order of TOWER_TYPE. They are the names of files and folders too.
// clang-format off
const std::vector<std::string> c_towerTypeNames = {
    "TestTower", "DiruRidaze", "TackTower", "SniperMonkey", "BoomerangThrower", "NinjaMonkey", "BombTower",
    "IceTower", "GlueGunner", "MonkeyBuccaneer", "ZevivuZev", "SuperMonkey", "MonkeyApprentice", "MonkeyVillage",
    "BananaFarm", "MortarTower", "DartlingGun", "SpikeFactory", "HeliPilot", "RoadSpikes", "ExplodingPineapple",
    "MonkeyEngineer", "Plimbchipper", "RezadiDad", "MeerkatSpy", "MeerkatSpyPro", "TribalTurtle", "TribalTurtlePro",
    "PortableLake", "PortableLakePro", "Pontoon", "PontoonPro", "PlimbsdayDevice", "PlimbsdayDevicePro",
    "AngrySquirrel", "AngrySquirrelPro", "SuperMonkeyStorm", "SuperMonkeyStormPro", "BeeKeeper", "BeeKeeperPro",
    "PlimbberryBush", "PlimbberryBushPro", "Radadactyl", "RadadactylPro", "BananaFarmer", "BananaFarmerPro",
    "Tovanik", "TovanikPro", "WizardLord", "AcePlane", "AircraftCarrier", "PhoenixPlane", "SuperPhoenixPlane",
    "SupplyDropPlane", "HeliPilotAircraft", "RadadactylPlane", "RadderdactylPlane", "MonkeyEngineerSentry",
    "MonkeyEngineerSentryTier4", "GameDummy"};
// clang-format on

constexpr const char* c_noVariant = "NA";
// Besides "NA", these are the values that IsNonProTower and IsProTower compare with.
constexpr const char* c_plainVariant = "NonPro";
// Also the ending by which AddNameTables recognises a pair, so a different word here would leave
// the agents without Pro versions.
constexpr const char* c_proVariant = "Pro";

// Path 0 gives A and path 1 gives B. The path is not checked.
char GetPathLetter(SUpgradeReference upgrade)
{
    return static_cast<char>('A' + upgrade.path);
}

} // namespace

// Builds three lists with the same order, so that one type flag finds its name, its variant and
// its counterpart at the same position.
void CTowerFactory::AddNameTables()
{
    // An agent is followed by its Pro version, whose name is its own and "Pro".
    std::vector<std::string> variants(c_towerTypeNames.size(), c_noVariant);
    // Each type starts as its own counterpart, and only the two of a pair are swapped.
    // "MeerkatSpy" at i - 1 and "MeerkatSpyPro" at i end up naming each other.
    std::vector<std::string> counterparts = c_towerTypeNames;
    for (size_t i = 1; i < c_towerTypeNames.size(); ++i)
    {
        // The whole name must match: "MonkeyEngineerSentryTier4" follows "MonkeyEngineerSentry"
        // but is no pair.
        if (c_towerTypeNames[i] != c_towerTypeNames[i - 1] + c_proVariant)
            continue;
        variants[i - 1] = c_plainVariant;
        variants[i] = c_proVariant;
        std::swap(counterparts[i - 1], counterparts[i]);
    }
    AddCategory(CATEGORY_TOWER_TYPE, c_towerTypeNames);
    // The position of a name decides the value it is read as, so the order here and in the lists
    // below must stay in step with the enums.
    AddCategory(CATEGORY_TARGET_MODE, {"First", "Last", "Close", "Strong", "AnyInRange", "Any", "ManualActive",
                                       "ManualPassive", "Arc", "None", "Submerge"});
    AddCategory(CATEGORY_PROPERTY, {"Type"});
    AddCategory(CATEGORY_FLIGHT_MODE,
                {"FollowPath", "Patrol", "FollowPlayer", "LockInPlace", "RedeployTower", "Pursuit"});
    AddCategory(CATEGORY_PRO_VARIANT, variants);
    AddCategory(CATEGORY_COUNTERPART, counterparts);
    CheckCounts(c_towerTypeNames.size(), c_towerTypeCount, "Tower Types");
}

// False for types outside the pairs too, whose variant is "NA". A false here does not mean that
// IsNonProTower is true.
bool CTowerFactory::IsProTower(uint64_t type) const
{
    return FlagsToString(CATEGORY_PRO_VARIANT, type) == c_proVariant;
}

bool CTowerFactory::IsNonProTower(uint64_t type) const
{
    return FlagsToString(CATEGORY_PRO_VARIANT, type) == c_plainVariant;
}

// True for both halves of a pair, so also for a type that is the Pro version itself.
bool CTowerFactory::HasProVersion(uint64_t type) const
{
    return IsProTower(type) || IsNonProTower(type);
}

uint64_t CTowerFactory::GetProVersion(uint64_t type) const
{
    return GetVersion(type, true);
}

uint64_t CTowerFactory::GetNonProVersion(uint64_t type) const
{
    return GetVersion(type, false);
}

// A type that is already the wanted version comes back unchanged; otherwise the counterpart's name
// is turned into its flag. Asked for the Pro version, MeerkatSpy gives MeerkatSpyPro, and
// MeerkatSpyPro gives itself.
uint64_t CTowerFactory::GetVersion(uint64_t type, bool pro) const
{
    if (HasProVersion(type))
        return IsProTower(type) == pro ? type : GetTypeByName(FlagsToString(CATEGORY_COUNTERPART, type));
    QZLog("Attempting to get pro version of unsupported tower: %s.", GetTypeName(type));
    return TOWER_NONE;
}

// The type name goes in as it is spelled in the table: "LOC_TackTower_TOWER". Renaming a type
// therefore means renaming its text keys.
std::string CTowerFactory::GetTowerNameLocKey(uint64_t type) const
{
    return StringHelper::Format("LOC_%s_TOWER", GetTypeName(type));
}

std::string CTowerFactory::GetTowerName(uint64_t type) const
{
    return m_systems->loc->GetText(GetTowerNameLocKey(type));
}

std::string CTowerFactory::GetTowerNameCaps(uint64_t type) const
{
    // The capitals are a text of their own, not made from the plain name.
    return m_systems->loc->GetText(StringHelper::Format("LOC_%s_TOWER_CAPS", GetTypeName(type)));
}

std::string CTowerFactory::GetTowerDescription(uint64_t type) const
{
    return m_systems->loc->GetText(StringHelper::Format("LOC_TOWER_DESC_%s", GetTypeName(type)));
}

std::string CTowerFactory::GetUpgradeNameLocKey(uint64_t type, SUpgradeReference upgrade) const
{
    // Levels count from 0 but the keys from 1: path 1, level 0 of TackTower is
    // "LOC_UPGRADE_B1_TackTower". Nothing checks that the type has such an upgrade.
    return StringHelper::Format("LOC_UPGRADE_%c%d_%s", GetPathLetter(upgrade), upgrade.level + 1, GetTypeName(type));
}

std::string CTowerFactory::GetUpgradeName(uint64_t type, SUpgradeReference upgrade) const
{
    return m_systems->loc->GetText(GetUpgradeNameLocKey(type, upgrade));
}

std::string CTowerFactory::GetUpgradeDescriptionLocKey(uint64_t type, SUpgradeReference upgrade) const
{
    // The parts stand in another order than in the name's key: "LOC_TackTower_UPGRADE_DESC_B1".
    return StringHelper::Format("LOC_%s_UPGRADE_DESC_%c%d", GetTypeName(type), GetPathLetter(upgrade),
                                upgrade.level + 1);
}

std::string CTowerFactory::GetUpgradeDescription(uint64_t type, SUpgradeReference upgrade) const
{
    return m_systems->loc->GetText(GetUpgradeDescriptionLocKey(type, upgrade));
}
