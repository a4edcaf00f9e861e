/*
 * Plays the host's side of coop games in the full application, where keys of the CoopHost scene
 * make a scripted partner win, lose, agree, load or leave. SetUp brings each test to a running
 * game with no popup open. The tests then mix the player's clicks and buttons with the partner's
 * keys and check the open screens, the money and the messages in the network queue. Messages and
 * popups need frames to take effect, so the helpers step the runner after their input.
 */
#include "Framework/IO/Input.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/UI/Hud/CoopAllyInfoSlider.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Support/PartnerMessages.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

namespace
{

// The keys of the scene that play the partner.
enum ePartnerKey
{
    PARTNER_WINS = '4',
    PARTNER_LOSES = '5',
    PARTNER_AGREES = '6',
    PARTNER_HAS_LOADED = '8',
    PARTNER_LEAVES = '9'
};

class CoopGame : public testing::Test
{
protected:
    static constexpr int c_untilSettled = 120; // frames in which a popup that has its answers is gone

    void SetUp() override
    {
        // Each part runs only when the one before it succeeded. The hint appears after the welcome
        // popup has closed, so the two have to be dismissed in this order.
        ASSERT_TRUE(runner.Open("CoopHost") && runner.WaitForScreen("CoopWelcomePopup") &&
                    runner.PressButton("Close") && runner.WaitForScreenToClose("CoopWelcomePopup"))
            << runner.GetError();
        systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        ASSERT_TRUE(runner.WaitForScreen("HintsPopup")) << runner.GetError();
        runner.PressKey(KEY_ESCAPE);
        ASSERT_TRUE(runner.WaitForScreenToClose("HintsPopup")) << runner.GetError();
    }

    void Click(float x, float y)
    {
        runner.Click(x, y);
        // Gives the panel or popup under the mouse time to react before the next click.
        runner.Step(25);
    }

    void Partner(ePartnerKey key)
    {
        runner.PressKey(key);
        runner.Step(3);
    }

    bool IsOpen(const char* name) { return runner.GetScene()->FindChildByName(name) != nullptr; }

    CSceneRunner runner{{.width = 512, .height = 384}};
    CGameSystemPointers* systems = nullptr;
};

} // namespace

TEST_F(CoopGame, TheAllyPanelGivesAndAsksOnlyWhileItIsOpenAndThePartnerIsThere)
{
    // Below 500 the whole cash goes without its fraction, from 500 on a gift is 500, and at 5000
    // it rises to 5000.
    for (const auto& [cash, gift] : {std::pair(499.9f, 499.0f), {500.0f, 500.0f}, {4999.0f, 500.0f}, {5e3f, 5e3f}})
        EXPECT_EQ(CCoopAllyInfoSlider::GetSendAmount(cash), gift);

    const auto pressBoth = [this]
    {
        Click(405.0f, 42.0f);
        Click(405.0f, 65.0f);
    };
    // The first pressBoth meets a closed panel and must do nothing. The click at (429, 16) opens
    // it, and only then do the buttons work: 620 less a gift of 500 leaves 120.
    systems->currentGame->Money = 620.0;
    pressBoth();
    Click(429.0f, 16.0f);
    pressBoth();
    EXPECT_EQ(systems->currentGame->Money, 120.0);
    const auto gifts = FindSent<SAllyGaveMoney>(*systems->networkQueue);
    // One gift and one request, although both buttons were pressed twice.
    ASSERT_EQ(gifts.size(), 1u);
    EXPECT_EQ(gifts[0].Amount, 500.0);
    EXPECT_EQ(FindSent(*systems->networkQueue, SNetworkEventData(NET_REQUEST_CASH)).size(), 1u);

    Partner(PARTNER_LEAVES);
    ASSERT_TRUE(runner.PressButton("GenericConfirmYes") && runner.WaitForScreenToClose("GenericConfirmationScreen"));
    // With the partner gone, the same three clicks must neither send nor ask for anything.
    Click(429.0f, 16.0f);
    pressBoth();
    // 120 and the returned gift of 500 make 620, and the partner's cash at the start adds the
    // other 600.
    EXPECT_EQ(systems->currentGame->Money, 1220.0); // with the gift and the start's cash: he never told of his own
}

