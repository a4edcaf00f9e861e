/*
 * Runs the whole game in a window, on or off screen, and plays its user. A scene or popup is put
 * by and opened inside the next frame, and input is queued as window events, so neither has an
 * effect until a frame runs. The waiting calls run frames until a condition holds or time is up.
 * Scripts tie such actions to frame numbers, which Step works off. The first failure of a script
 * ends its actions, and the reason is kept in m_error.
 */
#include "Tests/Support/SceneRunner.h"

#include "Framework/BaseApplication/MainWindow.h"
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Render/RenderThread.h"
#include "Framework/Graphics/Widgets/BaseButton.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/PlimbWarsGame.h"
#include "Game/Screens/Screens.h"
#include "Game/Screens/Tablet/Menu/MainMenuScreen_Tablet.h"
#include "Platform/clock.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/CaptureLayer.h"
#include "Tests/Support/CountingRenderLayer.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <sstream>
#include <utility>

namespace
{

// Game time moves on by this much each frame, however long the frame really takes.
constexpr double c_sceneFrame = 1.0 / 60.0;
constexpr double c_longestLoad = 90.0; // seconds; under a sanitizer on a busy machine a first game takes over 20

// Keys that a script gives by name. A single character needs no entry, as its own code is used.
const std::map<std::string, int>& GetKeyNames()
{
    static const std::map<std::string, int> s_names = {
        {"escape", KEY_ESCAPE}, {"enter", KEY_ENTER},         {"tab", KEY_TAB},
        {"space", KEY_SPACE},   {"backspace", KEY_BACKSPACE}, {"left", KEY_LEFT},
        {"right", KEY_RIGHT},   {"shift", KEY_SHIFT},         {"control", KEY_CONTROL}};
    return s_names;
}

// A few screens run under another name than the one that they are made by. Scenes show some that the game doesn't make.
std::string GetRunningName(const std::string& screen, CGameSystemPointers* systems)
{
    // A screen in the list is made just to ask its name and then thrown away. Another name is
    // returned as it is.
    const std::vector<std::string> made = GetScreenNames();
    return std::ranges::find(made, screen) == made.end() ? screen : GetScreen(screen, systems)->GetName();
}

// Has the window's context, which loading textures needs, and only counts what it should draw.
class CUnseenLayer : public WinRenderLayer
{
public:
    explicit CUnseenLayer(SRenderCounts& counts) : m_counts(counts) {}
    void BeginFrame(const SFrameGeometry&) override {}
    void Draw(SRenderFrame& frame) override { m_counts.Count(frame); }
    void EndFrame() override { ++m_counts.presented; }

private:
    SRenderCounts& m_counts;
};

} // namespace

// What exists only while the game runs. A failed start drops it again, so a null m_world tells the
// other methods that there is no game.
struct CSceneRunner::SWorld
{
    // All of the game, with a scene in place of its first screen.
    class CSceneGame : public CPlimbWarsGame
    {
    public:
        void Update() override
        {
            // What was asked for between frames is added before the game's own update, so it takes
            // part in this very frame. Moving the pointer out leaves it null, and it is added only
            // once.
            if (m_nextScene)
                screenManager->AddChild(std::move(m_nextScene), nullptr, CBaseScreen::ADD_CLOSE_OTHERS);
            if (m_nextPopup)
                screenManager->AddChild(std::move(m_nextPopup), nullptr, 0, -1.0f);
            // The exchange clears the request. The call names the base class, because the override
            // below does nothing.
            if (std::exchange(m_opensGame, false))
                CPlimbWarsGame::OpenFirstScreen();
            CPlimbWarsGame::Update();
        }

        std::unique_ptr<CBaseScreen> m_nextScene; // opened within a frame, as all of the game's own are
        std::unique_ptr<CBaseScreen> m_nextPopup;
        bool m_opensGame = false;

    private:
        // Opens nothing when called as a virtual method, which leaves the place free for a scene.
        void OpenFirstScreen() override {}
    };

    // Taken before Start changes the current folder. Pictures are saved relative to it, and the
    // destructor goes back to it.
    std::filesystem::path startFolder = std::filesystem::current_path();
    CMainWindow window;
    CSceneGame game;
    // Null except while TakePicture runs.
    SPicture* pictureTarget = nullptr; // see CCaptureLayer
    bool show = false;
    std::function<void()> afterFrame;
};

CSceneRunner::CSceneRunner(const SOptions& options)
{
    // The drivers must be chosen before the world is made, since its window comes with it. The
    // video driver replaces one already set in the environment, while the audio driver, with a
    // last argument of 0, gives way to it.
    if (!options.show)
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    m_world = std::make_unique<SWorld>();
    m_world->show = options.show;
    m_world->afterFrame = options.afterFrame;
    // m_error outlives the world and still tells why there is none.
    if (!Start(options))
        m_world.reset();
}

