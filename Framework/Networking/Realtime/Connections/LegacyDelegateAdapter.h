#pragma once

#include "Framework/Networking/Realtime/Connections/ConnectionDelegate.h"
#include "Framework/Networking/Realtime/Legacy/LegacyNetConnectionManager.h"

// Lets a delegate of the older road travel on the newer one and notice nothing: it hears of its connections on the main
// thread only, and may send before they are open. The manager must hand out its messages on the main thread.
class CLegacyDelegateAdapter final : public IConnectionDelegate
{
public:
    using LegacyDelegate = CLegacyNetConnectionManager::IConnectionDelegate;

    // The delegate is borrowed for the adapter's life. Its connections end with the adapter.
    CLegacyDelegateAdapter(std::shared_ptr<CConnectionManager> manager, LegacyDelegate& delegate);
    ~CLegacyDelegateAdapter() override { Unbind(); }

    uint64_t Connect(const SNetworkHost& host);
    void Send(uint64_t connectionID, const CNetworkMessage& message);
    void Disconnect(uint64_t connectionID);
    // The legacy delegate hears NotConnected.
    void SetConnectionDelegate(uint64_t connectionID, ::IConnectionDelegate* successor);

    // Passes on what the network thread has reported. That also happens before each message.
    void DeliverReports();

private:
    struct SReport
    {
        uint64_t connectionID;
        eConnectionStatus status;
    };

    void ConnectionOpened(uint64_t connectionID) override { Keep({connectionID, eConnectionStatus::Connected}); }
    void ConnectionAccepted(uint64_t connectionID) override { Keep({connectionID, eConnectionStatus::Connected}); }
    void ConnectionFailed(uint64_t connectionID) override { Keep({connectionID, eConnectionStatus::ConnectionFailed}); }
    void ConnectionClosed(uint64_t connectionID) override { Keep({connectionID, eConnectionStatus::Disconnected}); }
    void ConnectionReconnected(uint64_t connectionID, const std::string& sessionID) override;
    bool MessageReceived(uint64_t connectionID, const CNetworkMessage& message) override;

    void Keep(const SReport& report);

    const std::shared_ptr<CConnectionManager> m_manager;
    LegacyDelegate& m_delegate;
    std::map<uint64_t, std::vector<CNetworkMessage>> m_waiting; // an entry for each connection that is being opened

    std::mutex m_reportsMutex;
    std::vector<SReport> m_reports;
};
