/*
 * Carries a shot from firing to its end: pierce, collisions, lifetime, sub tasks and graphic.
 * FireAt prepares everything, then each Process collides, moves, redraws the state and ages the
 * projectile. HitPlimb fires the collision tasks and uses up NumPersists, while OnCutOff and
 * Expire fire further sub tasks at the end of the range and of the life. The movement is called
 * back from FireAt, Process and HitPlimb and may itself hit, cut off or expire the projectile, so
 * these methods have to stand being entered from within each other.
 */
#include "Game/Objects/Weapons/Projectile.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/SpriteCopy.h"
#include "Game/Objects/Weapons/Tasks/DamageTasks.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <limits>

namespace
{

constexpr uint32_t c_metalPlimbs = PLIMB_LEAD | PLIMB_GOLDEN;
constexpr float c_lastFrameMargin = 0.01f; // an animation that plays once stops this far before its end

uint32_t g_lastShotId = 0;

// Armour and ice stop a projectile whose damage they are immune to, unless it is a juggernaut.
bool Deflects(const CPlimb& plimb, uint32_t damageType)
{
    // The juggernaut test compares the whole value, so that type mixed with others can still be
    // stopped. An immune Plimb without metal, ice or PLIMB_ZEDIREVUVA costs the projectile just
    // its usual one pierce.
    return (damageType & plimb.damageImmunity) && damageType != DAMAGE_JUGGERNAUT &&
           ((plimb.GetType() & (c_metalPlimbs | PLIMB_ZEDIREVUVA)) || plimb.HasStatusEffect(STATUS_ICE));
}

} // namespace

CProjectile::CProjectile(CWeaponFactory* factory, TASK_TYPE type) : CWeaponTask(factory, type) {}

CProjectile::CProjectile(const CProjectile& other) : CProjectile(other, other) {}

// Takes the settings from the second argument and the task state from the first. Beyond the two
// bases it carries over only the position and the graphic.
CProjectile::CProjectile(const CProjectile& other, const SProjectileSettings& settings)
    : CWeaponTask(other), SProjectileSettings(settings)
{
    SetXY(other.GetXY());
    // A compound sprite is copied as a whole, while a plain one is rebuilt from its cell.
    if (const CCompoundSprite* compound = other.GetCompound())
        SetGraphic(CopySprite(*compound));
    else if (other.Graphic)
        SetGraphicSprite(other.Graphic->GetSpriteInfo());
}

CProjectile::~CProjectile() = default;

int32_t CProjectile::NextShotId()
{
    // Counted up before use, so the first id is 1.
    return int32_t(++g_lastShotId);
}

std::unique_ptr<CWeaponTask> CProjectile::Clone() const
{
    return std::make_unique<CProjectile>(*this);
}

void CProjectile::FireAt(CPlimb* target, CVec2 origin, CVec2 direction)
{
    Target = target;
    // The mark for unlimited pierce must not go through the modifiers as if it were a count. The
    // upper bound keeps a huge result from turning negative in the cast, since HitPlimb does not
    // use up a negative count.
    if (NumPersists != c_unlimitedPierce && !ForcePersists)
    {
        const uint32_t pierce = Modifiers.DoublePierce(float(Modifiers.PoppingPower(float(NumPersists))));
        NumPersists = int32_t(std::min<uint32_t>(pierce, std::numeric_limits<int32_t>::max()));
    }
    if (RemoveOnRoundEnd || GrowsOnRoundEnd)
        CObserver<CRoundEndedEvent>::Subscribe(GameSystems->eventManager);
    if (TerminateOnTowerRemoved)
        CObserver<CTowerRemovedEvent>::Subscribe(GameSystems->eventManager);

    SetXY(origin);
    LastPosition = origin;
    Direction = direction;
    // The spread comes before the graphic and the movement, as both start from the final
    // Direction.
    if (HasSpreadAngle)
        ApplySpread();
    StartGraphic();

    // Has to be ready before Movement->Init: a hook that starts on its target calls HitPlimb from
    // there, which fires these tasks. An empty list stands for all sub tasks.
    CollisionTasks =
        TasksToProcessOnCollision.empty() ? CloneSubTasks() : CloneListedSubTasks(TasksToProcessOnCollision);
    if (Movement)
        Movement->Init(this, target, origin, Direction);
    if (HasRandomOrientation && Tower)
    {
        const float angle = Tower->NextRandomFraction() * 360.0f;
        if (Graphic)
            Graphic->SetAngle(angle);
    }
}

void CProjectile::ApplySpread()
{
    // Centred on the aim: with a SpreadAngle of 30, a fraction of 0.9 turns it by 0.4 * 30 = 12
    // degrees. The result is a unit vector, so a length that Direction carried is not kept.
    if (Tower)
        Direction = UnitVector(AngleOf(Direction) + ToRadians((Tower->NextRandomFraction() - 0.5f) * SpreadAngle));
    else if (Weapon)
        QZLog("BaseTower is NULL, weapon type %d", int(Weapon->Type));
    else
        QZLog("Weapon is NULL");
}

