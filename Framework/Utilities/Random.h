#pragma once

#include <cstdint>

// Two streams of random numbers from 0 to 32767. The rules of a game draw from the first, seeded with each game, so
// that the same start and the same actions give the same end. Particles, letters and menus draw from the second, which
// may then differ from run to run without touching a game.
constexpr int c_RandMax = 32767;

int EngineRand();
void EngineSeed(uint32_t seed);

int SceneRand();
void SceneSeed(uint32_t seed);

// The minimal standard generator, for streams whose state belongs to one object (a tower, the generated rounds) and is
// seeded alike on both sides of a co-op game. The state runs from 1 to the modulus less 1.
constexpr uint32_t c_MinStdMultiplier = 48271;
constexpr uint32_t c_MinStdModulus = 2147483647;

constexpr uint32_t MinStdRandNext(uint32_t multiplier, uint32_t state)
{
    return static_cast<uint32_t>(uint64_t(multiplier) * state % c_MinStdModulus);
}

// The first state of a seed; never 0, where the stream would stay.
constexpr uint32_t MinStdSeed(uint32_t seed)
{
    return seed % c_MinStdModulus ? seed % c_MinStdModulus : 1;
}

// Advances the state and gives it as a fraction. Rounded to a float, the highest states give exactly 1.
constexpr float MinStdFraction(uint32_t& state)
{
    state = MinStdRandNext(c_MinStdMultiplier, state);
    return static_cast<float>(state) * 0x1p-31f;
}
