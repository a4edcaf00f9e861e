// Plays a scene of Tests/Scenes/ and saves pictures of it: see Tests/Support/SceneRunner.h.

#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Screens/Screens.h"
#include "Platform/clock.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/LiveService.h"
#include "Tests/Support/LocalMatchmaker.h"
#include "Tests/Support/SceneRunner.h"

#include <boost/program_options.hpp>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <optional>
#include <sstream>

namespace options = boost::program_options;

// Graphics drivers leak, and that is not what a checked build should end with here.
extern "C" const char* __asan_default_options()
{
    return "detect_leaks=0";
}

namespace
{

// What the command line asks for. The values set here are the defaults, and they stay whenever an
// option is not given; an empty text or a zero then means that Play chooses or leaves that part
// out.
struct SRequest
{
    std::string scene;
    int frames = 0;
    std::string player;
    std::string date;
    int liveDay = 0;
    bool log = false;
    bool listsScreens = false;
    std::string input;
    std::string save;
    std::string size = "1280x720";
    // Width and height are not options of their own: ReadCommandLine fills them in from size.
    CSceneRunner::SOptions window{.ultra = true};
};

// Gives back false only after printing the help, so that main ends with exit code 0. A wrong
// option or value throws options::error, which main turns into a message and exit code 1.
bool ReadCommandLine(int argc, char** argv, SRequest& request)
{
    options::options_description visible("SceneViewer [scene]");
    visible.add_options()("help", "this text")                                                                     //
        ("frames", options::value(&request.frames), "how many frames of 1/60 s to play (60, or the whole script)") //
        ("player", options::value(&request.player), "the folder of the player's files (an empty one)")             //
        ("date", options::value(&request.date), "the day, as 2027-03-01 (today)")                                  //
        ("live", options::value(&request.liveDay), "online, on that day (1 to 28) of the events' calendar")        //
        ("log", options::bool_switch(&request.log), "print the game's log")                                        //
        ("screens", options::bool_switch(&request.listsScreens), "list the game's screens, not the scenes")        //
        ("input", options::value(&request.input), "a script of what the player does")                              //
        ("save", options::value(&request.save), "the picture of the last frame, as PNG")                           //
        ("size", options::value(&request.size), "the window's size in pixels (1280x720)")                          //
        ("seed", options::value(&request.window.seed), "where the random numbers start (1)")                       //
        ("newer-road", options::bool_switch(&request.window.newerRoad), "co-op over the newer connection manager") //
        ("show", options::bool_switch(&request.window.show), "play in a window until it is closed");
    // The scene is a plain word without a name in front, so it is added only here and stays out of
    // the printed help. At most one such word is taken; a second is an error.
    options::options_description all;
    all.add(visible).add_options()("scene", options::value(&request.scene));
    options::positional_options_description places;
    places.add("scene", 1);

    options::variables_map values;
    options::store(options::command_line_parser(argc, argv).options(all).positional(places).run(), values);
    options::notify(values);
    if (values.count("help"))
        std::cout << visible;
    // The default takes this way too: "1280x720" gives a width of 1280 and a height of 720.
    if (std::sscanf(request.size.c_str(), "%dx%d", &request.window.width, &request.window.height) != 2)
        throw options::error("a size reads 1280x720");
    return !values.count("help");
}

int Fail(const std::string& reason)
{
    std::cerr << reason << '\n';
    return 1;
}

// The viewer never touches the files of whoever plays on this machine.
class CPlayerFolder
{
public:
    explicit CPlayerFolder(const std::string& given)
    {
        if (given.empty())
        {
            // mkdtemp writes the real name over the six X, so afterwards m_temporary names the
            // folder that the destructor has to remove.
            m_temporary = (std::filesystem::temp_directory_path() / "pwar-viewer-XXXXXX").string();
            if (!mkdtemp(m_temporary.data()))
                throw std::runtime_error("Cannot make " + m_temporary);
        }
        const std::filesystem::path folder = std::filesystem::absolute(given.empty() ? m_temporary : given);
        std::filesystem::create_directories(folder);
        // Has to be set before the scene opens, which is why Play makes this object ahead of the
        // runner.
        setenv("XDG_DATA_HOME", folder.c_str(), 1);
    }
    ~CPlayerFolder()
    {
        std::error_code ignored;
        // A folder named with --player leaves m_temporary empty and is kept. The error code keeps
        // remove_all from throwing out of a destructor.
        if (!m_temporary.empty())
            std::filesystem::remove_all(m_temporary, ignored);
    }

private:
    std::string m_temporary;
};

// The services of this machine, for as long as the scene plays.
struct SOnline
{
    explicit SOnline(int day) : events(day, GetBuildFolder() + "/live") {}

