/*
 * Does the two jobs on a track: building its files, and drawing a picture to look at while it is
 * being written. Both go through WorkOnTrack, which reads the track and hands it to a lambda, and
 * both make one CTrackPainter that serves mask and pictures alike. MakeTrack spreads its results
 * over the folders of the order. LookAtTrack writes a single PNG, with a plain rendering above one
 * that is marked and tinted by the mask, and prints measures.
 */
#include "Tools/AssetPacker/Tracks/TrackCommands.h"

#include "Tools/AssetPacker/Sheets.h"
#include "Tools/AssetPacker/Tracks/TrackLists.h"
#include "Tools/AssetPacker/Tracks/TrackMask.h"
#include "Tools/AssetPacker/Tracks/TrackProps.h"
#include "Tools/AssetPacker/Tracks/TrackRoutes.h"

#include <algorithm>
#include <cstdio>

namespace
{

// Thumbnails in the quality Ultra, four pixels a unit.
constexpr int c_thumbnailWidth = 1000;
// The cells below keep nearly this shape, 1000 / 720 = 1.39 against 200 / 144 = 1.39 and 440 / 320
// = 1.38, so one rendering can be scaled down to all of them.
constexpr int c_thumbnailHeight = 720;
// A smaller copy for a sheet. The sheet's name is the folder under the order's cells, and the
// prefix comes before the track's id: "preview_igloos_thumb.png".
struct SThumbnailCell
{
    const char* sheet;
    const char* prefix;
    int width;
    int height;
};
constexpr SThumbnailCell c_thumbnailCells[] = {{"map_preview_thumbs", "preview_", 200, 144},
                                               {"random_mission_map_thumbs", "random_", 440, 320},
                                               {"upgrades_popup", "upgrades_", 440, 320}};

void WriteThumbnails(const CTrackPainter& painter, const STrackOrder& order)
{
    const SPicture ultra = painter.Render(painter.DrawAtRest(), c_seenArea, c_thumbnailWidth, c_thumbnailHeight);
    const std::filesystem::path textures = order.content / "Assets/Textures";
    const std::string file = "track_thumbs/" + order.id + "_thumb.jpg";
    WriteSingleImage(textures / "Ultra" / file, ultra);
    WriteSingleImage(textures / "High" / file, ScaleDown(ultra, ultra.width / 2, ultra.height / 2));
    for (const SThumbnailCell& cell : c_thumbnailCells)
        WriteSingleImage(order.cells / cell.sheet / (cell.prefix + order.id + "_thumb.png"),
                         ScaleDown(ultra, cell.width, cell.height));
}

// Each node in the colour of its kind, the number of each route at its start, and lines to read places from.
std::string DrawRoutesAndGrid(const STrack& track)
{
    constexpr int c_gridStep = 40;
    const auto label = [](CVec2 place, int number, const char* look) {
        return "<text transform=\"translate(" + ToText(place) + ")\" " + look + ">" + std::to_string(number) +
               "</text>";
    };
    std::string svg = "<g font-family=\"sans-serif\" font-size=\"6\">";
    // Each step draws an upright line at x = at and a level one at y = at. The loop runs over the
    // width, so from 320 on the level lines lie at or below the lower edge and don't show.
    for (int at = c_gridStep; at < c_trackSize.x; at += c_gridStep)
    {
        const std::string text = std::to_string(at);
        svg += "<path d=\"M" + text + " 0V320M0 " + text + "H480\" stroke=\"#000\" stroke-width=\".2\"/>";
        svg += label({at + 1.0f, 6.0f}, at, "") + label({1.0f, at - 1.0f}, at, "");
    }
    for (size_t i = 0; i < track.routes.size(); ++i)
    {
        for (const SRouteNode& node : CutIntoNodes(track.routes[i]))
        {
            // Hidden is asked first, so a node that is both hidden and raised is black.
            const char* colour = node.IsHidden() ? "#000" : node.IsRaised() ? "#0050ff" : "#fff";
            svg += "<path d=\"" + ToPathData(node.line) + "\" fill=\"none\" stroke-width=\"1.5\" stroke=\"" + colour +
                   "\"/>";
        }
        svg += label(FindEntrance(track.routes[i], false).place, int(i), "font-size=\"16\" font-weight=\"bold\"");
    }
    return svg + "</g>";
}

void TintByMask(SPicture& picture, const STrackMask& mask)
{
    // One whole number serves both directions, so the picture must have the mask's shape and be a
    // whole number of times as wide. At 4 pixels a cell, the pixels 0 to 3 read cell 0 and pixel 4
    // reads cell 1.
    const int pixelsACell = picture.width / mask.width;
    for (int y = 0; y < picture.height; ++y)
    {
        for (int x = 0; x < picture.width; ++x)
        {
            const eGround ground = mask.At(x / pixelsACell, y / pixelsACell);
            if (ground == eGround::Free)
                continue;
            const SPixel tint = ground == eGround::Road    ? SPixel{255, 140, 0}
                                : ground == eGround::Water ? SPixel{0, 60, 255}
                                                           : SPixel{255, 0, 0};
            SPixel& pixel = picture.At(x, y);
            // Half picture, half tint, so that the drawing shows through: white on a road becomes
            // 255, 197, 127. The sums are ints and don't overflow a byte before they are halved.
            pixel = {uint8_t((pixel.r + tint.r) / 2), uint8_t((pixel.g + tint.g) / 2), uint8_t((pixel.b + tint.b) / 2),
                     255};
        }
    }
}

void PrintMeasures(const STrack& track, const STrackMask& mask)
{
    for (size_t i = 0; i < track.routes.size(); ++i)
        std::printf("route %zu: %.0f long\n", i, GetLength(track.routes[i]));

    int leftRoad = 0;
    // With an odd width the middle column counts as right.
    for (int y = 0; y < mask.height; ++y)
        for (int x = 0; x < mask.width / 2; ++x)
            leftRoad += mask.At(x, y) == eGround::Road;
    const auto count = [&](eGround ground) { return double(std::ranges::count(mask.cells, ground)); };
    std::printf("free %.0f %%, water %.0f %%; %.0f %% of the road lies in the left half\n",
                100.0 * count(eGround::Free) / double(mask.cells.size()),
                100.0 * count(eGround::Water) / double(mask.cells.size()), 100.0 * leftRoad / count(eGround::Road));
}

// Puts the track's file in front of whatever goes wrong, in reading as well as in `work`. Code
// further down can therefore throw messages that say only what is wrong, as ParsePlace does.
template <class Work> void WorkOnTrack(const std::filesystem::path& tracks, const std::string& id, Work work)
{
    try
    {
        work(ReadTrack(tracks, id));
    }
    catch (const std::exception& failure)
    {
        throw std::runtime_error((tracks / id).string() + ".json: " + failure.what());
    }
}

} // namespace

