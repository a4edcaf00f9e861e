#pragma once

// The effects that hurt. A negative tick interval means no damage.

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Game/Objects/Plimbs/StatusEffects/EffectParticles.h"
#include "Game/Objects/Plimbs/StatusEffects/StatusEffect.h"

// Lasts while the Plimb is within range of the source tower; with a negative range, for ever.
class CDamageOverTimeStatusEffect : public CStatusEffect
{
public:
    CDamageOverTimeStatusEffect(float tickInterval, float range, int32_t layers_);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void Update(const SGameTime& time) override;

private:
    float m_tickInterval;
    float m_tickTimer = 0.0f;
    float m_range;
};

class CNapalmStatusEffect : public CStatusEffect
{
public:
    CNapalmStatusEffect(float duration_, float tickInterval);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void Update(const SGameTime& time) override;
    void Draw() override;

private:
    CCompoundSprite m_flames{{}, nullptr, nullptr};
    float m_tickInterval;
    float m_tickTimer = 0.0f;
};

// Nothing shows of it but the bee.
class CBeeSting : public CStatusEffect
{
public:
    CBeeSting(float duration_, float tickInterval);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void Update(const SGameTime& time) override;

private:
    float m_tickInterval;
    float m_tickTimer = 0.0f;
};

// The Plimb takes double damage while drops run from it.
class CDamageMultiplierStatusEffect : public CStatusEffect
{
public:
    explicit CDamageMultiplierStatusEffect(float duration_);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void OnRemove() override;
    void Update(const SGameTime& time) override;
    void Draw() override { m_drops.Draw(); }

private:
    CEffectParticles m_drops;
    float m_spawnTimer = 0.0f;
};

// Added after a hit that took more than the Plimb had: tells the manager to pass the rest on to the children.
class CMultiLayerDamageEffect : public CStatusEffect
{
public:
    explicit CMultiLayerDamageEffect(bool kill_);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;

    bool kill; // a rest above the Plimb's RBE destroys it whole
};
