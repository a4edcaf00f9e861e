/*
 * Plays through the shops for lab items, agents, tokens, money and lives, from the menu and from
 * inside a running game. Buttons are pressed by name, or points are clicked on a view 512 by 384
 * units large where the place of the pointer matters. After some frames the tests compare the
 * profile, the cards and the open screens with what a purchase should have changed. Waiting for
 * those frames is part of each test, because popups and the deck take time to move.
 */
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/AgentItem.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/Cards/MonkeyLabItem.h"
#include "Game/Screens/Generic/Menu/Store/DeckShopScreen.h"
#include "Game/Screens/Generic/Menu/Store/ShopOffers.h"
#include "Game/Screens/Screens.h"
#include "Tests/Game/Screens/Generic/Game/Overlays/PlayedGameFixture.h"
#include "Tests/Scenes/ShopScenes.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

// Opens a shop as a scene of its own. Open has to come first, since it fills systems and profile;
// shop is set only by Enter.
class Shops : public testing::Test
{
protected:
    void Open(const std::string& scene)
    {
        ASSERT_TRUE(runner.Open(scene)) << runner.GetError();
        systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        profile = systems->profile;
    }

    // The first visit begins with the help.
    void Enter(const std::string& scene, const std::string& name)
    {
        Open(scene);
        ASSERT_TRUE(runner.WaitForScreen("InfoBoxPopUp")) << runner.GetError();
        shop = static_cast<CDeckShopScreen*>(runner.GetScene()->FindChildByName(name));
        // The deck stays hidden behind the help and appears once that is closed, which also marks
        // the help as viewed under the screen's name.
        EXPECT_FALSE(shop->GetDeck()->IsVisible());
        Press("Close");
        runner.Step(50);
        EXPECT_TRUE(shop->GetDeck()->IsVisible());
        EXPECT_TRUE(profile->IsScreenHelpViewed(name));
    }

    void Press(const std::string& button)
    {
        ASSERT_TRUE(runner.PressButton(button)) << runner.GetError();
        runner.Step(40);
    }

    // Waits until the deck has come to rest, because the current card is read only afterwards. The
    // cast is unchecked, so Card must be the type that this shop's deck holds.
    template <class Card> Card& TurnTo(int index)
    {
        shop->GetDeck()->ScrollTo(index);
        runner.Step(80);
        return static_cast<Card&>(*shop->GetDeck()->GetCurrentCard());
    }

    CSceneRunner runner{{512, 384}};
    // These point into what the runner holds and are not owned here.
    CGameSystemPointers* systems = nullptr;
    CPlayerProfileV1* profile = nullptr;
    CDeckShopScreen* shop = nullptr;
};

TEST_F(Shops, TheLabSellsLevelsWhileTheTokensLastAndTheNextGameHasThem)
{
    Enter("Lab", "MonkeyLabScreen");
    profile->Levels.Lab.clear();
    // The gateways are running totals. The first level takes 1 token and the second 2 more, so 5
    // tokens become 2 and the entry becomes 3. The third level would take another 3, which the 2
    // left can't pay, so BuyPopup comes up and nothing is taken.
    systems->labFactory->GetInfo("StartingLives.json")->levelGateway = {1, 3, 6};
    const auto& item = TurnTo<CMonkeyLabItem>(1);
    Press("CardButton");
    Press("CardButton");
    EXPECT_EQ(profile->Tokens, 2u);
    EXPECT_FALSE(item.IsShowingBack());
    Press("CardButton");
    EXPECT_TRUE(runner.WaitForScreen("BuyPopup"));
    EXPECT_EQ(profile->Tokens, 2u);
    EXPECT_EQ(profile->GetLabEntry("StartingLives"), 3.0f);

    // Starts a new game on the same track and reads its health. It is called once with the item
    // and once with it switched off, so the item is the only thing that is changed in between.
    const auto startingLives = [&]
    {
        HandOver(systems, "GameScreen", std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("monkey_lane")));
        runner.Step(2);
        EXPECT_TRUE(runner.WaitForScreen("GameHudScreen")) << runner.GetError();
        return systems->currentGame->Health;
    };
    const auto withItem = startingLives();
    profile->SetLabItem("StartingLives", false);
    profile->SaveNow(systems->fileIO); // a game begins by loading it
    EXPECT_GT(withItem, startingLives());
}

