// What timed events, the daily challenge and the settings keep in the profile.

#include "Framework/IO/Input.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/ProfileLists.h"
#include "Platform/calendar.h"

#include <algorithm>

namespace
{

using CollectibleEvent = CPWARSpecialEvents::CollectibleEvent;

// Null means that no event of this type runs at the server's time, so each caller tests the result
// before it reads a field.
template <class Event> const Event* FindRunningEvent()
{
    return CPWARSpecialEvents::FindActive<Event>(QZManager::GetInstance().GetServerTime());
}

// Holds the one rule behind the four HasCompleted queries. An empty id or a cycle of -1 is never
// completed, even when the profile holds the same two values. With event "a" and cycle 3 stored,
// only "a" with 3 matches; "a" with 4 is open again.
bool IsSameCycle(const std::string& eventId, int32_t cycle, const std::string& completedId, int32_t completedCycle)
{
    return !eventId.empty() && cycle != -1 && eventId == completedId && cycle == completedCycle;
}

} // namespace

// A map counts while a collectible event runs, rewards are left, the event assigns the map to the
// current index, and the profile has no entry for that map and index.
bool CPlayerProfileV1::IsCollectibleEventMap(const std::string& mapName) const
{
    const uint64_t now = QZManager::GetInstance().GetServerTime();
    const auto* const event = CPWARSpecialEvents::FindActive<CollectibleEvent>(now);
    // With 5 reward levels, a reward_idx of 5 means that none is left, so no map counts any more.
    if (!event || Collectibles.reward_idx >= event->rewardLevels.size())
        return false;
    // Daily events take the index from the server's time; the others move on only when
    // RecordCollectibleCollected raises currentMapIndex.
    const uint32_t index =
        event->usesDailyMaps ? static_cast<uint32_t>(event->GetDayIndex(now)) : Collectibles.currentMapIndex;
    return event->IsMapForDay(mapName, index) && !HasCollectedOnMapDay(mapName, static_cast<int32_t>(index));
}

bool CPlayerProfileV1::HasCollectedOnMapDay(const std::string& mapName, int32_t dayIndex) const
{
    return ProfileLists::Holds(Collectibles.data, {mapName, dayIndex});
}

// `startDay` must be the index that IsCollectibleEventMap uses for this map, otherwise the map
// goes on counting as not collected.
void CPlayerProfileV1::RecordCollectibleCollected(int32_t startDay, const std::string& mapName,
                                                  eGameDifficulty difficulty)
{
    Collectibles.data.push_back({mapName, startDay});
    ++Collectibles.currentMapIndex;
    // An end time of 0 marks the timer as not started, which is what lets StartCollectibleMapTimer
    // run for the next map.
    Collectibles.currentMapStartTime = Collectibles.currentMapEndTime = 0;
    // Without daily maps the start lies ahead of now by the refresh time of the difficulty played.
    // With daily maps, or when no event runs any more, it stays 0.
    if (const auto* const event = FindRunningEvent<CollectibleEvent>(); event && !event->usesDailyMaps)
        Collectibles.currentMapStartTime =
            AddLocalSeconds(g_GameTime.GetServerSeconds(), event->GetRefreshTimeForDifficulty(difficulty));
}

void CPlayerProfileV1::StartCollectibleMapTimer()
{
    const auto* const event = FindRunningEvent<CollectibleEvent>();
    // A second call leaves a running timer alone, so the player gains no time by it.
    if (!event || Collectibles.currentMapEndTime != 0)
        return;
    Collectibles.currentMapStartTime = g_GameTime.GetServerSeconds();
    Collectibles.currentMapEndTime = AddLocalSeconds(Collectibles.currentMapStartTime, event->expiryTimer);
}

// Assigning a fresh struct also resets fields that are added later. One that must outlive the
// event has to be carried over here, as the popup's is.
void CPlayerProfileV1::ClearCollectibleEvent()
{
    SCollectibles cleared;
    cleared.last_collectible_event_popup = Collectibles.last_collectible_event_popup;
    Collectibles = std::move(cleared);
}

bool CPlayerProfileV1::IsPlimbHuntEventMap(const std::string& mapName) const
{
    const auto* const event = FindRunningEvent<CPWARSpecialEvents::PlimbHuntEvent>();
    return event && Rank >= event->rankUnlock &&
           event->IsRewardAvailableForMap(mapName, static_cast<uint32_t>(PlimbHunt.Index));
}

