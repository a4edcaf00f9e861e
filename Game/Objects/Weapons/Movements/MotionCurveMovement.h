#pragma once

#include "Game/Objects/Paths/CubicBezierCurve.h"
#include "Game/Objects/Weapons/WeaponTaskMovement.h"

#include <vector>

// Along curves, one after the other: a boomerang, a lobbed shell, a dropped fruit. They are drawn from the fire point
// for a shot along the x axis.
class CMotionCurveMovement : public CWeaponTaskMovement
{
public:
    CMotionCurveMovement() : CWeaponTaskMovement(MOVEMENT_MOTION_CURVE) {}

    std::unique_ptr<CWeaponTaskMovement> Clone() const override;
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    void Update(const SGameTime& time) override;

    std::vector<CCubicBezierCurve> Curves;
    float Speed = 0.0f;
    bool TerminateAtEndOfCurve = false;
    bool RotateCurvesByDirection = true;
    bool ScaleCurvesByDirection = true; // by its length: (1, 0) is then the target
    float RandomDelay = 0.0f;           // the longest wait before it sets off
    float AngleOffset = 0.0f;           // radians

private:
    void FollowCurve(CCubicBezierCurve& curve, float step);
    void FinishLoop();

    CVec2 m_origin;
    size_t m_curveIndex = 0;
    float m_distance = 0.0f; // along that curve
    uint32_t m_loopsCompleted = 0;
    float m_startDelay = 0.0f;
    float m_waited = 0.0f;
};
