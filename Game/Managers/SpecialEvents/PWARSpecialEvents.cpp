/*
 * Turns the event descriptions from the online service into typed records. CreateEvent picks a
 * record class by the type string, and that class's constructor builds the base from the same
 * object and then fills its own fields from the metadata. A member read with GetValue is required,
 * and its absence raises JSON_PropertyException; one read with TryGetValue is optional and leaves
 * the default standing. The query methods work on the finished record alone, and lists that take
 * turns are indexed modulo their length, so they repeat for as long as the event runs.
 */
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"

#include <algorithm>

namespace
{

// A reader of the object under that name, which must be there.
JSON_PropertyReader ReaderOfMember(const JSON_PropertyReader& parent, std::string_view name, JsonObject& storage)
{
    // A missing member raises JSON_PropertyException here, which ends the Read that called and is
    // logged by the constructor.
    parent.GetValue(storage, name);
    // The reader holds only a pointer to the storage, so the caller owns that object and must keep
    // it alive as long as it uses the reader.
    return {.baseObject = &storage};
}

// The position in the result is the turn number, so each turn must add exactly one list. A turn
// without "Maps" throws, and the caller's field then stays empty because the assignment never
// happens.
CPWARSpecialEvents::MapLists ReadMapLists(const std::vector<JsonObject>& turns)
{
    CPWARSpecialEvents::MapLists lists;
    for (const JsonObject& turn : turns)
        JSON_PropertyReader{.baseObject = &turn}.GetValue(lists.emplace_back(), "Maps");
    return lists;
}

// With three lists, turn 7 uses list 1. The test for emptiness has to come first, as the remainder
// of a division by zero is undefined.
bool IsMapOfTurn(const CPWARSpecialEvents::MapLists& lists, const std::string& mapName, uint32_t turn)
{
    return !lists.empty() && std::ranges::count(lists[turn % lists.size()], mapName) > 0;
}

// The drops are read as whole numbers and converted afterwards. Both pass through one variable,
// which is copied only after a successful read, so a missing maximum keeps its 15 and does not
// pick up the minimum.
CPWARSpecialEvents::SPlimbHuntRewardTier ReadHuntTier(const JsonObject& object)
{
    CPWARSpecialEvents::SPlimbHuntRewardTier tier;
    const JSON_PropertyReader reader{.baseObject = &object};
    uint32_t drop = 0;
    if (reader.TryGetValue(drop, "mmMinDrop"))
        tier.mmMinDrop = static_cast<float>(drop);
    if (reader.TryGetValue(drop, "mmMaxDrop"))
        tier.mmMaxDrop = static_cast<float>(drop);
    reader.TryGetValue(tier.mmAvailable, "mmAvailable");
    reader.TryGetValue(tier.agents, "agents");
    return tier;
}

} // namespace

// A type without a branch here goes to the base class. Find and FindActive cast to the record's
// class, so a new kind of event needs its own branch before they can return it. The preferred
// monkey record serves two type strings.
std::unique_ptr<CSpecialEvents::SpecialEvent> CPWARSpecialEvents::CreateEvent(const std::string& type,
                                                                              const JsonObject& event)
{
    if (type == CollectibleEvent::c_type)
        return std::make_unique<CollectibleEvent>(event);
    if (type == PlimbHuntEvent::c_type)
        return std::make_unique<PlimbHuntEvent>(event);
    if (type == PlimbvasionEvent::c_type)
        return std::make_unique<PlimbvasionEvent>(event);
    if (type == BossEvent::c_type)
        return std::make_unique<BossEvent>(event);
    if (type == LeaderboardEvent::c_type)
        return std::make_unique<LeaderboardEvent>(event);
    if (type == PreferredMonkeyEvent::c_type || type == PreferredMonkeyEvent::c_skinType)
        return std::make_unique<PreferredMonkeyEvent>(event);
    if (type == TheCrucibleEvent::c_type)
        return std::make_unique<TheCrucibleEvent>(event);
    if (type == MixNMatchEvent::c_type)
        return std::make_unique<MixNMatchEvent>(event);
    if (type == MonkeyTeamEvent::c_type)
        return std::make_unique<MonkeyTeamEvent>(event);
    return CSpecialEvents::CreateEvent(type, event);
}

CPWARSpecialEvents::CollectibleEvent::CollectibleEvent(const JsonObject& event) : SpecialEvent(event)
{
    try
    {
        Read();
    }
    catch (const JSON_PropertyException& failure)
    {
        QZLog("JSON Error : CollectibleEvent : %s", failure.what());
    }
}

