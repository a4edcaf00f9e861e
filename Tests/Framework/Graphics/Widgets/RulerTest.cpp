#include "Framework/Graphics/Widgets/Ruler.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/DebugShapes.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Tests/Support/TestFont.h"

#include <gtest/gtest.h>

TEST(Ruler, MeasuresRectanglesAndTheScreen)
{
    const CTestFont font;
    CRuler ruler(font);
    ruler.SetWH(200, 100);
    ASSERT_EQ(ruler.GetLines()->GetPoints().size(), 44u);
    EXPECT_EQ(ruler.GetLines()->GetPoints()[43].x, 200);
    EXPECT_EQ(ruler.GetWidthLabel()->GetText(), "200");
    EXPECT_EQ(ruler.GetWidthLabel()->GetVerticalAlignment(), SA_BOTTOM);
    EXPECT_EQ(ruler.GetHeightLabel()->GetHorizontalAlignment(), SA_RIGHT);
    ruler.SetWH(-50, 30);
    EXPECT_EQ(ruler.GetWidthLabel()->GetText(), "-50");
    EXPECT_EQ(ruler.GetHeightLabel()->GetHorizontalAlignment(), SA_LEFT);

    CScreenSettings& screen = CScreenSettings::GetInstance();
    const CScreenSettings before = screen;
    screen.width = 480;
    screen.height = 320;
    screen.logicalWidth = 480;
    ruler.ShowScreenGrid();
    screen = before;
    EXPECT_EQ(ruler.GetLines()->GetPoints().size(), 2u * (57 + 32));
    EXPECT_FALSE(ruler.GetWidthLabel()->IsVisible());
}
