#pragma once

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Objects/Plimbs/StatusEffects/EffectParticles.h"
#include "Game/Objects/Plimbs/StatusEffects/StatusEffect.h"

class CParticleEmitter;
namespace PARTICLES
{
class CFadeWithGrav;
}

// Permafrost, slow and sabotage. With a negative duration it lasts as long as its layers.
class CModifySpeedStatusEffect : public CStatusEffect
{
public:
    CModifySpeedStatusEffect(float speedFactor, float duration_, eStatusKind kind, int32_t layers_);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void Update(const SGameTime& time) override;
    float ModifySpeed(float speed) const override { return m_speedFactor * speed; }

protected:
    float m_speedFactor;
    float m_elapsed = 0.0f;
};

// A blast of wind that drives a boss at a fixed speed, whatever the lower kinds made of its own.
class CBossModifySpeedStatusEffect : public CModifySpeedStatusEffect
{
public:
    CBossModifySpeedStatusEffect(float bossSpeed, float duration_, int32_t layers_);

    void Update(const SGameTime& time) override;
    void Draw() override { m_particles.Draw(); }
    float ModifySpeed(float speed) const override { return IsBlowing() ? m_bossSpeed : speed; }

private:
    bool IsBlowing() const { return m_elapsed < duration; }

    float m_bossSpeed;
    float m_spawnTimer = 0.0f;
    CEffectParticles m_particles;
};

// Stars circle over the Plimb.
class CConfusedStatusEffect : public CModifySpeedStatusEffect
{
public:
    void OnApply() override;
    void OnRemove() override { m_stars.RemoveFromParent(); }
    void Update(const SGameTime& time) override;

protected:
    using CModifySpeedStatusEffect::CModifySpeedStatusEffect;

private:
    CCompoundSprite m_stars{{}, nullptr, nullptr};
};

class CStunStatusEffect : public CConfusedStatusEffect
{
public:
    CStunStatusEffect(float duration_, int32_t layers_);
    std::unique_ptr<CStatusEffect> Clone() const override;
};

// Half speed.
class CDazeStatusEffect : public CConfusedStatusEffect
{
public:
    CDazeStatusEffect(float duration_, int32_t layers_);
    std::unique_ptr<CStatusEffect> Clone() const override;
};

// Stops a big Plimb; the bigger the airship, the sooner it breaks free.
class CCrippleVUVAEffect : public CStatusEffect
{
public:
    explicit CCrippleVUVAEffect(float duration_);
    ~CCrippleVUVAEffect() override;

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void Update(const SGameTime& time) override;
    void Draw() override;
    float ModifySpeed(float speed) const override;

private:
    void StartSnowflakes();

    std::unique_ptr<PARTICLES::CFadeWithGrav> m_fade;
    std::unique_ptr<CParticleEmitter> m_snowflakes;
};
