/*
 * Checks what a map takes from its level definition and where it lets a tower stand. The Map tests
 * put their own definition text in place of that of a real track, load it, and read the results
 * from the map and from the game's managers. The Placement tests use the map that the headless
 * game already has, and move one tower about on it, asking CanPlaceTower each time. Mask modifiers
 * and game rules are changed in between to see the answers change.
 */
#include "Game/Objects/Maps/Map.h"

#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Objects/Maps/MapMask.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/LogCapture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace
{

class Map : public testing::Test
{
protected:
    // The track with two routes, under another level definition.
    bool LoadIgloos(const std::string& definition, bool reverse = false, bool skipTowers = false)
    {
        // Has to be defined before Load reads it. The offset of 44 then shows up in the x of
        // whatever the definition positions.
        game.Define("LevelDefinitions/igloos/igloos.map", definition);
        return map.Load("igloos", skipTowers, {44, 0}, reverse, false);
    }

    // Declared before map, which takes the address of its systems.
    CHeadlessGame game;
    CMap map{&game.systems};
};

// Separate bits, so that Fits can take several grounds at once.
enum eTestGround
{
    ON_LAND = 1,
    IN_WATER = 2,
    ON_PATH = 4
};

// The made track: road from y 150 to 170, and a pond.
class Placement : public testing::Test
{
protected:
    Placement() { game.DefineTower("DiruRidaze"); }
    ~Placement() override { game.systems.towerManager->DiscardTower(ghost); }

    // The footprint is a circle of radius 10, or 24 x 16.
    bool Fits(int grounds, bool round, CVec2 position)
    {
        // Built on first use and then reused; each call sets every property it depends on, so
        // nothing carries over from the call before.
        if (!ghost)
            ghost = game.Build("DiruRidaze", {});
        ghost->CanBePlacedOnLand = grounds & ON_LAND;
        ghost->CanBePlacedInWater = grounds & IN_WATER;
        ghost->CanBePlacedOnPath = grounds & ON_PATH;
        ghost->UseRadiusPlacement = round;
        ghost->PlacementW = 24;
        ghost->PlacementH = 16;
        ghost->SetXY(position);
        // Cleared so that a modifier from an earlier call is not taken for this one's.
        standsOn = nullptr;
        return map.CanPlaceTower(ghost, &standsOn);
    }

    // Static because it supplies the options while the fixture's first member is still being
    // built.
    static SHeadlessOptions WithPond()
    {
        SHeadlessOptions options;
        options.pond = {200, 300, 200, 280};
        return options;
    }

    CHeadlessGame game{WithPond()};
    CMap& map = *game.systems.currentMap;
    CBaseTower* ghost = nullptr;
    CMapMaskModifier* standsOn = nullptr;
};

} // namespace

TEST_F(Map, ReadsItsLevelDefinitionAndSkipsWhatIsBroken)
{
    CLogCapture log;
    ASSERT_TRUE(LoadIgloos(R"({"Music": "surf.mp3", "Effects": ["Fireworks", "Rain", "AnimatesBetweenRounds"],
        "entryMarkers": [[[1, 1], 1]], "ipadEntryMarkers": [[[10, 20], 1.5], [[10], 2], [[10, 20]], 3],
        "reverseEntryMarkers": [[[470, 160], 180]], "FTreverseEntryMarkers": [], "BossSpawn": 4,
        "Modifiers": [3, {"type": "pattern", "pattern": [1]}],
        "OnNewGame": {"Towers": [{"Type": "DiruRidaze", "Position": [10, 10]},
                                 {"Type": "Nobody", "Position": [10, 10], "Upgrades": [0, 0]},
                                 {"Type": "DiruRidaze", "Position": [240, 60], "Upgrades": [1, 2]}]}})"));

    EXPECT_EQ(map.GetMusic(), "surf.mp3");
    // Three names give two bits, 5 = 4 + 1: a name the map does not know adds nothing.
    EXPECT_EQ(map.GetEffects(), 5u);
    // The ipad list wins over entryMarkers, and its three malformed entries are dropped. The x is
    // 10 + 44.
    EXPECT_THAT(map.GetEntryMarkers(), ElementsAre(SEntryMarker{54, 20, 1.5f}));
    // Without a list of their own, the FT markers are the ordinary ones. The reverse FT list below
    // is given but empty, and stays empty instead of falling back.
    EXPECT_EQ(map.GetFTEntryMarkers(), map.GetEntryMarkers());
    EXPECT_EQ(map.GetReverseEntryMarkers().size(), 1u);
    EXPECT_TRUE(map.GetFTReverseEntryMarkers().empty());
    EXPECT_EQ(map.ClampToPlayArea({0, 500}), CVec2(44, 320));
    // The right limit comes to 369; the y of 7 is within bounds and stays.
    EXPECT_EQ(map.ClampToPlayArea({500, 7}), CVec2(480 - 67 - 44, 7));
    EXPECT_EQ(game.systems.plimbManager->bossSpawnPath->GetNodes().front(), 4);
    EXPECT_TRUE(log.Has("Map modifiers array element 0 is not an object"));
    game.EndRound();
    EXPECT_EQ(game.systems.pathManager->GetSpawnIndex(), 1);

    // Of the three towers listed, the first has no upgrades and the second has an unknown type, so
    // only the third is built. The ASSERT also guards front() on the next line.
    ASSERT_EQ(game.systems.towerManager->GetObjects().size(), 1u);
    const CBaseTower& tower = *game.systems.towerManager->GetObjects().front();
    EXPECT_EQ(tower.GetXY(), CVec2(284, 60));
    EXPECT_FALSE(tower.CanBeSold);
    EXPECT_EQ(tower.UpgradePathA, 1);
    EXPECT_EQ(tower.UpgradePathB, 2);
}

