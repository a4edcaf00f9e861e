/*
 * Plays through the town's menu in the real program: the intro, the buildings and their screens,
 * rewards, news, offers and the hub from which a game is started or resumed. Most tests enter the
 * town through the fixture, change the profile, feeds or events, and then wait frame by frame with
 * an upper limit until the town shows the result. HandOver leads from one main screen to another,
 * and coming back shows what a newly made town does with the same state.
 */
#include "Tests/Game/Screens/Tablet/Menu/TownFixture.h"

#include "Framework/BaseApplication/VideoCaptureInterface.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/SafeFile.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Objects/UI/Town/NewsBuilding.h"
#include "Game/Screens/Generic/PopupScreenBase.h"
#include "Platform/calendar.h"

#include <map>

TEST_F(InTown, ANewPlayerIsWelcomedOnceAndPlaysAfterFourClicks)
{
    StartProgram();
    Wait("MainMenuScreen");
    runner->Step(45);
    // The first of the four clicks cuts the intro short; Ok, the temple and the quick play button
    // are the other three.
    runner->Click(256.0f, 192.0f);
    runner->Step(110); // the view comes down; the whole intro takes three times as long
    EXPECT_TRUE(Town().IsTownActive());
    Press({"Ok"});
    WaitUntilGone("WelcomePopup");
    Tap(c_temple);
    Press({"QuickPlay"});
    Wait("GameScreen");
    EXPECT_EQ(systems->currentGame->Level, "monkey_lane");
    EXPECT_EQ(Find("MainMenuScreen"), nullptr);

    StartProgram();
    Wait("MainMenuScreen");
    runner->Step(400);
    EXPECT_TRUE(Town().IsTownActive());
    // No child screen means no welcome popup, so the second start remembers that the player has
    // been greeted.
    EXPECT_TRUE(Town().GetChildren().empty());
}

TEST_F(InTown, TheIntroLeavesTheCornersAsTheyAreWithoutIt)
{
    // Collects the scale of the extra sprite on each currency button, by the button's name. The
    // buttons are found among the input listeners.
    const auto leaves = [this]
    {
        std::map<std::string, std::pair<float, float>> scales;
        for (const IInput* const listener : runner->GetApp().input->GetListeners())
        {
            if (const auto* const button = dynamic_cast<const CPlayerCurrencyButton*>(listener))
                scales[button->GetName()] = {button->GetExtraSprite()->GetScale().x,
                                             button->GetExtraSprite()->GetScale().y};
        }
        return scales;
    };
    StartProgram();
    Wait("MainMenuScreen");
    runner->Step(400);
    const auto afterIntro = leaves();
    ASSERT_EQ(afterIntro.size(), 2u);

    HandOver(systems, "TrackSelectionScreen");
    Wait("TrackSelectionScreen");
    HandOver(systems, "MainMenuScreen");
    Wait("MainMenuScreen");
    // The town is entered from another screen this time, without its intro. The scales must be
    // exactly equal, so an animation that stops just short of its end would show.
    EXPECT_EQ(leaves(), afterIntro);
}

TEST_F(InTown, EveryBuildingOpensItsScreenAndEscapeOrItsCloseButtonComesBack)
{
    StartInTown();
    ASSERT_EQ(Town().GetBuildings().size(), 13u);
    for (const auto& [name, building] : Town().GetBuildings())
    {
        if (building.screenName.empty())
            continue;
        for (const bool byEscape : {true, false})
        {
            Tap(name);
            EXPECT_EQ(Town().GetChildren().size(), 1u) << name;
            // Presses again and again until the town has no child left, with up to 40 frames after
            // each press for the screen to close. The limit of 400 turns a screen that won't close
            // into a failure instead of a hang.
            for (int press = 0; press < 400 && !Town().GetChildren().empty(); ++press) // a first visit has its help
            {
                byEscape ? runner->PressKey(KEY_ESCAPE) : runner->Click(24.0f, 24.0f);
                for (int frame = 0; frame < 40 && !Town().GetChildren().empty(); ++frame)
                    runner->Step();
            }
            ASSERT_TRUE(Town().GetChildren().empty()) << name << (byEscape ? " by Escape" : " by its button");
            runner->Step(3);
        }
    }
}

TEST_F(InTown, AClickOnTheMarkOverThePostieOpensTheQuests)
{
    StartInTown();
    const CVec2 postie = Town().GetBuildings().at("postie").sprite->GetAbsolutePosition();
    // 50 units above the sprite, where the mark is, and not on the figure itself.
    runner->Click(postie.x, postie.y - 50.0f);
    Wait("DailyQuests");
}

