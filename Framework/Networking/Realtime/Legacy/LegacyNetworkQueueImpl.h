/*
 * Joins two roles in one object: a queue towards the game and a delegate towards the legacy
 * connection manager. The manager's reports write the ID, status, host and reason, and the getters
 * only read back what was noted. Both sides touch these fields without a lock, so they must run on
 * the same thread.
 */
#pragma once

#include "Framework/Networking/Realtime/Legacy/LegacyNetConnectionManager.h"
#include "Framework/Networking/Realtime/NetworkQueueImpl.h"

#include <functional>

// The network queue over CLegacyNetConnectionManager. It serves the connection that reported to it last.
class CLegacyNetworkQueueImpl final : public CNetworkQueueImpl, public CLegacyNetConnectionManager::IConnectionDelegate
{
public:
    // The clock stamps the latency tests, in milliseconds.
    explicit CLegacyNetworkQueueImpl(const SNetworkQueueSettings& settings,
                                     std::function<uint64_t()> clock = CPingMeter::Now);
    ~CLegacyNetworkQueueImpl() override;

    bool IsConnected() const override { return m_status == eConnectionStatus::Connected; }
    SNetworkHost GetConnectedHost() const override { return m_connectedHost; }
    const std::string& GetDisconnectReason() const { return m_disconnectReason; }
    void Disconnect() override;

    void ConnectionStateChanged(uint64_t connectionID, eConnectionStatus status) override;
    void MessageReceived(uint64_t connectionID, const CNetworkMessage& message) override;

private:
    bool SendToConnection(const CNetworkMessage& message) override;
    void AdvancePingTimer(float frameTime) override;
    void LogReceiveTimeout() override;
    void LogReachabilityChange(eNetworkReachability from, eNetworkReachability to) override;

    const std::function<uint64_t()> m_clock;
    // The table hands out IDs from 1 upwards, so 0 matches no connection.
    uint64_t m_connectionID = 0;
    eConnectionStatus m_status = eConnectionStatus::NotConnected;
    // Written only when Connected is reported, so it still names the last partner after a
    // disconnect.
    SNetworkHost m_connectedHost;
    // Set by a reported disconnect; Disconnect itself leaves it alone.
    std::string m_disconnectReason;
    float m_pingTimer = 0.0f; // seconds since the last latency test
};
