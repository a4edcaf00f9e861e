#pragma once

#include "Framework/Utilities/Json/SharedJsonObject.h"
#include "Game/Objects/Profile/CoopPartner.h"
#include "Game/Objects/Profile/EventCycleInfo.h"
#include "Game/Objects/Profile/GameEnums.h"

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class CBaseTower;
struct CGameSystemPointers;

// The golden Plimb of a game, if it has one.
struct SPlimbHuntState
{
    std::string PlimbHuntEventID; // empty: no hunt
    int32_t PlimbHuntType = 0;
    int32_t PlimbHuntRound = 0;
    int32_t PlimbHuntIndex = 0;
    int32_t PlimbHuntMMAward = 0;
    float PlimbHuntMMRangeX = 0.0f;
    float PlimbHuntMMRangeY = 0.0f;
    uint64_t PlimbHuntAgentAward = 0;
    int32_t PlimbHuntRespawnTime = 0;
};

// What was chosen for a game. A resumed game takes it from its packet again.
struct SGameChoices : SPlimbHuntState
{
    std::string Level; // the track
    std::string MissionId;
    std::string MissionLocId;
    eGameType GameType = eGameType::Standard;
    eGameMode Mode = eGameMode::NotSet;
    eGameDifficulty Difficulty = eGameDifficulty::NotSet;
    uint64_t AllowedTowers = 0;
    bool ReverseEnabled = false;
    bool ClassicEnabled = false;
    bool Mastery = false;
    int32_t MasteryLevel = 0;
    std::string CollectibleEventID;
    int32_t CollectibleReward = 0;
    int32_t CollectibleStartDay = 0;
};

// Where a game stands. A resumed game takes it from its file.
struct SGameStanding
{
    int32_t Health = 0;
    double Money = 0.0;
    int32_t CurrentRound = 0;
    double TimePlayed = 0.0; // seconds
    bool FastTrackEnabled = false;
    bool UsedPlimbScrambler = false;
    bool PreferredMonkeyRewardConditionsMet = false;
};

struct SGameProfileSetup : SGameChoices
{
    int32_t startingHealth = 0;
    float startingMoney = 0.0f;
    int32_t startingRound = 0;
    std::vector<std::pair<uint64_t, int32_t>> freeTowers; // type and count
    std::vector<std::string> names;                       // the player's specialty buildings
    SharedJsonObject plimbHuntRules;
};

// One game in progress: its track and mode, cash, lives and round. The towers live in the tower manager; Save writes
// them with the rest and Load builds them again.
//
//     CGameProfile game(systems, 0);
//     if (resume)
//         game.Load(gameType, true);
//     game.SetUpGame(setup); // a loaded game keeps its cash, lives, round and free towers
class CGameProfile : public SGameChoices, public SGameStanding
{
public:
    static constexpr int32_t c_trackNotListed = 5;

    CGameProfile(CGameSystemPointers& systems, int32_t initialCoopRole);
    ~CGameProfile();

    static std::string GetSaveFileName(eGameType type);
    // Both wait for a save that is still being written.
    static bool HasSavedGame(const CGameSystemPointers& systems, eGameType type);
    static void DeleteSavedGame(const CGameSystemPointers& systems, eGameType type);
    // A file that can't be read changes nothing, and is put aside as PutRefusedFileAside says.
    bool Load(eGameType type, bool rebuildTowers);
    bool Save() const;             // true when the file is on the disk
    void SaveInBackground() const; // for the middle of a game: no frame waits, and the disk is asked until it takes it
    void SaveWithPlayer() const;   // the same, with the player's profile: a kill leaves both files new, or both old
    static void FinishInterruptedSaves(const CGameSystemPointers& systems); // before the profile is read
    // What is bought during a round also goes into the save of that round's start, which otherwise stays as it is. The
    // player's profile is written with it, so whatever was paid must have left that before.
    void AddToSavedGame(double cash, int32_t lives) const;
    // And so does the end of a hunt: it does not come again with the round.
    void EndPlimbHunt();

    void SetUpGame(const SGameProfileSetup& setup);
    std::string GetLevelName() const { return Level; }
    void UpdateTrackGroup();
    std::string GetTrackTextKey() const;

    // Both send CMoneyUpdatedEvent. Who changes Money directly calls AnnounceMoney.
    void AddMoney(double amount);
    void SpendMoney(double amount); // not below 0
    void AnnounceMoney() const;

    int32_t GetInventoryAmount(uint64_t towerType) const;
    void AddInventoryTower(uint64_t towerType) { ++Inventory[towerType]; }
    bool TakeInventoryTower(uint64_t towerType); // false when there is none
    bool HasAgentInInventory() const;
    uint64_t GetInventoryTowerType(const std::string& name) const;

    void ClearPlimbHuntState() { static_cast<SPlimbHuntState&>(*this) = {}; }
    void SetTheCrucibleInfo(const CTheCrucibleInfo& info) { m_theCrucibleInfo = info; }
    std::string GetTheCrucibleEventID() const { return m_theCrucibleInfo.eventId; }
    std::string GetMixNMatchEventID() const { return m_mixNMatchInfo.eventId; }

    std::map<uint64_t, int32_t> Inventory; // free towers by type
    std::array<int32_t, 3> Version = {};   // the running program's

    bool m_loaded = false;
    bool m_countPlayTime = true;
    bool m_gameOver = false;                 // rounds stand still
    int32_t m_trackGroup = c_trackNotListed; // 0 beginner to 4 extreme
    std::vector<std::string> m_setupNames;
    SharedJsonObject m_plimbHuntRules;
    float m_towerBarOffset = 0.0f; // how far the HUD's lists are scrolled
    float m_agentBarOffset = 0.0f;
    CPreferredMonkeyInfo m_preferredMonkeyInfo;
    CMonkeyTeamInfo m_monkeyTeamInfo;
    CTheCrucibleInfo m_theCrucibleInfo;
    CMixNMatchInfo m_mixNMatchInfo;

    int32_t m_coopRole = 0; // the owner index of this player's towers: 0 the host, 1 the guest
    const int32_t m_initialCoopRole;
    std::string m_playerDisplayName;
    SCoopPartner m_partner;

    std::unique_ptr<CBaseTower> m_dummyTower; // boosts the restored towers that stand in the crucible

private:
    struct SSavedGame;

    std::optional<SSavedGame> ReadSavedGame(eGameType type) const;
    template <class Change> void ChangeSavedGame(Change change) const;
    void WriteWithPlayer(std::string bytes) const;
    void TakeOver(const SSavedGame& saved);
    void RebuildTowers(const SSavedGame& saved);
    void DiscardDummyTower();
    std::string MakeFileBytes() const;

    CGameSystemPointers& m_systems;
};
