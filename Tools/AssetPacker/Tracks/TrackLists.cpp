/*
 * Turns the ordered list of tracks into one menu file for playing alone and one for coop, and
 * writes what a win on a track is worth. The list is read and checked once, then the same writer
 * runs twice, told by a member pointer which gates of the class table to use. Each track's demands
 * follow from how many tracks stand before it, so the order of the list matters. The mode files
 * share only the class table with this.
 */
#include "Tools/AssetPacker/Tracks/TrackLists.h"

#include "Tools/AssetPacker/Tracks/TrackMask.h"

#include <algorithm>

namespace
{

// What the k-th track of a class asks for: a rank, and medals on tracks of the class below.
struct SGate
{
    int rank = 0;
    // Added once for each earlier track of the class that is not a gift.
    int rankStep = 0;
    int medals = 0; // of the first track; each further one asks for one more
};

struct STrackClass
{
    int colour[3];
    SGate alone;
    SGate coop;
    float moneyFactor;
    float experienceFactor = 1.0f;
    int cashARound = 0;
};
// The index is the class number. With the gate {14, 2}, the third track of class 3 asks for rank
// 14 + 2 * 2 = 18.
constexpr STrackClass c_trackClasses[] = {{{87, 185, 71}, {}, {}, 1.0f},
                                          {{61, 143, 224}, {.medals = 2}, {.medals = 1}, 1.25f},
                                          {{247, 207, 60}, {.medals = 2}, {.medals = 1}, 1.5f},
                                          {{224, 68, 62}, {14, 2}, {18, 6}, 2.0f},
                                          {{135, 147, 172}, {34, 4}, {34, 4}, 0.0f, 10.0f, 40}};
constexpr int c_mostMedals = 12;
constexpr int c_giftRank = 20;
constexpr const char* c_giftTower = "RezadiDad";

struct SListedTrack
{
    std::string id;
    int trackClass;
    bool coop;
    bool gift;
    bool hasWater;
};

std::vector<SListedTrack> ReadListedTracks(const std::filesystem::path& list, const std::filesystem::path& content)
{
    std::vector<SListedTrack> tracks;
    for (const nlohmann::json& entry : ReadJsonFile(list))
    {
        const std::string id = entry.at("id");
        const int trackClass = entry.at("class");
        // A class may not be lower than the one before it, which also keeps out negative numbers.
        // Counting the tracks of the class below looks only at earlier entries, so a later
        // straggler would be missed.
        if (trackClass < (tracks.empty() ? 0 : tracks.back().trackClass) || trackClass >= std::ssize(c_trackClasses))
            throw std::runtime_error(list.string() + ": " + id + " is out of the order of classes");
        tracks.push_back({id, trackClass, entry.value("coop", false), entry.value("gift", false),
                          MaskHasWater(GetTrackFolder(content, id) / (id + ".mask"))});
    }
    return tracks;
}

nlohmann::json DescribeListedTrack(const std::vector<SListedTrack>& tracks, size_t index, SGate STrackClass::*gates)
{
    const SListedTrack& track = tracks[index];
    constexpr bool c_isNew = false; // the town would count them until each was played
    // A gift asks for a fixed rank and no medals, and has two entries more than other tracks. The
    // values are told apart by position, so their order must stay.
    if (track.gift)
        return {track.trackClass,
                track.id,
                GetNameText(track.id),
                0,
                c_giftRank,
                track.hasWater,
                c_isNew,
                true,
                nlohmann::json::array({c_giftTower})};

    const auto countEarlier = [&](int trackClass)
    {
        // Gifts are left out, so adding one does not raise what later tracks ask for.
        return int(std::count_if(tracks.begin(), tracks.begin() + std::ptrdiff_t(index),
                                 [&](const SListedTrack& other)
                                 { return other.trackClass == trackClass && !other.gift; }));
    };
    // Counts from 0. If this is 2 in class 1, played alone, and class 0 has three tracks that are
    // not gifts, the medals are min(2 + 2, 12, 3) = 3. A gate with 0 medals asks for none at any
    // place.
    const int place = countEarlier(track.trackClass);
    const SGate& gate = c_trackClasses[track.trackClass].*gates;
    // Never more medals than the class below has tracks to win them on.
    const int medals =
        gate.medals == 0 ? 0 : std::min({gate.medals + place, c_mostMedals, countEarlier(track.trackClass - 1)});
    return {track.trackClass, track.id, GetNameText(track.id), medals, gate.rank + place * gate.rankStep,
            track.hasWater,   c_isNew};
}

void WriteTrackList(const std::filesystem::path& file, const std::vector<SListedTrack>& tracks,
                    SGate STrackClass::*gates)
{
    nlohmann::json list = {{"Size", {250, 180}}, {"Tracks", nlohmann::json::array()}};
    for (size_t i = 0; i < std::size(c_trackClasses); ++i)
    {
        list["DifficultyColours"].push_back(c_trackClasses[i].colour);
        list["DifficultyDescriptions"].push_back("LOC_CLASS_" + std::to_string(i));
    }
    for (size_t i = 0; i < tracks.size(); ++i)
        list["Tracks"].push_back(DescribeListedTrack(tracks, i, gates));
    WriteJsonFile(file, list);
}

} // namespace

std::string GetNameText(std::string id)
{
    // The letters go through unsigned char because toupper is undefined for negative values.
    // "igloos" gives "LOC_TRACK_IGLOOS".
    std::ranges::transform(id, id.begin(), [](unsigned char letter) { return char(std::toupper(letter)); });
    return "LOC_TRACK_" + id;
}

void WriteTrackLists(const std::filesystem::path& list, const std::filesystem::path& content)
{
    std::vector<SListedTrack> tracks = ReadListedTracks(list, content);
    WriteTrackList(content / "Assets/JSON/tracklist.json", tracks, &STrackClass::alone);
    // Only after the first list is written, which needs all tracks. Places and medals of the
    // second list are then counted among coop tracks alone.
    std::erase_if(tracks, [](const SListedTrack& track) { return !track.coop; });
    WriteTrackList(content / "Assets/JSON/coop_tracklist.json", tracks, &STrackClass::coop);
}

void WriteModeFile(const std::filesystem::path& content, const std::string& id, int trackClass)
{
    if (trackClass >= std::ssize(c_trackClasses))
        throw std::runtime_error("there is no class " + std::to_string(trackClass));
    // An unlisted track, class -1, is worth as much as one of class 0.
    const STrackClass& worth = c_trackClasses[std::max(trackClass, 0)];
    // The track's file is read last: it names only what it means to replace.
    nlohmann::json mode = {{"Reward", {{"ZoderiVerurMultiplier", worth.moneyFactor}}}};
    if (worth.experienceFactor != 1.0f)
        mode["Reward"]["XPMultiplier"] = worth.experienceFactor;
    if (worth.cashARound != 0)
        mode["MoneyPerRound"] = worth.cashARound;
    WriteJsonFile(content / "Assets/JSON/GameModeDefinitions/Maps" / (id + ".mode"), {{"Rules", mode}});
}