TEST_F(InTown, ARewardFliesToTheTopBarAndMayBeOvertakenByALeavingPlayer)
{
    StartInTown();
    systems->eventManager->SendEvent(CMoveToTopBarEvent(3, REWARD_TOKENS, {256.0f, 192.0f}));
    Wait("CurrencyRewardScreen");
    WaitUntilGone("CurrencyRewardScreen");
    systems->eventManager->SendEvent(CMoveToTopBarEvent(3, REWARD_TOKENS, {256.0f, 192.0f}));
    // Leaves while the second reward is still in flight. Its screen must go with the town and not
    // stay open over the track selection.
    HandOver(systems, "TrackSelectionScreen");
    Wait("TrackSelectionScreen");
    EXPECT_EQ(Find("CurrencyRewardScreen"), nullptr);
}

TEST_F(InTown, ADragOpensNothingAndTheNearerOfTwoBuildingsIsMeant)
{
    StartInTown();
    const CVec2 temple = Town().GetBuildings().at(c_temple).centre;
    // The release is on the temple, but 21 units from the press, which is far enough to count as a
    // drag and not as a tap.
    runner->Press(temple.x - 21.0f, temple.y);
    runner->Release(temple.x, temple.y);
    runner->Step(4);
    EXPECT_TRUE(Town().GetChildren().empty());

    const CVec2 hall = Town().GetBuildings().at("hall_of_fame_building").centre;
    const CVec2 mill = Town().GetBuildings().at(c_mill).centre;
    // At 45 percent of the way the hall is nearer, at 55 percent the mill. The points lie close to
    // the middle, so this checks the choice between two buildings that are both within reach.
    EXPECT_EQ(Town().FindBuildingAt(Lerp(hall, mill, 0.45f))->screenName, "HallOfFameScreen");
    EXPECT_EQ(Town().FindBuildingAt(Lerp(hall, mill, 0.55f))->screenName, "SettingsScreen");
    EXPECT_EQ(Town().FindBuildingAt(temple - CVec2(0.0f, 70.0f)), nullptr);
}

TEST_F(InTown, TheChestPaysOnceADay)
{
    StartInTown();
    for (int visit = 0; visit < 2; ++visit)
    {
        Tap("money_chest_compoundsprite");
        // The first visit raises the index to 1, and the second must leave it there. The next time
        // is the coming local midnight by the server's clock.
        EXPECT_EQ(Player().Chest.ChestRewardIndex, 1u);
        EXPECT_EQ(Player().Chest.NextTime, GetNextLocalMidnight(g_GameTime.GetServerSeconds()));
        HandOver(systems, "MainMenuScreen");
        Wait("MainMenuScreen");
    }
}

TEST_F(InTown, InWinterTooThePresentAndTheLodgeFollowTheProfile)
{
    SetChristmasSeason(true);
    StartProgram();
    // Set between starting the program and entering the town, so that the town finds this count
    // when it is made.
    Player().TowerUnlockPopCount[TOWER_REZADI_DAD] = 100000000;
    ASSERT_TRUE(runner->EnterTown()) << runner->GetError();
    const CRGBA snow = runner->TakePicture().At(290, 310);
    // The darkest of the three channels is above 200, so the ground is close to white.
    EXPECT_GT(std::min({snow.r, snow.g, snow.b}), 200);
    const auto& present = Town().GetBuildings().at("present_bounce");
    const CAnimationSystem& hops = *static_cast<CCompoundSprite*>(present.sprite)->GetAnimation();
    EXPECT_LT(hops.GetFirstKeyframeAfterStart()->time, 1.0f);
    EXPECT_LT(hops.length, 2.0f);

    Player().UnlockTower(TOWER_REZADI_DAD);
    for (const char* const file : {"SpecialtyLand.json", "PirateCove.json"})
        Player().AddSpecialtyBuilding(file);
    Player().SetSpecialtyActive("PirateCove.json", true);
    // The profile was changed behind the town's back; this event makes the town look at it again.
    systems->eventManager->SendEvent(SProfileRefreshedEvent());
    EXPECT_EQ(Town().FindBuildingAt(present.centre), nullptr);
    auto& lodge = static_cast<CCompoundSprite&>(*Town().GetBuildings().at("for_sale_sign").sprite);
    // Both buildings are owned, but only the active one is shown, in its winter picture.
    EXPECT_EQ(lodge.GetTextureName(), "PirateCove_christmas");
    for (int frame = 0; frame < 100000 && !lodge.IsVisible(); ++frame)
        runner->Step();
    EXPECT_TRUE(lodge.IsVisible());
}

