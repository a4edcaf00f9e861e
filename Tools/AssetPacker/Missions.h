#pragma once

#include <filesystem>

// The numbered missions follow from one recipe, Art/Missions/numbered.json. Mission n is the recipe's "Mission" with
// one of its "Twists" laid over it (null takes a key away), and these filled in for the words that begin with "$":
//
//     a key of its tier   the missions are shared evenly among the "Tiers", in order
//     $Number             n, as a text
//     $Track              the track n x "TrackStep", counted round the listed tracks of the classes in "ModeByClass",
//                         without the gifts
//     $Mode               by that track's class
//     $Tower1, $Tower2... its squad
//     $LockedTowers       all "Towers" but the squad and, on a track with water, the "WaterTower"
//
// Twists and squads take turns, so counts of them and of the tracks that share no divisor give the most variety.

// Writes missions/<n>.txt. The track list must have been made.
void WriteMissions(const std::filesystem::path& recipe, const std::filesystem::path& content);

// A special mission's thumbnail: that of its track, under a drawing of the same size.
void WriteMissionThumbnail(const std::filesystem::path& track, const std::filesystem::path& emblem,
                           const std::filesystem::path& thumbnail);
