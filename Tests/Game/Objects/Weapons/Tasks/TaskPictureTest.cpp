/*
 * Plays the TaskPictures scene and takes two pictures of it, one while a lightning bolt and labels
 * show and one after they have faded, and counts the telling pixels in each.
 */
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{

TEST(TaskPictures, LightningAndLabelsAreSeenAndFadeAway)
{
    CSceneRunner runner;
    ASSERT_TRUE(runner.Open("TaskPictures")) << runner.GetError();
    // Only the bolt crosses this line of grass between its tower and the Plimbs.
    const auto boltWidth = [](const SPicture& picture)
    {
        // A pixel counts as bolt when it differs from the top left corner, so the corner has to
        // show the same plain grass as this line.
        int width = 0;
        for (int x = 200; x < 320; ++x)
            width += picture.At(x, 200) != picture.At(0, 0);
        return width;
    };
    const auto isLabel = [](CRGBA pixel) { return pixel.r > 230 && pixel.g > 230 && pixel.b < 20; };

    runner.Step(4);
    const SPicture early = runner.TakePicture();
    EXPECT_GT(boltWidth(early), 4);
    EXPECT_GT(std::ranges::count_if(early.pixels, isLabel), 100);

    runner.Step(70);
    const SPicture late = runner.TakePicture();
    EXPECT_EQ(boltWidth(late), 0);
    EXPECT_EQ(std::ranges::count_if(late.pixels, isLabel), 0);
}

} // namespace
