/*
 * Adds times to a section and to its parts, which are kept as separate sums.
 */
#include "Framework/Utilities/Diagnostics/TimerTracker.h"

#include <gtest/gtest.h>

TEST(TimerTracker, AddsUpSectionsAndTheirParts)
{
    CTimerTracker tracker;
    tracker.AddSubTime("draw", "sprites", 1.0); // no such section yet
    tracker.AddTime("draw", 0.5);
    tracker.AddTime("draw", 0.25);
    tracker.AddSubTime("draw", "sprites", 0.25);

    ASSERT_EQ(tracker.GetSections().size(), 1u);
    const STimerSection& draw = tracker.GetSections().at("draw");
    // The part's 0.25 is not added here. Both summands are exact in binary, so comparing for
    // equality works.
    EXPECT_EQ(draw.total, 0.75);
    EXPECT_EQ(draw.subSections.at("sprites").total, 0.25);
}
