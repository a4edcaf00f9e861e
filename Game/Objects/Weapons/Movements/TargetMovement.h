#pragma once

#include "Game/Objects/Towers/TargetingFilter.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/Weapons/Movements/FollowingMovement.h"

// Homing: turns towards its target as fast as it can, and without one towards the best Plimb that it sees ahead.
class CTargetMovement : public CFollowingMovement
{
public:
    CTargetMovement() : CFollowingMovement(MOVEMENT_TARGET) {}

    std::unique_ptr<CWeaponTaskMovement> Clone() const override;
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    void Update(const SGameTime& time) override;
    void OnHitPlimb(CPlimb* plimb) override;
    void OnTargetLost() override;

    float Speed = 0.0f;
    float TurnSpeed = 0.0f;       // degrees a second
    float CutOffDistance = -1.0f; // none unless above 0
    // A shot at what another tower spotted counts its distance only from that tower's range, or its first hit, on.
    bool ActivateCutOffFromSpotter = false;

    float TargetRange = 0.0f;
    float SeekAngle = 0.0f; // degrees to either side
    uint32_t TargetMode = TARGET_FIRST;
    bool SeekNewTarget = false; // ignores the Plimb that it was fired at
    bool TerminateOnNoTarget = false;

private:
    void OnTargetReplaced(CPlimb& old, CPlimb* successor) override;

    bool Sees(const CPlimb& plimb) const;
    // The higher the better, by the target mode.
    float Rate(const CPlimb& plimb) const;
    CPlimb* Seek() const;
    void TurnTowards(CVec2 point, float frameTime);
    void CountDistance(float step);

    CPlimbTargetingFilter m_filter;
    float m_travelled = 0.0f;
    bool m_waitsForSpotter = false;
    CVec2 m_spotterPosition;
    float m_spotterRange = 0.0f;
};
