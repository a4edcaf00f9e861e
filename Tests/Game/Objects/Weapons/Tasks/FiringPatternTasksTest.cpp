/*
 * Checks the weapon tasks that decide when, where and how often a weapon fires: fans, bursts,
 * random landings, timers, rays and spawn triggers. Each test arms a tower with a JSON task
 * wrapped around a marker projectile or a hit, fires it, steps the game if time matters, and reads
 * the projectiles or the damage. An angle of 90 degrees points along positive y, from the tower
 * towards the road at y = 160. Time runs at 60 steps per second, and StepUntil counts from its own
 * call.
 */
#include "Framework/Math/Angles.h"
#include "Framework/Utilities/Random.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Tests/Support/FiringRangeTest.h"

namespace
{

class FiringPatterns : public CFiringRangeTest
{
protected:
    // The size check has to be an ASSERT because the loop indexes both lists with the same i. It
    // leaves only this helper, so the calling test carries on after a mismatch.
    void ExpectShotsAt(const std::vector<float>& degrees) const
    {
        const std::vector<CWeaponTask*> shots = game.GetTasks(TASK_PROJECTILE);
        ASSERT_EQ(shots.size(), degrees.size());
        for (size_t i = 0; i < shots.size(); ++i)
            EXPECT_TRUE(IsNear(shots[i]->GetDirection(), UnitVector(ToRadians(degrees[i])), 0.001f)) << "shot " << i;
    }
};

TEST_F(FiringPatterns, MoreShotsCloseTheFanUp)
{
    CBaseTower& tower = PlaceArmed(
        With(R"({"Type": "MultiFire", "FireCount": 3, "AngleIncrement": 15, "InitialOffset": -15})", Marker()));
    AddStat(tower, STAT_FIRE_COUNT, 2.0f);
    Fire(tower, &SpawnTough(100));
    // Five shots (3 + 2) share the arc of 3 * 15 = 45 degrees. It starts at 90 - 15 = 75, and its
    // four gaps shrink from 15 to 45 / 4 = 11.25 degrees.
    ExpectShotsAt({75.0f, 86.25f, 97.5f, 108.75f, 120.0f});
}

TEST_F(FiringPatterns, ABurstKeepsItsAim)
{
    CBaseTower& tower =
        PlaceArmed(With(R"({"Type": "MultiFire", "FireCount": 3, "AngleIncrement": 0, "InitialOffset": 0,
                                            "ShotDelay": 0.2})",
                        Marker()));
    Fire(tower, &game.Spawn("Red", 100));
    ExpectShotsAt({90.0f});
    // With the target gone after the first shot, the other two can only reach 90 degrees by
    // keeping the aim of the burst.
    game.systems.plimbManager->PopAll();
    // The first shot leaves at once, so only two delays of 0.2 s remain: 0.4 s, or 24 steps, plus
    // one of slack.
    EXPECT_NEAR(game.StepUntil([&] { return Count(TASK_MULTI_FIRE) == 0; }), 25, 1);
    ExpectShotsAt({90.0f, 90.0f, 90.0f});
}

TEST_F(FiringPatterns, OffsetsTurnWithTheAim)
{
    CBaseTower& tower =
        PlaceArmed(With(R"({"Type": "MultiFire", "FireCount": 2, "AngleIncrement": 0, "InitialOffset": 0,
                                            "Offsets": [[60, 0], [0, -10]], "AimOffsetsAtTarget": true})",
                        Marker()));
    Fire(tower, &SpawnTough(100));
    // Offsets are written for a tower that faces negative y, so aiming at 90 degrees turns them by
    // 180. From the tower at (100, 100), [60, 0] becomes (40, 100) and [0, -10] becomes (100,
    // 110). Each shot then aims from its own start: (60, 60) to the target is 45 degrees, while
    // the second still looks straight at it.
    ExpectShotsAt({45.0f, 90.0f});
    EXPECT_TRUE(IsNear(game.GetTasks(TASK_PROJECTILE)[0]->GetXY(), {40.0f, 100.0f}));
    EXPECT_TRUE(IsNear(game.GetTasks(TASK_PROJECTILE)[1]->GetXY(), {100.0f, 110.0f}));
}

