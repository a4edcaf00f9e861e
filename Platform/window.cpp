#include "Platform/window.h"

#include "Platform/clock.h"
#include "Platform/sdl_window.h"
#include "Platform/window_images.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <utility>

namespace
{

SDL_Window* s_window = nullptr;
bool s_maximised = false; // before it filled the screen
SDL_Cursor* s_normalCursor = nullptr;
SDL_Cursor* s_pressedCursor = nullptr;

std::deque<Event> s_translated;                     // one event of the system can be two of ours
std::array<int, SDL_NUM_SCANCODES> s_sentCode = {}; // what each key that is down was reported as; 0: nothing
SDL_Keysym s_textKey = {};                          // the key whose character comes with the next text event

constexpr Uint32 c_postedEvent = SDL_USEREVENT;
constexpr double c_sizeTimeout = 0.09; // seconds; SDL's own are 0.1, by a coarser clock

int SpecialKeyOf(SDL_Scancode key)
{
    switch (key)
    {
    case SDL_SCANCODE_LSHIFT:
    case SDL_SCANCODE_RSHIFT:
        return KEY_SHIFT;
    case SDL_SCANCODE_CAPSLOCK:
        return KEY_CAPS_LOCK;
    case SDL_SCANCODE_LCTRL:
    case SDL_SCANCODE_RCTRL:
        return KEY_CONTROL;
    case SDL_SCANCODE_LEFT:
        return KEY_LEFT;
    case SDL_SCANCODE_RIGHT:
        return KEY_RIGHT;
    case SDL_SCANCODE_BACKSPACE:
        return KEY_BACKSPACE;
    case SDL_SCANCODE_ESCAPE:
        return KEY_ESCAPE;
    case SDL_SCANCODE_RETURN:
    case SDL_SCANCODE_KP_ENTER:
        return KEY_ENTER;
    case SDL_SCANCODE_TAB:
        return KEY_TAB;
    case SDL_SCANCODE_SPACE:
        return KEY_SPACE;
    default:
        return 0;
    }
}

Event MakeEvent(EventKind kind, int x = 0, int y = 0)
{
    Event event;
    event.kind = kind;
    event.x = x;
    event.y = y;
    return event;
}

void SendKey(int code, bool down, int typed = 0)
{
    const bool special = code >= KEY_SHIFT;
    Event event = MakeEvent(special ? (down ? EventKind::KeyDown : EventKind::KeyUp)
                                    : (down ? EventKind::CharDown : EventKind::CharUp));
    event.code = code;
    event.typed = typed;
    s_translated.push_back(event);
}

void ReleaseKey(SDL_Scancode key)
{
    const int code = std::exchange(s_sentCode[key], 0);
    // Two keys can be one to the game: the second Shift still holds it.
    if (code != 0 && std::find(s_sentCode.begin(), s_sentCode.end(), code) == s_sentCode.end())
        SendKey(code, false);
}

void PressKey(SDL_Scancode key, int code, int typed = 0)
{
    if (s_sentCode[key] != 0 && s_sentCode[key] != code)
        ReleaseKey(key); // it repeats as another character since Shift changed
    s_sentCode[key] = code;
    SendKey(code, true, typed);
}

bool IsLetter(int character)
{
    return (character >= 'A' && character <= 'Z') || (character >= 'a' && character <= 'z');
}

bool IsLetterOrDigit(int character)
{
    return IsLetter(character) || (character >= '0' && character <= '9');
}

// What a game's shortcuts are made of.
bool IsShortcut(int character)
{
    return IsLetterOrDigit(character) || character == ',' || character == '.' || character == '-';
}

// 0: a key that writes nothing there, such as "Home".
int UsCharacterOf(SDL_Scancode key)
{
    const char* name = SDL_GetScancodeName(key);
    return name[0] != 0 && name[1] == 0 ? name[0] : 0;
}

// What a key counts as whose character is no shortcut, such as a Cyrillic letter or a French digit without Shift: the
// shortcut in its place on a US keyboard. 0: there is none.
int ShortcutByPlace(const SDL_Keysym& key, int character)
{
    if (key.mod & (KMOD_CTRL | KMOD_ALT | KMOD_MODE))
        return 0;
    const int shortcut = UsCharacterOf(key.scancode);
    // Latin layouts print the comma and the full stop elsewhere: in the comma's place, the French have the full stop.
    // Their comma is in the M's place, and with Shift a question mark, not the M.
    const bool latin = character < 256;
    const bool counts = latin ? IsLetterOrDigit(shortcut) : IsShortcut(shortcut);
    const bool countsWithShift = !latin && IsLetter(shortcut);
    return counts && (countsWithShift || !(key.mod & KMOD_SHIFT)) ? shortcut : 0;
}

// The letter that Ctrl is pressed with, for keys that write no Latin ones that of a US keyboard. 0: another key.
int ControlLetterOf(const SDL_Keysym& key)
{
    const int letter = key.sym >= 0x100 ? UsCharacterOf(key.scancode) : key.sym;
    return IsLetter(letter) ? letter : 0;
}

void TranslateKeyDown(const SDL_KeyboardEvent& key)
{
    s_textKey = {};
    const SDL_Scancode scancode = key.keysym.scancode;
    const bool alt = (key.keysym.mod & KMOD_ALT) != 0;
    const int special = SpecialKeyOf(scancode);
    if (scancode == SDL_SCANCODE_F11 || (alt && special == KEY_ENTER))
    {
        if (key.repeat == 0)
            s_translated.push_back(MakeEvent(EventKind::ToggleFullScreen));
    }
    else if (key.keysym.mod & KMOD_LALT)
    {
        // Alt with another key belongs to the desktop.
    }
    else if (special == KEY_ESCAPE && key.repeat != 0)
    {
        // Screens that open or close clear the input: a repeat would count as a new press.
    }
    else if (special != 0)
    {
        PressKey(scancode, special);
    }
    else if (const int letter = ControlLetterOf(key.keysym); letter != 0 && (key.keysym.mod & KMOD_CTRL))
    {
        PressKey(scancode, letter & 31); // no text event comes for these
    }
    else
    {
        s_textKey = key.keysym;
    }
}

void TranslateText(const char* text)
{
    const SDL_Keysym key = std::exchange(s_textKey, {});
    const unsigned char first = static_cast<unsigned char>(text[0]);
    int character = first;
    if (first >= 0x80)
    {
        // Two bytes hold the characters up to 0x7ff; the input object knows those below 256.
        character = (first & 0xe0) == 0xc0 ? (first & 0x1f) << 6 | (text[1] & 0x3f) : 256;
    }
    if (key.scancode == SDL_SCANCODE_UNKNOWN || character == 0)
        return;
    const int shortcut = IsShortcut(character) ? 0 : ShortcutByPlace(key, character);
    if (shortcut != 0)
        PressKey(key.scancode, shortcut, character);
    else if (character < 256)
        PressKey(key.scancode, character);
}

void TranslateWindowEvent(const SDL_WindowEvent& change)
{
    // A minimised window has no size, and is nowhere.
    if (!s_window || (SDL_GetWindowFlags(s_window) & SDL_WINDOW_MINIMIZED))
        return;
    if (change.event == SDL_WINDOWEVENT_SIZE_CHANGED)
    {
        // After a change of mode an old size can still be under way.
        const Rect now = WindowRect();
        if (now.width == change.data1 && now.height == change.data2 && now.width > 0 && now.height > 0)
            s_translated.push_back(MakeEvent(EventKind::Resized, now.width, now.height));
    }
    else if (change.event == SDL_WINDOWEVENT_MOVED)
    {
        s_translated.push_back(MakeEvent(EventKind::Moved));
    }
}

SDL_Surface* SurfaceOf(WindowImage& image)
{
    return SDL_CreateRGBSurfaceWithFormatFrom(image.data(), c_windowImageSize, c_windowImageSize, 32,
                                              c_windowImageSize * 4, SDL_PIXELFORMAT_RGBA32);
}

SDL_Cursor* MakeCursor(bool pressed)
{
    WindowImage image = PaintCursor(pressed);
    SDL_Surface* surface = SurfaceOf(image);
    SDL_Cursor* cursor = SDL_CreateColorCursor(surface, c_cursorTip, c_cursorTip);
    SDL_FreeSurface(surface);
    return cursor;
}

// How far the desktop's frame puts the client area to the right and down.
Size FrameOffset()
{
    Size offset;
    if (SDL_GetWindowBordersSize(s_window, &offset.height, &offset.width, nullptr, nullptr) != 0)
        return {};
    return offset;
}

// False when the desktop didn't answer: SDL waits for that, and then reports the size as granted.
bool ResizeWindow(const Rect& rect)
{
    const double start = GetHighResolutionTime();
    SDL_SetWindowSize(s_window, rect.width, rect.height);
    return GetHighResolutionTime() - start < c_sizeTimeout;
}

bool TouchesADisplay(const Rect& rect)
{
    const SDL_Rect window = {rect.x, rect.y, rect.width, rect.height};
    for (int display = 0; display < SDL_GetNumVideoDisplays(); ++display)
    {
        SDL_Rect bounds;
        if (SDL_GetDisplayBounds(display, &bounds) == 0 && SDL_HasIntersection(&window, &bounds))
            return true;
    }
    return false;
}

// SDL makes a Quit of SIGTERM. Closing the terminal that the game was started from sends another signal, and ends who
// reads its output in "./play | tee log": neither may end the game before it has saved.
void QuitWithTheTerminal()
{
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN); // "nohup" has the game outlive it
    std::signal(SIGPIPE, SIG_IGN);
}

} // namespace

