/*
 * Checks how CInput turns raw mouse, finger, wheel and key calls into state for the current frame
 * and into calls on its listeners. CInputDiary is such a listener and writes the calls down as
 * text, which Take hands over and clears, so a check sees just what came since the last one.
 * EndFrame drops what holds for one frame only, such as a key that went down or the wheel's sum.
 */
#include "Framework/IO/Input.h"

#include <gmock/gmock.h>

#include <sstream>

namespace
{

// Registers itself for as long as it lives. It keeps a reference to the input and uses it in the
// destructor, so the input has to be declared first and outlive it.
struct CInputDiary : IInput
{
    explicit CInputDiary(CInput& input) : input(input) { input.AddListener(this); }
    ~CInputDiary() override { input.RemoveListener(this); }

    void TouchBegan(int index, const CVec2& at) override { Note("began", index, at); }
    void TouchMoved(int index, const CVec2& at) override { Note("moved", index, at); }
    void TouchEnded(int index, const CVec2& at) override { Note("ended", index, at); }
    void KeyDown(int key) override { text << "down " << key << "; "; }
    void KeyUp(int key) override { text << "up " << key << "; "; }
    void InputReset() override { text << "reset; "; }
    void MouseWheel(float delta) override { text << "wheel " << delta << "; "; }

    void Note(const char* what, int index, const CVec2& at)
    {
        text << what << ' ' << index << ' ' << at.x << ',' << at.y << "; ";
    }
    std::string Take()
    {
        const std::string taken = text.str();
        text.str("");
        return taken;
    }

    CInput& input;
    std::ostringstream text;
};

} // namespace

TEST(Input, AClickOfTheMouseFromPressToHover)
{
    CInput input;
    CInputDiary diary(input);

    input.TouchMoved(0, 5, 6, 0, CInput::c_mouse, 1);
    EXPECT_TRUE(input.IsPointerState(0, CInput::POINTER_HOVERS));
    EXPECT_EQ(input.GetPointer(0).hover.x, 5);

    input.TouchBegan(0, 10, 20, 0, CInput::c_mouse, 1);
    // The pointer stays at 10,20, and the move that listeners get for this frame carries that
    // point too.
    input.TouchMoved(0, 30, 40, 0, CInput::c_mouse, 1); // in the frame of the press: ignored
    EXPECT_EQ(input.GetPointer(0).flags, CInput::POINTER_BEGAN | CInput::POINTER_DOWN);
    input.EndFrame();
    EXPECT_EQ(diary.Take(), "began 0 10,20; moved 0 10,20; ");

    input.TouchMoved(0, 30, 40, 0, CInput::c_mouse, 1);
    EXPECT_EQ(input.GetPointerPosition(0).x, 30);
    input.EndFrame();
    EXPECT_EQ(diary.Take(), "moved 0 30,40; ");

    // The release replaces began and down with ended for one frame. After it the mouse hovers
    // again, at the point of release.
    input.TouchEnded(0, 31, 41, 0, CInput::c_mouse);
    EXPECT_EQ(input.GetPointer(0).flags, CInput::POINTER_ENDED);
    input.EndFrame();
    EXPECT_EQ(diary.Take(), "ended 0 31,41; ");
    EXPECT_EQ(input.GetPointer(0).flags, CInput::POINTER_HOVERS);
    EXPECT_EQ(input.GetPointer(0).hover.y, 41);
}

TEST(Input, AResetLeavesTheMouseHoveringWhereItsDragEnded)
{
    CInput input;
    input.TouchMoved(0, 5, 6, 0, CInput::c_mouse, 1);
    input.TouchBegan(0, 5, 6, 0, CInput::c_mouse, 1);
    input.EndFrame();
    input.TouchEnded(0, 31, 41, 0, CInput::c_mouse);
    // The reset falls between the release and the end of its frame. The hover must still move on
    // to 31,41 and not stay at 5,6.
    input.Reset();
    input.EndFrame();
    EXPECT_EQ(input.GetPointer(0).flags, CInput::POINTER_HOVERS);
    EXPECT_EQ(input.GetPointer(0).hover, CVec2(31.0f, 41.0f));
}

