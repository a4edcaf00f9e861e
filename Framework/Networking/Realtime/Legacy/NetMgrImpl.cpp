/*
 * Owns the legacy connections by ID and drives them from Update. Connect adds an entry and starts
 * its socket; Send and Disconnect find the entry and only queue a message or change its status.
 * Each Update then polls, receives and flushes, reports a disconnect and erases what has ended.
 * Sockets whose threads are still connecting outlive their entry in a separate list, so that
 * removal need not wait for a name lookup.
 */
#include "Framework/Networking/Realtime/Legacy/NetMgrImpl.h"

#include "Framework/Networking/Realtime/HostRewrite.h"
#include "Framework/Networking/Realtime/Legacy/LegacyConnection.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"

#include <algorithm>

namespace
{
SNetworkHost RewriteIPv4Host(SNetworkHost host)
{
    // Both tests must pass before the address is rewritten; otherwise the host goes on unchanged.
    // The port is never touched.
    if (IsIPv4Address(host.host) && QZAssert(std::ranges::count(host.host, '.') == 3, "Invalid IPv4 address"))
        host.host = GetHostToResolve(host.host);
    return host;
}

// Seconds; none when the product's settings leave the wait to the system.
std::optional<float> ReadConnectTimeout()
{
    constexpr float c_longestTimeout = 3600.0f;
    // These values hold unless the settings replace them.
    bool useCustomConnect = true;
    float timeout = 5.0f;
    const JsonObject network = GetNetworkSettings();
    JSON_PropertyReader reader;
    reader.SetObjects(&network);
    reader.TryGetValue(useCustomConnect, "use_custom_connect");
    reader.TryGetValue(timeout, "custom_connect_timeout");
    // The clamp keeps odd settings usable: -1 becomes 0 and 5000 becomes 3600 seconds.
    return useCustomConnect ? std::optional(std::clamp(timeout, 0.0f, c_longestTimeout)) : std::nullopt;
}
} // namespace

CNetMgrImpl::CNetMgrImpl() = default;

// Defined here, where the connection and socket types are complete; the header only declares them,
// and unique_ptr needs the full type to delete.
CNetMgrImpl::~CNetMgrImpl() = default;

void CNetMgrImpl::CloseAll()
{
    for (const auto& [id, connection] : m_connections)
        Cleanup(*connection);
    m_connections.clear();
}

// The result of AddConnection can be dereferenced because null comes only for the invalid type.
// The counter is shared by all hosts and moves on with each call, which turns through a name's
// addresses.
uint64_t CNetMgrImpl::Connect(const SNetworkHost& host, IConnectionDelegate* delegate)
{
    CConnection& connection =
        *AddConnection(eRealtimeProtocol::VEXA, RewriteIPv4Host(host), eConnectionType::Outgoing, delegate);
    connection.StartConnect(m_connectCounter++, ReadConnectTimeout());
    return connection.GetID();
}

CNetMgrImpl::CConnection* CNetMgrImpl::AddConnection(eRealtimeProtocol protocol, const SNetworkHost& host,
                                                     eConnectionType type, IConnectionDelegate* delegate)
{
    // Static, so IDs are not reused even between managers. The first one is 1, which leaves 0 free
    // to mean no connection.
    static uint64_t s_lastConnectionID = 0;
    if (type == eConnectionType::Invalid)
    {
        CLegacyNetConnectionManager::LogConnection(0, "ERROR: Can't add connection for %s (invalid type)", host.host);
        return nullptr;
    }
    const uint64_t id = ++s_lastConnectionID;
    return (m_connections[id] = std::make_unique<CConnection>(id, protocol, host, delegate)).get();
}

// Only marks the entry; the next Update reports the end and removes it. Until then its host and
// status text can still be read.
void CNetMgrImpl::Disconnect(uint64_t connectionID)
{
    if (CConnection* const connection = Find(connectionID))
        connection->SetStatus(eConnectionStatus::Disconnected);
}