void MakeTrack(const STrackOrder& order)
{
    WorkOnTrack(order.tracks, order.id,
                [&](const STrack& track)
                {
                    // Holds for mask, props and thumbnails, so that all of them come from the same
                    // painting.
                    const CTrackPainter painter(track);
                    const std::filesystem::path folder = GetTrackFolder(order.content, order.id);
                    WriteJsonFile(folder / (order.id + ".path"), MakePathFile(track));
                    WriteJsonFile(folder / (order.id + ".map"), MakeMapFile(track));
                    WriteMask(folder / (order.id + ".mask"), DrawMask(painter));
                    WriteProps(painter, folder, order.content / "Assets/Textures", order.sheetType);
                    WriteModeFile(order.content, order.id, order.trackClass);
                    WriteThumbnails(painter, order);
                });
}

void LookAtTrack(const std::filesystem::path& tracks, const std::string& id, const std::filesystem::path& picture)
{
    constexpr int c_pixelsAUnit = 2;
    WorkOnTrack(tracks, id,
                [&](const STrack& track)
                {
                    const CTrackPainter painter(track);
                    const STrackMask mask = DrawMask(painter);
                    SPicture plain = painter.Render(painter.DrawAtRest(), c_pixelsAUnit);
                    // Routes and grid are part of the drawing here, so the tint falls on them too;
                    // the mask comes from the painter and doesn't see them.
                    SPicture marked = painter.Render(painter.DrawAtRest() + DrawRoutesAndGrid(track), c_pixelsAUnit);
                    TintByMask(marked, mask);

                    // Both pictures have the same width, so adding the rows of one to the other
                    // puts it underneath. At 2 pixels a unit, 480 x 320 units give 960 x 640 each
                    // and 960 x 1280 together.
                    plain.pixels.insert(plain.pixels.end(), marked.pixels.begin(), marked.pixels.end());
                    plain.height += marked.height;
                    WritePicture(picture, plain, "png");
                    PrintMeasures(track, mask);
                });
}
