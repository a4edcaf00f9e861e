// Plays the game's own Neighbours, plain and Pro.

#include "Game/Events/WeaponEvents.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/SavedTower.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Tests/Game/Content/ArmouryBench.h"

#include <gtest/gtest.h>

namespace
{

constexpr int c_aSecond = 60; // steps

SHeadlessOptions WithAWidePond()
{
    SHeadlessOptions options;
    options.pond = {300.0f, 380.0f, 240.0f, 320.0f};
    return options;
}

// A round on the straight road, in which Plimbs stand still.
class Neighbours : public testing::Test
{
protected:
    Neighbours()
    {
        game.StartEmptyRound();
        game.StopPlimbs();
    }

    void Wait(float seconds) { game.Step(int(seconds * c_aSecond)); }

    void NextRound()
    {
        game.EndRound();
        Wait(1.0f);
        game.StartEmptyRound();
    }

    bool Fits(const std::string& type, CVec2 place)
    {
        CBaseTower* const probe = game.Build(type, place);
        const bool fits = game.systems.currentMap->CanPlaceTower(probe);
        game.systems.towerManager->DiscardTower(probe);
        return fits;
    }

    // What a new Bale in front of the tower loses.
    float DamageIn(float seconds)
    {
        CPlimb& bale = game.Spawn("BUVA", c_besideTheRoad.x);
        Wait(seconds);
        const float damage = bale.info->initialHealth - bale.health;
        while (game.CountPlimbs() > 0)
        {
            game.systems.plimbManager->PopAll();
            game.Step();
        }
        return damage;
    }

    void Remove(CBaseTower& tower)
    {
        game.Sell(tower);
        Wait(1.0f);
    }

    std::vector<int32_t> GetPierces()
    {
        std::vector<int32_t> pierces;
        for (const CWeaponTask* shot : game.GetTasks(TASK_PROJECTILE))
            pierces.push_back(static_cast<const CProjectile*>(shot)->NumPersists);
        return pierces;
    }

    CHeadlessGame game{WithAWidePond()};
};

} // namespace

TEST_F(Neighbours, ThoseThatFightDoTheirDamageInTenSeconds)
{
    const std::tuple<const char*, float, float> fighters[] = {
        {"MeerkatSpy", 0, 0},         {"MeerkatSpyPro", 15, 17},       {"TribalTurtle", 30, 35},
        {"TribalTurtlePro", 52, 58},  {"AngrySquirrel", 8, 9},         {"AngrySquirrelPro", 8, 9},
        {"SuperMonkeyStorm", 30, 30}, {"SuperMonkeyStormPro", 90, 90}, {"BeeKeeper", 17, 21},
        {"Radadactyl", 20, 50},       {"RadadactylPro", 70, 150},      {"PortableLakePro", 0, 0}};
    for (const auto& [type, least, most] : fighters)
    {
        const CTowerReference tower(&game.Place(type, c_besideTheRoad));
        const float damage = DamageIn(10.0f);
        EXPECT_TRUE(damage >= least && damage <= most) << type << " does " << damage;
        Remove(*tower.Get());
    }
}

TEST_F(Neighbours, ATarsierShowsShyPlimbsToTheTowersInItsReach)
{
    const CBaseTower& near = game.Place("DiruRidaze", {155.0f, 60.0f});
    const CBaseTower& far = game.Place("DiruRidaze", {180.0f, 60.0f});
    for (const bool isPro : {false, true})
    {
        CBaseTower& tarsier = game.Place(isPro ? "MeerkatSpyPro" : "MeerkatSpy", {100.0f, 60.0f});
        game.Step(2);
        EXPECT_TRUE(near.CanDetectCamo());
        EXPECT_EQ(far.CanDetectCamo(), isPro);
        Remove(tarsier);
        EXPECT_FALSE(near.CanDetectCamo());
    }
}