TEST_F(Map, BossesTakeTheDefaultRouteWhereTheirOwnIsNone)
{
    // 99 starts no route and "north" is not a number. Node 4 is valid forwards, as the test above
    // shows, but not once the track is reversed.
    for (const auto& [node, reverse] : {std::pair("99", false), {"\"north\"", false}, {"4", true}})
    {
        ASSERT_TRUE(LoadIgloos(std::string(R"({"BossSpawn": )") + node + "}", reverse));
        EXPECT_EQ(game.systems.plimbManager->bossSpawnPath, game.systems.plimbManager->defaultSpawnPath) << node;
    }
}

TEST_F(Map, AResumedGameGetsNoStartingTowers)
{
    // Effects may be a single string as well as an array, and a definition without music gets
    // main.mp3.
    ASSERT_TRUE(LoadIgloos(R"({"Effects": "Snowfall",
        "OnNewGame": {"Towers": [{"Type": "DiruRidaze", "Position": [240, 60], "Upgrades": [0, 0]}]}})",
                           false, true));
    EXPECT_TRUE(game.systems.towerManager->GetObjects().empty());
    EXPECT_EQ(map.GetEffects(), MAP_EFFECT_SNOWFALL);
    EXPECT_EQ(map.GetMusic(), "main.mp3");
}

TEST_F(Map, OneDamagedFileFailsTheLoadAndIsNamed)
{
    // Each kind of file is damaged in a different track, because a definition stays in force for
    // the rest of the test and would otherwise fail the next load too.
    for (const auto& [track, ending] :
         {std::pair("igloos", ".mask"), {"dock_side", ".path"}, {"monkey_lane", ".props"}})
    {
        const std::string file = std::string("LevelDefinitions/") + track + "/" + track + ending;
        game.Define(file, "damaged!!");
        // A new capture for each load, so a name logged earlier cannot satisfy the check.
        CLogCapture log;
        EXPECT_FALSE(CMap(&game.systems).Load(track, false, {}, false, true)) << file;
        EXPECT_TRUE(log.Has(file)) << file;
    }
    EXPECT_FALSE(map.Load("nowhere", false, {}, false, true));
}

TEST(MapHudInset, ShrinksOnWideScreens)
{
    CScreenSettings& screen = CScreenSettings::GetInstance();
    // The settings are shared by the whole test program, so all of them are saved and restored.
    // The loop uses EXPECT, which does not return early and skip the restoring.
    const CScreenSettings before = screen;
    screen.logicalWidth = 520;
    for (const auto& [width, limited, inset] : {std::tuple(480, false, 48), {696, false, -16}, {500, true, 10}})
    {
        screen.width = width;
        screen.alternateEdgeLayout = limited;
        EXPECT_EQ(CMap::GetHudInset(), inset) << width;
    }
    screen = before;
}

