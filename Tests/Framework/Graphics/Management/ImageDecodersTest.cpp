/*
 * Encodes small pictures, writes them to a test file, decodes them again and compares chosen
 * pixels with the source. Lossless data must come back exactly, while JPEG colours are given a
 * tolerance. The first three tests cover channels, padding and the joining of colours with a mask.
 * The last two feed files that do not fit together or are damaged, and there a failure must end in
 * missing pixels or the Failed state.
 */
#include "Framework/Graphics/Management/ImageDecoders.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/IO/WinFileIO.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

namespace
{

// The size of a pixel follows from the buffer's length, so this serves RGB and RGBA alike: 75600 /
// (252 * 100) gives 3 bytes. The image must have pixels, x and y are not checked, and the pointer
// lasts no longer than the image.
const uint8_t* PixelAt(const SDecodedImage& image, int x, int y)
{
    const size_t bytes = image.length / (static_cast<size_t>(image.width) * image.height);
    return image.pixels.get() + (static_cast<size_t>(y) * image.width + x) * bytes;
}

// The bytes become int before the subtraction, so 3 - 5 is -2 and does not wrap. A tolerance of 0
// asks for equality.
bool Near(const uint8_t* pixel, const uint8_t* expected, int channels, int tolerance)
{
    for (int channel = 0; channel < channels; ++channel)
    {
        if (std::abs(pixel[channel] - expected[channel]) > tolerance)
            return false;
    }
    return true;
}

} // namespace

TEST(ImageDecoders, PngBecomesRGBA)
{
    WinFileIO fileIO;
    for (const int channels : {1, 2, 3, 4})
    {
        for (const bool interlaced : {false, true})
        {
            STestImage picture = MakeGradient(37, 21, channels);
            WriteTestFile("a.png", EncodePng(picture, interlaced));
            const SDecodedImage image = load_png(fileIO, "a.png", fileIO.m_asset);
            ASSERT_TRUE(image.pixels) << channels;
            ASSERT_EQ(image.length, 37u * 21 * 4);
            const uint8_t* source = picture.At(30, 17);
            const bool grey = channels < 3;
            // Two and four channels carry alpha in the last one, the others must come out opaque.
            // Grey is repeated, so grey 90 with alpha 40 becomes 90, 90, 90, 40.
            const uint8_t alpha = channels % 2 == 0 ? source[channels - 1] : 255;
            const uint8_t expected[] = {source[0], source[grey ? 0 : 1], source[grey ? 0 : 2], alpha};
            EXPECT_TRUE(Near(PixelAt(image, 30, 17), expected, 4, 0)) << channels << interlaced;
        }
    }
    for (const bool transparent : {false, true})
    {
        WriteTestFile("a.png", EncodePalettePng(5, 5, transparent));
        const SDecodedImage image = load_png(fileIO, "a.png", fileIO.m_asset);
        ASSERT_TRUE(image.pixels);
        const uint8_t expected[] = {10, 20, 30, static_cast<uint8_t>(transparent ? 77 : 255)};
        EXPECT_TRUE(Near(PixelAt(image, 4, 4), expected, 4, 0));
    }

    // libpng forgets a transparent colour that stands before the palette, but says that there is one.
    const std::string misplaced("\0\0\0\6tRNS\0\0\0\0\0\0n\xa6\x07\x91\0\0\0\3PLTE\0\0\0\xa7z=\xda", 33);
    // The PNG signature takes 8 bytes and the header chunk 4 + 4 + 13 + 4 = 25. The inserted text
    // needs its explicit length because it begins with a zero byte.
    constexpr size_t c_afterHeader = 33;
    WriteTestFile("a.png", EncodePng(MakeGradient(5, 5, 3)).insert(c_afterHeader, misplaced));
    const SDecodedImage image = load_png(fileIO, "a.png", fileIO.m_asset);
    ASSERT_TRUE(image.pixels);
    EXPECT_EQ(PixelAt(image, 4, 4)[3], 255);
}

TEST(ImageDecoders, JpegIsPaddedWithItsLastColumnAndRow)
{
    WinFileIO fileIO;
    for (const int channels : {1, 3})
    {
        // Both sides leave a remainder of 2 when divided by four, so two columns and two rows are
        // added.
        STestImage picture = MakeGradient(250, 98, channels);
        WriteTestFile("a.jpg", EncodeJpeg(picture));
        const SDecodedImage image = LoadJPEGTexture(fileIO, "a.jpg", fileIO.m_asset);
        ASSERT_TRUE(image.pixels);
        EXPECT_EQ(image.width, 252);
        EXPECT_EQ(image.height, 100);
        EXPECT_EQ(image.length, 756u * 100);
        const uint8_t* last = PixelAt(image, 249, 97);
        const uint8_t* source = picture.At(249, 97);
        const uint8_t expected[] = {source[0], source[channels > 1 ? 1 : 0], source[channels > 1 ? 2 : 0]};
        // The source is matched loosely because JPEG loses detail, but the padding is compared
        // with the decoded corner and must copy it exactly.
        EXPECT_TRUE(Near(last, expected, 3, 12));
        EXPECT_TRUE(Near(PixelAt(image, 251, 99), last, 3, 0));
        EXPECT_TRUE(Near(PixelAt(image, 250, 97), last, 3, 0));
    }
}

