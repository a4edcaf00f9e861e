/*
 * Turns one FireAt call into a volley, a random shot, a fuse, a beam or a reaction to new Plimbs,
 * with sub-tasks doing the actual work. FireAt sets up counters and timers, and the tasks that
 * last then run in Process until they expire, while the beam finishes within FireAt. Multi-fire
 * and the spawn listener keep a list of sub-tasks as a template and clone from it for each shot.
 * Random points come from a generator seeded by the tower, so the order of the draws is part of
 * the result.
 */
#include "Game/Objects/Weapons/Tasks/FiringPatternTasks.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Math/Angles.h"
#include "Framework/Math/CollisionDetection/Collision.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Weapons/WeaponInfo.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>

namespace
{
// A random point may be moved this far to lie on a path, so it is drawn as much inside the range.
constexpr float c_pathSnapDistance = 15.0f;
constexpr int c_pathAttempts = 102;
constexpr int c_placementAttempts = 31;
constexpr float c_widestRandomAngle = 359.0f;
constexpr int c_fallbackScatter = 10; // the span, on each axis
constexpr float c_noSecondaryPoint = -1.0f;

// What a beam takes off the height of a Plimb's picture to get the radius that it hits.
constexpr float c_rayMargin = 3.0f;
constexpr float c_airshipRayMargin = 20.0f;

// 0 once the weapon is gone.
float GetWeaponRange(const CWeaponTask& task)
{
    return task.Tower && task.Weapon ? task.Tower->Modifiers.TargetRange(task.Weapon->TargetRange) : 0.0f;
}

bool LiesOnRay(const CPlimb& plimb, CVec2 start, CVec2 end)
{
    // The whole height less the margin serves as the radius: a picture 40 high is hit up to 37
    // from the beam, an airship 100 high up to 80.
    const float height = plimb.GetBoundsMaximum().y - plimb.GetBoundsMinimum().y;
    const float radius = height - (plimb.IsVUVAClass() ? c_airshipRayMargin : c_rayMargin);
    return (ClosestPointOnSegment(plimb.GetXY(), start, end) - plimb.GetXY()).LengthSquared() <= radius * radius;
}
} // namespace

// Multi-fire.

std::unique_ptr<CWeaponTask> CMultiFireTask::Clone() const
{
    // The copy constructor takes over the settings only, so the clone starts with no target, no
    // shots left and no chosen ids.
    return std::make_unique<CMultiFireTask>(*this);
}

void CMultiFireTask::FireAt(CPlimb* target, CVec2 origin, CVec2 direction)
{
    SetXY(origin);
    m_target = target;
    m_aim = AimAtTarget ? AngleOf(direction) : 0.0f;
    // Degrees from here on, like InitialOffset and AngleIncrement, while m_aim stays in radians to
    // turn the Offsets.
    m_shotAngle = InitialOffset + ToDegrees(m_aim);
    ApplyFireCountStat();
    if (Movement)
        Movement->Init(this, target, origin, direction);
    m_subTasks = CloneSubTasks();

    if (MarkIDForProjectiles)
    {
        // One id is shared by all projectiles of this task. The target is marked with it up front
        // so that they pass it by; a VUVA-class target is instead listed on each projectile in
        // FireShot.
        m_shotId = CProjectile::NextShotId();
        if (target && !target->IsVUVAClass())
            target->AddHitTask(m_shotId);
    }
    ForgetPoppedTarget();
    // With a delay the first shot leaves at once and Process fires the others; without one the
    // whole count goes now.
    FireVolley(ShotDelay > 0.0f ? 1 : m_shotsLeft, origin);
}

// More shots stand closer together.
void CMultiFireTask::ApplyFireCountStat()
{
    m_shotsLeft = Modifiers.FireCount(FireCount);
    // Three shots 20 degrees apart that become five stand 3 * 20 / 4 = 15 degrees apart. A single
    // shot has no gap to divide by, hence the second test.
    if (m_shotsLeft != FireCount && m_shotsLeft > 1)
        AngleIncrement = float(FireCount) * AngleIncrement / float(m_shotsLeft - 1);
}

void CMultiFireTask::ForgetPoppedTarget()
{
    if (m_target && m_target->popped)
        m_target = nullptr;
}

