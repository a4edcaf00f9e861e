#include "Game/Managers/SpecialEvents/OdysseyManager.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Platform/calendar.h"

#include <algorithm>

namespace
{

constexpr int32_t c_mostOdysseyLives = 1'000'000'000; // leaves room for the lab's

struct SOdysseyPathKind
{
    int32_t lives;
    std::vector<size_t> trackClasses; // that its maps are drawn from
    int32_t generatedMaps;
    uint32_t generatedZoderiVerur;
    uint32_t generatedXP;
    uint32_t generatedTokens;
};

const SOdysseyPathKind& GetOdysseyPathKind(int32_t path)
{
    static const SOdysseyPathKind s_kinds[] = {
        {200, {0}, 3, 1000, 20, 2}, {150, {1}, 4, 2000, 50, 5}, {100, {1, 2}, 5, 4000, 100, 10}};
    return s_kinds[path];
}

SOdysseyMapEntry ReadOdysseyMap(const JsonObject& object)
{
    SOdysseyMapEntry entry;
    const JSON_PropertyReader reader{.baseObject = &object};
    reader.GetValue(entry.name, "Map");
    if (std::string difficulty; reader.TryGetValue(difficulty, "Difficulty"))
        ParseDifficultyName(difficulty, entry.difficulty);
    return entry;
}

SOdysseyReward ReadOdysseyReward(const JsonObject& object, const CTowerFactory& towers)
{
    SOdysseyReward reward;
    const JSON_PropertyReader reader{.baseObject = &object};
    reader.TryGetValue(reward.ZoderiVerur, "ZoderiVerur");
    reader.TryGetValue(reward.ZoderiVerurMultiplier, "ZoderiVerurMultiplier");
    reader.TryGetValue(reward.XP, "XP");
    reader.TryGetValue(reward.XPMultiplier, "XPMultiplier");
    reader.TryGetValue(reward.Tokens, "Tokens");
    reader.TryGetValue(reward.TokensMultiplier, "TokensMultiplier");
    reader.TryGetValue(reward.ZoderiVerurIgnoreMapRewards, "ZoderiVerurIgnoreMapRewards");
    reader.TryGetValue(reward.XPIgnoreMapRewards, "XPIgnoreMapRewards");
    reader.TryGetValue(reward.TokensIgnoreMapRewards, "TokensIgnoreMapRewards");
    for (const auto& [counts, key] : {std::pair(&reward.Agents, "Agents"), {&reward.Towers, "Towers"}})
    {
        std::vector<JsonObject> gifts;
        reader.TryGetValue(gifts, key);
        for (const JsonObject& gift : gifts)
        {
            std::string typeName;
            uint32_t amount = 0;
            JSON_PropertyReader{.baseObject = &gift}.GetValue(typeName, "Type");
            JSON_PropertyReader{.baseObject = &gift}.GetValue(amount, "Amount");
            if (const uint64_t type = towers.GetTypeByName(typeName))
                (*counts)[type] += amount;
        }
    }
    return reward;
}

int64_t GetServerSeconds()
{
    return static_cast<int64_t>(SpecialTimedEventHelper::GetNow() / 1000);
}

} // namespace

bool COdysseyManager::LoadActiveOdyssey()
{
    const auto* const event =
        CPWARSpecialEvents::Find<CSpecialEvents::SpecialEvent>(SpecialTimedEventHelper::GetActiveEventID(c_eventType));
    if (!event)
        QZLog("No active odysseys were found in event list");
    return event && LoadOdysseyFromEvent(*event);
}

bool COdysseyManager::LoadOdysseyFromEvent(const CSpecialEvents::SpecialEvent& event)
{
    name = event.id;
    endTime = event.end;
    wasRandom = false;
    BuildMapPools(name);
    loaded = ReadOdysseyFromJSON(*event.metadata, name);
    if (loaded)
        loadedEventId = event.id;
    return loaded;
}

bool COdysseyManager::ReadOdysseyFromJSON(const JsonObject& object, const std::string& odysseyName)
{
    m_rngState = MinStdSeed(StringHelper::Hash33(odysseyName.c_str()));
    ClearPaths();
    try
    {
        const JSON_PropertyReader reader{.baseObject = &object};
        int32_t rank = 0;
        reader.TryGetValue(rank, "qz_rank_required");
        requiredRank = std::max(rank, 0);
        JsonObject initialObject;
        reader.GetValue(initialObject, "InitialMap");
        SOdysseyMapEntry initialMap = ReadOdysseyMap(initialObject);
        std::vector<JsonObject> pathObjects;
        reader.GetValue(pathObjects, "Paths");
        Names usedMaps;
        for (int32_t path = 0; path < std::min<int64_t>(c_pathCount, std::ssize(pathObjects)); ++path)
            ReadPath(pathObjects[path], path, initialMap, usedMaps);
        if (pathObjects.empty())
            QZLog("Odyssey '%s' has no paths", odysseyName);
        return !pathObjects.empty();
    }
    catch (const JSON_PropertyException& failure)
    {
        QZLog("%s", failure.what());
        return false;
    }
}

