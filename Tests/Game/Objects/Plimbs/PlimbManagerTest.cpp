#include "Game/Objects/Paths/SparseGraph.h"
#include "Game/Objects/Plimbs/SpatialHashing.h"
#include "Game/Objects/Plimbs/StatusEffects/DamageStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/DisplacementStatusEffects.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Tests/Support/PlimbTest.h"

namespace
{

using PlimbManagerTest = CPlimbTest;

TEST_F(PlimbManagerTest, ChildrenSpreadAroundTheParentAndRememberWhatHitIt)
{
    DefinePlimb("Rainbow", 1, 4, R"("Red.plimb", "Missing.plimb", "Blue.plimb", "Red.plimb")", R"(, "Scale": 9)");
    CPlimb& parent = game.Spawn("Rainbow", 100.0f - c_stride);
    const CTrackedPointer<CPlimb> tracked(&parent);
    parent.AddHitTask(77);
    parent.Damage(1.0f, DAMAGE_PIERCING);
    EXPECT_EQ(Manager().GetFirstPlimb(), nullptr);

    game.Step();
    ASSERT_EQ(Plimbs().size(), 3u);
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_NEAR(Plimbs()[i]->GetX(), 80.0f + 20.0f * float(i), 0.01f);
        EXPECT_TRUE(Plimbs()[i]->HasBeenHitBy(77, {}));
        EXPECT_FALSE(Plimbs()[i]->HasBeenHitBy(78, {}));
    }
    EXPECT_EQ(Plimbs()[1]->GetType(), PLIMB_BLUE);
    EXPECT_TRUE(tracked) << "pointers of a step last until the next";
    game.Step();
    EXPECT_FALSE(tracked);
}

TEST_F(PlimbManagerTest, AShotThatRemembersAnAirshipSparesAllThatComesOutOfIt)
{
    CPlimb& airship = game.Spawn("BUVA", 100.0f);
    const int32_t hit[] = {airship.GetUniqueId()};
    for (int layer = 0; layer < 3; ++layer)
    {
        Plimbs().front()->Damage(1000.0f, DAMAGE_NONE);
        game.Step();
        EXPECT_TRUE(Plimbs().front()->HasBeenHitBy(1, hit));
    }
    EXPECT_FALSE(game.Spawn("Red").HasBeenHitBy(1, hit));
}

TEST_F(PlimbManagerTest, ExcessDamageGoesThroughSeveralLayersInOneStep)
{
    const struct
    {
        float damage;
        bool kill;
        int pops;
        int destroyed;
        std::vector<uint32_t> left;
    } cases[] = {
        {10.0f, false, 1, 0, std::vector<uint32_t>(2, PLIMB_ZEBRA)},
        {12.0f, false, 1 + 2 + 6, 0, std::vector<uint32_t>(6, PLIMB_BLUE)},
        {30.0f, true, 1 + 2 * 1, 2, {}}, // 20 is not above the Ceramic's 30, but 19 is above a Zebra's 10
        {41.0f, false, 1 + 2 + 18, 0, {}},
        {41.0f, true, 1, 1, {}},
    };
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.damage);
        CBaseTower& tower = PlaceTower();
        int destroyed = 0;
        CEventCounter<CPlimbPoppedEvent> pops(game, [&](const CPlimbPoppedEvent& pop) { destroyed += pop.destroyed; });
        CPlimb& plimb = game.Spawn("Ceramic", 200.0f);
        plimb.Damage(test.damage, DAMAGE_PIERCING);
        Apply<CMultiLayerDamageEffect>(plimb, &tower, test.kill);
        game.Step();

        std::vector<uint32_t> left;
        for (const CPlimb* const child : Plimbs())
        {
            left.push_back(child->GetType());
            EXPECT_EQ(child->GetActiveEffects(), 0u);
        }
        EXPECT_EQ(left, test.left);
        EXPECT_EQ(pops.count, test.pops);
        EXPECT_EQ(destroyed, test.destroyed);
        EXPECT_EQ(int(tower.PopCount), test.pops - 1);
        Manager().DeleteAll();
    }
}

TEST_F(PlimbManagerTest, OfTwoHitsInOneStepTheSecondsExcessDamageReachesTheChildren)
{
    CBaseTower& first = PlaceTower();
    CBaseTower& second = PlaceTower({150.0f, 100.0f});
    CPlimb& plimb = game.Spawn("Ceramic", 200.0f);
    for (CBaseTower* const tower : {&first, &second})
    {
        plimb.Damage(6.0f, DAMAGE_PIERCING);
        Apply<CMultiLayerDamageEffect>(plimb, tower, false);
    }
    game.Step();
    EXPECT_EQ(Plimbs().size(), 6u); // a layer off each Zebra, and one off each of its Greens
    EXPECT_EQ(first.PopCount, 0u);
    EXPECT_EQ(second.PopCount, 2u + 6u);
}

