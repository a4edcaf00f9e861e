/*
 * Turns a track's routes into a graph of nodes and links, and into the map data that says where
 * Plimbs enter. CutIntoNodes splits a route at its jumps, joins each walk between them into one
 * line, measures its stretches as sections of that line, and slices it into nodes once
 * AppendSection has made room at bridges, skyways and tunnels. MakePathFile numbers the nodes
 * through all routes in order, and FindStartOfLongestRoute counts them in the same way, so both
 * depend on CutIntoNodes cutting a route alike each time.
 */
#include "Tools/AssetPacker/Tracks/TrackRoutes.h"

#include <algorithm>
#include <span>

namespace
{

// The numbers of Game/Objects/Paths/SparseGraph.h and of the Plimbs' draw layers.
constexpr int c_nodeStart = 1, c_nodeEnd = 2, c_nodeUnderground = 4, c_nodeCovered = 8;
constexpr int c_linkUsable = 1, c_linkJump = 4;
constexpr int c_walksOnGround = 1, c_walksOverMidlay = 2, c_walksInAir = 4;

// The link under a tunnel's mouth, on which a Plimb is drawn below the hump.
constexpr float c_linkBeforeMouth = 9.0f;
constexpr float c_linkBehindMouth = 5.0f;
// Plimbs change their layer this far from a deck, so that no part of them dips under it.
constexpr float c_ramp = 20.0f;
// A link's layer counts for the node it enters, also when the track is reversed. So the links at both ends of a bridge
// have its layer, and a node this short takes it where it is not wanted.
constexpr float c_buffer = 1.0f;

// How far inside the track's borders a place must lie to count as in sight: x for the sides, y for
// top and bottom.
constexpr CVec2 c_entranceMargin = {34.0f, 16.0f};
constexpr int c_firstRound = 1;
constexpr int c_firstFastTrackRound = 16;

// A part of a line that is walked without a jump, by its distances.
struct SSection
{
    eStretch kind;
    // Both are measured along the joined line of the whole walk, not from the start of the
    // stretch.
    float from;
    float to;
};

// Tunnels, roofs and loops count as ground. MakePathFile takes the larger of two layers for a
// link, so a higher way must have the greater number.
int GetWalkingLayer(eStretch kind)
{
    return kind == eStretch::Sky ? c_walksInAir : kind == eStretch::Bridge ? c_walksOverMidlay : c_walksOnGround;
}

// Makes room for what lies between the last section and the next.
void AppendSection(std::vector<SSection>& sections, SSection next)
{
    // This refers into the vector, so it is changed before any push_back, which may move the
    // sections.
    SSection& last = sections.back();
    const bool rises = GetWalkingLayer(next.kind) != c_walksOnGround;
    const bool descends = GetWalkingLayer(last.kind) != c_walksOnGround;
    if (rises || descends)
    {
        // When one raised stretch directly follows another, both conditions hold and the last kind
        // isn't open road, so that is refused too.
        if ((rises ? last.kind : next.kind) != eStretch::Open)
            throw std::runtime_error("a bridge or a skyway needs open road on both sides");
        // A bridge from 100 to 200 gives open road up to 79, a buffer from 79 to 80, the bridge
        // from 80 to 220, a buffer from 220 to 221, and open road from there on.
        const float from = rises ? next.from - c_ramp - c_buffer : next.from + c_ramp;
        last.to = from;
        next.from = from + c_buffer;
        sections.push_back({eStretch::Open, from, next.from});
    }
    else if (next.kind == eStretch::Tunnel && last.kind != eStretch::Tunnel)
    {
        // The gap between the two nodes is spanned by their link. A tunnel from 100 to 200 ends
        // the road at 91, is itself a node from 105 to 195, and lets the road go on at 209.
        last.to -= c_linkBeforeMouth;
        next.from += c_linkBehindMouth;
    }
    else if (last.kind == eStretch::Tunnel && next.kind != eStretch::Tunnel)
    {
        last.to -= c_linkBehindMouth;
        next.from += c_linkBeforeMouth;
    }
    sections.push_back(next);
}

void AppendNodesOfWalk(std::span<const SStretch> walk, std::vector<SRouteNode>& nodes)
{
    // The walk is empty when a route begins or ends with a jump, or when two jumps meet.
    if (walk.empty() || GetWalkingLayer(walk.front().kind) != c_walksOnGround ||
        GetWalkingLayer(walk.back().kind) != c_walksOnGround)
        throw std::runtime_error("a jump, a bridge or a skyway needs road on both sides");

    Line line = walk.front().line.points;
    std::vector<SSection> sections = {{walk.front().kind, 0.0f, GetLength(line)}};
    for (const SStretch& stretch : walk.subspan(1))
    {
        // The length before the insertion is where the new stretch begins. Its first point repeats
        // the end of the line so far, so it is left out.
        const float from = GetLength(line);
        line.insert(line.end(), stretch.line.points.begin() + 1, stretch.line.points.end());
        AppendSection(sections, {stretch.kind, from, GetLength(line)});
    }

    // Nodes from an earlier walk mean that a jump came before this one. The exchange below gives
    // the mark to the first new node only.
    bool followsJump = !nodes.empty();
    for (const SSection& section : sections)
    {
        // Making room can use up a section: open road from 100 to 140 between two bridges would
        // run from 121 to 119.
        if (section.to <= section.from)
            throw std::runtime_error("the stretch near " + ToText(GetPoseAt(line, section.from).place) +
                                     " is too short for what it leads to");
        nodes.push_back({section.kind, Slice(line, section.from, section.to), std::exchange(followsJump, false)});
    }
}

nlohmann::json DescribeNode(const SRouteNode& node, bool first, bool last)
{
    nlohmann::json points = nlohmann::json::array();
    for (const CVec2& point : node.line)
        points.push_back(ToJson(point));
    // The flags are bits, so a route of a single open node has 1 | 2 = 3.
    const int flags = (first ? c_nodeStart : 0) | (last ? c_nodeEnd : 0) |
                      (node.kind == eStretch::Tunnel ? c_nodeUnderground : 0) |
                      (node.kind == eStretch::Roof ? c_nodeCovered : 0);
    return {{"Points", points}, {"Flags", flags}};
}

nlohmann::json DescribeLink(size_t from, size_t to, bool jumps, int layer)
{
    return {{"Start", from}, {"End", to}, {"Flags", c_linkUsable | (jumps ? c_linkJump : 0)}, {"DrawLayer", layer}};
}

nlohmann::json DescribeEntrances(const STrack& track, int round, bool reverse)
{
    nlohmann::json markers = nlohmann::json::array();
    for (const int route : track.GetRoutesOfRound(round, reverse))
    {
        // CheckStarts looks at the forward choice only, so a number from "reversePattern" is
        // checked here, before it is used as an index.
        if (route < 0 || route >= int(track.routes.size()))
            throw std::runtime_error("\"Starts\" names a route that isn't there");
        const SPose entrance = FindEntrance(track.routes[route], reverse);
        const nlohmann::json marker = {ToJson(entrance.place), std::lround(entrance.angle)};
        // Routes that share an entrance give one marker. The comparison is made on the rounded
        // values, as they are written.
        if (std::find(markers.begin(), markers.end(), marker) == markers.end())
            markers.push_back(marker);
    }
    return markers;
}

// Adds up the nodes of the routes before the longest, which gives the number of its first node in
// MakePathFile. With 3, 5 and 4 nodes and the last route the longest, that is 8. Of equally long
// routes the first one wins.
size_t FindStartOfLongestRoute(const STrack& track)
{
    const auto longest =
        std::ranges::max_element(track.routes, {}, [](const Route& route) { return GetLength(route); });
    size_t node = 0;
    for (auto route = track.routes.begin(); route != longest; ++route)
        node += CutIntoNodes(*route).size();
    return node;
}

} // namespace