void CMultiFireTask::Process(const SGameTime& time)
{
    ForgetPoppedTarget();
    // The task outlives its last shot by one call, so a volley fired whole in FireAt expires at
    // the first Process.
    if (m_shotsLeft == 0)
    {
        Expire();
        return;
    }
    if (Movement)
        Movement->Update(time);
    if (ShotDelay <= 0.0f)
        return;
    m_shotTimer += time.frameTime;
    // At most one shot leaves per call, and the rest of the time is carried over: with a delay of
    // 0.1 a frame of 0.25 fires once and keeps 0.15, enough for another shot in the next frame.
    if (m_shotTimer >= ShotDelay)
    {
        FireVolley(1, GetXY());
        m_shotTimer -= ShotDelay;
    }
}

void CMultiFireTask::FireVolley(uint32_t count, CVec2 origin)
{
    CPlimb* target = m_target.Get();
    for (uint32_t shot = 0; shot < count && m_shotsLeft > 0; ++shot, --m_shotsLeft)
    {
        CVec2 position = origin;
        if (!Offsets.empty())
        {
            // An aim of -90 degrees turns the offsets by nothing, an aim of 0 by a quarter turn.
            position += RotatePoint(Offsets[shot % Offsets.size()], m_aim + c_Pi / 2.0f, {});
            if (AimOffsetsAtTarget && target)
                m_shotAngle = ToDegrees(AngleOf(target->GetXY() - position));
        }
        if (AcquireTarget)
        {
            target = AcquireNextTarget();
            if (!target)
            {
                // Nobody is left to shoot at, so the task ends early. Going on with the loop
                // instead would decrement the unsigned count below 0 and wrap it.
                m_shotsLeft = 0;
                return;
            }
            m_shotAngle = ToDegrees(AngleOf(target->GetXY() - GetXY()));
        }
        FireShot(target, position);
    }
}

CPlimb* CMultiFireTask::AcquireNextTarget()
{
    if (!Tower || !Weapon)
        return nullptr;
    // A copy, so the exclusions added below do not stay in the weapon's own filter.
    CPlimbTargetingFilter filter = Weapon->Info ? Weapon->Info->targetingFilter : CPlimbTargetingFilter();
    for (const int32_t id : m_chosenTargetIds)
        filter.AddCondition(FILTER_LIST_EXACT, {FILTER_ID, uint64_t(id), FILTER_EXCLUDE});

    CPlimbManager& plimbs = *GameSystems->plimbManager;
    // The search takes no filter as an argument, so the scope must stay alive until it has
    // returned.
    const CPlimbManager::CFilterScope scope(plimbs, filter);
    CPlimb* nearest = plimbs.GetClosestPlimbInRadius(GetXY(), GetWeaponRange(*this));
    if (nearest)
        m_chosenTargetIds.push_back(nearest->GetUniqueId());
    return nearest;
}

void CMultiFireTask::FireShot(CPlimb* target, CVec2 position)
{
    for (const auto& subTask : m_subTasks)
    {
        std::unique_ptr<CWeaponTask> shot = subTask->Clone();
        if (MarkIDForProjectiles && shot->TaskType == TASK_PROJECTILE)
        {
            CProjectile& projectile = static_cast<CProjectile&>(*shot);
            projectile.ShotId = m_shotId;
            if (m_target && m_target->IsVUVAClass())
                projectile.HitPlimbIds.push_back(m_target->GetUniqueId());
        }
        FireSubTask(std::move(shot), target, position, UnitVector(ToRadians(m_shotAngle)));
        // The angle advances per sub-task, not per shot: with two sub-tasks and an increment of
        // 10, the first shot covers 0 and 10 and the second 20 and 30, unless a target sets the
        // angle anew.
        m_shotAngle += AngleIncrement;
    }
}

// Random fire.

std::unique_ptr<CWeaponTask> CRandomFireTask::Clone() const
{
    return std::make_unique<CRandomFireTask>(*this);
}

void CRandomFireTask::FireAt(CPlimb* target, CVec2 origin, CVec2)
{
    // Without a tower the generator goes on from the state that was copied with the task.
    if (Tower)
        m_generator.seed(Tower->NextRandom());
    m_waitLeft = WaitTimeRange.x + (WaitTimeRange.y - WaitTimeRange.x) * NextFraction();
    m_target = target;
    m_origin = origin;
    // At full range the draws would all lie on one circle, and a path that runs inside it could be
    // missed.
    if (OnlyTargetPathLocations)
        FireFullRange = false;
    if (m_waitLeft <= 0.0f)
        Fire();
}

void CRandomFireTask::Process(const SGameTime& time)
{
    if (IsExpired)
        return;
    if (m_waitLeft <= 0.0f)
    {
        Fire();
        return;
    }
    m_waitLeft -= time.frameTime;
    // The fire follows in the next call. A tower that moved during the wait fires from where it
    // stands now, not from the origin it was given.
    if (m_waitLeft <= 0.0f && Tower)
        m_origin = Tower->GetXY();
}