TEST_F(Shops, AnItemAtTheCapIsSwitchedInsteadOfSold)
{
    Enter("Lab", "MonkeyLabScreen");
    const auto& item = TurnTo<CMonkeyLabItem>(2);
    // The first press switches the item on and the second off again; neither takes a token or
    // turns the card over.
    for (const bool on : {true, false})
    {
        Press("Toggle");
        EXPECT_EQ(profile->HasLabItem("AttackSpeed"), on);
    }
    EXPECT_EQ(profile->Tokens, 5u);
    EXPECT_FALSE(item.IsShowingBack());
    Press("InfoButton");
    EXPECT_TRUE(item.IsShowingBack());
}

TEST_F(Shops, AgentsAreSoldOneAtATimeAndAsProOnceEarned)
{
    Enter("AgentShop", "SpecialAgentScreen");
    const auto& starter = static_cast<CAgentItem&>(*shop->GetDeck()->GetCurrentCard());
    ASSERT_EQ(starter.agentType, TOWER_PLIMBBERRY_BUSH);
    EXPECT_FALSE(systems->towerFactory->HasUnviewedAgents()) << "the mark on the hut stays after the visit";
    const int owned = starter.GetShownCount();
    Press("CardButton");
    EXPECT_EQ(starter.GetShownCount(), owned + 1);
    // A new visit starts with 150, so what is left is 150 less the price on the card.
    EXPECT_EQ(profile->ZoderiVerur, 150u - starter.price);

    CAgentItem* pro = nullptr;
    // The card is looked up by its type, so the test doesn't depend on its place in the deck.
    for (CBaseScrollerItem* const card : shop->GetDeck()->GetItems())
        if (static_cast<CAgentItem*>(card)->agentType == TOWER_RADADACTYL_PRO)
            pro = static_cast<CAgentItem*>(card);
    ASSERT_TRUE(pro);
    TurnTo<CAgentItem>(pro->index);
    // One short of the price of two. The first press buys and leaves the price less 1; the second
    // can't be paid, brings up the confirmation and leaves amount and money as they are.
    profile->ZoderiVerur = 2 * pro->price - 1;
    Press("CardButton");
    Press("CardButton");
    EXPECT_TRUE(runner.WaitForScreen("ConfirmationScreen"));
    EXPECT_EQ(profile->GetTowerInventoryAmount(TOWER_RADADACTYL_PRO), 1u);
    EXPECT_EQ(profile->ZoderiVerur, pro->price - 1u);
}

TEST_F(Shops, ASwipeThatBeginsOnAPriceBuysNothing)
{
    constexpr CVec2 price = {256.0f, 268.0f};
    Enter("AgentShop", "SpecialAgentScreen");
    // Moves of 25 to the left and 15 to the right count as swipes, while 3 is still a click and
    // buys. The click has to come last, because the two before it expect the full 150.
    for (const float length : {-25.0f, 15.0f, 3.0f})
    {
        runner.Press(price.x, price.y);
        runner.Step(3);
        runner.Move(price.x + length, price.y);
        runner.Step(3);
        runner.Release(price.x + length, price.y);
        runner.Step(40);
        // Money may be missing only after the move of 3; for the others both sides must be false.
        EXPECT_EQ(profile->ZoderiVerur < 150u, length == 3.0f) << length;
        EXPECT_FALSE(static_cast<CAgentItem&>(*shop->GetDeck()->GetCurrentCard()).IsShowingBack()) << length;
    }
}

