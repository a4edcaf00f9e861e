/*
 * Fires shots from a tower and steps the game until they end, to check the path, hits and lifetime
 * of the ways a projectile can move. The tower stands at (100, 100) and the Plimbs on the road at
 * y = 160, so a Plimb at x = 180 is 100 away. Speeds and distances in the JSON come out at 0.625
 * of their value, at 60 steps a second: a Speed of 96 is 60 units a second, or one a step. The
 * expected step counts rest on this.
 */
#include "Framework/Math/Angles.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Tests/Support/FiringRangeTest.h"

namespace
{

class Movements : public CFiringRangeTest
{
protected:
    CBaseTower& PlaceFlier(const std::string& movement, const std::string& keys = R"("NumPersists": 9)",
                           const std::string& subTasks = c_hit)
    {
        return PlaceArmed(With(Shot(R"("Movement": )" + movement + ", " + keys), subTasks));
    }
    CProjectile& Launch(CBaseTower& tower, CPlimb* target = nullptr)
    {
        Fire(tower, target);
        return Newest<CProjectile>(TASK_PROJECTILE);
    }
    int StepToTheEnd()
    {
        return game.StepUntil([this] { return Count(TASK_PROJECTILE) == 0; });
    }
};

TEST_F(Movements, ACircleFollowsItsTowerForOneTurn)
{
    CBaseTower& tower = PlaceFlier(R"({"Type": "RotateAroundTower", "Offset": 20, "InitialAngle": 90, "Speed": 360,
                                       "TerminateOnCompletedRevolution": true})");
    const CProjectile& blade = Launch(tower);
    EXPECT_TRUE(IsNear(blade.GetXY(), {100.0f, 120.0f}));
    // The blade keeps its offset from the tower, not from where it was fired. 15 steps at 360
    // degrees a second are a quarter turn, from 90 to 180 degrees, which puts it 20 to the left of
    // x = 200; the other 45 steps complete the turn.
    tower.SetX(200.0f);
    game.Step(15);
    EXPECT_TRUE(IsNear(blade.GetXY(), {180.0f, 100.0f}));
    EXPECT_EQ(StepToTheEnd(), 45);
}

TEST_F(Movements, ARicochetGoesOnFromAPlimbThatSurvives)
{
    CBaseTower& tower =
        PlaceFlier(R"({"Type": "GoToTarget", "Speed": 480, "NextTargetRange": 112, "DestroyWhenNoTarget": true})");
    // Hops of 50 lie within the range of 112 * 0.625 = 70; the gap of 200 to the last Plimb does
    // not.
    CPlimb* plimbs[] = {&SpawnTough(100), &SpawnTough(150), &SpawnTough(200), &SpawnTough(400)};
    Launch(tower, plimbs[0]);
    EXPECT_GT(StepToTheEnd(), 0);
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(DamageTo(*plimbs[i]), i < 3 ? 1 : 0) << i;
}

TEST_F(Movements, ARicochetWithoutATargetStaysWithinOneHop)
{
    CBaseTower& tower =
        PlaceFlier(R"({"Type": "GoToTarget", "Speed": 96, "NextTargetRange": 48, "DestroyWhenNoTarget": true})");
    Launch(tower);
    EXPECT_LE(StepToTheEnd(), 32); // 30 units at one a step; the corner of the field is 141 away
}

TEST_F(Movements, WhatFollowsThePointerIsCountedWhileItLives)
{
    CBaseTower& tower =
        PlaceFlier(R"({"Type": "MoveToTouch", "Speed": 160})", R"("HasLimitedDuration": true, "LimitedDuration": 2)");
    tower.SetTargetPosition({130.0f, 60.0f});
    const CProjectile& guided = Launch(tower);
    // The copy is not kept, and must leave the count at 1.
    guided.Clone();
    EXPECT_EQ(game.screen.touchGuidedTasks, 1);
    // 50 units at 100 a second take 30 steps; the 100 steps after that run past the 2 s of life.
    game.Step(31);
    EXPECT_EQ(guided.GetXY(), CVec2(130.0f, 60.0f));
    game.Step(100);
    EXPECT_EQ(game.screen.touchGuidedTasks, 0);
}

TEST_F(Movements, CurvesAreFittedToTheShotAndEachLoopHitsAgain)
{
    CBaseTower& tower = PlaceFlier(R"({"Type": "MotionCurve", "Speed": 192, "TerminateAtEndOfCurve": true, "Curves": [
        [[0, 0], [0.33, 0], [0.67, 0], [1, 0]], [[1, 0], [0.67, 0], [0.33, 0], [0, 0]]]})");
    // Two loops on top of the curve's own one make three.
    AddStat(tower, STAT_MOTION_CURVE_LOOPS, 2.0f);
    CPlimb& target = SpawnTough(180); // 100 away
    const CProjectile& boomerang = Launch(tower, &target);
    // At two units a step, 25 steps cover half of the 100 units out. Out and back take 100 steps,
    // and each loop is allowed one more.
    game.Step(25);
    EXPECT_TRUE(IsNear(boomerang.GetXY(), {140.0f, 130.0f}, 1.0f));
    EXPECT_TRUE(IsNear(boomerang.GetDirection(), {0.8f, 0.6f}));
    EXPECT_NEAR(StepToTheEnd(), 3 * 101 - 25, 3);
    EXPECT_EQ(DamageTo(target), 3);
}

