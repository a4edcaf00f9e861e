/*
 * Checks by tables of worked cases how a window's size is fitted to a picture between 4:3 and
 * 16:9. ApplyLetterbox turns the client size into a viewport and a scale, which ClientToLogical
 * then uses to map a pixel to the logical screen. ConstrainAspect instead corrects the window
 * frame itself, according to the edge that is dragged.
 */
#include "Framework/BaseApplication/WindowInfo.h"

#include "Framework/Utilities/ScreenSettings.h"

#include <gtest/gtest.h>

TEST(WindowInfo, ViewStaysBetweenFourToThreeAndSixteenToNine)
{
    struct
    {
        int width, height;
        int viewX, viewY, viewWidth, viewHeight;
        // Viewport height over the 384 logical rows: 1080 / 384 = 2.8125.
        float scale;
        // 1920 / 2.8125 = 682.67 gives 682, which also caps the 1366 case, where 1366 / 2 would be
        // 683. The 512 columns lie in the middle, so the left border is at -(682 - 512) / 2 = -85.
        int logicalWidth;
        int pixelX, pixelY; // this pixel
        int x, y;           // is this place of the logical screen
    } const cases[] = {
        {1920, 1080, 0, 0, 1920, 1080, 2.8125f, 682, 0, 0, -85, 0},
        {1366, 768, 0, 0, 1366, 768, 2.0f, 682, 1365, 0, 597, 0}, // 1365.33 pixels make 16:9
        {2560, 1080, 320, 0, 1920, 1080, 2.8125f, 682, 320, 1079, -85, 383},
        {1024, 1024, 0, 128, 1024, 768, 2.0f, 512, 1023, 128, 511, 0},
        {1024, 768, 0, 0, 1024, 768, 2.0f, 512, 512, 384, 256, 192},
    };
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.width);
        SWindowInfo window;
        // One instance serves all cases, so a value that ApplyLetterbox left alone would still be
        // that of the case before.
        CScreenSettings& settings = CScreenSettings::GetInstance();
        ApplyLetterbox(test.width, test.height, window, settings);
        ApplyLetterbox(0, 0, window, settings); // a minimised window changes nothing
        EXPECT_EQ(window.viewportX, test.viewX);
        EXPECT_EQ(window.viewportY, test.viewY);
        EXPECT_EQ(window.viewportWidth, test.viewWidth);
        EXPECT_EQ(window.viewportHeight, test.viewHeight);
        EXPECT_FLOAT_EQ(window.scale, test.scale);
        EXPECT_FLOAT_EQ(settings.pixelScale, test.scale);
        EXPECT_EQ(settings.width, 512);
        EXPECT_EQ(settings.height, 384);
        EXPECT_EQ(settings.logicalWidth, test.logicalWidth);
        int x = 0;
        int y = 0;
        ClientToLogical(window, test.pixelX, test.pixelY, x, y);
        EXPECT_EQ(x, test.x);
        EXPECT_EQ(y, test.y);
    }
}

TEST(WindowInfo, DraggedEdgeDecidesWhichSideGivesWay)
{
    struct
    {
        // Left, top, right, bottom: {800, 0, 1600, 450} is 800 wide.
        SWindowFrame dragged;
        // A single edge keeps the dragged size and the other side follows: Right at 1600 x 600
        // gets the height 1600 * 9 / 16 = 900. A corner shrinks the side that is too long, and the
        // opposite corner stays: TopRight at 800 x 800 moves the top to 200.
        eWindowEdge edge;
        SWindowFrame fitted;
    } const cases[] = {
        {{0, 0, 1600, 600}, eWindowEdge::Right, {0, 0, 1600, 900}},
        {{0, 0, 1600, 450}, eWindowEdge::Bottom, {0, 0, 800, 450}},
        {{0, 0, 1600, 450}, eWindowEdge::TopLeft, {800, 0, 1600, 450}},
        {{0, 0, 800, 800}, eWindowEdge::Right, {0, 0, 800, 600}},
        {{0, 0, 800, 900}, eWindowEdge::Bottom, {0, 0, 1200, 900}},
        {{0, 0, 800, 800}, eWindowEdge::TopRight, {0, 200, 800, 800}},
        {{0, 0, 1000, 700}, eWindowEdge::Right, {0, 0, 1000, 700}}, // between the two
        {{0, 0, 1600, 450}, eWindowEdge::None, {0, 0, 1600, 450}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(ConstrainAspect(test.dragged, test.edge), test.fitted) << static_cast<int>(test.edge);
}
