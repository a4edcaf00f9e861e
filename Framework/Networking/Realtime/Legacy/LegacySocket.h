#pragma once

#include "Framework/Networking/Realtime/NetworkHost.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

// An outgoing TCP socket. A thread of its own looks the name up and connects, and touches nothing else; once it has
// ended the socket belongs to the owner's thread, where it never blocks.
class CLegacySocket
{
public:
    struct SConnectResult
    {
        std::vector<std::string> log; // what the thread has to say
        std::string error;            // empty: connected
    };

    enum class eError
    {
        None,
        WouldBlock,
        EndOfStream,
        Reset,
        NotConnected,
        BrokenPipe,
        Other
    };

    struct STransfer
    {
        size_t bytes = 0;
        eError error = eError::None;
        std::string errorText; // empty for None and WouldBlock
    };

    // Starts to connect. `attempt` picks one of the name's addresses in turn. Without a time-out, in seconds, the
    // system's own holds.
    CLegacySocket(const SNetworkHost& host, uint32_t attempt, std::optional<float> timeout);
    // Waits for the thread. That is at once unless a name is being looked up, which nothing can interrupt.
    ~CLegacySocket();

    // Null while the thread runs; until then only Interrupt may be called.
    const SConnectResult* GetConnectResult() const;
    void Interrupt();

    STransfer Read(std::span<uint8_t> room);
    STransfer Write(std::span<const uint8_t> bytes);
    STransfer Shutdown();

private:
    struct SImpl;
    std::unique_ptr<SImpl> m_impl;
};
