/*
 * Checks the easing curves at both ends and at three points between. A curve takes the time
 * passed, the start, the change and the duration, in that order, so the value at the end is start
 * plus change.
 */
#include "Framework/Math/Transitions/Easing.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

float Ease(TRANSITION_TYPE type, float x)
{
    // A duration of 4 rather than 1 shows whether a curve divides the time by it.
    return GetTransitionFunctionFromType(type)(x * 4.0f, 0.0f, 1.0f, 4.0f);
}

} // namespace

TEST(Easing, EveryCurveLeadsFromItsStartToItsEnd)
{
    for (int i = 0; i < TRANSITION_COUNT; ++i)
    {
        SCOPED_TRACE(c_TransitionNames[i]);
        const TransitionFunction curve = GetTransitionFunctionFromType(TRANSITION_TYPE(i));
        EXPECT_NEAR(curve(0, 10, -4, 2), 10, 0.0001);
        // 10 with a change of -4 ends at 6; the curve that goes back and forth ends where it
        // began.
        EXPECT_NEAR(curve(2, 10, -4, 2), i == TRANSITION_BACK_AND_FORTH ? 10 : 6, 0.0001);
    }
}

TEST(Easing, Shapes)
{
    struct SCase
    {
        TRANSITION_TYPE type;
        float quarter, half, threeQuarters;
    };
    // In and out mirror each other: QUAD_IN gives 0.5625 at three quarters, so QUAD_OUT gives 1 -
    // 0.5625 = 0.4375 at one quarter. Joined curves run each half at double pace and half height,
    // so QUAD_IN_OUT at a quarter is 0.25 / 2 = 0.125. BACK_IN_OUT departs from this: it dips to
    // -0.099682, not to -0.087698 / 2.
    const SCase cases[] = {{TRANSITION_LINEAR, 0.25f, 0.5f, 0.75f},
                           {TRANSITION_QUAD_OUT, 0.4375f, 0.75f, 0.9375f},
                           {TRANSITION_QUAD_IN, 0.0625f, 0.25f, 0.5625f},
                           {TRANSITION_QUAD_IN_OUT, 0.125f, 0.5f, 0.875f},
                           {TRANSITION_QUAD_OUT_IN, 0.375f, 0.5f, 0.625f},
                           {TRANSITION_BACK_IN, -0.064137f, -0.087698f, 0.182590f},
                           {TRANSITION_BACK_OUT, 0.817410f, 1.087698f, 1.064137f},
                           {TRANSITION_BACK_IN_OUT, -0.099682f, 0.5f, 1.099682f},
                           {TRANSITION_BACK_OUT_IN, 0.543849f, 0.5f, 0.456151f},
                           {TRANSITION_BOUNCE_IN, 0.027344f, 0.234375f, 0.527344f},
                           {TRANSITION_BOUNCE_OUT, 0.472656f, 0.765625f, 0.972656f},
                           {TRANSITION_BOUNCE_IN_OUT, 0.117188f, 0.5f, 0.882812f},
                           {TRANSITION_BOUNCE_OUT_IN, 0.382812f, 0.5f, 0.617188f},
                           {TRANSITION_ELASTIC_IN, -0.018066f, -0.046875f, 0.145020f},
                           {TRANSITION_ELASTIC_OUT, 0.854980f, 1.046875f, 1.018066f},
                           {TRANSITION_ELASTIC_IN_OUT, -0.023438f, 0.5f, 1.023438f},
                           {TRANSITION_ELASTIC_OUT_IN, 0.523438f, 0.5f, 0.476562f},
                           {TRANSITION_BACK_AND_FORTH, 0.75f, 1.0f, 0.75f}};
    for (const SCase& c : cases)
    {
        SCOPED_TRACE(c_TransitionNames[c.type]);
        EXPECT_NEAR(Ease(c.type, 0.25f), c.quarter, 0.00001);
        EXPECT_NEAR(Ease(c.type, 0.5f), c.half, 0.00001);
        EXPECT_NEAR(Ease(c.type, 0.75f), c.threeQuarters, 0.00001);
    }
}

TEST(Easing, AnUnknownTypeIsReportedAndLinear)
{
    CLogCapture log;
    EXPECT_EQ(Ease(TRANSITION_TYPE(18), 0.3f), Ease(TRANSITION_LINEAR, 0.3f));
    EXPECT_TRUE(log.Has("ERROR: Unhandled case in GetTransitionFunctionFromType()."));
}
