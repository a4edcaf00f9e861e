/*
 * Follows an event of several days and pays prizes for the rounds a player reaches. Update first
 * pays what an earlier attempt left, then moves the profile to a new event, applies that event's
 * record and finally follows the day. It relies on SetupSKUData for the reward selectors and on
 * LoadPendingPrizes for the profile's day. In the profile, HighestRound is what was reached and
 * PrevHighestRound what has been paid; the prize names are kept beside them, so that prizes can be
 * paid after the event has gone.
 */
#include "Game/Managers/SpecialEvents/PlimbvasionManager.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>

namespace
{

using PlimbvasionEvent = CPWARSpecialEvents::PlimbvasionEvent;

bool IsPlimbvasionThere(const PlimbvasionEvent* event)
{
    return QZAssert(event, "Plimbvasion event no longer exists!");
}

} // namespace

void CPlimbvasionManager::SetupSKUData()
{
    m_rewardSelectors.values = SpecialTimedEventHelper::GetSettings({"globalRewardSelectors"});
    const SharedJsonObject settings = SpecialTimedEventHelper::GetSettings({"plimbvasionData"});
    const JSON_PropertyReader reader{.baseObject = &settings.Get()};
    reader.TryGetValue(m_cooldownMs, "cooldown_ms");
    // Read into a local first, so that a missing setting leaves the rounds in use untouched. They
    // must be in ascending order for GetPrizeIndexForRound.
    if (std::vector<int32_t> rounds; reader.TryGetValue(rounds, "prize_rounds"))
        m_prizeRounds = rounds;
    // Without selectors no reward can be looked up, so pending prizes are held back and Update
    // applies no event.
    m_enabled = !m_rewardSelectors.values.Get().empty();
    if (!m_enabled)
        QZLog("PLIMBVASION MANAGER : One of the selectors is empty... events aint gonna work!!!");
}

// Taking the day from the profile lets FollowDay notice a day that ended while the game was not
// running. Clearing the flag makes the next Update read the event's rewards again.
void CPlimbvasionManager::LoadPendingPrizes()
{
    m_eventApplied = false;
    FindPendingPrizes();
    m_currentDay = m_systems.profile->Plimbvasion.AttemptDayIndex;
    m_dayTracking = true;
}

// Those of an attempt that was left before its end.
void CPlimbvasionManager::FindPendingPrizes()
{
    const SPlayerState::SPlimbvasion& progress = m_systems.profile->Plimbvasion;
    m_pendingPrizeNames.clear();
    // Equal rounds mean that everything reached has been paid. With 20 paid and 35 reached, the
    // prizes of rounds 21 to 35 are pending.
    if (progress.HighestRound <= progress.PrevHighestRound)
        return;
    m_pendingPrizeNames = progress.Rewards;
    m_pendingFromRound = progress.PrevHighestRound;
    m_pendingToRound = progress.HighestRound;
}

void CPlimbvasionManager::AwardPendingPrizes()
{
    if (!m_enabled || m_pendingPrizeNames.empty())
        return;
    // The names in the profile are emptied before AwardPrizes, which ends with the save, so the
    // saved profile does not offer the same prizes again. The payment uses the copy held here.
    m_systems.profile->SetPlimbvasionRewards({});
    AwardPrizes(ReadRewards(m_pendingPrizeNames), m_pendingFromRound, m_pendingToRound);
    m_pendingPrizeNames.clear();
}

void CPlimbvasionManager::Update()
{
    AwardPendingPrizes();
    CPlayerProfileV1& profile = *m_systems.profile;
    const std::string previousID = profile.GetPlimbvasionEventID();
    const std::string newID = SpecialTimedEventHelper::GetActiveEventID(PlimbvasionEvent::c_type);
    // An event does not change under a running game: the switch waits until the game screen is
    // gone.
    const bool changed = newID != previousID && !m_systems.gameScreen;
    if (changed || newID.empty())
        m_eventApplied = false;
    if (changed)
    {
        // Until the old progress counts as outdated, the profile keeps its event and the next
        // Update asks again.
        if (!SpecialTimedEventHelper::IsProgressOutdated(previousID))
            return;
        // Looked up afresh, because rounds may have been played since loading. This has to happen
        // before the reset below, as the prizes are worked out from the profile's rounds.
        FindPendingPrizes();
        AwardPendingPrizes();
        if (!m_pendingPrizeNames.empty()) // the settings that describe them have not come yet
            return;
        profile.ResetPlimbvasionEvent();
        profile.SetPlimbvasionEventID(newID);
        profile.Save(m_systems.fileIO);
    }

    const int32_t previousDay = m_currentDay;
    // During a game the active event can already differ from the profile's. It is applied only
    // once the two agree, so the rewards shown match the progress stored.
    if (m_enabled && !m_eventApplied && !newID.empty() && newID == profile.GetPlimbvasionEventID())
        SetCurrentEvent(newID);
    if (m_eventApplied && m_dayTracking && !m_systems.gameScreen)
        FollowDay(changed);

    // A change of event is announced alone, even when the day changes with it, so listeners must
    // treat it as a new day too.
    if (changed)
        m_systems.eventManager->SendEvent(CPlimbvasionEventChangedEvent(previousID, newID));
    else if (m_currentDay != previousDay)
        m_systems.eventManager->SendEvent(CPlimbvasionDayChangedEvent(previousDay, m_currentDay));
}

