// What the main thread spends on a frame while the player flicks through all tracks, and how long it takes from Play to
// the running game. Nothing is rasterised.

#include "Benchmarks/FrameTiming.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Game/Objects/UI/Selection/MapSelectItem.h"
#include "Game/Screens/Generic/Menu/Selection/TrackSelectionScreen.h"
#include "Platform/window.h"
#include "Tests/Support/CountingRenderLayer.h"

#include <chrono>
#include <thread>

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

// The quickest player: he clicks half a second after the popup has turned up, as soon as its buttons have grown.
bool ClickWhenShown(CSceneRunner& runner, const std::string& popup, const std::string& button)
{
    if (!runner.WaitForScreen(popup))
        return false;
    const auto start = std::chrono::steady_clock::now();
    for (int frame = 1; frame <= 30; ++frame)
    {
        runner.Step();
        std::this_thread::sleep_until(start + std::chrono::microseconds(1'000'000 / 60) * frame);
    }
    return runner.PressButton(button);
}

// At sixty frames a second, since the fades count frames while the textures are decoded beside them.
bool TimeStartOfGame(CSceneRunner& runner, CBaseScreen& screens)
{
    using namespace std::chrono;
    const auto start = steady_clock::now();
    const std::clock_t processorAtStart = std::clock();
    for (int frame = 1; frame <= 1000; ++frame)
    {
        runner.Step();
        std::this_thread::sleep_until(start + microseconds(1'000'000 / 60) * frame);
        const CBaseScreen* const game = screens.FindScreenByName("GameScreen");
        if (!game || game->GetState() != CBaseScreen::STATE_RUNNING || screens.FindScreenByName("LoadingScreen"))
            continue;
        std::printf("from Play to the running game: %.0f ms; all threads together worked for %.0f ms\n",
                    duration<double, std::milli>(steady_clock::now() - start).count(),
                    static_cast<double>(std::clock() - processorAtStart) * 1e3 / CLOCKS_PER_SEC);
        return true;
    }
    return false;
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
    // These frames were far shorter than a player's: let the loader catch up with the thumbnails.
    const auto waits = [](const CMapSelectItem* card)
    { return card->GetThumbnailTexture()->state == eTextureState::Queued; };
    while (std::ranges::any_of(screen.GetCards(), waits))
        runner.Step();
    runner.PressKey(KEY_ENTER);
    if (!ClickWhenShown(runner, "GameModeScreen", "Easy") || !ClickWhenShown(runner, "GameModeAddonScreen", "Play"))
        return fail();
    return TimeStartOfGame(runner, *screen.GetParent()) ? 0 : 1;
}

} // namespace

int main()
{
    return RunAsNewPlayer(Measure);
}
