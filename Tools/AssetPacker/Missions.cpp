/*
 * Makes the numbered missions from a recipe and the track list, and draws thumbnails for special
 * ones. WriteMissions checks that the step through the tracks reaches them all, then builds each
 * mission from its number alone: a twist is merged into the template, and ChooseMissionWords
 * supplies the values for the words in it. Nothing is random, so the same recipe and tracks give
 * the same missions, but a change in the number of tracks deals them out anew.
 * WriteMissionThumbnail stands apart from this and blends an emblem over a picture.
 */
#include "Tools/AssetPacker/Missions.h"

#include "Tools/AssetPacker/Sheets.h"
#include "Tools/AssetPacker/Tracks/TrackSource.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

namespace
{

// The places in an entry of "tracklist.json".
enum eTrackEntry : size_t
{
    ENTRY_CLASS = 0,
    ENTRY_ID = 1,
    ENTRY_HAS_WATER = 5,
    ENTRY_IS_GIFT = 7
};

// Counts round the list: with 3 choices, turn 7 gives the one at 7 % 3 = 1. The result refers into
// the list, which must outlive it.
const nlohmann::json& TakeTurns(const nlohmann::json& choices, size_t turn)
{
    if (choices.empty())
        throw std::runtime_error("the missions have an empty list to choose from");
    return choices.at(turn % choices.size());
}

// Keeps the order of the track list, on which the choice of a track for each mission depends.
// Classes are numbered from 0, so those below the count are the ones that have a mode in the
// recipe.
nlohmann::json ReadMissionTracks(const std::filesystem::path& content, size_t classes)
{
    const nlohmann::json list = ReadJsonFile(content / "Assets/JSON/tracklist.json");
    nlohmann::json tracks = nlohmann::json::array();
    for (const nlohmann::json& track : list.at("Tracks"))
    {
        // Entries may end before the place of the gift flag; those are no gifts. The size must be
        // tested first, since at() throws beyond the end.
        const bool isGift = track.size() > ENTRY_IS_GIFT && track.at(ENTRY_IS_GIFT).get<bool>();
        if (!isGift && track.at(ENTRY_CLASS).get<size_t>() < classes)
            tracks.push_back(track);
    }
    return tracks;
}

// Starts from all towers and strikes out the allowed ones. The squad comes in by value, so the
// water tower can be added without changing the recipe.
nlohmann::json ListLockedTowers(const nlohmann::json& recipe, nlohmann::json allowed, bool hasWater)
{
    if (hasWater)
        allowed.push_back(recipe.at("WaterTower"));
    nlohmann::json locked = recipe.at("Towers");
    for (const nlohmann::json& tower : allowed)
    {
        const auto found = std::find(locked.begin(), locked.end(), tower);
        if (found == locked.end())
            throw std::runtime_error(tower.dump() + " is not among the missions' towers, or twice in a squad");
        // Takes out one entry, so a tower named twice is not found the second time and throws. The
        // same happens if the water tower is also in the squad of a mission with water.
        locked.erase(found);
    }
    return locked;
}

nlohmann::json ChooseMissionWords(const nlohmann::json& recipe, const nlohmann::json& tracks, size_t number)
{
    const nlohmann::json& tiers = recipe.at("Tiers");
    const nlohmann::json& track = TakeTurns(tracks, number * recipe.at("TrackStep").get<size_t>());
    const nlohmann::json& squad = TakeTurns(recipe.at("Squads"), number);

    // Shares the numbers out by integer division: with 3 tiers and a count of 10, missions 0 to 3
    // get tier 0, 4 to 6 tier 1 and 7 to 9 tier 2. The number stays below the count, so the index
    // stays below the number of tiers. This is a copy, to which the other words are added.
    nlohmann::json words = tiers.at(number * tiers.size() / recipe.at("Count").get<size_t>());
    words["Number"] = std::to_string(number);
    words["Track"] = track.at(ENTRY_ID);
    words["Mode"] = recipe.at("ModeByClass").at(track.at(ENTRY_CLASS).get<size_t>());
    words["LockedTowers"] = ListLockedTowers(recipe, squad, track.at(ENTRY_HAS_WATER));
    for (size_t i = 0; i < squad.size(); ++i)
        words["Tower" + std::to_string(i + 1)] = squad[i];
    return words;
}

} // namespace

void WriteMissions(const std::filesystem::path& recipeFile, const std::filesystem::path& content)
{
    const nlohmann::json recipe = ReadJsonFile(recipeFile);
    const nlohmann::json tracks = ReadMissionTracks(content, recipe.at("ModeByClass").size());
    // Steps round a circle reach every track only if step and count share no factor: of 12 tracks,
    // a step of 5 visits all 12, but a step of 4 just 3 of them.
    if (std::gcd(recipe.at("TrackStep").get<size_t>(), tracks.size()) != 1)
        throw std::runtime_error("with " + std::to_string(tracks.size()) +
                                 " tracks the missions would pass over most of them: choose a \"TrackStep\" in " +
                                 recipeFile.string() + " that has no factor in common with that number");
    for (size_t number = 0; number < recipe.at("Count").get<size_t>(); ++number)
    {
        nlohmann::json mission = recipe.at("Mission");
        // The twist goes in before the words are filled in, so it may contain such words too.
        mission.merge_patch(TakeTurns(recipe.at("Twists"), number));
        FillInWords(mission, ChooseMissionWords(recipe, tracks, number));
        WriteJsonFile(content / "Assets/JSON/GameModeDefinitions/missions" / (std::to_string(number) + ".txt"),
                      mission);
    }
}

void WriteMissionThumbnail(const std::filesystem::path& track, const std::filesystem::path& emblem,
                           const std::filesystem::path& thumbnail)
{
    constexpr double c_ultraScale = 2.0;
    SPicture picture = ReadPNG(track);
    const SPicture cover = RenderSVG(emblem, c_ultraScale);
    // The loop below uses one index for both pictures, which holds only if their sides are equal.
    if (cover.width != picture.width || cover.height != picture.height)
        throw std::runtime_error(emblem.string() + " has not the size of a track's thumbnail");
    for (size_t i = 0; i < picture.pixels.size(); ++i)
    {
        const SPixel over = cover.pixels[i];
        // Mixes by the opacity of the emblem: 200 at opacity 128 over 100 gives (200 * 128 + 100 *
        // 127) / 255 = 150. The opacity of the track's picture stays as it was.
        for (uint8_t SPixel::*const channel : {&SPixel::r, &SPixel::g, &SPixel::b})
            picture.pixels[i].*channel =
                uint8_t((over.*channel * over.a + picture.pixels[i].*channel * (255 - over.a)) / 255);
    }
    WriteSingleImage(thumbnail, picture);
}
