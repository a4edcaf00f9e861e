/*
 * Checks which chest reward belongs to a running index, first with made-up tables of several
 * lengths and then with the shipped one.
 */
#include "Game/Managers/DailyRewardsManager.h"

#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(DailyRewards, RepeatAfterTheFirstMonthHoweverManyThereAre)
{
    // Past the end, the entry is 31 plus index modulo count, repeated until it fits: of 40
    // entries, 79 leads to 70, 61, 52, 43 and then 34. Tables of up to 31 entries simply wrap, so
    // 33 of 31 gives 2.
    const struct
    {
        uint32_t count, index, entry;
    } cases[] = {{40, 39, 39}, {40, 40, 31}, {40, 48, 39}, {40, 49, 31}, {40, 79, 34},
                 {40, 80, 31}, {31, 33, 2},  {5, ~0u, 0},  {0, 3, 0}};
    CHeadlessGame game;
    CDailyRewardsManager& chest = *game.systems.dailyRewardsManager;
    for (const auto& [count, index, entry] : cases)
    {
        std::string data;
        // Entry i is worth i tokens, so the reward tells which entry was picked.
        for (uint32_t i = 0; i < count; ++i)
            data += R"({"Reward": {"Tokens": )" + std::to_string(i) + "}},";
        game.Define("Challenges/chestRewards.json", R"({"Data": [)" + data + R"("no entry"]})");
        chest.LoadData();
        // For ~0u this wraps to 0, and yesterday's index wraps back to ~0u.
        game.systems.profile->Chest.ChestRewardIndex = index + 1;
        EXPECT_EQ(chest.GetYesterdayChestReward().Tokens, entry) << index << " of " << count;
        game.systems.profile->Chest.ChestRewardIndex = index;
        EXPECT_EQ(chest.GetTodayChestReward().Tokens, entry) << index << " of " << count;
    }
}

TEST(DailyRewards, TheShippedChestIsNeverEmptyAndEndsInAWeek)
{
    CHeadlessGame game;
    CDailyRewardsManager& chest = *game.systems.dailyRewardsManager;
    const CLogCapture log;
    chest.LoadData();
    EXPECT_TRUE(log.m_lines.empty());
    for (uint32_t index = 0; index < 38; ++index)
    {
        const CGameRewardData reward = chest.GetChestReward(index);
        EXPECT_GT(reward.ZoderiVerur + reward.Tokens + reward.CountAgents(), 0u) << index;
    }
    // Index 38 is the first past the end and starts again at 31, so entries 31 to 37 repeat.
    EXPECT_EQ(chest.GetChestReward(38), chest.GetChestReward(31));
}