bool CSceneRunner::Start(const SOptions& options)
{
    CMainWindow& window = m_world->window;
    CApp& game = m_world->game;

    SWindowPlacement placement;
    placement.windowed = true;
    placement.resx = options.width;
    placement.resy = options.height;
    if (!window.Open("Scene", placement))
    {
        m_error = window.GetOpenError();
        return false;
    }
    CScreenSettings& settings = CScreenSettings::GetInstance();
    settings.textureResolution = options.ultra ? 3 : 1;
    settings.desktopLayout = 1;
    std::error_code error;
    std::filesystem::current_path(GetBuildFolder() + "/run", error); // where the game finds its data
    CApp::sm_pApp = &game;
    game.SetFixedFrameTime(c_sceneFrame);
    // The two features are set opposite to each other, so one of them is on whatever the option
    // says.
    LegacyFeatures::Set(LegacyFeatures::LegacyNetworking, !options.newerRoad);
    LegacyFeatures::Set(LegacyFeatures::TransitionalNetworkQueue, options.newerRoad);
    game.InitCore();
    // Both generators get the same seed, so that a run can be repeated.
    EngineSeed(options.seed);
    SceneSeed(options.seed);
    // The pointer to the counts is copied, as the options belong to the caller. With counts,
    // frames are only counted and no picture can be taken.
    const auto createLayer = [this, counts = options.counts]() -> std::unique_ptr<CRenderLayer>
    {
        if (counts)
            return std::make_unique<CUnseenLayer>(*counts);
        return std::make_unique<CCaptureLayer>(m_world->pictureTarget, m_world->show);
    };
    if (!game.StartRenderThread(window.GetInfo(), createLayer))
        m_error = "The window has no OpenGL context";
    else if (!game.Start())
        m_error = game.GetStartError();
    if (!m_error.empty())
        return false;
    RunFrame();
    Resize(options.width, options.height); // a window without a display is never larger than 1024 x 768
    // Resize only queues an event, and this frame takes it in.
    RunFrame();
    return true;
}

CSceneRunner::~CSceneRunner()
{
    // The render thread goes first, while the window and the game that it works with still exist.
    if (m_world)
        m_world->game.StopRenderThread();
    CApp::sm_pApp = nullptr;
    if (!m_world)
        return;
    // Copied, because the original goes with the world before the path is needed.
    const std::filesystem::path startFolder = m_world->startFolder;
    m_world.reset(); // closing screens still read the game's files
    std::filesystem::current_path(startFolder);
}

CApp& CSceneRunner::GetApp()
{
    return m_world->game;
}

// Scenes

bool CSceneRunner::Open(const std::string& scene)
{
    // "Game" is no registered scene but the game's own first screen.
    if (scene == "Game")
        return OpenGame();
    const auto& scenes = CSceneEntry::GetAll();
    const auto found = scenes.find(scene);
    if (found == scenes.end())
    {
        m_error = "There is no scene " + scene;
        return false;
    }
    // Tests the world first, so that no scene is created without a game to run in.
    return m_world && Open(found->second.create());
}

bool CSceneRunner::Open(std::unique_ptr<CBaseScreen> scene)
{
    if (!m_world)
        return false;
    // Only watches the scene, which the game owns from the next line on. RunFrame sets it to null
    // once the screen is gone.
    m_scene = scene.get();
    m_world->game.m_nextScene = std::move(scene);
    const double start = GetHighResolutionTime();
    RunFrame();
    // Ends as well when the scene closes itself while loading, as m_scene is null then. The limit
    // is in real time, because loading doesn't keep step with the frames.
    while (m_scene && m_scene->GetState() == CBaseScreen::STATE_LOADING)
    {
        if (GetHighResolutionTime() - start > c_longestLoad)
        {
            m_error = m_scene->GetName() + " does not finish loading";
            return false;
        }
        RunFrame();
    }
    g_GameTime.totalTime = 0.0; // loads take as long as they take
    // Frame 0 of a script is the first one after loading.
    m_frame = 0;
    return true;
}

bool CSceneRunner::OpenGame()
{
    if (!m_world)
        return false;
    // Runs one frame to open the screen and doesn't wait for it to load.
    m_world->game.m_opensGame = true;
    RunFrame();
    m_frame = 0;
    return true;
}

