#pragma once

#include "Tools/AssetPacker/Picture.h"
#include "Tools/AssetPacker/Tracks/TrackScenery.h"

#include <initializer_list>

// The numbers of ePropLayer, Game/Objects/Maps/PropManager.h.
enum class eTrackLayer
{
    Ground = 1,
    Sweep = 16,
    Underlay = 2, // over Plimbs in the mouths of tunnels
    Midlay = 4,   // over Plimbs on the ground
    Overlay = 8   // over towers
};

struct STrackLayer
{
    eTrackLayer layer;
    const char* cell;
};
// From the bottom.
constexpr STrackLayer c_trackLayers[] = {{eTrackLayer::Ground, "ground"},
                                         {eTrackLayer::Sweep, "sweep"},
                                         {eTrackLayer::Underlay, "underlay"},
                                         {eTrackLayer::Midlay, "midlay"},
                                         {eTrackLayer::Overlay, "overlay"}};

struct SView
{
    CVec2 corner;
    CVec2 size;
};
// The side bar and the window's edge hide the rest.
constexpr SView c_seenArea = {{18.0f, 0.0f}, {444.0f, 320.0f}};

// Puts a track together from its land's kit. What it draws is SVG, and empty where the track has nothing to show.
class CTrackPainter
{
public:
    // The track must outlive the painter.
    explicit CTrackPainter(const STrack& track);

    const STrack& GetTrack() const { return m_track; }
    const SScenery& GetScenery() const { return m_scenery; }
    eTrackLayer GetLayerOf(const SPiece& piece) const;

    // Without what moves.
    std::string DrawLayer(eTrackLayer layer) const;
    // The part of a piece that moves, about its pivot; and where that lies.
    std::string DrawMovingPart(const SPiece& piece) const;
    static CVec2 GetPivot(const SPiece& piece);
    // Everything, as it stands before anything has moved.
    std::string DrawAtRest() const;

    // The shapes of the mask.
    std::string DrawRoadShape() const;
    std::string DrawSolidShapes() const;
    std::string DrawWaterShape() const;

    SPicture Render(const std::string& drawing, const SView& view, int width, int height) const;
    SPicture Render(const std::string& drawing, int pixelsAUnit) const;

private:
    bool Has(eStretch kind) const;
    std::string JoinStretches(std::initializer_list<eStretch> kinds) const;
    std::string JoinBores() const;
    std::string DrawAtEnds(eStretch kind, const std::string& group) const;
    std::string DrawJumpMouths() const;
    std::string DrawStructures(eTrackLayer layer) const;
    std::string DrawPiece(const SPiece& piece, bool withMovingPart) const;
    std::string DrawLayer(eTrackLayer layer, bool withMovingParts) const;

    const STrack& m_track;
    SScenery m_scenery;
    std::vector<SStretch> m_stretches; // of all routes, those they share once
    std::string m_lines;               // the paths that the kit paints along
};