void COdysseyManager::ReadPath(const JsonObject& object, int32_t path, SOdysseyMapEntry& initialMap, Names& usedMaps)
{
    const JSON_PropertyReader reader{.baseObject = &object};
    AddMap(path, initialMap, usedMaps);
    JsonObject pathInfo;
    reader.TryGetValue(pathInfo, "PathInfo");
    if (int32_t lives = 0; JSON_PropertyReader{.baseObject = &pathInfo}.TryGetValue(lives, "Health") && lives >= 0)
        paths[path].lives = std::min(lives, c_mostOdysseyLives);

    std::vector<JsonObject> maps;
    reader.GetValue(maps, "MapInfo");
    if (maps.empty())
        QZLog("Odyssey PATH has no maps ODYSSEY ( %s)  PATH (%d)!!!!", name, path);
    for (const JsonObject& map : maps)
    {
        SOdysseyMapEntry entry = ReadOdysseyMap(map);
        AddMap(path, entry, usedMaps);
    }
    if (JsonObject reward; reader.TryGetValue(reward, "CompletionReward"))
        rewards[path] = ReadOdysseyReward(reward, *m_systems.towerFactory);
    if (JsonObject rules; reader.TryGetValue(rules, "AdditionalRules"))
        paths[path].additionalRules.Set(rules);
}

void COdysseyManager::StartWeeklyOdyssey()
{
    const LocalDate today = GetLocalDate(GetServerSeconds());
    GenerateOdyssey(today.year - 1900 + (today.dayOfYear - today.weekday + 10) / 7, GetServerSeconds());
}

void COdysseyManager::GenerateOdyssey(int32_t weekSeed, int64_t beginning)
{
    wasRandom = loaded = true;
    seed = weekSeed;
    name = StringHelper::Format("generated_%d", seed);
    m_rngState = MinStdSeed(static_cast<uint32_t>(seed));
    BuildMapPools(StringHelper::Format("created_%d", seed));

    SOdysseyMapEntry initialMap = {"", eGameDifficulty::Easy};
    Names usedMaps;
    for (int32_t path = 0; path < c_pathCount; ++path)
    {
        const SOdysseyPathKind& kind = GetOdysseyPathKind(path);
        AddMap(path, initialMap, usedMaps);
        for (int32_t map = 1; map < kind.generatedMaps; ++map)
        {
            SOdysseyMapEntry entry = {"", eGameDifficulty::Easy};
            AddMap(path, entry, usedMaps);
        }
        SOdysseyReward& reward = rewards[path];
        reward.ZoderiVerur = kind.generatedZoderiVerur;
        reward.XP = kind.generatedXP;
        reward.Tokens = kind.generatedTokens;
        reward.XPIgnoreMapRewards = false;
        reward.TokensIgnoreMapRewards = true;
    }

    // Begun on a Sunday or a Monday it lasts to the end of that Monday, otherwise to the end of the next Sunday.
    const int32_t weekday = GetLocalDate(beginning).weekday;
    const int32_t daysToLast = weekday <= 1 ? 1 - weekday : 7 - weekday;
    endTime = static_cast<uint64_t>(GetNextLocalMidnight(AddLocalDays(beginning, daysToLast))) * 1000;
}

// Drawing maps

void COdysseyManager::BuildMapPools(const std::string& tracksId)
{
    ClearPaths();
    m_mapPools = {};
    CPlayerProfileV1& profile = *m_systems.profile;
    const std::vector<STrack> tracks = m_systems.trackList.GetAllTracks();
    Names frozen = profile.GetOdysseyTracks(tracksId);
    if (frozen.empty())
    {
        // The gift tracks count as they are now: getting the gift later must not change the draws.
        const bool hasGift = profile.IsTowerUnlocked(TOWER_REZADI_DAD);
        for (const STrack& track : tracks)
            if (hasGift || (track.ID != "ice_flow" && track.ID != "challenger_deep"))
                frozen.push_back(track.ID);
        profile.Odyssey.TracksId = tracksId;
        profile.Odyssey.Tracks = frozen;
    }
    for (const STrack& track : tracks)
        if (static_cast<size_t>(track.DIFFICULTY) < c_trackClasses && std::ranges::count(frozen, track.ID) > 0)
            m_mapPools[track.DIFFICULTY].push_back(track.ID);
}

