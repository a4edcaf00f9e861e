/*
 * Checks how the bytes of a mask file become cells, and how the mask then answers for single
 * cells, rectangles and circles. A file is a width and a height of four bytes each, low byte
 * first, then pairs of a count and a value, where a value holds two cells. The first tests hold
 * Decode to filling the mask or refusing the bytes. The later ones decode one striped file and ask
 * about regions that leave the mask or that modifiers cover.
 */
#include "Game/Objects/Maps/MapMask.h"

#include "Game/Objects/Maps/MapMaskHelper.h"

#include <gtest/gtest.h>

#include <random>

using namespace std::string_literals;

namespace
{

// 100 x 100 cells: twenty rows of road, forty of land, forty of water.
std::string MakeStripedMaskFile()
{
    // The s suffix keeps the zero bytes, at which a plain literal would end.
    std::string bytes = "\x64\0\0\0\x64\0\0\0"s;
    // A run of 50 values, at two cells each, fills one row of 100.
    for (int row = 0; row < 100; ++row)
        bytes += {char(50), char(row < 20 ? 0x33 : row < 60 ? 0x00 : 0x44)};
    return bytes;
}

} // namespace

TEST(MapMask, TheEvenCellLiesInTheLowBits)
{
    CMapMask mask;
    // 4 x 2 cells need four values. The run of length 0 adds nothing, two times 0x41 fills row 0
    // with 1, 4, 1, 4, and two times 0x03 fills row 1 with 3, 0, 3, 0.
    ASSERT_TRUE(CMapMaskHelper::Decode("\4\0\0\0\2\0\0\0\0\x77\2\x41\2\x03"s, mask));
    EXPECT_EQ(mask.GetCell(2, 0), MASK_BLOCKED);
    EXPECT_EQ(mask.GetCell(3, 0), MASK_WATER);
    EXPECT_EQ(mask.GetCell(0, 1), MASK_BLOCKED | MASK_PATH);
}

TEST(MapMask, RefusesDamagedFiles)
{
    // The size that wraps is 65536 x 65536, whose product is 0 in 32 bits. In the 4 x 2 files the
    // runs must add up to exactly four values: 5 is too many, 2 + 0 too few.
    const std::pair<const char*, std::string> files[] = {{"half a header", "\4\0\0\0"s},
                                                         {"no width", "\0\0\0\0\2\0\0\0"s},
                                                         {"a size that wraps in 32 bits", "\0\0\1\0\0\0\1\0"s},
                                                         {"a run past the end", "\4\0\0\0\2\0\0\0\5\x33"s},
                                                         {"too few runs", "\4\0\0\0\2\0\0\0\2\x33\0\0"s},
                                                         {"half a run", "\4\0\0\0\2\0\0\0\4"s}};
    for (const auto& [damage, bytes] : files)
    {
        CMapMask mask;
        EXPECT_FALSE(CMapMaskHelper::Decode(bytes, mask)) << damage;
        EXPECT_EQ(mask.GetWidth(), 0u) << damage;
    }
}

// For the address sanitizer.
TEST(MapMask, AFileAlteredAtRandomIsRefusedOrWhole)
{
    const std::string sound = MakeStripedMaskFile();
    std::mt19937 random(3);
    int loaded = 0;
    for (int i = 0; i < 10000; ++i)
    {
        // Odd rounds keep the full length, even ones cut the file to between 1 byte and all of it.
        // Then one byte is overwritten.
        std::vector<char> bytes(sound.begin(), i % 2 ? sound.end() : sound.begin() + 1 + random() % sound.size());
        bytes[random() % bytes.size()] = char(random());
        CMapMask mask;
        if (!CMapMaskHelper::Decode({bytes.data(), bytes.size()}, mask))
            continue;
        ++loaded;
        // Reading the last cell would leave the buffer if the mask held less than its size claims.
        // A cell has four bits, hence 16.
        ASSERT_LT(mask.GetCell(mask.GetWidth() - 1, mask.GetHeight() - 1), 16u);
    }
    // Both outcomes must be common, or the test would prove little. A changed value still loads,
    // while a changed count spoils the total.
    EXPECT_GT(loaded, 1000);
    EXPECT_LT(loaded, 5000);
}