WeaponTaskList CProjectile::CloneListedSubTasks(const std::vector<int32_t>& indices) const
{
    uint64_t listed = 0;
    for (const int32_t index : indices)
        listed |= CEnabledSubtaskFilter::BitOf(uint32_t(index));
    // Narrowed in a copy, so the projectile's own SubtaskFilter stays as it is for later calls.
    CEnabledSubtaskFilter filter = SubtaskFilter;
    filter.Include(FILTER_TYPE, listed);
    return CloneSubTasks(&filter);
}

void CProjectile::Process(const SGameTime& time)
{
    if (Target && Target->popped)
        Target = nullptr;
    // Collides before moving, while LastPosition still holds where the previous step began, so the
    // ground covered in that step is known.
    if (GameSystems && GameSystems->plimbManager)
        GameSystems->plimbManager->CollideProjectile(this);
    LastPosition = GetXY();
    if (Movement)
        Movement->Update(time);
    UpdateGraphic(time);

    if (!HasLimitedDuration)
        return;
    TimeAlive += time.frameTime;
    // The limit itself is still alive: with a lifetime of 1 and steps of 0.25, the fifth step
    // expires it.
    if (TimeAlive > Modifiers.ProjectileLifetime(LimitedDuration))
        Expire();
}

void CProjectile::HitPlimb(CPlimb* plimb)
{
    // A spent projectile can stay around when TerminateOnZeroPersists is off, and must then hit
    // nothing more.
    if (NumPersists == 0 || (OnlyCollidePastCutOff && !PastCutOff))
        return;

    const bool isDeflected = FireCollisionTasks(*plimb);
    // A negative count skips this block, so it neither runs down nor is stopped by a deflection.
    // Otherwise 5 becomes 4 after a plain hit and 0 after a deflected one.
    if (NumPersists > 0)
    {
        NumPersists = isDeflected ? 0 : NumPersists - 1;
        if (isDeflected)
            ShowDeflection(*plimb);
        if (NumPersists == 0 && TerminateOnZeroPersists)
            Expire();
    }
    if (!IsExpired)
        RememberAirship(*plimb);
    // Told last, when the pierce is settled: a ricochet checks whether its owner is still alive
    // before it looks for the next goal.
    if (Movement)
        Movement->OnHitPlimb(plimb);
}

// By index: a movement that hears of the hit may fire the projectile anew.
bool CProjectile::FireCollisionTasks(CPlimb& plimb)
{
    bool isDeflected = false;
    for (size_t i = 0; i < CollisionTasks.size(); ++i)
    {
        // A clone is fired, which leaves the listed task for the next Plimb. One deflected damage
        // task is enough to stop the projectile, whatever the others do.
        const CWeaponTask& fired = FireSubTask(CollisionTasks[i]->Clone(), &plimb, GetXY(), Direction);
        if (fired.TaskType == TASK_DAMAGE)
            isDeflected |= Deflects(plimb, static_cast<const CApplyDamageTask&>(fired).DamageType);
    }
    return isDeflected;
}

void CProjectile::RememberAirship(const CPlimb& plimb)
{
    if (CollisionType == COLLISION_ONCE && plimb.IsVUVAClass())
        HitPlimbIds.push_back(plimb.GetUniqueId());
}

void CProjectile::ShowDeflection(CPlimb& plimb)
{
    // Metal is tested first, so a frozen lead Plimb gives a spark and not the frozen sound.
    if (plimb.GetType() & c_metalPlimbs)
    {
        C_GameSFXManager::GetInstance().Play(SOUND_METAL_HIT);
        GameSystems->plimbManager->GetPopEffectPool().ShowSpark(plimb.GetXY());
    }
    else if (plimb.GetType() == PLIMB_ZEDIREVUVA)
        GameSystems->eventManager->SendEvent(CPlimbSparkEvent(&plimb, GetXY(), GetAngle() - 270.0f));
    else
        C_GameSFXManager::GetInstance().Play(SOUND_FROZEN_HIT);
}

void CProjectile::OnCutOff()
{
    // One that does not collide has no hits to fire its sub tasks, so they go off here.
    if (CollisionType & COLLISION_NONE)
        FireSubTasks(Target.Get(), GetXY(), Direction);
    PastCutOff = true;
}

void CProjectile::Expire()
{
    // Marked before anything is fired, so a second or nested call returns here and the terminate
    // tasks go off once.
    if (std::exchange(IsExpired, true))
        return;
    // An unlimited or unspent count is not 0, so with that flag a projectile that merely runs out
    // of time fires nothing.
    if (TasksToProcessOnTerminate.empty() || (OnlyFireTerminateTasksOnZeroPersists && NumPersists != 0))
        return;
    for (auto& subTask : CloneListedSubTasks(TasksToProcessOnTerminate))
        FireSubTask(std::move(subTask), Target.Get(), GetXY(), Direction);
}

