/*
 * A box with sides parallel to the axes, kept as its four limits; it is a shape in its own right
 * and also does the work for OBoundingBox2D, which turns its input back by its angle and tests it
 * here.
 */
#pragma once

#include "Framework/Math/CollisionDetection/BoundingGeometry/BoundingGeometryBase.h"

class OBoundingBox2D;

class AABoundingBox2D : public CBoundingGeometryBase
{
public:
    AABoundingBox2D() = default;
    AABoundingBox2D(float minX_, float maxX_, float minY_, float maxY_)
        : minX(minX_), maxX(maxX_), minY(minY_), maxY(maxY_)
    {
    }
    // The box turned back by its angle.
    explicit AABoundingBox2D(const OBoundingBox2D& box);
    // The constructor takes both x limits, then both y limits: (10, 20, 30, 40) becomes x from 10
    // to 40 and y from 20 to 60.
    static AABoundingBox2D FromRectangle(float x, float y, float width, float height)
    {
        return {x, x + width, y, y + height};
    }

    bool RayIntersect(const SRay& ray, float* distance, CVec2* normal) const override;
    bool Contains(const CVec2& point) const override
    {
        return minX < point.x && point.x < maxX && minY < point.y && point.y < maxY;
    }
    eBoundingGeometryType GetType() const override { return GEOMETRY_AXIS_ALIGNED_BOX; }
    CBoundingGeometryBase* GetScaled(CVec2 scale, CBoundingGeometryBase* out) const override;
    int GetOutline(std::vector<CVec2>& points) const override;

    CVec2 GetCentre() const { return {(minX + maxX) * 0.5f, (minY + maxY) * 0.5f}; }

    float minX = 0.0f;
    float maxX = 0.0f;
    float minY = 0.0f;
    float maxY = 0.0f;
};
