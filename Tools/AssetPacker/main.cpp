#include "Tools/AssetPacker/ArchiveCommand.h"

#include <cstdio>
#include <exception>
#include <string>
#include <vector>

namespace
{

// What the packer can do. A command throws when it fails; its half-written output does not stay.
struct SCommand
{
    const char* name;
    const char* arguments;
    const char* purpose;
    size_t argumentCount;
    void (*run)(const std::vector<std::string>& arguments);
};

constexpr SCommand c_commands[] = {
    {"archive", "<archive> <list>", "packs the files of a list, whose lines read <name in the archive>|<path>", 2,
     PackArchive},
};

int PrintUsage()
{
    std::fputs("Makes what the game reads from what people edit.\n", stderr);
    for (const SCommand& command : c_commands)
        std::fprintf(stderr, "  AssetPacker %s %s\n      %s\n", command.name, command.arguments, command.purpose);
    return 2;
}

} // namespace

int main(int argc, char** argv)
{
    const std::string name = argc > 1 ? argv[1] : "";
    const std::vector<std::string> arguments(argv + (argc > 1 ? 2 : 1), argv + argc);
    for (const SCommand& command : c_commands)
    {
        if (name != command.name || arguments.size() != command.argumentCount)
            continue;
        try
        {
            command.run(arguments);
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
