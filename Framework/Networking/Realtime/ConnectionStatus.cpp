/*
 * Maps the connection enums to log texts through one table each. NameOf uses the enum's number as
 * the index, so each table must keep the order of its enum.
 */
#include "Framework/Networking/Realtime/ConnectionStatus.h"

#include <cstddef>

namespace
{
template <class Enum, size_t count> const char* NameOf(Enum value, const char* const (&names)[count], const char* other)
{
    // A negative number turns into a huge unsigned one, so the single comparison below rejects
    // values under and over the table; -1 gets the fallback text just as 99 does.
    const size_t index = static_cast<size_t>(value);
    return index < count ? names[index] : other;
}
} // namespace

const char* GetConnectionStatusName(eConnectionStatus status)
{
    static constexpr const char* c_names[] = {"Not connected", "Connecting", "Connected", "Connection failed",
                                              "Disconnected"};
    return NameOf(status, c_names, "");
}

const char* GetDisconnectReasonName(eDisconnectReason reason)
{
    static constexpr const char* c_names[] = {
        "No reason",   "Could Not Establish", "Could Not Accept", "Local",           "Read Error",
        "Write Error", "Receive Timeout",     "Saturated",        "Session Expired", "Other"};
    return NameOf(reason, c_names, c_names[0]);
}

const char* GetReachabilityName(eNetworkReachability reachability)
{
    static constexpr const char* c_names[] = {"Unknown", "WiFi/Ethernet", "Cellular"};
    return NameOf(reachability, c_names, c_names[0]);
}
