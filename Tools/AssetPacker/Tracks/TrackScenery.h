#pragma once

#include "Tools/AssetPacker/Tracks/TrackSource.h"

// All that stands and lies on a track: what its source places, and what its seed strews over the rest.
struct SScenery
{
    std::vector<SPiece> pieces; // from the back to the front
    std::vector<SPiece> litter; // on land and afloat; it lies below the road
};

SScenery StrewScenery(const STrack& track);
