#pragma once

// Where the tests of this folder try the game's own towers.

#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Tests/Support/HeadlessGame.h"

constexpr CVec2 c_insideTheBend = {250.0f, 160.0f};
constexpr CVec2 c_onTheBend = {270.0f, 125.0f};
constexpr CVec2 c_besideTheRoad = {240.0f, 125.0f}; // the straight one
constexpr int c_longestRound = 120 * 60;

inline SHeadlessOptions HairpinTrack()
{
    SHeadlessOptions options;
    options.routes = {{{100.0f, 125.0f}, {285.0f, 125.0f}, {285.0f, 195.0f}, {100.0f, 195.0f}}};
    return options;
}

inline void FireAbilities(CBaseTower& tower)
{
    for (const std::unique_ptr<CWeaponSlot>& slot : tower.WeaponSlots)
    {
        CWeapon* const weapon = slot->GetWeapon();
        if (weapon && weapon->ManuallyFired && tower.IsWeaponActive(weapon) && weapon->State == WEAPON_STATE_READY)
            weapon->TryFire(weapon->Target.Get());
    }
    for (CBaseTower* aircraft : tower.ChildTowers)
        FireAbilities(*aircraft);
}

// "A2B3" buys two upgrades of path A, then three of path B.
inline CBaseTower& PlaceUpgraded(CHeadlessGame& game, std::string_view type, std::string_view levels,
                                 CVec2 position = c_insideTheBend)
{
    CBaseTower& tower = game.Place(std::string(type), position);
    if (tower.TargetMode == TARGET_MANUAL_ACTIVE || tower.TargetMode == TARGET_MANUAL_PASSIVE)
        tower.SetTargetPosition(c_onTheBend);
    for (size_t i = 0; i + 1 < levels.size(); i += 2)
    {
        for (char level = '0'; level < levels[i + 1]; ++level)
            game.systems.towerManager->UpgradeTower(&tower, uint32_t(levels[i] - 'A'), false);
    }
    return tower;
}
