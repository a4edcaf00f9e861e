// What the main thread spends on a frame while the player flicks through all tracks, and how long it takes from Play to
// the running game. Nothing is rasterised.

#include "Benchmarks/FrameTiming.h"
#include "Game/Objects/UI/Selection/MapSelectItem.h"
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"
#include "Platform/clock.h"
#include "Platform/window.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Support/CountingRenderLayer.h"

namespace
{

void Flick(CSceneRunner& runner, std::vector<double>& frames)
{
    runner.Press(320.0f, 192.0f);
    for (float x = 320.0f; x >= 220.0f; x -= 25.0f)
    {
        runner.Move(x, 192.0f);
        frames.push_back(TimeFrame(runner));
    }
    runner.Release(220.0f, 192.0f);
    for (int frame = 0; frame < 20; ++frame)
        frames.push_back(TimeFrame(runner));
}

int Measure()
{
    SRenderCounts counts;
    CSceneRunner runner({.counts = &counts});
    const auto fail = [&] { return std::fprintf(stderr, "%s\n", runner.GetError().c_str()), 1; };
    if (!runner.Open("TrackSelection"))
        return fail();
    auto& screen = static_cast<CTrackSelectionScreen&>(*runner.GetScene());
    std::vector<double> frames;
    for (size_t flick = 1; flick < screen.GetCards().size(); ++flick)
        Flick(runner, frames);
    std::printf("flicked to card %d of %zu in %zu frames: ", screen.GetCentredCard()->index + 1,
                screen.GetCards().size(), frames.size());
    PrintFrameTimes(frames);

    screen.JumpToCard(0);
    runner.Step(120);
    runner.PressKey(KEY_ENTER);
    if (!runner.PressButton("Easy") || !runner.PressButton("Play"))
        return fail();
    const double start = GetHighResolutionTime();
    const double firstFrame = g_GameTime.totalTime;
    if (!runner.WaitForScreen("GameScreen"))
        return fail();
    std::printf("from Play to the running game: %.0f ms, with frames that wait for no display (%.0f of them)\n",
                (GetHighResolutionTime() - start) * 1e3, (g_GameTime.totalTime - firstFrame) * 60.0);
    return 0;
}

} // namespace

int main()
{
    return RunAsNewPlayer(Measure);
}
