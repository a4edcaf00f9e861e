#pragma once

#include "Game/Objects/ObjectManager.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <vector>

// Owns every task that has been fired. One that is fired during the update has its first update in the next step.
class CWeaponTaskManager : public ObjectManager<CWeaponTask*>
{
public:
    ~CWeaponTaskManager() override;

    void Add(CWeaponTask* task) override;
    // During the update it only expires the task, which then stays the manager's.
    void Remove(CWeaponTask* task) override;
    void DeleteAll() override;
    void Update(const SGameTime& time) override;
    // Tasks let go of targets that have popped, escaped or are about to be replaced.
    void ClearInvalidTargets();

    // Appends; the border counts as inside.
    void GetCollectablesInRadius(float radius, CVec2 point, std::vector<CWeaponTask*>& out) const;
    // The tasks of type TASK_TOWER_MODIFIER, oldest first.
    const std::vector<CWeaponTask*>& GetTowerModifierTasks() const { return m_towerModifiers; }

private:
    void List(CWeaponTask& task);
    void Unlist(CWeaponTask& task);

    std::vector<CWeaponTask*> m_pendingTasks;
    std::vector<CWeaponTask*> m_towerModifiers;
    std::vector<CWeaponTask*> m_collectables;
    std::vector<CWeaponTask*> m_survivors; // these two sort the list during an update
    std::vector<CWeaponTask*> m_finished;
    bool m_isUpdating = false;
};
