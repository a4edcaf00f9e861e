#pragma once

#include "Framework/Networking/QZAPI/SpecialEvents.h"
#include "Game/Objects/Profile/GameScreenPacket.h"

#include <array>
#include <map>

class CSprite;
struct CGameSystemPointers;

struct SOdysseyMapEntry
{
    std::string name;
    eGameDifficulty difficulty = eGameDifficulty::NotSet; // then the path's
};

struct SOdysseyTrackInfo
{
    eGameDifficulty kind = eGameDifficulty::Easy;
    int32_t lives = 0;
    std::vector<SOdysseyMapEntry> maps; // empty: the odyssey has no such path
    SharedJsonObject additionalRules;
};

// What the end of a path pays. What its maps would pay as ordinary games is added, unless it is ignored.
struct SOdysseyReward
{
    uint32_t ZoderiVerur = 0;
    uint32_t ZoderiVerurMultiplier = 1;
    uint32_t XP = 0;
    uint32_t XPMultiplier = 1;
    uint32_t Tokens = 0;
    uint32_t TokensMultiplier = 1;
    bool ZoderiVerurIgnoreMapRewards = true;
    bool XPIgnoreMapRewards = true;
    bool TokensIgnoreMapRewards = false;
    std::map<uint64_t, uint32_t> Agents; // tower type and count
    std::map<uint64_t, uint32_t> Towers;
};

// A Long Trek is a chain of tracks played with one pool of lives. Its three paths start on the same track. It comes
// from an event, or else is generated for the week; its drawn tracks follow from its name and from the list of tracks
// as it was at its start, so the profile keeps only those and the progress.
//
//     StartOdyssey   pathIndex = 1   AdvanceProgress   (a win, AdvanceProgress) for each map   GrantCompletionReward
//     NotStarted     .               Playing           ...                        Completed    Rewarded
class COdysseyManager
{
public:
    static constexpr const char* c_eventType = "pwar_od";
    static constexpr int32_t c_pathCount = 3;
    static constexpr uint64_t c_unlockRank = 20;

    enum class eState : int32_t
    {
        NotStarted,
        Playing,
        Completed,
        Rewarded
    };

    struct SRewardDisplay
    {
        std::string iconFile;
        std::string amount;
    };

    explicit COdysseyManager(CGameSystemPointers& systems) : m_systems(systems) {}

    // Where it comes from (OdysseyDefinition.cpp)

    bool LoadActiveOdyssey();
    bool LoadOdysseyFromEvent(const CSpecialEvents::SpecialEvent& event);
    bool ReadOdysseyFromJSON(const JsonObject& object, const std::string& odysseyName);
    void StartWeeklyOdyssey();
    void GenerateOdyssey(int32_t weekSeed, int64_t beginning); // in seconds since 1970
    void ClearState();

    static int32_t GetOdysseyEventCount();
    static bool IsOdysseyEventActive();
    bool HasEventTimeEnded() const;
    bool HasCurrentOdysseyExpired() const; // never while a won path waits for its reward
    bool IsOdysseyEndingSoon() const;
    bool IsOdysseyAvailable() const; // one that the player has not begun
    std::string GetTimeLeftText() const;
    std::string GetHoursLeftText() const;
    std::unique_ptr<CSprite> CreateRandomMapThumbnail(const std::string& mapName) const;

    // Where the player stands

    bool SyncWithProfile(); // loads the odyssey that the profile has in progress
    void RestoreFromProfile();
    void StartOdyssey();
    void AdvanceProgress();
    void SaveProgress();
    void ResetOdyssey();

    bool IsOnFirstMap() const { return HasPath() && progress[pathIndex] == 0; }
    bool IsOnFinalMap() const;
    std::string GetCurrentMapName() const;                    // empty past the end of the path
    std::optional<SGameScreenPacket> BuildGamePacket() const; // likewise
    void LogOdysseyEvent(const std::string& eventName) const;

    // What the chosen path gives

    int32_t ComputeStartingLives();
    void ComputeRewards();
    std::vector<SRewardDisplay> GetRewardDisplayList() const;
    void GrantCompletionReward(); // once
    uint64_t GetAgentRewardType(uint64_t towerType) const;

    bool loaded = false;
    std::string name;
    std::string loadedEventId;
    int32_t requiredRank = 0;
    uint64_t endTime = 0; // milliseconds since 1970
    bool wasRandom = false;
    int32_t seed = 0;
    std::array<SOdysseyTrackInfo, c_pathCount> paths;
    std::array<SOdysseyReward, c_pathCount> rewards;

    bool inProgress = false;
    eState state = eState::NotStarted;
    int32_t pathIndex = 0;
    std::array<int32_t, c_pathCount> progress = {}; // the map to play next on each path
    int32_t startingLives = 0;
    int32_t livesLeft = 0;
    int64_t startTime = 0; // seconds since 1970
    int32_t sessionCount = 0;

    uint32_t totalZoderiVerur = 0;
    uint32_t totalTokens = 0;
    uint32_t totalXP = 0;
    uint32_t totalAgents = 0;
    uint32_t totalTowers = 0;

private:
    using Names = std::vector<std::string>;
    static constexpr size_t c_trackClasses = 5;

    struct SMapReward
    {
        uint32_t zoderiVerur;
        uint32_t tokens;
        uint32_t xp;
    };

    void ClearPaths();
    void BuildMapPools(const std::string& tracksId);
    void ReadPath(const JsonObject& object, int32_t path, SOdysseyMapEntry& initialMap, Names& usedMaps);
    void AddMap(int32_t path, SOdysseyMapEntry& entry, Names& usedMaps); // draws one for a name that is no track
    std::string PickRandomMap(int32_t path, const Names& excluded);

    bool HasPath() const { return pathIndex >= 0 && pathIndex < c_pathCount; }
    const SOdysseyMapEntry* GetCurrentMap() const;
    eGameDifficulty GetDifficulty(const SOdysseyMapEntry& map) const;
    Names GetModeFiles(const SOdysseyMapEntry& map) const;
    SMapReward GetMapReward(const SOdysseyMapEntry& map);

    CGameSystemPointers& m_systems;
    std::array<Names, c_trackClasses> m_mapPools;
    uint32_t m_rngState = 1;
    std::map<Names, SMapReward> m_mapRewards; // by mode files, which take a while to read
};
