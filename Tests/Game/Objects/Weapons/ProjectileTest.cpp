/*
 * Checks a projectile's life from firing to its end: what it hits, how it uses up its pierce,
 * which sub-tasks it fires and when it goes. Shoot places a tower that stays idle and makes its
 * weapon fire once; ShootAgain repeats that with the same weapon. Unless a test changes it, the
 * dart has a pierce of 3 and flies 200 units in 30 steps. Markers lie still and so show where and
 * how often sub-tasks were fired.
 */
#include "Framework/Math/Angles.h"
#include "Game/Objects/Plimbs/StatusEffects/CoatStatusEffects.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Weapons/RBELimitedProjectile.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Tests/Support/FiringRangeTest.h"

namespace
{

class Projectile : public CFiringRangeTest
{
protected:
    // Lies where it is fired, for ever: the mark of a sub-task.
    static std::string Marker() { return Dart(R"("Movement": {"Type": "Forward", "Speed": 0}, "NumPersists": 0)", ""); }

    // One shot from (50, 160) to the right; the tower fires no other.
    CProjectile& Shoot(const std::string& task, CPlimb* target = nullptr)
    {
        tower = &PlaceOnRoad(task, "", R"("TargetingMode": "None")");
        return ShootAgain(target);
    }

    // Needs an earlier Shoot, which sets the tower. The reference is to the weapon's newest live
    // task and must not be used once that task has been removed.
    CProjectile& ShootAgain(CPlimb* target = nullptr)
    {
        CWeapon& weapon = *tower->GetWeapon(0);
        weapon.AimDirection = {1, 0};
        weapon.Target = target;
        weapon.Fire();
        return *static_cast<CProjectile*>(weapon.LiveTasks.back());
    }

    CBaseTower* tower = nullptr;
};

TEST_F(Projectile, ADartOfPierceThreePopsThreeOfFive)
{
    const CBaseTower& thrower = PlaceOnRoad(Dart());
    for (const float x : {90, 100, 110, 120, 130})
        game.Spawn("Red", x);
    game.Step(60);
    EXPECT_EQ(game.CountPlimbs(), 2u);
    EXPECT_EQ(thrower.PopCount, 3u);
    EXPECT_TRUE(game.systems.weaponTaskManager->GetObjects().empty());
    EXPECT_TRUE(thrower.GetWeapon(0)->LiveTasks.empty());
}

TEST_F(Projectile, ArmourAndIceStopWhatTheyAreImmuneTo)
{
    // Only places the tower; its first shot is thrown away.
    Shoot(Dart()).Expire();
    // The dart could pierce three, so two survivors mean that the first Plimb stopped it. The last
    // case is a Lead frozen for 0.1 s, or 6 steps, which must be as hard after thawing as before.
    for (const auto& [type, secondsFrozen] : {std::pair("Lead", 0.0f), {"Red", 10.0f}, {"Lead", 0.1f}})
    {
        CPlimb& shield = game.Spawn(type, 100);
        if (secondsFrozen > 0.0f)
            shield.AddStatusEffect(std::make_unique<CIceStatusEffect>(secondsFrozen, 1));
        game.Spawn("Red", 140);
        game.Step(10); // in which the last one thaws
        ShootAgain();
        game.Step(40);
        EXPECT_EQ(game.CountPlimbs(), 2u) << type << secondsFrozen;
        game.systems.plimbManager->PopAll();
    }
}

TEST_F(Projectile, AJuggernautRollsOnAndHitsEachAirshipOnce)
{
    game.Spawn("Lead", 80);
    CPlimb& airship = game.Spawn("VUVA", 160);
    const float health = airship.health;
    Shoot(Dart("", R"({"Type": "Damage", "DamageType": "Juggernaut", "Amount": 1})"));
    game.Step(40);
    // One point only, however many steps the dart needs to cross it.
    EXPECT_EQ(airship.health, health - 1);
}

TEST_F(Projectile, FiresTheListedSubTasksAtHitsAndOnceAtItsEnd)
{
    game.Spawn("Red", 100);
    CProjectile& dart = Shoot(
        Dart(R"("TasksToProcessOnCollision": [0], "TasksToProcessOnTerminate": [1])", c_damage + (", " + Marker())));
    // After 20 steps the dart is at about 183, past the Red and still flying: the one projectile
    // is the dart itself.
    game.Step(20);
    EXPECT_EQ(game.CountPlimbs(), 0u);
    EXPECT_EQ(game.GetTasks(TASK_PROJECTILE).size(), 1u);

    ASSERT_GT(game.StepUntil([&] { return dart.IsExpired; }), 0);
    // A second call must not fire the marker again.
    dart.Expire();
    ASSERT_EQ(game.GetTasks(TASK_PROJECTILE).size(), 1u);
    EXPECT_NEAR(GetLatestProjectile()->GetX(), 250.0f, 7.0f) << "the marker lies at the cut-off";
}

TEST_F(Projectile, ItsEndCanWaitForTheLastOfItsPierce)
{
    game.Spawn("Red", 100);
    Shoot(Dart(R"("OnlyFireTerminateTasksOnZeroPersists": true,
                  "TasksToProcessOnCollision": [0], "TasksToProcessOnTerminate": [1])",
               c_damage + (", " + Marker())));
    // One Red costs one of the three pierce, so the dart ends at its cut-off without a marker; the
    // three Reds below use it up.
    game.Step(60);
    EXPECT_EQ(game.GetTasks(TASK_PROJECTILE).size(), 0u);

