// Every track of Art/Tracks, as the build made it and the game loads it.

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMask.h"
#include "Game/Objects/Maps/PropManager.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/ImageWriter.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

namespace
{

// What each route was designed to measure, give or take a tenth. A new track needs a row.
const std::map<std::string, std::vector<float>> c_routeLengths = {
    {"monkey_lane", {1170}},
    {"dock_side", {1280}},
    {"snowy_backyard", {1300}},
    {"z_factor", {1300}},
    {"villageshore", {1100}},
    {"forestpath", {1200}},
    {"country_road", {1200}},
    {"dune_sea", {1100}},
    {"main_street", {1250}},
    {"daffodils", {1300}},
    {"flooded_lane", {1150}},
    {"autumn_leaves", {1250}},
    {"fireworks", {1300}},
    {"snowman", {1200}},
    {"oasis", {1150}},
    {"grotto", {1200}},
    {"forgotten_garden", {1300}},
    {"igloos", {880, 880}},
    {"stream", {1000}},
    {"tidal_pools", {950}},
    {"castle", {900, 900}},
    {"treetops", {1000}},
    {"canyon", {950}},
    {"six_feet", {900}},
    {"patch", {900}},
    {"lava_fields", {850}},
    {"wattle_trees", {900}},
    {"brick_wall", {1000}},
    {"pyramids", {950}},
    {"ice_flow", {1000}},
    {"slalom", {700, 700}},
    {"archipelago", {800}},
    {"web", {780, 780}},
    {"scorched_earth", {850}},
    {"battle_knot", {720, 720}},
    {"rabbit_holes", {700, 700}},
    {"campfire", {620, 620}},
    {"ancient_tomb", {720}},
    {"workshop", {850}},
    {"tributaries", {850, 680}},
    {"crypt_keeper", {750}},
    {"mount_magma", {800}},
    {"nazca_lines", {850}},
    {"challenger_deep", {800}},
    {"promontory", {520, 430}},
    {"rink_revenge", {560, 560, 560}},
    {"siege", {520, 520}},
    {"long_range", {530, 530}},
    {"river_rapids", {520, 520, 520}},
    {"trick_or_treat", {560, 560}},
    {"lightning_scar", {620}},
    {"crop_circles", {650}},
    {"down_the_drain", {480, 480, 480}},
    {"skull_peak", {430, 430}},
    {"bigfoot", {400, 400, 400}},
    {"benguela", {530, 530}},
    {"the_crucible", {1000}},
    {"plimbvasion", {800, 800, 800}},
    {"roundabout", {870}},
};

// Added to a track's own coordinates, it gives screen coordinates. Points read from a source need
// it before they are compared with a route, and ExpectRoadUnder takes it off again to see how near
// a point is to the track's edge.
constexpr CVec2 c_trackOffset = {-17, 0}; // on the game's screen, which is 512 wide

std::string GetTracksFolder()
{
    return GetSourceFolder() + "/Art/Tracks/";
}

// The order of a directory is unspecified, so the ids pass through a set and come out sorted,
// which keeps the order of the tests steady. A new JSON file becomes a test case by itself.
std::vector<std::string> ListTrackSources()
{
    std::set<std::string> ids;
    for (const auto& entry : std::filesystem::directory_iterator(GetTracksFolder()))
        if (entry.is_regular_file() && entry.path().extension() == ".json" && entry.path().stem() != "list")
            ids.insert(entry.path().stem());
    return {ids.begin(), ids.end()};
}

std::string ReadTrackFile(const std::filesystem::path& path)
{
    // Binary, so that no byte of a mask is translated on the way. A file that cannot be opened
    // reads as an empty string, because the iterator then equals the end at once.
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::optional<STrack> FindListed(const CTrackList& list, const std::string& id)
{
    // The tracks are held in a local vector, so the answer carries a copy; a pointer into the
    // vector would dangle on return.
    const std::vector<STrack> tracks = list.GetAllTracks();
    const auto track = std::ranges::find(tracks, id, &STrack::ID);
    return track == tracks.end() ? std::nullopt : std::optional(*track);
}

// What it has to say goes into the file "complaint".
bool RunPacker(const std::string& arguments)
{
    const std::string packer = "\"" + GetBuildFolder() + "/Tools/AssetPacker/AssetPacker\" ";
    // The shell empties the file on each run, so the words of two runs never mix.
    return std::system((packer + arguments + " 2>complaint").c_str()) == 0;
}

// Sets the screen's width to 512 and puts it back afterwards, since the settings are one object
// shared by the whole test program. A test calls Load first; the other helpers work on the map and
// routes that the latest Load left behind.
class CTrackTest : public testing::Test
{
protected:
    CTrackTest() : m_widthBefore(std::exchange(CScreenSettings::GetInstance().width, 512)) {}
    ~CTrackTest() override { CScreenSettings::GetInstance().width = m_widthBefore; }

    bool Load(const std::string& id, bool reverse)
    {
        // On a second Load the new map is constructed before the old one is destroyed, and it
        // reads its track only after that.
        map = std::make_unique<CMap>(&game.systems);
        return map->Load(id, false, c_trackOffset, reverse, true);
    }

    const CPath& GetRoute(size_t index) const { return *paths.GetPath(paths.GetSpawnNodes().at(index)); }

    // The lengths, the source's routes and the spawn nodes share one order. This removes all
    // towers, so whatever a test wants to know about them must be asked before.
    void ExpectRoutes(const JsonValue& source, const std::vector<float>& lengths)
    {
        // A failed ASSERT leaves only this method, so a wrong number of routes is reported once
        // and never used as an index.
        ASSERT_EQ(paths.GetSpawnNodes().size(), lengths.size());
        game.systems.towerManager->DeleteAll(); // they would pop what is to arrive
        for (size_t i = 0; i < lengths.size(); ++i)
        {
            SCOPED_TRACE("route " + std::to_string(i));
            const std::string text = source.at("Routes").at(i);
            // A route meant to be 1200 long passes from 1080 to 1320.
            EXPECT_NEAR(GetRoute(i).GetLength(), lengths[i], lengths[i] / 10);
            ExpectRoadUnder(GetRoute(i));
            ExpectLayerOn(GetRoute(i), text, "bridge", PLIMB_LAYER_OVER_MIDLAY);
            ExpectLayerOn(GetRoute(i), text, "sky", PLIMB_LAYER_AIR);
            // A route whose text contains "loop" must not deliver its plimb on time, and any other
            // must.
            EXPECT_EQ(SendAPlimbAlong(i), text.find("loop") == std::string::npos);
        }
    }

    // Counts cells whose flags equal the value exactly, so 0 finds bare land. The columns limit
    // the count but not the divisor, which is the area of the whole mask; in a quotient of two
    // shares it cancels out.
    double GetShareOfCells(uint32_t cell, uint32_t columns) const
    {
        const CMapMask& mask = *map->GetMask();
        int count = 0;
        for (uint32_t y = 0; y < mask.GetHeight(); ++y)
            for (uint32_t x = 0; x < columns; ++x)
                count += mask.GetCell(x, y) == cell;
        return double(count) / (mask.GetWidth() * mask.GetHeight());
    }

    // Slides a water-only tower of radius 14 over the map in steps of 4, and both loops stop at
    // the first place that takes it. The tower is built but not placed, and is discarded at the
    // end.
    bool FitsABoat()
    {
        game.DefineTower("TestTower", R"({"CanBePlacedInWater": true, "CanBePlacedOnLand": false,
                                          "PlacementRadius": 14, "DefaultWeapons": []})");
        CBaseTower* boat = game.Build("TestTower", {});
        bool fits = false;
        for (float y = 0; y < CMap::c_size.y && !fits; y += 4)
            for (float x = 0; x < CMap::c_size.x && !fits; x += 4)
            {
                boat->SetXY(x, y);
                fits = map->CanPlaceTower(boat);
            }
        game.systems.towerManager->DiscardTower(boat);
        return fits;
    }

    CHeadlessGame game;
    // Members are built from top to bottom and destroyed in reverse: paths needs game to exist,
    // and map, which was given the address of the game's systems, goes before game does.
    CPathManager& paths = *game.systems.pathManager;
    std::unique_ptr<CMap> map;

private:
    void ExpectRoadUnder(const CPath& route) const
    {
        // Looks at 1.5, 4.5, 7.5 and so on. With a radius of 1.5, neighbouring circles just touch.
        for (float distance = 1.5f; distance < route.GetLength(); distance += 3)
        {
            const SPathPosition at = route.GetPositionAtDistance(distance);
            const CVec2 cell = at.position - c_trackOffset;
            // A circle that reaches outside the mask answers false, road or not. Keeping more than
            // 2 from the edge leaves the radius of 1.5 inside.
            const bool seen = cell.x > 2 && cell.y > 2 && cell.x < CMap::c_size.x - 2 && cell.y < CMap::c_size.y - 2;
            if (!seen || (at.flags & (POSITION_UNDERGROUND | POSITION_ON_LINK)) || at.drawLayer == PLIMB_LAYER_AIR)
                continue;
            // The first miss ends the walk, so a long gap gives one message and not one for every
            // step.
            ASSERT_TRUE(map->GetMask()->AnyCellInCircle(at.position, 1.5f, MASK_PATH)) << cell.x << "," << cell.y;
        }
    }

    // Around both ends of every stretch that the word begins; and the route is back on the ground at its own ends.
    static void ExpectLayerOn(const CPath& route, const std::string& text, const std::string& word, int layer)
    {
        // In "0,99 10,99 bridge 90,99 open 300,99" the point 10,99 is tested on reaching "bridge",
        // which begins there, and 90,99 on reaching "open", while kind still says "bridge". A
        // stretch that runs to the end of the text has no word after it, so only its start is
        // tested.
        std::istringstream words(text);
        std::string before, kind;
        for (std::string next; words >> next; before = next)
        {
            // Points are passed over here, but the loop still stores them in before. The cast is
            // needed because isalpha is undefined for negative values.
            if (!std::isalpha(static_cast<unsigned char>(next[0])))
                continue;
            CVec2 end;
            if ((next == word || kind == word) && std::sscanf(before.c_str(), "%f,%f", &end.x, &end.y) == 2)
            {
                float gap = 0, along = 0;
                CVec2 segment;
                // The route lies in screen coordinates, so the point is moved first. Of the
                // results only along is used, the distance travelled where the route comes
                // nearest.
                route.GetClosestPoint(end + c_trackOffset, gap, along, segment, true);
                // The layer must hold from 15 before the point to 15 after it, so a bridge reaches
                // past both its ends. Looking both ways also lets the same check serve a reversed
                // route.
                for (const float aside : {-15.0f, 15.0f})
                    EXPECT_EQ(route.GetPositionAtDistance(along + aside).drawLayer, layer) << before;
            }
            kind = next;
        }
        EXPECT_EQ(route.GetPositionAtDistance(route.GetLength() - 1).drawLayer, PLIMB_LAYER_GROUND);
    }

    // Whether it arrives. It has time for the way twice over.
    bool SendAPlimbAlong(size_t route)
    {
        // Listens from before the spawn, so that no escape goes uncounted.
        CEventCounter<CPlimbEscapedEvent> escapes(game);
        paths.SetSpawnNode(int(route));
        const CPlimb& plimb = game.Spawn("Pink");
        game.Step();
        // After a single step, distance is what the plimb covers per step: 1200 units at 2 a step
        // make 600 steps.
        const int steps = int(GetRoute(route).GetLength() / plimb.distance);
        const int taken = game.StepUntil([&] { return escapes.count > 0; }, 2 * steps);
        game.systems.plimbManager->DeleteAll();
        // Being early fails as well as being late. A plimb that never escapes uses up all 2 *
        // steps, which is far more than the slack of 2 on a route of any length.
        return std::abs(taken - steps) <= 2;
    }

    // Declared after game, so the width changes once the game has been built and before any Load.
    int m_widthBefore;
};

class EveryTrack : public CTrackTest, public testing::WithParamInterface<std::string>
{
};

using TwoStones = CTrackTest;

// The tool itself, on a track that is in no game.
class TrackTool : public CTrackTest
{
protected:
    // Empty when the track was made, else the tool's complaint.
    std::string Make(const std::string& source)
    {
        // Each call overwrites the source, and the files made from it are defined in place of
        // those of igloos, so the next Load("igloos") gets this track. If the packer fails, the
        // method returns before that and the definitions stay as they were.
        WriteTestFile("Tracks/igloos.json", source);
        // A test may call Make several times, and creating a link that is already there would
        // throw.
        if (!std::filesystem::exists("Tracks/Lands"))
            std::filesystem::create_directory_symlink(GetTracksFolder() + "Lands", "Tracks/Lands");
        // The prefix keeps the answer from being empty, and so from meaning success, even when the
        // packer fails without a word.
        if (!RunPacker("track Tracks igloos -1 png made cells"))
            return "failed: " + ReadTrackFile("complaint");

        // It stands in for a track whose folder the archive knows.
        for (const auto& entry : std::filesystem::directory_iterator("made/" + CMap::GetFolder("igloos")))
            game.Define("LevelDefinitions/igloos/" + entry.path().filename().string(), ReadTrackFile(entry));
        return "";
    }
};

} // namespace

