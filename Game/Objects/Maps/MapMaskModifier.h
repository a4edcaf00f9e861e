#pragma once

#include "Framework/Math/CollisionDetection/BoundingGeometry/AABoundingBox2D.h"
#include "Framework/Math/Vec2.h"

#include <cstdint>
#include <vector>

class CBaseTower;

// What the ground is. Free land has no flag; the road is blocked and path.
enum eMaskFlag : uint32_t
{
    MASK_BLOCKED = 1,
    MASK_PATH = 2,
    MASK_WATER = 4
};

// A region laid over the track during play, such as a portable lake or the spot an aircraft has reserved. It answers in
// place of the cells below it. Whoever makes one adds it to the map, and takes it out before deleting it.
class CMapMaskModifier
{
public:
    virtual ~CMapMaskModifier() = default;

    virtual bool ContainsCircle(const CVec2& centre, float circleRadius) const = 0;
    virtual bool ContainsRect(const AABoundingBox2D& rect) const = 0;
    // Touching counts.
    virtual bool IntersectsCircle(const CVec2& centre, float circleRadius) const = 0;
    virtual bool IntersectsRect(const AABoundingBox2D& rect) const = 0;

    CVec2 position; // of the centre
    uint32_t flags; // eMaskFlag
    // Those that were placed on it. The modifier's owner takes out the ones that leave the game.
    std::vector<CBaseTower*> towers;

protected:
    CMapMaskModifier(const CVec2& centre, uint32_t maskFlags) : position(centre), flags(maskFlags) {}
};

class CCircleMapMaskModifier : public CMapMaskModifier
{
public:
    CCircleMapMaskModifier(const CVec2& centre, uint32_t maskFlags, float circleRadius)
        : CMapMaskModifier(centre, maskFlags), radius(circleRadius)
    {
    }

    bool ContainsCircle(const CVec2& centre, float circleRadius) const override;
    bool ContainsRect(const AABoundingBox2D& rect) const override;
    bool IntersectsCircle(const CVec2& centre, float circleRadius) const override;
    bool IntersectsRect(const AABoundingBox2D& rect) const override;

    float radius;
};

class CAreaMapMaskModifier : public CMapMaskModifier
{
public:
    CAreaMapMaskModifier(const CVec2& centre, const CVec2& areaSize, uint32_t maskFlags)
        : CMapMaskModifier(centre, maskFlags), size(areaSize)
    {
    }

    bool ContainsCircle(const CVec2& centre, float circleRadius) const override;
    bool ContainsRect(const AABoundingBox2D& rect) const override;
    bool IntersectsCircle(const CVec2& centre, float circleRadius) const override;
    bool IntersectsRect(const AABoundingBox2D& rect) const override;

    CVec2 size;

private:
    bool IsCentreWithin(const CVec2& point, const CVec2& reach) const;
};
