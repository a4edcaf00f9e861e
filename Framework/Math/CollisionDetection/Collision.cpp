/*
 * Overlap, containment and nearest-point tests on plain coordinates, with no state between calls.
 * RotatePoint also carries the turned box's geometry: its corners, and the points, rays and
 * normals that pass through its frame.
 */
#include "Framework/Math/CollisionDetection/Collision.h"

#include "Framework/Math/CollisionDetection/BoundingGeometry/AABoundingBox2D.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/BoundingCircle2D.h"

#include <algorithm>
#include <cmath>

// The boxes must overlap on both axes. Ranges 0 to 10 and 10 to 20 only touch, and 10 > 10 fails.
bool BoxesOverlap(const AABoundingBox2D& a, const AABoundingBox2D& b)
{
    return a.maxX > b.minX && b.maxX > a.minX && a.maxY > b.minY && b.maxY > a.minY;
}

bool PointInBox(const CVec2& point, const AABoundingBox2D& box)
{
    return box.Contains(point);
}

bool PointInBox(const CVec2& point, const CVec2& minimum, const CVec2& maximum)
{
    return minimum.x < point.x && point.x < maximum.x && minimum.y < point.y && point.y < maximum.y;
}

// Half extents (10, 5) at factor 1.5 reach 15 and 7.5 from the centre.
bool PointInScaledRect(const CVec2& point, const CVec2& centre, const CVec2& halfExtents, float factor)
{
    return PointInBox(point, centre - halfExtents * factor, centre + halfExtents * factor);
}

bool PointInCircle(const CVec2& point, const CVec2& centre, float radius)
{
    return radius * radius > (point - centre).LengthSquared();
}

bool CirclesOverlap(const CVec2& centreA, const CVec2& centreB, float radiusA, float radiusB)
{
    return radiusA + radiusB > (centreA - centreB).Length();
}

// y1 must be the smaller one, or nothing passes. A point level with either end doesn't count.
bool PointLeftOfEdge(const CVec2& point, const CVec2& edgePoint, float y1, float y2)
{
    return edgePoint.x > point.x && point.y > y1 && y2 > point.y;
}

// With y pointing down, a positive angle turns clockwise on the screen: (1, 0) by 90 degrees about
// zero gives (0, 1).
CVec2 RotatePoint(const CVec2& point, float radians, const CVec2& centre)
{
    const float cosine = std::cos(radians);
    const float sine = std::sin(radians);
    const CVec2 arm = point - centre;
    return centre + CVec2(cosine * arm.x - sine * arm.y, sine * arm.x + cosine * arm.y);
}

CVec2 ClosestPointOnSegment(const CVec2& point, const CVec2& a, const CVec2& b)
{
    const CVec2 way = b - a;
    const float lengthSquared = way.LengthSquared();
    // A segment without length would divide 0 by 0 below.
    if (lengthSquared == 0.0f)
        return a;
    // The clamp keeps the result between the ends. From (0, 0) to (10, 0), point (3, 4) gives 0.3
    // and (3, 0); point (15, 2) gives 1.5, cut to 1, and (10, 0).
    return a + way * std::clamp((point - a).Dot(way) / lengthSquared, 0.0f, 1.0f);
}

// Puts the segment a + way * t into the circle's equation and solves the quadratic for t. From
// (-10, 0) to (10, 0) with radius 5 about zero, t is 0.75 and 0.25, so (5, 0) is appended before
// (-5, 0).
bool SegmentCircleIntersections(const CVec2& a, const CVec2& b, const CVec2& centre, float radius,
                                std::vector<CVec2>& out)
{
    const CVec2 way = b - a;
    const CVec2 start = a - centre;
    const float squared = way.LengthSquared();
    const float linear = 2.0f * start.Dot(way);
    const float discriminant = linear * linear - 4.0f * squared * (start.LengthSquared() - radius * radius);
    if (squared == 0.0f || discriminant < 0.0f)
        return false;

    const size_t before = out.size();
    const float root = std::sqrt(discriminant);
    const auto append = [&](float t)
    {
        if (t >= 0.0f && t <= 1.0f)
            out.push_back(a + way * t);
    };
    append((-linear + root) / (2.0f * squared));
    // At 0 both roots are the same point, which must be appended once.
    if (discriminant > 0.0f)
        append((-linear - root) / (2.0f * squared));
    // The list may hold earlier points, so only growth counts.
    return out.size() > before;
}

bool BoxCircleOverlap(const AABoundingBox2D& box, const BoundingCircle2D& circle)
{
    // Sorted because std::clamp needs its lower bound first; a box with swapped limits works too.
    const auto [left, right] = std::minmax({box.minX, box.maxX});
    const auto [top, bottom] = std::minmax({box.minY, box.maxY});
    const CVec2 nearest = {std::clamp(circle.centre.x, left, right), std::clamp(circle.centre.y, top, bottom)};
    // A centre inside the box is its own nearest point, at distance 0.
    return (circle.centre - nearest).LengthSquared() <= circle.radius * circle.radius;
}
