/*
 * Plays boss abilities step by step in a headless game and checks their effect on plimbs, shields
 * and towers. Abilities are handed to the game's ability manager and then react to the boss's
 * health, to time and to sales. Several tests rely on exact step counts, taking 60 steps as a
 * second. The last two drive the trail emitter and the stun projectile directly, without a boss.
 */
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Objects/Plimbs/Abilities/ShieldAbility.h"
#include "Game/Objects/Plimbs/Abilities/SpawnPlimbAbility.h"
#include "Game/Objects/Plimbs/Abilities/TowerAbilities.h"
#include "Game/Objects/Plimbs/StatusEffects/DamageStatusEffects.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Tests/Support/PlimbTest.h"

namespace
{

using Floats = std::vector<float>;

class PlimbAbilitiesTest : public CPlimbTest
{
protected:
    // Four sections of 250.
    template <class Ability, class... Lists> Ability& Give(CPlimb& boss, int32_t level, Lists... lists)
    {
        // The manager takes ownership, so the reference for the caller is taken before the move.
        // It is valid only as long as the manager keeps the ability.
        auto ability = std::make_unique<Ability>(&game.systems, &boss, SBossAttack{1000.0f, level}, 4, lists...);
        Ability& given = *ability;
        game.systems.bossAbilities->Add(std::move(ability));
        return given;
    }

    CPlimb& SpawnStandingBoss()
    {
        CPlimb& boss = SpawnBoss();
        // A captured boss stays where it is, so a test can run for many seconds without it
        // escaping.
        boss.captured = true;
        return boss;
    }

