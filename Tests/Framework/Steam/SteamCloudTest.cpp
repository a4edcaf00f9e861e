#include "Framework/Steam/SteamCloud.h"

#include "Framework/IO/SafeFile.h"
#include "Framework/IO/WinFileIO.h"
#include "Tests/Support/SteamPlayers.h"

#include <gtest/gtest.h>

namespace
{

// Holds a zero byte and 0xff, so a copy that stops at a zero or treats the bytes as text is
// noticed. The length 15 is needed for the same reason: without it the string would end at the
// zero.
const std::string c_profile("{\"money\": 5}\n\0\xff", 15);

std::string ReadDocument(CBaseFileIO& fileIO, const std::string& name)
{
    std::string content = "no file";
    if (const auto file = fileIO.OpenFile(name, fileIO.m_document, eFileOpenMode::Read))
        file->ReadString(content);
    return content;
}

} // namespace

TEST(SteamCloud, BringsALostProfileBack)
{
    SSteamPlayer player(1);
    WinFileIO fileIO;
    CSteamCloud before(&fileIO, player.client.get());
    before.UploadFile("Profile.save"); // not named yet
    before.Init("CloudSave");
    // A second Init changes nothing: the copy below still goes to CloudSave.
    before.Init("another name");
    EXPECT_FALSE(before.HasDownloaded());

    before.UploadFile("Profile.save"); // none there
    EXPECT_FALSE(player->FileExists("CloudSave"));
    ASSERT_TRUE(CSafeFile::Write(fileIO, "Profile.save", fileIO.m_document, c_profile));
    before.UploadFile("Profile.save");
    EXPECT_EQ(ReadDocument(fileIO, "CloudSave"), c_profile);

    // With both local files gone, only the copy kept by the player can supply the content.
    for (const char* lost : {"Profile.save", "CloudSave"})
        ASSERT_TRUE(fileIO.FileDelete(lost, fileIO.m_document));
    CSteamCloud after(&fileIO, player.client.get());
    after.Init("CloudSave");
    EXPECT_TRUE(after.IsCloudEnabled() && after.HasDownloaded());
    EXPECT_EQ(ReadDocument(fileIO, "CloudSave"), c_profile);
}

TEST(SteamCloud, LooksAgainForAMissingFile)
{
    SSteamPlayer player(1);
    WinFileIO fileIO;
    CSteamCloud cloud(&fileIO, player.client.get());
    cloud.Init("CloudSave");
    cloud.CountDown(0.1f); // the first frame
    player->FileWrite("CloudSave", reinterpret_cast<const uint8_t*>("late"), 4);
    // After 5.0 seconds in all the file is not fetched yet, after 5.2 it is.
    cloud.CountDown(4.9f);
    EXPECT_FALSE(cloud.HasDownloaded());
    cloud.CountDown(0.2f);
    EXPECT_TRUE(cloud.HasDownloaded());
    EXPECT_EQ(ReadDocument(fileIO, "CloudSave"), "late");
}

TEST(SteamCloud, WritesTheLocalCopyWithoutTheClient)
{
    WinFileIO fileIO;
    ASSERT_TRUE(CSafeFile::Write(fileIO, "Profile.save", fileIO.m_document, c_profile));
    CSteamCloud cloud(&fileIO, nullptr);
    cloud.Init("CloudSave");
    cloud.CountDown(1.0f);
    cloud.UploadFile("Profile.save");
    EXPECT_TRUE(cloud.IsInitialised());
    EXPECT_FALSE(cloud.IsCloudEnabled() || cloud.HasDownloaded());
    EXPECT_EQ(ReadDocument(fileIO, "CloudSave"), c_profile);
}
