/*
 * Keeps the lists of abilities up to date from tower events: weapons of local towers go in, and
 * they come out singly or together with their tower.
 */
#include "Game/Objects/Weapons/ManualWeaponManager.h"

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>

void CManualWeaponManager::Subscribe()
{
    if (GameSystems)
        SubscribeAll(GameSystems->eventManager);
}

void CManualWeaponManager::HandleEvent(const CTowerAddedManualWeaponEvent& event)
{
    CWeapon* const weapon = event.Weapon;
    if (!weapon->Tower || !weapon->Tower->IsLocal())
        return;
    std::vector<CWeapon*>& weapons = ManualWeapons[weapon->Type];
    // An event that repeats a listed weapon changes nothing.
    if (std::ranges::count(weapons, weapon))
        return;
    const auto towerId = [](const CWeapon* listed) { return listed->Tower->UniqueId; };
    // The binary search needs the list sorted by tower id, and this insertion keeps it so. Equal
    // ids keep their order of arrival: a new 5 in 3, 5, 8 goes between 5 and 8.
    weapons.insert(std::ranges::upper_bound(weapons, towerId(weapon), {}, towerId), weapon);
}

void CManualWeaponManager::HandleEvent(const CTowerRemovedEvent& event)
{
    for (auto& [type, weapons] : ManualWeapons)
        std::erase_if(weapons, [&event](const CWeapon* weapon) { return weapon->Tower == event.Tower; });
}

void CManualWeaponManager::HandleEvent(const CTowerRemovedManualWeaponEvent& event)
{
    for (auto& [type, weapons] : ManualWeapons)
        std::erase(weapons, event.Weapon);
}
