#pragma once

#include "Game/Objects/Weapons/Movements/FollowingMovement.h"

// A hook: flies to its target, which stands still from the shot on, and drags it back to where it was fired.
class CReturnToSenderMovement : public CFollowingMovement
{
public:
    CReturnToSenderMovement() : CFollowingMovement(MOVEMENT_RETURN_TO_SENDER) {}
    // Lets go of a target that is still there.
    ~CReturnToSenderMovement() override;

    std::unique_ptr<CWeaponTaskMovement> Clone() const override;
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    void Update(const SGameTime& time) override;
    void OnTargetLost() override;

    float Speed = 0.0f;
    float ReturnSpeed = 0.0f;
    bool StartOnTarget = false;
    bool TargetShouldFaceWeapon = false; // an airship is turned the way it is dragged
    float TargetSize = 1.0f;             // it has arrived this near to home
    bool HasTargetSize = false;          // else once it has passed it; with a size it also catches from much nearer

private:
    void OnTargetReplaced(CPlimb& old, CPlimb* successor) override;

    void FlyOut(float frameTime);
    void StartReturning();
    void DragBack(float frameTime);

    CVec2 m_origin;
    bool m_isReturning = false;
    uint32_t m_targetLayer = 0; // before it was lifted
};
