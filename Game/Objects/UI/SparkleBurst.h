#pragma once

#include "Framework/Graphics/Particles/ParticleEmitter.h"
#include "Framework/Graphics/Particles/ParticleModifiers.h"

// Sparkles that fly out in all directions and fade, when asked to. Without a cell there are none.
//
//     m_sparkles.BurstAt(GetAbsolutePosition()); // and Process and Draw in every frame
class CSparkleBurst : public CParticleEmitter
{
public:
    CSparkleBurst(SSpriteInfo* cell, int32_t particles, SSpread seconds, SSpread unitsPerSecond);

    void Burst();
    void BurstAt(CVec2 point);
    // A burst with the sound of a win; without a cell it is silent too.
    void CelebrateAt(CVec2 point);

private:
    PARTICLES::CFadeWithGrav m_fade;
};
