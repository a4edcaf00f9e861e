#include "Game/Objects/Weapons/Tasks/WeaponControlTasks.h"

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>

namespace
{
void EnableSlot(const CBaseTower& tower, size_t index, bool enabled)
{
    if (index < tower.WeaponSlots.size())
        tower.WeaponSlots[index]->IsEnabled = enabled;
}

bool HasRoomForAmmo(const CWeapon* weapon)
{
    return weapon && weapon->RemainingAmmo < weapon->TotalAmmo;
}

// The first slot when there is none.
size_t FindFirstEnabledWeapon(const CBaseTower& tower)
{
    for (size_t i = 0; i < tower.WeaponSlots.size(); ++i)
        if (const CWeapon* weapon = tower.WeaponSlots[i]->GetWeapon(); weapon && weapon->IsEnabled)
            return i;
    return 0;
}
} // namespace

std::unique_ptr<CWeaponTask> CChangeSubtaskEnabledTask::Clone() const
{
    return std::make_unique<CChangeSubtaskEnabledTask>(*this);
}

void CChangeSubtaskEnabledTask::FireAt(CPlimb*, CVec2, CVec2)
{
    if (Weapon)
    {
        for (const int32_t index : ToEnable)
            Weapon->SubtaskFilter.Enable(uint32_t(index));
        for (const int32_t index : ToDisable)
            Weapon->SubtaskFilter.Disable(uint32_t(index));
    }
    Expire();
}

std::unique_ptr<CWeaponTask> CEnableNextWeaponSlotTask::Clone() const
{
    return std::make_unique<CEnableNextWeaponSlotTask>(*this);
}

void CEnableNextWeaponSlotTask::FireAt(CPlimb*, CVec2, CVec2)
{
    const int32_t current = Tower && Weapon ? Tower->FindWeaponSlotIndex(Weapon.Get()) : -1;
    if (current >= 0)
    {
        if (DisableCurrentSlot)
            EnableSlot(*Tower, size_t(current), false);
        const size_t next = size_t(current) + 1;
        EnableSlot(*Tower, Loop ? next % Tower->WeaponSlots.size() : next, true);
    }
    Expire();
}

std::unique_ptr<CWeaponTask> CEnableWeaponSlotTask::Clone() const
{
    return std::make_unique<CEnableWeaponSlotTask>(*this);
}

void CEnableWeaponSlotTask::FireAt(CPlimb*, CVec2, CVec2)
{
    if (Tower)
        EnableSlot(*Tower, SlotIndex, Enable);
    Expire();
}

std::unique_ptr<CWeaponTask> CResetCooldownWeaponTask::Clone() const
{
    return std::make_unique<CResetCooldownWeaponTask>(*this);
}

void CResetCooldownWeaponTask::FireAt(CPlimb*, CVec2, CVec2)
{
    if (!Tower || Tower->ChildTowers.empty())
    {
        Expire();
        return;
    }
    m_watchedTower = Tower->ChildTowers.back();
    Subscribe(GameSystems->eventManager);
}

void CResetCooldownWeaponTask::HandleEvent(const CTowerRemovedEvent& event)
{
    if (event.Tower != m_watchedTower.Get())
        return;
    if (Weapon)
        Weapon->StartCooldown();
    Expire();
}

std::unique_ptr<CWeaponTask> CRestoreAmmoTask::Clone() const
{
    return std::make_unique<CRestoreAmmoTask>(*this);
}

void CRestoreAmmoTask::FireAt(CPlimb*, CVec2, CVec2)
{
    CBaseTower* receiver = Tower;
    if (const CAircraft* aircraft = receiver && Proxied ? receiver->AsAircraft() : nullptr)
        receiver = aircraft->OwnerTower;
    if (receiver)
        RestoreOn(*receiver);
    Expire();
}

void CRestoreAmmoTask::RestoreOn(CBaseTower& tower) const
{
    if (HasSlotIndex)
    {
        if (CWeapon* weapon = tower.GetWeapon(int32_t(SlotIndex)); HasRoomForAmmo(weapon))
            weapon->RemainingAmmo += Amount;
    }
    else if (RoundRobin)
        DealOut(tower, FindFirstEnabledWeapon(tower));
    else if (CWeapon* weapon = tower.GetWeapon(int32_t(FindFirstEnabledWeapon(tower))))
        weapon->RemainingAmmo += Amount;
}

void CRestoreAmmoTask::DealOut(CBaseTower& tower, size_t firstSlot) const
{
    const size_t slotCount = tower.WeaponSlots.size();
    int32_t left = Amount;
    size_t fullInARow = 0;
    for (size_t i = firstSlot; left > 0 && fullInARow < slotCount; ++i)
    {
        CWeapon* weapon = tower.WeaponSlots[i % slotCount]->GetWeapon();
        if (!HasRoomForAmmo(weapon))
        {
            ++fullInARow;
            continue;
        }
        ++weapon->RemainingAmmo;
        --left;
        fullInARow = 0;
    }
}

std::unique_ptr<CWeaponTask> CResetPopCountTask::Clone() const
{
    return std::make_unique<CResetPopCountTask>(*this);
}

void CResetPopCountTask::FireAt(CPlimb*, CVec2, CVec2)
{
    if (Tower)
        Tower->PopCount = 0;
    Expire();
}
