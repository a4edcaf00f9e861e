/*
 * Loads small node graphs as tracks and checks which routes the path manager builds, which it
 * refuses, and how modifiers share out the spawns. Routes are observed both through the paths
 * handed to the plimb manager and by spawning plimbs and looking at where they appear. Modifiers
 * are added after a track is loaded, and random ones depend on a seed that is set later still.
 */
#include "Game/Objects/Paths/PathManager.h"

#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Paths/PathModifier.h"
#include "Game/Objects/Paths/PathModifierFactory.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace
{

// Starts 0 and 1, at y 0 and 100; the first leaves by node 3, the second by node 2.
constexpr const char* c_twoRoutes = R"({
    "Nodes": [{"Points": [[0, 0], [100, 0]], "Flags": 1}, {"Points": [[0, 100], [100, 100]], "Flags": 1},
              {"Points": [[110, 100], [300, 100]], "Flags": 2}, {"Points": [[110, 0], [200, 0]], "Flags": 2}],
    "Links": [{"Start": 0, "End": 3, "Flags": 0}, {"Start": 1, "End": 2, "Flags": 1, "DrawLayer": 2},
              {"Start": 0, "End": 9, "Flags": 1}, {"Start": 0, "End": 1}]})";

class PathManager : public testing::Test
{
protected:
    // The file is defined with its extension but loaded without it, as the path manager adds
    // ".path" itself.
    bool Load(const std::string& file, bool reverse = false, bool opposite = false, CVec2 offset = {})
    {
        game.Define("routes.path", file);
        return paths.Load("Assets/JSON/routes", offset, reverse, opposite);
    }

    // The reverse flag goes to the track and to the factory alike, since the factory uses it to
    // choose between pattern and reversePattern.
    void LoadWithModifier(const char* modifier, bool reverse = false)
    {
        ASSERT_TRUE(Load(c_twoRoutes, reverse));
        paths.AddModifier(CPathModifierFactory().Create(JsonValue::parse(modifier).get<JsonObject>(), reverse));
    }

    // Tells the route from the height at which a plimb appears: route 0 runs at y 0 and route 1 at
    // y 100, in both directions. The plimbs are deleted afterwards so that none are left for the
    // next count.
    std::vector<int> SpawnAndTellRoutes(int count)
    {
        std::vector<int> routes;
        while (int(routes.size()) < count)
            routes.push_back(game.Spawn("Red").GetXY().y > 50);
        plimbs.DeleteAll();
        return routes;
    }

    std::vector<int> PlayRound(int round)
    {
        // Sets the round before the wanted one, so that the start leads into it.
        game.systems.roundManager->SetRound(round - 1);
        game.StartRound(round);
        return SpawnAndTellRoutes(3);
    }

    CHeadlessGame game;
    CPathManager& paths = *game.systems.pathManager;
    CPlimbManager& plimbs = *game.systems.plimbManager;
};

} // namespace

TEST_F(PathManager, FindsARouteFromEachStartAndOneAgainstThem)
{
    ASSERT_TRUE(Load(c_twoRoutes, false, true, {-17, 0}));
    EXPECT_THAT(paths.GetSpawnNodes(), ElementsAre(0, 1));
    EXPECT_THAT(plimbs.defaultSpawnPath->GetNodes(), ElementsAre(0, 3));
    // The opposite path begins where the default one ends, at x 200, moved by the offset of -17 to
    // 183.
    EXPECT_EQ(plimbs.specialSpawnPath->GetStartPosition(), CVec2(183, 0));

    paths.SetSpawnNode(1);
    // Node 2 is not a start, so this call leaves the route of start 1 in place. That route is 100
    // + 10 + 190 = 300 long with the gap between its nodes, and distance 150 lies on the part
    // drawn on layer 2.
    paths.SetSpawnNode(2);
    EXPECT_EQ(plimbs.defaultSpawnPath->GetLength(), 300);
    EXPECT_EQ(plimbs.defaultSpawnPath->GetPositionAtDistance(150).drawLayer, 2);

    paths.Clear();
    EXPECT_FALSE(plimbs.defaultSpawnPath || plimbs.specialSpawnPath || plimbs.bossSpawnPath || paths.GetCurrentPath());
}

TEST_F(PathManager, OnAReversedTrackSpawnIndicesKeepTheirRoutes)
{
    ASSERT_TRUE(Load(c_twoRoutes, true));
    // The reversed starts are listed in the order of the forward routes they end: 3 belongs to
    // route 0 and 2 to route 1. Index 0 therefore still means the route at y 0.
    EXPECT_THAT(paths.GetSpawnNodes(), ElementsAre(3, 2));
    EXPECT_EQ(paths.GetCurrentPath()->GetPositionAtDistance(200).position, CVec2(0, 0));
}

