#include "Tests/Game/Screens/Generic/Game/GameScreenFixture.h"

// With the game's own Easy mode, towers and first track.

TEST_F(GameScreen, AHarderTrackPaysMore)
{
    const auto rewardOn = [this](const char* track)
    { return game.Play(CHeadlessGame::MakePacket(track)).AwardTrackRewards(false, false, 1.0f).zoderiVerur; };
    EXPECT_GT(rewardOn("igloos"), rewardOn("monkey_lane"));
}

TEST_F(GameScreen, AnEasyGameIsLostWithoutTowers)
{
    screen = &game.Play(CHeadlessGame::MakePacket("monkey_lane"));
    while (!screen->m_gameLost && Round() < 20)
        ASSERT_TRUE(game.PlayRound());
    EXPECT_TRUE(screen->m_gameLost);
    EXPECT_GT(Round(), 3);
}
