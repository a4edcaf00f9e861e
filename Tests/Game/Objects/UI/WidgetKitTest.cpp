#include "Game/Objects/UI/WidgetKit.h"

#include "Framework/Loc/Loc.h"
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
