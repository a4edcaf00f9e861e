#include "Game/Objects/Weapons/Weapon.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Math/Angles.h"
#include "Framework/Math/CollisionDetection/Collision.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"
#include "Game/Events/WeaponEvents.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/SpriteCopy.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

#include <algorithm>

namespace
{

// Where a weapon's animation rests, and how far before its end it stops.
constexpr float c_animationMargin = 0.0001f;

// Portions of a pool differ by less than this.
constexpr int c_poolJitter = 5;

// Of two shells that land in one step the second hits only what is popped, as the children come with the next. Mortars
// that have waited for the same Plimb would fire in step from then on.
bool HasOtherMortarJustFired(const CWeapon& weapon)
{
    if (weapon.Type != WEAPON_MORTAR_TOWER)
        return false;
    const auto hasJustFired = [&](const CBaseTower* tower)
    {
        const bool isOther = tower != weapon.Tower && tower->Type == TOWER_MORTAR_TOWER && tower->IsActive;
        const CWeapon* const other = isOther ? tower->GetWeapon(0) : nullptr;
        return other && other->State == WEAPON_STATE_COOLDOWN && other->Timer == 0.0f;
    };
    return std::ranges::any_of(weapon.GameSystems->towerManager->GetObjects(), hasJustFired);
}

} // namespace

CWeapon::CWeapon(CGameSystemPointers* systems, CWeaponFactory* factory)
{
    GameSystems = systems;
    Factory = factory;
}

CWeapon::~CWeapon() = default;

std::unique_ptr<CWeapon> CWeapon::Clone() const
{
    auto copy = std::make_unique<CWeapon>(GameSystems, Factory);
    copy->CopyFrom(*this);
    return copy;
}

void CWeapon::CopyFrom(const CWeapon& original)
{
    if (original.Sprite)
        SetSprite(CopySprite(*original.Sprite));
    static_cast<SWeaponData&>(*this) = original;
    Target = original.Target;
    if (StartsOnCooldown)
        StartCooldown();
}

void CWeapon::SetTower(CBaseTower* tower, bool subscribe)
{
    if (subscribe && GameSystems)
    {
        CObserver<CRoundStartedEvent>::Subscribe(GameSystems->eventManager);
        CObserver<CRoundEndedEvent>::Subscribe(GameSystems->eventManager);
        if (AllowFiringOnlyOnRoundStart)
            CObserver<CTowerSpawnedEvent>::Subscribe(GameSystems->eventManager);
        m_isAnnounced = true;
    }
    Tower = tower;
    if (tower && GameSystems)
        Factory = GameSystems->GetWeaponFactory(tower->OwnerId);
    ManualEventSent = false;
}

void CWeapon::StopObserving()
{
    CObserver<CRoundStartedEvent>::Subscribe(nullptr);
    CObserver<CRoundEndedEvent>::Subscribe(nullptr);
    CObserver<CTowerSpawnedEvent>::Subscribe(nullptr);
}

void CWeapon::Retire()
{
    // An upgrade may have made an announced ability an ordinary weapon since.
    if (ManualEventSent || (ManuallyFired && m_isAnnounced))
        GameSystems->eventManager->SendEvent(CTowerRemovedManualWeaponEvent(Tower, this));
    StopObserving();
    ForgetPointers();
    LiveTasks.clear();
    IsEnabled = false;
}

void CWeapon::AnnounceManualWeapon()
{
    if (!ManuallyFired || ManualEventSent || !Tower || Tower->IsTaskCreated)
        return;
    ManualEventSent = true;
    GameSystems->eventManager->SendEvent(CTowerAddedManualWeaponEvent(Tower, this));
}

// Ready, wind-up, cooldown.

bool CWeapon::IsRoundInProgress() const
{
    return GameSystems && GameSystems->roundManager->running;
}

bool CWeapon::IsDisabledByTargetMode() const
{
    return DisabledOnTargetModes & uint32_t(Tower->TargetMode);
}

bool CWeapon::CanDetectCamo() const
{
    return HasSelfTargetCamo ? CanSelfTargetCamo : Tower->CanDetectCamo();
}

