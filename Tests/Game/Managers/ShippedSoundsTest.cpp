#include "Framework/Audio/WaveBank.h"
#include "Framework/Audio/WaveFile.h"
#include "Framework/Audio/WinSoundManager.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/SoundRecorder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

namespace
{
class CCountingSounds : public WinSoundManager
{
public:
    CCountingSounds() : WinSoundManager(nullptr) {}
    void Play(int32_t id) override
    {
        ++m_plays;
        WinSoundManager::Play(id);
    }
    int m_plays = 0;
};

int GetSample(const CWaveFile& sound, size_t byte)
{
    return static_cast<int16_t>(sound.GetData()[byte] | sound.GetData()[byte + 1] << 8);
}

int LoudestSample(const CWaveFile& sound, size_t firstByte)
{
    int loudest = 0;
    for (size_t i = firstByte & ~size_t{1}; i + 1 < sound.GetSize(); i += 2)
        loudest = std::max(loudest, std::abs(GetSample(sound, i)));
    return loudest;
}
} // namespace

TEST(ShippedSounds, EveryEffectOfTheCodeHasOne)
{
    std::filesystem::create_directory("Assets");
    std::filesystem::create_directory_symlink(GetSourceFolder() + "/Assets/JSON", "Assets/JSON");
    std::filesystem::create_directory_symlink(GetBuildFolder() + "/run/Assets/Audio", "Assets/Audio");
    CSoundRecorder recorder;
    CCountingSounds sounds;
    ASSERT_TRUE(sounds.Load());
    WinFileIO fileIO;
    IBasePointers services;
    services.fileIO = &fileIO;
    services.soundManager = &sounds;
    CGameSystemPointers systems(services);

    CLogCapture log;
    g_GameTime.totalTime = 100.0;
    C_GameSFXManager& manager = C_GameSFXManager::GetInstance();
    manager.Init(&systems);
    manager.LoadSounds(C_GameSFXManager::TABLE_GAME);
    for (int sound = 0; sound < SOUND_COUNT; ++sound)
    {
        manager.Play(static_cast<eGameSound>(sound));
        EXPECT_EQ(sounds.m_plays, sound + 1);
    }
    EXPECT_EQ(log.m_lines, std::vector<std::string>());
    manager.Shutdown();
}

// Room for others to sound at the same time, no resampling while the game runs, no click where an effect ends or a tune
// starts again.
TEST(ShippedSounds, AreMixedToPlayTogether)
{
    const std::string tunes = GetBuildFolder() + "/tunes";
    for (const std::string& folder : {GetBuildFolder() + "/run/Assets/Audio", tunes})
        for (const auto& file : std::filesystem::directory_iterator(folder))
        {
            if (file.path().extension() != ".wav")
                continue;
            CWaveFile sound;
            ASSERT_TRUE(sound.Open(file.path())) << file;
            EXPECT_EQ(sound.GetFormat().samplesPerSecond, 48000u) << file;
            EXPECT_EQ(sound.GetFormat().bitsPerSample, 16) << file;
            EXPECT_LT(LoudestSample(sound, 0), 20000) << file;
            EXPECT_LT(LoudestSample(sound, sound.GetSize() - 40), 100) << file;
            EXPECT_LT(std::abs(GetSample(sound, 0)), folder == tunes ? 100 : 20000) << file;
        }

    CWaveBankReader bank;
    ASSERT_EQ(bank.Open(GetBuildFolder() + "/run/Assets/Audio/WaveBank.xwb"), 0);
    EXPECT_TRUE(bank.HasEntry("main"));
}
