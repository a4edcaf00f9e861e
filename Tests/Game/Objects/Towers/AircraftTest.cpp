/*
 * Flies aircraft over a firing range and checks where they are after counted steps of a sixtieth
 * of a second. Each aircraft is the child of a pad tower: placing the pad launches it, and selling
 * the pad takes it away. The first tests cover flight paths, pursuit and strafing. Those on
 * Redeploy begin with a tower already in the air and end the flight in different ways; whatever
 * happens, the tower must come out usable and the reserved ground free again.
 */
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/SavedTower.h"
#include "Tests/Support/FiringRangeTest.h"

namespace
{

class Aircraft : public CFiringRangeTest
{
protected:
    static constexpr CVec2 c_pad = {200.0f, 110.0f};

    // The extra keys come last in the aircraft's definition, so they can override one given
    // before: with "AircraftRadius": 0 the later of the two equal keys counts.
    void DefineAirfield(const std::string& keys = "")
    {
        game.DefineTower("HeliPilot", R"({"DefaultWeapons": [], "AircraftList": ["HeliPilotAircraft.tower"]})");
        game.DefineTower("HeliPilotAircraft",
                         R"({"IsAircraft": true, "DefaultWeapons": [], "AircraftSpeed": 100, "AircraftRadius": 100)" +
                             (keys.empty() ? "" : ", " + keys) + "}");
    }

    // The aircraft belongs to the pad that is placed here; the pad can be reached through
    // OwnerTower.
    CAircraft& Launch(const std::string& keys = "")
    {
        DefineAirfield(keys);
        return *game.Place("HeliPilot", c_pad).ChildTowers.at(0)->AsAircraft();
    }

    static float Gap(const CBaseTower& tower, CVec2 point) { return (tower.GetXY() - point).Length(); }

    // The trial tower lives only until the end of the statement and never enters play.
    bool IsFree(CVec2 point)
    {
        return game.systems.currentMap->CanPlaceTower(
            std::unique_ptr<CBaseTower>(game.Build("DiruRidaze", point)).get());
    }

