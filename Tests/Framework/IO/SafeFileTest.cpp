/*
 * Checks that a save written with CSafeFile survives a full disk and a killed process. A
 * successful write keeps the previous content under the name with Old in front, and a failed one
 * leaves no Temp file behind.
 */
#include "Framework/IO/SafeFile.h"

#include "Framework/IO/WinFileIO.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/TightDisk.h"

#include <gtest/gtest.h>

#include <chrono>
#include <random>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace
{

// A file that is missing or can't be read gives "(none)", which no test here writes as content.
std::string ReadSave(CBaseFileIO& fileIO, const std::string& name)
{
    const auto file = fileIO.OpenFile(name, fileIO.m_document, eFileOpenMode::Read);
    std::string content;
    return file && file->ReadString(content) ? content : "(none)";
}

} // namespace

TEST(SafeFile, KeepsTheOldFileWhenTheDiskIsFull)
{
    WinFileIO fileIO;
    const CFilePolicy& document = fileIO.m_document;
    ASSERT_TRUE(CSafeFile::Write(fileIO, "saves/game", document, "first"));
    EXPECT_FALSE(fileIO.FileExists("saves/Oldgame", document));
    ASSERT_TRUE(CSafeFile::Write(fileIO, "saves/game", document, "second"));

    CLogCapture log;
    {
        // The limit ends with this block, so the reads below run without it.
        const CTightDisk tight(1000);
        EXPECT_FALSE(CSafeFile::Write(fileIO, "saves/game", document, std::string(2000, 'x')));
    }
    EXPECT_EQ(ReadSave(fileIO, "saves/game"), "second");
    EXPECT_EQ(ReadSave(fileIO, "saves/Oldgame"), "first");
    EXPECT_FALSE(fileIO.FileExists("saves/Tempgame", document));
    EXPECT_FALSE(CSafeFile::Write(fileIO, "game", fileIO.m_asset, "x"));
}

// Another process saves without a pause and is killed at any moment: what stands there afterwards is one whole save.
TEST(SafeFile, SurvivesBeingKilledWhileSaving)
{
    WinFileIO fileIO;
    const auto save = [&](char letter)
    { return CSafeFile::Write(fileIO, "game", fileIO.m_document, std::string(300'000, letter)); };
    // Two saves, so that both the file and its Old copy exist before the first kill.
    ASSERT_TRUE(save('a'));
    ASSERT_TRUE(save('b'));

    std::mt19937 random(1);
    for (int round = 0; round < 30; ++round)
    {
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0)
        {
            // The child never leaves this loop, so it can't run on into the rest of the test.
            for (char letter = 'a';; letter = letter == 'z' ? 'a' : static_cast<char>(letter + 1))
                save(letter);
        }
        std::this_thread::sleep_for(std::chrono::microseconds(500 + random() % 5000));
        kill(child, SIGKILL);
        // Waits until the child is really gone, or it could still be writing during the checks.
        waitpid(child, nullptr, 0);

        for (const char* name : {"game", "Oldgame"})
        {
            // A whole save is 300,000 times its first letter; a short or mixed one differs.
            const std::string content = ReadSave(fileIO, name);
            ASSERT_TRUE(content == std::string(300'000, content[0])) << name << " in round " << round;
        }
    }
}
