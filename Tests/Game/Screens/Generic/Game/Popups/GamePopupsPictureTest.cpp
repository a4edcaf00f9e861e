#include "Framework/IO/Input.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/Popups/GameOverScreen.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Tests/Game/Screens/Generic/Game/Overlays/PlayedGameFixture.h"
#include "Tests/Support/HeadlessGame.h"

class GamePopups : public PlayedGame
{
protected:
    void SetUp() override
    {
        PlayedGame::SetUp();
        systems->profile->ShowHints = false;
        DismissStartHint();
    }

    void DismissStartHint()
    {
        WaitFor("HintsPopup");
        Key(KEY_ESCAPE);
        WaitUntilGone("HintsPopup");
    }

    void WaitFor(const std::string& name) { ASSERT_TRUE(runner.WaitForScreen(name)) << runner.GetError(); }
    void WaitUntilGone(const std::string& name) { ASSERT_TRUE(runner.WaitForScreenToClose(name)) << runner.GetError(); }

    void Answer(const std::string& popup, const std::vector<const char*>& buttons)
    {
        WaitFor(popup);
        EXPECT_EQ(C_GameMusicManager::GetInstance().GetMaxVolume(), 0.25f) << popup;
        for (const char* const button : buttons)
            Press(button);
        WaitUntilGone(popup);
        WaitUntilGone("LoadingScreen");
    }

    void ExpectRunning(const char* after)
    {
        const double time = systems->currentGame->TimePlayed;
        runner.Step(5);
        EXPECT_GT(systems->currentGame->TimePlayed, time) << after;
        EXPECT_EQ(C_GameMusicManager::GetInstance().GetMaxVolume(), 1.0f) << after;
    }

    // Without a frame, so that it is quick.
    void PlayRound()
    {
        if (!systems->roundManager->running)
            screen->RequestStartRound();
        while (systems->roundManager->running && !screen->m_gameLost)
            screen->ProcessGame();
    }

    void Lose()
    {
        screen->RequestStartRound();
        systems->currentGame->Health = 1;
        PlayRound();
    }

    void StartAnotherGame()
    {
        HandOver(systems, "GameScreen", std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("monkey_lane")));
        DismissStartHint();
        WaitForNextGame();
    }

    void ResumeFromTown()
    {
        WaitFor("MainMenuScreen");
        HandOver(systems, "GameSelectionScreen");
        Press("ResumeGame");
        WaitForNextGame();
    }

    void WaitForNextGame()
    {
        WaitFor("GameHudScreen");
        screen = CGameScreen::GetRunning(*systems);
    }

    int Round() { return systems->roundManager->GetRoundNumber(); }
    bool HasSavedGame() { return CGameProfile::HasSavedGame(*systems, eGameType::Standard); }
};

TEST_F(GamePopups, TheGameRunsOnAfterEveryChoice)
{
    screen->RequestStartRound();
    Press("Pause");
    Answer("PauseScreen", {"Restart", "ConfirmNo", "Resume"});
    ExpectRunning("resume");

    Press("Pause");
    Answer("PauseScreen", {"Restart", "ConfirmYes"});
    EXPECT_EQ(Round(), 0);
    const int32_t lives = systems->currentGame->Health;
    const double cash = Cash();

    systems->profile->ZoderiVerur = CGameOverScreen::c_continuePrice + 7;
    Lose();
    Answer("GameOverScreen", {"Continue", "BuyYes"});
    EXPECT_EQ(systems->profile->ZoderiVerur, 7u);
    EXPECT_EQ(systems->currentGame->Health, lives + 100);
    EXPECT_EQ(Cash(), cash + 5000.0);

    Lose();
    Answer("GameOverScreen", {"Continue", "BuyYes", "ConfirmOk", "Retry"}); // too poor this time
    EXPECT_EQ(systems->profile->ZoderiVerur, 7u);
    EXPECT_EQ(Cash(), cash);

    screen->m_gameRules->targetRound = 1;
    PlayRound();
    WaitFor("WinScreen");
    runner.Step(40);
    Key(KEY_ESCAPE);
    runner.Step(20);
    ASSERT_TRUE(IsOpen("WinScreen"));
    Answer("WinScreen", {"Freeplay"});
    screen->RequestStartRound();
    Answer("TipsPopup", {"Ok"});
    ExpectRunning("playing on");
    EXPECT_EQ(Round(), 2);
}

