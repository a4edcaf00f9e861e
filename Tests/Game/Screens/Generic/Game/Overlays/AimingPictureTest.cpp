#include "Tests/Game/Screens/Generic/Game/Overlays/PlayedGameFixture.h"

#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/FireAbilityWeapon.h"
#include "Game/Objects/Weapons/Weapon.h"

namespace
{

class Aiming : public PlayedGame
{
protected:
    CBaseTower& PlaceUpgraded(const std::string& type, CVec2 point, int levelB)
    {
        CBaseTower& tower = Place(type, point);
        for (int level = 0; level < levelB; ++level)
            systems->towerManager->UpgradeTower(&tower, UPGRADE_PATH_B, false);
        return tower;
    }

    static CWeapon& FindWeapon(const CBaseTower& tower, uint32_t type)
    {
        const auto isIt = [type](const auto& slot) { return slot->GetWeapon() && slot->GetWeapon()->Type == type; };
        return *(*std::ranges::find_if(tower.WeaponSlots, isIt))->GetWeapon();
    }

    void Use(CWeapon& ability, const std::string& overlay)
    {
        if (!systems->roundManager->running)
            screen->RequestStartRound();
        runner.Step(2);
        ability.ResetToReady();
        ASSERT_TRUE(FireAbilityWeapon(&ability, *systems));
        ASSERT_TRUE(runner.WaitForScreen(overlay)) << runner.GetError();
    }

    void ExpectEscapeToClose(const std::string& overlay)
    {
        ASSERT_TRUE(IsOpen(overlay));
        Key(KEY_ESCAPE);
        EXPECT_FALSE(IsOpen(overlay));
        EXPECT_FALSE(screen->m_paused);
    }

    static bool IsNear(CVec2 a, CVec2 b) { return (a - b).LengthSquared() < 4.0f; }

    static constexpr CVec2 c_farCorner = {400.0f, 30.0f};
};

} // namespace

TEST_F(Aiming, AMortarIsAimedByAClickAndKeepsItsPointOnEscape)
{
    CBaseTower& mortar = Place("MortarTower", c_grass[0]);
    Select(mortar);
    Press("SetManualTarget");
    Click(c_road);
    EXPECT_TRUE(IsNear(mortar.TargetPoint, c_road));

    Key(KEY_TAB);
    MoveTo(c_farCorner);
    ExpectEscapeToClose("ManualTargetScreen");
    EXPECT_TRUE(IsNear(mortar.TargetPoint, c_road));
    EXPECT_TRUE(IsOpen("TowerUpgradeScreen"));

    Key(KEY_TAB);
    mortar.IsExpired = true;
    runner.Step(3);
    EXPECT_FALSE(IsOpen("ManualTargetScreen") || IsOpen("TowerUpgradeScreen"));
}

TEST_F(Aiming, ABankPaysTwiceWhatItHolds)
{
    CBaseTower& bank = PlaceUpgraded("BananaFarm", c_grass[2], 3);
    FindWeapon(bank, WEAPON_MONKEY_BANK).HeldMoney = 300;
    Cash() = 0.0;
    Select(bank);
    Press("CollectBalance");
    Press("CollectBalance");
    EXPECT_EQ(Cash(), 600.0);

    FindWeapon(bank, WEAPON_MONKEY_BANK).HeldMoney = 300;
    const uint32_t price = systems->gameRules->GetSalePrice(bank);
    Press("Sell");
    EXPECT_EQ(Cash(), 1200.0 + price);
}

TEST_F(Aiming, APlaneStepsRoundItsThreeShapes)
{
    const CBaseTower& field = Place("ZevivuZev", c_grass[2]);
    CAircraft& plane = *field.ChildTowers.at(0)->AsAircraft();
    plane.SetFlightPath(FLIGHT_SHAPE_UPRIGHT_EIGHT, true);
    Select(field);
    Press("PrevFlightMode");
    EXPECT_EQ(plane.FlightPathIndex, FLIGHT_SHAPE_CIRCLE);
    Press("NextFlightMode");
    EXPECT_EQ(plane.FlightPathIndex, FLIGHT_SHAPE_UPRIGHT_EIGHT);
}

TEST_F(Aiming, AHelicopterIsGivenAPointOrAPatrolAndTheArrowsWorkMeanwhile)
{
    const CBaseTower& pad = Place("HeliPilot", c_grass[2]);
    CAircraft& helicopter = *pad.ChildTowers.at(0)->AsAircraft();
    helicopter.AvailableFlightModes = {FLIGHT_FOLLOW_PLAYER, FLIGHT_LOCK_IN_PLACE, FLIGHT_PATROL};
    const CVec2 previousArrow = {65.0f, 372.0f};
    const CVec2 nextArrow = {191.0f, 372.0f};
    Select(pad);
    Click(nextArrow);
    Click(c_road);
    EXPECT_EQ(helicopter.FlightMode, FLIGHT_LOCK_IN_PLACE);
    EXPECT_TRUE(IsNear(helicopter.FollowPoint, c_road));

    Click(nextArrow);
    Click(previousArrow);
    EXPECT_EQ(helicopter.FlightMode, FLIGHT_LOCK_IN_PLACE);
    ExpectEscapeToClose("AircraftPathScreen");

    Click(nextArrow);
    Click(c_road);
    Click({5.0f, 100.0f}); // too near the edge
    Click(c_farCorner);
    EXPECT_EQ(helicopter.FlightMode, FLIGHT_PATROL);
    EXPECT_TRUE(IsNear(helicopter.Patrol.PatrolPointA, c_road) && IsNear(helicopter.Patrol.PatrolPointB, c_farCorner));
    EXPECT_FALSE(IsOpen("AircraftPathScreen"));
}