TEST_F(PlimbManagerTest, ExcessDamageMeetsAnOvertimeCeramicAtFullHealthAndPaysForItOnce)
{
    CPlimb& airship = game.Spawn("VUVA", 200.0f);
    Apply<CFreeplayStatusEffect>(airship, nullptr);
    airship.Damage(210.0f, DAMAGE_PIERCING);
    Apply<CMultiLayerDamageEffect>(airship, nullptr, false);
    game.Step();
    ASSERT_EQ(Plimbs().size(), 1u);
    CPlimb& ceramic = *Plimbs().front();
    EXPECT_EQ(ceramic.health, 28.0f);
    ceramic.cashPerPop *= 1.25f; // by the tower that hits it

    float paid = 0.0f;
    CEventCounter<CPlimbPoppedEvent> pops(game, [&](const CPlimbPoppedEvent& pop) { paid += pop.plimb->cashPerPop; });
    ceramic.Damage(100.0f, DAMAGE_PIERCING);
    Apply<CMultiLayerDamageEffect>(ceramic, nullptr, false);
    game.Step();
    EXPECT_EQ(pops.count, 5);
    EXPECT_EQ(paid, 1.25f * (80.0f + 4.0f));
}

TEST_F(PlimbManagerTest, ImmunityStopsUnforcedDamageAndOnlyBossesTellOfIt)
{
    std::vector<bool> applied;
    CEventCounter<CPlimbDamagedEvent> told(game,
                                           [&](const CPlimbDamagedEvent& hit) { applied.push_back(hit.applied); });
    for (CPlimb* const plimb : {&game.Spawn("Ceramic"), &SpawnBoss()})
    {
        const float health = plimb->health;
        plimb->damageImmunity = DAMAGE_FIRE;
        plimb->Damage(2.0f, DAMAGE_FIRE | DAMAGE_ICE);
        EXPECT_EQ(plimb->health, health);
        plimb->Damage(2.0f, DAMAGE_FIRE, true);
        EXPECT_EQ(plimb->health, health - 2.0f);
    }
    EXPECT_EQ(applied, (std::vector<bool>{false, true}));
}

TEST_F(PlimbManagerTest, ACapturedPlimbStandsOutsideTime)
{
    CPlimb& plimb = game.Spawn("Ceramic", 50.0f);
    Apply<CNapalmStatusEffect>(plimb, nullptr, 0.5f, 0.1f);
    plimb.captured = true;
    game.Step(60);
    EXPECT_EQ(plimb.distance, 50.0f);
    EXPECT_EQ(plimb.age, 0.0f);
    EXPECT_EQ(plimb.health, 10.0f);
    EXPECT_TRUE(plimb.HasStatusEffect(STATUS_NAPALM));
}

TEST_F(PlimbManagerTest, AnAirshipFacesItsPathAgainWhenItsCaptorLetsGo)
{
    DefinePlimb("ZUVA", 1, 1, "", R"(, "RotateToPathDirection": true)");
    CPlimb& airship = game.Spawn("ZUVA", 50.0f);
    game.Step(2);
    airship.captured = true;
    airship.SetAngle(200.0f);
    game.Step();
    airship.captured = false;
    game.Step();
    EXPECT_EQ(airship.GetAngle(), 90.0f);
}

TEST_F(PlimbManagerTest, TheRampOfLateRoundsCountsTwice)
{
    game.systems.gameRules->speedModifier = 1.0f;
    for (const auto& [round, strides] : {std::pair(102, 2.0f), std::pair(200, 6.6f * 7.6f)})
    {
        game.systems.roundManager->SetRound(round);
        const CPlimb& plimb = game.Spawn("Red");
        game.Step();
        EXPECT_NEAR(plimb.distance, strides * c_stride, 0.01f);
    }
}

