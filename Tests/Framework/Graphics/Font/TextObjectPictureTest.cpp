/*
 * Draws a scene of paragraphs and compares its upper part with the same area 320 rows below, then
 * checks that a change of language and back leaves the picture as it was.
 */
#include "Framework/BaseApplication/App.h"
#include "Framework/Loc/Loc.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace
{

// The mean over the three colour channels, without alpha, from 0 to 255. It is a whole number, so
// a total difference of 2 counts as none.
int DifferenceOf(CRGBA a, CRGBA b)
{
    return (std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b)) / 3;
}

// The mean over all pixels that show text in either of two halves of a picture.
double CompareHalves(const SPicture& picture, int distance)
{
    // The upper left pixel must be free of text, as it stands for the background.
    const CRGBA ground = picture.At(0, 0);
    int textPixels = 0;
    int difference = 0;
    for (int y = 0; y < distance; ++y)
        for (int x = 0; x < picture.width; ++x)
        {
            const CRGBA upper = picture.At(x, y), lower = picture.At(x, y + distance);
            textPixels += DifferenceOf(upper, ground) > 0 || DifferenceOf(lower, ground) > 0;
            difference += DifferenceOf(upper, lower);
        }
    // Counting text pixels alone keeps the empty ground from hiding differences. With hardly any
    // text the answer is the worst value, so a blank picture fails instead of dividing by zero.
    return textPixels > 10000 ? double(difference) / textPixels : 255.0;
}

} // namespace

TEST(TextObject, BitmapsAndDistancesLookAlikeInEveryLanguage)
{
    CSceneRunner runner({.width = 1024, .height = 768, .ultra = true});
    ASSERT_TRUE(runner.Open("Paragraphs")) << runner.GetError();
    runner.Step(2);
    const SPicture english = runner.TakePicture();
    // Rows up to 640 are read, which fits into the height of 768.
    EXPECT_LT(CompareHalves(english, 320), 20.0);

    CApp& app = runner.GetApp();
    for (const auto& [from, to] : {std::pair("en", "pt-br"), std::pair("pt-br", "en")})
    {
        // The fonts are applied once the new language is set, and a few frames pass before the
        // picture is taken. The second round returns to the first language.
        app.loc->UnloadLanguage(from);
        EXPECT_TRUE(app.loc->LoadLanguage(to) && app.loc->SetLanguage(to));
        app.ApplyLanguageFonts();
        runner.Step(4);
        EXPECT_EQ(runner.TakePicture().pixels, english.pixels) << to;
    }
}