// Gives the game's systems once the splash screen, if there is one, is running and marked for
// removal. Null means that it never got that far, and m_error says so.
CGameSystemPointers* CSceneRunner::LeaveFirstScreen()
{
    if (GetApp().screenManager->FindScreenByName("VXSplashScreen"))
    {
        if (!WaitForScreen("VXSplashScreen"))
            return nullptr;
        GetApp().screenManager->FindScreenByName("VXSplashScreen")->MarkForRemoval();
    }
    return m_world->game.GetGameSystems();
}

bool CSceneRunner::Play(const std::string& track)
{
    CGameSystemPointers* const systems = LeaveFirstScreen();
    if (!systems)
        return false;
    const auto packet = std::make_shared<SGameScreenPacket>();
    packet->difficulty = eGameDifficulty::Easy;
    packet->mode = eGameMode::Standard;
    packet->mapName = track;
    packet->modeFiles = ModeFileList::ForTrack(packet->difficulty, track);
    // With a saved game of this type in the profile, the packet doesn't ask for a new one.
    packet->newGame = !CGameProfile::HasSavedGame(*systems, packet->gameType);
    return HandOver(systems, "GameScreen", packet, -5.0f);
}

bool CSceneRunner::EnterTown()
{
    CGameSystemPointers* const systems = LeaveFirstScreen();
    if (!systems)
        return false;
    // Done before the town opens, so that this popup already counts as seen there.
    systems->profile->MarkGenericUnlockViewed("WelcomePopup4.0");
    return HandOver(systems, "MainMenuScreen", nullptr, -5.0f) && WaitForScreen("MainMenuScreen");
}

// Tests before each frame, so a condition that already holds costs none. Returns false and keeps
// the complaint when time is up or the window no longer runs.
bool CSceneRunner::RunUntil(const std::function<bool()>& done, const std::string& complaint)
{
    constexpr int c_mostFrames = 600;
    const double start = GetHighResolutionTime();
    for (int frame = 0; !done(); ++frame)
    {
        // Both limits must be passed. A fast machine may run 600 frames, ten seconds of game time,
        // in a moment and still gets its 90 seconds; a slow one gets its 600 frames even if they
        // take longer.
        if (!IsRunning() || (frame > c_mostFrames && GetHighResolutionTime() - start > c_longestLoad))
        {
            m_error = complaint;
            return false;
        }
        RunFrame();
    }
    return true;
}

bool CSceneRunner::WaitForScreen(const std::string& name)
{
    const auto isShown = [&]
    {
        CScreenManager& screens = *GetApp().screenManager;
        const CBaseScreen* const screen = screens.FindScreenByName(name);
        const CBaseScreen* const transition = screens.FindScreenByName("LoadingScreen");
        // A running screen may still lie under the loading screen, so that has to be gone, unless
        // it is the one waited for.
        return screen && screen->GetState() == CBaseScreen::STATE_RUNNING && (!transition || transition == screen);
    };
    return RunUntil(isShown, "The screen " + name + " does not come");
}

bool CSceneRunner::WaitForScreenToClose(const std::string& name)
{
    // A screen that was never there counts as closed.
    return RunUntil([&] { return !GetApp().screenManager->FindScreenByName(name); }, "The screen " + name + " stays");
}

bool CSceneRunner::PressButton(const std::string& name)
{
    std::optional<CVec2> point;
    // Finds the button and, on the way, its point. A button of that name without a click point is
    // passed over, so the search goes on to others and is repeated each frame.
    const auto find = [&]
    {
        for (const IInput* const listener : GetApp().input->GetListeners())
        {
            const auto* const button = dynamic_cast<const CBaseButton*>(listener);
            if (button && button->GetName() == name && (point = button->FindClickPoint()))
                return true;
        }
        return false;
    };
    if (!RunUntil(find, "No button " + name + " takes input"))
        return false;
    Click(point->x, point->y);
    for (int frame = 0; frame < 3; ++frame) // until the screen has heard of it
        RunFrame();
    return true;
}

// Does the script's actions for a frame and then runs it. An action that waits runs frames of its
// own, which m_frame doesn't count: if one at frame 10 waits for 200 frames, those for frame 11
// still come in the next step.
void CSceneRunner::Step(int frames)
{
    for (int i = 0; i < frames; ++i)
    {
        const auto [first, last] = m_script.equal_range(m_frame);
        // After an error no more actions are done, but the frames go on. The second test of
        // m_error keeps a reason that the action itself has given, rather than covering it with
        // the general one.
        for (auto action = first; action != last; ++action)
            if (m_error.empty() && !Do(action->second) && m_error.empty())
                m_error = "Cannot do: " + action->second.verb + " " + action->second.rest;
        RunFrame();
        ++m_frame;
    }
}

