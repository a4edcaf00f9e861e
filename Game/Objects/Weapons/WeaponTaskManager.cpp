/*
 * Keeps fired tasks, steps them once per update and deletes those that have expired. Tasks may
 * fire or remove others while the list is walked, so during the walk Add parks new ones in a
 * pending list and Remove only marks them. A task can also stand in its weapon's LiveTasks and in
 * one of two side lists, and it has to leave these before it is deleted.
 */
#include "Game/Objects/Weapons/WeaponTaskManager.h"

#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Weapons/Weapon.h"

namespace
{

bool IsLeavingPlay(const CPlimb& plimb)
{
    // Without a path the length is 0, so a Plimb at distance 0 already counts as leaving.
    return plimb.popped || plimb.upgradeType != 0 || plimb.distance >= (plimb.path ? plimb.path->GetLength() : 0.0f);
}

} // namespace

CWeaponTaskManager::~CWeaponTaskManager()
{
    CWeaponTaskManager::DeleteAll();
}

void CWeaponTaskManager::Add(CWeaponTask* task)
{
    // Done at once even during an update, so that the weapon's task limit counts pending tasks
    // too.
    if (task->Weapon)
        task->Weapon->LiveTasks.push_back(task);
    if (m_isUpdating)
        m_pendingTasks.push_back(task);
    else
        List(*task);
}

void CWeaponTaskManager::List(CWeaponTask& task)
{
    m_objects.push_back(&task);
    if (task.TaskType == TASK_TOWER_MODIFIER)
        m_towerModifiers.push_back(&task);
    else if (task.TaskType == TASK_COLLECTABLE)
        m_collectables.push_back(&task);
}

// From all lists but the main one.
void CWeaponTaskManager::Unlist(CWeaponTask& task)
{
    if (task.Weapon)
        task.Weapon->RemoveTask(&task);
    if (task.TaskType == TASK_TOWER_MODIFIER)
        std::erase(m_towerModifiers, &task);
    else if (task.TaskType == TASK_COLLECTABLE)
        std::erase(m_collectables, &task);
}

void CWeaponTaskManager::Remove(CWeaponTask* task)
{
    if (m_isUpdating)
    {
        task->Expire();
        return;
    }
    Unlist(*task);
    ObjectManager::Remove(task);
}

void CWeaponTaskManager::DeleteAll()
{
    // Pending tasks join the main list first, or the base would not delete them.
    m_objects.insert(m_objects.end(), m_pendingTasks.begin(), m_pendingTasks.end());
    m_pendingTasks.clear();
    for (CWeaponTask* task : m_objects)
        if (task->Weapon)
            task->Weapon->LiveTasks.clear();
    m_towerModifiers.clear();
    m_collectables.clear();
    ObjectManager::DeleteAll();
}

// The main list stays whole during the walk, as tasks look at it; the expired ones leave together afterwards.
void CWeaponTaskManager::Update(const SGameTime& time)
{
    m_isUpdating = true;
    for (CWeaponTask* task : m_objects)
    {
        if (task->IsExpired)
        {
            Unlist(*task);
            m_finished.push_back(task);
        }
        else
        {
            m_survivors.push_back(task);
            // A task that expires in here is already a survivor; it leaves in the next update.
            task->Process(time);
        }
    }
    m_isUpdating = false;

    m_objects.swap(m_survivors);
    m_survivors.clear();
    for (CWeaponTask* task : m_pendingTasks)
        List(*task);
    m_pendingTasks.clear();
    // Only now, when m_objects no longer names them.
    for (CWeaponTask* task : m_finished)
        delete task;
    m_finished.clear();
}

void CWeaponTaskManager::ClearInvalidTargets()
{
    for (CWeaponTask* task : m_objects)
    {
        CTrackedPointer<CPlimb>* target = task->IsExpired ? nullptr : task->GetTarget();
        if (target && *target && IsLeavingPlay(**target))
            *target = nullptr;
    }
}

void CWeaponTaskManager::GetCollectablesInRadius(float radius, CVec2 point, std::vector<CWeaponTask*>& out) const
{
    // Squares save the root: with radius 5, an offset of (3, 4) gives 25 <= 25 and is inside.
    for (CWeaponTask* task : m_collectables)
        if ((task->GetXY() - point).LengthSquared() <= radius * radius)
            out.push_back(task);
}
