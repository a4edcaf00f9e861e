#pragma once

#include "Framework/Networking/QZAPI/SpecialEvents.h"
#include "Framework/Utilities/Json/SharedJsonObject.h"
#include "Game/Objects/Profile/GameRewardData.h"

#include <initializer_list>
#include <map>

class CTrackList;
struct CycleEvent;

// What the managers of the timed events share. "Now" is the server's time.
namespace SpecialTimedEventHelper
{

uint64_t GetNow();
int64_t GetTimeLeftInEventSeconds(const CSpecialEvents::SpecialEvent* event); // 0 without one
int64_t GetTimeLeftInCycleSeconds(const CycleEvent* event);
int32_t GetCurrentCycle(const CycleEvent* event); // -1 without one
std::string GetTimeLeftText(int64_t seconds, const CGameSystemPointers& systems);

std::string GetActiveEventID(const char* type);
// Whether the event that the profile holds progress for is surely over. It only looks so before the first list of
// events has come, and possibly by this machine's own clock.
bool IsProgressOutdated(const std::string& profileEventId);

// Of an object like {"Easy": true, "Hard": false} under that key: the names that are true.
std::vector<std::string> ReadTrueMembers(const JsonObject& object, const char* key);

// An object of the product's settings, by the names that lead to it. Empty when there is none.
SharedJsonObject GetSettings(std::initializer_list<const char*> path);

// The settings name rewards, attacks and lists of tracks, and events use those names. One that is unknown, or whose
// value is of the wrong kind, stands for "default".
struct SSelectors
{
    const JsonValue& Find(const std::string& name) const; // null when there is no default either
    CGameRewardData GetReward(const std::string& name, const CGameSystemPointers& systems) const;

    const char* kind;      // for the log: "Reward", "Attack" or "Map"
    const char* eventName; // likewise
    SharedJsonObject values = {};
};

// Lists of tracks by name: "*all_maps", one like "*all_beginner" for each class, and the settings' own.
class CMapPools
{
public:
    void SetupBuiltInTrackLists(const CTrackList& trackList);
    void SetSelectors(const JsonObject& selectors);
    bool IsEmpty() const { return m_builtIn.empty() && m_selected.empty(); }

    // The tracks of those pools, each once, without the blacklist; all tracks when that leaves none.
    std::vector<std::string> BuildPool(const std::vector<std::string>& poolNames,
                                       const std::vector<std::string>& blacklist) const;

private:
    using Pools = std::map<std::string, std::vector<std::string>>;

    std::vector<std::string> GetTracks(const std::string& poolName) const;

    Pools m_builtIn;
    Pools m_selected;
};

} // namespace SpecialTimedEventHelper
