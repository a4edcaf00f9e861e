/*
 * Drives the animation of a compound sprite through small JSON stages and checks the time, the
 * actors and the events after each step. Process and ProcessTree advance the time by a frame and
 * SetTime sets it directly; the actors then take their pose from the keyframes. Events on the way
 * go to a diary, which can call back into the sprite in the middle of the step. The later tests
 * cover nested and empty stages and receivers that replace or destroy the sprite.
 */
#include "Framework/Graphics/Animation/AnimationSystem.h"

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Animation/AnimationEvents.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Support/StageTest.h"

#include <functional>

namespace
{

// Writes the events of an animation down: "E" for ended, "L" for looped, else the text. Then it does what the test
// wants.
class CAnimationDiary : CObserver<CAnimationEndedEvent>,
                        CObserver<CAnimationLoopedEvent>,
                        CObserver<CAnimationTimedEvent>
{
public:
    explicit CAnimationDiary(CEventManager& manager)
    {
        // Each of the three bases has its own Subscribe, so the calls must name the base.
        CObserver<CAnimationEndedEvent>::Subscribe(&manager);
        CObserver<CAnimationLoopedEvent>::Subscribe(&manager);
        CObserver<CAnimationTimedEvent>::Subscribe(&manager);
    }

    std::string text;
    std::function<void()> action;

private:
    void HandleEvent(const CAnimationEndedEvent&) override { Write("E"); }
    void HandleEvent(const CAnimationLoopedEvent&) override { Write("L"); }
    void HandleEvent(const CAnimationTimedEvent& event) override { Write(event.text); }
    void Write(const std::string& entry)
    {
        text += entry;
        // The action is taken out before it is called, so it runs for one event only and stays
        // alive while it runs, even if it sets a new one.
        if (action)
            std::exchange(action, nullptr)();
    }
};

// A box that moves from 0 to 100 in two seconds, fades and turns blue.
class CAnimationTest : public CStageTest
{
protected:
    // (7, 7) lies on no point of the timeline, so an actor that was not yet touched can be told
    // apart.
    static constexpr const char* c_actor =
        R"({"uid": 1, "sprite": "box", "Position": [7, 7], "Scale": [1, 1], "Alignment": [0, 0], "Alpha": 1})";
    // 100 units in 2 seconds make X 50 times the time. The first keyframe has no Angle and no
    // Alpha, which count as 0 and as fully opaque: at time 1 the tests get 45 degrees and an alpha
    // of 127.
    static constexpr const char* c_timeline = R"({"spriteuid": 1, "stage": [
        {"Time": 0, "Position": [0, 0], "Scale": [1, 1], "Colour": 4278190335},
        {"Time": 2, "Position": [100, 0], "Scale": [3, 1], "Angle": 90, "Colour": 4294901760, "Alpha": 0}]})";
    // Of the two events at 0.5 only the first is reported, and the one with the key Other is not
    // reported at all.
    static constexpr const char* c_events = R"(, "events": [{"Time": 0.5, "Key": "TimedEvent", "String": "half"},
        {"Time": 0.5, "Key": "TimedEvent", "String": "late"}, {"Time": 1, "Key": "Other", "String": "other"},
        {"Time": 2, "Key": "TimedEvent", "String": "last"}])";

    void Play(const std::string& text) { sprite = std::make_unique<CCompoundSprite>(CVec2(), Load(text), &events); }
    CAnimationSystem& Animation() { return *sprite->GetAnimation(); }
    const CSprite& Actor(int index = 0) { return *sprite->GetObjects()[index]; }

    // Diary and sprite both use the manager, so it is declared before them: built first, destroyed
    // last.
    CEventManager events;
    CAnimationDiary diary{events};
    std::unique_ptr<CCompoundSprite> sprite;
};

} // namespace