TEST_F(Neighbours, ATubCarriesABoatAndAPadALandTower)
{
    constexpr CVec2 c_grass = {100.0f, 60.0f}, c_pond = {340.0f, 280.0f};
    const std::tuple<const char*, CVec2, const char*, float> grounds[] = {
        {"PortableLake", c_grass, "MonkeyBuccaneer", 85},
        {"PortableLakePro", c_grass, "MonkeyBuccaneer", 85},
        {"Pontoon", c_pond, "DiruRidaze", 65},
        {"PontoonPro", c_pond, "DiruRidaze", 78}};
    for (const auto& [type, place, guestType, range] : grounds)
    {
        ASSERT_TRUE(Fits(type, place)) << type;
        EXPECT_FALSE(Fits(guestType, place)) << type;
        CBaseTower& ground = game.Place(type, place);
        EXPECT_TRUE(Fits(guestType, place)) << type;
        CBaseTower& guest = game.Place(guestType, place);
        game.Step(2);
        EXPECT_FLOAT_EQ(guest.GetEffectiveRange(), range) << type;
        Remove(guest);
        Remove(ground);
    }
    EXPECT_TRUE(Fits("TribalTurtle", c_grass) && Fits("TribalTurtle", c_pond));
}

TEST_F(Neighbours, TheCarpIsAwakeForFifteenSeconds)
{
    FireAbilities(game.Place("PortableLakePro", c_besideTheRoad));
    EXPECT_NEAR(DamageIn(16.0f), 15.0f / 0.3f * 4.0f, 20.0f);
    EXPECT_EQ(DamageIn(3.0f), 0.0f);
}

TEST_F(Neighbours, ASunSpotBurnsWhereThePlayerPointsUntilTheMirrorGoes)
{
    for (const auto& [type, seconds, damageAStep] :
         {std::tuple("PlimbsdayDevice", 20, 1), {"PlimbsdayDevicePro", 30, 2}})
    {
        game.Place(type, {60.0f, 60.0f}).SetTargetPosition({c_besideTheRoad.x, 160.0f});
        Wait(float(seconds - 2));
        EXPECT_NEAR(DamageIn(1.0f), damageAStep * c_aSecond, 4) << type;
        Wait(1.5f);
        EXPECT_TRUE(game.systems.towerManager->GetObjects().empty()) << type;
        EXPECT_EQ(game.screen.touchGuidedTasks, 0) << type;
    }
}

TEST_F(Neighbours, AnEscapeMakesADormouseCrossForAWhile)
{
    for (const auto& [type, seconds] : {std::pair("AngrySquirrel", 8.0f), {"AngrySquirrelPro", 12.0f}})
    {
        CBaseTower& dormouse = game.Place(type, c_besideTheRoad);
        game.Step();
        game.Spawn("Red", 1000.0f);
        EXPECT_NEAR(DamageIn(seconds), seconds / 0.2f, 6.0f) << type;
        Wait(0.5f);
        EXPECT_LE(DamageIn(3.0f), 3.0f) << type;
        Remove(dormouse);
    }
}

TEST_F(Neighbours, BeesComeHomeForMoreAndLeaveTinHatsAlone)
{
    for (const auto& [type, bees] : {std::pair("BeeKeeper", 6u), {"BeeKeeperPro", 10u + 5u}})
    {
        CBaseTower& log = game.Place(type, c_besideTheRoad);
        for (int i = 0; i < 20; ++i)
            game.Spawn("Ceramic", 200.0f + 4.0f * float(i));
        Wait(5.5f);
        EXPECT_EQ(GetPierces().size(), bees) << type;
        DamageIn(0.0f);
        const CPlimb& tinHat = game.Spawn("Lead", c_besideTheRoad.x);
        for (int i = 0; i < 30; ++i)
            game.Spawn("Blue", 200.0f + 3.0f * float(i));
        Wait(25.0f);
        ASSERT_EQ(game.CountPlimbs(), 1u) << type;
        EXPECT_EQ(tinHat.health, tinHat.info->initialHealth) << type;
        DamageIn(0.0f);
        Remove(log);
    }
}

TEST_F(Neighbours, ABushIsWornBareAndGrowsAgainUpToItsFullSize)
{
    game.Place("PlimbberryBush", {c_besideTheRoad.x, 160.0f});
    EXPECT_EQ(DamageIn(2.0f), 20.0f);
    NextRound();
    EXPECT_EQ(DamageIn(2.0f), 10.0f);
    for (int round = 0; round < 16; ++round)
        NextRound();
    EXPECT_EQ(GetPierces(), std::vector{150});
}

TEST_F(Neighbours, ATinHatCostsABushAThornForEachLayer)
{
    game.Place("PlimbberryBush", {c_besideTheRoad.x, 160.0f});
    Wait(1.0f);
    game.Spawn("Lead", c_besideTheRoad.x).health = 5.0f;
    game.Step(3);
    EXPECT_EQ(GetPierces(), std::vector{17});
}

