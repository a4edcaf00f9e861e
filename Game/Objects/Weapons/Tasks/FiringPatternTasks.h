#pragma once

// The tasks that do nothing themselves but choose where, when and how often their sub-tasks are fired.

#include "Framework/Events/Observer.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Objects/Weapons/Tasks/TaskSprite.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <random>

struct SMultiFireSettings
{
    float InitialOffset = 0.0f; // degrees
    float AngleIncrement = 0.0f;
    uint32_t FireCount = 0;
    float ShotDelay = -1.0f;           // all at once unless above 0
    bool AimAtTarget = true;           // else the angles count from the x axis
    bool AcquireTarget = false;        // each shot goes at the nearest Plimb that none has gone at
    bool MarkIDForProjectiles = false; // together they hit each Plimb once, and the target not at all
    std::vector<CVec2> Offsets;        // of the shots in turn, for an aim that points up
    bool AimOffsetsAtTarget = false;
};

// A fan, a ring or a burst.
class CMultiFireTask : public CWeaponTask, public SMultiFireSettings
{
public:
    explicit CMultiFireTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_MULTI_FIRE) {}
    CMultiFireTask(const CMultiFireTask& other) : CWeaponTask(other), SMultiFireSettings(other) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    CTrackedPointer<CPlimb>* GetTarget() override { return &m_target; }

private:
    void ApplyFireCountStat();
    void ForgetPoppedTarget();
    void FireVolley(uint32_t count, CVec2 origin);
    CPlimb* AcquireNextTarget();
    void FireShot(CPlimb* target, CVec2 position);

    WeaponTaskList m_subTasks;
    CTrackedPointer<CPlimb> m_target;
    std::vector<int32_t> m_chosenTargetIds;
    uint32_t m_shotsLeft = 0;
    float m_aim = 0.0f;       // radians
    float m_shotAngle = 0.0f; // degrees, of the next shot
    float m_shotTimer = 0.0f;
    int32_t m_shotId = 0;
};

// Fires at a random point around its origin: anywhere, on a path, or where a tower could stand.
class CRandomFireTask : public CWeaponTask
{
public:
    explicit CRandomFireTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_RANDOM_FIRE) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    CTrackedPointer<CPlimb>* GetTarget() override { return &m_target; }

    float Range = 10.0f;
    float MinimumRange = 0.0f;
    bool FireFullRange = false;
    bool OnlyTargetPathLocations = false;
    bool OnlyTargetPlacementLocations = false;
    uint64_t PlacementTowerType = 0;
    bool TargetIsWeaponTaskOrigin = false; // the sub-tasks start at the point; else it is their direction
    CVec2 WaitTimeRange;                   // seconds, from x to y

private:
    float NextFraction();
    CVec2 DrawOffset();
    CVec2 FindPathOffset();
    CVec2 FindPlacementOffset();
    void Fire();

    CTrackedPointer<CPlimb> m_target;
    CVec2 m_origin;
    float m_waitLeft = 0.0f;
    std::minstd_rand0 m_generator;
};

// A fuse: shows a countdown and fires when it has run out.
class CTimerFireTask : public CWeaponTask
{
public:
    explicit CTimerFireTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_TIMER_FIRE) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    void Draw() override;
    CTrackedPointer<CPlimb>* GetTarget() override { return &m_target; }

    // Its animation is the countdown, in place of the list.
    void SetCompoundSprite(SCompoundSprite* definition) { m_display.SetCompound(definition); }

    std::vector<SSpriteInfo*> SpriteList; // shown from the last to the first
    float TimeDelay = 1.0f;
    float InitialTime = 0.0f; // accepted, but every countdown starts at TimeDelay
    bool Loops = false;
    int32_t NumLoops = 0; // after the first time

private:
    CTaskSprite m_display;
    CTrackedPointer<CPlimb> m_target; // stays null: a fuse aims at nobody
    CVec2 m_direction;
    float m_timeLeft = 0.0f;
    int32_t m_loopsLeft = 0;
};

// A beam: fires at every Plimb on the line of fire.
class CRayIntersectionTask : public CWeaponTask
{
public:
    explicit CRayIntersectionTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_RAY_INTERSECT) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
};

// For a while, fires at every Plimb that enters the track.
class CPlimbSpawnedEventWeaponTask : public CWeaponTask, public CObserver<CPlimbSpawnedEvent>
{
public:
    explicit CPlimbSpawnedEventWeaponTask(CWeaponFactory* factory);
    CPlimbSpawnedEventWeaponTask(const CPlimbSpawnedEventWeaponTask& other);
    ~CPlimbSpawnedEventWeaponTask() override;

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    CTrackedPointer<CPlimb>* GetTarget() override { return &m_currentPlimb; }

    float Duration = 0.0f;

private:
    void HandleEvent(const CPlimbSpawnedEvent& event) override;

    WeaponTaskList m_subTasks;
    CTrackedPointer<CPlimb> m_currentPlimb;
};