TEST_P(EveryTrack, LoadsAndPlaysAsDesigned)
{
    const std::string& id = GetParam();
    // Asked first, because at() would throw on a missing row and the hint would never be seen.
    ASSERT_TRUE(c_routeLengths.contains(id)) << "no row in c_routeLengths";
    const JsonValue source = JsonValue::parse(ReadTrackFile(GetTracksFolder() + id + ".json"));
    const std::optional<STrack> listed = FindListed(game.systems.trackList, id);

    for (const bool reverse : {false, true})
    {
        // An unlisted track is played forwards only. This return also skips the checks below the
        // loop, which is why they may dereference listed.
        if (reverse && !listed)
            return;
        SCOPED_TRACE(reverse ? "reversed" : "forwards");
        {
            // The block ends the capture before the rides begin, so only what Load logs counts.
            CLogCapture log;
            ASSERT_TRUE(Load(id, reverse));
            EXPECT_THAT(log.m_lines, testing::IsEmpty());
        }
        ExpectRoutes(source, c_routeLengths.at(id));
    }

    constexpr uint32_t road = MASK_BLOCKED | MASK_PATH;
    EXPECT_EQ(FitsABoat(), listed->HAS_WATER);
    // Tracks of difficulty 0 must leave at least 35 % of the mask as bare land. For the others the
    // limit is 0.0, which any share meets.
    EXPECT_GE(GetShareOfCells(0, 480), listed->DIFFICULTY == 0 ? 0.35 : 0.0);
    if (game.systems.coopTrackList.HasTrack(id))
    {
        // Between 40 and 60 % of the road must lie in the left 240 of the 480 columns, so that
        // neither half gets much more of it.
        EXPECT_NEAR(GetShareOfCells(road, 240) / GetShareOfCells(road, 480), 0.5, 0.1);
    }
}

