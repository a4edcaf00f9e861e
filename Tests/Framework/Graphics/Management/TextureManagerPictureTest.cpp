#include "Framework/Graphics/Management/TextureManager.h"

#include "Tests/Support/SceneRunner.h"

#include <gmock/gmock.h>

MATCHER_P(IsAbout, colour, "")
{
    constexpr int c_tolerance = 8;
    return std::abs(arg.r - colour.r) <= c_tolerance && std::abs(arg.g - colour.g) <= c_tolerance &&
           std::abs(arg.b - colour.b) <= c_tolerance;
}

// From the packed sheets in the archive to the window.
TEST(TextureManagerPicture, ShowsSpritesAndWhatStandsInForMissingOnes)
{
    constexpr CRGBA c_red{224, 68, 62, 255};
    constexpr CRGBA c_blue{61, 143, 224, 255};

    CSceneRunner runner({.width = 1024, .height = 768});
    ASSERT_TRUE(runner.Open("SpriteSheets")) << runner.GetError();
    runner.Step(3);
    const SPicture picture = runner.TakePicture();
    EXPECT_THAT(picture.At(40, 66), IsAbout(c_red));   // the first Plimb
    EXPECT_THAT(picture.At(660, 26), IsAbout(c_red));  // the sign for a missing cell
    EXPECT_THAT(picture.At(736, 26), IsAbout(c_blue)); // and for a missing sheet
}
