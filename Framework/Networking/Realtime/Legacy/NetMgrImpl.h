#pragma once

#include "Framework/Networking/Realtime/Legacy/LegacyNetConnectionManager.h"

#include <map>
#include <memory>
#include <vector>

class CLegacySocket;

// The table of connections behind CLegacyNetConnectionManager, which says what the operations do. Main thread only.
class CNetMgrImpl
{
public:
    using IConnectionDelegate = CLegacyNetConnectionManager::IConnectionDelegate;
    using eConnectionType = CLegacyNetConnectionManager::eConnectionType;
    class CConnection;

    CNetMgrImpl();
    ~CNetMgrImpl();

    uint64_t Connect(const SNetworkHost& host, IConnectionDelegate* delegate);
    // A connection that is in the table but not connected. Null for the invalid type.
    CConnection* AddConnection(eRealtimeProtocol protocol, const SNetworkHost& host, eConnectionType type,
                               IConnectionDelegate* delegate);
    void Disconnect(uint64_t connectionID);
    void CloseAll(); // at once, and without a report
    bool Send(uint64_t connectionID, const CNetworkMessage& message);
    void SetConnectionDelegate(uint64_t connectionID, IConnectionDelegate* delegate);
    void DelegateDestroyed(const IConnectionDelegate* delegate);

    SNetworkHost GetHost(uint64_t connectionID) const;
    std::string GetStatusText(uint64_t connectionID) const;

    void Update(float elapsedSeconds);

private:
    CConnection* Find(uint64_t connectionID) const;
    // False when the connection has ended.
    bool UpdateConnection(CConnection& connection, float elapsedSeconds);
    void Cleanup(CConnection& connection);

    std::map<uint64_t, std::unique_ptr<CConnection>> m_connections;
    // Of connections that were removed while they connected: nobody waits for their threads but the destructor.
    std::vector<std::unique_ptr<CLegacySocket>> m_abandonedSockets;
    uint32_t m_connectCounter = 0;
};
