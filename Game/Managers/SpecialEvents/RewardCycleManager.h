#pragma once

#include "Game/Managers/SpecialEvents/CycleEvents.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Objects/Profile/EventCycleInfo.h"

struct SGameScreenPacket;

// Follows an event whose cycles are games of their own, and draws the rewards of each cycle. The draws depend only on
// the event, so all players get the same. Until the settings have come there is no event.
class CRewardCycleManager
{
public:
    virtual ~CRewardCycleManager() = default;

    // Notices a new event, and starts the profile's progress anew for it; during a game that waits.
    void Update();
    void SetEvent(const std::string& id);

    std::string GetCurrentEventID() const; // of the running event, when the player's rank allows it
    const std::string& GetAppliedEventID() const { return m_currentEventId; }
    int32_t GetCurrentCycle() const;
    std::string GetTimeLeftText(const std::string& which) const; // "total" or "cycle"

    std::vector<CGameRewardData> GetRewardDataFromStrings(const std::vector<std::string>& keys) const;
    std::vector<CGameRewardData> GetCurrentCycleRewards() const; // one a draw, to be shown

protected:
    struct SKind
    {
        const char* type;
        const char* eventName; // these for the log
        const char* noCycles;
        const char* beyondCycles;
    };

    CRewardCycleManager(CGameSystemPointers& systems, const SKind& kind);

    virtual std::string GetProfileEvent() const = 0;
    virtual void StartProfileEvent(const std::string& id) = 0;
    virtual void SetDataFromEvent(const RewardCycleEvent& event);

    // Reads the rewards of the settings. False when there are none.
    bool ReadRewardSelectors();
    void SetSetUp(bool setUp);
    const RewardCycleEvent* FindEvent(const std::string& id) const; // the running one for an empty id
    // Fills what all infos have, and gives the event when the time lies in one of its cycles.
    const RewardCycleEvent* FillCycle(SEventCycle& info, uint64_t time, std::string id) const;
    uint64_t GetCycleStart(int32_t cycle, const std::string& id) const; // 0 when there is no such cycle
    size_t GetCycleCount() const { return m_rewardKeysPerCycle.size(); }
    bool IsKnownCycle(int32_t& cycle) const; // turns -1 into the current one
    CGameRewardData GetCycleReward(int32_t knownCycle) const
    {
        return m_rewardsPerCycle[static_cast<size_t>(knownCycle)];
    }
    static bool PaysNothing(const CGameRewardData& reward);
    static SGameScreenPacket CreatePacket(const std::vector<std::string>& modeFiles, const std::string& mapName);

    CGameSystemPointers& m_systems;

private:
    const SKind m_kind;
    SpecialTimedEventHelper::SSelectors m_rewardSelectors;
    std::vector<std::vector<std::string>> m_rewardKeysPerCycle;
    std::vector<CGameRewardData> m_rewardsPerCycle;
    std::string m_currentEventId;
    bool m_setUp = false;
    bool m_eventApplied = false;
};