TEST_F(Shops, AClickOnTheNextCardBringsItToTheMiddleAndBuysNothing)
{
    Enter("AgentShop", "SpecialAgentScreen");
    // The card beside the middle shows at the right edge. A click there only scrolls, even when it
    // hits the button.
    runner.Click(476.0f, 262.0f); // where its button is
    runner.Step(80);
    EXPECT_EQ(shop->GetDeck()->GetCentredItem(), 1);
    EXPECT_FALSE(static_cast<CAgentItem&>(*shop->GetDeck()->GetCurrentCard()).IsShowingBack());
    EXPECT_EQ(profile->ZoderiVerur, 150u);
}

TEST_F(Shops, AClickOnAnArrowTurnsToTheNextCardAndIsForNoCardBelowIt)
{
    Enter("AgentShop", "SpecialAgentScreen");
    runner.Click(50.0f, 192.0f); // there is none before
    runner.Step(40);
    EXPECT_FALSE(static_cast<CAgentItem&>(*shop->GetDeck()->GetCurrentCard()).IsShowingBack());

    runner.Resize(683, 384); // where the arrows stand beyond the next card
    runner.Step(2);
    // Press and release are sent apart, so a card may have slid under the pointer by the time of
    // the release. The deck must still end on card 1, having turned just once.
    runner.Press(547.0f, 192.0f);
    runner.Step(7); // the deck is on its way when the button comes up
    runner.Release(547.0f, 192.0f);
    runner.Step(80);
    EXPECT_EQ(shop->GetDeck()->GetCentredItem(), 1);
}

TEST_F(Shops, TheCardThatWasPressedIsBoughtAlthoughTheDeckMovedOn)
{
    Enter("Lab", "MonkeyLabScreen");
    CBaseButton button(systems->input, "CardButton", false);
    SButtonCB click;
    // The press is handed to the shop directly while card 0, StartingCash, is in the middle. The
    // deck is moved on to card 1, StartingLives, before a frame has run, and the purchase must
    // still go to card 0.
    shop->ButtonPressed(&button, click);
    shop->GetDeck()->SetScrollOffset(-1.0f);
    runner.Step(1);
    EXPECT_TRUE(profile->HasLabItem("StartingCash"));
    EXPECT_FALSE(profile->HasLabItem("StartingLives"));
}

TEST_F(Shops, ATokenPackCreditsWhatItsCardShowsAndTheShopCloses)
{
    Open("TokenShop");
    ASSERT_TRUE(runner.WaitForScreen("InfoBoxPopUp"));
    runner.Step(40);
    // Only the difference is checked, so the tokens the player already has don't matter.
    const uint64_t before = profile->Tokens;
    runner.Click(306.0f, 147.0f); // the second
    ASSERT_TRUE(runner.WaitForScreenToClose("InfoBoxPopUp")) << runner.GetError();
    EXPECT_EQ(profile->Tokens - before, 24u);
    // Index 1 is the card that was clicked; its label and its description must both name the 24
    // that were credited.
    const SShopOffer offer = GetTokenOffers(*systems).at(1);
    EXPECT_EQ(offer.amountText, "24");
    EXPECT_NE(offer.description.find("24"), std::string::npos) << offer.description;
}

TEST_F(Shops, ASaleSellsTheTwinBesideTheRegularPrice)
{
    Open("MoneySale");
    ASSERT_TRUE(runner.WaitForScreen("InfoBoxPopUp"));
    const std::vector<SShopOffer> offers = GetZoderiVerurOffers(*runner.GetScene());
    ASSERT_EQ(offers.size(), 4u); // of six
    // Offer 1 is not on sale and so has no second price. Offer 2 is the twin sold at 2.99, with
    // the regular 4.99 shown beside it.
    EXPECT_EQ(offers[1].regularPriceText, "");
    EXPECT_EQ(offers[2].storeId, "pwarpileozoderiverur_sale");
    EXPECT_EQ(offers[2].priceText, "2.99");
    EXPECT_EQ(offers[2].regularPriceText, "4.99");
    // Each offer is copied because its text is changed: the commas are taken out, so that a label
    // like "$7,500" can be compared with "$7500".
    for (SShopOffer offer : offers)
    {
        std::erase(offer.amountText, ',');
        EXPECT_EQ(offer.amountText, "$" + std::to_string(GetZoderiVerurAmountForProduct(offer.storeId)));
    }
}

