/*
 * Plays the hall of fame through its real screens: a scene is opened, buttons and rows are pressed
 * by simulated input, and the state of the screens is read back. The fixture owns the runner and
 * keeps a pointer to the hall, which Enter fills in, so the card checks need Enter to have run
 * first. From the hall the tests go on to the leaderboards and the lists that pop up over them.
 * The last test starts from the town instead and checks the way back.
 */
#include "Framework/BaseApplication/ScreenManager.h"
#include "Game/Objects/UI/Cards/AchievementScrollerItem.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/RowScroller.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFameLeaderboardsScreen.h"
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFameScreen.h"
#include "Game/Screens/Screens.h"
#include "Tests/Scenes/HallOfFameScenes.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

#include <set>

namespace
{

class HallOfFame : public testing::Test
{
protected:
    // The first visit begins with the help.
    void Enter(const std::string& scene)
    {
        ASSERT_TRUE(runner.Open(scene)) << runner.GetError();
        hall = Await<CHallOfFameScreen>("HallOfFameScreen");
        Await<CBaseScreen>("InfoBoxPopUp");
        Press("Close");
    }

    // Uses EXPECT because ASSERT can't be used in a function that returns a value. A screen of
    // another type comes back as null from the cast, so callers that dereference the result rely
    // on the name and the type belonging together. The 40 frames after the wait give the screen
    // time to settle before it is used.
    template <class Screen> Screen* Await(const std::string& name)
    {
        EXPECT_TRUE(runner.WaitForScreen(name)) << runner.GetError();
        runner.Step(40);
        return dynamic_cast<Screen*>(runner.GetApp().screenManager->FindChildByName(name));
    }

    // ASSERT leaves only this helper when the press fails; the test that called it runs on with
    // the failure recorded.
    void Press(const std::string& button)
    {
        ASSERT_TRUE(runner.PressButton(button)) << runner.GetError();
        runner.Step(60);
    }

    CHallOfFameLeaderboardsScreen* OpenBoards()
    {
        Press("Leaderboard");
        return Await<CHallOfFameLeaderboardsScreen>("HallOfFameLeaderboards");
    }

    // x shifts the click sideways from the row's own position, so that a test can hit another spot
    // in the same row. The position is read anew on each call because the list may have scrolled.
    void Tap(const CHallOfFamePopup& list, int row, float x)
    {
        const CVec2 place = list.GetRows()->GetItem(row)->GetAbsolutePosition();
        runner.Click(place.x + x, place.y);
        runner.Step(5);
    }

    // The cast is unchecked and relies on the deck holding nothing but achievement cards. It needs
    // hall to be set.
    const CAchievementScrollerItem& GetCard(int index) const
    {
        return static_cast<const CAchievementScrollerItem&>(*hall->GetDeck()->GetCard(index));
    }

