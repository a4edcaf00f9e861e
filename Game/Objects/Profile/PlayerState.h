#pragma once

#include "Game/Objects/Profile/GameEnums.h"

#include <array>
#include <bitset>
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <vector>

// What a player has and has done, as a new player has it. Members are spelled like the keys of the profile's file. A
// uint64_t key or element is a tower type; times are seconds since 1970 unless a comment says otherwise.

enum eMedal : int32_t
{
    MEDAL_BRONZE = 1,
    MEDAL_SILVER = 4,
    MEDAL_GOLD = 8,
    MEDAL_REVERSE = 16,
    MEDAL_DOROVEDIDI = 32,
    MEDAL_CLASSIC = 64
};

// Bit numbers of SpecialItems.
enum eSpecialItem : int32_t
{
    SPECIAL_ITEM_NONE = -1,
    SPECIAL_ITEM_PLIMB_SCRAMBLER = 0
};

struct SMapProgress
{
    std::string MapName;
    bool HasDorovedidi = false;
    bool HasGold = false;
    bool HasSilver = false;
    bool HasBronze = false;
    bool HasReverse = false;
    bool HasClassic = false;
    int32_t HighestRound = 0;
    int32_t DifficultyLevel = 0;

    bool operator==(const SMapProgress&) const = default;
};

constexpr std::pair<eMedal, bool SMapProgress::*> c_medalFlags[] = {{MEDAL_BRONZE, &SMapProgress::HasBronze},
                                                                    {MEDAL_SILVER, &SMapProgress::HasSilver},
                                                                    {MEDAL_GOLD, &SMapProgress::HasGold},
                                                                    {MEDAL_REVERSE, &SMapProgress::HasReverse},
                                                                    {MEDAL_DOROVEDIDI, &SMapProgress::HasDorovedidi},
                                                                    {MEDAL_CLASSIC, &SMapProgress::HasClassic}};

struct SQuestProgress
{
    std::string Name;
    bool RewardClaimed = false;
    int32_t Day = -1;
    int32_t Progress = 0;

    bool operator==(const SQuestProgress&) const = default;
};

// Awards that were bought at once and are collected day by day.
struct SFakeSubscription
{
    int32_t SubType = 0;
    int32_t AwardsRemaining = 0;
    int64_t TimeLastCollected = 0; // milliseconds

    bool operator==(const SFakeSubscription&) const = default;
};

struct SChallengeOfDay
{
    bool Completed = false;
    int32_t ChallengeSeed = 0;
    bool ChallengeLocked = false;
    uint32_t ThisWeek = 0;
    uint32_t SpinsToday = 0;

    bool operator==(const SChallengeOfDay&) const = default;
};

struct SCollectedOnMap
{
    std::string MapName;
    int32_t DayIndex = 0;

    bool operator==(const SCollectedOnMap&) const = default;
};

// What the rounds of a game earn by themselves.
struct SPlayedProgress
{
    static constexpr float c_unreachableXP = 1e37f;

    uint64_t Rank = 1;
    double RankXP = 0.0;                 // of all ranks together
    double RankStartXP = 0.0;            // not saved
    double NextRankXP = c_unreachableXP; // not saved
    struct SLevels
    {
        std::map<uint64_t, float> Towers;
        std::map<std::string, float> Lab;
    } Levels;

    uint64_t TotalPlimbsPopped = 0;
    uint64_t TotalVUVAsPopped = 0;
    uint64_t TotalBUVAsPopped = 0;
    uint64_t TotalZUVAsPopped = 0;
    uint64_t TotalLeadPlimbsPopped = 0;
    uint64_t TotalCeramicPlimbsPopped = 0;
    uint64_t TotalCamoPlimbsPopped = 0;
    std::map<uint64_t, uint64_t> TowerUnlockPopCount;
};

struct SPlayerState : SPlayedProgress
{
    static constexpr uint32_t c_upgradePaths = 2;
    static constexpr uint32_t c_levelUpsPerPath = 4;
    using Names = std::vector<std::string>;

    bool NewProfile = true; // no load has found a file; not saved

    Names ViewedScreenHelp;
    Names ViewedMapUnlocks;
    Names ViewedAchievementUnlocks;
    Names ViewedTowerUnlocks;
    Names ViewedGenericUnlocks;
    Names ViewedEventInfo;
    std::vector<uint64_t> ViewedAgents;

    // A load gives each basic tower its entry in these four.
    std::map<uint64_t, bool> UnlockedTowers;
    std::map<uint64_t, bool> UnlockedLevel4Upgrades;
    std::map<uint64_t, std::array<std::bitset<c_levelUpsPerPath>, c_upgradePaths>> UnlockedTowerLevelUps;
    std::map<uint64_t, std::array<int32_t, c_upgradePaths>> UnlockedTowerLevelSeen;
    uint32_t TipsSeen = 0;
    bool SandboxUnlocked = false;
    bool FastTrackUnlocked = false;
    bool FastTrackActive = false;

