/*
 * Runs the whole game without a player to test the mission lists, the trek and some of their
 * widgets. The Missions fixture prepares a profile before the town opens, then offers helpers that
 * click, press, wait and win a game; Trek adds a running event on top of it. Most tests walk a
 * full circle: choose a mission, win it, return to the list and compare the profile with the
 * reward that was promised. The helpers throw on failure, so a step that goes wrong ends the test
 * there. Frame counts matter, since several checks look at a screen while it is still moving.
 */
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/TrackCard.h"
#include "Game/Objects/UI/Odyssey/OdysseyInfoPanel.h"
#include "Game/Objects/UI/Odyssey/OdysseyResultsPanel.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Missions/MissionSelectionScreen.h"
#include "Game/Screens/Generic/Menu/Missions/SpecialMissionSelectionScreen.h"
#include "Game/Screens/Generic/Menu/Odyssey/OdysseyPathSelectionScreen.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Screens.h"
#include "Tests/Support/CountingRenderLayer.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/SceneRunner.h"

#include <gmock/gmock.h>

namespace
{

// The real program, in the town of a player of rank 20 who has all towers and has seen all there is to announce.
class Missions : public testing::Test
{
protected:
    static constexpr CVec2 c_middle = {256.0f, 192.0f};

    void SetUp() override
    {
        ASSERT_TRUE(runner.OpenGame()) << runner.GetError();
        systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        player = systems->profile;
        // The profile must be complete before EnterTown, otherwise the town would open with
        // announcements that cover the buttons.
        player->Rank = 20;
        player->TipsSeen = TIP_ALL;
        // Tower types are bit flags, so doubling steps from one to the next, with both ends
        // included.
        for (uint64_t type = TOWER_DIRU_RIDAZE; type <= TOWER_REZADI_DAD; type <<= 1)
        {
            player->UnlockTower(type);
            player->UnlockedLevel4Upgrades[type] = true;
        }
        // Missions named here are not announced again. Those missing from the list are used by
        // tests that wait for MapUnlockPopup.
        player->ViewedMapUnlocks = {"RandomMission", "full_house", "vuva_madness"};
        ASSERT_TRUE(runner.EnterTown()) << runner.GetError();
    }

    // Throws instead of asserting because it returns a reference and has nothing to return on
    // failure. A screen of the wrong type throws as well, from the cast.
    template <class Screen = CBaseScreen> Screen& WaitFor(const std::string& name)
    {
        if (!runner.WaitForScreen(name))
            throw std::runtime_error(runner.GetError());
        return dynamic_cast<Screen&>(*systems->screenManager->FindScreenByName(name));
    }

    template <class Screen> Screen& EnterByHub(const std::string& button, const std::string& screen)
    {
        Click({256.0f, 136.0f}); // the temple
        Press(button);
        return WaitFor<Screen>(screen);
    }

    // Only 4 frames pass, so callers that need a finished animation step further themselves.
    void Press(const std::string& button)
    {
        if (!runner.PressButton(button))
            throw std::runtime_error(runner.GetError());
        runner.Step(4);
    }

    // The pointer arrives two frames before the click, so that what lies under it can notice the
    // pointer first.
    void Click(CVec2 point)
    {
        runner.Move(point.x, point.y);
        runner.Step(2);
        runner.Click(point.x, point.y);
        runner.Step(4);
    }

    void Answer(const std::string& button)
    {
        Press(button);
        runner.WaitForScreenToClose("ConfirmationScreen");
    }

    void HoldKey(int key, int frames)
    {
        systems->input->SpecialKeyDown(key);
        runner.Step(frames);
        systems->input->SpecialKeyUp(key);
    }

    bool IsOpen(const std::string& name) { return systems->screenManager->FindScreenByName(name) != nullptr; }

    // Its first round is its last, and is survived.
    void WinTheGame()
    {
        CGameScreen& game = WaitFor<CGameScreen>("GameScreen");
        // The extra health keeps the untended round from being lost.
        systems->currentGame->Health += 5000;
        game.RequestStartRound();
        game.ProcessGame();
        // Set only once the round has started, so that the number read is that of the running
        // round. That makes it the last one, and surviving it wins the game.
        game.m_gameRules->targetRound = systems->roundManager->GetRoundNumber();
        // The game is advanced directly, without frames of the runner, until the round is over.
        while (systems->roundManager->running)
            game.ProcessGame();
        const auto hasPopup = [this] { return IsOpen("WinScreen") || IsOpen("AchievementPopupScreen"); };
        // Achievements may be told before the win, in any number, so each is closed until
        // WinScreen shows. If neither screen comes, RunUntil ends the loop and the WaitFor below
        // throws.
        while (runner.RunUntil(hasPopup, "The win is not told") && !IsOpen("WinScreen"))
        {
            Press("Ok");
            runner.WaitForScreenToClose("AchievementPopupScreen");
        }
        WaitFor("WinScreen");
        Press("Next");
    }

