// What the player earns and owns: currencies, XP, unlocks, free towers, buildings and purchases.

#include "Game/Objects/Profile/PlayerProfileV1.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/ProfileLists.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/BasicTowers.h"

#include <cmath>

using namespace ProfileLists;

// A tower without info or without a gateway on path A gets the unreachable value, so callers need
// no separate null or empty check.
float FirstGatewayXP(const STowerInfo* info)
{
    if (!info || info->upgradeGateways[UPGRADE_PATH_A].empty())
        return SPlayerState::c_unreachableXP;
    return info->upgradeGateways[UPGRADE_PATH_A].front().xp;
}

// Only the SPlayerState part is overwritten; members that CPlayerProfileV1 declares itself keep
// their values. NextRankXP has to be worked out again afterwards because it depends on the rank
// table as well as on Rank.
void CPlayerProfileV1::ResetToDefaults()
{
    static_cast<SPlayerState&>(*this) = {};
    NextRankXP = GetRankXPThreshold(Rank);
}

// The event carries the amount actually credited after GetPaidZoderiVerur, not the amount asked
// for and not the new balance.
void CPlayerProfileV1::EarnZoderiVerur(uint32_t amount, bool raiseEvent)
{
    const uint32_t earned = GetPaidZoderiVerur(amount);
    ZoderiVerur += earned;
    if (raiseEvent)
        m_systems->eventManager->SendEvent(CZoderiVerurEarned(earned));
}

bool CPlayerProfileV1::SpendZoderiVerur(uint32_t cost, const std::string& description, const std::string& map)
{
    // The balance is tested first because it is unsigned: subtracting a larger cost would wrap to
    // a huge amount. On false nothing is changed or logged.
    if (ZoderiVerur < cost)
        return false;
    ZoderiVerur -= cost;
    LogGameEvent(SAnalyticsEvent("Spent MM")
                     .AddValue("Cost", std::to_string(cost))
                     .AddValue("Description", description)
                     .AddValue("Map", map));
    return true;
}

// Sends no event, unlike SpendTokens; Grant sends CTokensUpdated itself once the reward is in.
// TotalTokensEarned is not lowered by spending.
void CPlayerProfileV1::EarnTokens(uint32_t amount)
{
    TotalTokensEarned += amount;
    Tokens += amount;
}

bool CPlayerProfileV1::SpendTokens(uint32_t cost)
{
    if (Tokens < cost)
        return false;
    Tokens -= cost;
    m_systems->eventManager->SendEvent(CTokensUpdated(Tokens));
    return true;
}

// Not const, because the first call after the end time clears both multiplier fields. An end time
// equal to the current second already counts as over, and 0 means no multiplier is set.
bool CPlayerProfileV1::IsZoderiVerurMultiplierActive()
{
    if (RewardZoderiVerurMultiplierEndTime == 0)
        return false;
    if (RewardZoderiVerurMultiplierEndTime > g_GameTime.GetServerSeconds())
        return true;
    RewardZoderiVerurMultiplierEndTime = 0;
    RewardZoderiVerurMultiplier = 0;
    return false;
}

void CPlayerProfileV1::InitialiseRanks(CBaseFileIO* fileIO)
{
    if (!fileIO)
        return;
    LoadRankGateway(fileIO);
    // Must follow the load, since the threshold is read from the table just filled.
    NextRankXP = GetRankXPThreshold(Rank);
}

void CPlayerProfileV1::LoadRankGateway(CBaseFileIO* fileIO)
{
    constexpr const char* c_file = "Assets/JSON/ProfileDefinitions/RankGateway.json";
    // Cleared before reading, so that entries from an earlier load cannot mix with the new ones.
    RankXPTable.clear();
    try
    {
        const JsonObject table = CJSONWrapper(fileIO).ReadObject(c_file, false);
        JSON_PropertyReader{.baseObject = &table}.GetValue(RankXPTable, "RankXP");
    }
    catch (const JSON_PropertyException& failure)
    {
        QZLog("%s: %s", c_file, failure.what());
    }
}

// Entry r is the total XP at which rank r ends. Past the end of the table the threshold is
// unreachable, which makes that rank the last one; with an empty table this holds for every rank.
float CPlayerProfileV1::GetRankXPThreshold(uint64_t rankIndex) const
{
    return rankIndex < RankXPTable.size() ? static_cast<float>(RankXPTable[rankIndex]) : c_unreachableXP;
}

float CPlayerProfileV1::GetRankProgress() const
{
    // The last rank shows a full bar. The second test also avoids dividing by zero when both
    // thresholds are equal. Otherwise 120 XP between 100 and 250 gives 20 / 150, about 0.13.
    if (NextRankXP >= c_unreachableXP || NextRankXP <= RankStartXP)
        return 1.0f;
    return static_cast<float>(std::clamp((RankXP - RankStartXP) / (NextRankXP - RankStartXP), 0.0, 1.0));
}

