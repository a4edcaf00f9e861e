#include "Tools/RoughPlay/Endurance.h"

#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Platform/system_info.h"
#include "Platform/window.h"
#include "Tests/Support/CountingRenderLayer.h"
#include "Tests/Support/SceneRunner.h"
#include "Tests/Support/ScriptedPlayer.h"
#include "Tools/RoughPlay/Surroundings.h"

#include <cstdio>
#include <malloc.h>

namespace
{

constexpr uint32_t c_richAndOnline = 2; // a seed
constexpr double c_megabyte = 1024.0 * 1024.0;
constexpr double c_budget = 600.0; // megabytes
constexpr int c_gamesToSettle = 5;
constexpr double c_tolerance = 1.05;

double GetResidentMegabytes()
{
    return GetProcessWorkingSetMegabytes(true);
}

double GetAllocatedMegabytes()
{
    const struct mallinfo2 heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd) / c_megabyte;
}

// To the win or the loss, many steps a frame. Gives back the most memory that was in use.
double PlayToTheEnd(CSceneRunner& runner, CGameSystemPointers& systems)
{
    constexpr int c_stepsAFrame = 30;
    constexpr int c_framesOfLastPopup = 180;
    CGameScreen& game = *CGameScreen::GetRunning(systems);
    const CRoundManager& rounds = *systems.roundManager;
    CScriptedPlayer player(systems, c_planner);
    double most = 0.0;
    while (!game.m_gameLost && rounds.GetRoundNumber() < systems.gameRules->targetRound)
    {
        player.Shop();
        game.RequestStartRound();
        while (rounds.running && !game.m_gameLost)
        {
            if (game.IsPopupOpen())
                runner.PressKey(KEY_ESCAPE);
            for (int step = 0; step < c_stepsAFrame; ++step)
                game.ProcessGame();
            if (rounds.running && !game.m_gameLost)
                runner.Step();
        }
        most = std::max(most, GetResidentMegabytes());
    }
    std::printf("%s in round %2d, ", game.m_gameLost ? "lost" : "won ", rounds.GetRoundNumber());
    runner.Step(c_framesOfLastPopup);
    return std::max(most, GetResidentMegabytes());
}

} // namespace

bool PlayGamesInARow(int games)
{
    const SSetting setting(c_richAndOnline);
    const CSurroundings surroundings(setting, 0);
    SRenderCounts counts;
    CSceneRunner runner({.counts = &counts});
    const auto fail = [&] { return std::puts(runner.GetError().c_str()), false; };
    if (!runner.OpenGame() || !runner.EnterTown())
        return fail();
    CGameSystemPointers& systems = *dynamic_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems();
    setting.GrowProfile(systems);
    const std::vector<STrack> tracks = systems.trackList.GetAllTracks();

    double most = 0.0;
    double settled = 0.0; // in the town, since tracks differ
    for (int game = 0; game < games; ++game)
    {
        const std::string& track = tracks[game % tracks.size()].ID;
        CGameProfile::DeleteSavedGame(systems, eGameType::Standard);
        if (!runner.Play(track) || !runner.WaitForScreen("GameScreen"))
            return fail();
        std::printf("%3d %-20s ", game + 1, track.c_str());
        const double inGame = PlayToTheEnd(runner, systems);
        if (!runner.EnterTown())
            return fail();
        std::printf("%4.0f MB; in town %4.0f MB, allocated %.1f MB\n", inGame, GetResidentMegabytes(),
                    GetAllocatedMegabytes());
        std::fflush(stdout);
        most = std::max({most, inGame, GetResidentMegabytes()});
        if (game < c_gamesToSettle)
            settled = GetResidentMegabytes();
    }
    std::printf("At most %.0f MB\n", most);
    return most < c_budget && GetResidentMegabytes() < settled * c_tolerance;
}
