/*
 * Checks how the profile gets to disk and back: Profile.save is the current file, OldProfile.save
 * the one before it, and files that could not be used are kept under names that begin with
 * Refused. The tests write good, damaged or unreadable files, load or restart, and look at both
 * the profile and the files left behind. The number of tokens mostly serves as a mark that tells
 * which save a profile came from.
 */
#include "Framework/Steam/SteamCloud.h"
#include "Tests/Game/Objects/Profile/FullProfile.h"
#include "Tests/Game/Objects/Profile/ProfileFixture.h"
#include "Tests/Game/Objects/Profile/SaveTrials.h"
#include "Tests/Support/SteamPlayers.h"
#include "Tests/Support/TightDisk.h"

class ProfileStorage : public CProfileFixture
{
protected:
    std::string Read(const std::string& name) { return SaveTrials::ReadDocument(m_files, name); }
    void Write(const std::string& name, const std::string& bytes) { SaveTrials::WriteDocument(m_files, name, bytes); }
    // Uses SaveNow(), which also writes twice within one second, where Save() would put the second
    // one off. A failing ASSERT leaves only this helper, not the test that called it.
    void SaveTokens(uint64_t tokens)
    {
        Profile().Tokens = tokens;
        ASSERT_TRUE(Profile().SaveNow(&m_files));
    }
    // The changes are merged into the full profile: objects are joined, arrays are replaced whole,
    // and a null removes the member.
    static std::string FullProfileWith(const char* changes)
    {
        JsonValue document = JsonValue::parse(c_fullProfile);
        document.merge_patch(JsonValue::parse(changes));
        return WriteJson(document);
    }
};

TEST_F(ProfileStorage, EverySavedMemberComesBack)
{
    Write("Profile.save", c_fullProfile);
    Restart();
    EXPECT_FALSE(Profile().NewProfile);
    EXPECT_EQ(Profile().RankStartXP, 300.0);
    EXPECT_EQ(Profile().NextRankXP, 600.0);
    EXPECT_EQ(Profile().GetMapMedalMask("pond"), MEDAL_BRONZE | MEDAL_GOLD | MEDAL_CLASSIC);
    EXPECT_TRUE(Profile().HasCollectedOnMapDay("pond", -1));
    ASSERT_TRUE(Profile().SaveNow(&m_files, false));
    EXPECT_TRUE(Read("Profile.save").starts_with("VXDATA"));

    // Flattening turns each value into one entry with its path, so a failure names the exact
    // member. Only what the full profile holds is compared; a member missing from the written file
    // shows up as null.
    const JsonValue written = SaveTrials::ReadJson(m_files, "Profile.save").flatten();
    const JsonValue expected = JsonValue::parse(c_fullProfile).flatten();
    for (const auto& [place, value] : expected.items())
        EXPECT_EQ(written.value(place, JsonValue()).dump(), value.dump()) << place;
}

TEST_F(ProfileStorage, ANewLevelUpIsStillUnseenAfterTheReloadButNotInAProfileOfVersion1)
{
    Profile().UnlockTowerLevelUp(TOWER_DIRU_RIDAZE, UPGRADE_PATH_B, 0);
    Profile().Save(&m_files);
    ASSERT_TRUE(Profile().Load(&m_files));
    EXPECT_TRUE(Profile().IsTowerLevelUpUnlocked(TOWER_DIRU_RIDAZE, UPGRADE_PATH_B, 0));
    EXPECT_EQ(Profile().GetTowerLevelSeen(TOWER_DIRU_RIDAZE, UPGRADE_PATH_B), 0);

    // An older profile has its level-ups and unlocks taken as already seen, so the player isn't
    // shown all of them as new.
    Write("Profile.save", FullProfileWith(R"({"Version": {"LastGame": [1, 9, 0]}})"));
    ASSERT_TRUE(Profile().Load(&m_files));
    EXPECT_EQ(Profile().GetTowerLevelSeen(TOWER_TACK_TOWER, UPGRADE_PATH_A), 2);
    EXPECT_TRUE(Profile().IsTowerUnlockViewed("LOC_TackTower_TOWER"));
}

