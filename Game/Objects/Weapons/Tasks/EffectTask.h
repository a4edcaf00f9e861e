#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Weapons/Tasks/TaskSprite.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <cstdint>
#include <optional>

enum eGameSound : int32_t;

// A picture with a sound, at the fire point or on a tower. It fires its sub-tasks when it ends.
class CEffectTask : public CWeaponTask, public CObserver<CTowerRemovedEvent>
{
public:
    explicit CEffectTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_EFFECT) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    void Expire() override;
    using CWeaponTask::Draw;
    void Draw() override;

    CTaskSprite Visual;
    std::optional<eGameSound> SoundId;
    float Scale = 1.0f;
    bool UseDirection = false;
    CVec2 FixedPosition;
    bool HasFixedPosition = false;
    // With a fixed position on its own tower, else on the one nearest to the fire point. The tower draws it.
    bool AppliedToTower = false;

    float Duration = -1.0f; // unlimited unless above 0
    int32_t LoopCount = 1;  // plays of the animation; likewise
    bool LoopForever = false;
    float AnimationStartTime = 0.0f;

private:
    void HandleEvent(const CTowerRemovedEvent& event) override;

    void AttachTo(CBaseTower& tower);
    void CountPlays();

    CTrackedPointer<CBaseTower> m_attachedTower;
};

// Hangs a sprite on the tower, for good.
class CAddChildSprite : public CWeaponTask
{
public:
    explicit CAddChildSprite(CWeaponFactory* factory) : CWeaponTask(factory, TASK_ADD_CHILD_SPRITE) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    CTaskSprite ChildSprite;
};
