/*
 * Setting a weapon first hands the old one to the tower's retired list, so a slot owns one weapon
 * at most.
 */
#include "Game/Objects/Towers/WeaponSlot.h"

#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Weapon.h"

CWeaponSlot::CWeaponSlot(CBaseTower& tower) : m_tower(tower) {}

CWeaponSlot::~CWeaponSlot() = default;

void CWeaponSlot::SetWeapon(std::unique_ptr<CWeapon> weapon)
{
    RetireWeapon();
    m_weapon = std::move(weapon);
}

void CWeaponSlot::RetireWeapon()
{
    if (!m_weapon)
        return;
    // This precedes the move, which leaves m_weapon null.
    m_weapon->Retire();
    m_tower.m_retiredWeapons.push_back(std::move(m_weapon));
}
