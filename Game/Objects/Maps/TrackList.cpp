/*
 * Reads the track catalogue from JSON and keeps the tracks in file order, beside the size and the
 * colours and descriptions of the difficulties. Load resets the object, lets ReadTrackListFile
 * fill the general members directly and return the tracks, and then stores each track under its
 * ID. A JSON_PropertyException on the way empties everything again, whereas a single entry that
 * can't be parsed is merely left out.
 */
#include "Game/Objects/Maps/TrackList.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <cmath>

namespace
{

// The top byte is always 0xFF, and each component lands 8 bits above the one before: [94, 214, 0]
// becomes 0xFF00D65E.
uint32_t PackTrackColour(const JsonArray& components)
{
    JSON_PropertyReader reader;
    reader.SetArrays(&components);
    uint32_t colour = 0xFF000000u;
    for (int index = 0; index < 3; index++)
    {
        float component = 0.0f;
        reader.GetValueAtIndex(component, index);
        // Components wrap round instead of being clamped: 300.7 becomes 44 and -1 becomes 255. The
        // remainder is taken while still a float, because converting a float too large for an int
        // is undefined.
        const int low = static_cast<int>(std::fmod(std::trunc(component), 256.0f)) & 0xFF;
        colour |= static_cast<uint32_t>(low) << (index * 8);
    }
    return colour;
}

} // namespace

void CTrackList::Load(CBaseFileIO* fileIO, const std::string& fileName)
{
    *this = CTrackList();
    try
    {
        for (STrack& track : ReadTrackListFile(fileIO, fileName))
        {
            // Copied before the track is moved away, since the track keeps its own ID as well. Two
            // entries with the same ID are both stored.
            std::string id = track.ID;
            m_tracks.emplace_back(std::move(id), std::move(track));
        }
    }
    catch (const JSON_PropertyException& error)
    {
        QZLog("No tracks from %s: %s", fileName, error.what());
        *this = CTrackList();
    }
}

// Writes the size, colours and descriptions into the members as it goes, so an exception midway
// leaves them half filled; Load does the resetting.
std::vector<STrack> CTrackList::ReadTrackListFile(CBaseFileIO* fileIO, const std::string& fileName)
{
    const JsonObject file = CJSONWrapper(fileIO).ReadObject("Assets/JSON/" + fileName, false);
    JSON_PropertyReader reader;
    reader.SetObjects(&file);

    JsonArray size;
    reader.GetValue(size, "Size");
    JSON_PropertyReader sizeReader;
    sizeReader.SetArrays(&size);
    sizeReader.GetValueAtIndex(m_size.x, 0);
    sizeReader.GetValueAtIndex(m_size.y, 1);

    JsonArray colours;
    reader.GetValue(colours, "DifficultyColours");
    for (const JsonValue& colour : colours)
        m_difficultyColours.push_back(PackTrackColour(colour.is_array() ? colour.get<JsonArray>() : JsonArray()));
    reader.GetValue(m_difficultyDescriptions, "DifficultyDescriptions");

    std::vector<STrack> tracks;
    JsonArray entries;
    reader.TryGetValue(entries, "Tracks");
    for (const JsonValue& entry : entries)
    {
        if (!entry.is_array())
            continue;
        auto [ok, track] = ParseTrackFromListJson(entry.get<JsonArray>());
        if (ok)
            tracks.push_back(std::move(track));
    }
    return tracks;
}

// The place in the array decides the field. Reading goes on after a failure, so every missing
// field gets its own assertion message, and the track returned with false may be partly filled.
std::pair<bool, STrack> CTrackList::ParseTrackFromListJson(const JsonArray& track)
{
    JSON_PropertyReader reader;
    reader.SetArrays(&track);
    STrack result;
    bool ok = true;
    const auto read = [&](auto& field, int index, const char* failure)
    {
        const bool found = reader.TryGetValueAtIndex(field, index);
        QZAssert(found, failure);
        ok = ok && found;
    };
    read(result.DIFFICULTY, 0, "Failed to read track DIFFICULTY");
    read(result.ID, 1, "Failed to read track ID");
    read(result.NAME_LOC_ID, 2, "Failed to read track NAME_LOC_ID");
    read(result.UNLOCK_REQUIREMENT, 3, "Failed to read track UNLOCK_REQUIREMENT");
    read(result.RANK_REQUIREMENT, 4, "Failed to read track RANK_REQUIREMENT");
    read(result.HAS_WATER, 5, "Failed to read track HAS_WATER");
    read(result.IS_NEW, 6, "Failed to read track IS_NEW");
    // The last two elements are optional, as their results don't touch ok. An array of seven
    // elements still makes a valid track, shown when locked and requiring no towers.
    reader.TryGetValueAtIndex(result.HIDE_WHEN_LOCKED, 7);
    reader.TryGetValueAtIndex(result.REQUIRED_TOWERS, 8);
    return {ok, std::move(result)};
}

bool CTrackList::HasTrack(const std::string& id) const
{
    return std::any_of(m_tracks.begin(), m_tracks.end(), [&](const auto& track) { return track.first == id; });
}

std::vector<STrack> CTrackList::GetAllTracks() const
{
    std::vector<STrack> tracks;
    tracks.reserve(m_tracks.size());
    for (const auto& track : m_tracks)
        tracks.push_back(track.second);
    return tracks;
}