    // Declared before runner, which holds its address: members are destroyed in reverse order, so
    // the counts outlive their user.
    SRenderCounts counts;
    CSceneRunner runner{{.width = 512, .height = 384, .counts = &counts}};
    CGameSystemPointers* systems = nullptr;
    CPlayerProfileV1* player = nullptr;
};

TEST_F(Missions, ANumberedOneIsPlayedPaidStampedAndFollowedByTheNext)
{
    auto* screen = &EnterByHub<CMissionSelectionScreen>("RandomMissions", "MissionSelectionScreen");
    // Panel 2 is the one to the right of the starting mission. After Random it must sit at index
    // 1, and it is the mission that the click in the middle then starts.
    const std::string next = screen->GetPanel(2)->CreateGameScreenPacket()->missionId;
    Press("Random");
    runner.Step(60);
    ASSERT_EQ(screen->GetPanel(1)->CreateGameScreenPacket()->missionId, next);
    const std::string reward = screen->GetPanel(1)->GetRewardString();
    const uint64_t before = player->ZoderiVerur;
    Click(c_middle);
    WinTheGame();
    // The panel's text is compared with what the profile really gained, so the promise and the
    // payment can't drift apart.
    EXPECT_EQ("$" + std::to_string(player->ZoderiVerur - before), reward);
    EXPECT_THAT(player->MissionCompletion.Random, testing::ElementsAre(std::stoi(next)));

    screen = &WaitFor<CMissionSelectionScreen>("MissionSelectionScreen");
    // Forgets the announcements, so that coming back has one to make.
    player->ViewedMapUnlocks.clear();
    Click(c_middle); // is not heard under the falling stamp
    // Just after the return the next mission is still at index 1. Once the popup has come it is at
    // index 0, because the finished one before it has left the list.
    EXPECT_EQ(screen->GetPanel(1)->CreateGameScreenPacket()->missionId, next);
    EXPECT_FALSE(IsOpen("MapUnlockPopup") || IsOpen("LoadingScreen"));
    WaitFor("MapUnlockPopup");
    runner.Step(60);
    EXPECT_EQ(screen->GetList().GetCentredItem(), 1);
    EXPECT_EQ(screen->GetPanel(0)->CreateGameScreenPacket()->missionId, next);
    EXPECT_TRUE(player->IsMapUnlockViewed("RandomMission"));
}

TEST_F(Missions, WithNoneInReachOnlyAResetBringsOne)
{
    // With 240 missions done the list is empty but shows text 211; the test below, with 250 done,
    // expects text 210. The two cases must stay apart.
    for (int32_t mission = 0; mission < 240; ++mission)
        player->AddRandomMissionCompletion(mission);
    auto& screen = EnterByHub<CMissionSelectionScreen>("RandomMissions", "MissionSelectionScreen");
    EXPECT_EQ(screen.GetEmptyListText(), systems->loc->GetText(211));
    Press("Reset");
    Answer("ConfirmNo");
    // A No leaves the list as empty as it was; only the Yes below brings three missions.
    EXPECT_EQ(screen.GetList().GetItemCount(), 0);
    Press("Reset");
    Answer("ConfirmYes");
    EXPECT_EQ(screen.GetList().GetItemCount(), 3);
    EXPECT_EQ(screen.GetEmptyListText(), "");
    EXPECT_FALSE(IsOpen("LoadingScreen"));
}

TEST_F(Missions, TheLastOneLeavesAnEmptyList)
{
    for (int32_t mission = 0; mission < 250; ++mission)
        player->AddRandomMissionCompletion(mission);
    HandOver(systems, "MissionSelectionScreen", std::make_shared<CMissionSelectData>(7, true));
    auto& screen = WaitFor<CMissionSelectionScreen>("MissionSelectionScreen");
    runner.Step(120);
    EXPECT_EQ(screen.GetEmptyListText(), systems->loc->GetText(210));
}

TEST_F(Missions, ASavedGameIsReplacedOnlyAfterAYes)
{
    // A completed mission is there from the start, so the last check can show that starting
    // another neither adds to the list nor clears it.
    player->AddRandomMissionCompletion(3);
    HandOver(systems, "GameScreen", std::make_shared<SGameScreenPacket>(CHeadlessGame::MakePacket("dock_side")));
    WaitFor("GameScreen");
    systems->currentGame->Save();
    // MissionSelectionScreen comes last because the click after the loop, which is answered with
    // Yes, has to land on it.
    for (const char* const screen : {"SpecialMissionSelectionScreen", "MissionSelectionScreen"})
    {
        HandOver(systems, screen);
        WaitFor(screen);
        Click(c_middle);
        Answer("ConfirmNo");
        EXPECT_FALSE(IsOpen("LoadingScreen"));
        EXPECT_TRUE(CGameProfile::HasSavedGame(*systems, eGameType::Standard));
    }
    Click(c_middle);
    Answer("ConfirmYes");
    EXPECT_EQ(WaitFor<CGameScreen>("GameScreen").m_packet.gameType, eGameType::Random);
    EXPECT_THAT(player->MissionCompletion.Random, testing::ElementsAre(3));
}

TEST_F(Missions, ASpecialOneIsChosenWithKeysAndPaid)
{
    auto* screen = &EnterByHub<CSpecialMissionSelectionScreen>("SpecialMissions", "SpecialMissionSelectionScreen");
    Click({50.0f, c_middle.y}); // the arrow that leads nowhere
    runner.Step(5);
    EXPECT_FALSE(IsOpen("LoadingScreen"));
    // One notch down goes to item 1 and one up returns to item 0, so the keys below start from the
    // first item.
    for (const int notches : {-1, 1})
    {
        runner.Wheel(static_cast<float>(notches));
        runner.Step(60);
        EXPECT_EQ(screen->GetList().GetCentredItem(), notches < 0 ? 1 : 0);
    }
    // The key repeats while it is held: 28 frames are long enough for two steps, from item 0 to
    // item 2, and too short for a third.
    HoldKey(KEY_RIGHT, 28); // two steps
    runner.Step(60);
    EXPECT_EQ(screen->GetList().GetCentredItem(), 2);
    HoldKey(KEY_ENTER, 3);
    EXPECT_FALSE(IsOpen("LoadingScreen")) << "it asks for rank 22";
    Press("PrevMission");
    runner.Step(60);

    const std::string reward = screen->GetPanel(1)->GetRewardString();
    const uint64_t before = player->ZoderiVerur;
    HoldKey(KEY_ENTER, 60);
    EXPECT_EQ(WaitFor<CGameScreen>("GameScreen").m_packet.missionId, "vuva_madness");
    // The game must be the only screen left, with no selection or loading screen beneath it.
    EXPECT_EQ(systems->screenManager->GetChildren().size(), 1u);
    EXPECT_EQ(systems->currentGame->Money, 30000.0);
    WinTheGame();
    EXPECT_EQ("$" + std::to_string(player->ZoderiVerur - before), reward);
    EXPECT_EQ(player->Tokens, 3u);

    screen = &WaitFor<CSpecialMissionSelectionScreen>("SpecialMissionSelectionScreen");
    // The rank rises while the list is already open. At 24 one more mission is announced, but
    // special_agents_only must stay unannounced.
    player->Rank = 24;
    WaitFor("MapUnlockPopup");
    EXPECT_EQ(screen->GetList().GetCentredItem(), 1);
    EXPECT_TRUE(player->IsMapUnlockViewed("there_can_be_only_one"));
    EXPECT_FALSE(player->IsMapUnlockViewed("special_agents_only"));
}

// A trek is announced: a path of six tracks, one of two, and no third.
class Trek : public Missions
{
protected:
    void SetUp() override
    {
        Missions::SetUp();
        // InitialMap counts as the first track of both paths: 1 + 5 gives six and 1 + 1 gives two.
        // Only the second path has a reward.
        JsonValue event = JsonValue::parse(R"({"type": "pwar_od", "id": "trek", "rewards": [], "metadata": {
            "InitialMap": {"Map": "monkey_lane"}, "Paths": [
            {"MapInfo": [{"Map": "?"}, {"Map": "?"}, {"Map": "?"}, {"Map": "?"}, {"Map": "?"}]},
            {"MapInfo": [{"Map": "igloos"}], "CompletionReward": {"ZoderiVerur": 1000, "Tokens": 4}}]}})");
        // The event starts and ends equally far from now, so it is running whenever the test is
        // run.
        const uint64_t now = SpecialTimedEventHelper::GetNow();
        event["start"] = now - 3'600'000;
        event["end"] = now + 3'600'000;
        // The event goes through the file and is loaded again, so the tests also cover reading it.
        // The event list is reached through GetInstance, so each test loads its own over what was
        // there.
        CSpecialEvents::SaveEventsFile(*systems->fileIO, JsonValue::array({event}));
        CSpecialEvents::GetInstance()->LoadEventsFile(*systems->fileIO);
        odyssey = systems->odysseyManager;
        player->MarkScreenHelpViewed("OdysseyPathScreen");
    }

    COdysseyPathSelectionScreen& Arrive()
    {
        auto& screen = WaitFor<COdysseyPathSelectionScreen>("OdysseyPathScreen");
        runner.Step(90);
        return screen;
    }

    // The name handed over is not the one the screen is found by: it is opened as
    // OdysseyPathSelectionScreen and waited for as OdysseyPathScreen.
    COdysseyPathSelectionScreen& Open()
    {
        HandOver(systems, "OdysseyPathSelectionScreen");
        runner.WaitForScreenToClose("LoadingScreen");
        return Arrive();
    }

    // They lie below and above their row in turn; the next one's name stands at its lower edge.
    void ClickIsland(const COdysseyPathSelectionScreen& screen, int index, bool seaAcross = false)
    {
        const CVec2 row = screen.GetInfoPanel()->GetPathDisplay().GetScroller().GetItem(index)->GetAbsolutePosition();
        // Index 0 gives +82 and index 1 gives -40. With seaAcross the two are swapped, so index 0
        // gives -40 and the click falls on the water opposite the island.
        Click(row + CVec2(0.0f, (index % 2 == 0) != seaAcross ? 82.0f : -40.0f));
    }

    COdysseyManager* odyssey = nullptr;
};

