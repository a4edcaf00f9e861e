/*
 * Tests the tasks that act on the board rather than on Plimbs: modifiers lent to nearby towers,
 * towers that a weapon creates, and lakes laid on the land. A test places a giver, fires its
 * weapon, then moves, sells or expires towers to see that what was given is taken back. A move by
 * hand has two parts, the new position and a CTowerMovedEvent, because the buffs react to the
 * event. Ranges in the JSON come out at 0.625 of their value, so 160 reaches 100 units.
 */
#include "Game/Objects/Weapons/Tasks/BoardTasks.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMaskModifier.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/Weapons/Tasks/ApplyTowerModifierTask.h"
#include "Tests/Support/FiringRangeTest.h"

namespace
{

class TowerBuffs : public CFiringRangeTest
{
protected:
    // Range + 10, within 100.
    static std::string Buff(const std::string& keys)
    {
        return R"({"Type": "TowerModifier", "Range": 160, "TerminateOnUserUpgrade": false, "Modifier": {"TargetRange": [1, 10]}, )" +
               keys + "}";
    }
    // Applying the modifier to zero leaves just the added part, 10 for each copy.
    static int Copies(const CBaseTower& tower) { return int(tower.Modifiers.TargetRange(0.0f) / 10.0f); }
    void Drag(CBaseTower& ghost, CVec2 to)
    {
        ghost.SetXY(to);
        game.systems.eventManager->SendEvent(CTowerMovedEvent(&ghost, false, CTowerMovedEvent::c_noPreviousX));
    }
};

TEST_F(TowerBuffs, CopiesAddUpAboveTheMergedSlotAndEndWithTheirTime)
{
    // Two shots of each: level 0 merges into one copy for 1 s, level 2 adds up to two for 2 s, and
    // level 3 replaces its like, leaving one for 3 s. Read at the half seconds, clear of the ends,
    // that is 1 + 2 + 1 = 4, then 3, 1 and 0.
    CBaseTower& village = PlaceArmed(
        Buff(R"("PriorityLevel": 0, "Duration": 1)") + "," + Buff(R"("PriorityLevel": 2, "Duration": 2)") + "," +
        Buff(R"("PriorityLevel": 3, "Duration": 3, "ReplacesPriorityLevel": true, "ApplyToUserTower": true)"));
    CBaseTower& near = PlaceBystander({150.0f, 100.0f});
    CBaseTower& far = PlaceBystander({250.0f, 100.0f});
    Fire(village);
    Fire(village);
    game.Step(30);
    EXPECT_EQ(Copies(far), 0);
    for (const int copies : {4, 3, 1, 0})
    {
        EXPECT_EQ(Copies(near), copies);
        game.Step(60);
    }
    EXPECT_EQ(Copies(village), 0);
}

TEST_F(TowerBuffs, ADraggedTowerCountsOnce)
{
    Fire(PlaceArmed(With(Buff(R"("PriorityLevel": 2, "NumPersists": 2)"), Marker())));
    Arm("TackTower", "");
    // Built but not yet in play, as a tower is while it is being dragged.
    CBaseTower& ghost = *game.Build("TackTower", {300.0f, 100.0f});
    for (int frame = 0; frame < 300; ++frame)
        Drag(ghost, {150.0f + float(frame) * 0.1f, 100.0f});
    EXPECT_EQ(Copies(ghost), 1);
    // One marker for 300 moves within range: the tower takes one of the buff's two places at the
    // first and keeps it, even when it is added to the game below.
    EXPECT_EQ(Count(TASK_PROJECTILE), 1u);
    game.systems.towerManager->Add(&ghost);
    EXPECT_EQ(Copies(ghost), 1);

    EXPECT_EQ(Copies(game.Place("TackTower", {50.0f, 100.0f})), 1);
    EXPECT_EQ(Copies(game.Place("TackTower", {50.0f, 60.0f})), 0) << "the third of two";
    Drag(ghost, {300.0f, 100.0f});
    EXPECT_EQ(Copies(ghost), 0);
}

TEST_F(TowerBuffs, AnEndedBuffIsTakenBackAndGivenToNobodyMore)
{
    CBaseTower& village =
        PlaceArmed(Buff(R"("PriorityLevel": 2, "TerminateOnUserUpgrade": true, "TerminateOnUserTargetChange": true)"));
    CBaseTower& near = PlaceBystander({150.0f, 100.0f});
    // The sale has to come last, as each ending is preceded by a shot from the village.
    const std::function<void()> endings[] = {
        [&] { game.systems.eventManager->SendEvent(CTowerUpgradedEvent(&village)); },
        [&] { village.TargetMode = TARGET_LAST, game.Step(); },
        [&] { game.Sell(village), game.Step(); },
    };
    for (const auto& end : endings)
    {
        Fire(village);
        EXPECT_EQ(Copies(near), 1);
        end();
        EXPECT_EQ(Copies(near), 0);
        // A tower placed afterwards shows that the task itself has ended, not just its hold on
        // those it had reached.
        EXPECT_EQ(Copies(game.Place("TackTower", {50.0f, 100.0f})), 0);
    }
}

TEST_F(TowerBuffs, ACarryRenewsWhoHasTheBuff)
{
    CBaseTower& giver = PlaceArmed(Buff(R"("PriorityLevel": 0)") + "," + Buff(R"("PriorityLevel": 2)"));
    CBaseTower& inside = PlaceBystander({150.0f, 100.0f});
    CBaseTower& outside = PlaceBystander({350.0f, 100.0f});
    const auto carry = [&](CBaseTower& tower, CVec2 to)
    {
        // Read before the move, because the event must tell where the tower came from.
        const float previousX = tower.GetX();
        tower.SetXY(to);
        game.systems.eventManager->SendEvent(CTowerMovedEvent(&tower, true, previousX));
        game.Step();
    };
    Fire(giver);
    game.Step();
    EXPECT_EQ(std::pair(Copies(inside), Copies(outside)), std::pair(2, 0));
    // The giver's move alone turns the two around: it is now about 204 from the first and 40 from
    // the second. After that the towers move instead, the first to 50 from the giver and the
    // second out of its range.
    carry(giver, {350.0f, 60.0f});
    EXPECT_EQ(std::pair(Copies(inside), Copies(outside)), std::pair(0, 2));
    carry(inside, {300.0f, 60.0f});
    carry(outside, {150.0f, 100.0f});
    EXPECT_EQ(std::pair(Copies(inside), Copies(outside)), std::pair(2, 0));
}

TEST_F(TowerBuffs, ATowerCarriedOffItsPlinthLosesTheBoostButNotItsOwnSight)
{
    game.systems.gameRules->waterToCrucible = true;
    Fire(PlaceArmed(Buff(R"("PriorityLevel": 2)"))); // an older task, which hears of the move first
    game.DefineTower("GameDummy", R"({"DefaultWeapons": ["CrucibleBoost.weapon"]})");
    game.DefineWeapon("GameDummy", "CrucibleBoost",
                      R"({"ManuallyFired": true, "Tasks": [)" + Buff(R"("PriorityLevel": 3, "Range": 32)") + "]}");
    CBaseTower& champion = PlaceBystander({440.0f, 280.0f});
    // The sight is set on the tower itself, so leaving the plinth must clear IsInCrucible but not
    // this.
    champion.IsInCrucible = champion.CanTargetCamo = true;
    // The boost reaches 32 * 0.625 = 20 units: the champion is 10 away now and about 61 after the
    // move.
    Fire(game.Place("GameDummy", {440.0f, 270.0f}));
    ASSERT_EQ(Copies(champion), 1);

    champion.SetXY(380.0f, 280.0f);
    game.systems.eventManager->SendEvent(CTowerMovedEvent(&champion, true, 440.0f));
    EXPECT_EQ(Copies(champion), 0);
    EXPECT_FALSE(champion.IsInCrucible);
    EXPECT_TRUE(champion.CanDetectCamo());
}

class BoardTasks : public CFiringRangeTest
{
protected:
    static constexpr const char* c_lake = R"({"Type": "ChangeTerrain", "Radius": 30, "Mask": "Water"})";

