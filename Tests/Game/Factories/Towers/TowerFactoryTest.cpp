#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Game/Events/GameEvents.h"
#include "Game/Factories/Towers/WeaponCaching.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Tests/Game/Factories/DefinitionsTest.h"

#include <thread>

namespace
{

class TowerFactoryTest : public DefinitionsTest
{
protected:
    TowerFactoryTest() { game.DefineWeapon("DiruRidaze", "DiruRidaze", R"({"CooldownTime": 0.95})"); }

    // In place of the game's own.
    void RemoveAllTowers()
    {
        for (int bit = 1; bit < c_towerTypeCount; ++bit)
            game.Define("TowerDefinitions/" + towers.GetTypeName(1ull << bit) + ".tower", "{}");
    }

    void DefineHangar()
    {
        game.DefineTower("DiruRidaze", R"({"AircraftList": ["AcePlane.tower"]})");
        game.DefineTower("AcePlane", R"({"IsAircraft": true, "AircraftSpeed": 50, "DefaultWeapons": []})");
        game.DefineTower("PhoenixPlane",
                         R"({"IsAircraft": true, "InitialFlightMode": "Patrol", "DefaultWeapons": []})");
        game.DefineWeapon("AcePlane", "SpectreDart",
                          R"({"ManuallyFired": true, "Tasks": [{"Type": "ResetPopCount"}]})");
        DefineUpgrades(R"({
            "A1": {"IsAircraftUpgrade": true,
                   "TowerUpgrade": {"Weapons": {"0": "SpectreDart.weapon"}, "Adjust": {"AircraftSpeed": 10}}},
            "B1": {"TowerUpgrade": {"Replace": {"Aircraft": ["PhoenixPlane.tower"], "CanTargetCamo": true}}}})");
    }

    void FinishCaching()
    {
        towers.GetWeaponCaching().EndMainTurn();
        while (towers.IsCachingWeapons())
            std::this_thread::yield();
    }
};

} // namespace

TEST_F(TowerFactoryTest, KnowsTypesAndTheirProVersionsByName)
{
    EXPECT_EQ(towers.GetTypeByName("GameDummy"), TOWER_GAME_DUMMY);
    EXPECT_EQ(towers.GetTypeByName("diruridaze"), TOWER_NONE);
    for (int bit = 0; bit < 64; ++bit)
    {
        const uint64_t type = uint64_t(1) << bit;
        const bool isAgent = type >= TOWER_MEERKAT_SPY && type <= TOWER_TOVANIK_PRO;
        EXPECT_EQ(towers.HasProVersion(type), isAgent) << bit;
        EXPECT_EQ(towers.GetProVersion(type), isAgent ? uint64_t(1) << (bit | 1) : 0) << bit;
        EXPECT_EQ(towers.GetNonProVersion(type), isAgent ? uint64_t(1) << (bit & ~1) : 0) << bit;
    }
    EXPECT_EQ(towers.GetUpgradeNameLocKey(TOWER_SNIPER_MONKEY, {1, 2}), "LOC_UPGRADE_B3_SniperMonkey");
    EXPECT_EQ(towers.GetUpgradeDescriptionLocKey(TOWER_SNIPER_MONKEY, {1, 2}), "LOC_SniperMonkey_UPGRADE_DESC_B3");
}

TEST_F(TowerFactoryTest, ARecordEndsAtTheFirstMissingKeyThatItsKindNeeds)
{
    game.DefineTower("DiruRidaze",
                     R"({"UseRadiusPlacement": false, "CanTargetCamo": true, "TargetingMode": ["First", "Strong"]})");
    const STowerInfo& cut = *towers.GetTowerInfo(TOWER_DIRU_RIDAZE);
    EXPECT_TRUE(log.Has("DiruRidaze.tower: Error reading property \"PlacementW\""));
    EXPECT_EQ(cut.prototype->TargetMode, TARGET_FIRST | TARGET_STRONG);
    EXPECT_EQ(cut.upgradePrices[UPGRADE_PATH_B], (std::vector{100, 100}));
    EXPECT_FALSE(cut.prototype->CanTargetCamo);

    game.DefineTower("Pontoon", R"({"IsAgent": true, "BaseCost": null, "Upgrades": null, "CanTargetCamo": true})");
    game.DefineTower("AcePlane",
                     R"({"IsAircraft": true, "Icon": null, "PlacementRadius": null, "CanTargetCamo": true})");
    EXPECT_TRUE(towers.GetTowerInfo(TOWER_PONTOON)->prototype->CanTargetCamo);
    EXPECT_TRUE(towers.GetTowerInfo(TOWER_ACE_PLANE)->prototype->CanTargetCamo);
    EXPECT_EQ(towers.GetTowerInfo(TOWER_NONE)->prototype->Type, TOWER_NONE);
}

