/*
 * Runs groups of transition cells through simulated frames and checks what they do to sprites,
 * texts, numbers and callbacks. Cells are added to a numbered group, Start sets the group going,
 * and Run then moves first the transitions and then the helper that applies their values. When a
 * group ends, the event reaches the fixture, which notes the group's number in ended, and this
 * stops Run. A test that goes on after an end must therefore clear ended first.
 */
#include "Framework/Graphics/Animation/TransitionHelper.h"
#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/TestFont.h"

#include <gtest/gtest.h>

// The fixture is itself the observer of the end events, so a test can see how often a group ended
// and act from inside the event.
class CTransitionHelperTest : public testing::Test, public CObserver<CTransitionHelperEvent_TransitionEnded>
{
protected:
    // Runs after the members are built, so events exists by now.
    CTransitionHelperTest() { Subscribe(&events); }

    void HandleEvent(const CTransitionHelperEvent_TransitionEnded& event) override
    {
        // Noted before onEnd is called, because onEnd may destroy the helper that is sending this
        // event.
        ended.push_back(event.groupId);
        if (onEnd)
            onEnd();
    }

    // Frames of 1/64 s, which a float holds exactly. Stops early with the first ended group.
    float Run(float seconds)
    {
        // Being exact, the frames add up without error: 32 of them are 0.5, so values at half time
        // can be compared for equality.
        constexpr float frame = 1.0f / 64.0f;
        float time = 0.0f;
        // With an end still noted from before, no frame runs and the result is 0. If nothing ends,
        // a whole number of seconds comes back unchanged.
        while (time < seconds && ended.empty())
        {
            transitions.Process(frame);
            // The helper is gone once a test has reset it from onEnd.
            if (helper)
                helper->Process(SGameTime(frame));
            time += frame;
        }
        return time;
    }

    int AddNode(eTransitionContent content, CBasePositionableObject& node, float from, float to)
    {
        return Add(content, CTrackedPointer(&node), from, to);
    }
    int Add(eTransitionContent content, TransitionTarget target, float from, float to)
    {
        // Each cell made here lasts one second without delay, in group 1. The two sets of four
        // numbers are the start and end for contents that need more than one value, such as
        // positions, sizes and colours. The flag is applyAtStart.
        return helper->AddCell(1, content, std::move(target), "", from, to, 1.0f, 0.0f, {10, 20, 0, 1}, {30, 60, 1, 0},
                               true, TRANSITION_LINEAR);
    }

    // Transitions and events stand before the helper, which holds pointers to both: they are built
    // before it and destroyed after it.
    CTransitions transitions;
    CEventManager events;
    std::unique_ptr<CTransitionHelper> helper = std::make_unique<CTransitionHelper>(&transitions, "Test", &events);
    std::vector<int> ended;
    std::function<void()> onEnd;
};

TEST_F(CTransitionHelperTest, AGroupEndsOnceWithItsLastCell)
{
    CBasePositionableObject node;
    for (const float timeScale : {1.0f, 2.0f})
    {
        SCOPED_TRACE(timeScale);
        // The last cell starts at 0.8 and takes 0.25, so the group takes 1.05 seconds, or 2.1 at a
        // time scale of 2.
        for (const float delay : {0.0f, 0.4f, 0.8f})
            helper->AddScaleCell(0.25f, 7, &node, delay, 0, 0, 1, 1);
        helper->Start(7, timeScale);
        helper->Start(7, timeScale); // what runs goes on
        EXPECT_NEAR(Run(9), 1.05f * timeScale, 0.05f);
        EXPECT_EQ(ended, std::vector{7});
        ended.clear();
        // More time must bring no second end, and the finished transitions must have been given
        // back.
        Run(2);
        EXPECT_TRUE(ended.empty());
        EXPECT_EQ(transitions.GetCount(), 0);
        // Without this the next round would add its three cells to the ones of this round.
        helper->RemoveGroup(7);
    }
}

