#pragma once

#include "Game/Objects/Profile/PlayerState.h"

#include <functional>
#include <memory>
#include <optional>

class CBaseFileIO;
class CPlimb;
struct CGameSystemPointers;
struct SAchievementProgress;
struct STowerInfo;

// How towers get from the bar to the track.
enum eControlScheme : int32_t
{
    CONTROL_SCHEME_OFF = 0,   // dragged and let go
    CONTROL_SCHEME_TOUCH = 1, // dragged, then confirmed
    CONTROL_SCHEME_MOUSE = 2  // picked up with one click, put down with another
};

// The XP of a tower's first level-up, at which an agent earns its Pro version. Unreachable when it has none.
float FirstGatewayXP(const STowerInfo* info);

// Everything that a player keeps between runs. The members are open (most are SPlayerState's, which a reset renews);
// operations change memory only, and whoever changed something saves:
//
//     if (profile.SpendTokens(cost))
//     {
//         profile.AddSpecialtyBuilding(name);
//         profile.Save(fileIO, true, true);
//     }
//
// Progress is never lost. A save replaces the file in one step and keeps the one before it as "Old" + name, which a
// load falls back to. A load reads into a copy, so one that fails changes nothing, and files that it refused are put
// aside as "Refused" + name before anything is written over them. Main thread only.
class CPlayerProfileV1 : public SPlayerState
{
public:
    void SetPointers(CGameSystemPointers* systems) { m_systems = systems; }
    void ResetToDefaults();

    // The file

    void SetFileName(const std::string& name) { m_fileName = name; }
    const std::string& GetFileName() const { return m_fileName; }
    // A pending save is written first; when that fails, what is in memory stays.
    bool Load(CBaseFileIO* fileIO);
    bool InternalLoad(CBaseFileIO* fileIO, const std::string& fileName, bool allowFallback);
    // At most once a second, and written in the background; true when it was begun. A save that is refused or fails
    // sets SavePending, and the application tries it again.
    bool Save(CBaseFileIO* fileIO, bool stampDateTime = true, bool refreshQuests = true);
    // The same without that limit, for a save that belongs to one of the game in progress. That one is announced when
    // this is about to take its place.
    bool SaveInBackground(CBaseFileIO* fileIO, std::function<void()> announceGame = {});
    // Nor is there one here. True when the file is on the disk.
    bool SaveNow(CBaseFileIO* fileIO, bool stampDateTime = true, bool refreshQuests = true);
    // Each frame.
    void RetryPendingSave(CBaseFileIO* fileIO);
    // Waits for the disk and writes what is pending. False when the file is behind.
    bool FinishSaving(CBaseFileIO* fileIO);
    bool HasFailedToSave() const { return m_saveFailed; }
    // The last load found files, but none that it could read. They are put aside by the next save.
    bool HasRefusedFiles() const { return NewProfile && !m_refusedFiles.empty(); }

    // A round that is left
    //
    // The saved game stands at the start of its round, but this profile is written at any moment. So there is a rule:
    //
    //     If it will be played again (after Home, a quit or a kill, or by a paid Continue), whatever was taken from the
    //     player's own stock in it is his again, and whatever he bought or won for good in it stays his, once. If it
    //     will not (the game is over and left, won, or replaced), all that it earned stays.
    //
    // What a round earns by itself, such as XP, a replay earns anew. Until it is known that there is none, the file
    // holds what TakeBackRound would leave. A game that cannot be saved has no replay, and needs none of these.

    void MarkRoundStart(); // whenever the game in progress is saved
    void TakeBackRound();  // the round will be played again
    void KeepRound();      // it will not
    // Levels were bought. They can't be told from earned ones, so what the round has earned so far stays with them.
    void KeepLevels();
    bool TakeTowerFromInventory(uint64_t towerType); // false when there is none
    // What a hunt pays is won for good only when it has ended; until then it begins again with its round. Once it is
    // won, prizes that still lie on the road when the game is left are the player's all the same.
    void BeginPlimbHunt(int64_t nextStartTime, uint32_t money, uint64_t agentType);
    void EarnHuntMoney(uint32_t amount);
    void EarnHuntAgent(uint64_t towerType);
    void EndPlimbHunt(bool won);