// The id becomes part of the test's name, where GoogleTest takes only letters, digits and
// underscores, so a source's file name is bound to these too.
INSTANTIATE_TEST_SUITE_P(Tracks, EveryTrack, testing::ValuesIn(ListTrackSources()),
                         [](const auto& track) { return track.param; });

TEST_F(TwoStones, EachFrameOfAPlinthShowsOneIconAndTheLastShowsNothing)
{
    ASSERT_TRUE(Load("the_crucible", false));
    CPropManager& props = *map->GetProps();
    EXPECT_EQ(props.GetProps()->GetSubCompounds().size(), 6u) << "the game stops every prop of this track";
    // Moves the prop to the frame before counting. The list may hold null entries, and the prop
    // itself must exist, which the loop below asserts before the first call.
    const auto countShown = [&](const char* name, float frame)
    {
        props.SetPropTime(name, frame);
        return std::ranges::count_if(props.FindProp(name)->GetObjects(),
                                     [](const CSprite* actor) { return actor && actor->IsVisible(); });
    };
    for (const auto& plinth : {CPropManager::c_leftPlinth, CPropManager::c_rightPlinth})
    {
        ASSERT_TRUE(props.FindProp(plinth.icons) && props.FindProp(plinth.iconsGlow) && props.FindProp(plinth.glow));
        // The comparison yields the number of icons expected: 1 on each frame before
        // c_emptyIconFrame and 0 on that frame itself.
        for (float frame = CPropManager::c_emptyIconFrame; frame >= 0; --frame)
            for (const char* name : {plinth.icons, plinth.iconsGlow})
                EXPECT_EQ(countShown(name, frame), frame < CPropManager::c_emptyIconFrame) << name << " " << frame;
    }
}

