#pragma once

#include "Framework/Math/Vec2.h"

#include <vector>

class AABoundingBox2D;
class BoundingCircle2D;

// Tests between simple shapes. Shapes that only touch don't overlap, except in BoxCircleOverlap.

bool BoxesOverlap(const AABoundingBox2D& a, const AABoundingBox2D& b);
bool PointInBox(const CVec2& point, const AABoundingBox2D& box);
bool PointInBox(const CVec2& point, const CVec2& minimum, const CVec2& maximum);
bool PointInScaledRect(const CVec2& point, const CVec2& centre, const CVec2& halfExtents, float factor);
bool PointInCircle(const CVec2& point, const CVec2& centre, float radius);
bool CirclesOverlap(const CVec2& centreA, const CVec2& centreB, float radiusA, float radiusB);

// Whether a ray to the right from the point meets a vertical edge from y1 to y2.
bool PointLeftOfEdge(const CVec2& point, const CVec2& edgePoint, float y1, float y2);

CVec2 RotatePoint(const CVec2& point, float radians, const CVec2& centre);
CVec2 ClosestPointOnSegment(const CVec2& point, const CVec2& a, const CVec2& b);

// Appends the points where the segment crosses the circle's border. None for a segment that lies inside.
bool SegmentCircleIntersections(const CVec2& a, const CVec2& b, const CVec2& centre, float radius,
                                std::vector<CVec2>& out);

bool BoxCircleOverlap(const AABoundingBox2D& box, const BoundingCircle2D& circle);
