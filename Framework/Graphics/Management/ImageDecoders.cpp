/*
 * Turns PNG, JPEG and joined JPEG and PNG files into one gapless block of pixels. Each loader
 * opens its file, reads the header, makes room for the size found there and only then decodes the
 * rows, since the readers know their width and height no earlier. JPEG rows come out narrower than
 * their padded image, so a shared step fills the margin. The joined format decodes its alpha into
 * a second buffer and merges it into the colours at the end. A failure at any step returns an
 * empty image, and the partly filled buffers free themselves.
 */
#include "Framework/Graphics/Management/ImageDecoders.h"

#include "Framework/Graphics/Management/JpegReader.h"
#include "Framework/Graphics/Management/PngReader.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/PNGInMemory.h"
#include "Framework/Utilities/Logger.h"

#include <cstring>

namespace
{

constexpr size_t c_jpngTrailerBytes = 16;

// The size is filled in only once the memory is there. Widening to size_t before multiplying keeps
// the product out of int; with sides of at most 4096 and four bytes a pixel it stays within 64
// MiB.
bool MakeRoom(SDecodedImage& image, int width, int height, size_t pixelBytes, const std::string& path)
{
    const size_t length = static_cast<size_t>(width) * height * pixelBytes;
    image.pixels = AllocatePixels(length);
    if (!image.pixels)
    {
        QZLog("No memory for image '%s' of %d x %d", path, width, height);
        return false;
    }
    image.width = width;
    image.height = height;
    image.length = length;
    return true;
}

// Decodes into an image at least as large, and repeats the last column and row in what is left over, since cells may
// cover the whole texture.
bool ReadPaddedRGB(CJpegReader& reader, SDecodedImage& image)
{
    // Rows lie three bytes a pixel apart even when the buffer has room for four, as for JPNG;
    // SpreadToRGBA relies on this packing.
    const size_t stride = static_cast<size_t>(image.width) * 3;
    if (!reader.ReadRows(image.pixels.get(), stride))
        return false;
    for (int y = 0; y < reader.height; ++y)
    {
        uint8_t* row = image.pixels.get() + y * stride;
        for (int x = reader.width; x < image.width; ++x)
            std::memcpy(row + x * 3, row + (reader.width - 1) * 3, 3);
    }
    // Runs after the columns were filled, so that the copied last row already carries its right
    // margin and the corner is filled too.
    for (int y = reader.height; y < image.height; ++y)
        std::memcpy(image.pixels.get() + y * stride, image.pixels.get() + (reader.height - 1) * stride, stride);
    return true;
}

uint32_t ReadLittleEndian32(const uint8_t* bytes)
{
    // The cast keeps a high byte of 128 or more from being shifted into the sign bit of an int.
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
}

// Spreads RGB to RGBA within one buffer, from the end, so that no pixel is overwritten before it was read.
void SpreadToRGBA(SDecodedImage& image, const uint8_t* alpha, int alphaWidth, int alphaHeight)
{
    uint8_t* pixels = image.pixels.get();
    for (int y = image.height - 1; y >= 0; --y)
    {
        for (int x = image.width - 1; x >= 0; --x)
        {
            const size_t index = static_cast<size_t>(y) * image.width + x;
            // The mask has no padding, so its rows are alphaWidth apart while those of the image
            // are image.width apart. Outside the mask alpha is 0.
            const bool inside = x < alphaWidth && y < alphaHeight;
            // Source and target can overlap: pixel 1 moves from bytes 3-5 to bytes 4-6, which
            // memcpy would not allow.
            std::memmove(pixels + index * 4, pixels + index * 3, 3);
            pixels[index * 4 + 3] = inside ? alpha[static_cast<size_t>(y) * alphaWidth + x] : 0;
        }
    }
}

} // namespace

