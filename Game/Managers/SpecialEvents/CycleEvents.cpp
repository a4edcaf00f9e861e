#include "Game/Managers/SpecialEvents/CycleEvents.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Towers/BasicTowers.h"
#include "Game/Objects/Towers/TowerTypes.h"

#include <algorithm>

// Every key of these events is optional, and one of the wrong kind counts as absent.

namespace
{

// The texts of an array, without the empty ones and whatever else stands there.
CycleEvent::Names ReadFilledTexts(const JSON_PropertyReader& reader, const std::string& key)
{
    CycleEvent::Names texts;
    JsonArray list;
    reader.TryGetValue(list, key);
    for (const JsonValue& element : list)
        if (const auto* const text = element.get_ptr<const std::string*>(); text && !text->empty())
            texts.push_back(*text);
    return texts;
}

CycleEvent::Names ReadBlacklist(const JSON_PropertyReader& reader, const char* key)
{
    CycleEvent::Names names;
    if (std::string text; reader.TryGetValue(text, key))
        StringHelper::Split(text, ",", names);
    return names;
}

// A value outside its range counts as the least, which changes nothing in a game.
void ReadWithin(const JSON_PropertyReader& reader, float& value, const char* key, float least, float most,
                float unit = 1.0f)
{
    float read = 0.0f;
    if (!reader.TryGetValue(read, key))
        return;
    const bool sound = read >= least && read <= most;
    if (!sound)
        QZLog("%s is not between %g and %g, ignoring it.", key, least, most);
    value = (sound ? read : least) * unit;
}

void ReadPercent(const JSON_PropertyReader& reader, float& fraction, const char* key, float mostPercent)
{
    ReadWithin(reader, fraction, key, 0.0f, mostPercent, 0.01f);
}

// More than the whole price off would pay the player for building.
void ReadDiscount(const JSON_PropertyReader& reader, float& fraction, const char* key)
{
    ReadPercent(reader, fraction, key, 100.0f);
}

// Below 1 it would take away from what the win screen shows.
void ReadRewardMultiplier(const JSON_PropertyReader& reader, float& multiplier, const char* key)
{
    constexpr float c_largestMultiplier = 100.0f;
    ReadWithin(reader, multiplier, key, 1.0f, c_largestMultiplier);
}

// Without a known name there are all towers but the two that lie on the road.
CycleEvent::Names KeepKnownTowers(CycleEvent::Names names, const char* listName)
{
    const CTowerFactory towers;
    std::erase_if(names,
                  [&](const std::string& name)
                  {
                      const bool unknown = towers.GetTypeByName(name) == TOWER_NONE;
                      if (unknown)
                          QZLog("Invalid tower type: '%s', removing from %s.", name, listName);
                      return unknown;
                  });
    if (!names.empty())
        return names;
    for (const uint64_t type : c_basicTowers)
        if (type != TOWER_ROAD_SPIKES && type != TOWER_EXPLODING_PINEAPPLE)
            names.push_back(towers.GetTypeName(type));
    return names;
}

} // namespace

uint64_t CycleEvent::CycleLengthMs() const
{
    constexpr double c_longestCycle = 1e15;
    constexpr uint64_t c_mostCycles = 100'000;
    const double length = static_cast<double>(refreshHours) * 60.0 * 60.0 * 1000.0;
    if (!(length >= 1.0 && length <= c_longestCycle) || end < start)
        return 0;
    const auto milliseconds = static_cast<uint64_t>(length);
    return (end - start) / milliseconds > c_mostCycles ? 0 : milliseconds;
}

int32_t CycleEvent::GetCycleAt(uint64_t time) const
{
    const uint64_t length = CycleLengthMs();
    return length == 0 || time < start ? -1 : static_cast<int32_t>((time - start) / length);
}

bool CycleEvent::HasWholeCycle() const
{
    const uint64_t length = CycleLengthMs();
    return length != 0 && end - start >= length;
}

uint32_t CycleEvent::GetSeed() const
{
    return static_cast<uint32_t>(start) + StringHelper::Hash33(id.c_str());
}

void RewardCycleEvent::ReadRewards(const JSON_PropertyReader& reader, const std::string& prefix, const char* eventName)
{
    constexpr uint32_t c_mostRewards = 3;
    reader.TryGetValue(rewardAmount, prefix + "_Reward_Amount");
    rewardAmount = std::min(rewardAmount, c_mostRewards);
    rewardsPool = ReadFilledTexts(reader, prefix + "_Rewards_Pool");
    if (!rewardsPool.empty())
        return;
    QZLog("No rewards specified for the %s event!", eventName);
    rewardsPool = {c_defaultReward};
    rewardAmount = 1;
}

TheCrucibleEvent::TheCrucibleEvent(const JsonObject& event) : RewardCycleEvent(event)
{
    const JSON_PropertyReader reader{.baseObject = metadata.get()};
    reader.TryGetValue(refreshHours, "The_Crucible_Refresh_Hours");
    ReadRewards(reader, "The_Crucible", "crucible");
}

