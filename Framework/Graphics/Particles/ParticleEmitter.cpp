/*
 * Launches particles in timed bursts and looks after them until they are deleted. Process advances
 * the transitions and the existing particles first and emits afterwards, so a new particle waits
 * for the next call for its first full step. Dead particles stay in the list, where EmitBurst
 * looks for them before it creates more. Launch then sets up new and reused ones alike.
 */
#include "Framework/Graphics/Particles/ParticleEmitter.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Particles/Particle.h"
#include "Framework/Graphics/Particles/ParticleModifiers.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"

#include <algorithm>
#include <cmath>
#include <utility>

using PARTICLES::CParticle;

namespace
{

float PickValue(float centre, float spread)
{
    // A centre of 5 with a spread of 2 gives values from 3 to 7.
    return centre - spread + 2.0f * spread * float(SceneRand()) / float(c_RandMax);
}

float PickValue(const SSpread& value)
{
    return PickValue(value.centre, value.spread);
}

CVec2 PickValue(const SSpread2& value)
{
    // Each axis has its own draw, so the results fill a rectangle and not just its diagonal.
    const float x = PickValue(value.centre.x, value.spread.x);
    return {x, PickValue(value.centre.y, value.spread.y)};
}

// From 0 up to but not 1.
float PickFraction()
{
    return float(SceneRand()) / float(c_RandMax + 1);
}

} // namespace

CParticleEmitter::CParticleEmitter(const CVec2& position, SSpriteInfo* info)
    : spawnOffset(position), spriteInfo(info), m_transitionHelper(&m_transitions, "CParticleEmitter", nullptr)
{
}

CParticleEmitter::~CParticleEmitter()
{
    RemoveAllParticles();
}

void CParticleEmitter::Process(double frameTime)
{
    const float dt = float(frameTime);
    m_transitions.Process(dt);
    m_transitionHelper.Process(SGameTime(dt));
    for (CParticle* const particle : m_particles)
        particle->Step(frameTime);

    if (startDelay > 0.0f && dt > 0.0f)
        startDelay -= dt;
    // Particles already in flight were stepped above, so they live on when emission has stopped.
    if (!emitting || startDelay > 0.0f)
        return;
    timer -= dt;
    // After a machine has slept, hours of bursts are due.
    constexpr int c_mostBursts = 1000;
    // With interval 0.1, a timer of 0.05 and a frame of 0.3, the timer falls to -0.25. Catching up
    // takes three bursts to bring it to 0.05; otherwise there is one.
    for (int bursts = 0; timer <= 0.0f && bursts < (catchUp ? c_mostBursts : 1); ++bursts)
    {
        EmitBurst();
        timer += interval;
        // Such an interval would never lift the timer above zero, so it means one burst a frame.
        if (interval <= 0.0f)
            break;
    }
    // Bursts still owed are dropped, or they would follow in the next frames.
    if (timer < 0.0f)
        timer = interval;
    if (emitTimeLeft > 0.0f)
    {
        emitTimeLeft = std::max(0.0f, emitTimeLeft - dt);
        // Emission must end in the same frame in which the time reaches 0, because the next one
        // would read 0 as no limit.
        emitting = emitTimeLeft > 0.0f;
    }
}

void CParticleEmitter::EmitBurst()
{
    // The search goes on where the last particle was found, so a burst walks the list once.
    // Stepping past a reused particle matters too, as one with lifetime 0 is dead again at once.
    size_t next = 0;
    const size_t known = m_particles.size();
    for (int32_t i = 0; i < particlesPerBurst; ++i)
    {
        while (next < known && !m_particles[next]->dead)
            ++next;
        if (next < known)
        {
            CParticle& reused = *m_particles[next++];
            // Reused particles get OnReuse and new ones OnEmit, both before Launch, which
            // overwrites the values that it sets itself.
            for (PARTICLES::CParticleModifier* const modifier : modifiers)
                modifier->OnReuse(reused);
            Launch(reused);
        }
        else
            Launch(*CreateParticle());
    }
}

CParticle* CParticleEmitter::CreateParticle()
{
    CParticle* const particle = compoundDefinition ? new CParticle(compoundDefinition) : new CParticle(spriteInfo);
    particle->m_emitter = this;
    m_particles.push_back(particle);
    for (PARTICLES::CParticleModifier* const modifier : modifiers)
        modifier->OnEmit(*particle);
    return particle;
}

void CParticleEmitter::Launch(CParticle& particle)
{
    CVec2 offset = shape ? shape->GetOffset(PickFraction()) : CVec2();
    offset += PickValue(SSpread2{{}, spread});
    // Without a set angle the particle flies away from the spawn point: an offset of (0, 3) gives
    // a quarter turn, varied by the spread alone.
    const float angle =
        useEmissionAngle ? PickValue(emissionAngle) : PickValue(std::atan2(offset.y, offset.x), emissionAngle.spread);
    CVec2 direction(std::cos(angle), std::sin(angle));
    // For a zero offset atan2 gives 0, which would send all such particles along the x axis. They
    // start at rest instead.
    if (!useEmissionAngle && offset == CVec2())
        direction = {}; // there is no outwards
    if (attachParent)
        particle.SetParent(attachParent.Get());

    // The particle keeps the address of the list, so later changes to the modifiers reach live
    // particles as well.
    particle.Init(spawnOffset + offset, direction * PickValue(speed), PickValue(lifetime), &modifiers);
    particle.dampingBase = PickValue(dampingBase);
    particle.dampingWeights = PickValue(dampingWeights);
    particle.acceleration = PickValue(acceleration);
    particle.spin = PickValue(spin);
    particle.SetAngle(PickValue(startAngle));
    particle.SetUniformScale(PickValue(scale), true);
    particle.SetColour(particleColour);
    particle.offscreen = offscreen;
    CAnimationSystem* const animation = particle.compound ? particle.compound->GetAnimation() : nullptr;
    if (animation)
    {
        // A reused compound would otherwise go on from where its last life ended.
        animation->Restart();
        animation->speed = PickValue(animationSpeed);
    }
}

void CParticleEmitter::Draw()
{
    for (CParticle* const particle : m_particles)
        particle->Draw(true);
}

void CParticleEmitter::RemoveAllParticles()
{
    // The list is emptied and each back pointer cleared beforehand, so that the particle's
    // destructor does not search for itself in the emitter.
    for (CParticle* const particle : std::exchange(m_particles, {}))
    {
        particle->m_emitter = nullptr;
        delete particle;
    }
}

bool CParticleEmitter::HasLiveParticles() const
{
    // Dead particles remain in the list, so its size would not answer this.
    return std::ranges::any_of(m_particles, [](const CParticle* particle) { return !particle->dead; });
}

bool CParticleEmitter::HasModifier(const PARTICLES::CParticleModifier* modifier) const
{
    return std::ranges::find(modifiers, modifier) != modifiers.end();
}

void CParticleEmitter::RandomizeTimer()
{
    // An interval of 2 gives a first wait from 0 to just under 2 seconds.
    timer = interval * PickFraction();
}