TEST_F(ProfileStorage, AProAgentThatWasNotEarnedLoadsAsAPlainOne)
{
    // With the tower levels emptied nothing proves that the agent went Pro, so 2 plain and 3 Pro
    // ones become 5 plain ones, and the unknown type is dropped. While the special runs, the same
    // file gives 5 Pro ones.
    Write("Profile.save", FullProfileWith(R"({"Levels": {"Towers": []}, "Items": {"TowerInventory": [
        {"Type": "Pontoon", "Amount": 2}, {"Type": "PontoonPro", "Amount": 3}, {"Type": "Nobody", "Amount": 1}]}})"));
    ASSERT_TRUE(Profile().Load(&m_files));
    EXPECT_EQ(Profile().TowerInventory, (std::map<uint64_t, uint32_t>{{TOWER_PONTOON, 5}}));
    EXPECT_TRUE(Profile().HasAgentsInInventory());

    CSpecialsManager::GetInstance().AddSpecial(SPECIAL_PRO_AGENT, {});
    ASSERT_TRUE(Profile().Load(&m_files));
    EXPECT_EQ(Profile().TowerInventory, (std::map<uint64_t, uint32_t>{{TOWER_PONTOON_PRO, 5}}));
}

// Save() writes at most once per second of the wall clock. A refused save stays pending, and a
// retry does nothing until the clock has moved on. When it is then written, the file of the first
// save becomes OldProfile.save.
TEST_F(ProfileStorage, ASecondSaveInOneSecondIsMadeUpInTheNext)
{
    SaveTokens(1);
    Profile().Tokens = 2;
    EXPECT_FALSE(Profile().Save(&m_files));
    Profile().RetryPendingSave(&m_files);
    EXPECT_EQ(SaveTrials::ReadJson(m_files, "Profile.save")["Items"]["Tokens"], 1);

    ++g_GameTime.wallClock;
    Profile().RetryPendingSave(&m_files);
    EXPECT_FALSE(Profile().SavePending);
    EXPECT_EQ(SaveTrials::ReadJson(m_files, "Profile.save")["Items"]["Tokens"], 2);
    EXPECT_EQ(SaveTrials::ReadJson(m_files, "Profile.save")["DateTime"], g_GameTime.wallClock);
    EXPECT_EQ(SaveTrials::ReadJson(m_files, "OldProfile.save")["Items"]["Tokens"], 1);
}

TEST_F(ProfileStorage, ADamagedFileGivesWayToThePreviousOne)
{
    // An empty file, one without a required member and one with text in place of a number.
    for (const std::string& damaged : {std::string(), FullProfileWith(R"({"Chest": {"DaysInRow": null}})"),
                                       FullProfileWith(R"({"Timers": {"OfflineTimer": "late"}})")})
    {
        // Two saves are needed so that the first, with 1 token, ends up in OldProfile.save. That
        // is the one that has to step in, and it is also copied back over the damaged file.
        SaveTokens(1);
        SaveTokens(2);
        Write("Profile.save", damaged);
        Restart();
        EXPECT_EQ(Profile().Tokens, 1u);
        EXPECT_EQ(Profile().Rank, 1u) << "nothing of the damaged file stays";
        EXPECT_EQ(Read("Profile.save"), Read("OldProfile.save"));
    }
}

