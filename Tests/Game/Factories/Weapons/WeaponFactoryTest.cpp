/*
 * Follows weapons from their JSON definition to the tasks that a shot carries, under upgrades,
 * modifiers and projectile skins. Most of it uses one weapon whose damage amounts serve as labels,
 * so a list such as 2 and 20 tells which sub-tasks a hit would run. Towers are placed, upgraded
 * and fired, and helpers reduce the shot to those amounts or to the names of its graphics.
 * Upgraded task trees hang on the weapon's info, which the towers of one factory share, while a
 * second factory has its own.
 */
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Game/Objects/Weapons/PlimbStore.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Tasks/ApplyTowerModifierTask.h"
#include "Game/Objects/Weapons/Tasks/DamageTasks.h"
#include "Tests/Game/Factories/DefinitionsTest.h"

namespace
{

// The sub-tasks of its shot are told apart by their amounts; the one at position 1 cannot be read.
constexpr const char* c_dart = R"({"Tasks": [
    {"Type": "Projectile", "GraphicName": "plimb_red", "NumPersists": 1, "TerminateOnZeroPersists": true,
     "CollisionType": "Once", "DisabledTasks": [3], "Tasks": [
        {"Type": "Damage", "DamageType": "Fire", "Amount": 2},
        {"Type": "Damage"},
        {"Type": "Damage", "DamageType": "Fire", "Amount": 20},
        {"Type": "Damage", "DamageType": "Fire", "Amount": 30}]},
    {"Type": "TowerModifier", "PriorityLevel": 1, "TerminateOnUserUpgrade": false, "Modifier": {"Display": "hat.json"}},
    {"Type": "ResetPopCount"}], "DisabledTasks": [2]})";

class WeaponFactoryTest : public DefinitionsTest
{
protected:
    using Amounts = std::vector<uint32_t>;

    WeaponFactoryTest()
    {
        game.DefineTower("DiruRidaze");
        game.DefineWeapon("DiruRidaze", "DiruRidaze", c_dart);
        // Both stages have the same file name, so the folder tells which one a buff shows:
        // TowerSprites by default, Moss with the skin.
        DefineStage("TowerSprites/hat.json");
        DefineStage("Moss/hat.json");
    }

    // The key is a path and a step, such as A2 for the second upgrade on path A.
    void DefineTaskUpgrades(const std::map<std::string, std::string>& operations)
    {
        JsonValue upgrades;
        for (const auto& [name, list] : operations)
            upgrades[name]["WeaponUpgrade"]["TaskUpgrade"] = Json(list);
        DefineUpgrades(upgrades.dump());
    }

    static Amounts GetHits(const CBaseTower& tower, const CEnabledSubtaskFilter* filter = nullptr)
    {
        const WeaponTaskList shot = Shoot(tower);
        // The shot picks its sub-tasks when CloneSubTasks runs, so it needs the tower's modifiers
        // by then.
        shot.at(0)->Modifiers = tower.Modifiers;
        Amounts amounts;
        for (const auto& hit : shot[0]->CloneSubTasks(filter))
            amounts.push_back(dynamic_cast<CApplyDamageTask&>(*hit).Amount);
        return amounts;
    }

    // The cell of the shot and the folder of the buff's display.
    static std::string GetGraphics(const CBaseTower& tower)
    {
        const WeaponTaskList shot = Shoot(tower);
        return dynamic_cast<CProjectile&>(*shot.at(0)).Graphic->GetSpriteInfo()->name + " " +
               dynamic_cast<CApplyTowerModifierTask&>(*shot.at(1)).Modifier.Display->GetDefinition()->folder;
    }
};

} // namespace

