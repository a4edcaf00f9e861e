/*
 * Plays real tracks round by round without a window and checks the rewards, a loss without towers
 * and a win with a plain defence.
 */
#include "Tests/Game/Screens/Game/GameScreenFixture.h"
#include "Tests/Support/PlainDefence.h"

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
    // The limit of 20 rounds ends the loop when the game is never lost.
    while (!screen->m_gameLost && Round() < 20)
        ASSERT_TRUE(game.PlayRound());
    EXPECT_TRUE(screen->m_gameLost);
    EXPECT_GT(Round(), 3);
}

TEST_F(GameScreen, AnEasyGameIsWonWithAPlainDefenceAlsoWhenItIsLeftAndResumed)
{
    const CEventCounter<CWonGameEvent> wins(game);
    packet = CHeadlessGame::MakePacket("monkey_lane");
    screen = &game.Play(packet);
    while (wins.count == 0 && !screen->m_gameLost)
    {
        // Leaving and resuming happens once, since each pass then plays a round. Towers, money and
        // progress have to survive it for the game still to be won.
        if (Round() == 25)
            Resume();
        BuyPlainDefence(systems);
        ASSERT_TRUE(game.PlayRound()) << "round " << Round();
    }
    EXPECT_EQ(wins.count, 1) << "lost in round " << Round();
    EXPECT_EQ(Round(), 40);
    EXPECT_TRUE(player.FindMapProgress("monkey_lane")->HasBronze);
    EXPECT_GT(player.Rank, 5u);
}