// If the record is not found, the flag stays false and the next Update tries again. The rewards
// are looked up once here and kept, so paying a day does not need the record.
void CPlimbvasionManager::SetCurrentEvent(const std::string& id)
{
    const auto* const event = CPWARSpecialEvents::Find<PlimbvasionEvent>(id);
    if (!event)
        return;
    m_currentEventID = id;
    m_eventApplied = true;
    m_dayRewards.clear();
    for (const CPWARSpecialEvents::SPlimbvasionDay& day : event->days)
        m_dayRewards.push_back(ReadRewards(day.rewards));
    // The event's times are in milliseconds: 604,800,000 ms over 7 days gives 86,400 seconds a
    // day.
    if (!event->days.empty())
        m_dayLengthSeconds = (event->end - event->start) / event->days.size() / 1000;
}

void CPlimbvasionManager::FollowDay(bool isNewEvent)
{
    // The days are whole seconds long, so the event's last moments lie behind the last day.
    const uint64_t lastDay = std::max<size_t>(m_dayRewards.size(), 1) - 1;
    const uint64_t daysPassed = m_dayLengthSeconds == 0 ? 0 : GetTimeIntoCurrentEventSeconds() / m_dayLengthSeconds;
    const auto day = static_cast<int32_t>(std::min(daysPassed, lastDay));
    // On the machine's clock alone a day with prizes won does not end: the server might bring it back.
    const bool keepsPrizes =
        m_systems.profile->Plimbvasion.PrevHighestRound > 0 && !QZManager::GetInstance().IsServerTimeKnown();
    // A new event must get past both tests, since its first day can have the same number as the
    // old event's day.
    if (!isNewEvent && (day == m_currentDay || keepsPrizes))
        return;
    // Pay before the reset, as in Update, while the day's rounds and prize names are still in the
    // profile.
    FindPendingPrizes();
    AwardPendingPrizes();
    m_systems.profile->ResetPlimbvasionDay();
    m_currentDay = day;
}

// The ID stays set after the event ends, so this can return an event that is over. It is null
// before any event is applied and once the list no longer has it.
const PlimbvasionEvent* CPlimbvasionManager::GetCurrentEvent() const
{
    return CPWARSpecialEvents::Find<PlimbvasionEvent>(m_currentEventID);
}

std::string CPlimbvasionManager::GetCurrentTrack() const
{
    const PlimbvasionEvent* const event = GetCurrentEvent();
    return event ? event->track : std::string();
}

// No value means that there is no event or that it has no days. A day past the end falls back to
// the first day's towers, and a negative one counts as day 0.
std::optional<std::vector<std::string>> CPlimbvasionManager::GetAllowedTowersForCurrentEvent() const
{
    const PlimbvasionEvent* const event = GetCurrentEvent();
    if (!event || event->days.empty())
        return std::nullopt;
    const auto day = static_cast<size_t>(std::max(m_currentDay, 0));
    if (day < event->days.size())
        return event->days[day].allowedTowers;
    QZLog("Day index out of bounds (%d).", day);
    return event->days.front().allowedTowers;
}

// Prizes

int32_t CPlimbvasionManager::GetPrizeIndexForRound(int32_t round) const
{
    // Finds the last prize whose round has been reached. With prize rounds 10, 20 and 30, round 25
    // gives 1, round 30 gives 2 and round 5 gives -1.
    const auto beyond = std::ranges::find_if(m_prizeRounds, [round](int32_t needed) { return needed > round; });
    return static_cast<int32_t>(beyond - m_prizeRounds.begin()) - 1;
}

// Adds one reward for each name, in order, because AwardPrizes uses the prize's number as the
// index.
CPlimbvasionManager::Rewards CPlimbvasionManager::ReadRewards(const std::vector<std::string>& names) const
{
    Rewards rewards;
    for (const std::string& name : names)
        rewards.push_back(m_rewardSelectors.GetReward(name, m_systems));
    return rewards;
}

CPlimbvasionManager::Rewards CPlimbvasionManager::GetDayRewards(int32_t day) const
{
    // A negative day becomes a huge index through the cast and so gets the empty result as well.
    if (static_cast<size_t>(day) < m_dayRewards.size())
        return m_dayRewards[static_cast<size_t>(day)];
    QZLog("Day index out of bounds (%d).", day);
    return {};
}

