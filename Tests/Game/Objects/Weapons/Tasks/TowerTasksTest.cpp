/*
 * Fires weapon tasks from towers on a firing range and checks what they change on the tower around
 * them: its weapon slots, ammunition, cooldown, aircraft and the outcome of a sacrifice. The tests
 * describe their tasks as JSON, place a tower armed with them and call Fire, then step the game
 * where a task needs time. Count falling to zero is how they see that a task has ended.
 */
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/SavedTower.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Tasks/AbilityTasks.h"
#include "Tests/Support/FiringRangeTest.h"

namespace
{

class TowerTasks : public CFiringRangeTest
{
protected:
    // The weapon under test, and idle ones with room for three rounds.
    CBaseTower& PlaceWithSlots(const std::string& tasks, size_t slots)
    {
        // The weapon under test sits in slot 0 and the loop fills the slots after it, so a count
        // of 3 gives idle weapons in slots 1 and 2.
        game.DefineWeapon("DiruRidaze", "Temple", R"({"ManuallyFired": true, "TotalAmmo": 3})");
        std::string names = "\"DiruRidaze.weapon\"";
        for (size_t i = 1; i < slots; ++i)
            names += ", \"Temple.weapon\"";
        return PlaceArmed(tasks, R"("DefaultWeapons": [)" + names + "]");
    }
    static std::vector<size_t> GetEnabledSlots(const CBaseTower& tower)
    {
        std::vector<size_t> enabled;
        for (size_t i = 0; i < tower.WeaponSlots.size(); ++i)
            if (tower.WeaponSlots[i]->IsEnabled)
                enabled.push_back(i);
        return enabled;
    }
    void DefinePlane(const std::string& tasks = "")
    {
        // The plane does not end with its path, so it stays in ChildTowers until a test expires
        // it.
        game.DefineTower("AcePlane",
                         R"({"IsAircraft": true, "AircraftRadius": 50, "AircraftSpeed": 50, "DefaultFlightPath": 0,
                                         "TerminateAtEndOfPath": false, "DefaultWeapons": ["ZevivuZev.weapon"]})");
        game.DefineWeapon("AcePlane", "ZevivuZev", R"({"ManuallyFired": true, "Tasks": [)" + tasks + "]}");
    }
};

TEST_F(TowerTasks, AWeaponSwitchesItsTasksAndItsTowersSlots)
{
    // The marker is subtask 0 and gets switched off by the first shot. Subtask 7 and slot 9 do not
    // exist and have to be passed over without harm.
    CBaseTower& tower =
        PlaceWithSlots(Marker() + R"(, {"Type": "ChangeSubtaskEnabled", "ToDisable": [0], "ToEnable": [7]},
        {"Type": "EnableWeaponSlot", "SlotIndex": 2, "Enable": false}, {"Type": "EnableWeaponSlot", "SlotIndex": 9},
        {"Type": "EnableNextWeaponSlot", "DisableCurrentSlot": true}, {"Type": "ResetPopCount"})",
                       3);
    // With slot 1 off beforehand, finding it enabled at the end proves that EnableNextWeaponSlot
    // did it.
    tower.WeaponSlots[1]->IsEnabled = false;
    tower.PopCount = 5;
    Fire(tower);
    Fire(tower);
    // Two shots leave one marker, because the second shot finds subtask 0 disabled. Slot 0 hands
    // over to slot 1 and slot 2 was switched off by its index, so only slot 1 remains.
    EXPECT_EQ(Count(TASK_PROJECTILE), 1u);
    EXPECT_EQ(GetEnabledSlots(tower), std::vector<size_t>{1});
    EXPECT_EQ(tower.PopCount, 0u);
}

TEST_F(TowerTasks, AmmoThatIsDealtOutNeverOverfills)
{
    CBaseTower& tower = PlaceWithSlots(R"({"Type": "RestoreAmmo", "Amount": 5, "SlotIndex": 1},
                                          {"Type": "RestoreAmmo", "Amount": 5, "RoundRobin": true})",
                                       5);
    // The dealing has to step over a slot whose weapon is gone, and the lambda below leaves out
    // slot 2 for the same reason.
    tower.WeaponSlots[2]->RetireWeapon();
    const auto ammo = [&]
    {
        return std::vector{tower.GetWeapon(1)->RemainingAmmo, tower.GetWeapon(3)->RemainingAmmo,
                           tower.GetWeapon(4)->RemainingAmmo};
    };
    Fire(tower);
    // The first task puts 5 rounds into slot 1, more than its TotalAmmo of 3, so the round robin
    // finds no room there. It deals its own 5 rounds to slots 3, 4, 3, 4 and 3, which makes 3 and
    // 2.
    EXPECT_EQ(ammo(), (std::vector{5, 3, 2}));
    Fire(tower);
    // Now only slot 4 has room, for a single round, and the rest of the 5 is dropped.
    EXPECT_EQ(ammo(), (std::vector{5, 3, 3}));
}