TEST_F(Movements, CurvesWithARandomDelaySetOffOneByOne)
{
    CBaseTower& tower = PlaceFlier(R"({"Type": "MotionCurve", "Speed": 96, "TerminateAtEndOfCurve": true,
        "RandomDelay": 1, "ScaleCurvesByDirection": false, "Curves": [[[0, 0], [30, 0], [60, 0], [90, 0]]]})");
    for (int i = 0; i < 20; ++i)
        Fire(tower);
    const auto countWaiting = [&]
    { return std::ranges::count(game.GetTasks(TASK_PROJECTILE), c_stand, &CWeaponTask::GetXY); };
    game.Step(30);
    // With delays spread evenly over 1 s, about half of the 20 still wait after 30 steps; the
    // margin of 7 is about three standard deviations.
    EXPECT_NEAR(countWaiting(), 10, 7);
    game.Step(32);
    EXPECT_EQ(countWaiting(), 0);
}

std::string Homing(const std::string& keys)
{
    return R"({"Type": "Target", "Speed": 96, "CutOffDistance": 960, "TurnSpeed": 144, "TargetRange": 480, "SeekAngle": 180, )" +
           keys + "}";
}

TEST_F(Movements, HomingTurnsNoFasterThanItMay)
{
    // A pierce of 1 ends the missile at its first hit, so only the Plimb it chose is hurt.
    CBaseTower& tower = PlaceFlier(Homing(R"("TargetMode": "Last")"), R"("NumPersists": 1)");
    CPlimb& first = SpawnTough(300);
    CPlimb& last = SpawnTough(200);
    const CProjectile& missile = Launch(tower);
    float sharpest = 0.0f;
    for (int step = 0; step < 600 && !missile.IsExpired; ++step)
    {
        const float before = AngleOf(missile.Direction);
        game.Step();
        // Wrapped, as a turn across 180 degrees would otherwise read as nearly 360.
        sharpest = std::max(sharpest, std::abs(ToDegrees(WrapAngle(AngleOf(missile.Direction) - before))));
    }
    // A TurnSpeed of 144 comes out at 90 degrees a second, which is 1.5 a step.
    EXPECT_NEAR(sharpest, 1.5f, 0.001f);
    EXPECT_EQ(DamageTo(last), 1);
    EXPECT_EQ(DamageTo(first), 0);
}

TEST_F(Movements, HomingTakesTheChildOfItsTargetAndEndsWithTheLast)
{
    // A range of 0 rules out a search, so the Red inside the Blue can become the target only by
    // inheritance. The Blue itself is popped without the tower, hence a PopCount of 1.
    CBaseTower& tower = PlaceFlier(Homing(R"("TargetRange": 0, "TerminateOnNoTarget": true)"));
    CPlimb& blue = game.Spawn("Blue", 250);
    Launch(tower, &blue);
    blue.Damage(1.0f, DAMAGE_NONE);
    EXPECT_NEAR(StepToTheEnd(), 150, 10);
    EXPECT_EQ(tower.PopCount, 1u);
}

constexpr const char* c_hook = R"({"Type": "ReturnToSender", "Speed": 192, "ReturnSpeed": 96})";

TEST_F(Movements, AShotAtWhatAnotherSpottedCountsItsDistanceFromThatTowersRange)
{
    // The cut-off of 32 is 20 units and starts at the edge of the spotter's circle, which is 60
    // away: the towers are 160 apart, less its radius of 100.
    CBaseTower& tower = PlaceFlier(Homing(R"("ActivateCutOffFromSpotter": true, "CutOffDistance": 32)"));
    tower.SpottingTower = &PlaceBystander({100.0f, -60.0f});
    tower.SpottingTower->UseDefaultRangeCircle = true;
    tower.SpottingTower->DefaultRangeSize = 100.0f; // 60 to go, at one unit a step
    Launch(tower);
    EXPECT_NEAR(StepToTheEnd(), 60 + 20, 2);
}

TEST_F(Movements, AHookDragsItsTargetHome)
{
    // With collisions off, the one point of damage is dealt on arrival.
    CBaseTower& tower = PlaceFlier(c_hook, R"("CollisionType": "None")");
    CPlimb& target = SpawnTough(100);
    LetPlimbsWalk();
    Launch(tower, &target);
    // The same 50 units are covered at two a step going out and at one a step coming back.
    EXPECT_NEAR(StepToTheEnd(), 25 + 50, 2);
    EXPECT_EQ(target.GetXY(), c_stand);
    EXPECT_EQ(DamageTo(target), 1);
    game.Step();
    EXPECT_FALSE(target.captured) << "it has survived the arrival";
}

