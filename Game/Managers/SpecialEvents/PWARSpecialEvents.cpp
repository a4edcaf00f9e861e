#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"

#include <algorithm>

namespace
{

// A reader of the object under that name, which must be there.
JSON_PropertyReader ReaderOfMember(const JSON_PropertyReader& parent, std::string_view name, JsonObject& storage)
{
    parent.GetValue(storage, name);
    return {.baseObject = &storage};
}

CPWARSpecialEvents::MapLists ReadMapLists(const std::vector<JsonObject>& turns)
{
    CPWARSpecialEvents::MapLists lists;
    for (const JsonObject& turn : turns)
        JSON_PropertyReader{.baseObject = &turn}.GetValue(lists.emplace_back(), "Maps");
    return lists;
}

bool IsMapOfTurn(const CPWARSpecialEvents::MapLists& lists, const std::string& mapName, uint32_t turn)
{
    return !lists.empty() && std::ranges::count(lists[turn % lists.size()], mapName) > 0;
}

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

std::unique_ptr<CSpecialEvents::SpecialEvent> CPWARSpecialEvents::CreateEvent(const std::string& type,
                                                                              const JsonObject& event)
{
    if (type == CollectibleEvent::c_type)
        return std::make_unique<CollectibleEvent>(event);
    if (type == PlimbHuntEvent::c_type)
        return std::make_unique<PlimbHuntEvent>(event);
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

void CPWARSpecialEvents::CollectibleEvent::Read()
{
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

int32_t CPWARSpecialEvents::CollectibleEvent::GetDayIndex(uint64_t time) const
{
    constexpr uint64_t c_millisecondsPerDay = 86'400'000;
    return IsActive(time) ? static_cast<int32_t>((time - start) / c_millisecondsPerDay) : -1;
}

bool CPWARSpecialEvents::CollectibleEvent::IsMapForDay(const std::string& mapName, uint32_t dayIndex) const
{
    return IsMapOfTurn(mapsOnDayIndex, mapName, dayIndex);
}

std::string CPWARSpecialEvents::CollectibleEvent::GetValueDescription(uint32_t count, CLoc& loc) const
{
    return StringHelper::Format("%u %s", count, loc.GetText(count == 1 ? valueDescIDSingle : valueDescIDMultiple));
}

int32_t CPWARSpecialEvents::CollectibleEvent::GetRewardsForDifficulty(eGameDifficulty difficulty) const
{
    constexpr int32_t c_usualRewards[c_difficultyCount] = {1, 2, 3, 5};
    const auto index = static_cast<size_t>(difficulty);
    if (index < rewardsForDifficulty.size())
        return rewardsForDifficulty[index];
    return index < c_difficultyCount ? c_usualRewards[index] : 0;
}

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

void CPWARSpecialEvents::PlimbHuntEvent::Read()
{
    const JSON_PropertyReader reader{.baseObject = metadata.get()};
    reader.TryGetValue(plimbType, "plimbType");
    reader.TryGetValue(rankUnlock, "rankUnlock");
    reader.TryGetValue(roundRangeMin, "roundRangeMin");
    reader.TryGetValue(roundRangeMax, "roundRangeMax");
    if (JsonObject rules; reader.TryGetValue(rules, "additionalRules"))
        additionalRules.Set(rules);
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
    if (mapsRotation.empty())
        QZLog("No maps in rotation for event");
    return IsMapOfTurn(mapsRotation, mapName, rotationIndex);
}

uint64_t CPWARSpecialEvents::PlimbHuntEvent::GetRandomAgentRewardForDifficulty(eGameDifficulty difficulty,
                                                                               const CGameSystemPointers& systems) const
{
    const auto index = static_cast<size_t>(difficulty);
    if (index >= tiers.size() || tiers[index].agents.empty())
        return 0;
    const std::vector<std::string>& agents = tiers[index].agents;
    const std::string& name = agents[static_cast<size_t>(EngineRand()) % agents.size()];
    const uint64_t type = systems.towerFactory->GetTypeByName(name);
    if (type == 0)
        QZLog("Couldnt find the tower specified when adding reward data: %s", name);
    return type;
}
