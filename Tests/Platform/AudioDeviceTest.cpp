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
        std::exit(device.Open() ? 0 : 2);
    };
    EXPECT_EXIT(exitWhilePlaying(), testing::ExitedWithCode(0), "");
}
