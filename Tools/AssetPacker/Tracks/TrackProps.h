#pragma once

#include "Tools/AssetPacker/Tracks/TrackPainter.h"

// Writes the picture of a track: its sheet, the stage file "<id>.props" that shows it, and beside that one stage file
// "prop_<n>.json", counted from 1, for each piece that moves in a loop.
void WriteProps(const CTrackPainter& painter, const std::filesystem::path& folder,
                const std::filesystem::path& textures, const std::string& sheetType);