TEST_F(ProfileStorage, RefusedFilesArePutAsideBeforeAnythingOverwritesThem)
{
    const std::array<std::string, 3> cases[] = {
        {FullProfileWith(R"({"Version": {"Profile": [2, 0, 0]}})"), c_fullProfile, "Refused"},
        {"cut", "cut too", "Refused2"}}; // the copies before stay
    for (const auto& [main, old, prefix] : cases)
    {
        Write("Profile.save", main);
        Write("OldProfile.save", old);
        Restart();
        EXPECT_TRUE(Profile().NewProfile);
        EXPECT_TRUE(Profile().HasRefusedFiles());
        EXPECT_TRUE(Profile().IsTowerUnlocked(TOWER_DIRU_RIDAZE));
        {
            // As long as the refused files cannot be put aside, the save has to fail, because it
            // would destroy them.
            const CTightDisk full(2);
            EXPECT_FALSE(Profile().SaveNow(&m_files));
            EXPECT_TRUE(Profile().HasFailedToSave());
        }
        SaveTokens(1);
        // The second save pushes the first into OldProfile.save, so by now both of the original
        // files have been replaced.
        SaveTokens(2);
        EXPECT_EQ(Read(prefix + "Profile.save"), main);
        EXPECT_EQ(Read(prefix + "OldProfile.save"), old);
        Restart();
        EXPECT_FALSE(Profile().HasRefusedFiles());
        EXPECT_EQ(Profile().Tokens, 2u);
    }
}

TEST_F(ProfileStorage, WhatCannotBeOpenedIsNeverWrittenOver)
{
    SaveTokens(1);
    SaveTokens(2);
    SaveTrials::MakeUnreadable(m_files, "Profile.save");
    Restart();
    EXPECT_EQ(Profile().Tokens, 1u);
    EXPECT_FALSE(Profile().HasRefusedFiles()) << "the copy before stepped in";
    EXPECT_TRUE(SaveTrials::IsUnreadable(m_files, "RefusedProfile.save"));

    // This time neither file can be read, so no copy steps in and the profile starts with refused
    // files.
    SaveTrials::MakeUnreadable(m_files, "Profile.save");
    SaveTrials::MakeUnreadable(m_files, "OldProfile.save");
    Restart();
    EXPECT_TRUE(Profile().HasRefusedFiles());
    SaveTrials::SStubbornFiles stubborn;
    // A file that can be neither read nor moved stays where it is, and the save fails.
    EXPECT_FALSE(Profile().SaveNow(&stubborn));
    EXPECT_TRUE(Profile().HasFailedToSave());
    EXPECT_TRUE(SaveTrials::IsUnreadable(m_files, "Profile.save"));
    SaveTokens(3);
    SaveTokens(4);
    // The name RefusedProfile.save is taken since the first part of the test, so this copy gets a
    // number. The old file is put aside for the first time and needs none.
    EXPECT_TRUE(SaveTrials::IsUnreadable(m_files, "Refused2Profile.save"));
    EXPECT_TRUE(SaveTrials::IsUnreadable(m_files, "RefusedOldProfile.save"));
    Restart();
    EXPECT_EQ(Profile().Tokens, 4u);
}

TEST_F(ProfileStorage, ProgressOutlivesTheReloadOnAFullDisk)
{
    SaveTokens(1);
    {
        const CTightDisk full(100);
        // Without a new second Save() would be put off by the clock and never meet the full disk.
        ++g_GameTime.wallClock;
        Profile().Tokens = 2;
        Profile().Save(&m_files);
        // Loading now would bring back the file with 1 token, so it is refused while the newer
        // progress can't be written. The 2 tokens stay in memory until FinishSaving() finds room.
        EXPECT_FALSE(Profile().Load(&m_files));
    }
    EXPECT_EQ(Profile().Tokens, 2u);
    EXPECT_EQ(SaveTrials::ReadJson(m_files, "Profile.save")["Items"]["Tokens"], 1);
    EXPECT_TRUE(Profile().FinishSaving(&m_files));
    Restart();
    EXPECT_EQ(Profile().Tokens, 2u);
}

