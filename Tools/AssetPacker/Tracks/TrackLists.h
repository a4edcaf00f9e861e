#pragma once

#include <filesystem>
#include <string>

// What follows from a track's place in Art/Tracks/list.json, which names the tracks in the order of their classes:
//
//     [{"id": "monkey_lane", "class": 0},
//      {"id": "igloos", "class": 1, "coop": true},
//      {"id": "ice_flow", "class": 1, "gift": true}]

// "tracklist.json" and "coop_tracklist.json". The tracks must have been made: their masks tell which have water.
void WriteTrackLists(const std::filesystem::path& list, const std::filesystem::path& content);

std::string GetNameText(std::string id); // the key of the track's name

// What a win on the track is worth. An unlisted track has the class -1.
void WriteModeFile(const std::filesystem::path& content, const std::string& id, int trackClass);
