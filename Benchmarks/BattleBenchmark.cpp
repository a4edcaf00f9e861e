// What the main thread spends on a frame of the heaviest ordinary round, with the HUD: the scene "Battle", from its
// start to the round's end. Nothing is rasterised.

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/PlimbWarsGame.h"
#include "Tests/Support/CountingRenderLayer.h"
#include "Tests/Support/SceneRunner.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <vector>

namespace
{

// Of the processor, so that neither waiting for the render thread nor other programs count.
double GetThreadMilliseconds()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

int Measure()
{
    SRenderCounts counts;
    std::vector<double> frames;
    size_t towers = 0;
    {
        CSceneRunner runner({.counts = &counts});
        if (!runner.Open("Battle"))
            return std::fprintf(stderr, "%s\n", runner.GetError().c_str()), 1;
        const CGameSystemPointers& systems = *static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        towers = systems.towerManager->GetObjects().size();
        do
        {
            const double start = GetThreadMilliseconds();
            runner.Step();
            frames.push_back(GetThreadMilliseconds() - start);
        } while (systems.roundManager->running);
    }
    std::ranges::sort(frames);
    std::printf("%zu towers, %zu frames; draw calls: %d a frame, %d at most\n", towers, frames.size(),
                counts.batches / counts.presented, counts.mostBatches);
    std::printf("median %.2f ms, longest %.2f ms, 99 of 100 frames under %.2f ms\n", frames[frames.size() / 2],
                frames.back(), frames[frames.size() * 99 / 100]);
    return 0;
}

} // namespace

int main()
{
    std::string playerFolder = (std::filesystem::temp_directory_path() / "pwar-battle-XXXXXX").string();
    if (!mkdtemp(playerFolder.data()))
        return 1;
    setenv("XDG_DATA_HOME", playerFolder.c_str(), 1);
    const int result = Measure();
    std::filesystem::remove_all(playerFolder);
    return result;
}
