/*
 * Checks the tasks that act on plimbs: direct, area and spread damage, trapping, adding and
 * removing status effects, and chained lightning. Each test arms a tower with the task as JSON,
 * spawns plimbs on the road, fires and then reads health, pops, cash or active effects. Several
 * tests also require that the task is gone afterwards, because one that cannot finish would stay
 * in the task manager. The lightning test runs once for each entry in a table of jump counts.
 */
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Tests/Support/FiringRangeTest.h"

namespace
{

using PlimbTasks = CFiringRangeTest;

TEST_F(PlimbTasks, DamageTakesTheStatsAndCreditsThePop)
{
    CBaseTower& tower = PlaceArmed(R"({"Type": "Damage", "DamageType": "Piercing", "Amount": 2,
                                       "TargetingFilter": {"Exclude": {"PlimbType": "Blue"}}})");
    AddStat(tower, STAT_DAMAGE, 1.0f);
    AddStat(tower, STAT_CASH_PER_POP, 0.5f);
    CPlimb& tough = SpawnTough(100);
    CPlimb& red = game.Spawn("Red", 100);
    CPlimb& spared = game.Spawn("Blue", 100);
    CPlimb& lead = game.Spawn("Lead", 100);
    // The null entry fires without a target, which must do nothing and leave no task behind. It
    // needs the cast because all elements of the braced list must have one type.
    for (CPlimb* target : {&tough, &red, &spared, &lead, static_cast<CPlimb*>(nullptr)})
        Fire(tower, target);

    // The Amount of 2 plus the stat of 1.
    EXPECT_EQ(DamageTo(tough), 3);
    EXPECT_TRUE(red.popped);
    // The cash stat adds 0.5 to the base of 1. The excluded Blue keeps 1.0, so a filtered plimb is
    // not touched at all, while Lead is simply not popped by Piercing damage.
    EXPECT_EQ(red.cashPerPop, 1.5f);
    EXPECT_FALSE(spared.popped || lead.popped);
    EXPECT_EQ(spared.cashPerPop, 1.0f);
    EXPECT_EQ(tower.PopCount, 1u);
    EXPECT_EQ(Count(TASK_DAMAGE), 0u);
}

TEST_F(PlimbTasks, AnAreaFiresEachSubTaskAtSoManyOfThoseItMayHit)
{
    CBaseTower& tower =
        PlaceArmed(With(R"({"Type": "AreaOfEffect", "Range": 160, "MaxTargets": 2, "CanHitLead": false})",
                        std::string(c_hit) + "," + c_hit));
    CPlimb& lead = SpawnTough(50, "Lead");
    CPlimb& hidden = SpawnTough(51);
    hidden.AddStatusEffect(std::make_unique<CCamoStatusEffect>());
    const CPlimb* inRange[] = {&SpawnTough(90), &SpawnTough(110), &SpawnTough(130)};
    Fire(tower);

    // Neither the lead nor the camo plimb may be hit, and they must not use up the two target
    // places either.
    EXPECT_EQ(DamageTo(lead) + DamageTo(hidden), 0);
    // MaxTargets holds for each sub-task and both choose the same two plimbs, so these take 1 + 1
    // = 2 and the third takes nothing.
    EXPECT_EQ(DamageTo(*inRange[0]), 2);
    EXPECT_EQ(DamageTo(*inRange[1]), 2);
    EXPECT_EQ(DamageTo(*inRange[2]), 0);
    // The area outlives its hits and stays for about 1.5 s.
    EXPECT_NEAR(game.StepUntil([&] { return Count(TASK_AREA_OF_EFFECT) == 0; }), 90, 1);
}

// Builds a spread whose Amount is a pool shared by the plimbs in range, not damage for each.
// BossDamageMod is 0, so a boss absorbs none of it.
std::string Spread(int pool)
{
    return R"({"Type": "DamageSpread", "Range": 160, "MaxTargets": 0, "DamageType": "Plasma", "BossDamageMod": 0,
               "Amount": )" +
           std::to_string(pool) + "}";
}

TEST_F(PlimbTasks, ASpreadGoesOnIntoTheChildren)
{
    CBaseTower& tower = PlaceArmed(Spread(10));
    CPlimb& weaker = game.Spawn("Yellow", 90);
    CPlimb& stronger = game.Spawn("Pink", 110);
    weaker.health = 3.0f;
    stronger.health = 4.0f;
    Fire(tower);

    // Health below zero is damage left over for the children. Pink goes from 4 to -2 and Yellow
    // from 3 to -1, so they take 6 + 4 = 10, exactly the pool.
    EXPECT_EQ(stronger.health, -2.0f);
    EXPECT_EQ(weaker.health, -1.0f);
    // This effect carries the leftover damage into the children.
    EXPECT_TRUE(weaker.HasStatusEffect(STATUS_MULTI_LAYER_DAMAGE));
    EXPECT_EQ(tower.PopCount, 2u);
}

