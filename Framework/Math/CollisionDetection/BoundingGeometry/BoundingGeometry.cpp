/*
 * Ray tests, scaling and outlines for the three shapes. The turned box has no ray or point test of
 * its own: it turns the input into its unrotated frame, asks an AABoundingBox2D, and turns the
 * normal back. Each GetScaled gets its target from ScaledTarget and passes a null on. The ray
 * tests write distance and normal only on a hit.
 */
#include "Framework/Math/Angles.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/AABoundingBox2D.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/BoundingCircle2D.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/OBoundingBox2D.h"
#include "Framework/Math/CollisionDetection/Collision.h"
#include "Framework/Utilities/Logger.h"

#include <bit>
#include <cmath>
#include <cstdint>

namespace
{

// Where GetScaled writes: the given shape, or a new one that starts as a copy. Null for a shape of another kind.
template <class Shape>
Shape* ScaledTarget(const Shape& shape, CBoundingGeometryBase* out, const char* function, int line)
{
    // The copy also serves OBoundingBox2D, which has no default constructor.
    if (!out)
        return new Shape(shape);
    if (out->GetType() == shape.GetType())
        return static_cast<Shape*>(out);
    CLogger::GetInstance().Print(__FILE__, function, line, "You are passing the wrong geometry type.");
    return nullptr;
}

// One Newton step from a first guess made of the number's own bits.
float InverseSquareRoot(float value)
{
    // Shifting the bits halves the exponent and the subtraction negates it, which lands near the
    // power of -1/2.
    const float guess = std::bit_cast<float>(0x5F3759DF - (std::bit_cast<int32_t>(value) >> 1));
    return guess * (1.5f - 0.5f * value * guess * guess);
}

constexpr float c_ExitDistance = 0.001f; // a ray that begins nearer to its entry than this begins inside

} // namespace

// Corners 0 and 2 are top left and bottom right once the turn is undone. This isn't the box that
// encloses the turned one: centre (10, 10), size (4, 2) gives x 8 to 12 and y 9 to 11 at every
// angle, up to rounding.
AABoundingBox2D::AABoundingBox2D(const OBoundingBox2D& box)
{
    const CVec2 minimum = RotatePoint(box.GetCorners()[0], -box.GetAngle(), box.GetCentre());
    const CVec2 maximum = RotatePoint(box.GetCorners()[2], -box.GetAngle(), box.GetCentre());
    *this = {minimum.x, maximum.x, minimum.y, maximum.y};
}

// Cuts the ray with the x limits and the y limits. It is inside the box from the later of the two
// entries to the earlier of the two exits.
bool AABoundingBox2D::RayIntersect(const SRay& ray, float* distance, CVec2* normal) const
{
    // A component of 0 gives an infinity. If the origin lies strictly between that axis's limits,
    // they become minus and plus infinity and don't restrict the ray; if it lies beyond them, both
    // get the same sign and the test below fails.
    const CVec2 inverse = {1.0f / ray.direction.x, 1.0f / ray.direction.y};
    const bool right = inverse.x >= 0.0f;
    const bool down = inverse.y >= 0.0f;
    const float nearX = ((right ? minX : maxX) - ray.origin.x) * inverse.x;
    const float farX = ((right ? maxX : minX) - ray.origin.x) * inverse.x;
    const float nearY = ((down ? minY : maxY) - ray.origin.y) * inverse.y;
    const float farY = ((down ? maxY : minY) - ray.origin.y) * inverse.y;
    const bool entersByX = nearX > nearY;
    const bool leavesByX = farX < farY;
    const float enter = entersByX ? nearX : nearY;
    const float leave = leavesByX ? farX : farY;
    // An exit at or behind the origin means the box is behind the ray. Written as a negation so
    // that NaN in either value counts as a miss.
    if (!(enter < leave && leave > c_ExitDistance))
        return false;

    const bool outside = enter > c_ExitDistance;
    const bool byX = outside ? entersByX : leavesByX;
    // The entry side faces the ray and the exit side faces along it. For a box from 0 to 10 on
    // both axes and direction (1, 0), origin (-5, 5) gives distance 5 and normal (-1, 0); origin
    // (5, 5) gives 5 and (1, 0).
    const float towardsRay = outside ? -1.0f : 1.0f;
    *distance = outside ? enter : leave;
    *normal = byX ? CVec2(right ? towardsRay : -towardsRay, 0.0f) : CVec2(0.0f, down ? towardsRay : -towardsRay);
    return true;
}

CBoundingGeometryBase* AABoundingBox2D::GetScaled(CVec2 scale, CBoundingGeometryBase* out) const
{
    AABoundingBox2D* const target = ScaledTarget(*this, out,
                                                 "class CBoundingGeometryBase *__thiscall AABoundingBox2D::GetScaled("
                                                 "class CVec2,class CBoundingGeometryBase *)",
                                                 __LINE__);
    // Scales about the coordinate origin, so the position changes too: x from 10 to 40 at scale 2
    // becomes 20 to 80.
    if (target)
        *target = {minX * scale.x, maxX * scale.x, minY * scale.y, maxY * scale.y};
    return target;
}

int AABoundingBox2D::GetOutline(std::vector<CVec2>& points) const
{
    points.insert(points.end(), {{minX, minY}, {maxX, minY}, {maxX, maxY}, {minX, maxY}, {minX, minY}});
    return static_cast<int>(points.size());
}

