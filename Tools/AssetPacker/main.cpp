/*
 * Picks a command of the packer by the first argument and runs it with the rest. The table
 * c_commands holds each command's name, help text, allowed number of arguments and function; main
 * searches it and PrintUsage prints it. Because main checks the count before it calls run, the
 * functions can index their required arguments without another test. A command reports failure by
 * throwing, which main turns into a message and exit code 1; an unknown command or a wrong count
 * leads to the usage and exit code 2.
 */
#include "Tools/AssetPacker/ArchiveCommand.h"
#include "Tools/AssetPacker/BankCommand.h"
#include "Tools/AssetPacker/CellCheck.h"
#include "Tools/AssetPacker/Fonts.h"
#include "Tools/AssetPacker/HallOfFame.h"
#include "Tools/AssetPacker/Missions.h"
#include "Tools/AssetPacker/Picture.h"
#include "Tools/AssetPacker/Sheets.h"
#include "Tools/AssetPacker/Skins.h"
#include "Tools/AssetPacker/Tracks/TrackCommands.h"
#include "Tools/AssetPacker/Tracks/TrackLists.h"

#include <cstdint>
#include <cstdio>
#include <exception>
#include <stdexcept>
#include <string>
#include <vector>

namespace
{

using Arguments = std::vector<std::string>;

// Gathers all lines that FindMissingCells returns before it throws, so that one run names them all
// and not just the first.
void CheckCells(const Arguments& arguments)
{
    std::string missing;
    for (const std::string& line : FindMissingCells(arguments[0], {arguments.begin() + 1, arguments.end()}))
        missing += "\n" + line;
    if (!missing.empty())
        throw std::runtime_error("nobody drew" + missing);
}

void RunSheet(const Arguments& arguments)
{
    // The fourth argument is optional and counts as the switch only when it reads exactly High;
    // otherwise it is the first of the made cells.
    const bool highOnly = arguments.size() > 3 && arguments[3] == "High";
    // highOnly adds 1 when it is true, so the list starts behind the switch: "C T J High M" leaves
    // {M}, and so does "C T J M".
    PackSheet(arguments[0], arguments[1], arguments[2], highOnly, {arguments.begin() + 3 + highOnly, arguments.end()});
}

// What the packer can do. A command throws when it fails.
struct SCommand
{
    const char* name;
    const char* arguments;
    const char* purpose;
    // Both counts leave out the command's name. A function may index below the lower count freely,
    // but has to ask for the size beyond it, as RunSheet does.
    size_t fewestArguments;
    size_t mostArguments;
    // A plain function pointer, so the lambdas in the table can't capture anything.
    void (*run)(const Arguments& arguments);
};

// A new command needs only a row here, as main and PrintUsage both go through the table. SIZE_MAX
// means that there is no upper limit.
const SCommand c_commands[] = {
    {"sheet", "CELLS TEXTURES TYPE [High] [MADE...]",
     "packs a folder of SVG cells, and cells that the build has made, as png, jpg or jpng", 3, SIZE_MAX, RunSheet},
    {"track", "TRACKS ID CLASS TYPE CONTENT CELLS", "makes all files of the track TRACKS/ID.json", 6, 6,
     [](const Arguments& arguments) {
         // stoi throws when the text doesn't start with a number. That is a std::exception too, so
         // main reports it like any other failure of the command.
         MakeTrack({arguments[0], arguments[1], std::stoi(arguments[2]), arguments[3], arguments[4], arguments[5]});
     }},
    {"tracklists", "LIST CONTENT", "writes both track lists", 2, 2,
     [](const Arguments& arguments) { WriteTrackLists(arguments[0], arguments[1]); }},
    {"halloffame", "CONTENT", "writes the list of the hall of fame and its tracks' icons, in the clone's root", 1, 1,
     [](const Arguments& arguments) { WriteHallOfFame(arguments[0]); }},
    {"missions", "RECIPE CONTENT", "writes the numbered missions", 2, 2,
     [](const Arguments& arguments) { WriteMissions(arguments[0], arguments[1]); }},
    {"skins", "CONTENT CELLS", "makes the towers' skins and the drawings for their sheets, in the clone's root", 2, 2,
     [](const Arguments& arguments) { WriteSkins(arguments[0], arguments[1]); }},
    {"emblem", "TRACK_PNG SVG PNG", "draws the thumbnail of a special mission", 3, 3,
     [](const Arguments& arguments) { WriteMissionThumbnail(arguments[0], arguments[1], arguments[2]); }},
    {"look", "ID [PNG]", "draws Art/Tracks/ID.json plain and under its mask and routes, by default as build/look.png",
     1, 2,
     [](const Arguments& arguments)
     { LookAtTrack("Art/Tracks", arguments[0], arguments.size() > 1 ? arguments[1] : "build/look.png"); }},
    {"image", "SVG TEXTURES NAME", "draws a single image into High and Ultra", 3, 3,
     [](const Arguments& arguments) { PackSingleImage(arguments[0], arguments[1], arguments[2]); }},
    {"index", "FILE SHEET...", "writes the list of sheets", 1, SIZE_MAX,
     [](const Arguments& arguments) {
         // One argument is enough, and then begin() + 1 equals end() and the list of sheets is
         // empty.
         WriteSheetIndex(arguments[0], {arguments.begin() + 1, arguments.end()});
     }},
    {"picture", "SVG PNG SCALE", "draws one picture, so many times its own size", 3, 3,
     [](const Arguments& arguments)
     { WritePicture(arguments[1], RenderSVG(arguments[0], std::stod(arguments[2])), "png"); }},
    {"fonts", "RECIPES FACE FONTS", "draws the fonts of one page into High and Ultra", 3, 3,
     [](const Arguments& arguments) { PackFonts(arguments[0], arguments[1], arguments[2]); }},
    {"check", "TEXTURES SOURCES...", "fails when code uses a cell that nobody drew", 2, SIZE_MAX, CheckCells},
    {"archive", "ARCHIVE LIST", "packs the files and folders of a list, whose lines read <name in the archive>|<path>",
     2, 2, [](const Arguments& arguments) { PackArchive(arguments[0], arguments[1]); }},
    {"bank", "BANK WAV...", "packs tunes into a wave bank, each under its file's name", 2, SIZE_MAX,
     [](const Arguments& arguments) {
         PackBank(arguments[0], {arguments.begin() + 1, arguments.end()});
     }},
};

// Returns the exit code for a wrong call, so that a caller can tell it from the 1 of a command
// that ran and failed.
int PrintUsage()
{
    for (const SCommand& command : c_commands)
        std::fprintf(stderr, "AssetPacker %s %s\n    %s\n", command.name, command.arguments, command.purpose);
    return 2;
}

} // namespace

// Turns the sources of pictures, sounds and data into the files that the game reads. The build calls it.
int main(int argc, char** argv)
{
    // Leaves out argv[0], the program's own name.
    const Arguments words(argv + 1, argv + argc);
    for (const SCommand& command : c_commands)
    {
        // The test for no words comes first, because words[0] needs one and size() - 1 would wrap
        // round to a huge number. A known name with a wrong count is passed over as well: "look"
        // with three arguments exceeds its 2 and ends in the usage.
        if (words.empty() || words[0] != command.name || words.size() - 1 < command.fewestArguments ||
            words.size() - 1 > command.mostArguments)
            continue;
        // Both ways out of this block return, so at most one command runs, and the usage is never
        // printed after a command's own failure.
        try
        {
            command.run({words.begin() + 1, words.end()});
            return 0;
        }
        catch (const std::exception& failure)
        {
            std::fprintf(stderr, "AssetPacker %s: %s\n", command.name, failure.what());
            return 1;
        }
    }
    return PrintUsage();
}