    size_t CountInPlay() const { return game.systems.towerManager->GetObjects().size(); }
    // Null where it cannot float.
    CBaseTower* Launch(CVec2 position)
    {
        Arm("MonkeyBuccaneer", "", R"("CanBePlacedInWater": true, "CanBePlacedOnLand": false)");
        CBaseTower* boat = game.Build("MonkeyBuccaneer", position);
        // Filled in by CanPlaceTower with the laid ground that the boat would float on.
        CMapMaskModifier* ground = nullptr;
        if (!game.systems.currentMap->CanPlaceTower(boat, &ground))
        {
            game.systems.towerManager->DiscardTower(boat);
            return nullptr;
        }
        // The boat has to be entered with the ground as well as with the manager, so that the lake
        // counts it as carried.
        ground->towers.push_back(boat);
        game.systems.towerManager->Add(boat);
        return boat;
    }
};

TEST_F(BoardTasks, ATemporaryTowerCountsRoundTimeOnly)
{
    Arm("TackTower", "");
    Fire(PlaceArmed(With(R"({"Type": "CreateTower", "TowerType": "TackTower", "TowerColour": [255, 0, 0, 255],
                             "TowerLifetime": 10})",
                         Marker())));
    // 700 steps exceed the lifetime of 600, but no round is on, so the tower is still there.
    game.Step(700);
    ASSERT_EQ(CountInPlay(), 2u);
    const CBaseTower& made = *Newest<CCreateTowerTask>(TASK_CREATE_TOWER).CreatedTower;
    EXPECT_TRUE(IsNear(made.GetXY(), c_stand + CVec2(0.0f, -1.0f)));
    EXPECT_FALSE(made.CanUpgradeInMenu);

    game.StartEmptyRound();
    EXPECT_NEAR(game.StepUntil([&] { return CountInPlay() == 1; }), 600, 1);
    EXPECT_EQ(Count(TASK_PROJECTILE), 2u) << "at its coming and its going";
    EXPECT_EQ(Count(TASK_CREATE_TOWER), 0u);
}

