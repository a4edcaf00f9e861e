#pragma once

#include "Framework/Networking/Realtime/Legacy/LegacyReceiveBuffer.h"
#include "Framework/Networking/Realtime/Legacy/LegacySocket.h"
#include "Framework/Networking/Realtime/Legacy/NetMgrImpl.h"

#include <deque>

// One connection of the older manager: its socket, what has arrived, and what waits to go out. Main thread only.
class CNetMgrImpl::CConnection
{
public:
    CConnection(uint64_t id, eRealtimeProtocol protocol, const SNetworkHost& host, IConnectionDelegate* delegate);

    uint64_t GetID() const { return m_id; }
    const SNetworkHost& GetHost() const { return m_host; }
    IConnectionDelegate* GetDelegate() const { return m_delegate; }
    void SetDelegate(IConnectionDelegate* delegate) { m_delegate = delegate; }

    eConnectionStatus GetStatus() const { return m_status; }
    const std::string& GetStatusText() const { return m_statusText; }
    void SetStatus(eConnectionStatus status, const char* text = ""); // tells nobody
    void Report(eConnectionStatus status);                           // to the delegate, if there is one

    void StartConnect(uint32_t attempt, std::optional<float> timeout);
    // Once the connect thread has ended, takes over what it found and reports that.
    void PollConnect();

    // Reads once. Returns the number of messages delivered.
    uint32_t Receive();
    // False for a protocol that this manager cannot write.
    bool QueueMessage(const CNetworkMessage& message);
    // Returns the number of packets sent. A socket that refuses is tried after 0.01, 0.02, 0.04 ... seconds, and given
    // up after about ten.
    uint32_t FlushSend(float elapsedSeconds);

    // Closes the socket, or returns it when its thread still runs.
    std::unique_ptr<CLegacySocket> Cleanup();

    template <class... Arguments> void Log(const char* format, const Arguments&... arguments) const
    {
        CLegacyNetConnectionManager::LogConnection(m_id, format, arguments...);
    }

private:
    static constexpr uint32_t c_maxSendAttempts = 9;
    static constexpr float c_firstRetryInterval = 0.01f; // seconds
    static constexpr float c_retryIntervalFactor = 2.0f;

    void HandleReadError(const CLegacySocket::STransfer& read);
    // True when the packet is done with. What went out of one that is not is taken off its front.
    bool SendPacket(std::vector<uint8_t>& packet);

    const uint64_t m_id;
    const eRealtimeProtocol m_protocol;
    const SNetworkHost m_host;
    IConnectionDelegate* m_delegate; // until it is replaced or destroyed
    eConnectionStatus m_status = eConnectionStatus::NotConnected;
    std::string m_statusText;

    std::unique_ptr<CLegacySocket> m_socket;
    bool m_socketIsUp = false; // it has connected, whatever the status is by now
    CLegacyReceiveBuffer m_received;

    std::deque<std::vector<uint8_t>> m_sendList; // the oldest first
    uint32_t m_sendAttempts = 0;
    double m_sinceSendAttempt = 0.0; // seconds
    float m_retryInterval = c_firstRetryInterval;
};
