#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{

TEST(TaskPictures, LightningAndLabelsAreSeenAndFadeAway)
{
    CSceneRunner runner;
    ASSERT_TRUE(runner.Open("TaskPictures")) << runner.GetError();
    const auto isLightning = [](CRGBA pixel) { return pixel == CRGBA(0xEC, 0xD6, 0xFF, 0xFF); };
    const auto isLabel = [](CRGBA pixel) { return pixel.r > 230 && pixel.g > 230 && pixel.b < 20; };

    runner.Step(4);
    const SPicture early = runner.TakePicture();
    EXPECT_GT(std::ranges::count_if(early.pixels, isLightning), 2000);
    EXPECT_GT(std::ranges::count_if(early.pixels, isLabel), 100);

    runner.Step(70);
    const SPicture late = runner.TakePicture();
    EXPECT_LT(std::ranges::count_if(late.pixels, isLightning), 100); // the burrs glint in the same colour
    EXPECT_EQ(std::ranges::count_if(late.pixels, isLabel), 0);
}

} // namespace