TEST_F(TowerFactoryTest, UpgradesChangeWeaponsAndANewWeaponCatchesUp)
{
    game.DefineTower(
        "DiruRidaze",
        R"({"ActiveWeaponSlots": [true, true, true, false], "WeaponOffsets": [[0, 0], [1], [0, 0], [3, 4]]})");
    game.DefineWeapon("DiruRidaze", "TripleDarts", "{}");
    DefineUpgrades(R"({
        "A1": {"WeaponUpgrade": {"SlotIndices": [0, 3], "Adjust": {"TargetRange": 32, "CooldownTimeMultiplier": -0.2}}},
        "A2": {"WeaponUpgrade": {"SlotIndex": 3, "Replace": {"TargetRange": 160}}, "TowerUpgrade": {"EnableSlot": 3}},
        "B1": {"TowerUpgrade": {"Weapons": {"3": "TripleDarts.weapon"},
                                "Replace": {"TargetingMode": "Strong", "AvailableTargetModes": ["Last", "Arc"]}}},
        "B2": {"TowerUpgrade": {"Weapons": {"0": "", "9": ""}}}})");
    CBaseTower& tower = Place();
    Upgrade(tower, UPGRADE_PATH_A);
    EXPECT_FLOAT_EQ(tower.GetWeapon(0)->TargetRange, 120.0f);
    EXPECT_FLOAT_EQ(tower.GetWeapon(0)->CooldownTime, 0.76f);

    Upgrade(tower, UPGRADE_PATH_B);
    ASSERT_EQ(tower.WeaponSlots.size(), 4u);
    EXPECT_FLOAT_EQ(tower.GetWeapon(0)->TargetRange, 120.0f);
    EXPECT_FLOAT_EQ(tower.GetWeapon(3)->TargetRange, 120.0f);
    EXPECT_EQ(tower.GetWeapon(3)->Offset, CVec2(3, 4));
    EXPECT_FALSE(tower.GetWeaponSlot(3)->IsEnabled);
    EXPECT_EQ(tower.TargetMode, TARGET_STRONG);
    EXPECT_EQ(tower.AvailableTargetModes,
              (std::vector<int32_t>{TARGET_FIRST, TARGET_LAST, TARGET_CLOSE, TARGET_STRONG, TARGET_ARC}));

    Upgrade(tower, UPGRADE_PATH_A);
    Upgrade(tower, UPGRADE_PATH_B);
    EXPECT_EQ(tower.GetWeapon(3)->TargetRange, 160.0f);
    EXPECT_TRUE(tower.GetWeaponSlot(3)->IsEnabled);
    EXPECT_EQ(tower.GetWeapon(0), nullptr);
    EXPECT_EQ(tower.WeaponSlots.size(), 4u);
    EXPECT_FALSE(towers.ApplyUpgrade(towers.GetTowerInfo(tower.Type), &tower, {UPGRADE_PATH_A, 2}, 0));
    EXPECT_EQ(Place().GetWeapon(0)->TargetRange, 100.0f);
}