SDecodedImage load_png(CBaseFileIO& fileIO, const std::string& path, const CFilePolicy& policy)
{
    const std::unique_ptr<IFile> file = fileIO.OpenFile(path, policy, eFileOpenMode::Read);
    if (!file)
    {
        QZLog("Couldn't load PNG file (%s)", path);
        return {};
    }
    SDecodedImage image;
    CPngReader reader(*file, path);
    // The order of the conditions matters: MakeRoom needs the size from the header. Four bytes a
    // pixel match the rows that AsRGBA produces.
    if (!reader.ReadHeader(CPngReader::AsRGBA) || !MakeRoom(image, reader.width, reader.height, 4, path) ||
        !reader.ReadRows(image.pixels.get()))
        return {};
    return image;
}

SDecodedImage LoadJPEGTexture(CBaseFileIO& fileIO, const std::string& path, const CFilePolicy& policy)
{
    const std::unique_ptr<IFile> file = fileIO.OpenFile(path, policy, eFileOpenMode::Read);
    std::string content;
    if (!file || !file->ReadString(content))
    {
        QZLog("Can't open JPEG '%s'.\n", path);
        return {};
    }
    SDecodedImage image;
    CJpegReader reader(reinterpret_cast<const uint8_t*>(content.data()), content.size(), path);
    // Rounds each side up to a multiple of four: 5 becomes 8, and 8 stays 8.
    if (!reader.ReadHeader() || !MakeRoom(image, (reader.width + 3) & ~3, (reader.height + 3) & ~3, 3, path) ||
        !ReadPaddedRGB(reader, image))
        return {};
    return image;
}

SDecodedImage LoadJPNGTexture(CBaseFileIO& fileIO, const std::string& path, const CFilePolicy& policy)
{
    const std::unique_ptr<IFile> file = fileIO.OpenFile(path, policy, eFileOpenMode::Read);
    std::string content;
    if (!file || !file->ReadString(content))
    {
        QZLog("Can't open JPNG '%s'.\n", path);
        return {};
    }
    const auto* bytes = reinterpret_cast<const uint8_t*>(content.data());
    // What is left for both pictures in front of the trailer. A file no longer than the trailer
    // gives 0, which also keeps the lengths from being read and ends in the error below.
    const uint64_t room = content.size() < c_jpngTrailerBytes ? 0 : content.size() - c_jpngTrailerBytes;
    const uint64_t jpegLength = room == 0 ? 0 : ReadLittleEndian32(bytes + room);
    const uint64_t pngLength = room == 0 ? 0 : ReadLittleEndian32(bytes + room + 4);
    // The lengths are held in 64 bits, so the sum of two 32-bit values cannot wrap around and slip
    // under the limit.
    if (jpegLength == 0 || pngLength == 0 || jpegLength + pngLength > room)
    {
        QZLog("JPNG '%s' is cut or damaged", path);
        return {};
    }

    PNG_In_Memory mask(bytes + jpegLength, pngLength);
    CPngReader alphaReader(mask, path);
    CJpegReader colourReader(bytes, jpegLength, path);
    if (!alphaReader.ReadHeader(CPngReader::AsStored) || !colourReader.ReadHeader())
        return {};
    const int width = alphaReader.width;
    const int height = alphaReader.height;
    // A row of exactly width bytes means one byte a pixel. This turns away masks stored in colour
    // or with an alpha channel of their own, which would overrun the one-byte buffer below.
    if (colourReader.width != width || colourReader.height != height ||
        alphaReader.rowBytes != static_cast<size_t>(width))
    {
        QZLog("JPNG '%s' has colours and alpha that don't fit", path);
        return {};
    }

    SDecodedImage alpha;
    SDecodedImage image;
    if (!MakeRoom(alpha, width, height, 1, path) || !alphaReader.ReadRows(alpha.pixels.get()) ||
        !MakeRoom(image, width + width % 4, height + height % 4, 4, path) || !ReadPaddedRGB(colourReader, image))
        return {};
    SpreadToRGBA(image, alpha.pixels.get(), width, height);
    return image;
}
