/*
 * Gives a steady clock for measuring spans and a calendar clock that can be shifted for this
 * process alone. The start of the one and the boot time are fixed at their first use.
 */
#include "Platform/clock.h"

#include <atomic>
#include <chrono>
#include <ctime>
#include <thread>

double GetHighResolutionTime()
{
    using Clock = std::chrono::steady_clock;
    static const Clock::time_point s_start = Clock::now();
    return std::chrono::duration<double>(Clock::now() - s_start).count();
}

bool InitHighResolutionTime()
{
    // The first call sets the zero point.
    GetHighResolutionTime();
    return true;
}

uint64_t GetBootTimeMilliseconds()
{
    static const uint64_t s_bootTime = []
    {
        timespec sinceBoot;
        clock_gettime(CLOCK_BOOTTIME, &sinceBoot);
        const auto now = std::chrono::system_clock::now().time_since_epoch();
        // Now less the time since boot, sleep included. Taken from the system clock, so
        // SetWallClock doesn't move it.
        return static_cast<uint64_t>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count()) -
               (static_cast<uint64_t>(sinceBoot.tv_sec) * 1000 + static_cast<uint64_t>(sinceBoot.tv_nsec) / 1000000);
    }();
    return s_bootTime;
}

void SleepSeconds(double seconds)
{
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

static std::atomic<int64_t> s_wallClockShift = 0; // milliseconds

uint64_t GetWallClockMilliseconds()
{
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return static_cast<uint64_t>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count() + s_wallClockShift);
}

void SetWallClock(int64_t secondsSince1970)
{
    // Adds to the shift already there: if the clock shows 1500000 ms, setting 2000 s adds 500000.
    s_wallClockShift += secondsSince1970 * 1000 - static_cast<int64_t>(GetWallClockMilliseconds());
}
