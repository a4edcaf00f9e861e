#pragma once

#include "Framework/Graphics/Animation/TransitionHelper.h"
#include "Framework/Graphics/Colour.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Math/Vec2.h"

#include <memory>
#include <vector>

class CBasePositionableObject;
struct SCompoundSprite;
struct SSpriteInfo;

namespace PARTICLES
{
class CParticle;
class CParticleModifier;
} // namespace PARTICLES

// A value drawn anew for each particle, evenly from centre - spread to centre + spread.
struct SSpread
{
    float centre = 0.0f;
    float spread = 0.0f;
};

struct SSpread2
{
    CVec2 centre;
    CVec2 spread;
};

// Where along a line, a circle or the like a particle begins. The argument lies in [0, 1).
class IEmissionShape
{
public:
    virtual CVec2 GetOffset(float position) const = 0;
    virtual ~IEmissionShape() = default;
};

// Throws out particles in bursts and reuses those that have died. It is no scene node: its owner calls Process and Draw
// every frame, or gives it a parent under which the particles hang and are drawn. All settings may be changed at any
// time.
class CParticleEmitter
{
public:
    CParticleEmitter(const CVec2& position, SSpriteInfo* info);
    CParticleEmitter(const CParticleEmitter&) = delete;
    CParticleEmitter& operator=(const CParticleEmitter&) = delete;
    ~CParticleEmitter();

    void Process(double frameTime);
    void Draw();

    void RemoveAllParticles();
    bool HasLiveParticles() const;
    bool HasModifier(const PARTICLES::CParticleModifier* modifier) const;
    // Puts emitters that started together out of step.
    void RandomizeTimer();
    const std::vector<PARTICLES::CParticle*>& GetParticles() const { return m_particles; }

    // For owners who animate the settings.
    CTransitions& GetTransitions() { return m_transitions; }
    CTransitionHelper& GetTransitionHelper() { return m_transitionHelper; }

    bool emitting = true;
    float emitTimeLeft = 0.0f; // seconds; when it runs out, emitting ends. 0: no limit
    float startDelay = 0.0f;
    CVec2 spawnOffset;     // where particles begin
    float interval = 0.0f; // seconds between bursts
    float timer = 0.0f;    // to the next burst
    int32_t particlesPerBurst = 1;
    SSpriteInfo* spriteInfo;
    SCompoundSprite* compoundDefinition = nullptr;        // new particles carry this instead
    std::vector<PARTICLES::CParticleModifier*> modifiers; // not owned
    IEmissionShape* shape = nullptr;                      // not owned
    CVec2 spread;                                         // random offset from the start position
    SSpread scale = {1.0f, 0.0f};
    SSpread lifetime; // seconds; negative: endless
    SSpread speed;
    SSpread dampingBase = {1.0f, 0.0f}; // velocity factor a second
    SSpread2 dampingWeights = {{1.0f, 1.0f}, {0.0f, 0.0f}};
    SSpread2 acceleration;
    SSpread startAngle;    // degrees
    SSpread spin;          // degrees a second
    SSpread emissionAngle; // radians
    SSpread animationSpeed = {1.0f, 0.0f};
    bool useEmissionAngle = false; // else particles fly on in the direction of their random offset
    CRGBA particleColour = c_White;
    bool catchUp = false;                                  // emits all bursts that a long frame owes
    CTrackedPointer<CBasePositionableObject> attachParent; // new particles become its children
    bool offscreen = false;

private:
    friend class PARTICLES::CParticle;
    void EmitBurst();
    PARTICLES::CParticle* CreateParticle();
    void Launch(PARTICLES::CParticle& particle);

    CTransitions m_transitions;
    CTransitionHelper m_transitionHelper;
    std::vector<PARTICLES::CParticle*> m_particles; // owned
};
