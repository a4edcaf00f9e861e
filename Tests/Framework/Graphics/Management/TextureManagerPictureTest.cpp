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
TEST(TextureManagerPicture, ShowsSpritesAndTheSignForAMissingOne)
{
    constexpr CRGBA c_red{224, 68, 62, 255};
    CSceneRunner runner({.width = 1024, .height = 768});
    ASSERT_TRUE(runner.Open("Sprites")) << runner.GetError();
    runner.Step(3);
    const SPicture picture = runner.TakePicture();
    EXPECT_THAT(picture.At(80, 138), IsAbout(c_red));  // the first Plimb
    EXPECT_THAT(picture.At(940, 282), IsAbout(c_red)); // the sign
}