MixNMatchEvent::MixNMatchEvent(const JsonObject& event) : RewardCycleEvent(event)
{
    rankUnlock = 22;
    const JSON_PropertyReader reader{.baseObject = metadata.get()};
    reader.TryGetValue(refreshHours, "Mix_N_Match_Refresh_Hours");
    mapPool = ReadFilledTexts(reader, "Mix_N_Match_Map_Pool");
    mapBlacklist = ReadBlacklist(reader, "Mix_N_Match_Map_Blacklist");
    reader.TryGetValue(rankUnlock, "Mix_N_Match_Unlock_Rank");

    JsonObject settings;
    reader.TryGetValue(settings, "Mix_N_Match_Optional_Settings");
    const JSON_PropertyReader seasons{.baseObject = &settings};
    seasons.TryGetValue(halloweenMode, "HalloweenMode");
    if (!halloweenMode)
        seasons.TryGetValue(christmasMode, "ChristmasMode");
    ReadRewards(reader, "Mix_N_Match", "mix n match");
}

TeamCycleEvent::TeamCycleEvent(const JsonObject& event) : CycleEvent(event)
{
    refreshHours = 24.0f;
    rankUnlock = 25;
}

PreferredMonkeyEvent::PreferredMonkeyEvent(const JsonObject& event) : TeamCycleEvent(event)
{
    const JSON_PropertyReader reader{.baseObject = metadata.get()};
    reader.TryGetValue(rankUnlock, "RankUnlock");
    mapSelectors = ReadFilledTexts(reader, "Map_Selectors");
    mapBlacklist = ReadBlacklist(reader, "Map_Blacklist");
    ReadCounts(reader);

    std::string tower;
    reader.TryGetValue(tower, "Tower");
    towerPool = KeepKnownTowers(tower.empty() ? ReadFilledTexts(reader, "Random_Tower_Pool") : Names{tower}, "pool");

    std::string building;
    reader.TryGetValue(building, "Add_Preferred_Building");
    if (building == "always" || building == "random")
        addPreferredBuilding = building == "always" ? eAddBuilding::Always : eAddBuilding::Random;
    ReadDiscount(reader, discount, "Preferred_Monkey_Discount_Percent");
    ReadDiscount(reader, upgradesDiscount, "Preferred_Monkey_Upgrades_Discount_Percent");
    constexpr float c_largestBonusPercent = 1000.0f;
    ReadPercent(reader, buildingBonus, "Preferred_Building_Bonus_Percent", c_largestBonusPercent);

    const auto readRequired = [&](int32_t& count, const char* key)
    {
        constexpr int32_t c_mostRequired = 100;
        reader.TryGetValue(count, key);
        count = std::clamp(count, 0, c_mostRequired);
    };
    readRequired(minIndividualRequiredMonkeys, "Min_Individual_Required_Monkeys");
    readRequired(maxIndividualRequiredMonkeys, "Max_Individual_Required_Monkeys");
    readRequired(maxTotalRequiredMonkeys, "Max_Total_Required_Monkeys");
    reader.TryGetValue(refreshHours, "Preferred_Monkey_Refresh_Hours");
    ReadRewardMultiplier(reader, rewardMultiplier, "Reward_Multiplier");
}

void PreferredMonkeyEvent::ReadCounts(const JSON_PropertyReader& reader)
{
    JsonObject counts;
    if (!reader.TryGetValue(counts, "Random_Preferred_Monkey_Count"))
        return;
    preferredMonkeyCounts.clear();
    for (const int32_t count : {1, 2, 3})
    {
        bool wanted = false;
        JSON_PropertyReader{.baseObject = &counts}.TryGetValue(wanted, std::to_string(count));
        if (wanted)
            preferredMonkeyCounts.push_back(count);
    }
    if (!QZAssert(!preferredMonkeyCounts.empty(), "Received no preferred monkey counts!"))
        preferredMonkeyCounts = {1};
}

MonkeyTeamEvent::MonkeyTeamEvent(const JsonObject& event) : TeamCycleEvent(event)
{
    rewardMultiplier = 4.0f;
    const JSON_PropertyReader reader{.baseObject = metadata.get()};
    reader.TryGetValue(rankUnlock, "rank_unlock");
    mapSelectors = ReadFilledTexts(reader, "map_selectors");
    mapBlacklist = ReadBlacklist(reader, "map_blacklist");
    for (const std::string& name : ReadFilledTexts(reader, "monkey_team"))
        if (std::ranges::count(team, name) == 0)
            team.push_back(name);
    team = KeepKnownTowers(team, "team");
    ReadDiscount(reader, discount, "monkey_discount_percent");
    ReadDiscount(reader, upgradesDiscount, "monkey_upgrades_discount_percent");
    reader.TryGetValue(refreshHours, "map_refresh_hours");
    ReadRewardMultiplier(reader, rewardMultiplier, "reward_multiplier");
}
