#include "Framework/Graphics/Widgets/UIList.h"

#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(UIList, PlacesItsItemsInAGrid)
{
    CUIList list(0, 0, 300, 100);
    list.SetCellSize(100, 50);
    for (int item = 0; item < 7; ++item)
        list.AddItem(new CUIListItem);
    const auto home = [&](size_t item) { return list.GetItems()[item]->home; };

    list.SetGrid(3, 0);
    EXPECT_EQ(list.GetContentSize(), CVec2(300, 150));
    EXPECT_EQ(home(0), CVec2(-100, -50));
    EXPECT_EQ(home(6), CVec2(-100, 50));

    list.SetAlignment(SA_LEFT, SA_BOTTOM);
    EXPECT_EQ(home(4), CVec2(150, -75));
    list.SetGrid(0, 3); // as many columns as it takes
    EXPECT_EQ(home(2), CVec2(250, -125));
    list.SetGrid(0, 3, true);
    EXPECT_EQ(home(4), CVec2(150, -75));
    list.SetAlignment(SA_LEFT, SA_TOP);
    list.SetGrid(0, 0);
    EXPECT_EQ(home(6), CVec2(650, 25));
    EXPECT_TRUE(list.GetItems()[3]->inArea); // touches the edge
    EXPECT_FALSE(list.GetItems()[4]->inArea);

    CLogCapture log;
    EXPECT_FALSE(list.ItemInListArea(-1));
    EXPECT_TRUE(log.Has("List item at -1 is NULL"));
    delete list.GetItems()[0];
    EXPECT_EQ(list.GetItems().size(), 6u);
    list.DeleteChildren();
    EXPECT_TRUE(list.GetItems().empty());
}
