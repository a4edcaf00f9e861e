#pragma once

#include "Framework/Events/Event.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"

#include <optional>

// The event began, ended or gave way to another. An id is empty for none.
struct CPlimbvasionEventChangedEvent : IEvent
{
    CPlimbvasionEventChangedEvent(std::string previous, std::string next)
        : previousEventID(std::move(previous)), newEventID(std::move(next))
    {
    }
    std::string previousEventID;
    std::string newEventID;
};

struct CPlimbvasionDayChangedEvent : IEvent
{
    CPlimbvasionDayChangedEvent(int32_t previous, int32_t next) : previousDay(previous), newDay(next) {}
    int32_t previousDay;
    int32_t newDay;
};

// Flash Flood lasts some days, each with its own towers and prizes. The highest round of a day wins one prize for each
// of the prize rounds that it reaches, each once.
class CPlimbvasionManager
{
public:
    using Rewards = std::vector<CGameRewardData>;

    explicit CPlimbvasionManager(CGameSystemPointers& systems) : m_systems(systems) {}

    void SetupSKUData();
    // At start-up: takes over the profile's day, and the prizes of an attempt that the last run did not end.
    void LoadPendingPrizes();
    // Follows the event and its days; during a game their changes wait.
    void Update();

    const CPWARSpecialEvents::PlimbvasionEvent* GetCurrentEvent() const; // null until Update has applied one
    const std::string& GetCurrentEventID() const { return m_currentEventID; }
    int32_t GetCurrentDay() const { return m_currentDay; }
    std::string GetCurrentTrack() const;
    std::optional<std::vector<std::string>> GetAllowedTowersForCurrentEvent() const;

    const std::vector<int32_t>& GetPrizeRounds() const { return m_prizeRounds; }
    int32_t GetPrizeIndexForRound(int32_t round) const; // -1 below the first
    Rewards GetRewardDataForEvent(int32_t day) const;
    Rewards GetRewardDataForCurrentEvent(int32_t day = -1) const; // -1: today

    uint64_t GetTimeIntoCurrentEventSeconds() const;
    int64_t GetTimeLeftInEventSeconds() const;
    int64_t GetTimeLeftInDaySeconds() const;
    int64_t GetCooldownLeftSeconds() const; // until the next attempt
    std::string GetTimeLeftInEventText() const;
    std::string GetTimeLeftInDayText() const;
    std::string GetCooldownLeftText() const;

    // When an attempt starts: notes today's prizes in the profile, so that they can be paid after a crash.
    void CacheCurrentPrizes();
    // Pays the prizes above one round up to the other, and saves the profile.
    void AwardPrizes(const Rewards& rewards, int32_t fromRound, int32_t toRound);
    void AwardPrizesForCurrentDay(); // also when the event has left the list meanwhile

private:
    void FindPendingPrizes();
    void AwardPendingPrizes();
    void SetCurrentEvent(const std::string& id);
    void FollowDay(bool isNewEvent);
    Rewards GetDayRewards(int32_t day) const;
    Rewards ReadRewards(const std::vector<std::string>& names) const;

    CGameSystemPointers& m_systems;
    SpecialTimedEventHelper::SSelectors m_rewardSelectors{"Reward", "plimbvasion event"};
    uint64_t m_dayLengthSeconds = 86'400;
    uint64_t m_cooldownMs = 7'200'000;
    std::vector<int32_t> m_prizeRounds = {5, 10, 15, 20, 25, 35, 50};
    std::vector<std::string> m_pendingPrizeNames;
    int32_t m_pendingFromRound = 0;
    int32_t m_pendingToRound = 0;
    std::string m_currentEventID;
    std::vector<Rewards> m_dayRewards;
    int32_t m_currentDay = 0;
    bool m_eventApplied = false;
    bool m_enabled = false; // the settings name rewards
    bool m_dayTracking = false;
};
