/*
 * Steers two kinds of bee that sit on a Plimb and pass on to its next layer. The base class
 * reports when the target pops, regrows or escapes, and StingSuccessor then tries to fire the same
 * bee at the successor. CBeeMovement goes from seeking to stuck to returning and expires at home,
 * while CBeeSwarmMovement alternates between wandering and chasing until its lifetime is over.
 * Init may run again on a started bee, so what must happen once is tied to IsStarted.
 */
#include "Game/Objects/Weapons/Movements/BeeMovement.h"

#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Weapon.h"

namespace
{
constexpr CVec2 c_sittingDirection = {0.0f, 1.0f};

constexpr uint32_t c_shortestSwarmLife = 7; // seconds
constexpr uint32_t c_swarmLifetimes = 4;    // a second apart
constexpr float c_shortestWander = 0.2f;
constexpr float c_wanderSpan = 0.8f;

// The bee is fired anew at the next layer, and hits it at once. False when there is none, or another bee has it.
bool StingSuccessor(CWeaponTask& owner, const CPlimb& old, CPlimb* successor)
{
    CProjectile* bee = AsPlainProjectile(owner);
    if (!bee || !successor || successor->HasStatusEffect(STATUS_BEE_STING))
        return false;
    // Leaves one hit for the HitPlimb call below, since the previous layer may have used up the
    // last.
    bee->NumPersists = 1;
    bee->CollisionTasks.clear(); // FireAt prepares them again
    // Fired from the old Plimb's position, as the successor is not on the path yet.
    bee->FireAt(successor, old.GetXY(), {});
    bee->HitPlimb(successor);
    successor->AddStatusEffect(std::make_unique<CBeeTarget>());
    return true;
}

// Marked or stung Plimbs are left out so that two bees of a swarm do not pick the same one. Camo
// is excluded only for bees that cannot see it. Both filters are built once and live on, so
// returning a reference is fine.
const CPlimbTargetingFilter& GetSwarmFilter(bool seesCamo)
{
    const auto make = [](uint32_t excludedEffects)
    {
        CPlimbTargetingFilter filter;
        filter.Exclude(FILTER_STATUS_EFFECT, excludedEffects | STATUS_BEE_TARGET | STATUS_BEE_STING);
        filter.Exclude(FILTER_TYPE, PLIMB_LEAD);
        return filter;
    };
    static const CPlimbTargetingFilter seeing = make(STATUS_NONE);
    static const CPlimbTargetingFilter blind = make(STATUS_CAMO);
    return seesCamo ? seeing : blind;
}
} // namespace

std::unique_ptr<CWeaponTaskMovement> CBeeMovement::Clone() const
{
    return std::make_unique<CBeeMovement>(*this);
}

void CBeeMovement::Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction)
{
    // Has to come before the base Init, which subscribes and so makes IsStarted true. A bee that
    // is fired anew keeps its first home.
    if (!IsStarted())
        m_home = owner->GetXY();
    CFollowingMovement::Init(owner, target, position, direction);
    m_target = target;
    Head(direction);
}

void CBeeMovement::Update(const SGameTime& time)
{
    if (!IsAlive(Owner))
        return;
    if (!m_target)
        m_state = eState::Returning;

    switch (m_state)
    {
    case eState::Seeking:
        Head(m_target->GetXY() - Owner->GetXY());
        Owner->SetXY(Owner->GetXY() + m_direction * Speed * time.frameTime);
        break;
    case eState::Stuck:
        Owner->SetXY(m_target->GetXY());
        break;
    case eState::Returning:
        FlyHome(time.frameTime);
        break;
    }
}

void CBeeMovement::FlyHome(float frameTime)
{
    // Tests whether home lies behind the heading, so overshooting counts as arrival: 4 units from
    // home, a step of 10 ends 6 beyond it and the next test succeeds.
    if (HasPassed(m_home))
    {
        // One shot may have released several bees.
        if (Owner->Weapon && Owner->Weapon->ShotCount > 0)
            --Owner->Weapon->ShotCount;
        Owner->Expire();
    }
    Owner->SetXY(Owner->GetXY() + m_direction * ReturnSpeed * frameTime);
}

void CBeeMovement::OnHitPlimb(CPlimb* plimb)
{
    // Plimbs that the bee merely brushes on its way do not stop it.
    if (!plimb || plimb != m_target.Get() || !IsAlive(Owner))
        return;
    m_state = eState::Stuck;
    Head(c_sittingDirection);
    // Landing sets off the cut-off here, not the distance flown as in CForwardMovement.
    Owner->OnCutOff();
}