TEST_F(PlimbTasks, ASpreadThatCannotBeSpentEnds)
{
    CBaseTower& tower = PlaceArmed(Spread(100));
    CPlimb& boss = SpawnTough(100);
    // The only plimb in range takes 0 damage, so the pool of 100 never shrinks. The task has to
    // notice that and end instead of going round forever.
    boss.isBoss = true;
    Fire(tower);
    EXPECT_EQ(DamageTo(boss), 0);
    EXPECT_EQ(Count(TASK_DAMAGE_SPREAD), 0u);
}

TEST_F(PlimbTasks, ATrapCountsTheWholePlimbAndPaysNothing)
{
    CBaseTower& tower = PlaceArmed(R"({"Type": "TrapPlimb", "RemovesPlimb": true},
                                      {"Type": "StatusEffect", "Status": "MultiLayerDamage", "Kill": true})");
    CPlimb& pink = game.Spawn("Pink", 100);
    // The immunity shows that the kill does not depend on the damage type.
    pink.damageImmunity = DAMAGE_PLASMA;
    Fire(tower, &pink);
    // Cash is switched off as soon as the trap takes the plimb, before the pops are counted.
    EXPECT_FALSE(pink.earnsCash);
    game.Step(2);
    EXPECT_EQ(game.CountPlimbs(), 0u);
    // One Pink counts as five pops, itself and the layers inside it, and none of its children may
    // be left on the road.
    EXPECT_EQ(tower.PopCount, 5u);
}

// The order is fixed by the status bits: entry i must name the kind with the value 1u << i, so
// Regen at index 9 stands for 1u << 9. Too many names do not compile, but too few leave null
// pointers at the end, which the test below would then add to a string.
constexpr const char* c_statusNames[c_statusKindCount] = {"Ice",
                                                          "Glue",
                                                          "GlueOnTrack",
                                                          "Napalm",
                                                          "MoveToPath",
                                                          "Stun",
                                                          "CrippleVUVA",
                                                          "ViralFrost",
                                                          "IceShards",
                                                          "Regen",
                                                          "Camo",
                                                          "MultiLayerDamage",
                                                          "Permafrost",
                                                          "Slow",
                                                          "Sabotage",
                                                          "SignalFlare",
                                                          "BeeTarget",
                                                          "BeeSting",
                                                          "AbsoluteZero",
                                                          "AbsoluteZeroPermafrost",
                                                          "Foam",
                                                          "ShredPlimb",
                                                          "MoveOnCurve",
                                                          "DazeEffect",
                                                          "VacStatus",
                                                          "Freeplay",
                                                          "PlimbChipperSuck",
                                                          "DamageOverTime",
                                                          "DamageMultiplier"};

TEST_F(PlimbTasks, EveryKindOfStatusArrivesAndItsPlimbOutlivesTheTower)
{
    std::string tasks;
    // One weapon gets a task for each kind, all with the same generous set of keys; a comma goes
    // before every entry but the first.
    for (const char* name : c_statusNames)
        tasks += std::string(tasks.empty() ? "" : ",") + R"({"Type": "StatusEffect", "Duration": 2, "NumPersists": 2,
            "SpeedScale": 0.5, "DamageRate": 1, "Amount": 1, "RangeFromTower": 400, "Status": ")" +
                 name + "\"}";
    // Defined before the tower is placed, because the tower's default weapons refer to it.
    game.DefineWeapon("DiruRidaze", "IceShards", R"({"ManuallyFired": true})");
    CBaseTower& tower = PlaceArmed(tasks, R"("DefaultWeapons": ["DiruRidaze.weapon", "IceShards.weapon",
                                              "IceShards.weapon", "IceShards.weapon", "IceShards.weapon"])");

    for (uint32_t i = 0; i < c_statusKindCount; ++i)
    {
        const auto kind = eStatusKind(1u << i);
        CPlimb& plimb = SpawnTough(100);
        // The filter lets a single kind through per shot. Without Clear the kinds of earlier
        // rounds would stay included and pile up on the fresh plimb.
        tower.GetWeapon(0)->SubtaskFilter.Clear();
        tower.GetWeapon(0)->SubtaskFilter.Include(FILTER_TYPE, kind);
        Fire(tower, &plimb);
        // The task does not create Regen, Camo or Freeplay, so for these three the plimb must stay
        // without the effect.
        const bool isBuilt = !(kind & (STATUS_REGEN | STATUS_CAMO | STATUS_FREEPLAY));
        EXPECT_EQ(plimb.HasStatusEffect(kind), isBuilt) << c_statusNames[i];
    }
    game.Step(10);
    // The effects are still active when their tower is sold, so the plimbs walk on and finish
    // without it. A result of 0 or more means that the road did empty.
    game.Sell(tower);
    LetPlimbsWalk();
    EXPECT_GE(game.StepUntil([&] { return game.CountPlimbs() == 0; }), 0);
    game.Step(3);
    EXPECT_TRUE(game.systems.towerManager->AllTowers.empty());
}

