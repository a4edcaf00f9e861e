/*
 * Drives CTransitions with fixed time steps and checks the values and states that follow. A
 * transition is a row of segments behind an index; Process moves the transitions on, and delay,
 * speed and looping decide how a step is spent. Unless it is persistent, a transition is freed
 * after its end and its index can be handed out again, so a caller must not hold on to an index
 * that has ended.
 */
#include "Framework/Math/Transitions/Transitions.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(Transitions, AnEndTakesTwoUpdatesAndThenFreesTheIndex)
{
    CTransitions transitions;
    const int index = transitions.AddTransition(0, 10, 1, TRANSITION_LINEAR, false);
    const int kept = transitions.AddPersistentTransition(0, 10, 1, TRANSITION_LINEAR);
    EXPECT_EQ(index, 1);
    transitions.Process(0.5f);
    EXPECT_EQ(transitions.GetValue(index), 5);
    transitions.Process(0.5f);
    EXPECT_EQ(transitions.GetValue(index), 10);
    // The value 10 is reached, but the transition counts as running until the next update, so its
    // last value can be seen before the end is reported.
    EXPECT_TRUE(transitions.IsTransitionRunning(index));
    transitions.Process(0.5f);
    EXPECT_TRUE(transitions.IsTransitionEnded(index));
    EXPECT_TRUE(transitions.IsTransitionFinished(kept));
    // The ended state lasts for one update. The next one frees the index, or leaves a persistent
    // transition finished with its value kept.
    transitions.Process(0.5f);
    EXPECT_EQ(transitions.GetTransition(index), nullptr);
    EXPECT_EQ(transitions.GetValue(kept), 10);
    EXPECT_FALSE(transitions.IsTransitionEnded(kept));
    EXPECT_TRUE(transitions.IsTransitionFinished(kept));
    EXPECT_EQ(transitions.AddTransition(0, 1, 1, TRANSITION_LINEAR, false), index);
}

TEST(Transitions, TimeGoesThroughDelaysSegmentsAndLoops)
{
    struct SCase
    {
        const char* name;
        float delay;
        int segments; // of 1 s: from 0 to 10, from 100 to 110 and so on
        bool looping;
        float speed, step, value;
    };
    // A step is used up in order. A delay of 0.3 leaves 0.2 of a step of 0.5, which is 2 on the
    // way from 0 to 10. Two looping segments last 2 s, so 7.5 s is three rounds and 1.5 s: the
    // middle of the second segment, 105. The hour is 1800 rounds and 0.25 s, hence 2.5.
    const SCase cases[] = {{"the delay takes its part of a step", 0.3f, 1, false, 1, 0.5f, 2},
                           {"a delay that just ends", 0.5f, 1, false, 1, 0.5f, 0},
                           {"the next segment takes what is left", 0, 2, false, 1, 1.5f, 105},
                           {"a loop takes what is left", 0, 1, true, 1, 2.5f, 5},
                           {"a loop of two segments", 0, 2, true, 1, 7.5f, 105},
                           {"an hour in one step", 0, 2, true, 1, 3600.25f, 2.5f},
                           {"twice the speed", 0, 1, false, 2, 0.25f, 5},
                           {"stopped by its speed", 0, 1, false, 0, 0.25f, 0}};
    for (const SCase& c : cases)
    {
        SCOPED_TRACE(c.name);
        CTransitions transitions;
        const int index = transitions.CreateTransition();
        for (int i = 0; i < c.segments; ++i)
            transitions.AddSegment(index, i * 100.0f, i * 100.0f + 10, 1, TRANSITION_LINEAR);
        if (c.looping)
            transitions.SetLooping(index);
        if (c.delay > 0)
            transitions.SetDelay(index, c.delay);
        transitions.GetTransition(index)->speed = c.speed;
        float bound = 0;
        // The transition writes its value to this float as well, so the float must live for as
        // long as updates run.
        transitions.GetTransition(index)->boundValue = &bound;
        EXPECT_EQ(transitions.IsDelayed(index), c.delay > 0);
        transitions.Process(c.step);
        EXPECT_FALSE(transitions.IsDelayed(index));
        EXPECT_NEAR(transitions.GetValue(index), c.value, 0.001);
        EXPECT_EQ(bound, transitions.GetValue(index));
    }
}

