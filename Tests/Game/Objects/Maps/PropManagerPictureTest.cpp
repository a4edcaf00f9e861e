/*
 * Reads single pixels of rendered frames to check how map props cover plimbs and how a scissor
 * band clips them. A runner opens a track scene that spawns no plimbs of its own, the tests change
 * its game, and each look steps the scene before taking the picture. Expected colours are samples
 * from the same scene, taken before the change under test.
 */
#include "Game/Objects/Maps/PropManager.h"

#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Animation/StageLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Objects/Maps/Map.h"
#include "Tests/Scenes/TrackScene.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

namespace
{

class PropPicture : public testing::Test
{
protected:
    void SetUp() override
    {
        auto scene = std::make_unique<CTrackScene>("dock_side");
        scene->spawnsPlimbs = false;
        // The reference is taken before the move, which leaves the pointer empty.
        CTrackScene& opened = *scene;
        ASSERT_TRUE(runner.Open(std::move(scene))) << runner.GetError();
        game = &opened.GetGame();
    }

    // The window has one pixel a unit.
    CRGBA Look(int x, int y)
    {
        runner.Step(2);
        return runner.TakePicture().At(x, y);
    }

    CSceneRunner runner{{.width = 512, .height = 384}};
    CHeadlessGame* game = nullptr;
};

} // namespace

TEST_F(PropPicture, ADeckHidesPlimbsBelowItAndNotThoseOnIt)
{
    constexpr float c_onTheBridge = 599, c_underIt = 1167; // both at the crossing
    const CRGBA deck = Look(262, 94);
    game->StopPlimbs();
    game->Spawn("Blue", c_underIt);
    EXPECT_EQ(Look(262, 94), deck);
    game->Spawn("Blue", c_onTheBridge);
    EXPECT_NE(Look(262, 94), deck);
}

// Read as time, left and right, the ScissorArea rows are -240 and -200 at 1, and 0 and 120 at 3.
// The round steps [2, 2] hold the stage at 2, so the edges are at -120 and -40, which the picture
// shows 240 further right.
TEST_F(PropPicture, AScissoredPropIsSeenBetweenItsMovingEdges)
{
    // Halfway through its time the band runs from x 120 to 200.
    const JsonValue file = JsonValue::parse(R"({
        "stageOptions": {"StageLength": 9, "SpriteInfo": [{"Texture": "dock_side", "SpriteInfo": "ground"}]},
        "actors": [{"uid": 7, "sprite": "ground", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0], "Alpha": 1}],
        "customvariables": [{"VariableName": "Layers", "ValueType": 5, "Value": [7, 16, 8, 2]},
                            {"VariableName": "AnimationRoundSteps", "ValueType": 6, "Value": [2, 2]},
                            {"VariableName": "ScissorArea", "ValueType": 6, "Value": [1, -240, -200, 3, 0, 120]}]})");
    auto stage = std::make_unique<SCompoundSprite>();
    CStageLoader::LoadVersion0(game->systems.textureManager, file, "", *stage);
    game->systems.textureManager->AddCompoundStruct("igloos.props" + CMap::GetFolder("igloos"), std::move(stage));

    // Both samples must precede LoadForMap, which changes what these pixels show.
    const CRGBA inside = Look(122, 230);
    const CRGBA nothing = Look(240, 360);
    ASSERT_TRUE(game->systems.currentMap->GetProps()->LoadForMap("igloos", {}));
    game->EndRound();

    // The four looks lie two pixels to either side of each edge.
    EXPECT_EQ(Look(122, 230), inside);
    EXPECT_NE(Look(198, 230), nothing);
    EXPECT_EQ(Look(118, 230), nothing);
    EXPECT_EQ(Look(202, 230), nothing);
}
