#pragma once

#include "Framework/Networking/Realtime/Connections/ConnectionDelegate.h"
#include "Framework/Networking/Realtime/NetworkQueueImpl.h"

#include <functional>

// CLegacyNetworkQueue over CConnectionManager, which must hand out its messages on the main thread. Where the older
// queue answers a latency test with a report, this one puts the report into its own next test.
class CTransitionalNetworkQueueImpl final : public CNetworkQueueImpl, public IConnectionDelegate
{
public:
    CTransitionalNetworkQueueImpl(std::shared_ptr<CConnectionManager> manager, const SNetworkQueueSettings& settings,
                                  std::function<uint64_t()> clock = CPingMeter::Now);
    ~CTransitionalNetworkQueueImpl() override;

    bool IsConnected() const override { return GetLink().status == eConnectionStatus::Connected; }
    SNetworkHost GetConnectedHost() const override { return GetLink().host; }
    void Disconnect() override;

    const char* GetDisconnectReason() const { return GetLink().disconnectReason; }
    // The session that ends with this queue.
    void SetSessionID(std::string sessionID) { m_sessionID = std::move(sessionID); }

private:
    // What the reports write, on the network thread.
    struct SLink
    {
        uint64_t connectionID = 0;
        eConnectionStatus status = eConnectionStatus::NotConnected;
        SNetworkHost host;
        const char* disconnectReason = "";
        bool reconnected = false; // until the next latency test
        bool fresh = false;       // until the main thread has set its timers for it
    };

    void ConnectionOpened(uint64_t connectionID) override;
    void ConnectionAccepted(uint64_t connectionID) override;
    void ConnectionReconnected(uint64_t connectionID, const std::string& sessionID) override;
    void ConnectionFailed(uint64_t connectionID) override;
    void ConnectionClosed(uint64_t connectionID) override;
    bool MessageReceived(uint64_t connectionID, const CNetworkMessage& message) override;

    bool SendToConnection(const CNetworkMessage& message) override;
    void AdvancePingTimer(float frameTime) override;
    void LogReceiveTimeout() override;

    SLink GetLink() const;
    void Open(uint64_t connectionID);
    void End(uint64_t connectionID, eConnectionStatus status);
    void RestartIfFresh();

    const std::shared_ptr<CConnectionManager> m_manager;
    const std::function<uint64_t()> m_clock; // milliseconds
    std::string m_sessionID;
    float m_pingTimer = 0.0f;    // seconds until the next test
    uint32_t m_lastPingTime = 0; // our clock minus the peer's last stamp

    mutable std::mutex m_linkMutex; // never held while the manager is called: the reports come under its lock
    SLink m_link;
};
