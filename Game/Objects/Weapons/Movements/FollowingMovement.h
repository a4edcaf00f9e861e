#pragma once

// Movements that follow a Plimb, and what all movements share.
//
// A Plimb is one layer: when it pops or regrows another takes its place, and the old one is deleted a step later. A
// following movement hears of that at once and decides, each kind in its own way, whether to go on with the successor.

#include "Framework/Events/Observer.h"
#include "Framework/Utilities/TrackedPointer.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Objects/Weapons/WeaponTaskMovement.h"

#include <functional>

class CPlimbTargetingFilter;
class CProjectile;

bool IsAlive(const CWeaponTask* task);
// Null for a task of another kind; harpoons and absorbing projectiles count as others.
CProjectile* AsPlainProjectile(CWeaponTask& task);
// False for a task that is no projectile of any kind.
bool HasHit(const CWeaponTask& task, const CPlimb& plimb);
// The Plimbs around the task that it could hit next, in the order of the grid. No visit may begin another.
void VisitCandidates(const CWeaponTask& task, float range, const CPlimbTargetingFilter& filter,
                     const std::function<void(CPlimb&)>& visit);
// Of two at the same distance the first.
CPlimb* FindNearestCandidate(const CWeaponTask& task, float range, const CPlimbTargetingFilter& filter);
// Never past the goal.
void MoveTowards(CWeaponTask& task, CVec2 goal, float distance);

class CFollowingMovement : public CWeaponTaskMovement,
                           public CObservers<CPlimbPoppedEvent, CPlimbEscapedEvent, CPlimbUpgradedEvent>
{
public:
    // Subscribes, the first time.
    void Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction) override;
    CTrackedPointer<CPlimb>& GetTarget() { return m_target; }

protected:
    using CWeaponTaskMovement::CWeaponTaskMovement;

    // The target has popped or regrown. The successor may be null, and is not on the path yet.
    virtual void OnTargetReplaced(CPlimb& old, CPlimb* successor) = 0;

    bool IsStarted() const { return CObserver<CPlimbPoppedEvent>::IsSubscribed(); }
    bool HasPassed(CVec2 point) const;
    // Takes the direction of the way, and turns the owner with it.
    void Head(CVec2 way);

    CTrackedPointer<CPlimb> m_target;
    CVec2 m_direction;

private:
    void HandleEvent(const CPlimbPoppedEvent& event) override;
    void HandleEvent(const CPlimbEscapedEvent& event) override;
    void HandleEvent(const CPlimbUpgradedEvent& event) override;
};
