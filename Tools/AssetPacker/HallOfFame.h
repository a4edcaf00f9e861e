#pragma once

#include <filesystem>

// Writes the list of the hall of fame: the cards of Art/HallOfFame.json, then one for each track of
// Art/Tracks/list.json and one for each of its co-op tracks, with their icons. It reads Art/ in the current folder.
void WriteHallOfFame(const std::filesystem::path& content);
