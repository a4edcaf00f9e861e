#pragma once

#include "Tools/AssetPacker/Tracks/TrackSource.h"

// A track's routes as the game walks them: the files ".path" and ".map".

struct SRouteNode
{
    eStretch kind;
    Line line;
    bool followsJump = false;

    bool IsHidden() const { return kind == eStretch::Tunnel || kind == eStretch::Roof; }
    bool IsRaised() const { return kind == eStretch::Bridge || kind == eStretch::Sky; }
};

// In travel order. Every route has nodes of its own: reversed, routes that shared their exit would all take one branch.
std::vector<SRouteNode> CutIntoNodes(const Route& route);
// Where Plimbs first come into plain sight.
SPose FindEntrance(const Route& route, bool reverse);

nlohmann::json MakePathFile(const STrack& track);
nlohmann::json MakeMapFile(const STrack& track);
