/*
 * Checks in which order a tree of screens gets its turns, and how screens load, block each other,
 * close and are found. Test screens append a word to a shared diary at each turn, and the fixture
 * runs the input, update, draw and cleanup passes on a root manager, so one frame becomes a line
 * of text to compare. Loading is simulated by a switch on the screen, which lets a test hold it in
 * a loading or closing state.
 */
#include "Framework/BaseApplication/BaseScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/LegacyFeatures.h"

#include <gmock/gmock.h>

#include <sstream>

namespace
{

// Writes down the turns that screens take.
class CDiaryScreen : public CBaseScreen
{
public:
    CDiaryScreen(std::string name, std::string& diary, uint32_t flags = 0)
        : CBaseScreen(std::move(name)), m_diary(diary)
    {
        m_flags = flags;
    }
    ~CDiaryScreen() override { Note("deleted"); }

    void Process(const SGameTime&) override
    {
        Note("update");
        // The function is taken out before it is called, so it runs once and may open or remove
        // screens without being started again by a later update.
        if (onProcess)
            std::exchange(onProcess, nullptr)();
    }
    void ProcessInput(const SGameTime&) override { Note("input"); }
    void Draw() override { Note("draw"); }
    void BackButtonPressed() override
    {
        Note("back");
        CBaseScreen::BackButtonPressed();
    }
    void ScreenSizeChanged() override { Note("resized"); }
    void Uninit() override
    {
        Note("uninit");
        CBaseScreen::Uninit();
    }
    bool AreAssetsLoaded() const override { return assetsLoaded; }

    std::function<void()> onProcess;
    bool assetsLoaded = true;

private:
    void Note(const char* what) { m_diary += m_name + " " + what + "; "; }
    std::string& m_diary;
};

} // namespace

class BaseScreen : public testing::Test
{
protected:
    // The tests count on flags that concern a screen alone. TearDown() sets both switches whatever
    // a test did to them, so that nothing leaks into the next one.
    void SetUp() override { LegacyFeatures::RecursiveScreenFlags = false; }
    void TearDown() override
    {
        LegacyFeatures::RecursiveScreenFlags = true;
        LegacyFeatures::BackButtonByDepth = false;
    }

    // The parent owns the new screen; the returned pointer is good only until the screen is
    // removed. A greater depth lies farther back.
    CDiaryScreen* Open(CBaseScreen& parent, const char* name, float depth = 0, uint32_t flags = 0, uint32_t options = 0)
    {
        return parent.AddChild(std::make_unique<CDiaryScreen>(name, m_diary, flags), nullptr, options, depth);
    }

    // Gives new screens and their children time to load and start running before a test looks at a
    // frame.
    void Settle()
    {
        for (int frame = 0; frame < 3; ++frame)
            Frame();
    }

    // One frame of the application, as text.
    std::string Frame()
    {
        // Emptied first, so the text covers this frame alone. Cleanup runs before the text is
        // returned, which is why "uninit" and "deleted" appear in it.
        m_diary.clear();
        m_root.InputPass(m_time);
        m_root.UpdatePass(m_time);
        m_root.DrawPass();
        m_root.CleanupPass();
        return m_diary;
    }

    std::string m_diary; // outlives the screens that write into it
    SGameTime m_time{1.0f / 60.0f};
    CScreenManager m_root{IBasePointers()};
};

TEST_F(BaseScreen, InputAndUpdatesGoFrontToBackAndDrawingBackToFront)
{
    // Children with a negative depth lie in front of their parent, and one at depth 2 behind it.
    // Of two children at the same depth the one added later is in front, so "nearer" gets input
    // before "near" and is drawn after it.
    CDiaryScreen* hud = Open(m_root, "hud");
    Open(*hud, "far", 2);
    Open(*hud, "near", -1);
    Open(*hud, "nearer", -1);
    Settle();
    EXPECT_EQ(Frame(), "nearer input; near input; hud input; far input; "
                       "nearer update; near update; hud update; far update; "
                       "far draw; hud draw; near draw; nearer draw; ");
}

