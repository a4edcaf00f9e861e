#pragma once

// The effects that matter mostly by being there: filters, projectiles and the factory look for their kinds.

#include "Game/Objects/Plimbs/StatusEffects/StatusEffect.h"

#include <vector>

class CCamoStatusEffect : public CStatusEffect
{
public:
    CCamoStatusEffect() : CStatusEffect(STATUS_CAMO, c_allLayers) {}

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void OnRemove() override;
};

// The Plimb grows back the layers that its line has lost, one at a time.
class CRegenStatusEffect : public CStatusEffect
{
public:
    CRegenStatusEffect() : CStatusEffect(STATUS_REGEN, c_allLayers) {}

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
    void OnRemove() override;
    void Update(const SGameTime& time) override;

    float regrowTimer = 0.0f;
    float regrowInterval = 3.0f; // seconds, below 0 for never; a clone has the usual one again

private:
    std::vector<uint32_t> m_history;    // the types of the line, oldest first
    uint32_t m_lowestType = PLIMB_ZUVA; // layers above it have been paid for
};

// Strips camouflage.
class CSignalFlareStatusEffect : public CStatusEffect
{
public:
    CSignalFlareStatusEffect() : CStatusEffect(STATUS_SIGNAL_FLARE, c_allLayers) {}

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
};

// Strips camouflage and regrowth.
class CFoamStatusEffect : public CStatusEffect
{
public:
    CFoamStatusEffect() : CStatusEffect(STATUS_FOAM, c_allLayers) {}

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
};

// After the last regular round small Plimbs have one child each, and Ceramics make up for it.
class CFreeplayStatusEffect : public CStatusEffect
{
public:
    CFreeplayStatusEffect() : CStatusEffect(STATUS_FREEPLAY, c_allLayers) {}

    std::unique_ptr<CStatusEffect> Clone() const override;
    void OnApply() override;
};

// A bee has chosen this Plimb.
class CBeeTarget : public CStatusEffect
{
public:
    CBeeTarget() : CStatusEffect(STATUS_BEE_TARGET, 1) {}

    std::unique_ptr<CStatusEffect> Clone() const override;
};

// On its way into a chipper.
class CPlimbChipperSuckStatusEffect : public CStatusEffect
{
public:
    explicit CPlimbChipperSuckStatusEffect(int32_t layers_) : CStatusEffect(STATUS_PLIMB_CHIPPER_SUCK, layers_) {}

    std::unique_ptr<CStatusEffect> Clone() const override;
};
