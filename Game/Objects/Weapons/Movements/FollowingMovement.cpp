/*
 * Holds the tests, searches and steps that movements share, and turns Plimb events into calls on
 * the derived movement. Once Init has subscribed, the Plimb of each event is compared with
 * m_target, and a match reaches OnTargetReplaced or OnTargetLost as long as the owner is alive.
 */
#include "Game/Objects/Weapons/Movements/FollowingMovement.h"

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Weapons/Projectile.h"

#include <limits>
#include <vector>

bool IsAlive(const CWeaponTask* task)
{
    return task && !task->IsExpired;
}

CProjectile* AsPlainProjectile(CWeaponTask& task)
{
    // The cast is unchecked, so the type tag alone vouches for it.
    return task.TaskType == TASK_PROJECTILE ? static_cast<CProjectile*>(&task) : nullptr;
}

bool HasHit(const CWeaponTask& task, const CPlimb& plimb)
{
    // Only these three kinds may be cast to CProjectile below.
    if (task.TaskType != TASK_PROJECTILE && task.TaskType != TASK_HARPOON && task.TaskType != TASK_RBE_PROJECTILE)
        return false;
    const CProjectile& projectile = static_cast<const CProjectile&>(task);
    return plimb.HasBeenHitBy(projectile.ShotId, projectile.HitPlimbIds);
}

void VisitCandidates(const CWeaponTask& task, float range, const CPlimbTargetingFilter& filter,
                     const std::function<void(CPlimb&)>& visit)
{
    // One list serves all calls, to save allocations. A visit that began another would clear it
    // while the loop below is still walking through it.
    static std::vector<CPlimb*> found; // hundreds of shots ask in every step
    found.clear();
    CPlimbManager& plimbs = *task.GameSystems->plimbManager;
    const CPlimbManager::CFilterScope scope(plimbs, filter);
    plimbs.GetPlimbsInRadius(task.GetXY(), range, found);
    for (CPlimb* const plimb : found)
    {
        if (!plimb->IsUnderground() && !HasHit(task, *plimb))
            visit(*plimb);
    }
}

CPlimb* FindNearestCandidate(const CWeaponTask& task, float range, const CPlimbTargetingFilter& filter)
{
    CPlimb* nearest = nullptr;
    float shortest = std::numeric_limits<float>::infinity();
    const auto compare = [&](CPlimb& plimb)
    {
        // Squared distances sort in the same order and need no root.
        const float distance = (plimb.GetXY() - task.GetXY()).LengthSquared();
        if (distance >= shortest)
            return;
        shortest = distance;
        nearest = &plimb;
    };
    VisitCandidates(task, range, filter, compare);
    return nearest;
}

void MoveTowards(CWeaponTask& task, CVec2 goal, float distance)
{
    const CVec2 heading = (goal - task.GetXY()).Normalise();
    const CVec2 position = task.GetXY() + heading * distance;
    // A goal that now lies behind the heading has been overshot. With 3 units to go and a step of
    // 5, the dot product is -2 and the task lands on the goal.
    task.SetXY(heading.Dot(goal - position) < 0.0f ? goal : position);
}

void CFollowingMovement::Init(CWeaponTask* owner, CPlimb*, CVec2, CVec2)
{
    Owner = owner;
    // A task that is fired again may call this again, and must not subscribe twice.
    if (!IsStarted())
        SubscribeAll(owner->GameSystems->eventManager);
}

bool CFollowingMovement::HasPassed(CVec2 point) const
{
    // Not positive means that the point is level with the owner or behind it, measured along the
    // heading; standing right on it counts too.
    return m_direction.Dot(point - Owner->GetXY()) <= 0.0f;
}

void CFollowingMovement::Head(CVec2 way)
{
    m_direction = way.Normalise();
    Owner->SetDirection(m_direction);
}

void CFollowingMovement::HandleEvent(const CPlimbPoppedEvent& event)
{
    if (event.plimb == m_target.Get() && IsAlive(Owner))
        OnTargetReplaced(*event.plimb, event.firstChild);
}

void CFollowingMovement::HandleEvent(const CPlimbUpgradedEvent& event)
{
    // A regrown target is handled like a popped one, with the new Plimb as successor.
    if (event.plimb == m_target.Get() && IsAlive(Owner))
        OnTargetReplaced(*event.plimb, event.newPlimb);
}

void CFollowingMovement::HandleEvent(const CPlimbEscapedEvent& event)
{
    if (event.plimb == m_target.Get() && IsAlive(Owner))
        OnTargetLost();
}
