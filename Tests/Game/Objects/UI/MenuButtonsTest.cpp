/*
 * Tests menu buttons by feeding touches and keys into an input object and letting a button process
 * them. Overlays, the clickable label, the click sound, toggles and the corner placement of the
 * currency button are covered. A press and its release belong together, because only the release
 * ends the input frame. The click sound is a static hook shared by all buttons, so the test that
 * sets it also clears it.
 */
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Objects/UI/MainButton.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Objects/UI/ToggleButton.h"
#include "Tests/Support/StageTest.h"
#include "Tests/Support/TestFont.h"

namespace
{

// Leaves the callback data untouched, so it asks the button for nothing.
class CDeafDelegate : public IButtonDelegate
{
public:
    void ButtonPressed(CBaseButton*, SButtonCB&) override {}
};

class CMenuButtonsTest : public CStageTest
{
protected:
    // Must be followed by Release, which closes the frame. Between the two the button's pointer
    // state can be read.
    void Press(CBaseButton& button, float x = 0.0f, float y = 0.0f)
    {
        input.TouchBegan(0, x, y, 1, CInput::c_mouse, 1.0f);
        button.ProcessInput({});
    }
    void Release(CBaseButton& button, float x = 0.0f, float y = 0.0f)
    {
        input.TouchEnded(0, x, y, 1, CInput::c_mouse);
        button.ProcessInput({});
        input.EndFrame();
    }

    CInput input;
    // Centred on the button, the box reaches 10 to each side and 5 up and down.
    SSpriteInfo* const box = textures.GetSpriteInfoPtr("shapes", "box"); // 20 x 10
    SSpriteInfo* const dot = textures.GetSpriteInfoPtr("shapes", "dot");
};

} // namespace

TEST_F(CMenuButtonsTest, OnlyTheLockDimsAndNothingDanglesAfterTheChildrenWent)
{
    // The lock dims the icon to 0.3, while a badge leaves it at full alpha.
    for (const auto& [overlay, alpha] :
         {std::pair(CMainButton::OVERLAY_LOCK, 0.3f), {CMainButton::OVERLAY_BADGE, 1.0f}})
    {
        CMainButton button(&input, nullptr, "Play", "", box, dot, {});
        button.CreateOverlay(overlay, dot, 0.0f, 0.0f);
        button.ShowOverlay(overlay, true);
        EXPECT_NEAR(button.GetIcon()->GetAlpha(), alpha, 0.01f);
        button.DeleteChildren();
        // Icon and overlay are already deleted here, so the button must have dropped its pointers
        // to them.
        button.ShowOverlay(overlay, false);
        EXPECT_EQ(button.GetIcon(), nullptr);
    }
}

TEST_F(CMenuButtonsTest, TheNameBelowAButtonTakesClicksWhateverItSays)
{
    const CTestFont font;
    SMainButtonDef look;
    look.font = font;
    // The label is centred at 20, well below the box, which ends at 5. A hit at that height can
    // only come from the label.
    look.labelY = 20.0f;
    CMainButton button(&input, nullptr, "Play", "Go", box, nullptr, look);
    const auto isHit = [&](float x, float y)
    {
        Press(button, x, y);
        const bool hit = button.IsPointerOver();
        Release(button, x, y);
        return hit;
    };
    EXPECT_TRUE(isHit(0.0f, 20.0f));
    EXPECT_FALSE(isHit(30.0f, 20.0f));
    // The hit area must grow with the text: x 30 lies outside "Go" but inside the longer line. A
    // hidden label takes no clicks.
    button.SetLabelText("Go on now");
    EXPECT_TRUE(isHit(30.0f, 20.0f));
    button.GetLabel()->SetVisible(false);
    EXPECT_FALSE(isHit(0.0f, 20.0f));
    button.DeleteChildren();
}

TEST_F(CMenuButtonsTest, AClickIsHeardOnceWhateverTheDelegatesAskFor)
{
    // Static, so that the sound hook can count without capturing anything.
    static int s_heard;
    CBaseButton::s_clickSound = [] { ++s_heard; };
    CDeafDelegate screen;
    const auto countSounds = [&](CBaseButton& button)
    {
        s_heard = 0;
        Press(button);
        Release(button);
        input.CharKeyDown('q');
        // The helper expects the key to work on every button it is given, the disabled one
        // included, and the key must add nothing to the count.
        EXPECT_TRUE(button.TriggerOnKeyPress('q')); // in silence
        input.CharKeyUp('q');
        input.EndFrame();
        return s_heard;
    };
    CMainButton play(&input, &screen, "Play", "", box, nullptr, {});
    // The same delegate is now registered twice, yet the click may sound only once.
    play.AddDelegate({.delegate = &screen});
    EXPECT_EQ(countSounds(play), 1);
    play.SetEnabled(false);
    EXPECT_EQ(countSounds(play), 0);

    CSpriteButton arrow(&input, "Next", box, true, 0.0f, 0.0f);
    // This delegate asks for presses and moves but for no release, which must neither silence nor
    // double the sound.
    arrow.AddDelegate({c_anyPointer, BE_PRESS | BE_MOVE_INSIDE, &screen});
    EXPECT_EQ(countSounds(arrow), 1);
    // The hook outlives the test and would go on counting in later ones.
    CBaseButton::s_clickSound = nullptr;
}

TEST_F(CMenuButtonsTest, AToggleKeepsItsStateWhicheverWayItShowsIt)
{
    // Inversion may change only the picture, never the answer of IsToggled.
    for (const bool inverted : {false, true})
    {
        CToggleButton button(&input, nullptr, "Music", box, dot, dot, inverted, {}, {});
        for (const bool on : {true, false})
        {
            button.SetToggled(on);
            EXPECT_EQ(button.IsToggled(), on);
        }
    }
}

TEST_F(CMenuButtonsTest, ACurrencyButtonKeepsToItsCorner)
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const float width = static_cast<float>(screen.width);
    // The part of the logical width that lies beyond the screen on one side. With 1100 against
    // 1024 it would be 38, and the left place would move from 15 to -23.
    const float beyond = static_cast<float>((screen.logicalWidth - screen.width) / 2);
    const struct
    {
        bool right;
        bool toContent;
        CVec2 place;
    } cases[] = {{false, false, {15.0f, 10.0f}},
                 {true, false, {width - 15.0f, 23.0f}},
                 {false, true, {15.0f - beyond, 10.0f}},
                 {true, true, {width - 15.0f + beyond, 23.0f}}};
    for (const auto& [right, toContent, place] : cases)
    {
        // The button is made at (0, 0), so the expected place can only come from Reposition, which
        // reads the two flags set before it.
        CPlayerCurrencyButton button(nullptr, &input, "Money", 0.0f, 0.0f, box);
        button.anchorRight = right;
        button.anchorToContent = toContent;
        button.Reposition();
        EXPECT_EQ(button.GetXY(), place);
    }
}