TEST_F(PlimbManagerTest, ATunnelHidesSmallPlimbsAndItsMouthsCoverThem)
{
    CSparseGraph graph;
    graph.AddNode({{{0, 0}, {30, 0}}, {}, NODE_START});
    graph.AddNode({{{60, 0}, {90, 0}}, {}, NODE_UNDERGROUND});
    graph.AddNode({{{120, 0}, {180, 0}}, {}, NODE_END});
    graph.AddLink(0, 1, LINK_USABLE, 1);
    graph.AddLink(1, 2, LINK_USABLE, 1);
    CPath path(&graph);
    path.SetNodes({0, 1, 2});
    Manager().defaultSpawnPath = &path;
    const CPlimb& red = game.Spawn("Red", 15.0f);
    const CPlimb& airship = game.Spawn("BUVA", 15.0f);

    const struct
    {
        bool visible;
        bool underground;
        uint32_t layer;
    } stretches[] = {{true, true, PLIMB_LAYER_UNDER_COVER},
                     {false, true, PLIMB_LAYER_GROUND},
                     {true, false, PLIMB_LAYER_UNDER_COVER},
                     {true, false, PLIMB_LAYER_GROUND}};
    for (const auto& expected : stretches)
    {
        game.Step(20);
        SCOPED_TRACE(red.distance);
        EXPECT_EQ(red.IsVisible(), expected.visible);
        EXPECT_EQ(red.IsUnderground(), expected.underground);
        EXPECT_EQ(red.drawLayer, expected.layer);
        EXPECT_TRUE(airship.IsVisible() && !airship.IsUnderground());
    }

    Manager().DeleteAll();
    CPlimb& thrown = game.Spawn("Blue", 45.0f);
    Apply<CMoveOnCurveStatusEffect>(thrown, nullptr, 1.0f);
    thrown.Damage(1.0f, DAMAGE_PIERCING);
    game.Step();
    ASSERT_EQ(Plimbs().size(), 1u);
    EXPECT_TRUE(Plimbs().front()->IsVisible() && !Plimbs().front()->IsUnderground()) << "it flies above the tunnel";
    Manager().DeleteAll();
}

TEST_F(PlimbManagerTest, PopAllPopsEachOnceEvenFromInsideAPop)
{
    game.Spawn("Ceramic", 10.0f);
    SpawnBoss().Damage(1000.0f, DAMAGE_NONE);
    game.Spawn("Ceramic", 30.0f);
    int destroyed = 0;
    CEventCounter<CPlimbPoppedEvent> pops(game,
                                          [&](const CPlimbPoppedEvent& pop)
                                          {
                                              destroyed += pop.destroyed && !pop.firstChild;
                                              if (pop.plimb->isBoss)
                                                  Manager().PopAll();
                                          });
    game.Step();
    EXPECT_EQ(pops.count, 3);
    EXPECT_EQ(destroyed, 2);
    ASSERT_EQ(Plimbs().size(), 1u) << "the boss's child";

    Manager().PopAll();
    EXPECT_TRUE(Plimbs().empty());
    game.Step();
    EXPECT_EQ(Manager().GetFirstPlimb(), nullptr);
}

// Who may be knocked back hangs on it, and so whether a round ends.
TEST_F(PlimbManagerTest, WhatAPlimbTurnsIntoIsAsOldAsIt)
{
    game.Spawn("Blue").age = 89.0f;
    Plimbs().front()->upgradeType = PLIMB_GREEN;
    game.Step();
    EXPECT_GE(Plimbs().front()->age, 89.0f) << "grown back";
    Plimbs().front()->popped = true;
    game.Step();
    EXPECT_GE(Plimbs().front()->age, 89.0f) << "popped";
}

TEST_F(PlimbManagerTest, AnUpgradeToNothingRemovesThePlimb)
{
    game.Define("PlimbDefinitions/Pink.plimb", "{}");
    CEventCounter<CPlimbUpgradedEvent> upgrades(game, [](const auto& event) { EXPECT_EQ(event.newPlimb, nullptr); });
    game.Spawn("Red").upgradeType = PLIMB_PINK;
    game.Step();
    EXPECT_EQ(upgrades.count, 1);
    EXPECT_TRUE(Plimbs().empty());
}

TEST(SpatialHashingTest, FilesAMovedObjectUnderItsQuarterUnlessItIsOnABorder)
{
    CSpatialHashing hashing;
    SPartitionNode& topLeft = *hashing.GetRoot().children[0];
    CBasePositionableObject node;
    SPartitionedObject object{&node, &topLeft};
    topLeft.objects.push_back(&object);

    node.SetXY(topLeft.right, 10.0f);
    hashing.ObjectMoved(object);
    EXPECT_EQ(object.node, &topLeft);

    node.SetXY(1.0f, topLeft.bottom + 1.0f);
    hashing.ObjectMoved(object);
    EXPECT_EQ(object.node->quadrant, 2);
    EXPECT_EQ(object.node->objects.size(), 1u);
    EXPECT_TRUE(topLeft.objects.empty());
}

} // namespace