    CSceneRunner runner{{512, 384}};
    CHallOfFameScreen* hall = nullptr;
};

TEST_F(HallOfFame, EveryAchievementHasItsOwnCardAndIsDarkUntilComplete)
{
    Enter("HallOfFame");
    // Both sets start with an empty string, so an achievement without an id or title fails to
    // insert just as a repeated one does.
    std::set<std::string> ids = {""};
    std::set<std::string> titles = {""};
    for (int index = 0; index < hall->GetDeck()->GetItemCount(); ++index)
    {
        const SAchievementInfo& info = GetCard(index).GetAchievementInfo();
        EXPECT_TRUE(ids.insert(info.id).second && titles.insert(info.title).second) << index << " " << info.title;
        // A percent sign left in one of the texts would mean that a placeholder was not filled in.
        EXPECT_EQ((info.title + info.descriptionUnachieved + info.descriptionAchieved).find('%'), std::string::npos);
    }
    EXPECT_EQ(hall->GetDeck()->GetItemCount(), 108);
    // Cards 0, 1 and 3 stand for complete, nearly complete and untouched. Card 1 matters most
    // below: at 99% its icon must still be dimmed.
    EXPECT_EQ(GetCard(0).GetProgressText() + GetCard(1).GetProgressText() + GetCard(3).GetProgressText(), "100%99%0%");
    EXPECT_FALSE(GetCard(0).IsIconDimmed());
    EXPECT_TRUE(GetCard(1).IsIconDimmed());

    Press("InfoButton");
    EXPECT_TRUE(GetCard(0).IsShowingBack());
    Press("BackButton");
    EXPECT_FALSE(GetCard(0).IsShowingBack());
}

TEST_F(HallOfFame, PagingDownAndUpMeetsEveryRankOnceAndHoldsAHundred)
{
    Enter("HallOfFame");
    const CHallOfFameLeaderboardsScreen* const boards = OpenBoards();
    const CRowScroller& rows = *boards->GetRows();
    // The wheel calls below carry no position, so the pointer is put in place once beforehand.
    runner.Move(256, 212);
    int32_t front = boards->GetRank(rows.GetCentredItem());
    // The first pass goes down the ranks and the second comes back up. A wheel value of -1 moves
    // down, hence the changed sign.
    for (const int direction : {1, -1})
    {
        for (int notch = 0; notch < 130; ++notch)
        {
            runner.Wheel(static_cast<float>(-direction));
            runner.Step(2);
            // The new centre rank goes into front and the old one into before. Each notch must
            // move exactly one rank; only after notch 120, near the end of the ranks, may it stand
            // still or move by one either way.
            const int32_t before = std::exchange(front, boards->GetRank(rows.GetCentredItem()));
            ASSERT_TRUE(front == before + direction || (notch > 120 && std::abs(front - before) <= 1)) << before;
            ASSERT_EQ(rows.GetItemCount(), 100);
            ASSERT_EQ(boards->GetRank(-1) - boards->GetRank(0), 99);
        }
        // Of 130 ranks the list holds 100 at a time, so the last window runs from 31 to 130 and
        // the first from 1 to 100.
        EXPECT_EQ(boards->GetRank(0), direction > 0 ? 31 : 1);
        // The list may still be moving after the last notch, so the starting rank for the way back
        // is read once it has come to rest.
        runner.Step(40);
        front = boards->GetRank(rows.GetCentredItem());
    }

    Press("FriendsOnlyButton");
    EXPECT_EQ(rows.GetItemCount(), 130); // on the local platform all are friends
    Press("LeftButtonPressed");
    EXPECT_EQ(rows.GetItemCount(), 0);
    Press("LeftButtonPressed");
    EXPECT_EQ(rows.GetItemCount(), 130);
}

TEST_F(HallOfFame, TickedFriendsGetOneChallenge)
{
    Enter("Challenges");
    OpenBoards();
    Press("IssueChallenge");
    const auto& list = *Await<CHallOfFamePopup>("FriendSelectionScreen");
    const CRowScroller& rows = *list.GetRows();
    ASSERT_EQ(rows.GetItemCount(), 9); // not the stranger
    // Row 1 is tapped twice and rows 3 and 0 once, so the result also depends on what a second tap
    // does. Row 3 is tapped 103 to the side of its position.
    for (const int row : {3, 1, 0, 1})
        Tap(list, row, row == 3 ? 103.0f : 0.0f);

    const float start = rows.GetScrollOffset();
    Press("NextFriend");
    EXPECT_FLOAT_EQ(rows.GetScrollOffset(), start - 1.0f);
    // A drag of 120 to the right must bring the list, which the button had moved on by one, back
    // to its start.
    runner.Press(200, 200);
    runner.Move(320, 200);
    runner.Release(320, 200);
    runner.Step(60);
    EXPECT_TRUE(rows.IsAtStart());

    Press("SendChallenge");
    // Comparing the whole vector also proves that one message was sent and not one for each row.
    EXPECT_EQ(static_cast<CHallOfFameScene*>(runner.GetScene())->GetService().sent,
              std::vector<std::string>{"PWAR_Popped 1300000 to Fig Sloe"});
    EXPECT_TRUE(runner.WaitForScreenToClose("FriendSelectionScreen"));
}

TEST_F(HallOfFame, APickedChallengeLeadsToItsCardOrToTheFriendsScores)
{
    Enter("Challenges");
    const CHallOfFameLeaderboardsScreen* const boards = OpenBoards();
    // Both outcomes are checked after the loop, so neither pick may undo what the other one did.
    for (const int row : {1, 0})
    {
        Press("Challenges");
        Tap(*Await<CHallOfFamePopup>("ChallengeSelectionScreen"), row, 0.0f);
        EXPECT_TRUE(runner.WaitForScreenToClose("ChallengeSelectionScreen"));
    }
    EXPECT_EQ(boards->GetRows()->GetItemCount(), 130);
    Press("Achievements");
    EXPECT_EQ(GetCard(hall->GetDeck()->GetCentredItem()).GetAchievementInfo().id, "PWAR_Steeley");
}

TEST_F(HallOfFame, OpenedInPlaceOfTheTownItLeadsBackThere)
{
    // Enter is not used here, so hall stays null and GetCard can't be called. The id handed over
    // must bring its own card, index 2, to the centre.
    ASSERT_TRUE(runner.OpenGame() && runner.EnterTown()) << runner.GetError();
    HandOver(static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems(), "HallOfFameScreen",
             std::make_shared<SHallOfFameScreenData>("PWAR_ZUVAinator"));
    Await<CBaseScreen>("InfoBoxPopUp");
    Press("Close");
    EXPECT_EQ(Await<CHallOfFameScreen>("HallOfFameScreen")->GetDeck()->GetCentredItem(), 2);
    EXPECT_FALSE(runner.GetApp().screenManager->FindChildByName("MainMenuScreen"));
    Press("Close");
    EXPECT_TRUE(runner.WaitForScreen("MainMenuScreen")) << runner.GetError();
}

} // namespace
