/*
 * Opens popups, questions, paged popups and transitions over a parent that keeps a diary of what
 * it is told. The tests send clicks and keys, let frames pass, and compare the diary, the log,
 * single pixels and the parent's children. Order and timing are the point: an answer arrives only
 * after its popup has closed, a popup reports its closing once, and input is ignored while it
 * opens. Positions are pixels, since the view is 512 by 384.
 */
#include "Game/Screens/Generic/PopupScreenBase.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/ConfirmationScreen.h"
#include "Game/Screens/Generic/Menu/Selection/UnlockPopups.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Generic/TransitionScreen.h"
#include "Game/Screens/Screens.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <utility>

namespace
{

// Writes down what its popups say.
class CPopupParent : public CBaseScreen, public IButtonDelegate
{
public:
    CPopupParent() : CBaseScreen("Parent") {}
    // Each entry ends in a space, so a whole sequence can be compared as one string; the flag
    // tells hiding from closing.
    void ScreenClosed(SScreenClosed closed) override { diary += closed.name + (closed.flag ? "-hidden " : "-closed "); }
    void ButtonPressed(CBaseButton* button, SButtonCB&) override { diary += button->GetName() + " "; }

    std::string diary;
};

// Six buttons in three rows of two. Button b5 closes the popup twice in a row, to show that the
// second call is turned down with a log line and not reported to the parent again.
class CSixButtons : public CPopupScreenBase
{
public:
    explicit CSixButtons(CGameSystemPointers* systems) : CPopupScreenBase(systems, "SixButtons") {}
    void Init(const IScreenData* data) override
    {
        CPopupScreenBase::Init(data);
        m_passInputToLayers = true;
        CreateTitle("Six");
        for (int button = 0; button < 6; ++button)
            AddButton("b" + std::to_string(button), "newshared_button_wide", "", std::to_string(button), {});
        LayoutButtons(m_buttonParent, 0, 0, 140, 60, 2);
        SetOverlayCornerSprite("newshared", "newshared_vines", POPUP_TOP_LEFT, 1, 1, 0);
        SetOverlayCornerSprite("newshared", "newshared_vines", POPUP_TOP_RIGHT, 1, 1, FLIP_HORIZONTAL);
        AddNavButton();
    }
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override
    {
        CPopupScreenBase::ButtonPressed(button, event);
        if (button->GetName() == "b5") // the last: right in the third row
        {
            ClosePopup();
            ClosePopup();
        }
    }
};

class CThreePages : public CPagedUnlockPopup
{
public:
    explicit CThreePages(CGameSystemPointers* systems) : CPagedUnlockPopup(systems, "ThreePages") {}
    void Init(const IScreenData* data) override
    {
        CPagedUnlockPopup::Init(data);
        // Creates m_pages, so it has to come before the items are added.
        CreatePageList(0, 3);
        for (int page = 0; page < 3; ++page)
            m_pages->AddItem(new CBaseScrollerItem);
    }
    int GetPage() const { return m_pages->GetCentredItem(); }
};

class CPopupTest : public testing::Test
{
protected:
    CPopupTest()
    {
        auto screen = std::make_unique<CPopupParent>();
        // The plain pointer is taken before the screen is moved into the runner, which holds it
        // from then on.
        parent = screen.get();
        runner.Open(std::move(screen));
        systems = static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
    }
    template <class Screen> Screen* Open(std::unique_ptr<Screen> screen, const IScreenData* data = nullptr)
    {
        Screen* const opened = parent->AddChild(std::move(screen), data, 0, -1.0f);
        // Returns as soon as loading is over. A popup is then still opening, so most tests let 60
        // frames pass before they touch it.
        while (opened->GetState() == CBaseScreen::STATE_LOADING)
            runner.Step();
        return opened;
    }
    // Reading also empties the diary, so each check sees only what was said since the last one.
    std::string Diary() { return std::exchange(parent->diary, ""); }

    CSceneRunner runner{{.width = 512, .height = 384}}; // a pixel a unit
    CPopupParent* parent = nullptr;
    CGameSystemPointers* systems = nullptr;
};

} // namespace