TEST_F(Movements, APlimbWalksOnWhenItsHookIsSoldInMidDrag)
{
    CBaseTower& tower = PlaceFlier(c_hook, R"("CollisionType": "None", "TerminateOnTowerRemoved": true)");
    CPlimb& target = SpawnTough(100, "VUVA");
    LetPlimbsWalk();
    const uint32_t layer = target.drawLayer;
    Launch(tower, &target);
    // Between the catch at about step 25 and the arrival at about step 75.
    game.Step(40);
    ASSERT_EQ(target.drawLayer, PLIMB_LAYER_AIR);
    game.Sell(tower);
    game.Step(2);
    EXPECT_EQ(target.drawLayer, layer);
    EXPECT_GT(game.StepUntil([&] { return game.CountPlimbs() == 0; }), 0);
}

TEST_F(Movements, AGiantThatIsSpatOutIsDrawnAsBefore)
{
    CBaseTower& tower = PlaceFlier(c_hook, R"("CollisionType": "None")",
                                   R"({"Type": "StatusEffect", "Status": "ShredPlimb", "Duration": 1,
                                       "DamageRate": 0.5, "Amount": 1, "NumPersists": -1})");
    CPlimb& target = SpawnTough(100, "VUVA");
    const uint32_t layer = target.drawLayer;
    Launch(tower, &target);
    ASSERT_GT(game.StepUntil([&] { return target.HasStatusEffect(STATUS_SHRED_PLIMB); }), 0);
    ASSERT_GT(game.StepUntil([&] { return target.GetActiveEffects() == 0; }), 0);
    EXPECT_EQ(target.drawLayer, layer);
}

constexpr const char* c_sting = R"({"Type": "StatusEffect", "Status": "BeeSting", "Duration": 99, "DamageRate": 0.5})";
constexpr const char* c_beeKeys = R"("TerminateOnZeroPersists": false, "CollidesOnlyWithTarget": true)";

TEST_F(Movements, ABeeStingsLayerAfterLayerAndComesHome)
{
    CBaseTower& hive = PlaceFlier(R"({"Type": "BeeMovement", "Speed": 192, "ReturnSpeed": 192})", c_beeKeys, c_sting);
    const CProjectile& bee = Launch(hive, &game.Spawn("Green", 100));
    // Three layers fall to one sting, half a second apart, so two waits of 30 steps and the flight
    // out exceed 60.
    EXPECT_GT(game.StepUntil([&] { return game.CountPlimbs() == 0 && hive.PopCount >= 3; }), 60);
    EXPECT_EQ(bee.CollisionTasks.size(), 1u);
    EXPECT_EQ(hive.GetWeapon(0)->ShotCount, 1u);
    // 60 units home at two a step, and one step to end.
    EXPECT_NEAR(StepToTheEnd(), 31, 2);
    EXPECT_EQ(hive.GetWeapon(0)->ShotCount, 0u);

    Launch(hive);
    hive.GetWeapon(0)->ShotCount = 0; // as when a sister has come home first
    StepToTheEnd();
    // A return must not take the count below zero.
    EXPECT_EQ(hive.GetWeapon(0)->ShotCount, 0u);
}

TEST_F(Movements, ASwarmSharesThePlimbsOutAndDies)
{
    CBaseTower& hive =
        PlaceFlier(R"({"Type": "BeeSwarmMovement", "Speed": 192, "TargetRange": 320})", c_beeKeys, c_sting);
    const CPlimb& lead = SpawnTough(100, "Lead");
    const CPlimb* prey[] = {&SpawnTough(130), &SpawnTough(180)};
    // Three bees for the two Plimbs they can sting: the Lead is left alone and the third bee goes
    // without a target.
    const CProjectile* bees[] = {&Launch(hive), &Launch(hive), &Launch(hive)};
    game.Step(90);
    EXPECT_EQ(bees[0]->GetXY(), prey[0]->GetXY());
    EXPECT_EQ(bees[1]->GetXY(), prey[1]->GetXY());
    EXPECT_FALSE(bees[2]->Target);
    EXPECT_EQ(lead.GetActiveEffects(), 0u);
    // The margin admits a life of 7 to 10 s, which is 420 to 600 steps.
    EXPECT_NEAR(StepToTheEnd() + 90, 510, 91);
}

TEST_F(Movements, ASwarmBeeMovesOnToTheChildWhereTheParentWas)
{
    CBaseTower& hive = PlaceFlier(R"({"Type": "BeeSwarmMovement", "Speed": 192, "TargetRange": 320})", c_beeKeys,
                                  std::string(c_sting) + R"(, {"Type": "Effect", "Graphic": "burr"})");
    game.Spawn("Blue", 100);
    Launch(hive);
    EXPECT_LT(StepToTheEnd(), 7 * 60) << "it dies with the last layer";
    // One effect for each of the two layers; the newer lies where the Blue stood.
    ASSERT_EQ(Count(TASK_EFFECT), 2u);
    EXPECT_TRUE(IsNear(Newest(TASK_EFFECT).GetXY(), {100.0f, 160.0f}));
}

} // namespace
