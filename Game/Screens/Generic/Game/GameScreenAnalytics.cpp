/*
 * Reports the course of a game to analytics: its start, its exit, a win, and the end of special
 * events, boss fights and hunts. Small helpers build an event with the fields that several reports
 * share, the Report methods add their own, and LogGameEvent hands the result to the analytics
 * manager. ReportStart opens a timed event called "Play" that ReportExit closes under the same
 * name. The reports read the packet and the two profiles, so those must still exist when they are
 * called.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/BaseApplication/VideoCaptureInterface.h"
#include "Framework/Loc/Loc.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

namespace
{

const char* YesOrNo(bool value)
{
    return value ? "Yes" : "No";
}

void LogGameEvent(const SAnalyticsEvent& event)
{
    CAnalyticsManager::GetInstance().LogEvent(event);
}

// The start and end events both begin with these fields, so the two can be matched on them.
SAnalyticsEvent DescribePlay(const char* name, const SGameScreenPacket& packet, uint64_t rank)
{
    SAnalyticsEvent event(name);
    event.AddValue("Rank", std::to_string(rank))
        .AddValue("Map", packet.mapName)
        .AddValue("Game Type", GameTypeName(packet.gameType));
    return event;
}

// Takes the common SEventCycle, so it serves the preferred monkey and the monkey team alike.
SAnalyticsEvent DescribeCycle(const char* name, const SEventCycle& cycle, const SGameScreenPacket& packet)
{
    SAnalyticsEvent event(name);
    event.AddValue("EventID", cycle.eventId)
        .AddIntValue("EventCycle", cycle.cycle)
        .AddIntValue("Coop", packet.coop)
        .AddValue("Difficulty", DifficultyName(packet.difficulty));
    return event;
}

// Takes the event by value because it adds a field of its own. The cast drops fractions: 61.9 is
// logged as 61.
void LogWithTime(SAnalyticsEvent event, const CGameProfile& game)
{
    LogGameEvent(event.AddIntValue("TimePlayed", static_cast<int32_t>(game.TimePlayed)));
}

} // namespace

void CGameScreen::ReportStart()
{
    CAnalyticsManager& analytics = CAnalyticsManager::GetInstance();
    const CGameProfile& game = *m_gameProfile;
    SAnalyticsEvent start = DescribePlay("starttrack", m_packet, m_playerProfile->Rank);
    // This difficulty comes from the game profile, while the cycle events and the video metadata
    // below use the packet's.
    start.AddValue("Difficulty", DifficultyName(game.Difficulty))
        .AddValue("FastTrackEnabled", YesOrNo(m_packet.fastTrack))
        .AddValue("ReverseTrackEnabled", YesOrNo(m_packet.reverse))
        .AddValue("ClassicModeEnabled", YesOrNo(m_packet.classic))
        .AddValue("Playing Coop", YesOrNo(m_packet.coop))
        .AddValue("MasteryEnabled", YesOrNo(m_packet.mastery))
        .AddIntValue("MasteryLevel", m_packet.masteryLevel);
    // The timed event gets the same parameters as the single "starttrack" event, so a field must
    // be added above this line to appear in both.
    analytics.StartTimedEvent("Play", start.parameters);
    LogGameEvent(start);
    // The two checks are independent, so one game can log a start for both events.
    if (IsPreferredMonkeyInfoValid(game.m_preferredMonkeyInfo))
        LogGameEvent(DescribeCycle("PrefMonkeyStart", game.m_preferredMonkeyInfo, m_packet));
    if (IsMonkeyTeamInfoActive(game.m_monkeyTeamInfo))
        LogGameEvent(DescribeCycle("ChallengeMonkeyStart", game.m_monkeyTeamInfo, m_packet));

    // Static, so it outlives the screen and counts games entered since the program started. The
    // first one is sent as 1.
    static int gamesEntered = 0;
    const std::string trackKey = game.GetTrackTextKey();
    // Written in capitals here, unlike the "Yes" and "No" of the event field with the same name.
    analytics.SetCustomValue("Playing Coop", m_packet.coop ? "YES" : "NO");
    analytics.SetCustomValue("Entered GameScreen", std::to_string(++gamesEntered));
    // A game whose track key is "Invalid" is named by its mission text instead. That text is
    // requested for "en", so the value does not depend on the player's language.
    analytics.SetCustomValue(
        "Map", trackKey != "Invalid" ? trackKey : loc->GetText(m_packet.missionLocId, loc->FindLanguage(false, "en")));
    analytics.SetCustomValue("Game Type", GameTypeName(m_packet.gameType));

    // The pointer is tested first because there may be no video capture at all.
    if (videoCapture && videoCapture->IsAvailable())
    {
        videoCapture->SetMetadata("Track", m_packet.mapName);
        videoCapture->SetMetadata("Difficulty", DifficultyName(m_packet.difficulty));
        videoCapture->SetMetadata("Mode", ModeName(m_packet.mode));
        videoCapture->SetMetadata("Mission", m_packet.missionId);
    }
}

void CGameScreen::ReportExit()
{
    if (!m_gameProfile) // it never started
        return;
    // The rank is read again here, so it can differ from the one in the start event if the player
    // rose during the game.
    SAnalyticsEvent end = DescribePlay("endtrack", m_packet, m_playerProfile->Rank);
    // Closed before the round is added, so the round appears in "endtrack" but not in the
    // parameters of "Play".
    CAnalyticsManager::GetInstance().EndTimedEvent("Play", end.parameters);
    LogGameEvent(end.AddIntValue("Round", GetRound()));
}

void CGameScreen::ReportWin(const STrackRewards& rewards)
{
    const auto difficulty = static_cast<size_t>(m_packet.difficulty);
    // The difficulty is used as an array index below, so it is checked against the count first. A
    // negative value would turn into a huge size_t and fail the same test.
    const bool isChallenge = m_packet.gameType == eGameType::Challenge && difficulty < c_difficultyCount;
    // Games that are not challenges report 0.
    const uint32_t challenges = isChallenge ? m_playerProfile->DailyChallenge.ByDifficulty[difficulty].ThisWeek : 0;
    LogWithTime(SAnalyticsEvent("Won")
                    .AddValue("Map", m_packet.mapName)
                    .AddValue("Game Type", GameTypeName(m_packet.gameType))
                    .AddUnsignedValue("ChallengesCompletedThisWeek", challenges)
                    .AddValue("Difficulty", DifficultyName(m_packet.difficulty))
                    .AddUnsignedValue("Collectibles", static_cast<uint32_t>(rewards.collectibles))
                    .AddIntValue("Round", m_gameProfile->CurrentRound),
                *m_gameProfile);
}

// Logs up to three events for one game, since each block has its own condition and none excludes
// the others.
void CGameScreen::ReportEventEnds(bool won)
{
    const CGameProfile& game = *m_gameProfile;
    // Adds the result, the round and the play time to whatever event it is given, so these fields
    // are the same for the three kinds.
    const auto logEnd = [&](SAnalyticsEvent event)
    { LogWithTime(event.AddIntValue("Won", won).AddIntValue("Round", GetRound()), game); };

    // An empty id in the packet means the game is not part of this event. The id that is logged
    // comes from the player profile, not from the packet.
    if (!m_packet.plimbvasionEventId.empty())
        logEnd(SAnalyticsEvent("PlimbvasionEnd")
                   .AddValue("EventID", m_playerProfile->Plimbvasion.EventID)
                   .AddIntValue("DayIndex", m_playerProfile->Plimbvasion.AttemptDayIndex));
    // A building name that is not empty is what marks a specialty as available.
    if (const CPreferredMonkeyInfo& event = game.m_preferredMonkeyInfo; IsPreferredMonkeyInfoValid(event))
        logEnd(DescribeCycle("PrefMonkeyEnd", event, m_packet)
                   .AddIntValue("RewardConditionsMet", game.PreferredMonkeyRewardConditionsMet)
                   .AddIntValue("PrefSpecialtyAvailable", !event.buildingName.empty())
                   .AddIntValue("PrefSpecialtyActive", m_playerProfile->IsSpecialtyActive(event.buildingName)));
    // A won game that belongs to both events therefore logs "PrefMonkeyEnd" twice. This one lacks
    // the reward and specialty fields of the block above.
    if (IsMonkeyTeamInfoActive(game.m_monkeyTeamInfo)) // the service counts the wins of both events under one name
        logEnd(DescribeCycle(won ? "PrefMonkeyEnd" : "ChallengeMonkeyEnd", game.m_monkeyTeamInfo, m_packet));
}

// Called from EndBossGameWon and EndBossGameLost with the matching result.
void CGameScreen::ReportBossEnd(bool victory)
{
    const SPlayerState::SBosses& bosses = m_playerProfile->Bosses;
    LogWithTime(SAnalyticsEvent("BossEnd")
                    .AddIntValue("Victory", victory)
                    .AddValue("Event", m_gameSystems->bossManager->GetCurrentEventID())
                    .AddIntValue("Index", bosses.BossIndex)
                    .AddIntValue("Attempt", bosses.BossAttempt),
                *m_gameProfile);
}

void CGameScreen::ReportHuntEnd(bool victory)
{
    // Looked up so that the event carries the type's name rather than its number.
    const std::string type = m_gameSystems->plimbFactory->GetTypeName(static_cast<uint32_t>(m_packet.plimbHuntType));
    LogWithTime(SAnalyticsEvent("PlimbHunt")
                    .AddIntValue("Victory", victory)
                    .AddValue("Map", m_packet.mapName)
                    .AddIntValue("Round", GetRound())
                    .AddValue("Type", type),
                *m_gameProfile);
}

// Sent without the play time, unlike the reports of how a game ended.
void CGameScreen::ReportCrucibleTower(uint64_t type, bool left)
{
    LogGameEvent(SAnalyticsEvent("TheCrucibleTowerPlaced")
                     .AddValue("Tower", m_gameSystems->towerFactory->GetTypeName(type))
                     .AddIntValue("Round", m_gameProfile->CurrentRound)
                     .AddValue("Side", left ? "Left" : "Right"));
}