TEST_F(BoardTasks, ACopyHasItsMakersUpgradesButNotItsAbilitiesAndGoesWithIt)
{
    game.Define("UpgradeDefinitions/DiruRidaze.upgrades",
                R"({"Upgrades": [{"Name": "A1"}, {"Name": "A2"}, {"Name": "B1"}, {"Name": "B2"}]})");
    CBaseTower& maker = PlaceArmed(R"({"Type": "CreateTower", "TowerType": "DiruRidaze", "TowerColour": [0, 0, 0, 255],
                                       "HasParentTower": true, "UseParentTowerUpgradeLevel": true, "TowerLifetime": 9})");
    // Upgraded before the shot, so that there are levels for the copy to take over.
    for (const uint32_t path : {UPGRADE_PATH_A, UPGRADE_PATH_A, UPGRADE_PATH_B})
        game.systems.towerManager->UpgradeTower(&maker, path, false);
    // Counts from here on, so that abilities the maker itself gained do not show.
    CEventCounter<CTowerAddedManualWeaponEvent> abilities(game);
    Fire(maker);
    game.Step();

    const CBaseTower& copy = *Newest<CCreateTowerTask>(TASK_CREATE_TOWER).CreatedTower;
    EXPECT_EQ(std::pair(copy.UpgradePathA, copy.UpgradePathB), std::pair(2, 1));
    EXPECT_EQ(abilities.count, 0);
    game.Sell(maker);
    // No round is running, so the 9 s do not pass: it is the sale that removes the copy.
    game.Step(4);
    EXPECT_TRUE(game.systems.towerManager->AllTowers.empty());
}

TEST_F(BoardTasks, ALakeThatCarriesATowerCannotBeSold)
{
    // The second ground stays empty, and must not lift the block.
    CBaseTower& lake =
        PlaceArmed(With(c_lake, Marker()) + R"(, {"Type": "ChangeTerrain", "Area": [1, 1], "Mask": "Water"})",
                   R"("CanBeOverlapped": true)");
    // Nothing floats here until the lake is laid.
    EXPECT_FALSE(Launch(c_stand));
    Fire(lake);
    CBaseTower* boat = Launch(c_stand + CVec2(15.0f, 0.0f));
    ASSERT_TRUE(boat);
    game.Step();
    EXPECT_TRUE(lake.IsSaleBlocked);
    EXPECT_EQ(Count(TASK_PROJECTILE), 1u);

    game.Sell(*boat);
    game.Step(2);
    EXPECT_FALSE(lake.IsSaleBlocked);

    ASSERT_TRUE(Launch(c_stand + CVec2(15.0f, 0.0f)));
    // The lake goes without a sale, which is blocked while it carries the boat. The boat must go
    // with it, and the land must return.
    lake.IsExpired = true;
    game.Step(2);
    EXPECT_EQ(CountInPlay(), 0u);
    EXPECT_FALSE(Launch(c_stand));
}