TEST_F(CoopGame, TheAllyPanelCoversOnlyTheGroundThatItHides)
{
    // The second place lies beside the panel and is free even when the panel is open, so towers
    // can still be placed there.
    constexpr std::pair<CVec2, bool> c_places[] = {
        {{347.0f, 16.0f}, true}, {{340.0f, 45.0f}, false}, {{372.0f, 75.0f}, true}, {{429.0f, 75.0f}, true}};
    const CGameHudScreen_Base& hud = *CGameScreen::GetRunning(*systems)->GetHud();
    for (const bool open : {false, true})
    {
        for (const auto& [place, covered] : c_places)
            EXPECT_EQ(hud.IsPanelAt(place), open && covered) << place.x << ", " << place.y;
        // Opens the panel for the second pass, and closes it again after that.
        Click(429.0f, 16.0f);
    }
}

TEST_F(CoopGame, TheMousePicksOnlyThePlayersOwnFruitAndSaysSo)
{
    constexpr CVec2 c_grass = {110.0f, 134.0f};
    std::array<CCollectableTask*, 2> fruit;
    for (int owner = 0; owner < 2; ++owner)
    {
        // The manager takes over the tower, so the factory's pointer has to be released.
        CBaseTower* const tower = systems->towerFactory->InstantiateTower("BananaFarm.tower", owner).release();
        tower->SetXY(c_grass);
        systems->towerManager->Add(tower);
        fruit[owner] = new CCollectableTask(systems->GetWeaponFactory(owner));
        fruit[owner]->GameSystems = systems;
        fruit[owner]->SetTower(tower);
        // Both farms and both fruits share one spot, so only the owner can decide which fruit the
        // mouse takes.
        fruit[owner]->FireAt(nullptr, c_grass, {});
        systems->weaponTaskManager->Add(fruit[owner]);
    }
    // Read now, because the fruit is gone once the mouse has collected it.
    const uint32_t ownFarm = fruit[0]->Tower->UniqueId;
    // The mouse stops 60 beside the fruit, near enough to collect it without a click.
    runner.Move(c_grass.x + 60.0f, c_grass.y);
    runner.Step(30);
    std::vector<CWeaponTask*> left;
    systems->weaponTaskManager->GetCollectablesInRadius(100.0f, c_grass, left);
    EXPECT_EQ(left, std::vector<CWeaponTask*>{fruit[1]});
    const auto told = FindSent<SOpponentCollectedCollectable>(*systems->networkQueue);
    // Exactly one message, and it names the player's own farm.
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(std::tuple(told[0].ObjectID, told[0].X, told[0].Y), std::tuple(ownFarm, 0.0f, 0.0f));

    Click(c_grass.x, c_grass.y);
    EXPECT_TRUE(IsOpen("TowerUpgradeScreen")) << "his fruit lies over the player's farm";
}

TEST_F(CoopGame, NoHintKeepsThePlayerFromHearingThatHisPartnerHasGone)
{
    // Puts a hint on the screen first, so that the news of the partner has something in its way.
    CGameScreen::GetRunning(*systems)->m_popUpQueue.Push(CHintEvent(1));
    ASSERT_TRUE(runner.WaitForScreen("HintsPopup")) << runner.GetError();
    Partner(PARTNER_LEAVES);
    runner.Step(30);
    EXPECT_TRUE(IsOpen("GenericConfirmationScreen"));
}

TEST_F(CoopGame, WhosePartnerLeavesAtTheVictoryIsAskedWhetherToPlayOnAlone)
{
    Partner(PARTNER_WINS);
    ASSERT_TRUE(runner.WaitForScreen("CoopWinScreen")) << runner.GetError();
    Partner(PARTNER_LEAVES);
    // The question whether to play on alone comes up only once the victory screen has been left
    // with Next.
    ASSERT_TRUE(runner.PressButton("Next") && runner.PressButton("GenericConfirmYes") &&
                runner.WaitForScreenToClose("GenericConfirmationScreen"))
        << runner.GetError();
    // Long enough for any popup left over to show what it would do to the game.
    runner.Step(c_untilSettled);
    const CGameScreen* const game = CGameScreen::GetRunning(*systems);
    ASSERT_TRUE(game);
    // The game goes on as one for a single player, not lost and no longer coop.
    EXPECT_FALSE(game->m_gameLost || game->IsCoop());
}

