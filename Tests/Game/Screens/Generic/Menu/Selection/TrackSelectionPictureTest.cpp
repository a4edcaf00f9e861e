/*
 * Tests of the track carousel: moving it, locked cards, statistics, mastery, co-op, gifts, poor
 * track lists and thumbnails. Most set up the profile, open the selection and compare the visible
 * texts and sprite names of a card or panel, because opening is when the screen reads the profile
 * and announces news. Input goes through the runner with fixed positions and frame counts, so
 * speed and hold times are part of what is tested. One test uses a fixture that really draws,
 * since it needs loaded textures.
 */
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/UI/Selection/StatsPanel.h"
#include "Game/Screens/Generic/Menu/Selection/UnlockPopups.h"
#include "Tests/Game/Screens/Generic/Menu/Selection/SelectionFixture.h"

using testing::Contains;
using testing::IsSupersetOf;
using testing::Not;

class Carousel : public Selection
{
protected:
    using Selection::Selection;

    // The number of frames sets the speed: from 220 to 310 it is 22.5 a frame in 4 frames, a
    // flick, and 3 a frame in 30. It must not be 0, as it is the divisor. The steps after the
    // release let the carousel settle.
    void Stroke(float fromX, float toX, int frames)
    {
        runner.Press(fromX, 192.0f);
        for (int frame = 0; frame <= frames; ++frame)
        {
            runner.Move(std::lerp(fromX, toX, static_cast<float>(frame) / static_cast<float>(frames)), 192.0f);
            runner.Step();
        }
        runner.Release(toX, 192.0f);
        runner.Step(60);
    }

    // The track ice_flow is tied to this tower and has no card until the player owns it, which
    // makes 12 cards of the 13 tracks.
    void UnlockGift() { player->UnlockTower(systems->towerFactory->GetTypeByName("RezadiDad")); }
};

class DrawnCarousel : public Carousel
{
protected:
    DrawnCarousel() : Carousel(true) {}
};

TEST_F(Carousel, MovesByFlickDragKeyAndArrow)
{
    Open("z_factor");
    EXPECT_EQ(Centred(), 3);
    Stroke(220.0f, 310.0f, 4);
    EXPECT_EQ(Centred(), 2) << "a flick";
    Stroke(220.0f, 310.0f, 30);
    EXPECT_EQ(Centred(), 2) << "as far, but slowly";
    Stroke(340.0f, 140.0f, 40);
    EXPECT_EQ(Centred(), 3) << "slowly, but past the half";
    Key(KEY_LEFT);
    runner.Step(30);
    EXPECT_EQ(Centred(), 2);

    runner.Resize(1366, 768);
    runner.Step(3);
    // A height of 384 makes this window 683 wide, 341.5 to each side of the middle at 256. The
    // arrow thus lies about 50 from the right edge, as 462 does in the window of 512.
    runner.Press(256.0f + 291.0f, 192.0f);
    // 44 frames at 60 a second are 0.73 s, which holds steps at 0, 0.4, 0.55 and 0.7 s: four, from
    // card 2 to card 6.
    runner.Step(44);
    runner.Release(256.0f + 291.0f, 192.0f);
    runner.Step(60);
    EXPECT_EQ(Centred(), 6) << "a step at once, one after 0.4 s, and then one every 0.15 s";

    runner.Resize(512, 384);
    runner.Step(3);
    runner.Click(462.0f, 192.0f);
    runner.Step(30);
    EXPECT_EQ(Centred(), 7) << "a click may be shorter than a frame";
    player->Rank = 34;
    runner.Press(462.0f, 192.0f);
    // Held far longer than the four steps to the end need, so the carousel must stop at the last
    // card by itself.
    runner.Step(150);
    runner.Release(462.0f, 192.0f);
    runner.Step(10);
    EXPECT_EQ(Centred(), 11);
    EXPECT_FALSE(IsOpen("GameModeScreen")) << "letting go of the arrow is no press on the last card";
}

