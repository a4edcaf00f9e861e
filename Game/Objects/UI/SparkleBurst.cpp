/*
 * Keeps a particle emitter switched off and turns it on just for the length of one Process call,
 * so that a burst comes at once and nothing follows it.
 */
#include "Game/Objects/UI/SparkleBurst.h"

#include "Framework/Math/Angles.h"
#include "Game/Managers/GameSFXManager.h"

CSparkleBurst::CSparkleBurst(SSpriteInfo* cell, int32_t particles, SSpread seconds, SSpread unitsPerSecond)
    : CParticleEmitter({}, cell)
{
    emitting = false;
    particlesPerBurst = cell ? particles : 0;
    lifetime = seconds;
    speed = unitsPerSecond;
    // The range of two pi is a full circle.
    emissionAngle = {-0.5f * c_Pi, 2.0f * c_Pi};
    useEmissionAngle = true;
    modifiers.push_back(&m_fade);
}

void CSparkleBurst::Burst()
{
    constexpr double c_step = 0.4; // seconds
    emitting = true;
    // The whole step runs between switching on and off, so later frames only move what is already
    // there.
    Process(c_step);
    emitting = false;
}

void CSparkleBurst::BurstAt(CVec2 point)
{
    spawnOffset = point;
    Burst();
}

void CSparkleBurst::CelebrateAt(CVec2 point)
{
    if (!spriteInfo)
        return;
    BurstAt(point);
    C_GameSFXManager::GetInstance().Play(SOUND_GAME_WIN);
}