TEST_F(Neighbours, ASavedBushKeepsItsSizeAndCreepersAndANestItsBirds)
{
    CBaseTower& bush = game.Place("PlimbberryBushPro", {100.0f, 160.0f});
    CBaseTower& nest = game.Place("RadadactylPro", {300.0f, 60.0f});
    for (int round = 0; round < 3; ++round)
        NextRound();
    ASSERT_EQ(GetPierces(), (std::vector{50, 8, 8}));
    const SSavedTower saved[] = {SSavedTower::Capture(bush, game.systems), SSavedTower::Capture(nest, game.systems)};
    for (CBaseTower* tower : std::vector(game.systems.towerManager->GetObjects()))
        Remove(*tower);
    ASSERT_TRUE(GetPierces().empty());

    for (const SSavedTower& tower : saved)
        tower.Rebuild(game.systems, {}, nullptr);
    Wait(2.0f);
    EXPECT_EQ(GetPierces(), (std::vector{50, 8, 8}));
    EXPECT_EQ(game.systems.towerManager->GetTowerAt({300.0f, 60.0f}, true, false)->ChildTowers.size(), 3u);
}

TEST_F(Neighbours, AHornbillRestsAfterEightyPopsOrBetweenRounds)
{
    const CBaseTower& nest = game.Place("Radadactyl", c_besideTheRoad);
    Wait(1.0f);
    ASSERT_EQ(nest.ChildTowers.size(), 2u);
    nest.ChildTowers.front()->AddPops(79, nullptr);
    NextRound();
    nest.ChildTowers.front()->AddPops(79, nullptr);
    game.Step(2);
    EXPECT_EQ(nest.ChildTowers.size(), 2u);
    nest.ChildTowers.front()->AddPops(1, nullptr);
    Wait(4.0f);
    EXPECT_EQ(nest.ChildTowers.size(), 1u);
    Wait(2.0f);
    EXPECT_EQ(nest.ChildTowers.size(), 2u);
}

TEST_F(Neighbours, AFruitBatPicksTheCropAndAProThrowsAPeelForEachFruit)
{
    for (const auto& [type, peels] : {std::pair("BananaFarmer", 0u), {"BananaFarmerPro", 3u}})
    {
        game.EndRound();
        CBaseTower& tree = game.Place("BananaFarm", {240.0f, 80.0f});
        CBaseTower& bat = game.Place(type, c_besideTheRoad);
        const CEventCounter<CGiveMoneyEvent> fruit(game);
        game.StartRound(1);
        for (int second = 0; second < 25; ++second)
        {
            game.Spawn("Red", 270.0f);
            Wait(1.0f);
        }
        EXPECT_EQ(fruit.count, 3) << type;
        EXPECT_EQ(bat.GetWeapon(1) ? bat.GetWeapon(1)->ShotCount : 0, peels) << type;
        Remove(tree);
        Remove(bat);
    }
}

TEST(Bullfrog, TurnsToACrowdBehindItAndBlowsItBack)
{
    for (const auto& [type, blown, dazed] : {std::tuple("Tovanik", 8, 0), {"TovanikPro", 16, 16}})
    {
        CHeadlessGame game;
        game.StartEmptyRound();
        game.Place(type, c_besideTheRoad);
        for (int i = 0; i < 20; ++i)
            game.Spawn("Red", 215.0f);
        game.Step(c_aSecond);
        const auto count = [&](eStatusKind status)
        {
            return std::ranges::count_if(game.systems.plimbManager->GetObjects(),
                                         [=](const CPlimb* plimb) { return plimb->HasStatusEffect(status); });
        };
        EXPECT_EQ(count(STATUS_MOVE_TO_PATH), blown) << type;
        EXPECT_EQ(count(STATUS_DAZE), dazed) << type;
    }
}

TEST(Bullfrog, EvenSixHoldNoTinHatForEver)
{
    for (const auto& [type, levels] : {std::pair("Tovanik", ""), {"TovanikPro", ""}, {"BoomerangThrower", "B4"}})
    {
        CHeadlessGame game;
        game.StartEmptyRound();
        for (int i = 0; i < 6; ++i)
            PlaceUpgraded(game, type, levels, {200.0f + 14.0f * float(i), 125.0f});
        for (int i = 0; i < 5; ++i)
            game.Spawn("Lead");
        EXPECT_GT(game.StepUntil([&] { return game.CountPlimbs() == 0; }, 180 * c_aSecond), 0) << type;
    }
}
