// Flying a shape around an anchor, finding the way back onto it, and strafing.

#include "Framework/Math/Angles.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Paths/CubicBezierCurve.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Paths/SparseGraph.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/AircraftManager.h"

#include <algorithm>

namespace
{

// Steering onto the route: the plane heads for a point where the route runs about its way, and the nearer it comes the
// more it takes the route's own direction.
constexpr float c_joinTolerance = 45.0f; // degrees
constexpr float c_blendDistance = 75.0f;
constexpr float c_leastBlend = 0.6f;
constexpr float c_steeringPerStep = 0.053333335f; // radians
constexpr float c_joinDistanceSquared = 1.5f;
constexpr float c_joinAngle = 0.05f;

constexpr float c_wholeTrack = 1000.0f; // as a radius
constexpr CVec2 c_strafeSwing = {200.0f, 0.0f};
constexpr CVec2 c_strafeClimb = {0.0f, -50.0f};

// The same direction, at most half a turn from the reference.
float AngleNear(float angle, float reference)
{
    return reference + WrapAngle(angle - reference);
}

CCubicBezierCurve MakeStrafeSegment(CVec2 start, CVec2 firstControl, CVec2 secondControl, CVec2 end)
{
    CCubicBezierCurve curve;
    curve.start = start;
    curve.firstControl = firstControl;
    curve.secondControl = secondControl;
    curve.end = end;
    return curve;
}

} // namespace

void CAircraft::SetFlightPath(int32_t index, bool onPath)
{
    FlightPathIndex = index;
    IsOnPath = onPath;
    SetAnchor(Anchor);
}

void CAircraft::SetAnchor(CVec2 anchor)
{
    Anchor = anchor;
    FlightPath.reset();
    CustomFlightGraph.reset();
    if (GameSystems)
        BuildRoute(*GameSystems->aircraftManager->FlightShapes, FlightPathIndex);
}

void CAircraft::SetCustomFlightGraph(const std::vector<CVec2>& points)
{
    FlightPath.reset();
    CustomFlightGraph = std::make_unique<CSparseGraph>();
    if (points.empty())
        return;
    SGraphNode node;
    node.points = points;
    CustomFlightGraph->AddNode(node);
    BuildRoute(*CustomFlightGraph, 0);
}

void CAircraft::BuildRoute(CSparseGraph& graph, int32_t node)
{
    if (!graph.HasNode(node))
        return;
    FlightPath = std::make_unique<CPath>(&graph);
    FlightPath->SetNodes({node});
}

float CAircraft::GetRouteLength() const
{
    return FlightPath ? FlightPath->GetLength() : 0.0f;
}

void CAircraft::FollowPath(float frameTime)
{
    if (HasStrafingRun)
        FlyStrafingRun(frameTime);
    else if (FlightPath && AircraftRadius == 0.0f)
        SetXY(Anchor);
    else if (FlightPath)
        IsOnPath ? FlyOnRoute(frameTime) : SteerTowardsRoute(frameTime);
    else if (OwnerTower)
    {
        SetXY(OwnerTower->GetXY());
        SetAngle(90.0f);
    }
}

void CAircraft::FlyOnRoute(float frameTime)
{
    PathDistance += AircraftSpeed / AircraftRadius * frameTime;
    if (PathDistance > GetRouteLength())
    {
        if (TerminateAtEndOfPath)
            IsExpired = true;
        else
            PathDistance -= GetRouteLength();
    }

    SPathPosition place = FlightPath->GetPositionAtDistance(PathDistance);
    SetXY(Anchor + AircraftRadius * place.position);
    // Where the two loops of an eight meet, and at the very end, the route has no direction.
    if (place.direction == CVec2())
        return;
    Velocity = place.direction.Normalise();
    SetAngle(FacingAngle(Velocity));
}

void CAircraft::SteerTowardsRoute(float frameTime)
{
    float heading = AngleOf(Velocity);
    CVec2 joinPoint;
    CVec2 routeDirection;
    FlightPath->GetClosestPointInDirection((GetXY() - Anchor) / AircraftRadius, joinPoint, routeDirection,
                                           ToDegrees(heading), c_joinTolerance);
    const CVec2 way = Anchor + AircraftRadius * joinPoint - GetXY();

    const float wayAngle = AngleNear(AngleOf(way), heading);
    const float routeAngle = AngleNear(AngleOf(routeDirection), wayAngle);
    const float blend = std::max(1.0f - way.Length() / c_blendDistance, c_leastBlend);
    const float desired = wayAngle + (routeAngle - wayAngle) * blend;
    heading += std::clamp(desired - heading, -c_steeringPerStep, c_steeringPerStep);

    Velocity = UnitVector(heading);
    SetXY(GetXY() + Velocity * AircraftSpeed * frameTime);
    SetAngle(ToDegrees(heading) + 90.0f);

    if (way.LengthSquared() >= c_joinDistanceSquared || std::abs(heading - desired) >= c_joinAngle)
        return;
    IsOnPath = true;
    float distanceToRoute = 0.0f;
    CVec2 segment;
    FlightPath->GetClosestPoint(joinPoint, distanceToRoute, PathDistance, segment, false);
}

CPlimb* CAircraft::ChooseStrafeTarget() const
{
    if (!OwnerTower || !GameSystems)
        return nullptr;
    const CPlimbManager& plimbs = *GameSystems->plimbManager;
    switch (OwnerTower->TargetMode)
    {
    case TARGET_FIRST:
        return plimbs.GetFirstPlimb();
    case TARGET_LAST:
        return plimbs.GetLastPlimbInRadius(OwnerTower->GetXY(), c_wholeTrack);
    case TARGET_CLOSE:
        return plimbs.GetClosestPlimbInRadius(OwnerTower->GetXY(), c_wholeTrack);
    case TARGET_STRONG:
        return plimbs.GetStrongestPlimb();
    default:
        return nullptr;
    }
}

// A loop from the owner's deck through the place where the Plimb is now, and back.
bool CAircraft::StartStrafingRun()
{
    const CPlimb* plimb = ChooseStrafeTarget();
    if (!plimb)
        return false;
    const CVec2 deck = OwnerTower->GetMuzzlePosition();
    const CVec2 target = plimb->GetXY();
    StrafeSegments = {MakeStrafeSegment(deck, deck + c_strafeSwing + c_strafeClimb, target + c_strafeSwing, target),
                      MakeStrafeSegment(target, target - c_strafeSwing, deck - c_strafeSwing, deck)};
    StrafeSegment = 0;
    PathDistance = 0.0f;
    return true;
}

void CAircraft::FlyStrafingRun(float frameTime)
{
    PathDistance += AircraftSpeed * frameTime;
    for (; StrafeSegment < StrafeSegments.size(); ++StrafeSegment)
    {
        CCubicBezierCurve& segment = StrafeSegments[StrafeSegment];
        const float length = segment.Length();
        if (PathDistance < length)
        {
            const CVec2 position = segment.PointAtFraction(PathDistance / length);
            if (position != GetXY())
                TurnTo(position);
            SetXY(position);
            return;
        }
        PathDistance -= length;
    }
    if (!StartStrafingRun())
        IsExpired = true;
}