TEST_F(TrackTool, MakesWhatEachWordOfASourceSays)
{
    const std::string source = ReadTrackFile(GetSourceFolder() + "/Tests/Game/Objects/Maps/every_word.json");
    // Comparing with an empty string makes a failure print the packer's complaint.
    ASSERT_EQ(Make(source), "");
    ASSERT_TRUE(Load("igloos", false));
    // Must come before ExpectRoutes, which deletes the towers.
    EXPECT_EQ(game.systems.towerManager->GetObjects().size(), 1u);
    ExpectRoutes(JsonValue::parse(source), {815, 754});
    EXPECT_EQ(game.systems.plimbManager->bossSpawnPath, &GetRoute(0));
    EXPECT_EQ(map->GetEffects(), MAP_EFFECT_ANIMATES_BETWEEN_ROUNDS);

    // The whole value is compared, so a flag too many fails as surely as one too few.
    EXPECT_EQ(GetRoute(0).GetPositionAtDistance(170).flags, 0xC01) << "the tunnel";
    EXPECT_EQ(GetRoute(0).GetPositionAtDistance(310).flags, 0x801) << "the roof";
    EXPECT_EQ(map->GetMask()->GetCell(150, 80), MASK_BLOCKED) << "the hump";
    EXPECT_EQ(map->GetMask()->GetCell(340, 130), 0u) << "under the skyway";

    // Route 1 has the first round, and route 0 the sixteenth.
    EXPECT_THAT(map->GetEntryMarkers(), testing::ElementsAre(SEntryMarker{17, 180, 0}));
    EXPECT_THAT(map->GetFTEntryMarkers(), testing::ElementsAre(SEntryMarker{43, 16, 90}));

    CPropManager& props = *map->GetProps();
    EXPECT_EQ(props.GetProps()->GetSubCompounds().size(), 4u);
    const auto getOpenGates = [&]
    {
        // A gate counts as open when its actor is squashed to less than half its height. Actors
        // are placed from the map's centre, so half the map's height is added: an actor at y 0
        // answers the middle of the track.
        std::vector<float> places;
        for (const CSprite* actor : props.GetProps()->GetObjects())
            if (actor && actor->GetScale().y < 0.5f)
                places.push_back(actor->GetXY().y + CMap::c_size.y / 2);
        return places;
    };
    game.systems.roundManager->SetRound(0);
    EXPECT_THAT(getOpenGates(), testing::ElementsAre(180));
    game.StartRound(1);
    game.EndRound();
    props.Process(SGameTime{5});
    // ElementsAre wants exactly one open gate, so the one at 180 must have shut by now.
    EXPECT_THAT(getOpenGates(), testing::ElementsAre(testing::Lt(10)));
    EXPECT_EQ(paths.GetSpawnIndex(), 0);
}