TEST_F(TowerFactoryTest, AnUpgradeThatCannotBeReadIsNotReportedAsApplied)
{
    game.DefineTower("DiruRidaze");
    game.Define("UpgradeDefinitions/DiruRidaze.upgrades", R"({"Upgrades": [{"Nmae": "A1"}]})");
    CBaseTower& tower = Place();
    Upgrade(tower, UPGRADE_PATH_A);
    DefineUpgrades(R"({"A1": {"TowerUpgrade": {"Replace": {"FiringSequence": [0]}}}})");
    Upgrade(tower, UPGRADE_PATH_A);
    EXPECT_EQ(tower.UpgradePathA, 0);
}

TEST_F(TowerFactoryTest, AircraftAreUpgradedAndReplacedInPlayAndBefore)
{
    DefineHangar();
    CBaseTower& tower = Place();
    Upgrade(tower, UPGRADE_PATH_A);
    CAircraft& plane = *tower.ChildTowers.at(0)->AsAircraft();
    EXPECT_EQ(plane.AircraftSpeed, 60.0f);
    EXPECT_EQ(Shoot(plane).size(), 1u);

    Upgrade(tower, UPGRADE_PATH_B);
    EXPECT_TRUE(tower.CanTargetCamo); // read after the new aircraft's own file
    EXPECT_TRUE(plane.IsExpired);
    ASSERT_EQ(tower.ChildTowers.size(), 1u);
    EXPECT_TRUE(tower.ChildTowers[0]->IsInPlay);
    EXPECT_EQ(tower.ChildTowers[0]->AsAircraft()->FlightMode, FLIGHT_PATROL);

    const auto waiting = towers.InstantiateTower("DiruRidaze.tower", 0);
    towers.ApplyUpgrade(towers.GetTowerInfo(tower.Type), waiting.get(), {UPGRADE_PATH_B, 0}, UPGRADE_PATH_B);
    EXPECT_EQ(systems.aircraftManager->PreviewTowers, waiting->ChildTowers);
}

TEST_F(TowerFactoryTest, ALookFollowsTheLevelsAndTheSkinOfItsOwner)
{
    JsonValue looks = Json(R"({"Sprites": {"0": "plain", "1": "grand"}})");
    for (const char* levels : {"00", "01", "02", "03", "04", "10", "11", "12", "13", "14",
                               "20", "21", "22", "23", "24", "30", "31", "32", "40", "41"})
        looks["UpgradeLevels"][levels] = levels == std::string("41") ? 30 : 0;
    looks["UpgradeLevels"]["42"] = 1;
    game.Define("TowerSpriteUpgradeDefinitions/Own.json", looks.dump());
    for (const char* stage : {"plain.json", "grand.json", "moss_grand.json"})
        DefineStage(std::string("TowerSprites/") + stage);
    game.DefineTower("DiruRidaze", R"({"SpriteUpgradeDefinition": "Own.json"})");
    game.DefineTower("Pontoon", R"({"DefaultSprite": "grand.json", "DefaultWeapons": []})");
    CBaseTower& own = Place(0);
    CBaseTower& partners = Place(1);
    CBaseTower& simple = game.Place("Pontoon", {});
    const auto lookOf = [&](CBaseTower& tower, int levelB = 2)
    {
        tower.UpgradePathA = 4;
        tower.UpgradePathB = levelB;
        towers.UpdateSpriteGraphic(&tower);
        return tower.Sprite ? tower.Sprite->GetDefinition()->name : "none";
    };
    EXPECT_EQ(lookOf(own, 0), "plain.json");
    EXPECT_EQ(lookOf(own, 1), "none");

    SProjectileSkinInfo skin;
    skin.towerMap["grand.json"] = {"moss_", "grand.json", "Assets/JSON/TowerSprites/"};
    towers.ApplyTowerSkin(&skin, 0);
    EXPECT_EQ(lookOf(own), "moss_grand.json");
    EXPECT_EQ(lookOf(simple), "moss_grand.json");
    EXPECT_EQ(lookOf(partners), "grand.json");
    towers.RestoreTowerSprites();
    EXPECT_EQ(lookOf(own), "grand.json");
    EXPECT_EQ(lookOf(simple), "grand.json");
}

