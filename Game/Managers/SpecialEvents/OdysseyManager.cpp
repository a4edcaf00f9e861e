#include "Game/Managers/SpecialEvents/OdysseyManager.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Events/EventManager.h"
#include "Framework/Math/Conversions.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Rules/GameRuleFactory.h"
#include "Game/Factories/Rules/GameSetupFactory.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/GameRewardData.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

namespace
{

int32_t GetLabLives(CGameSystemPointers& systems)
{
    if (!systems.profile->HasLabItem("StartingLives"))
        return 0;
    const SLabInfo* const item = systems.labFactory->GetInfo("StartingLives.json");
    const uint32_t paid = ClampToUnsigned(systems.profile->GetLabEntry("StartingLives"));
    const SLabLevelInfo* const level = item ? item->GetLevel(item->GetLevelForValue(paid)) : nullptr;
    return level ? CGameSetupFactory(&systems).Create(level->factoryData)->health : 0;
}

} // namespace

bool COdysseyManager::SyncWithProfile()
{
    const SPlayerState::SOdyssey& saved = m_systems.profile->Odyssey;
    loaded = false;
    if (!m_systems.profile->IsOdysseyInProgress())
        return false;
    if (saved.WasRandom)
        GenerateOdyssey(saved.RandomSeed, saved.StartTime);
    else if (const auto* const event = CPWARSpecialEvents::Find<CSpecialEvents::SpecialEvent>(saved.CurrentID))
        LoadOdysseyFromEvent(*event);
    return loaded;
}

void COdysseyManager::RestoreFromProfile()
{
    const SPlayerState::SOdyssey& saved = m_systems.profile->Odyssey;
    inProgress = m_systems.profile->IsOdysseyInProgress();
    if (!inProgress)
        return;
    state = static_cast<eState>(saved.Status);
    pathIndex = saved.PathIndex;
    wasRandom = saved.WasRandom;
    seed = saved.RandomSeed;
    livesLeft = saved.Health;
    startTime = saved.StartTime;
    sessionCount = saved.SessionCount;
    for (size_t path = 0; path < progress.size(); ++path)
        progress[path] = path < saved.Progress.size() ? saved.Progress[path] : 0;
    ComputeStartingLives();
}

void COdysseyManager::SaveProgress()
{
    SPlayerState::SOdyssey& saved = m_systems.profile->Odyssey;
    saved.InProgress = inProgress;
    if (std::exchange(saved.CurrentID, name) != name)
        saved.ExpiryWarningSeen = false;
    saved.Progress.assign(c_pathCount, 0);
    if (inProgress)
    {
        saved.Status = static_cast<int32_t>(state);
        saved.PathIndex = pathIndex;
        saved.WasRandom = wasRandom;
        saved.RandomSeed = seed;
        saved.Progress.assign(progress.begin(), progress.end());
        saved.Health = livesLeft;
    }
    saved.StartTime = startTime;
    saved.SessionCount = sessionCount;
    m_systems.profile->Save(m_systems.fileIO);
}

void COdysseyManager::StartOdyssey()
{
    ClearState();
    if (!LoadActiveOdyssey())
        StartWeeklyOdyssey();
    inProgress = true;
    sessionCount = 1;
    startTime = static_cast<int64_t>(SpecialTimedEventHelper::GetNow() / 1000);
    SaveProgress();
}

void COdysseyManager::AdvanceProgress()
{
    if (!HasPath())
        return;
    if (state == eState::NotStarted)
        state = eState::Playing;
    else
    {
        if (IsOnFinalMap())
            state = eState::Completed;
        ++progress[pathIndex];
    }
    SaveProgress();
}

void COdysseyManager::ResetOdyssey()
{
    CGameProfile::DeleteSavedGame(m_systems, eGameType::Odyssey);
    m_systems.profile->Odyssey.TracksId.clear();
    m_systems.profile->Odyssey.Tracks.clear();
    ClearState();
    SaveProgress();
}

// The current map

const SOdysseyMapEntry* COdysseyManager::GetCurrentMap() const
{
    if (!HasPath() || static_cast<size_t>(progress[pathIndex]) >= paths[pathIndex].maps.size())
        return nullptr;
    return &paths[pathIndex].maps[progress[pathIndex]];
}

bool COdysseyManager::IsOnFinalMap() const
{
    const SOdysseyMapEntry* const map = GetCurrentMap();
    return state == eState::Playing && map && map == &paths[pathIndex].maps.back();
}

std::string COdysseyManager::GetCurrentMapName() const
{
    const SOdysseyMapEntry* const map = GetCurrentMap();
    return map ? map->name : std::string();
}

eGameDifficulty COdysseyManager::GetDifficulty(const SOdysseyMapEntry& map) const
{
    return map.difficulty == eGameDifficulty::NotSet ? paths[pathIndex].kind : map.difficulty;
}

// Those of an ordinary game on that map.
COdysseyManager::Names COdysseyManager::GetModeFiles(const SOdysseyMapEntry& map) const
{
    return ModeFileList::ForTrack(GetDifficulty(map), map.name);
}

std::optional<SGameScreenPacket> COdysseyManager::BuildGamePacket() const
{
    const SOdysseyMapEntry* const map = GetCurrentMap();
    if (!map)
        return std::nullopt;
    // A kill in the moment of a win may leave the game of the track before.
    if (CGameProfile saved(m_systems, 0); saved.Load(eGameType::Odyssey, false) && saved.Level != map->name)
        CGameProfile::DeleteSavedGame(m_systems, eGameType::Odyssey);
    SGameScreenPacket packet;
    packet.modeFiles = ModeFileList::ForOdyssey(GetDifficulty(*map), map->name);
    packet.rules = paths[pathIndex].additionalRules;
    packet.gameType = eGameType::Odyssey;
    packet.difficulty = GetDifficulty(*map);
    packet.mode = eGameMode::Standard;
    packet.mapName = map->name;
    packet.newGame = !CGameProfile::HasSavedGame(m_systems, eGameType::Odyssey);
    return packet;
}

