#pragma once

#include <cstdint>
#include <string>

// Who this program is to the matchmaking service, and where that is: chosen by LegacyFeatures::MatchmakingMode.
uint32_t GetRealtimeTitleCode();
uint32_t GetRealtimeTitleVersion();

// The environment variable PWAR_MATCHMAKING_HOST overrides these two: "name", "name:port" or "[IPv6 address]:port".
std::string GetDefaultMatchmakingHost();
uint16_t GetDefaultMatchmakingPort();
