/*
 * Plays tracks from a wave bank through the music manager and compares what a recording device
 * heard with the tune that went in. The bank holds the tune twice, as plain samples and packed as
 * ADPCM by a small encoder written here. Playing goes on in the background, so the tests start a
 * track, wait until the manager reports silence, unload, and only then compare. The last test
 * mixes music and sounds in a random order.
 */
#include "Framework/Audio/WinMusicManager.h"

#include "Framework/Audio/WaveBank.h"
#include "Framework/Audio/WaveBankWriter.h"
#include "Framework/Audio/WinSoundManager.h"
#include "Framework/IO/WinFileIO.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/SoundRecorder.h"
#include "Tests/Support/TestSounds.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <random>
#include <thread>

namespace
{
// Packs samples into ADPCM blocks, choosing the simplest rule throughout.
std::vector<uint8_t> EncodeAdpcm(const std::vector<int16_t>& samples, const WaveFormat& format)
{
    // Factors in 256ths for the next step, indexed by the lowest four bits of the code: 0 to 7
    // come first, then -8 to -1. Small codes shrink the step to nine tenths, -8 triples it.
    static constexpr int c_growth[] = {230, 230, 230, 230, 307, 409, 512, 614, 768, 614, 512, 409, 307, 230, 230, 230};
    const int channels = format.channels;
    const size_t blockSamples = size_t{format.samplesPerBlock} * channels;
    std::vector<uint8_t> bytes;
    // Only whole blocks are written; samples left over at the end are dropped.
    for (size_t start = 0; start + blockSamples <= samples.size(); start += blockSamples)
    {
        const int16_t* block = &samples[start];
        int step[2] = {500, 500};
        // The second sample of each channel. The first two go into the block's header as they are,
        // and coding goes on from the second.
        int last[2] = {block[channels], block[2 * channels - 1]};
        const auto put16 = [&](int value)
        {
            bytes.push_back(static_cast<uint8_t>(value));
            bytes.push_back(static_cast<uint8_t>(value >> 8));
        };
        // The header takes 7 bytes per channel: the number of the coefficient pair, the step, the
        // newer sample and the older one. For stereo that is 14 bytes, and 252 codes of half a
        // byte make 126 more, 140 in all.
        bytes.insert(bytes.end(), channels, 0);
        for (int c = 0; c < channels; ++c)
            put16(step[c]);
        for (int c = 0; c < channels; ++c)
            put16(last[c]);
        for (int c = 0; c < channels; ++c)
            put16(block[c]);
        for (size_t i = 2 * channels; i < blockSamples; ++i)
        {
            const int c = static_cast<int>(i) % channels;
            // Half a step is added to round. With a step of 500 and a difference of 1200 this is
            // 1450 / 500 = 2; the value rises by 1000 and the next step is 500 * 230 / 256 = 449.
            const int code = std::clamp((block[i] - last[c] + step[c] / 2) / step[c], -8, 7);
            // Follows the value the decoder will arrive at, not the true sample; otherwise the
            // errors would add up over the block.
            last[c] = std::clamp(last[c] + code * step[c], -32768, 32767);
            step[c] = std::max(16, step[c] * c_growth[code & 15] / 256);
            // The first code of a pair goes into the upper half of the byte, the second into the
            // lower. The loop starts at an even number, so a byte is there before back() is used.
            if (i % 2 == 0)
                bytes.push_back(static_cast<uint8_t>(code << 4));
            else
                bytes.back() |= code & 15;
        }
    }
    return bytes;
}

WaveFormat Adpcm()
{
    WaveFormat format;
    format.formatTag = WaveFormat::c_adpcm;
    format.channels = 2;
    format.samplesPerSecond = 48000;
    format.bitsPerSample = 4;
    format.blockAlign = 140;
    format.samplesPerBlock = 128;
    // 48000 samples at 140 bytes for every 128.
    format.averageBytesPerSecond = 52500;
    format.coefficients.assign(WaveBank::c_adpcmCoefficients.begin(), WaveBank::c_adpcmCoefficients.end());
    return format;
}

class WinMusicManagerTest : public testing::Test
{
protected:
    void SetUp() override
    {
        TestSounds::Save("pcm.wav", TestSounds::WaveFile(TestSounds::Pcm(2, 48000), TestSounds::Bytes(m_tune)));
        TestSounds::Save("adpcm.wav", TestSounds::WaveFile(Adpcm(), EncodeAdpcm(m_tune, Adpcm())));
        CWaveFile pcm;
        CWaveFile adpcm;
        ASSERT_TRUE(pcm.Open("pcm.wav") && adpcm.Open("adpcm.wav"));
        CWaveBankWriter writer;
        ASSERT_TRUE(writer.Add("main", pcm) && writer.Add("other", adpcm) && writer.Write("bank.xwb"));
        m_manager.Load();
        m_manager.LoadBank("bank.xwb");
    }