    SLiveService events;
    CLocalMatchmaker matchmaker;
};

// Noon of that day.
bool SetDate(const std::string& date)
{
    std::tm day = {};
    if (!(std::istringstream(date) >> std::get_time(&day, "%Y-%m-%d")))
        return false;
    day.tm_hour = 12;
    // Lets mktime find out whether summer time holds on that day; a zero would shift noon by an
    // hour in summer.
    day.tm_isdst = -1;
    g_GameTime.wallClock = std::mktime(&day);
    SetWallClock(g_GameTime.wallClock);
    return true;
}

int Play(const SRequest& request)
{
    if (!request.date.empty() && !SetDate(request.date))
        return Fail("A date reads 2027-03-01");
    // Locals go in reverse order: first the runner, then the services, and this folder last, so it
    // is still there while the others shut down.
    const CPlayerFolder player(request.player);
    std::ostringstream script;
    if (!request.input.empty())
    {
        const std::ifstream file(request.input);
        if (!file)
            return Fail("Cannot read " + request.input);
        script << file.rdbuf();
    }
    // Made absolute before the scene opens, so a relative name means the folder the viewer was
    // started in.
    const std::string save = request.save.empty() ? "" : std::filesystem::absolute(request.save).string();

    // The logger gets a pointer that is not taken back here, so the object must outlive this
    // function.
    static CLoggingTTY s_terminal;
    if (request.log)
    {
        CLogger::GetInstance().AddComponent(&s_terminal);
        setenv("PWAR_LOG_MISSING_TEXTS", "1", 1);
    }
    std::optional<SOnline> online;
    if (request.liveDay > 0)
        online.emplace(request.liveDay);

    CSceneRunner runner(request.window);
    if (!runner.Open(request.scene))
        return Fail(runner.GetError());
    runner.AddScript(script.str());
    // In a window, --frames plays no part. Otherwise a given number wins, even over a longer
    // script; without one, a script whose last frame is 199 gets 200 frames, and one that ends at
    // frame 10 still gets 60.
    if (request.window.show)
        while (runner.IsRunning())
            runner.Step();
    else
        runner.Step(request.frames > 0 ? request.frames : std::max(60, runner.GetLastScriptFrame() + 1));
    // Looked at before the picture is taken, so a scene that failed on the way leaves none behind.
    if (!runner.GetError().empty())
        return Fail(runner.GetError());
    if (!save.empty() && !runner.TakePicture().Save(save))
        return Fail("Cannot write " + save);
    return 0;
}

} // namespace

int main(int argc, char** argv)
{
    SRequest request;
    try
    {
        if (!ReadCommandLine(argc, argv, request))
            return 0;
    }
    catch (const options::error& error)
    {
        return Fail(error.what());
    }
    // A scene goes before --screens; the lists below are only for a call without one.
    if (!request.scene.empty())
        return Play(request);
    if (request.listsScreens)
    {
        for (const std::string& screen : GetScreenNames())
            std::puts(screen.c_str());
        return 0;
    }
    std::printf("%-24s %s\n", "Game", "The real game, from its first screen on");
    for (const auto& [name, scene] : CSceneEntry::GetAll())
        std::printf("%-24s %s\n", name.c_str(), scene.description.c_str());
    return 0;
}
