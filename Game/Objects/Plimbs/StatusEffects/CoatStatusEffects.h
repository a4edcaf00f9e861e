#pragma once

// Glue and ice lie on the Plimb as a sprite, which has another outline on a Plimb that regrows.

#include "Game/Objects/Plimbs/StatusEffects/SpeedStatusEffects.h"

class CGlueStatusEffect : public CModifySpeedStatusEffect
{
public:
    // With a negative interval the glue does no damage.
    CGlueStatusEffect(float duration_, int32_t layers_, float speedFactor, float damageInterval, float damageTimer);

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void OnRemove() override { m_coat.RemoveFromParent(); }
    void Update(const SGameTime& time) override;

private:
    void ChooseLook();

    CSprite m_coat{nullptr, false, 0.0f, 0.0f};
    bool m_regrowLook = false;
    float m_damageInterval;
    float m_damageTimer;
};

// A frozen Plimb stands still, and nothing sharp gets through.
class CIceStatusEffect : public CStatusEffect
{
public:
    CIceStatusEffect(float duration_, int32_t layers_) : CIceStatusEffect(STATUS_ICE, duration_, layers_) {}

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void OnRemove() override;
    void Update(const SGameTime& time) override;

protected:
    CIceStatusEffect(eStatusKind kind, float duration_, int32_t layers_) : CStatusEffect(kind, layers_, duration_) {}

private:
    void ChooseLook();

    CSprite m_coat{nullptr, false, 0.0f, 0.0f};
    bool m_regrowLook = false;
    bool m_wasPiercingImmune = false;
};

// Ice of a kind of its own, which begins anew on each child.
class CAbsoluteZeroStatusEffect : public CIceStatusEffect
{
public:
    CAbsoluteZeroStatusEffect(float duration_, int32_t layers_)
        : CIceStatusEffect(STATUS_ABSOLUTE_ZERO, duration_, layers_)
    {
    }

    std::unique_ptr<CStatusEffect> Clone() const override;
};