TEST_F(GamePopups, HomeFromThePauseKeepsTheSavedGameAndLeavingAWonOneDeletesIt)
{
    PlayRound();
    screen->RequestStartRound();
    Press("Pause");
    Answer("PauseScreen", {"Home", "ConfirmYes"});
    ResumeFromTown();
    screen->m_gameRules->targetRound = 2;
    PlayRound();
    EXPECT_EQ(Round(), 2);

    systems->profile->TipsSeen = TIP_ALL & ~TIP_FARM;
    systems->eventManager->SendEvent(CTipPopupEvent(TIP_FARM));
    Answer("WinScreen", {"Next"});
    EXPECT_FALSE(systems->profile->TipsSeen & TIP_FARM) << "it opened behind the transition";
    EXPECT_TRUE(IsOpen("TrackSelectionScreen"));
    EXPECT_FALSE(HasSavedGame());
}

TEST_F(GamePopups, ALostGameThatCannotBeSavedLeavesAnothersSaveAlone)
{
    PlayRound();
    auto sandbox = std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("monkey_lane"));
    sandbox->mode = eGameMode::Sandbox;
    HandOver(systems, "GameScreen", sandbox);
    WaitUntilGone("LoadingScreen");
    WaitForNextGame();
    DismissStartHint();
    systems->eventManager->SendEvent(CLostGameEvent(LOSS_NO_LIVES));
    Answer("GameOverScreen", {"Home"});
    ResumeFromTown();
    EXPECT_EQ(Round(), 1);

    Lose();
    Answer("GameOverScreen", {"Home"});
    EXPECT_FALSE(HasSavedGame());
}

TEST_F(GamePopups, ARoundThatIsPlayedAgainGivesBackWhatItTookAndNoOtherTakesAnything)
{
    const auto press = [this](const char* popup, const std::vector<const char*>& buttons)
    { return [=, this] { Answer(popup, buttons); }; };
    const auto pause = [this](const std::vector<const char*>& buttons)
    {
        return [=, this]
        {
            Press("Pause");
            Answer("PauseScreen", buttons);
        };
    };
    const auto afterLoss = [this](std::function<void()> leave)
    {
        return [=, this]
        {
            systems->currentGame->Health = 1;
            PlayRound();
            leave();
        };
    };
    const auto winAndLeave = [this]
    {
        screen->m_gameRules->targetRound = Round();
        PlayRound();
        Answer("WinScreen", {"Next"});
    };
    const struct
    {
        const char* way;
        std::function<void()> leave;
        bool playedAgain;
    } cases[] = {{"home", pause({"Home", "ConfirmYes"}), true},
                 {"a kill", [] {}, true},
                 {"continued", afterLoss(press("GameOverScreen", {"Continue", "BuyYes"})), true},
                 {"restarted", pause({"Restart", "ConfirmYes"}), false},
                 {"lost and left", afterLoss(press("GameOverScreen", {"Home"})), false},
                 {"lost and retried", afterLoss(press("GameOverScreen", {"Retry"})), false},
                 {"won", winAndLeave, false}};
    const SPlayedProgress newPlayer = *systems->profile;
    for (const auto& [way, leave, playedAgain] : cases)
    {
        SCOPED_TRACE(way);
        HandOver(systems, "MainMenuScreen");
        WaitFor("MainMenuScreen");
        CPlayerProfileV1& player = *systems->profile;
        player.TowerInventory = {{TOWER_MEERKAT_SPY, 3}};
        player.ZoderiVerur = 1000;
        static_cast<SPlayedProgress&>(player) = newPlayer;
        player.RankXP = player.NextRankXP - 1.0;
        const uint64_t rank = player.Rank;
        const uint64_t pops = player.TotalPlimbsPopped;
        StartAnotherGame();
        PlayRound();
        screen->RequestStartRound();

        STowerPlacementData neighbour;
        neighbour.towerName = "MeerkatSpy";
        neighbour.placeImmediately = true;
        for (const CVec2 place : {c_grass[0], c_grass[1]})
        {
            neighbour.position = place;
            screen->OpenOverlay("TowerPlacementScreen", &neighbour);
            runner.Step(5);
        }
        EXPECT_EQ(player.GetTowerInventoryAmount(TOWER_MEERKAT_SPY), 1u);
        player.SpendZoderiVerur(300, "", ""); // as the Neighbours' shop does
        player.AddTowerToInventory(TOWER_MEERKAT_SPY);
        for (int step = 0; step < 600 && player.Rank == rank; ++step)
        {
            systems->plimbManager->PopAll();
            screen->ProcessGame();
        }
        Press("Pause");
        Answer("PauseScreen", {"Music", "Resume"}); // which saves the profile
        leave();

        ASSERT_TRUE(player.FinishSaving(systems->fileIO));
        CPlayerProfileV1 file = player;
        ASSERT_TRUE(file.InternalLoad(systems->fileIO, player.GetFileName(), false));
        EXPECT_EQ(file.GetTowerInventoryAmount(TOWER_MEERKAT_SPY), playedAgain ? 4u : 2u);
        EXPECT_EQ(file.Rank > rank, !playedAgain);
        EXPECT_EQ(file.TotalPlimbsPopped > pops, !playedAgain);
        EXPECT_LE(file.ZoderiVerur, 700u + (way == std::string("won") ? 1000u : 0u));
        EXPECT_TRUE(way == std::string("a kill") || !IsOpen("GameScreen") || Towers().empty());
    }
}

