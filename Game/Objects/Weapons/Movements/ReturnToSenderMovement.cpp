/*
 * Sends a task out to a Plimb, marks that Plimb captured, and pulls both back to the firing point.
 * Update runs FlyOut until the catch and DragBack after it, with StartReturning as the switch
 * between them. Losing the target expires the task, and the destructor undoes the capture if the
 * target is still there.
 */
#include "Game/Objects/Weapons/Movements/ReturnToSenderMovement.h"

#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Weapons/Projectile.h"

#include <utility>

namespace
{
constexpr float c_catchRadius = 10.0f;
constexpr float c_exactCatchRadius = 1.0f;
} // namespace

// A Plimb that stayed captured would stand still, out of reach, and the round would never end.
CReturnToSenderMovement::~CReturnToSenderMovement()
{
    if (!m_target || m_target->popped || !m_target->captured)
        return;
    m_target->captured = false;
    // Only StartReturning fills m_targetLayer; before that, writing it back would put the Plimb on
    // layer 0.
    if (m_isReturning)
        m_target->drawLayer = m_targetLayer;
}

std::unique_ptr<CWeaponTaskMovement> CReturnToSenderMovement::Clone() const
{
    return std::make_unique<CReturnToSenderMovement>(*this);
}

void CReturnToSenderMovement::Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction)
{
    CFollowingMovement::Init(owner, target, position, direction);
    // Taken before StartOnTarget moves the owner, or home would be the target's own place.
    m_origin = owner->GetXY();
    m_target = target;
    Head(direction);
    if (!target)
        return;

    target->captured = true;
    if (!StartOnTarget)
        return;
    owner->SetXY(target->GetXY());
    if (CProjectile* projectile = AsPlainProjectile(*owner))
        projectile->HitPlimb(target);
    StartReturning();
}

void CReturnToSenderMovement::Update(const SGameTime& time)
{
    if (!IsAlive(Owner))
        return;
    if (!m_target)
        Owner->Expire();
    else if (m_isReturning)
        DragBack(time.frameTime);
    else
        FlyOut(time.frameTime);
}

void CReturnToSenderMovement::FlyOut(float frameTime)
{
    const CVec2 goal = m_target->GetXY();
    m_direction = (goal - Owner->GetXY()).Normalise();
    Owner->SetXY(Owner->GetXY() + m_direction * Speed * frameTime);
    // A step of 30 from 15 away ends 15 beyond the goal, outside either radius, so passing it has
    // to count as a catch too.
    if ((goal - Owner->GetXY()).Length() <= (HasTargetSize ? c_exactCatchRadius : c_catchRadius) || HasPassed(goal))
        StartReturning();
}

void CReturnToSenderMovement::StartReturning()
{
    m_direction = (m_origin - Owner->GetXY()).Normalise();
    m_isReturning = true;
    m_targetLayer = std::exchange(m_target->drawLayer, PLIMB_LAYER_AIR);
    if (TargetShouldFaceWeapon && m_target->IsVUVAClass())
        m_target->SetAngle(FacingAngle(m_direction));
}

void CReturnToSenderMovement::DragBack(float frameTime)
{
    const CVec2 step = m_direction * ReturnSpeed * frameTime;
    Owner->SetXY(Owner->GetXY() + step);
    // Passing counts with a size too: a long step may leap over it, and the hook would fly on for ever.
    const bool hasPassed = HasPassed(m_origin);
    // With home 5 away and a step of 8 the hook overshoots, and the Plimb is set exactly on the
    // origin. Short of that it moves by the hook's own step, which keeps the gap between them.
    m_target->SetXY(hasPassed ? m_origin : m_target->GetXY() + step);
    if (!hasPassed && !(HasTargetSize && (m_origin - Owner->GetXY()).Length() <= TargetSize))
        return;
    m_target->drawLayer = m_targetLayer; // what is fired now may free it
    if (!StartOnTarget)
        Owner->OnCutOff();
    Owner->Expire();
}

void CReturnToSenderMovement::OnTargetLost()
{
    m_target = nullptr;
    if (Owner)
        Owner->Expire();
}

void CReturnToSenderMovement::OnTargetReplaced(CPlimb&, CPlimb*)
{
    // A successor is not taken over: the hook ends as if its target were lost.
    OnTargetLost();
}