TEST_F(CPopupTest, OpensHidesItsButtonsAndClosesOnce)
{
    CLogCapture log;
    CSixButtons* const popup = Open(std::make_unique<CSixButtons>(systems));
    runner.Click(311, 252); // nothing reacts while it opens
    runner.Step(60);
    EXPECT_EQ(popup->GetPopupState(), CPopupScreenBase::POPUP_OPEN);
    const auto buttonColour = [&] { return runner.TakePicture().At(275, 252); }; // beside the label
    const CRGBA shown = buttonColour();
    EXPECT_GT(shown.b, 150);

    int hidden = 0;
    // The callback must come exactly once, after which the button's blue has gone from the
    // picture.
    popup->HideAllButtons([&](int) { ++hidden; });
    runner.Step(30);
    EXPECT_EQ(hidden, 1);
    EXPECT_LT(buttonColour().b, 50);
    // A report that a screen above has closed brings the buttons back, with exactly the same
    // colour as before.
    popup->ScreenClosed({"another", false});
    runner.Step(60);
    EXPECT_EQ(buttonColour(), shown);

    runner.Click(311, 252);
    runner.Step(60);
    EXPECT_EQ(Diary(), "SixButtons-closed ");
    EXPECT_TRUE(parent->GetChildren().empty());
    EXPECT_TRUE(log.Has("Trying to close popup thats not static : SixButtons!!!!"));
    // The counter is shared by all popups, so a popup that closed without counting down would be
    // noticed here.
    EXPECT_EQ(CPopupScreenBase::s_openPopups, 0);
}

TEST_F(CPopupTest, StaysClosedWhenAChildOfItsCloses)
{
    CSixButtons* const popup = Open(std::make_unique<CSixButtons>(systems));
    runner.Step(60);
    popup->ClosePopup();
    // The same report that brings hidden buttons back must not reopen a popup that is already
    // closing.
    popup->ScreenClosed({"another", false});
    runner.Step(60);
    EXPECT_EQ(Diary(), "SixButtons-closed ");
}

TEST_F(CPopupTest, TurnsItsPages)
{
    CThreePages* const popup = Open(std::make_unique<CThreePages>(systems));
    runner.Step(60);
    const auto click = [&](float x)
    {
        runner.Click(x, 192);
        runner.Step(30);
        return popup->GetPage();
    };
    const float previous = 35;
    const float next = 477;
    // The arrows stop at both ends: page 0 stays 0 and page 2 stays 2. One notch of the wheel by
    // -1 turns forward, from 1 to 2.
    EXPECT_EQ(click(previous), 0);
    EXPECT_EQ(click(next), 1);
    EXPECT_EQ(click(next), 2);
    EXPECT_EQ(click(next), 2);
    EXPECT_EQ(click(previous), 1);
    runner.Wheel(-1.0f);
    runner.Step(60);
    EXPECT_EQ(popup->GetPage(), 2);
}

TEST_F(CPopupTest, AQuestionTellsItsAnswerAfterItHasClosed)
{
    SConfirmationScreenData question;
    question.listener = parent;
    question.titleText = "Sure?";
    // A key of 0 stands for the click on the yes button; Escape answers no.
    for (const auto& [key, answer] : {std::pair(int{KEY_ESCAPE}, "ConfirmNo"), std::pair(0, "ConfirmYes")})
    {
        Open(GetScreenForParadigm("ConfirmationScreen", PARADIGM_TABLET, systems), &question);
        runner.Step(60);
        if (key != 0)
            runner.PressKey(key);
        else
            runner.Click(311, 254);
        // After 4 frames the popup is still closing, so nothing may have been said yet. The answer
        // comes later, and just before the report of the closing.
        runner.Step(4);
        EXPECT_EQ(Diary(), "");
        runner.Step(60);
        EXPECT_EQ(Diary(), std::string(answer) + " ConfirmationScreen-closed ");
    }
    CLogCapture log;
    // Names are matched with their case; an unknown one gives null and a log line.
    EXPECT_FALSE(GetScreenForParadigm("mainmenuscreen", PARADIGM_TABLET, systems));
    EXPECT_TRUE(log.Has("No screen by name mainmenuscreen for paradigm Tablet"));
}

