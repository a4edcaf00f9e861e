#pragma once

#include "Tools/AssetPacker/Tracks/TrackPainter.h"

// The flags of Game/Objects/Maps/MapMaskModifier.h.
enum class eGround : uint8_t
{
    Free = 0,
    Blocked = 1,
    Road = 3,
    Water = 4
};

// One cell a unit.
struct STrackMask
{
    int width = 0;
    int height = 0;
    std::vector<eGround> cells; // row by row

    eGround At(int x, int y) const { return cells[size_t(y) * width + x]; }
};

STrackMask DrawMask(const CTrackPainter& painter);

// The file is described in Game/Objects/Maps/MapMaskHelper.h.
void WriteMask(const std::filesystem::path& file, const STrackMask& mask);
bool MaskHasWater(const std::filesystem::path& file);
