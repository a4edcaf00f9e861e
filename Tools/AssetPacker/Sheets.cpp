/*
 * Makes sprite sheets and single images in two qualities from drawings. PackSheet collects
 * sources, which are functions that draw a cell at a given scale, and WriteSheet calls them once
 * for each quality. There the cells are trimmed, given grey twins where wanted, packed into one
 * image and described in an XML file. That order is fixed: PackPictures writes the positions into
 * the cells, and WriteSheetXML reads them and reorders the cells. Single images skip all of this
 * and are stored at full size.
 */
#include "Tools/AssetPacker/Sheets.h"

#include "Tools/AssetPacker/Packing.h"
#include "Tools/AssetPacker/Tracks/TrackSource.h"

#include <algorithm>
#include <fstream>
#include <set>
#include <span>
#include <stdexcept>

namespace fs = std::filesystem;

namespace
{

struct SQuality
{
    const char* folder;
    double scale;
};
// The order counts: WriteSheet takes just the first of these when a sheet is wanted in High alone.
constexpr SQuality c_qualities[] = {{"High", 1.0}, {"Ultra", 2.0}};

struct SCell : SPackedPicture // what is left after trimming
{
    std::string name;
    int frameWidth; // the whole cell ...
    int frameHeight;
    int offsetX; // ... and where the rest lies in it
    int offsetY;
};

// Cuts away the transparent margin and notes where the rest lay, so that the cell can be put back
// in its frame.
SCell TrimCell(std::string name, const SPicture& whole)
{
    // Starts inside out, so that the first visible pixel sets all four sides. Right and bottom lie
    // one past the last visible pixel, so a right of 0 afterwards means that none was seen.
    int left = whole.width, top = whole.height, right = 0, bottom = 0;
    for (int y = 0; y < whole.height; ++y)
    {
        for (int x = 0; x < whole.width; ++x)
        {
            if (whole.At(x, y).a == 0)
                continue;
            left = std::min(left, x);
            right = std::max(right, x + 1);
            top = std::min(top, y);
            bottom = std::max(bottom, y + 1);
        }
    }
    if (right == 0)
        throw std::runtime_error("cell " + name + " is empty");
    SCell cell{{SPicture(right - left, bottom - top)}, std::move(name), whole.width, whole.height, left, top};
    // A drawing that touches the edge of its frame counts as cut off there, and PackPictures then
    // repeats its outermost pixels in the border.
    cell.continues = {left == 0, top == 0, right == whole.width, bottom == whole.height};
    for (int y = top; y < bottom; ++y)
        std::copy_n(&whole.At(left, y), right - left, &cell.picture.At(0, y - top));
    return cell;
}

void WriteSheetXML(const fs::path& file, const std::string& sheet, const std::string& type, const SPicture& picture,
                   std::vector<SCell>& cells)
{
    // Sorting moves cells about in the vector, so pointers to them then point at other cells. This
    // must not happen before packing is done.
    std::sort(cells.begin(), cells.end(), [](const SCell& a, const SCell& b) { return a.name < b.name; });
    std::ofstream xml(file);
    xml << "<SpriteInformation>\n<FrameInformation name=\"" << sheet << "\" type=\"" << type << "\" texw=\""
        << picture.width << "\" texh=\"" << picture.height << "\">\n";
    for (const SCell& cell : cells)
        xml << "<Cell name=\"" << cell.name << "\" x=\"" << cell.x << "\" y=\"" << cell.y << "\" w=\""
            << cell.picture.width << "\" h=\"" << cell.picture.height << "\" ax=\"" << cell.offsetX << "\" ay=\""
            << cell.offsetY << "\" aw=\"" << cell.frameWidth << "\" ah=\"" << cell.frameHeight << "\"/>\n";
    xml << "</FrameInformation>\n</SpriteInformation>\n";
    if (!xml.flush())
        throw std::runtime_error("cannot write " + file.string());
}

// Reads the file piece by piece up to each ">" and decides at the first piece with an svg tag. The
// mark therefore counts only on that tag, not on shapes further in.
bool WantsGreyedTwin(const fs::path& drawing)
{
    std::ifstream stream(drawing);
    for (std::string tag; std::getline(stream, tag, '>');)
        if (tag.find("<svg") != std::string::npos)
            return tag.find("data-greyed=") != std::string::npos;
    return false;
}

// A line drawing: the lighter a place was, the more shows through. A tint that takes all other colours away would leave
// nothing but a dark blot of a plain grey one.
SCell MakeGreyedTwin(SCell cell)
{
    cell.name += "_greyed";
    for (SPixel& pixel : cell.picture.pixels)
    {
        // The weights add up to 256, so white gives 255 and black 0. Pure red gives 77 * 255 / 256
        // = 76, which becomes grey 152 at opacity 255 * 244 / 320 = 194. White keeps an opacity of
        // just 51, while black stays opaque.
        const int brightness = (77 * pixel.r + 150 * pixel.g + 29 * pixel.b) / 256;
        pixel.r = pixel.g = pixel.b = static_cast<uint8_t>(std::min(2 * brightness, 255));
        pixel.a = static_cast<uint8_t>(pixel.a * (320 - brightness) / 320);
    }
    return cell;
}

} // namespace