TEST_F(CTransitionHelperTest, EachContentFromStartToEnd)
{
    SSpriteCell source;
    source.textureWidth = 100;
    source.width = 40;
    source.height = 20;
    SSpriteInfo cell;
    SetupSpriteInfo(cell, source);
    CSprite fading(&cell, false, 0, 0), child(&cell, false, 0, 0), sized(&cell, false, 0, 0);
    fading.AddChild(&child);
    // Hidden at first, because a size cell has to show its sprite when it starts.
    sized.SetVisible(false);
    SCompoundSprite definition;
    definition.animation = std::make_unique<CAnimationSystem>();
    CCompoundSprite animated({0, 0}, &definition, nullptr);
    CBasePositionableObject moving, shown, hidden;
    shown.SetVisible(false);
    SColouredVertex vertices[4] = {};
    // Neither -1 is a value the cells can produce, so a cell that does nothing is noticed.
    float number = -1;
    int turned = -1;
    AddNode(CONTENT_ALPHA, fading, 0, 1);
    AddNode(CONTENT_SPRITE_SIZE, sized, 0, 1);
    AddNode(CONTENT_POSITION, moving, 0, 1);
    AddNode(CONTENT_ANGLE, moving, 90, 180);
    AddNode(CONTENT_SHOW, shown, 0, 0);
    AddNode(CONTENT_HIDE, hidden, 0, 0);
    AddNode(CONTENT_ANIMATION, animated, 0, 0);
    Add(CONTENT_VERTEX_COLOUR, vertices, 0, 1);
    Add(CONTENT_FLOAT, &number, 5, 7);
    Add(
        CONTENT_SWITCH_ON, [&](int on) { turned = on; }, 0, 0);
    AddNode(CONTENT_ALPHA, moving, 0, 1); // no sprite: left alone
    helper->Start(1, 1);
    // The alpha cell belongs to the parent. Reading the child shows that the value is passed down
    // the tree.
    EXPECT_EQ(child.GetAlpha(), 0);
    EXPECT_TRUE(sized.IsVisible());
    EXPECT_EQ(sized.GetScaledWH(), CVec2(10, 20));
    EXPECT_EQ(moving.GetXY(), CVec2(10, 20));
    EXPECT_EQ(moving.GetAngle(), 90);
    EXPECT_EQ(number, 5);
    EXPECT_EQ(turned, 1);

    Run(0.5f);
    EXPECT_NEAR(child.GetAlpha(), 0.5f, 0.01f);
    EXPECT_EQ(sized.GetScaledWH(), CVec2(20, 40));
    EXPECT_EQ(moving.GetXY(), CVec2(20, 40));
    EXPECT_EQ(moving.GetAngle(), 135);
    // The colour runs from (10, 20, 0, 1) to (30, 60, 1, 0). Red and green are far above 1 and are
    // held at 255, while blue and alpha are at 0.5, which gives 127.
    EXPECT_EQ(vertices[3].colour, CRGBA(255, 255, 127, 127));
    EXPECT_EQ(number, 6);
    // Showing, hiding and playing wait for the end of their cell, even with applyAtStart set.
    EXPECT_FALSE(shown.IsVisible());
    EXPECT_TRUE(hidden.IsVisible());
    EXPECT_FALSE(animated.GetAnimation()->IsPlaying());

    // Stops with the end of the group, after about half a second more.
    Run(2);
    EXPECT_EQ(child.GetAlpha(), 1);
    EXPECT_EQ(moving.GetXY(), CVec2(30, 60));
    EXPECT_TRUE(shown.IsVisible());
    EXPECT_FALSE(hidden.IsVisible());
    EXPECT_TRUE(animated.GetAnimation()->IsPlaying());
}

