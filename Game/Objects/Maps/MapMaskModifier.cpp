/*
 * Tests the two modifier shapes, circle and rectangle, against the regions of a mask query. Where
 * a test comes down to the distance between centres, containing shrinks the modifier by the size
 * of the region and intersecting enlarges it. The other tests look at corners or use
 * BoxCircleOverlap.
 */
#include "Game/Objects/Maps/MapMaskModifier.h"

#include "Framework/Math/CollisionDetection/BoundingGeometry/BoundingCircle2D.h"
#include "Framework/Math/CollisionDetection/Collision.h"

#include <algorithm>

namespace
{
CVec2 HalfSizeOf(const AABoundingBox2D& rect)
{
    return CVec2(rect.maxX - rect.minX, rect.maxY - rect.minY) * 0.5f;
}
} // namespace

bool CCircleMapMaskModifier::ContainsCircle(const CVec2& centre, float circleRadius) const
{
    // A radius of 50 leaves a circle of 20 room for its centre up to 30 away. The sign is tested
    // because squaring would hide a negative room.
    const float room = radius - circleRadius;
    return room >= 0.0f && (centre - position).LengthSquared() <= room * room;
}

bool CCircleMapMaskModifier::ContainsRect(const AABoundingBox2D& rect) const
{
    // A circle is convex, so it holds the rectangle when it holds the four corners.
    const CVec2 corners[] = {
        {rect.minX, rect.minY}, {rect.minX, rect.maxY}, {rect.maxX, rect.minY}, {rect.maxX, rect.maxY}};
    return std::ranges::all_of(corners, [this](const CVec2& corner) { return ContainsCircle(corner, 0.0f); });
}

bool CCircleMapMaskModifier::IntersectsCircle(const CVec2& centre, float circleRadius) const
{
    const float reach = radius + circleRadius;
    return (centre - position).LengthSquared() <= reach * reach;
}

bool CCircleMapMaskModifier::IntersectsRect(const AABoundingBox2D& rect) const
{
    return BoxCircleOverlap(rect, BoundingCircle2D(position, radius));
}

// A negative reach is never met, so an area smaller than the region contains nothing.
bool CAreaMapMaskModifier::IsCentreWithin(const CVec2& point, const CVec2& reach) const
{
    return std::abs(point.x - position.x) <= reach.x && std::abs(point.y - position.y) <= reach.y;
}

bool CAreaMapMaskModifier::ContainsCircle(const CVec2& centre, float circleRadius) const
{
    return IsCentreWithin(centre, size * 0.5f - CVec2(circleRadius, circleRadius));
}

bool CAreaMapMaskModifier::ContainsRect(const AABoundingBox2D& rect) const
{
    // An area of 100 x 60 holds a rectangle of 40 x 20 while the centres are at most 30 and 20
    // apart; for IntersectsRect the limits are 70 and 40.
    return IsCentreWithin(rect.GetCentre(), size * 0.5f - HalfSizeOf(rect));
}

bool CAreaMapMaskModifier::IntersectsCircle(const CVec2& centre, float circleRadius) const
{
    // The position is the centre, while the box is built from its lowest corner.
    const CVec2 corner = position - size * 0.5f;
    return BoxCircleOverlap(AABoundingBox2D::FromRectangle(corner.x, corner.y, size.x, size.y),
                            BoundingCircle2D(centre, circleRadius));
}

bool CAreaMapMaskModifier::IntersectsRect(const AABoundingBox2D& rect) const
{
    return IsCentreWithin(rect.GetCentre(), size * 0.5f + HalfSizeOf(rect));
}
