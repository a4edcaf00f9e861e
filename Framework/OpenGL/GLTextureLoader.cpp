/*
 * Turns the pixels that a CTexture holds in memory into an OpenGL texture, and keeps that texture
 * in step until it is unloaded. TextureEvent is the way in: it uploads, overwrites or deletes,
 * depending on the event. The link between the calls is the OpenGL name stored in the CTexture
 * itself, where 0 means that there is none. The helpers that upload an image work on whatever
 * texture is bound, so Upload has to bind the new one before it calls them.
 */
#include "Framework/OpenGL/GLTextureLoader.h"

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"

#include <glbinding/gl/gl.h>

#include <bit>

namespace
{

struct SGLPixelFormat
{
    // The defaults are what ToGLFormat returns for formats without a case of their own.
    gl::GLenum format = gl::GL_RGBA;
    gl::GLenum type = gl::GL_UNSIGNED_BYTE;
};

// The pair tells OpenGL how to read the pixels, so it must agree with their size in memory. A
// format that reaches the default is read as four bytes per pixel; a new one of another size needs
// its own case.
SGLPixelFormat ToGLFormat(ePixelFormat format)
{
    switch (format)
    {
    case ePixelFormat::RGBA_4444:
        return {gl::GL_RGBA, gl::GL_UNSIGNED_SHORT_4_4_4_4};
    case ePixelFormat::RGB_888:
        return {gl::GL_RGB, gl::GL_UNSIGNED_BYTE};
    case ePixelFormat::RGB_565:
        return {gl::GL_RGB, gl::GL_UNSIGNED_SHORT_5_6_5};
    case ePixelFormat::GA_88:
    case ePixelFormat::GA_88_PreMult:
        return {gl::GL_LUMINANCE_ALPHA, gl::GL_UNSIGNED_BYTE};
    default:
        return {};
    }
}

// Gives the bound texture its image. Where the graphics card wants powers of two, the image lies in the top left corner
// of a larger texture.
void UploadImage(const CTexture& texture, const SGLPixelFormat& format, const uint8_t* pixels)
{
    const int width = GetGLTextureSide(texture.width);
    const int height = GetGLTextureSide(texture.height);
    const bool exact = width == texture.width && height == texture.height;
    // If a 300 by 200 image gets sides of 512 and 256, this call only reserves memory. Given the
    // pixels, it would read 512 by 256 of them and run past the end of the image.
    gl::glTexImage2D(gl::GL_TEXTURE_2D, 0, static_cast<gl::GLint>(format.format), width, height, 0, format.format,
                     format.type, exact ? pixels : nullptr);
    // Fills the 300 by 200 corner. Without pixels the texture keeps its size, but its content is
    // undefined.
    if (!exact && pixels)
        gl::glTexSubImage2D(gl::GL_TEXTURE_2D, 0, 0, 0, texture.width, texture.height, format.format, format.type,
                            pixels);
}

// In the target format where there is a conversion, else as they are. An empty texture has none.
void UploadPixels(const CTexture& texture)
{
    const uint8_t* pixels = texture.GetPixels();
    if (pixels && texture.sourceFormat != texture.targetFormat)
    {
        const PixelBuffer converted = PIXEL_CONVERSION::ConvertPixels(
            pixels, texture.sourceFormat, texture.targetFormat, texture.width, texture.height);
        // A failed conversion falls through to the upload in the source format. The converted
        // buffer lives until the return, by when OpenGL has copied it.
        if (converted)
            return UploadImage(texture, ToGLFormat(texture.targetFormat), converted.get());
    }
    UploadImage(texture, ToGLFormat(texture.sourceFormat), pixels);
}

void DeleteOwnTexture(CTexture& texture)
{
    const gl::GLuint name = texture.GetOwnGLName();
    if (name == 0)
        return;
    if (gl::glIsTexture(name))
        gl::glDeleteTextures(1, &name);
    else
        QZLog("Invalid Texture ID - BAD TIMES! %s", texture.name);
    // Cleared in both cases, so a second call returns early.
    texture.SetOwnGLName(0);
}

// Writes into the memory that Upload reserved, so the image must still have the same size. The
// pixels are kept afterwards, unlike after the other two events.
void ReplaceImage(const CTexture& texture)
{
    if (!texture.GetPixels() || texture.GetOwnGLName() == 0)
        return;
    gl::glBindTexture(gl::GL_TEXTURE_2D, texture.GetOwnGLName());
    gl::glTexSubImage2D(gl::GL_TEXTURE_2D, 0, 0, 0, texture.width, texture.height, gl::GL_RGBA, gl::GL_UNSIGNED_BYTE,
                        texture.GetPixels());
}

} // namespace

void GLTextureLoader::TextureEvent(eTextureLoaderEvent event, CTexture* texture)
{
    switch (event)
    {
    case eTextureLoaderEvent::Ready:
        Upload(*texture);
        // OpenGL has its own copy by now.
        texture->FreePixels();
        break;
    case eTextureLoaderEvent::Unloaded:
        DeleteOwnTexture(*texture);
        texture->FreePixels();
        break;
    case eTextureLoaderEvent::PixelsChanged:
        ReplaceImage(*texture);
        break;
    default:
        break;
    }
}

void GLTextureLoader::Upload(CTexture& texture)
{
    // A texture that becomes ready again would otherwise leave its former OpenGL texture behind.
    DeleteOwnTexture(texture);
    gl::GLuint name = 0;
    gl::glGenTextures(1, &name);
    gl::glBindTexture(gl::GL_TEXTURE_2D, name);
    // OpenGL's initial minifying filter needs mipmaps. As just level 0 is uploaded, the texture
    // would count as incomplete without this line.
    gl::glTexParameteri(gl::GL_TEXTURE_2D, gl::GL_TEXTURE_MIN_FILTER, static_cast<gl::GLint>(gl::GL_LINEAR));
    gl::glTexParameteri(gl::GL_TEXTURE_2D, gl::GL_TEXTURE_MAG_FILTER, static_cast<gl::GLint>(gl::GL_LINEAR));
    const auto wrap = static_cast<gl::GLint>(texture.wrap ? gl::GL_REPEAT : gl::GL_CLAMP_TO_EDGE);
    gl::glTexParameteri(gl::GL_TEXTURE_2D, gl::GL_TEXTURE_WRAP_S, wrap);
    gl::glTexParameteri(gl::GL_TEXTURE_2D, gl::GL_TEXTURE_WRAP_T, wrap);
    if (texture.type == eTextureType::Png)
        Load_PNG(texture);
    else
        UploadPixels(texture);
    texture.SetOwnGLName(name);
}

void GLTextureLoader::Load_PNG(CTexture& texture)
{
    // Set by WinRenderLayer::QueryLimits, so the render layer has to be initialised first. The
    // sides compared are those of the OpenGL texture, which can be larger than the image.
    const int largest = CScreenSettings::GetInstance().maxTextureSize;
    if (GetGLTextureSide(texture.width) > largest || GetGLTextureSide(texture.height) > largest)
        QZLog("texture \"%s\" has too large dimensions of (%d, %d), max is (%d, %d)", texture.name, texture.width,
              texture.height, largest, largest);
    UploadPixels(texture);
}