TEST_F(ProfileStorage, OnlyAWholeCloudCopyReplacesTheProfile)
{
    SSteamPlayer player(1);
    CSteamCloud cloud(&m_files, player.client.get());
    cloud.Init("CloudSave");
    m_systems->cloudSave = &cloud;
    Profile().Rank = 10;
    // The server clock runs in milliseconds, the wall clock in seconds.
    g_GameTime.serverClock = g_GameTime.wallClock * 1000;
    EXPECT_TRUE(Profile().ShouldShowCloudSavePrompt("CloudPrompt"));

    SaveTokens(1);
    Profile().Tokens = 2;
    Profile().PaidOrders = {{"17", "pwarrankup"}};
    // The upload carries the 2 tokens from memory even though the file on disk, saved in the same
    // second, still has 1.
    Profile().UploadToCloud(); // in the same second
    cloud.Update();
    EXPECT_FALSE(Profile().ShouldShowCloudSavePrompt("CloudPrompt"));
    EXPECT_EQ(Profile().LastCloudSavePromptTime, g_GameTime.wallClock);
    SaveTokens(3);
    const std::string copy = Read("CloudSave");
    // Half a copy is refused as a whole, and the profile keeps its 3 tokens.
    Write("CloudSave", copy.substr(0, copy.size() / 2));
    EXPECT_FALSE(Profile().RestoreFromCloud(true));
    EXPECT_EQ(Profile().Tokens, 3u);

    Write("CloudSave", copy);
    // The cloud copy knows order 17 only. Restoring it brings back its 2 tokens but must not
    // forget order 18, or a paid order would be lost from the record.
    Profile().PaidOrders.emplace_back("18", "pwarrankup"); // since then
    Profile().RestoreFromCloud(true);
    Restart();
    EXPECT_EQ(Profile().Tokens, 2u);
    EXPECT_EQ(Profile().PaidOrders.size(), 2u);
}

TEST_F(ProfileStorage, AKillDuringASaveLosesThatSaveAtMost)
{
    std::mt19937 random(1);
    for (int trial = SaveTrials::Count(10); trial > 0; --trial)
    {
        const int32_t finished = SaveTrials::KillWhileSaving(static_cast<int32_t>(Profile().Tokens), random,
                                                             [this](int32_t number)
                                                             {
                                                                 Profile().Tokens = static_cast<uint64_t>(number);
                                                                 return Profile().SaveNow(&m_files);
                                                             });
        ASSERT_GT(finished, 0);
        ASSERT_TRUE(Profile().Load(&m_files));
        // The subtraction is unsigned: 0 or 1 passes, while a profile older than the last finished
        // save wraps round to a huge number and fails.
        ASSERT_LE(Profile().Tokens - static_cast<uint64_t>(finished), 1u);
    }
}

// Whatever the damage, the player must end up with a profile that can be used and saved, and a
// main file that was not loaded must have been kept unchanged.
TEST_F(ProfileStorage, NoDamageKeepsTheProfileFromLoadingAndSaving)
{
    std::mt19937 random(2);
    const JsonValue whole = JsonValue::parse(c_fullProfile);
    for (int trial = SaveTrials::Count(40); trial > 0; --trial)
    {
        const std::string damaged = SaveTrials::Damage(whole, random);
        Write("Profile.save", damaged);
        // Written anew in each trial, since the save and the deletion below change what stands
        // there.
        Write("OldProfile.save", c_fullProfile);
        m_files.FileDelete("RefusedProfile.save", m_files.m_document);
        const bool loaded = Profile().Load(&m_files);
        Profile().AddXP(1000.0f);
        Profile().RefreshDailyChallenge();
        ASSERT_TRUE(Profile().SaveNow(&m_files));
        ASSERT_TRUE(loaded || Read("RefusedProfile.save") == damaged) << damaged;
        // Without the copy before, the last load can be served only by the file just saved.
        m_files.FileDelete("OldProfile.save", m_files.m_document);
        ASSERT_TRUE(Profile().Load(&m_files)) << damaged;
    }
}
