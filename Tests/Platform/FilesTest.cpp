#include "Platform/files.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <sys/resource.h>

namespace
{

std::string ContentOf(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    std::stringstream content;
    content << file.rdbuf();
    return content.str();
}

} // namespace

TEST(Files, ReplacedWholeOrNotAtAll)
{
    ASSERT_TRUE(ReplaceFile("save", "first"));
    ASSERT_TRUE(ReplaceFile("save", "second", "Tempsave", "Oldsave"));
    EXPECT_EQ(ContentOf("save"), "second");
    EXPECT_EQ(ContentOf("Oldsave"), "first");

    // The disk is "full" after ten bytes.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit tight = {10, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &tight);
    const bool replaced = ReplaceFile("save", "more than ten bytes", "Tempsave", "Oldsave");
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(replaced);
    EXPECT_EQ(ContentOf("save"), "second");
    EXPECT_EQ(ContentOf("Oldsave"), "first");
    EXPECT_FALSE(std::filesystem::exists("Tempsave"));

    EXPECT_FALSE(ReplaceFile("no such folder/save", "x"));
    MakeFolder("folder");
    EXPECT_FALSE(ReplaceFile("folder", "x", "Tempsave", "Oldsave"));
    EXPECT_EQ(ContentOf("Oldsave"), "first") << "a save that fails leaves the backup";
}

TEST(Files, AreFoundInAnyLetterCase)
{
    ASSERT_TRUE(MakeFolder("Assets/JSON"));
    ASSERT_TRUE(MakeFolder("Assets\\JSON"));
    for (const char* name : {"b.json", "A.json", "_c.json", "a.JSON"})
        ReplaceFile(std::string("Assets/JSON/") + name, name);
    std::string names;
    for (const FolderEntry& entry : ListFolder("Assets/JSON"))
        names += entry.name + " ";
    EXPECT_EQ(names, "A.json a.JSON b.json _c.json ");
    EXPECT_TRUE(ListFolder("Assets").at(0).isFolder);
    EXPECT_TRUE(ListFolder("missing").empty());

    struct
    {
        const char* path;
        const char* mode;
        const char* content; // null: refused
    } const cases[] = {
        {"Assets\\JSON\\b.json", "rb", "b.json"},
        {"assets/json/B.JSON", "rb", "b.json"},
        {"Assets/JSON/a.JSON", "rb", "a.JSON"}, // as written goes before other case
        {"Assets/JSON/none", "rb", nullptr},
        {"Assets/JSON", "rb", nullptr}, // a folder
        {"Assets/JSON/../JSON/B.json", "rb", "b.json"},
    };
    for (const auto& test : cases)
    {
        std::FILE* file = OpenRegularFile(test.path, test.mode);
        ASSERT_EQ(file != nullptr, test.content != nullptr) << test.path;
        if (file)
        {
            char text[16] = {};
            EXPECT_EQ(std::fread(text, 1, 15, file), 6u);
            EXPECT_STREQ(text, test.content);
            std::fclose(file);
        }
    }
}

TEST(Files, LieInAHomeFolderWhoseNameHoldsABackslash)
{
    const std::string home = std::filesystem::current_path().string() + "/back\\slash";
    ASSERT_TRUE(MakeFolder(home));
    EXPECT_TRUE(ReplaceFile(home + "/save", "x"));
    EXPECT_EQ(ContentOf(home + "/save"), "x");
}

TEST(Files, OnlyFilesAreRemovedAndRenamesReplace)
{
    MakeFolder("empty");
    EXPECT_FALSE(RemoveFile("empty"));
    ReplaceFile("a", "a");
    ReplaceFile("b", "b");
    EXPECT_TRUE(RenameFile("a", "b"));
    EXPECT_EQ(ContentOf("b"), "a");
    EXPECT_FALSE(RenameFile("a", "b"));
    EXPECT_TRUE(RemoveFile("b"));
    EXPECT_FALSE(RemoveFile("b"));
}

TEST(Files, FullDiskIsNoticedAtTheLatestBySync)
{
    std::FILE* full = OpenRegularFile("/dev/full", "wb");
    ASSERT_NE(full, nullptr);
    EXPECT_EQ(std::fwrite("x", 1, 1, full), 1u);
    EXPECT_FALSE(SyncToDisk(full));
    std::fclose(full);
}