    CAircraftManager& fleet = *game.systems.aircraftManager;
};

// Radius 100 makes two circles of radius 50, together 628.3 long. At 100 / 60 = 1.67 a step, that
// takes 377 steps.
TEST_F(Aircraft, FliesAnEightIn377Steps)
{
    CAircraft& plane = Launch();
    std::vector<CVec2> trace;
    float before = 0.0f;
    const auto lapIsOver = [&]
    {
        trace.push_back(plane.GetXY() - c_pad);
        // The distance along the path grows until a lap is complete and then starts again, so a
        // drop marks the end of the lap.
        return std::exchange(before, plane.PathDistance) > plane.PathDistance;
    };
    ASSERT_EQ(game.StepUntil(lapIsOver), 377);
    // A quarter of the first circle, its far point, the crossing in the middle, and the far point
    // of the second circle. The tolerance of 2 is little more than one step.
    for (const auto& [step, place] : {std::pair{47, CVec2(50, -50)}, {94, {0, -100}}, {188, {0, 0}}, {283, {0, 100}}})
        EXPECT_LT((trace[step] - place).Length(), 2.0f) << step;
    for (size_t i = 1; i < trace.size(); ++i)
        ASSERT_NEAR((trace[i] - trace[i - 1]).Length(), 100.0f / 60.0f, 0.05f) << i;
}

TEST_F(Aircraft, SteersOntoANewShapeWithoutAJump)
{
    CAircraft& plane = Launch();
    for (const int32_t shape : {FLIGHT_SHAPE_CIRCLE, FLIGHT_SHAPE_LYING_EIGHT, FLIGHT_SHAPE_UPRIGHT_EIGHT})
    {
        game.Step(60);
        plane.SetFlightPath(shape, false);
        // Twenty seconds to find the new path. No step may be longer than 5, three times the
        // normal pace, so the aircraft has to steer there instead of being set onto it.
        for (int step = 0; step < 1200; ++step)
        {
            const CVec2 before = plane.GetXY();
            game.Step();
            ASSERT_LT(Gap(plane, before), 5.0f) << shape;
        }
        EXPECT_TRUE(plane.IsOnPath) << shape;
    }
}

// A path without length must not spoil the position, for instance by a division by zero.
TEST_F(Aircraft, WithoutARadiusItStaysOnItsAnchor)
{
    CAircraft& plane = Launch(R"("AircraftRadius": 0)");
    game.Step(5);
    EXPECT_EQ(plane.GetXY(), c_pad);
}

TEST_F(Aircraft, ARouteOfItsOwnEndsIt)
{
    CAircraft& plane = Launch(R"("TerminateAtEndOfPath": true, "AircraftRadius": 1)");
    // Taken beforehand, since the aircraft is gone when the pad is checked.
    CBaseTower& pad = *plane.OwnerTower;
    plane.SetCustomFlightGraph({{0, 0}, {99, 0}});
    // The 99 units take 59.4 steps, thus 60 whole ones.
    EXPECT_EQ(game.StepUntil([&] { return fleet.AllTowers.empty(); }), 60);
    EXPECT_TRUE(pad.ChildTowers.empty());
    EXPECT_EQ(pad.RefCount, 1);
}

TEST_F(Aircraft, PatrolsAndFollowsThePointer)
{
    CAircraft& heli = Launch();
    heli.SetPatrol({{100, 50}, {300, 50}});
    heli.SetPathMode(FLIGHT_PATROL);
    for (const CVec2 end : {CVec2(100, 50), CVec2(300, 50), CVec2(100, 50)})
        EXPECT_GT(game.StepUntil([&] { return Gap(heli, end) < 20.0f; }, 200), 0);

    // Both modes get the same pointer, but only the following one may go to it; the locked one
    // hovers 15 off its pad.
    CInput::SPointer pointer;
    pointer.current = {50, 250};
    for (const auto& [mode, goal] :
         {std::pair{FLIGHT_LOCK_IN_PLACE, c_pad + CVec2(0, -15)}, {FLIGHT_FOLLOW_PLAYER, {50, 250}}})
    {
        heli.SetPathMode(mode);
        fleet.HandleFollowPointer(pointer);
        game.Step(300);
        EXPECT_LT(Gap(heli, goal), 1.0f);
    }
}

TEST_F(Aircraft, TwoWithOneGoalKeepApart)
{
    CAircraft& one = Launch(R"("InitialFlightMode": "LockInPlace")");
    CAircraft& other = *game.Place("HeliPilot", {300, 60}).ChildTowers.at(0)->AsAircraft();
    // Without some force between them, both would end on the same spot.
    other.SetFollowPoint(one.FollowPoint);
    game.Step(600);
    EXPECT_GT(Gap(one, other.GetXY()), 20.0f);
}

TEST_F(Aircraft, PursuesTheStrongestThatItSeesThroughItsLayers)
{
    // The weapon must be defined before Launch, because the aircraft names it among its default
    // weapons.
    game.DefineWeapon("HeliPilotAircraft", "MachineGun", R"({"Tasks": [)" + std::string(c_damage) + "]}");
    CAircraft& heli = Launch(R"("InitialFlightMode": "Pursuit", "DefaultWeapons": ["MachineGun.weapon"])");
    ApplyStatusEffect(STATUS_CAMO, game.Spawn("Pink", 200));
    game.Spawn("Blue", 350);
    game.Spawn("Green", 50);

    // Green gives three pops, one for each layer. Had the helicopter turned to Blue after the
    // first, it would have left the left edge before the third.
    ASSERT_GT(game.StepUntil([&] { return heli.PopCount == 3; }), 0);
    EXPECT_LT(heli.GetX(), 100.0f) << "it stayed with the first until nothing was left of it";
    EXPECT_EQ(heli.OwnerTower->PopCount, 3u);
    // Blue falls as well in this time; the camouflaged Pink remains, although it started closest
    // to the pad.
    game.Step(600);
    EXPECT_EQ(game.CountPlimbs(), 1u);
}

TEST_F(Aircraft, StrafesUntilNoTargetIsLeft)
{
    // The plane has no weapon, so the plimb outlives the passes until the test itself pops it.
    CAircraft& plane = Launch();
    CPlimb& plimb = game.Spawn("Red", 100);
    plane.HasStrafingRun = true;
    // The flag is set after the launch, so the aircraft has to start over with it.
    plane.ResetAircraft();
    for (const CVec2 point : {plimb.GetXY(), c_pad, plimb.GetXY()})
        ASSERT_GT(game.StepUntil([&] { return !plane.IsInPlay || Gap(plane, point) < 8.0f; }, 600), 0);
    plimb.Damage(1.0f, DAMAGE_NONE);
    // It needs more than 10 steps to leave, so it does not vanish on the spot when its target is
    // gone.
    EXPECT_GT(game.StepUntil([&] { return fleet.AllTowers.empty(); }, 600), 10);
}

// Starts each test with the cargo picked up and on its way to c_dropPoint. The helicopter and the
// cargo are members, so both stand before SetUp gives the order. The asserts before the first step
// show that the order at once locks the tower's upgrades and reserves the ground at its goal.
class Redeploy : public Aircraft
{
protected:
    static constexpr CVec2 c_dropPoint = {330.0f, 60.0f};

    void SetUp() override
    {
        heli.StartRedeploy(cargo.UniqueId, c_dropPoint);
        ASSERT_FALSE(cargo.CanUpgradeInMenu);
        ASSERT_FALSE(IsFree(c_dropPoint));
        ASSERT_GT(game.StepUntil([&] { return !cargo.IsActive; }), 0);
    }