// One award can cross several ranks. With 90 XP, thresholds 100 and 250 and an amount of 30, the
// first pass uses 10 and ranks up, the second adds the other 20 and stops at 120. At the last rank
// XP still grows. Returns true if at least one rank was gained.
bool CPlayerProfileV1::AddXP(float amount)
{
    const auto previousXP = static_cast<float>(RankXP);
    const auto requiredXP = static_cast<float>(NextRankXP);
    if (BypassRanks || requiredXP <= 0.0f)
        return false;
    const uint64_t oldRank = Rank;
    while (amount > 0.0f)
    {
        if (NextRankXP >= c_unreachableXP || RankXP + amount < NextRankXP)
        {
            RankXP += amount;
            break;
        }
        amount = static_cast<float>(amount - (NextRankXP - RankXP));
        // Set exactly to the threshold before RankUp, which logs RankXP and then moves NextRankXP
        // on.
        RankXP = NextRankXP;
        RankUp(previousXP, requiredXP);
    }
    return Rank > oldRank;
}

// The two arguments are the values from before the whole award, so several rank-ups from one AddXP
// call log the same previous and required XP.
void CPlayerProfileV1::RankUp(float previousXP, float requiredXP)
{
    ++Rank;
    LogGameEvent(SAnalyticsEvent("RankUp")
                     .AddValue("NewRank", std::to_string(Rank))
                     .AddValue("PreviousXP", std::to_string(std::llround(previousXP)))
                     .AddValue("RequiredXP", std::to_string(std::llround(requiredXP)))
                     .AddValue("NewXP", std::to_string(std::llround(RankXP))));
    RankStartXP = NextRankXP;
    NextRankXP = GetRankXPThreshold(Rank);
}

void CPlayerProfileV1::AddTowerXP(uint64_t towerType, float amount)
{
    if (BypassRanks)
        return;
    float& xp = Levels.Towers[towerType];
    // The larger value is kept, so a negative amount cannot lower a tower's XP.
    xp = std::max(xp, xp + amount);
}

void CPlayerProfileV1::GetTowerXPProgress(uint64_t towerType, uint32_t& current, uint32_t& required)
{
    current = Truncate<uint32_t>(GetTowerXP(towerType));
    required = Truncate<uint32_t>(FirstGatewayXP(m_systems->towerFactory->GetTowerInfo(towerType)));
}

// Reached means the first gateway of upgrade path A, compared in whole numbers: 99.9 XP against
// 100 is cut to 99 and is not enough.
bool CPlayerProfileV1::IsTowerAtMaxLevel(uint64_t towerType)
{
    uint32_t current = 0;
    uint32_t required = 0;
    GetTowerXPProgress(towerType, current, required);
    return current >= required;
}

// The types are single-bit flags, so shifting left by one visits each in turn. try_emplace leaves
// existing entries alone, which means progress already in the profile survives. Of the new entries
// only TOWER_DIRU_RIDAZE starts unlocked.
void CPlayerProfileV1::AddStartingTowers()
{
    // Without gaps: a save holds one flag a bit, as many as there are entries.
    for (uint64_t type = TOWER_TEST_TOWER; type <= c_basicTowers.back(); type <<= 1)
    {
        UnlockedTowers.try_emplace(type, type == TOWER_DIRU_RIDAZE);
        UnlockedLevel4Upgrades.try_emplace(type);
        UnlockedTowerLevelUps.try_emplace(type);
        UnlockedTowerLevelSeen.try_emplace(type);
    }
}

bool CPlayerProfileV1::IsTowerUnlocked(uint64_t towerType) const
{
    return ValueOrZero(UnlockedTowers, towerType);
}

void CPlayerProfileV1::UnlockTower(uint64_t towerType)
{
    UnlockedTowers[towerType] = true;
}

bool CPlayerProfileV1::IsLevel4UpgradeUnlocked(uint64_t towerType) const
{
    return ValueOrZero(UnlockedLevel4Upgrades, towerType);
}

bool CPlayerProfileV1::IsTowerLevelUpUnlocked(uint64_t towerType, uint32_t path, uint32_t level) const
{
    // The range tests come first so that path and level are never used as an index when they are
    // too large; such a query is simply false.
    return path < c_upgradePaths && level < c_levelUpsPerPath &&
           ValueOrZero(UnlockedTowerLevelUps, towerType)[path][level];
}

// Does nothing for a tower without an entry, so AddStartingTowers or a load has to create the
// entries first. SetTowerLevelSeen follows the same rule.
void CPlayerProfileV1::UnlockTowerLevelUp(uint64_t towerType, uint32_t path, uint32_t level)
{
    const auto found = UnlockedTowerLevelUps.find(towerType);
    if (found != UnlockedTowerLevelUps.end() && path < c_upgradePaths && level < c_levelUpsPerPath)
        found->second[path].set(level);
}

int32_t CPlayerProfileV1::GetTowerLevelSeen(uint64_t towerType, uint32_t path) const
{
    return path < c_upgradePaths ? ValueOrZero(UnlockedTowerLevelSeen, towerType)[path] : 0;
}

void CPlayerProfileV1::SetTowerLevelSeen(uint64_t towerType, uint32_t path, int32_t count)
{
    const auto found = UnlockedTowerLevelSeen.find(towerType);
    if (found != UnlockedTowerLevelSeen.end() && path < c_upgradePaths)
        found->second[path] = count;
}