TEST_F(BaseScreen, AScreenThatWasLoadingHearsOfANewSizeOnceItRuns)
{
    CDiaryScreen* shop = Open(m_root, "shop");
    shop->assetsLoaded = false;
    // The screen is still loading, so the news is held back. It arrives once, between input and
    // update of the first running frame.
    m_root.ScreenSizeChanged();
    EXPECT_EQ(m_diary, "");

    shop->assetsLoaded = true;
    Frame();
    EXPECT_EQ(Frame(), "shop input; shop resized; shop update; shop draw; ");
    EXPECT_EQ(Frame(), "shop input; shop update; shop draw; ");
}

TEST_F(BaseScreen, APopupKeepsInputAndUpdatesFromWhatLiesUnderIt)
{
    Open(m_root, "hud");
    Frame();
    Open(m_root, "popup", -1, CBaseScreen::SCREEN_BLOCKS_INPUT | CBaseScreen::SCREEN_BLOCKS_UPDATE);
    CDiaryScreen* hint = Open(m_root, "hint", -2);
    hint->assetsLoaded = false; // loads, and is not seen yet
    Frame();
    EXPECT_EQ(Frame(), "popup input; popup update; hud draw; popup draw; ");

    m_diary.clear();
    // A back press reaches even the hint, which is still loading and gets no other turn. It passes
    // on to the popup, whose input block keeps it from the HUD.
    m_root.DeliverBackPress();
    EXPECT_EQ(m_diary, "hint back; popup back; ");

    // The same popup as a child of the HUD also keeps them from the HUD itself.
    m_root.FindChildByName("popup")->MarkForRemoval();
    hint->MarkForRemoval();
    // A closing screen waits for its loads, so without this the hint would stay.
    hint->assetsLoaded = true;
    Frame();
    Open(*m_root.FindChildByName("hud"), "inner", 0, CBaseScreen::SCREEN_BLOCKS_INPUT);
    Frame();
    // Only input is blocked, so the HUD still updates. A child at depth 0 comes before its parent
    // in drawing as well as in input and updates.
    EXPECT_EQ(Frame(), "inner input; inner update; hud update; inner draw; hud draw; ");
}

TEST_F(BaseScreen, FlagsSkipTurnsAndHideWhatLiesBehind)
{
    Open(m_root, "behind", 3);
    CDiaryScreen* curtain = Open(m_root, "curtain", 2, CBaseScreen::SCREEN_HIDES_BEHIND | CBaseScreen::SCREEN_NO_INPUT);
    Open(m_root, "front", 1, CBaseScreen::SCREEN_NO_UPDATE)->Activate();
    Open(*curtain, "fringe", 0, CBaseScreen::SCREEN_NO_DRAW);
    Settle();
    // Flags here count for the screen itself: the curtain gets no input but its child does, and
    // the child is not drawn but the curtain is. Hiding affects drawing only, as "behind" still
    // has its input and update.
    EXPECT_EQ(Frame(), "front input; fringe input; behind input; "
                       "fringe update; curtain update; behind update; "
                       "curtain draw; front draw; ");
    // A closing screen is no longer drawn and no longer hides anything, so "behind" shows again.
    curtain->SetState(CBaseScreen::STATE_CLOSING);
    m_diary.clear();
    m_root.DrawPass();
    EXPECT_EQ(m_diary, "behind draw; front draw; ");
}

TEST_F(BaseScreen, LoadsWithItsChildrenAndClosesWhenItsLoadsHaveEnded)
{
    CDiaryScreen* menu = Open(m_root, "menu");
    CDiaryScreen* list = Open(*menu, "list");
    list->assetsLoaded = false;
    Frame();
    EXPECT_EQ(menu->GetState(), CBaseScreen::STATE_LOADING);
    list->assetsLoaded = true;
    Frame();
    EXPECT_EQ(menu->GetState(), CBaseScreen::STATE_RUNNING);

    // The child goes at once, while the parent has a load under way and must stay until that has
    // ended. The pointer to the menu is therefore still valid for the state check below.
    menu->assetsLoaded = false;
    menu->MarkForRemoval();
    EXPECT_EQ(Frame(), "list uninit; list deleted; ");
    EXPECT_EQ(menu->GetState(), CBaseScreen::STATE_CLOSING_WAITS);
    menu->assetsLoaded = true;
    EXPECT_EQ(Frame(), "menu uninit; menu deleted; ");
    EXPECT_TRUE(m_root.GetChildren().empty());
}

