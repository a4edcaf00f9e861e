#pragma once

#include "Framework/Math/Vec2.h"
#include "Game/Objects/Weapons/WeaponTypes.h"

#include <memory>

class CPlimb;
class CWeaponTask;
struct SGameTime;

// How a task gets about. The task owns it, starts it from its FireAt and lets it move the task once a step.
class CWeaponTaskMovement
{
public:
    explicit CWeaponTaskMovement(MOVEMENT_TYPE type) : Type(type) {}
    virtual ~CWeaponTaskMovement() = default;

    virtual std::unique_ptr<CWeaponTaskMovement> Clone() const = 0;
    // The target may be null.
    virtual void Init(CWeaponTask* owner, CPlimb* /*target*/, CVec2 /*position*/, CVec2 /*direction*/)
    {
        Owner = owner;
    }
    virtual void Update(const SGameTime&) {}
    virtual void OnHitPlimb(CPlimb*) {}
    virtual void OnTargetLost() {}

    CWeaponTask* Owner = nullptr; // from Init on
    MOVEMENT_TYPE Type;

protected:
    CWeaponTaskMovement(const CWeaponTaskMovement&) = default;
};
