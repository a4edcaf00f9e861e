#include "Framework/Graphics/Widgets/ColouredButton.h"

#include "Framework/Utilities/GameTime.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <utility>

namespace
{

// Writes the events of its buttons down, each with the number of its pointers.
class CButtonDiary : public IButtonDelegate
{
public:
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override
    {
        text += button->GetName() + std::to_string(event.event) + "/" + std::to_string(event.touchMask) + " ";
        if (action)
            std::exchange(action, nullptr)();
    }

    std::string text;
    std::function<void()> action;
};

// A mouse and a button of 40 x 20 at (100, 50).
class CButtonTest : public testing::Test
{
protected:
    CButtonTest() { Listen(button, ~0u); }

    void Listen(CBaseButton* listened, uint32_t events, uint32_t touches = 15)
    {
        listened->AddDelegate({touches, events, diary.get()});
    }
    void Press(float x, float y, int pointer = 0)
    {
        input.TouchBegan(pointer, x, y, pointer + 1, CInput::c_mouse, 1.0f);
    }
    void Move(float x, float y, int pointer = 0)
    {
        input.TouchMoved(pointer, x, y, pointer + 1, CInput::c_mouse, 1.0f);
    }
    void Release(float x, float y, int pointer = 0) { input.TouchEnded(pointer, x, y, pointer + 1, CInput::c_mouse); }
    std::string Frame()
    {
        diary->ProcessButtons(time);
        input.EndFrame();
        return diary ? std::exchange(diary->text, "") : "";
    }

    CInput input;
    SGameTime time;
    std::unique_ptr<CButtonDiary> diary = std::make_unique<CButtonDiary>();
    CColouredButton* button = new CColouredButton(&input, "a", 100, 50, 40, 20);
    CBasePositionableObject panel;
    ~CButtonTest() override
    {
        panel.DeleteChildren();
        if (m_ownsButton)
            delete button;
    }
    void PutOnPanel()
    {
        panel.AddChild(button);
        m_ownsButton = false;
    }

private:
    bool m_ownsButton = true;
};

} // namespace

TEST_F(CButtonTest, ReportsWhatThePointersDo)
{
    Press(95, 45);
    EXPECT_EQ(Frame(), "a1/1 ");
    EXPECT_EQ(Frame(), "a4/1 "); // a held pointer moves each frame
    Release(105, 55);
    EXPECT_EQ(Frame(), "a2/1 a8/1 ");
    EXPECT_EQ(Frame(), "");

    Press(95, 45);
    Frame();
    Move(300, 45);
    Frame(); // listeners hear of a move at the end of its frame
    EXPECT_EQ(Frame(), "a16/1 a32/1 ");
    Release(300, 45);
    EXPECT_EQ(Frame(), "");

    Press(300, 45);
    EXPECT_EQ(Frame(), "");
    Release(100, 50);
    EXPECT_EQ(Frame(), "a2/1 "); // no click: it did not begin here
}

TEST_F(CButtonTest, ForgetsWhatHappenedWhileAPopupCoveredIt)
{
    Frame();
    Press(100, 50);
    input.EndFrame();
    Release(100, 50);
    input.EndFrame();
    EXPECT_EQ(Frame(), "");
}

TEST_F(CButtonTest, TellsPointersAndDelegatesApart)
{
    CButtonDiary first;
    button->AddDelegate({1, BE_CLICK, &first});
    for (const int pointer : {0, 1})
    {
        Press(100, 50, pointer);
        Frame();
        Release(100, 50, pointer);
        Frame();
    }
    EXPECT_EQ(first.text, "a8/1 ");

    SButtonCB event; // a click from code reaches those who ask for clicks alone
    button->NotifyDelegates(event);
    EXPECT_EQ(first.text, "a8/1 a8/0 ");
}

TEST_F(CButtonTest, IsHitWhereItIsSeen)
{
    PutOnPanel();
    panel.SetXY(200, 0);
    panel.SetAngle(90); // the button now stands upright around (150, 100)
    const auto isHit = [&](float x, float y)
    {
        Press(x, y);
        const bool hit = !Frame().empty();
        Release(x, y);
        Frame();
        return hit;
    };
    EXPECT_TRUE(isHit(150, 118));
    EXPECT_FALSE(isHit(165, 100));

    panel.SetAngle(0);
    button->SetScaleOnPress(true);
    Press(319, 50);
    Frame();
    EXPECT_FLOAT_EQ(button->GetScale().x, 0.9f);
    Release(319, 50); // on the rim, which the picture has left
    EXPECT_EQ(Frame(), "a2/1 a8/1 ");
    EXPECT_FLOAT_EQ(button->GetScale().x, 1.0f);

    button->SetScale(0, 0);
    EXPECT_FALSE(isHit(300, 50));
}

TEST_F(CButtonTest, AnythingMayDieOrStopWhileItReports)
{
    CColouredButton* other = new CColouredButton(&input, "b", 100, 50, 40, 20);
    Listen(other, BE_PRESS);
    PutOnPanel();
    panel.AddChild(other);

    diary->action = [&] { button->SetInputDisabled(true); };
    Press(100, 50);
    EXPECT_EQ(Frame(), "b1/1 "); // the last added comes first
    Release(100, 50);
    Frame();
    button->SetInputDisabled(false);

    diary->action = [&] { diary->RemoveButton(button); }; // from the end of the pass on
    Press(100, 50);
    EXPECT_EQ(Frame(), "b1/1 a1/1 ");
    Release(100, 50);
    EXPECT_EQ(Frame(), "");

    diary->AddButton(button);
    diary->action = [&] { panel.DeleteChildren(); };
    Press(100, 50);
    EXPECT_EQ(Frame(), "a1/1 ");
    EXPECT_EQ(Frame(), "");

    CColouredButton last(&input, "c", 100, 50, 40, 20);
    Listen(&last, BE_CLICK);
    IButtonDelegate* reference = diary.get();
    diary->AddReference(&reference);
    diary->action = [&] { diary.reset(); };
    SButtonCB event;
    last.NotifyDelegates(event);
    EXPECT_EQ(reference, nullptr);
    last.NotifyDelegates(event);
}

TEST_F(CButtonTest, KeysClickIt)
{
    input.CharKeyDown('q');
    EXPECT_TRUE(button->TriggerOnKeyPress('Q'));
    time.totalTime = 1.0;
    EXPECT_TRUE(button->TriggerWhileKeyHeld('q', time));
    input.EndFrame();
    EXPECT_FALSE(button->TriggerOnKeyPress('q'));
    time.totalTime = 1.1;
    EXPECT_FALSE(button->TriggerWhileKeyHeld('q', time));
    time.totalTime = 1.25;
    EXPECT_TRUE(button->TriggerWhileKeyHeld('q', time));
    EXPECT_FALSE(button->TriggerWhileKeyHeld(KEY_COUNT, time));
    button->SetInputDisabled(true);
    time.totalTime = 2.0;
    EXPECT_FALSE(button->TriggerWhileKeyHeld('q', time));
}
