#include "Game/Screens/Generic/Menu/Selection/HubGames.h"

#include "Framework/Utilities/Random.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Objects/Maps/TrackList.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

namespace
{

constexpr const char* c_firstQuickPlayTrack = "monkey_lane";
constexpr int32_t c_quickPlayClasses = 5;
constexpr std::pair<eGameDifficulty, eMedal> c_quickPlayGoals[] = {{eGameDifficulty::Easy, MEDAL_BRONZE},
                                                                   {eGameDifficulty::Medium, MEDAL_SILVER},
                                                                   {eGameDifficulty::Hard, MEDAL_GOLD},
                                                                   {eGameDifficulty::Dorovedidi, MEDAL_DOROVEDIDI}};

// Leaves the packet alone when no track is open.
void ChooseQuickPlayTrack(const CPlayerProfileV1& player, const std::vector<STrack>& tracks, SGameScreenPacket& packet)
{
    const auto draw = [&](eGameDifficulty difficulty, const auto& suits)
    {
        std::vector<const STrack*> candidates;
        for (const STrack& track : tracks)
        {
            const bool listed = track.DIFFICULTY >= 0 && track.DIFFICULTY < c_quickPlayClasses;
            if (listed && track.RANK_REQUIREMENT <= static_cast<int64_t>(player.Rank) && suits(track))
                candidates.push_back(&track);
        }
        if (candidates.empty())
            return false;
        packet.mapName = candidates[static_cast<size_t>(SceneRand()) % candidates.size()]->ID;
        packet.difficulty = difficulty;
        return true;
    };
    for (const auto& [difficulty, medal] : c_quickPlayGoals)
    {
        for (int32_t trackClass = 0; trackClass < c_quickPlayClasses; ++trackClass)
        {
            if (draw(difficulty, [&](const STrack& track)
                     { return track.DIFFICULTY == trackClass && !(player.GetMapMedalMask(track.ID) & medal); }))
                return;
        }
    }
    draw(eGameDifficulty::Hard, [](const STrack&) { return true; });
}

void CopySavedPlimbHunt(const CGameProfile& saved, SGameScreenPacket& packet)
{
    packet.plimbHuntEventId = saved.PlimbHuntEventID;
    packet.plimbHuntIndex = saved.PlimbHuntIndex;
    packet.plimbHuntType = saved.PlimbHuntType;
    packet.plimbHuntRound = saved.PlimbHuntRound;
    packet.plimbHuntMMAward = saved.PlimbHuntMMAward;
    packet.plimbHuntMinDrop = saved.PlimbHuntMMRangeX;
    packet.plimbHuntMaxDrop = saved.PlimbHuntMMRangeY;
    packet.plimbHuntAgentAward = saved.PlimbHuntAgentAward;
    packet.plimbHuntRespawnTime = saved.PlimbHuntRespawnTime;
    packet.rules = saved.m_plimbHuntRules;
}

void CopySavedEvents(const CGameProfile& saved, SGameScreenPacket& packet)
{
    packet.collectibleEventId = saved.CollectibleEventID;
    packet.collectibleReward = saved.CollectibleReward;
    packet.collectibleStartDay = saved.CollectibleStartDay;
    packet.preferredMonkeyEventId = saved.m_preferredMonkeyInfo.eventId;
    packet.preferredMonkeyEventCycle = saved.m_preferredMonkeyInfo.cycle;
    packet.monkeyTeamEventId = saved.m_monkeyTeamInfo.eventId;
    packet.monkeyTeamEventCycle = saved.m_monkeyTeamInfo.cycle;
    if (!saved.PlimbHuntEventID.empty())
        CopySavedPlimbHunt(saved, packet);
}

} // namespace

SGameScreenPacket BuildQuickPlayPacket(const CPlayerProfileV1& player, const std::vector<STrack>& tracks)
{
    SGameScreenPacket packet;
    packet.mapName = c_firstQuickPlayTrack;
    packet.difficulty = eGameDifficulty::Easy;
    packet.mode = eGameMode::Standard;
    if (player.UsedQuickPlay || (player.GetMapMedalMask(c_firstQuickPlayTrack) & MEDAL_BRONZE))
        ChooseQuickPlayTrack(player, tracks, packet);
    packet.modeFiles = ModeFileList::ForTrack(packet.difficulty, packet.mapName);
    return packet;
}

SGameScreenPacket BuildResumePacket(const CGameProfile& saved)
{
    SGameScreenPacket packet;
    packet.newGame = false;
    packet.gameType = saved.GameType;
    packet.difficulty = saved.Difficulty;
    packet.mode = saved.Mode;
    packet.mapName = saved.Level;
    packet.reverse = saved.ReverseEnabled;
    packet.classic = saved.ClassicEnabled;
    packet.mastery = saved.Mastery;
    packet.masteryLevel = saved.MasteryLevel;
    packet.fastTrack = saved.FastTrackEnabled; // for a restart
    if (saved.GameType == eGameType::Random || saved.GameType == eGameType::Special)
    {
        packet.missionId = saved.MissionId;
        packet.missionLocId = saved.MissionLocId;
    }
    packet.modeFiles = ModeFileList::ForResumedGame(packet);

    if (saved.GameType > eGameType::Challenge) // it goes on without its event's file
        packet.gameType = eGameType::Standard;
    if (saved.GameType == eGameType::Challenge)
        packet.allowedTowers = saved.AllowedTowers;
    if (saved.ClassicEnabled)
        packet.allowedTowers = SGameScreenPacket::c_classicTowers;
    CopySavedEvents(saved, packet);
    return packet;
}
