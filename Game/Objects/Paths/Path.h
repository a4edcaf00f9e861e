#pragma once

#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <vector>

class CSparseGraph;

// Whatever moves along a track knows only how far it has come, and asks its path where that is.
//
// A track is a graph of lines (SparseGraph.h). A path is one chain of those lines, from a start to an exit, with the
// travelled distance at each of its points. The path manager loads the graph, finds one path for each start, and lets
// the track's modifiers choose the start of the next Plimb.
//
//     node 0: (-20, 160) to (200, 160)   distances   0 to 220
//     node 1: (215, 160) to (265, 160)   distances 235 to 285, underground
//     node 2: (280, 160) to (500, 160)   distances 300 to 520
//
// Distance 227.5 is (207.5, 160), halfway along the link into the tunnel: POSITION_ON_LINK, POSITION_UNDERGROUND and
// POSITION_HIDDEN are set, for a link counts as part of the node it enters.

// Beside these, a position carries the flags of the link that entered its node.
enum ePathPositionFlag : int32_t
{
    POSITION_AT_END = 0x100,
    POSITION_ON_LINK = 0x200,
    POSITION_UNDERGROUND = 0x400,
    POSITION_HIDDEN = 0x800 // underground or covered
};

// A point of a path: its node's place in the path, and its own place in that node.
struct SPathPoint
{
    int32_t node = -1;
    int32_t point = -1;

    bool operator==(const SPathPoint&) const = default;
};

// A link, by the graph's numbers of its nodes.
struct SPathLink
{
    int32_t from = -1;
    int32_t to = -1;
};

struct SPathPosition
{
    CVec2 direction; // from the previous point to the next, not normalised
    CVec2 position;
    int32_t flags = 0;     // ePathPositionFlag
    float fraction = 0.0f; // of the way from the previous point to the next
    int32_t drawLayer = 1;
    float distance = 0.0f; // less than was asked for after a lap of a loop

    float nextPointDistance = 0.0f; // stays 0 unless the mover is between two points
    int32_t waypoint = 0;           // the previous point's number among all of the path

    // Where the mover's next UpdatePosition begins to look. A new record makes it search the whole path.
    SPathPoint previousPoint;
    SPathPoint nextPoint;
    SPathLink enteringLink;
};

class CPath
{
public:
    // The graph must outlive the path.
    explicit CPath(const CSparseGraph* graph) : m_graph(graph) {}

    // Numbers of the graph's nodes, each linked to the next.
    void SetNodes(const std::vector<int>& nodes);
    void Clear();

    const std::vector<int>& GetNodes() const { return m_nodes; }
    CVec2 GetStartPosition() const;
    float GetLength() const { return m_points.empty() ? 0.0f : m_points.back().distance; }

    // Searches the whole path. Past the end of a loop the position stays at the end.
    SPathPosition GetPositionAtDistance(float distance) const;
    // For those that move with every step: searches from their record of the step before, and goes round a loop.
    SPathPosition UpdatePosition(float distance, const SPathPosition& previous) const;

    // UpdatePosition for nearly every step: forwards, and short of the next point, so that only the place changes.
    // False for any other step, with the record untouched. The record is a new one or this path's.
    bool AdvanceWithinSegment(float distance, SPathPosition& record) const
    {
        if (!(distance >= record.distance && distance < record.nextPointDistance))
            return false;
        const SWaypoint& from = m_points[record.waypoint];
        record.distance = distance;
        record.fraction = (distance - from.distance) / (record.nextPointDistance - from.distance);
        record.position = from.position + record.direction * record.fraction;
        return true;
    }

    // The outputs change only when there is a segment. `skipHidden` leaves out tunnels, roofs and jumps.
    void GetClosestPoint(const CVec2& point, float& distanceToPath, float& pathDistance, CVec2& segment,
                         bool skipHidden) const;
    // The nearest of the path's own points at which it runs about the way of the heading; else its first.
    void GetClosestPointInDirection(const CVec2& point, CVec2& closest, CVec2& direction, float headingDegrees,
                                    float toleranceDegrees) const;

private:
    // The points of all nodes lie in one array, in travel order.
    struct SWaypoint
    {
        CVec2 position;
        float distance;
        SPathPoint place;
    };
    // What the graph says about a node of the path, so that a step need not ask it.
    struct SStretch
    {
        int32_t firstWaypoint;
        int32_t nodeFlags;
        SPathLink link; // the one that enters it
        int32_t linkFlags;
        int32_t drawLayer;
    };
    // The waypoints before and after a distance; the same one at either end of the path.
    struct SSegment
    {
        int from;
        int to;
    };

    int IndexOf(const SPathPoint& place) const;
    SSegment SearchForwards(float distance, int from) const;
    SSegment SearchBackwards(float distance, int from) const;
    float TakeOffLaps(float distance) const;
    SPathPosition Describe(float distance, SSegment segment, int enteredNode) const;
    bool IsInTheOpen(const SWaypoint& from, const SWaypoint& to) const;
    CVec2 GetDirectionAt(size_t waypoint) const;

    const CSparseGraph* m_graph;
    std::vector<int> m_nodes;
    std::vector<SStretch> m_stretches;
    std::vector<SWaypoint> m_points;
    float m_loopLength = 0.0f; // of the last node when it links to itself
};