void CRandomFireTask::Fire()
{
    const CVec2 offset = OnlyTargetPathLocations        ? FindPathOffset()
                         : OnlyTargetPlacementLocations ? FindPlacementOffset()
                                                        : DrawOffset();
    // As a direction the offset keeps its full length, so it carries the distance as well and is
    // not a unit vector.
    if (TargetIsWeaponTaskOrigin)
        FireSubTasks(m_target.Get(), m_origin + offset, {});
    else
        FireSubTasks(m_target.Get(), m_origin, offset);
    Expire();
}

float CRandomFireTask::NextFraction()
{
    // The generator yields 1 to 2^31 - 2, so the fraction is above 0; rounding to float can lift
    // the largest values to exactly 1.
    return float(m_generator()) * 0x1p-31f;
}

CVec2 CRandomFireTask::DrawOffset()
{
    const float angle = ToRadians(NextFraction() * c_widestRandomAngle);
    float distance = Range - c_pathSnapDistance;
    // A Range of 100 gives whole distances from 0 to 84, to which MinimumRange is added. Below 1
    // there is nothing to draw from, and the remainder would divide by 0.
    if (!FireFullRange)
        distance = distance >= 1.0f ? float(m_generator() % uint64_t(distance)) : 0.0f;
    return UnitVector(angle) * std::abs(MinimumRange + distance);
}

// A tower that can barely reach the path remembers where it last found it.
CVec2 CRandomFireTask::FindPathOffset()
{
    CVec2 offset;
    for (int attempt = 0; attempt < c_pathAttempts; ++attempt)
    {
        offset = DrawOffset();
        CPath* path = nullptr;
        float distance = 0.0f;
        if (!GameSystems->pathManager->FindClosestPath(m_origin + offset, path, distance, c_pathSnapDistance))
            continue;
        // The point moves onto the path itself, and is kept relative to the origin like every
        // offset here.
        offset = path->GetPositionAtDistance(distance).position - m_origin;
        if (Tower && !(Weapon && Weapon->ManuallyFired))
            Tower->SecondaryPoint = offset;
        return offset;
    }
    // With nothing remembered, the last random point is used although it lies on no path.
    if (!Tower || Tower->SecondaryPoint.x == c_noSecondaryPoint)
        return offset;

    // From the task's own numbers, which a co-op partner's machine draws alike.
    const auto scatter = [this] { return float(int(m_generator() % c_fallbackScatter) - c_fallbackScatter / 2); };
    // Drawn ahead of x in a statement of its own, because the order in which call arguments are
    // evaluated is not fixed. Each axis gets -5 to 4.
    const float y = scatter();
    return Tower->SecondaryPoint + CVec2(scatter(), y);
}

// Where no attempt succeeds, the last one stands.
CVec2 CRandomFireTask::FindPlacementOffset()
{
    const CMap* map = GameSystems->currentMap;
    CTowerFactory& factory = *GameSystems->towerFactory;
    std::unique_ptr<CBaseTower> probe;
    if (Tower && map)
        probe = factory.InstantiateTower(factory.GetTypeName(PlacementTowerType) + ".tower", Tower->OwnerId);
    // Past this point Tower and map are known to exist, as the probe is made only with both.
    if (!probe)
        return DrawOffset();
    probe->IsTaskCreated = true; // as what is to stand there

    const IGameScreen* screen = GameSystems->gameScreen;
    const SPlayArea area = screen ? screen->GetPlayerArea(Tower->OwnerId) : map->GetPlayArea();
    CVec2 point;
    for (int attempt = 0; attempt < c_placementAttempts; ++attempt)
    {
        point = m_origin + DrawOffset();
        // Clamped before the test, so even a failed last attempt lies within the player's area.
        point = {std::clamp(point.x, area.minX, area.maxX), std::clamp(point.y, area.minY, area.maxY)};
        probe->SetXY(point);
        if (map->CanPlaceTower(probe.get()))
            break;
    }
    // The probe is given up to the manager, not deleted by its unique_ptr.
    GameSystems->towerManager->DiscardTower(probe.release());
    return point - m_origin;
}

// Timer.

std::unique_ptr<CWeaponTask> CTimerFireTask::Clone() const
{
    return std::make_unique<CTimerFireTask>(*this);
}

