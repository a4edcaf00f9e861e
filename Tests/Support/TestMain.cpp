#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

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

} // namespace

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new CFolderPerTest);
    return RUN_ALL_TESTS();
}