TEST_F(Trek, IsChosenPlayedAndPaidOnce)
{
    EnterByHub<COdysseyPathSelectionScreen>("Odyssey", "OdysseyPathScreen");
    COdysseyPathSelectionScreen* screen = &Arrive();
    // Agents join the 1000 and the 4 tokens of the event, which makes the three result tiles
    // checked below.
    odyssey->rewards[1].Agents[TOWER_BEE_KEEPER] = 2;
    Press("Prev");
    runner.Step(150);
    EXPECT_EQ(odyssey->pathIndex, 1);
    // Island 1 can't be played before island 0, and the water opposite island 0 is no button, so
    // neither click may ask for confirmation.
    ClickIsland(*screen, 1);
    ClickIsland(*screen, 0, true);
    EXPECT_FALSE(IsOpen("OdysseyConfirmationScreen"));
    ClickIsland(*screen, 0);
    Press("ConfirmYes");
    WinTheGame();

    screen = &Arrive();
    // Read between the two games, so the difference holds the second win's own reward as well as
    // the trek's. That is why it is at least 1000 and not equal to it.
    const uint64_t before = player->ZoderiVerur;
    ClickIsland(*screen, 1);
    EXPECT_EQ(odyssey->sessionCount, 1);
    WinTheGame();

    const COdysseyResultsPanel& results = *Arrive().GetResultsPanel();
    const uint64_t paid = player->ZoderiVerur - before;
    EXPECT_GE(paid, 1000u);
    EXPECT_EQ(player->GetTowerInventoryAmount(TOWER_BEE_KEEPER), 2u);
    // A click while the results are still counting must be dropped, not kept for later: after 400
    // frames the panel is finished but not closed.
    Click(c_middle); // too early
    runner.Step(400);
    ASSERT_TRUE(results.finished && !results.closed);
    ASSERT_EQ(results.GetTiles().size(), 3u);
    for (size_t i = 0; i < 3; ++i)
        EXPECT_EQ(results.GetTiles()[i]->GetX(), 120.0f * (float(i) - 1.0f));
    Click(c_middle);
    runner.Step(12);
    EXPECT_TRUE(results.closed);

    // Opening the screen a second time must neither show the results nor pay again.
    screen = &Open();
    EXPECT_EQ(screen->GetResultsPanel(), nullptr);
    EXPECT_FALSE(screen->GetInfoPanel()->GetPathDisplay().IsFinalRowAnimating());
    EXPECT_EQ(player->ZoderiVerur - before, paid);
    EXPECT_EQ(player->Tokens, 4u);
}