TEST_F(PathManager, RefusesTracksThatNobodyCouldWalk)
{
    const std::string start = R"({"Points": [[0, 0]], "Flags": 1})";
    // The two nodes lead only to each other, so neither direction comes to an end of the road.
    const std::string circle = R"({"Nodes": [)" + start + R"(, {"Points": [[9, 0]]}],
        "Links": [{"Start": 0, "End": 1, "Flags": 1}, {"Start": 1, "End": 0, "Flags": 1}]})";
    const struct
    {
        std::string file;
        bool reverse;
        const char* reason;
    } cases[] = {{"{", false, "Graph contains no nodes"},
                 {R"({"Nodes": 3})", false, "Failed to load graph"},
                 {R"({"Nodes": [7]})", false, "Failed to load graph"},
                 {R"({"Nodes": [{"Flags": 1}]})", false, "has no points"},
                 {R"({"Nodes": [{"Points": [[1]], "Flags": 1}]})", false, "needs two numbers"},
                 {R"({"Nodes": [{"Points": [[1, 2]]}]})", false, "no start"},
                 {circle, false, "without a route"},
                 {circle, true, "without a route"},
                 {R"({"Nodes": [)" + start + "]}", true, "without a route"}};
    for (const auto& test : cases)
    {
        CLogCapture log;
        EXPECT_FALSE(Load(test.file, test.reverse)) << test.file;
        // The log has to give the reason and also name the file, so that a bad track can be found.
        EXPECT_TRUE(log.Has(test.reason) && log.Has("routes.path")) << test.file;
        EXPECT_EQ(paths.GetCurrentPath(), nullptr);
    }
}

TEST_F(PathManager, TheClosestPathIsTheFirstOfThoseNearerThanTheMaximum)
{
    ASSERT_TRUE(Load(c_twoRoutes));
    CPath* path = nullptr;
    float along = 0;
    // The point is exactly 50 from both routes; a tie goes to the first.
    ASSERT_TRUE(paths.FindClosestPath({40, 50}, path, along, 51));
    EXPECT_EQ(path, paths.GetPath(0));
    // Route 0 ends at (200, 0), about 78 away, while route 1 passes at 40, so being first does not
    // help against a nearer one.
    ASSERT_TRUE(paths.FindClosestPath({250, 60}, path, along, 1000));
    EXPECT_EQ(path, paths.GetPath(1));
    EXPECT_FLOAT_EQ(along, 250);
    // The maximum itself is excluded: at 50 nothing is found, and the path from the call before is
    // reset to null.
    EXPECT_FALSE(paths.FindClosestPath({40, 50}, path, along, 50));
    EXPECT_EQ(path, nullptr);
}

TEST_F(PathManager, APatternGivesEachRoundItsStarts)
{
    // Round 2 uses the first entry and round 3 the second. The 1.5 is no index and is dropped, so
    // the starts alternate 0, 1, 0; a single number serves the whole round, and "none" falls back
    // to start 0.
    const char* modifier = R"({"type": "pattern", "pattern": [[0, 1.5, 1], 1], "reversePattern": [[1, 0], "none"]})";
    LoadWithModifier(modifier);
    EXPECT_THAT(PlayRound(2), ElementsAre(0, 1, 0));
    EXPECT_THAT(PlayRound(3), ElementsAre(1, 1, 1));
    game.EndRound();
    EXPECT_EQ(paths.GetSpawnIndex(), 0);

    LoadWithModifier(modifier, true);
    EXPECT_THAT(PlayRound(2), ElementsAre(1, 0, 1));
    EXPECT_THAT(PlayRound(3), ElementsAre(0, 0, 0));
}

TEST_F(PathManager, PartnersDrawTheSameRandomStartsFromTheSeedTheyAgreeOnAfterLoading)
{
    game.screen.isCoop = true;
    const auto play = [&](uint32_t ownSeed, uint32_t sharedSeed)
    {
        EngineSeed(ownSeed);
        LoadWithModifier(R"({"type": "random", "pattern": [0, 1]})");
        // The shared seed arrives after the modifier was made, so the modifier may not draw its
        // starts or fix its seed while loading. The engine seed differs between partners and must
        // have no influence.
        game.systems.roundFactory->SetRandomSeed(sharedSeed);
        // With 24 draws between two starts, equal lists from different seeds are practically ruled
        // out.
        return SpawnAndTellRoutes(24);
    };
    const std::vector<int> host = play(1, 77);
    EXPECT_EQ(play(2, 77), host);
    EXPECT_NE(play(1, 78), host);
}

TEST(PathModifierFactory, MakesNothingOfWhatItCannotUse)
{
    // In turn: no type, a type that is not text, an unknown type, no pattern, and a pattern that
    // is not a list.
    for (const char* text : {R"({"pattern": [0]})", R"({"type": 3})", R"({"type": "maze", "pattern": [0]})",
                             R"({"type": "pattern"})", R"({"type": "random", "pattern": 0})"})
        EXPECT_EQ(CPathModifierFactory().Create(JsonValue::parse(text).get<JsonObject>(), false), nullptr) << text;
}
