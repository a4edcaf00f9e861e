// What sounds cost the main thread: a thousand of them started within a second, as when a boss bursts. Each is a third
// of a second long, so that some three hundred are heard at once.
#include "Framework/Audio/WinSoundManager.h"
#include "Tests/Support/TestSounds.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

static void ThousandSoundsInASecond(benchmark::State& state)
{
    using Clock = std::chrono::steady_clock;
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "pwar-sound-benchmark";
    std::filesystem::create_directories(folder / "Assets/Audio");
    std::filesystem::current_path(folder);
    TestSounds::Save("Assets/Audio/pop.wav",
                     TestSounds::WaveFile(TestSounds::Pcm(1, 48000), TestSounds::Bytes(TestSounds::Tone(16000, 1))));
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    WinSoundManager manager(nullptr);
    const CSoundManager::s_Sound* sound = manager.Load() ? manager.LoadSound("pop", "pop.wav") : nullptr;
    if (!sound)
    {
        state.SkipWithError("no sound device");
        return;
    }

    for (auto _ : state)
    {
        std::chrono::duration<double> cost{};
        Clock::time_point next = Clock::now();
        for (int frame = 0; frame < 60; ++frame)
        {
            const Clock::time_point start = Clock::now();
            for (int i = 0; i < 17; ++i)
                manager.Play(sound->playId);
            cost += Clock::now() - start;
            next += std::chrono::microseconds(16667);
            std::this_thread::sleep_until(next);
        }
        state.SetIterationTime(cost.count());
    }
    manager.Unload();
    std::filesystem::remove_all(folder);
}
BENCHMARK(ThousandSoundsInASecond)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(5);

BENCHMARK_MAIN();