TEST(ImageDecoders, JpngJoinsColoursAndAlpha)
{
    WinFileIO fileIO;
    const struct
    {
        // Each expected side is the side plus its remainder by four: 102 + 2 = 104, but 101 + 1 =
        // 102. A padded width need not be a multiple of four.
        int width, height, paddedWidth, paddedHeight;
    } cases[] = {{102, 50, 104, 52}, {101, 48, 102, 48}, {8, 4, 8, 4}};
    for (const auto& size : cases)
    {
        STestImage colours = MakeGradient(size.width, size.height, 3);
        STestImage alpha = MakeGradient(size.width, size.height, 1);
        WriteTestFile("a.jpng", JoinJpng(EncodeJpeg(colours), EncodePng(alpha)));
        const SDecodedImage image = LoadJPNGTexture(fileIO, "a.jpng", fileIO.m_asset);
        ASSERT_TRUE(image.pixels);
        EXPECT_EQ(image.width, size.paddedWidth);
        EXPECT_EQ(image.height, size.paddedHeight);
        for (const int x : {0, size.width / 2, size.width - 1})
        {
            const uint8_t* pixel = PixelAt(image, x, size.height - 1);
            EXPECT_TRUE(Near(pixel, colours.At(x, size.height - 1), 3, 40)) << x;
            EXPECT_EQ(pixel[3], *alpha.At(x, size.height - 1));
        }
        // Padding must be fully transparent. Without padding, x = width would address the first
        // pixel of the next row.
        if (size.width != size.paddedWidth)
        {
            EXPECT_EQ(PixelAt(image, size.width, 0)[3], 0);
        }
    }
}

TEST(ImageDecoders, RefusesWhatDoesNotFitTogether)
{
    WinFileIO fileIO;
    const std::string jpeg = EncodeJpeg(MakeGradient(40, 40, 3));
    const std::string mask = EncodePng(MakeGradient(20, 20, 1));
    const std::string cases[] = {
        JoinJpng(jpeg, mask),                               // colours larger than the mask
        JoinJpng(jpeg, EncodePng(MakeGradient(40, 40, 4))), // a mask in colour
        JoinJpng(jpeg, mask).substr(0, 15),                 // shorter than its trailer
        jpeg + std::string(16, '\xff'),                     // lengths beyond the file
        jpeg + std::string(16, '\0'),                       // no lengths
    };
    for (const std::string& file : cases)
    {
        WriteTestFile("a.jpng", file);
        // A new capture for each file, so that one message per refusal can be counted.
        CLogCapture log;
        EXPECT_FALSE(LoadJPNGTexture(fileIO, "a.jpng", fileIO.m_asset).pixels);
        EXPECT_EQ(log.m_lines.size(), 1u);
    }
    WriteTestFile("a.jpg", EncodePrintColoursJpeg(16, 16));
    EXPECT_FALSE(LoadJPEGTexture(fileIO, "a.jpg", fileIO.m_asset).pixels);

    // Larger than any sheet: a few kilobytes would take a gigabyte.
    WriteTestFile("a.png", EncodePng(MakeGradient(4097, 1, 1)));
    // The PNG exceeds the limit in width and the JPEG in height, with the other side at 1, so the
    // pixel count alone gives no reason to refuse.
    EXPECT_FALSE(load_png(fileIO, "a.png", fileIO.m_asset).pixels);
    WriteTestFile("a.jpg", EncodeJpeg(MakeGradient(1, 4097, 1)));
    EXPECT_FALSE(LoadJPEGTexture(fileIO, "a.jpg", fileIO.m_asset).pixels);
}

// Downloaded pictures may be cut or changed anywhere. Run with PWAR_DAMAGED_FILES=5000 for a long hunt.
TEST(ImageDecoders, DamagedFilesLoadOrFailWithOneLine)
{
    WinFileIO fileIO;
    CTextureLoader loader(fileIO);
    const std::string jpeg = EncodeJpeg(MakeGradient(61, 43, 3));
    const std::string mask = EncodePng(MakeGradient(61, 43, 1));
    const struct
    {
        eTextureType type;
        std::string file;
    } originals[] = {
        {eTextureType::Png, EncodePng(MakeGradient(61, 43, 4))},
        {eTextureType::Png, EncodePng(MakeGradient(61, 43, 3), true)},
        {eTextureType::Png, EncodePalettePng(61, 43, true)},
        {eTextureType::Jpg, jpeg},
        {eTextureType::Jpg, EncodeJpeg(MakeGradient(61, 43, 3), true)},
        {eTextureType::Jpng, JoinJpng(jpeg, mask)},
    };
    const char* wish = std::getenv("PWAR_DAMAGED_FILES");
    const int count = wish ? std::atoi(wish) : 100;
    // The fixed seed lets a failing number be run again with the same build.
    std::mt19937 random(1);
    for (const auto& original : originals)
    {
        int loaded = 0;
        for (int i = 0; i < count; ++i)
        {
            std::string file = original.file;
            // The new length is at most one byte short of the old one and may be 0, which is why
            // the flips below check for an empty file.
            if (random() % 4 == 0)
                file.resize(random() % file.size());
            // Half of the changes hit the first bytes, where the sizes are.
            for (unsigned flips = random() % 4; flips > 0 && !file.empty(); --flips)
                file[random() % (random() % 2 ? file.size() : std::min<size_t>(file.size(), 64))] ^= 1 << random() % 8;
            WriteTestFile("damaged", file);

            CTexture texture;
            texture.file = "damaged";
            texture.type = original.type;
            CLogCapture log;
            const bool success = loader.LoadTexture(texture);
            ASSERT_EQ(log.m_lines.size(), success ? 0u : 1u)
                << "type " << static_cast<int>(original.type) << " no. " << i;
            ASSERT_EQ(texture.state, success ? eTextureState::Decoded : eTextureState::Failed);
            loaded += success;
        }
        // About 3 in 16 files are neither cut nor flipped, so some must load. A count of 0 fails
        // both checks.
        EXPECT_GT(loaded, 0);
        EXPECT_LT(loaded, count);
    }
}
