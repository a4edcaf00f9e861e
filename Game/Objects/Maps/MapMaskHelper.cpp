/*
 * Turns the bytes of a mask file into the cells of a CMapMask. Load clears the old cells, reads
 * the file and passes it to Decode, which unpacks into a mask of its own and moves cells and size
 * over only when everything fitted. The origin and modifiers of the target are left alone.
 */
#include "Game/Objects/Maps/MapMaskHelper.h"

#include "Framework/Audio/LittleEndian.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Objects/Maps/MapMask.h"

#include <algorithm>

namespace
{
constexpr size_t c_maskHeaderSize = 8;
// Tested before memory is taken for the cells: 4096 x 4096 of them need 8 MiB.
constexpr uint32_t c_longestMaskSide = 4096;
} // namespace

bool CMapMaskHelper::Load(CBaseFileIO* fileIO, const std::string& path, CMapMask& mask)
{
    std::ranges::fill(mask.m_cells, 0);

    const std::unique_ptr<IFile> file = fileIO ? fileIO->OpenFile(path, fileIO->m_asset, eFileOpenMode::Read) : nullptr;
    if (!file)
    {
        QZLog("Failed to get file path for %s", path);
        return false;
    }

    std::string bytes;
    if (file->ReadString(bytes) && Decode(bytes, mask))
        return true;
    QZLog("Failed to load map mask from file %s", path);
    return false;
}

bool CMapMaskHelper::Decode(std::string_view bytes, CMapMask& mask)
{
    if (bytes.size() < c_maskHeaderSize)
        return false;
    const auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
    const uint32_t width = LittleEndian::Read32(data);
    const uint32_t height = LittleEndian::Read32(data + sizeof(width));
    if (width > c_longestMaskSide || height > c_longestMaskSide)
        return false;

    CMapMask read;
    read.InitialiseMask(width, height);
    if (read.m_cells.empty())
        return false;

    // The last of an odd number of cells need not be in the file.
    const size_t wanted = size_t(width) * height / 2;
    size_t produced = 0;
    for (size_t at = c_maskHeaderSize; produced < wanted; at += 2)
    {
        // The position moves on by 2 only after this test, so it cannot pass the end and the
        // subtraction cannot wrap. A run longer than the room left is refused; bytes after the
        // last wanted run are ignored.
        if (bytes.size() - at < 2 || data[at] > read.m_cells.size() - produced)
            return false;
        std::fill_n(read.m_cells.begin() + produced, data[at], data[at + 1]);
        produced += data[at];
    }

    mask.m_cells = std::move(read.m_cells);
    mask.m_width = width;
    mask.m_height = height;
    return true;
}
