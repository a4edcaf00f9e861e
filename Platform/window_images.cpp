/*
 * Paints the cursor and the icon in code, as RGBA pixels. Each picture is a list of layers, a
 * colour with a function for the signed distance to a shape, listed from bottom to top.
 * PaintLayers asks these functions at sample points in each pixel and averages the colours it
 * meets. Growing a shape is just subtracting from its distance, which is how the outlines are
 * made.
 */
#include "Platform/window_images.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <vector>

namespace
{

struct Point
{
    float x;
    float y;
};

struct Paint
{
    uint8_t red;
    uint8_t green;
    uint8_t blue;
};

// A colour and the distance of a point to its shape; negative inside.
struct Layer
{
    Paint paint;
    std::function<float(Point)> distance;
};

constexpr Paint c_outline = {0x3a, 0x24, 0x14};

// Takes the smallest distance to a side, and its sign from how often a ray to the right crosses
// the sides: an odd count means inside. Neighbouring corners must differ, since the squared length
// of a side is a divisor.
float DistanceToPolygon(const std::vector<Point>& corners, Point point)
{
    float nearest = std::numeric_limits<float>::max();
    bool inside = false;
    for (size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++)
    {
        const Point a = corners[i];
        const Point b = corners[j];
        const Point side = {b.x - a.x, b.y - a.y};
        const Point to = {point.x - a.x, point.y - a.y};
        // The clamp keeps the nearest point on the side itself, not on the line beyond its ends.
        // For a side from (0, 0) to (0, 20) and the point (3, 5), this is 100 / 400 = 0.25, and
        // the distance is 3.
        const float along =
            std::clamp((to.x * side.x + to.y * side.y) / (side.x * side.x + side.y * side.y), 0.0f, 1.0f);
        nearest = std::min(nearest, std::hypot(to.x - side.x * along, to.y - side.y * along));
        // The first test also keeps side.y from being zero in the division.
        if ((a.y > point.y) != (b.y > point.y) && point.x < side.x * to.y / side.y + a.x)
            inside = !inside;
    }
    return inside ? -nearest : nearest;
}

std::function<float(Point)> Circle(float x, float y, float radius)
{
    return [=](Point point) { return std::hypot(point.x - x, point.y - y) - radius; };
}

// Four by four samples a pixel give smooth edges.
WindowImage PaintLayers(const std::vector<Layer>& layers)
{
    WindowImage image = {};
    for (int y = 0; y < c_windowImageSize; ++y)
    {
        for (int x = 0; x < c_windowImageSize; ++x)
        {
            int red = 0;
            int green = 0;
            int blue = 0;
            int covered = 0;
            for (int sample = 0; sample < 16; ++sample)
            {
                // Samples sit at the centres of a 4 by 4 grid: number 6 is at 0.625 across and
                // 0.375 down.
                const Point point = {static_cast<float>(x) + (static_cast<float>(sample % 4) + 0.5f) / 4.0f,
                                     static_cast<float>(y) + (static_cast<float>(sample / 4) + 0.5f) / 4.0f};
                // The search runs from the back, so the last layer that holds the point hides
                // those before it.
                const auto top = std::find_if(layers.rbegin(), layers.rend(),
                                              [&](const Layer& layer) { return layer.distance(point) < 0.0f; });
                if (top != layers.rend())
                {
                    red += top->paint.red;
                    green += top->paint.green;
                    blue += top->paint.blue;
                    ++covered;
                }
            }
            // Dividing by the covered samples, not by 16, keeps edge colours from darkening; alpha
            // alone carries the coverage, 4 samples giving 63. Untouched pixels stay fully
            // transparent.
            if (covered > 0)
            {
                uint8_t* pixel = &image[static_cast<size_t>(y * c_windowImageSize + x) * 4];
                pixel[0] = static_cast<uint8_t>(red / covered);
                pixel[1] = static_cast<uint8_t>(green / covered);
                pixel[2] = static_cast<uint8_t>(blue / covered);
                pixel[3] = static_cast<uint8_t>(covered * 255 / 16);
            }
        }
    }
    return image;
}

} // namespace

WindowImage PaintCursor(bool pressed)
{
    const float size = pressed ? 0.86f : 1.0f;
    std::vector<Point> arrow = {{0, 0}, {0, 20}, {5, 15.5f}, {8.5f, 23}, {12, 21.4f}, {8.6f, 14}, {15, 13.6f}};
    // Scaling comes before the shift, so the tip stays on the cursor's hot spot in both sizes.
    for (Point& corner : arrow)
        corner = {corner.x * size + c_cursorTip, corner.y * size + c_cursorTip};
    const auto outline = [arrow](Point point) { return DistanceToPolygon(arrow, point) - 1.7f; };
    const auto face = [arrow](Point point) { return DistanceToPolygon(arrow, point); };
    const Paint colour = pressed ? Paint{0xf7, 0xcf, 0x3c} : Paint{0xff, 0xf6, 0xe0};
    return PaintLayers({{c_outline, outline}, {colour, face}});
}

WindowImage PaintIcon()
{
    // Both outlines lie beneath both red faces, so no dark line parts the triangle from the circle
    // where they overlap.
    const std::vector<Point> knot = {{16, 3}, {11.5f, 9}, {20.5f, 9}};
    return PaintLayers({{c_outline, [knot](Point point) { return DistanceToPolygon(knot, point) - 1.8f; }},
                        {c_outline, Circle(16, 18.5f, 12.5f)},
                        {{0xad, 0x27, 0x43}, [knot](Point point) { return DistanceToPolygon(knot, point); }},
                        {{0xad, 0x27, 0x43}, Circle(16, 18.5f, 10.7f)},
                        {{0xe0, 0x44, 0x3e}, Circle(15, 17.5f, 9.3f)},
                        {{0xf9, 0x80, 0x6a}, Circle(12.5f, 14.5f, 4.4f)},
                        {{0xff, 0xff, 0xff}, Circle(11.6f, 13.4f, 1.9f)},
                        {c_outline, Circle(12.8f, 20.2f, 1.7f)},
                        {c_outline, Circle(19.4f, 20.2f, 1.7f)}});
}