float CWeapon::GetCooldownDuration() const
{
    if (!Tower)
        return CooldownTime;
    return ManuallyFired ? Tower->Modifiers.AbilityCooldown(CooldownTime) : Tower->Modifiers.Cooldown(CooldownTime);
}

bool CWeapon::HasUseForTarget(float frameTime) const
{
    // The player fires these at any moment, or sees them aim.
    if (ManuallyFired || TargetsIndependently)
        return true;
    if (State == WEAPON_STATE_COOLDOWN)
        return GetCooldownDuration() - (Timer + frameTime) <= 0.0f;
    // A volley fires its weapons even while they are switched off.
    return State == WEAPON_STATE_WIND_UP || IsEnabled || !Tower->SlotsToFireEveryNShots.empty();
}

bool CWeapon::Update(const SGameTime& time)
{
    if (StandsStill())
        return false;

    const bool firesByItself = IsEnabled && !ManuallyFired && !IsDisabledByTargetMode();
    const bool fired = AdvanceState(time.frameTime, firesByItself, true) && !HasOtherMortarJustFired(*this);
    if (fired)
    {
        Fire();
        StartCooldown();
    }
    UpdateSprite(time);
    return fired;
}

bool CWeapon::AdvanceState(float frameTime, bool firesByItself, bool hasRoom)
{
    switch (State)
    {
    case WEAPON_STATE_WIND_UP:
        return WindUp(frameTime) && hasRoom;
    case WEAPON_STATE_COOLDOWN:
        CoolDown(frameTime, firesByItself);
        break;
    case WEAPON_STATE_READY:
        if (firesByItself && !FiresOnRoundEnd && hasRoom)
            TryFire(Target.Get());
        break;
    }
    return false;
}

bool CWeapon::WindUp(float frameTime)
{
    Timer += frameTime;
    UpdateTargetDirection();
    return Timer >= Tower->Modifiers.FireDelay(FireDelayTime);
}

void CWeapon::CoolDown(float frameTime, bool mayFire)
{
    Timer += frameTime;
    if (GetRemainingCooldown() > 0.0f)
        return;
    if (!mayFire || !TryFire(Target.Get()) || FiresOnRoundEnd)
        ResetToReady();
}

bool CWeapon::TryFire(CPlimb* target)
{
    const bool lacksTarget = (!target || target->popped) && RequiresTargetToFire &&
                             !(CanFireWithNoTargetsAndRoundInProgress && IsRoundInProgress());
    if (lacksTarget || IsAtTaskLimit() || (TotalAmmo >= 0 && RemainingAmmo == 0))
    {
        if (DisableSlotWhenOutOfAmmo && RemainingAmmo == 0 && Tower)
            if (CWeaponSlot* slot = Tower->FindWeaponSlot(this))
                slot->IsEnabled = false;
        return false;
    }

    if (Tower)
        Tower->OnWeaponFired(Tower->FindWeaponSlot(this));
    if (CAnimationSystem* animation = Sprite ? Sprite->GetAnimation() : nullptr)
    {
        animation->PlayTo(animation->length - c_animationMargin);
        FireAnimationPlaying = true;
    }
    State = WEAPON_STATE_WIND_UP;
    Timer = 0.0f;
    UpdateTargetDirection();
    return true;
}

void CWeapon::StartCooldown()
{
    State = WEAPON_STATE_COOLDOWN;
    Timer = 0.0f;
}

void CWeapon::ResetToReady()
{
    State = WEAPON_STATE_READY;
    Timer = 0.0f;
    if (Tower)
        Tower->OnWeaponCycleEnded(Tower->FindWeaponSlot(this));
    if (CAnimationSystem* animation = Sprite ? Sprite->GetAnimation() : nullptr)
    {
        animation->SetTime(c_animationMargin, false);
        animation->playState = CAnimationSystem::STOPPED; // its parts go on looping
        FireAnimationPlaying = false;
    }
}

void CWeapon::UpdateTargetDirection()
{
    if (!Target || !Tower)
        return;
    AimDirection = Target->GetXY() - Tower->GetXY();
    if (Tower->RotatesToTarget && !TargetsIndependently && Tower->TargetMode != TARGET_MANUAL_ACTIVE)
        Tower->TurnTo(Target->GetXY());
}