TEST(Input, FingersTakeFreeRecordsAndTheSeventhIsDropped)
{
    CInput input;
    // There are six records, 0 to 5. Finger 6 sits in record 5, and finger 7 finds none free.
    for (int finger = 1; finger <= 7; ++finger)
        input.TouchBegan(finger, float(finger), 0, finger, 0, 0.5f);
    EXPECT_EQ(input.GetPointerPosition(5).x, 6);

    CInputDiary diary(input);
    // The finger is found by its id 2, although the call gives the index 0.
    input.TouchEnded(0, 0, 0, 2, 0); // the index of its press holds
    EXPECT_EQ(diary.Take(), "ended 2 0,0; ");
    input.EndFrame();
    // Finger 2 had record 1, which is free once the frame of its release is over.
    input.TouchBegan(7, 7, 0, 7, 0, 0.5f);
    EXPECT_EQ(input.GetPointer(1).id, 7);

    input.Reset();
    EXPECT_EQ(input.GetPointer(1).id, 0);
    EXPECT_EQ(input.GetPointer(6).index, -1); // there is no such record
}

TEST(Input, KeysAreHeldOnceAndRepeatForListeners)
{
    CInput input;
    CInputDiary diary(input);

    input.CharKeyDown('a');
    input.SpecialKeyDown(KEY_ESCAPE);
    EXPECT_TRUE(input.IsCharState('A', CInput::KEY_WENT_DOWN));
    input.EndFrame();
    // A second press without a release is a repeat: listeners hear of it again, but the key
    // doesn't count as having gone down anew.
    input.CharKeyDown('a');
    EXPECT_FALSE(input.IsCharState('a', CInput::KEY_WENT_DOWN));
    EXPECT_TRUE(input.IsCharState('a', CInput::KEY_HELD));
    EXPECT_TRUE(input.IsKeyState(KEY_ESCAPE, CInput::KEY_HELD));

    input.CharKeyUp('a');
    EXPECT_TRUE(input.IsCharState('A', CInput::KEY_WENT_UP));
    input.EndFrame();
    EXPECT_FALSE(input.IsCharState('a', ~0u));
    EXPECT_EQ(diary.Take(), "down 97; down 264; down 97; up 97; ");

    // Codes out of range must change no state and reach no listener. 256 is refused as a character
    // and 255 as a special key.
    for (const int code : {-1, -200, 256, 275, 100000})
    {
        input.CharKeyDown(code);
        input.CharKeyUp(code);
    }
    for (const int code : {-1, 255, 275})
        input.SpecialKeyDown(code);
    EXPECT_FALSE(input.IsKeyState(275, ~0u));
    EXPECT_EQ(diary.Take(), "");

    // Escape went down above and was never let go, so it is the one key still held here.
    input.ClearKey(KEY_ESCAPE);
    EXPECT_FALSE(input.IsAnyKeyHeld());
}

TEST(Input, TheWheelAddsUpWithinAFrame)
{
    CInput input;
    input.MouseWheel(120);
    input.MouseWheel(-240);
    EXPECT_EQ(input.GetWheel(), -120);
    input.EndFrame();
    EXPECT_EQ(input.GetWheel(), 0);
}

TEST(Input, ListenersComeAndGoDuringANotification)
{
    // Destroys and creates listeners while CInput is notifying them. The first key makes 40
    // diaries, the second replaces them with 40 others. Those miss the press during which they
    // were made and start with the release, while the listener registered after this one misses
    // nothing.
    struct CRebuilder : CInputDiary
    {
        using CInputDiary::CInputDiary;
        void KeyDown(int) override
        {
            others.clear();
            for (int made = 0; made < 40; ++made)
                others.push_back(std::make_unique<CInputDiary>(input));
        }
        std::vector<std::unique_ptr<CInputDiary>> others;
    };
    CInput input;
    CRebuilder screen(input);
    CInputDiary last(input);
    input.CharKeyDown('a');
    input.CharKeyDown('b');
    input.CharKeyUp('b');
    EXPECT_EQ(last.Take(), "down 97; down 98; up 98; ");
    EXPECT_EQ(screen.others.back()->Take(), "up 98; ");
}
