#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Utilities/Json/SharedJsonObject.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Profile/CoopPartner.h"
#include "Game/Objects/Profile/GameEnums.h"

#include <optional>
#include <string>
#include <vector>

class CBaseTower;

// What every game starts from. The screen that starts a game fills the members that its kind of game needs and keeps
// the packet; the game screen copies it in Init.
struct SGameScreenPacket : public IScreenData
{
    static constexpr uint64_t c_classicTowers = 0xA408EE; // allowedTowers of a classic game

    eGameDifficulty difficulty = eGameDifficulty::NotSet;
    eGameMode mode = eGameMode::NotSet;
    eGameType gameType = eGameType::Standard;
    std::optional<uint64_t> allowedTowers; // tower types; without a value, all
    std::string missionId;                 // of an event's game: the track
    std::string spareName;
    std::string missionLocId;
    std::vector<std::string> modeFiles; // each is laid over those before it
    std::string mapName;
    bool newGame = true; // false resumes the saved game
    bool fastTrack = false;
    bool reverse = false;
    bool classic = false;
    bool mastery = false;
    int32_t masteryLevel = 0;

    int32_t bossType = PLIMB_TEST;
    std::string plimbvasionEventId;

    std::string plimbHuntEventId;
    int32_t plimbHuntIndex = 0;
    int32_t plimbHuntType = PLIMB_TEST;
    int32_t plimbHuntRound = -1;
    int32_t plimbHuntMMAward = 0;
    float plimbHuntMinDrop = 0.0f;
    float plimbHuntMaxDrop = 0.0f;
    uint64_t plimbHuntAgentAward = 0; // a tower type
    int32_t plimbHuntRespawnTime = 0; // seconds

    std::string preferredMonkeyEventId;
    int32_t preferredMonkeyEventCycle = -1;
    std::string theCrucibleEventId;
    int32_t theCrucibleEventCycle = -1;
    std::string mixNMatchEventId;
    int32_t mixNMatchEventCycle = -1;
    std::string monkeyTeamEventId;
    int32_t monkeyTeamEventCycle = -1;

    std::string collectibleEventId;
    int32_t collectibleReward = 0;
    int32_t collectibleStartDay = 0;

    int32_t coopSide = 0; // 0 the host, 1 the guest
    bool coop = false;
    int32_t privateGameInterfaceIndex = 0;
    SCoopPartner partner;

    CBaseTower* dummyTower = nullptr; // the game screen's, in its own copy
    SharedJsonObject rules;           // extra rules of Plimb Hunt and Plimbvasion games
};
