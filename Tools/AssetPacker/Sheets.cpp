#include "Tools/AssetPacker/Sheets.h"

#include "Tools/AssetPacker/Packing.h"

#include <algorithm>
#include <fstream>
#include <regex>
#include <set>
#include <stdexcept>

namespace fs = std::filesystem;

namespace
{

struct SCell : SPackedPicture // what is left after trimming
{
    std::string name;
    int frameWidth; // the whole cell ...
    int frameHeight;
    int offsetX; // ... and where the rest lies in it
    int offsetY;
};

SCell TrimCell(std::string name, const SPicture& whole)
{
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
    for (int y = top; y < bottom; ++y)
        std::copy_n(&whole.At(left, y), right - left, &cell.picture.At(0, y - top));
    return cell;
}

void WriteSheetXML(const fs::path& file, const std::string& sheet, const std::string& type, const SPicture& picture,
                   std::vector<SCell>& cells)
{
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

std::string ReadAll(const fs::path& file)
{
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

} // namespace

void PackSheet(const fs::path& cells, const fs::path& textures, const std::string& type)
{
    const std::string sheet = cells.filename().string();
    std::set<fs::path> files;
    for (const fs::directory_entry& entry : fs::directory_iterator(cells))
        if (entry.path().extension() == ".svg")
            files.insert(entry.path());
    for (const auto& [quality, scale] : {std::pair("High", 1.0), std::pair("Ultra", 2.0)})
    {
        std::vector<SCell> packed;
        for (const fs::path& file : files)
            packed.push_back(TrimCell(file.stem().string(), RenderSVG(file, scale)));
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

std::vector<std::string> FindMissingCells(const fs::path& art, const std::vector<fs::path>& sources)
{
    // Code names a cell as "sheet", "cell"; stage files as "Texture":"sheet","SpriteInfo":"cell".
    static const std::regex named(R"re("(\w+)"\s*,\s*(?:"SpriteInfo"\s*:\s*)?"([\w ]+)"(?!\s*:))re");
    std::set<std::string> missing;
    for (const fs::path& source : sources)
    {
        if (!fs::exists(source))
            continue;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(source))
        {
            const std::string extension = entry.path().extension().string();
            if (extension != ".cpp" && extension != ".h" && extension != ".json" && extension != ".lua")
                continue;
            const std::string text = ReadAll(entry.path());
            for (std::sregex_iterator match(text.begin(), text.end(), named), end; match != end; ++match)
            {
                const std::string sheet = (*match)[1];
                const std::string cell = (*match)[2];
                if (fs::is_directory(art / sheet) && !fs::exists(art / sheet / (cell + ".svg")))
                    missing.insert(entry.path().string() + " names \"" + cell + "\" of sheet \"" + sheet +
                                   "\", which nobody drew");
            }
        }
    }
    return {missing.begin(), missing.end()};
}