// False comes only from QueueMessage. A message without a connection or without a payload is
// logged and dropped, and the caller gets true.
bool CNetMgrImpl::Send(uint64_t connectionID, const CNetworkMessage& message)
{
    CConnection* const connection = Find(connectionID);
    if (!connection)
        CLegacyNetConnectionManager::LogConnection(
            connectionID, "ERROR: Couldn't send message - connection doesn't exist (host may have disconnected)");
    else if (message.GetPayload().empty())
        connection->Log("ERROR: Tried to send a zero-length message");
    else
        return connection->QueueMessage(message);
    return true;
}

void CNetMgrImpl::SetConnectionDelegate(uint64_t connectionID, IConnectionDelegate* delegate)
{
    CConnection* const connection = Find(connectionID);
    if (!connection)
    {
        CLegacyNetConnectionManager::LogConnection(
            connectionID, "ERROR: SetConnectionDelegate called with invalid connection handle (%llu)", connectionID);
        return;
    }
    // The order matters: the old delegate is told that it has lost the connection, and after the
    // exchange the new one learns the present status, which it would otherwise miss if the
    // connection was already up.
    connection->Report(eConnectionStatus::NotConnected);
    connection->SetDelegate(delegate);
    connection->Report(connection->GetStatus());
}

void CNetMgrImpl::DelegateDestroyed(const IConnectionDelegate* delegate)
{
    // One delegate can serve several connections, so the search does not stop at the first. The
    // entries stay until Update removes them, and the cleared pointer keeps later reports from a
    // destroyed object.
    for (const auto& [id, connection] : m_connections)
    {
        if (connection->GetDelegate() != delegate)
            continue;
        connection->SetStatus(eConnectionStatus::Disconnected, "Delegate destroyed");
        connection->SetDelegate(nullptr);
    }
}

SNetworkHost CNetMgrImpl::GetHost(uint64_t connectionID) const
{
    const CConnection* const connection = Find(connectionID);
    return connection ? connection->GetHost() : SNetworkHost();
}

std::string CNetMgrImpl::GetStatusText(uint64_t connectionID) const
{
    const CConnection* const connection = Find(connectionID);
    return connection ? connection->GetStatusText() : std::string();
}

CNetMgrImpl::CConnection* CNetMgrImpl::Find(uint64_t connectionID) const
{
    const auto found = m_connections.find(connectionID);
    return found != m_connections.end() ? found->second.get() : nullptr;
}

// Only this loop removes connections, so whatever a delegate does inside a report leaves its place in the table valid.
void CNetMgrImpl::Update(float elapsedSeconds)
{
    for (auto entry = m_connections.begin(); entry != m_connections.end();)
    {
        if (UpdateConnection(*entry->second, elapsedSeconds))
        {
            ++entry;
            continue;
        }
        // Cleanup must come before the erase: it takes out a socket that is still connecting,
        // whose destructor would otherwise hold up the main thread.
        Cleanup(*entry->second);
        entry = m_connections.erase(entry);
    }
    // A result means that the thread is at its end, so destroying the socket here joins it without
    // a noticeable wait.
    std::erase_if(m_abandonedSockets, [](const auto& socket) { return socket->GetConnectResult() != nullptr; });
}

bool CNetMgrImpl::UpdateConnection(CConnection& connection, float elapsedSeconds)
{
    // Polled before the switch reads the status, so a connection that comes up now can receive and
    // send in the same Update.
    if (connection.GetStatus() == eConnectionStatus::Connecting)
        connection.PollConnect();

    switch (connection.GetStatus())
    {
    case eConnectionStatus::Disconnected:
        connection.Report(eConnectionStatus::Disconnected);
        connection.Log("Disconnected");
        return false;
    case eConnectionStatus::ConnectionFailed:
        return false;
    case eConnectionStatus::Connected:
        // If receiving changes the status, the switch has already chosen: the flush still runs,
        // and the new status is acted on in the next Update.
        connection.Receive();
        [[fallthrough]];
    default:
        connection.FlushSend(elapsedSeconds);
        return true;
    }
}

void CNetMgrImpl::Cleanup(CConnection& connection)
{
    if (std::unique_ptr<CLegacySocket> stillConnecting = connection.Cleanup())
        m_abandonedSockets.push_back(std::move(stillConnecting));
}
