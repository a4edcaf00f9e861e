#pragma once

#include "Framework/Networking/Realtime/Connections/Connection.h"

#include <map>

// The manager's connections, in the order of their ids. It owns them.
class CConnectionMap
{
public:
    CConnection* FindConnection(uint64_t id) const;
    // Null when it was added. Otherwise it is dropped, and the result is the one that has its id.
    CConnection* AddConnection(std::unique_ptr<CConnection> connection);
    void RemoveConnection(const CConnection* connection);

    // The first that is not condemned.
    CConnection* FindBySessionID(const std::string& sessionID) const;
    // The one that this connection may continue: it has had its handshake, and is neither closing nor condemned. The
    // empty id names no session, or any peer could take any other's place.
    CConnection* FindOtherWithSessionID(const CConnection* connection) const;

    std::vector<CConnection*> GetAll() const;

private:
    std::map<uint64_t, std::unique_ptr<CConnection>> m_connections;
};
