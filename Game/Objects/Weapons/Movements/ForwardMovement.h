#pragma once

#include "Game/Objects/Weapons/WeaponTaskMovement.h"

#include <optional>

class AABoundingBox2D;

// Straight ahead.
class CForwardMovement : public CWeaponTaskMovement
{
public:
    CForwardMovement() : CWeaponTaskMovement(MOVEMENT_FORWARD) {}

    std::unique_ptr<CWeaponTaskMovement> Clone() const override;
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    void Update(const SGameTime& time) override;

    float Speed = 0.0f;
    float SpeedDecay = 1.0f;      // a factor for each step
    float CutOffDistance = -1.0f; // none unless above 0
    bool TerminateOnCutOffEnd = true;
    bool KeepOnScreen = false; // bounces off the edges of its player's play area
    float KeepOnScreenBuffer = 0.0f;
    CVec2 Direction;
    bool HasFixedDirection = false; // whichever way it is fired

private:
    std::optional<AABoundingBox2D> GetBounds() const;

    float m_travelled = 0.0f;
};
