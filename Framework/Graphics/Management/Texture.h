#pragma once

#include "Framework/Graphics/Management/PixelConversion.h"
#include "Framework/Utilities/ReferenceCounted.h"

#include <atomic>
#include <string>
#include <string_view>

enum class eTextureType : int
{
    Png = 0,
    Pvr = 1, // known by name only: loading one fails
    Jpg = 2,
    Jpng = 3,  // a JPEG for the colours and a PNG for the alpha, in one file
    Empty = 4, // no image: a texture to draw into
};

// The quality an image was drawn for, which is also the folder it lies in; None is the folder above them.
enum class eTextureSize : int
{
    None = 0,
    Low = 1,
    High = 2,
    Tablet = 3,
    Ultra = 4,
};

enum class eTextureState : int
{
    Registered = 0,
    Queued = 1,  // waits for the loader
    Decoded = 2, // pixels, width and height are in memory
    Ready = 3,   // handed to the loader's listeners
    Failed = 4,
    Cancelled = 5, // leaves the loader's queue without events
};

// The storage policy that a texture's file is read through.
enum class eTextureStorage : int
{
    Document = 0,
    Cache = 1,
    Asset = 3,
    External = 5, // a path from outside the program's folders
};

const char* TextureFileTypeToString(eTextureType type);
eTextureType TextureFileTypeFromString(std::string_view name); // another word gives png
const char* TextureSizeToString(eTextureSize size);

// What a side of an image measures as an OpenGL texture: a power of two where the graphics card knows no others.
int GetGLTextureSide(int side);

// One texture, from its registration with the texture manager to its deletion. Sprites, fonts, batches and render
// commands hold plain pointers to it; the texture manager owns it.
//
// The loader writes size, pixels and state under its queue lock. Only the render thread writes the GL name.
class CTexture : public CReferenceCounted
{
public:
    CTexture() = default;
    ~CTexture() override;
    CTexture(const CTexture&) = delete;
    CTexture& operator=(const CTexture&) = delete;

    uint8_t* GetPixels() const { return m_pixels.get(); }
    // Of the last pixels, also after they were freed.
    size_t GetDataLength() const { return m_dataLength; }
    bool KeepsPixels() const { return m_keepPixels; }

    // Takes the pixels over; they are freed once they have been uploaded.
    void SetPixels(PixelBuffer pixels, size_t length);
    // Shows pixels that stay their owner's, who keeps them as long as the texture lives. No file is read for them.
    void SharePixels(uint8_t* pixels, size_t length);
    // Lets go of the pixels, shared ones excepted.
    void FreePixels();

    // Copies one pixel; the offsets are in bytes.
    using CopyPixel = void (*)(const uint8_t* source, size_t sourceOffset, uint8_t* destination,
                               size_t destinationOffset);
    static void CopyPixelPlain(const uint8_t* source, size_t sourceOffset, uint8_t* destination,
                               size_t destinationOffset);

    struct SPixelSource
    {
        const uint8_t* pixels = nullptr; // four bytes each
        int width = 0;
        int height = 0;
        int x = 0; // where reading starts
        int y = 0;
    };
    // Copies a rectangle of 32-bit pixels into this texture's own, as far as both images reach.
    void WritePixelRectangle(const SPixelSource& source, int x, int y, int width, int height,
                             CopyPixel copy = CopyPixelPlain);

    // The OpenGL texture to draw with: its own, or its fallback's while it has none; 0 when there is neither.
    uint32_t GetGLName() const;
    uint32_t GetOwnGLName() const { return m_ownGLName; }
    void SetOwnGLName(uint32_t name) { m_ownGLName = name; }

    int width = 0; // of the decoded image, in pixels
    int height = 0;
    std::string name;
    std::string file; // the image's whole path
    eTextureType type = eTextureType::Png;
    std::atomic<eTextureState> state = eTextureState::Registered;
    eTextureStorage storage = eTextureStorage::Asset;
    eTextureSize quality = eTextureSize::None;
    bool premultiplied = false; // the colours are multiplied by alpha after decoding
    bool wrap = false;          // repeats outside 0..1 instead of clamping to the edge
    ePixelFormat sourceFormat = ePixelFormat::RGBA_8888;
    ePixelFormat targetFormat = ePixelFormat::RGBA_8888;
    const CTexture* fallback = nullptr;

private:
    PixelBuffer m_pixels;
    size_t m_dataLength = 0;
    bool m_keepPixels = false;
    std::atomic<uint32_t> m_ownGLName = 0;
};
