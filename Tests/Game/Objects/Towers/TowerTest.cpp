/*
 * Places towers on a simulated firing range and checks how they pick targets, fire their slots,
 * expire, share pops and leave play. A test writes the tower's and weapons' definitions as JSON
 * fragments, places the tower, spawns plimbs at an x on the road and advances the game by a fixed
 * number of steps. It then reads shot counts, pop counts and tower lists. Definitions come before
 * placement, and the expected numbers depend on the exact step counts.
 */
#include "Framework/Math/Angles.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Weapons/ManualWeaponManager.h"
#include "Tests/Support/FiringRangeTest.h"

namespace
{

class Tower : public CFiringRangeTest
{
protected:
    // Two more weapons without tasks, in the slots 1 and 2.
    CBaseTower& PlaceWithThreeWeapons(const std::string& towerKeys, const std::string& secondWeapon = "{}")
    {
        // Both weapons are defined before the tower that names their files in DefaultWeapons. The
        // list order gives the slot numbers, so secondWeapon describes slot 1.
        game.DefineWeapon("DiruRidaze", "Juggernaut", secondWeapon);
        game.DefineWeapon("DiruRidaze", "TripleDarts", "{}");
        return PlaceOnRoad("", "",
                           R"("DefaultWeapons": ["DiruRidaze.weapon", "Juggernaut.weapon", "TripleDarts.weapon"], )" +
                               towerKeys);
    }
};

TEST_F(Tower, ChoosesItsTargetByItsMode)
{
    CBaseTower& tower =
        PlaceOnRoad("", R"("TargetingArc": 40, "SelfTargetMode": "First", "TargetsIndependently": true)");
    // The tower stands at x 200, so the plimb at 200 is the closest. The one at 400 is out of
    // reach: "first" must settle for the one at 260, and only TARGET_ANY may return the far one.
    tower.SetXY(200, 120);
    CPlimb* last = &game.Spawn("Red", 130);
    CPlimb* strong = &game.Spawn("Pink", 160);
    CPlimb* close = &game.Spawn("Red", 200);
    CPlimb* first = &game.Spawn("Red", 260);
    CPlimb* beyond = &game.Spawn("Red", 400);

    struct SCase
    {
        TARGET_MODE mode;
        CVec2 facing;
        CPlimb* target;
    };
    // The arc is 40 degrees wide, so the facing decides. Turned towards (-1, 1.2) the weapon finds
    // the pink plimb 40 to its left, and turned to (0, -1) it finds none.
    for (const SCase& test : {SCase{TARGET_FIRST, {}, first},
                              {TARGET_LAST, {}, last},
                              {TARGET_CLOSE, {}, close},
                              {TARGET_STRONG, {}, strong},
                              {TARGET_ANY, {}, beyond},
                              {TARGET_ARC, {-1, 1.2f}, strong},
                              {TARGET_ARC, {0, -1}, nullptr},
                              {TARGET_SUBMERGE, {}, nullptr}})
    {
        tower.GetWeapon(0)->SelfTargetMode = test.mode;
        tower.SetAngle(FacingAngle(test.facing));
        // The target is chosen during a step, so the new mode and angle must be set before it.
        game.Step();
        EXPECT_EQ(tower.GetWeapon(0)->Target.Get(), test.target) << test.mode;
    }
}

TEST_F(Tower, BorrowsASpottersRangeAndCamoSightForOneShot)
{
    CBaseTower& tower = PlaceOnRoad(Dart(), R"("CanSpotFromOtherTowers": true)");
    ApplyStatusEffect(STATUS_CAMO, game.Spawn("Red", 220));
    // The spotter gets no tasks, so the pop counted below can only be the other tower's work.
    Equip("TackTower", "");
    CBaseTower& spotter = game.Place("TackTower", {220, 120});
    game.Step(30);
    EXPECT_EQ(tower.GetWeapon(0)->ShotCount, 0u);

    spotter.CanTargetCamo = true;
    game.Step(60);
    EXPECT_EQ(tower.PopCount, 1u);
    // The borrowed sight must not stay with the tower after the shot.
    EXPECT_FALSE(tower.CanDetectCamo());
}

TEST_F(Tower, ASequenceTakesTurnsAndPassesOverWhatIsSwitchedOff)
{
    // Slot 1 is switched off and slot 7 does not exist, so the turn after slot 0 belongs to slot
    // 2. That slot lies beyond the end of ActiveWeaponSlots and still counts as switched on. The
    // second, empty sequence must do no harm.
    CBaseTower& tower = PlaceWithThreeWeapons(
        R"("FiresWeaponsInSequence": true, "FiringSequence": [[0, 1, 7, 2], []], "ActiveWeaponSlots": [true, false])");
    game.Spawn("Red", 100);
    game.Step(7);
    EXPECT_EQ(tower.GetWeapon(0)->ShotCount, 1u);
    EXPECT_EQ(tower.GetWeapon(2)->ShotCount, 0u);
    game.Step(20);
    EXPECT_EQ(tower.GetWeapon(0)->ShotCount, 1u);
    EXPECT_EQ(tower.GetWeapon(1)->ShotCount, 0u);
    EXPECT_EQ(tower.GetWeapon(2)->ShotCount, 1u);
}

TEST_F(Tower, AVolleyFollowsEveryNthShot)
{
    // Slot 0 has no tasks, so the plimb loses health only through the volleys of slot 1, which is
    // switched off for ordinary firing.
    CBaseTower& tower = PlaceWithThreeWeapons(
        R"("ActiveWeaponSlots": [true, false, false], "SlotsToFireEveryNShots": [1], "NumberOfShotsToFire": 3)",
        R"({"Tasks": [)" + std::string(c_damage) + "]}");
    CPlimb& plimb = game.Spawn("Ceramic", 100);
    const float health = plimb.health;
    // The first shot falls within 7 steps and the next six follow 61 steps apart, which makes 7
    // shots. Volleys come with the third and the sixth, hence 2 health lost.
    game.Step(7 + 61 * 6);
    EXPECT_EQ(tower.GetWeapon(0)->ShotCount, 7u);
    EXPECT_EQ(plimb.health, health - 2) << "a switched-off weapon has a target too";
}

TEST_F(Tower, ThePopLimitFiresItsLastVolleyOnce)
{
    // The slot -1 must be skipped, and slot 1 must fire its last volley although every slot is
    // switched off.
    CBaseTower& tower = PlaceWithThreeWeapons(
        R"("DestroyAfterPops": 1, "SlotsToFireOnDestroyAfterPops": [-1, 1], "ActiveWeaponSlots": [false, false, false])",
        R"({"Tasks": [{"Type": "AreaOfEffect", "Range": 160, "MaxTargets": 9, "Tasks": [)" + std::string(c_damage) +
            "]}]}");
    for (const float x : {60, 70, 80})
        game.Spawn("Red", x);
    // This one pop reaches the limit and sets off the volley, which pops the three plimbs: 1 + 3 =
    // 4. Those pops arrive with the limit already reached and must not start a second volley.
    tower.AddPops(1, nullptr);
    EXPECT_EQ(tower.GetWeapon(1)->ShotCount, 1u);
    EXPECT_EQ(tower.PopCount, 4u);
    EXPECT_TRUE(tower.IsExpired);
}

TEST_F(Tower, LimitedTimeRunsOnlyInRoundsAndDurationAlways)
{
    CBaseTower& temporary = PlaceOnRoad("");
    temporary.TowerHasLimitedTime = true;
    temporary.TowerLimitedTimeRemaining = 0.99f;
    Equip("TackTower", "", "", R"("Duration": 2.99)");
    game.Place("TackTower", {200, 100});

    // No round is running, so only the Duration counts down: 2.99 s at 60 steps a second ends in
    // step 180. The other tower still has its whole 0.99 s, which takes 60 steps once a round has
    // started.
    EXPECT_EQ(game.StepUntil([&] { return towers.GetObjects().size() == 1; }), 180);
    game.StartEmptyRound();
    EXPECT_EQ(game.StepUntil([&] { return towers.GetObjects().empty(); }), 60);
}

TEST_F(Tower, ABuiltTowerCreditsItsParentAndGoesWithIt)
{
    CBaseTower& parent = PlaceOnRoad("");
    Equip("TackTower", c_damage);
    CBaseTower& sentry = game.Place("TackTower", {300, 120});
    sentry.SetParentTower(&parent);
    uint64_t credited = 0;
    // The counter must listen before the plimb is spawned. It keeps the credited type, which has
    // to be that of the parent and not of the tower that fired.
    CEventCounter<CPlimbPoppedEvent> pops(game, [&](const auto& event) { credited = event.plimb->creditedTowerType; });
    game.Spawn("Red", 300);
    game.Step(10);
    EXPECT_EQ(parent.PopCount, 1u);
    EXPECT_EQ(sentry.PopCount, 1u);
    EXPECT_EQ(credited, TOWER_DIRU_RIDAZE);
    // The sentry has a parent and is therefore left out of this count.
    EXPECT_EQ(towers.CountTopLevelTowers(), 1u);

    game.Sell(parent);
    game.Step(3);
    EXPECT_TRUE(towers.AllTowers.empty());
}

TEST_F(Tower, ASoldTowerThatAShotKeepsAliveHearsNothing)
{
    // Slot 1 fires a projectile of speed 0 at the end of a round, and slot 2 fires when a plimb
    // escapes. The resting projectile is what keeps the tower in existence after its sale.
    CBaseTower& tower = PlaceWithThreeWeapons(
        R"("SlotsToFireOnPlimbEscape": [2])",
        R"({"FiresOnRoundEnd": true, "RequiresTargetToFire": false, "CooldownTime": 0, "Tasks": [)" +
            Dart(R"("Movement": {"Type": "Forward", "Speed": 0})") + "]}");
    const auto roundWithEscape = [&]
    {
        game.StartEmptyRound();
        game.Spawn("Red", 480);
        game.Step(70);
        game.EndRound();
    };
    roundWithEscape();
    game.Step(2);
    game.Sell(tower);
    roundWithEscape();

    // The assertion comes first because the tower is read through a plain reference, which would
    // dangle if the tower had been deleted. The counts stay at one although a second round brought
    // another escape and another end.
    ASSERT_EQ(towers.AllTowers.size(), 1u);
    EXPECT_EQ(tower.GetWeapon(1)->ShotCount, 1u);
    EXPECT_EQ(tower.GetWeapon(2)->ShotCount, 1u);
}

TEST_F(Tower, FiresItsPlacementWeaponsOnlyInPlayAndInTheirModes)
{
    // Slot 1 is disabled in the mode "First" and slot 5 does not exist, so placement fires slot 0
    // alone.
    CBaseTower& placed =
        PlaceWithThreeWeapons(R"("PlacementFiringSequence": [0, 1, 5])", R"({"DisabledOnTargetModes": "First"})");
    EXPECT_EQ(placed.GetWeapon(0)->ShotCount, 1u);
    EXPECT_EQ(placed.GetWeapon(1)->ShotCount, 0u);

    CBaseTower* restored = game.Build("DiruRidaze", {200, 100});
    // The tower is built but not yet added. One shot in total means that this call and the adding
    // below do not both fire.
    restored->FireWeaponsNow();
    towers.Add(restored);
    EXPECT_EQ(restored->GetWeapon(0)->ShotCount, 1u);
}

TEST_F(Tower, AnAbilityIsListedUntilItsWeaponOrItsTowerGoes)
{
    const std::string ability = R"("ManuallyFired": true)";
    Equip("DiruRidaze", Dart(), ability);
    CBaseTower* older = game.Build("DiruRidaze", {100, 100});
    CBaseTower& younger = game.Place("DiruRidaze", {200, 100});
    game.Place("DiruRidaze", {300, 100}, 1); // the partner's
    // Built first but added last, this tower must still head the list, so the order does not
    // follow the adding.
    towers.Add(older);
    // A reference, so that the later checks see the list as it changes.
    const std::vector<CWeapon*>& listed = game.systems.manualWeaponManager->ManualWeapons[WEAPON_DIRU_RIDAZE];
    EXPECT_EQ(listed, (std::vector{older->GetWeapon(0), younger.GetWeapon(0)}));

    // A tracked pointer turns null when its weapon is deleted. The projectile fired next outlives
    // the weapon and must lose its link to it as well.
    const CTrackedPointer<CWeapon> button(older->GetWeapon(0));
    button->Fire();
    older->GetWeaponSlot(0)->RetireWeapon();
    EXPECT_FALSE(button);
    EXPECT_FALSE(GetLatestProjectile()->Weapon);
    EXPECT_EQ(listed, std::vector{younger.GetWeapon(0)});

    game.Sell(younger);
    game.Step(60);
    EXPECT_TRUE(listed.empty());
}

TEST_F(Tower, ANewTargetPointGoesToThePartnerOnce)
{
    CBaseTower& tower = PlaceOnRoad("");
    tower.SetTargetPosition({80, 160});
    game.Place("DiruRidaze", {300, 100}, 1).SetTargetPosition({0, 0});
    EXPECT_FLOAT_EQ(tower.GetAngle(), 90.0f);

    SGameNetTick tick;
    // The first call takes the change and the second must find nothing new. The partner's tower
    // also got a target point, but it must not be sent back.
    towers.CollectTargetPointChanges(tick);
    towers.CollectTargetPointChanges(tick);
    ASSERT_EQ(tick.TowerTargets.size(), 1u);
    EXPECT_EQ(tick.TowerTargets[0].ID, tower.UniqueId);
    // The tick carries the point relative to the tower: (80, 160) arrives as (30, 0), which also
    // fits the angle of 90.
    EXPECT_EQ(CVec2(tick.TowerTargets[0].X, tick.TowerTargets[0].Y), CVec2(30, 0));
}

} // namespace
