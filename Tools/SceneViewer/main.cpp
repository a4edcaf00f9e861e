// Plays a scene of Tests/Scenes/ and saves pictures of it: see Tests/Support/SceneRunner.h.

#include "Tests/Scenes/Scene.h"
#include "Tests/Support/SceneRunner.h"

#include <boost/program_options.hpp>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

namespace options = boost::program_options;

// Graphics drivers leak, and that is not what a checked build should end with here.
extern "C" const char* __asan_default_options()
{
    return "detect_leaks=0";
}

namespace
{

struct SRequest
{
    std::string scene;
    int frames = 60;
    std::string input;
    std::string save;
    std::string size = "1280x720";
    CSceneRunner::SOptions window;
};

bool ReadCommandLine(int argc, char** argv, SRequest& request)
{
    options::options_description visible("SceneViewer [scene]");
    visible.add_options()("help", "this text")                                                //
        ("frames", options::value(&request.frames), "how many frames of 1/60 s to play (60)") //
        ("input", options::value(&request.input), "a script of what the player does")         //
        ("save", options::value(&request.save), "the picture of the last frame, as PNG")      //
        ("size", options::value(&request.size), "the window's size in pixels (1280x720)")     //
        ("seed", options::value(&request.window.seed), "where the random numbers start (1)")  //
        ("show", options::bool_switch(&request.window.show), "play in a window until it is closed");
    options::options_description all;
    all.add(visible).add_options()("scene", options::value(&request.scene));
    options::positional_options_description places;
    places.add("scene", 1);

    options::variables_map values;
    options::store(options::command_line_parser(argc, argv).options(all).positional(places).run(), values);
    options::notify(values);
    if (values.count("help"))
        std::cout << visible;
    if (std::sscanf(request.size.c_str(), "%dx%d", &request.window.width, &request.window.height) != 2)
        throw options::error("a size reads 1280x720");
    return !values.count("help");
}

int Fail(const std::string& reason)
{
    std::cerr << reason << '\n';
    return 1;
}

int Play(const SRequest& request)
{
    std::ostringstream script;
    if (!request.input.empty())
    {
        const std::ifstream file(request.input);
        if (!file)
            return Fail("Cannot read " + request.input);
        script << file.rdbuf();
    }
    const std::string save = request.save.empty() ? "" : std::filesystem::absolute(request.save).string();

    CSceneRunner runner(request.window);
    if (!runner.Open(request.scene))
        return Fail(runner.GetError());
    runner.AddScript(script.str());
    if (request.window.show)
        while (runner.IsRunning())
            runner.Step();
    else
        runner.Step(request.frames);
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
    if (!request.scene.empty())
        return Play(request);
    for (const auto& [name, scene] : CSceneEntry::GetAll())
        std::printf("%-24s %s\n", name.c_str(), scene.description.c_str());
    return 0;
}
