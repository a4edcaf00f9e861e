/*
 * Converts 8-bit pixels into freshly allocated 16-bit ones. ConvertPixels picks a function for one
 * pixel by the pair of formats, and ConvertTo16Bits runs it over the image and lays out the rows.
 * The source is read as one gapless run, while the rows of the result may be wider than the image.
 */
#include "Framework/Graphics/Management/PixelConversion.h"

#include "Framework/Utilities/Logger.h"

#include <cstring>

namespace
{

uint16_t ToRGBA_4444(const uint8_t* pixel)
{
    // Keeps the upper four bits of each channel: the bytes 12, 34, 56, 78 in hexadecimal become
    // 1357.
    return static_cast<uint16_t>((pixel[0] & 0xF0) << 8 | (pixel[1] >> 4) << 8 | (pixel[2] & 0xF0) | pixel[3] >> 4);
}

uint16_t ToRGB_565(const uint8_t* pixel)
{
    // Red and blue keep five bits, green six: 255, 128, 64 becomes FC08 in hexadecimal. Only three
    // bytes are read, so it serves RGB and RGBA sources alike.
    return static_cast<uint16_t>((pixel[0] >> 3) << 11 | (pixel[1] >> 2) << 5 | pixel[2] >> 3);
}

// Two bytes in memory order.
uint16_t ToGA(uint8_t grey, uint8_t alpha)
{
    const uint8_t bytes[] = {grey, alpha};
    uint16_t pixel;
    std::memcpy(&pixel, bytes, sizeof pixel);
    return pixel;
}

uint8_t GreyOf(const uint8_t* pixel)
{
    // The plain mean, rounded down: 10, 20, 31 gives 20. The sum is formed as int and cannot
    // overflow a byte.
    return static_cast<uint8_t>((pixel[0] + pixel[1] + pixel[2]) / 3);
}

uint16_t ToGA_88(const uint8_t* pixel)
{
    return ToGA(GreyOf(pixel), pixel[3]);
}

uint16_t ToGA_88_PreMult(const uint8_t* pixel)
{
    // Grey 200 at alpha 128 becomes 25600 / 255 = 100.
    return ToGA(static_cast<uint8_t>(pixel[3] * GreyOf(pixel) / 255), pixel[3]);
}

// rowPixels must be at least width, or the length of the fill at the end of each row would wrap
// around. Without memory the result is null.
PixelBuffer ConvertTo16Bits(const uint8_t* pixels, size_t pixelBytes, int width, int height, int rowPixels,
                            uint16_t (*convert)(const uint8_t*))
{
    PixelBuffer result = AllocatePixels(static_cast<size_t>(rowPixels) * height * sizeof(uint16_t));
    if (!result)
        return nullptr;
    for (int y = 0; y < height; ++y)
    {
        uint8_t* row = result.get() + static_cast<size_t>(y) * rowPixels * sizeof(uint16_t);
        for (int x = 0; x < width; ++x, pixels += pixelBytes)
        {
            const uint16_t pixel = convert(pixels);
            // Copied as bytes, since the buffer is one of bytes, not of 16-bit values.
            std::memcpy(row + x * sizeof pixel, &pixel, sizeof pixel);
        }
        std::memset(row + width * sizeof(uint16_t), 0, (rowPixels - width) * sizeof(uint16_t));
    }
    return result;
}

} // namespace

PixelBuffer PIXEL_CONVERSION::ConvertPixels(const uint8_t* pixels, ePixelFormat source, ePixelFormat destination,
                                            int width, int height)
{
    if (source == ePixelFormat::RGBA_8888)
    {
        // A width of 5 gives rows of 6 values, or 12 bytes; even widths stay as they are.
        const int rowPixels = width + width % 2;
        switch (destination)
        {
        case ePixelFormat::RGBA_4444:
            return ConvertTo16Bits(pixels, 4, width, height, rowPixels, ToRGBA_4444);
        case ePixelFormat::RGB_565:
            return ConvertTo16Bits(pixels, 4, width, height, rowPixels, ToRGB_565);
        case ePixelFormat::GA_88:
            return ConvertTo16Bits(pixels, 4, width, height, rowPixels, ToGA_88);
        case ePixelFormat::GA_88_PreMult:
            return ConvertTo16Bits(pixels, 4, width, height, rowPixels, ToGA_88_PreMult);
        default:
            break;
        }
    }
    else if (source == ePixelFormat::RGB_888 && destination == ePixelFormat::RGB_565)
        return ConvertTo16Bits(pixels, 3, width, height, width, ToRGB_565);

    QZLog("Unhandled source pixel format: %d.", source);
    return nullptr;
}
