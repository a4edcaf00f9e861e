/*
 * Opens the game's window and drives its frames. Open checks OpenGL, chooses a rectangle and
 * creates the window; RunFrame then hands out events, settles a finished drag and updates the app,
 * in that order. Events wait in m_waiting, and a frame stops handing them out at the first that
 * would follow a change of the same key or the pointer too soon. m_placement keeps the windowed
 * position and size through full screen, with GetPlacement refreshing it from the live window.
 */
#include "Framework/BaseApplication/MainWindow.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/IO/Input.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Platform/clock.h"
#include "Platform/dialogs.h"
#include "Platform/gl_context.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <utility>

namespace
{

constexpr double c_frameLength = 1.0 / 60.0;
constexpr double c_dragPause = 0.5; // this long without a step, and the drag is over
constexpr int c_dragSteps = 3;      // the desktop itself places a window in one or two
constexpr Size c_smallestWindow = {640, 480};
constexpr int c_tallestFrame = 40; // what a desktop adds above and below is known only once the window is open
constexpr float c_oldestOpenGL = 2.0f;

const char* TextOf(ProbeFailure failure)
{
    switch (failure)
    {
    case ProbeFailure::Window:
        return "Failure creating window";
    case ProbeFailure::PixelFormat:
        return "No matching pixel format was found";
    case ProbeFailure::Context:
        return "Failure creating basic OpenGL context";
    case ProbeFailure::Current:
        return "Failure using basic OpenGL context";
    default:
        return "";
    }
}

bool IsKeyEvent(const Event& event)
{
    return event.kind == EventKind::KeyDown || event.kind == EventKind::KeyUp || event.kind == EventKind::CharDown ||
           event.kind == EventKind::CharUp;
}

bool IsDownEvent(const Event& event)
{
    return event.kind == EventKind::KeyDown || event.kind == EventKind::CharDown;
}

// Upper and lower case are one key to the input object.
size_t KeyIndex(const Event& event)
{
    // The clamp keeps the index inside the key sets and the argument within what toupper accepts.
    // Code 97, 'a', becomes 65, 'A'; codes from 256 on stay as they are.
    const int code = std::clamp(event.code, 0, KEY_COUNT - 1);
    return static_cast<size_t>(code < 256 ? std::toupper(code) : code);
}

int64_t SharedLength(int start, int length, int otherStart, int otherLength)
{
    // Computed in 64 bits so that neither the sums nor the area overflow. 100 to 150 and 120 to
    // 220 share 150 - 120 = 30; ranges apart give a negative number, which becomes 0.
    const int64_t end = std::min(int64_t{start} + length, int64_t{otherStart} + otherLength);
    return std::max<int64_t>(end - std::max(start, otherStart), 0);
}

int64_t SharedArea(const Rect& one, const Rect& other)
{
    return SharedLength(one.x, one.width, other.x, other.width) *
           SharedLength(one.y, one.height, other.y, other.height);
}

void MoveIn(int& start, int& length, int roomStart, int room)
{
    // The length is cut first, or the upper bound of the clamp could fall below the lower. A start
    // of 1800 with length 400 in a room of 0 to 1920 becomes 1520.
    length = std::min(length, room);
    start = std::clamp(start, roomStart, roomStart + room - length);
}

// An edge counts as dragged when its own coordinate has moved: x from 100 to 80 and width from 400
// to 420 leave the right edge at 500, so the answer is Left. If opposite edges both moved, left
// and top win.
eWindowEdge DraggedEdge(const Rect& before, const Rect& now)
{
    const bool left = before.x != now.x;
    const bool top = before.y != now.y;
    const bool right = before.x + before.width != now.x + now.width;
    const bool bottom = before.y + before.height != now.y + now.height;
    if (top)
        return left ? eWindowEdge::TopLeft : (right ? eWindowEdge::TopRight : eWindowEdge::Top);
    if (bottom)
        return left ? eWindowEdge::BottomLeft : (right ? eWindowEdge::BottomRight : eWindowEdge::Bottom);
    return left ? eWindowEdge::Left : (right ? eWindowEdge::Right : eWindowEdge::None);
}

} // namespace

std::string CMainWindow::CheckOpenGLVersion(const std::string& version)
{
    float number = 0.0f;
    if (version.size() >= 3)
    {
        // Three characters are enough for major and minor: "4.6.0" gives 4.6. A shorter or
        // unreadable text leaves 0, which fails the test below and so yields the error message.
        const auto result = std::from_chars(version.data(), version.data() + 3, number);
        if (result.ec != std::errc())
            QZLog("Unable to parse GL version: %s", version);
    }
    if (number >= c_oldestOpenGL)
        return {};
    return StringHelper::Format("This game requires OpenGL %.1f or greater to run. Current version: [%s]. Please try "
                                "updating your graphics drivers",
                                c_oldestOpenGL, version);
}