CPlimbvasionManager::Rewards CPlimbvasionManager::GetRewardDataForEvent(int32_t day) const
{
    return IsPlimbvasionThere(GetCurrentEvent()) ? GetDayRewards(day) : Rewards();
}

// A day of -1 stands for the current one.
CPlimbvasionManager::Rewards CPlimbvasionManager::GetRewardDataForCurrentEvent(int32_t day) const
{
    return GetRewardDataForEvent(day == -1 ? std::max(m_currentDay, 0) : day);
}

// Stores the names that FindPendingPrizes will need if the attempt is not finished, so it must run
// while the day is still current. A day outside the event stores an empty list, and then nothing
// can be pending.
void CPlimbvasionManager::CacheCurrentPrizes()
{
    const PlimbvasionEvent* const event = GetCurrentEvent();
    if (!QZAssert(event, "tried to cache prizes without an active event"))
        return;
    const auto day = static_cast<size_t>(m_currentDay);
    m_systems.profile->SetPlimbvasionRewards(day < event->days.size() ? event->days[day].rewards
                                                                      : SPlayerState::Names());
}

void CPlimbvasionManager::AwardPrizes(const Rewards& rewards, int32_t fromRound, int32_t toRound)
{
    CPlayerProfileV1& profile = *m_systems.profile;
    // The round paid last is excluded and the one reached is included. With prize rounds 10, 20,
    // 30 and 40, going from 15 to 40 grants prizes 1, 2 and 3; if there are only two rewards, all
    // three give the second. Without rewards the loop does not run, but the rounds below still
    // count as paid.
    const int32_t lastPrize = rewards.empty() ? -1 : GetPrizeIndexForRound(toRound);
    for (int32_t prize = GetPrizeIndexForRound(fromRound) + 1; prize <= lastPrize; ++prize)
        rewards[std::min(static_cast<size_t>(prize), rewards.size() - 1)].Grant(profile, m_systems);
    // A short attempt must not open the prizes of a long one again.
    profile.Plimbvasion.PrevHighestRound =
        std::max(profile.Plimbvasion.PrevHighestRound, profile.Plimbvasion.HighestRound);
    profile.Save(m_systems.fileIO);
}

// Calling it twice pays once: the first call raises the paid round to the highest, which leaves
// the second an empty range.
void CPlimbvasionManager::AwardPrizesForCurrentDay()
{
    const SPlayerState::SPlimbvasion& progress = m_systems.profile->Plimbvasion;
    AwardPrizes(GetDayRewards(std::max(m_currentDay, 0)), progress.PrevHighestRound, progress.HighestRound);
}

// Times

uint64_t CPlimbvasionManager::GetTimeIntoCurrentEventSeconds() const
{
    const PlimbvasionEvent* const event = GetCurrentEvent();
    return IsPlimbvasionThere(event) ? (SpecialTimedEventHelper::GetNow() - event->start) / 1000 : 0;
}

int64_t CPlimbvasionManager::GetTimeLeftInEventSeconds() const
{
    return SpecialTimedEventHelper::GetTimeLeftInEventSeconds(GetCurrentEvent());
}

int64_t CPlimbvasionManager::GetTimeLeftInDaySeconds() const
{
    const int64_t left = GetTimeLeftInEventSeconds();
    // Counted back from the event's end, in the range from 1 to a full day. With days of 86,400
    // seconds, 172,800 left gives 86,400 rather than 0, and 86,401 left gives 1.
    return left > 0 && m_dayLengthSeconds > 0 ? (left - 1) % static_cast<int64_t>(m_dayLengthSeconds) + 1 : left;
}

int64_t CPlimbvasionManager::GetCooldownLeftSeconds() const
{
    const SPlayerState::SPlimbvasion& progress = m_systems.profile->Plimbvasion;
    // An attempt in another event does not count. Zero puts the end of the cooldown far in the
    // past, so a new event can be played at once.
    const auto lastAttempt = static_cast<uint64_t>(progress.EventID == m_currentEventID ? progress.LastAttempt : 0);
    const uint64_t now = SpecialTimedEventHelper::GetNow();
    // The comparison comes first because the subtraction is unsigned. The result is rounded down:
    // 1,500 ms gives 1 second and 900 ms gives 0.
    return lastAttempt + m_cooldownMs > now ? static_cast<int64_t>((lastAttempt + m_cooldownMs - now) / 1000) : 0;
}

std::string CPlimbvasionManager::GetTimeLeftInEventText() const
{
    return SpecialTimedEventHelper::GetTimeLeftText(GetTimeLeftInEventSeconds(), m_systems);
}

std::string CPlimbvasionManager::GetTimeLeftInDayText() const
{
    return SpecialTimedEventHelper::GetTimeLeftText(GetTimeLeftInDaySeconds(), m_systems);
}

std::string CPlimbvasionManager::GetCooldownLeftText() const
{
    return SpecialTimedEventHelper::GetTimeLeftText(GetCooldownLeftSeconds(), m_systems);
}