TEST_F(FiringPatterns, AcquiringTakesEachPlimbInRangeOnce)
{
    CBaseTower& tower =
        PlaceArmed(With(R"({"Type": "MultiFire", "FireCount": 5, "AngleIncrement": 0, "InitialOffset": 0,
                                            "AcquireTarget": true, "ShotDelay": 0.1})",
                        c_hit));
    const CPlimb* plimbs[] = {&SpawnTough(100), &SpawnTough(130), &SpawnTough(400)};
    Fire(tower);
    // Five shots would need four delays of 0.1 s, or 24 steps. Finding the task gone after 20
    // shows that it ends early once no new plimb is in range, instead of hitting the first two
    // again.
    game.Step(20);
    EXPECT_EQ(DamageTo(*plimbs[0]), 1);
    EXPECT_EQ(DamageTo(*plimbs[1]), 1);
    EXPECT_EQ(DamageTo(*plimbs[2]), 0);
    EXPECT_EQ(Count(TASK_MULTI_FIRE), 0u);
}

TEST_F(FiringPatterns, AMarkedVolleySparesItsTargetAndHitsOthersOnce)
{
    CBaseTower& tower =
        PlaceArmed(With(R"({"Type": "MultiFire", "FireCount": 3, "AngleIncrement": 0, "InitialOffset": 0,
                                            "MarkIDForProjectiles": true})",
                        With(Shot(R"("NumPersists": 9, "Radius": 70)"), c_hit)));
    for (const char* type : {"Red", "VUVA"})
    {
        // The shots have a radius of 70 and nine persists, so neither reach nor pierce explains a
        // miss. The target takes 0 because the volley carries its mark, and the neighbour takes 1
        // rather than 3 because the three shots share their hits.
        CPlimb& target = SpawnTough(100, type);
        CPlimb& other = SpawnTough(101);
        Fire(tower, &target);
        game.Step(3);
        EXPECT_EQ(DamageTo(target), 0) << type;
        EXPECT_EQ(DamageTo(other), 1) << type;
        // Leftover shots would otherwise reach the plimbs of the next type and spoil its counts.
        game.systems.weaponTaskManager->DeleteAll();
    }
}

TEST_F(FiringPatterns, RandomFireFindsItsGround)
{
    const auto onRoad = [](CVec2 point) { return std::abs(point.y - 160.0f) < 0.01f; };
    const auto touchesRoad = [](CVec2 point) { return std::abs(point.y - 160.0f) < 15.0f; };
    // Each case pairs the keys of a RandomFire task with a rule that its landing points must meet.
    // The first expects exactly 90 from the tower although the task's own Range is 160.
    const struct
    {
        const char* type;
        CVec2 position;
        const char* keys;
        std::function<bool(CVec2)> holds;
    } cases[] = {
        {"DiruRidaze", c_stand, R"("Range": 160, "FireFullRange": true, "MinimumRange": 5)",
         [](CVec2 point) { return std::abs((point - c_stand).Length() - 90.0f) < 0.01f; }},
        {"TackTower", c_stand, R"("Range": 24, "FireFullRange": false)", [](CVec2 point) { return point == c_stand; }},
        {"BombTower", c_stand, R"("Range": 160, "FireFullRange": true, "OnlyTargetPathLocations": true)", onRoad},
        {"IceTower",
         {200.0f, 140.0f},
         R"("Range": 80, "FireFullRange": false, "OnlyTargetPlacementLocations": true,
                                          "PlacementTowerType": "RoadSpikes")",
         touchesRoad},
    };
    // The IceTower case names this type as its placement tower, so it has to be defined before the
    // loop fires.
    Arm("RoadSpikes", "", R"("CanBePlacedOnPath": true, "PlacementRadius": 4)");
    for (const auto& test : cases)
    {
        // TargetIsWeaponTaskOrigin makes the projectile start at the chosen point, so its position
        // right after firing is the landing itself.
        Arm(test.type,
            With(std::string(R"({"Type": "RandomFire", "TargetIsWeaponTaskOrigin": true, )") + test.keys + "}",
                 Marker()));
        CBaseTower& tower = game.Place(test.type, test.position);
        for (int i = 0; i < 10; ++i)
        {
            Fire(tower);
            EXPECT_TRUE(test.holds(Newest(TASK_PROJECTILE).GetXY())) << test.keys;
        }
    }
    EXPECT_EQ(Count(TASK_PROJECTILE), 40u);
    // Only the towers placed by the loop may exist: RoadSpikes lends its placement rules but is
    // never built.
    EXPECT_EQ(game.systems.towerManager->AllTowers.size(), std::size(cases));
}

