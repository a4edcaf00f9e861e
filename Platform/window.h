#pragma once

#include <string>
#include <vector>

// The program's one window and what the player does to it. Main thread only. All sizes and positions are pixels.

struct Size
{
    int width = 0;
    int height = 0;
    bool operator==(const Size&) const = default;
};

struct Rect
{
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    bool operator==(const Rect&) const = default;
};

enum class EventKind
{
    Quit,                 // the window was closed, or the process was asked to end (SIGTERM, SIGINT, SIGHUP)
    Moved,                // the window has another place on the desktop
    Resized,              // x, y: the client area's new width and height
    KeyDown,              // code: a special key, 256 to 274; sent again while the key repeats, but for Escape
    KeyUp,                // code
    CharDown,             // code: a character below 256, control characters included (Ctrl+V is 22). A key whose own
                          // character is no shortcut has the code that it has on a US keyboard
    CharUp,               // code: the character that the same key sent when it went down
    PointerMove,          // x, y: place in the client area
    PointerDown,          // x, y: the left button
    PointerUp,            // x, y
    Wheel,                // wheel: 120 a notch, away from the player is positive
    ToggleFullScreen,     // F11, Alt+Enter, or posted by a screen
    ToggleSoftwareCursor, // posted by a screen
};

struct Event
{
    EventKind kind = EventKind::Quit;
    int x = 0;
    int y = 0;
    int code = 0;
    int typed = 0; // with CharDown: the character that the key writes, where that is not its code
    float wheel = 0.0f;
};

// The special keys; smaller codes are characters.
enum eSpecialKey
{
    KEY_SHIFT = 256,
    KEY_CAPS_LOCK = 257,
    KEY_CONTROL = 259,
    KEY_LEFT = 261,
    KEY_RIGHT = 262,
    KEY_BACKSPACE = 263,
    KEY_ESCAPE = 264,
    KEY_ENTER = 265,
    KEY_TAB = 266,
    KEY_SPACE = 267,
    KEY_COUNT = 275
};

// False without a display. The drivers that show nothing count only when SDL_VIDEODRIVER names one of them, so that a
// game never runs unseen by accident.
bool HasDisplay();

// Opens the window and shows it. False, with the reason in the log of the process (standard error), when there is none.
// The rectangle holds the place of the window's frame and the size of the client area in it; the desktop's frame is
// only known once the window is open. A window that would touch no display is centred.
bool OpenWindow(const std::string& title, Rect window, bool fullScreen);
void SetWindowMode(bool fullScreen, Rect window);
void CloseWindow();

Rect ScreenOf(Rect window);      // the whole screen that the window is on; the main one for a window without a size
std::vector<Rect> ScreenAreas(); // what the desktop's panels leave of each screen
Rect WindowRect();
void SetMinimumSize(Size client);
bool IsWindowTiled(); // maximised, minimised or full screen: its size is not the player's choice
bool IsMouseHeld();   // the left button, wherever on the desktop it went down

// Takes the next event; false when there is none now. Events of a minimised window's size and place are left out.
bool NextEvent(Event& event);
void PostEvent(EventKind kind); // any thread

void SetPressedCursor(bool pressed);
void ShowSystemCursor(bool show);