// The required members come first: the reward levels, the rewards and the map lists. If the map
// lists fail, the reward levels read before them stay, while the texts, icons and flags further
// down keep their defaults.
void CPWARSpecialEvents::CollectibleEvent::Read()
{
    // These outlive the readers below, which point into them.
    JsonObject valueObject, rewardObject, displayObject;
    const JSON_PropertyReader value = ReaderOfMember({.baseObject = metadata.get()}, "value", valueObject);
    const JSON_PropertyReader rewardData = ReaderOfMember(value, "rewarddata", rewardObject);
    rewardData.GetValue(rewardLevels, "reward_levels");
    rewardData.TryGetValue(rewardsForDifficulty, "rewardsForDifficulty");
    rewardData.TryGetValue(refreshTimeForDifficulty, "refreshTimeForDifficulty");
    std::vector<JsonObject> objects;
    rewardData.GetValue(objects, "rewards");
    for (const JsonObject& reward : objects)
        levelRewards.emplace_back().Set(reward);
    value.GetValue(objects, "mapsOnDayIndex");
    mapsOnDayIndex = ReadMapLists(objects);

    // Without display data the object stays empty, so each read from it fails and the defaults
    // remain, such as the intro sheet's.
    value.TryGetValue(displayObject, "displayData");
    const JSON_PropertyReader display{.baseObject = &displayObject};
    display.TryGetValue(titleStringID, "titleStringID");
    display.TryGetValue(introStringID, "introStringID");
    display.TryGetValue(buttonTextID, "buttonTextID");
    display.TryGetValue(valueDescIDSingle, "valueDescIDSingle");
    display.TryGetValue(valueDescIDMultiple, "valueDescIDMultiple");
    display.TryGetValue(introSheet, "introSheet");
    display.TryGetValue(introTexture, "introTexture");

    value.TryGetValue(uiicon, "uiicon");
    value.TryGetValue(mapIcon, "mapIcon");
    value.TryGetValue(texture, "texture");
    value.TryGetValue(uiLayoutLocation, "uiLayoutLocation");
    value.TryGetValue(usesDailyMaps, "UsesDailyMaps");
    value.TryGetValue(canShowInCoop, "canShowInCoop");
    value.TryGetValue(expiryTimer, "ExpiryTimer");
}

// Days are blocks of 24 hours counted from the event's start, not calendar days: 90,000,000 ms
// after the start is day 1. The activity test must precede the subtraction, which is unsigned and
// would wrap for a time before the start.
int32_t CPWARSpecialEvents::CollectibleEvent::GetDayIndex(uint64_t time) const
{
    constexpr uint64_t c_millisecondsPerDay = 86'400'000;
    return IsActive(time) ? static_cast<int32_t>((time - start) / c_millisecondsPerDay) : -1;
}

// Check GetDayIndex for -1 before passing its result on: as an unsigned number it becomes
// 4294967295, which still selects one of the lists.
bool CPWARSpecialEvents::CollectibleEvent::IsMapForDay(const std::string& mapName, uint32_t dayIndex) const
{
    return IsMapOfTurn(mapsOnDayIndex, mapName, dayIndex);
}

// Zero takes the text for several, as only a count of exactly 1 takes the single one.
std::string CPWARSpecialEvents::CollectibleEvent::GetValueDescription(uint32_t count, CLoc& loc) const
{
    return StringHelper::Format("%u %s", count, loc.GetText(count == 1 ? valueDescIDSingle : valueDescIDMultiple));
}

// The event's list replaces the usual amounts only as far as it reaches. With two entries, the
// third difficulty still gives 3 and the fourth 5. A negative value turns into a huge index
// through the cast and gives 0.
int32_t CPWARSpecialEvents::CollectibleEvent::GetRewardsForDifficulty(eGameDifficulty difficulty) const
{
    constexpr int32_t c_usualRewards[c_difficultyCount] = {1, 2, 3, 5};
    const auto index = static_cast<size_t>(difficulty);
    if (index < rewardsForDifficulty.size())
        return rewardsForDifficulty[index];
    return index < c_difficultyCount ? c_usualRewards[index] : 0;
}

// Here a difficulty beyond the event's list gets the usual hour, whatever its value, where the
// rewards would fall to 0.
int32_t CPWARSpecialEvents::CollectibleEvent::GetRefreshTimeForDifficulty(eGameDifficulty difficulty) const
{
    constexpr int32_t c_usualRefreshTime = 3600;
    const auto index = static_cast<size_t>(difficulty);
    return index < refreshTimeForDifficulty.size() ? refreshTimeForDifficulty[index] : c_usualRefreshTime;
}

