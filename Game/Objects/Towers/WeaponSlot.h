#pragma once

#include <memory>

class CBaseTower;
class CWeapon;

// One place in a tower's row of weapons. Definitions, upgrades and modifiers name weapons by the index of their slot,
// so a slot stays when its weapon goes.
class CWeaponSlot
{
public:
    explicit CWeaponSlot(CBaseTower& tower);
    CWeaponSlot(const CWeaponSlot&) = delete;
    CWeaponSlot& operator=(const CWeaponSlot&) = delete;
    ~CWeaponSlot();

    CWeapon* GetWeapon() const { return m_weapon.get(); }
    // Retires the present one. Binding the new one (CWeapon::SetTower) is the caller's.
    void SetWeapon(std::unique_ptr<CWeapon> weapon);
    // Empties the slot. For the game the weapon is gone; the object stays with the tower, since this may be called from
    // within the weapon's own shot.
    void RetireWeapon();

    bool IsEnabled = true; // before the modifiers have their say

private:
    CBaseTower& m_tower;
    std::unique_ptr<CWeapon> m_weapon;
};