TEST_F(CTransitionHelperTest, TextsAreTypedAndCount)
{
    const CTestFont font;
    CTextObject text(font, "old");
    struct SCase
    {
        eTransitionContent content;
        const char* source;
        float to; // after the half of the time the value is half of it
        const char *start, *half, *end;
    };
    // Typing counts characters, not bytes: half of the 11 is 5.5, cut to 5, although the first
    // word takes 6 bytes. A negative value gives an empty text. A retyped text is whole at both
    // ends. Numbers are cut as well, 4.5 to 4, and 125 seconds read 02:05.
    const SCase cases[] = {{CONTENT_TYPE_TEXT, "h\u00e9llo w\u00f6rld", 1, "", "h\u00e9llo", "h\u00e9llo w\u00f6rld"},
                           {CONTENT_TYPE_TEXT, "hello", -1, "", "", ""}, // as curves that swing back give it
                           {CONTENT_RETYPE_TEXT, "abcd", 1, "abcd", "ab", "abcd"},
                           {CONTENT_TEXT_NUMBER, "%d left", 9, "old", "4 left", "9 left"},
                           {CONTENT_TEXT_TIME, "%s:%s", 250, "old", "02:05", "04:10"}};
    for (const SCase& c : cases)
    {
        SCOPED_TRACE(c.source);
        text.SetText("old");
        // applyAtStart is off, so numbers and times leave the old text until the first frame. The
        // typed texts are set by Start all the same.
        helper->AddCell(1, c.content, CTrackedPointer<CBasePositionableObject>(&text), c.source, 0, c.to, 1, 0, {}, {},
                        false, TRANSITION_LINEAR);
        helper->Start(1, 1);
        EXPECT_EQ(text.GetText(), c.start);
        Run(0.5f);
        EXPECT_EQ(text.GetText(), c.half);
        Run(1);
        EXPECT_EQ(text.GetText(), c.end);
        helper->RemoveGroup(1);
        ended.clear();
    }

    CSprite sprite(nullptr, false, 0, 0);
    sprite.AddChild(&text);
    // Reaches texts below a sprite too: 0.5 * 255 is cut to 127.
    SetTreeAlpha(&sprite, 0.5f);
    EXPECT_EQ(text.GetColour1().a, 127);
}

TEST_F(CTransitionHelperTest, GroupsRepeatOrGoWhenTheyEnd)
{
    CBasePositionableObject node;
    const auto countEnds = [this]
    {
        int count = 0;
        // Run comes back early if the group has ended, and with exactly 3 if nothing has ended any
        // more. Clearing ended is what lets the next round run at all.
        while (Run(3) < 3)
        {
            ++count;
            ended.clear();
        }
        return count;
    };
    helper->AddShowCell(0.5f, 3, &node);
    helper->GetGroup(3)->repeatLimit = 3;
    helper->Start(3, 1);
    EXPECT_EQ(countEnds(), 3);
    helper->GetGroup(3)->removeWhenEnded = true;
    // Removal goes before repeating: the limit is still 3, but the group ends once and is gone.
    helper->Start(3, 1);
    EXPECT_EQ(countEnds(), 1);
    EXPECT_EQ(helper->GetGroup(3), nullptr);
}

TEST_F(CTransitionHelperTest, AnythingMayDieMeanwhile)
{
    auto node = std::make_unique<CBasePositionableObject>();
    AddNode(CONTENT_POSITION, *node, 0, 1);
    Add(
        CONTENT_SWITCH_OFF, [this](int) { helper->RemoveGroup(1); }, 0, 0);
    // With applyAtStart on, Start itself would call the switch. Turned off, the group is removed
    // from inside one of its own cells while a frame is processed.
    helper->GetGroup(1)->cells[1]->applyAtStart = false;
    helper->Start(1, 1);
    // The position cell now has no target. It holds a tracked pointer, so the frames that follow
    // must pass over it.
    node.reset();
    Run(0.5f);
    EXPECT_EQ(helper->GetGroup(1), nullptr);
    EXPECT_EQ(transitions.GetCount(), 0);

    float number = 0;
    Add(CONTENT_FLOAT, &number, 0, 1);
    // Nine seconds long, so group 2 is still running when the end of group 1 destroys the helper.
    // Its transitions must be released as well, which the count of 0 shows.
    helper->AddShowCell(9, 2, nullptr);
    onEnd = [this] { helper.reset(); };
    helper->Start(2, 1);
    helper->Start(1, 1);
    Run(2);
    EXPECT_EQ(ended, std::vector{1});
    EXPECT_EQ(transitions.GetCount(), 0);
}

TEST_F(CTransitionHelperTest, UnknownContentsAreReported)
{
    CLogCapture log;
    // A negative group is refused, with 0 as the answer.
    EXPECT_EQ(helper->AddCell(-1, CONTENT_NOTHING, {}, "", 0, 0, 0, 0, {}, {}, false, TRANSITION_LINEAR), 0);
    // The cast makes a content with no case of its own. Start and the frames report it separately,
    // in different words.
    Add(eTransitionContent(22), {}, 0, 1);
    helper->Start(1, 1);
    EXPECT_TRUE(log.Has("Unhandled transition cell content type: 22."));
    Run(0.1f);
    EXPECT_TRUE(log.Has("Unhandled content type: 22."));
}
