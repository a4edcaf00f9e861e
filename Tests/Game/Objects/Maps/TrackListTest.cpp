/*
 * Writes track list files to disk, loads them through the real file reader and checks the parsed
 * list and the log. One test mixes good and bad tracks, of which only the good ones may remain;
 * the other shows that a list which is broken as a whole leaves nothing behind.
 */
#include "Game/Objects/Maps/TrackList.h"

#include "Framework/IO/WinFileIO.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(TrackList, ReadsTracksAndLeavesOutBrokenOnes)
{
    // A track needs its first seven values; the last two, for hiding and required towers, may be
    // absent, as for the meadow. "broken" has text for its difficulty and "short" ends before
    // IS_NEW.
    WriteTestFile("Assets/JSON/tracklist.json",
                  R"({"Size": [150, 110.5], "DifficultyColours": [[255, 128.9, 0], [300, 0, 255]],
                      "DifficultyDescriptions": ["Easy", "Hard"],
                      "Tracks": [[0, "meadow", "MEADOW", 1, 2, true, false],
                                 ["0", "broken", "BROKEN", 0, 0, false, false],
                                 [0, "short", "SHORT", 0, 0, false],
                                 "no track",
                                 [1, "pond", "POND", 0, 30, false, true, true, ["Boat"]]]})");
    WinFileIO fileIO;
    CLogCapture log;
    CTrackList list;
    list.Load(&fileIO, "tracklist.json");
    // The second load must replace the first, or four tracks would be counted below.
    list.Load(&fileIO, "tracklist.json"); // as the town does at every visit

    EXPECT_EQ(list.GetSize(), CVec2(150.0f, 110.5f));
    // Colours are packed with red in the lowest byte and full alpha on top. Fractions are cut, so
    // 128.9 becomes 0x80, and 300 wraps to 300 - 256 = 0x2C.
    EXPECT_THAT(list.GetDifficultyColours(), ElementsAre(0xFF0080FFu, 0xFFFF002Cu));
    EXPECT_THAT(list.GetDifficultyDescriptions(), ElementsAre("Easy", "Hard"));
    const std::vector<STrack> tracks = list.GetAllTracks();
    ASSERT_EQ(tracks.size(), 2u);
    EXPECT_EQ(tracks[0].NAME_LOC_ID, "MEADOW");
    EXPECT_EQ(tracks[0].UNLOCK_REQUIREMENT, 1);
    EXPECT_TRUE(tracks[0].HAS_WATER);
    EXPECT_FALSE(tracks[0].HIDE_WHEN_LOCKED);
    EXPECT_EQ(tracks[1].RANK_REQUIREMENT, 30);
    EXPECT_TRUE(tracks[1].HIDE_WHEN_LOCKED);
    EXPECT_THAT(tracks[1].REQUIRED_TOWERS, ElementsAre("Boat"));
    EXPECT_TRUE(list.HasTrack("pond"));
    EXPECT_FALSE(list.HasTrack("Pond"));
    EXPECT_TRUE(log.Has("Failed to read track DIFFICULTY"));
    EXPECT_TRUE(log.Has("Failed to read track IS_NEW"));
}

TEST(TrackList, ABrokenFileLeavesTheListEmpty)
{
    WinFileIO fileIO;
    // A colour of one number, an object without the keys and text that does not parse all end
    // alike.
    for (const char* file :
         {R"({"Size": [1, 1], "DifficultyColours": [[1]], "DifficultyDescriptions": []})", "{}", "["})
    {
        WriteTestFile("Assets/JSON/coop_tracklist.json", file);
        CLogCapture log;
        CTrackList list;
        list.Load(&fileIO, "coop_tracklist.json");
        EXPECT_TRUE(list.GetAllTracks().empty());
        EXPECT_TRUE(list.GetDifficultyColours().empty());
        EXPECT_TRUE(log.Has("No tracks from coop_tracklist.json")) << file;
    }
}
