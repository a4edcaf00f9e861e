#pragma once

#include "Framework/BaseApplication/WindowInfo.h"
#include "Platform/window.h"

#include <bitset>
#include <deque>
#include <string>
#include <vector>

class CApp;
class CInput;

// How the window stands on the desktop: what the player's configuration keeps.
struct SWindowPlacement
{
    bool windowed = false;
    int32_t resx = 0; // the client size while windowed, in pixels; 0: chosen from the desktop
    int32_t resy = 0;
    int32_t posx = 0; // where its frame stands
    int32_t posy = 0;
    bool softwareCursor = false;
};

// The window that the program, the scene viewer and the tests run an application in: keeps its letterbox in step with
// its size, and hands what the player does to the application. Main thread only.
//
//     CMainWindow window;
//     if (!window.Open("Plimb Wars", placement)) ...
//     app.InitCore(); app.StartRenderThread(window.GetInfo()); app.Start();
//     while (window.IsRunning()) { window.RunFrame(app); window.SleepRestOfFrame(); }
//     app.StopRenderThread(); window.Close();
class CMainWindow
{
public:
    CMainWindow() = default;
    CMainWindow(const CMainWindow&) = delete;
    CMainWindow& operator=(const CMainWindow&) = delete;
    ~CMainWindow() { Close(); }

    // False, with a message for the player in GetOpenError, when this machine cannot show the game.
    bool Open(const std::string& title, const SWindowPlacement& placement);
    const std::string& GetOpenError() const { return m_openError; }
    void Close();

    // One frame of the application: its first meeting with the render thread, the window's events, its update and its
    // second meeting.
    void RunFrame(CApp& app);
    // Sleeps until 1/60 s after the frame should have begun, so that what one sleep takes too long the next gives back.
    // A frame that took longer is followed at once, and time counts from there.
    void SleepRestOfFrame();

    // False once the player or the application asked to quit.
    bool IsRunning() const { return m_running; }

    const SWindowInfo& GetInfo() const { return m_info; }
    const SWindowPlacement& GetPlacement();
    // True once after each change of the placement, half a second after the player's last move.
    bool TakePlacementChange();

    // Adds an event behind those that wait, as if the player had caused it.
    void QueueEvent(const Event& event);

    // Hands out the events that wait, in order. A second change of the same button or key, and a pointer move after its
    // press or release, wait for the next frame with everything behind them: the application looks once a frame, and
    // would miss the click.
    void HandOutEvents(CApp& app);

    // The client size for the placement's mode on this desktop.
    static Size ComputeWindowSize(const SWindowPlacement& placement, Size desktop);
    // A window that the screens show whole stays where it is. Another, as after a change of screens, is moved into the
    // one that shows most of it, and cut to its size.
    static Rect MoveIntoView(Rect window, const std::vector<Rect>& screens);
    // What to tell the player about a driver with this GL_VERSION text; empty when it can show the game.
    static std::string CheckOpenGLVersion(const std::string& version);

private:
    bool MustWait(const Event& event) const;
    void HandOut(const Event& event, CApp& app);
    void FeedInput(const Event& event, CInput& input) const;
    void QueueViewport() const;
    Rect ChooseWindowRect();
    void ToggleFullScreen(CApp& app);
    void SetCursorMode(CApp& app) const;
    void NoteDrag();
    void SettleDrag();

    SWindowInfo m_info;
    SWindowPlacement m_placement;
    bool m_stoodThere = false; // since it was opened: if half outside, then by the player's choice
    std::string m_openError;
    std::deque<Event> m_waiting;
    std::bitset<KEY_COUNT> m_heldKeys;
    std::bitset<KEY_COUNT> m_changedKeys; // in this frame
    bool m_pointerChanged = false;        // in this frame
    bool m_running = false;
    bool m_fresh = false;     // opened, and no frame has run yet
    double m_nextFrame = 0.0; // when it begins

    // A drag of the window or its edge, told from single steps by the desktop by the number of its events.
    Rect m_settled; // the client area before it
    double m_lastDragStep = -1.0;
    int m_dragSteps = 0;
    bool m_placementChanged = false;
};
