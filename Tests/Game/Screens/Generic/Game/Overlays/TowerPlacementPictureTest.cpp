#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/IO/Input.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Screens/Screens.h"
#include "Tests/Game/Screens/Generic/Game/Overlays/PlayedGameFixture.h"
#include "Tests/Support/PartnerMessages.h"

namespace
{

class TowerPlacement : public PlayedGame, protected CObserver<CTowerPlacementDone>
{
protected:
    void SetUp() override
    {
        PlayedGame::SetUp();
        Subscribe(systems->eventManager);
        Cash() = 5000.0;
    }

    // As the bar does it, in the middle of a drag or after a click.
    void PickUp(const std::string& type, bool drag = true)
    {
        const CVec2 start = {508.0f, 380.0f};
        MoveTo(start);
        if (drag)
            Drag(start, start);
        STowerPlacementData placement;
        placement.towerName = type;
        placement.position = start;
        Open("TowerPlacementScreen", placement);
    }

    void HandleEvent(const CTowerPlacementDone& done) override { attempts.push_back(done.Placed); }

    static constexpr CVec2 c_corner = {18.0f, 302.0f}; // the tick, or the bin

    std::vector<bool> attempts;
};

} // namespace

TEST_F(TowerPlacement, TheRangeIsRedWhereTheTowerMayNotStandAndNothingIsPlacedThere)
{
    Place("DiruRidaze", c_grass[2]);
    PickUp("DiruRidaze");
    const auto isRedAt = [this](CVec2 point)
    {
        const CVec2 inRange = point + CVec2(0.0f, -30.0f);
        MoveTo({400.0f, 290.0f});
        const CRGBA ground = ColourAt(inRange);
        MoveTo(point);
        const CRGBA tinted = ColourAt(inRange);
        EXPECT_LT(tinted.g, ground.g - 20);
        return tinted.r >= ground.r;
    };
    EXPECT_FALSE(isRedAt(c_grass[0]));
    EXPECT_TRUE(isRedAt(c_grass[2]));
    EXPECT_TRUE(isRedAt(c_road));
    Release(c_road);
    EXPECT_TRUE(attempts.empty());

    Drag(c_road, c_grass[0]);
    Release(c_grass[0]);
    ASSERT_EQ(Towers().size(), 2u);
    EXPECT_EQ(attempts, std::vector{true});
    const int32_t paid = systems->towerManager->GetTowerAt(c_grass[0], true, true)->MoneySpent;
    EXPECT_GT(paid, 0);
    EXPECT_EQ(Cash(), 5000.0 - paid);
    EXPECT_FALSE(IsOpen("TowerPlacementScreen"));
}

TEST_F(TowerPlacement, ShiftPlacesMoreAsFarAsTheRulesAllowAndFreeTowersGoFirst)
{
    systems->profile->ControlScheme = CONTROL_SCHEME_MOUSE;
    systems->gameRules->maxNumberOfEachTower = 3;
    systems->currentGame->AddInventoryTower(TOWER_DIRU_RIDAZE);
    systems->profile->AddTowerToInventory(TOWER_DIRU_RIDAZE);
    PickUp("DiruRidaze", false);
    systems->input->SpecialKeyDown(KEY_SHIFT);

    Click(c_grass[0]);
    EXPECT_EQ(systems->currentGame->GetInventoryAmount(TOWER_DIRU_RIDAZE), 0);
    EXPECT_EQ(systems->profile->GetTowerInventoryAmount(TOWER_DIRU_RIDAZE), 1u);
    Click(c_grass[1]);
    EXPECT_EQ(Cash(), 5000.0);
    EXPECT_TRUE(IsOpen("TowerPlacementScreen"));
    Click(c_grass[2]);
    EXPECT_LT(Cash(), 5000.0);
    EXPECT_EQ(Towers().size(), 3u);
    EXPECT_FALSE(IsOpen("TowerPlacementScreen"));
}

TEST_F(TowerPlacement, SpaceTakesAHoveringTowersPlaceButNotInTheMiddleOfItsClick)
{
    systems->profile->ControlScheme = CONTROL_SCHEME_MOUSE;
    PickUp("DiruRidaze", false);
    Drag(c_grass[0], c_grass[0]);
    Key(KEY_SPACE);
    Release(c_grass[0]);
    EXPECT_EQ(attempts, std::vector{true});
    EXPECT_FALSE(systems->roundManager->running);

    PickUp("DiruRidaze", false);
    Key(KEY_SPACE);
    EXPECT_EQ(attempts, (std::vector{true, false}));
    EXPECT_TRUE(systems->roundManager->running);
}

