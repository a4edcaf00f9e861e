/*
 * Adds strewn pieces to those that a track's source places, by drawing random places and keeping
 * the ones that fit. The fringe comes first and joins the hand-placed pieces; then the litter
 * rules fill a second list, clear of those pieces and of earlier litter. All draws come from one
 * generator, seeded by the track. So the order of the draws, and the conditions under which one is
 * made, shape the result: a change to either can give an existing seed another picture.
 */
#include "Tools/AssetPacker/Tracks/TrackScenery.h"

#include <algorithm>
#include <limits>
#include <random>

namespace
{

constexpr int c_fringeTries = 600;
constexpr int c_litterTries = 1500;
constexpr float c_farAway = std::numeric_limits<float>::max();

struct SLitterRule
{
    const char* pieceClass;
    bool onWater;
    // An upper limit: fewer are strewn when the tries run out.
    int count;
    // The least distance between places, measured to the litter of earlier rules too.
    float spacing;
};
constexpr SLitterRule c_litterRules[] = {{"litter", false, 30, 38.0f}, {"afloat", true, 14, 27.0f}};

class CStrewer
{
public:
    // The scenery starts with the hand-placed pieces, which makes them obstacles for all that is
    // strewn.
    explicit CStrewer(const STrack& track) : m_track(track), m_generator(track.seed), m_scenery{track.pieces, {}} {}

    SScenery Strew()
    {
        StrewFringe();
        for (const SLitterRule& rule : c_litterRules)
            StrewLitter(rule);
        // A greater y is nearer to the front, so it comes later. The stable sort keeps pieces of
        // equal y in the order in which they were placed, whatever the library.
        std::ranges::stable_sort(m_scenery.pieces, {}, [](const SPiece& piece) { return piece.place.y; });
        return m_scenery;
    }

private:
    // The standard distributions differ between libraries; a seed must give the same track everywhere.
    int Draw(int least, int most) { return least + int(m_generator() % uint32_t(most - least + 1)); }
    // The bounds themselves may be drawn. x has a statement of its own, so it takes the earlier
    // number.
    CVec2 DrawPlace(int left, int right, int top, int bottom)
    {
        const int x = Draw(left, right);
        return {float(x), float(Draw(top, bottom))};
    }

    std::vector<SPieceKind> GetKinds(const char* pieceClass) const
    {
        std::vector<SPieceKind> kinds = m_track.land.pieces;
        std::erase_if(kinds, [&](const SPieceKind& kind) { return !kind.Is(pieceClass); });
        return kinds;
    }

    // Negative on the road. A place 50 from a tunnel's line is 50 - 39 = 11 from its hump. Jumps
    // have no road and don't count.
    float GetGapToRoad(CVec2 place) const
    {
        float gap = c_farAway;
        for (const Route& route : m_track.routes)
        {
            for (const SStretch& stretch : route)
            {
                const float reach = stretch.kind == eStretch::Tunnel ? c_humpRadius : m_track.land.roadWidth / 2.0f;
                if (stretch.kind != eStretch::Jump)
                    gap = std::min(gap, GetGap(place, stretch.line.points) - reach);
            }
        }
        return gap;
    }

    // Negative in the water.
    float GetGapToWater(CVec2 place) const
    {
        float gap = c_farAway;
        int winding = 0;
        for (const SRoundedLine& water : m_track.waters)
        {
            gap = std::min(gap, GetGap(place, water.points));
            winding += GetWinding(water.points, place);
        }
        // A winding other than 0 means that the place lies inside a line. With a bank of 12, a
        // place 20 outside gives 8, one 5 outside gives -7, and one 10 inside gives -22. Without
        // any water the gap stays huge.
        return (winding == 0 ? gap : -gap) - c_bankWidth;
    }

    // With a factor below 1 the two may overlap.
    static bool KeepsClear(const std::vector<SPiece>& pieces, CVec2 place, float radius, float factor)
    {
        // Radii of 10 and 15 demand more than 20 between the places at a factor of 0.8, and more
        // than 30 at 1.2.
        return std::ranges::all_of(pieces, [&](const SPiece& piece)
                                   { return (piece.place - place).Length() > (radius + piece.GetRadius()) * factor; });
    }

