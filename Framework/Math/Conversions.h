#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

// Drops the fraction of a number that may lie outside the integer's range, where a cast is undefined: it gives the
// nearer end then, and 0 for what is no number.
template <std::integral Integer> constexpr Integer Truncate(double number)
{
    using Limits = std::numeric_limits<Integer>;
    if (number >= static_cast<double>(Limits::max()))
        return Limits::max();
    if (number <= static_cast<double>(Limits::min()))
        return Limits::min();
    return number == number ? static_cast<Integer>(number) : 0;
}

constexpr uint32_t ClampToUnsigned(float value)
{
    return Truncate<uint32_t>(value);
}

// To the nearest whole number; a half goes up, also below 0.
inline float RoundHalfUp(float value)
{
    const float below = std::floor(value);
    return value - below < 0.5f ? below : below + 1.0f;
}