TEST_F(CPopupTest, TransitionsWaitForTheirLoader)
{
    struct CSlowLoader : ITransitionLoader
    {
        explicit CSlowLoader(float seconds_) : seconds(seconds_) {}
        bool IsLoadingDone() override { return seconds <= 0.0f; }
        void Update(float time) override { seconds -= time; }
        void Finished() override { finished = true; }
        float seconds;
        bool finished = false;
    };
    // A loader of 1 second without a timeout takes 1 second. One of 1000 seconds is cut off by its
    // timeout at 0.5. One that is done at once still takes 0.25, the shortest time a transition is
    // shown.
    const struct
    {
        float loading, timeout, expected;
    } cases[] = {{1.0f, -1.0f, 1.0f}, {1000.0f, 0.5f, 0.5f}, {0.0f, -1.0f, 0.25f}};
    for (const auto& [loading, timeout, expected] : cases)
    {
        CSlowLoader loader(loading);
        STransitionScreenData data;
        data.nextScreen = std::make_unique<CPopupParent>();
        data.nextScreen->SetName("Next");
        data.loader = &loader;
        data.loaderTimeout = timeout;
        Open(std::make_unique<CTransitionScreen>(systems), &data);
        int frames = 0;
        for (; !parent->FindChildByName("Next"); ++frames)
            runner.Step();
        // The runner makes 60 frames a second, so the tolerance is between 3 and 4 frames.
        EXPECT_NEAR(static_cast<float>(frames) / 60.0f, expected, 0.06f);
        runner.Step(30);
        EXPECT_TRUE(loader.finished);
        EXPECT_FALSE(parent->FindChildByName("LoadingScreen"));
        // Otherwise the next case would find this screen at once and count no frames.
        parent->FindChildByName("Next")->MarkForRemoval();
        runner.Step(3);
    }
}

TEST_F(CPopupTest, HiddenButtonsStayAwayWhenItClosesAndAnAnswerMayHideThem)
{
    CSixButtons* const popup = Open(std::make_unique<CSixButtons>(systems));
    // As a deck of cards does.
    struct CShy : CBasePositionableObject
    {
        // Hides itself below half its size. As it also asks whether it is visible, growing again
        // doesn't show it; someone else has to.
        void SetUniformScale(float scale, bool allowNegative) override
        {
            CBasePositionableObject::SetUniformScale(scale, allowNegative);
            SetVisible(IsVisible() && scale >= 0.5f);
        }
    };
    CShy* const shy = new CShy;
    popup->AddPopupObject(shy, popup->GetMainRoot(), 4);
    runner.Step(60);
    EXPECT_TRUE(shy->IsVisible());

    bool continued = false;
    popup->HideAllButtons([&](int) { continued = true; });
    // The report comes before the hiding has finished, as when an answer itself hides the buttons.
    // The callback must still run.
    popup->ScreenClosed({"ConfirmationScreen", false});
    runner.Step(30);
    EXPECT_TRUE(continued);

    popup->ClosePopup();
    runner.Step(1);
    // One frame into the closing the scale must already be 0; an object that was hidden may not
    // flash up at full size and shrink again.
    EXPECT_EQ(shy->GetScale().x, 0.0f);
}

TEST_F(CPopupTest, ATransitionWithoutANextScreenClosesNothing)
{
    const STransitionScreenData data;
    CSixButtons* const popup = Open(std::make_unique<CSixButtons>(systems));
    Open(std::make_unique<CTransitionScreen>(systems), &data);
    ASSERT_TRUE(runner.WaitForScreenToClose("LoadingScreen"));
    // The popup must be the same object as before, and its button must still work, which the press
    // on b5 shows.
    ASSERT_EQ(parent->FindChildByName("SixButtons"), popup);
    ASSERT_TRUE(runner.PressButton("b5"));
    EXPECT_TRUE(runner.WaitForScreenToClose("SixButtons"));
}
