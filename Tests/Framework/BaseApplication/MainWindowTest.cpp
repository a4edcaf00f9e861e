/*
 * Checks how the main window hands queued events to the input object frame by frame, when it hides
 * the system cursor, and how it picks its size and place. The event tests fill the queue of a
 * window and let HandOutEvents() pass on one frame's share at a time. Size, place and OpenGL
 * version are worked out by functions that need no window, so those tests just compare results.
 */
#include "Framework/BaseApplication/MainWindow.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/IO/Input.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace
{

class CWindowTestApp : public CApp
{
public:
    std::string GetAppName() const override { return "test"; }
};

// Writes down what the window tells it: "+" a press, "-" a release, "~" a move.
class CWrittenInput : public CInput
{
public:
    void TouchBegan(int, float x, float, int, int, float) override { Write('+', "mouse" + std::to_string(int(x))); }
    void TouchMoved(int, float x, float, int, int, float) override { Write('~', "mouse" + std::to_string(int(x))); }
    void TouchEnded(int, float x, float, int, int) override { Write('-', "mouse" + std::to_string(int(x))); }
    void CharKeyDown(int character, int) override { Write('+', std::string(1, char(character))); }
    void CharKeyUp(int character) override { Write('-', std::string(1, char(character))); }
    void SpecialKeyDown(int key) override { Write('+', std::to_string(key)); }
    void SpecialKeyUp(int key) override { Write('-', std::to_string(key)); }

    std::string text;

private:
    // Changes of one frame are separated by a space, with none in front of the first.
    void Write(char change, const std::string& what) { text += std::string(text.empty() ? "" : " ") + change + what; }
};

// Only kind and x are filled in, as x is all that the written text shows of a pointer.
Event PointerEvent(EventKind kind, int x)
{
    Event event;
    event.kind = kind;
    event.x = x;
    return event;
}

Event KeyEvent(EventKind kind, int code)
{
    Event event;
    event.kind = kind;
    event.code = code;
    return event;
}

} // namespace

TEST(MainWindow, NoClickIsLostAndNoKeyTypedOutOfTurn)
{
    const auto move = [](int x) { return PointerEvent(EventKind::PointerMove, x); };
    const auto press = [](int x) { return PointerEvent(EventKind::PointerDown, x); };
    const auto release = [](int x) { return PointerEvent(EventKind::PointerUp, x); };
    // Codes below 256 are characters, the rest special keys; KEY_SHIFT is 256 itself, as the last
    // case shows.
    const auto down = [](int code) { return KeyEvent(code < 256 ? EventKind::CharDown : EventKind::KeyDown, code); };
    const auto up = [](int code) { return KeyEvent(code < 256 ? EventKind::CharUp : EventKind::KeyUp, code); };
    struct
    {
        std::vector<Event> events;
        std::vector<std::string> frames;
    } const cases[] = {
        {{move(1), move(2), press(3), release(3)}, {"~mouse2 +mouse3", "-mouse3"}},
        {{press(3), move(4), move(5), release(5), move(6)}, {"+mouse3", "~mouse5 -mouse5", "~mouse6"}},
        {{down('a'), down('b'), up('a'), up('b')}, {"+a +b", "-a -b"}},
        {{down('a'), up('a'), down('b'), press(1)}, {"+a", "-a +b +mouse1"}},
        {{down('a'), down('a'), up('A')}, {"+a +a", "-A"}}, // a held key repeats
        {{down(KEY_SHIFT), down('!'), up(KEY_SHIFT), up('!')}, {"+256 +!", "-256 -!"}},
    };
    // Each string is what one call hands out. A release waits for the next frame if its press was
    // in this one, so that a quick click or key is seen as held for a frame. Moves in a row shrink
    // to the last: 1 and 2 become "~mouse2". A move that follows a press or release waits as well,
    // while keys keep their order: in the fourth case "b" is held back behind the release of "a".
    for (const auto& test : cases)
    {
        CWindowTestApp app;
        CWrittenInput input;
        app.input = &input;
        CMainWindow window;
        for (const Event& event : test.events)
            window.QueueEvent(event);
        for (const std::string& frame : test.frames)
        {
            // Only the text is emptied; the window keeps the events that are still waiting.
            input.text.clear();
            window.HandOutEvents(app);
            EXPECT_EQ(input.text, frame);
        }
    }
}

