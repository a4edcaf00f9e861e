/*
 * Drives the music manager frame by frame against a silent player that writes down what starts and
 * stops. Fades take many frames, so the tests run a number of them and then compare that diary.
 */
#include "Game/Managers/GameMusicManager.h"

#include "Framework/Audio/WinMusicManager.h"
#include "Game/Managers/GameSystemPointers.h"

#include <gtest/gtest.h>

#include <algorithm>

class CSilentMusic : public WinMusicManager
{
public:
    CSilentMusic() : WinMusicManager(nullptr) {}

    void LoadFile(const std::string&, const std::string&) override {}
    void UnloadFile(const std::string& name) override { Stop(name); }
    void Play(const std::string& name, bool) override
    {
        m_diary += "+" + name;
        m_streams = 1;
    }
    // Stopping twice is written down once, because the stream count is already 0.
    void Stop(const std::string& name) override
    {
        if (m_streams == 0)
            return;
        m_diary += "-" + name;
        m_streams = 0;
    }
    void SetVolume(float volume) override { m_volume = volume; }

    std::string m_diary;
    float m_volume = 0.0f;
};

TEST(GameMusicManager, FadesBetweenTracksAndIntoSilence)
{
    CSilentMusic music;
    CGameSystemPointers systems{IBasePointers{}};
    systems.musicManager = &music;
    C_GameMusicManager& manager = C_GameMusicManager::GetInstance();
    manager.Init(&systems);
    const auto run = [&](int frames)
    {
        for (; frames > 0; frames--)
            manager.Update(1.0f); // counts as 0.05 s
        // Handing out the diary also clears it, so each run shows its own events.
        return std::exchange(music.m_diary, "");
    };

    manager.PlayTrack("main");
    EXPECT_EQ(run(9), "");
    EXPECT_EQ(run(25), "+main");
    EXPECT_FLOAT_EQ(music.m_volume, 0.75f);

    manager.PlayTrack("meadow");
    EXPECT_EQ(run(5), "");
    manager.PlayTrack("pond"); // takes the other's place
    // Meadow was replaced during the fade-out of main and is not started at all.
    EXPECT_EQ(run(40), "-main+pond");

    manager.SetMaxVolume(0.25f);
    run(20);
    // The volume settles at three quarters of the maximum: 0.25 x 0.75 = 0.1875.
    EXPECT_FLOAT_EQ(music.m_volume, 0.1875f);
    manager.SetMaxVolume(1.0f);
    run(20);

    // Doubled calls must still give one stop and one start.
    manager.SuspendMusic();
    manager.SuspendMusic();
    EXPECT_EQ(run(22), "-pond");
    manager.ResumeMusic();
    manager.ResumeMusic();
    EXPECT_EQ(run(22), "+pond");

    manager.SetEnabled(false);
    EXPECT_EQ(run(22), "-pond");
    manager.PlayTrack("main"); // nothing to fade out
    EXPECT_EQ(run(1), "");
    manager.SetEnabled(true);
    EXPECT_EQ(run(1), "+main");
    // The manager is a singleton and was given the address of a local, so it is shut down before
    // that goes.
    manager.Shutdown();
}
