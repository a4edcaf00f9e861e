/*
 * Runs one sitting: it sets up the surroundings, starts the game, and then either grows the
 * profile or lets the random player act. CRoughGame alternates a deed with some frames of
 * watching, and after each turn looks at which screens are running. That list decides whether the
 * sitting may end early and whether the game is stuck. CNotes records what happens, and CPatience
 * measures how long a state has lasted. At the end the window is closed, and the progress is noted
 * for the next sitting.
 */
#include "Tools/RoughPlay/Sitting.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/IO/Input.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Screens.h"
#include "Platform/clock.h"
#include "Platform/window.h"
#include "Tests/Support/CountingRenderLayer.h"
#include "Tests/Support/SceneRunner.h"
#include "Tools/RoughPlay/Progress.h"
#include "Tools/RoughPlay/RandomPlayer.h"
#include "Tools/RoughPlay/ScreenTree.h"
#include "Tools/RoughPlay/Surroundings.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <unistd.h>

#include <boost/algorithm/string/join.hpp>

namespace
{

constexpr double c_coopPace = 0.008;    // seconds between frames, so that neither player runs away
constexpr unsigned c_longestDeed = 180; // seconds, after which the process counts as hanging and is ended

// The notes of a sitting, among them the game's log. Each is written at once: the next frame may crash.
class CNotes : private ILoggingComponent
{
public:
    CNotes() { CLogger::GetInstance().AddComponent(this); }
    ~CNotes() override { CLogger::GetInstance().RemoveComponent(this); }

    void Add(const std::string& kind, const std::string& text)
    {
        // Keeps notes whole when the game logs from another thread.
        const std::lock_guard lock(m_mutex);
        m_file << kind << '\t' << StringHelper::ReplaceAll(text, "\n", " ") << std::endl;
    }

private:
    // Lines with a time in front are the diary of a connection.
    void Write(const char* line) override
    {
        std::puts(line);
        // ">> Loc.cpp:80 not found" becomes "Loc.cpp:80", a tab and "not found": the first space
        // after the mark is replaced, then the mark is cut off.
        if (std::string text = line; text.starts_with(">> ") && !text.ends_with("Game Shutdown"))
            Add("log", text.replace(text.find(' ', 3), 1, "\t").substr(3));
    }

    std::mutex m_mutex;
    std::ofstream m_file{SSitting::c_notesFile};
};

// Tells when something has stayed the same for too long. Loads and time-outs take real time, so both clocks must agree.
class CPatience
{
public:
    bool HasRunOut(const std::string& state, int frame)
    {
        // An empty state means nothing to watch and starts both clocks afresh each time, as a
        // changed one does.
        if (state.empty() || state != m_state)
            *this = {state, frame};
        if (frame - m_sinceFrame < c_frames)
            return false;
        // Frames can run much faster than real time. If 7,200 of them took 30 seconds, the other
        // 60 pass in these short sleeps, one a call, while the game goes on and may still change
        // its state.
        SleepSeconds(0.3);
        return GetHighResolutionTime() - m_sinceTime > c_seconds;
    }

    CPatience(std::string state = {}, int frame = 0) : m_state(std::move(state)), m_sinceFrame(frame) {}

private:
    static constexpr int c_frames = 2 * 60 * 60;
    static constexpr double c_seconds = 90.0;

    std::string m_state;
    int m_sinceFrame;
    double m_sinceTime = GetHighResolutionTime();
};

class CRoughGame
{
public:
    // Each sitting gets its own random player: seed 7 in sitting 3 gives 7003. m_systems must stay
    // declared before m_player, which is built from it.
    CRoughGame(const SSitting& sitting, CSceneRunner& runner, CNotes& notes)
        : m_sitting(sitting), m_runner(runner), m_notes(notes),
          m_systems(*dynamic_cast<CPlimbWarsGame&>(runner.GetApp()).GetGameSystems()),
          m_player(runner, m_systems, sitting.setting.seed * 1000 + sitting.number, sitting.setting.partnersPort != 0)
    {
    }

    void Prepare()
    {
        m_sitting.setting.GrowProfile(m_systems);
        // Uses the same class names as the "seen" notes, so the two can be matched.
        for (const std::string& name : GetScreenNames())
            m_notes.Add("exists", GetClassName(*GetScreen(name, &m_systems)));
    }