TEST_F(Carousel, LockedCardsSayWhatIsMissingAndOpenNothing)
{
    player->SetMapMedal("igloos", MEDAL_GOLD);
    // slalom asks for two medals on intermediate tracks. The gold on igloos counts and this one
    // doesn't, so one is still missing until the bronze below.
    player->SetMapMedal("stream", MEDAL_CLASSIC); // no win of its own
    Open("slalom");
    EXPECT_EQ(screen->GetCards().size(), 12u);
    EXPECT_EQ(std::ranges::count_if(screen->GetCards(), &CMapSelectItem::IsLocked), 3);
    EXPECT_THAT(Shown(Card("slalom")), Contains("Win a medal on 1 more intermediate track"));
    EXPECT_THAT(Shown(Card("bigfoot")), IsSupersetOf({"Reach rank 34", "flames", "padlock_shared"}));
    Key(KEY_ENTER);
    EXPECT_FALSE(IsOpen("GameModeScreen"));

    player->SetMapMedal("stream", MEDAL_BRONZE);
    player->Rank = 14;
    // Replaces the marks that UseTracks made, so slalom, open by its medals, and promontory, open
    // from rank 14, are news. bigfoot needs rank 34 and must not be announced.
    player->ViewedMapUnlocks = {"igloos", "stream", "patch", "tidal_pools", "daffodils"};
    Open();
    const auto announced = Shown(*WaitFor("MapUnlockPopup").GetMainRoot());
    EXPECT_THAT(announced, IsSupersetOf({"random_slalom_thumb", "random_promontory_thumb"}));
    EXPECT_THAT(announced, Not(Contains("random_bigfoot_thumb")));
    // The popup has marked its tracks as seen, so a second visit stays quiet.
    Open();
    EXPECT_FALSE(IsOpen("MapUnlockPopup"));
}

TEST_F(Carousel, StatisticsSlideOutCountAndJump)
{
    // Bronze is on three tracks, silver on two and gold on one, which are the counts that the
    // panel has to show below.
    const std::pair<const char*, int32_t> won[] = {{"monkey_lane", MEDAL_BRONZE | MEDAL_SILVER | MEDAL_GOLD},
                                                   {"dock_side", MEDAL_BRONZE | MEDAL_SILVER | MEDAL_REVERSE},
                                                   {"snowy_backyard", MEDAL_BRONZE | MEDAL_CLASSIC},
                                                   {"z_factor", MEDAL_CLASSIC}};
    for (const auto& [track, medals] : won)
        for (const auto& [medal, flag] : c_medalFlags)
            if (medals & medal)
                player->SetMapMedal(track, medal);
    Open();
    const CStatsPanel& panel = screen->GetStatsPanel();
    Press("Stats");
    runner.Step(20);
    EXPECT_THAT(Shown(panel.GetRoot()), IsSupersetOf({"Beginner (35%)", "Intermediate (0%)"}));
    Press("RightButton");
    EXPECT_THAT(Shown(panel.GetRoot()), IsSupersetOf({"3", "2", "1", "0/4"}));

    // The fourth row of the panel, at 90 + 79 + 3 x 27 = 250, belongs to group 3, whose one track
    // is promontory.
    runner.Click(195.0f, 90.0f + 79.0f + 3 * 27.0f);
    runner.Step(90);
    EXPECT_EQ(&Card("promontory"), screen->GetCentredCard());
    // Escape is taken by the open panel and must not leave the screen as well.
    Key(KEY_ESCAPE);
    EXPECT_FALSE(panel.IsOpen());
    EXPECT_FALSE(IsOpen("LoadingScreen"));
    Stroke(140.0f, 340.0f, 40);
    EXPECT_EQ(&Card("slalom"), screen->GetCentredCard()) << "it can be dragged again after the jump";

    // A panel without a screen, processed by hand, so that the times are exact. The two places
    // mirror each other: with ends at -185 and 0, each is 55.5 from where its slide began.
    CStatsPanel alone(systems, systems->trackList, nullptr);
    alone.SetOpen(true);
    alone.Process(SGameTime(0.125f));
    EXPECT_NEAR(alone.GetRoot().GetX(), -129.5f, 0.01f);
    // A whole second finishes the opening, so the closing starts from the end of the way.
    alone.Process(SGameTime(1.0f));
    alone.SetOpen(false);
    alone.Process(SGameTime(0.125f));
    EXPECT_NEAR(alone.GetRoot().GetX(), -55.5f, 0.01f);
}

