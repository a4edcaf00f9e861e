#pragma once

// The tasks that hurt Plimbs. They are mostly the leaves of a weapon's tree, fired by what flies. A bomb:
//
//     Projectile             flies, and at the first Plimb that it touches fires
//       Effect               the picture of the blast, and
//       AreaOfEffect         which at each Plimb around fires
//         Damage
//
// Throughout this folder, public members are what a definition file sets, spelt as its keys, and distances are in
// logical units. A task that does all its work in FireAt expires there.

#include "Game/Objects/Weapons/WeaponTask.h"

// One hit on the Plimb that it is fired at.
class CApplyDamageTask : public CWeaponTask
{
public:
    explicit CApplyDamageTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_DAMAGE) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    uint32_t DamageType = 0;
    uint32_t Amount = 0;
    CPlimbTargetingFilter PlimbFilter;
};

// Fires each of its sub-tasks at the Plimbs in a circle.
class CAreaOfEffectTask : public CWeaponTask
{
public:
    explicit CAreaOfEffectTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_AREA_OF_EFFECT) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;

    float Range = 0.0f;
    float Lifetime = 1.5f; // it does nothing meanwhile but count towards the weapon's TaskLimit
    uint32_t MaxTargets = 0;
    bool UseRangeModifier = false;
    bool CanHitLead = true; // and the golden Plimb
};

// Shares one pool of damage among the Plimbs in a circle, strongest first, and goes on into the children of those that
// it has popped.
class CDamageSpreadTask : public CWeaponTask
{
public:
    explicit CDamageSpreadTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_DAMAGE_SPREAD) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    float Range = 0.0f;
    uint32_t MaxTargets = 0; // accepted, but the pool is the only limit
    uint32_t DamageType = 0;
    uint32_t Amount = 0;        // the pool
    float BossDamageMod = 1.0f; // the share of what is left that a boss may take at once

private:
    void SpendOn(CPlimb& plimb);
    void SpendOnChildrenOf(CPlimb& plimb);
    void Spend(CPlimb& plimb, float damage);
};

// Swallows a Plimb: its whole strength counts as pops for the tower, and it pays no cash.
class CTrapPlimbTask : public CWeaponTask
{
public:
    explicit CTrapPlimbTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_TRAP_PLIMB) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    bool RemovesPlimb = false; // without it nothing happens
};