TEST_F(Trek, IsDraggedWithoutPressingAnIslandAndStartedOverAfterAYes)
{
    odyssey->StartOdyssey();
    odyssey->AdvanceProgress();
    const COdysseyInfoPanel& panel = *Open().GetInfoPanel();
    // The press moves 170 to the left before it is let go. That is far enough to count as a drag,
    // so the release must not start a game.
    runner.Press(190.0f, 220.0f);
    runner.Step(2);
    runner.Move(20.0f, 220.0f);
    runner.Step(2);
    runner.Release(20.0f, 220.0f);
    runner.Step(4);
    EXPECT_NEAR(panel.GetPathLayer().GetX(), -320.0f, 1.0f);
    EXPECT_TRUE(panel.scrolledFar);
    EXPECT_FALSE(IsOpen("LoadingScreen"));

    Press("Reset");
    Answer("ConfirmNo");
    EXPECT_EQ(odyssey->state, COdysseyManager::eState::Playing);
    Press("Reset");
    Answer("ConfirmYes");
    EXPECT_EQ(odyssey->state, COdysseyManager::eState::NotStarted);
    Arrive();
    // Press throws if the button can't be pressed, so this line checks that a path can be chosen
    // again after the reset.
    Press("Prev");
}

TEST_F(Trek, ThatEndsSoonIsToldOfOnceInTheTownOfTheNextRun)
{
    odyssey->StartOdyssey();
    odyssey->AdvanceProgress();
    odyssey->state = COdysseyManager::eState::NotStarted; // a new run knows the paths, but not how far the player is
    odyssey->inProgress = false;
    // The first visit to the town tells of the trek and the second must stay silent.
    for (const bool told : {true, false})
    {
        HandOver(systems, "MainMenuScreen");
        runner.WaitForScreenToClose("LoadingScreen");
        runner.Step(30);
        ASSERT_EQ(IsOpen("ConfirmationScreen"), told);
        if (told)
            Answer("ConfirmOk");
    }
}