TEST_F(TowerFactoryTest, AnnouncesWhatIsEarnedOfTheTowersThatExist)
{
    RemoveAllTowers();
    game.DefineTower("IceTower", R"({"RankToUnlock": 5, "NewTower": true, "UpgradeGateway": [
        [{"Rank": 1, "XP": 100}, {"Rank": 1, "XP": 500}, {"Rank": 1, "XP": 1000}, {"Rank": 5, "XP": 2000}],
        [{"Rank": 1, "XP": 300}, {"Rank": 1, "XP": 900}]]})");
    game.DefineTower("BananaFarm", R"({"RankToUnlock": 6})");
    game.DefineTower("Plimbchipper", R"({"PopsToUnlock": 10, "NewTower": true, "HideWhenLocked": true})");
    EXPECT_EQ(towers.CountNewTowers(), 1);
    systems.profile->Levels.Towers[TOWER_ICE_TOWER] = 400;
    EXPECT_EQ(towers.CountNewTowers(), 0);

    std::vector<std::pair<uint64_t, int>> unlocked;
    CEventCounter<CTowerUnlockedEvent> unlocks(game, [&](const auto& event)
                                               { unlocked.emplace_back(event.towerType, event.reason); });
    CEventCounter<CTowerLeveledUpEvent> levelUps(game);
    towers.CheckForUnlocks(5);
    EXPECT_EQ(unlocked,
              (decltype(unlocked){{TOWER_ICE_TOWER, UNLOCK_TOWER}, {TOWER_ICE_TOWER, UNLOCK_FOURTH_UPGRADE}}));
    EXPECT_EQ(levelUps.count, 2);
    std::vector<uint64_t> byPops;
    towers.GetTowersUnlockedByPops(byPops);
    EXPECT_EQ(byPops, std::vector<uint64_t>{TOWER_PLIMBCHIPPER});

    CBaseTower tower(0);
    tower.Type = TOWER_ICE_TOWER;
    tower.UpgradePathA = 1;
    tower.UpgradePathB = 2;
    EXPECT_EQ(towers.GetUpgradeProgress(&tower, towers.GetTowerInfo(tower.Type), UPGRADE_PATH_A), 0.5f);
    EXPECT_EQ(towers.GetUpgradeProgress(&tower, towers.GetTowerInfo(tower.Type), UPGRADE_PATH_B), 1.0f);
}

TEST_F(TowerFactoryTest, AfterCachingNoTowerNeedsAFileAndTheGameHasHeardNothing)
{
    RemoveAllTowers();
    DefineHangar();
    CEventCounter<CTowerRemovedManualWeaponEvent> removedWeapons(game);
    towers.StartWeaponCaching();
    EXPECT_TRUE(towers.IsCachingWeapons());
    FinishCaching();
    EXPECT_EQ(removedWeapons.count, 0);
    EXPECT_TRUE(systems.aircraftManager->PreviewTowers.empty());
    EXPECT_TRUE(systems.aircraftManager->AllTowers.empty());

    log.m_lines.clear();
    CBaseFileIO* files = std::exchange(systems.fileIO, nullptr);
    CBaseTower& tower = Place();
    Upgrade(tower, UPGRADE_PATH_A);
    EXPECT_EQ(Shoot(*tower.ChildTowers.at(0)).size(), 1u);
    EXPECT_EQ(log.m_lines, std::vector<std::string>());
    systems.fileIO = files;
}

// With the game's own files. What goes wrong here is for the thread sanitizer to see.
TEST_F(TowerFactoryTest, FramesAndCachingTakeTurnsAndEitherMayEndFirst)
{
    CWeaponCaching& caching = towers.GetWeaponCaching();
    for (int frames : {0, 30})
    {
        towers.StartWeaponCaching();
        for (int frame = 0; frame < frames; ++frame)
        {
            caching.BeginMainTurn();
            towers.StartWeaponCaching();
            Upgrade(game.Place("TackTower", {100, 140}), UPGRADE_PATH_A);
            game.Spawn("Pink", 100);
            game.Step();
            caching.EndMainTurn();
            std::this_thread::yield();
        }
        caching.BeginMainTurn();
        towers.StopWeaponCaching();
        EXPECT_FALSE(towers.IsCachingWeapons());
    }
}