// The shot.

void CWeapon::Fire()
{
    if (!Tower || IsAtTaskLimit() || (MaxShots > 0 && ShotCount >= MaxShots))
        return;

    const CModifierStack modifiers = GetShotModifiers();
    ++ShotCount;
    if (RemainingAmmo > 0)
        --RemainingAmmo;

    WeaponTaskList tasks;
    Factory->CloneWeaponTasks(*this, tasks);
    if (ManuallyFired)
        GameSystems->eventManager->SendEvent(SFiredSpecialAbilityEvent(Type));

    for (auto& clone : tasks)
    {
        CWeaponTask& task = *clone;
        task.Weapon = this;
        task.SetTower(Tower);
        task.Modifiers = modifiers;
        task.CanTargetCamo = modifiers.CanTargetCamo(CanDetectCamo());
        GameSystems->weaponTaskManager->Add(clone.release());
        const SLaunch launch = Aim();
        task.FireAt(Target.Get(), launch.origin, launch.direction);
    }
}

CModifierStack CWeapon::GetShotModifiers() const
{
    CModifierStack modifiers = Tower->Modifiers;
    for (const auto& [period, modifier] : EveryNthShotModifiers)
        if (period > 0 && ShotCount % period == 0)
            modifiers.AddModifier(modifier, c_mergedBuffSlot);
    return modifiers;
}

CWeapon::SLaunch CWeapon::Aim()
{
    SLaunch launch = AimFromTower();
    if (!Sprite || LaunchOffset == CVec2())
        return launch;

    // A weapon that is seen apart from its tower fires from its own muzzle.
    launch.origin = GetFirePosition();
    if (Target)
    {
        launch.direction = Target->GetXY() - launch.origin;
        if (TargetsIndependently)
            AimDirection = launch.direction;
    }
    return launch;
}

CWeapon::SLaunch CWeapon::AimFromTower()
{
    CBaseTower& tower = *Tower;
    const CVec2 muzzle = tower.GetMuzzlePosition();
    const bool startsAtTarget = tower.TargetIsWeaponOrigin || ForceTargetWeaponOrigin;
    // A mortar without a target goes on shelling the last point.
    const bool remembersPoint = tower.Type == TOWER_MORTAR_TOWER && IsStandardTargetMode(tower.TargetMode);

    if (ForwardFiring)
        return {muzzle, FacingDirection(tower.GetAngle())};
    if (tower.TargetMode == TARGET_MANUAL_ACTIVE || tower.TargetMode == TARGET_MANUAL_PASSIVE)
        return {startsAtTarget ? tower.TargetPoint : muzzle, tower.TargetPoint - tower.GetXY()};
    if (Target)
    {
        const CVec2 point = Target->GetXY();
        if (remembersPoint)
            tower.SecondaryPoint = point;
        return {startsAtTarget ? point : muzzle, point - muzzle};
    }
    if (remembersPoint)
        return {tower.SecondaryPoint, tower.SecondaryPoint - tower.GetXY()};
    return {muzzle, AimDirection};
}

CVec2 CWeapon::GetFirePosition() const
{
    return Tower->GetXY() + RotatePoint(LaunchOffset, ToRadians(GetSpriteAngle()), {});
}

void CWeapon::CollectTasksOfType(TASK_TYPE type, std::vector<CWeaponTask*>& out) const
{
    for (CWeaponTask* task : LiveTasks)
        if (task->TaskType == type)
            out.push_back(task);
}

void CWeapon::RemoveTask(const CWeaponTask* task)
{
    const auto found = std::ranges::find(LiveTasks, task);
    if (found != LiveTasks.end())
        LiveTasks.erase(found);
}

void CWeapon::SetEveryNthShotModifier(uint32_t period, const CTowerStatModifier& modifier)
{
    EveryNthShotModifiers[period] = modifier;
}

// Rounds and money.

void CWeapon::HandleEvent(const CRoundStartedEvent&)
{
    if (AllowFiringOnlyOnRoundStart)
        SpreadShotsOverRound();
}

