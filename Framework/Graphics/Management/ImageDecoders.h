#pragma once

#include "Framework/Graphics/Management/PixelConversion.h"

#include <cstddef>
#include <cstdint>
#include <string>

class CBaseFileIO;
class CFilePolicy;

// Rows from top to bottom without gaps.
struct SDecodedImage
{
    PixelBuffer pixels; // null when the file is missing or damaged, which has then been logged
    int width = 0;
    int height = 0;
    size_t length = 0; // in bytes
};

// Pictures come from downloads too: these readers trust nothing in a file, and refuse sides above this. No sheet of the
// game is larger, and a few bytes can stand for gigabytes of one colour.
constexpr int c_maxImageSide = 4096;

// RGBA.
SDecodedImage load_png(CBaseFileIO& fileIO, const std::string& path, const CFilePolicy& policy);

// RGB, both sides padded to multiples of four by repeating the last column and row.
SDecodedImage LoadJPEGTexture(CBaseFileIO& fileIO, const std::string& path, const CFilePolicy& policy);

// RGBA from a file that joins a JPEG, for the colours, and a grey PNG of the same size, for the alpha:
//
//   JPEG | PNG | length of the JPEG, length of the PNG (32 bits each, low byte first) | 8 unused bytes
//
// Each side is padded by its remainder of a division by four; the padding is transparent.
SDecodedImage LoadJPNGTexture(CBaseFileIO& fileIO, const std::string& path, const CFilePolicy& policy);