TEST_F(TowerTasks, AircraftFillTheGapsOfTheirRoute)
{
    DefinePlane();
    CBaseTower& field =
        PlaceArmed(R"({"Type": "LaunchAircraft", "Aircraft": "AcePlane.tower", "PathIndex": 2, "MaxAircraft": 3,
                                       "EvenlySpace": true, "ResetToIdle": true})");
    for (int i = 0; i < 4; ++i)
    {
        // Starting the cooldown before each shot makes the READY below the work of ResetToIdle.
        // The fourth shot finds MaxAircraft reached and adds no plane.
        field.GetWeapon(0)->StartCooldown();
        Fire(field);
    }
    ASSERT_EQ(field.ChildTowers.size(), 3u);
    EXPECT_EQ(field.GetWeapon(0)->State, WEAPON_STATE_READY);

    // The step removes the expired plane from ChildTowers, which makes room for the next launch.
    // The new plane has to take the empty place on the circle, not just any place.
    field.ChildTowers[1]->IsExpired = true;
    game.Step();
    Fire(field);
    game.Step();
    for (size_t i = 0; i < 3; ++i)
    {
        const CVec2 position = field.ChildTowers[i]->GetXY();
        EXPECT_NEAR((position - c_stand).Length(), 37.5f, 0.1f);
        // Three planes spread evenly over a circle are 120 degrees apart, so neighbours are 2 *
        // 37.5 * sin(60°) = 37.5 * sqrt(3), about 65, from each other. Going round with % 3 checks
        // all three pairs, whatever the order of the list.
        EXPECT_NEAR((position - field.ChildTowers[(i + 1) % 3]->GetXY()).Length(), 37.5f * std::sqrt(3.0f), 0.5f);
    }
}

TEST_F(TowerTasks, AnAircraftRearmsItsOwnerAndHoldsItsCooldown)
{
    DefinePlane(R"({"Type": "RestoreAmmo", "Amount": 2, "SlotIndex": 1, "Proxied": true})");
    CBaseTower& field = PlaceWithSlots(R"({"Type": "LaunchAircraft", "Aircraft": "AcePlane.tower",
        "Path": [[[0, 0], [0, 0]], [[4, 4], [0, 0]]]}, {"Type": "ResetCooldown"})",
                                       2);
    Fire(field);
    ASSERT_EQ(field.ChildTowers.size(), 1u);
    CAircraft& plane = *field.ChildTowers[0]->AsAircraft();
    EXPECT_NEAR(plane.GetRouteLength(), 4.0f, 0.01f);
    // The plane carries one weapon and so has no slot 1 of its own. Proxied sends the two rounds
    // to slot 1 of the field that launched it.
    Fire(plane);
    EXPECT_EQ(field.GetWeapon(1)->RemainingAmmo, 2);

    // ResetCooldown waits while the launched plane lives, so the weapon is still ready after ten
    // steps. The cooldown begins in the step after the plane has expired, and the task ends with
    // that.
    game.Step(10);
    EXPECT_EQ(field.GetWeapon(0)->State, WEAPON_STATE_READY);
    plane.IsExpired = true;
    game.Step();
    EXPECT_EQ(field.GetWeapon(0)->State, WEAPON_STATE_COOLDOWN);
    EXPECT_EQ(Count(TASK_RESET_COOLDOWN), 0u);
}

TEST_F(TowerTasks, ASacrificeTurnsTowersIntoWeapons)
{
    CBaseTower& temple = PlaceWithSlots(R"({"Type": "Sacrifice", "SpriteFile": "Explosion.json"})", 35);
    PlaceBystander({130.0f, 100.0f}, "BombTower").MoneySpent = 5000;
    PlaceBystander({70.0f, 100.0f}, "IceTower").MoneySpent = 1000;
    PlaceBystander({100.0f, 70.0f}).CanBeSold = false;
    PlaceBystander({100.0f, 130.0f}).IsSaleBlocked = true;
    PlaceBystander({100.0f, 40.0f}, "TackTower", 1);
    // The handler runs for each weapon that is taken off, and the one in slot 12 must not be among
    // them, as it is enabled in the end.
    CEventCounter<CTowerRemovedManualWeaponEvent> retired(game, [&](const auto& event)
                                                          { EXPECT_NE(event.Weapon, temple.GetWeapon(12)); });
    Fire(temple);
    game.Step();
    // What remains is the temple and the three towers that it may not take: the one that cannot be
    // sold, the one whose sale is blocked and the TackTower. While the sacrifice runs, the temple
    // has no enabled slot.
    EXPECT_EQ(game.systems.towerManager->GetObjects().size(), 4u);
    EXPECT_TRUE(GetEnabledSlots(temple).empty());

    ASSERT_GT(game.StepUntil([&] { return Count(TASK_SACRIFICE) == 0; }), 0);
    EXPECT_EQ(GetEnabledSlots(temple), (std::vector<size_t>{7, 12, 15}));
    // A base damage of 1 becomes 5, which agrees with the SacrificeBonus of 4 on the same weapon.
    EXPECT_EQ(temple.GetWeapon(7)->EveryNthShotModifiers.at(1).Damage(1.0f), 5u);
    EXPECT_EQ(temple.GetWeapon(7)->SacrificeBonus, 4u);
    EXPECT_FALSE(temple.GetWeapon(11));
    EXPECT_GE(retired.count, 24);
}

