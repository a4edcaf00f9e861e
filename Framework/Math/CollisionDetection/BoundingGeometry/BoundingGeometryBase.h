#pragma once

#include "Framework/Math/Vec2.h"

#include <vector>

struct SRay
{
    CVec2 origin;
    CVec2 direction; // of length 1
};

enum eBoundingGeometryType
{
    GEOMETRY_AXIS_ALIGNED_BOX = 0,
    GEOMETRY_ORIENTED_BOX = 1,
    GEOMETRY_CIRCLE = 2
};

// A shape that pointers and rays are tested against. What lies on the border is outside.
class CBoundingGeometryBase
{
public:
    virtual ~CBoundingGeometryBase() = default;

    // The nearest hit; from inside, the exit. The normal points away from the shape.
    virtual bool RayIntersect(const SRay& ray, float* distance, CVec2* normal) const = 0;
    virtual bool Contains(const CVec2& point) const = 0;
    virtual eBoundingGeometryType GetType() const = 0;
    // Writes the scaled shape into `out`, which may be the shape itself, and returns it. A null `out` gives a new shape
    // that the caller owns; one of another kind is reported and gives null.
    virtual CBoundingGeometryBase* GetScaled(CVec2 scale, CBoundingGeometryBase* out) const = 0;
    // Appends the points of the closed border and returns how many the list then holds.
    virtual int GetOutline(std::vector<CVec2>& points) const = 0;
};
