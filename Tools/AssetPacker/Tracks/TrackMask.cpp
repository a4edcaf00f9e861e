/*
 * Renders the shapes of road, solid things and water at one pixel a unit and folds their alpha
 * into one ground for each cell. The grid is stored as two sizes and then runs of cell pairs,
 * which the search for water reads without unpacking them.
 */
#include "Tools/AssetPacker/Tracks/TrackMask.h"

#include "Framework/Audio/LittleEndian.h"

#include <fstream>

namespace
{

constexpr uint8_t c_halfCovered = 127;
constexpr uint8_t c_darkerThanAShadow = 200;
constexpr int c_maskHeaderBytes = 8;

} // namespace

STrackMask DrawMask(const CTrackPainter& painter)
{
    const SPicture road = painter.Render(painter.DrawRoadShape(), 1);
    const SPicture solid = painter.Render(painter.DrawSolidShapes(), 1);
    const SPicture water = painter.Render(painter.DrawWaterShape(), 1);

    STrackMask mask = {road.width, road.height, {}};
    // The order decides where shapes overlap: a bridge over water is Road, and a solid piece in
    // water is Blocked.
    for (size_t i = 0; i < road.pixels.size(); ++i)
        mask.cells.push_back(road.pixels[i].a > c_halfCovered          ? eGround::Road
                             : solid.pixels[i].a > c_darkerThanAShadow ? eGround::Blocked
                             : water.pixels[i].a > c_halfCovered       ? eGround::Water
                                                                       : eGround::Free);
    return mask;
}

void WriteMask(const std::filesystem::path& file, const STrackMask& mask)
{
    std::vector<uint8_t> bytes;
    LittleEndian::Write32(bytes, uint32_t(mask.width));
    LittleEndian::Write32(bytes, uint32_t(mask.height));
    for (size_t i = 0; i < mask.cells.size(); i += 2)
    {
        // The first cell takes the low four bits: Road then Water gives 3 + 4 * 16 = 67.
        const auto value = uint8_t(uint8_t(mask.cells[i]) | uint8_t(mask.cells[i + 1]) << 4);
        // The byte before the value is the run's count, which stops at 255: 300 equal pairs become
        // runs of 255 and 45. Without the test of i, the first pair could match the header's last
        // byte and change the height.
        if (i > 0 && bytes.back() == value && bytes[bytes.size() - 2] < UINT8_MAX)
            ++bytes[bytes.size() - 2];
        else
            bytes.insert(bytes.end(), {1, value});
    }

    std::ofstream stream(file, std::ios::binary);
    if (!stream.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size())).flush())
        throw std::runtime_error("cannot write " + file.string());
}

bool MaskHasWater(const std::filesystem::path& file)
{
    // Of the grounds only Water has bit 4, so one test of 68 covers both cells.
    constexpr int c_waterInEitherCell = int(eGround::Water) | int(eGround::Water) << 4;
    std::ifstream stream(file, std::ios::binary);
    if (!stream.ignore(c_maskHeaderBytes))
        throw std::runtime_error("cannot read " + file.string());
    for (char run[2]; stream.read(run, sizeof(run));)
        if (run[1] & c_waterInEitherCell)
            return true;
    return false;
}
