#pragma once

// Everything that a weapon fires is a task: a dart, the damage that it does, an explosion, a banana, a buff.
//
// A weapon's definition holds a tree of task templates. A shot clones the top row; each clone goes to the task manager,
// which owns it from then on, and is started with FireAt. A task fires the row below it in the same way when its moment
// comes: a "Projectile" with a "Damage" below it flies, and for each Plimb that it touches fires a copy of the damage,
// which hurts that Plimb and expires at once. The manager deletes expired tasks in its next update.

#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Game/Objects/Towers/ModifierStack.h"
#include "Game/Objects/Towers/TargetingFilter.h"
#include "Game/Objects/Towers/TowerReference.h"
#include "Game/Objects/Weapons/WeaponTaskAddress.h"
#include "Game/Objects/Weapons/WeaponTaskMovement.h"
#include "Game/Objects/Weapons/WeaponTypes.h"

#include <memory>
#include <vector>

class CPlimb;
class CWeapon;
class CWeaponFactory;
class CWeaponTask;
struct CGameSystemPointers;

using WeaponTaskList = std::vector<std::unique_ptr<CWeaponTask>>;

class CWeaponTask : public CBasePositionableObject
{
public:
    explicit CWeaponTask(CWeaponFactory* factory, TASK_TYPE type = TASK_PROJECTILE);
    ~CWeaponTask() override;

    // For most kinds std::make_unique<CKind>(*this).
    virtual std::unique_ptr<CWeaponTask> Clone() const = 0;
    // The target may be null.
    virtual void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) = 0;
    virtual void Expire() { IsExpired = true; }
    // The movement has gone as far as it goes.
    virtual void OnCutOff() {}
    using CBasePositionableObject::Draw;
    virtual void Draw() {}

    virtual void SetDirection(CVec2) {}
    virtual CVec2 GetDirection() const { return {1.0f, 0.0f}; }
    virtual void SetDisplayValue(uint32_t) {}
    // Where the task keeps its target; null for a kind that keeps none.
    virtual CTrackedPointer<CPlimb>* GetTarget() { return nullptr; }

    // Takes the weapon factory of the tower's player too.
    void SetTower(CBaseTower* tower);
    // Weapon, tower, modifiers and camo sight go on to a sub-task.
    void ShareFiringState(CWeaponTask& subTask) const;

    // Copies of the enabled sub-tasks. A filter takes the place of SubtaskFilter.
    WeaponTaskList CloneSubTasks(const CEnabledSubtaskFilter* filter = nullptr) const;
    // Shares the firing state, hands the copy to the manager and starts it. It lives at least to the manager's next
    // update.
    CWeaponTask& FireSubTask(std::unique_ptr<CWeaponTask> subTask, CPlimb* target, CVec2 origin, CVec2 direction);
    void FireSubTasks(CPlimb* target, CVec2 origin, CVec2 direction);
    // The filter of the weapon's definition, and no camo Plimbs unless the shot sees them.
    CPlimbTargetingFilter MakeQueryFilter() const;

    CTrackedPointer<CWeapon> Weapon; // a task may outlive it
    CTowerReference Tower;
    bool IsExpired = false;
    bool CanTargetCamo = false;
    TASK_TYPE TaskType;
    int32_t DrawLayer = TASK_LAYER_GROUND;
    CEnabledSubtaskFilter SubtaskFilter;
    SWeaponFiringContext FiringContext;
    std::shared_ptr<const SWeaponTaskAddress> TreePath; // shared, as every hit copies a task; null outside a tree
    CGameSystemPointers* GameSystems = nullptr;
    CWeaponFactory* Factory;
    std::unique_ptr<CWeaponTaskMovement> Movement;
    CModifierStack Modifiers; // the tower's, as they were at the shot

protected:
    // Everything above, with a movement of its own; as a node of the scene it starts afresh.
    CWeaponTask(const CWeaponTask& other);
};