// Leaves EventID and AttemptDayIndex alone, for the event itself goes on; ResetPlimbvasionEvent
// clears those as well.
void CPlayerProfileV1::ResetPlimbvasionDay()
{
    Plimbvasion.PrizeIndexSeen = -1;
    Plimbvasion.PrevHighestRound = 0;
    Plimbvasion.HighestRound = 0;
    Plimbvasion.LastAttempt = 0;
}

void CPlayerProfileV1::ResetPlimbvasionEvent()
{
    ResetPlimbvasionDay();
    Plimbvasion.EventID.clear();
    Plimbvasion.AttemptDayIndex = 0;
}

// The profile keeps a single id and cycle for this kind of event, so storing another completion
// makes the earlier one count as not completed.
bool CPlayerProfileV1::HasCompletedPreferredMonkeyEvent(const std::string& eventId, int32_t cycle) const
{
    return IsSameCycle(eventId, cycle, PreferredMonkey.last_completed_preferred_monkey_event,
                       PreferredMonkey.last_completed_preferred_monkey_event_cycle);
}

bool CPlayerProfileV1::HasCompletedTheCrucibleEvent(const std::string& eventId, int32_t cycle) const
{
    return IsSameCycle(eventId, cycle, TheCrucible.last_completed_the_crucible_event,
                       TheCrucible.last_completed_the_crucible_event_cycle);
}

bool CPlayerProfileV1::HasCompletedMixNMatchEvent(const std::string& eventId, int32_t cycle) const
{
    return IsSameCycle(eventId, cycle, MixNMatch.last_completed_mix_n_match_event,
                       MixNMatch.last_completed_mix_n_match_event_cycle);
}

bool CPlayerProfileV1::HasCompletedMonkeyTeamEvent(const std::string& eventId, int32_t cycle) const
{
    return IsSameCycle(eventId, cycle, MonkeyTeam.last_completed_monkey_team_event,
                       MonkeyTeam.last_completed_monkey_team_event_cycle);
}

// Drops the day's results once the midnight in LastTime has passed. LastTime is not moved forward
// here, so results stored without also moving it are wiped by the next call.
void CPlayerProfileV1::RefreshDailyChallenge()
{
    const int64_t now = g_GameTime.wallClock;
    // The time is the midnight after the last game. It lies further ahead only when the clock has been set back, and
    // below 0 only in a damaged profile.
    DailyChallenge.LastTime = std::max<int64_t>(std::min(DailyChallenge.LastTime, GetNextLocalMidnight(now)), 0);
    // After a game on Tuesday LastTime is Wednesday 00:00. Later on Tuesday nothing changes; on
    // Wednesday at 10:00 the results go, but ThisWeek stays, because the second before that
    // midnight belongs to the same week.
    if (now <= DailyChallenge.LastTime)
        return;
    // After a Saturday's game that midnight lies in the next week already.
    const bool sameWeek = now <= GetEndOfLocalWeek(DailyChallenge.LastTime - 1);
    for (SChallengeOfDay& challenge : DailyChallenge.ByDifficulty)
        challenge = {.ThisWeek = sameWeek ? challenge.ThisWeek : 0};
}

uint32_t CPlayerProfileV1::GetAdViewCount(const std::string& id) const
{
    return ProfileLists::ValueOrZero(AdData.AdViewCount, id);
}

// Without an input system the answer is touch.
int32_t CPlayerProfileV1::GetPlatformControlScheme() const
{
    return m_systems->input && m_systems->input->GetPointer(0).kind == CInput::c_mouse ? CONTROL_SCHEME_MOUSE
                                                                                       : CONTROL_SCHEME_TOUCH;
}

// Any stored value but 0 is read as the scheme of the device in use, so a profile that was saved
// with a mouse still works on a touch screen.
int32_t CPlayerProfileV1::GetControlScheme() const
{
    return ControlScheme == 0 ? 0 : GetPlatformControlScheme();
}

int32_t CPlayerProfileV1::ToggleControlScheme()
{
    ControlScheme = ControlScheme == 0 ? GetPlatformControlScheme() : 0;
    return ControlScheme;
}

void CPlayerProfileV1::SetLanguage(const std::string& code)
{
    // Logged before the assignment, while the old code is still there. The first choice has no
    // previous language and is not logged.
    if (!LanguageCode.empty())
        LogGameEvent(
            SAnalyticsEvent("Set Language").AddValue("Previous Language", LanguageCode).AddValue("New Language", code));
    LanguageCode = code;
}
