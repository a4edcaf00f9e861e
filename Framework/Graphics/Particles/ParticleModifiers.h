#pragma once

#include "Framework/Math/Vec2.h"

namespace PARTICLES
{

class CParticle;

// Changes every particle of an emitter once a step.
class CParticleModifier
{
public:
    virtual ~CParticleModifier() = default;
    virtual void Apply(double frameTime, CParticle& particle) = 0;
    virtual void OnEmit(CParticle&) {}
    virtual void OnReuse(CParticle&) {}
    virtual void Reset() {}
};

// Fades a particle over its lifetime while gravity pulls it.
class CFadeWithGrav : public CParticleModifier
{
public:
    CFadeWithGrav() = default;
    explicit CFadeWithGrav(CVec2 gravity_) : gravity(gravity_) {}
    void Apply(double frameTime, CParticle& particle) override;

    CVec2 gravity;
};

// Slows a particle down while it is faster than a limit.
class CLimitedDrag : public CParticleModifier
{
public:
    CLimitedDrag(float squaredSpeed_, float base_) : squaredSpeed(squaredSpeed_), base(base_) {}
    void Apply(double frameTime, CParticle& particle) override;

    float squaredSpeed;
    float base; // the share of its speed that is left after a second
};

class CConstantPush : public CParticleModifier
{
public:
    explicit CConstantPush(CVec2 push_) : push(push_) {}
    void Apply(double frameTime, CParticle& particle) override;

    CVec2 push; // units a second, each second
};

// Falls and drifts at changing speeds, turns, and dies below the screen.
class CSnowModifier : public CParticleModifier
{
public:
    void Apply(double frameTime, CParticle& particle) override;

    float fallSpeed = 250.0f;
    int fallRange = 500;
    float driftSpeed = 100.0f;
    int driftRange = -250;
    float spin = 15.0f;
    float spinRange = 15.0f;
    CVec2 stepOffset;
};

} // namespace PARTICLES