TEST_F(CAnimationTest, EachPlayStateMovesTheTimeItsWay)
{
    struct SCase
    {
        CAnimationSystem::ePlayState state;
        float time, frame, expectedTime;
        const char* events;
        bool ends = false;
    };
    using A = CAnimationSystem;
    // A step reports events after its start up to its end: 0.4 to 0.5 gives "half", 0.5 to 0.6
    // nothing. Playing once stops at 2.0 and reports the end before "last". LOOP wraps at the
    // length, 1.9 + 0.2 - 2 = 0.1, and LOOP_RANGE from 1.5 to 1.0, so 1.6 becomes 1.1, without an
    // "L". The target states stop exactly at 1.0, from either side.
    const SCase cases[] = {{A::STOPPED, 0.4f, 0.1f, 0.4f, ""},
                           {A::HELD, 0.4f, 0.1f, 0.4f, ""},
                           {A::PLAY_TO_END, 0.4f, 0.1f, 0.5f, "half"},
                           {A::PLAY_TO_END, 0.5f, 0.1f, 0.6f, ""},
                           {A::PLAY_TO_END, 1.9f, 0.3f, 2.0f, "Elast", true},
                           {A::LOOP, 1.9f, 0.2f, 0.1f, "L"},
                           {A::LOOP, 1.9f, 0.75f, 0.65f, "L"}, // what lies behind the turn is left out
                           {A::PLAY_TO_TARGET, 0.9f, 0.25f, 1.0f, "E", true},
                           {A::PLAY_BACK_TO_TARGET, 1.2f, -0.1f, 1.1f, ""},
                           {A::PLAY_BACK_TO_TARGET, 1.2f, -0.3f, 1.0f, "E", true},
                           {A::LOOP_RANGE, 1.4f, 0.2f, 1.1f, ""}};
    Play(Stage(c_actor, c_timeline, c_events));
    for (const SCase& c : cases)
    {
        SCOPED_TRACE(testing::Message() << c.state << " from " << c.time);
        A& animation = Animation();
        // One sprite serves all cases, so everything the case before may have changed is set again
        // here.
        animation.playState = c.state;
        animation.time = c.time;
        animation.targetTime = 1.0f;
        animation.rangeStart = 1.0f;
        animation.rangeEnd = 1.5f;
        diary.text.clear();
        sprite->Process(SGameTime(c.frame));
        EXPECT_NEAR(animation.time, c.expectedTime, 1e-5f);
        EXPECT_EQ(diary.text, c.events);
        EXPECT_EQ(animation.playState, c.ends ? A::STOPPED : c.state);
        if (c.ends)
        {
            // The pose must belong to the time after clamping: an end at 2.0 puts the actor at
            // 100, not at the 110 of 2.2.
            EXPECT_NEAR(Actor().GetX(), c.expectedTime * 50, 1e-3f);
        }
    }
}

TEST_F(CAnimationTest, BlendsBetweenKeyframes)
{
    Play(Stage(c_actor, c_timeline));
    EXPECT_EQ(Actor().GetXY(), CVec2(7, 7)); // as the actor has it, until the time is set
    // The times jump back and forth, as the pose must depend on the time alone. The last one, 1.0,
    // is what the checks below read.
    for (const float time : {1.5f, 0.5f, 1.0f})
    {
        Animation().SetTime(time, false);
        EXPECT_EQ(Actor().GetXY(), CVec2(50 * time, 0));
    }
    EXPECT_EQ(Actor().GetScale(), CVec2(2, 1));
    EXPECT_EQ(Actor().GetAngle(), 45);
    EXPECT_EQ(Actor().GetColour(CORNER_TOP_LEFT), CRGBA(127, 0, 127, 127));
    Animation().SetTime(2, false);
    EXPECT_EQ(Actor().GetX(), 100);
    // Past the length of 2 the time wraps, so 2.5 shows X at 0.5 * 50 = 25. Exactly 2 does not
    // wrap and shows the last keyframe.
    Animation().SetTime(2.5f, false);
    EXPECT_EQ(Actor().GetX(), 25);
}

