#pragma once

#include "Game/Objects/Weapons/Tasks/TaskSprite.h"
#include "Game/Objects/Weapons/WeaponTask.h"

class CTextEffectTask;

// A pickup. It rolls what it is worth, is carried to its place by its movement, and waits to be collected.
class CCollectableTask : public CWeaponTask
{
public:
    explicit CCollectableTask(CWeaponFactory* factory);

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    using CWeaponTask::Draw;
    void Draw() override;

    // Pays, if it is the local player's, fires the sub-tasks and expires. Nothing once it has expired.
    void Collect();

    CTaskSprite Visual;
    bool LoopAnimation = false;

    // Each range has its minimum in x and its maximum in y.
    uint32_t MoneyValue = 0;
    CVec2 MoneyRange;
    float MoneyMultiplier = 1.0f;
    uint32_t LivesValue = 0;
    CVec2 LivesRange;
    float LivesMultiplier = 1.0f;
    uint32_t ZoderiVerurValue = 0;
    CVec2 ZoderiVerurRange;
    float ZoderiVerurMultiplier = 1.0f;
    bool ZoderiVerurAward = false; // out of the weapon's pool, not rolled
    bool AgentAward = false;
    bool Bank = false;                               // the cash goes straight into the weapon
    float BonusMultiplierForManualCollection = 0.0f; // added to MoneyMultiplier while there is time left

    float Duration = -1.0f; // for ever unless above 0
    float Elapsed = 0.0f;
    bool GivesCashWhenExpired = false;
    float CollectionRadius = 0.0f;     // accepted, without effect
    bool ClickOnly = false;            // collectors leave it alone
    bool AllowMagnetCollection = true; // but for one that follows the pointer

    bool MovementActive = true; // until a collector pulls it
    bool Available = true;      // neither collected nor claimed

private:
    void RollValues();
    void SendRewards() const;
    void ShowCollectionFeedback();
    void WriteReward(CTextEffectTask& label) const;
};

// Claims one pickup in its range, pulls it in and collects it.
class CCollectCollectableTask : public CWeaponTask
{
public:
    explicit CCollectCollectableTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_COLLECT_COLLECTABLES) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    void Expire() override;

    float Speed = 0.0f;
    float Range = 0.0f;
    float CollectionDelay = 0.0f;
    std::vector<int32_t> EnableSlots; // of the tower, after a collection during a round
    bool AnimateOnCollection = false;
    bool FollowsPointer = false; // the player's magnet; else it pulls to its tower

    CTrackedPointer<CCollectableTask> Target;
    CVec2 TargetPoint;

private:
    CVec2 GetPointerPosition() const;
    bool MayClaim(const CCollectableTask& pickup) const;
    bool IsForThePlayer(const CCollectableTask& pickup) const;
    // True when the pickup has arrived.
    bool Pull(float frameTime);
    void Finish();

    float m_elapsed = 0.0f;
};
