// What the main thread spends on a frame while the player flicks through all tracks, and how long it takes from Play to
// the running game, by that road and by those of the town's hub. Nothing is rasterised.

#include "Benchmarks/FrameTiming.h"
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Selection/MapSelectItem.h"
#include "Game/PlimbWarsGame.h"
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

// The quickest player: he clicks half a second after the screen has turned up, as soon as its buttons have grown.
bool LookAt(CSceneRunner& runner, const std::string& screen)
{
    if (!runner.WaitForScreen(screen))
        return false;
    const auto start = std::chrono::steady_clock::now();
    for (int frame = 1; frame <= 30; ++frame)
    {
        runner.Step();
        std::this_thread::sleep_until(start + std::chrono::microseconds(1'000'000 / 60) * frame);
    }
    return true;
}

bool ClickWhenShown(CSceneRunner& runner, const std::string& popup, const std::string& button)
{
    return LookAt(runner, popup) && runner.PressButton(button);
}

int Fail(const CSceneRunner& runner)
{
    std::fprintf(stderr, "%s\n", runner.GetError().c_str());
    return 1;
}

// At sixty frames a second, since the fades count frames while the textures are decoded beside them.
bool TimeStartOfGame(CSceneRunner& runner, const std::string& road)
{
    using namespace std::chrono;
    CBaseScreen& screens = *runner.GetApp().screenManager;
    const auto start = steady_clock::now();
    const std::clock_t processorAtStart = std::clock();
    for (int frame = 1; frame <= 1000; ++frame)
    {
        runner.Step();
        std::this_thread::sleep_until(start + microseconds(1'000'000 / 60) * frame);
        const CBaseScreen* const game = screens.FindScreenByName("GameScreen");
        if (!game || game->GetState() != CBaseScreen::STATE_RUNNING || screens.FindScreenByName("LoadingScreen"))
            continue;
        std::printf("from %s to the running game: %.0f ms; all threads together worked for %.0f ms\n", road.c_str(),
                    duration<double, std::milli>(steady_clock::now() - start).count(),
                    static_cast<double>(std::clock() - processorAtStart) * 1e3 / CLOCKS_PER_SEC);
        return true;
    }
    return false;
}

int MeasureCarousel()
{
    SRenderCounts counts;
    CSceneRunner runner({.ultra = true, .counts = &counts});
    if (!runner.Open("TrackSelection"))
        return Fail(runner);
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
        return Fail(runner);
    return TimeStartOfGame(runner, "Play") ? 0 : 1;
}

// In a program that has just started, so that nothing is at hand from an earlier game. A road that leads to a screen of
// missions takes the one in the middle.
int MeasureHubRoad(const std::string& button, const std::string& missionScreen = "")
{
    constexpr CVec2 c_temple = {256.0f, 136.0f};
    SRenderCounts counts;
    CSceneRunner runner({.ultra = true, .counts = &counts});
    if (!runner.OpenGame() || !runner.EnterTown())
        return Fail(runner);
    CGameSystemPointers& systems = *static_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
    systems.profile->Rank = 20;
    systems.profile->ViewedMapUnlocks = {"RandomMission"};
    for (uint64_t type = TOWER_DIRU_RIDAZE; type <= TOWER_REZADI_DAD; type <<= 1)
        systems.profile->UnlockTower(type);
    CGameProfile::DeleteSavedGame(systems, eGameType::Standard);
    if (button == "ResumeGame")
    {
        CGameProfile saved(systems, 0);
        saved.Level = "dock_side";
        saved.Difficulty = eGameDifficulty::Easy;
        saved.Mode = eGameMode::Standard;
        saved.Health = 100;
        saved.Save();
    }

    runner.Click(c_temple.x, c_temple.y);
    if (!ClickWhenShown(runner, "GameSelectionScreen", button))
        return Fail(runner);
    if (!missionScreen.empty())
    {
        if (!LookAt(runner, missionScreen))
            return Fail(runner);
        runner.Click(256.0f, 192.0f);
    }
    return TimeStartOfGame(runner, button) ? 0 : 1;
}

int Measure()
{
    return MeasureCarousel() || MeasureHubRoad("QuickPlay") || MeasureHubRoad("ResumeGame") ||
           MeasureHubRoad("RandomMissions", "MissionSelectionScreen");
}

} // namespace

int main()
{
    return RunAsNewPlayer(Measure);
}
