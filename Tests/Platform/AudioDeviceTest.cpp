#include "Platform/audio_device.h"

#include "Platform/clock.h"

#include <gtest/gtest.h>

#include <cstdlib>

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