TEST_F(GamePopups, WhatWasShownOrSwitchedIsSavedAndDoesNotReturn)
{
    CPlayerProfileV1& player = *systems->profile;
    player.TipsSeen = TIP_ALL & ~TIP_FARM;
    player.Rank = systems->towerFactory->GetTowerInfo(TOWER_TACK_TOWER)->rankToUnlock;
    player.Levels.Towers[TOWER_DIRU_RIDAZE] = 700.0f;
    const auto announce = [this]
    {
        systems->towerFactory->CheckForUnlocks(systems->profile->Rank);
        screen->m_popUpQueue.Push(CAchievementUnlockedEvent("PWAR_Unlisted", 100.0f, -1));
        for (const eTip tip : {TIP_FARM, TIP_PRESENT_READY})
            systems->eventManager->SendEvent(CTipPopupEvent(tip));
    };
    player.UnlockTower(TOWER_ROAD_SPIKES);  // of the same rank
    for (int round = 0; round < 2; ++round) // a partner plays on while the player reads
        announce();
    Answer("TowerUnlockScreen", {"Ok"});
    Answer("TowerLevelUpScreen", {"Close"}); // all its pages
    for (const char* const popup : {"AchievementPopupScreen", "TipsPopup", "TipsPopup"})
        Answer(popup, {"Ok"});
    Press("Pause");
    Answer("PauseScreen", {"Music", "Sound", "Sound", "AutoRound", "Resume"});

    ASSERT_TRUE(player.FinishSaving(systems->fileIO));
    player.ResetToDefaults();
    ASSERT_TRUE(player.Load(systems->fileIO));
    EXPECT_EQ(player.ViewedAchievementUnlocks, std::vector<std::string>{"PWAR_Unlisted"});
    EXPECT_TRUE(!player.MusicOn && player.SFXOn && player.AutoRoundOn);
    announce();
    runner.Step(5);
    EXPECT_FALSE(screen->IsPopupOpen());
}

TEST_F(GamePopups, OkTurnsToTheNextUpgradeBeforeItCloses)
{
    for (const uint32_t path : {0u, 1u, 0u, 1u}) // asked for again before it opens
        systems->eventManager->SendEvent(CTowerLeveledUpEvent(TOWER_DIRU_RIDAZE, path, 0));
    WaitFor("TowerLevelUpScreen");
    Press("Ok");
    runner.Step(60);
    ASSERT_TRUE(IsOpen("TowerLevelUpScreen"));
    Press("Ok");
    WaitUntilGone("TowerLevelUpScreen");
    ExpectRunning("the last page");
}

TEST_F(GamePopups, ATipWaitsUntilTheTowerBookIsRead)
{
    OpenInFront(*systems->screenManager, systems, "TowerInfoScreen", nullptr);
    WaitFor("TowerInfoScreen");
    systems->profile->TipsSeen = TIP_ALL & ~TIP_FARM;
    systems->eventManager->SendEvent(CTipPopupEvent(TIP_FARM));
    runner.Step(5);
    Press("Close");
    WaitUntilGone("TowerInfoScreen");
    WaitFor("TipsPopup");
    EXPECT_TRUE(screen->m_paused);
    Answer("TipsPopup", {"Ok"});
    ExpectRunning("the tip");
}

