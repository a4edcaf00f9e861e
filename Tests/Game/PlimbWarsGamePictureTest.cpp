/*
 * Runs the whole game through the scene runner and checks what it loads, what it leaves behind
 * when it ends and what a later start finds again. The tests reach into the running game through
 * GetGameSystems, and several end it on purpose at an awkward moment by letting the runner go out
 * of scope. The profile and the sound switches carry over from one runner to the next inside a
 * test, so the passes of those loops depend on their order.
 */
#include "Game/PlimbWarsGame.h"

#include "Framework/IAP/StoreInterface.h"
#include "Game/Managers/DailyRewardsManager.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/NewsFeed.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Screens.h"
#include "Tests/Support/SceneRunner.h"
#include "Tests/Support/ScriptedPlayer.h"

#include <gmock/gmock.h>

TEST(PlimbWarsGame, TakesItsMusicAndSoundsAlong)
{
    {
        // The inner scope ends this game before the next runner opens, so that the second scene
        // finds only what the first failed to clean up.
        CSceneRunner runner{{512, 384}};
        ASSERT_TRUE(runner.Open("Splash")) << runner.GetError();
        runner.Step(30);
        EXPECT_GE(C_GameSFXManager::GetInstance().GetSoundID("TAP"), 0);
    }
    CSceneRunner next{{512, 384}};
    ASSERT_TRUE(next.Open("Field")) << next.GetError();
    next.Step(10);
    // The sounds belonged to the game that has gone, so their ids must have gone too. Playing one
    // all the same has to pass without a crash.
    EXPECT_EQ(C_GameSFXManager::GetInstance().GetSoundID("TAP"), -1);
    C_GameSFXManager::GetInstance().Play(SOUND_TAP);
}

TEST(PlimbWarsGame, ANewPlayerHasOneTowerAndFindsTheSwitchesAsTheyWereLeft)
{
    // The first pass meets a new profile with music and sounds on and switches both off. The
    // second pass finds the profile known and the switches still off.
    for (const bool isNew : {true, false})
    {
        CSceneRunner runner{{512, 384}};
        ASSERT_TRUE(runner.Open("Splash")) << runner.GetError();
        runner.Step(30);
        CPlayerProfileV1& profile = *dynamic_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems()->profile;
        EXPECT_EQ(profile.NewProfile, isNew);
        // Towers that are still locked can be in the map with false, so its size would not tell
        // how many are unlocked.
        EXPECT_EQ(std::ranges::count_if(profile.UnlockedTowers, [](const auto& tower) { return tower.second; }), 1);
        EXPECT_EQ(C_GameMusicManager::GetInstance().IsEnabled(), isNew);
        EXPECT_EQ(C_GameSFXManager::GetInstance().IsEnabled(), isNew);

        C_GameMusicManager::GetInstance().SetEnabled(false);
        C_GameSFXManager::GetInstance().SetEnabled(false);
    }
}

TEST(PlimbWarsGame, EndsInTheMiddleOfAGameWithTheProfileSaved)
{
    // The two values are the tokens found at each start. The second start finds the token that the
    // first one earned after its last successful save.
    for (const uint64_t tokens : {0u, 1u})
    {
        CSceneRunner runner{{512, 384}};
        ASSERT_TRUE(runner.OpenGame() && runner.Play() && runner.WaitForScreen("GameScreen")) << runner.GetError();
        CGameSystemPointers& systems = *dynamic_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        EXPECT_EQ(systems.profile->Tokens, tokens);
        // The round is running when the runner goes out of scope, so the game is torn down with
        // plimbs on the track.
        CGameScreen::GetRunning(systems)->RequestStartRound();
        for (int step = 0; step < 90; ++step) // the first game's tip pauses the frames' own steps
            CGameScreen::GetRunning(systems)->ProcessGame();
        // One ordinary frame shows that the game can still be drawn after the steps made by hand.
        runner.Step();
        EXPECT_FALSE(systems.plimbManager->GetObjects().empty());
        systems.profile->Save(systems.fileIO);
        // The save below is refused, so this token reaches the next start only because the game
        // saves the profile once more as it ends.
        systems.profile->EarnTokens(1);
        systems.profile->Save(systems.fileIO); // refused: the second in one second
    }
}

TEST(PlimbWarsGame, EndsBetweenRoundsWithWhatWasBuiltSavedUnlessTheGameWasGivenUp)
{
    size_t built = 0;
    // The first start builds towers and ends between rounds. The second has to find them all and
    // then gives the game up, so the third begins with an empty track.
    for (const int start : {1, 2, 3})
    {
        CSceneRunner runner{{512, 384}};
        ASSERT_TRUE(runner.OpenGame() && runner.Play() && runner.WaitForScreen("GameScreen")) << runner.GetError();
        CGameSystemPointers& systems = *dynamic_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        EXPECT_EQ(systems.towerManager->GetObjects().size(), start == 2 ? built : 0u) << start;
        if (start == 1)
        {
            // The scripted player buys, and the step lets the new towers settle before they are
            // counted. At least one is needed, or the comparison in the second start would prove
            // nothing.
            CScriptedPlayer(systems, c_planner).Shop();
            runner.Step();
            built = systems.towerManager->GetObjects().size();
            ASSERT_GT(built, 0u);
        }
        else if (start == 2)
            CGameScreen::GetRunning(systems)->QuitToTrackSelection();
    }
}

