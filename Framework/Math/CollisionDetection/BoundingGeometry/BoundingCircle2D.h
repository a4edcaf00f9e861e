/*
 * A circle as centre and radius, with the point test inline and the ray, scaling and outline code
 * in BoundingGeometry.cpp.
 */
#pragma once

#include "Framework/Math/CollisionDetection/BoundingGeometry/BoundingGeometryBase.h"

class BoundingCircle2D : public CBoundingGeometryBase
{
public:
    BoundingCircle2D() = default;
    BoundingCircle2D(CVec2 centre_, float radius_) : centre(centre_), radius(radius_) {}
    BoundingCircle2D(float x, float y, float radius_) : centre(x, y), radius(radius_) {}

    bool RayIntersect(const SRay& ray, float* distance, CVec2* normal) const override;
    /* Compares squares, which spares a square root. At radius 5 a point 5 away gives 25 > 25, so
       it is outside. */
    bool Contains(const CVec2& point) const override { return radius * radius > (centre - point).LengthSquared(); }
    eBoundingGeometryType GetType() const override { return GEOMETRY_CIRCLE; }
    CBoundingGeometryBase* GetScaled(CVec2 scale, CBoundingGeometryBase* out) const override;
    int GetOutline(std::vector<CVec2>& points) const override;

    CVec2 centre;
    float radius = 0.0f;
};