void CTimerFireTask::FireAt(CPlimb*, CVec2 origin, CVec2 direction)
{
    SetXY(origin);
    m_direction = direction;
    m_timeLeft = TimeDelay;
    m_loopsLeft = Loops ? NumLoops : 0;
}

void CTimerFireTask::Process(const SGameTime& time)
{
    m_timeLeft -= time.frameTime;
    if (m_timeLeft > 0.0f)
    {
        if (CAnimationSystem* animation = m_display.GetAnimation())
            animation->SetTime(TimeDelay - m_timeLeft, false);
        return;
    }

    // Draw turns the share of time left into an index, which must not come from a negative number.
    m_timeLeft = 0.0f;
    FireSubTasks(nullptr, GetXY(), m_direction);
    // The count is tested before it drops, so NumLoops of 2 fires three times and 0 fires once.
    if (m_loopsLeft-- > 0)
        m_timeLeft = TimeDelay;
    else
        Expire();
}

void CTimerFireTask::Draw()
{
    if (!m_display.GetCompound() && !SpriteList.empty())
    {
        // Of four sprites the last shows at the start, where index 4 is capped to 3; at half time
        // it is index 2, at the end index 0.
        const float left = TimeDelay > 0.0f ? m_timeLeft / TimeDelay : 0.0f;
        m_display.SetCell(SpriteList[std::min(size_t(left * float(SpriteList.size())), SpriteList.size() - 1)]);
    }
    if (!m_display)
        return;
    m_display->SetXY(GetXY());
    m_display->Draw(true);
}

// Ray.

std::unique_ptr<CWeaponTask> CRayIntersectionTask::Clone() const
{
    return std::make_unique<CRayIntersectionTask>(*this);
}

void CRayIntersectionTask::FireAt(CPlimb*, CVec2 origin, CVec2 direction)
{
    const float range = GetWeaponRange(*this);
    std::vector<CPlimb*> victims;
    if (Tower && Weapon)
        GameSystems->plimbManager->GetPlimbsInRadius(origin, range, victims);
    // The beam is as long as the range only if the direction has length 1. The circle search above
    // narrows the candidates, and this segment decides.
    const CVec2 end = origin + direction * range;
    std::erase_if(victims,
                  [&](const CPlimb* plimb) { return plimb->IsUnderground() || !LiesOnRay(*plimb, origin, end); });

    for (const auto& subTask : CloneSubTasks())
        for (CPlimb* victim : victims)
            FireSubTask(subTask->Clone(), victim, origin, direction);
    Expire();
}

// At every new Plimb.

CPlimbSpawnedEventWeaponTask::CPlimbSpawnedEventWeaponTask(CWeaponFactory* factory)
    : CWeaponTask(factory, TASK_PLIMB_SPAWNED_EVENT)
{
}

// The observer part starts fresh, so a copy of a listening task is not subscribed until its own
// FireAt.
CPlimbSpawnedEventWeaponTask::CPlimbSpawnedEventWeaponTask(const CPlimbSpawnedEventWeaponTask& other)
    : CWeaponTask(other), CObserver(), Duration(other.Duration)
{
    SubtaskFilter.Clear(); // this kind fires all its sub-tasks, whatever the definition disables
}

CPlimbSpawnedEventWeaponTask::~CPlimbSpawnedEventWeaponTask() = default;

std::unique_ptr<CWeaponTask> CPlimbSpawnedEventWeaponTask::Clone() const
{
    return std::make_unique<CPlimbSpawnedEventWeaponTask>(*this);
}

void CPlimbSpawnedEventWeaponTask::FireAt(CPlimb*, CVec2, CVec2)
{
    // A second call changes nothing: it neither subscribes again nor restarts Duration.
    if (IsSubscribed())
        return;
    Subscribe(GameSystems->eventManager);
    m_subTasks = CloneSubTasks();
}

void CPlimbSpawnedEventWeaponTask::Process(const SGameTime& time)
{
    if (!IsSubscribed())
        return;
    Duration -= time.frameTime;
    if (Duration <= 0.0f)
        Expire();
}

void CPlimbSpawnedEventWeaponTask::HandleEvent(const CPlimbSpawnedEvent& event)
{
    if (IsExpired || !event.plimb || event.plimb->popped)
        return;
    // Set only while the sub-tasks are fired, so that GetTarget answers with the Plimb that has
    // just appeared.
    m_currentPlimb = event.plimb;
    for (const auto& subTask : m_subTasks)
        FireSubTask(subTask->Clone(), event.plimb, event.plimb->GetXY(), {});
    m_currentPlimb = nullptr;
}
