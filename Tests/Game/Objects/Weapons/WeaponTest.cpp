/*
 * Checks a weapon's firing cycle and what hangs on it: wind-up, cooldown and shot limits, where
 * shots start and head, timing within rounds, held money, the pool and the store. Some tests let
 * the game step until the weapon fires by itself, while others call Fire directly to look at
 * single shots. The game runs at 60 steps to the second, and the expected step counts rest on
 * that.
 */
#include "Game/Events/WeaponEvents.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/PlimbStore.h"
#include "Tests/Support/FiringRangeTest.h"

namespace
{

using Weapon = CFiringRangeTest;

TEST_F(Weapon, WindsUpFiresAndCoolsDown)
{
    const CWeapon& weapon = *PlaceOnRoad("").GetWeapon(0);
    // Without a target these steps bring no shot, so the wind-up of 7 steps is counted from the
    // spawn.
    game.Step(10);
    game.Spawn("Red", 100);
    EXPECT_EQ(game.StepUntil([&] { return weapon.ShotCount == 1; }), 7);
    EXPECT_EQ(game.StepUntil([&] { return weapon.ShotCount == 2; }), 61);
    // 7 + 61 = 68 steps have passed. At one shot in 61 steps the first 6000 hold 1 + (6000 - 7) /
    // 61 = 99 shots, whereas a period of 60 would give 100.
    game.Step(6000 - 68);
    EXPECT_EQ(weapon.ShotCount, 99u);
}

TEST_F(Weapon, StopsAtItsLimits)
{
    // Darts that do not move stay alive, so they go on counting against TaskLimit.
    const std::string resting = Dart(R"("Movement": {"Type": "Forward", "Speed": 0})");
    game.Spawn("Red", 100);
    const std::tuple<const char*, const char*, uint32_t> cases[] = {
        {"TackTower", R"("TotalAmmo": 5, "RemainingAmmo": 2, "DisableSlotWhenOutOfAmmo": true)", 2},
        {"BombTower", R"("MaxShots": 4)", 4},
        {"IceTower", R"("TaskLimit": 3)", 3},
        {"GlueGunner", R"("DisabledOnTargetModes": ["Last", "First"])", 0},
        {"NinjaMonkey", R"("ManuallyFired": true)", 0},
        {"SuperMonkey", R"("StartsOnCooldown": true)", 0}}; // no round runs
    for (const auto& [type, keys, shots] : cases)
    {
        Equip(type, resting, keys);
        CBaseTower& tower = game.Place(type, {100, 100});
        // At the pace of the test above, 400 steps have room for 7 shots, more than any limit in
        // the table.
        game.Step(400);
        EXPECT_EQ(tower.GetWeapon(0)->ShotCount, shots) << keys;
        // Only the TackTower has DisableSlotWhenOutOfAmmo, so the other towers keep their slot
        // enabled although they no longer fire.
        EXPECT_EQ(tower.GetWeaponSlot(0)->IsEnabled, tower.Type != TOWER_TACK_TOWER);
    }

    // The third tower placed is the IceTower. Ending one of its three darts makes room for a
    // fourth shot, which then needs only the wind-up.
    const CWeapon& limited = *towers.GetObjects()[2]->GetWeapon(0);
    limited.LiveTasks.front()->Expire();
    EXPECT_EQ(game.StepUntil([&] { return limited.ShotCount == 4; }), 7) << "it has cooled down long since";
}

TEST_F(Weapon, EveryThirdShotIsModifiedFromTheFirstOn)
{
    CWeapon& weapon = *PlaceOnRoad(Dart()).GetWeapon(0);
    CTowerStatModifier sharper;
    sharper.Stats[STAT_POPPING_POWER].Addition = 2.0f;
    weapon.SetEveryNthShotModifier(3, sharper);
    // The dart's own 3 becomes 5 on shots 1 and 4, so the count starts with a modified shot and
    // not with two plain ones.
    for (const int pierce : {5, 3, 3, 5})
    {
        weapon.Fire();
        EXPECT_EQ(GetLatestProjectile()->NumPersists, pierce);
    }
}

TEST_F(Weapon, ShotsStartAndHeadAsTheTowerSays)
{
    CBaseTower& tower = PlaceOnRoad(Dart());
    CWeapon& weapon = *tower.GetWeapon(0);
    const auto expectShot = [&](CVec2 origin, CVec2 direction)
    {
        weapon.Fire();
        EXPECT_LT((GetLatestProjectile()->GetXY() - origin).Length(), 0.001f) << origin.x;
        EXPECT_LT((GetLatestProjectile()->Direction - direction).Length(), 0.001f) << origin.x;
    };
    // Turned by 90 degrees, the offset (0, -10) becomes (10, 0), so shots start 10 to the right of
    // the tower. The plimb at 20 is on its left, hence the heading of (-1, 0).
    tower.FirePosition = {0, -10};
    tower.SetAngle(90.0f);
    weapon.Target = &game.Spawn("Red", 20);
    expectShot({60, 160}, {-1, 0});

    // The tower still faces right, so a forward shot leaves the target behind it alone.
    weapon.ForwardFiring = true;
    expectShot({60, 160}, {1, 0});
    weapon.ForwardFiring = false;

    // The shot now starts on the target but keeps the heading from the tower to it.
    tower.TargetIsWeaponOrigin = true;
    expectShot({20, 160}, {-1, 0});

    // In this mode the chosen position replaces the target. It lies straight below the tower,
    // which gives the heading (0, 1).
    tower.TargetMode = TARGET_MANUAL_ACTIVE;
    tower.SetTargetPosition({50, 260});
    expectShot({50, 260}, {0, 1});
}

TEST_F(Weapon, AMortarGoesOnShellingItsLastPoint)
{
    Equip("MortarTower", Dart(), "", R"("TargetIsWeaponOrigin": true)");
    CWeapon& weapon = *game.Place("MortarTower", {100, 100}).GetWeapon(0);
    weapon.Target = &game.Spawn("Red", 130);
    weapon.Fire();
    // With no target left, the second shot has to fall on the point of the first, not on the
    // tower.
    weapon.Target = nullptr;
    weapon.Fire();
    EXPECT_EQ(GetLatestProjectile()->GetXY(), CVec2(130, 160));
}

TEST_F(Weapon, OfTwoMortarsOneFiresAStepLaterAndACarriedOneHoldsUpNone)
{
    Equip("MortarTower", "");
    CBaseTower& first = game.Place("MortarTower", {100, 100});
    const CWeapon& second = *game.Place("MortarTower", {130, 100}).GetWeapon(0);
    game.Spawn("Red", 130);
    ASSERT_GT(game.StepUntil([&] { return first.GetWeapon(0)->ShotCount == 1; }), 0);
    EXPECT_EQ(second.ShotCount, 0u);
    // A tower that is being carried is inactive. It must not keep the second mortar waiting, which
    // therefore fires in the very next step.
    first.IsActive = false;
    game.Step();
    EXPECT_EQ(second.ShotCount, 1u);
}

TEST_F(Weapon, AnAbilityCoolsDownOnlyInRounds)
{
    CWeapon& weapon = *PlaceOnRoad("", R"("ManuallyFired": true, "CooldownTime": 1.99, "CostToFire": 40)").GetWeapon(0);
    CEventCounter<SFiredSpecialAbilityEvent> fired(game);
    EXPECT_EQ(weapon.CostToFire, 40);
    weapon.Fire();
    weapon.StartCooldown();
    // Outside a round these 500 steps do not count. The cooldown then takes 1.99 * 60 = 119.4
    // steps, rounded up to 120.
    game.Step(500);
    game.StartEmptyRound();
    EXPECT_EQ(game.StepUntil([&] { return weapon.State == WEAPON_STATE_READY; }), 120);
    EXPECT_EQ(fired.count, 1);
}

TEST_F(Weapon, SpreadsItsAmmunitionOverTheRound)
{
    const std::string keys =
        R"("AllowFiringOnlyOnRoundStart": true, "RequiresTargetToFire": false, "FireDelayTime": 0)";
    const CWeapon& early = *PlaceOnRoad("", keys + R"(, "TotalAmmo": 4)").GetWeapon(0);
    Equip("TackTower", "", keys);
    const CWeapon& endless = *game.Place("TackTower", {100, 100}).GetWeapon(0);
    game.StartRound(1);
    // This tower is placed after the round has begun and still has to get all of its 4 shots in.
    const CWeapon& late = *game.Place("DiruRidaze", {200, 100}).GetWeapon(0);
    const float duration = game.systems.roundManager->GetRoundDuration();
    // Without TotalAmmo there is nothing to spread, so this cooldown does not follow the round's
    // length.
    EXPECT_FLOAT_EQ(endless.CooldownTime, 0.9f);

    game.Step(int(duration * 0.6f * 60.0f));
    EXPECT_EQ(early.ShotCount, 2u);
    game.StepUntil([&] { return game.systems.roundManager->AreAllWavesSpawned(); });
    EXPECT_EQ(early.ShotCount, 4u) << "the next round may begin now";
    EXPECT_EQ(late.ShotCount, 4u);
}

TEST_F(Weapon, AtTheEndOfRoundsItFiresAndPaysInterest)
{
    CWeapon& weapon = *PlaceOnRoad("", R"("FiresOnRoundEnd": true, "RequiresTargetToFire": false, "MaxMoney": 300,
                                         "NumberOfRoundsBetweenShots": 2, "InterestMultiplier": 1.5)")
                           .GetWeapon(0);
    weapon.AddMoney(101);
    // Each round multiplies by 1.5 and drops the fraction: 101 gives 151, then 226, then 339,
    // which MaxMoney cuts to 300. A shot falls on every second round end.
    for (const auto& [shots, money] : {std::pair{0u, 151u}, {1, 226}, {1, 300}, {2, 300}})
    {
        game.StartEmptyRound();
        game.Step(100);
        game.EndRound();
        EXPECT_EQ(weapon.ShotCount, shots);
        EXPECT_EQ(weapon.HeldMoney, money);
    }
    CEventCounter<CGiveMoneyEvent> payments(game, [](const auto& event) { EXPECT_EQ(event.Amount, 300u); });
    weapon.CollectMoney();
    // The first call has emptied the weapon, so the second must not send a payment.
    weapon.CollectMoney();
    EXPECT_EQ(payments.count, 1);
}

TEST_F(Weapon, APoolIsPaidOutWholeInItsDraws)
{
    CWeapon& weapon = *PlaceOnRoad("").GetWeapon(0);
    weapon.PoolAmount = 103;
    weapon.PoolDraws = 5;
    uint32_t paid = 0;
    for (int draw = 0; draw < 5; ++draw)
    {
        const uint32_t portion = weapon.TakeFromPool();
        // The portions may vary between 14 and 26 around the mean of 20.6, but their sum has to be
        // exact, with nothing lost to rounding.
        EXPECT_NEAR(portion, 20, 6);
        paid += portion;
    }
    EXPECT_EQ(paid, 103u);
    EXPECT_EQ(weapon.TakeFromPool(), 0u);
}

TEST_F(Weapon, AStoreHoldsWhatFitsAndForgetsWhatLeaves)
{
    // The cast is valid only because UsePlimbStore makes the weapon a CPlimbStore.
    auto& store = static_cast<CPlimbStore&>(*PlaceOnRoad("", R"("UsePlimbStore": true)").GetWeapon(0));
    CPlimb& ceramic = game.Spawn("Ceramic", 100);
    game.Step(600);
    // Three shots take 9 of the ten units, which still leaves room, so a fourth goes in.
    EXPECT_EQ(store.ShotCount, 4u) << "three units each, of ten";
    EXPECT_FALSE(store.Tower->RotatesToTarget);

    ceramic.upgradeType = PLIMB_VUVA; // it goes without any of the store's events
    game.Step(600);
    EXPECT_EQ(store.ShotCount, 5u) << "an airship fills it";
    game.systems.plimbManager->PopAll();
    EXPECT_TRUE(store.HasRoom());
}

} // namespace
