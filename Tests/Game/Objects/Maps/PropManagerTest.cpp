/*
 * Drives a prop manager through round and tower events and reads the animation times of its stage
 * and nested props. The stage and its three plinth props are defined as JSON in the headless game,
 * then loaded under a map name. Time moves only when a test calls Wait, so an event's effect can
 * be read before and after the animation runs on.
 */
#include "Game/Objects/Maps/PropManager.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

class PropManager : public testing::Test
{
protected:
    // Props of ten seconds with the left plinth of the crucible, in the folder of a track that the archive knows.
    void Load(const std::string& variables)
    {
        std::string actors;
        for (const std::string name : {plinth.icons, plinth.iconsGlow, plinth.glow})
        {
            // A length of 18 leaves room for frame 17, the highest that the tests expect.
            game.Define("LevelDefinitions/igloos/" + name, R"({"stageOptions": {"StageLength": 18}})");
            actors += std::string(actors.empty() ? "" : ",") + R"({"type": 2, "sprite": ")" + name +
                      R"(", "Position": [0, 0], "Scale": [1, 1], "Alignment": [0, 0]})";
        }
        game.Define("LevelDefinitions/igloos/igloos.props", R"({"stageOptions": {"StageLength": 10}, "actors": [)" +
                                                                actors + R"(], "customvariables": )" + variables + "}");
        ASSERT_TRUE(props.LoadForMap("igloos", {}));
    }

    void Wait(float seconds) { props.Process(SGameTime{seconds}); }
    float GetTime() const { return props.GetProps()->GetAnimation()->time; }
    float GetTimeOf(const char* prop) const { return props.FindProp(prop)->GetAnimation()->time; }

    CHeadlessGame game;
    // Declared after the game, because it is built with the address of the game's systems.
    CPropManager props{&game.systems};
    const CPropManager::SPlinth& plinth = CPropManager::c_leftPlinth;
};

} // namespace

TEST_F(PropManager, RoundsPlayTheirStepsInTurnWhileNestedPropsLoop)
{
    CLogCapture log;
    // The seven round steps make the pairs 0 to 1, 2 to 3.5 and 4 to 5; the 9 has no partner and
    // is left out. The badly typed Layers variable is logged but does not stop the load.
    Load(R"([{"VariableName": "AnimationRoundSteps", "ValueType": 6, "Value": [0, 1, 2, 3.5, 4, 5, 9]},
             {"VariableName": "AnimationStartRoundSteps", "ValueType": 6, "Value": [6, 8]},
             {"VariableName": "Layers", "ValueType": 6, "Value": [1, 2]}])");
    EXPECT_TRUE(log.Has("Prop's layer variable is not uint array"));

    // With three pairs, round 7 takes the one at index 7 % 3 = 1. Its time starts at 2 and stops
    // at 3.5 however long the wait, while the nested prop of length 18 has wrapped to 20 - 18 = 2.
    game.systems.eventManager->SendEvent(CRoundEndedEvent(7, 0));
    EXPECT_TRUE(props.IsBetweenRounds());
    EXPECT_EQ(GetTime(), 2.0f);
    Wait(20);
    EXPECT_EQ(GetTime(), 3.5f);
    EXPECT_EQ(GetTimeOf(plinth.icons), 2.0f);

    // Round 5 takes index 5 % 3 = 2, the pair from 4 to 5.
    game.systems.eventManager->SendEvent(CRoundSetEvent(5, 0));
    Wait(1);
    EXPECT_EQ(GetTime(), 5.0f);

    // A started round uses the start steps instead: 6 plus one second is 7, still short of 8.
    game.systems.eventManager->SendEvent(CRoundStartedEvent(6, 0));
    Wait(1);
    EXPECT_FALSE(props.IsBetweenRounds());
    EXPECT_EQ(GetTime(), 7.0f);
}

TEST_F(PropManager, APlinthShowsItsTowerUntilThatLeavesTheCrucible)
{
    Load("[]");
    props.SetAllPropTimes(CPropManager::c_emptyIconFrame);
    props.SetPropFrameForTowerType(plinth.icons, TOWER_DIRU_RIDAZE);
    // Two tower types at once match no icon, so the prop stays at the empty frame, 17. Neither
    // prop moves on during the wait.
    props.SetPropFrameForTowerType(plinth.iconsGlow, TOWER_DIRU_RIDAZE | TOWER_TACK_TOWER);
    Wait(1);
    EXPECT_EQ(GetTimeOf(plinth.icons), 5.0f);
    EXPECT_EQ(GetTimeOf(plinth.iconsGlow), 17.0f);

    game.systems.currentGame->GameType = eGameType::TheCrucible;
    // A tower at 241 does not belong to the left plinth, which the visibility check of the second
    // pass confirms. One at 240 does, and its removal empties the icon and hides the glow.
    for (const float x : {241.0f, 240.0f})
    {
        EXPECT_TRUE(props.FindProp(plinth.glow)->IsVisible());
        CBaseTower& tower = game.Place("DiruRidaze", {x, 100});
        tower.IsInCrucible = true;
        game.systems.eventManager->SendEvent(CTowerRemovedEvent(&tower));
    }
    EXPECT_EQ(GetTimeOf(plinth.icons), 17.0f);
    EXPECT_FALSE(props.FindProp(plinth.glow)->IsVisible());

    // Showing the glow restarts it, so a second later its time is 1.
    props.ShowProp(plinth.glow);
    Wait(1);
    EXPECT_TRUE(props.FindProp(plinth.glow)->IsVisible());
    EXPECT_EQ(GetTimeOf(plinth.glow), 1.0f);
}