TEST_F(TowerPlacement, EveryWayOfGivingUpLeavesNothingBehind)
{
    const std::function<void()> ways[] = {[&] { Key(KEY_ESCAPE); }, [&] { MoveTo(c_onTheBar); }, [&] { Cash() = 0.0; }};
    for (const auto& giveUp : ways)
    {
        attempts.clear();
        PickUp("ZevivuZev"); // it brings a plane
        MoveTo(c_grass[2]);
        giveUp();
        Release(c_grass[2]);
        EXPECT_EQ(attempts, std::vector{false});
        EXPECT_FALSE(IsOpen("TowerPlacementScreen"));
        EXPECT_FALSE(screen->m_paused);
        for (const CTowerManager* towers :
             {systems->towerManager, static_cast<CTowerManager*>(systems->aircraftManager)})
            EXPECT_TRUE(towers->AllTowers.empty() && towers->PreviewTowers.empty());
    }
}

TEST_F(TowerPlacement, APopupTakesTheTowerOutOfTheHandAndAHintDoesNot)
{
    const std::string hint = "HintsPopup";
    ASSERT_TRUE(runner.WaitForScreenToClose(hint)) << runner.GetError(); // the game's first
    PickUp("DiruRidaze");
    MoveTo(c_grass[0]);
    screen->m_popUpQueue.Push(CHintEvent(1));
    ASSERT_TRUE(runner.WaitForScreen(hint)) << runner.GetError();
    Release(c_grass[0]);
    EXPECT_EQ(attempts, std::vector{true});
    ASSERT_TRUE(runner.WaitForScreenToClose(hint)) << runner.GetError();

    PickUp("DiruRidaze");
    MoveTo(c_grass[1]);
    systems->eventManager->SendEvent(CTipPopupEvent(TIP_FREEPLAY));
    runner.Step(3);
    EXPECT_EQ(attempts, (std::vector{true, false}));
}

TEST_F(TowerPlacement, NoTowerGoesUnderTheOpenPanelAgainstABoss)
{
    const CVec2 panelButton = {420.0f, 20.0f};
    const CVec2 place = {421.0f, 43.0f};
    const CVec2 hearts = {26.0f, 20.0f};
    screen->m_packet.gameType = eGameType::Boss;
    screen->RestartGame();
    runner.Step(60);
    const auto putDown = [&](CVec2 point)
    {
        PickUp("DiruRidaze");
        MoveTo(point);
        Release(point);
    };
    Click(panelButton);
    runner.Step(60);
    putDown(place);
    EXPECT_TRUE(attempts.empty());
    Click(panelButton); // which answers, although the tower lies beside it
    runner.Step(60);
    EXPECT_EQ(attempts, std::vector{false});
    putDown(place);
    EXPECT_EQ(attempts, (std::vector{false, true}));

    putDown(c_road);
    Click(hearts);
    EXPECT_TRUE(IsOpen("InfoBoxPopUp"));
    EXPECT_EQ(Towers().size(), 1u);
}

TEST_F(TowerPlacement, WhileOneLiesRefusedAClickOnAnotherTowerIsForThatAndADragFromItIsNot)
{
    const CVec2 place = c_grass[0];
    const CBaseTower& tower = Place("DiruRidaze", place);
    const auto refuse = [&](CVec2 point)
    {
        PickUp("DiruRidaze");
        MoveTo(point);
        Release(point);
    };
    refuse(c_road);
    const CBaseTower& ghost = *systems->towerManager->PreviewTowers[0];
    const float before = ghost.GetX();
    Drag(place, place + CVec2(40.0f, 0.0f));
    Release(place + CVec2(40.0f, 0.0f));
    ASSERT_TRUE(attempts.empty());
    EXPECT_EQ(ghost.GetX(), before + 10.0f); // a quarter of the way
    Click(place);
    EXPECT_EQ(attempts, std::vector{false});
    EXPECT_TRUE(tower.IsSelected && IsOpen("TowerUpgradeScreen"));
    EXPECT_EQ(Cash(), 5000.0);

    refuse(place - CVec2(3.0f, 0.0f));
    Click(place + CVec2(30.0f, 0.0f)); // nearer to the tower, but there is room
    EXPECT_EQ(attempts, (std::vector{false, true}));
}

TEST_F(TowerPlacement, ARestartTakesTheGhostAlong)
{
    PickUp("ZevivuZev");
    MoveTo(c_grass[0]);
    screen->RestartGame();
    Release(c_grass[0]);
    EXPECT_TRUE(Towers().empty());
    EXPECT_TRUE(systems->towerManager->PreviewTowers.empty());
}

TEST_F(TowerPlacement, AnImmediateTowerNeedsAFreeOne)
{
    systems->currentGame->AddInventoryTower(TOWER_DIRU_RIDAZE);
    STowerPlacementData placement;
    placement.towerName = "DiruRidaze";
    placement.position = c_grass[0];
    placement.placeImmediately = true;
    screen->OpenOverlay("TowerPlacementScreen", &placement);
    screen->OpenOverlay("TowerPlacementScreen", &placement);
    ASSERT_TRUE(runner.WaitForScreenToClose("TowerPlacementScreen")) << runner.GetError();
    EXPECT_EQ(Towers().size(), 1u);
    EXPECT_EQ(Cash(), 5000.0);
}