void CProjectile::HandleEvent(const CRoundEndedEvent&)
{
    // A count of 5 that grows by 3 under a MaxGrowth of 7 becomes 7. Growth comes before the
    // checks below, so it also happens in the mode that returns early, and it can save a spent
    // projectile from expiring.
    if (GrowsOnRoundEnd)
        NumPersists = int32_t(std::min(uint32_t(NumPersists) + AmountToGrow, MaxGrowth));

    // In that mode one round runs into the next.
    const CGameProfile* game = GameSystems->currentGame;
    if (game && game->Mode == eGameMode::Zerezividi)
        return;
    if (RemoveOnRoundEnd || (NumPersists <= 0 && TerminateOnZeroPersists))
        Expire();
}

void CProjectile::HandleEvent(const CTowerRemovedEvent& event)
{
    // The event tells of whichever tower was removed, so it is matched against this one.
    if (TerminateOnTowerRemoved && event.Tower == Tower)
        Expire();
}

// The graphic.

CCompoundSprite* CProjectile::GetCompound() const
{
    return Graphic && Graphic->IsCompound() ? static_cast<CCompoundSprite*>(Graphic.get()) : nullptr;
}

void CProjectile::SetGraphic(std::unique_ptr<CSprite> graphic)
{
    // The new graphic takes over the old one's angle, so a swap in flight does not undo a spin or
    // a random orientation.
    if (Graphic && !HasFixedAngle)
        graphic->SetAngle(Graphic->GetAngle());
    Graphic = std::move(graphic);
    AddChild(Graphic.get());
}

void CProjectile::SetGraphicSprite(SSpriteInfo* cell)
{
    // A plain sprite just gets the new cell and keeps its other state; a compound or missing one
    // is replaced.
    if (Graphic && !Graphic->IsCompound())
        Graphic->SetSpriteInfo(cell);
    else
        SetGraphic(std::make_unique<CSprite>(cell, false, 0.0f, 0.0f));
}

void CProjectile::SetGraphicCompound(SCompoundSprite* definition)
{
    if (CCompoundSprite* compound = GetCompound())
        compound->CreateFromCompound(definition);
    else
        SetGraphic(std::make_unique<CCompoundSprite>(CVec2(), definition, nullptr));
}

// Most fly straight, so the arc tangent is kept.
void CProjectile::TurnToDirection()
{
    if (HasFixedAngle)
        return;
    if (Direction != m_facedDirection)
    {
        m_facedDirection = Direction;
        m_facing = FacingAngle(Direction);
    }
    SetAngle(m_facing);
}

void CProjectile::StartGraphic()
{
    TurnToDirection();
    const CCompoundSprite* compound = GetCompound();
    CAnimationSystem* animation = compound ? compound->GetAnimation() : nullptr;
    if (!animation)
        return;
    if (LoopAnimation)
        animation->PlayLooping(false);
    else
        animation->PlayTo(animation->length - c_lastFrameMargin);
    // The children loop even when the parent animation plays once.
    animation->PlayChildrenLooping();
}

void CProjectile::UpdateGraphic(const SGameTime& time)
{
    TurnToDirection();
    if (!Graphic)
        return;
    // Only the graphic spins, on top of the angle that TurnToDirection gives the projectile. A
    // rate of 360 and a step of 0.05 seconds add 18 degrees.
    if (SpinRate != 0.0f && !HasFixedAngle && !HasRandomOrientation)
        Graphic->SetAngle(Graphic->GetAngle() + SpinRate * time.frameTime);

    CCompoundSprite* compound = GetCompound();
    if (!compound)
        return;
    if (GraphicsAtPierceLevels.empty())
        compound->Process(time);
    else if (CAnimationSystem* animation = compound->GetAnimation())
    {
        // Picks the highest level that is not above NumPersists: with levels 1, 5 and 10, a count
        // of 7 finds 10 and steps back to 5. A count below the first level stays on the first, as
        // there is nothing before it to step back to.
        auto level = GraphicsAtPierceLevels.upper_bound(NumPersists);
        if (level != GraphicsAtPierceLevels.begin())
            --level;
        animation->SetTime(level->second, false);
    }
}

void CProjectile::Draw()
{
    const CCompoundSprite* compound = GetCompound();
    // A compound without a definition, a sprite without a cell and a missing graphic all draw
    // nothing.
    if (compound ? !compound->GetDefinition() : !Graphic || !Graphic->GetSpriteInfo())
        return;
    UpdateTransform();
    Graphic->Draw(true);
}