    void WaitForSilence()
    {
        while (m_manager.IsPlaying())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    // The device runs faster than life here, so that a busy machine leaves gaps: what was heard, without its silence.
    std::vector<float> Heard() const
    {
        std::vector<float> heard;
        // Left and right alternate. A pair is dropped only when both are zero, so the comparisons
        // of length hold only for a tune without such pairs.
        const std::vector<float> all = m_recorder.GetSamples();
        for (size_t i = 0; i + 1 < all.size(); i += 2)
            if (all[i] != 0.0f || all[i + 1] != 0.0f)
                heard.insert(heard.end(), {all[i], all[i + 1]});
        return heard;
    }

    // The length is a multiple of a block's 128 samples, so the encoder drops nothing and the
    // packed track is as long as the plain one.
    const std::vector<int16_t> m_tune = TestSounds::Tone(128 * 700, 2); // five and a half pieces of the bank
    CSoundRecorder m_recorder;
    WinFileIO m_fileIO;
    // Declared last and so destroyed first, while the file access it points to still exists.
    WinMusicManager m_manager{&m_fileIO};
};
} // namespace

TEST_F(WinMusicManagerTest, ALoopRepeatsEverySample)
{
    // "main.mp3", "main" and "main.wav" all mean the same entry of the bank: the ending is not
    // looked at.
    m_manager.Play("main.mp3", true);
    m_manager.Play("main", false); // goes on as it is
    EXPECT_TRUE(m_manager.IsPlaying());
    // Three full rounds prove that the second Play, which asked for no loop, didn't end the first.
    while (Heard().size() < 3 * m_tune.size())
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    m_manager.Stop("main.wav");
    WaitForSilence();
    m_manager.Unload();

    const std::vector<float> heard = Heard();
    // The index wraps with the tune, so a sample lost or doubled where the loop closes shifts all
    // the rest and fails.
    for (size_t i = 0; i < heard.size(); ++i)
        ASSERT_EQ(heard[i], static_cast<float>(m_tune[i % m_tune.size()]) / 32768.0f) << "at " << i;
}

TEST_F(WinMusicManagerTest, PackedTracksSoundLikeTheirSource)
{
    m_manager.Play("other", false);
    WaitForSilence();
    m_manager.Unload();

    const std::vector<float> heard = Heard();
    ASSERT_EQ(heard.size(), m_tune.size());
    double error = 0.0;
    for (size_t i = 0; i < heard.size(); ++i)
        error += std::abs(heard[i] * 32768.0 - m_tune[i]);
    // Packing loses detail, so the samples can't be equal. They may be off by less than 300 of
    // 32768 on average.
    EXPECT_LT(error / static_cast<double>(heard.size()), 300);
}

TEST_F(WinMusicManagerTest, VolumeHoldsThroughMute)
{
    m_manager.Mute();
    // Set while muted: it must not make the track heard, and it must still hold after Unmute.
    m_manager.SetVolume(0.5f);
    m_manager.Play("main", false);
    WaitForSilence();
    EXPECT_TRUE(Heard().empty());
    m_manager.Unmute();
    m_manager.Play("main", false);
    WaitForSilence();
    m_manager.Unload();

    const std::vector<float> heard = Heard();
    ASSERT_EQ(heard.size(), m_tune.size());
    // Half the volume doubles the divisor from 32768 to 65536.
    EXPECT_EQ(heard[4000], static_cast<float>(m_tune[4000]) / 65536.0f);
}

TEST_F(WinMusicManagerTest, ABrokenBankLeavesSilence)
{
    CLogCapture log;
    m_manager.LoadBank("none.xwb");
    EXPECT_TRUE(log.Has("Failed to wavebank data (0X80070002)"));
    m_manager.LoadFile("main", "main");
    EXPECT_TRUE(log.Has("Wavebank is not ready to be used!"));
    // The bank loaded in SetUp has this track, yet it must not play: a failed load leaves no
    // usable bank behind.
    m_manager.Play("main", true);
    EXPECT_FALSE(m_manager.IsPlaying());

    // The tables are whole and the samples are missing.
    m_manager.LoadBank("bank.xwb");
    std::filesystem::resize_file("bank.xwb", 2048 + 100000);
    m_manager.Play("main", true);
    // Although the track was asked to loop, it has to end once its samples run out. If it didn't,
    // this wait would never return.
    WaitForSilence();
}

// What a player does in an hour, in a second: the sanitizers watch.
TEST_F(WinMusicManagerTest, SurvivesAnyOrderOfSteps)
{
    std::filesystem::create_directories("Assets/Audio");
    TestSounds::Save("Assets/Audio/pop.wav",
                     TestSounds::WaveFile(TestSounds::Pcm(1, 48000), TestSounds::Bytes(TestSounds::Tone(3000, 1))));
    TestSounds::Save("Assets/Audio/old.wav",
                     TestSounds::WaveFile(TestSounds::Pcm(1, 11025, 8), std::vector<uint8_t>(900, 90)));
    auto sounds = std::make_unique<WinSoundManager>(nullptr);
    sounds->Load();
    std::vector<CSoundManager::s_Sound*> loaded;
    // The fixed seed makes each run take the same steps, so a failure can be repeated.
    std::minstd_rand random(7);
    // Needs at least one loaded sound, as the remainder by zero is undefined. The loop sees to
    // that by loading one whenever the list is empty.
    const auto any = [&]() -> CSoundManager::s_Sound* { return loaded[random() % loaded.size()]; };
    // "none" is in no bank, so unknown names are played and stopped as well.
    const char* const tracks[] = {"main", "other", "none"};
    for (int step = 0; step < 1000; ++step)
    {
        if (loaded.empty() || random() % 12 == 0)
            loaded.push_back(sounds->LoadSound("sound", random() % 2 ? "pop.wav" : "old.wav"));
        const char* track = tracks[random() % 3];
        // Cases 0 to 12 are the rarer steps; the other 27 of 40 numbers play a sound.
        switch (random() % 40)
        {
        case 0:
            m_manager.LoadBank("bank.xwb");
            break;
        case 1:
            m_manager.Unload();
            m_manager.Load();
            // Loaded again, so that the tracks of the following steps have a bank to play from.
            m_manager.LoadBank("bank.xwb");
            break;
        case 2:
            sounds->Unload();
            sounds->Load();
            // Pointers from before the unload must not be picked by a later step.
            loaded.clear();
            break;
        case 3:
        case 4:
            m_manager.Stop(track);
            break;
        case 5:
        case 6:
        case 7:
            m_manager.Play(track, random() % 2 == 0);
            break;
        case 8:
            m_manager.SetVolume(0.1f * static_cast<float>(random() % 10));
            break;
        case 9:
        case 10:
        {
            CSoundManager::s_Sound* sound = any();
            EXPECT_TRUE(sounds->UnloadSound(sound));
            // Takes out every copy of the pointer, in case the same sound was loaded more than
            // once.
            std::erase(loaded, sound);
            break;
        }
        case 11:
        case 12:
            sounds->Stop(any()->id);
            break;
        default:
            // Play takes the playId, while Stop above takes the id.
            sounds->Play(any()->playId);
        }
    }
}
