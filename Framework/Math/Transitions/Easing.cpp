/*
 * Computes the curves an animated value can follow, each as a plain function of elapsed time t,
 * start b, change c and duration d. GetTransitionFunctionFromType picks one by using the type as
 * an index into a table, so the table has to keep the order of the TRANSITION_TYPE numbers. The
 * functions hold no state and divide by d, so d must not be zero. Several curves are built from
 * others, by mirroring or by joining two halves.
 */
#include "Framework/Math/Transitions/Easing.h"

#include "Framework/Utilities/Logger.h"

namespace
{

// How far the back curves shoot over, and the same for each half of a curve made of two.
constexpr float c_backOvershoot = 1.70158f;
constexpr float c_backHalfOvershoot = 2.5949094f;

float EaseLinear(float t, float b, float c, float d)
{
    return (c / d) * t + b;
}

float EaseQuadOut(float t, float b, float c, float d)
{
    const float x = t / d;
    return b - c * x * (x - 2.0f);
}

float EaseQuadIn(float t, float b, float c, float d)
{
    const float x = t / d;
    return c * x * x + b;
}

float EaseQuadInOut(float t, float b, float c, float d)
{
    const float y = t / (d * 0.5f);
    if (y < 1.0f)
        return (c * 0.5f) * y * y + b;
    const float u = y - 1.0f;
    return b - (c * 0.5f) * ((u - 2.0f) * u - 1.0f);
}

float EaseBackIn(float t, float b, float c, float d)
{
    const float x = t / d;
    // Negative while x is below 1.70158 / 2.70158, about 0.63, so the value first moves away from
    // its target: at x = 0.5 the factor is about -0.088.
    return c * x * x * ((c_backOvershoot + 1.0f) * x - c_backOvershoot) + b;
}

float EaseBackOut(float t, float b, float c, float d)
{
    const float y = t / d - 1.0f;
    return (y * y * ((c_backOvershoot + 1.0f) * y + c_backOvershoot) + 1.0f) * c + b;
}

float EaseBackInOut(float t, float b, float c, float d)
{
    const float y = t / (d * 0.5f);
    const float h = c * 0.5f;
    if (y < 1.0f)
        return y * y * ((c_backHalfOvershoot + 1.0f) * y - c_backHalfOvershoot) * h + b;
    const float u = y - 2.0f;
    return h * (u * u * ((c_backHalfOvershoot + 1.0f) * u + c_backHalfOvershoot) + 2.0f) + b;
}

float EaseBounceOut(float t, float b, float c, float d)
{
    const float x = t / d;
    // Each arc is the same parabola, moved to its own middle and height. 7.5625 is 2.75 squared,
    // so the first arc reaches 1 at x = 1 / 2.75, and the second starts there at 0.25 + 0.75, also
    // 1.
    const auto bounce = [x](float middle, float height)
    {
        const float y = x - middle;
        return 7.5625f * (y * y) + height;
    };
    float factor;
    if (x < 1.0f / 2.75f)
        factor = bounce(0.0f, 0.0f);
    else if (x < 2.0f / 2.75f)
        factor = bounce(1.5f / 2.75f, 0.75f);
    else if (x < 2.5f / 2.75f)
        factor = bounce(2.25f / 2.75f, 0.9375f);
    else
        factor = bounce(2.625f / 2.75f, 0.984375f);
    return factor * c + b;
}

float EaseBounceIn(float t, float b, float c, float d)
{
    // The Out curve run backwards and taken from the whole change. It gets 0 as its start so that
    // b is added once.
    return c - EaseBounceOut(d - t, 0.0f, c, d) + b;
}

// A polynomial that swings about 1 before it settles there, in place of a damped sine.
float EaseElasticOut(float t, float b, float c, float d)
{
    const float y = t / d;
    const float y2 = y * y;
    const float y3 = y2 * y;
    return c * (7.0f * y3 - (0.5f * y3 * y2 + y2 * y2) - 10.0f * y2 + 5.5f * y) + b;
}

float EaseElasticIn(float t, float b, float c, float d)
{
    return c - EaseElasticOut(d - t, 0.0f, c, d) + b;
}

// One curve for the first half of the time and of the way, another for the second.
template <TransitionFunction First, TransitionFunction Second> float EaseHalves(float t, float b, float c, float d)
{
    const float h = c * 0.5f;
    // Each half runs at double speed over half the change: with d = 2, t = 1.5 becomes Second at
    // 1.0, starting from b + h.
    return t < d * 0.5f ? First(2.0f * t, b, h, d) : Second(2.0f * t - d, b + h, h, d);
}

// Up to b + c at half time and back to b.
float EaseBackAndForth(float t, float b, float c, float d)
{
    const float x = t / d;
    const float rest = 1.0f - x;
    return (b + 2.0f * c) * 2.0f * x * rest + rest * rest * b + x * x * b;
}

constexpr std::array<TransitionFunction, TRANSITION_COUNT> c_transitionFunctions = {
    EaseLinear,
    EaseQuadOut,
    EaseQuadIn,
    EaseQuadInOut,
    EaseHalves<EaseQuadOut, EaseQuadIn>,
    EaseBackIn,
    EaseBackOut,
    EaseBackInOut,
    EaseHalves<EaseBackOut, EaseBackIn>,
    EaseBounceIn,
    EaseBounceOut,
    EaseHalves<EaseBounceIn, EaseBounceOut>,
    EaseHalves<EaseBounceOut, EaseBounceIn>,
    EaseElasticIn,
    EaseElasticOut,
    EaseHalves<EaseElasticIn, EaseElasticOut>,
    EaseHalves<EaseElasticOut, EaseElasticIn>,
    EaseBackAndForth};

} // namespace

TransitionFunction GetTransitionFunctionFromType(const TRANSITION_TYPE& type)
{
    // The enum has a signed base, so a negative number is possible and must not reach the index.
    if (type < 0 || type >= TRANSITION_COUNT)
    {
        QZLog("ERROR: Unhandled case in GetTransitionFunctionFromType().");
        return EaseLinear;
    }
    return c_transitionFunctions[type];
}