    CAircraft& heli = Launch(R"("InitialFlightMode": "LockInPlace")");
    CBaseTower& cargo = PlaceOnRoad("");
};

TEST_F(Redeploy, CarriesATower)
{
    // The whole flight counts as one move, told from the place where the tower stood before.
    CEventCounter<CTowerMovedEvent> moves(game, [](const auto& event)
                                          { EXPECT_TRUE(event.ByAircraft && event.PreviousX == 50.0f); });
    game.Step(600);
    EXPECT_EQ(moves.count, 1);
    EXPECT_EQ(cargo.GetXY(), c_dropPoint);
    EXPECT_TRUE(cargo.IsActive && cargo.CanUpgradeInMenu);
    EXPECT_EQ(heli.FlightMode, FLIGHT_LOCK_IN_PLACE);
}

TEST_F(Redeploy, TheTowerIsSoldOnTheWay)
{
    // Long enough to be under way, too short to arrive; the sale has to cancel the order and give
    // the ground back.
    game.Step(40);
    game.Sell(cargo);
    game.Step();
    EXPECT_EQ(heli.FlightMode, FLIGHT_LOCK_IN_PLACE);
    EXPECT_TRUE(IsFree(c_dropPoint));
}

TEST_F(Redeploy, ThePadIsSoldOnTheWay)
{
    game.Sell(*heli.OwnerTower);
    game.Step(2);
    EXPECT_TRUE(cargo.IsActive && cargo.CanUpgradeInMenu);
    EXPECT_TRUE(IsFree(c_dropPoint));
    // The pad and its helicopter are gone, and the tower that was carried is the only one left.
    EXPECT_EQ(towers.AllTowers, std::vector{&cargo});
}

TEST_F(Redeploy, ASecondPorterTakesOver)
{
    constexpr CVec2 c_elsewhere = {60.0f, 260.0f};
    CAircraft& second = *game.Place("HeliPilot", {400.0f, 60.0f}).ChildTowers.at(0)->AsAircraft();
    // The later order wins: the first goal is given up and its ground becomes free.
    second.StartRedeploy(cargo.UniqueId, c_elsewhere);
    game.Step(900);
    EXPECT_EQ(cargo.GetXY(), c_elsewhere);
    EXPECT_TRUE(cargo.IsActive && cargo.CanUpgradeInMenu);
    EXPECT_TRUE(IsFree(c_dropPoint));
}

// The partner's helicopter may have been quicker, and has put the tower down before the same order reached it.
TEST_F(Redeploy, InCoopAnotherOrderSetsTheTowerDownWhereItWasToGo)
{
    game.screen.isCoop = true;
    // The sale of the pad must be the last order, since the helicopter goes with it.
    const std::function<void()> orders[] = {[&] { heli.SetPathMode(FLIGHT_PURSUIT); },
                                            [&] { heli.StartRedeploy(PlaceBystander(c_stand).UniqueId, c_stand); },
                                            [&] { game.Sell(*heli.OwnerTower); }};
    for (const auto& order : orders)
    {
        // Back to the start for each order, as the last round left the cargo at its goal.
        cargo.SetXY(c_stand);
        heli.StartRedeploy(cargo.UniqueId, c_dropPoint);
        order();
        // One step is far too short for the flight, so the tower must have been set down directly.
        game.Step();
        EXPECT_EQ(cargo.GetXY(), c_dropPoint);
        EXPECT_TRUE(cargo.IsActive && cargo.CanUpgradeInMenu);
    }
}

TEST_F(Redeploy, ATowerThatIsSavedOnTheWayStaysUpgradable)
{
    // The lock belongs to the flight, not to the tower. If it were saved, the loaded tower would
    // have no porter to lift it. A missing value counts as upgradable.
    EXPECT_TRUE(SSavedTower::Capture(cargo, game.systems).CanUpgradeInMenu.value_or(true));
}

TEST_F(Aircraft, SharesTheFateOfATowerThatIsNotInPlayYet)
{
    DefineAirfield();
    CBaseTower* cancelled = game.Build("HeliPilot", c_pad);
    CBaseTower* built = game.Build("HeliPilot", c_pad);
    ASSERT_EQ(fleet.PreviewTowers.size(), 2u);

    // Discarding a pad that was never placed must take its own aircraft along and leave the other
    // one.
    towers.DiscardTower(cancelled);
    EXPECT_EQ(fleet.PreviewTowers, built->ChildTowers);
    towers.AddDeferredTower(built);
    towers.AddDeferredNow = true;
    game.Step();
    EXPECT_TRUE(fleet.PreviewTowers.empty());
    EXPECT_EQ(fleet.GetObjects(), built->ChildTowers);
}

} // namespace