// Co-op partners share the seeds of their towers, but not the engine's.
TEST_F(FiringPatterns, RandomFireThatMissesThePathScattersByTheTowersSeedAlone)
{
    CBaseTower& tower = PlaceArmed(With(R"({"Type": "RandomFire", "Range": 32, "FireFullRange": false,
        "OnlyTargetPathLocations": true, "TargetIsWeaponTaskOrigin": true})",
                                        Marker()));
    // The road is now 110 away, beyond the range of 32, so no path point can be picked.
    // SecondaryPoint is relative to the tower: (200, 50) + (0, 110) gives the (200, 160) around
    // which the shot scatters.
    tower.SetXY(200.0f, 50.0f);
    tower.SecondaryPoint = {0.0f, 110.0f};
    const auto landingWith = [&](uint32_t engineSeed)
    {
        EngineSeed(engineSeed);
        // The tower's seed is reset before each shot, which leaves the engine seed as the only
        // difference between the two landings.
        tower.SetRandomSeed(7);
        Fire(tower);
        return Newest(TASK_PROJECTILE).GetXY();
    };
    const CVec2 landing = landingWith(1);
    EXPECT_LT((landing - CVec2(200.0f, 160.0f)).Length(), 8.0f);
    EXPECT_EQ(landingWith(2), landing);
}

TEST_F(FiringPatterns, RandomFireThatWaitsStartsWhereTheTowerIsThen)
{
    CBaseTower& tower = PlaceArmed(
        With(R"({"Type": "RandomFire", "Range": 80, "FireFullRange": true, "WaitTimeRange": [0.5, 1]})", Marker()));
    Fire(tower);
    tower.SetXY(200.0f, 50.0f);
    // The wait of 0.5 to 1 s is 30 to 60 steps, and 46 ± 16 covers that with a little slack.
    EXPECT_NEAR(game.StepUntil([&] { return Count(TASK_PROJECTILE) == 1; }), 46, 16);
    EXPECT_TRUE(IsNear(Newest(TASK_PROJECTILE).GetXY(), {200.0f, 50.0f}));
}

TEST_F(FiringPatterns, ATimerWithTwoLoopsFiresThreeTimes)
{
    Fire(PlaceArmed(With(R"({"Type": "TimerFire", "TimeDelay": 0.5, "Loops": true, "NumLoops": 2})", Marker())));
    // NumLoops counts repeats after the first volley, so 2 gives three volleys, each 30 steps
    // after the one before.
    for (size_t volleys = 1; volleys <= 3; ++volleys)
        EXPECT_NEAR(game.StepUntil([&] { return Count(TASK_PROJECTILE) == volleys; }), 30, 1);
    EXPECT_EQ(Count(TASK_TIMER_FIRE), 0u);
}

TEST_F(FiringPatterns, ARayHitsWhatLiesOnItsLine)
{
    Arm("DiruRidaze", With(R"({"Type": "RayIntersect"})", c_hit));
    CBaseTower& tower = game.Place("DiruRidaze", {200.0f, 160.0f});
    // The tower stands on the road at x = 200 and aims at 230, so the ray runs towards larger x.
    // It passes through 290, which is 90 away, but stops short of 330.
    CPlimb* plimbs[] = {&SpawnTough(230), &SpawnTough(290), &SpawnTough(140), &SpawnTough(330)};
    Fire(tower, plimbs[0]);
    EXPECT_EQ(DamageTo(*plimbs[0]), 1);
    EXPECT_EQ(DamageTo(*plimbs[1]), 1);
    EXPECT_EQ(DamageTo(*plimbs[2]), 0) << "behind";
    EXPECT_EQ(DamageTo(*plimbs[3]), 0) << "out of range";
}

TEST_F(FiringPatterns, NewPlimbsAreFiredAtForAWhile)
{
    CBaseTower& tower = PlaceArmed(With(R"({"Type": "PlimbSpawnedEvent", "Duration": 1})", c_hit));
    const CPlimb& early = game.Spawn("Red");
    Fire(tower);
    EXPECT_EQ(Count(TASK_PLIMB_SPAWNED_EVENT), 1u);
    // The duration of 1 s is 60 steps. A plimb spawned after 58 is popped within the Spawn call,
    // and one spawned after 61 is left alone, as is the early one that was there before firing.
    game.Step(58);
    EXPECT_TRUE(game.Spawn("Red").popped);
    game.Step(3);
    EXPECT_FALSE(game.Spawn("Red").popped || early.popped);
}

} // namespace
