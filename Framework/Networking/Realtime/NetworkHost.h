#pragma once

#include <cstdint>
#include <string>

// How the messages of a connection are framed.
enum class eRealtimeProtocol : int32_t
{
    VEXA,      // start code, payload, finish code
    QZMultiV1, // with a length
    QZMultiV2  // typed packets, of CConnectionManager only
};

struct SNetworkHost
{
    std::string host;    // a name or an address
    std::string address; // what the name was resolved to, where the connection keeps that
    uint16_t port = 0;
};