TEST_F(WeaponFactoryTest, ReadsAWeaponOrRefusesIt)
{
    game.DefineWeapon("IceTower", "BossWeaken", R"({"UsePlimbStore": true, "SelfTargetMode": "Arc", "TargetingArc": 90,
        "CanTargetUnderground": true, "TargetingFilter": {"Exclude": {"PlimbType": ["Lead", "White"]}}})");
    SWeaponInfo* info = weapons.GetWeaponInfoForTower(TOWER_ICE_TOWER, WEAPON_BOSS_WEAKEN);
    const auto weapon = weapons.Instantiate(info, 0);
    EXPECT_NE(dynamic_cast<CPlimbStore*>(weapon.get()), nullptr);
    EXPECT_EQ(weapon->TargetRange, 100.0f);
    // TargetingArc is the full angle, 90, of which the weapon keeps half.
    EXPECT_EQ(weapon->HalfTargetingArc, 45.0f);
    EXPECT_EQ(info->targetingFilter.MaskConditions,
              std::vector<SFilterCondition>(1, {FILTER_TYPE, PLIMB_LEAD | PLIMB_WHITE, FILTER_EXCLUDE}));
    EXPECT_EQ(Place().GetWeapon(0)->Info->targetingFilter.MaskConditions.size(), 2u); // no Plimb below ground

    game.DefineWeapon("IceTower", "IceTower", R"({"CooldownTime": null})");
    EXPECT_EQ(weapons.GetWeaponInfoForTower(TOWER_ICE_TOWER, WEAPON_ICE_TOWER), nullptr);
    // Clearing the log limits the check to the second request, which must refuse again without a
    // message.
    log.m_lines.clear();
    EXPECT_EQ(weapons.GetWeaponInfoForTower(TOWER_ICE_TOWER, WEAPON_ICE_TOWER), nullptr);
    EXPECT_TRUE(log.m_lines.empty());
}

TEST_F(WeaponFactoryTest, EachPairOfCountsHasOneTreeForAllWeapons)
{
    // SelectByType takes the first match, so A1 raises 2 to 3 and leaves 20 alone. A2 sets the
    // task at position 2 of the shot to 7, and its last Adjust waits for one upgrade on path B.
    DefineTaskUpgrades(
        {{"A1", R"([{"Operation": "SelectByType", "Type": "Damage"}, {"Operation": "Adjust", "Amount": 1}])"},
         {"A2", R"([{"Operation": "SelectByLocation", "Location": [0, 2]}, {"Operation": "Replace", "Amount": 7},
                                   {"Operation": "Adjust", "Amount": 1, "RequiresMinUpgradeCounters": [0, 1]}])"},
         {"B1", "[]"}});
    CBaseTower& first = Place();
    CBaseTower& second = Place();
    EXPECT_EQ(Shoot(first).size(), 2u);
    // The first tower is listed twice and ends at A2, the second at A1.
    for (CBaseTower* tower : {&first, &first, &second})
        Upgrade(*tower, UPGRADE_PATH_A);
    EXPECT_EQ(GetHits(first), (Amounts{3, 7}));
    EXPECT_EQ(GetHits(second), (Amounts{3, 20}));
    EXPECT_EQ(GetHits(Place()), (Amounts{2, 20}));

    SWeaponInfo& info = *first.GetWeapon(0)->Info;
    // Marks the shared tree for two upgrades on A and none on B. The second tower finds the 99
    // there, so the tree is reused and not rebuilt. With B1 it moves on to another tree, which has
    // the plain 3 again and 7 + 1 = 8.
    dynamic_cast<CApplyDamageTask&>(*info.upgradedTrees[2][0]->FindByType(TASK_DAMAGE)->task).Amount = 99;
    Upgrade(second, UPGRADE_PATH_A);
    EXPECT_EQ(GetHits(second), (Amounts{99, 7}));
    Upgrade(second, UPGRADE_PATH_B);
    EXPECT_EQ(GetHits(second), (Amounts{3, 8}));
    EXPECT_EQ(Shoot(second)[0]->FiringContext, (SWeaponFiringContext{2, 1, TOWER_DIRU_RIDAZE, WEAPON_DIRU_RIDAZE, 0}));
}

