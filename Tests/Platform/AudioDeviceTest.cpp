#include "Platform/audio_device.h"

#include "Platform/clock.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

// As when the display goes away: its library calls exit().
TEST(AudioDeviceDeathTest, PlaysOnUntilTheProcessHasEnded)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a process that has not opened the device before
    const auto exitWhilePlaying = []
    {
        std::atexit([] { SleepSeconds(0.1); }); // runs after what is destroyed at the end
        AudioDevice device;
        if (!device.Open())
            std::exit(2);
        const WaveFormat format = {WaveFormat::c_pcm, 1, 8000, 8000, 1, 8, 0, {}};
        const std::vector<uint8_t> second(8000, 128);
        const auto voice = device.CreateVoice(format, nullptr);
        voice->Submit(second.data(), second.size(), true);
        voice->Start();
        std::exit(0);
    };
    EXPECT_EXIT(exitWhilePlaying(), testing::ExitedWithCode(0), "");
}

// The driver that writes into a file loses its device when the disk is full.
TEST(AudioDeviceDeathTest, IsHeardAgainWhenTheOutputIsBack)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // the driver is chosen by the process's environment
    const auto loseAndFind = []
    {
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", "/dev/full", 1);
        AudioDevice device;
        const WaveFormat format = {WaveFormat::c_pcm, 1, 8000, 8000, 1, 8, 0, {}};
        const std::vector<uint8_t> sound(800, 128);
        if (!device.Open())
            std::exit(2);
        setenv("SDL_DISKAUDIOFILE", "no folder/heard.raw", 1);
        while (device.KeepOpen())
            SleepSeconds(0.001);
        const auto voice = device.CreateVoice(format, nullptr);
        voice->Submit(sound.data(), sound.size(), true);
        voice->Start();
        while (voice->QueuedBuffers() > 0) // it ends unheard
            device.KeepOpen();
        setenv("SDL_DISKAUDIOFILE", "heard.raw", 1);
        while (!device.KeepOpen())
            SleepSeconds(0.001);
        while (std::filesystem::file_size("heard.raw") == 0)
            SleepSeconds(0.001);
        std::exit(device.KeepOpen() ? 0 : 3);
    };
    EXPECT_EXIT(loseAndFind(), testing::ExitedWithCode(0), "");
}
