/*
 * Keeps the manager's connections by id and finds them by id or by session. Lookups by session
 * walk the whole map, so where several fit, the one with the lowest id is found.
 */
#include "Framework/Networking/Realtime/Connections/ConnectionMap.h"

#include "Framework/Utilities/Logger.h"

CConnection* CConnectionMap::FindConnection(uint64_t id) const
{
    const auto found = m_connections.find(id);
    return found != m_connections.end() ? found->second.get() : nullptr;
}

// The id is read before the pointer is moved. try_emplace leaves its argument alone when the id is
// taken, so the refused connection is destroyed on return.
CConnection* CConnectionMap::AddConnection(std::unique_ptr<CConnection> connection)
{
    const uint64_t id = connection->GetID();
    const auto [entry, added] = m_connections.try_emplace(id, std::move(connection));
    return added ? nullptr : entry->second.get();
}

// Compares the pointer too, so a connection that is not in the map cannot remove another with its
// id. Removal destroys the connection.
void CConnectionMap::RemoveConnection(const CConnection* connection)
{
    const uint64_t id = connection->GetID();
    if (FindConnection(id) == connection)
        m_connections.erase(id);
    else
        QZLog("ERROR: Couldn't remove connection with ID %llu", id);
}

CConnection* CConnectionMap::FindBySessionID(const std::string& sessionID) const
{
    // After a reconnect the adopted connection has the same session id until it is collected.
    for (const auto& [id, connection] : m_connections)
        if (connection->GetSessionID() == sessionID && !connection->garbage)
            return connection.get();
    return nullptr;
}

CConnection* CConnectionMap::FindOtherWithSessionID(const CConnection* connection) const
{
    if (connection->GetSessionID().empty())
        return nullptr;
    for (const auto& [id, other] : m_connections)
        if (other.get() != connection && other->GetSessionID() == connection->GetSessionID() && !other->garbage &&
            other->IsHandshakeCompleted() && !other->IsClosing())
            return other.get();
    return nullptr;
}

// A snapshot: the caller may remove connections while walking it, but a pointer to a removed one
// is dangling.
std::vector<CConnection*> CConnectionMap::GetAll() const
{
    std::vector<CConnection*> all;
    for (const auto& [id, connection] : m_connections)
        all.push_back(connection.get());
    return all;
}