TEST_F(TowerTasks, ATempleThatIsSavedInMidSacrificeKeepsWhatItEarns)
{
    CBaseTower& temple = PlaceWithSlots(R"({"Type": "Sacrifice", "SpriteFile": "Explosion.json"})", 35);
    PlaceBystander({130.0f, 100.0f}, "BombTower").MoneySpent = 5000;
    Fire(temple);
    temple.Type = TOWER_SUPER_MONKEY;
    temple.UpgradePathA = c_maxUpgradeLevel;
    // This capture is taken while the sacrifice still runs and the temple's slots are off. It has
    // to hold the same slots as a capture made after the end, or a game resumed from it would lose
    // what was paid for.
    const SSavedTower during = SSavedTower::Capture(temple, game.systems);
    ASSERT_GT(game.StepUntil([&] { return Count(TASK_SACRIFICE) == 0; }), 0);
    EXPECT_EQ(during.EnabledWeaponSlots, SSavedTower::Capture(temple, game.systems).EnabledWeaponSlots);
    // The BombTower alone earns 3, where the two towers of the test above earned 4.
    EXPECT_EQ(during.TempleBonusDamage, 3u);
}

TEST_F(TowerTasks, AnOverclockWaitsForThePlayerAndIsRefundedWithoutAChoice)
{
    CBaseTower& engineer = PlaceArmed(With(R"({"Type": "OverclockTask"})", Marker()));
    Fire(engineer);
    // The cooldown is started by hand, so that a refund shows as a return to READY.
    engineer.GetWeapon(0)->StartCooldown();
    game.Step(10);
    // No point was chosen, so cancelling gives the shot back and ends the task without ever firing
    // the marker inside it.
    game.screen.overclockTask->Cancel();
    EXPECT_EQ(engineer.GetWeapon(0)->State, WEAPON_STATE_READY);
    EXPECT_EQ(Count(TASK_OVERCLOCK) + Count(TASK_PROJECTILE), 0u);

    Fire(engineer);
    engineer.GetWeapon(0)->StartCooldown();
    game.screen.overclockTask->ChoosePoint({30.0f, 40.0f});
    // Once a point is chosen, cancelling refunds nothing: the cooldown goes on and the marker
    // appears at that point.
    game.screen.overclockTask->Cancel();
    game.Step();
    EXPECT_EQ(engineer.GetWeapon(0)->State, WEAPON_STATE_COOLDOWN);
    EXPECT_TRUE(IsNear(Newest(TASK_PROJECTILE).GetXY(), {30.0f, 40.0f}));
}

TEST_F(TowerTasks, ARedeployOpensItsScreenAndEnds)
{
    CBaseTower& pad = PlaceArmed(R"({"Type": "RedeployTower"})");
    Fire(pad);
    game.Step();
    EXPECT_EQ(game.screen.redeployWeapon, pad.GetWeapon(0));
    EXPECT_EQ(Count(TASK_REDEPLOY_TOWER), 0u);
}

TEST_F(TowerTasks, ABoostOutOfTurnLeavesHalfAMinuteOfCooldownAtLeast)
{
    game.DefineTower("GameDummy", R"({"DefaultWeapons": ["TowerBoost.weapon"]})");
    game.DefineWeapon("GameDummy", "TowerBoost", R"({"ManuallyFired": true, "CooldownTime": 60})");
    // The boost's cooldown is kept by the weapon of this separate tower, so it has to be in place
    // before the task fires.
    game.screen.dummyTower = &game.Place("GameDummy", {});
    CWeapon& boost = *game.screen.dummyTower->GetWeapon(0);
    CBaseTower& tower = PlaceArmed(R"({"Type": "TowerBoost"})");

    // Each pair is the cooldown left before and after the task. Timer counts up towards 60, so 10
    // seconds left means a Timer of 50. Ten is raised to 30, while 50 is already above the minimum
    // and stays. The case of 0 comes first, as it needs a boost that has not been used.
    for (const auto& [before, after] : {std::pair(0.0f, 30.0f), {10.0f, 30.0f}, {50.0f, 50.0f}})
    {
        if (before > 0.0f)
            boost.Timer = 60.0f - before;
        Fire(tower);
        EXPECT_EQ(boost.GetRemainingCooldown(), after);
    }
    EXPECT_EQ(boost.ShotCount, 3u);
    EXPECT_TRUE(game.systems.currentGame->UsedPlimbScrambler);
}

} // namespace