    // Cooling down one second returns the bare factor: 1 for an unaffected tower, more for a
    // slowed or stunned one.
    static float GetDelay(const CBaseTower& tower) { return tower.Modifiers.Cooldown(1.0f); }
};

TEST_F(PlimbAbilitiesTest, ABossLetsOutOnePlimbAtEachBoundaryBelowItsMaximum)
{
    CPlimb& boss = SpawnStandingBoss();
    boss.health = 1800.0f; // as in a late round
    Give<CSpawnPlimbAbility>(boss, 1, std::vector<uint32_t>{PLIMB_RED, PLIMB_BLUE});
    // An empty list must let out nothing, so the counts below come from the first ability alone.
    Give<CSpawnPlimbAbility>(boss, 1, std::vector<uint32_t>{});
    // From 1800 to 999 no boundary is passed, since the highest is at 750.
    boss.health = 999.0f;
    game.Step();
    EXPECT_EQ(Plimbs().size(), 1u);

    // Falling from 999 to 300 passes 750 and 500 in one step. Both plimbs come out, in list order
    // and 5 units apart so that they do not overlap.
    boss.health = 300.0f;
    game.Step();
    ASSERT_EQ(Plimbs().size(), 3u);
    EXPECT_EQ(std::pair(Plimbs()[1]->GetType(), Plimbs()[1]->distance), std::pair(uint32_t(PLIMB_RED), 100.0f));
    EXPECT_EQ(std::pair(Plimbs()[2]->GetType(), Plimbs()[2]->distance), std::pair(uint32_t(PLIMB_BLUE), 95.0f));

    boss.health = 1.0f;
    game.Step();
    EXPECT_EQ(Plimbs().size(), 4u) << "a short list goes on with its last entry";
}

TEST_F(PlimbAbilitiesTest, TheShieldTakesHitsPassesOnTheRestAndRegrowsWithASectionLost)
{
    CPlimb& boss = SpawnBoss(0.0f);
    const CShieldAbility& shield = Give<CShieldAbility>(boss, 2, Floats{});
    game.Step();
    // The shield of 200 takes its share and the other 50 reach the boss: 1000 - 50 = 950.
    boss.Damage(250.0f, DAMAGE_NONE);
    EXPECT_EQ(shield.GetShield(), 0.0f);
    EXPECT_EQ(boss.health, 950.0f);

    game.Step();
    // The shield is still empty, so the whole hit lands. Health falls to 700, past the boundary at
    // 750, which starts the regrowth and stops the boss.
    boss.Damage(250.0f, DAMAGE_NONE);
    game.Step(2);
    const float stoppedAt = boss.distance;
    game.Step(88);
    // Halfway through the regrowth the hit takes nothing from either the shield or the boss.
    boss.Damage(500.0f, DAMAGE_NONE);
    EXPECT_NEAR(shield.GetShield(), 100.0f, 0.1f);
    EXPECT_EQ(boss.health, 700.0f);
    EXPECT_EQ(boss.distance, stoppedAt);
    game.Step(95);
    EXPECT_EQ(shield.GetShield(), 200.0f);
    EXPECT_GT(boss.distance, stoppedAt);
}

TEST_F(PlimbAbilitiesTest, AWeakeningWearsTheShieldFasterButNeverOpensIt)
{
    CPlimb& boss = SpawnBoss(0.0f);
    const CShieldAbility& shield = Give<CShieldAbility>(boss, 9, Floats{});
    game.Step();
    Apply<CDamageMultiplierStatusEffect>(boss, nullptr, 0.5f);
    // The weakening doubles the hit, so 900 - 200 = 700 remains.
    boss.Damage(100.0f, DAMAGE_NONE);
    EXPECT_EQ(shield.GetShield(), 700.0f);

    // A hit in every step between the Plimbs' update and the abilities', where the weapons have their turn.
    const SGameTime time(CHeadlessGame::c_stepTime);
    for (int step = 0; step < 180; ++step)
    {
        Manager().Update(time);
        boss.Damage(1.0f, DAMAGE_NONE);
        game.systems.bossAbilities->UpdateAll(time);
    }
    EXPECT_FALSE(boss.HasStatusEffect(STATUS_DAMAGE_MULTIPLIER));
    // The 180 hits take 1 each, and those of the first half second, 30 steps, take another 1 while
    // the weakening lasts.
    EXPECT_NEAR(shield.GetShield(), 700.0f - 180.0f - 30.0f, 1.0f);
    EXPECT_EQ(boss.health, 1000.0f);
}

TEST_F(PlimbAbilitiesTest, PartnersSeeTheShieldRegenerateInTheSameStep)
{
    game.screen.isCoop = true;
    const auto play = [&](uint32_t ownSeed)
    {
        Manager().DeleteAll();
        // Each partner has its own engine seed but the same round seed, so the moment of
        // regeneration may depend on the latter only.
        EngineSeed(ownSeed);
        game.systems.roundFactory->SetRandomSeed(77);
        CPlimb& boss = SpawnStandingBoss();
        const CShieldAbility& shield = Give<CShieldAbility>(boss, 12, Floats{0.25f});
        game.Step();
        boss.Damage(shield.GetMaximumShield(), DAMAGE_NONE);
        // Returns the number of steps until the shield is back, with a limit of 40 seconds.
        return game.StepUntil([&] { return shield.GetShield() > 0.0f; }, 40 * 60);
    };
    const int host = play(1);
    EXPECT_GE(host, 24 * 60);
    for (const uint32_t ownSeed : {2, 3, 4})
        EXPECT_EQ(play(ownSeed), host);
}

TEST_F(PlimbAbilitiesTest, TheShieldRegeneratesByItselfAboveLevelTen)
{
    // Up to level 10 the shield has 100 a level, at level 12 it has 12 * 120 = 1440. A quarter of
    // that, 360, comes back between 24 and 38 seconds after it was emptied; levels 9 and 10 get
    // nothing.
    for (const auto& [level, maximum, later] : {std::tuple(9, 900, 0), {10, 1000, 0}, {12, 1440, 360}})
    {
        CPlimb& boss = SpawnStandingBoss();
        const CShieldAbility& shield = Give<CShieldAbility>(boss, level, Floats{0.25f});
        game.Step();
        EXPECT_EQ(shield.GetMaximumShield(), float(maximum));
        boss.Damage(float(maximum), DAMAGE_NONE);
        game.Step(24 * 60);
        EXPECT_EQ(shield.GetShield(), 0.0f);
        game.Step(14 * 60);
        EXPECT_EQ(shield.GetShield(), float(later));
        Manager().DeleteAll();
    }
}

TEST_F(PlimbAbilitiesTest, SlowedTowersRecoverWithTimeWithASectionLostAndWithTheBoss)
{
    const CBaseTower& near = PlaceTower({100.0f, 115.0f});
    const CBaseTower& far = PlaceTower({100.0f, 100.0f});
    CPlimb& boss = SpawnStandingBoss();
    // The lists go by sections lost: first a factor of 2 within 10 units, which reaches only the
    // near tower, then 3 within 30, which reaches both. At this level the delays come out as 2.1
    // and 3.1.
    Give<CSlowTowersAbility>(boss, 10, Floats{2.0f, 3.0f}, std::vector<int32_t>{10, 30});
    const auto expectDelaysAfter = [&](int steps, float nearDelay, float farDelay)
    {
        game.Step(steps);
        EXPECT_FLOAT_EQ(GetDelay(near), nearDelay) << steps;
        EXPECT_FLOAT_EQ(GetDelay(far), farDelay) << steps;
    };
    expectDelaysAfter(1, 2.1f, 1.0f);
    expectDelaysAfter(390, 1.0f, 1.0f);
    expectDelaysAfter(60, 2.1f, 1.0f);
    // Losing a section frees the tower in the next step, without waiting for the slowing to run
    // out.
    boss.health = 700.0f;
    expectDelaysAfter(1, 1.0f, 1.0f);
    expectDelaysAfter(420, 3.1f, 3.1f);
    Manager().PopAll();
    expectDelaysAfter(1, 1.0f, 1.0f);
}

TEST_F(PlimbAbilitiesTest, FireballsStunTheDearestTowersAndASaleDrawsMore)
{
    std::vector<CBaseTower*> towers;
    for (const int32_t spent : {100, 300, 100, 200})
        towers.emplace_back(&PlaceTower())->MoneySpent = spent;
    CEventCounter<CPlimbStunProjectileEvent> fireballs(game);
    // Level 5 throws two fireballs at a time, first at the towers worth 300 and 200.
    Give<CStunTowersAbility>(SpawnStandingBoss(), 5, Floats{20.0f});
    game.Step(20 * 60 + 30);
    EXPECT_EQ(fireballs.count, 2);

    // The sale draws a second pair at once, aimed at the dearest towers left: the one worth 300
    // again, and the older of the two worth 100.
    game.Sell(*towers[3]); // a fireball is on its way to it
    EXPECT_EQ(fireballs.count, 4);
    game.Step(65);
    EXPECT_EQ(GetDelay(*towers[1]), 100000.0f) << "hit twice, stunned once";
    EXPECT_EQ(GetDelay(*towers[0]), 100000.0f) << "of two equals the older";
    EXPECT_EQ(GetDelay(*towers[2]), 1.0f);
    const float angle = towers[0]->GetAngle();
    // Turned by hand while stunned, the tower must be back at its old angle afterwards.
    towers[0]->SetAngle(angle + 45.0f);
    game.Step(290);
    EXPECT_EQ(towers[0]->GetAngle(), angle);
    EXPECT_EQ(GetDelay(*towers[1]), 100000.0f);
    game.Step(10);
    EXPECT_EQ(GetDelay(*towers[1]), 1.0f);
}

TEST_F(PlimbAbilitiesTest, AStunTakesInTheAircraftAndMayOutlastTheirTower)
{
    CBaseTower& pad = game.Place("HeliPilot", {100.0f, 100.0f});
    pad.ResetChildAircraft();
    ASSERT_FALSE(pad.ChildTowers.empty());
    const CBaseTower& aircraft = *pad.ChildTowers.front();
    // An aircraft may have a delay factor of its own, so the stun is measured against it.
    const float delay = GetDelay(aircraft);
    Give<CStunTowersAbility>(SpawnStandingBoss(), 1, Floats{10.0f});
    game.Step(12 * 60);
    EXPECT_EQ(GetDelay(aircraft), delay * 100000.0f);
    game.Step(5 * 60);
    EXPECT_EQ(GetDelay(aircraft), delay);

    game.Step(5 * 60);
    ASSERT_GT(GetDelay(aircraft), delay);
    // Sold during the second stun, the tower and its aircraft are gone by the time the stun would
    // end, and the steps that follow must cope with that.
    game.Sell(pad);
    game.Step(6 * 60);
    EXPECT_TRUE(game.systems.towerManager->GetObjects().empty());
}

TEST_F(PlimbAbilitiesTest, ABossThatEscapesInTheLastStepGoesWithTheGame)
{
    PlaceTower();
    CPlimb& boss = SpawnBoss(300.0f);
    Give<CStunTowersAbility>(boss, 1, Floats{0.1f});
    game.StepUntil([&] { return Plimbs().empty(); });
    // The loop stops in the step in which the boss leaves, when its ability is still held. The
    // reset has to remove it without a boss.
    EXPECT_EQ(game.systems.bossAbilities->GetCount(), 1u);
    game.systems.ResetGameSystems();
    EXPECT_EQ(game.systems.bossAbilities->GetCount(), 0u);
}

TEST_F(PlimbAbilitiesTest, ATrailNeedsAParentAndUsesItsParticlesAgain)
{
    CBossTrailEmitter trail(0.05f, &game.systems, {}, 0.2f, 100.0f, 1.0f);
    trail.spriteChoices = {GetPlimbArt(&game.systems, ePlimbCell::Smoke)};
    trail.Process(SGameTime(0.1001f));
    EXPECT_TRUE(trail.GetParticles().empty());

    CBasePositionableObject parent;
    parent.SetXY(50.0f, 20.0f);
    parent.AddChild(&trail);
    // At one particle per 0.05 seconds, 0.12 gives two. The first has drifted 100 * 0.12 = 12
    // units left of the parent, to 38.
    trail.Process(SGameTime(0.12f));
    ASSERT_EQ(trail.GetParticles().size(), 2u);
    const CBossTrailParticle* const first = trail.GetParticles().front().get();
    EXPECT_NEAR(first->GetX(), 38.0f, 0.01f);

    trail.emitting = false;
    trail.Process(SGameTime(0.1f));
    trail.Process(SGameTime(0.1f));
    EXPECT_TRUE(trail.GetParticles().empty());
    trail.emitting = true;
    // Although 0.04 is less than the interval, one particle appears, because time from before
    // still counts. It is the object used first, not a new one.
    trail.Process(SGameTime(0.04f));
    ASSERT_EQ(trail.GetParticles().size(), 1u);
    EXPECT_EQ(trail.GetParticles().front().get(), first);
}

TEST_F(PlimbAbilitiesTest, AFireballReachesItsTargetInASecondAndThenBurnsOut)
{
    CBossStunProjectile fireball(&game.systems, {0.0f, 0.0f}, {100.0f, 0.0f});
    const SGameTime quarter(0.25f);
    for (int i = 0; i < 4; ++i)
        fireball.Process(quarter);
    EXPECT_NEAR(fireball.GetX(), 100.0f, 1.0f);
    EXPECT_FALSE(fireball.HasExploded());
    fireball.Process(quarter);
    EXPECT_TRUE(fireball.HasExploded() && !fireball.IsFinished());
    for (int i = 0; i < 10; ++i)
        fireball.Process(quarter);
    EXPECT_TRUE(fireball.IsFinished());
}

} // namespace