SDL_Window* GetSdlWindow()
{
    return s_window;
}

bool IsOnTopOfSdl3()
{
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= 50;
}

bool StartVideo()
{
    if (SDL_WasInit(SDL_INIT_VIDEO))
        return true;
    const char* named = std::getenv("SDL_VIDEODRIVER");
    if (!named && !std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY"))
        return false;
    if (!named && !std::getenv("WAYLAND_DISPLAY"))
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11"); // else a display that does not answer has the others complain too
    setenv("SDL_VIDEO_X11_WMCLASS", "PWARWIN", 0);
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        return false;
    const char* driver = SDL_GetCurrentVideoDriver();
    const bool unseen = std::strcmp(driver, "offscreen") == 0 || std::strcmp(driver, "dummy") == 0;
    if (unseen && (!named || !std::strstr(named, driver)))
    {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return false;
    }
    QuitWithTheTerminal();
    return true;
}

bool HasDisplay()
{
    return StartVideo();
}

bool OpenWindow(const std::string& title, Rect rect, bool fullScreen)
{
    CloseWindow();
    if (!StartVideo())
        return false;
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    const bool placed = TouchesADisplay(rect);
    s_window = SDL_CreateWindow(
        title.c_str(), placed ? rect.x : SDL_WINDOWPOS_CENTERED, placed ? rect.y : SDL_WINDOWPOS_CENTERED, rect.width,
        rect.height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | (fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0));
    if (!s_window)
        return false;
    if (IsOnTopOfSdl3() && placed && !fullScreen)
    {
        // The place was taken for the client area's. Openbox moves no window by just its frame, hence the detour.
        const Size frame = FrameOffset();
        SDL_SetWindowPosition(s_window, rect.x + frame.width + 1, rect.y + frame.height);
        SDL_SetWindowPosition(s_window, rect.x + frame.width, rect.y + frame.height);
    }
    WindowImage icon = PaintIcon();
    SDL_Surface* surface = SurfaceOf(icon);
    SDL_SetWindowIcon(s_window, surface);
    SDL_FreeSurface(surface);
    s_normalCursor = MakeCursor(false);
    s_pressedCursor = MakeCursor(true);
    SetPressedCursor(false);
    return true;
}

void SetWindowMode(bool fullScreen, Rect rect)
{
    if (!s_window)
        return;
    const bool hadOwnSize = !IsWindowTiled();
    if (fullScreen)
    {
        // On Wayland, a window that is both keeps the wrong size when it leaves the full screen.
        s_maximised = (SDL_GetWindowFlags(s_window) & SDL_WINDOW_MAXIMIZED) != 0;
        if (s_maximised)
            SDL_RestoreWindow(s_window);
    }
    SDL_SetWindowFullscreen(s_window, fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (!fullScreen)
    {
        if (SDL_GetWindowFlags(s_window) & SDL_WINDOW_MAXIMIZED)
            SDL_RestoreWindow(s_window); // else it keeps the desktop's size on top of SDL 3
        const bool placed = TouchesADisplay(rect);
        const Size frame = FrameOffset();
        const Rect before = WindowRect();
        // A busy desktop may be late, but one that is silent twice refuses, as for a window that fills half the screen.
        // A window that was maximised or full screen always gets its size, however late.
        if (!ResizeWindow(rect) && hadOwnSize && !ResizeWindow(rect))
        {
            ResizeWindow(before);
            return;
        }
        SDL_SetWindowPosition(s_window, placed ? rect.x + frame.width : SDL_WINDOWPOS_CENTERED,
                              placed ? rect.y + frame.height : SDL_WINDOWPOS_CENTERED);
        if (std::exchange(s_maximised, false))
            SDL_MaximizeWindow(s_window);
    }
}

void CloseWindow()
{
    if (!s_window)
        return;
    SDL_SetCursor(nullptr);
    SDL_FreeCursor(std::exchange(s_normalCursor, nullptr));
    SDL_FreeCursor(std::exchange(s_pressedCursor, nullptr));
    SDL_DestroyWindow(std::exchange(s_window, nullptr));
    s_translated.clear();
    s_sentCode.fill(0);
    s_maximised = false;
}

Rect ScreenOf(Rect window)
{
    if (!StartVideo())
        return {};
    const SDL_Rect rect = {window.x, window.y, window.width, window.height};
    const int display = SDL_RectEmpty(&rect) ? 0 : SDL_GetRectDisplayIndex(&rect);
    SDL_Rect bounds;
    if (SDL_GetDisplayBounds(display, &bounds) != 0)
        return {};
    return {bounds.x, bounds.y, bounds.w, bounds.h};
}

std::vector<Rect> ScreenAreas()
{
    std::vector<Rect> areas;
    for (int display = 0; StartVideo() && display < SDL_GetNumVideoDisplays(); ++display)
    {
        SDL_Rect area;
        if (SDL_GetDisplayUsableBounds(display, &area) == 0)
            areas.push_back({area.x, area.y, area.w, area.h});
    }
    return areas;
}

Rect WindowRect()
{
    Rect rect;
    if (s_window)
    {
        const Size frame = FrameOffset();
        SDL_GetWindowPosition(s_window, &rect.x, &rect.y);
        SDL_GetWindowSize(s_window, &rect.width, &rect.height);
        rect.x -= frame.width;
        rect.y -= frame.height;
    }
    return rect;
}

void SetMinimumSize(Size client)
{
    if (s_window)
        SDL_SetWindowMinimumSize(s_window, client.width, client.height);
}

bool IsWindowTiled()
{
    return s_window && (SDL_GetWindowFlags(s_window) &
                        (SDL_WINDOW_MAXIMIZED | SDL_WINDOW_MINIMIZED | SDL_WINDOW_FULLSCREEN_DESKTOP)) != 0;
}

bool IsMouseHeld()
{
    return s_window && (SDL_GetGlobalMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK) != 0;
}

void TranslateEvent(const SDL_Event& event)
{
    switch (event.type)
    {
    case SDL_QUIT:
        s_translated.push_back(MakeEvent(EventKind::Quit));
        break;
    case SDL_WINDOWEVENT:
        TranslateWindowEvent(event.window);
        break;
    case SDL_KEYDOWN:
        TranslateKeyDown(event.key);
        break;
    case SDL_KEYUP:
        ReleaseKey(event.key.keysym.scancode);
        break;
    case SDL_TEXTINPUT:
        TranslateText(event.text.text);
        break;
    case SDL_MOUSEMOTION:
        s_translated.push_back(MakeEvent(EventKind::PointerMove, event.motion.x, event.motion.y));
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT)
            s_translated.push_back(
                MakeEvent(event.type == SDL_MOUSEBUTTONDOWN ? EventKind::PointerDown : EventKind::PointerUp,
                          event.button.x, event.button.y));
        break;
    case SDL_MOUSEWHEEL:
    {
        Event wheel = MakeEvent(EventKind::Wheel);
        wheel.wheel = static_cast<float>(event.wheel.y) * 120.0f; // whole notches: a touchpad sends many fractions
        s_translated.push_back(wheel);
        break;
    }
    case c_postedEvent:
        s_translated.push_back(MakeEvent(static_cast<EventKind>(event.user.code)));
        break;
    default:
        break;
    }
}

bool NextEvent(Event& event)
{
    // Polling only: SDL's waiting calls lose the X connection when a window is destroyed meanwhile.
    SDL_Event next;
    while (s_translated.empty() && SDL_PollEvent(&next))
        TranslateEvent(next);
    if (s_translated.empty())
        return false;
    event = s_translated.front();
    s_translated.pop_front();
    return true;
}

void PostEvent(EventKind kind)
{
    SDL_Event event = {};
    event.type = c_postedEvent;
    event.user.code = static_cast<Sint32>(kind);
    SDL_PushEvent(&event);
}

void SetPressedCursor(bool pressed)
{
    if (SDL_Cursor* cursor = pressed ? s_pressedCursor : s_normalCursor)
        SDL_SetCursor(cursor);
}

void ShowSystemCursor(bool show)
{
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_ShowCursor(show ? SDL_ENABLE : SDL_DISABLE);
}