void CSceneRunner::RunFrame()
{
    m_world->window.RunFrame(GetApp());
    const auto& screens = GetApp().screenManager->GetChildren();
    // Compares addresses only, as the screen may already be destroyed. Open relies on the null to
    // stop asking it for its state.
    if (std::ranges::none_of(screens, [this](const auto& screen) { return screen.get() == m_scene; }))
        m_scene = nullptr;
    // Unseen runs don't keep to real time and go as fast as they can.
    if (m_world->show)
        m_world->window.SleepRestOfFrame();
    if (m_world->afterFrame)
        m_world->afterFrame();
}

bool CSceneRunner::IsRunning() const
{
    return m_world && m_world->window.IsRunning();
}

SPicture CSceneRunner::TakePicture()
{
    SPicture picture;
    if (!m_world)
        return picture;
    // The render thread draws a frame while the next is written, so it takes an empty one to see the last.
    CRenderThread& renderThread = *GetApp().GetRenderThread();
    m_world->pictureTarget = &picture;
    renderThread.BeginFrame();
    renderThread.EndFrame(GetFrameGeometry(m_world->window.GetInfo(), CScreenSettings::GetInstance()));
    // The target is a local variable, so the pointer must be cleared before it goes out of reach.
    m_world->pictureTarget = nullptr;
    return picture;
}

// The player

void CSceneRunner::QueuePointer(EventKind kind, float x, float y)
{
    // The layout lies in the middle of the window. Half a unit more, since the window cuts off what is behind the
    // point.
    const SWindowInfo& window = m_world->window.GetInfo();
    // Measures from the middle. With a window 1280 wide, a base of 1024 and a scale of 1.25, unit
    // 100 gives 100.5 - 512 = -411.5, and 640 - 514.375 = 125.625 rounds to pixel 126. copysign
    // moves a negative unit by half a unit the other way, away from zero.
    const auto toPixel = [&](float unit, int client, int base)
    {
        const float middle = unit + std::copysign(0.5f, unit) - static_cast<float>(base) * 0.5f;
        return static_cast<int>(std::lround(static_cast<float>(client) * 0.5f + middle * window.scale));
    };
    Event event;
    event.kind = kind;
    event.x = toPixel(x, window.clientWidth, window.baseWidth);
    event.y = toPixel(y, window.clientHeight, window.baseHeight);
    m_world->window.QueueEvent(event);
}

void CSceneRunner::Press(float x, float y)
{
    QueuePointer(EventKind::PointerDown, x, y);
}

void CSceneRunner::Move(float x, float y)
{
    QueuePointer(EventKind::PointerMove, x, y);
}

void CSceneRunner::Release(float x, float y)
{
    QueuePointer(EventKind::PointerUp, x, y);
}

// Both events are queued before the next frame. A drag needs Press, Move and Release with frames
// between them.
void CSceneRunner::Click(float x, float y)
{
    Press(x, y);
    Release(x, y);
}

void CSceneRunner::PressKey(int code)
{
    // Codes from KEY_SHIFT on go out as key events, lower ones as characters. Each press queues
    // its release at once.
    const bool special = code >= KEY_SHIFT;
    Event event;
    event.code = code;
    event.kind = special ? EventKind::KeyDown : EventKind::CharDown;
    m_world->window.QueueEvent(event);
    event.kind = special ? EventKind::KeyUp : EventKind::CharUp;
    m_world->window.QueueEvent(event);
}

void CSceneRunner::Type(const std::string& text)
{
    // The cast keeps bytes above 127 from becoming negative codes. Text goes through byte by byte.
    for (const char character : text)
        PressKey(character == ' ' ? static_cast<int>(KEY_SPACE) : static_cast<unsigned char>(character));
}

void CSceneRunner::Wheel(float notches)
{
    Event event;
    event.kind = EventKind::Wheel;
    // A notch is 120 in wheel events, so 2 notches give 240 and half a notch 60.
    event.wheel = notches * 120.0f;
    m_world->window.QueueEvent(event);
}

void CSceneRunner::Resize(int width, int height)
{
    Event event;
    event.kind = EventKind::Resized;
    // This kind of event carries the new size in the fields that hold a position for the pointer.
    event.x = width;
    event.y = height;
    m_world->window.QueueEvent(event);
}