    // The cloud's copy

    bool ReadCloudFileDateTime(int64_t& out) const;
    bool ShouldShowCloudSavePrompt(const std::string& helpKey);
    bool RestoreFromCloud(bool resetQuests);
    bool UploadToCloud();

    // Currencies

    void EarnZoderiVerur(uint32_t amount, bool raiseEvent); // times the running special
    bool SpendZoderiVerur(uint32_t cost, const std::string& description, const std::string& map);
    void EarnTokens(uint32_t amount);
    bool SpendTokens(uint32_t cost);
    bool IsZoderiVerurMultiplierActive(); // clears one that has run out

    // Rank and XP

    void InitialiseRanks(CBaseFileIO* fileIO);
    void LoadRankGateway(CBaseFileIO* fileIO);
    float GetRankXPThreshold(uint64_t rankIndex) const; // the XP at which that rank ends
    float GetRankProgress() const;                      // 0 to 1, and full at the last rank
    bool AddXP(float amount);                           // true when the rank went up
    void AddTowerXP(uint64_t towerType, float amount);
    float GetTowerXP(uint64_t towerType) const;
    void GetTowerXPProgress(uint64_t towerType, uint32_t& current, uint32_t& required);
    bool IsTowerAtMaxLevel(uint64_t towerType);

    // Unlocks; path and level count from 0

    bool IsTowerUnlocked(uint64_t towerType) const;
    void UnlockTower(uint64_t towerType);
    bool IsLevel4UpgradeUnlocked(uint64_t towerType) const;
    bool IsTowerLevelUpUnlocked(uint64_t towerType, uint32_t path, uint32_t level) const;
    void UnlockTowerLevelUp(uint64_t towerType, uint32_t path, uint32_t level);
    int32_t GetTowerLevelSeen(uint64_t towerType, uint32_t path) const;
    void SetTowerLevelSeen(uint64_t towerType, uint32_t path, int32_t count);
    void MigrateVersion1Profile();

    // What the player was shown

    void MarkScreenHelpViewed(const std::string& name);
    bool IsScreenHelpViewed(const std::string& name) const;
    void MarkMapUnlockViewed(const std::string& name);
    bool IsMapUnlockViewed(const std::string& name) const;
    void MarkAchievementViewed(const std::string& identifier);
    bool IsAchievementViewed(const std::string& identifier) const;
    void MarkTowerUnlockViewed(const std::string& nameKey);
    bool IsTowerUnlockViewed(const std::string& nameKey) const;
    void MarkGenericUnlockViewed(const std::string& name);
    bool IsGenericUnlockViewed(const std::string& name) const;
    void MarkEventInfoViewed(const std::string& name);
    bool IsEventInfoViewed(const std::string& name) const;
    void MarkAgentViewed(uint64_t towerType);
    bool IsAgentViewed(uint64_t towerType) const;

    // Free towers and agents

    uint32_t GetTowerInventoryAmount(uint64_t towerType) const;
    void AddTowerToInventory(uint64_t towerType, uint32_t count = 1);
    void ConvertInventoryTowers(uint64_t fromType, uint64_t toType);
    bool HasAgentsInInventory() const;
    // An agent counts as its Pro version during the promotion; otherwise a Pro agent only when its level was earned.
    uint64_t GetInventoryTypeForName(const std::string& name);

    // Lab and specialty buildings

