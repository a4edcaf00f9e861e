/*
 * Loads a list of special events, asks which of them run at a given time, and takes the list
 * through a file and back. A CSpecialEvents is what GetInstance() gives for as long as it lives,
 * so the tests keep one at a time.
 */
#include "Framework/Networking/QZAPI/SpecialEvents.h"

#include "Framework/IO/WinFileIO.h"
#include "Framework/Utilities/Json/Json.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

JsonValue ReadList(const std::string& text)
{
    JsonValue list;
    EXPECT_TRUE(ParseJson(text, list));
    return list;
}

constexpr const char* c_events = R"([
    {"type":"boss","id":"late","start":20,"end":40,"rewards":[],"metadata":{"targeturl":"u"},"priority":"high"},
    {"type":"boss","id":"early","start":10,"end":30,"rewards":[1],"metadata":{},"priority":3},
    {"type":"news","id":"never","start":-1,"end":40,"rewards":[],"metadata":{}},
    {"type":"boss","id":"incomplete","start":10,"end":30,"rewards":[]},
    "no object"])";

} // namespace

TEST(SpecialEvents, TellsWhatRunsWhen)
{
    CSpecialEvents events;
    EXPECT_EQ(CSpecialEvents::GetInstance(), &events);
    CLogCapture log;
    events.LoadSpecialEventList(ReadList(c_events));
    EXPECT_EQ(log.m_lines.size(), 2u);

    // Both ends belong to an event. From 20 to 30 both bosses run, and the one that began first
    // wins although it stands second in the list. From 31 on only the other is left.
    const std::pair<uint64_t, const char*> cases[] = {{9, ""},      {10, "early"}, {20, "early"}, {30, "early"},
                                                      {31, "late"}, {40, "late"},  {41, ""}};
    for (const auto& [time, id] : cases)
        EXPECT_EQ(events.GetActiveEventID("boss", time), id) << time;
    EXPECT_EQ(events.GetActiveEvents("boss", 25).size(), 2u);
    EXPECT_EQ(events.GetActiveEvents("boss", 35).size(), 1u);
    EXPECT_EQ(events.GetEventsOfType("boss").size(), 2u);
    // At 30 the end of 40 is still ahead, but a start of -1 must not count as long begun.
    EXPECT_FALSE(events.IsEventActive("news", 30));
    EXPECT_FALSE(events.FindEventByName("boss"));
    EXPECT_EQ(events.FindEventByName("late")->targetURL, "u");
    // The priority "high" is no number and becomes 0, while the event itself is kept.
    EXPECT_EQ(events.FindEventByName("late")->priority, 0);
    EXPECT_EQ(events.FindEventByName("early")->priority, 3);
}

TEST(SpecialEvents, KeepsItsRecordsWhileTheListStaysTheSame)
{
    WinFileIO fileIO;
    const JsonValue list = ReadList(c_events);
    EXPECT_FALSE(CSpecialEvents::HasEventsFile(fileIO));
    {
        CSpecialEvents events;
        events.LoadSpecialEventList(list);
        const CSpecialEvents::SpecialEvent* const record = events.FindEventByName("late");
        events.LoadSpecialEventList(list);
        // The same address shows that an equal list does not rebuild the records, so pointers to
        // them stay valid. A null value clears them, and the list after it is read anew.
        EXPECT_EQ(events.FindEventByName("late"), record);
        events.LoadSpecialEventList(JsonValue());
        EXPECT_FALSE(events.FindEventByName("late"));
        events.LoadSpecialEventList(list);
        EXPECT_TRUE(events.FindEventByName("late"));
        EXPECT_TRUE(CSpecialEvents::SaveEventsFile(fileIO, list));
    }
    EXPECT_FALSE(CSpecialEvents::GetInstance());

    CSpecialEvents events;
    ASSERT_TRUE(CSpecialEvents::HasEventsFile(fileIO));
    events.LoadEventsFile(fileIO);
    EXPECT_TRUE(events.FindEventByName("late"));
}
