/*
 * Moves a task along a chain of Bezier curves. Init turns and scales the curves for the shot, then
 * Update waits out the delay, follows the current curve and, after the last one, lets FinishLoop
 * end the flight or start it over.
 */
#include "Game/Objects/Weapons/Movements/MotionCurveMovement.h"

#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Movements/FollowingMovement.h"
#include "Game/Objects/Weapons/Projectile.h"

std::unique_ptr<CWeaponTaskMovement> CMotionCurveMovement::Clone() const
{
    return std::make_unique<CMotionCurveMovement>(*this);
}

void CMotionCurveMovement::Init(CWeaponTask* owner, CPlimb*, CVec2 position, CVec2 direction)
{
    Owner = owner;
    m_origin = position;
    owner->SetXY(position);

    const float angle = AngleOf(direction) + AngleOffset;
    const float scale = ScaleCurvesByDirection ? direction.Length() : 1.0f;
    // The curves are changed in place, so a second Init would turn and scale them again. With no
    // offset, a direction of (0, 50) turns an end point of (1, 0) to (0, 1) and stretches it to
    // (0, 50).
    for (CCubicBezierCurve& curve : Curves)
    {
        if (RotateCurvesByDirection)
            curve.Rotate(angle);
        for (CVec2* point : {&curve.start, &curve.firstControl, &curve.secondControl, &curve.end})
            *point *= scale;
    }
    if (RandomDelay != 0.0f && owner->Tower)
        m_startDelay = owner->Tower->NextRandomFraction() * RandomDelay;
}

void CMotionCurveMovement::Update(const SGameTime& time)
{
    if (!IsAlive(Owner))
        return;
    if (m_waited < m_startDelay)
        m_waited += time.frameTime;
    else if (m_curveIndex < Curves.size())
        FollowCurve(Curves[m_curveIndex], Speed * time.frameTime);
    else
        FinishLoop();
}

// The step that finds the curve at its end moves nothing.
void CMotionCurveMovement::FollowCurve(CCubicBezierCurve& curve, float step)
{
    m_distance += step;
    const float length = curve.Length();
    // What is left of the step is dropped: at 96 of 100, a step of 8 leads to the next curve at
    // distance 0.
    if (m_distance >= length)
    {
        ++m_curveIndex;
        m_distance = 0.0f;
        return;
    }
    const CVec2 point = curve.PointAtFraction(m_distance / length);
    Owner->SetXY(m_origin + point);
    Owner->SetDirection((curve.PointAtFraction((m_distance + step) / length) - point).Normalise());
}

void CMotionCurveMovement::FinishLoop()
{
    // The pass just flown is counted before the comparison: with 2 loops allowed, the first pass
    // rewinds and the second ends the flight.
    if (++m_loopsCompleted >= Owner->Modifiers.MotionCurveLoops(1.0f))
    {
        Owner->OnCutOff();
        if (TerminateAtEndOfCurve)
            Owner->Expire();
        return;
    }
    // Each time round it may hit the same Plimbs again.
    if (CProjectile* projectile = AsPlainProjectile(*Owner))
        projectile->ShotId = CProjectile::NextShotId();
    m_curveIndex = 0;
}
