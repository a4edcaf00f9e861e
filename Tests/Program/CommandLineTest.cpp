#include "Program/CommandLine.h"
#include "Program/WindowConfig.h"

#include <gtest/gtest.h>

#include <vector>

TEST(CommandLine, SwitchesOnWhatTheConfigurationLeavesOff)
{
    struct
    {
        std::vector<const char*> arguments;
        bool good = true;
        bool windowed = false;
        bool softwareCursor = false;
        int textures = 3;
        int configuredTextures = 3;
        uint64_t lobby = 0;
    } const cases[] = {
        {.arguments = {}},
        {.arguments = {"--windowed", "--software_cursor"}, .windowed = true, .softwareCursor = true},
        {.arguments = {"--texture_res", "high"}, .textures = 2},
        {.arguments = {"--texture_res", "HIGH"}},
        {.arguments = {"--texture_res", "ultra"}, .configuredTextures = 2},
        {.arguments = {"+connect_lobby", "109775240917"}, .lobby = 109775240917},
        {.arguments = {"--connect_lobby", "5"}, .lobby = 5},
        {.arguments = {"--connect_lobby", "five"}, .good = false},
        {.arguments = {"--connect_lobby"}, .good = false},
        {.arguments = {"--foo"}, .good = false},
    };
    for (const auto& test : cases)
    {
        std::vector<const char*> arguments = test.arguments;
        arguments.insert(arguments.begin(), "PlimbWars");
        SCOPED_TRACE(arguments.back());
        SWindowConfig config;
        config.textureResolution = test.configuredTextures;
        SCommandLine commandLine;
        std::string error;
        EXPECT_EQ(ParseCommandLine(static_cast<int>(arguments.size()), arguments.data(), config, commandLine, error),
                  test.good);
        EXPECT_EQ(error.empty(), test.good);
        EXPECT_EQ(config.windowed, test.windowed);
        EXPECT_EQ(config.softwareCursor, test.softwareCursor);
        EXPECT_EQ(config.textureResolution, test.textures);
        EXPECT_EQ(commandLine.lobby, test.lobby);
    }
}