CPWARSpecialEvents::PlimbHuntEvent::PlimbHuntEvent(const JsonObject& event) : SpecialEvent(event)
{
    try
    {
        Read();
    }
    catch (const JSON_PropertyException& failure)
    {
        QZLog("JSON Error : PlimbHuntEvent : %s", failure.what());
    }
}

// The reward tiers are the one required member, and they are read last, so their absence costs
// only the tiers. A rotation turn without "Maps" also throws, and then the tiers are not reached.
void CPWARSpecialEvents::PlimbHuntEvent::Read()
{
    const JSON_PropertyReader reader{.baseObject = metadata.get()};
    reader.TryGetValue(plimbType, "plimbType");
    reader.TryGetValue(rankUnlock, "rankUnlock");
    reader.TryGetValue(roundRangeMin, "roundRangeMin");
    reader.TryGetValue(roundRangeMax, "roundRangeMax");
    if (JsonObject rules; reader.TryGetValue(rules, "additionalRules"))
        additionalRules.Set(rules);
    // This also catches an event that raises only the minimum: a minimum of 50 against the default
    // maximum of 40 gives a range of 50 to 51. Equal bounds are accepted as they are.
    if (roundRangeMax < roundRangeMin)
    {
        QZLog("Plimb Hunt :  Invalid max round set");
        roundRangeMax = roundRangeMin + 1;
    }
    reader.TryGetValue(respawnTimerSecs, "respawnTimerSecs");
    if (std::vector<JsonObject> turns; reader.TryGetValue(turns, "mapsRotation"))
        mapsRotation = ReadMapLists(turns);
    else
        QZLog("Plimb Hunt :  No maps set for event! ");

    JsonObject tiersObject;
    const JSON_PropertyReader rewardTiers = ReaderOfMember(reader, "rewardTiers", tiersObject);
    // Tiers are looked up by the name of the difficulty and stored by its number, which
    // GetRandomAgentRewardForDifficulty uses as the index. A missing tier keeps its default drops
    // and has no agents.
    for (size_t index = 0; index < tiers.size(); ++index)
    {
        const std::string difficulty = DifficultyName(static_cast<eGameDifficulty>(index));
        if (JsonObject tier; rewardTiers.TryGetValue(tier, difficulty))
            tiers[index] = ReadHuntTier(tier);
        else
            QZLog("Plimb Hunt :  Rewards not found for difficulty (%s)", difficulty);
    }
}

bool CPWARSpecialEvents::PlimbHuntEvent::IsRewardAvailableForMap(const std::string& mapName,
                                                                 uint32_t rotationIndex) const
{
    // An empty rotation is only logged; the answer below is then false.
    if (mapsRotation.empty())
        QZLog("No maps in rotation for event");
    return IsMapOfTurn(mapsRotation, mapName, rotationIndex);
}

uint64_t CPWARSpecialEvents::PlimbHuntEvent::GetRandomAgentRewardForDifficulty(eGameDifficulty difficulty,
                                                                               const CGameSystemPointers& systems) const
{
    const auto index = static_cast<size_t>(difficulty);
    // Both tests are needed before the draw, because the remainder below divides by the number of
    // agents.
    if (index >= tiers.size() || tiers[index].agents.empty())
        return 0;
    const std::vector<std::string>& agents = tiers[index].agents;
    const std::string& name = agents[static_cast<size_t>(SceneRand()) % agents.size()];
    const uint64_t type = systems.towerFactory->GetTypeByName(name);
    // An unknown name gives the same 0 as a tier without agents, so callers have one value to
    // test.
    if (type == 0)
        QZLog("Couldnt find the tower specified when adding reward data: %s", name);
    return type;
}

CPWARSpecialEvents::PlimbvasionEvent::PlimbvasionEvent(const JsonObject& event) : SpecialEvent(event)
{
    constexpr size_t c_prizesPerDay = 7;
    const JSON_PropertyReader reader{.baseObject = metadata.get()};
    reader.TryGetValue(track, "track");
    if (JsonObject rules; reader.TryGetValue(rules, "extraRules"))
        extraRules.Set(rules);

    const auto isFilled = [](const std::vector<std::string>& list) { return !list.empty() && !list[0].empty(); };
    // The data holds no count of days, so numbers are tried from 1 until either list is missing.
    // Rewards for days 1 to 3 with towers for days 1 and 2 make two days, and nothing after a gap
    // is read.
    for (int number = 1;; ++number)
    {
        SPlimbvasionDay day;
        if (!reader.TryGetValue(day.rewards, StringHelper::Format("rewards_data_%d", number)) ||
            !reader.TryGetValue(day.allowedTowers, StringHelper::Format("allowed_towers_%d", number)))
            break;
        // A blank day is skipped without ending the search, and later days move up: if number 2 is
        // blank, number 3 becomes days[1]. The manager divides the event's length by the days
        // kept, so a skipped one takes up no time.
        if (!isFilled(day.rewards) || !isFilled(day.allowedTowers))
            continue;
        // An odd count is logged but the day is kept. When prizes are awarded, those beyond a
        // short list repeat its last reward.
        if (day.rewards.size() != c_prizesPerDay)
            QZLog("Incorrect plimbvasion reward count for day %d: %d rewards found.  Event: '%s'", number,
                  day.rewards.size(), id);
        days.push_back(std::move(day));
    }
}

