#pragma once

#include "Framework/Math/CollisionDetection/BoundingGeometry/BoundingGeometryBase.h"

#include <array>

// A box turned about its centre. The corners run clockwise on the screen from the one that is top left at angle 0.
class OBoundingBox2D : public CBoundingGeometryBase
{
public:
    OBoundingBox2D(float degrees, CVec2 centre, CVec2 size);

    bool RayIntersect(const SRay& ray, float* distance, CVec2* normal) const override;
    bool Contains(const CVec2& point) const override;
    eBoundingGeometryType GetType() const override { return GEOMETRY_ORIENTED_BOX; }
    CBoundingGeometryBase* GetScaled(CVec2 scale, CBoundingGeometryBase* out) const override;
    int GetOutline(std::vector<CVec2>& points) const override;

    const std::array<CVec2, 4>& GetCorners() const { return m_corners; }
    CVec2 GetCentre() const { return m_centre; }
    CVec2 GetSize() const { return m_size; }
    float GetAngle() const { return m_angle; } // radians

    // How far a point lies along the upper edge (0) or the left one (1), from 0 to 1 within the box.
    float Project(const CVec2& point, int edge) const { return m_axes[edge].Dot(point) - m_offsets[edge]; }

private:
    void Build();

    std::array<CVec2, 4> m_corners;
    std::array<CVec2, 2> m_axes;
    std::array<float, 2> m_offsets;
    CVec2 m_centre;
    CVec2 m_size;
    float m_angle;
};