// The picture is moved into the function and kept there, since the cell is drawn later. Ultra gets
// it unchanged, and High gets half its sides, where an odd side loses the fraction.
SCellSource MakeCellOfUltra(std::string name, SPicture ultra)
{
    return {std::move(name), [ultra = std::move(ultra)](double scale)
            { return scale > 1.0 ? ultra : ScaleDown(ultra, ultra.width / 2, ultra.height / 2); }};
}

void PackSheet(const fs::path& cells, const fs::path& textures, const std::string& type, bool highOnly,
               const std::vector<fs::path>& madeCells)
{
    // A set, because a folder is listed in no certain order; sorted paths make the sheet come out
    // the same on each run. If the folder is missing, the loop runs over nothing, and the cells
    // may come from madeCells alone.
    std::set<fs::path> files;
    for (const fs::directory_entry& entry :
         fs::exists(cells) ? fs::directory_iterator(cells) : fs::directory_iterator())
        if (entry.is_regular_file() && entry.path().extension() == ".svg")
            files.insert(entry.path());
    std::vector<SCellSource> sources;
    // The path is copied into the function, which runs after this loop. Each quality is drawn from
    // the outlines afresh, not scaled from another.
    for (const fs::path& file : files)
        sources.push_back(
            {file.stem().string(), [file](double scale) { return RenderSVG(file, scale); }, WantsGreyedTwin(file)});
    for (const fs::path& file : madeCells)
    {
        if (file.extension() == ".png")
        {
            sources.push_back(MakeCellOfUltra(file.stem().string(), ReadPNG(file)));
            continue;
        }
        // Any other file is read as a JSON object with the text of an SVG under each cell's name.
        // The texts are copied into the functions, as the object is gone before they are called.
        const nlohmann::json drawings = ReadJsonFile(file);
        for (const auto& [name, drawing] : drawings.items())
            sources.push_back({name, [name, text = drawing.get<std::string>()](double scale)
                               { return RenderSVGText(text, name, scale); }});
    }
    // The folder gives the sheet its name, so the path must not end in a slash.
    WriteSheet(cells.filename().string(), sources, textures, type, highOnly);
}

void WriteSheet(const std::string& sheet, const std::vector<SCellSource>& cells, const fs::path& textures,
                const std::string& type, bool highOnly)
{
    for (const auto& [quality, scale] : std::span(c_qualities).first(highOnly ? 1 : 2))
    {
        std::vector<SCell> packed;
        for (const SCellSource& cell : cells)
        {
            packed.push_back(TrimCell(cell.name, cell.draw(scale)));
            // The twin is made from the trimmed cell and so shares its frame and offsets. The
            // argument is a copy, which the growth of the vector cannot disturb.
            if (cell.greyedTwin)
                packed.push_back(MakeGreyedTwin(packed.back()));
        }
        // Pointers are taken only when the vector is complete, since adding more cells could move
        // the earlier ones.
        std::vector<SPackedPicture*> pictures;
        for (SCell& cell : packed)
            pictures.push_back(&cell);
        const SPicture picture = PackPictures(pictures, "sheet " + sheet);
        const fs::path folder = textures / quality;
        fs::create_directories(folder);
        WritePicture(folder / (sheet + "." + type), picture, type);
        WriteSheetXML(folder / (sheet + ".xml"), sheet, type, picture, packed);
    }
}

void WriteSheetIndex(const fs::path& file, const std::vector<std::string>& sheets)
{
    fs::create_directories(file.parent_path());
    std::ofstream xml(file);
    xml << "<SpriteInformation>\n";
    for (const std::string& sheet : sheets)
        xml << "<SpriteInfoXml name=\"" << sheet << "\"/>\n";
    xml << "</SpriteInformation>\n";
    if (!xml.flush())
        throw std::runtime_error("cannot write " + file.string());
}

// Sheets get sides that are multiples of 4 from PackPictures; a single image must bring them
// along.
void WriteSingleImage(const fs::path& file, const SPicture& picture)
{
    if (picture.width % 4 != 0 || picture.height % 4 != 0)
        throw std::runtime_error(file.string() + ": the sides of a single image must be multiples of 4 pixels");
    fs::create_directories(file.parent_path());
    // The ending without its dot is the image type, so the file name must have one.
    WritePicture(file, picture, file.extension().string().substr(1));
}

// The sides must fit in both qualities: a drawing 50 wide gives 100 in Ultra, a multiple of 4, but
// throws for High at 50.
void PackSingleImage(const fs::path& drawing, const fs::path& textures, const std::string& name)
{
    for (const SQuality& quality : c_qualities)
        WriteSingleImage(textures / quality.folder / name, RenderSVG(drawing, quality.scale));
}
