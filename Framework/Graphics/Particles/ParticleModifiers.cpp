/*
 * Each modifier changes one particle per call, in place: fading, slowing or pushing it, or moving
 * snow. Only the snow modifier sets the position itself; the others leave it alone.
 */
#include "Framework/Graphics/Particles/ParticleModifiers.h"

#include "Framework/Graphics/Particles/Particle.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"

#include <cmath>

namespace PARTICLES
{

static float RandomExtra(int range)
{
    // A range of 0 must not reach the remainder, which is undefined for a zero divisor.
    return range ? float(SceneRand() % range) : 0.0f;
}

void CFadeWithGrav::Apply(double frameTime, CParticle& particle)
{
    // Age 1 of lifetime 4 gives alpha 0.75; a lifetime of 0 would divide by zero.
    if (particle.lifetime > 0.0f)
        particle.SetAlpha(1.0f - particle.age / particle.lifetime);
    particle.velocity += gravity * float(frameTime);
}

void CLimitedDrag::Apply(double frameTime, CParticle& particle)
{
    // Both sides are squares, which saves a root.
    if (particle.velocity.x * particle.velocity.x + particle.velocity.y * particle.velocity.y > squaredSpeed)
        particle.velocity = particle.velocity * std::pow(base, float(frameTime));
}

void CConstantPush::Apply(double frameTime, CParticle& particle)
{
    particle.velocity += push * float(frameTime);
}

void CSnowModifier::Apply(double frameTime, CParticle& particle)
{
    constexpr float c_belowScreen = 20.0f;
    const float dt = float(frameTime);
    // Replaces the velocity, so whatever earlier modifiers added to it is lost.
    particle.velocity = CVec2(driftSpeed + RandomExtra(driftRange), fallSpeed + RandomExtra(fallRange)) * dt;
    particle.SetAngle(particle.GetAngle() + dt * (spin + spinRange * float(SceneRand()) / float(c_RandMax)));
    particle.SetXY(particle.GetXY() + stepOffset);
    if (particle.GetY() > float(CScreenSettings::GetInstance().height) + c_belowScreen)
        particle.dead = true;
}

} // namespace PARTICLES
