/*
 * Builds the list of cards for the hall of fame and an icon layout for each track card.
 * WriteHallOfFame empties the icon folder, starts from the cards written by hand and sends the
 * tracks through AddTrackCard twice, first for their own records and then for those of co-op.
 * AddTrackCard appends to the JSON that its caller holds and writes the icon at once, while the
 * list is written at the very end.
 */
#include "Tools/AssetPacker/HallOfFame.h"

#include "Game/Managers/AchievementIds.h"
#include "Tools/AssetPacker/Tracks/TrackLists.h"
#include "Tools/AssetPacker/Tracks/TrackSource.h"

#include <cstdio>

namespace
{

// The record is the track's name in a player's profile; the emblem is a cell of the sheet "achievements".
void AddTrackCard(nlohmann::json& cards, const std::string& track, const std::string& record, const std::string& text,
                  const std::string& emblem, const std::filesystem::path& icons)
{
    // The lookup goes by the record, so a co-op track needs an achievement of its own besides that
    // of the track.
    const std::string achievement = GetTrackAchievementId(record);
    if (achievement.empty())
    {
        std::printf("%s has no achievement, and gets no card in the hall of fame\n", record.c_str());
        return;
    }
    const std::string icon = "track_" + record;
    // The type is what follows the first underscore of the id. Without one, find gives npos, npos
    // + 1 wraps to 0, and the whole id is taken.
    cards.push_back({{"Type", achievement.substr(achievement.find('_') + 1)},
                     {"Icon", ""},
                     {"CompletedIcon", icon},
                     {"Replayable", false},
                     {"BackupTitle", text},
                     {"Subject", GetNameText(track)},
                     {"BackupDescriptionUnAchieved", text + "_GOAL"},
                     {"BackupDescriptionAchieved", text + "_DONE"}});
    // Read anew for each card, because filling in the words changes the stage.
    nlohmann::json stage = ReadJsonFile("Art/achievements/track_icon.json");
    FillInWords(stage, {{"Thumbnail", "random_" + track + "_thumb"}, {"Emblem", emblem}});
    WriteJsonFile(icons / (icon + ".json"), stage);
}

} // namespace

void WriteHallOfFame(const std::filesystem::path& content)
{
    const std::filesystem::path icons = content / "Assets/JSON/UILayout/Achievements";
    std::filesystem::remove_all(icons); // with those of tracks that are gone

    nlohmann::json hall = ReadJsonFile("Art/HallOfFame.json");
    nlohmann::json& cards = hall.at("Achievements");
    const nlohmann::json tracks = ReadJsonFile("Art/Tracks/list.json");
    for (const nlohmann::json& track : tracks)
        AddTrackCard(cards, track.at("id"), track.at("id"), "LOC_ACH_TRACK", "gold_medal", icons);
    // A second pass, so that the co-op cards follow those of the plain tracks. A track without the
    // key "coop" counts as having none.
    for (const nlohmann::json& track : tracks)
        if (track.value("coop", false))
            AddTrackCard(cards, track.at("id"), track.at("id").get<std::string>() + "_coop", "LOC_ACH_COOP_TRACK",
                         "coop_icon_shared", icons);
    WriteJsonFile(content / "Assets/JSON/ScreenDefinitions/MainMenu/HallOfFame.json", hall);
}
