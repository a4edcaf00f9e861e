#pragma once

#include "Framework/Networking/Realtime/NetworkHost.h"
#include "Framework/Networking/Realtime/NetworkMessage.h"

#include <array>
#include <span>

// Cuts the bytes of a connection into messages. What belongs to no frame is dropped, the first few times with a word in
// the log, and never ends the connection.
class CLegacyReceiveBuffer
{
public:
    static constexpr uint32_t c_capacity = 40960;

    explicit CLegacyReceiveBuffer(uint64_t connectionID) : m_connectionID(connectionID) {}

    // The messages that these bytes complete, in order. The beginning of a frame waits for the next call.
    std::vector<CNetworkMessage> Take(eRealtimeProtocol protocol, std::span<const uint8_t> bytes);

private:
    void ScanVEXA(size_t bytesRead, std::vector<CNetworkMessage>& messages);
    bool LogInvalidData(const char* what, size_t bytesRead, size_t position); // false once enough has been said
    void LogContents() const;

    uint64_t m_connectionID; // for the log
    std::array<uint8_t, c_capacity> m_bytes;
    uint32_t m_used = 0;
    uint32_t m_complaintsLeft = 16; // two bytes are enough for one, and it takes a thousand to write it down
};