TEST_F(BoardTasks, ACarriedBoatHoldsTheLakesWhereItLeavesAndWhereItLands)
{
    CBaseTower& home = PlaceArmed(c_lake, R"("CanBeOverlapped": true)");
    CBaseTower& goal = game.Place("DiruRidaze", {300.0f, 100.0f});
    Fire(home);
    Fire(goal);
    CBaseTower& boat = *Launch(home.GetXY());
    game.DefineTower("HeliPilot", R"({"DefaultWeapons": [], "AircraftList": ["HeliPilotAircraft.tower"]})");
    game.DefineTower("HeliPilotAircraft",
                     R"({"IsAircraft": true, "DefaultWeapons": [], "AircraftSpeed": 100,
                         "InitialFlightMode": "LockInPlace"})");
    CAircraft& heli = *game.Place("HeliPilot", {200.0f, 60.0f}).ChildTowers.at(0)->AsAircraft();
    heli.StartRedeploy(boat.UniqueId, goal.GetXY());
    // Both are held from the start of the flight: the boat still floats on one and is due on the
    // other.
    game.Step(2);
    EXPECT_TRUE(home.IsSaleBlocked && goal.IsSaleBlocked);
    ASSERT_GT(game.StepUntil([&] { return boat.GetXY() == goal.GetXY(); }, 900), 0);
    game.Step(2);
    EXPECT_FALSE(home.IsSaleBlocked);
    EXPECT_TRUE(goal.IsSaleBlocked);
}

TEST_F(BoardTasks, ALakeForgetsATowerThatIsDiscardedWithoutAWord)
{
    CBaseTower& lake = PlaceArmed(c_lake, R"("CanBeOverlapped": true)");
    Fire(lake);
    // The boat leaves without being sold or expired, yet the lake must notice by the next step.
    game.systems.towerManager->DiscardTower(Launch(c_stand));
    game.Step();
    EXPECT_FALSE(lake.IsSaleBlocked);
}

TEST_F(BoardTasks, ARestoredLakeIsLaidOnceAndStillCarriesItsTower)
{
    // The lake is laid by the placement itself, with the weapon's one shot; loading must not add a
    // second to the one restored.
    game.DefineTower("PortableLake",
                     R"({"CanBeOverlapped": true, "PlacementFiringSequence": [0], "TargetingMode": "None"})");
    game.DefineWeapon("PortableLake", "PortableLake", std::string(R"({"MaxShots": 1, "Tasks": [)") + c_lake + "]}");
    game.Place("PortableLake", c_stand);
    ASSERT_TRUE(Launch(c_stand + CVec2(15.0f, 0.0f)));
    ASSERT_TRUE(game.systems.currentGame->Save());
    // Everything is deleted before loading, so what is found afterwards comes from the save.
    game.systems.weaponTaskManager->DeleteAll();
    game.systems.towerManager->DeleteAll();
    ASSERT_TRUE(game.systems.currentGame->Load(eGameType::Standard, true));
    game.Step();

    // Fetched anew, as the earlier towers are deleted. The lake comes first because it was placed
    // first.
    const std::vector<CBaseTower*> towers = game.systems.towerManager->GetObjects();
    ASSERT_EQ(towers.size(), 2u);
    EXPECT_EQ(Count(TASK_CHANGE_TERRAIN), 1u);
    EXPECT_TRUE(towers[0]->IsSaleBlocked);
    game.Sell(*towers[1]);
    game.Step(2);
    EXPECT_FALSE(towers[0]->IsSaleBlocked);
}

} // namespace
