/*
 * Arranges pictures in one image without overlap and copies them there. PackPictures sorts them by
 * height, has LayAlongSkyline try a range of widths, and keeps the width with the best result.
 * Trying a width writes positions into the pictures themselves, so the best one is laid out once
 * more before CopyWithBorder reads them. The borders are part of the space reserved in the layout,
 * while the stored positions point at the picture inside its border.
 */
#include "Tools/AssetPacker/Packing.h"

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <limits>
#include <stdexcept>

namespace
{

constexpr int c_border = 2; // pixels of spread colour around each picture
constexpr int c_largestSide = 4096;

// Lays each picture as high up as those before it leave room; returns the height that takes.
int LayAlongSkyline(const std::vector<SPackedPicture*>& pictures, int width)
{
    // One level stretch of the skyline, the lower edge of what has been laid so far; y grows
    // downwards.
    struct SStep
    {
        int x; // where it begins; it reaches to the next one
        int y; // all below is free
    };
    std::vector<SStep> skyline = {{0, 0}, {width, 0}}; // the last one only ends the one before
    int height = 0;
    for (SPackedPicture* const packed : pictures)
    {
        const int packedWidth = packed->picture.width + 2 * c_border;
        auto first = skyline.begin();
        auto end = first;
        int top = std::numeric_limits<int>::max();
        // Tries the picture with its left side at the start of each step. The closing step lies at
        // the full width, so this test fails there at the latest and the loop stays inside the
        // list.
        for (auto left = skyline.begin(); left->x + packedWidth <= width; ++left)
        {
            auto right = left;
            int y = 0;
            // Finds the lowest edge among the steps that the picture would span, since it must lie
            // below them all. Afterwards, right is the first step that it does not touch.
            for (; right->x < left->x + packedWidth; ++right)
                y = std::max(y, right->y);
            // Being strict, this keeps the leftmost of equally high places.
            if (y < top)
            {
                first = left;
                end = right;
                top = y;
            }
        }
        packed->x = first->x + c_border;
        packed->y = top + c_border;

        const SStep below = {first->x, top + packed->picture.height + 2 * c_border};
        // What remains of the last step that is partly covered. With steps at 0 (y 0) and 50 (y
        // 20), a picture 60 wide laid at 0 leaves a rest at 60 with y 20. Both new steps are
        // worked out before the erase, which makes the iterators invalid.
        const SStep rest = {first->x + packedWidth, std::prev(end)->y};
        auto next = skyline.erase(first, end);
        // If the picture ends just where the next step begins, there is no rest, and a step
        // without width is not added.
        if (rest.x < next->x)
            next = skyline.insert(next, rest);
        skyline.insert(next, below);
        height = std::max(height, below.y);
    }
    return height;
}

// Rounds up to a multiple of 4: 5 becomes 8, and 8 stays.
int UpToFour(int side)
{
    return (side + 3) / 4 * 4;
}

// Copies the picture, and its outermost pixels into the border of the sides at which it continues.
void CopyWithBorder(const SPackedPicture& packed, SPicture& whole)
{
    const SPicture& picture = packed.picture;
    const auto border = [](bool continues) { return continues ? c_border : 0; };
    for (int y = -border(packed.continues.top); y < picture.height + border(packed.continues.bottom); ++y)
        for (int x = -border(packed.continues.left); x < picture.width + border(packed.continues.right); ++x)
            whole.At(packed.x + x, packed.y + y) =
                picture.At(std::clamp(x, 0, picture.width - 1), std::clamp(y, 0, picture.height - 1));
}

} // namespace

SPicture PackPictures(std::vector<SPackedPicture*> pictures, const std::string& image)
{
    // Tall pictures go first, so that low ones can fill the gaps beside them. The stable sort
    // keeps equal heights in the order given, which makes the result repeatable.
    std::stable_sort(pictures.begin(), pictures.end(),
                     [](const SPackedPicture* a, const SPackedPicture* b)
                     { return a->picture.height > b->picture.height; });
    int widest = 0;
    for (const SPackedPicture* const packed : pictures)
        widest = std::max(widest, packed->picture.width + 2 * c_border);
    int bestWidth = 0;
    int bestHeight = c_largestSide + 1;
    for (int width = UpToFour(widest); width <= c_largestSide; width += 64)
    {
        const int height = UpToFour(LayAlongSkyline(pictures, width));
        // Area plus a quarter of the squared difference of the sides, which equals ((w + h) / 2)
        // squared. So 512 x 512 scores 262144, but 1024 x 256, of the same area, scores 409600 and
        // loses.
        const auto size = [](int w, int h)
        { return static_cast<int64_t>(w) * h + static_cast<int64_t>(w - h) * (w - h) / 4; };
        if (height <= c_largestSide && (bestWidth == 0 || size(width, height) < size(bestWidth, bestHeight)))
        {
            bestWidth = width;
            bestHeight = height;
        }
    }
    if (bestWidth == 0)
        throw std::runtime_error(image + " does not fit into " + std::to_string(c_largestSide) +
                                 " pixels: to draw a sheet in High only, write \"png High\" into its type.txt");
    // The pictures still hold the positions of the last width tried, so they are laid out again
    // for the best one.
    LayAlongSkyline(pictures, bestWidth);
    SPicture whole(bestWidth, bestHeight);
    for (const SPackedPicture* const packed : pictures)
        CopyWithBorder(*packed, whole);
    // Fills the borders that were left transparent with colour, without making them visible.
    SpreadColours(whole, c_border);
    return whole;
}
