/*
 * Turns a track into SVG text, layer by layer, and renders such text to pixels. The constructor
 * gathers the stretches of all routes and joins them into paths with ids, along which the groups
 * of the land's kit are painted. The drawing methods mostly return references to those groups, so
 * their text has a meaning only inside the document that Render builds around it with the
 * definitions. Scenery is sorted into the same layers by where it stands, and the mask's shapes
 * come from the same stretches and pieces.
 */
#include "Tools/AssetPacker/Tracks/TrackPainter.h"

#include "Framework/Math/Angles.h"

#include <algorithm>

namespace
{

// The hump's line ends this far inside a mouth, which then lies on its rim.
constexpr float c_boreInset = 31.0f;
constexpr float c_gateRadius = 20.0f; // of a jump's mouth

std::string DefineLine(const char* id, const std::string& data)
{
    return data.empty() ? "" : std::string("<path id=\"") + id + "\" d=\"" + data + "\"/>\n";
}

// SVG applies these from right to left: scale, then turn about the origin, then move to the place.
std::string Placing(CVec2 place, float angle, float scale = 1.0f)
{
    return "translate(" + ToText(place) + ") rotate(" + ToText(angle) + ") scale(" + ToText(scale) + ")";
}

} // namespace

CTrackPainter::CTrackPainter(const STrack& track) : m_track(track), m_scenery(StrewScenery(track))
{
    for (const Route& route : track.routes)
    {
        for (const SStretch& stretch : route)
        {
            // Routes may share a stretch. Kept twice, it would be painted twice, and so would the
            // mouths or posts at its ends.
            const auto isSame = [&](const SStretch& other)
            { return other.kind == stretch.kind && other.line.points == stretch.line.points; };
            if (std::ranges::none_of(m_stretches, isSame))
                m_stretches.push_back(stretch);
        }
    }

    std::string shore;
    // The curves lack their first move, so each water adds its own and becomes a separate part of
    // one path.
    for (const SRoundedLine& water : track.waters)
        shore += "M" + ToText(water.points.front()) + water.curves;
    using enum eStretch;
    // A tunnel is part of the way although the mask does not count it as road. Jumps are in none
    // of these lines.
    m_lines = DefineLine("way", JoinStretches({Open, Tunnel, Roof, Bridge, Loop})) + DefineLine("shore", shore) +
              DefineLine("span", JoinStretches({Bridge})) + DefineLine("skyway", JoinStretches({Sky})) +
              DefineLine("roofed", JoinStretches({Roof})) + DefineLine("bore", JoinBores());
}

bool CTrackPainter::Has(eStretch kind) const
{
    return std::ranges::count(m_stretches, kind, &SStretch::kind) > 0;
}

// Stretches that follow each other become one line, so that planks and ruts keep their rhythm.
std::string CTrackPainter::JoinStretches(std::initializer_list<eStretch> kinds) const
{
    std::string data;
    CVec2 end;
    for (const SStretch& stretch : m_stretches)
    {
        if (std::ranges::count(kinds, stretch.kind) == 0)
            continue;
        // The points are compared as text, so a difference too small to be printed does not break
        // the line. The first stretch needs its move whatever `end` holds.
        if (data.empty() || ToText(end) != ToText(stretch.line.points.front()))
            data += "M" + ToText(stretch.line.points.front());
        data += stretch.line.curves;
        // Stretches of other kinds do not get here, so the gap they leave makes the next one begin
        // with a move.
        end = stretch.line.points.back();
    }
    return data;
}

std::string CTrackPainter::JoinBores() const
{
    constexpr float c_dot = 0.1f;
    std::string data;
    for (const SStretch& stretch : m_stretches)
    {
        if (stretch.kind != eStretch::Tunnel)
            continue;
        const Line& line = stretch.line.points;
        // Where the route itself begins or ends there is no mouth, and the hump runs to the very
        // end of the line. Between two mouths, a tunnel of length 100 has its hump from 31 to 69;
        // one of length 60 would run from 31 to 29 and is refused.
        const float from = stretch.beginsRoute ? 0.0f : c_boreInset;
        const float to = GetLength(line) - (stretch.endsRoute ? 0.0f : c_boreInset);
        if (to < from)
            throw std::runtime_error("the tunnel at " + ToText(line.front()) + " is too short for its mouths");
        // A hump that is painted as a row of dots needs one at the far end too.
        data += ToPathData(Slice(line, from, to + c_dot)) + ToPathData(Slice(line, to, to + c_dot));
    }
    return data;
}

