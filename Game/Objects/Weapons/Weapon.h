#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/TrackedPointer.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Towers/TargetingFilter.h"
#include "Game/Objects/Towers/TowerStatModifier.h"
#include "Game/Objects/Weapons/WeaponTypes.h"

#include <map>
#include <memory>
#include <vector>

class CCompoundSprite;
class CModifierStack;
class CPlimb;
class CWeaponFactory;
class CWeaponTask;
struct CGameSystemPointers;
struct SGameTime;
struct SWeaponInfo;

// Saves hold these numbers.
enum WEAPON_STATE : int32_t
{
    WEAPON_STATE_WIND_UP = 0,
    WEAPON_STATE_COOLDOWN = 1,
    WEAPON_STATE_READY = 2,
};

// All that a clone takes from its original.
struct SWeaponData
{
    CGameSystemPointers* GameSystems = nullptr;
    CWeaponFactory* Factory = nullptr;
    SWeaponInfo* Info = nullptr; // the definition
    CBaseTower* Tower = nullptr; // which owns it
    uint32_t Type = WEAPON_TEST_WEAPON;
    int32_t UpgradePathA = 0; // task upgrades received, which choose the tree that is fired
    int32_t UpgradePathB = 0;
    CEnabledSubtaskFilter SubtaskFilter;
    // For the first shot and every Nth after it, by N.
    std::map<uint32_t, CTowerStatModifier> EveryNthShotModifiers;

    WEAPON_STATE State = WEAPON_STATE_READY;
    float Timer = 0.0f; // seconds in this state
    float FireDelayTime = 0.0f;
    float CooldownTime = 0.0f;
    bool StartsOnCooldown = false; // and stands still between rounds
    bool ManuallyFired = false;    // an ability
    bool ManualEventSent = false;
    int32_t CostToFire = 0;
    uint32_t DisabledOnTargetModes = 0;
    bool AllowFiringOnlyOnRoundStart = false; // each round refills it and spreads its shots over the round
    bool FiresOnRoundEnd = false;
    uint32_t NumberOfRoundsBetweenShots = 0;
    uint32_t RoundsSinceShot = 0;

    float TargetRange = 0.0f;
    CVec2 AimDirection = {0.0f, -1.0f}; // to the last target, of any length
    bool HasSelfTargetMode = false;     // in place of the tower's
    uint32_t SelfTargetMode = 0;
    bool HasSelfTargetCamo = false; // likewise
    bool CanSelfTargetCamo = false;
    float HalfTargetingArc = 0.0f; // degrees
    bool TargetsIndependently = false;
    bool CanSpotFromOtherTowers = false;
    bool CanTargetUnderground = false;
    bool RequiresTargetToFire = true;
    bool CanFireWithNoTargetsAndRoundInProgress = false;
    bool ForwardFiring = false;
    bool ForceTargetWeaponOrigin = false;

    int32_t TaskLimit = -1; // of LiveTasks; none when negative
    int32_t TotalAmmo = -1; // unlimited when negative
    int32_t RemainingAmmo = 0;
    bool DisableSlotWhenOutOfAmmo = false;
    uint32_t MaxShots = 0; // in its life; 0 is no limit
    uint32_t ShotCount = 0;

    uint32_t HeldMoney = 0; // of a bank
    uint32_t MaxMoney = 0;
    float InterestMultiplier = 0.0f;
    uint32_t PoolAmount = 0; // an award that is dropped in portions
    int32_t PoolDraws = -1;
    float PoolMinimum = 0.0f;
    float PoolMaximum = 0.0f;

    CVec2 Offset;       // of the sprite from the tower
    CVec2 LaunchOffset; // the muzzle, from the centre of the tower, with the sprite unturned
    bool RotatesToTarget = true;
    bool ShowRange = true;
    bool DontResetAnimation = false;
    bool DrawWhenOutOfAmmo = true;
    bool FireAnimationPlaying = false;
};