TEST_F(Aiming, AnOverclockGoesToTheNearestTowerOrIsGivenBack)
{
    CWeapon& overclock = FindWeapon(PlaceUpgraded("MonkeyEngineer", c_grass[2], 4), WEAPON_OVERCLOCK);
    const CBaseTower& farther = Place("DiruRidaze", c_grass[0]);
    const CBaseTower& nearer = Place("DiruRidaze", c_grass[1]);
    EXPECT_FALSE(FireAbilityWeapon(&overclock, *systems));
    Use(overclock, "TowerTargetScreen");
    Click(c_farCorner);
    ExpectEscapeToClose("TowerTargetScreen");
    EXPECT_EQ(overclock.State, WEAPON_STATE_READY);

    Use(overclock, "TowerTargetScreen");
    Click(c_grass[1] - CVec2(15.0f, 0.0f));
    EXPECT_FALSE(IsOpen("TowerTargetScreen"));
    EXPECT_EQ(overclock.State, WEAPON_STATE_COOLDOWN);
    EXPECT_LT(nearer.GetWeapon(0)->GetCooldownDuration(), farther.GetWeapon(0)->GetCooldownDuration());
}

TEST_F(Aiming, ARedeployCarriesATowerToAValidSpotOrIsGivenBack)
{
    CBaseTower& pad = PlaceUpgraded("HeliPilot", c_grass[2], 3);
    const CAircraft& helicopter = *pad.ChildTowers.at(0)->AsAircraft();
    CWeapon& redeploy = FindWeapon(helicopter, WEAPON_REDEPLOY);
    const CBaseTower& passenger = Place("DiruRidaze", c_grass[0]);
    const CBaseTower& farm = Place("BananaFarm", c_farCorner);
    const std::string overlay = "InGameTowerSelectionScreen";

    Use(redeploy, overlay);
    ExpectEscapeToClose(overlay);
    EXPECT_EQ(redeploy.State, WEAPON_STATE_READY);
    Use(redeploy, overlay);
    Click(farm.GetXY());
    EXPECT_FALSE(IsOpen(overlay));
    EXPECT_EQ(redeploy.State, WEAPON_STATE_READY);

    Use(redeploy, overlay);
    Click(c_grass[0]);
    Drag(c_grass[0], c_grass[1]);
    Release(c_road); // in full swing
    EXPECT_TRUE(IsOpen(overlay));
    Drag(c_grass[0], c_road);
    Release(c_grass[1]);
    EXPECT_EQ(passenger.GetXY(), c_grass[0]);
    EXPECT_EQ(helicopter.RedeployOrder.RedeployTowerId, passenger.UniqueId);
    EXPECT_TRUE(IsNear(helicopter.RedeployOrder.DropPoint, c_grass[1]));
    EXPECT_EQ(redeploy.State, WEAPON_STATE_COOLDOWN);

    Use(redeploy, overlay);
    pad.IsExpired = true;
    runner.Step(5);
    EXPECT_FALSE(IsOpen(overlay));
}

TEST_F(Aiming, APopupEndsTheAimingAndTakesTheClicks)
{
    CWeapon& overclock = FindWeapon(PlaceUpgraded("MonkeyEngineer", c_grass[2], 4), WEAPON_OVERCLOCK);
    CAircraft& helicopter = *PlaceUpgraded("HeliPilot", c_grass[0], 3).ChildTowers.at(0)->AsAircraft();
    CWeapon& redeploy = FindWeapon(helicopter, WEAPON_REDEPLOY);
    SManualTargetData target;
    target.tower = &Place("MortarTower", c_grass[1]);
    SAircraftPathData path;
    path.aircraft = &helicopter;
    const std::pair<std::string, std::function<void(const std::string&)>> overlays[] = {
        {"TowerTargetScreen", [&](const std::string& overlay) { Use(overclock, overlay); }},
        {"InGameTowerSelectionScreen", [&](const std::string& overlay) { Use(redeploy, overlay); }},
        {"ManualTargetScreen", [&](const std::string& overlay) { Open(overlay, target); }},
        {"AircraftPathScreen", [&](const std::string& overlay) { Open(overlay, path); }}};
    for (const auto& [overlay, open] : overlays)
    {
        open(overlay);
        systems->eventManager->SendEvent(CTipPopupEvent(TIP_FREEPLAY));
        ASSERT_TRUE(runner.WaitForScreen("TipsPopup") && runner.PressButton("Ok") &&
                    runner.WaitForScreenToClose("TipsPopup"))
            << overlay << ": " << runner.GetError();
        EXPECT_FALSE(IsOpen(overlay));
    }
    EXPECT_EQ(overclock.State, WEAPON_STATE_READY);
    EXPECT_EQ(redeploy.State, WEAPON_STATE_READY);
}