TEST_F(InTown, NewsThatArriveJoinTheRotationAndASaleWithoutSkinsIsPassedOver)
{
    StartInTown();
    auto& board = dynamic_cast<CNewsBuilding&>(*Town().GetBuildings().at("more_games_compound").sprite);
    const JsonValue sale = {{"Image", "news_coop"}, {"URL", "UpgradeShop"}, {"NewsID", 9}};
    const JsonValue boss = {{"Image", "news_coop"}, {"NewsID", 8}};
    systems->newsFeed->AddEventDataFromJSON(sale.get<JsonObject>(), "sale", "pwar_news");
    systems->newsFeed->AddEventDataFromJSON(boss.get<JsonObject>(), "granny", "pwar_boss");
    Player().Rank = 25; // below it no boss comes
    // Adding to the feed is not enough; this call tells the board that there is something new. The
    // sale comes first in the feed, yet the board's first item must be the boss.
    board.NewsReceived();
    for (int frame = 0; frame < 100000 && !board.HasNewsItem(); ++frame)
        runner->Step();
    EXPECT_EQ(board.GetNewsTitle(), "granny");
    EXPECT_EQ(board.GetUnseenCount(), 4);
}

TEST_F(InTown, TheBoardGoesOnWhenAnOlderTownTakesItsPicturesAlong)
{
    StartInTown();
    auto& board = dynamic_cast<CNewsBuilding&>(*Town().GetBuildings().at("more_games_compound").sprite);
    // Drops the pictures while the board is running, as a town that closes late would do. The
    // board must still move on to further news within the frame limit.
    systems->newsFeed->UnloadImages();
    for (int frame = 0; frame < 20000 && board.GetUnseenCount() == 0; ++frame)
        runner->Step();
    EXPECT_GT(board.GetUnseenCount(), 0) << "the first picture still hangs there, or none";
}

TEST_F(InTown, ABoardThatHadOnlyASaleTakesNewsAfterItHasEnded)
{
    StartInTown();
    CNewsFeed feed(*systems->fileIO, *systems->textureManager);
    // The copy takes over only the base pointers, so the three that the board needs from the game
    // are set by hand. The feed is a separate one, which keeps the town's own news out of this
    // test. Feed and pointers are declared before the board and so outlive it.
    CGameSystemPointers own(static_cast<const IBasePointers&>(*systems));
    own.newsFeed = &feed;
    own.projectileSkins = systems->projectileSkins;
    own.profile = systems->profile;
    CNewsBuilding board(
        systems->input, "",
        systems->textureManager->LoadCompound("Assets/JSON/Tablet/UILayout/", "more_games_compound.json", false), &own);
    const auto announce = [&](const char* event, const char* url, int id)
    {
        const JsonValue item = {{"Image", "news_coop"}, {"URL", url}, {"NewsID", id}};
        feed.AddEventDataFromJSON(item.get<JsonObject>(), event, "pwar_news");
        board.NewsReceived();
    };
    const auto runUntilShown = [&](const std::string& event)
    {
        for (int frame = 0; frame < 20000 && board.GetNewsTitle() != event; ++frame)
        {
            // Each turn gives the board half a second of its own time, so its rotation runs
            // through in far fewer frames.
            board.Process(SGameTime(0.5f));
            runner->Step();
        }
        return board.GetNewsTitle() == event;
    };
    SSpecial sale;
    sale.type = SPECIAL_IAP_SALE;
    // Names a skin that is on sale, which makes the two sale items worth showing.
    sale.ids = {"ClassicIceTower"};
    CSpecialsManager::GetInstance().AddSpecial(sale.type, sale);
    announce("older", "UpgradeShop", 1);
    announce("newer", "UpgradeShop", 2);
    ASSERT_TRUE(runUntilShown("older"));

    CSpecialsManager::GetInstance().ClearSpecials();
    // 30 seconds of board time with no sale and nothing else to show. The board must come through
    // this and still take the next item.
    for (int frame = 0; frame < 60; ++frame)
    {
        board.Process(SGameTime(0.5f));
        runner->Step();
    }
    announce("fair", "", 3);
    EXPECT_TRUE(runUntilShown("fair"));
}