TEST_F(CoopGame, WhosePartnerLeavesAtTheQuestionWhetherToPlayOnIsAskedWhetherToPlayOnAlone)
{
    Partner(PARTNER_WINS);
    // The player has agreed and is waiting for the partner's answer, which now can never come.
    ASSERT_TRUE(runner.PressButton("Next") && runner.PressButton("FreeplayYes")) << runner.GetError();
    Partner(PARTNER_LEAVES);
    ASSERT_TRUE(runner.PressButton("GenericConfirmYes") && runner.WaitForScreenToClose("GenericConfirmationScreen"))
        << runner.GetError();
    CGameScreen* const game = CGameScreen::GetRunning(*systems);
    ASSERT_TRUE(game);
    // The unanswered question has to close as well, or it would keep the game paused.
    EXPECT_FALSE(game->m_gameLost || game->IsCoop() || game->IsPaused() || IsOpen("CoopFreeplayChoice"));
}

TEST_F(CoopGame, WhoRefusedToPlayOnIsNotAskedAgainWhenHisPartnerLeaves)
{
    Partner(PARTNER_WINS);
    ASSERT_TRUE(runner.PressButton("Next") && runner.PressButton("FreeplayNo")) << runner.GetError();
    Partner(PARTNER_LEAVES);
    // The way to the main menu must be free without another button, as a further question would
    // stop it here.
    EXPECT_TRUE(runner.WaitForScreen("MainMenuScreen")) << runner.GetError();
}

TEST_F(CoopGame, ALostGameSellsNothingMore)
{
    systems->profile->ZoderiVerur = 300;
    ASSERT_TRUE(runner.PressButton("BuyCashLives") && runner.WaitForScreen("InfoBoxPopUp")) << runner.GetError();
    // The click below goes by position, so the popup has to have come to rest.
    runner.Step(40);
    runner.Click(86.0f, 172.0f);
    ASSERT_TRUE(runner.WaitForScreen("BuyPopup")) << runner.GetError();
    // The game is lost while the purchase is still waiting for its confirmation, so BuyYes must
    // take nothing from the 300.
    Partner(PARTNER_LOSES);
    ASSERT_TRUE(runner.PressButton("BuyYes") && runner.WaitForScreen("CoopGameOverScreen")) << runner.GetError();
    EXPECT_EQ(systems->profile->ZoderiVerur, 300u);
}

TEST_F(CoopGame, EachQuestionWaitsForBothAnswers)
{
    Partner(PARTNER_WINS);
    Partner(PARTNER_AGREES); // before the question is asked here
    // The partner's early answer was kept, so the player's own yes is enough to close the
    // question.
    ASSERT_TRUE(runner.PressButton("Next") && runner.PressButton("FreeplayYes") &&
                runner.WaitForScreenToClose("CoopFreeplayChoice"))
        << runner.GetError();

    Partner(PARTNER_LOSES);
    ASSERT_TRUE(runner.PressButton("Retry")) << runner.GetError();
    // The partner's yes to the first question must not count for the retry, so the screen is still
    // open after all these frames.
    runner.Step(c_untilSettled);
    EXPECT_TRUE(IsOpen("CoopGameOverScreen"));
    // One answer for playing on and one for the retry.
    EXPECT_EQ(FindSent<SAllyFreeplayDecision>(*systems->networkQueue).size(), 2u);
    Partner(PARTNER_AGREES);
    ASSERT_TRUE(runner.WaitForScreen("LoadingScreen")) << runner.GetError();
    runner.Step(5);
    // Loading ends only when both sides are done, so the partner has to report it too.
    Partner(PARTNER_HAS_LOADED);
    ASSERT_TRUE(runner.WaitForScreen("GameHudScreen")) << runner.GetError();
    EXPECT_FALSE(CGameScreen::GetRunning(*systems)->m_gameLost);

    Partner(PARTNER_LOSES);
    ASSERT_TRUE(runner.WaitForScreen("CoopGameOverScreen")) << runner.GetError();
    // This time nobody has answered, and with the partner gone the lost game leads back to the
    // main menu.
    Partner(PARTNER_LEAVES);
    EXPECT_TRUE(runner.WaitForScreen("MainMenuScreen")) << runner.GetError();
}
