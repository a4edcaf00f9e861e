/*
 * Drives the whole program through its window and checks what can be seen there: the colour of
 * pixels, which screen is open, and which popup comes next. The runner advances the program and
 * waits for screens, while the tests reach into the same game through the systems pointer that
 * SetUp fetches once the program is open. A step is needed between an action and its effect on
 * screen, so checks follow a wait or a few steps.
 */
#include "Framework/BaseApplication/ScreenManager.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Platform/window.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/SceneRunner.h"
#include "Tests/Support/ScriptedPlayer.h"

#include <gtest/gtest.h>

// The real program, from its first screen on, in a window of one pixel a unit.
class GameScreenInTheWindow : public testing::Test
{
protected:
    void SetUp() override
    {
        // The order is binding: the systems exist once the program is open. A fatal failure in
        // SetUp also keeps the test body from running, so no test meets the null pointer.
        ASSERT_TRUE(runner.OpenGame() && runner.Play()) << runner.GetError();
        systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        ASSERT_TRUE(runner.WaitForScreen("GameScreen")) << runner.GetError();
    }

    // Asked for anew each time, because leaving and resuming brings another screen; call it just
    // while a game is running.
    CGameScreen& Screen() { return *CGameScreen::GetRunning(*systems); }

    CRGBA ColourAt(CVec2 point)
    {
        // Lets the latest state be drawn before the picture is taken. A point serves directly as a
        // pixel because the window has one pixel a unit.
        runner.Step(2);
        return runner.TakePicture().At(static_cast<int>(point.x), static_cast<int>(point.y));
    }

    CSceneRunner runner{{512, 384}};
    CGameSystemPointers* systems = nullptr;
};

TEST_F(GameScreenInTheWindow, AGameIsDrawnLeftResumedAndRestarted)
{
    CScriptedPlayer(*systems, c_planner).Shop();
    const size_t towers = systems->towerManager->GetObjects().size();
    Screen().RequestStartRound();
    // Steps the game directly, without drawing, until the first Plimb is far enough inside the
    // left edge to be seen. The check in the loop ends it if the round finishes first.
    while (systems->plimbManager->GetObjects().empty() || systems->plimbManager->GetObjects()[0]->GetX() < 12.0f)
    {
        Screen().ProcessGame();
        ASSERT_TRUE(systems->roundManager->running) << "no Plimb came into view";
    }
    Screen().Pause(false);
    // A copy, since the same point is looked at again after this Plimb is gone.
    const CVec2 plimb = systems->plimbManager->GetObjects()[0]->GetXY();
    const CRGBA red = ColourAt(plimb);
    EXPECT_GT(red.r, red.g + 40);

    HandOver(systems, "MainMenuScreen");
    ASSERT_TRUE(runner.WaitForScreen("MainMenuScreen")) << runner.GetError();
    EXPECT_EQ(systems->gameScreen, nullptr);
    HandOver(systems, "GameSelectionScreen");
    ASSERT_TRUE(runner.PressButton("ResumeGame") && runner.WaitForScreen("GameScreen")) << runner.GetError();
    EXPECT_EQ(systems->towerManager->GetObjects().size(), towers);
    // The resumed game stands before the round, so the road shows where the Plimb was.
    EXPECT_NE(ColourAt(plimb), red);

    STransitionScreenData restart;
    restart.loader = &Screen();
    // The game screen is itself the loader here, so it has to stay open behind the transition.
    restart.closeOtherScreens = false;
    systems->screenManager->AddChild(GetScreen("TransitionScreen", systems), &restart, 0, 5.0f);
    ASSERT_TRUE(runner.WaitForScreenToClose("LoadingScreen")) << runner.GetError();
    EXPECT_TRUE(systems->towerManager->GetObjects().empty());
    EXPECT_FALSE(Screen().CanResumeGame());
}

TEST_F(GameScreenInTheWindow, AMissingTrackLeadsBackToTheStart)
{
    HandOver(systems, "GameScreen", std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("nowhere")));
    ASSERT_TRUE(runner.WaitForScreen("MainMenuScreen")) << runner.GetError();
    EXPECT_EQ(systems->gameScreen, nullptr);
}

TEST_F(GameScreenInTheWindow, PopupsOpenOneAtATimeByKindAndTheGameRunsOnAfterThem)
{
    CPlayerProfileV1& player = *systems->profile;
    const auto close = [this](const char* popup)
    {
        ASSERT_TRUE(runner.WaitForScreen(popup)) << runner.GetError();
        runner.Step(40); // its opening
        EXPECT_TRUE(Screen().m_paused) << popup;
        runner.PressKey(KEY_ESCAPE);
        ASSERT_TRUE(runner.WaitForScreenToClose(popup)) << runner.GetError();
    };
    Screen().m_popUpQueue = {};
    Screen().RestartGame(); // which takes a new player's first popup along
    // Exactly the rank at which the tower announced below unlocks.
    player.Rank = systems->towerFactory->GetTowerInfo(TOWER_TACK_TOWER)->rankToUnlock;
    // The tip is sent first and the unlock third, yet the unlock opens first and the tip last:
    // kind decides, not arrival. The three level-ups share one screen, so it is closed once.
    systems->eventManager->SendEvent(CTipPopupEvent(TIP_ABILITIES));
    systems->eventManager->SendEvent(CTowerLeveledUpEvent(TOWER_DIRU_RIDAZE, 0, 0));
    systems->eventManager->SendEvent(CTowerUnlockedEvent(TOWER_TACK_TOWER, 0, UNLOCK_TOWER));
    systems->eventManager->SendEvent(CTowerLeveledUpEvent(TOWER_DIRU_RIDAZE, 1, 0));
    systems->eventManager->SendEvent(CTowerLeveledUpEvent(TOWER_DIRU_RIDAZE, 0, 1));
    Screen().RequestStartRound();

    close("TowerUnlockScreen");
    // A tip counts as seen when it is shown, not while it waits in the queue.
    EXPECT_FALSE(player.TipsSeen & TIP_ABILITIES);
    close("TowerLevelUpScreen");
    for (const auto& [path, level] : {std::pair(0u, 0u), {1u, 0u}, {0u, 1u}})
        EXPECT_TRUE(player.IsTowerLevelUpUnlocked(TOWER_DIRU_RIDAZE, path, level));
    close("TipsPopup");
    const double time = systems->currentGame->TimePlayed;
    runner.Step(10);
    EXPECT_GT(systems->currentGame->TimePlayed, time);
}