Size CMainWindow::ComputeWindowSize(const SWindowPlacement& placement, Size desktop)
{
    Size size = placement.windowed ? Size{placement.resx, placement.resy} : desktop;
    // Without a usable size the window gets two thirds of the desktop's height at 16:9: a desktop
    // of 1920 x 1080 gives 720 and 16 * 720 / 9 = 1280.
    if (size.width < 1 || size.height < 1)
    {
        size.height = 2 * desktop.height / 3;
        size.width = 16 * size.height / 9;
    }
    return {std::min(size.width, desktop.width), std::min(size.height, desktop.height)};
}

Rect CMainWindow::MoveIntoView(Rect window, const std::vector<Rect>& screens)
{
    const auto area = [&](const Rect& screen) { return SharedArea(window, screen); };
    // Picks the screen that shows most of the window. With no screens at all the result is the
    // end, which the next test catches before it is read.
    const auto screen = std::ranges::max_element(screens, {}, area);
    if (screen == screens.end() || area(*screen) == 0)
        return window; // it will be centred
    const auto isShown = [&](int x, int y) {
        return std::ranges::any_of(screens, [&](const Rect& one) { return SharedArea({x, y, 1, 1}, one) > 0; });
    };
    // The last pixel inside the window, hence the 1. A window across two monitors stays put as
    // long as each corner is on one of them.
    const int right = window.x + window.width - 1;
    const int bottom = window.y + window.height - 1;
    if (!isShown(window.x, window.y) || !isShown(right, window.y) || !isShown(window.x, bottom) ||
        !isShown(right, bottom))
    {
        MoveIn(window.x, window.width, screen->x, screen->width);
        // The room is lower by the frame's height: on a screen 1080 high, a window of height 1000
        // at y 200 moves up to 40.
        MoveIn(window.y, window.height, screen->y, screen->height - c_tallestFrame);
    }
    return window;
}

Rect CMainWindow::ChooseWindowRect()
{
    Rect screen = ScreenOf({m_placement.posx, m_placement.posy, m_placement.resx, m_placement.resy});
    if (screen.width < 1 || screen.height < 1)
    {
        ShowMessageBox("GetWindowRect() failed! Creating 480p window", "");
        m_placement.windowed = true;
        screen = {0, 0, c_smallestWindow.width, c_smallestWindow.height};
    }
    const Size size = ComputeWindowSize(m_placement, {screen.width, screen.height});
    // Full screen and windows without a stored size are centred: 1280 x 720 on 1920 x 1080 starts
    // at 320, 180, while full screen gets an offset of 0.
    if (!m_placement.windowed || m_placement.resx < 1 || m_placement.resy < 1)
        return {screen.x + (screen.width - size.width) / 2, screen.y + (screen.height - size.height) / 2, size.width,
                size.height};
    const Rect window = {m_placement.posx, m_placement.posy, size.width, size.height};
    // A position read from the live window is used as it is. One that came in through Open may
    // belong to a monitor that is gone, so it is checked.
    return m_stoodThere ? window : MoveIntoView(window, ScreenAreas());
}

bool CMainWindow::Open(const std::string& title, const SWindowPlacement& placement)
{
    Close();
    m_placement = placement;
    if (!HasDisplay())
    {
        m_openError = "The game needs a display, and none was found";
        return false;
    }
    ProbeFailure failure = ProbeFailure::None;
    // Probed before the real window is created, so a failure ends with a message in m_openError
    // and no window.
    const std::string version = ProbeOpenGL(&failure);
    m_openError = failure != ProbeFailure::None ? TextOf(failure) : CheckOpenGLVersion(version);
    if (!m_openError.empty())
        return false;
    const Rect client = ChooseWindowRect();
    if (!OpenWindow(title, client, !m_placement.windowed))
    {
        m_openError = TextOf(ProbeFailure::Window);
        return false;
    }
    SetMinimumSize(c_smallestWindow);
    // The real rectangle is read back, as the desktop may not have granted the one asked for.
    // Later drags are measured against it.
    m_settled = WindowRect();
    ApplyLetterbox(m_settled.width, m_settled.height, m_info, CScreenSettings::GetInstance());
    // The viewport and the cursor are left to the first HandOutEvents, because the cursor needs
    // the app.
    m_fresh = true;
    m_running = true;
    return true;
}

