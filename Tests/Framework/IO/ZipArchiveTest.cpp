/*
 * Writes small zip files and reads them back through C_ZipArchive, as one file, in numbered parts,
 * through the registry and from several threads. SampleFiles supplies the entries, and Extract
 * returns either an entry's content or the error text, so a single comparison tells which of the
 * two came out. The last tests open the game's own archive and check the bounds of files held in
 * memory.
 */
#include "Framework/IO/ZipArchive.h"

#include "Framework/IO/PNGInMemory.h"
#include "Framework/IO/SplitArchive.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/ZipWriter.h"

#include <gmock/gmock.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

using testing::StartsWith;

namespace
{

const char* const c_password = "not the game's";

// A text that deflates, bytes that don't, and a folder.
std::vector<std::pair<std::string, std::string>> SampleFiles()
{
    std::string noise(5000, '\0');
    // A fixed start gives the same bytes on each run. The unsigned state may overflow and simply
    // wraps. Bits 16 to 23 are used because the lowest bits of such a generator repeat after a few
    // steps.
    for (size_t i = 0, state = 1; i < noise.size(); ++i, state = state * 1103515245 + 12345)
        noise[i] = static_cast<char>(state >> 16);
    return {{"a/text.json", std::string(3000, 'x') + "end"}, {"a/noise", noise}, {"empty", ""}, {"a/", ""}};
}

// The error text comes back both when the entry can't be opened and when its content can't be
// read.
std::string Extract(C_ZipArchive& archive, const std::string& name, const char* password = c_password)
{
    std::string error, content;
    const auto file = archive.OpenFile(name, error, password);
    return file && file->ReadString(content) ? content : error;
}

std::string BytesOf(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    std::stringstream content;
    content << file.rdbuf();
    return content.str();
}

} // namespace

TEST(ZipArchive, OpensEncipheredEntries)
{
    const auto files = SampleFiles();
    ASSERT_TRUE(WriteZip("a.zip", files, c_password));
    C_ZipArchive archive;
    ASSERT_TRUE(archive.Init("a.zip", 0, eFileOpenMode::Read));
    for (size_t i = 0; i < 2; ++i)
        EXPECT_EQ(Extract(archive, files[i].first), files[i].second);

    EXPECT_TRUE(archive.HasFile("a/"));
    // An entry without content counts as a failure, with code 0, since there is nothing to
    // decompress.
    EXPECT_EQ(Extract(archive, "empty"), "ZipCpp: Failed to decompress file: empty (code:0)");
    EXPECT_EQ(Extract(archive, "none"), "ZipCpp: cannot find file: none");
    // Only the start of the message is checked, as a wrong password may be noticed at different
    // stages.
    EXPECT_THAT(Extract(archive, "a/noise", "wrong"), StartsWith("ZipCpp: "));
    // One wrong password in 256 passes the cipher's own check; the checksum catches it then.
    EXPECT_THAT(Extract(archive, "a/noise", ""), StartsWith("ZipCpp: "));
    archive.Close();
    EXPECT_EQ(Extract(archive, "a/noise"), "ZipCpp: cannot find file: a/noise (-102)");
}

TEST(ZipArchive, FlippedByteIsNoticed)
{
    const auto files = SampleFiles();
    // The empty password writes plain entries, so the damage has to be noticed with and without
    // the cipher.
    for (const char* password : {"", c_password})
    {
        ASSERT_TRUE(WriteZip("good.zip", {files[0], files[1]}, password));
        std::string bytes = BytesOf("good.zip");
        // The first hit is the name in the entry's own header, ahead of its data. Offset 25 lies
        // beyond the 11 characters of the name and the 12 bytes that zip encryption puts before
        // the data. Flipping a bit keeps the length, so all other positions in the archive still
        // hold.
        bytes[bytes.find("a/text.json") + 25] ^= 1; // in the deflated text
        bytes[bytes.find("a/noise") + 1000] ^= 1;   // in the stored bytes
        std::ofstream("bad.zip", std::ios::binary) << bytes;

        C_ZipArchive archive;
        ASSERT_TRUE(archive.Init("bad.zip", 0, eFileOpenMode::Read));
        for (const char* name : {"a/text.json", "a/noise"})
        {
            // The minus sign sets these errors apart from the code 0 of an empty entry.
            EXPECT_THAT(Extract(archive, name, password),
                        StartsWith("ZipCpp: Failed to decompress file: " + std::string(name) + " (code:-"));
        }
    }
}

