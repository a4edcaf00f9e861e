/*
 * Both streams share one step but keep separate states, so drawing from one does not move the
 * other.
 */
#include "Framework/Utilities/Random.h"

namespace
{

constinit uint32_t s_engineState = 1;
constinit uint32_t s_sceneState = 1;

int NextRand(uint32_t& state)
{
    // State 1 becomes 2745024, whose bits 16 to 30 give 41.
    state = state * 214013u + 2531011u;
    return static_cast<int>(state >> 16) & c_RandMax;
}

} // namespace

int EngineRand()
{
    return NextRand(s_engineState);
}

void EngineSeed(uint32_t seed)
{
    s_engineState = seed;
}

int SceneRand()
{
    return NextRand(s_sceneState);
}

void SceneSeed(uint32_t seed)
{
    s_sceneState = seed;
}
