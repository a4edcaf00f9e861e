/*
 * Evaluates a cubic curve from its four points and keeps a table of 300 samples for queries by
 * fraction. PointAtFraction and Length build the table when it has not been built yet, while
 * SampleAtFraction expects to find it there.
 */
#include "Game/Objects/Paths/CubicBezierCurve.h"

#include "Framework/Math/CollisionDetection/Collision.h"

#include <algorithm>

namespace
{
constexpr int c_curveSamples = 300;
}

CVec2 CCubicBezierCurve::Evaluate(float t) const
{
    const float rest = 1.0f - t;
    return start * (rest * rest * rest) + firstControl * (3.0f * t * rest * rest) +
           secondControl * (3.0f * t * t * rest) + end * (t * t * t);
}

void CCubicBezierCurve::BuildSamples()
{
    m_samples.clear();
    m_samples.reserve(c_curveSamples);
    float measure = 0.0f;
    float distanceBefore = 0.0f;
    for (int i = 0; i < c_curveSamples; ++i)
    {
        const CVec2 point = Evaluate(float(i) / c_curveSamples);
        const float distance = point.Length();
        // A stretch that circles the origin adds nothing here. The first sample already holds the
        // start's own distance from the origin, which is why Length subtracts it.
        measure += std::abs(distance - distanceBefore);
        distanceBefore = distance;
        m_samples.push_back({point, measure});
    }
    m_dirty = false;
}

const CCubicBezierCurve::SSample& CCubicBezierCurve::SampleAtFraction(float fraction) const
{
    // Written so that a flight of no duration, whose fraction is not a number, stays at the start.
    const float clamped = fraction > 0.0f ? std::min(fraction, 1.0f) : 0.0f;
    // Rounds down to a sample without blending: 0.5 gives 149.5 and so index 149, and 1 gives the
    // last index, 299.
    return m_samples[size_t(float(m_samples.size() - 1) * clamped)];
}

CVec2 CCubicBezierCurve::PointAtFraction(float fraction)
{
    if (m_dirty)
        BuildSamples();
    return SampleAtFraction(fraction).point;
}

float CCubicBezierCurve::Length()
{
    if (m_dirty)
        BuildSamples();
    return m_samples.back().measure - m_samples.front().measure;
}

void CCubicBezierCurve::Rotate(float radians)
{
    for (CVec2* point : {&start, &firstControl, &secondControl, &end})
        *point = RotatePoint(*point, radians, {});
}