TEST_F(BaseScreen, ExclusiveScreensAndOptionOneCloseTheOthers)
{
    Open(m_root, "old");
    CDiaryScreen* game = Open(m_root, "game", 0, 0, CBaseScreen::ADD_EXCLUSIVE);
    game->assetsLoaded = false;
    // The old screen stays for as long as its exclusive successor is loading, and goes only after
    // that.
    Frame();
    EXPECT_TRUE(m_root.FindChildByName("old"));
    game->assetsLoaded = true;
    Frame();
    Frame();
    EXPECT_FALSE(m_root.FindChildByName("old"));

    Open(m_root, "next", 0, 0, CBaseScreen::ADD_CLOSE_OTHERS);
    Frame();
    EXPECT_EQ(m_root.GetChildren().size(), 1u);
}

TEST_F(BaseScreen, ScreensOpenAndGoDuringAPass)
{
    CDiaryScreen* opener = Open(m_root, "opener", -1);
    Open(m_root, "victim");
    Frame();
    std::unique_ptr<CBaseScreen> removed;
    opener->onProcess = [&]
    {
        // The opener lies in front and updates first, so the victim is taken out before its own
        // turn. Holding it in removed keeps it alive beyond the pass.
        removed = m_root.RemoveChild(m_root.FindChildByName("victim"));
        // These are added to the very children the update pass is walking through. They lie behind
        // the opener, so the pass still reaches them, unlike the one added for the next frame.
        for (int i = 0; i < 50; ++i)
            Open(m_root, "new", 1)->Activate();
        Open(m_root, "later", 1, 0, CBaseScreen::ADD_NEXT_FRAME)->Activate();
    };
    const std::string frame = Frame();
    EXPECT_THAT(frame, testing::HasSubstr("new update; "));
    EXPECT_THAT(frame, testing::Not(testing::HasSubstr("victim update; ")));
    EXPECT_THAT(frame, testing::Not(testing::HasSubstr("later update; ")));
}

TEST_F(BaseScreen, FindsAndPrintsScreens)
{
    CDiaryScreen* menu = Open(m_root, "menu", 0, CBaseScreen::SCREEN_BLOCKS_INPUT | CBaseScreen::SCREEN_HIDES_BEHIND);
    CDiaryScreen* list = Open(*menu, "list", 0, CBaseScreen::SCREEN_BLOCKS_UPDATE);
    // FindChildByName() looks through grandchildren too but leaves out the screen it is called on,
    // which FindScreenByName() includes.
    EXPECT_EQ(m_root.FindChildByName("list"), list);
    EXPECT_EQ(menu->FindChildByName("menu"), nullptr);
    EXPECT_EQ(menu->FindScreenByName("menu"), menu);
    EXPECT_EQ(list->screenManager, &m_root);

    std::ostringstream tree;
    m_root.DumpTree(0, tree);
    EXPECT_EQ(tree.str(), "ScreenManager  \n\tmenu  ID\n\t\tlist  P\n");
}

TEST_F(BaseScreen, LegacySwitchesChangeFlagsAndBackPresses)
{
    CDiaryScreen* hud = Open(m_root, "hud", -1);
    Open(*hud, "inner", 0, CBaseScreen::SCREEN_BLOCKS_INPUT);
    Open(m_root, "behind");
    Frame();
    EXPECT_FALSE(hud->HasFlag(CBaseScreen::SCREEN_BLOCKS_INPUT));
    // With this switch a screen also answers for its children's flags, so the HUD seems to block
    // input because "inner" does.
    LegacyFeatures::RecursiveScreenFlags = true;
    EXPECT_TRUE(hud->HasFlag(CBaseScreen::SCREEN_BLOCKS_INPUT));

    LegacyFeatures::RecursiveScreenFlags = false;
    LegacyFeatures::BackButtonByDepth = true;
    m_diary.clear();
    m_root.DeliverBackPress();
    // The block by "inner" keeps the press from its parent, the HUD, but not from the screen in
    // the other branch.
    EXPECT_EQ(m_diary, "inner back; behind back; ");
}
