/*
 * Picks the matchmaking identity and address from a table by LegacyFeatures::MatchmakingMode, and
 * lets an environment variable replace host and port. Nothing is cached: each getter looks the
 * title up again, and those for host and port read the variable again too.
 */
#include "Framework/Networking/Realtime/RealtimeTitle.h"

#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Logger.h"

#include <charconv>
#include <cstdlib>
#include <string_view>

namespace
{
struct SRealtimeTitle
{
    uint32_t code = 0;
    uint32_t version = 0;
    uint16_t port = 0;
    std::string_view host;
};

SRealtimeTitle GetRealtimeTitle()
{
    static constexpr SRealtimeTitle c_titles[] = {{7, 29, 1337, "localhost"}, {3, 0, 2337, "localhost"}};
    const size_t index = static_cast<size_t>(LegacyFeatures::MatchmakingMode);
    // A mode outside the table gives zeros and an empty host.
    return index < std::size(c_titles) ? c_titles[index] : SRealtimeTitle();
}

SRealtimeTitle GetTitleWithChosenService()
{
    SRealtimeTitle title = GetRealtimeTitle();
    const char* const setting = std::getenv("PWAR_MATCHMAKING_HOST");
    if (!setting || !*setting)
        return title;

    // An IPv6 address has colons of its own: a port can follow it only behind brackets.
    std::string_view host = setting;
    const size_t colon = host.rfind(':');
    // "::1" has no port, "[::1]:2337" has one. A colon at position 0 is also the first, so
    // host[colon - 1] is not read then.
    if (colon != host.npos && (colon == host.find(':') || host[colon - 1] == ']'))
    {
        const char* const end = host.data() + host.size();
        uint16_t port = 0;
        // 70000 does not fit and leaves the port at 0, so it is refused.
        if (std::from_chars(host.data() + colon + 1, end, port).ptr == end && port != 0)
            title.port = port;
        else
            QZLog("PWAR_MATCHMAKING_HOST has no valid port: %s", setting);
        host = host.substr(0, colon);
    }
    if (host.starts_with('[') && host.ends_with(']'))
        host = host.substr(1, host.size() - 2);
    // ":1234" changes the port and keeps the title's host.
    if (!host.empty())
        title.host = host;
    return title;
}
} // namespace

uint32_t GetRealtimeTitleCode()
{
    return GetRealtimeTitle().code;
}

uint32_t GetRealtimeTitleVersion()
{
    return GetRealtimeTitle().version;
}

std::string GetDefaultMatchmakingHost()
{
    return std::string(GetTitleWithChosenService().host);
}

uint16_t GetDefaultMatchmakingPort()
{
    return GetTitleWithChosenService().port;
}
