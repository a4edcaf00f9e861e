#pragma once

#include "Framework/Math/Vec2.h"

#include <memory>
#include <vector>

class CCompoundSprite;
struct SCompoundSprite;
struct SGameTime;

// Little animations that appear around a Plimb, play once and are then used again.
class CEffectParticles
{
public:
    CEffectParticles();
    ~CEffectParticles();

    // Somewhere near the centre. A spare keeps the picture it has.
    void Spawn(SCompoundSprite* definition, CVec2 centre, CVec2 velocity = {});
    void Update(const SGameTime& time);
    void Draw();
    bool IsEmpty() const { return m_liveCount == 0; }

private:
    struct SParticle
    {
        std::unique_ptr<CCompoundSprite> sprite;
        CVec2 velocity;
    };

    std::vector<SParticle> m_particles; // the live ones first
    size_t m_liveCount = 0;
};