TEST(MainWindow, TheSystemCursorStaysUntilThereIsAnother)
{
    struct CCursorInput : CInput
    {
        bool HasSoftwareCursor() const override { return hasPicture; }
        bool hasPicture = false;
    };
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0) << SDL_GetError();
    CWindowTestApp app;
    CCursorInput input;
    app.input = &input;
    CMainWindow window;
    Event toggle;
    toggle.kind = EventKind::ToggleSoftwareCursor;
    // Each call flips the wish for a software cursor and reports whether the system one is
    // visible. SDL_QUERY asks for the state without changing it.
    const auto isShownAfterToggle = [&]
    {
        window.QueueEvent(toggle);
        window.HandOutEvents(app);
        return SDL_ShowCursor(SDL_QUERY) == SDL_ENABLE;
    };
    EXPECT_TRUE(isShownAfterToggle()); // on, but there is nothing to draw
    // This toggle switches the wish off again, so the next one, with a picture to draw, switches
    // it on and hides the system cursor.
    EXPECT_TRUE(isShownAfterToggle());
    input.hasPicture = true;
    EXPECT_FALSE(isShownAfterToggle());
    EXPECT_TRUE(isShownAfterToggle());
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

TEST(MainWindow, SizeAndVersionAreCheckedBeforeItOpens)
{
    const auto size = [](bool windowed, int width, int height)
    {
        SWindowPlacement placement;
        placement.windowed = windowed;
        placement.resx = width;
        placement.resy = height;
        return CMainWindow::ComputeWindowSize(placement, {1920, 1080});
    };
    // One side that is zero or negative is enough to drop both and take 1280x720. Otherwise each
    // side is limited by the desktop on its own, so 4000x600 becomes 1920x600, and full screen
    // ignores the request.
    EXPECT_EQ(size(true, 0, 0), (Size{1280, 720}));
    EXPECT_EQ(size(true, 800, -600), (Size{1280, 720}));
    EXPECT_EQ(size(true, 800, 600), (Size{800, 600}));
    EXPECT_EQ(size(true, 4000, 600), (Size{1920, 600}));
    EXPECT_EQ(size(false, 800, 600), (Size{1920, 1080}));

    EXPECT_EQ(CMainWindow::CheckOpenGLVersion("2.1.0"), "");
    EXPECT_EQ(CMainWindow::CheckOpenGLVersion("4.5 (Compatibility Profile) Mesa"), "");
    EXPECT_EQ(CMainWindow::CheckOpenGLVersion("1.4.0"),
              "This game requires OpenGL 2.0 or greater to run. Current version: [1.4.0]. Please try updating your "
              "graphics drivers");
    // Text without a version number must give a message too, not pass as new enough.
    EXPECT_NE(CMainWindow::CheckOpenGLVersion("none"), "");
    EXPECT_NE(CMainWindow::CheckOpenGLVersion(""), "");
}

TEST(MainWindow, AWindowFromALargerDesktopIsMovedIntoView)
{
    const std::vector<Rect> left = {{-1280, 0, 1280, 800}};
    const std::vector<Rect> two = {{0, 30, 1280, 770}, {1280, 0, 1920, 1080}}; // the first has a panel
    const struct
    {
        std::vector<Rect> screens;
        Rect saved;
        Rect opened;
    } cases[] = {
        {two, {100, 30, 800, 770}, {100, 30, 800, 770}},
        {two, {1000, 100, 800, 600}, {1000, 100, 800, 600}}, // on both
        {two, {700, 400, 800, 600}, {480, 160, 800, 600}},
        {two, {2500, 700, 800, 600}, {2400, 440, 800, 600}},
        {two, {300, 150, 1280, 800}, {0, 30, 1280, 730}},
        {two, {5000, 0, 800, 600}, {5000, 0, 800, 600}}, // nowhere: the desktop centres it
        {left, {-1400, 10, 800, 600}, {-1280, 10, 800, 600}},
        {left, {-500, 300, 1920, 1080}, {-1280, 0, 1280, 760}},
        {{}, {10, 10, 800, 600}, {10, 10, 800, 600}},
    };
    // A window that the screens cover completely stays put, even at full height or across two of
    // them. Otherwise it is shifted, and shrunk if need be, with 40 pixels kept free below: the
    // third case gets x = 1280 - 800 = 480 and y = 800 - 40 - 600 = 160. The fifth is too tall for
    // the first screen, so its height becomes 770 - 40 = 730. If no screen is touched, or none is
    // known, the place is returned unchanged.
    for (const auto& test : cases)
        EXPECT_EQ(CMainWindow::MoveIntoView(test.saved, test.screens), test.opened) << test.saved.x;
}
