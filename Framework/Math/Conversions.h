#pragma once

#include <cstdint>
#include <limits>

// Drops the fraction. What a cast leaves undefined is cut off: below 0 and NaN give 0, too much gives the largest.
constexpr uint32_t ClampToUnsigned(float value)
{
    if (!(value > 0.0f))
        return 0;
    return value < 4294967296.0f ? uint32_t(value) : std::numeric_limits<uint32_t>::max();
}