// The same shops, opened over a running game. AskForLives lets the popup settle, clicks the offer
// of lives and agrees to the price.
class ShopsInAGame : public PlayedGame
{
protected:
    void AskForLives()
    {
        runner.Step(40);
        Click({86.0f, 172.0f});
        Press("BuyYes");
    }
};

TEST_F(ShopsInAGame, LivesCostThreeHundredAndTheGameWaits)
{
    const auto lives = systems->currentGame->Health;
    // One short of the price: the purchase is turned down, the money stays and the game remains
    // paused.
    systems->profile->ZoderiVerur = 299;
    Press("BuyCashLives");
    ASSERT_TRUE(runner.WaitForScreen("InfoBoxPopUp"));
    AskForLives();
    Press("ConfirmOk");
    ASSERT_TRUE(runner.WaitForScreenToClose("BuyPopup")) << runner.GetError();
    EXPECT_EQ(systems->profile->ZoderiVerur, 299u);
    EXPECT_TRUE(screen->IsPaused());

    // The shop is still open from the first try, so it isn't opened again. Exactly 300 is enough
    // and leaves 0; then the shop closes and the game goes on.
    systems->profile->ZoderiVerur = 300;
    AskForLives();
    ASSERT_TRUE(runner.WaitForScreenToClose("InfoBoxPopUp")) << runner.GetError();
    EXPECT_EQ(systems->profile->ZoderiVerur, 0u);
    EXPECT_EQ(systems->currentGame->Health, lives + 200);
    EXPECT_FALSE(screen->IsPaused());
}

TEST_F(ShopsInAGame, BoughtLivesAreInTheSavedGameAtOnce)
{
    const auto lives = systems->currentGame->Health;
    // Enough for exactly two purchases of 300.
    systems->profile->ZoderiVerur = 600;
    Place("TackTower", c_grass[0]);
    for (const int purchases : {1, 2}) // before the round, and during it
    {
        Press("BuyCashLives");
        ASSERT_TRUE(runner.WaitForScreen("InfoBoxPopUp"));
        AskForLives();
        ASSERT_TRUE(runner.WaitForScreenToClose("InfoBoxPopUp")) << runner.GetError();
        screen->ResumeGame();
        ASSERT_TRUE(runner.WaitForScreen("GameHudScreen"));
        // 200 more lives after the first pass and 400 after the second; the single tower must be
        // there both times.
        EXPECT_EQ(systems->currentGame->Health, lives + 200 * purchases);
        EXPECT_EQ(Towers().size(), 1u);
        // Starts the round, so that the second purchase falls into it.
        screen->RequestStartRound();
    }
}

TEST_F(ShopsInAGame, TheAgentsShopEndsOnlyAPauseOfItsOwn)
{
    // Otherwise the help of a first visit would come up over the shop.
    systems->profile->MarkScreenHelpViewed("SpecialAgentScreen");
    // The shop pauses the game in both passes. Closing it must let the game go on in the first,
    // but leave it paused in the second, where the pause was there before.
    for (const bool pausedBefore : {false, true})
    {
        if (pausedBefore)
            screen->Pause(false);
        systems->screenManager->AddChild(GetScreen("SpecialAgentPopup", systems), nullptr, 0, -1.0f);
        ASSERT_TRUE(runner.WaitForScreen("SpecialAgentScreen"));
        EXPECT_TRUE(screen->IsPaused());
        Press("Close");
        ASSERT_TRUE(runner.WaitForScreenToClose("SpecialAgentScreen"));
        EXPECT_EQ(screen->IsPaused(), pausedBefore);
    }
}

} // namespace
