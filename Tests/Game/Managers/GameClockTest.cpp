/*
 * Checks that the game clock runs on from frame times, the online service's time or a saved
 * profile without jumping.
 */
#include "Game/Managers/GameClock.h"

#include "Framework/Networking/QZAPI/QZManager.h"
#include "Game/Objects/Profile/PlayerState.h"

#include <gtest/gtest.h>

TEST(GameClock, FollowsTheServiceWithoutAJump)
{
    QZManager& online = QZManager::GetInstance();
    // The service object is a singleton, so a time learnt elsewhere has to be dropped first.
    online.ForgetServerTime();
    GameClock clock;
    const int64_t start = clock.GetTime();
    for (int frame = 0; frame < 6000; ++frame)
        clock.Advance(1.0f / 60.0f);
    // A frame of 1/60 s counts as 16 whole milliseconds, and 6000 x 16 = 96000.
    EXPECT_EQ(clock.GetTime(), start + 96000);

    // The service's clock is a minute and a half behind by now.
    online.RefreshServerTime();
    ASSERT_TRUE(online.IsServerTimeKnown());
    clock.Advance(1.0f / 60.0f);
    const int64_t first = clock.GetTime();
    EXPECT_GE(first, start + 96000);
    EXPECT_LT(first, start + 156000);

    online.ForgetServerTime();
    clock.Advance(1.0f);
    EXPECT_EQ(clock.GetTime(), first + 1000);
}

TEST(GameClock, GoesOnFromTheProfile)
{
    QZManager::GetInstance().ForgetServerTime();
    SPlayerState profile;
    profile.OfflineTimer = 5000;
    // 60 frames of 16 ms add 960 to the stored 5000, and a new clock adds 960 more.
    for (const int64_t expected : {5960, 6920})
    {
        GameClock clock;
        clock.ContinueFrom(profile);
        for (int frame = 0; frame < 60; ++frame)
            clock.Advance(1.0f / 60.0f);
        clock.StoreIn(profile);
        EXPECT_EQ(profile.OfflineTimer, expected);
    }
}
