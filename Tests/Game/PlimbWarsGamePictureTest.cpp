#include "Game/PlimbWarsGame.h"

#include "Game/Managers/GameSFXManager.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

TEST(PlimbWarsGame, TakesItsMusicAndSoundsAlong)
{
    {
        CSceneRunner runner{{512, 384}};
        ASSERT_TRUE(runner.Open("Splash")) << runner.GetError();
        runner.Step(30);
        EXPECT_GE(C_GameSFXManager::GetInstance().GetSoundID("TAP"), 0);
    }
    CSceneRunner next{{512, 384}};
    ASSERT_TRUE(next.Open("Field")) << next.GetError();
    next.Step(10);
    EXPECT_EQ(C_GameSFXManager::GetInstance().GetSoundID("TAP"), -1);
    C_GameSFXManager::GetInstance().Play(SOUND_TAP);
}
