#pragma once

#include "Framework/Graphics/Objects/Sprite.h"

#include <vector>

class CCompoundSprite;
class CParticleEmitter;
struct SCompoundSprite;

namespace PARTICLES
{

class CParticleModifier;

// One particle: a sprite, or an empty sprite that carries an animated compound. Its emitter owns and reuses it.
class CParticle : public CSprite
{
public:
    explicit CParticle(SSpriteInfo* info);
    explicit CParticle(SCompoundSprite* definition);
    ~CParticle() override;

    // Brings it to life.
    void Init(CVec2 position, CVec2 startVelocity, float newLifetime,
              const std::vector<CParticleModifier*>* newModifiers);
    void Step(double frameTime);
    void Draw(bool drawChildren) override;
    // The emitter steps it; a processed parent would play its animation a second time.
    void ProcessTree(const SGameTime&) override {}

    const std::vector<CParticleModifier*>* modifiers = nullptr; // the emitter's
    CTrackedPointer<CCompoundSprite> compound;                  // a child; may be null
    float lifetime = 0.0f;                                      // seconds; negative: endless
    float age = 0.0f;
    bool dead = true;
    CVec2 velocity;
    float spin = 0.0f; // degrees a second
    float dampingBase = 1.0f;
    CVec2 dampingWeights = {1.0f, 1.0f};
    CVec2 acceleration;
    bool offscreen = false; // kept beside the screen

private:
    friend class ::CParticleEmitter;
    CParticleEmitter* m_emitter = nullptr; // told when somebody else deletes the particle
};

} // namespace PARTICLES
