#include "Framework/IO/WinFileIO.h"
#include "Framework/IO/ZipArchive.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/TightDisk.h"
#include "Tests/Support/ZipWriter.h"

#include <gmock/gmock.h>

#include <array>
#include <filesystem>
#include <fstream>

using testing::ElementsAre;
using testing::HasSubstr;
using eSync = IFile::eWriteSyncBehaviour;

namespace
{

void WriteLoose(const std::string& path, const std::string& content)
{
    std::filesystem::create_directories(std::filesystem::absolute(path).parent_path());
    std::ofstream(path, std::ios::binary) << content;
}

std::string Read(CBaseFileIO& fileIO, const std::string& name, const CFilePolicy& policy)
{
    const std::unique_ptr<IFile> file = fileIO.OpenFile(name, policy, eFileOpenMode::Read);
    std::string content;
    return file && file->ReadString(content) ? content : "(none)";
}

bool Write(CBaseFileIO& fileIO, const std::string& name, const CFilePolicy& policy, const std::string& content)
{
    const std::unique_ptr<IFile> file = fileIO.OpenFile(name, policy, eFileOpenMode::Write);
    return file && file->WriteString(content, eSync::NoFlush);
}

} // namespace

TEST(FileIO, ArchiveOverridesLooseFilesAndDownloadsOverrideNothing)
{
    WinFileIO fileIO;
    CFilePolicy& asset = fileIO.m_asset;
    const std::string archive = fileIO.GetFullPath(FolderAssets, "Assets/test.jet");
    WriteLoose("Assets/both.txt", "loose");
    WriteLoose("Assets/loose.txt", "only loose");
    ASSERT_TRUE(WriteZip("Assets/test.jet", {{"Assets/both.txt", "packed"}}));
    ASSERT_TRUE(Write(fileIO, "Assets/both.txt", fileIO.m_cache, "downloaded"));
    ASSERT_TRUE(Write(fileIO, "Assets/new.txt", fileIO.m_cache, "downloaded"));

    ASSERT_TRUE(C_ZipArchive::GetRegistry().Open(archive));
    asset.AddArchiveLocation(archive);
    asset.AddFolderLocation(FolderCache);
    EXPECT_EQ(Read(fileIO, "Assets/both.txt", asset), "packed");
    EXPECT_EQ(Read(fileIO, "Assets/loose.txt", asset), "only loose");
    EXPECT_EQ(Read(fileIO, "Assets/new.txt", asset), "downloaded");
    EXPECT_EQ(Read(fileIO, "Assets/new.txt", asset.WithoutDownloads()), "(none)");
    EXPECT_TRUE(fileIO.FileExists("Assets/both.txt", asset));
    EXPECT_FALSE(fileIO.FileExists("Assets/none.txt", asset));

    std::filesystem::remove("Assets/both.txt");
    EXPECT_EQ(Read(fileIO, "Assets/both.txt", asset), "packed");

    CLogCapture log;
    EXPECT_FALSE(fileIO.OpenFile("Assets/loose.txt", asset, eFileOpenMode::Write));
    EXPECT_TRUE(log.Has("Attempted to open file (Assets/loose.txt) in write mode using Asset policy"));
    EXPECT_FALSE(fileIO.OpenFile("any", CFilePolicy(), eFileOpenMode::Read));
    EXPECT_TRUE(log.Has("Error loading file (any) using Unnamed policy."));
}

TEST(FileIO, NamesFromOutsideStayInTheirFolder)
{
    WinFileIO fileIO;
    WriteLoose("secret", "x");
    for (const char* name : {"../secret", "a/../../secret", "a\\..\\..\\secret", ".."})
    {
        EXPECT_FALSE(Write(fileIO, name, fileIO.m_cache, "y")) << name;
        EXPECT_FALSE(fileIO.FileDelete(name, fileIO.m_document)) << name;
        EXPECT_FALSE(fileIO.FileExists(name, fileIO.m_asset)) << name;
    }
    EXPECT_TRUE(Write(fileIO, "..a/b..", fileIO.m_cache, "y"));
    const std::string folder = std::filesystem::current_path().filename();
    EXPECT_EQ(Read(fileIO, "../" + folder + "/secret", fileIO.m_external), "x");
}

