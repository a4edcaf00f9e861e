#pragma once

#include <filesystem>

// Makes the towers' skins of Art/Skins/list.json from the towers' own drawings. "Towers" says in which tones a tower's
// vest and tool are drawn, and each entry of "Skins" which tones take their place, and if need be that of the fur.
// Where there is a hat, Art/Skins/<Look>.svg, whatever has a monkey's head wears it. A skin, named <Look><Tower>, gets
//
//   - a copy of every stage file of the tower and its aircraft, "<skin>_<file>.json";
//   - their cells for the sheet tower_skins: "<skin>_<cell>" where a tone changed, and the others too, under their own
//     names, so that a tower is still drawn from one texture;
//   - two icons from the tower's portrait, for the sheet premium_store_building;
//   - its definition, in the folder that the game reads and in the shop's.
//
// The drawings go into `cells`/<sheet>/skins.json, for PackSheet. It reads Art/ and Assets/ in the current folder.
void WriteSkins(const std::filesystem::path& content, const std::filesystem::path& cells);