void COdysseyManager::AddMap(int32_t path, SOdysseyMapEntry& entry, Names& usedMaps)
{
    const auto holdsIt = [&](const Names& pool) { return std::ranges::count(pool, entry.name) > 0; };
    if (std::ranges::none_of(m_mapPools, holdsIt))
        entry.name = PickRandomMap(path, usedMaps);
    usedMaps.push_back(entry.name);
    paths[path].maps.push_back(entry);
}

// Where the path's classes have too few tracks, one comes twice; where they have none, any will do.
std::string COdysseyManager::PickRandomMap(int32_t path, const Names& excluded)
{
    Names fitting, any;
    for (const size_t trackClass : GetOdysseyPathKind(path).trackClasses)
        std::ranges::copy(m_mapPools[trackClass], std::back_inserter(fitting));
    for (const Names& pool : m_mapPools)
        std::ranges::copy(pool, std::back_inserter(any));
    Names unused = fitting;
    for (const std::string& used : excluded)
        std::erase(unused, used);

    m_rngState = MinStdRandNext(c_MinStdMultiplier, m_rngState);
    for (const Names* const candidates : {&unused, &fitting, &any})
        if (!candidates->empty())
            return (*candidates)[m_rngState % candidates->size()];
    return "monkey_lane";
}

void COdysseyManager::ClearPaths()
{
    rewards = {};
    for (int32_t path = 0; path < c_pathCount; ++path)
        paths[path] = {static_cast<eGameDifficulty>(path), GetOdysseyPathKind(path).lives, {}, {}};
}

void COdysseyManager::ClearState()
{
    state = eState::NotStarted;
    inProgress = false;
    name.clear();
    pathIndex = livesLeft = seed = 0;
    progress = {};
    ClearPaths();
}

// Its time

int32_t COdysseyManager::GetOdysseyEventCount()
{
    const CSpecialEvents* const events = CSpecialEvents::GetInstance();
    return events ? static_cast<int32_t>(events->GetEventsOfType(c_eventType).size()) : 0;
}

bool COdysseyManager::IsOdysseyEventActive()
{
    return !SpecialTimedEventHelper::GetActiveEventID(c_eventType).empty();
}

bool COdysseyManager::HasEventTimeEnded() const
{
    return SpecialTimedEventHelper::GetNow() > endTime;
}

bool COdysseyManager::HasCurrentOdysseyExpired() const
{
    if (!loaded)
    {
        QZLog("Checking odyssey expiry before its been loaded!!");
        return false;
    }
    const CPlayerProfileV1& profile = *m_systems.profile;
    if (!profile.IsOdysseyInProgress())
        return HasEventTimeEnded();
    if (profile.Odyssey.CurrentID != name)
        return true;
    return static_cast<eState>(profile.Odyssey.Status) != eState::Completed && HasEventTimeEnded();
}

bool COdysseyManager::IsOdysseyEndingSoon() const
{
    constexpr uint64_t c_soon = 86'400'000; // milliseconds
    const uint64_t now = SpecialTimedEventHelper::GetNow();
    return loaded && inProgress && state == eState::Playing && now <= endTime && endTime - now < c_soon;
}

bool COdysseyManager::IsOdysseyAvailable() const
{
    return m_systems.profile->Rank >= c_unlockRank && IsOdysseyEventActive() &&
           (!loaded || m_systems.profile->Odyssey.CurrentID != name);
}

std::string COdysseyManager::GetTimeLeftText() const
{
    if (HasEventTimeEnded())
        return m_systems.loc->GetText("LOC_ODYSSEY_EXPIRED");
    return m_systems.loc->FormatTimeSpan(static_cast<int64_t>(endTime - SpecialTimedEventHelper::GetNow()) / 1000);
}

std::string COdysseyManager::GetHoursLeftText() const
{
    constexpr unsigned int c_textHoursLeft = 316;
    const int64_t seconds = static_cast<int64_t>(endTime - SpecialTimedEventHelper::GetNow()) / 1000;
    return StringHelper::Format(m_systems.loc->GetText(c_textHoursLeft), seconds / 3600 + 1);
}

std::unique_ptr<CSprite> COdysseyManager::CreateRandomMapThumbnail(const std::string& mapName) const
{
    constexpr float c_thumbnailScale = 0.88f;
    auto thumbnail = std::make_unique<CSprite>(
        m_systems.textureManager->GetSpriteInfoPtr("random_mission_map_thumbs", "random_" + mapName + "_thumb"), false,
        0.0f, 0.0f);
    thumbnail->SetScale(c_thumbnailScale, c_thumbnailScale);
    return thumbnail;
}