    float& GetLabEntry(const std::string& name) { return Levels.Lab[name]; }
    void AddLabXP(const std::string& name, float amount) { Levels.Lab[name] += amount; }
    bool HasLabItem(const std::string& name) const;
    void SetLabItem(const std::string& name, bool owned);
    bool HasSpecialtyBuilding(const std::string& name) const;
    uint32_t GetSpecialtyBuildingLevel(const std::string& name) const;
    void AddSpecialtyBuilding(const std::string& name);
    void SetSpecialtyBuildingLevel(const std::string& name, uint32_t level);
    bool IsSpecialtyActive(const std::string& name) const;
    void SetSpecialtyActive(const std::string& name, bool active);

    // Purchases

    void RecordPurchase(const std::string& productId);
    bool HasPurchaseRecord(const std::string& productId) const;
    void SetPurchasedProduct(const std::string& productId, bool bought);
    bool HasPurchasedProduct(const std::string& productId) const;
    void RemoveFakeSubscription(int32_t subType) { FakeSubscriptionArray.erase(subType); }

    // Tracks; a kind is an eMedal. A record stays where it is until the next load or reset.

    SMapProgress* FindMapProgress(const std::string& mapName);
    const SMapProgress* FindMapProgress(const std::string& mapName) const;
    void SetMapMedal(const std::string& mapName, int32_t kind);
    void SetMapProgress(const std::string& mapName, int32_t highestRound, int32_t difficultyLevel);
    int32_t GetMapMedalMask(const std::string& mapName) const;
    uint32_t CountMapsWithMedal(int32_t kind) const;

    // Missions and odysseys

    void AddRandomMissionCompletion(int32_t mission);
    bool IsRandomMissionCompleted(int32_t mission) const;
    void AddCompletedSpecialMission(const std::string& mission);
    bool IsSpecialMissionCompleted(const std::string& mission) const;
    void AddCompletedOdyssey(const std::string& id);
    bool IsOdysseyCompleted(const std::string& id) const;
    bool IsOdysseyInProgress() const { return Odyssey.InProgress && Odyssey.PathIndex != -1; }
    std::string GetCurrentOdysseyId() const { return Odyssey.CurrentID; }
    void StartOdyssey(const std::string& id, int32_t progressCount);
    Names GetOdysseyTracks(const std::string& tracksId) const;

    // Quests, achievements and pops

    SQuestProgress* FindQuestProgress(const std::string& name); // until the list changes
    // True when something changed.
    bool SetQuestProgress(const std::string& name, bool rewardClaimed, int32_t day, int32_t progress);
    void RemoveQuestProgress(const std::string& name);
    void SetAchievementProgress(const SAchievementProgress& progress);
    // Percent; one that was won stays won, also when the count of its day or week begins anew.
    float FindAchievementProgress(const std::string& identifier) const;
    void RecordPlimbPopped(const CPlimb& plimb);
    uint64_t GetTowerUnlockPopCount(uint64_t towerType) const;

    // Timed events

    bool IsCollectibleEventMap(const std::string& mapName) const;
    bool HasCollectedOnMapDay(const std::string& mapName, int32_t dayIndex) const;
    void RecordCollectibleCollected(int32_t startDay, const std::string& mapName, eGameDifficulty difficulty);
    void StartCollectibleMapTimer();
    void ClearCollectibleEvent();
    std::string GetLastCollectibleEventPopup() const { return Collectibles.last_collectible_event_popup; }
    bool IsPlimbHuntEventMap(const std::string& mapName) const;
    void ClearPlimbHuntEvent() { PlimbHunt = {}; }
    void ResetBossEvent() { Bosses = {}; }
    void ResetPlimbvasionDay();
    void ResetPlimbvasionEvent();
    std::string GetPlimbvasionEventID() const { return Plimbvasion.EventID; }
    void SetPlimbvasionEventID(const std::string& id) { Plimbvasion.EventID = id; }
    Names GetPlimbvasionRewards() const { return Plimbvasion.Rewards; }
    void SetPlimbvasionRewards(const Names& rewards) { Plimbvasion.Rewards = rewards; }
    std::string GetCurrentTheCrucibleEvent() const { return TheCrucible.current_the_crucible_event; }
    void SetCurrentTheCrucibleEvent(const std::string& id) { TheCrucible.current_the_crucible_event = id; }
    std::string GetCurrentMixNMatchEvent() const { return MixNMatch.current_mix_n_match_event; }
    void SetCurrentMixNMatchEvent(const std::string& id) { MixNMatch.current_mix_n_match_event = id; }
    bool HasCompletedPreferredMonkeyEvent(const std::string& eventId, int32_t cycle) const;
    bool HasCompletedTheCrucibleEvent(const std::string& eventId, int32_t cycle) const;
    bool HasCompletedMixNMatchEvent(const std::string& eventId, int32_t cycle) const;
    bool HasCompletedMonkeyTeamEvent(const std::string& eventId, int32_t cycle) const;
    void RefreshDailyChallenge(); // by the machine's clock and calendar

