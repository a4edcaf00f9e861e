/*
 * Plays wave files through the Windows sound manager and examines what a recorder heard, sample by
 * sample. The fixture writes a 48 kHz mono tone and loads the manager; two of the tests play
 * sounds, wait for them to end and take the recording from Finish(), the third looks only at the
 * manager's answers. The recording holds floats in left and right pairs, so one frame is two
 * entries.
 */
#include "Framework/Audio/WinSoundManager.h"

#include "Tests/Support/LogCapture.h"
#include "Tests/Support/SoundRecorder.h"
#include "Tests/Support/TestSounds.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <thread>

namespace
{
class WinSoundManagerTest : public testing::Test
{
protected:
    void SetUp() override
    {
        std::filesystem::create_directories("Assets/Audio");
        SaveSound("tone.wav", TestSounds::Pcm(1, 48000), TestSounds::Bytes(m_tone));
        ASSERT_TRUE(m_manager.Load());
    }

    static void SaveSound(const std::string& name, const WaveFormat& format, const std::vector<uint8_t>& data)
    {
        TestSounds::Save("Assets/Audio/" + name, TestSounds::WaveFile(format, data));
    }

    void PlayOut(int32_t id)
    {
        while (m_manager.IsPlaying(id))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    // Ends the manager's work before the samples are read. No sound can be loaded after that, so a
    // test calls this last.
    std::vector<float> Finish()
    {
        m_manager.Unload();
        return m_recorder.GetSamples();
    }

    const std::vector<int16_t> m_tone = TestSounds::Tone(9000, 1);
    // Declared ahead of the manager, so it is built first and outlives it.
    CSoundRecorder m_recorder;
    WinSoundManager m_manager{nullptr};
};
} // namespace

TEST_F(WinSoundManagerTest, PlaysOfOneSoundOverlapAndAddUp)
{
    const CSoundManager::s_Sound* sound = m_manager.LoadSound("tone", "tone.wav");
    ASSERT_TRUE(sound);
    // The starts are about 3 ms apart, so the copies overlap if the tone lasts longer than that.
    for (int i = 0; i < 3; ++i)
    {
        m_manager.Play(sound->playId);
        std::this_thread::sleep_for(std::chrono::milliseconds(3));
    }
    PlayOut(sound->id);
    m_manager.Play(sound->playId); // with a voice that has played before
    PlayOut(sound->id);

    // Takes a copy away wherever something begins: nothing may remain.
    std::vector<float> heard = Finish();
    int copies = 0;
    for (size_t i = 0; i + 2 * m_tone.size() <= heard.size();)
    {
        if (heard[i] == 0.0f)
        {
            i += 2;
            continue;
        }
        // Four plays were made. A fifth start means that the remainder is no whole copy, and
        // stopping here keeps the loop from subtracting for ever.
        ASSERT_LT(copies, 4) << "at frame " << i / 2;
        ++copies;
        // i stays where it is: if two copies begin at the same frame, the next turn finds a
        // remainder and takes the second one away. 16-bit samples divided by 32768 are exact in a
        // float, and so are sums of a few of them, hence the strict comparison with 0.0f.
        for (size_t k = 0; k < m_tone.size(); ++k)
            for (size_t side = 0; side < 2; ++side)
                heard[i + 2 * k + side] -= static_cast<float>(m_tone[k]) / 32768.0f;
    }
    EXPECT_EQ(copies, 4);
    EXPECT_EQ(std::ranges::count(heard, 0.0f), std::ssize(heard));
}

TEST_F(WinSoundManagerTest, SoundsOfOtherRatesKeepTheirPitchAndLength)
{
    std::vector<uint8_t> tone; // 441 Hz for half a second
    // 8-bit wave samples are unsigned around 128, and the extra 0.5 makes the cast round. 22050 /
    // 441 gives 50 samples to a period.
    for (int i = 0; i < 11025; ++i)
        tone.push_back(static_cast<uint8_t>(128.5 + 100 * std::sin(i * 441 * 2 * M_PI / 22050)));
    SaveSound("slow.wav", TestSounds::Pcm(1, 22050, 8), tone);
    const CSoundManager::s_Sound* sound = m_manager.LoadSound("slow", "slow.wav");
    m_manager.Play(sound->playId);
    PlayOut(sound->id);

    const std::vector<float> heard = Finish();
    int periods = 0;
    size_t first = heard.size();
    size_t last = 0;
    // Looks at the left side only and counts a period where the wave rises through zero. 11025
    // samples at 22050 Hz become 24000 frames at 48000 Hz, with about 220 periods.
    for (size_t i = 2; i < heard.size(); i += 2)
    {
        periods += heard[i - 2] <= 0.0f && heard[i] > 0.0f;
        if (std::abs(heard[i]) > 0.05f)
        {
            first = std::min(first, i / 2);
            last = i / 2;
        }
    }
    EXPECT_NEAR(static_cast<double>(last - first), 24000, 100);
    EXPECT_NEAR(periods, 220, 2);
}

TEST_F(WinSoundManagerTest, StopSilencesAndUnloadForgets)
{
    // A second load takes the name over; the first is still known by its handle.
    CSoundManager::s_Sound* first = m_manager.LoadSound("tone", "tone.wav");
    CSoundManager::s_Sound* second = m_manager.LoadSound("tone", "tone.wav");
    ASSERT_NE(first->id, second->id);
    const int32_t firstId = first->id;
    m_manager.Play(first->playId);
    m_manager.Play(first->playId);
    EXPECT_TRUE(m_manager.IsPlaying(firstId));
    EXPECT_FALSE(m_manager.IsPlaying(second->id));
    m_manager.Stop(firstId);
    EXPECT_FALSE(m_manager.IsPlaying(firstId));

    m_manager.Play(firstId);
    EXPECT_TRUE(m_manager.UnloadSound(first));
    EXPECT_FALSE(m_manager.IsPlaying(firstId));
    // The id of an unloaded sound must be tolerated here.
    m_manager.Play(firstId);
    m_manager.Stop(firstId);
    EXPECT_TRUE(m_manager.UnloadSound("tone"));
    EXPECT_FALSE(m_manager.UnloadSound("tone"));
    EXPECT_FALSE(m_manager.UnloadSound(nullptr));

    CLogCapture log;
    EXPECT_FALSE(m_manager.LoadSound("none", "none.wav"));
    EXPECT_TRUE(log.Has("Failed reading WAV file: (Assets/Audio/none.wav)"));
    m_manager.Unload();
    EXPECT_FALSE(m_manager.LoadSound("tone", "tone.wav"));
}
