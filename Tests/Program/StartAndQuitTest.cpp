/*
 * Starts the built program as a child process and judges it from outside: by its exit code, by
 * what it printed and by the files it left under PlimbWars. A test makes a CRunningGame, waits if
 * need be until the game draws, then ends it with a signal or lets it end by itself. All children
 * print to one output.txt in the test's working folder, and a new start empties it, so a test has
 * to read it before it starts the next game.
 */
#include "Tests/Support/BuildPaths.h"

#include <gmock/gmock.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace
{

std::string ReadText(const std::filesystem::path& path)
{
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

// The real program, with what it writes to the terminal.
class CRunningGame
{
public:
    CRunningGame(const std::string& folder, const char* videoDriver, const char* argument = nullptr)
    {
        // The child is a copy of the test process and must not return from here, or it would run
        // the remaining tests a second time. So its path ends in execl or _exit, while the parent
        // leaves at once with the child's id.
        m_process = fork();
        if (m_process != 0)
            return;
        // The file is opened before chdir, so its relative name lands in the folder of the test
        // and not in that of the game. dup2 sends the error output to the same file.
        const bool good = std::freopen("output.txt", "w", stdout) && dup2(STDOUT_FILENO, STDERR_FILENO) >= 0 &&
                          chdir(folder.c_str()) == 0;
        for (const char* variable : {"SDL_VIDEODRIVER", "DISPLAY", "WAYLAND_DISPLAY"})
            unsetenv(variable);
        // With all three gone, a null videoDriver means a machine without a display, whatever
        // desktop the test itself runs on.
        if (videoDriver)
            setenv("SDL_VIDEODRIVER", videoDriver, 1);
        setenv("ASAN_OPTIONS", "detect_leaks=0", 1); // graphics drivers leak
        const std::string program = GetBuildFolder() + "/PlimbWars";
        // A pending alarm survives execl, so the limit holds for the game too.
        alarm(120); // a game that doesn't end fails its test, not the whole run
        // A null argument ends the list early, and the program then starts with no argument at
        // all.
        if (good)
            execl(program.c_str(), program.c_str(), argument, nullptr);
        // Comes here when the preparation or execl failed; 127 differs from the 0 and the 1 that
        // the tests expect. _exit skips the exit handlers and the buffered output that the child
        // copied from the test.
        _exit(127);
    }
    ~CRunningGame()
    {
        // An ASSERT that fails leaves the test before End, so the game is killed and reaped here.
        // After End the id is 0 and nothing is left to do.
        if (m_process > 0)
            End(SIGKILL);
    }

    // Whether the game is drawing: then it also listens to signals.
    bool WaitUntilItRuns() const
    {
        // Linux lists a folder per thread here, and its comm file holds the thread's name and a
        // line break. 3000 tries with pauses of 10 ms make at least 30 seconds.
        const auto tasks = std::filesystem::path("/proc") / std::to_string(m_process) / "task";
        for (int i = 0; i < 3000; ++i)
        {
            // With an error code a missing folder gives an empty list instead of an exception. A
            // game that ended early therefore yields false, but after the full wait.
            std::error_code gone;
            for (const auto& task : std::filesystem::directory_iterator(tasks, gone))
                if (ReadText(task.path() / "comm") == "Render Thread\n")
                    return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return false;
    }

    // The exit code, or -1 for an end by a signal.
    int End(int signal = 0)
    {
        // Without a signal it just waits for the program to end by itself, as the tests of a
        // refused start do.
        if (signal != 0)
            kill(m_process, signal);
        int status = 0;
        waitpid(m_process, &status, 0);
        // A reaped id may be given to another process, so the destructor must not signal it any
        // more.
        m_process = 0;
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

private:
    pid_t m_process = 0;
};

} // namespace

TEST(StartAndQuit, SaysWhyItCannotStart)
{
    struct
    {
        std::string folder;
        const char* videoDriver;
        const char* argument;
        const char* reason;
    } const cases[] = {
        {GetBuildFolder() + "/run", "offscreen", "--foo", "Program options parse error: unrecognised option '--foo'\n"},
        {GetBuildFolder() + "/run", nullptr, nullptr, "The game needs a display, and none was found\n"},
        {".", "offscreen", nullptr, "The game's data is missing or damaged: ./Assets/PWAR.jet\n"},
    };
    // For the third case, which runs in the test's own folder: the archive exists there, but its
    // content is none.
    std::filesystem::create_directory("Assets");
    std::ofstream("Assets/PWAR.jet") << "no archive";
    for (const auto& test : cases)
    {
        CRunningGame game(test.folder, test.videoDriver, test.argument);
        EXPECT_EQ(game.End(), 1);
        EXPECT_THAT(ReadText("output.txt"), testing::EndsWith(test.reason));
    }
}

TEST(StartAndQuit, QuitsWhenAskedAndReportsACrash)
{
    for (const int signal : {SIGTERM, SIGHUP}) // the second comes when the terminal is closed
    {
        CRunningGame game(GetBuildFolder() + "/run", "offscreen", "--windowed");
        ASSERT_TRUE(game.WaitUntilItRuns());
        EXPECT_EQ(game.End(signal), 0) << ReadText("output.txt");
    }
    EXPECT_THAT(ReadText("PlimbWars/steam/accounts/1/userdata/Data/Docs/config.json"),
                testing::HasSubstr("\"windowed\": false")); // the command line speaks for one run

    CRunningGame crashing("/", "offscreen"); // as a double click starts it: its data lies elsewhere
    ASSERT_TRUE(crashing.WaitUntilItRuns());
    // Passes both for an end by the signal, which End gives as -1, and for a crash handler that
    // exits with a code other than 0.
    EXPECT_NE(crashing.End(SIGSEGV), 0);
    // Stays empty if no report was written, and then both checks below fail.
    std::string report;
    for (const auto& file : std::filesystem::directory_iterator("PlimbWars"))
        if (file.path().extension() == ".dmp")
            report = ReadText(file);
    EXPECT_THAT(report, testing::HasSubstr("Reason: SIGSEGV"));
    EXPECT_THAT(report, testing::HasSubstr("Calls:\n"));
}

TEST(StartAndQuit, TwoGamesNeverWriteTheSameSaves)
{
    setenv("LC_ALL", "C", 1);
    for (const char* playerService : {"on", "off"})
    {
        // Set in the test's own environment, which both games inherit when they are forked.
        setenv("PWAR_STEAM", playerService, 1);
        CRunningGame game(GetBuildFolder() + "/run", "offscreen");
        ASSERT_TRUE(game.WaitUntilItRuns());
        CRunningGame second(GetBuildFolder() + "/run", "offscreen");
        EXPECT_EQ(second.End(), 1);
        // The first game still has the same output.txt open, so the message is looked for anywhere
        // and not just at the end.
        EXPECT_THAT(ReadText("output.txt"), testing::HasSubstr("The game is already running"));
        EXPECT_EQ(game.End(SIGTERM), 0);
    }
    unsetenv("PWAR_STEAM");
    EXPECT_FALSE(std::filesystem::exists("PlimbWars/steam/accounts/2")); // he would be a friend for ever
}

TEST(StartAndQuit, WhoJoinsAFriendPlaysBesideHim)
{
    CRunningGame host(GetBuildFolder() + "/run", "offscreen");
    ASSERT_TRUE(host.WaitUntilItRuns());
    // The plain second start in the test above is refused while a game runs; with this argument it
    // has to run beside the host.
    CRunningGame guest(GetBuildFolder() + "/run", "offscreen", "+connect_lobby=1");
    EXPECT_TRUE(guest.WaitUntilItRuns());
    EXPECT_EQ(guest.End(SIGTERM), 0) << ReadText("output.txt");
}