TEST(ZipArchive, ReadsPartsAsOneFile)
{
    const auto files = SampleFiles();
    ASSERT_TRUE(WriteZip("whole.zip", files, c_password));
    const std::string bytes = BytesOf("whole.zip");
    // Rounded down, so the last part takes the rest and may be up to two bytes longer.
    const size_t third = bytes.size() / 3;
    std::ofstream("a.zip.0001", std::ios::binary) << bytes.substr(0, third);
    std::ofstream("a.zip.0002", std::ios::binary) << bytes.substr(third, third);

    C_ZipArchive archive;
    CLogCapture log;
    // One part of three is missing, and then the archive must not open at all.
    EXPECT_FALSE(archive.Init("a.zip", 3, eFileOpenMode::Read));
    EXPECT_TRUE(log.Has("ZipCpp: Couldn't load zip file at a.zip (unzOpen returned NULL)"));

    std::ofstream("a.zip.0003", std::ios::binary) << bytes.substr(2 * third);
    ASSERT_TRUE(archive.Init("a.zip", 3, eFileOpenMode::Read));
    EXPECT_EQ(Extract(archive, "a/text.json"), files[0].second);
    EXPECT_EQ(Extract(archive, "a/noise"), files[1].second);

    SSplitArchiveState* stream = split_zopen_file(&archive, "a.zip");
    ASSERT_TRUE(stream);
    std::string buffer(30, '\0');
    // The read crosses a border: 10 bytes come from the first part and 20 from the second, which
    // leaves the position at third + 20.
    EXPECT_EQ(split_zseek_file(stream, third - 10, SEEK_SET), 0);
    EXPECT_EQ(split_zread_file(stream, buffer.data(), 30), 30u);
    EXPECT_EQ(buffer, bytes.substr(third - 10, 30));
    EXPECT_EQ(split_ztell_file(stream), static_cast<int64_t>(third + 20));
    // The offset third is the first byte of the second part, not the end of the first.
    EXPECT_EQ(split_zseek_file(stream, third, SEEK_SET), 0);
    EXPECT_EQ(stream->current, 1u);
    // Standing right at the end is allowed and reads nothing. One byte further is refused.
    EXPECT_EQ(split_zseek_file(stream, 0, SEEK_END), 0);
    EXPECT_EQ(split_ztell_file(stream), static_cast<int64_t>(bytes.size()));
    EXPECT_EQ(split_zread_file(stream, buffer.data(), 30), 0u);
    EXPECT_EQ(split_zseek_file(stream, bytes.size() + 1, SEEK_SET), -1);
    split_zclose_file(stream);
}

TEST(ZipArchive, RegistryKeepsEachArchiveOnce)
{
    ASSERT_TRUE(WriteZip("first.zip", {{"shared", "1"}, {"own", "1"}}));
    ASSERT_TRUE(WriteZip("second.zip", {{"shared", "2"}, {"other", "2"}}));
    CZipArchiveRegistry& registry = C_ZipArchive::GetRegistry();
    // Opened in this order because both archives hold "shared": the lookup below must answer with
    // first.zip, the one opened last.
    C_ZipArchive* second = registry.Open("second.zip");
    C_ZipArchive* first = registry.Open("first.zip");
    ASSERT_TRUE(first && second);
    EXPECT_EQ(registry.Open("first.zip"), first);
    EXPECT_EQ(C_ZipArchive::FindArchive("shared"), first);
    EXPECT_EQ(C_ZipArchive::FindArchive("other"), second);

    // Opening a closed archive again revives the same object, so pointers to it stay good.
    first->Close();
    EXPECT_EQ(registry.Open("first.zip"), first);
    // The entry isn't enciphered, and the password that Extract passes along must not get in its
    // way.
    EXPECT_EQ(Extract(*first, "own"), "1");

    CLogCapture log;
    EXPECT_EQ(registry.Open("none.zip"), nullptr);
    // The failed open must leave no entry behind in the registry.
    EXPECT_EQ(registry.Find("none.zip"), nullptr);
}

TEST(ZipArchive, ServesSeveralThreadsAtOnce)
{
    const auto files = SampleFiles();
    ASSERT_TRUE(WriteZip("a.zip", files, c_password));
    C_ZipArchive archive;
    ASSERT_TRUE(archive.Init("a.zip", 0, eFileOpenMode::Read));
    std::atomic<int> wrong = 0;
    std::vector<std::thread> threads;
    // Two threads read each of the two entries, all through one archive object. The index is
    // captured by value because the loop goes on changing it. Mismatches are only counted in the
    // threads and judged after the join.
    for (size_t i = 0; i < 4; ++i)
    {
        threads.emplace_back(
            [&, i]
            {
                for (int round = 0; round < 100; ++round)
                    wrong += Extract(archive, files[i % 2].first) != files[i % 2].second;
            });
    }
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(wrong, 0);
}

// The archive that the build made, opened the way the program opens it.
TEST(AssetArchive, HoldsWhatTheStartNeeds)
{
    C_ZipArchive archive;
    // Needs the archive in the build's run folder; without it the test stops here.
    ASSERT_TRUE(archive.Init(GetBuildFolder() + "/run/Assets/PWAR.jet", 0, eFileOpenMode::Read));
    for (const char* name : {"AssetBundles/packages.json", "Assets/Textures/SpriteInfo.xml"})
    {
        std::string error;
        EXPECT_TRUE(archive.OpenFileWithDefaultPassword(name, error)) << error;
    }
}

TEST(MemoryFiles, NeverReadPastTheirBytes)
{
    ASSERT_TRUE(WriteZip("m.zip", {{"text", "0123456789"}}));
    C_ZipArchive archive;
    ASSERT_TRUE(archive.Init("m.zip", 0, eFileOpenMode::Read));
    std::string error;
    const auto unzipped = archive.OpenFile("text", error, "");
    ASSERT_TRUE(unzipped);
    const std::string block = "0123456789";
    PNG_In_Memory picture(reinterpret_cast<const uint8_t*>(block.data()), block.size());

    // The cast gives both elements the type IFile*, which the list needs to be deduced.
    for (IFile* file : {unzipped.get(), static_cast<IFile*>(&picture)})
    {
        uint8_t buffer[20] = {};
        // Of 10 bytes 3 are left. The fourth byte of the buffer must still be zero, and the
        // explicit length 4 keeps that zero in the expected string.
        file->Seek(7);
        EXPECT_EQ(file->ReadBytes(buffer, sizeof(buffer)), 3u);
        EXPECT_EQ(std::string(buffer, buffer + 4), std::string("789\0", 4));
        file->Seek(1000);
        EXPECT_EQ(file->ReadBytes(buffer, sizeof(buffer)), 0u);
        EXPECT_FALSE(file->WriteString("x", IFile::eWriteSyncBehaviour::Flush));
    }
    unzipped->Close(IFile::eWriteSyncBehaviour::Flush);
    std::string content;
    EXPECT_FALSE(unzipped->ReadString(content));
}
