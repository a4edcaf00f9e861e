// What the main thread spends on a frame of the heaviest ordinary round, with the HUD: the scene "Battle", from its
// start to the round's end. Nothing is rasterised.

#include "Benchmarks/FrameTiming.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/PlimbWarsGame.h"
#include "Tests/Support/CountingRenderLayer.h"

namespace
{

int Measure()
{
    SRenderCounts counts;
    std::vector<double> frames;
    size_t towers = 0;
    {
        CSceneRunner runner({.ultra = true, .counts = &counts});
        if (!runner.Open("Battle"))
            return std::fprintf(stderr, "%s\n", runner.GetError().c_str()), 1;
        const CGameSystemPointers& systems = *static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
        towers = systems.towerManager->GetObjects().size();
        do
            frames.push_back(TimeFrame(runner));
        while (systems.roundManager->running);
    }
    std::printf("%zu towers, %zu frames; draw calls: %d a frame, %d at most\n", towers, frames.size(),
                counts.batches / counts.presented, counts.mostBatches);
    PrintFrameTimes(frames);
    return 0;
}

} // namespace

int main()
{
    return RunAsNewPlayer(Measure);
}
