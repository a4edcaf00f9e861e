/*
 * Converts texture types and sizes to names and manages a texture's pixel memory. Pixels are
 * either owned, and freed by their buffer, or shared, in which case m_keepPixels is set and the
 * pointer is released instead of freed. SetPixels, FreePixels and the destructor all depend on
 * that flag.
 */
#include "Framework/Graphics/Management/Texture.h"

#include "Framework/Graphics/Render/RenderLayer.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

namespace
{

// The order is that of eTextureType, because both conversions below use the position as the value.
constexpr const char* c_textureTypeNames[] = {"png", "pvr", "jpg", "jpng", "empty"};

} // namespace

const char* TextureFileTypeToString(eTextureType type)
{
    const auto index = static_cast<size_t>(type);
    return index < std::size(c_textureTypeNames) ? c_textureTypeNames[index] : "";
}

eTextureType TextureFileTypeFromString(std::string_view name)
{
    const auto found = std::find(std::begin(c_textureTypeNames), std::end(c_textureTypeNames), name);
    return found == std::end(c_textureTypeNames) ? eTextureType::Png
                                                 : static_cast<eTextureType>(found - std::begin(c_textureTypeNames));
}

const char* TextureSizeToString(eTextureSize size)
{
    switch (size)
    {
    case eTextureSize::Low:
        return "Low";
    case eTextureSize::High:
        return "High";
    case eTextureSize::Tablet:
        return "Tablet";
    case eTextureSize::Ultra:
        return "Ultra";
    default:
        return "Null";
    }
}

int GetGLTextureSide(int side)
{
    if (CRenderLayer::AllowsNonPowerOfTwoTextures())
        return side;
    // Rounds up: 600 becomes 1024, 512 stays, and 0 becomes 1. The upper limit keeps the result
    // within an int.
    return static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::clamp(side, 0, 1 << 30))));
}

CTexture::~CTexture()
{
    if (m_keepPixels)
        (void)m_pixels.release();
}

void CTexture::SetPixels(PixelBuffer pixels, size_t length)
{
    // Must come before the assignment below, which would otherwise free the owner's memory.
    if (m_keepPixels)
        (void)m_pixels.release();
    m_keepPixels = false;
    m_pixels = std::move(pixels);
    m_dataLength = length;
}

void CTexture::SharePixels(uint8_t* pixels, size_t length)
{
    SetPixels(PixelBuffer(pixels), length);
    // Set last, as SetPixels clears the flag.
    m_keepPixels = true;
}

void CTexture::FreePixels()
{
    if (!m_keepPixels)
        m_pixels.reset();
}

void CTexture::CopyPixelPlain(const uint8_t* source, size_t sourceOffset, uint8_t* destination,
                              size_t destinationOffset)
{
    std::memcpy(destination + destinationOffset, source + sourceOffset, 4);
}

void CTexture::WritePixelRectangle(const SPixelSource& source, int x, int y, int copyWidth, int copyHeight,
                                   CopyPixel copy)
{
    if (!source.pixels || !m_pixels || x < 0 || y < 0 || source.x < 0 || source.y < 0)
        return;
    // Clips to the request and to what both images have left; a result below 1 copies nothing.
    // Reading a source 64 wide from x 48 gives at most 16 columns.
    const int columns = std::min({copyWidth, source.width - source.x, width - x});
    const int rows = std::min({copyHeight, source.height - source.y, height - y});
    for (int row = 0; row < rows; ++row)
    {
        const size_t sourceRow = static_cast<size_t>(source.y + row) * source.width + source.x;
        const size_t row0 = static_cast<size_t>(y + row) * width + x;
        for (int column = 0; column < columns; ++column)
            copy(source.pixels, (sourceRow + column) * 4, m_pixels.get(), (row0 + column) * 4);
    }
}

uint32_t CTexture::GetGLName() const
{
    // Read once, since the render thread may change it between test and return. The fallback is
    // asked only for its own name, so a chain of fallbacks is not followed.
    const uint32_t own = m_ownGLName;
    if (own != 0 || !fallback)
        return own;
    return fallback->GetOwnGLName();
}
