#pragma once

#include "Game/Events/PlimbEvents.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

// For tests of towers and weapons: a straight road along y = 160, on which the Plimbs stand where they are put.
class CFiringRange : public testing::Test
{
protected:
    CFiringRange() { game.StopPlimbs(); }

    static constexpr const char* c_damage = R"({"Type": "Damage", "DamageType": "Piercing", "Amount": 1})";

    // A projectile of speed 400 and reach 200. Later keys replace these.
    static std::string Dart(const std::string& keys = "", const std::string& subTasks = c_damage)
    {
        return R"({"Type": "Projectile", "NumPersists": 3, "TerminateOnZeroPersists": true, "CollisionType": "Once",
                   "Radius": 5, "Movement": {"Type": "Forward", "Speed": 640, "CutOffDistance": 320}, "Tasks": [)" +
               subTasks + "]" + (keys.empty() ? "" : ", " + keys) + "}";
    }

    // A type of tower with one weapon. The keys are without braces.
    void Arm(const std::string& type, const std::string& tasks, const std::string& weaponKeys = "",
             const std::string& towerKeys = "")
    {
        game.DefineTower(type, "{" + towerKeys + "}");
        game.DefineWeapon(type, type,
                          R"({"Tasks": [)" + tasks + "]" + (weaponKeys.empty() ? "" : ", " + weaponKeys) + "}");
    }

    // On the road at x = 50, so that it fires along the line of Plimbs.
    CBaseTower& PlaceArmed(const std::string& tasks, const std::string& weaponKeys = "",
                           const std::string& towerKeys = "")
    {
        Arm("DiruRidaze", tasks, weaponKeys, towerKeys);
        return game.Place("DiruRidaze", {50.0f, 160.0f});
    }

    CProjectile* GetLatestProjectile(TASK_TYPE type = TASK_PROJECTILE) const
    {
        const std::vector<CWeaponTask*> tasks = game.GetTasks(type);
        return tasks.empty() ? nullptr : static_cast<CProjectile*>(tasks.back());
    }

    CHeadlessGame game;
    CTowerManager& towers = *game.systems.towerManager;
};
