#pragma once

#include "Tools/AssetPacker/Picture.h"

#include <string>
#include <vector>

struct SPackedPicture
{
    SPicture picture;
    int x = 0; // in the image that it is packed into
    int y = 0;

    // The sides at which the drawing is cut off, not ended: it is tiled or stretched there, and must not fade.
    struct
    {
        bool left = false, top = false, right = false, bottom = false;
    } continues = {};
};

// Puts all pictures into one image, as small and as square as it gets, with their colours spread around them. Throws
// when they need more than the largest texture.
SPicture PackPictures(std::vector<SPackedPicture*> pictures, const std::string& image);
