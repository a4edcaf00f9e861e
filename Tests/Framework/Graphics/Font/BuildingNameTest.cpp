/*
 * Checks a text that is split into one text object per letter, so that the letters can pop in, run
 * in a wave and pop out. Letter positions are compared with those of a plain CTextObject. For
 * movement, Run passes time to the shared transitions first and then to the name, which takes its
 * letter scales from them. Texts and wrap widths are also changed in the middle of an animation,
 * as letters and transitions must stay in step.
 */
#include "Framework/Graphics/Font/BuildingName.h"

#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Support/TestFont.h"

#include <gtest/gtest.h>

class CBuildingNameTest : public testing::Test
{
protected:
    CBuildingNameTest() { name.SetName("AV Co"); }

    // Passes until all letters rest, or until the time is over.
    float Run(float seconds)
    {
        // Processing the name after the transitions lets it use the values of the same frame.
        // Letters already at rest make Run return 0.
        constexpr float frame = 1.0f / 64.0f;
        float time = 0.0f;
        while (time < seconds && !name.AreLetterTransitionsPaused())
        {
            transitions.Process(frame);
            name.ProcessTree(SGameTime(frame));
            time += frame;
        }
        return time;
    }

    // Font and transitions are used by the name and so must be declared before it.
    CTestFont font;
    CTransitions transitions;
    CBuildingName name{&transitions, font, 0.0f};
};

TEST_F(CBuildingNameTest, LettersStandWhereThePlainTextHasThem)
{
    CTextObject plain(font, "AV Co");
    plain.SetGradientColours(CRGBA(1, 2, 3, 255), c_Black);
    plain.RefreshVertices();
    name.SetGradientColours(CRGBA(1, 2, 3, 255), c_Black);
    ASSERT_EQ(name.GetLetters().size(), 4u); // the space has none
    // Four letters of six vertices each. The space has no vertices in the plain text either, so
    // both sides count alike.
    for (size_t i = 0; i < 24; ++i)
    {
        CTextObject& letter = *name.GetLetters()[i / 6];
        const STexturedVertex& drawn = letter.GetVertices()[i % 6];
        const STexturedVertex& expected = plain.GetVertices()[i];
        // A letter's vertices are relative to the letter, those of the plain text to the whole
        // text.
        EXPECT_EQ(letter.GetXY() + CVec2(drawn.x, drawn.y), CVec2(expected.x, expected.y));
        EXPECT_EQ(drawn.u, expected.u);
        EXPECT_EQ(drawn.colour, expected.colour);
    }
    EXPECT_EQ(name.GetLetters()[0]->GetVertices()[0].x, -5); // about its own middle
}

TEST_F(CBuildingNameTest, PopsInAndOutWithinAQuarterOfASecond)
{
    EXPECT_TRUE(name.AreLetterTransitionsPaused());
    // Hides the letters first. They rest at full size after SetName, and there would be nothing to
    // pop in.
    name.ResetLetters();
    name.StartLetterTransitions();
    EXPECT_LT(Run(9), 0.3f);
    for (const CTextObject* letter : name.GetLetters())
        EXPECT_NEAR(letter->GetScale().x, 1, 0.001f);

    name.StopLetterTransitions();
    Run(0.3f);
    EXPECT_TRUE(name.AllLettersHidden());
    EXPECT_FALSE(name.IsVisible());
    name.StopLetterTransitions();
    name.SetName("AV Co"); // the same again, shown
    EXPECT_FALSE(name.AllLettersHidden());

    name.popInDelay = 0.5f;
    name.StartLetterTransitions();
    // The delay of 0.5 comes on top of the time the letters need.
    EXPECT_GT(Run(9), 0.6f);
}

TEST_F(CBuildingNameTest, HiddenLettersStayHiddenWhenTheTextWasWrappedBefore)
{
    name.SetWrapWidth(30);
    name.ResetLetters();
    // Laying the text out again places the letters anew and must not bring back their scale.
    name.RefreshVertices(); // as Draw does
    EXPECT_TRUE(name.AllLettersHidden());

    name.SetWrapWidth(0);
    name.StartLetterTransitions();
    name.ProcessTree(SGameTime());
    name.RefreshVertices();
    // The transitions have not been processed, so the pop-in is still at its start, a scale of
    // zero.
    EXPECT_EQ(name.GetLetters()[0]->GetScale(), CVec2());
}

TEST_F(CBuildingNameTest, AWaveRunsThroughTheLettersUntilTheyPopOut)
{
    name.AnimateLettersIn();
    const int running = transitions.GetCount();
    name.AnimateLettersIn();
    // A wave that is already running must not be started a second time.
    EXPECT_EQ(transitions.GetCount(), running);
    // Four letters start 0.1 apart, and a round takes 1.025 seconds.
    constexpr float cycle = 4 * 0.1f + 0.625f;
    for (const float start : {0.0f, cycle})
    {
        SCOPED_TRACE(start);
        // At 0.1125 the first letter is at its largest. The second has run for just 0.0125 and the
        // fourth has not begun. One full cycle later the picture must be the same.
        transitions.Process(start == 0 ? 0.1125f : cycle);
        name.Process(SGameTime());
        EXPECT_NEAR(name.GetLetters()[0]->GetScale().x, 1.3f, 0.001f);
        EXPECT_LT(name.GetLetters()[1]->GetScale().x, 1.1f);
        EXPECT_EQ(name.GetLetters()[3]->GetScale().x, 1);
    }
    name.StopLetterTransitions();
    EXPECT_FALSE(name.HasLetterTransitions());
}

TEST_F(CBuildingNameTest, LettersMayComeAndGoMeanwhile)
{
    name.StartLetterTransitions();
    name.AnimateLettersIn();
    // There are now more letters than the running animations were made for.
    name.SetText("longer than before");
    name.RefreshVertices();
    name.Process(SGameTime());
    // Deletes the letters behind the back of the animations, which the next Process must bear.
    name.DeleteChildren();
    name.Process(SGameTime());
    EXPECT_TRUE(name.GetLetters().empty());
    name.SetName("");
    EXPECT_EQ(transitions.GetCount(), 0);
    EXPECT_TRUE(name.AreLetterTransitionsPaused());
}