TEST(Transitions, ALoopWithoutLengthRestsAtItsEnd)
{
    CTransitions transitions;
    const int nothing = transitions.AddPersistentTransition(1, 2, 0, TRANSITION_QUAD_IN);
    // At 0.001 s a round, one update spans about a hundred million rounds, too many to walk one by
    // one. Where it stops hangs on rounding, so just the lower bound is checked.
    const int tiny = transitions.AddPersistentTransition(1, 2, 0.001f, TRANSITION_QUAD_IN);
    transitions.SetLooping(nothing);
    transitions.SetLooping(tiny);
    for (int i = 0; i < 3; ++i)
        transitions.Process(100000.0f);
    EXPECT_EQ(transitions.GetValue(nothing), 2);
    EXPECT_TRUE(transitions.IsTransitionRunning(nothing));
    EXPECT_GE(transitions.GetValue(tiny), 1);
}

TEST(Transitions, PauseFinishRewindAndReset)
{
    CTransitions transitions;
    const int index = transitions.AddPersistentTransition(0, 10, 1, TRANSITION_LINEAR);
    transitions.AddSegment(index, 20, 30, 1, TRANSITION_LINEAR);
    transitions.PauseTransition(index);
    transitions.Process(0.5f);
    EXPECT_TRUE(transitions.IsTransitionPaused(index));
    EXPECT_EQ(transitions.GetValue(index), 0);
    transitions.StartTransition(index);
    transitions.Process(0.5f);
    EXPECT_EQ(transitions.GetValue(index), 5);

    // Finishing takes effect without an update: the time jumps to 2, the sum of both segments, and
    // the value to the end of the last one.
    transitions.FinishTransition(index);
    EXPECT_EQ(transitions.GetValue(index), 30);
    EXPECT_TRUE(transitions.IsTransitionFinished(index));
    EXPECT_EQ(transitions.GetTransition(index)->time, 2);
    transitions.Rewind(index);
    EXPECT_TRUE(transitions.IsTransitionRunning(index));
    transitions.Process(0.5f);
    EXPECT_EQ(transitions.GetValue(index), 5);

    // The reset has to drop the delay along with the old segments; with 9 s still to wait the
    // value would stay at 7.
    transitions.SetDelay(index, 9);
    transitions.ResetTransition(index, 7, 8, 1, TRANSITION_LINEAR);
    EXPECT_EQ(transitions.GetValue(index), 7);
    transitions.Process(0.5f);
    EXPECT_EQ(transitions.GetValue(index), 7.5f);
}

TEST(Transitions, IndicesWithoutATransitionAreHarmless)
{
    CTransitions transitions;
    const int deleted = transitions.AddPersistentTransition(1, 2, 1, TRANSITION_LINEAR);
    transitions.DeleteTransition(deleted);
    CLogCapture log;
    // Deleting -1 is accepted in silence, while deleting an index that was already freed is
    // logged.
    transitions.DeleteTransition(-1);
    EXPECT_TRUE(log.m_lines.empty());
    transitions.DeleteTransition(deleted);
    EXPECT_TRUE(log.Has("WARNING: tried to delete a non existant transition."));
    for (const int index : {-1, 0, deleted, 5000})
    {
        SCOPED_TRACE(index);
        transitions.AddSegment(index, 0, 1, 1, TRANSITION_LINEAR);
        transitions.ResetTransition(index, 0, 1, 1, TRANSITION_LINEAR);
        transitions.StartTransition(index);
        transitions.PauseTransition(index);
        transitions.Rewind(index);
        transitions.FinishTransition(index);
        transitions.SetDelay(index, 1);
        transitions.SetLooping(index);
        EXPECT_EQ(transitions.GetValue(index), 0);
        EXPECT_FALSE(transitions.IsDelayed(index) || transitions.IsTransitionRunning(index) ||
                     transitions.IsTransitionPaused(index) || transitions.IsTransitionEnded(index) ||
                     transitions.IsTransitionFinished(index));
    }
    EXPECT_EQ(transitions.GetCount(), 0);

    // Indices start at 1, even after the calls above with index 0, and the freed one is handed out
    // first.
    for (int expected = 1; expected <= 10; ++expected) // beyond the first ten slots
        EXPECT_EQ(transitions.CreateTransition(), expected);
    EXPECT_TRUE(transitions.IsTransitionFinished(10)); // without segments
}
