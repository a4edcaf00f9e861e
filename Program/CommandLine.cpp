/*
 * Lays the program's arguments over a configuration that already holds values, and puts the lobby
 * into a struct of its own. All the parsing stands in one try block, because the options library
 * reports mistakes by throwing. Nothing is reset beforehand, so the same arguments can be applied
 * to several configurations.
 */
#include "Program/CommandLine.h"

#include "Program/WindowConfig.h"

#include <boost/program_options.hpp>

#include <exception>
#include <vector>

bool ParseCommandLine(int argc, const char* const* argv, SWindowConfig& config, SCommandLine& commandLine,
                      std::string& error)
{
    namespace options = boost::program_options;

    std::string textures;
    options::options_description configuration("Configuration");
    configuration.add_options()("windowed", "Start in Windowed Mode")(
        "texture_res", options::value(&textures), "Asset resolution")("software_cursor", "Enable Software Cursor");
    options::options_description steam("Steam options");
    steam.add_options()("connect_lobby", options::value(&commandLine.lobby), "Steam Lobby Join Request");
    options::options_description all;
    all.add(configuration).add(steam);

    std::vector<std::string> arguments(argv + 1, argv + argc);
    for (std::string& argument : arguments)
        if (argument.starts_with('+'))
            argument.replace(0, 1, "--");
    try
    {
        options::variables_map given;
        options::store(options::command_line_parser(arguments).options(all).run(), given);
        // Only notify writes the bound variables. Without "texture_res" the string stays empty,
        // which SetTextureResolution ignores.
        options::notify(given);
        config.SetTextureResolution(textures);
        // Or-ing means a flag can switch a setting on but its absence never switches it off.
        config.windowed |= given.count("windowed") > 0;
        config.softwareCursor |= given.count("software_cursor") > 0;
        return true;
    }
    catch (const std::exception& failure)
    {
        error = failure.what();
        return false;
    }
}