void CMainWindow::Close()
{
    CloseWindow();
    m_waiting.clear();
    // A key held while the window closes must not count as held in the next one.
    m_heldKeys.reset();
    m_stoodThere = false;
    m_running = false;
}

void CMainWindow::RunFrame(CApp& app)
{
    CApp::PreFrame();
    HandOutEvents(app);
    SettleDrag();
    app.Update();
    CApp::PostFrame();
    if (app.IsQuitRequested())
        m_running = false;
}

void CMainWindow::SleepRestOfFrame()
{
    const double now = GetHighResolutionTime();
    // Counted from the last target, not from now, so small delays do not add up. After a target of
    // 10.000 the next is 10.017: at 10.010 it sleeps 0.007, but at 10.050 the target moves to
    // 10.050 and no lost frames are made up.
    m_nextFrame = std::max(m_nextFrame + c_frameLength, now);
    if (m_nextFrame > now)
        SleepSeconds(m_nextFrame - now);
}

void CMainWindow::QueueEvent(const Event& event)
{
    // Of several moves in a row only the last counts: mice report up to a thousand a second.
    const bool merges =
        event.kind == EventKind::PointerMove || event.kind == EventKind::Moved || event.kind == EventKind::Resized;
    // Only the newest entry is compared, so a press between two moves keeps both, and with them
    // the place where it happened.
    if (merges && !m_waiting.empty() && m_waiting.back().kind == event.kind)
        m_waiting.back() = event;
    else
        m_waiting.push_back(event);
}

bool CMainWindow::MustWait(const Event& event) const
{
    // After a press or release the pointer rests until the next frame, so a quick click shows as
    // pressed for one frame and the press keeps its position.
    if (event.kind == EventKind::PointerMove || event.kind == EventKind::PointerDown ||
        event.kind == EventKind::PointerUp)
        return m_pointerChanged;
    // A repeat of the held state passes freely. Down and up of one key in the same frame are
    // split: the up waits for the next.
    const bool changes = IsKeyEvent(event) && m_heldKeys[KeyIndex(event)] != IsDownEvent(event);
    return changes && m_changedKeys[KeyIndex(event)];
}

void CMainWindow::HandOutEvents(CApp& app)
{
    if (m_fresh)
    {
        m_fresh = false;
        QueueViewport();
        SetCursorMode(app);
    }
    // New events go behind those left over from the last frame, so the order of arrival holds.
    for (Event event; NextEvent(event);)
        QueueEvent(event);
    m_pointerChanged = false;
    m_changedKeys.reset();
    // The first event that must wait also stops those behind it; letting them pass would change
    // their order.
    while (!m_waiting.empty() && !MustWait(m_waiting.front()))
    {
        const Event event = m_waiting.front();
        m_waiting.pop_front();
        HandOut(event, app);
    }
}

void CMainWindow::HandOut(const Event& event, CApp& app)
{
    switch (event.kind)
    {
    case EventKind::Quit:
        m_running = false;
        break;
    case EventKind::Moved:
        NoteDrag();
        break;
    case EventKind::Resized:
        // The letterbox comes first, since the viewport is computed from the m_info it fills.
        ApplyLetterbox(event.x, event.y, m_info, CScreenSettings::GetInstance());
        QueueViewport();
        app.ScreenSizeChanged();
        NoteDrag();
        break;
    case EventKind::ToggleFullScreen:
        ToggleFullScreen(app);
        break;
    case EventKind::ToggleSoftwareCursor:
        m_placement.softwareCursor = !m_placement.softwareCursor;
        SetCursorMode(app);
        break;
    case EventKind::PointerDown:
    case EventKind::PointerUp:
        SetPressedCursor(event.kind == EventKind::PointerDown);
        m_pointerChanged = true;
        break;
    default:
        break;
    }
    if (IsKeyEvent(event))
    {
        const size_t key = KeyIndex(event);
        // Worked out before the held state is overwritten, and combined with the old value so that
        // a later repeat does not clear the mark MustWait relies on.
        m_changedKeys[key] = m_changedKeys[key] || m_heldKeys[key] != IsDownEvent(event);
        m_heldKeys[key] = IsDownEvent(event);
    }
    // An app without an input object still gets its window events above.
    if (app.input)
        FeedInput(event, *app.input);
}