TEST_F(Carousel, MasteryOnAndOffLeavesEveryCardAsItWas)
{
    UnlockGift();
    player->Mastery.UnlockedLevel = 1;
    player->SetMapMedal("monkey_lane", MEDAL_GOLD);
    player->SetMapMedal("monkey_lane_mastery", MEDAL_BRONZE);
    Open("ice_flow");
    EXPECT_TRUE(Card("ice_flow").IsWrapped());
    // The gift unwraps while its card is in the centre, and this waits until it is done.
    runner.Step(100);
    EXPECT_FALSE(Card("ice_flow").IsWrapped());
    const auto looks = [&]
    {
        std::vector<std::vector<std::string>> all;
        for (const CMapSelectItem* const card : screen->GetCards())
        {
            all.push_back(Shown(*card));
            // The preview sprites go away as thumbnails load, at a time that varies, so they would
            // make equal cards look different.
            std::erase_if(all.back(), [](const std::string& cell) { return cell.ends_with("_thumb"); });
        }
        return all;
    };
    const auto before = looks();

    Press("MasteryToggle");
    EXPECT_THAT(Shown(Card("monkey_lane")), IsSupersetOf({"mastery_bronze_medal", "mastery_banner"}));
    EXPECT_THAT(Shown(Card("monkey_lane")), Not(Contains("gold_medal")));
    // Counts the cards that are not locked: at mastery level 1 these are the four beginner tracks.
    EXPECT_EQ(std::ranges::count(screen->GetCards(), false, &CMapSelectItem::IsLocked), 4);
    // Mastery has a gift of its own, so the card unwrapped before is wrapped again, and must come
    // back unwrapped when mastery goes off.
    EXPECT_TRUE(Card("ice_flow").IsWrapped());
    Press("MasteryToggle");
    EXPECT_EQ(looks(), before);

    // The same the other way round: the cards are built with mastery on and must look alike once
    // it is off.
    player->Mastery.Enabled = true;
    Open();
    Press("MasteryToggle");
    EXPECT_EQ(looks(), before) << "the gift too";
}

TEST_F(Carousel, CoopKeepsMedalsAndGiftsOfItsOwn)
{
    UnlockGift();
    player->Mastery = {.UnlockedLevel = 1, .Enabled = true};
    // The gift counts as unwrapped in the single player's list, and this must not unwrap the one
    // in co-op.
    player->MarkScreenHelpViewed("ice_flow_fade");
    player->SetMapMedal("monkey_lane_coop", MEDAL_SILVER);
    auto coop = std::make_shared<SCoopTrackSelectData>();
    // UseTracks replaces both lists, so the long one is kept and put back. Just co-op then has the
    // two cards.
    const CTrackList all = systems->trackList;
    UseTracks(
        R"([0, "monkey_lane", "", 0, 0, false, false], [1, "ice_flow", "", 0, 0, false, false, true, ["RezadiDad"]])");
    systems->trackList = all;
    OpenWith(coop);
    EXPECT_EQ(screen->GetCards().size(), 2u);
    EXPECT_THAT(Shown(Card("monkey_lane")), Contains("silver_coop_medal"));
    EXPECT_TRUE(Card("ice_flow").IsWrapped());
    screen->JumpToCard(screen->FindCard("ice_flow"));
    runner.Step(60);

    // The entry is shared, so the change reaches the next opening. In a view-only list Enter must
    // start nothing.
    coop->viewOnly = true;
    OpenWith(coop);
    EXPECT_FALSE(Card("ice_flow").IsWrapped());
    Key(KEY_ENTER);
    EXPECT_FALSE(IsOpen("GameModeScreen"));
}