std::string CTrackPainter::DrawAtEnds(eStretch kind, const std::string& group) const
{
    std::string svg;
    const auto drawAtStartOf = [&](const Line& line)
    {
        // The pose points into the stretch. The far end is handled by reversing the line, so that
        // there too the group faces inwards.
        const SPose end = GetPoseAt(line, 0.0f);
        svg += m_track.land.Use(group, Placing(end.place, end.angle));
    };
    for (const SStretch& stretch : m_stretches)
    {
        if (stretch.kind == kind && !stretch.beginsRoute)
            drawAtStartOf(stretch.line.points);
        if (stretch.kind == kind && !stretch.endsRoute)
            drawAtStartOf(Reversed(stretch.line.points));
    }
    return svg;
}

// They face the road that ends in them, wherever the jump leads.
std::string CTrackPainter::DrawJumpMouths() const
{
    // Routes that share a jump give the same text for its mouths, and the set keeps one of each.
    std::set<std::string> placings;
    for (const Route& route : m_track.routes)
    {
        // A jump needs a road on either side, so the first and last stretch are passed over.
        // Written as i + 1, the test also holds for an empty route, where size() - 1 would wrap
        // round.
        for (size_t i = 1; i + 1 < route.size(); ++i)
        {
            if (route[i].kind != eStretch::Jump)
                continue;
            // Both lines are made to start at the jump and lead away from it. A road that arrives
            // rightwards points left when reversed, and the half turn makes its mouth face
            // rightwards again, into the hole.
            for (const Line& road : {Reversed(route[i - 1].line.points), route[i + 1].line.points})
            {
                const SPose outwards = GetPoseAt(road, 0.0f);
                placings.insert(Placing(outwards.place, outwards.angle + 180.0f));
            }
        }
    }
    std::string svg;
    for (const std::string& placing : placings)
        svg += m_track.land.Use("mouth", placing);
    return svg;
}

// Pieces on a hump or at a jump's mouth must go above the ground layer, or the hump and mouths
// would be painted over them.
eTrackLayer CTrackPainter::GetLayerOf(const SPiece& piece) const
{
    if (piece.motion == eMotion::Gate)
        return eTrackLayer::Midlay;
    const auto standsOn = [&](const SStretch& stretch)
    {
        const Line& line = stretch.line.points;
        // Nothing is painted between the ends of a jump, so only its two mouths count.
        if (stretch.kind == eStretch::Jump)
            return (piece.place - line.front()).Length() < c_gateRadius ||
                   (piece.place - line.back()).Length() < c_gateRadius;
        // Half the radius lets a piece that merely touches the hump's rim stay on the ground.
        return stretch.kind == eStretch::Tunnel && GetGap(piece.place, line) < c_humpRadius + piece.GetRadius() / 2.0f;
    };
    return std::ranges::any_of(m_stretches, standsOn) ? eTrackLayer::Underlay : eTrackLayer::Ground;
}

std::string CTrackPainter::DrawStructures(eTrackLayer layer) const
{
    const SLand& land = m_track.land;
    const auto along = [&](eStretch kind, const char* group) { return Has(kind) ? land.Use(group) : ""; };
    switch (layer)
    {
    case eTrackLayer::Ground:
    {
        // Later text is painted over earlier: ground, water, litter, road. Litter is not animated
        // elsewhere, so it is drawn here with its moving parts.
        std::string svg = land.Use(m_track.ground) + (m_track.waters.empty() ? "" : land.Use("water"));
        for (const SPiece& piece : m_scenery.litter)
            svg += DrawPiece(piece, true);
        return svg + land.Use("road");
    }
    case eTrackLayer::Sweep:
        return m_track.sweep.empty() ? "" : land.Use(m_track.sweep);
    case eTrackLayer::Underlay:
        return along(eStretch::Tunnel, "hump") + DrawAtEnds(eStretch::Tunnel, "mouth") + DrawJumpMouths();
    case eTrackLayer::Midlay:
        return along(eStretch::Roof, "lattice") + along(eStretch::Bridge, "deck") +
               DrawAtEnds(eStretch::Bridge, "posts");
    case eTrackLayer::Overlay:
        return along(eStretch::Sky, "ropes") + DrawAtEnds(eStretch::Sky, "posts");
    }
    return "";
}

