// How long the player waits from one screen to the next, at sixty frames a second, and the memory that it takes.
// Nothing is rasterised. Other programs lengthen the waits: compare two builds in turns, by the medians of several
// runs.

#include "Benchmarks/FrameTiming.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Utilities/Diagnostics/MemoryTracker.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Screens.h"
#include "Tests/Support/CountingRenderLayer.h"

#include <chrono>

#include <sys/resource.h>

namespace
{

class CPlayer
{
public:
    bool Start(const char* road)
    {
        if (!m_runner.OpenGame())
            return false;
        m_runner.GetApp().textureLoader->AddListener(&m_memory);
        return Arrive("VXSplashScreen", road);
    }
    bool EnterTown(const char* road) { return m_runner.EnterTown() && Arrive("MainMenuScreen", road); }
    bool ChooseTrack(const char* road)
    {
        CGameSystemPointers* const systems = static_cast<CPlimbWarsGame&>(m_runner.GetApp()).GetGameSystems();
        return HandOver(systems, "TrackSelectionScreen") && Arrive("TrackSelectionScreen", road);
    }
    bool Play(const char* road) { return m_runner.Play() && Arrive("GameScreen", road); }

    int Fail() const
    {
        std::fprintf(stderr, "%s\n", m_runner.GetError().c_str());
        return 1;
    }

private:
    using Clock = std::chrono::steady_clock;

    bool Arrive(const char* screen, const char* road)
    {
        if (!m_runner.WaitForScreen(screen))
            return false;
        std::printf("%-24s %5.0f ms; all threads together worked for %5.0f ms; textures take %3u MB\n", road,
                    std::chrono::duration<double, std::milli>(Clock::now() - m_left).count(),
                    static_cast<double>(std::clock() - m_processorWhenLeft) * 1e3 / CLOCKS_PER_SEC,
                    m_memory.GetStatistics().textures.megabytes);
        m_runner.Step(60); // the player looks at it, and it loads what it needs later
        m_left = Clock::now();
        m_processorWhenLeft = std::clock();
        return true;
    }

    Clock::time_point m_left = Clock::now();
    std::clock_t m_processorWhenLeft = std::clock();
    SRenderCounts m_counts;
    CMemoryTracker m_memory;
    CSceneRunner m_runner{{.ultra = true, .show = true, .counts = &m_counts}};
};

int MeasureWayThroughTown()
{
    CPlayer player;
    const bool arrived = player.Start("start to first picture") && player.EnterTown("first picture to town") &&
                         player.ChooseTrack("town to tracks") && player.Play("tracks to game") &&
                         player.EnterTown("game to town");
    return arrived ? 0 : player.Fail();
}

int MeasureWayStraightIntoGame()
{
    CPlayer player;
    return player.Start("second start") && player.Play("first picture to game") ? 0 : player.Fail();
}

int Measure()
{
    if (MeasureWayThroughTown() || MeasureWayStraightIntoGame())
        return 1;
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    std::printf("at most %ld MB of memory\n", usage.ru_maxrss / 1024);
    return 0;
}

} // namespace

int main()
{
    setenv("SDL_VIDEODRIVER", "offscreen", 1); // a window that is shown keeps the pace, also where nobody sees it
    return RunAsNewPlayer(Measure);
}