// Solves for the distance t at which the ray is one radius from the centre. The direction must
// have length 1, as the roots aren't divided by its squared length.
bool BoundingCircle2D::RayIntersect(const SRay& ray, float* distance, CVec2* normal) const
{
    constexpr float nearest = 0.0001f;
    const CVec2 origin = ray.origin - centre;
    const float b = ray.direction.Dot(origin);
    const float discriminant = b * b - (origin.LengthSquared() - radius * radius) * ray.direction.LengthSquared();
    if (discriminant < 0.0f)
        return false;
    // The square root, slightly approximate. For a ray that just touches, the discriminant is 0
    // and so is the product, because the inverse root stays finite there.
    const float root = discriminant * InverseSquareRoot(discriminant);
    float t = -b - root;
    // The nearer root is behind the origin when the ray begins inside, so the farther one, the
    // exit, is tried. If that is behind as well, the circle is missed.
    if (t <= nearest)
        t = -b + root;
    if (t <= nearest)
        return false;
    *distance = t;
    *normal = (origin + ray.direction * t) / radius;
    return true;
}

CBoundingGeometryBase* BoundingCircle2D::GetScaled(CVec2 scale, CBoundingGeometryBase* out) const
{
    BoundingCircle2D* const target = ScaledTarget(*this, out,
                                                  "class CBoundingGeometryBase *__thiscall BoundingCircle2D::GetScaled("
                                                  "class CVec2,class CBoundingGeometryBase *)",
                                                  __LINE__);
    // A circle stays a circle, so the radius takes the mean of both factors: radius 5 at scale (2,
    // 4) becomes 15.
    if (target)
        *target = {centre * scale, radius * (scale.x + scale.y) * 0.5f};
    return target;
}

int BoundingCircle2D::GetOutline(std::vector<CVec2>& points) const
{
    // 49 chords of about 7.3 degrees each, and a 50th point to close the border.
    constexpr int count = 50;
    for (int i = 0; i < count; ++i)
    {
        // The last point is the first again, to the bit.
        const float angle = (i % (count - 1)) * c_TwoPi / (count - 1);
        points.push_back(centre + UnitVector(angle) * radius);
    }
    return static_cast<int>(points.size());
}

OBoundingBox2D::OBoundingBox2D(float degrees, CVec2 centre, CVec2 size)
    : m_centre(centre), m_size(size), m_angle(ToRadians(degrees))
{
    Build();
}

// Derives corners, axes and offsets from centre, size and angle, so it must run after any change
// to those three.
void OBoundingBox2D::Build()
{
    const CVec2 half = m_size * 0.5f;
    const CVec2 corners[] = {{-half.x, -half.y}, {half.x, -half.y}, {half.x, half.y}, {-half.x, half.y}};
    for (size_t i = 0; i < m_corners.size(); ++i)
        m_corners[i] = RotatePoint(m_centre + corners[i], m_angle, m_centre);
    m_axes = {m_corners[1] - m_corners[0], m_corners[3] - m_corners[0]};
    for (size_t i = 0; i < m_axes.size(); ++i)
    {
        // Divided by its squared length, an edge gives a dot product that grows by 1 from end to
        // end. An upper edge from x = 8 to 12 gives axis (0.25, 0) and offset 2, so x = 12
        // projects to 3 - 2 = 1.
        m_axes[i] /= m_axes[i].LengthSquared();
        m_offsets[i] = m_axes[i].Dot(m_corners[0]);
    }
}

bool OBoundingBox2D::Contains(const CVec2& point) const
{
    return AABoundingBox2D(*this).Contains(RotatePoint(point, -m_angle, m_centre));
}

bool OBoundingBox2D::RayIntersect(const SRay& ray, float* distance, CVec2* normal) const
{
    // The direction turns about the zero point, since it has no position. Turning keeps lengths,
    // so the distance found holds for the original ray.
    const SRay turned = {RotatePoint(ray.origin, -m_angle, m_centre), RotatePoint(ray.direction, -m_angle, {})};
    if (!AABoundingBox2D(*this).RayIntersect(turned, distance, normal))
        return false;
    *normal = RotatePoint(*normal, m_angle, {});
    return true;
}

CBoundingGeometryBase* OBoundingBox2D::GetScaled(CVec2 scale, CBoundingGeometryBase* out) const
{
    OBoundingBox2D* const target = ScaledTarget(*this, out,
                                                "class CBoundingGeometryBase *__thiscall OBoundingBox2D::GetScaled("
                                                "class CVec2,class CBoundingGeometryBase *)",
                                                __LINE__);
    if (!target)
        return nullptr;
    const CVec2 centre = m_centre * scale;
    // The factors apply along the box's own sides, not the screen axes: at 90 degrees, scale.x
    // stretches the side that stands upright.
    const CVec2 size = m_size * scale;
    target->m_centre = centre;
    target->m_size = size;
    target->m_angle = m_angle;
    // Without this the target would keep the corners and axes it had before.
    target->Build();
    return target;
}

int OBoundingBox2D::GetOutline(std::vector<CVec2>& points) const
{
    points.insert(points.end(), m_corners.begin(), m_corners.end());
    points.push_back(m_corners[0]);
    return static_cast<int>(points.size());
}