TEST_F(Trek, ThatHasEndedIsToldOfOnceAndLeadsBackToTheTown)
{
    odyssey->StartOdyssey();
    // An end time of 1 lies far in the past, so the event is over before the screen opens.
    odyssey->endTime = 1;
    EXPECT_EQ(Open().GetInfoPanel(), nullptr);
    EXPECT_FALSE(player->IsOdysseyInProgress()) << "the hub would tell of it again";
    Press("ConfirmOk");
    WaitFor("MainMenuScreen");
}

TEST_F(Trek, ItsWidgetsGiveBackTheirTransitionsAndCountInTime)
{
    const auto transitions = systems->transitions->GetCount();
    odyssey->StartOdyssey();
    odyssey->pathIndex = 1;
    // Gives the results panel rewards to show, so that it is built with its contents.
    odyssey->ComputeRewards();
    {
        CBasePositionableObject root;
        AddNode<COdysseyInfoPanel>(root, systems, nullptr, nullptr, true)->PlayPopInAnimation();
        AddNode<COdysseyResultsPanel>(root, systems, nullptr, CVec2());
        root.DeleteChildren();
        COdysseyInfoPanel alone(systems, nullptr, nullptr, false);
    }
    EXPECT_EQ(systems->transitions->GetCount(), transitions);

    COdysseyRewardItem tile(nullptr, new CSprite(nullptr, false, 0.0f, 0.0f), nullptr, 1000, "$%d", nullptr, c_White);
    tile.Start();
    int frames = 0;
    // No time passes in these calls, so the tile has to count by frames and not by the clock.
    for (; !tile.IsDone(); ++frames)
        tile.Process(SGameTime(0.0f));
    EXPECT_EQ(frames, 67);
}

TEST_F(Missions, AMedalOnACoopCardSwingsBack)
{
    CTrackCard card(systems,
                    systems->textureManager->GetSpriteInfoPtr("random_mission_map_thumbs", "random_igloos_thumb"), {});
    card.ShowCoopMedal(MEDAL_SILVER);
    card.SwingMedals(50.0f, 40.0f);
    card.Process(SGameTime(0.0f));
    // One call with no time passed is enough to change the swing, so it too moves per frame.
    EXPECT_FLOAT_EQ(card.medals->GetSwing(2), 26.0f);
}

} // namespace