void CMainWindow::FeedInput(const Event& event, CInput& input) const
{
    int logicalX = 0;
    int logicalY = 0;
    // Positions arrive in window pixels and are turned into the game's logical coordinates through
    // the current letterbox.
    ClientToLogical(m_info, event.x, event.y, logicalX, logicalY);
    const float x = static_cast<float>(logicalX);
    const float y = static_cast<float>(logicalY);
    switch (event.kind)
    {
    case EventKind::PointerMove:
        input.TouchMoved(0, x, y, 0, CInput::c_mouse, 1.0f);
        break;
    case EventKind::PointerDown:
        input.TouchBegan(0, x, y, 0, CInput::c_mouse, 1.0f);
        break;
    case EventKind::PointerUp:
        input.TouchEnded(0, x, y, 0, CInput::c_mouse);
        break;
    case EventKind::KeyDown:
        input.SpecialKeyDown(event.code);
        break;
    case EventKind::KeyUp:
        input.SpecialKeyUp(event.code);
        break;
    case EventKind::CharDown:
        input.CharKeyDown(event.code, event.typed);
        break;
    case EventKind::CharUp:
        input.CharKeyUp(event.code);
        break;
    case EventKind::Wheel:
        input.MouseWheel(event.wheel);
        break;
    default:
        break;
    }
}

void CMainWindow::QueueViewport() const
{
    const SFrameGeometry geometry = GetFrameGeometry(m_info, CScreenSettings::GetInstance());
    RenderSystem::SetViewport(geometry.viewX, geometry.viewY, geometry.viewWidth, geometry.viewHeight);
}

void CMainWindow::ToggleFullScreen(CApp& app)
{
    // This must come before the switch of mode, because GetPlacement records the rectangle only
    // while the window counts as windowed.
    GetPlacement(); // the window comes back to where it stands now
    m_placement.windowed = !m_placement.windowed;
    app.SetWindowed(m_placement.windowed);
    SetWindowMode(!m_placement.windowed, ChooseWindowRect());
    SetMinimumSize(c_smallestWindow);
    SetCursorMode(app);
    m_placementChanged = true;
}

void CMainWindow::SetCursorMode(CApp& app) const
{
    const bool canDraw = app.input && app.input->HasSoftwareCursor();
    // The system cursor is hidden only if a software cursor is wanted and the input object can
    // draw it; otherwise the player would have none.
    ShowSystemCursor(!m_placement.softwareCursor || !canDraw);
    app.SetSoftwareCursor(m_placement.softwareCursor);
}

void CMainWindow::NoteDrag()
{
    m_lastDragStep = GetHighResolutionTime();
    // Counts the steps handed out, after QueueEvent has merged moves that came in a row.
    ++m_dragSteps;
}

void CMainWindow::SettleDrag()
{
    // A negative time means that no drag is pending. A drag that pauses with the button still down
    // is not over.
    if (m_lastDragStep < 0.0 || GetHighResolutionTime() - m_lastDragStep < c_dragPause || IsMouseHeld())
        return;
    const Rect now = WindowRect();
    // Fewer steps, or a tiled window, point to the desktop, whose choice of size is left alone.
    const bool byPlayer = m_dragSteps >= c_dragSteps && !IsWindowTiled();
    const bool sized = now.width != m_settled.width || now.height != m_settled.height;
    if (byPlayer && sized && m_placement.windowed)
    {
        const SWindowFrame dragged = {now.x, now.y, now.x + now.width, now.y + now.height};
        // The comparison with the last settled rectangle tells which edge was pulled, which
        // ConstrainAspect needs. A plain move does not get here.
        const SWindowFrame fitted = ConstrainAspect(dragged, DraggedEdge(m_settled, now));
        if (fitted != dragged)
            SetWindowMode(false, {fitted.left, fitted.top, fitted.right - fitted.left, fitted.bottom - fitted.top});
    }
    // Read again because the correction may have changed the window; the next drag starts from
    // this rectangle.
    m_settled = WindowRect();
    m_lastDragStep = -1.0;
    m_dragSteps = 0;
    m_placementChanged = m_placementChanged || m_placement.windowed;
}

const SWindowPlacement& CMainWindow::GetPlacement()
{
    const Rect now = WindowRect();
    // In full screen, when tiled or without a width, the stored rectangle stays, so the last
    // ordinary one is what the caller gets.
    if (m_placement.windowed && now.width > 0 && !IsWindowTiled())
    {
        m_placement.resx = now.width;
        m_placement.resy = now.height;
        m_placement.posx = now.x;
        m_placement.posy = now.y;
        m_stoodThere = true;
    }
    return m_placement;
}

bool CMainWindow::TakePlacementChange()
{
    // Reading clears the mark, so a change is reported once.
    return std::exchange(m_placementChanged, false);
}