// One weapon of a tower. The tower gives it a target; it winds up, fires its tasks, cools down and is ready again.
class CWeapon : public SWeaponData,
                public CTracked,
                public CObserver<CRoundStartedEvent>,
                public CObserver<CRoundEndedEvent>,
                public CObserver<CTowerSpawnedEvent>
{
public:
    CWeapon(CGameSystemPointers* systems, CWeaponFactory* factory);
    CWeapon(const CWeapon&) = delete;
    CWeapon& operator=(const CWeapon&) = delete;
    ~CWeapon() override;

    virtual std::unique_ptr<CWeapon> Clone() const;
    // A weapon that does not subscribe sends no event when it goes, either.
    virtual void SetTower(CBaseTower* tower, bool subscribe);
    // Takes LaunchOffset from the sprite's "FirePosition".
    void SetSprite(std::unique_ptr<CCompoundSprite> sprite);
    virtual void StopObserving();
    // What its slot does when it lets go: the weapon leaves the abilities, its tasks and whoever tracks it.
    void Retire();

    // True when it fired.
    virtual bool Update(const SGameTime& time);
    // Starts the wind-up, if the weapon may fire.
    virtual bool TryFire(CPlimb* target);
    // One shot at Target, whatever the state.
    virtual void Fire();
    void StartCooldown();
    void ResetToReady();
    float GetCooldownDuration() const;
    float GetRemainingCooldown() const { return GetCooldownDuration() - Timer; }
    bool IsOutOfAmmo() const { return TotalAmmo > 0 && RemainingAmmo == 0; }
    bool IsAtTaskLimit() const { return TaskLimit >= 0 && std::ssize(LiveTasks) >= TaskLimit; }
    bool IsDisabledByTargetMode() const;
    bool CanDetectCamo() const;
    // False when nothing could come of a target in this step, so that the search can be saved.
    bool HasUseForTarget(float frameTime) const;
    void UpdateTargetDirection();
    CVec2 GetFirePosition() const;
    void AnnounceManualWeapon();

    void CollectTasksOfType(TASK_TYPE type, std::vector<CWeaponTask*>& out) const;
    void RemoveTask(const CWeaponTask* task);
    void DisableSubtask(uint32_t index) { SubtaskFilter.Disable(index); }
    void SetEveryNthShotModifier(uint32_t period, const CTowerStatModifier& modifier);

    void AddMoney(uint32_t amount);
    void CollectMoney();
    uint32_t TakeFromPool();

    virtual void Draw();
    virtual void DrawRange();

    bool IsEnabled = false;              // its slot's state after the modifiers; the tower writes it every step
    CTrackedPointer<CPlimb> Target;      // likewise
    std::vector<CWeaponTask*> LiveTasks; // sub-tasks too; the task manager keeps the list
    uint32_t SacrificeBonus = 0;
    std::unique_ptr<CCompoundSprite> Sprite;

protected:
    void CopyFrom(const CWeapon& original);
    bool IsRoundInProgress() const;
    bool StandsStill() const { return (ManuallyFired || StartsOnCooldown) && !IsRoundInProgress(); }
    // One step of the present state; true when the shot is due. Without room for its target a weapon neither leaves
    // the ready state nor ends a wind-up.
    bool AdvanceState(float frameTime, bool firesByItself, bool hasRoom);
    // Adds the time; true when the wind-up is over.
    bool WindUp(float frameTime);
    // Adds the time; at the end goes straight into the next wind-up if it may, else becomes ready.
    void CoolDown(float frameTime, bool mayFire);
    void UpdateSprite(const SGameTime& time);

private:
    struct SLaunch
    {
        CVec2 origin;
        CVec2 direction;
    };

    void HandleEvent(const CRoundStartedEvent& event) override;
    void HandleEvent(const CRoundEndedEvent& event) override;
    void HandleEvent(const CTowerSpawnedEvent& event) override;

    void SpreadShotsOverRound();
    // Worked out and not read from the sprite: where a shot starts must not depend on when a frame was drawn.
    float GetSpriteAngle() const;
    CModifierStack GetShotModifiers() const;
    SLaunch AimFromTower();
    SLaunch Aim();

    bool m_isAnnounced = false; // it was bound with its subscriptions, so the game may know of it
};
