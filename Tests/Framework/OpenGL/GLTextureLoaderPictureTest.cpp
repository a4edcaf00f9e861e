/*
 * Takes textures through the loader's events in a real OpenGL context and reads the pixels back
 * from the driver. GivePixels puts a picture into a texture, TextureEvent moves it to OpenGL, and
 * ReadBackPixel shows what arrived. The window and the context must be there before the loader
 * gets its first event, and they go last, after the check for OpenGL errors.
 */
#include "Framework/OpenGL/GLTextureLoader.h"

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Platform/gl_context.h"
#include "Platform/window.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <glbinding/gl/gl.h>
#include <gmock/gmock.h>

#include <cstring>

using testing::ElementsAre;

namespace
{

// Copies the picture, so one picture can serve many textures. The loader lets go of the pixels
// after uploading, so a new upload needs another call of this.
void GivePixels(CTexture& texture, const STestImage& picture)
{
    PixelBuffer pixels = AllocatePixels(picture.pixels.size());
    std::memcpy(pixels.get(), picture.pixels.data(), picture.pixels.size());
    texture.width = picture.width;
    texture.height = picture.height;
    texture.SetPixels(std::move(pixels), picture.pixels.size());
}

// OpenGL writes the whole texture, whose sides may be larger than the picture's, so both the
// buffer and the row length come from GetGLTextureSide. If a width of 5 became 8, pixel (4, 2)
// would start at byte (2 * 8 + 4) * 4 = 80. Leaves the texture bound.
std::vector<int> ReadBackPixel(const CTexture& texture, int x, int y)
{
    gl::glBindTexture(gl::GL_TEXTURE_2D, texture.GetGLName());
    const auto width = static_cast<size_t>(GetGLTextureSide(texture.width));
    std::vector<uint8_t> pixels(width * GetGLTextureSide(texture.height) * 4);
    gl::glGetTexImage(gl::GL_TEXTURE_2D, 0, gl::GL_RGBA, gl::GL_UNSIGNED_BYTE, pixels.data());
    const uint8_t* pixel = pixels.data() + (y * width + x) * 4;
    return {pixel, pixel + 4};
}

} // namespace

TEST(GLTextureLoaderPicture, UploadsReplacesAndDeletes)
{
    ASSERT_TRUE(OpenWindow("test", {0, 0, 64, 64}, false));
    ASSERT_TRUE(CreateContext());
    CScreenSettings::GetInstance().maxTextureSize = 16384;
    GLTextureLoader loader;
    CLogCapture log;

    // Five pixels wide: rows that do not end on four bytes by themselves.
    STestImage picture = MakeGradient(5, 3, 4);
    // Marks the last pixel. In a format of two bytes a row has 10, and OpenGL by default expects
    // rows to start on multiples of four, here 12; with that left unhandled the mark would land
    // elsewhere.
    std::memcpy(picture.At(4, 2), "\xff\x00\xff\xff", 4);
    // The mark has only the values 0 and 255, which come through the smaller formats unchanged.
    // Its grey is the mean, (255 + 0 + 255) / 3 = 170.
    const struct
    {
        eTextureType type;
        ePixelFormat format;
        std::vector<int> expected;
    } cases[] = {{eTextureType::Png, ePixelFormat::RGBA_8888, {255, 0, 255, 255}},
                 {eTextureType::Png, ePixelFormat::RGB_565, {255, 0, 255, 255}},
                 {eTextureType::Jpng, ePixelFormat::RGBA_4444, {255, 0, 255, 255}},
                 {eTextureType::Png, ePixelFormat::GA_88, {170, 0, 0, 255}}}; // grey is read back as red
    for (const auto& upload : cases)
    {
        CTexture texture;
        texture.type = upload.type;
        texture.targetFormat = upload.format;
        GivePixels(texture, picture);
        loader.TextureEvent(eTextureLoaderEvent::Ready, &texture);
        EXPECT_FALSE(texture.GetPixels());
        EXPECT_EQ(ReadBackPixel(texture, 4, 2), upload.expected) << static_cast<int>(upload.format);
        loader.TextureEvent(eTextureLoaderEvent::Unloaded, &texture);
        EXPECT_EQ(texture.GetGLName(), 0u);
    }

    // New pixels replace the OpenGL texture; its fallback is only shown, never changed.
    CTexture fallback;
    GivePixels(fallback, picture);
    loader.TextureEvent(eTextureLoaderEvent::Ready, &fallback);
    CTexture texture;
    texture.fallback = &fallback;
    EXPECT_EQ(texture.GetGLName(), fallback.GetGLName());
    // The texture has no OpenGL name of its own yet, so unloading it must not delete the one it
    // borrows from the fallback.
    loader.TextureEvent(eTextureLoaderEvent::Unloaded, &texture);
    GivePixels(texture, picture);
    loader.TextureEvent(eTextureLoaderEvent::PixelsChanged, &texture);
    loader.TextureEvent(eTextureLoaderEvent::Ready, &texture);
    const uint32_t first = texture.GetGLName();
    EXPECT_NE(first, fallback.GetGLName());
    GivePixels(texture, {1, 1, 4, {1, 2, 3, 4}});
    loader.TextureEvent(eTextureLoaderEvent::Ready, &texture);
    // Either the old name is used again or it has been deleted; anything else would leak a texture
    // with each replacement.
    EXPECT_TRUE(texture.GetGLName() == first || !gl::glIsTexture(first));
    GivePixels(texture, {1, 1, 4, {5, 6, 7, 8}});
    loader.TextureEvent(eTextureLoaderEvent::PixelsChanged, &texture);
    // New pixels must arrive through PixelsChanged alone, without a Ready after it.
    EXPECT_THAT(ReadBackPixel(texture, 0, 0), ElementsAre(5, 6, 7, 8));
    EXPECT_THAT(ReadBackPixel(fallback, 4, 2), ElementsAre(255, 0, 255, 255));

    EXPECT_EQ(gl::glGetError(), gl::GL_NO_ERROR);
    EXPECT_THAT(log.m_lines, ElementsAre());
    DestroyContext();
    CloseWindow();
}