void CBeeMovement::OnTargetLost()
{
    m_target = nullptr;
    m_state = eState::Returning;
    Head(m_home - Owner->GetXY());
    // The owner holds a target of its own, which has to be let go together with m_target.
    if (CTrackedPointer<CPlimb>* ownersTarget = Owner->GetTarget())
        *ownersTarget = nullptr;
}

void CBeeMovement::OnTargetReplaced(CPlimb& old, CPlimb* successor)
{
    // OnHitPlimb ignores every Plimb but m_target, so the successor must be in place before
    // StingSuccessor hits it.
    m_target = successor;
    if (!StingSuccessor(*Owner, old, successor))
        OnTargetLost();
}

std::unique_ptr<CWeaponTaskMovement> CBeeSwarmMovement::Clone() const
{
    return std::make_unique<CBeeSwarmMovement>(*this);
}

void CBeeSwarmMovement::Init(CWeaponTask* owner, CPlimb* target, CVec2 position, CVec2 direction)
{
    // Read before the base Init subscribes and changes the answer.
    const bool isNew = !IsStarted();
    CFollowingMovement::Init(owner, target, position, direction);
    if (!isNew || !owner->Tower)
        return;
    // A remainder of 0 to 3 gives 7 to 10 seconds; without a tower the default lifetime stays.
    m_lifetime = float(c_shortestSwarmLife + owner->Tower->NextRandom() % c_swarmLifetimes);
    ChooseWanderDirection();
}

void CBeeSwarmMovement::Update(const SGameTime& time)
{
    if (!IsAlive(Owner))
        return;
    // Age is not reset by a new target, so the lifetime covers all stings together.
    m_age += time.frameTime;
    m_wanderTimeLeft -= time.frameTime;

    if (m_age >= m_lifetime)
    {
        Owner->OnCutOff();
        Owner->Expire();
    }
    else if (!m_target)
    {
        Wander(time.frameTime);
        // Searching after the move means that a Plimb found now is chased from the next step on.
        LookForTarget();
    }
    else if (m_isStuck)
        Owner->SetXY(m_target->GetXY());
    else
    {
        Head(m_target->GetXY() - Owner->GetXY());
        MoveTowards(*Owner, m_target->GetXY(), Speed * time.frameTime);
    }
}

// Of any length up to the diagonal, so the speed varies too.
void CBeeSwarmMovement::ChooseWanderDirection()
{
    // Requires a tower, whose random numbers it draws; callers check for one.
    CBaseTower& tower = *Owner->Tower;
    m_direction.x = tower.NextRandomFraction() * 2.0f - 1.0f;
    m_direction.y = tower.NextRandomFraction() * 2.0f - 1.0f;
    // A fraction of 0.5 gives 0.6 seconds until the next turn.
    m_wanderTimeLeft = tower.NextRandomFraction() * c_wanderSpan + c_shortestWander;
}

void CBeeSwarmMovement::Wander(float frameTime)
{
    if (m_wanderTimeLeft <= 0.0f && Owner->Tower)
        ChooseWanderDirection();
    Owner->SetXY(Owner->GetXY() + m_direction * Speed * frameTime);
    // Set directly, because Head would normalise the direction and lose its varying length.
    Owner->SetDirection(m_direction);
    Owner->SetAngle(FacingAngle(m_direction));
}

void CBeeSwarmMovement::LookForTarget()
{
    CPlimb* found = FindNearestCandidate(*Owner, TargetRange, GetSwarmFilter(Owner->CanTargetCamo));
    if (!found)
        return;
    m_target = found;
    m_isStuck = false;
    // The mark keeps other swarm bees away, as GetSwarmFilter excludes it.
    found->AddStatusEffect(std::make_unique<CBeeTarget>());
    if (CProjectile* bee = AsPlainProjectile(*Owner))
    {
        bee->Target = found;
        bee->NumPersists = 1;
    }
}

void CBeeSwarmMovement::OnHitPlimb(CPlimb* plimb)
{
    if (!plimb || plimb != m_target.Get() || !IsAlive(Owner))
        return;
    m_isStuck = true;
    Head(c_sittingDirection);
}

void CBeeSwarmMovement::OnTargetLost()
{
    m_target = nullptr;
    m_isStuck = false;
}

void CBeeSwarmMovement::OnTargetReplaced(CPlimb& old, CPlimb* successor)
{
    m_target = successor;
    if (StingSuccessor(*Owner, old, successor))
        return;
    // A bee still in flight, or one whose next layer it cannot take, goes back to wandering. A
    // sitting bee with no next layer dies with its Plimb.
    if (successor || !m_isStuck)
    {
        OnTargetLost();
        return;
    }
    Owner->OnCutOff();
    Owner->Expire();
}