std::vector<SRouteNode> CutIntoNodes(const Route& route)
{
    std::vector<SRouteNode> nodes;
    for (auto begin = route.begin();;)
    {
        const auto jump = std::ranges::find(begin, route.end(), eStretch::Jump, &SStretch::kind);
        AppendNodesOfWalk({begin, jump}, nodes);
        if (jump == route.end())
            return nodes;
        // The jump gets no node of its own; the next node is marked instead, and the link to it
        // spans the gap.
        begin = jump + 1;
    }
}

SPose FindEntrance(const Route& route, bool reverse)
{
    std::vector<SRouteNode> nodes = CutIntoNodes(route);
    if (reverse)
        std::ranges::reverse(nodes);
    for (const SRouteNode& node : nodes)
    {
        const Line line = reverse ? Reversed(node.line) : node.line;
        // Goes in steps of 1 from the end where the Plimbs come in. A straight open route that
        // starts at x = -20 and runs to the right, well away from top and bottom, is in sight
        // after 54 steps, at x = 34.
        for (float distance = 0.0f; node.kind != eStretch::Tunnel && distance < GetLength(line); distance += 1.0f)
        {
            const SPose pose = GetPoseAt(line, distance);
            const CVec2 rest = c_trackSize - pose.place;
            if (std::min(pose.place.x, rest.x) >= c_entranceMargin.x &&
                std::min(pose.place.y, rest.y) >= c_entranceMargin.y)
                return pose;
        }
    }
    throw std::runtime_error("a route never comes into sight");
}

nlohmann::json MakePathFile(const STrack& track)
{
    nlohmann::json nodes = nlohmann::json::array();
    nlohmann::json links = nlohmann::json::array();
    for (const Route& route : track.routes)
    {
        const std::vector<SRouteNode> chain = CutIntoNodes(route);
        for (size_t i = 0; i < chain.size(); ++i)
        {
            const size_t number = nodes.size();
            nodes.push_back(DescribeNode(chain[i], i == 0, i + 1 == chain.size()));
            // A link takes the higher layer of its two nodes, so it is 2 both onto a bridge and
            // off it.
            if (i > 0)
                links.push_back(
                    DescribeLink(number - 1, number, chain[i].followsJump,
                                 std::max(GetWalkingLayer(chain[i - 1].kind), GetWalkingLayer(chain[i].kind))));
            // ReadRoute closes a loop and lets nothing follow it, so a link from the node to
            // itself leads round again.
            if (chain[i].kind == eStretch::Loop)
                links.push_back(DescribeLink(number, number, false, c_walksOnGround));
        }
    }
    return {{"Nodes", nodes}, {"Links", links}};
}

nlohmann::json MakeMapFile(const STrack& track)
{
    nlohmann::json map = {{"Music", track.land.music + ".mp3"},
                          {"Effects", track.effects},
                          {"entryMarkers", DescribeEntrances(track, c_firstRound, false)},
                          {"reverseEntryMarkers", DescribeEntrances(track, c_firstRound, true)},
                          {"FTentryMarkers", DescribeEntrances(track, c_firstFastTrackRound, false)},
                          {"FTreverseEntryMarkers", DescribeEntrances(track, c_firstFastTrackRound, true)}};
    if (track.routes.size() > 1)
        map["BossSpawn"] = FindStartOfLongestRoute(track);
    // json::array makes a list of one for certain; plain braces around a single json value may
    // copy it instead, depending on the compiler.
    if (!track.starts.is_null())
        map["Modifiers"] = nlohmann::json::array({track.starts});
    if (!track.onNewGame.is_null())
        map["OnNewGame"] = track.onNewGame;
    return map;
}
