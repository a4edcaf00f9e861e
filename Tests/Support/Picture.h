#pragma once

#include "Framework/Graphics/Colour.h"

#include <string>
#include <vector>

// What was on the window, from its top left corner.
struct SPicture
{
    int width = 0;
    int height = 0;
    std::vector<CRGBA> pixels;

    // Black without alpha outside the picture.
    CRGBA At(int x, int y) const
    {
        const bool inside = x >= 0 && y >= 0 && x < width && y < height;
        return inside ? pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)] : CRGBA();
    }

    bool Save(const std::string& path) const; // as PNG
};
