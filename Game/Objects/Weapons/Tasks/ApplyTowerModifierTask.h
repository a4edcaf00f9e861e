#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Weapons/WeaponTask.h"

// A buff: for as long as the task lives, the towers around a point have its modifier.
//
// Above priority 0 each tower gets a copy in that slot of its stack, and copies add up. At priority 0 the towers are
// only marked; the tower manager then merges all such tasks that reach a tower, so two of a kind are no better than
// one.
class CApplyTowerModifierTask
    : public CWeaponTask,
      public CObservers<CTowerUpgradedEvent, CTowerSpawnedEvent, CTowerRemovedEvent, CTowerMovedEvent>
{
public:
    explicit CApplyTowerModifierTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_TOWER_MODIFIER) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;

    // Whether the tower stands in the area; TowerFilter is not asked.
    bool AffectsTower(const CBaseTower* tower) const;
    // A tower that has the modifier already stays as it is.
    void ApplyToTower(CBaseTower* tower);
    void RemoveFromTower(CBaseTower* tower);
    void RemoveFromAllTowers();

    CTowerStatModifier Modifier;
    uint32_t PriorityLevel = 0;
    bool ReplacesPriorityLevel = false; // empties the slot first

    float Range = 0.0f;
    CVec2 AreaSize;
    bool UsesArea = false;                 // the rectangle, not the circle
    bool TargetIsWeaponTaskOrigin = false; // around the fire point, not the tower; it then ends with its last tower
    CTowerTargetingFilter TowerFilter;
    int32_t NumPersists = -1; // towers still to modify; no limit when negative
    bool ApplyToUserTower = false;
    bool CanApplyToUserTower = false; // accepted, without effect
    bool ModifyNewlySpawnedTowers = true;
    bool ModifyMovingTowers = true;

    float Duration = -1.0f; // unlimited unless above 0
    bool TerminateOnUserUpgrade = false;
    bool TerminateOnUserTargetChange = false;

private:
    struct SModifiedTower
    {
        CTrackedPointer<CBaseTower> tower;
        eModifierId id;
    };

    void HandleEvent(const CTowerUpgradedEvent& event) override;
    void HandleEvent(const CTowerSpawnedEvent& event) override;
    void HandleEvent(const CTowerRemovedEvent& event) override;
    void HandleEvent(const CTowerMovedEvent& event) override;

    void ListenToTowers();
    std::vector<CBaseTower*> FindTowers() const;
    std::vector<SModifiedTower>::iterator FindEntry(const CBaseTower* tower);
    void TakeBack(const SModifiedTower& entry) const;
    void UpdateTower(CBaseTower& tower);
    void LeaveCrucible(CBaseTower& tower, float previousX);
    void End();

    std::vector<SModifiedTower> m_modifiedTowers;
    float m_elapsed = 0.0f;
    int32_t m_savedTargetMode = 0;
};
