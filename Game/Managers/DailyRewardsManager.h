#pragma once

#include "Game/Objects/Profile/GameRewardData.h"

#include <vector>

// What the daily chest holds, from "Challenges/chestRewards.json". The first 31 rewards come once each; the rest
// repeat. The profile counts the chests that were opened.
class CDailyRewardsManager
{
public:
    explicit CDailyRewardsManager(CGameSystemPointers& systems) : m_systems(systems) {}

    // Keeps what stands before the first fault of the file.
    void LoadData();

    CGameRewardData GetChestReward(uint32_t index) const; // empty when there is none at all
    CGameRewardData GetTodayChestReward() const { return GetChestRewardAtOffset(0); }
    CGameRewardData GetYesterdayChestReward() const { return GetChestRewardAtOffset(-1); }
    CGameRewardData GetChestRewardAtOffset(int offset) const;

private:
    CGameSystemPointers& m_systems;
    std::vector<CGameRewardData> m_chestRewards;
};