    struct SMapMedals
    {
        std::deque<SMapProgress> Maps;       // only SetMapMedal and SetMapProgress add to it
        std::map<std::string, size_t> index; // where each name is in Maps
    } MapMedals;
    struct SQuests
    {
        std::vector<SQuestProgress> QuestProgress;
    } Quests;
    struct SMissionCompletion
    {
        std::vector<int32_t> Random;
        Names Special;
    } MissionCompletion;
    Names Odysseys_Completed;

    uint64_t ZoderiVerur = 100;
    uint64_t Tokens = 0;
    std::map<uint64_t, uint32_t> TowerInventory;
    struct SItems
    {
        std::map<std::string, uint32_t> Specialties; // the buildings owned, and their levels
    } Items;
    struct SUpgrades
    {
        Names Specialties; // those switched on
    } Upgrades;
    Names LabItems;
    uint64_t SpecialItems = 0;

    Names PremiumUpgrades;                                      // the products that count as bought now
    Names PurchaseRecords;                                      // those that ever were
    std::map<std::string, int64_t> Subscriptions;               // product and its expiry in milliseconds
    std::map<int32_t, SFakeSubscription> FakeSubscriptionArray; // by SubType
    // Each with its product, which the store has yet to deliver.
    std::vector<std::pair<std::string, std::string>> PaidOrders;

    int32_t ControlScheme = 0;
    bool ShowHints = true;
    bool MusicOn = true;
    bool SFXOn = true;
    bool VideoCaptureOn = true;
    bool AutoRoundOn = false;
    bool UsedQuickPlay = false;
    std::string LanguageCode;
    bool HasPushedCoopButton = false;
    bool HasPushedChallengeButton = false;

    struct SChest
    {
        int64_t NextTime = 0;
        uint32_t DaysInRow = 0;
        uint32_t ChestRewardIndex = 0;
    } Chest;
    uint32_t RewardZoderiVerurMultiplier = 0;
    int64_t RewardZoderiVerurMultiplierEndTime = 0;
    int64_t LastCloudSavePromptTime = 0;

    std::map<std::string, float> AchievementProgress; // percent

    struct SAdData
    {
        std::map<std::string, uint32_t> AdViewCount;
    } AdData;
    uint32_t GamePlaysSinceAd = 0;

    struct SDailyChallenge
    {
        int64_t LastTime = 0; // the local midnight after the last challenge that was started
        uint32_t TotalEver = 0;
        std::array<SChallengeOfDay, c_difficultyCount> ByDifficulty;
    } DailyChallenge;

    struct SOdyssey
    {
        bool InProgress = false;
        bool ExpiryWarningSeen = false;
        int32_t Status = 0;
        std::string CurrentID;
        int32_t PathIndex = -1;
        int32_t Health = 0;
        std::vector<int32_t> Progress;
        bool WasRandom = false;
        int32_t RandomSeed = 0;
        int64_t StartTime = 0;
        int32_t SessionCount = 0;
        std::string TracksId;
        Names Tracks;
    } Odyssey;

    struct SMastery
    {
        uint32_t UnlockedLevel = 0;
        bool Enabled = false;
    } Mastery;

    struct SCollectibles
    {
        uint32_t currency = 0;
        uint32_t reward_idx = 0;
        uint32_t currentMapIndex = 0;
        int64_t currentMapStartTime = 0;
        int64_t currentMapEndTime = 0;
        std::string last_collectible_event_popup;
        std::vector<SCollectedOnMap> data;
    } Collectibles;

    struct SBosses
    {
        std::string EventID;
        int64_t StartTime = 0;
        int64_t SeenTime = 0;
        int32_t BossAttempt = 0;
        int32_t BossIndex = 0;
    } Bosses;

    struct SPlimbvasion
    {
        Names Rewards;
        std::string EventID;
        int64_t LastAttempt = 0;
        int32_t AttemptDayIndex = 0;
        int32_t PrizeIndexSeen = -1;
        int32_t PrevHighestRound = 0;
        int32_t HighestRound = 0;
    } Plimbvasion;

    struct SPlimbHunt
    {
        std::string EventID;
        int32_t Index = 0;
        int64_t StartTime = 0;
    } PlimbHunt;

    struct STheCrucible
    {
        std::string current_the_crucible_event;
        std::string last_completed_the_crucible_event;
        int32_t last_completed_the_crucible_event_cycle = -1;
    } TheCrucible;

    struct SMixNMatch
    {
        std::string current_mix_n_match_event;
        std::string last_completed_mix_n_match_event;
        int32_t last_completed_mix_n_match_event_cycle = -1;
    } MixNMatch;

    struct SPreferredMonkey
    {
        std::string last_preferred_monkey_event_popup;
        std::string last_completed_preferred_monkey_event;
        int32_t last_completed_preferred_monkey_event_cycle = -1;
    } PreferredMonkey;

    struct SMonkeyTeam
    {
        std::string last_monkey_team_event_popup;
        std::string last_completed_monkey_team_event;
        int32_t last_completed_monkey_team_event_cycle = -1;
    } MonkeyTeam;

    // The game clock's, in milliseconds.
    bool SeenServerTime = false;
    int64_t FirstServerTime = 0;
    int64_t OfflineTimer = 0;
    int64_t DebugTime = 0;
};
