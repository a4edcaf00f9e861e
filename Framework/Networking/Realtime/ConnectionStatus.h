#pragma once

#include <cstdint>

enum class eConnectionStatus : int32_t
{
    NotConnected,
    Connecting,
    Connected,
    ConnectionFailed,
    Disconnected
};

// Why CConnectionManager gave a connection up.
enum class eDisconnectReason : int32_t
{
    NoReason,
    CouldNotEstablish,
    CouldNotAccept,
    Local,
    ReadError,
    WriteError,
    ReceiveTimeout,
    Saturated,
    SessionExpired,
    Other
};

// How the machine is connected.
enum class eNetworkReachability : int32_t
{
    Unknown,
    WiFiOrEthernet,
    Cellular
};

// Texts for the log.
const char* GetConnectionStatusName(eConnectionStatus status); // empty for a value that is none
const char* GetDisconnectReasonName(eDisconnectReason reason); // "No reason" for a value that is none
const char* GetReachabilityName(eNetworkReachability reachability);
