#pragma once

// For benchmarks that play the real program frame by frame.

#include "Tests/Support/SceneRunner.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <vector>

// Of the processor, so that neither waiting for the render thread nor other programs count.
inline double GetThreadMilliseconds()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// Milliseconds of the main thread.
inline double TimeFrame(CSceneRunner& runner)
{
    const double start = GetThreadMilliseconds();
    runner.Step();
    return GetThreadMilliseconds() - start;
}

inline void PrintFrameTimes(std::vector<double> frames)
{
    std::ranges::sort(frames);
    std::printf("median %.2f ms, longest %.2f ms, 99 of 100 frames under %.2f ms\n", frames[frames.size() / 2],
                frames.back(), frames[frames.size() * 99 / 100]);
}

// With a folder of player files that is gone afterwards.
inline int RunAsNewPlayer(int (*measure)())
{
    std::string playerFolder = (std::filesystem::temp_directory_path() / "pwar-benchmark-XXXXXX").string();
    if (!mkdtemp(playerFolder.data()))
        return 1;
    setenv("XDG_DATA_HOME", playerFolder.c_str(), 1);
    const int result = measure();
    std::filesystem::remove_all(playerFolder);
    return result;
}
