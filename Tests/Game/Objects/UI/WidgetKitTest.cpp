/*
 * Checks number formatting by language and the repeat timing of a held arrow, neither of which
 * needs a widget tree. The arrow test has no game: it advances the global g_GameTime itself, one
 * sixtieth of a second after each query.
 */
#include "Game/Objects/UI/WidgetKit.h"

#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

#include <tuple>

TEST(WidgetKit, NumbersAreWrittenAsThePlayersLanguageDoes)
{
    CHeadlessGame game;
    CLoc& loc = *game.systems.loc;
    for (const auto& [language, sum, factor] :
         {std::tuple("en", "1,234,567", "x1.5"), std::tuple("pt-br", "1.234.567", "x1,5")})
    {
        ASSERT_TRUE(loc.LoadLanguage(language) && loc.SetLanguage(language));
        EXPECT_EQ(GroupDigits(loc, 1234567), sum);
        EXPECT_EQ(FormatFactor(loc, 1.5f), factor);
        EXPECT_EQ(FormatFactor(loc, 2.0f), "x2");
    }
}

TEST(WidgetKit, AnUnhurriedClickOnAnArrowIsOneStepAndAQuickSecondClickAnother)
{
    CInput input;
    CArrowRepeat arrow;
    const auto hold = [&](int direction, int frames)
    {
        int steps = 0;
        for (int frame = 0; frame < frames; ++frame)
        {
            steps += arrow.IsDue(input, direction);
            input.EndFrame();
            g_GameTime.totalTime += 1.0f / 60.0f;
        }
        return steps;
    };
    EXPECT_EQ(hold(1, 20), 1);
    // A frame that ends without a query counts as the release, so the next query is a new press.
    input.EndFrame();
    EXPECT_EQ(hold(1, 3), 1);
    EXPECT_EQ(hold(-1, 3), 1) << "a key that is pressed before the other comes up";
    input.EndFrame();
    // The queries fall at 0 to 34/60 s, or 0.567 s, just past the second repeat at 0.55 s.
    EXPECT_EQ(hold(1, 35), 3) << "at once, after 0.4 s, and 0.15 s later";
    EXPECT_FALSE(arrow.IsDue(input, 1, true));
    input.EndFrame();
    EXPECT_EQ(hold(1, 3), 1) << "where frames are long, the next press comes right after the release";
}