TEST_F(PlimbTasks, SomeStatusesChooseTheirPlimbs)
{
    CBaseTower& tower = PlaceArmed(R"({"Type": "StatusEffect", "Status": "Sabotage", "Duration": 9, "PlimbLifetime": 2},
                                      {"Type": "StatusEffect", "Status": "MoveToPath", "PercentageChance": 0},
                                      {"Type": "StatusEffect", "Status": "IceShards"},
                                      {"Type": "StatusEffect", "Status": "Stun", "Duration": 9})");
    CTowerStatModifier popsAll;
    // Lifts the stun immunity of the Red, but not that of the VUVA.
    popsAll.PopAllOverride = true;
    tower.Modifiers.AddModifier(popsAll, c_loadoutSlot);
    CPlimb& young = game.Spawn("Red", 100);
    young.statusImmunity = STATUS_STUN;
    CPlimb& oldAirship = game.Spawn("VUVA", 100);
    oldAirship.statusImmunity = STATUS_STUN;
    // Older than the PlimbLifetime of 2, so Sabotage passes it over, while the newly spawned Red
    // takes it.
    oldAirship.age = 2.5f;
    Fire(tower, &young);
    Fire(tower, &oldAirship);

    // MoveToPath has a chance of 0 and IceShards does not take on either plimb, which leaves the
    // other two.
    EXPECT_EQ(young.GetActiveEffects(), STATUS_SABOTAGE | STATUS_STUN);
    EXPECT_EQ(oldAirship.GetActiveEffects(), 0u);
}

TEST_F(PlimbTasks, RemovalLeavesTheOtherKinds)
{
    // The plimb never had Glue, so a listed kind that is absent must not disturb the removal of
    // Camo.
    CBaseTower& tower = PlaceArmed(R"({"Type": "RemoveStatusEffect", "Status": ["Glue", "Camo"]})");
    CPlimb& plimb = game.Spawn("Red", 100);
    plimb.AddStatusEffect(std::make_unique<CCamoStatusEffect>());
    plimb.AddStatusEffect(std::make_unique<CRegenStatusEffect>());
    Fire(tower, &plimb);
    EXPECT_EQ(plimb.GetActiveEffects(), STATUS_REGEN);
}

// One row of the lightning table: the number of jumps allowed and what must come of it.
struct SLightningCase
{
    int jumps;
    // Includes the first target, which is hit while firing.
    int hits;
    // The steps at which the number of hits grew. Several hits in one step make one entry, and the
    // hit made while firing is not listed.
    std::vector<int> hitsInSteps;
};

class Lightning : public CFiringRangeTest, public testing::WithParamInterface<SLightningCase>
{
};

TEST_P(Lightning, ForksAsItsJumpsAllowAndHitsNobodyTwice)
{
    CBaseTower& tower =
        PlaceArmed(With(R"({"Type": "ChainTasks", "NumPersists": 1, "CutOffDistance": 160, "NumJumps": )" +
                            std::to_string(GetParam().jumps) + "}",
                        c_hit));
    std::vector<CPlimb*> plimbs;
    // Twenty plimbs, one unit apart and well inside the cut-off distance, so the jumps and not the
    // supply of targets limit the chain.
    for (int i = 0; i < 20; ++i)
        plimbs.push_back(&SpawnTough(100.0f + float(i)));
    // Counts plimbs with exactly 1 damage. One that is hit twice drops out of the count, so the
    // total also proves that nobody is hit again.
    const auto countHit = [&] { return std::ranges::count(plimbs, 1, [](CPlimb* plimb) { return DamageTo(*plimb); }); };

    Fire(tower, plimbs[0]);
    std::vector<int> hitsInSteps;
    for (int step = 1; step <= 60; ++step)
    {
        const auto before = countHit();
        game.Step();
        if (countHit() != before)
            hitsInSteps.push_back(step);
    }
    EXPECT_EQ(countHit(), GetParam().hits);
    EXPECT_EQ(hitsInSteps, GetParam().hitsInSteps);
    EXPECT_EQ(Count(TASK_CHAIN_TASKS), 0u);
}

// With no jumps only the first target is hit, so no later step is listed. One jump adds two forks,
// at steps 3 and 5, for 1 + 2 = 3 hits. Three jumps reach 9 hits in four steps, so by then some
// steps bring several hits.
INSTANTIATE_TEST_SUITE_P(ByJumps, Lightning,
                         testing::Values(SLightningCase{0, 1, {}}, SLightningCase{1, 3, {3, 5}},
                                         SLightningCase{2, 5, {3, 5, 7}}, SLightningCase{3, 9, {3, 5, 7, 9}}));

} // namespace
