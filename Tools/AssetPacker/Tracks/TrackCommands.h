#pragma once

#include <filesystem>
#include <string>

// HOW TO WRITE A TRACK
//
// A track is one file, Art/Tracks/<id>.json, and a line in Art/Tracks/list.json; without the line it is unlisted. Its
// name is the text LOC_TRACK_<ID>. The build makes all else: routes, mask, picture, thumbnails, mode file, both lists.
// Tests/Game/Objects/Maps/EveryTrackTest.cpp plays every track, and wants a row with the lengths of its routes.
//
//     {"Land": "frost", "Seed": 11, "Effects": ["Snowfall"], "Starts": {"type": "pattern", "pattern": [[0, 1]]},
//      "Routes": ["-24,66 136,58 140,160 190,160 open 404,160 404,190 tunnel 404,270 open 404,344",
//                 "-24,258 136,266 140,160 190,160 open 404,160 404,190 tunnel 404,270 open 404,344"],
//      "Water": ["-30,128 62,122 90,152 78,194 -30,196"],
//      "Pieces": ["cabin 206,288", "fir 246,22 .8"]}
//
// Places are x,y in 480 x 320 units from the top left; 18 at the left and at the right are not seen. While drawing, run
//
//     AssetPacker look igloos look.png
//
// in the clone's root. It needs no build, shows the track plain and under its mask and routes, and prints its measures.
//
// Routes    Corners, from outside the picture to outside it, each route whole. A corner is rounded from "Bend" (60)
//           before it, at most from half way. A word begins a new stretch at the point before it, and that point is not
//           rounded: let the road run straight through it. Stretches that routes share, point for point, are painted
//           once.
//               open     plain road, as at the start
//               tunnel   unseen, under a hump; 62 long or more. A route may begin or end in one.
//               roof     seen but out of reach, under a lattice
//               bridge   over another road; open road for 25 or more on both sides
//               sky      the same, but over the towers, and the ground below stays free
//               jump     to the next point without travelling, from one mouth to another
//               loop     the last stretch: a ring back to its first point, without an exit
// Starts    Which route the next Plimb takes; routes count from 0. {"type": "random", "pattern": [0, 1]}, or "pattern":
//           round r takes element r modulo their count (the first round is 1), and its Plimbs that element's routes in
//           turn. "reversePattern" holds on the reversed track. Bosses take the longest route.
// Water     Closed lines, rounded like routes. The water reaches 12 beyond them. A line that lies within another and
//           runs the other way round is an island.
// Pieces    "<piece> x,y [scale] [turn <degrees>] [<motion>]", where the motion is one of
//               spin 8, bob 3, sway 4, glow 2   a loop of so many seconds
//               route 0                         a gate: open in the rounds of that route, it shakes as they start
//           A name that ends in ".json" is a stage file, written by hand in Assets/JSON/LevelDefinitions/<id>/.
// Seed      Strews the land's fringe, litter and flotsam over what is left free. Try a few.
// Ground    Another group of the land in the place of "ground".
// Sweep     A group of the land that is seen in a band which crosses the track when a round ends.
// Effects   "Snowfall", "Fireworks", "AnimatesBetweenRounds" (the props rest during a round).
// OnNewGame {"Towers": [{"Type": "DiruRidaze", "Position": [240, 60], "Upgrades": [0, 0]}]}
//
// HOW TO WRITE A LAND
//
// A land is the kit Art/Tracks/Lands/<land>.svg: nothing but <defs>, in units. Its root gives the road's width and the
// tune, data-road="34" data-music="meadow". meadow.svg has one of everything. These groups paint along lines that the
// packer supplies, by <use href="#way" stroke=.../> from wide to narrow; a land needs those that its tracks use:
//
//     ground                the whole picture
//     water    on #shore    closed: fill it too
//     road     on #way
//     hump     on #bore     78 wide;  mouth: at each end of a tunnel or a jump, x pointing into it
//     deck     on #span     bridges;  posts: at each end of a bridge or a skyway, x pointing along it
//     ropes    on #skyway
//     lattice  on #roofed   with gaps, so that Plimbs show
//     snowflake             about the origin, for "Snowfall"
//
// A piece is a group drawn about the origin with a radius and classes, <g id="fir" class="solid fringe" data-r="17">:
//
//     solid    no tower stands where it is opaque; shadows don't count
//     fringe   also strewn along the edges and in the corners
//     litter   strewn on free ground;  afloat: on water
//     plinth   counts as water within its radius
//
// A motion moves the whole piece, unless there is a group "<piece>_moving": that one is drawn about its own pivot,
// which lies at the piece's data-pivot="0,-30". A gate opens by shrinking upwards to its pivot.

// What the build knows about a track, and where its files go.
struct STrackOrder
{
    std::filesystem::path tracks; // Art/Tracks
    std::string id;
    int trackClass;                // -1 for an unlisted track
    std::string sheetType;         // "jpg" will do for a track that is nothing but its ground
    std::filesystem::path content; // laid out like the archive
    std::filesystem::path cells;   // takes <sheet>/<cell>.png, the thumbnails that go into sheets
};

// All throw, naming the file and what is wrong with it.
void MakeTrack(const STrackOrder& order);
void LookAtTrack(const std::filesystem::path& tracks, const std::string& id, const std::filesystem::path& picture);
