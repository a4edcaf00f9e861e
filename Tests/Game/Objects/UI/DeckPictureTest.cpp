/*
 * Drives the scene "Cards" with a simulated pointer and checks a deck of five cards: scrolling by
 * arrow, swipe and glide, flipping, the buttons on the cards, and the clearing away of
 * transitions. Each test starts with the pointer resting on the first card. It then clicks, drags
 * or calls the deck directly, lets a number of frames pass and reads the deck, a card or the
 * scene's list of clicks. The frame counts matter, since many checks fall in the middle of a
 * movement.
 */
#include "Game/Objects/UI/Cards/Deck.h"

#include "Framework/Math/Transitions/Transitions.h"
#include "Game/Objects/UI/Cards/CardUpgrades.h"
#include "Platform/window.h"
#include "Tests/Scenes/ShopScenes.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

namespace
{

class DeckOfFive : public testing::Test
{
protected:
    // Points in the 512 x 384 window of the runner. The centred card lies around x 256.
    static constexpr CVec2 c_onCard = {256.0f, 150.0f};
    static constexpr CVec2 c_onCardButton = {256.0f, 275.0f};
    static constexpr CVec2 c_onNextArrow = {462.0f, 192.0f};

    void SetUp() override
    {
        // A failed assertion leaves SetUp here, before the scene pointer is used.
        ASSERT_TRUE(runner.Open("Cards")) << runner.GetError();
        scene = static_cast<CCardsScene*>(runner.GetScene());
        deck = scene->deck;
        runner.Move(c_onCard.x, c_onCard.y);
        runner.Step(20);
    }

    CCardUpgrades& Card(int index) { return static_cast<CCardUpgrades&>(*deck->GetCard(index)); }
    void Click(CVec2 point)
    {
        runner.Click(point.x, point.y);
        runner.Step(4);
    }
    // Leaves the pointer pressed, so a caller that needs the end of the swipe must release it. The
    // way is covered in two moves with frames between them, so that the deck sees a movement and
    // not a jump.
    void Drag(CVec2 from, float by)
    {
        runner.Press(from.x, from.y);
        runner.Step(2);
        for (const float share : {0.5f, 1.0f})
        {
            runner.Move(from.x + share * by, from.y);
            runner.Step(2);
        }
    }

