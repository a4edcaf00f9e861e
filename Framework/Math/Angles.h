#pragma once

#include "Framework/Math/Vec2.h"

#include <cmath>

// Angles run clockwise from the x axis, as y points down. Nodes take degrees; the rest is in radians.

constexpr float c_Pi = 3.1415927f;
constexpr float c_TwoPi = 6.2831855f;

constexpr float ToRadians(float degrees)
{
    return degrees * c_Pi / 180.0f;
}

constexpr float ToDegrees(float radians)
{
    return radians * 180.0f / c_Pi;
}

// From 0 to 2 pi.
inline float AngleOf(CVec2 direction)
{
    const float angle = std::atan2(direction.y, direction.x);
    return angle < 0.0f ? angle + c_TwoPi : angle;
}

inline CVec2 UnitVector(float radians)
{
    return {std::cos(radians), std::sin(radians)};
}

// The same direction, between -pi and pi.
inline float WrapAngle(float radians)
{
    return std::remainder(radians, c_TwoPi);
}

// The angle, in degrees, at which a picture that was drawn pointing up points along the direction.
inline float FacingAngle(CVec2 direction)
{
    return ToDegrees(AngleOf(direction)) + 90.0f;
}

// Where a picture that was drawn pointing up points at this angle.
inline CVec2 FacingDirection(float degrees)
{
    return UnitVector(ToRadians(degrees - 90.0f));
}