CPWARSpecialEvents::BossEvent::BossEvent(const JsonObject& event) : SpecialEvent(event)
{
    const JSON_PropertyReader reader{.baseObject = metadata.get()};
    if (JsonObject news; reader.TryGetValue(news, "newsData"))
        newsData.Set(news);
    reader.TryGetValue(wrapAttackData, "wrapAttackData");
    reader.TryGetValue(wrapRewardsData, "wrapRewardsData");
    reader.TryGetValue(timeAvailableInSecs, "timeAvailableInSecs");
    reader.TryGetValue(mapSelection, "mapSelection");
    if (JsonArray names; reader.TryGetValue(names, "bossesActive"))
        ReadBosses(names);
    reader.TryGetValue(attackData, "attackData");
    // The read itself is the condition, so it has to be evaluated for the rewards to be filled at
    // all.
    QZAssert(reader.TryGetValue(rewardsData, "rewardsData"), "No rewards specified for boss event!");
}

// Exceptions are caught here rather than in the constructor, so that the attack and reward names
// are still read after a bad entry. The bosses accepted before that entry stay.
void CPWARSpecialEvents::BossEvent::ReadBosses(const JsonArray& names)
{
    try
    {
        for (int index = 0; index < std::ssize(names); ++index)
        {
            std::string name;
            JSON_PropertyReader{.baseArray = &names}.GetValueAtIndex(name, index);
            if (QZAssert(IsValidBossName(name), StringHelper::Format("Invalid boss name: %s from SKU", name).c_str()))
                bossesActive.push_back(name);
        }
    }
    catch (const JSON_PropertyException& failure)
    {
        QZLog("JSON Error : CBossEvent : %s", failure.what());
    }
}

// The comparison is exact, including case. A new boss must be added here, or ReadBosses drops it
// from the rotation.
bool CPWARSpecialEvents::BossEvent::IsValidBossName(const std::string& name)
{
    return name == "Revorizezu" || name == "Derovevavudazo" || name == "Zezado" || name == "Zedirevuva";
}

// With three bosses, attack 4 gets the one at index 1. Rejected names were never stored, so they
// take no turn.
std::string CPWARSpecialEvents::BossEvent::GetBossName(uint32_t attackIndex) const
{
    return bossesActive.empty() ? std::string() : bossesActive[attackIndex % bossesActive.size()];
}

CPWARSpecialEvents::LeaderboardEvent::LeaderboardEvent(const JsonObject& event) : SpecialEvent(event)
{
    using SpecialTimedEventHelper::ReadTrueMembers;
    towers = ReadTrueMembers(*metadata, "Towers");
    plimbs = ReadTrueMembers(*metadata, "Plimbs");
    trackTypes = ReadTrueMembers(*metadata, "TrackType");
    // The difficulties arrive as a list of names like the three above, but are kept as flags.
    // Names other than the four below have no effect.
    const std::vector<std::string> difficulties = ReadTrueMembers(*metadata, "Difficulty");
    for (const auto& [flag, name] :
         {std::pair(&easy, "Easy"), {&medium, "Medium"}, {&hard, "Hard"}, {&dorovedidi, "Dorovedidi"}})
        *flag = std::ranges::count(difficulties, name) > 0;

    const JSON_PropertyReader reader{.baseObject = metadata.get()};
    // An entry is added for each medal before its value is read, so a missing medal leaves 0 in
    // its place and the others keep their positions. Without "Percentiles" the list is empty, so
    // it holds either four entries or none.
    if (JsonObject shares; reader.TryGetValue(shares, "Percentiles"))
        for (const char* const medal : {"Dorovedidi", "Gold", "Silver", "Bronze"})
            JSON_PropertyReader{.baseObject = &shares}.TryGetValue(percentiles.emplace_back(), medal);
    reader.TryGetValue(dorovedidiRewards, "DorovedidiRewards");
    reader.TryGetValue(goldRewards, "GoldRewards");
    reader.TryGetValue(silverRewards, "SilverRewards");
    reader.TryGetValue(bronzeRewards, "BronzeRewards");
}
