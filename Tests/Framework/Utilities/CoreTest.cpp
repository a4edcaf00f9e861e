/*
 * Follows a thread's role from SetThreadID to ClearThreadID; without a role the index is -1.
 */
#include "Framework/Utilities/Core.h"

#include <gtest/gtest.h>

#include <thread>

TEST(Core, KnowsTheRoleOfEachThread)
{
    const auto play = []
    {
        EXPECT_EQ(CCore::GetCurrentThreadIndex(), -1);
        CCore::SetThreadID(THREAD_NETWORK_TRANSPORT);
        EXPECT_EQ(CCore::GetCurrentThreadIndex(), 5);
        EXPECT_TRUE(CCore::IsNetworkThread());
        CCore::ClearThreadID();
        EXPECT_FALSE(CCore::IsNetworkThread());
    };
    std::thread(play).join();
    std::thread(play).join(); // the role is free again

    // Both values lie just outside the valid range and are ignored, so this thread still has no
    // role.
    CCore::SetThreadID(static_cast<THREAD_ID>(-1));
    CCore::SetThreadID(THREAD_ID_COUNT);
    EXPECT_EQ(CCore::GetCurrentThreadIndex(), -1);
}
