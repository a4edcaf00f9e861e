/*
 * Checks the parts of the render layer that are plain calculation and need no window: reading a
 * version from text, and placing the logical screen within the view.
 */
#include "Framework/OpenGL/WinRenderLayer.h"

#include <gtest/gtest.h>

TEST(WinRenderLayer, ReadsTheVersionFromTheDriversText)
{
    EXPECT_EQ(WinRenderLayer::VersionText("4.6.0 Some Driver 510.2"), "4.6");
    EXPECT_EQ(WinRenderLayer::VersionText("OpenGL ES 3.0 something"), "3.0");
    // A missing minor number counts as 0, and a text without any number as 1.0.
    EXPECT_EQ(WinRenderLayer::VersionText("2"), "2.0");
    EXPECT_EQ(WinRenderLayer::VersionText("none"), "1.0");
}

TEST(WinRenderLayer, PutsTheLogicalScreenInTheMiddleOfAWideView)
{
    SFrameGeometry geometry;
    geometry.viewWidth = 1920;
    geometry.viewHeight = 1080;
    // This is 1080 / 768. The screen becomes 1024 * 1.40625 = 1440 pixels wide, which leaves (1920
    // - 1440) / 2 = 240 on either side.
    geometry.scale = 1.40625f;
    geometry.width = 1024;
    geometry.height = geometry.logicalHeight = 768;
    geometry.logicalWidth = 1365; // whole units: the view is a little wider

    const WinRenderLayer::SPixels scissor = WinRenderLayer::ScissorPixels(geometry, {0, 0, 1024, 768});
    EXPECT_EQ(scissor.x, 240);
    EXPECT_EQ(scissor.y, 0);
    EXPECT_EQ(scissor.width, 1440);
    EXPECT_EQ(scissor.height, 1080);

    const CMatrix4 projection = WinRenderLayer::Projection(geometry);
    // 240 pixels are a quarter of half the view's width, 960, so the left edge moves from -1 to
    // -0.75.
    EXPECT_FLOAT_EQ(projection.m[3][0], -1.0f + 0.25f);
    const CVec2 corner = projection.TransformPoint(1024, 768);
    EXPECT_FLOAT_EQ(corner.x, 0.75f);
    EXPECT_FLOAT_EQ(corner.y, -1.0f);
}