TEST_F(GamePopups, WhoStillClicksAsTheGameEndsDoesNotLeaveIt)
{
    const auto clickOn = [this](const char* popup, float x)
    {
        WaitFor(popup);
        for (int click = 0; click < 3; ++click)
        {
            runner.Click(x, 292.0f);
            runner.Step(18);
        }
        ASSERT_TRUE(IsOpen(popup));
    };
    screen->m_gameRules->targetRound = 1;
    PlayRound();
    ASSERT_NO_FATAL_FAILURE(clickOn("WinScreen", 331.0f)); // the next track
    Answer("WinScreen", {"Freeplay"});
    Lose();
    clickOn("GameOverScreen", 146.0f); // home
}

TEST_F(GamePopups, WhileABeatenBossExplodesNobodyCanLeaveHisVictory)
{
    const auto fight = std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("monkey_lane"));
    fight->gameType = eGameType::Boss;
    fight->bossType = PLIMB_REVORIZEZU;
    fight->modeFiles.push_back("Modes/Boss.mode");
    HandOver(systems, "GameScreen", fight);
    WaitForNextGame();
    screen->RequestStartRound();
    while (!screen->GetBoss())
        screen->ProcessGame();
    systems->plimbManager->PopAll();
    Key(KEY_ESCAPE);
    runner.Step(20);
    EXPECT_FALSE(IsOpen("PauseScreen"));
    WaitFor("WinScreen");
}

TEST_F(GamePopups, EscapePausesWhileAHintIsNotSeenYet)
{
    screen->m_popUpQueue.Push(CHintEvent(1));
    while (!IsOpen("HintsPopup"))
        runner.Step();
    Key(KEY_ESCAPE);
    Answer("PauseScreen", {"Resume"});
    WaitFor("HintsPopup");
}

TEST_F(GamePopups, AHintLeavesRoomForTheUpgradePanelsTextsAndItsTower)
{
    constexpr CVec2 aboveThePanel = {120.0f, 300.0f}; // where a hint lies while no panel is open
    constexpr CVec2 middleOfTheField = {120.0f, 178.0f};
    const CBaseTower& tower = Place("DiruRidaze", c_grass[2]);
    Select(tower);
    const CRGBA grass = ColourAt(aboveThePanel);
    const CRGBA middle = ColourAt(middleOfTheField);
    Key(KEY_ESCAPE);
    WaitUntilGone("TowerUpgradeScreen");
    screen->m_popUpQueue.Push(CHintEvent(1));
    WaitFor("HintsPopup");
    Select(tower); // at once, so that the hint stays
    runner.Step(40);
    EXPECT_TRUE(IsOpen("HintsPopup"));
    EXPECT_EQ(ColourAt(aboveThePanel), grass);
    EXPECT_EQ(ColourAt(middleOfTheField), middle);
}

TEST_F(GamePopups, AHintLetsClicksThroughAndEscapeClosesOnlyThePause)
{
    const CBaseTower& tower = Place("DiruRidaze", c_grass[0]);
    screen->m_popUpQueue.Push(CHintEvent(1));
    WaitFor("HintsPopup");
    runner.Step(40);
    Select(tower);
    runner.Step(15);
    EXPECT_FALSE(IsOpen("HintsPopup"));

    Press("Pause");
    WaitFor("PauseScreen");
    runner.Step(40);
    Key(KEY_ESCAPE);
    WaitUntilGone("PauseScreen");
    runner.Step(20);
    EXPECT_FALSE(screen->m_paused);
    EXPECT_TRUE(IsOpen("TowerUpgradeScreen"));
}

TEST_F(GamePopups, AHintIsLeftOutOnceItsRoundRunsOrItsAdviceIsTaken)
{
    const auto shows = [this](int32_t hint)
    {
        screen->m_popUpQueue.Push(CHintEvent(hint));
        runner.Step(5);
        return IsOpen("HintsPopup");
    };
    systems->roundManager->StartRound(5);
    screen->ToggleFastForward();
    EXPECT_FALSE(shows(2)) << "the Dribbles came in round 3";
    EXPECT_FALSE(shows(4)) << "the game is fast already";
    EXPECT_TRUE(shows(3));
}

