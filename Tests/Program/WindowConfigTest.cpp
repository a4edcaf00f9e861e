/*
 * Checks that a window's placement survives a save and a load, down to the exact text of the file,
 * and what is left of the defaults when the file is odd or broken. The order matters: saving fails
 * until InitSteam has signed a player in, and the broken texts go to the same path that the good
 * save used before.
 */
#include "Program/WindowConfig.h"

#include "Platform/files.h"
#include "Platform/steam_client.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

TEST(WindowConfig, KeepsThePlacementOfTheSignedInPlayer)
{
    SWindowConfig config;
    EXPECT_FALSE(config.SaveConfig()); // nobody is signed in
    ASSERT_TRUE(InitSteam());
    EXPECT_FALSE(config.LoadConfig());

    config.windowed = true;
    config.softwareCursor = true;
    config.resx = 1000;
    config.resy = 600;
    config.posx = -20;
    config.posy = 40;
    ASSERT_TRUE(config.SaveConfig());
    std::ostringstream text;
    text << std::ifstream(SWindowConfig::GetConfigPath()).rdbuf();
    EXPECT_EQ(text.str(), R"({
    "windowed": true,
    "resx": 1000,
    "resy": 600,
    "posx": -20,
    "posy": 40,
    "texture_res": "ultra"
}
)");

    // A new object, so that the values can come from nowhere but the file.
    SWindowConfig next;
    ASSERT_TRUE(next.LoadConfig());
    EXPECT_TRUE(next.windowed);
    EXPECT_FALSE(next.softwareCursor); // asked for at every start anew
    EXPECT_EQ(next.resx, 1000);
    EXPECT_EQ(next.posx, -20);

    // A text is good if it parses to an object, even when single values are unusable. Those keep
    // their defaults: "yes" leaves windowed false while resx still becomes 800, and "High" leaves
    // the textures at 3 because the names are case-sensitive, where "high" gives 2.
    struct
    {
        const char* text;
        bool good;
        bool windowed;
        int32_t resx;
        int textures;
    } const cases[] = {
        {R"({"windowed": true})", true, true, 0, 3},
        {R"({"windowed": "yes", "resx": 800, "texture_res": "high"})", true, false, 800, 2},
        {R"({"texture_res": "High"})", true, false, 0, 3},
        {R"([true])", false, false, 0, 3},
        {R"({"windowed": tr)", false, false, 0, 3},
        {"", false, false, 0, 3},
    };
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.text);
        ASSERT_TRUE(ReplaceFile(SWindowConfig::GetConfigPath(), test.text));
        // Made anew for each text, or values of the case before could pass for defaults.
        SWindowConfig read;
        EXPECT_EQ(read.LoadConfig(), test.good);
        EXPECT_EQ(read.windowed, test.windowed);
        EXPECT_EQ(read.resx, test.resx);
        EXPECT_EQ(read.textureResolution, test.textures);
    }
    ShutdownSteam();
}
