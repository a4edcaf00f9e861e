#pragma once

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