TEST_F(TrackTool, SaysWhatIsWrongWithASource)
{
    // Each entry goes between the land and the closing brace of a source. Make puts its own prefix
    // before the complaint, so only a part of the text is compared.
    const std::pair<const char*, const char*> cases[] = {
        {R"("Routes": ["0,99 300,99"], "Piece": [])", "no key \"Piece\""},
        {R"("Routes": ["0,99 tunel 300,99"])", "\"tunel\" is neither"},
        {R"("Routes": ["0,99 300,99"], "Pieces": ["palm 9,9"])", "no piece \"palm\""},
        {R"("Routes": ["0,99 300,99", "0,200 300,200"])", "must name every route"},
        {R"("Routes": ["0,99 10,99 bridge 90,99 open 300,99"])", "too short"}};
    for (const auto& [members, complaint] : cases)
        EXPECT_THAT(Make(std::string(R"({"Land": "meadow", )") + members + "}"), testing::HasSubstr(complaint));
}

TEST(TrackLists, GatesFollowFromATracksPlaceInItsClass)
{
    const JsonValue list = JsonValue::parse(R"([
        {"id": "a", "class": 0}, {"id": "b", "class": 0, "coop": true}, {"id": "c", "class": 0},
        {"id": "d", "class": 1}, {"id": "e", "class": 1, "coop": true}, {"id": "f", "class": 1},
        {"id": "g", "class": 1, "gift": true}, {"id": "h", "class": 3}, {"id": "i", "class": 3, "coop": true}])");
    WriteTestFile("list.json", list.dump());
    // Two cells per mask, in one run. The even cell is road in both kinds; the odd one is water
    // for "g" and merely blocked for the rest, and that water comes back as the first true in g's
    // row below. The length 9 is given because the literal contains zeros.
    for (const std::string id : {"a", "b", "c", "d", "e", "f", "g", "h", "i"})
        WriteTestFile(CMap::GetFolder(id) + id + ".mask",
                      std::string("\2\0\0\0\1\0\0\0\1", 9) + (id == "g" ? "\x43" : "\x13"));
    ASSERT_TRUE(RunPacker("tracklists list.json ."));

    EXPECT_EQ(JsonValue::parse(ReadTrackFile("Assets/JSON/tracklist.json"))["Tracks"], JsonValue::parse(R"([
        [0, "a", "LOC_TRACK_A", 0, 0, false, false], [0, "b", "LOC_TRACK_B", 0, 0, false, false],
        [0, "c", "LOC_TRACK_C", 0, 0, false, false], [1, "d", "LOC_TRACK_D", 2, 0, false, false],
        [1, "e", "LOC_TRACK_E", 3, 0, false, false], [1, "f", "LOC_TRACK_F", 3, 0, false, false],
        [1, "g", "LOC_TRACK_G", 0, 20, true, false, true, ["RezadiDad"]],
        [3, "h", "LOC_TRACK_H", 0, 14, false, false], [3, "i", "LOC_TRACK_I", 0, 16, false, false]])"));
    // A track's place is counted in each list separately: "e" is second of its class above and has
    // 3 there, but it is first of its class here and has 1.
    EXPECT_EQ(JsonValue::parse(ReadTrackFile("Assets/JSON/coop_tracklist.json"))["Tracks"], JsonValue::parse(R"([
        [0, "b", "LOC_TRACK_B", 0, 0, false, false], [1, "e", "LOC_TRACK_E", 1, 0, false, false],
        [3, "i", "LOC_TRACK_I", 0, 18, false, false]])"));
}