TEST_F(WeaponFactoryTest, BrokenElementsOfAnUpgradeAreLeftOut)
{
    // An Adjust after a selection that finds nothing changes nothing: position 9 does not exist,
    // position 1 could not be read and no task is a Harpoon. The 0.5 adds nothing to a whole
    // amount either, so the last Adjust alone shows, 2 + 1 = 3.
    DefineTaskUpgrades({{"A1", R"([7, {"Amount": 1}, {"Operation": "SelectByLocation"},
        {"Operation": "SelectByLocation", "Location": [0, 9]}, {"Operation": "Adjust", "Amount": 100},
        {"Operation": "SelectByLocation", "Location": [0, 1]}, {"Operation": "Adjust", "Amount": 100},
        {"Operation": "SelectByType", "Type": "Harpoon"}, {"Operation": "Adjust", "Amount": 100},
        {"Operation": "SelectByType", "Type": "Damage"}, {"Operation": "Adjust", "Amount": 0.5},
        {"Operation": "Adjust", "Amount": 1}])"}});
    CBaseTower& tower = Place();
    Upgrade(tower, UPGRADE_PATH_A);
    EXPECT_EQ(GetHits(tower), (Amounts{3, 20}));

    // A1 has taken one place already, so this loop goes one past the limit.
    for (int i = 0; i < SWeaponInfo::c_MaxTaskUpgrades; ++i)
        weapons.ApplyUpgrade(tower.GetWeapon(0), Object(R"({"TaskUpgrade": []})"), UPGRADE_PATH_A);
    EXPECT_TRUE(log.Has("Too many upgrades"));
    tower.GetWeapon(0)->UpgradePathB = 40; // as a damaged save might have it
    EXPECT_EQ(GetHits(tower), (Amounts{3, 20}));
}

TEST_F(WeaponFactoryTest, ModifiersSwitchSubtasksWithinTheListThatWasAskedFor)
{
    CBaseTower& tower = Place();
    CTowerStatModifier modifier;
    // The inner lists are locations: {0, 3} is position 3 below the shot and {2} the weapon's
    // third task, both off by definition. The unreadable task at position 1 still counts as a
    // position.
    modifier.SetSubtaskEnabled({0, {0, 3}}, true);
    modifier.SetSubtaskEnabled({0, {0, 0}}, false);
    modifier.SetSubtaskEnabled({0, {2}}, true);
    const eModifierId id = tower.Modifiers.AddModifier(modifier, c_loadoutSlot);
    EXPECT_EQ(Shoot(tower).size(), 3u);
    EXPECT_EQ(GetHits(tower), (Amounts{20, 30}));
    // The filter asks for position 0, which the modifier has turned off. Position 3 is turned on
    // but was not asked for, so nothing is left.
    CEnabledSubtaskFilter onlyFirst;
    onlyFirst.Include(FILTER_TYPE, CEnabledSubtaskFilter::BitOf(0));
    EXPECT_EQ(GetHits(tower, &onlyFirst), Amounts());

    tower.Modifiers.RemoveModifier(id, c_loadoutSlot);
    EXPECT_EQ(GetHits(tower), (Amounts{2, 20}));
}

TEST_F(WeaponFactoryTest, ASkinIsOnePlayersAndComesOffWhole)
{
    DefineTaskUpgrades(
        {{"A1", "[]"},
         {"A2",
          R"([{"Operation": "SelectByLocation", "Location": [0]}, {"Operation": "Replace", "GraphicName": "plimb_blue"}])"}});
    SProjectileSkinInfo skin;
    // A name is mapped once: red becomes blue and is not passed on to green.
    skin.projectileMap = {{"plimb_red", {"plimb_", "blue", "InGame"}},
                          {"plimb_blue", {"plimb_", "green", "InGame"}},
                          {"hat.json", {"", "hat.json", "Assets/JSON/Moss/"}}};
    CBaseTower& plain = Place();
    // Firing before the skin is applied checks that the skin also reaches a weapon that has been
    // in use.
    Shoot(plain);
    weapons.ApplyProjectileSkin(&skin);
    // Copied while the skin is on, yet the partner's towers must show the plain graphics.
    const auto partnersFactory = CWeaponFactory::Copy(weapons, &systems);
    systems.weaponFactories[1] = partnersFactory.get();
    CBaseTower& partners = Place(1);
    CBaseTower& once = Place();
    CBaseTower& twice = Place();
    for (CBaseTower* tower : {&once, &twice, &twice})
        Upgrade(*tower, UPGRADE_PATH_A);

    EXPECT_EQ(GetGraphics(plain), "plimb_blue Assets/JSON/Moss/");
    EXPECT_EQ(GetGraphics(once), "plimb_blue Assets/JSON/Moss/");
    EXPECT_EQ(GetGraphics(twice), "plimb_green Assets/JSON/Moss/");
    EXPECT_EQ(GetGraphics(partners), "plimb_red Assets/JSON/TowerSprites/");
    EXPECT_NE(partners.GetWeapon(0)->Info, plain.GetWeapon(0)->Info);

    // Each tower returns to the graphic of its own upgrades, so the one at A2 goes back to blue
    // and not to red.
    weapons.RemoveProjectileSkin();
    EXPECT_EQ(GetGraphics(plain), "plimb_red Assets/JSON/TowerSprites/");
    EXPECT_EQ(GetGraphics(once), "plimb_red Assets/JSON/TowerSprites/");
    EXPECT_EQ(GetGraphics(twice), "plimb_blue Assets/JSON/TowerSprites/");
    // partnersFactory ends with this test body, before the fixture does, so its pointer must not
    // stay in systems.
    systems.weaponFactories[1] = nullptr;
}
