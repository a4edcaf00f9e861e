#pragma once

#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

// For trying out towers, weapons and their tasks: a straight road along y = 160, on which the Plimbs stand where they
// are put. A tower of PlaceArmed fires only when it is told to, one of PlaceOnRoad by itself.
class CFiringRangeTest : public testing::Test
{
protected:
    static constexpr CVec2 c_stand = {100.0f, 100.0f}; // 60 above the road
    static constexpr const char* c_hit = R"({"Type": "Damage", "DamageType": "Plasma", "Amount": 1})";
    static constexpr const char* c_damage = R"({"Type": "Damage", "DamageType": "Piercing", "Amount": 1})";

    CFiringRangeTest() { game.StopPlimbs(); }

    // A type of tower with one weapon; it is defined once a test. All keys are without braces.
    void Equip(const std::string& type, const std::string& tasks, const std::string& weaponKeys = "",
               const std::string& towerKeys = "")
    {
        game.DefineTower(type, "{" + towerKeys + "}");
        game.DefineWeapon(type, type,
                          R"({"Tasks": [)" + tasks + "]" + (weaponKeys.empty() ? "" : ", " + weaponKeys) + "}");
    }
    // At x = 50, so that it fires along the line of Plimbs.
    CBaseTower& PlaceOnRoad(const std::string& tasks, const std::string& weaponKeys = "",
                            const std::string& towerKeys = "")
    {
        Equip("DiruRidaze", tasks, weaponKeys, towerKeys);
        return game.Place("DiruRidaze", {50.0f, 160.0f});
    }

    void Arm(const std::string& type, const std::string& tasks, const std::string& towerKeys = "")
    {
        Equip(type, tasks, R"("ManuallyFired": true)", towerKeys);
    }
    CBaseTower& PlaceArmed(const std::string& tasks, const std::string& towerKeys = "")
    {
        Arm("DiruRidaze", tasks, towerKeys);
        return game.Place("DiruRidaze", c_stand);
    }
    // One without tasks.
    CBaseTower& PlaceBystander(CVec2 position, const std::string& type = "TackTower", int owner = 0)
    {
        Arm(type, "");
        return game.Place(type, position, owner);
    }

    // Without a target the shot goes straight up.
    static void Fire(CBaseTower& tower, CPlimb* target = nullptr)
    {
        CWeapon& weapon = *tower.GetWeapon(0);
        weapon.Target = target;
        weapon.Fire();
    }

    // A Plimb that stays, so that its health counts the hits.
    CPlimb& SpawnTough(float x, const std::string& type = "Red")
    {
        CPlimb& plimb = game.Spawn(type, x);
        plimb.health = c_toughHealth;
        return plimb;
    }
    static int DamageTo(const CPlimb& tough) { return int(c_toughHealth - tough.health); }

    void LetPlimbsWalk()
    {
        for (const CPlimb* plimb : game.systems.plimbManager->GetObjects())
            game.systems.plimbFactory->GetInfoByType(plimb->GetType())->baseSpeed = 100.0f;
    }

    static void AddStat(CBaseTower& tower, TOWER_STAT stat, float addition)
    {
        CTowerStatModifier modifier;
        modifier.Stats[stat].Addition = addition;
        tower.Modifiers.AddModifier(modifier, c_loadoutSlot);
    }

    // A projectile with the keys that it needs, and these beside or in place of them.
    static std::string Shot(const std::string& keys);
    // The task with sub-tasks.
    static std::string With(const std::string& task, const std::string& subTasks)
    {
        return task.substr(0, task.rfind('}')) + R"(, "Tasks": [)" + subTasks + "]}";
    }
    // A shot of speed 400 and reach 200 that pierces three.
    static std::string Dart(const std::string& keys = "", const std::string& subTasks = c_damage)
    {
        return Shot(R"("NumPersists": 3, "Radius": 5,
                       "Movement": {"Type": "Forward", "Speed": 640, "CutOffDistance": 320}, "Tasks": [)" +
                    subTasks + "]" + (keys.empty() ? "" : ", " + keys));
    }
    // It lies where it is fired, and shows where and which way that was.
    static std::string Marker() { return Shot(R"("CollisionType": "None")"); }

    size_t Count(TASK_TYPE type) const { return game.GetTasks(type).size(); }
    template <class Task = CWeaponTask> Task& Newest(TASK_TYPE type) const
    {
        return static_cast<Task&>(*game.GetTasks(type).at(Count(type) - 1));
    }
    CProjectile* GetLatestProjectile(TASK_TYPE type = TASK_PROJECTILE) const
    {
        return Count(type) == 0 ? nullptr : &Newest<CProjectile>(type);
    }

    CHeadlessGame game;
    CTowerManager& towers = *game.systems.towerManager;

private:
    static constexpr float c_toughHealth = 1000.0f;
};

// Of a key that is given twice the later one holds.
inline std::string CFiringRangeTest::Shot(const std::string& keys)
{
    return R"({"Type": "Projectile", "NumPersists": 1, "TerminateOnZeroPersists": true, "CollisionType": "Once", )" +
           keys + "}";
}

inline testing::AssertionResult IsNear(CVec2 actual, CVec2 expected, float tolerance = 0.01f)
{
    if ((actual - expected).Length() <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it is at " << actual.x << ", " << actual.y;
}
