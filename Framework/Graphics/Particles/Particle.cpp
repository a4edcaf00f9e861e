/*
 * Carries one particle through its life. Init starts it, Step ages and moves it until the lifetime
 * is over, and from then on the dead flag stops both moving and drawing. The object itself stays,
 * so another Init can start it again.
 */
#include "Framework/Graphics/Particles/Particle.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Particles/ParticleEmitter.h"
#include "Framework/Graphics/Particles/ParticleModifiers.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"

#include <cmath>
#include <vector>

namespace PARTICLES
{

CParticle::CParticle(SSpriteInfo* info) : CSprite(info, false, 0.0f, 0.0f) {}

CParticle::CParticle(SCompoundSprite* definition)
    : CSprite(nullptr, false, 0.0f, 0.0f), compound(new CCompoundSprite({}, definition, nullptr))
{
    AddChild(compound.Get());
}

CParticle::~CParticle()
{
    // An emitter that deletes its own particles clears this pointer first. In other cases its list
    // would keep a pointer to a deleted object.
    if (m_emitter)
        std::erase(m_emitter->m_particles, this);
    DeleteChildren();
}

void CParticle::Init(CVec2 position, CVec2 startVelocity, float newLifetime,
                     const std::vector<CParticleModifier*>* newModifiers)
{
    SetXY(position);
    velocity = startVelocity;
    lifetime = newLifetime;
    modifiers = newModifiers;
    age = 0.0f;
    dead = false;
    // This runs the modifiers once before the first draw. A lifetime of 0 already ends here.
    Step(0.0001);
}

void CParticle::Step(double frameTime)
{
    if (dead)
        return;
    if (lifetime >= 0.0f && age >= lifetime)
    {
        dead = true;
        return;
    }
    const float dt = float(frameTime);
    if (compound)
        compound->Process(SGameTime(dt));
    for (CParticleModifier* const modifier : *modifiers)
        modifier->Apply(frameTime, *this);
    // With weights of 1 this multiplies the velocity by dampingBase to the power of dt: base 0.25
    // over 0.5 seconds turns 8 into 4. A weight of 0 leaves its axis undamped.
    if (dampingBase != 1.0f)
        velocity += (std::pow(dampingBase, dt) - 1.0f) * velocity * dampingWeights;
    velocity += acceleration * dt;
    CVec2 step = velocity * dt;
    if (offscreen)
        step += CVec2(1.0f, 1.0f) * float(CScreenSettings::GetInstance().width);
    MoveXY(step.x, step.y);
    SetAngle(GetAngle() + spin * dt);
    age += dt;
}

void CParticle::Draw(bool drawChildren)
{
    if (!dead)
        CSprite::Draw(drawChildren);
}

} // namespace PARTICLES
