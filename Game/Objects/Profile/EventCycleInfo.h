#pragma once

#include "Game/Objects/Profile/GameRewardData.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// Four of the timed events run in cycles of a few hours, each cycle with its own track, towers and rewards. A game
// keeps the record of the cycle in which it began. A record as constructed is empty: the game is part of no such event.

struct SEventCycle
{
    std::string eventId;
    int32_t cycle = -1;
    std::string mapName;
    uint64_t cycleEndTime = 0; // milliseconds since 1970
};

struct CPreferredMonkeyInfo : SEventCycle
{
    std::map<std::string, int32_t> preferredTowers; // how many of each the player must use
    std::string buildingName;
    bool isSkinEvent = false;
    float towerDiscount = 0.0f; // fractions
    float upgradeDiscount = 0.0f;
    float rewardMultiplier = 1.0f;
    float buildingBonus = 0.0f;
};

struct CMonkeyTeamInfo : SEventCycle
{
    std::vector<std::string> team;
    float towerDiscount = 0.0f; // fractions
    float upgradeDiscount = 0.0f;
    float rewardMultiplier = 4.0f;
};

struct CTheCrucibleInfo : SEventCycle
{
    CTheCrucibleInfo() { mapName = "the_crucible"; }

    CGameRewardData rewards;
};

struct CMixNMatchInfo : SEventCycle
{
    CMixNMatchInfo() { mapName = "monkey_lane"; }

    bool halloweenMode = false;
    bool christmasMode = false;
    CGameRewardData rewards;
};

inline bool IsEventCycleInfoValid(const SEventCycle& info)
{
    return !info.eventId.empty() && info.cycle >= 0 && !info.mapName.empty() && info.cycleEndTime != 0;
}

inline bool IsPreferredMonkeyInfoValid(const CPreferredMonkeyInfo& info)
{
    return IsEventCycleInfoValid(info) && !info.preferredTowers.empty() && info.preferredTowers.begin()->second != 0;
}

inline bool IsMonkeyTeamInfoActive(const CMonkeyTeamInfo& info)
{
    return IsEventCycleInfoValid(info) && !info.team.empty();
}