TEST_F(GamePopups, AHintComesWithARoundThatStartsByItselfAfterTheTipAndGoesWithALoss)
{
    systems->profile->AutoRoundOn = true;
    systems->profile->TipsSeen = TIP_ALL & ~TIP_ROUND_20;
    screen->m_popUpQueue.Push(CHintEvent(19));
    systems->roundManager->StartRound(20);
    Answer("TipsPopup", {"Ok"});
    WaitFor("HintsPopup");
    systems->eventManager->SendEvent(CLostGameEvent(LOSS_NO_LIVES));
    runner.Step(2);
    Key(KEY_ESCAPE); // there is nothing left to pause
    runner.Step(30);
    EXPECT_TRUE(IsOpen("GameOverScreen"));
}

TEST_F(GamePopups, TheStartHintComesAfterAllNewsAndWhoLeavesMissesNone)
{
    HandOver(systems, "MainMenuScreen");
    WaitFor("MainMenuScreen");
    systems->profile->AddXP(systems->profile->GetRankXPThreshold(1)); // a Thorn Barrel and a Burr Heap
    const auto hunt = std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("monkey_lane"));
    hunt->plimbHuntType = PLIMB_GOLDEN;
    hunt->plimbHuntRound = 1;
    HandOver(systems, "GameScreen", hunt);
    Answer("TowerUnlockScreen", {"Ok"});
    EXPECT_FALSE(IsOpen("HintsPopup")) << "the second would wait for it, and cancel the first drag";
    CGameScreen::GetRunning(*systems)->Pause(true); // just before the second opens
    Answer("PauseScreen", {"Home"});

    HandOver(systems, "GameScreen", hunt);
    Answer("TowerUnlockScreen", {"Ok"});
    Answer("PlimbHuntInfoScreen", {"Ok"});
    DismissStartHint();
}

TEST_F(GamePopups, AHuntIsExplainedAndItsQuestionAskedOnce)
{
    auto hunt = std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("monkey_lane"));
    hunt->plimbHuntEventId = "hunt";
    hunt->plimbHuntType = PLIMB_GOLDEN;
    hunt->plimbHuntRound = 1;
    hunt->plimbHuntAgentAward = TOWER_MEERKAT_SPY;
    HandOver(systems, "GameScreen", hunt);
    Answer("PlimbHuntInfoScreen", {"Ok"});
    DismissStartHint();
    EXPECT_TRUE(systems->profile->IsScreenHelpViewed("PlimbHuntInfoScreen_Golden"));
    screen = CGameScreen::GetRunning(*systems);

    screen->RequestStartRound();
    for (int step = 0; step < 60 * 21; ++step) // it comes after 20 seconds
        screen->ProcessGame();
    const std::vector<CPlimb*>& plimbs = systems->plimbManager->GetObjects();
    const auto golden = std::ranges::find(plimbs, PLIMB_GOLDEN, &CPlimb::GetType);
    ASSERT_NE(golden, plimbs.end());
    (*golden)->Damage((*golden)->health, DAMAGE_NONE, true);
    PlayRound();
    WaitFor("GenericConfirmationScreen");
    EXPECT_EQ(systems->profile->GetTowerInventoryAmount(TOWER_MEERKAT_SPY), 1u) << "the prize was still on the road";
    Answer("GenericConfirmationScreen", {"PlimbHuntPoppedContinue"});
    ExpectRunning("the question");
    EXPECT_FALSE(screen->IsPopupOpen());
}

TEST_F(GamePopups, ABuyPopupTellsItsOpenerAndAGiftCannotBeDeclined)
{
    struct SOpener : IButtonDelegate
    {
        void ButtonPressed(CBaseButton* button, SButtonCB&) override { heard += button->GetName(); }
        std::string heard;
    };
    const struct
    {
        const char* screen;
        int32_t currency;
        bool closesOnAny;
        const char* pressedByEscape;
    } cases[] = {{"BuyPopup", CURRENCY_TOKENS, false, "BuyNo"},
                 {"BuyPopup", CURRENCY_GIFT, true, "AcceptGift"},
                 {"BuyPopupCard", CURRENCY_GIFT, false, "BuyNo"}};
    for (const auto& [name, currency, closesOnAny, pressed] : cases)
    {
        SOpener opener;
        const SBuyPopupData offer(&opener, closesOnAny, 162, currency, "5", nullptr, "", false);
        CBaseScreen* const popup = screen->OpenPopup(name, &offer);
        WaitFor("BuyPopup");
        runner.Step(40);
        if (!closesOnAny)
            Press("BuyYes");
        popup->BackButtonPressed();
        WaitUntilGone("BuyPopup");
        EXPECT_EQ(opener.heard, (closesOnAny ? "" : "BuyYes") + std::string(pressed));
    }
}
