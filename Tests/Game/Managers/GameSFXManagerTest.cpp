/*
 * Checks how the sound manager swaps its tables, limits repeated sounds and copes with broken
 * entries. A silent player writes down each start as +, stop as - and unload as x, followed by the
 * sound's id. The global table stays loaded while the menu and game tables replace each other.
 */
#include "Game/Managers/GameSFXManager.h"

#include "Framework/Audio/WinSoundManager.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

#include <memory>
#include <utility>

// Files whose name starts with a digit load; the digit is the sound's id.
class CSilentSounds : public WinSoundManager
{
public:
    CSilentSounds() : WinSoundManager(nullptr) {}

    s_Sound* LoadSound(const std::string&, const std::string& file) override
    {
        if (file[0] < '0' || file[0] > '9')
            return nullptr;
        // Held by pointer so that the handles given out stay valid while the vector grows.
        m_handles.push_back(std::make_unique<s_Sound>(s_Sound{file[0] - '0', file[0] - '0'}));
        return m_handles.back().get();
    }
    bool UnloadSound(s_Sound* sound) override
    {
        m_diary += "x" + std::to_string(sound->id);
        return true;
    }
    void Play(int32_t id) override { m_diary += "+" + std::to_string(id); }
    void Stop(int32_t id) override { m_diary += "-" + std::to_string(id); }

    std::string m_diary;

private:
    std::vector<std::unique_ptr<s_Sound>> m_handles;
};

TEST(GameSFXManager, TablesTakeTurnsAndBurstsAreHeardOnce)
{
    // An entry is a name, the shortest time between two plays in seconds, and its files.
    WriteTestFile("Assets/JSON/Audio/global.json", R"({"SFX": [["TAP", 0, ["1.wav"]], ["EMPTY", 0, []]]})");
    WriteTestFile("Assets/JSON/Audio/menu_sfx.json", R"({"SFX": [["CHEST", 0, ["2.wav"]]]})");
    WriteTestFile("Assets/JSON/Audio/game_sfx.json",
                  R"({"SFX": [["POPS", 0.1, ["3.wav"]], ["BUY", 0, ["missing.wav"]], ["broken"], ["SELL", 0, []]]})");
    CSilentSounds sounds;
    WinFileIO fileIO;
    IBasePointers services;
    services.fileIO = &fileIO;
    services.soundManager = &sounds;
    CGameSystemPointers systems(services);
    const auto heard = [&] { return std::exchange(sounds.m_diary, ""); };

    g_GameTime.totalTime = 100.0;
    C_GameSFXManager& manager = C_GameSFXManager::GetInstance();
    manager.Init(&systems);
    for (const eGameSound sound : {SOUND_TAP, SOUND_CHEST, SOUND_POPS})
        manager.Play(sound);
    manager.Play(manager.GetSoundID("EMPTY"));
    // POPS is not heard because the game table is not loaded yet, and EMPTY has no file to play.
    EXPECT_EQ(heard(), "+1+2");

    CLogCapture log;
    manager.LoadSounds(C_GameSFXManager::TABLE_GAME);
    EXPECT_EQ(heard(), "x2");
    EXPECT_EQ(manager.GetSoundID("CHEST"), -1);
    EXPECT_EQ(manager.GetSoundID("SELL"), -1); // behind the broken entry
    EXPECT_TRUE(log.Has("game_sfx.json end early"));
    // Twelve frames span less than 0.2 s, so with a gap of 0.1 s two of the twelve plays are
    // heard.
    for (int frame = 0; frame < 12; frame++, g_GameTime.totalTime += 1.0 / 60.0)
        manager.Play(SOUND_POPS);
    EXPECT_EQ(heard(), "+3+3");
    manager.Play(SOUND_BUY);
    EXPECT_TRUE(log.Has("Playing SFX that should exist"));

    manager.SetEnabled(false);
    // Sound 2 is missing here because it was unloaded with the menu table.
    EXPECT_EQ(heard(), "-1-3");
    manager.Play(SOUND_TAP);
    EXPECT_EQ(heard(), "");
    // The singleton must let go of systems and sounds, which are locals of this test.
    manager.Shutdown();
}