void COdysseyManager::LogOdysseyEvent(const std::string& eventName) const
{
    SAnalyticsEvent event(eventName);
    event.AddValue("Odyssey", name)
        .AddIntValue("Path", pathIndex)
        .AddIntValue("Progress", HasPath() ? progress[pathIndex] : 0)
        .AddIntValue("LivesLeft", livesLeft)
        .AddIntValue("StartTime", static_cast<int32_t>(startTime))
        .AddIntValue("TimeNow", static_cast<int32_t>(SpecialTimedEventHelper::GetNow() / 1000))
        .AddIntValue("SessionCount", sessionCount);
    CAnalyticsManager::GetInstance().LogEvent(event);
}

// Lives and rewards

int32_t COdysseyManager::ComputeStartingLives()
{
    ComputeRewards();
    startingLives = HasPath() ? paths[pathIndex].lives + GetLabLives(m_systems) : 0;
    return startingLives;
}

COdysseyManager::SMapReward COdysseyManager::GetMapReward(const SOdysseyMapEntry& map)
{
    const Names modeFiles = GetModeFiles(map);
    if (const auto known = m_mapRewards.find(modeFiles); known != m_mapRewards.end())
        return known->second;
    CGameRuleFactory factory(&m_systems);
    const std::unique_ptr<CGameRules> rules = factory.Instantiate(factory.LoadModeFiles(modeFiles), 0);
    const float money = rules->zoderiVerurMultiplier * rules->rewardFactor * rules->modeZoderiVerurMultiplier *
                        static_cast<float>(rules->zoderiVerur);
    return m_mapRewards[modeFiles] = {ClampToUnsigned(money), rules->tokens, rules->xp};
}

void COdysseyManager::ComputeRewards()
{
    totalZoderiVerur = totalTokens = totalXP = totalAgents = totalTowers = 0;
    if (!HasPath())
        return;
    const SOdysseyReward& reward = rewards[pathIndex];
    for (const SOdysseyMapEntry& map : paths[pathIndex].maps)
    {
        const SMapReward ofMap = GetMapReward(map);
        totalZoderiVerur += reward.ZoderiVerurIgnoreMapRewards ? 0 : GetPaidZoderiVerur(ofMap.zoderiVerur);
        totalTokens += reward.TokensIgnoreMapRewards ? 0 : ofMap.tokens;
        totalXP += reward.XPIgnoreMapRewards ? 0 : ofMap.xp;
    }
    totalZoderiVerur = (totalZoderiVerur + reward.ZoderiVerur) * reward.ZoderiVerurMultiplier;
    totalTokens = (totalTokens + reward.Tokens) * reward.TokensMultiplier;
    totalXP = (totalXP + reward.XP) * reward.XPMultiplier;
    for (const auto& [type, count] : reward.Agents)
        totalAgents += count;
    for (const auto& [type, count] : reward.Towers)
        totalTowers += count;
}

std::vector<COdysseyManager::SRewardDisplay> COdysseyManager::GetRewardDisplayList() const
{
    const struct
    {
        uint32_t total;
        uint32_t shown;
        uint32_t medium; // from this total on the icon is richer
        uint32_t hard;
        const char* fileEnding;
        const char* format;
    } kinds[] = {{totalZoderiVerur, GetPaidZoderiVerur(totalZoderiVerur), 500, 1500, "mm.json", "$%d"},
                 {totalTokens, totalTokens, 2, 4, "tokens.json", "%d"},
                 {totalAgents, totalAgents, 3, 5, "agents.json", "x%d"}};
    std::vector<SRewardDisplay> list;
    for (const auto& kind : kinds)
    {
        if (kind.total == 0)
            continue;
        const std::string size = kind.total >= kind.hard    ? "reward_hard_"
                                 : kind.total < kind.medium ? "rewards_easy_"
                                                            : "reward_medium_";
        list.push_back({size + kind.fileEnding, StringHelper::Format(kind.format, kind.shown)});
    }
    return list;
}

void COdysseyManager::GrantCompletionReward()
{
    if (state != eState::Completed || !HasPath())
        return;
    LogOdysseyEvent("OdysseyComplete");
    CPlayerProfileV1& profile = *m_systems.profile;
    profile.EarnZoderiVerur(totalZoderiVerur, true);
    profile.Tokens += totalTokens;
    profile.TotalTokensEarned += totalTokens;
    profile.AddXP(static_cast<float>(totalXP));
    m_systems.eventManager->SendEvent(CZoderiVerurUpdated(profile.ZoderiVerur));
    m_systems.eventManager->SendEvent(CTokensUpdated(profile.Tokens));
    for (const auto& [type, count] : rewards[pathIndex].Agents)
        profile.AddTowerToInventory(GetAgentRewardType(type), count);
    for (const auto& [type, count] : rewards[pathIndex].Towers)
        profile.AddTowerToInventory(type, count);
    state = eState::Rewarded;
    SaveProgress();
}

uint64_t COdysseyManager::GetAgentRewardType(uint64_t towerType) const
{
    return CGameRewardData::GetProAgentIfUnlocked(towerType, m_systems);
}