    void Play(const std::string& progressFile)
    {
        // Comes before the game is opened, as play would change the values to be compared.
        for (const std::string& loss : FindLostProgress(m_systems, progressFile))
            m_notes.Add("fault", "a quit lost " + loss);
        if (m_sitting.frames == 0)
            return;
        m_runner.OpenGame();
        // IsStuck stands last because it may sleep and write a fault.
        while (m_runner.IsRunning() && m_frames < m_sitting.frames && !WantsToQuit() && !IsStuck())
            TakeTurn();
        for (const std::string& screen : m_screens)
            m_notes.Add("quit", screen);
        PostEvent(EventKind::Quit);
        while (m_runner.IsRunning())
            m_runner.Step();
        // Only after the game has stopped, so that whatever happens during the quit is included.
        NoteProgress(m_systems, progressFile);
    }

private:
    int GetFrame() const { return static_cast<int>(m_systems.input->GetFrame()); }

    void TakeTurn()
    {
        // Each turn sets the alarm anew. If it is not reached again in time, the signal ends the
        // process; the last one also covers the quit.
        alarm(c_longestDeed);
        const int before = GetFrame();
        std::printf("%7d %s\n", before, m_player.Act().c_str());
        for (int frames = m_player.Hesitate(); frames > 0 && m_runner.IsRunning(); --frames)
        {
            m_runner.Step();
            if (m_sitting.setting.partnersPort != 0)
                SleepSeconds(c_coopPace);
        }
        LookAtScreens();
        // Such a turn does not count towards the frames of the sitting, however long it was.
        if (IsAnyScreenLoading(*m_systems.screenManager))
            return SleepSeconds(0.05); // that is no play, and the loader needs the processor
        // Includes the frames that the deed itself stepped through, as in a drag.
        m_frames += GetFrame() - before;
        m_notes.Add("frames", std::to_string(GetFrame() - before));
    }

    void LookAtScreens()
    {
        std::vector<std::string> screens = ListRunningScreens(*m_systems.screenManager);
        if (screens == m_screens)
            return;
        m_screens = std::move(screens);
        std::printf("        [%s]\n", boost::join(m_screens, " ").c_str());
        for (const std::string& screen : m_screens)
            m_notes.Add("seen", screen);
    }

    // One running screen outside quitFrom is enough. With an empty set the sitting ends at the
    // first screen it sees.
    bool WantsToQuit() const
    {
        const auto isNew = [this](const std::string& screen) { return !m_sitting.quitFrom.contains(screen); };
        return std::ranges::any_of(m_screens, isNew);
    }

    bool IsStuck()
    {
        CGameScreen* const game = CGameScreen::GetRunning(m_systems);
        const bool frozen = game && game->IsPaused() && !game->IsPopupOpen();
        const std::string screens = boost::join(m_screens, " ");
        // The brackets keep the state from being empty when no screen is running; CPatience would
        // otherwise never run out there.
        if (m_sameScreens.HasRunOut("[" + screens + "]", GetFrame()))
            m_notes.Add("fault", "dead end in " + screens);
        else if (m_frozenGame.HasRunOut(frozen ? "paused" : "", GetFrame()))
            m_notes.Add("fault", "the game stays paused without a popup\t" + screens);
        else
            return false;
        return true;
    }

    const SSitting& m_sitting;
    CSceneRunner& m_runner;
    CNotes& m_notes;
    CGameSystemPointers& m_systems;
    CRandomPlayer m_player;
    std::vector<std::string> m_screens;
    int m_frames = 0;
    CPatience m_sameScreens;
    CPatience m_frozenGame;
};

} // namespace

void PlaySitting(const SSitting& sitting)
{
    alarm(c_longestDeed);
    // Made absolute at once, so it holds even if the working folder changes later.
    const std::string progressFile = std::filesystem::absolute("progress.json");
    // The order of these locals matters. They are destroyed in reverse, so the notes still receive
    // what is logged while the game and its surroundings shut down, and the counts outlive the
    // runner that points to them.
    CNotes notes;
    const CSurroundings surroundings(sitting.setting, sitting.number);
    SRenderCounts counts;
    CSceneRunner runner({.seed = sitting.setting.seed, .counts = &counts});
    if (!runner.IsRunning())
        return notes.Add("fault", "no start\t" + runner.GetError());
    CRoughGame game(sitting, runner, notes);
    if (sitting.number == 0)
        game.Prepare();
    else
        game.Play(progressFile);
}
