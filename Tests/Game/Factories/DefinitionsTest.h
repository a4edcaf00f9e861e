#pragma once

#include "Framework/Utilities/Json/Json.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTask.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

// A game whose definitions the test writes, and its log from then on.
class DefinitionsTest : public testing::Test
{
protected:
    static JsonValue Json(const std::string& text)
    {
        JsonValue value;
        EXPECT_TRUE(ParseJson(text, value)) << text;
        return value;
    }
    static JsonObject Object(const std::string& text) { return Json(text).get<JsonObject>(); }

    // A stage file of one cell.
    void DefineStage(const std::string& path)
    {
        game.Define(path, R"({"stageOptions": {"Version": 1, "StageLength": 1,
                                               "SpriteInfo": [{"Texture": "InGame", "SpriteInfo": "plimb_red"}]},
                              "actors": [{"uid": 1, "sprite": "plimb_red", "Position": [0, 0], "Scale": [1, 1],
                                          "Alignment": [0, 0], "Alpha": 1}], "timelines": []})");
    }

    // The upgrades of "DiruRidaze", by name.
    void DefineUpgrades(const std::string& byName)
    {
        JsonValue list = JsonValue::array();
        for (auto [name, upgrade] : Object(byName))
        {
            upgrade["Name"] = name;
            list.push_back(upgrade);
        }
        game.Define("UpgradeDefinitions/DiruRidaze.upgrades", JsonValue({{"Upgrades", list}}).dump());
    }

    CBaseTower& Place(int owner = 0) { return game.Place("DiruRidaze", {100, 100}, owner); }
    void Upgrade(CBaseTower& tower, uint32_t path) { systems.towerManager->UpgradeTower(&tower, path, false); }

    static WeaponTaskList Shoot(const CBaseTower& tower, int slot = 0)
    {
        WeaponTaskList tasks;
        const CWeapon& weapon = *tower.GetWeapon(slot);
        weapon.Factory->CloneWeaponTasks(weapon, tasks);
        return tasks;
    }

    CHeadlessGame game;
    CGameSystemPointers& systems = game.systems;
    CTowerFactory& towers = *systems.towerFactory;
    CWeaponFactory& weapons = *systems.weaponFactories[0];
    CPlimbFactory& plimbs = *systems.plimbFactory;
    CLogCapture log;
};