    for (const float x : {100, 110, 120})
        game.Spawn("Red", x);
    ShootAgain();
    game.Step(60);
    EXPECT_EQ(game.GetTasks(TASK_PROJECTILE).size(), 1u);
}

TEST_F(Projectile, OneThatHitsNothingFiresAtItsCutOff)
{
    game.Spawn("Red", 100);
    Shoot(Dart(R"("CollisionType": "None")", c_damage + (", " + Marker())));
    game.Step(60);
    EXPECT_EQ(game.CountPlimbs(), 1u);
    EXPECT_EQ(game.GetTasks(TASK_PROJECTILE).size(), 1u);
}

TEST_F(Projectile, SpreadsOverItsCone)
{
    Shoot(Dart(R"("SpreadAngle": 30)"));
    float lowest = 0.0f, highest = 0.0f;
    for (int i = 0; i < 200; ++i)
    {
        const float degrees = ToDegrees(WrapAngle(AngleOf(ShootAgain().Direction)));
        lowest = std::min(lowest, degrees);
        highest = std::max(highest, degrees);
    }
    // A cone of 30 degrees is 15 to either side. The margin asks the widest of 200 shots to come
    // within about one degree of that and not to pass it.
    EXPECT_NEAR(lowest, -14.5f, 0.51f);
    EXPECT_NEAR(highest, 14.5f, 0.51f);
}

TEST_F(Projectile, WhatLiesOnTheRoadGrowsAndGoesAsItsKeysSay)
{
    const std::string resting = R"("Movement": {"Type": "Forward", "Speed": 0}, )";
    // One placement lays all four, and three of them go by a different key each; the first is to
    // stay.
    const CBaseTower& owner = PlaceOnRoad(
        Dart(resting + R"("GrowsOnRoundEnd": true, "AmountToGrow": 4, "MaxGrowth": 10)") + "," +
            Dart(resting + R"("RemoveOnRoundEnd": true)") + "," + Dart(resting + R"("TerminateOnTowerRemoved": true)") +
            "," + Dart(resting + R"("HasLimitedDuration": true, "LimitedDuration": 0.99)"),
        "", R"("PlacementFiringSequence": [0])");
    const auto count = [&] { return game.GetTasks(TASK_PROJECTILE).size(); };
    EXPECT_EQ(game.StepUntil([&] { return count() == 3; }), 60);

    game.systems.currentGame->Mode = eGameMode::Zerezividi;
    // In this mode the end of a round removes nothing, though it does let the first one grow.
    game.EndRound();
    EXPECT_EQ(count(), 3u);
    game.systems.currentGame->Mode = eGameMode::Standard;
    game.EndRound();
    EXPECT_EQ(count(), 2u);

    // The owner is const here, so the tower to sell is reached through its weapon.
    game.Sell(*owner.GetWeapon(0)->Tower);
    game.Step();
    ASSERT_EQ(count(), 1u);
    // It grew by 4 at both round ends: 3, 7, then 11, held at 10.
    EXPECT_EQ(GetLatestProjectile()->NumPersists, 10);
}

