#pragma once

#include "Game/Objects/Weapons/WeaponTask.h"

class CStatusEffect;

// Puts one status effect on the Plimb that it is fired at. Each kind of effect takes the few settings that it needs.
class CApplyStatusEffectTask : public CWeaponTask
{
public:
    explicit CApplyStatusEffectTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_STATUS_EFFECT) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    uint64_t Status = 0; // one eStatusKind
    float Duration = 0.0f;
    int32_t NumPersists = 0; // the pops that the effect is handed down through
    CPlimbTargetingFilter PlimbFilter;
    bool IgnoreImmunity = false;

    float SpeedScale = 0.0f;
    float TargetSpeed = 0.0f;        // of a slowed boss
    float DamageRate = -1.0f;        // seconds between two bites
    float InitialTimer = 0.0f;       // of glue's first
    float RangeFromTower = 0.0f;     // within which damage over time goes on
    uint32_t ViralDepth = 0;         // how often the viral frost spreads
    float PercentageChance = 1.0f;   // of a knock-back, from 0 to 1
    bool Kill = false;               // multi-layer damage leaves no children
    uint32_t FireMode = FIRE_ON_POP; // of the ice shards
    uint32_t ApplyDelay = 0;         // likewise
    float PlimbLifetime = -1.0f;     // sabotage spares Plimbs that are older; none when negative
    uint32_t Amount = 0;             // of each bite of a shredder
    bool ShredsMultipleLayers = false;

private:
    // Null when this Plimb gets none.
    std::unique_ptr<CStatusEffect> CreateEffect(CPlimb& plimb);
    CWeapon* GetCarriedWeapon(int32_t slot) const;
};

class CRemoveStatusEffectTask : public CWeaponTask
{
public:
    explicit CRemoveStatusEffectTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_REMOVE_STATUS_EFFECT) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    uint32_t Status = 0; // eStatusKind bits
};
