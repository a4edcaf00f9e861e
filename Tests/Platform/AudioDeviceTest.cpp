#include "Platform/audio_device.h"

#include "Platform/clock.h"
#include "Platform/sdl_window.h"
#include "Tests/Support/TightDisk.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace
{

// A process of its own starts where its parent did, and not in the test's folder.
void EnterTestFolder()
{
    std::filesystem::current_path(std::getenv("XDG_DATA_HOME"));
}

} // namespace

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
    if (IsOnTopOfSdl3())
        GTEST_SKIP() << "On top of SDL 3, a lost device is never reported";
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // the driver is chosen by the process's environment
    const auto loseAndFind = []
    {
        EnterTestFolder();
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", "output/heard.raw", 1);
        std::filesystem::create_directory("output");
        AudioDevice device;
        const WaveFormat format = {WaveFormat::c_pcm, 1, 8000, 8000, 1, 8, 0, {}};
        const std::vector<uint8_t> sound(800, 128);
        {
            const CTightDisk disk(4096);
            if (!device.Open())
                std::exit(2);
            std::filesystem::remove_all("output");
            while (device.KeepOpen())
                SleepSeconds(0.001);
        }
        const auto voice = device.CreateVoice(format, nullptr);
        voice->Submit(sound.data(), sound.size(), true);
        voice->Start();
        while (voice->QueuedBuffers() > 0) // it ends unheard
            device.KeepOpen();
        std::filesystem::create_directory("output");
        while (!device.KeepOpen())
            SleepSeconds(0.001);
        while (std::filesystem::file_size("output/heard.raw") == 0)
            SleepSeconds(0.001);
        std::exit(device.KeepOpen() ? 0 : 3);
    };
    EXPECT_EXIT(loseAndFind(), testing::ExitedWithCode(0), "");
}

TEST(AudioDeviceDeathTest, WaitsForNoServerThatIsSilent)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto playUnheard = []
    {
        EnterTestFolder();
        const int server = socket(AF_UNIX, SOCK_STREAM, 0);
        const sockaddr_un address = {AF_UNIX, "server"};
        if (bind(server, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) != 0 || listen(server, 8) != 0)
            std::exit(2);
        setenv("SDL_AUDIODRIVER", "pulseaudio", 1);
        setenv("PULSE_SERVER", "unix:server", 1);
        setenv("XDG_CONFIG_HOME", std::getenv("XDG_DATA_HOME"), 1); // where its library leaves a cookie
        alarm(20);                                                  // the server's library gives up after 30 seconds
        AudioDevice device;
        if (!device.Open() || device.KeepOpen())
            std::exit(3);
        device.Close();
        std::exit(0);
    };
    EXPECT_EXIT(playUnheard(), testing::ExitedWithCode(0), "");
}
