#pragma once

#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

class CBaseFileIO;

// One track as the catalogue describes it. The fields are named like the elements of its array in the file.
struct STrack
{
    int32_t DIFFICULTY = -1; // picks the colour and the description
    std::string ID;          // also the name of the track's folder
    std::string NAME_LOC_ID;
    int32_t UNLOCK_REQUIREMENT = 0;
    int32_t RANK_REQUIREMENT = 0;
    bool HAS_WATER = false;
    bool IS_NEW = false;
    bool HIDE_WHEN_LOCKED = false;
    std::vector<std::string> REQUIRED_TOWERS; // tower kinds that must be unlocked first
};

// The catalogue of the tracks, "Assets/JSON/tracklist.json" or "coop_tracklist.json":
//
//     {"Size": [150, 110],
//      "DifficultyColours": [[94, 214, 0], [255, 180, 0]],
//      "DifficultyDescriptions": ["Easy", "Hard"],
//      "Tracks": [[0, "meadow", "TRACK_MEADOW", 0, 0, false, true, false, []]]}
class CTrackList
{
public:
    // A file that can't be read is logged and leaves the list empty.
    void Load(CBaseFileIO* fileIO, const std::string& fileName);
    static std::pair<bool, STrack> ParseTrackFromListJson(const JsonArray& track);

    bool HasTrack(const std::string& id) const;
    std::vector<STrack> GetAllTracks() const;

    CVec2 GetSize() const { return m_size; }
    const std::vector<uint32_t>& GetDifficultyColours() const { return m_difficultyColours; }
    const std::vector<std::string>& GetDifficultyDescriptions() const { return m_difficultyDescriptions; }

private:
    std::vector<STrack> ReadTrackListFile(CBaseFileIO* fileIO, const std::string& fileName);

    std::vector<std::pair<std::string, STrack>> m_tracks;
    CVec2 m_size;
    std::vector<uint32_t> m_difficultyColours; // red in the lowest byte
    std::vector<std::string> m_difficultyDescriptions;
};
