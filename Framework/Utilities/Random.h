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
