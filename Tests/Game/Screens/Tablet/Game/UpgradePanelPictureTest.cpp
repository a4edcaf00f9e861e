/*
 * Checks the panel that upgrades, retargets and sells a selected tower. SetUp places and selects
 * one tower after the base fixture has its game running, so each test begins with the panel open.
 * The tests then press buttons, keys or places on the map and read the tower's fields, the cash
 * and the upgrade states that the panel reports. Two of them call the panel directly where timing
 * matters, and one tests the sliding info box without a panel.
 */
#include "Tests/Game/Screens/Generic/Game/Overlays/PlayedGameFixture.h"

#include "Framework/IO/Input.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/UI/Hud/TowerUpgradeInfoBox.h"
#include "Game/Screens/Tablet/Game/TowerUpgradeScreen_Tablet.h"

namespace
{

using enum eUpgradeButtonState;

class UpgradePanel : public PlayedGame
{
protected:
    void SetUp() override
    {
        PlayedGame::SetUp();
        // With ranks bypassed and ample cash, an upgrade is barred only by the rule that a test
        // sets up.
        systems->profile->BypassRanks = true;
        Cash() = 100000.0;
        tower = &Place("DiruRidaze", c_grass[0]);
        Select(*tower);
    }

    CTowerUpgradeScreen_Tablet& Panel()
    {
        return dynamic_cast<CTowerUpgradeScreen_Tablet&>(*screen->FindChildByName("TowerUpgradeScreen"));
    }

    // Points to a tower that the game holds. The tests stop reading it once the tower has been
    // sold or the game restarted.
    CBaseTower* tower = nullptr;
};

} // namespace

TEST_F(UpgradePanel, OnlyOnePathPassesItsSecondUpgrade)
{
    // Brings both paths to 2, where either may still go on. The comma then takes path A to 3,
    // which caps path B at 2, so the full stop buys nothing and the next comma completes path A at
    // 4.
    for (const char* button : {"FirstUpgrade", "SecondUpgrade", "FirstUpgrade", "SecondUpgrade"})
        Press(button);
    EXPECT_EQ(Panel().GetUpgradeState(UPGRADE_PATH_B), CanBuy);
    Key(',');
    EXPECT_EQ(Panel().GetUpgradeState(UPGRADE_PATH_B), Capped);
    Key('.');
    Key(',');
    EXPECT_EQ(Panel().GetUpgradeState(UPGRADE_PATH_A), Complete);
    EXPECT_EQ(std::pair(tower->UpgradePathA, tower->UpgradePathB), std::pair(4, 2));
    // The cash has fallen by just what the tower records as spent, so the refused key cost
    // nothing.
    EXPECT_EQ(Cash(), 100000.0 - tower->MoneySpent);
}

TEST_F(UpgradePanel, RankExperienceAndCashBarAnUpgradeInThatOrder)
{
    CPlayerProfileV1& player = *systems->profile;
    player.BypassRanks = false;
    player.Rank = 0;
    Cash() = 0.0;
    // Rank, experience and cash are all missing here, and the rank is what gets reported. Each
    // step below removes one bar and so uncovers the next.
    EXPECT_EQ(Panel().GetUpgradeState(UPGRADE_PATH_A), RankLocked);
    player.Rank = 1;
    EXPECT_EQ(Panel().GetUpgradeState(UPGRADE_PATH_A), XPLocked);
    player.Levels.Towers[tower->Type] = systems->towerFactory->GetTowerInfo(tower->Type)->upgradeGateways[0][0].xp;
    systems->currentGame->GameType = eGameType::Challenge;
    EXPECT_EQ(Panel().GetUpgradeState(UPGRADE_PATH_A), CannotAfford);
    // In the sandbox the missing cash no longer counts, and the key buys the upgrade.
    systems->currentGame->Mode = eGameMode::Sandbox;
    runner.Step();
    Key(',');
    EXPECT_EQ(tower->UpgradePathA, 1);
}

TEST_F(UpgradePanel, TwoKeysInOneFrameBuyWhatTheCashCovers)
{
    const auto& prices = systems->towerFactory->GetTowerInfo(tower->Type)->upgradePrices;
    // Enough for the dearer of the two first upgrades, so either key could buy alone, but not
    // both.
    Cash() = systems->gameRules->GetUpgradeCost(*tower, std::max(prices[0][0], prices[1][0]));
    runner.Step();
    // Both keys go straight to the input and are handled by a single ProcessInput call. The price
    // must be checked again for the second key, after the first has spent its cash.
    systems->input->CharKeyDown(',');
    systems->input->CharKeyDown('.');
    Panel().ProcessInput(g_GameTime);
    EXPECT_EQ(tower->UpgradePathA + tower->UpgradePathB, 1);
}

TEST_F(UpgradePanel, TheLastUpgradeThatAsksFirstIsPricedAgainAtTheAnswer)
{
    systems->towerFactory->GetTowerInfo(tower->Type)->confirmLevel4FirstUpgrade = true;
    // Three keys buy levels 1 to 3; the fourth only opens the question.
    for (int level = 0; level < 4; ++level)
        Key(',');
    ASSERT_TRUE(runner.WaitForScreen("GenericConfirmationScreen")) << runner.GetError();
    // The cash goes while the question is open. A yes must then buy nothing and leave the 1.0
    // untouched.
    Cash() = 1.0;
    Press("GenericConfirmYes");
    ASSERT_TRUE(runner.WaitForScreenToClose("GenericConfirmationScreen")) << runner.GetError();
    EXPECT_EQ(tower->UpgradePathA, 3);
    EXPECT_EQ(Cash(), 1.0);

    Cash() = 100000.0;
    Press("FirstUpgrade");
    Press("GenericConfirmYes");
    ASSERT_TRUE(runner.WaitForScreenToClose("GenericConfirmationScreen")) << runner.GetError();
    EXPECT_EQ(tower->UpgradePathA, 4);
}

