#include "Framework/BaseApplication/MainWindow.h"
#include "Framework/Console/Console.h"
#include "Framework/Steam/SteamInterface.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Screens.h"
#include "Platform/crash_report.h"
#include "Platform/dialogs.h"
#include "Platform/files.h"
#include "Platform/steam_client.h"
#include "Platform/system_info.h"
#include "Platform/terminal.h"
#include "Program/CommandLine.h"
#include "Program/WindowConfig.h"

#include <cstring>
#include <filesystem>
#include <memory>
#include <utility>

namespace
{

constexpr const char* c_title = "Plimb Wars";
constexpr const char* c_crashedOption = "--crashed"; // for the crash handler alone
constexpr int c_smallDesktop = 900;                  // up to this width the textures of the set "high" suffice
constexpr int c_ultraTextureSide = 4096; // what the largest textures of the set "ultra" ask of the graphics card

// A double click starts the program in another folder than its assets'.
void EnterAssetsFolder()
{
    std::error_code ignored;
    if (!std::filesystem::exists("Assets/PWAR.jet", ignored))
        std::filesystem::current_path(GetExecutableFolder() + "/run", ignored);
}

// Two players' games can stand side by side: whoever isn't player 1 is named.
std::string GetWindowTitle()
{
    const std::string title = c_title;
    return Steam() && SteamAccount(Steam()->UserId()) != 1 ? title + " - " + Steam()->PersonaName(Steam()->UserId())
                                                           : title;
}

// Saves what the player did to the window. That the command line opened it as a window is no choice of his.
void SavePlacement(CMainWindow& window, bool& windowed, SWindowConfig& config)
{
    const bool chosen = config.windowed;
    config.SetPlacement(window.GetPlacement());
    if (config.windowed == std::exchange(windowed, config.windowed))
        config.windowed = chosen;
    config.SaveConfig();
}

void RunMainLoop(CMainWindow& window, CApp& app, SWindowConfig& config)
{
    bool windowed = window.GetPlacement().windowed;
    while (window.IsRunning())
    {
        AddConsoleInput(ReadTypedLines());
        window.RunFrame(app);
        if (window.TakePlacementChange())
            SavePlacement(window, windowed, config);
        window.SleepRestOfFrame();
    }
    SavePlacement(window, windowed, config);
}

// Starts the game in the open window and runs it until the player quits; returns the exit code.
int RunGame(CMainWindow& window, SWindowConfig& config, int textureResolution, const SCommandLine& commandLine)
{
    auto app = std::make_unique<CPlimbWarsGame>();
    CApp::sm_pApp = app.get();
    app->SetWindowed(window.GetPlacement().windowed);
    CScreenSettings& settings = CScreenSettings::GetInstance();
    settings.textureResolution = textureResolution;
    settings.desktopLayout = PARADIGM_TABLET;
    int major = 0;
    int minor = 0;
    int build = 0;
    int revision = 0;
    GetProductVersion(major, minor, build, revision);
    app->m_version.SetFromPacked(major * 10000 + minor * 100 + build);
    static CWinLoggingTTY s_debuggerOutput;
    CLogger::GetInstance().AddComponent(&s_debuggerOutput);

    app->InitCore();
    std::string failure;
    const bool canDraw = app->StartRenderThread(window.GetInfo());
    if (settings.maxTextureSize < c_ultraTextureSide)
        settings.textureResolution = c_highTextures;
    if (!canDraw)
    {
        failure = "Failure creating basic OpenGL context";
    }
    else if (!app->Start())
    {
        failure = app->GetStartError();
    }
    else
    {
        app->steamInterface->JoinSteamLobby(commandLine.lobby);
        RunMainLoop(window, *app, config);
    }
    app->StopRenderThread();
    app.reset();
    ShutdownSteam();
    window.Close();
    if (!failure.empty())
    {
        ShowMessageBox(failure, c_title);
        return 1;
    }
    return 0;
}

} // namespace

int main(int argc, char** argv)
{
    if (argc == 3 && std::strcmp(argv[1], c_crashedOption) == 0)
    {
        ShowMessageBox(argv[2], "Error");
        return 0;
    }
    EnterAssetsFolder();
    const std::string dataFolder = LocalDataFolder();
    MakeFolder(dataFolder);
    InstallCrashHandler(c_title, dataFolder, c_crashedOption);
    SCommandLine commandLine;
    std::string failure;
    // Read here for mistakes, before the player signs in: that can take ten seconds, and keeps others from playing.
    if (SWindowConfig unused; !ParseCommandLine(argc, argv, unused, commandLine, failure))
    {
        ShowMessageBox("Program options parse error: " + failure, c_title);
        return 1;
    }
    InitSteam(commandLine.lobby != 0); // knows whose configuration and saves to use

    SWindowConfig config;
    if (const Rect desktop = ScreenOf({}); desktop.width > 0 && desktop.width <= c_smallDesktop)
        config.SetTextureResolution("high");
    config.LoadConfig();
    SWindowConfig asked = config; // for this run only
    ParseCommandLine(argc, argv, asked, commandLine, failure);

    static CLoggingTTY s_standardOutput;
    CLogger::GetInstance().AddComponent(&s_standardOutput);
    CMainWindow window;
    if (!window.Open(GetWindowTitle(), asked))
    {
        ShowMessageBox(window.GetOpenError(), c_title);
        return 1;
    }
    return RunGame(window, config, asked.textureResolution, commandLine);
}