    CSceneRunner runner{{512, 384}};
    CCardsScene* scene = nullptr;
    CDeck* deck = nullptr;
};

TEST_F(DeckOfFive, AHeldArrowStepsOnAndStopsAtTheLastCard)
{
    runner.Press(c_onNextArrow.x, c_onNextArrow.y);
    runner.Step(28); // two steps, 0.4 s apart
    runner.Release(c_onNextArrow.x, c_onNextArrow.y);
    runner.Step(90);
    EXPECT_EQ(deck->GetCentredItem(), 2);

    runner.Press(c_onNextArrow.x, c_onNextArrow.y);
    runner.Step(120);
    // The offset is minus the index of the centred card, so the last of five stands at -4. Two
    // seconds of holding would be enough for more steps than there are cards.
    EXPECT_EQ(deck->GetScrollOffset(), -4.0f);
    EXPECT_FALSE(deck->IsAnimating());
    EXPECT_EQ(Card(4).GetScale(), CVec2(1.0f, 1.0f));
    EXPECT_EQ(Card(2).GetScale(), CVec2(0.75f, 0.75f));
}

TEST_F(DeckOfFive, AScrollBeyondTheEndEndsAtTheLastCard)
{
    deck->ScrollTo(17);
    runner.Step(90);
    EXPECT_EQ(deck->GetCentredItem(), 4);
    EXPECT_FALSE(deck->IsAnimating());
}

TEST_F(DeckOfFive, AFlipShowsTheOtherFaceWithinAThirdOfASecond)
{
    Card(0).Flip();
    // A flip takes 20 frames. The second call in frame 15 must be ignored: if it counted, the card
    // would still be turning in frame 20 or would show its front.
    runner.Step(15);
    EXPECT_TRUE(Card(0).IsAnimating());
    Card(0).Flip(); // too early
    runner.Step(5);
    EXPECT_FALSE(Card(0).IsAnimating());
    EXPECT_TRUE(Card(0).IsShowingBack());
}

TEST_F(DeckOfFive, ACardThatMissedTheEndOfItsFlipTakesTheNextPress)
{
    Card(0).Flip();
    for (const int framesBefore : {2, 1}) // once in each half
    {
        runner.Step(framesBefore);
        // Without updates the card cannot notice that a half of its flip has ended. The 18 frames
        // are longer than such a half of 10, so the end passes during the pause and the card must
        // catch up afterwards.
        scene->AddFlags(CBaseScreen::SCREEN_NO_UPDATE);
        runner.Step(18);
        scene->ClearFlags(CBaseScreen::SCREEN_NO_UPDATE);
    }
    runner.Step(1);
    EXPECT_TRUE(Card(0).IsShowingBack());
    EXPECT_EQ(Card(0).GetScale(), CVec2(1.0f, 1.0f));
    Click(c_onCard);
    runner.Step(30);
    EXPECT_FALSE(Card(0).IsShowingBack());
}

TEST_F(DeckOfFive, APressOnTheCardButtonStartsNoSwipeButTheNextPressDoes)
{
    // The pointer moves 30 to the left but stays on the button, so the release still counts as a
    // click.
    Drag(c_onCardButton, -30.0f);
    EXPECT_FALSE(deck->IsDragging());
    runner.Release(c_onCardButton.x - 30.0f, c_onCardButton.y);
    runner.Step(2);
    EXPECT_EQ(scene->clicks, std::vector<std::string>{"CardButton"});
    // The refusal to swipe must hold for one press only.
    Drag(c_onCard, -30.0f);
    EXPECT_TRUE(deck->IsDragging());
}

TEST_F(DeckOfFive, TheClickThatStopsAGlidePressesNothing)
{
    // The glide lasts far longer than a click, so the first click surely meets it. That click may
    // only stop the deck, and the second one reaches the button.
    deck->StartScrollTransition(0.0f, -0.1f, 5.0f);
    Click(c_onCardButton);
    EXPECT_FALSE(deck->IsGliding());
    EXPECT_TRUE(scene->clicks.empty());
    Click(c_onCardButton);
    EXPECT_EQ(scene->clicks.at(0), "CardButton");
}

TEST_F(DeckOfFive, OnlyTheButtonThatShowsOnTheCurrentCardWorks)
{
    const char* const buttons[] = {"CardButton", "CardButton", "tap", "Toggle", "tap"}; // bought, subscribed: none
    for (int index = 0; index < 5; ++index)
    {
        deck->SetScrollOffset(static_cast<float>(-index));
        runner.Step(40);
        // Forgets the clicks of the card before, since the check reads the first entry.
        scene->clicks.clear();
        Click(c_onCardButton);
        EXPECT_EQ(scene->clicks.at(0), buttons[index]) << index;
    }
    deck->SetScrollOffset(0.0f);
    runner.Step(40);
    scene->clicks.clear();
    // A card at the side has a scale of 0.75. The button lies 83 below the middle at 192, and 83 x
    // 0.75 is about 62, which gives 254. A click there must not count as a press of that button.
    Click({476.0f, 254.0f}); // the second card's
    EXPECT_EQ(scene->clicks, std::vector<std::string>{"tap"});
}

TEST_F(DeckOfFive, LeavesAndComesBackToItsPlace)
{
    for (const auto& [leave, come] : {std::pair(&CDeck::SlideOut, &CDeck::SlideIn), {&CDeck::Gather, &CDeck::Spread}})
    {
        (deck->*leave)();
        runner.Step(20);
        EXPECT_FALSE(deck->IsVisible());
        (deck->*come)();
        runner.Step(35);
        EXPECT_TRUE(deck->IsVisible());
        // The neighbour's place, 220 to the right of the centre, shows that the whole deck came
        // back to where it was.
        EXPECT_EQ(Card(1).GetAbsolutePosition(), CVec2(476.0f, 192.0f));
    }
}

TEST_F(DeckOfFive, ACardAndADeckFreeAllTheirTransitions)
{
    const int withAll = scene->transitions->GetCount();
    delete deck->GetCard(4);
    // A card owns seven transitions, and the deck has seven of its own.
    EXPECT_EQ(scene->transitions->GetCount(), withAll - 7);
    delete deck;
    // The deck must delete only the four cards that are left: 28 + 7 = 35 more transitions, 42 in
    // all.
    EXPECT_EQ(scene->transitions->GetCount(), withAll - 5 * 7 - 7);
}

} // namespace