// Version 1 did not note what it had shown: all that is unlocked counts as seen.
void CPlayerProfileV1::MigrateVersion1Profile()
{
    if (Version.LastGame[0] >= 2)
        return;
    for (const uint64_t type : c_basicTowers)
    {
        if (!IsTowerUnlocked(type))
            continue;
        MarkTowerUnlockViewed(m_systems->towerFactory->GetTowerNameLocKey(type));
        const auto levelUps = ValueOrZero(UnlockedTowerLevelUps, type);
        // The seen value is a number of level-ups, not a level index: a path with two bits set is
        // stored as 2.
        for (uint32_t path = 0; path < c_upgradePaths; ++path)
            SetTowerLevelSeen(type, path, static_cast<int32_t>(levelUps[path].count()));
    }
}

uint32_t CPlayerProfileV1::GetTowerInventoryAmount(uint64_t towerType) const
{
    return ValueOrZero(TowerInventory, towerType);
}

void CPlayerProfileV1::AddTowerToInventory(uint64_t towerType, uint32_t count)
{
    TowerInventory[towerType] += count;
}

float CPlayerProfileV1::GetTowerXP(uint64_t towerType) const
{
    return ValueOrZero(Levels.Towers, towerType);
}

void CPlayerProfileV1::ConvertInventoryTowers(uint64_t fromType, uint64_t toType)
{
    const uint32_t count = GetTowerInventoryAmount(fromType);
    if (count == 0)
        return;
    // Erasing before adding keeps the count even when both types are the same. Towers already held
    // of the target type are added to: 3 converted onto 2 make 5.
    TowerInventory.erase(fromType);
    AddTowerToInventory(toType, count);
}

bool CPlayerProfileV1::HasAgentsInInventory() const
{
    return std::ranges::any_of(
        TowerInventory, [this](const auto& entry)
        { return entry.second > 0 && m_systems->towerFactory->GetTowerInfo(entry.first)->prototype->IsAgent; });
}

// While the pro special is active, a plain type becomes its pro version. Otherwise a pro name is
// honoured only once the plain tower's XP reaches the first gateway: with a gateway at 1000, 999
// XP gives the plain type and 1000 the pro one. A plain name then stays plain.
uint64_t CPlayerProfileV1::GetInventoryTypeForName(const std::string& name)
{
    CTowerFactory& towers = *m_systems->towerFactory;
    const uint64_t type = towers.GetTypeByName(name);
    if (CSpecialsManager::GetInstance().IsProAgentActive())
        return towers.IsNonProTower(type) ? towers.GetProVersion(type) : type;
    if (!towers.IsProTower(type))
        return type;
    const uint64_t plain = towers.GetNonProVersion(type);
    return FirstGatewayXP(towers.GetTowerInfo(plain)) > GetTowerXP(plain) ? plain : type;
}

bool CPlayerProfileV1::HasLabItem(const std::string& name) const
{
    return Holds(LabItems, name);
}

void CPlayerProfileV1::SetLabItem(const std::string& name, bool owned)
{
    SetHeld(LabItems, name, owned);
}

bool CPlayerProfileV1::HasSpecialtyBuilding(const std::string& name) const
{
    return Items.Specialties.contains(name);
}

uint32_t CPlayerProfileV1::GetSpecialtyBuildingLevel(const std::string& name) const
{
    return ValueOrZero(Items.Specialties, name);
}

// A new building starts at level 1; adding one that is already owned keeps its level.
void CPlayerProfileV1::AddSpecialtyBuilding(const std::string& name)
{
    Items.Specialties.try_emplace(name, 1);
}

void CPlayerProfileV1::SetSpecialtyBuildingLevel(const std::string& name, uint32_t level)
{
    if (HasSpecialtyBuilding(name))
        Items.Specialties[name] = level;
}

bool CPlayerProfileV1::IsSpecialtyActive(const std::string& name) const
{
    return Holds(Upgrades.Specialties, name);
}

void CPlayerProfileV1::SetSpecialtyActive(const std::string& name, bool active)
{
    const std::string building = name; // it may be an element of the list
    // Removing first keeps a name from being listed twice, and activating an active one moves it
    // to the end. A building that is not owned ends up inactive even when active is true.
    std::erase(Upgrades.Specialties, building);
    if (active && HasSpecialtyBuilding(building))
        Upgrades.Specialties.push_back(building);
}

// Purchase records and premium upgrades are separate lists: recording a purchase does not make
// HasPurchasedProduct true.
void CPlayerProfileV1::RecordPurchase(const std::string& productId)
{
    AddOnce(PurchaseRecords, productId);
}

bool CPlayerProfileV1::HasPurchaseRecord(const std::string& productId) const
{
    return Holds(PurchaseRecords, productId);
}

void CPlayerProfileV1::SetPurchasedProduct(const std::string& productId, bool bought)
{
    SetHeld(PremiumUpgrades, productId, bought);
}

bool CPlayerProfileV1::HasPurchasedProduct(const std::string& productId) const
{
    return Holds(PremiumUpgrades, productId);
}
