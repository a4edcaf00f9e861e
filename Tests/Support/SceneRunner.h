#pragma once

#include "Tests/Support/Picture.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

class CApp;
class CBaseScreen;
enum class EventKind;
struct CGameSystemPointers;
struct SRenderCounts;

// Plays a scene of Tests/Scenes/ as the game would: in the real window, with its render thread and the game's own
// frame. Every frame counts as 1/60 s and the random numbers start from the same seed, so a scene plays the same each
// time. No display is needed. A picture test reads:
//
//     CSceneRunner runner;
//     ASSERT_TRUE(runner.Open("Field")) << runner.GetError();
//     runner.Click(256, 192);
//     runner.Step(30);
//     EXPECT_EQ(runner.TakePicture().At(640, 360), c_grass);
//
// Positions are logical units, as screens see them: (0, 0) to (512, 384) is the layout's area in the middle of the
// window, and x runs from -85 to 597 in a window of 16:9. What the player does is handed out with the next frames, one
// change of a button or key a frame.
//
// The same from the shell, run from anywhere:
//
//     build/release/SceneViewer                                      lists the scenes
//     build/release/SceneViewer Field --frames 60 --save field.png   plays a second and saves the picture
//     build/release/SceneViewer Field --input clicks.txt             plays a script
//     build/release/SceneViewer Field --show                         opens a window to play in
//     build/release/SceneViewer Game --input first_round.txt         the real game, from its first screen on
//     build/release/SceneViewer Game --player saves --date 2027-03-01   with that folder of player files, on that day
//
// A script has one action a line, after the number of the frame that it comes before:
//
//     # frame  action
//     10       click 256 192        also: press, move, release, each with x and y
//     20       key escape           also: enter, tab, space, backspace, left, right, up to one character
//     25       type Hello           one character a frame
//     30       wheel -1             notches; away from the player is positive
//     40       resize 1024 1024     pixels
//     60       save after.png
//     60       play monkey_lane     from the game's first screen straight to that track; "town" alone enters the town
//     +10      wait PauseScreen     "+10": ten frames after the line before
//     +0       button Resume        clicks the button of that name, as soon as it takes input
//     +0       gone PauseScreen
//     +0       building SettingsScreen    clicks the town's building that opens this screen
//     +0       open ProcessingScreen      over everything, for a screen to which no click leads
//     +0       picture WinScreen boss     gives the screen two seconds to settle and saves WinScreen-boss.png
//
// From "wait" on they wait, for the screen to run with no transition over it, for the button, or for the screen's end;
// the script's frames don't count meanwhile.
class CSceneRunner
{
public:
    struct SOptions
    {
        int width = 1280; // pixels
        int height = 720;
        uint32_t seed = 1;
        bool ultra = false;              // the program's own sheets, which take four times as long to load
        bool show = false;               // on the display, at 60 frames a second
        SRenderCounts* counts = nullptr; // with it nothing is drawn, only counted
        bool newerRoad = false;          // co-op runs over CConnectionManager
        std::function<void()> afterFrame = {};
    };

    CSceneRunner() : CSceneRunner(SOptions()) {}
    explicit CSceneRunner(const SOptions& options);
    CSceneRunner(const CSceneRunner&) = delete;
    CSceneRunner& operator=(const CSceneRunner&) = delete;
    ~CSceneRunner();

    // Closes the scene before and waits until the new one has loaded. False: see GetError.
    bool Open(const std::string& scene);
    bool Open(std::unique_ptr<CBaseScreen> scene);
    // Opens the game's own first screen instead; the scene "Game" is this.
    bool OpenGame();
    // From the first screen straight to an easy game on that track, or on with the saved one; wait for it as usual.
    bool Play(const std::string& track = "monkey_lane");
    // Or to the town, without intro and welcome; this waits for it.
    bool EnterTown();
    const std::string& GetError() const { return m_error; } // also of a line that a script cannot mean

    CApp& GetApp();
    CBaseScreen* GetScene() const { return m_scene; } // null once it has closed itself

    void Step(int frames = 1);
    bool IsRunning() const; // false once the scene or the player asked to quit

    void Press(float x, float y);
    void Move(float x, float y);
    void Release(float x, float y);
    void Click(float x, float y);
    void PressKey(int code); // and lets it go: a character or a special key
    void Type(const std::string& text);
    void Wheel(float notches);
    void Resize(int width, int height);

    // These run frames until it can be done. False, with GetError, when that does not happen in good time: loads take
    // real time, games take frames, and the wait ends only when both have run out.
    bool RunUntil(const std::function<bool()>& done, const std::string& complaint);
    bool WaitForScreen(const std::string& name);
    bool WaitForScreenToClose(const std::string& name);
    bool PressButton(const std::string& name);

    // Adds the actions of a script; frames count from the opening of the scene.
    void AddScript(const std::string& text);
    int GetLastScriptFrame() const { return m_script.empty() ? 0 : m_script.rbegin()->first; }

    // The window as the last frame left it.
    SPicture TakePicture();

private:
    struct SWorld;
    struct SAction
    {
        std::string verb;
        std::string rest;
    };

    bool Start(const SOptions& options);
    CGameSystemPointers* LeaveFirstScreen();
    void RunFrame();
    void QueuePointer(EventKind kind, float x, float y);
    bool ClickBuilding(const std::string& screen);
    bool OpenOverEverything(const std::string& screen);
    bool SaveScreen(const std::string& screenAndCaption);
    bool Do(const SAction& action);

    std::unique_ptr<SWorld> m_world;
    CBaseScreen* m_scene = nullptr;
    std::multimap<int, SAction> m_script; // by frame
    int m_frame = 0;
    std::string m_error;
};