TEST_F(TowerPlacement, InCoopATowerWaitsForItsMomentAndOnlyOnItsOwnHalf)
{
    PretendConnection(*systems->networkQueue);
    screen->m_packet.coop = true;
    screen->m_coopHalfShade = std::make_unique<CColouredQuad>(334.0f, 160.0f, 222.0f, 320.0f);
    screen->m_coopHalfText = std::make_unique<CTextObject>();
    const CVec2 partnersGrass = {290.0f, 230.0f};
    PickUp("DiruRidaze");
    MoveTo(partnersGrass);
    Release(partnersGrass);
    EXPECT_TRUE(attempts.empty());
    EXPECT_GT(screen->m_coopHalfShade->GetColour().a, 0);

    Drag(partnersGrass, c_grass[0]);
    Release(c_grass[0]);
    EXPECT_EQ(systems->towerManager->PendingTowers.size(), 1u);
    EXPECT_EQ(screen->m_coopHalfShade->GetColour().a, 0);
    ASSERT_TRUE(systems->towerManager->PendingTowers[0].Tower->IsSelected);
    Key(KEY_ESCAPE);
    runner.Step(20);
    ASSERT_EQ(Towers().size(), 1u);
    EXPECT_FALSE(Towers()[0]->IsSelected);
}

TEST_F(TowerPlacement, AHeapComesAloneAndAMortarAsksForItsTarget)
{
    PickUp("RoadSpikes");
    MoveTo(c_road);
    Release(c_road);
    Click(c_road + CVec2(20.0f, 0.0f));
    EXPECT_EQ(attempts, std::vector{true}) << "one heap, and the click buys no other";
    Key(KEY_ESCAPE);

    PickUp("MortarTower");
    MoveTo(c_grass[0]);
    Release(c_grass[0]);
    EXPECT_TRUE(IsOpen("ManualTargetScreen"));
}

TEST_F(TowerPlacement, WithALuckyBurrNotEveryBushIsTwiceAsLarge)
{
    systems->profile->SetLabItem("DoublePierce", true);
    systems->profile->GetLabEntry("DoublePierce") = 1.0f;
    systems->profile->AddTowerToInventory(TOWER_PLIMBBERRY_BUSH);
    PickUp("PlimbberryBush");
    MoveTo(c_road);
    EngineSeed(10000); // the game's own comes from the clock, and now and then makes the first bush a lucky one
    Release(c_road);
    ASSERT_EQ(Towers().size(), 1u);
    std::vector<CWeaponTask*> bushes;
    Towers()[0]->GetWeapon(0)->CollectTasksOfType(TASK_PROJECTILE, bushes);
    ASSERT_EQ(bushes.size(), 1u);
    EXPECT_EQ(static_cast<CProjectile*>(bushes[0])->NumPersists, 20);
}

TEST_F(TowerPlacement, WithTheTouchSchemeTheTickPlaces)
{
    systems->profile->ControlScheme = CONTROL_SCHEME_TOUCH;
    constexpr int c_finger = 0;
    const auto touch = [&](CVec2 from, CVec2 to)
    {
        systems->input->TouchBegan(0, from.x, from.y, 0, c_finger, 1.0f);
        runner.Step(2);
        systems->input->TouchMoved(0, to.x, to.y, 0, c_finger, 1.0f);
        runner.Step(2);
        systems->input->TouchEnded(0, to.x, to.y, 0, c_finger);
        runner.Step(2);
    };
    touch(c_road, c_road);
    STowerPlacementData placement;
    placement.towerName = "DiruRidaze";
    placement.position = c_grass[0];
    Open("TowerPlacementScreen", placement);
    runner.Step();
    touch({300.0f, 50.0f}, {340.0f, 50.0f}); // far from the ghost: a quarter of the way
    EXPECT_TRUE(Towers().empty());

    touch(c_corner, c_corner);
    ASSERT_EQ(Towers().size(), 1u);
    EXPECT_EQ(Towers()[0]->GetXY(), c_grass[0] + CVec2(10.0f, 0.0f));
}

TEST_F(TowerPlacement, OnANarrowPhoneTheBinTakesATowerBack)
{
    CScreenSettings& settings = CScreenSettings::GetInstance();
    const CScreenSettings before = settings;
    settings.desktopLayout = PARADIGM_PHONE;
    settings.contentScale = 2.0f;
    PickUp("DiruRidaze");
    MoveTo(c_corner);
    settings = before;
    EXPECT_EQ(attempts, std::vector{false});
}