    // Settings

    uint32_t GetAdViewCount(const std::string& id) const;
    void AddAdView(const std::string& id) { ++AdData.AdViewCount[id]; }
    int32_t GetControlScheme() const; // eControlScheme
    bool UsesMouseScheme() const { return GetControlScheme() == CONTROL_SCHEME_MOUSE; }
    int32_t ToggleControlScheme();
    void SetLanguage(const std::string& code);

    // What a reset leaves alone

    bool SavePending = false;
    struct SVersions
    {
        std::array<int32_t, 3> Profile = {1, 0, 0}; // of the file's format
        std::array<int32_t, 3> LastGame = {};       // of the program that wrote it
    } Version;
    std::vector<uint64_t> RankXPTable;
    bool ReverseActive = false;
    bool ClassicActive = false;
    uint64_t PendingLevelUpTower = 0; // the type whose level-up is being bought
    int64_t DateTime = 0;             // of the last save
    uint64_t TotalTokensEarned = 0;
    bool BypassRanks = false;
    bool UnlockAll = false;

private:
    enum class eReadResult
    {
        Read,
        Missing,
        Damaged,
        OtherVersion
    };

    struct SRunningWrite;
    struct SRoundStart
    {
        SPlayedProgress progress;
        std::vector<SQuestProgress> quests;       // those that only rounds advance
        std::map<uint64_t, uint32_t> takenTowers; // since then
    };
    struct SHunt
    {
        SPlimbHunt before;
        uint32_t moneyLeft = 0; // that it has yet to pay
        uint64_t agentLeft = 0;
        uint64_t moneyPaid = 0;
        bool won = false;
    };

    void AddStartingTowers();
    uint64_t UndoRound(); // the money that came with it
    bool MayHuntBeginAgain() const;
    void CountHuntMoney();
    void CountMoney(uint64_t earned);
    uint64_t PayWonHunt(); // and says how much
    void CollectWriteResult(bool wait);
    eReadResult ReadFile(CBaseFileIO& fileIO, const std::string& fileName);
    bool SetRefusedFilesAside(CBaseFileIO& fileIO);
    bool StartWriting(CBaseFileIO& fileIO, bool stampDateTime, bool refreshQuests,
                      std::function<void()> announceGame = {});
    SMapProgress& FindOrAddMapProgress(const std::string& mapName);
    void RankUp(float previousXP, float requiredXP);
    bool HasCloudCopy() const;
    int32_t GetPlatformControlScheme() const;

    CGameSystemPointers* m_systems = nullptr;
    std::string m_fileName = "TestProfile";
    Names m_refusedFiles; // not yet put aside
    std::shared_ptr<SRunningWrite> m_write;
    bool m_saveFailed = false; // the last one
    std::optional<SRoundStart> m_roundStart;
    std::optional<SHunt> m_hunt;
    std::optional<std::vector<uint64_t>> m_towersUnlockedByPops; // asked for once: it is needed at every pop
    int64_t m_lastSaveSecond = -1;                               // of the wall clock
};
