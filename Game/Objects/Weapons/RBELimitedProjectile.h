#pragma once

#include "Game/Objects/Weapons/Projectile.h"

// A trap: it swallows Plimbs until their strength adds up to its limit, and may then turn into a pickup of that worth.
class CRBELimitedProjectile : public CProjectile
{
public:
    explicit CRBELimitedProjectile(CWeaponFactory* factory) : CProjectile(factory, TASK_RBE_PROJECTILE) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void HitPlimb(CPlimb* plimb) override;
    void Expire() override;

    uint32_t MaxRBE = 0;
    uint32_t AbsorbedRBE = 0; // the last Plimb may take it past the limit
};
