/*
 * Sets the host variable to one text after another and checks the host and port read from it, with
 * localhost and 2337 as defaults.
 */
#include "Framework/Networking/Realtime/RealtimeTitle.h"

#include "Framework/Utilities/LegacyFeatures.h"

#include <gtest/gtest.h>

#include <utility>

TEST(RealtimeTitle, TheEnvironmentChoosesTheService)
{
    const struct
    {
        // Several colons without brackets make a host alone, as in ::1; 70000 does not fit in 16
        // bits, so the default port stays.
        const char* setting;
        const char* host;
        uint16_t port;
    } cases[] = {{"", "localhost", 2337},   {"attic", "attic", 2337},      {"attic:4000", "attic", 4000},
                 {"::1", "::1", 2337},      {"[::1]:4000", "::1", 4000},   {":4000", "localhost", 4000},
                 {"attic:", "attic", 2337}, {"attic:70000", "attic", 2337}};
    // The mode is global, so the former one is put back at the end.
    const int32_t formerMode = std::exchange(LegacyFeatures::MatchmakingMode, 1);
    for (const auto& [setting, host, port] : cases)
    {
        setenv("PWAR_MATCHMAKING_HOST", setting, 1);
        EXPECT_EQ(GetDefaultMatchmakingHost(), host) << setting;
        EXPECT_EQ(GetDefaultMatchmakingPort(), port) << setting;
    }
    unsetenv("PWAR_MATCHMAKING_HOST");
    LegacyFeatures::MatchmakingMode = formerMode;
}
