/*
 * Joins the points of a chain of graph nodes into one line of waypoints measured by distance, and
 * turns distances into positions and points into places on the path. SetNodes builds the waypoints
 * and one stretch for each node, on which all the queries rest. GetPositionAtDistance searches
 * from the start each time, whereas UpdatePosition starts from the waypoints in the mover's last
 * record and writes new ones for the next call.
 */
#include "Game/Objects/Paths/Path.h"

#include "Framework/Math/Angles.h"
#include "Framework/Math/CollisionDetection/Collision.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Objects/Paths/SparseGraph.h"

#include <algorithm>
#include <limits>

// Each node's own distances are shifted by the path so far plus the link into it. A node with
// distances 0 and 50, a link of 20 and a node with 0 and 30 give 0, 50, 70 and 100.
void CPath::SetNodes(const std::vector<int>& nodes)
{
    m_nodes = nodes;
    m_stretches.clear();
    m_points.clear();
    m_loopLength = 0.0f;

    float offset = 0.0f;
    for (int i = 0; i < int(m_nodes.size()); ++i)
    {
        const SGraphNode& node = m_graph->GetNode(m_nodes[i]);
        const SGraphLink link = i > 0 ? m_graph->GetNodeLinkTo(m_nodes[i - 1], m_nodes[i]) : SGraphLink();
        // A jump takes no distance: in the same example the second node would begin at 50, sharing
        // that distance with the last point before it.
        if (!(link.flags & LINK_JUMP))
            offset += link.length;

        // Added before the node's points, so that the count so far is the index of its first
        // waypoint.
        m_stretches.push_back({int32_t(m_points.size()), node.flags, {link.from, link.to}, link.flags, link.drawLayer});
        for (int j = 0; j < int(node.points.size()); ++j)
            m_points.push_back({node.points[j], node.distances[j] + offset, {i, j}});
        offset = GetLength();
    }

    // A last node that links to itself makes the path a loop over that node alone. If it runs from
    // 70 to 100, the loop is 30 long.
    if (!m_points.empty() && m_graph->HasLinkTo(m_nodes.back(), m_nodes.back()))
        m_loopLength = GetLength() - m_points[IndexOf({m_points.back().place.node, 0})].distance;
}

void CPath::Clear()
{
    SetNodes({});
}

CVec2 CPath::GetStartPosition() const
{
    if (!m_points.empty())
        return m_points.front().position;
    QZLog("No nodes in path");
    return {-1.0f, -1.0f};
}

// -1 for the place of a new record, or of one that another path made.
int CPath::IndexOf(const SPathPoint& place) const
{
    if (place.node < 0 || place.node >= int(m_stretches.size()))
        return -1;
    const int index = m_stretches[place.node].firstWaypoint + place.point;
    return index < int(m_points.size()) ? index : -1;
}

// Finds the waypoints on either side of a distance, not looking before `from`. With waypoints at
// 0, 50 and 70, a distance of 60 gives the second and third. The check against the last waypoint
// also guarantees that the loop stops.
CPath::SSegment CPath::SearchForwards(float distance, int from) const
{
    const int last = int(m_points.size()) - 1;
    if (distance > m_points[last].distance)
        return {last, last};
    int to = from;
    while (m_points[to].distance < distance)
        ++to;
    // The waypoint before `to` is nearer than the distance, so two different ends never share a
    // distance, even at a jump. A distance not beyond `from` gives that waypoint twice.
    return {std::max(to - 1, from), to};
}

// Walks down to the first waypoint that isn't beyond the distance. Exactly on a waypoint it gives
// the segment that starts there, where SearchForwards gives the one that ends there. A distance
// before the path gives the first waypoint twice.
CPath::SSegment CPath::SearchBackwards(float distance, int from) const
{
    while (from >= 0 && m_points[from].distance > distance)
        --from;
    return {std::max(from, 0), std::min(from + 1, int(m_points.size()) - 1)};
}

// With a length of 100 and a loop of 30, 100 becomes 70 and 145 becomes 85. Paths without a loop
// keep their distance.
float CPath::TakeOffLaps(float distance) const
{
    if (m_loopLength <= 0.0f || distance < GetLength())
        return distance;
    return GetLength() - m_loopLength + std::fmod(distance - GetLength(), m_loopLength);
}

// `enteredNode` is the node whose link gives the flags and the layer.
SPathPosition CPath::Describe(float distance, SSegment segment, int enteredNode) const
{
    const SWaypoint& from = m_points[segment.from];
    const SWaypoint& to = m_points[segment.to];

    SPathPosition result;
    result.distance = distance;
    result.position = from.position;
    // With the same waypoint at both ends there is no length to divide by, so the position is the
    // waypoint itself.
    if (segment.from != segment.to)
    {
        result.fraction = (distance - from.distance) / (to.distance - from.distance);
        result.direction = to.position - from.position;
        result.position += result.direction * result.fraction;
    }

    result.flags = m_stretches[enteredNode].linkFlags;
    result.drawLayer = m_stretches[enteredNode].drawLayer;
    // The waypoint ahead decides, so a mover on the link into a hidden or underground node already
    // counts as being in it.
    const int32_t nodeFlags = m_stretches[to.place.node].nodeFlags;
    if (nodeFlags & NODE_UNDERGROUND)
        result.flags |= POSITION_UNDERGROUND;
    if (nodeFlags & NODE_HIDDEN)
        result.flags |= POSITION_HIDDEN;
    if (from.place.node != to.place.node)
        result.flags |= POSITION_ON_LINK;
    if (distance >= GetLength() && m_loopLength <= 0.0f)
        result.flags |= POSITION_AT_END;
    return result;
}