TEST(FileIO, TransfersTellWhatHappened)
{
    WinFileIO fileIO;
    std::array<uint8_t, 10> buffer;

    // A colon in a file's name can't be stored everywhere.
    auto file = fileIO.OpenFile("sub/a:b", fileIO.m_document, eFileOpenMode::Write);
    ASSERT_TRUE(file);
    EXPECT_THAT(file->GetPath(), HasSubstr("/Docs/sub/a_b"));
    EXPECT_EQ(file->WriteBytesWithResult("01234567", eSync::Flush).code, SFileIOResult::Success);
    EXPECT_EQ(file->WriteBytesWithResult("", eSync::Flush).code, SFileIOResult::WriteOfNothing);
    EXPECT_EQ(file->WriteBytesWithResult(nullptr, 1, eSync::Flush).code, SFileIOResult::WriteFromNull);
    const SFileIOResult wrongMode = file->ReadBytesWithResult(buffer.data(), 1);
    EXPECT_EQ(wrongMode.code, SFileIOResult::NotUsable);
    EXPECT_THAT(wrongMode.message, HasSubstr("file open mode is invalid"));
    file->Seek(6);
    EXPECT_TRUE(file->WriteString("xyz", eSync::NoFlush));
    EXPECT_EQ(file->GetSize(), 9u);
    EXPECT_TRUE(file->Close(eSync::Flush));

    file = fileIO.OpenFile("sub/a:b", fileIO.m_document, eFileOpenMode::Read);
    ASSERT_TRUE(file);
    const SFileIOResult pastEnd = file->ReadBytesWithResult(buffer.data(), buffer.size());
    EXPECT_EQ(pastEnd.code, SFileIOResult::Success);
    EXPECT_EQ(pastEnd.bytesTransferred, 9u);
    EXPECT_EQ(pastEnd.message, "Warning: Attempted to read past end of file");
    EXPECT_EQ(file->GetPosition(), 9u);
    std::string content;
    EXPECT_TRUE(file->ReadString(content)); // the whole content, though the position is at the end
    EXPECT_EQ(content, "012345xyz");
    EXPECT_EQ(file->ReadBytesWithResult(buffer.data(), 0).code, SFileIOResult::ReadOfNothing);
    EXPECT_EQ(file->ReadBytesWithResult(nullptr, 1).code, SFileIOResult::ReadIntoNull);
    EXPECT_EQ(file->WriteBytesWithResult("x", eSync::Flush).code, SFileIOResult::NotUsable);

    CLogCapture log;
    EXPECT_FALSE(fileIO.OpenFile("sub/a:b", fileIO.m_document, eFileOpenMode::Append));
}

TEST(FileIO, FullDiskIsNeverSuccess)
{
    WinFileIO fileIO;
    const std::string content(100'000, 'x');
    ASSERT_TRUE(Write(fileIO, "source", fileIO.m_document, content));
    auto file = fileIO.OpenFile("target", fileIO.m_document, eFileOpenMode::Write);
    ASSERT_TRUE(file);

    CLogCapture log;
    const CTightDisk tight(50'000);
    const SFileIOResult cut = file->WriteBytesWithResult(content, eSync::NoFlush);
    EXPECT_EQ(cut.code, SFileIOResult::PartlyTransferred);
    EXPECT_EQ(cut.bytesTransferred, 50'000u);
    EXPECT_FALSE(file->Close(eSync::NoFlush));

    EXPECT_FALSE(fileIO.FileCopy("source", fileIO.m_document, "copy", fileIO.m_cache, eSync::Flush));
    EXPECT_FALSE(fileIO.FileExists("copy", fileIO.m_cache));
}

TEST(FileIO, CopiesMovesRenamesAndDeletes)
{
    WinFileIO fileIO;
    const CFilePolicy& document = fileIO.m_document;
    const CFilePolicy& cache = fileIO.m_cache;
    const std::string content(40'000, 'x'); // more than one block
    ASSERT_TRUE(Write(fileIO, "a", document, content));
    ASSERT_TRUE(fileIO.OpenFile("empty", document, eFileOpenMode::Write));

    EXPECT_TRUE(fileIO.FileCopy("a", document, "new/b", cache, eSync::Flush));
    EXPECT_EQ(Read(fileIO, "new/b", cache), content);
    EXPECT_TRUE(fileIO.FileCopy("empty", document, "empty", cache, eSync::Flush));
    EXPECT_EQ(Read(fileIO, "empty", cache), "");

    // Onto itself nothing is lost.
    EXPECT_TRUE(fileIO.FileCopy("a", document, "./a", document, eSync::Flush));
    EXPECT_TRUE(fileIO.FileMove("a", document, "a", document, eSync::Flush));
    EXPECT_EQ(Read(fileIO, "a", document), content);

    EXPECT_TRUE(fileIO.FileMove("a", document, "moved/a", cache, eSync::Flush));
    EXPECT_EQ(Read(fileIO, "moved/a", cache), content);
    EXPECT_FALSE(fileIO.FileExists("a", document));

    // Nothing to do is no failure; a file that stays is one.
    EXPECT_TRUE(fileIO.FileRename("none", "other", document));
    EXPECT_TRUE(fileIO.FileDelete("none", document));
    EXPECT_TRUE(fileIO.FileRename("moved/a", "new/b", cache)); // over another file
    EXPECT_FALSE(fileIO.FileRename("new/b", "no such folder/b", cache));
    EXPECT_TRUE(fileIO.FileDelete("new/b", cache));
    EXPECT_FALSE(fileIO.FileExists("new/b", cache));

    CLogCapture log;
    WriteLoose("loose", "x");
    EXPECT_FALSE(fileIO.FileDelete("loose", fileIO.m_asset));
    EXPECT_FALSE(fileIO.FileMove("none", document, "b", document, eSync::Flush));
    EXPECT_TRUE(log.Has("Cannot open source file (none) for copying"));
}

TEST(FileIO, ListsFoldersByExtension)
{
    WinFileIO fileIO;
    for (const char* path : {"f/b.json", "f/a.txt", "f/c.png", "f/readme", "f/sub/x.json"})
        WriteLoose(path, "x");
    std::vector<std::string> files, folders;
    EXPECT_TRUE(fileIO.ListFolder("f", "json;txt", &files, &folders));
    EXPECT_THAT(files, ElementsAre("a.txt", "b.json"));
    EXPECT_THAT(folders, ElementsAre("sub"));
    EXPECT_FALSE(fileIO.ListFolder("f", "mode", &files, nullptr));
    EXPECT_FALSE(fileIO.ListFolder("none", "", &files, nullptr));
}
