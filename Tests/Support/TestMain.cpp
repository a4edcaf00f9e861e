#include "Tests/Support/BuildPaths.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <map>

namespace
{

// Runs every test in an empty folder of its own, which also stands in for the player's data folder.
class CFolderPerTest : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override
    {
        std::string pattern = (std::filesystem::temp_directory_path() / "pwar-test-XXXXXX").string();
        m_folder = mkdtemp(pattern.data());
        std::filesystem::current_path(m_folder);
        setenv("XDG_DATA_HOME", m_folder.c_str(), 1);
    }
    void OnTestEnd(const testing::TestInfo&) override
    {
        std::filesystem::current_path("/");
        std::error_code ignored;
        std::filesystem::remove_all(m_folder, ignored);
    }
    std::filesystem::path m_folder;
};

// The folder that the game starts in, which tests share with the player: what is there, and since when.
std::map<std::string, std::filesystem::file_time_type> ListRunFolder()
{
    std::map<std::string, std::filesystem::file_time_type> files;
    std::error_code error;
    const std::filesystem::path folder = GetBuildFolder() + "/run";
    for (std::filesystem::recursive_directory_iterator entry(folder, error), end; entry != end; entry.increment(error))
        files[entry->path().string()] = entry->last_write_time(error);
    return files;
}

} // namespace

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    // On a desktop a message box would wait for a click.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    unsetenv("DISPLAY"); // where no session bus runs, SDL looks for one through the display, and that leaks
    testing::UnitTest::GetInstance()->listeners().Append(new CFolderPerTest);
    const auto before = ListRunFolder();
    const int result = RUN_ALL_TESTS();
    if (ListRunFolder() == before)
        return result;
    std::cerr << "A test wrote into " << GetBuildFolder() << "/run\n";
    return 1;
}