TEST_F(CAnimationTest, TouchesOnlyWhatATimelineChanges)
{
    // The first is only shown and hidden, the second never changes, the third is moved while hidden.
    const std::string actor = c_actor;
    std::string second = actor, third = actor;
    // Character 8 of c_actor is the digit of its uid, so the start of that text must keep its
    // form.
    second.replace(8, 1, "2");
    third.replace(8, 1, "3");
    // The last timeline names a uid that no actor has, and must be passed over.
    Play(Stage(actor + "," + second + "," + third, R"(
        {"spriteuid": 1, "stage": [{"Time": 0.5, "Shown": false}, {"Time": 1}]},
        {"spriteuid": 2, "stage": [{"Time": 0}, {"Time": 1}]},
        {"spriteuid": 3, "stage": [{"Time": 0, "Shown": false}, {"Time": 1, "Position": [50, 0]}]},
        {"spriteuid": 99, "stage": [{"Time": 0}, {"Time": 1, "Angle": 1}]})"));
    const auto expect = [this](float time, bool firstShown, bool thirdShown, float thirdX)
    {
        SCOPED_TRACE(time);
        Animation().SetTime(time, false);
        EXPECT_EQ(Actor(0).IsVisible(), firstShown);
        EXPECT_EQ(Actor(0).GetX(), 7);
        EXPECT_EQ(Actor(1).GetScale(), CVec2(1, 1));
        EXPECT_EQ(Actor(2).IsVisible(), thirdShown);
        EXPECT_EQ(Actor(2).GetX(), thirdX);
    };
    // The first keyframe of actor 1 is at 0.5, yet it already holds at 0.2, so the actor is hidden
    // from the start.
    expect(0.2f, false, false, 7);
    expect(0.7f, false, false, 7);
    expect(1.0f, true, true, 50);
    // A hidden actor is not moved: the third keeps the 50 it got at 1.0, as it kept its own 7
    // before.
    expect(0.6f, false, false, 50);
}

TEST_F(CAnimationTest, NestedStagesWrapTheTimeByTheirOwnLength)
{
    const std::string nested = R"({"stageOptions": {"StageLength": 3}})";
    WriteTestFile("Stages/nested.json", nested);
    Play(Stage(R"({"type": 2, "sprite": "nested.json", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0]})"));
    CAnimationSystem& inner = *sprite->GetSubCompounds()[0]->GetAnimation();
    // Each stage wraps the 5 itself: 5 - 2 * 2 = 1 outside, 5 - 3 = 2 inside. If the outer stage
    // passed its wrapped time on, the inner one would stand at 1.
    Animation().SetTime(5, true);
    EXPECT_EQ(Animation().time, 1);
    EXPECT_EQ(inner.time, 2);

    Animation().PlayChildrenLooping();
    EXPECT_FALSE(Animation().IsPlaying());
    // The outer animation does not play, but the nested one still gets the frame: 2 + 0.5 = 2.5.
    sprite->Process(SGameTime(0.5f));
    EXPECT_EQ(inner.time, 2.5f);
    EXPECT_EQ(diary.text, ""); // nested stages tell nobody
    Animation().PlayReverse(-1, true);
    sprite->ProcessTree(SGameTime(0.5f));
    // Both run back from where they stood, by 0.505 for this half second: 1 to 0.495 and 2.5 to
    // 1.995.
    EXPECT_NEAR(Animation().time, 0.495f, 1e-5f);
    EXPECT_NEAR(inner.time, 1.995f, 1e-5f);
    Animation().Stop();
    EXPECT_FALSE(inner.IsPlaying());
}

TEST_F(CAnimationTest, AnEmptyStageStandsAtItsStart)
{
    Play(R"({"stageOptions": {"StageLength": 0}})");
    // There is no length to wrap by here, and the loop must neither advance nor turn the time into
    // a non-number.
    Animation().PlayLooping(false);
    sprite->Process(SGameTime(0.1f));
    EXPECT_EQ(Animation().time, 0);
}

// Receivers run in the middle of the animation's step.
TEST_F(CAnimationTest, ReceiversMayReplaceOrDestroyTheSprite)
{
    const std::string text = Stage(c_actor, c_timeline, c_events);
    SCompoundSprite* const idle = Load(text, "idle.json");
    for (const bool tree : {false, true})
    {
        const auto step = [&](float seconds)
        { tree ? sprite->ProcessTree(SGameTime(seconds)) : sprite->Process(SGameTime(seconds)); };
        Play(text);
        Animation().PlayOnce(false);
        diary.action = [&]
        {
            sprite->CreateFromCompound(idle);
            // Animation() asks the sprite again, so this reaches the animation that belongs to the
            // new definition.
            Animation().PlayLooping(false);
        };
        step(3);
        EXPECT_EQ(sprite->GetDefinition(), idle);
        step(0.1f);
        // The new animation began at 0: nothing of the long step was carried over to it.
        EXPECT_NEAR(Animation().time, 0.1f, 1e-3f);

        // Restart comes from inside the step that reaches the end; that step must not stop the
        // animation or move its time afterwards.
        diary.action = [&] { Animation().Restart(); };
        Animation().PlayOnce(false);
        step(3);
        step(0.1f);
        EXPECT_NEAR(Animation().time, 0.1f, 1e-3f);

        diary.action = [&] { sprite.reset(); }; // with the first timed event
        // Goes from 0.1 to 0.6, past the event at 0.5. After the receiver returns, the step must
        // not touch the sprite any more.
        step(0.5f);
        EXPECT_FALSE(sprite);
    }
}