TEST_F(InTown, OffersTakeTurnsAndAGuestWaitsForARankThatMayInviteHim)
{
    StartInTown();
    SSpecial sale;
    sale.type = SPECIAL_IAP_SALE;
    CSpecialsManager::GetInstance().AddSpecial(sale.type, sale);
    CSpecialEvents::GetInstance()->LoadSpecialEventList(JsonValue::parse(
        R"([{"type": "pwar_preferredmonkey", "id": "guest", "start": 0, "end": 99999999999999, "rewards": [],
             "metadata": {"type": "PreferredMonkey", "RankUnlock": 20}}])"));
    Player().Rank = 19;
    systems->eventManager->SendEvent(QZSKUSettingsAvailableEvent());
    // Long enough for a second offer to take its turn. At rank 19 the guest is not allowed, so the
    // sale must still be showing.
    runner->Step(400); // into the second turn
    const auto& stall =
        static_cast<CCompoundSprite&>(*Town().GetBuildings().at("upgrades_building_compoundsprite").sprite);
    EXPECT_EQ(stall.GetDefinition()->name, "upgrades_building_compoundsprite_sale.json");
    Press({"OfferButton"});
    Wait("UpgradeShop");

    // One rank higher the guest may invite, and the same button in a new town leads to the track
    // selection.
    Player().Rank = 20;
    HandOver(systems, "MainMenuScreen");
    Wait("MainMenuScreen");
    Press({"OfferButton"});
    Wait("TrackSelectionScreen");
}

// The play hub

class InTownWithASavedGame : public InTown
{
protected:
    // Writes a game to disk from a profile object of its own, leaving the program's current game
    // alone. The level and the 17 health differ from what quick play gives, so the tests can tell
    // the two games apart.
    void SetUp() override
    {
        InTown::SetUp();
        StartInTown();
        CGameProfile game(*systems, 0);
        game.Level = "dock_side";
        game.Difficulty = eGameDifficulty::Hard;
        game.Mode = eGameMode::Standard;
        game.Health = 17;
        ASSERT_TRUE(game.Save());
    }
};

TEST_F(InTownWithASavedGame, NothingButAYesToQuickPlayTouchesIt)
{
    Player().Rank = 20;
    Tap(c_temple);
    // Goes through the hub's other choices and says no to quick play before resuming. The game
    // that opens must still be the saved one.
    Press({"DailyChallenge", "Odyssey", "ConfirmOk", "QuickPlay", "ConfirmNo", "ResumeGame"});
    Wait("GameScreen");
    EXPECT_EQ(systems->currentGame->Level, "dock_side");
    EXPECT_EQ(systems->currentGame->Health, 17);

    HandOver(systems, "MainMenuScreen");
    Wait("MainMenuScreen");
    Tap(c_temple);
    Press({"QuickPlay", "Close", "ConfirmYes"}); // while the Plimbs pop, the hub stays
    Wait("GameScreen");
    // After a yes, quick play starts its own track in place of the saved game.
    EXPECT_EQ(systems->currentGame->Level, "monkey_lane");
}

TEST_F(InTownWithASavedGame, ThatIsCutShortIsPutAsideAndThePlayerTold)
{
    // Both the save and its older copy are overwritten with a few characters, so the game can't be
    // brought back from either.
    for (const std::string& name : {std::string("Game.save"), CSafeFile::OldName("Game.save")})
        systems->fileIO->OpenFile(name, systems->fileIO->m_document, eFileOpenMode::Write)->WriteString("VXDATA12", {});
    Tap(c_temple);
    // The town stands still while the hub is open, and the flag must be cleared again when the hub
    // closes.
    EXPECT_TRUE(Town().HasFlag(CBaseScreen::SCREEN_NO_UPDATE));
    Press({"ResumeGame", "ConfirmOk"});
    EXPECT_FALSE(HasSavedGame());
    WaitUntilGone("ConfirmationScreen");
    Press({"Close"});
    WaitUntilGone("GameSelectionScreen");
    EXPECT_FALSE(Town().HasFlag(CBaseScreen::SCREEN_NO_UPDATE));
}

TEST_F(InTown, WhereGamesAreFilmedTheHubSharesThem)
{
    struct SCamera : CVideoCaptureInterface
    {
        bool IsAvailable() const override { return true; }
        bool IsReady() const override { return true; }
        void Share() override { ++shared; }
        int shared = 0;
    } camera;
    StartInTown();
    Town().videoCapture = &camera;
    Tap(c_temple);
    Press({"VideoCapture"});
    EXPECT_EQ(camera.shared, 1);
    // The camera is a local of this test, while the runner belongs to the fixture and would live
    // longer. Ending the program here keeps the town from holding a pointer to a camera that is
    // gone.
    runner.reset();
}