    // The fringe gathers in the corners, and is thin along the edges.
    bool LiesAtTheEdge(CVec2 place)
    {
        const float fromSide = std::min(place.x, c_trackSize.x - place.x) - 14.0f;
        const float fromEnd = std::min(place.y - 10.0f, c_trackSize.y + 2.0f - place.y);
        const auto [nearer, further] = std::minmax(fromSide, fromEnd);
        // At (20, 60) the distances are 6 and 50, which is a corner. At (10, 160) they are -4 and
        // 150, so only one draw in four lets the piece stand.
        return (nearer < 12.0f && further < 70.0f) || (nearer < 2.0f && Draw(1, 4) == 1);
    }

    // A tree's crown rises above its place: it must hide neither the road nor what was placed by hand.
    bool HasRoomForFringe(const SPiece& piece) const
    {
        const float radius = piece.GetRadius();
        const auto above = [&](float radii) { return piece.place - CVec2(0.0f, radius * radii); };
        // With a radius of 20, the first test asks for a y greater than 18. Hand-placed pieces are
        // tested twice: at the foot, where some overlap is allowed, and at the crown with 4 to
        // spare.
        return above(1.3f).y > -8.0f && GetGapToRoad(piece.place) > radius && GetGapToRoad(above(1.6f)) > radius / 2 &&
               GetGapToWater(piece.place) > radius && KeepsClear(m_scenery.pieces, piece.place, radius, 0.8f) &&
               KeepsClear(m_track.pieces, above(1.0f), radius + 4.0f, 1.0f);
    }

    void StrewFringe()
    {
        const std::vector<SPieceKind> kinds = GetKinds("fringe");
        for (int i = 0; i < c_fringeTries && !kinds.empty(); ++i)
        {
            // Braces are evaluated from left to right, so each try draws the kind, x, y and then a
            // scale from 0.7 to 1.0.
            const SPiece piece = {kinds[Draw(0, int(kinds.size()) - 1)], DrawPlace(0, 480, 0, 330),
                                  float(Draw(7, 10)) / 10.0f};
            // LiesAtTheEdge may draw a number, so it has to stay first: behind the other test it
            // would sometimes be skipped, and all later draws would shift.
            if (LiesAtTheEdge(piece.place) && HasRoomForFringe(piece))
                m_scenery.pieces.push_back(piece);
        }
    }

    bool HasRoomForLitter(const SPiece& piece, const SLitterRule& rule) const
    {
        const float radius = piece.GetRadius();
        const float toWater = GetGapToWater(piece.place);
        const auto isApart = [&](const SPiece& other) { return (other.place - piece.place).Length() > rule.spacing; };
        // With a radius of 6, litter afloat needs a gap to water below -10, and litter on land one
        // above 12. The second KeepsClear looks 20 further down, because a piece that stands there
        // rises over what lies behind it.
        return GetGapToRoad(piece.place) > radius + 7.0f &&
               (rule.onWater ? toWater < -radius - 4.0f : toWater > radius + 6.0f) &&
               KeepsClear(m_scenery.pieces, piece.place, radius, 1.2f) &&
               KeepsClear(m_scenery.pieces, piece.place + CVec2(0.0f, 20.0f), radius, 1.0f) &&
               std::ranges::all_of(m_scenery.litter, isApart);
    }

    void StrewLitter(const SLitterRule& rule)
    {
        const std::vector<SPieceKind> kinds = GetKinds(rule.pieceClass);
        int strewn = 0;
        for (int i = 0; i < c_litterTries && strewn < rule.count && !kinds.empty(); ++i)
        {
            // The kind changes only after a success, so the kinds take even turns; one that finds
            // no room is tried again at the next place.
            const SPiece piece = {kinds[strewn % kinds.size()], DrawPlace(14, 466, 8, 314)};
            if (!HasRoomForLitter(piece, rule))
                continue;
            m_scenery.litter.push_back(piece);
            ++strewn;
        }
    }

    const STrack& m_track;
    std::mt19937 m_generator;
    SScenery m_scenery;
};

} // namespace

SScenery StrewScenery(const STrack& track)
{
    return CStrewer(track).Strew();
}
