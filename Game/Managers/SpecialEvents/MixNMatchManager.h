#pragma once

#include "Game/Managers/SpecialEvents/RewardCycleManager.h"

// Pot Luck: each cycle has a track of its own.
class CMixNMatchManager : public CRewardCycleManager
{
public:
    explicit CMixNMatchManager(CGameSystemPointers& systems);

    void SetupSKUData();

    // An empty id is the running event, the time 0 is now, the cycle -1 the current one.
    const MixNMatchEvent* GetCurrentEvent(const std::string& id = "") const;
    CMixNMatchInfo GetMixNMatchInfo(uint64_t time = 0, const std::string& id = "") const;
    CMixNMatchInfo GetMixNMatchInfoForCycle(int32_t cycle, const std::string& id) const;
    CGameRewardData GetRewardDataForCycle(int32_t cycle) const;
    std::string GetMapNameForCycle(int32_t cycle) const;
    CGameRewardData GetRewardDataForCompletedGame() const;

    static SGameScreenPacket CreateGamePacket(int32_t cycle, const std::string& mapName);

private:
    std::string GetProfileEvent() const override;
    void StartProfileEvent(const std::string& id) override;
    void SetDataFromEvent(const RewardCycleEvent& event) override;

    SpecialTimedEventHelper::CMapPools m_mapPools;
    std::vector<std::string> m_mapPerCycle;
};
