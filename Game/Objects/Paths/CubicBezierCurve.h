#pragma once

#include "Framework/Math/Vec2.h"

#include <vector>

// A curve to fly along. Its owner sets the four points, usually relative to where the flight begins, and may turn them;
// the first query samples the curve into a table, and later changes of the points go unnoticed until BuildSamples.
class CCubicBezierCurve
{
public:
    struct SSample
    {
        CVec2 point;
        // Not the arc length: how much the distance from the origin has changed up to here, back and forth alike.
        float measure = 0.0f;
    };

    // By the curve's own parameter, 0 to 1, and without the table.
    CVec2 Evaluate(float t) const;
    // The end itself is not among the samples: the last one lies at 299 / 300.
    void BuildSamples();
    // The table must have been built. Fractions outside 0 to 1 are clamped.
    const SSample& SampleAtFraction(float fraction) const;
    CVec2 PointAtFraction(float fraction);
    float Length();
    // About the origin, before the table is built.
    void Rotate(float radians);

    CVec2 start;
    CVec2 end;
    CVec2 firstControl;
    CVec2 secondControl;

private:
    std::vector<SSample> m_samples;
    bool m_dirty = true;
};