TEST_F(UpgradePanel, TargetModesWrapBothWays)
{
    // The tower starts at the first mode, so stepping back wraps to strong, the last in the list,
    // and Tab steps forward again to first.
    Press("PrevTargetMode");
    EXPECT_EQ(tower->TargetMode, TARGET_STRONG);
    Key(KEY_TAB);
    EXPECT_EQ(tower->TargetMode, TARGET_FIRST);
    Press("NextTargetMode");
    EXPECT_EQ(tower->TargetMode, TARGET_LAST);
}

TEST_F(UpgradePanel, ASalePaysItsShareUnlessItIsBlocked)
{
    tower->MoneySpent = 1000;
    tower->IsSaleBlocked = true;
    Cash() = 0.0;
    Key(KEY_BACKSPACE);
    EXPECT_EQ(Towers().size(), 1u);
    tower->IsSaleBlocked = false;
    Press("Sell");
    // The share is 80 percent: 1000 spent pays 800. The blocked attempt before it paid nothing and
    // kept the tower.
    EXPECT_EQ(Cash(), 800.0);
    EXPECT_TRUE(Towers().empty());
    EXPECT_FALSE(IsOpen("TowerUpgradeScreen"));
}

TEST_F(UpgradePanel, ItFollowsTapsOnOtherTowersAndClosesOnAllOthers)
{
    CBaseTower& other = Place("TackTower", c_grass[2]);
    Click(other.GetXY());
    Key('.');
    EXPECT_EQ(std::pair(tower->UpgradePathB, other.UpgradePathB), std::pair(0, 1));
    EXPECT_FALSE(tower->IsSelected);

    // A second tap on the selected tower, a tap on the road, and Escape. Each has to close the
    // panel without pausing the game, and the loop selects the tower again so that the next way
    // finds it open.
    const std::function<void()> ways[] = {[&] { Click(other.GetXY()); }, [&] { Click(c_road); },
                                          [&] { Key(KEY_ESCAPE); }};
    for (const auto& close : ways)
    {
        close();
        EXPECT_FALSE(IsOpen("TowerUpgradeScreen"));
        EXPECT_FALSE(other.IsSelected || screen->m_paused);
        Select(other);
    }
}

TEST_F(UpgradePanel, APressOnThePanelAgainstABossIsNotForTheTowerBelow)
{
    const CVec2 panelButton = {420.0f, 20.0f};
    const CVec2 onThePanel = {421.0f, 110.0f};
    screen->m_packet.gameType = eGameType::Boss;
    screen->RestartGame();
    runner.Step(60);
    // The restart took away the tower from SetUp, so both are placed anew, the second one under
    // the panel.
    const CBaseTower& shown = Place("DiruRidaze", c_grass[0]);
    const CBaseTower& hidden = Place("DiruRidaze", onThePanel);
    Select(shown);
    for (const CVec2 press : {panelButton, onThePanel})
    {
        Click(press);
        runner.Step(60);
        EXPECT_TRUE(IsOpen("TowerUpgradeScreen") && shown.IsSelected);
    }
    // The same spot that belonged to the panel now selects the tower there, once the button has
    // moved the panel out of the way.
    Click(panelButton);
    runner.Step(60);
    Click(hidden.GetXY());
    EXPECT_TRUE(hidden.IsSelected);
}

TEST_F(UpgradePanel, AnInfoBoxThatIsReversedMovesOnWithoutAJump)
{
    const int transitions = systems->transitions->GetCount();
    {
        CTowerUpgradeInfoBox box(100.0f, systems, {0.0f, -1.0f}, false);
        const auto step = [&](float seconds)
        {
            systems->transitions->Process(seconds);
            box.Process(SGameTime(seconds));
        };
        box.SlideIn();
        step(0.08f);
        const float partly = box.GetPanelOffset().y;
        EXPECT_LT(partly, -10.0f);
        // Turning round halfway must go on from the offset already reached, not from the fully
        // open one.
        box.SlideOut();
        EXPECT_NEAR(box.GetPanelOffset().y, partly, 0.1f);

        // With 2 seconds given, the box is still fully open at -100 after 20 steps of 0.1, and
        // then hides by itself within another second.
        box.SlideIn(2.0f);
        for (int frame = 0; frame < 20; ++frame)
            step(0.1f);
        EXPECT_EQ(box.GetPanelOffset().y, -100.0f);
        for (int frame = 0; frame < 10; ++frame)
            step(0.1f);
        EXPECT_EQ(box.GetSlideState(), CTowerUpgradeInfoBox::HIDDEN);
    }
    EXPECT_LE(systems->transitions->GetCount(), transitions);
}

TEST_F(UpgradePanel, APurchaseThatIsNeverAnsweredEndsWithTheGamePaused)
{
    Panel().PurchaseStarted();
    EXPECT_TRUE(screen->m_paused);
    Panel().PurchaseCancelled("");
    EXPECT_FALSE(screen->m_paused);
    ASSERT_TRUE(runner.WaitForScreenToClose("LoadingScreen")) << runner.GetError();

    Panel().PurchaseStarted();
    // 26 seconds without an answer are too long, and the pause screen comes up. A cancellation
    // that arrives later must not resume the game behind it.
    Panel().Process(SGameTime(26.0f));
    ASSERT_TRUE(runner.WaitForScreen("PauseScreen")) << runner.GetError();
    Panel().PurchaseCancelled("");
    EXPECT_TRUE(screen->m_paused);
}
