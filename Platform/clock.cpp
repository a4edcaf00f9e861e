#include "Platform/clock.h"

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
    GetHighResolutionTime();
    return true;
}

uint64_t GetBootTimeMilliseconds()
{
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<uint64_t>(now.tv_sec) * 1000 + static_cast<uint64_t>(now.tv_nsec) / 1000000;
}

void SleepSeconds(double seconds)
{
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}
