#include "Framework/Graphics/Widgets/DynamicScroller.h"

#include "Framework/IO/Input.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <utility>

namespace
{

// Five cards of 220 units in a view of 500 x 300 around (250, 150), and a mouse.
class CScrollerTest : public testing::Test, public CDynamicScrollerDelegate
{
protected:
    CScrollerTest()
    {
        IBasePointers services;
        services.input = &input;
        services.transitions = &transitions;
        scroller = std::make_unique<CDynamicScroller>(services, 250, 150, 500, 300);
        scroller->step = {220, 0};
        scroller->itemLength = 220;
        for (int item = 0; item < 5; ++item)
            scroller->AddItem(new CBaseScrollerItem);
        scroller->SetLimits(CDynamicScroller::LIMIT_ITEMS, 0.5f, 0.0f);
        scroller->AddDelegate(this);
    }

    void Note(const char* event, int item)
    {
        diary += event + std::to_string(item) + " ";
        if (action)
            std::exchange(action, nullptr)();
    }
    void ItemSelected(CDynamicScroller*, int item) override { Note("tap", item); }
    void ItemDoubleTapped(CDynamicScroller*, int item) override { Note("double", item); }
    void ItemDragged(CDynamicScroller*, int item) override { Note("side", item); }
    void CurrentItemChanged(CDynamicScroller*, int item) override { centred = item; }
    void ItemShortcutPressed(CDynamicScroller*, int item) override { Note("key", item); }

    void Frame(int frames = 1)
    {
        const SGameTime time(1.0f / 60.0f);
        for (; frames > 0 && scroller; --frames)
        {
            scroller->ProcessInput(time);
            if (scroller)
                scroller->Process(time);
            transitions.Process(time.frameTime);
            input.EndFrame();
        }
    }
    void Press(CVec2 at) { input.TouchBegan(0, at.x, at.y, 1, CInput::c_mouse, 1.0f); }
    void Move(CVec2 at) { input.TouchMoved(0, at.x, at.y, 1, CInput::c_mouse, 1.0f); }
    void Release(CVec2 at) { input.TouchEnded(0, at.x, at.y, 1, CInput::c_mouse); }
    // In a straight line, a tenth of the way each frame.
    void Drag(CVec2 from, CVec2 to)
    {
        Press(from);
        Frame();
        for (int i = 1; i <= 10; ++i)
        {
            Move(Lerp(from, to, static_cast<float>(i) / 10.0f));
            Frame();
        }
        Release(to);
        Frame();
    }
    std::string Diary() { return std::exchange(diary, ""); }

    CInput input;
    CTransitions transitions;
    std::unique_ptr<CDynamicScroller> scroller;
    std::string diary;
    int centred = 0;
    std::function<void()> action;
};

} // namespace

TEST_F(CScrollerTest, RestsWithinItsLimitsAndOnWholeItems)
{
    scroller->SetScrollOffset(-9);
    EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), -4.5f);
    Frame(200);
    EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), -4.5f);
    scroller->snap = true;
    Frame(200);
    EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), -4.0f);
    EXPECT_EQ(scroller->GetCentredItem(), 4);
    EXPECT_TRUE(scroller->GetItem(-1)->inView);
    EXPECT_FALSE(scroller->GetItem(0)->inView);

    // Two items in a view that holds more begin at its start, and stay there.
    while (scroller->GetItemCount() > 2)
        scroller->RemoveFirstItem();
    scroller->snap = false;
    scroller->SetWidth(1100);
    scroller->SetLimits(CDynamicScroller::LIMIT_VIEW, 0.5f, 1.0f);
    for (int i = 0; i < 3; ++i)
    {
        Frame(100);
        EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), -2.0f);
    }
    centred = 9;
    scroller->DeleteChildren();
    EXPECT_EQ(centred, 9); // nobody hears of an empty list
    Frame(10);
    EXPECT_EQ(scroller->GetItem(0), nullptr);
}

TEST_F(CScrollerTest, TellsTapsDragsAndFlicksApart)
{
    Drag({250, 150}, {258, 150});
    EXPECT_EQ(Diary(), "tap0 ");
    EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), 0.0f);

    Drag({250, 150}, {190, 150}); // the first 12 units start it
    EXPECT_EQ(Diary(), "");
    EXPECT_NEAR(scroller->GetPixelOffset(), -48.0f, 1.0f);

    scroller->snap = scroller->momentum = true;
    scroller->SetScrollOffset(0);
    scroller->velocityFactor = 1.0f;
    Drag({250, 150}, {230, 150}); // 120 units a second
    EXPECT_FALSE(scroller->IsGliding());
    scroller->SetScrollOffset(-1);
    Drag({250, 150}, {100, 150}); // 900
    EXPECT_TRUE(scroller->IsGliding());
    Frame(120);
    EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), -3.0f);

    scroller->sideDragDetection = true;
    Drag({250, 150}, {260, 190});
    EXPECT_EQ(Diary(), "side3 ");
    EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), -3.0f);

    scroller->wheelByItems = true;
    Move({250, 150});
    input.MouseWheel(2.0f);
    Frame(60);
    EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), -2.0f);
}

