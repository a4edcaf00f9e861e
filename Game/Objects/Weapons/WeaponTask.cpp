/*
 * What tasks share when they fire: copying a template, handing the state of the shot down one
 * level of the tree, and starting the copies. FireSubTasks clones the enabled children through the
 * factory, and FireSubTask then stamps each one, gives it to the manager and starts it. State goes
 * down a single level at a time; deeper tasks get theirs when their own parent fires them.
 */
#include "Game/Objects/Weapons/WeaponTask.h"

#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

CWeaponTask::CWeaponTask(CWeaponFactory* factory, TASK_TYPE type) : TaskType(type), Factory(factory) {}

CWeaponTask::CWeaponTask(const CWeaponTask& other)
    : CBasePositionableObject(), Weapon(other.Weapon), Tower(other.Tower), IsExpired(other.IsExpired),
      CanTargetCamo(other.CanTargetCamo), TaskType(other.TaskType), DrawLayer(other.DrawLayer),
      SubtaskFilter(other.SubtaskFilter), FiringContext(other.FiringContext), TreePath(other.TreePath),
      GameSystems(other.GameSystems), Factory(other.Factory),
      Movement(other.Movement ? other.Movement->Clone() : nullptr), Modifiers(other.Modifiers)
{
}

CWeaponTask::~CWeaponTask() = default;

void CWeaponTask::SetTower(CBaseTower* tower)
{
    Tower = tower;
    // With a null tower, or before GameSystems is set, the old factory stays.
    if (tower && GameSystems)
        Factory = GameSystems->GetWeaponFactory(tower->OwnerId);
}

void CWeaponTask::ShareFiringState(CWeaponTask& subTask) const
{
    subTask.Modifiers = Modifiers;
    // Overwrites the sub-task's own flag: what counts is this task's sight after its modifiers.
    subTask.CanTargetCamo = Modifiers.CanTargetCamo(CanTargetCamo);
    subTask.Weapon = Weapon;
    subTask.SetTower(Tower);
}

WeaponTaskList CWeaponTask::CloneSubTasks(const CEnabledSubtaskFilter* filter) const
{
    WeaponTaskList subTasks;
    if (Factory)
        Factory->CloneSubTasks(*this, subTasks, filter);
    return subTasks;
}

CWeaponTask& CWeaponTask::FireSubTask(std::unique_ptr<CWeaponTask> subTask, CPlimb* target, CVec2 origin,
                                      CVec2 direction)
{
    CWeaponTask& fired = *subTask;
    ShareFiringState(fired);
    // Add enters the task in its weapon's LiveTasks, so Weapon must be set by now.
    GameSystems->weaponTaskManager->Add(subTask.release());
    fired.FireAt(target, origin, direction);
    return fired;
}

void CWeaponTask::FireSubTasks(CPlimb* target, CVec2 origin, CVec2 direction)
{
    for (auto& subTask : CloneSubTasks())
        FireSubTask(std::move(subTask), target, origin, direction);
}

CPlimbTargetingFilter CWeaponTask::MakeQueryFilter() const
{
    // Looked up by the firing context and not through Weapon, which may be gone.
    const SWeaponInfo* info =
        Factory ? Factory->GetWeaponInfoForTower(FiringContext.towerType, FiringContext.weaponType) : nullptr;
    CPlimbTargetingFilter filter = info ? info->targetingFilter : CPlimbTargetingFilter();
    if (!CanTargetCamo)
        filter.ExcludeCamo();
    return filter;
}
