/*
 * Leads a weapon task by a point: around its tower, to the spot where a Plimb stood, or after the
 * tower's TargetPoint. Init stores the owner and the starting state, and Update then moves the
 * owner or expires it. The ricochet also takes OnHitPlimb, which swaps its goal between updates,
 * and the touch movement keeps a count on the game screen that its destructor gives back.
 */
#include "Game/Objects/Weapons/Movements/GuidedMovements.h"

#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Movements/FollowingMovement.h"
#include "Game/Objects/Weapons/WeaponTask.h"

namespace
{
constexpr float c_fullTurn = 360.0f;
constexpr float c_atGoalSquared = 0.001f;
} // namespace

std::unique_ptr<CWeaponTaskMovement> CRotateAroundTowerMovement::Clone() const
{
    return std::make_unique<CRotateAroundTowerMovement>(*this);
}

void CRotateAroundTowerMovement::Init(CWeaponTask* owner, CPlimb*, CVec2, CVec2)
{
    Owner = owner;
    m_angle = InitialAngle;
    PlaceOwner();
}

void CRotateAroundTowerMovement::Update(const SGameTime& time)
{
    if (!IsAlive(Owner))
        return;
    if (!Owner->Weapon)
    {
        Owner->OnCutOff();
        Owner->Expire();
        return;
    }
    m_angle += Speed * time.frameTime;
    PlaceOwner();
    // The angle is not wrapped, so a start at 90 degrees completes its turn at 450.
    if (TerminateOnCompletedRevolution && m_angle >= InitialAngle + c_fullTurn)
        Owner->Expire();
}

void CRotateAroundTowerMovement::PlaceOwner() const
{
    if (Owner->Tower)
        Owner->SetXY(Owner->Tower->GetXY() + UnitVector(ToRadians(m_angle)) * Offset);
}

std::unique_ptr<CWeaponTaskMovement> CGoToTargetMovement::Clone() const
{
    return std::make_unique<CGoToTargetMovement>(*this);
}

void CGoToTargetMovement::Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction)
{
    Owner = owner;
    m_hadTarget = target != nullptr;
    // The Plimb may have gone during the wind-up: the shot then flies one hop straight ahead.
    m_goal = target ? target->GetXY() : position + direction.Normalise() * NextTargetRange;
}

void CGoToTargetMovement::Update(const SGameTime& time)
{
    if (!IsAlive(Owner))
        return;
    // Arrival is tested before moving, so the step that reaches the goal does not end the task.
    // CProjectile::Process collides before it updates the movement, which gives a hit at the goal
    // the chance to set a new one first.
    if ((m_goal - Owner->GetXY()).LengthSquared() > c_atGoalSquared)
    {
        MoveTowards(*Owner, m_goal, Speed * time.frameTime);
        return;
    }
    Owner->OnCutOff();
    Owner->Expire();
}

void CGoToTargetMovement::OnHitPlimb(CPlimb* plimb)
{
    if (!plimb || !m_hadTarget || !IsAlive(Owner))
        return;
    // The Plimb notes the hit only after this call, and if it has survived it is surely the nearest.
    CPlimbTargetingFilter others = NextTargetFilter;
    // The exclusion goes into a copy of the filter, so a Plimb that was hit earlier may be chosen
    // again.
    others.AddCondition(FILTER_LIST_EXACT, {FILTER_ID, uint64_t(plimb->GetUniqueId()), FILTER_EXCLUDE});
    if (const CPlimb* next = FindNearestCandidate(*Owner, NextTargetRange, others))
        m_goal = next->GetXY();
    else if (DestroyWhenNoTarget)
        Owner->Expire();
}

CMoveToTouchMovement::~CMoveToTouchMovement()
{
    if (m_countedIn && m_countedIn->gameScreen)
        m_countedIn->gameScreen->RemoveTouchGuidedTask();
}

std::unique_ptr<CWeaponTaskMovement> CMoveToTouchMovement::Clone() const
{
    return std::make_unique<CMoveToTouchMovement>(*this);
}

void CMoveToTouchMovement::Init(CWeaponTask* owner, CPlimb*, CVec2, CVec2)
{
    Owner = owner;
    // A set m_countedIn keeps a second Init from counting twice. The copy constructor leaves it
    // null, so a clone is counted for itself.
    if (m_countedIn || !IsAlive(owner) || !owner->GameSystems->gameScreen)
        return;
    m_countedIn = owner->GameSystems;
    m_countedIn->gameScreen->AddTouchGuidedTask();
}

void CMoveToTouchMovement::Update(const SGameTime& time)
{
    if (IsAlive(Owner) && Owner->Tower)
        MoveTowards(*Owner, Owner->Tower->TargetPoint, Speed * time.frameTime);
}