SPathPosition CPath::GetPositionAtDistance(float distance) const
{
    if (m_points.empty())
        return {};

    const SSegment segment = SearchForwards(distance, 0);
    // The first node has no link, and neither has a place beyond the end.
    const int enteredNode = distance > GetLength() ? 0 : m_points[segment.to].place.node;
    SPathPosition result = Describe(distance, segment, enteredNode);
    // This happens at the very start or beyond the end, where a place is not reported as hidden.
    if (segment.from == segment.to)
        result.flags &= ~POSITION_HIDDEN;
    result.distance = TakeOffLaps(distance);
    return result;
}

// The search starts at the waypoints of the last record, so a small step looks at few of them. A
// new record has none and is searched from the start of the path.
SPathPosition CPath::UpdatePosition(float distance, const SPathPosition& previous) const
{
    if (m_points.empty())
        return previous;

    // Starting a new lap makes the distance smaller: with a length of 100 and a loop of 30, a step
    // from 98 to 103 arrives at 73, which the search below treats as a move backwards.
    distance = TakeOffLaps(distance);
    const int before = IndexOf(previous.previousPoint);
    const int after = IndexOf(previous.nextPoint);
    const bool known = before >= 0 && after >= 0;
    const SSegment segment = known && previous.distance > distance ? SearchBackwards(distance, after)
                                                                   : SearchForwards(distance, known ? before : 0);

    // Beyond the end a mover keeps the layer it came in.
    int enteredNode = m_points[segment.to].place.node;
    if (distance > GetLength())
        enteredNode = known && previous.enteringLink.to >= 0 ? previous.nextPoint.node : 0;

    SPathPosition result = Describe(distance, segment, enteredNode);
    // There is no segment to take a direction from here, so the mover keeps the one it had.
    if (segment.from == segment.to)
        result.direction = previous.direction;
    else
        result.nextPointDistance = m_points[segment.to].distance;
    result.waypoint = segment.from;
    result.previousPoint = m_points[segment.from].place;
    result.nextPoint = m_points[segment.to].place;
    result.enteringLink = m_stretches[enteredNode].link;
    return result;
}

// The link flags of a stretch describe the way into its node, so they count only when the two
// waypoints lie in different nodes.
bool CPath::IsInTheOpen(const SWaypoint& from, const SWaypoint& to) const
{
    const SStretch& left = m_stretches[from.place.node];
    const SStretch& entered = m_stretches[to.place.node];
    const bool jumps = &left != &entered && (entered.linkFlags & LINK_JUMP);
    return !jumps && !((left.nodeFlags | entered.nodeFlags) & NODE_HIDDEN);
}

// The results are written only when a segment qualifies, so with fewer than two waypoints, or with
// all segments skipped, the caller's values stay as they were. Between equally near segments the
// later one wins.
void CPath::GetClosestPoint(const CVec2& point, float& distanceToPath, float& pathDistance, CVec2& segment,
                            bool skipHidden) const
{
    float best = std::numeric_limits<float>::max();
    for (size_t i = 1; i < m_points.size(); ++i)
    {
        const SWaypoint& from = m_points[i - 1];
        const SWaypoint& to = m_points[i];
        if (skipHidden && !IsInTheOpen(from, to))
            continue;

        const CVec2 closest = ClosestPointOnSegment(point, from.position, to.position);
        const float gapSquared = (closest - point).LengthSquared();
        if (!(gapSquared <= best))
            continue;

        best = gapSquared;
        distanceToPath = std::sqrt(gapSquared);
        segment = to.position - from.position;
        const float length = segment.Length();
        // The share of the segment's length is carried over to path distance: a quarter of the way
        // between waypoints at 50 and 70 gives 55. A segment without length counts from its
        // beginning.
        const float fraction = length > 0.0f ? (closest - from.position).Length() / length : 0.0f;
        pathDistance = from.distance + fraction * (to.distance - from.distance);
    }
}

// Along its own node: towards the next point, or away from the one before at the node's end.
CVec2 CPath::GetDirectionAt(size_t waypoint) const
{
    const SWaypoint& here = m_points[waypoint];
    // The node is compared so that a direction never runs along a link or a jump. A node with a
    // single point has none and gives a zero vector.
    if (waypoint + 1 < m_points.size() && m_points[waypoint + 1].place.node == here.place.node)
        return m_points[waypoint + 1].position - here.position;
    return here.place.point > 0 ? here.position - m_points[waypoint - 1].position : CVec2();
}

void CPath::GetClosestPointInDirection(const CVec2& point, CVec2& closest, CVec2& direction, float headingDegrees,
                                       float toleranceDegrees) const
{
    if (m_points.empty())
        return;

    // The first waypoint is the answer until another is at least as near and heads the right way,
    // so a waypoint further off than the first is never chosen, whatever its heading.
    closest = m_points.front().position;
    direction = GetDirectionAt(0);
    float best = (closest - point).LengthSquared();
    for (size_t i = 0; i < m_points.size(); ++i)
    {
        const float gapSquared = (m_points[i].position - point).LengthSquared();
        if (gapSquared > best)
            continue;

        const CVec2 along = GetDirectionAt(i).Normalise();
        // The difference is wrapped so that headings on either side of a full turn compare as
        // close. It must be smaller than the tolerance, so a tolerance of 0 matches nothing.
        if (std::abs(WrapAngle(AngleOf(along) - ToRadians(headingDegrees))) < ToRadians(toleranceDegrees))
        {
            closest = m_points[i].position;
            direction = along;
            best = gapSquared;
        }
    }
}