// Reads lines of a frame number, a verb and the rest. A number with a plus counts from the action
// before: "10 click 5 5" and then "+5 key enter" act at frames 10 and 15. The count starts at 0
// with each call.
void CSceneRunner::AddScript(const std::string& text)
{
    std::istringstream lines(text);
    int frame = 0;
    for (std::string line; std::getline(lines, line);)
    {
        std::istringstream words(line);
        // Has to look before the number is read, since reading takes the plus as its sign.
        const bool relative = (words >> std::ws).peek() == '+';
        int number = 0;
        SAction action;
        // Empty lines and those that start with # fail here and are passed over. Any other failure
        // is kept as an error, which also stops Step from doing actions.
        if (words >> number >> action.verb)
        {
            frame = relative ? frame + number : number;
            std::getline(words >> std::ws, action.rest);
            m_script.emplace(frame, action);
        }
        else if (!line.empty() && line[0] != '#')
            m_error = "Not an action: " + line;
    }
}

bool CSceneRunner::ClickBuilding(const std::string& screen)
{
    if (!WaitForScreen("MainMenuScreen"))
        return false;
    // The wait has just seen the screen, so the pointer isn't null. The cast to a reference throws
    // if the screen is of another class.
    const auto& town =
        dynamic_cast<CMainMenuScreen_Tablet&>(*GetApp().screenManager->FindScreenByName("MainMenuScreen"));
    for (const auto& [actor, building] : town.GetBuildings())
    {
        if (building.screenName != screen)
            continue;
        // Takes the first building that leads to the screen. The click is only queued, so the
        // screen itself has to be waited for separately.
        Click(building.centre.x, building.centre.y);
        return true;
    }
    return false;
}

bool CSceneRunner::OpenOverEverything(const std::string& screen)
{
    // The popup is made now but opens in the next frame's update. False means that no screen could
    // be made by that name.
    m_world->game.m_nextPopup = GetScreen(screen, m_world->game.GetGameSystems());
    return m_world->game.m_nextPopup != nullptr;
}

bool CSceneRunner::SaveScreen(const std::string& screenAndCaption)
{
    // Two seconds of game time, for movements to come to rest.
    constexpr int c_settlingFrames = 120;
    // The name ends at the first space, and the rest only goes into the file name: "MainMenuScreen
    // at night" is saved as MainMenuScreen-at-night.png. Without a space the whole text is the
    // name.
    const std::string screen =
        GetRunningName(screenAndCaption.substr(0, screenAndCaption.find(' ')), m_world->game.GetGameSystems());
    if (!WaitForScreen(screen))
        return false;
    for (int frame = 0; frame < c_settlingFrames; ++frame)
        RunFrame();
    std::string file = screenAndCaption + ".png";
    std::ranges::replace(file, ' ', '-');
    // The screen may have closed while it settled, and then no picture is saved.
    return GetApp().screenManager->FindScreenByName(screen) && TakePicture().Save(m_world->startFolder / file);
}

// Carries out one line of a script and returns false if it can't. The order of the branches
// matters: verbs that take text come first, and the conditions after them read the numbers as they
// go, so wheel needs only one and the verbs behind it two. An unknown verb fails at a missing
// number or at the last branch.
bool CSceneRunner::Do(const SAction& action)
{
    std::istringstream rest(action.rest);
    float x = 0.0f;
    float y = 0.0f;
    const std::string& verb = action.verb;
    if (verb == "type")
        Type(action.rest);
    else if (verb == "save")
        return TakePicture().Save(m_world->startFolder / action.rest);
    else if (verb == "picture")
        return SaveScreen(action.rest);
    else if (verb == "building")
        return ClickBuilding(action.rest);
    else if (verb == "open")
        return OpenOverEverything(action.rest);
    else if (verb == "play")
        return Play(action.rest);
    else if (verb == "town")
        return EnterTown();
    else if (verb == "wait")
        return WaitForScreen(GetRunningName(action.rest, m_world->game.GetGameSystems()));
    else if (verb == "gone")
        return WaitForScreenToClose(GetRunningName(action.rest, m_world->game.GetGameSystems()));
    else if (verb == "button")
        return PressButton(action.rest);
    else if (verb == "key")
    {
        const auto found = GetKeyNames().find(action.rest);
        // Neither a known name nor a single character. This also catches an empty text before its
        // first character is read.
        if (found == GetKeyNames().end() && action.rest.size() != 1)
            return false;
        PressKey(found != GetKeyNames().end() ? found->second : static_cast<unsigned char>(action.rest[0]));
    }
    else if (!(rest >> x))
        return false;
    else if (verb == "wheel")
        Wheel(x);
    else if (!(rest >> y))
        return false;
    else if (verb == "press")
        Press(x, y);
    else if (verb == "move")
        Move(x, y);
    else if (verb == "release")
        Release(x, y);
    else if (verb == "click")
        Click(x, y);
    else if (verb == "resize")
        Resize(static_cast<int>(x), static_cast<int>(y));
    else
        return false;
    return true;
}
