#include "Tools/AssetPacker/Sheets.h"

#include <cstdio>
#include <exception>
#include <string>
#include <vector>

// Turns the sources of pictures, sounds and data into the files that the game reads. The build calls it.
int main(int argc, char** argv)
{
    const std::vector<std::string> arguments(argv + 1, argv + argc);
    const std::string command = arguments.empty() ? "" : arguments[0];
    try
    {
        if (command == "sheet" && arguments.size() == 3)
        {
            PackSheet(arguments[1], arguments[2]);
            return 0;
        }
        if (command == "index" && arguments.size() >= 2)
        {
            WriteSheetIndex(arguments[1], {arguments.begin() + 2, arguments.end()});
            return 0;
        }
        if (command == "check" && arguments.size() >= 3)
        {
            const std::vector<std::string> missing =
                FindMissingCells(arguments[1], {arguments.begin() + 2, arguments.end()});
            for (const std::string& line : missing)
                std::fprintf(stderr, "%s\n", line.c_str());
            return missing.empty() ? 0 : 1;
        }
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "AssetPacker %s: %s\n", command.c_str(), error.what());
        return 1;
    }
    std::fprintf(stderr, "usage: AssetPacker sheet CELLS TEXTURES       a folder of SVG cells into High and Ultra\n"
                         "       AssetPacker index FILE SHEET...        the list of sheets\n"
                         "       AssetPacker check ART SOURCES...       names cells that code uses and nobody drew\n");
    return 2;
}