TEST_F(Placement, AgreesWithACountOfTheCellsUnderTheFootprint)
{
    for (const bool round : {true, false})
    {
        // Half of the 24 x 16 rectangle, or the radius. The places tried below run across the road
        // and over the pond's corner at 200, 200.
        const int reachX = round ? 10 : 12, reachY = round ? 10 : 8;
        for (int x = 185; x <= 215; ++x)
        {
            for (int y = 135; y <= 215; ++y)
            {
                // Flags found on at least one cell are gathered by OR from 0, and flags common to
                // all cells by AND from all ones.
                uint32_t ofAny = 0, ofAll = ~0u;
                for (int dx = -reachX; dx <= reachX; ++dx)
                    for (int dy = -reachY; dy <= reachY; ++dy)
                        if (!round || dx * dx + dy * dy <= 100)
                        {
                            ofAny |= map.GetMask()->GetCell(x + dx, y + dy);
                            ofAll &= map.GetMask()->GetCell(x + dx, y + dy);
                        }
                const CVec2 place(x, y);
                // Land tolerates no flag at all, water wants every cell to be water and nothing
                // else, both together mind only blocked cells, and a path tower needs just one
                // cell of path. A circle at 200, 139 reaches down to 149 and fits on land; at 141
                // it reaches 151, which is road.
                ASSERT_EQ(Fits(ON_LAND, round, place), ofAny == 0) << x << ", " << y;
                ASSERT_EQ(Fits(IN_WATER, round, place), ofAll == MASK_WATER) << x << ", " << y;
                ASSERT_EQ(Fits(ON_LAND | IN_WATER, round, place), !(ofAny & MASK_BLOCKED)) << x << ", " << y;
                ASSERT_EQ(Fits(ON_PATH, round, place), bool(ofAny & MASK_PATH)) << x << ", " << y;
            }
        }
    }
}

TEST_F(Placement, KeepsToThePlayAreaAndOffOtherTowers)
{
    const float right = map.GetPlayArea().maxX;
    // The circle ends exactly on the left edge and fits, while one that ends exactly at the right
    // limit does not.
    EXPECT_TRUE(Fits(ON_LAND, true, {10, 50}));
    EXPECT_FALSE(Fits(ON_LAND, true, {right - 10, 50}));
    // The right limit binds towers that take only land; those for the path, or for land and water
    // alike, may stand beyond it.
    EXPECT_TRUE(Fits(ON_PATH, true, {right + 10, 160}));
    EXPECT_TRUE(Fits(ON_LAND | IN_WATER, true, {right + 10, 50}));
    EXPECT_FALSE(Fits(ON_LAND | IN_WATER, true, {5, 160})) << "on the road, and over the track's edge";
    game.Place("DiruRidaze", {100, 50});
    EXPECT_FALSE(Fits(ON_LAND, true, {110, 50}));
}

TEST_F(Placement, ALakeTakesBoatsAndNothingElse)
{
    // The lake ends at x 140. A circle at 118 reaches 128, and the rectangle's far corner lies
    // about 31 from the centre, so both fit; at 135 they reach past the shore.
    CCircleMapMaskModifier lake({100, 70}, MASK_WATER, 40);
    map.AddMaskModifier(&lake);
    for (const bool round : {true, false})
    {
        EXPECT_FALSE(Fits(ON_LAND, round, {118, 70}));
        EXPECT_FALSE(Fits(IN_WATER, round, {135, 70}));
        EXPECT_TRUE(Fits(IN_WATER, round, {118, 70}));
        // Refers to the call just above, since each call of Fits resets it.
        EXPECT_EQ(standsOn, &lake);
        EXPECT_TRUE(map.GetMaskFlagsUnderTower(ghost));
    }
    CCircleMapMaskModifier reserved({118, 70}, MASK_BLOCKED, 10);
    map.AddMaskModifier(&reserved);
    EXPECT_FALSE(Fits(IN_WATER, true, {118, 70})) << "where another boat is about to be put down";
    // The map keeps the pointers it was given and outlives these local modifiers, so both have to
    // be removed here.
    map.RemoveMaskModifier(&reserved);
    map.RemoveMaskModifier(&lake);
    EXPECT_TRUE(Fits(ON_LAND, true, {118, 70}));
}

TEST_F(Placement, APlinthOfTheCrucibleHoldsOneLandTower)
{
    game.systems.gameRules->waterToCrucible = true;
    EXPECT_FALSE(Fits(IN_WATER, true, {220, 240}));
    EXPECT_FALSE(Fits(ON_LAND, true, {200, 240}));
    EXPECT_TRUE(Fits(ON_LAND, true, {220, 240}));
    // The flag is set by hand, as Place does not go through the rule under test. A tower at 280
    // fills the plinth that also covers 220, though 60 away, while 320, only 40 away, belongs to
    // the other.
    game.Place("DiruRidaze", {280, 240}).IsInCrucible = true;
    EXPECT_FALSE(Fits(ON_LAND, true, {220, 240}));
    EXPECT_TRUE(Fits(ON_LAND, true, {320, 240}));
}