TEST_F(Projectile, SlowsDownStepByStep)
{
    // 768 is 480 units a second, or 8 a step, and each step halves the next: 8, 4, 2.
    const CProjectile& dart = Shoot(Dart(R"("Movement": {"Type": "Forward", "Speed": 768, "SpeedDecay": 0.5})"));
    for (const float x : {58.0f, 62.0f, 64.0f})
    {
        game.Step();
        EXPECT_NEAR(dart.GetX(), x, 0.001f);
    }
}

TEST_F(Projectile, BouncesWithinItsPlayersHalf)
{
    game.screen.isCoop = true;
    // The new Movement replaces the whole old one, cut-off included, so the dart keeps flying.
    const CProjectile& dart =
        Shoot(Dart(R"("Movement": {"Type": "Forward", "Speed": 640, "KeepOnScreen": true, "KeepOnScreenBuffer": 10})"));
    game.Step(30);
    float left = 1000.0f, right = 0.0f;
    for (int step = 0; step < 200; ++step)
    {
        game.Step();
        left = std::min(left, dart.GetX());
        right = std::max(right, dart.GetX());
    }
    // The dart is held exactly at the edge, not turned back somewhere beyond it.
    EXPECT_FLOAT_EQ(left, game.screen.GetPlayerArea(0).minX + 10.0f);
    EXPECT_FLOAT_EQ(right, game.screen.GetPlayerArea(0).maxX - 10.0f);
}

TEST_F(Projectile, ATrapSwallowsPastItsLimitAndPaysOnce)
{
    game.Spawn("VUVA", 70);
    // A Yellow is worth 4: the trap holds 8 after two, takes the third to 12, past its limit of
    // 10, and leaves the fourth. The airship in front of them is neither swallowed nor paid for.
    for (const float x : {100, 130, 160, 190})
        game.Spawn("Yellow", x);
    CProjectile& trap = Shoot(Dart(
        R"("Type": "RBEProjectile", "MaxRBE": 10, "TasksToProcessOnCollision": [0], "TasksToProcessOnTerminate": [1])",
        c_damage + std::string(R"(, {"Type": "Collectable"})")));
    ASSERT_GT(game.StepUntil([&] { return trap.IsExpired; }), 0);
    trap.Expire();
    EXPECT_EQ(tower->PopCount, 3u);
    const std::vector<CWeaponTask*> pickups = game.GetTasks(TASK_COLLECTABLE);
    ASSERT_EQ(pickups.size(), 1u);
    EXPECT_EQ(static_cast<CCollectableTask*>(pickups[0])->MoneyRange, CVec2(12, 12));
}

TEST_F(Projectile, AHarpoonStrikesItsPlimbAtTheCutOffIfThatIsStillThere)
{
    game.Spawn("Red", 80);
    // The target at 400 lies beyond the end of the flight at 250 and is struck all the same, while
    // the Red at 80 is passed over.
    Shoot(Dart(R"("Type": "Harpoon")"), &game.Spawn("Red", 400));
    game.Step(40);
    ASSERT_EQ(game.CountPlimbs(), 1u);
    CPlimb* bystander = game.systems.plimbManager->GetObjects().front();
    EXPECT_EQ(bystander->GetX(), 80.0f);

    ShootAgain(bystander);
    // Pops the target in mid-flight without the tower, whose count therefore stays at 1.
    bystander->Damage(1.0f, DAMAGE_NONE);
    game.Step(40);
    EXPECT_EQ(tower->PopCount, 1u);
    EXPECT_TRUE(game.GetTasks(TASK_HARPOON).empty());
}

TEST_F(Projectile, WhatIsFiredDuringAStepMovesInTheNext)
{
    CProjectile& parent = Shoot(Dart(R"("TasksToProcessOnTerminate": [0])", Dart()));
    ASSERT_GT(game.StepUntil([&] { return parent.IsExpired; }), 0);
    // Copied now, since the parent is gone after the next step.
    const CVec2 end = parent.GetXY();
    EXPECT_EQ(GetLatestProjectile()->GetXY(), end);
    game.Step();
    EXPECT_GT(GetLatestProjectile()->GetX(), end.x);
    EXPECT_EQ(game.systems.weaponTaskManager->GetObjects().size(), 1u);
}

} // namespace