std::string CTrackPainter::DrawPiece(const SPiece& piece, bool withMovingPart) const
{
    // Without moving parts, a piece that moves leaves only its fixed part here, or nothing if it
    // moves as a whole. A piece without motion is drawn in full either way.
    const bool showsAll = withMovingPart || piece.motion == eMotion::None;
    std::string svg;
    if (showsAll || piece.kind.hasMovingPart)
        svg += m_track.land.Use(piece.kind.name, Placing(piece.place, piece.turn, piece.scale));
    if (showsAll && piece.kind.hasMovingPart)
        svg += m_track.land.Use(piece.kind.name + "_moving", Placing(GetPivot(piece), piece.turn, piece.scale));
    return svg;
}

std::string CTrackPainter::DrawMovingPart(const SPiece& piece) const
{
    // Only the scale is applied, since place and turn come from the animation. Applying the turn
    // here as well would count it twice.
    return m_track.land.Use(piece.kind.name + (piece.kind.hasMovingPart ? "_moving" : ""),
                            Placing({}, 0.0f, piece.scale));
}

CVec2 CTrackPainter::GetPivot(const SPiece& piece)
{
    // `right` is the piece's own x axis after turn and scale, and the vector across it is the y
    // axis. At (100, 50), with turn 90, scale 2 and pivot (3, 0), the pivot lies at (100, 56).
    const CVec2 right = UnitVector(ToRadians(piece.turn)) * piece.scale;
    return piece.place + right * piece.kind.pivot.x + CVec2(-right.y, right.x) * piece.kind.pivot.y;
}

std::string CTrackPainter::DrawLayer(eTrackLayer layer, bool withMovingParts) const
{
    // Structures come first, so pieces of the same layer stand on top of them.
    std::string svg = DrawStructures(layer);
    for (const SPiece& piece : m_scenery.pieces)
        if (GetLayerOf(piece) == layer)
            svg += DrawPiece(piece, withMovingParts);
    return svg;
}

std::string CTrackPainter::DrawLayer(eTrackLayer layer) const
{
    return DrawLayer(layer, false);
}

std::string CTrackPainter::DrawAtRest() const
{
    std::string svg;
    for (const STrackLayer& entry : c_trackLayers)
        if (entry.layer != eTrackLayer::Sweep)
            svg += DrawLayer(entry.layer, true);
    return svg;
}

std::string CTrackPainter::DrawRoadShape() const
{
    using enum eStretch;
    // Tunnels, jumps and ropes are left out, so they do not become road. Only alpha is read from
    // this, so any opaque colour would do.
    return "<path d=\"" + JoinStretches({Open, Roof, Bridge, Loop}) +
           "\" fill=\"none\" stroke=\"#000\" stroke-linejoin=\"round\" stroke-width=\"" +
           ToText(m_track.land.roadWidth) + "\"/>";
}

std::string CTrackPainter::DrawSolidShapes() const
{
    // Humps and mouths block as solid pieces do, which also covers the way through a tunnel.
    std::string svg = DrawStructures(eTrackLayer::Underlay);
    for (const SPiece& piece : m_scenery.pieces)
        if (piece.kind.Is("solid"))
            svg += DrawPiece(piece, true);
    return svg;
}

std::string CTrackPainter::DrawWaterShape() const
{
    // Half of a stroke falls outside its line, so twice the bank's width widens the water by one
    // bank. Fill is left at SVG's default, which is black.
    std::string svg = "<use href=\"#shore\" stroke=\"#000\" stroke-width=\"" + ToText(2.0f * c_bankWidth) + "\"/>";
    for (const SPiece& piece : m_scenery.pieces)
        if (piece.kind.Is("plinth"))
            svg += "<circle r=\"" + ToText(piece.GetRadius()) + "\" transform=\"" + Placing(piece.place, 0.0f) + "\"/>";
    return svg;
}

SPicture CTrackPainter::Render(const std::string& drawing, const SView& view, int width, int height) const
{
    // Without preserveAspectRatio="none", a view of other proportions than the picture would be
    // fitted inside it with empty margins.
    return RenderSVGText("<svg xmlns=\"http://www.w3.org/2000/svg\" preserveAspectRatio=\"none\" width=\"" +
                         std::to_string(width) + "\" height=\"" + std::to_string(height) + "\" viewBox=\"" +
                         ToText(view.corner) + " " + ToText(view.size) + "\">\n<defs>\n" + m_lines + "</defs>\n" +
                         m_track.land.definitions + drawing + "</svg>\n");
}

SPicture CTrackPainter::Render(const std::string& drawing, int pixelsAUnit) const
{
    return Render(drawing, {{}, c_trackSize}, int(c_trackSize.x) * pixelsAUnit, int(c_trackSize.y) * pixelsAUnit);
}