void CWeapon::HandleEvent(const CTowerSpawnedEvent& event)
{
    if (AllowFiringOnlyOnRoundStart && event.Tower == Tower && IsRoundInProgress())
        SpreadShotsOverRound();
}

void CWeapon::SpreadShotsOverRound()
{
    RemainingAmmo = TotalAmmo;
    if (TotalAmmo > 0)
        CooldownTime = GameSystems->roundManager->GetRoundDuration() / float(TotalAmmo);
    StartCooldown();
    Timer = GetCooldownDuration() * 0.5f; // where no pause follows, a last shot at the very end would never come
}

void CWeapon::HandleEvent(const CRoundEndedEvent&)
{
    Target = nullptr;
    HeldMoney = std::min(ClampToUnsigned(float(HeldMoney) * InterestMultiplier), MaxMoney);

    if (!FiresOnRoundEnd || !IsEnabled || State != WEAPON_STATE_READY || !Tower || Tower->IsExpired)
        return;
    if (++RoundsSinceShot < NumberOfRoundsBetweenShots)
        return;
    if (TryFire(nullptr))
    {
        Fire();
        StartCooldown();
    }
    RoundsSinceShot = 0;
}

void CWeapon::AddMoney(uint32_t amount)
{
    HeldMoney = uint32_t(std::min<uint64_t>(uint64_t(HeldMoney) + amount, MaxMoney));
}

void CWeapon::CollectMoney()
{
    if (const uint32_t amount = std::exchange(HeldMoney, 0))
        GameSystems->eventManager->SendEvent(CGiveMoneyEvent(amount, Tower ? Tower->Type : 0, true));
}

uint32_t CWeapon::TakeFromPool()
{
    const float fraction = Tower ? Tower->NextRandomFraction() : 0.0f;
    uint32_t amount = ClampToUnsigned(PoolMinimum + (PoolMaximum - PoolMinimum) * fraction);
    if (PoolDraws > 0)
    {
        // The last draw takes what is left.
        amount = PoolDraws == 1 ? PoolAmount : PoolAmount / uint32_t(PoolDraws) + uint32_t(EngineRand() % c_poolJitter);
        --PoolDraws;
    }
    amount = std::min(amount, PoolAmount);
    PoolAmount -= amount;
    return amount;
}

// The sprite.

void CWeapon::SetSprite(std::unique_ptr<CCompoundSprite> sprite)
{
    Sprite = std::move(sprite);
    if (!Sprite || !Sprite->GetAnimation())
        return;
    Sprite->GetAnimation()->SetTime(c_animationMargin, false);
    LaunchOffset = FindFirePosition(*Sprite);
    RewindAndLoopSubCompounds(*Sprite, c_animationMargin);
}

void CWeapon::UpdateSprite(const SGameTime& time)
{
    if (!Sprite)
        return;
    Sprite->Process(time);
    CAnimationSystem* animation = Sprite->GetAnimation();
    if (!FireAnimationPlaying || !animation || animation->playState != CAnimationSystem::STOPPED)
        return;
    if (!DontResetAnimation)
        animation->SetTime(c_animationMargin, false);
    FireAnimationPlaying = false;
}

float CWeapon::GetSpriteAngle() const
{
    if (!Sprite)
        return 0.0f;
    if (!RotatesToTarget)
        return Sprite->GetAngle();
    return TargetsIndependently && Target && ShowRange ? FacingAngle(AimDirection) : Tower->GetAngle();
}

void CWeapon::Draw()
{
    if (!Sprite || !Tower)
        return;
    Sprite->SetXY(Tower->GetXY() + Offset);
    Sprite->SetAngle(GetSpriteAngle());
    const CAnimationSystem* animation = Sprite->GetAnimation();
    if (DrawWhenOutOfAmmo || !IsOutOfAmmo() || (animation && animation->IsPlaying()))
        Sprite->Draw(true);
}

void CWeapon::DrawRange()
{
    if (!Tower || !Tower->IsSelected || ManuallyFired)
        return;
    const float range = Tower->UseDefaultRangeCircle ? Tower->DefaultRangeSize : TargetRange;
    Tower->DrawRangeCircle(Tower->Modifiers.TargetRange(range));
}
