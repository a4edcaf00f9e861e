/*
 * Checks that a configuration is taken over whole or not at all, falling back to the defaults when
 * a value is missing or has the wrong type.
 */
#include "Framework/Networking/Realtime/Connections/NetworkConfig.h"

#include "Framework/Utilities/Json/Json.h"

#include <gtest/gtest.h>

TEST(NetworkConfig, TakesAllValuesOrNone)
{
    const JsonValue whole = JsonValue::parse(R"({"minimum_slowdown_time_scale": 1, "inactive_connection_timeout": 2.5,
        "max_failed_send_attempts": 3, "max_flush_attempts_before_shutdown": 4, "assert_on_authority_timeout": false,
        "assert_on_operations_timeout": false, "drop_timed_out_queued_operations": false,
        "authority_request_timeout": 5, "queued_operations_timeout": 6, "green_connection_max_latency": 7,
        "yellow_connection_max_latency": 8, "orange_connection_max_latency": 9})");
    JsonValue incomplete = whole;
    incomplete.erase("orange_connection_max_latency");
    JsonValue fractional = whole;
    fractional["max_failed_send_attempts"] = 30.5;

    CEventManager events;
    CNetworkConfig config(&events);
    for (const JsonValue& unusable : {incomplete, fractional, JsonValue(7), JsonValue()})
    {
        // Loading the good values first shows that a bad load restores the defaults and does not
        // just keep the old values. For 30.5, rounding down would also give 30, so the second
        // value, 0.75 and not 1, is what proves the fallback.
        config.Load(whole);
        EXPECT_EQ(config.GetMaxFailedSendAttempts(), 3);
        EXPECT_EQ(config.GetValues().minimumSlowdownTimeScale, 1.0);
        config.Load(unusable);
        EXPECT_EQ(config.GetMaxFailedSendAttempts(), 30) << unusable;
        EXPECT_EQ(config.GetValues().minimumSlowdownTimeScale, 0.75) << unusable;
    }
}
