#pragma once

#include <array>
#include <cstdint>

// The shapes that a value can take on its way from one number to another.
enum TRANSITION_TYPE : int32_t
{
    TRANSITION_LINEAR = 0,
    TRANSITION_QUAD_OUT = 1,
    TRANSITION_QUAD_IN = 2,
    TRANSITION_QUAD_IN_OUT = 3,
    TRANSITION_QUAD_OUT_IN = 4,
    TRANSITION_BACK_IN = 5,
    TRANSITION_BACK_OUT = 6,
    TRANSITION_BACK_IN_OUT = 7,
    TRANSITION_BACK_OUT_IN = 8,
    TRANSITION_BOUNCE_IN = 9,
    TRANSITION_BOUNCE_OUT = 10,
    TRANSITION_BOUNCE_IN_OUT = 11,
    TRANSITION_BOUNCE_OUT_IN = 12,
    TRANSITION_ELASTIC_IN = 13,
    TRANSITION_ELASTIC_OUT = 14,
    TRANSITION_ELASTIC_IN_OUT = 15,
    TRANSITION_ELASTIC_OUT_IN = 16,
    TRANSITION_BACK_AND_FORTH = 17, // ends where it began
    TRANSITION_COUNT = 18
};

inline constexpr std::array<const char*, TRANSITION_COUNT> c_TransitionNames = {
    "linear",        "quad_out",    "quad_in",     "quad_in_out",    "quad_out_in",    "back_in",
    "back_out",      "back_in_out", "back_out_in", "bounce_in",      "bounce_out",     "bounce_in_out",
    "bounce_out_in", "elastic_in",  "elastic_out", "elastic_in_out", "elastic_out_in", "back_and_forth"};

// The value after t of d seconds on the way from b to b + c. Nothing is clamped: callers keep t from 0 to d, and some
// curves leave the range between the two values on their way.
using TransitionFunction = float (*)(float t, float b, float c, float d);

// An unknown type is reported and eases linearly.
TransitionFunction GetTransitionFunctionFromType(const TRANSITION_TYPE& type);