TEST(PlimbWarsGame, StartsWithItsProductsQuestsChestAndNews)
{
    CSceneRunner runner{{512, 384}};
    ASSERT_TRUE(runner.Open("Splash")) << runner.GetError();
    CGameSystemPointers& systems = *dynamic_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
    EXPECT_TRUE(systems.storeInterface->GetProductInfo("pwarzoderiverursaver"));
    systems.dailyQuestManager->RefreshQuests(true);
    EXPECT_EQ(systems.dailyQuestManager->GetActiveQuests().size(), 3u);
    EXPECT_EQ(systems.dailyRewardsManager->GetTodayChestReward().ZoderiVerur, 64u);
    // This has to hold before the loop, since an empty list would let the check of the pictures
    // pass without looking at one.
    ASSERT_EQ(systems.newsFeed->GetLocalItems().size(), 3u);
    for (const SNewsItem* const item : systems.newsFeed->GetLocalItems())
        EXPECT_TRUE(item->images.at(0).spriteInfo) << item->Image;
}

// Screens are opened by name, so the compiler does not notice when one is missing.
// clang-format off
constexpr const char* c_namesOfScreens[] = {
    "AbilitiesSelectionScreen", "AchievementPopupScreen", "AircraftPathScreen", "AlertScreen", "BossFightPopUp",
    "BuyPopup", "BuyPopupCard", "ChallengeAchievementReceivedScreen", "ChallengeScoreReceivedScreen",
    "ChallengeSelectionScreen", "ConfirmationScreen", "CoopAvailableGameScreen", "CoopEnterCodeScreen",
    "CoopFreeplayChoice", "CoopGameOverScreen", "CoopGameSelectScreen", "CoopHostPrivateGameScreen",
    "CoopJoinGameScreen", "CoopQuickMatchScreen", "CoopWelcomePopup", "CoopWinScreen", "DailyChallengeScreen",
    "DailyChallengeSelectDifficulty", "DailyQuests", "DailyRewardPopup", "FakeSubscriptionAwardScreen",
    "FriendSelectionScreen", "GameHudScreen", "GameModeAddonScreen", "GameModeScreen", "GameOverScreen", "GameScreen",
    "GameSelectionScreen", "GenericConfirmationScreen", "HallOfFameLeaderboards", "HallOfFameScreen", "HintsPopup",
    "InGameTowerSelectionScreen", "InfoBoxPopUp", "LanguageScreen", "MainMenuScreen", "ManualTargetScreen",
    "MapUnlockPopupScreen", "MasteryUnlockPopupScreen", "MissionSelectionScreen", "MonkeyLabScreen", "MoreGames",
    "OdysseyConfirmationScreen", "OdysseyPathSelectionScreen", "PauseScreen", "PlimbHuntInfoScreen",
    "PlimbSpawningScreen", "PresentPopUp", "ProcessingScreen", "PromoScreen", "SaveDataScreen", "SettingsScreen",
    "ShopPopUp", "SpecialAgentPopup", "SpecialAgentScreen", "SpecialMissionSelectionScreen", "SpecialtiesScreen",
    "TipsPopup", "ToggleUnlockPopup", "TowerInfoScreen", "TowerLevelUpScreen", "TowerPlacementScreen",
    "TowerSelectionScreen", "TowerTargetScreen", "TowerUnlockScreen", "TowerUpgradeMenu", "TrackListPopup",
    "TrackSelectionScreen", "TransitionScreen", "UpgradeShop", "VXSplashScreen", "WinScreen"};
// clang-format on

// A transition that is cut short drops its next screen before that was ever opened.
TEST(PlimbWarsGame, EveryScreenCanBeMadeAndDroppedUnopened)
{
    // The game has to be running, because its systems are handed to every screen that is made
    // below.
    CSceneRunner runner{{512, 384}};
    ASSERT_TRUE(runner.Open("Splash")) << runner.GetError();
    const std::vector<std::string> known = GetScreenNames();
    // More names than those listed are allowed, so a new screen does not break this. A screen that
    // is no longer registered does, and GMock names it.
    EXPECT_THAT(known, testing::IsSupersetOf(c_namesOfScreens));
    // The loop goes over the registered names and not the list above, so that screens missing from
    // the list are tried as well. Nothing keeps the result, and no screen is opened.
    for (const std::string& name : known)
        EXPECT_TRUE(GetScreen(name, dynamic_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems())) << name;
    // These frames give the game a chance to trip over anything that a dropped screen left behind.
    runner.Step(2);
}
