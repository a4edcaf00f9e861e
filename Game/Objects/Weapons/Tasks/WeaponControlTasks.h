#pragma once

// Small tasks by which a weapon steers itself and its tower.

#include "Framework/Events/Observer.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Weapons/WeaponTask.h"

// Switches tasks of the weapon's top row on and off, from its next shot on. Twice off takes twice on.
class CChangeSubtaskEnabledTask : public CWeaponTask
{
public:
    explicit CChangeSubtaskEnabledTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_CHANGE_SUBTASK_ENABLED) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    std::vector<int32_t> ToEnable;
    std::vector<int32_t> ToDisable;
};

// Enables the slot after the weapon's own.
class CEnableNextWeaponSlotTask : public CWeaponTask
{
public:
    explicit CEnableNextWeaponSlotTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_ENABLE_NEXT_WEAPON_SLOT) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    bool Loop = false; // after the last comes the first
    bool DisableCurrentSlot = false;
};

class CEnableWeaponSlotTask : public CWeaponTask
{
public:
    explicit CEnableWeaponSlotTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_ENABLE_WEAPON_SLOT) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    bool Enable = true;
    uint32_t SlotIndex = 0;
};

// Starts the weapon's cooldown anew when the tower's newest aircraft is gone.
class CResetCooldownWeaponTask : public CWeaponTask, public CObserver<CTowerRemovedEvent>
{
public:
    explicit CResetCooldownWeaponTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_RESET_COOLDOWN) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

private:
    void HandleEvent(const CTowerRemovedEvent& event) override;

    CTrackedPointer<CBaseTower> m_watchedTower;
};

// Gives ammunition to one slot's weapon, to the first enabled weapon, or round by round to all that have room.
class CRestoreAmmoTask : public CWeaponTask
{
public:
    explicit CRestoreAmmoTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_RESTORE_AMMO) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    bool Proxied = false; // an aircraft gives it to its owner
    int32_t Amount = 0;
    bool RoundRobin = false;
    bool HasSlotIndex = false;
    uint32_t SlotIndex = 2;

private:
    void RestoreOn(CBaseTower& tower) const;
    void DealOut(CBaseTower& tower, size_t firstSlot) const;
};

class CResetPopCountTask : public CWeaponTask
{
public:
    explicit CResetPopCountTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_RESET_POP_COUNT) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
};