TEST(MapMask, ARegionThatLeavesTheMaskAnswersFalse)
{
    CMapMask mask;
    EXPECT_FALSE(mask.AnyCellInRect({0, 0, 0, 0}, MASK_PATH));
    ASSERT_TRUE(CMapMaskHelper::Decode(MakeStripedMaskFile(), mask));
    // A cell belongs to a region when its whole-number point does: -0.5 to 99.5 covers columns 0
    // to 99, and 19.9 stops at row 19, the last of the road.
    EXPECT_TRUE(mask.AllCellsInRect({-0.5f, 99.5f, 0, 19.9f}, MASK_PATH));
    EXPECT_FALSE(mask.AnyCellInRect({-1, 10, 0, 10}, MASK_PATH));
    EXPECT_FALSE(mask.AnyCellInCircle({90, 10}, 10, MASK_PATH));
    // Converting either number to an integer is undefined, so they must be turned away before
    // that.
    EXPECT_FALSE(mask.AnyCellInCircle({1e30f, NAN}, 10, MASK_PATH));
    mask.origin = {-17, 0};
    EXPECT_TRUE(mask.AnyCellInRect({-17, 10, 0, 10}, MASK_PATH));
}

TEST(MapMask, AModifierAnswersInPlaceOfTheCellsBelowIt)
{
    CMapMask mask;
    ASSERT_TRUE(CMapMaskHelper::Decode(MakeStripedMaskFile(), mask));
    CCircleMapMaskModifier lake({30, 40}, MASK_WATER, 18);
    CAreaMapMaskModifier pontoon({70, 80}, {30, 20}, 0);
    CAreaMapMaskModifier reserved({80, 40}, {4, 4}, MASK_BLOCKED);
    mask.modifiers = {&lake, &pontoon, &reserved};

    const struct
    {
        const char* what;
        CVec2 centre;
        float reach;
        eMaskFlag ground;
        bool all, any;
        // The modifier that the region touches, whatever the answer is; null when it touches none.
        const CMapMaskModifier* allDecider;
    } cases[] = {{"in the lake, off its centre", {37, 40}, 4, MASK_WATER, true, true, &lake},
                 {"on its shore", {48, 40}, 4, MASK_WATER, false, true, &lake},
                 {"beside it", {58, 40}, 4, MASK_WATER, false, false, nullptr},
                 {"on the pontoon", {70, 80}, 8, MASK_WATER, false, false, &pontoon},
                 {"half on it", {55, 80}, 8, MASK_WATER, false, true, &pontoon},
                 {"in open water", {20, 80}, 8, MASK_WATER, true, true, nullptr},
                 {"all round the reserved spot", {85, 40}, 12, MASK_BLOCKED, false, true, &reserved}};
    for (const auto& test : cases)
    {
        const CVec2 corner = test.centre - CVec2(test.reach, test.reach);
        const auto rect = AABoundingBox2D::FromRectangle(corner.x, corner.y, 2 * test.reach, 2 * test.reach);
        // Starts as something other than null, so that the null cases prove the query writes its
        // result.
        CMapMaskModifier* ofRect = &lake;
        CMapMaskModifier* ofCircle = &lake;
        EXPECT_EQ(mask.AllCellsInRect(rect, test.ground, &ofRect), test.all) << test.what;
        EXPECT_EQ(mask.AllCellsInCircle(test.centre, test.reach, test.ground, &ofCircle), test.all) << test.what;
        EXPECT_EQ(ofRect, test.allDecider) << test.what;
        EXPECT_EQ(ofCircle, test.allDecider) << test.what;
        EXPECT_EQ(mask.AnyCellInRect(rect, test.ground), test.any) << test.what;
        EXPECT_EQ(mask.AnyCellInCircle(test.centre, test.reach, test.ground), test.any) << test.what;
    }
}