TEST_F(Carousel, SurvivesPoorListsAndLeavesNoTransitionBehind)
{
    // Counted before the first screen opens, so whatever is still there at the end was left by the
    // screens.
    const int transitions = systems->transitions->GetCount();
    // An empty list, and one of which a single card remains. The name to open is in neither, and
    // every kind of movement must cope with that.
    for (const char* const tracks :
         {"", R"([0, "unpainted", "", 0, 0, false, true], [7, "monkey_lane", "", 0, 0, false, false])"})
    {
        UseTracks(tracks);
        Open("nowhere");
        EXPECT_EQ(screen->GetCards().size(), *tracks ? 1u : 0u);
        Stroke(220.0f, 310.0f, 4);
        Key(KEY_RIGHT);
        screen->JumpToDifficulty(TRACK_GROUP_EXPERT);
        runner.Step(10);
    }
    screen->MarkForRemoval();
    WaitUntilGone("TrackSelectionScreen");
    EXPECT_EQ(systems->transitions->GetCount(), transitions);

    UseTracks("");
    Open();
    Key(KEY_ENTER);
    Press("Home");
    WaitUntilGone("TrackSelectionScreen");
}

TEST_F(Carousel, MasteryPopupHasAPageForEachNewLevel)
{
    Open();
    SMasteryUnlockData levels;
    // The popup covers the levels after the previous one, so from 1 to 3 there are pages for
    // intermediate and advanced but none for beginner. "Next" therefore leads to the last page,
    // which has the "Close".
    levels.previousLevel = 1;
    levels.newLevel = 3;
    screen->AddChild(GetScreen("MasteryUnlockPopupScreen", systems), &levels, 0, -1.0f);
    const auto texts = Shown(*WaitFor("MasteryUnlockPopupScreen").GetMainRoot());
    for (const auto& [group, pages] : {std::pair("The beginner", 0), {"The intermediate", 1}, {"The advanced", 1}})
        EXPECT_EQ(std::ranges::count_if(texts, [&](const auto& text) { return text.starts_with(group); }), pages);
    Press("Next");
    Press("Close");
    WaitUntilGone("MasteryUnlockPopupScreen");
}

TEST_F(DrawnCarousel, OnlyCardsInViewKeepTheirThumbnails)
{
    const auto waitForThumbnail = [&](const char* track)
    {
        // The name is 0 until the texture has been created. After 5000 frames the loop gives up
        // without failing, and the checks that follow show it.
        for (int frame = 0; frame < 5000 && Card(track).GetThumbnailTexture()->GetOwnGLName() == 0; ++frame)
            runner.Step();
        runner.Step(2);
    };
    Open();
    waitForThumbnail("monkey_lane");
    // The loaded thumbnail has taken the place of the small preview sprite.
    EXPECT_THAT(Shown(Card("monkey_lane")), Not(Contains("preview_monkey_lane_thumb")));
    // This point lies in the water of the track's picture, so clearly more blue than red means
    // that the real thumbnail was drawn.
    const CRGBA pond = runner.TakePicture().At(311, 168);
    EXPECT_GT(pond.b, pond.r + 60);

    screen->JumpToCard(11);
    // Four frames after the jump the card has been in view too briefly for a load, so it shows its
    // preview.
    runner.Step(4);
    EXPECT_EQ(screen->GetCentredCard()->GetThumbnailTexture()->state, eTextureState::Registered) << "it flies past";
    EXPECT_THAT(Shown(*screen->GetCentredCard()), Contains(testing::StartsWith("preview_")));
    waitForThumbnail("bigfoot");
    // The first card is now far out of view and must not hold on to its loaded texture.
    EXPECT_NE(Card("monkey_lane").GetThumbnailTexture()->state, eTextureState::Ready);
}