TEST_F(CScrollerTest, FollowsAWheelThatTurnsFreelyAndBackFromTheEnd)
{
    scroller->snap = scroller->wheelByItems = true;
    Move({250, 150});
    const auto turn = [&](float notch, int frames)
    {
        for (; frames > 0; --frames)
        {
            input.MouseWheel(notch);
            Frame();
        }
        return scroller->GetScrollOffset();
    };
    EXPECT_LT(turn(-1.0f, 6), -0.5f);
    EXPECT_NEAR(turn(-1.0f, 60), -4.0f, 0.1f);
    turn(1.0f, 1);
    Frame(60);
    EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), -3.0f);
}

TEST_F(CScrollerTest, ForgetsADragThatEndedUnderAPopup)
{
    scroller->SetScrollOffset(-2);
    Press({250, 150});
    Frame();
    Move({200, 150});
    Frame();
    // From here on the popup has the input.
    Release({200, 150});
    input.EndFrame();
    Press({400, 150});
    input.EndFrame();

    Frame();
    EXPECT_FALSE(scroller->IsDragging());
    Release({400, 150});
    Frame(2);
    EXPECT_FLOAT_EQ(scroller->GetScrollOffset(), -2.0f);
    input.MouseWheel(1.0f);
    Frame();
    EXPECT_GT(scroller->GetScrollOffset(), -2.0f);
    EXPECT_EQ(Diary(), "");
    Press({250, 150});
    Frame();
    Release({250, 150});
    Frame();
    EXPECT_EQ(Diary(), "tap2 ");
}

TEST_F(CScrollerTest, WaitsForASecondTapOnlyWhenAsked)
{
    scroller->doubleTapDetection = true;
    const auto tap = [&]
    {
        Press({250, 150});
        Frame();
        Release({250, 150});
        Frame();
    };
    tap();
    EXPECT_EQ(Diary(), "");
    Frame(13);
    EXPECT_EQ(Diary(), "tap0 ");
    tap();
    tap();
    Frame(30);
    EXPECT_EQ(Diary(), "double0 ");

    tap();
    scroller->RemoveFirstItem();
    Frame(30);
    EXPECT_EQ(Diary(), ""); // another item has the number now
}

TEST_F(CScrollerTest, AnythingMayDieWhenItIsChosen)
{
    scroller->GetItem(1)->shortcut = 'b';
    scroller->GetItem(1)->shortcutEnabled = true;
    action = [&] { delete scroller->GetItem(1); };
    input.CharKeyDown('B');
    Frame();
    EXPECT_EQ(Diary(), "key1 ");
    EXPECT_EQ(scroller->GetItemCount(), 4);

    action = [&] { scroller.reset(); };
    Press({250, 150});
    Frame();
    Release({250, 150});
    Frame();
    EXPECT_EQ(Diary(), "tap0 ");
}

TEST_F(CScrollerTest, EveryItemIsProcessedOnceAndAskedToDrawAlsoOutOfView)
{
    struct CCounted : CBaseScrollerItem
    {
        void Process(const SGameTime&) override { ++processed; }
        void Draw(bool) override { ++drawn; }
        int processed = 0;
        int drawn = 0;
    };
    struct CLeavesItsItems : CDynamicScroller // as a deck of cards does
    {
        using CDynamicScroller::CDynamicScroller;
        void Process(const SGameTime& time) override { Update(time, false); }
    };
    IBasePointers services;
    services.input = &input;
    services.transitions = &transitions;
    CLeavesItsItems deck(services, 250, 150, 500, 300);
    deck.step = scroller->step;
    deck.itemLength = scroller->itemLength;
    for (int item = 0; item < scroller->GetItemCount(); ++item)
        deck.AddItem(new CBaseScrollerItem);

    for (CDynamicScroller* const owner : {scroller.get(), static_cast<CDynamicScroller*>(&deck)})
    {
        CCounted* const last = new CCounted;
        owner->AddItem(last);
        owner->ProcessTree(SGameTime(1.0f / 60.0f));
        owner->Draw(true);
        EXPECT_FALSE(last->inView);
        EXPECT_EQ(last->processed, 1);
        EXPECT_EQ(last->drawn, 1);
    }
}
