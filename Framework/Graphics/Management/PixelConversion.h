#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>

// How the pixels of an image lie in memory. Texture XML names the formats by the same words.
enum class ePixelFormat : int
{
    Null = 0,
    RGBA_8888 = 1,
    RGBA_4444 = 2, // one 16-bit value a pixel, red in the highest bits
    RGBA_5551 = 3, // a name only: nothing converts to it
    RGB_888 = 4,
    RGB_565 = 5,       // one 16-bit value a pixel, red in the highest bits
    GA_88 = 6,         // grey, alpha
    GA_88_PreMult = 7, // grey multiplied by alpha, alpha
};

// Pixels travel between decoders, textures and the render queue in blocks of the C allocator.
struct SFreePixels
{
    void operator()(uint8_t* pixels) const { std::free(pixels); }
};
using PixelBuffer = std::unique_ptr<uint8_t[], SFreePixels>;

// Uninitialised bytes; null when there is no memory for them.
inline PixelBuffer AllocatePixels(size_t bytes)
{
    return PixelBuffer(static_cast<uint8_t*>(std::malloc(bytes)));
}

namespace PIXEL_CONVERSION
{

// Returns a converted copy, or null for a pair of formats without a conversion. Rows converted from RGBA_8888 start on
// four-byte boundaries, as OpenGL reads them: an odd width is followed by one unused 16-bit value.
PixelBuffer ConvertPixels(const uint8_t* pixels, ePixelFormat source, ePixelFormat destination, int width, int height);

} // namespace PIXEL_CONVERSION
