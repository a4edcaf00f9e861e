/*
 * Keeps the books of connections, listeners and delegates, and leaves the work on sockets to the
 * network thread. Calls from other threads change the maps under m_connectionsLock and leave notes
 * for that thread: ids in m_pendingConnections and m_sending, new entries in m_listeners, and
 * handles in the close lists. Received messages go the other way, through m_receiving and
 * UpdateDelegates. A connection that is closed keeps its entry in m_delegates, while Condemn
 * removes it, so a missing delegate marks a dead connection. The manager must be owned by a
 * shared_ptr, as Connect, Listen and the thread's start call shared_from_this.
 */
#include "Framework/Networking/Realtime/Connections/ConnectionManager.h"

#include "Framework/Networking/Realtime/Connections/NetworkConfig.h"
#include "Framework/Networking/Realtime/HostRewrite.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"

#include <utility>

CConnectionManager::CConnectionManager(CEventManager* eventManager)
{
    if (QZAssert(eventManager, "Event manager not set"))
        m_config = std::make_unique<CNetworkConfig>(eventManager);
}

// Detached rather than joined, because the last owner may be the network thread itself, which
// can't wait for its own end. Destroying a std::thread that is still joinable would terminate the
// process.
CConnectionManager::~CConnectionManager()
{
    // A thread that an error has ended before Shutdown may be the last owner.
    if (m_thread.joinable())
        m_thread.detach();
}

void CConnectionManager::StartNetworkThread()
{
    if (QZAssert(!m_running && !m_stopRequested, "Tried to make another network thread"))
    {
        // Set before the thread exists, so that a later call is refused even if the thread has not
        // begun to run.
        m_running = true;
        m_thread = std::thread([self = shared_from_this()] { self->_NetworkThread(); });
    }
}

bool CConnectionManager::IsNetworkThread() const
{
    // Not CCore's answer, which knows one network thread in a process.
    return m_threadID == std::this_thread::get_id();
}

void CConnectionManager::Shutdown()
{
    if (IsNetworkThread())
        return;
    {
        // Held for this block only: the join below would never return if the thread were still
        // waiting for this lock.
        const std::lock_guard lock(m_connectionsLock);
        for (CConnection* const connection : m_connections.GetAll())
            if (!connection->GetSessionID().empty() && (connection->IsV2() || !connection->IsServer()))
                EndSession(*connection);
    }
    // After the hang-ups, so that they are already under way when the thread learns that it has to
    // finish. From here on StartNetworkThread refuses too.
    m_stopRequested = true;
    if (m_thread.joinable())
        m_thread.join();
}

void CConnectionManager::Connect(uint64_t& connectionID, IConnectionDelegate* delegate, SNetworkHost host,
                                 const std::string& sessionID, Transport::eMethod method, eRealtimeProtocol protocol)
{
    // Stays 0 when the call is refused, which is no connection's id.
    connectionID = 0;
    if (!QZAssert(delegate, "A connection needs a delegate"))
        return;
    host.host = GetHostToResolve(host.host);
    // UDP connections take their ids from the TCP context too, as both kinds share one map and
    // need one sequence of numbers.
    connectionID = m_tcp.GenerateConnectionID();
    auto connection = std::make_unique<CConnection>(/*server=*/false, method == Transport::eMethod::UDP, protocol,
                                                    sessionID, connectionID);
    connection->remoteHost = std::move(host);

    // In the map from now on, so that a delegate that goes away before the network thread's next pass is forgotten.
    const std::lock_guard lock(m_connectionsLock);
    delegate->SetConnectionManager(shared_from_this());
    // The id is listed before the map knows it, which is fine only because the lock is held until
    // both are done.
    RequestSocket(*connection);
    m_connections.AddConnection(std::move(connection));
    m_delegates[connectionID] = delegate;
}

void CConnectionManager::RequestSocket(CConnection& connection)
{
    // The flag and the list go together: the flag outlasts the list entry while the connect is
    // under way, and makes Reconnect refuse a second one.
    connection.awaitsSocket = true;
    m_pendingConnections.push_back(connection.GetID());
}

bool CConnectionManager::Reconnect(uint64_t connectionID)
{
    const std::lock_guard lock(m_connectionsLock);
    CConnection* const connection = FindLiveConnection(connectionID);
    // Only a client connection that has lost its socket passes. Of two calls in a row, the second
    // returns false, because the first has set awaitsSocket.
    if (!connection || connection->IsServer() || connection->IsClosing() || connection->awaitsSocket ||
        !connection->transportConnections.empty())
        return false;
    connection->reconnectPending = true;
    RequestSocket(*connection);
    return true;
}

void CConnectionManager::Listen(IConnectionDelegate* delegate, const SNetworkHost& localHost, Transport::eMethod method,
                                eRealtimeProtocol protocol)
{
    if (!QZAssert(delegate, "A listener needs a delegate"))
        return;
    const std::lock_guard lock(m_connectionsLock);
    delegate->SetConnectionManager(shared_from_this());
    // Only noted here. The handle keeps id 0 until the network thread takes it up.
    m_listeners.push_back({delegate, localHost, method == Transport::eMethod::UDP, protocol});
}

uint16_t CConnectionManager::GetListeningPort(const IConnectionDelegate* delegate) const
{
    const std::lock_guard lock(m_connectionsLock);
    // With several listeners for one delegate, the one registered first answers.
    const auto listener = std::ranges::find(m_listeners, delegate, &SListener::delegate);
    return listener != m_listeners.end() ? listener->handle.port : 0;
}

bool CConnectionManager::SetConnectionDelegate(uint64_t connectionID, IConnectionDelegate* delegate)
{
    const std::lock_guard lock(m_connectionsLock);
    const CConnection* const connection = FindLiveConnection(connectionID);
    if (!connection || !delegate)
        return false;

    // A live connection has a delegate, so former is not null. If it is the same delegate, its
    // queues stay as they are, but it still hears ConnectionAccepted.
    if (IConnectionDelegate* const former = std::exchange(m_delegates[connectionID], delegate); former != delegate)
    {
        // The waiting messages have to move before the former delegate's queues are removed, or
        // they would be lost with them.
        former->TransferQueuesTo(*delegate, connectionID);
        former->RemoveQueues(connectionID);
    }
    delegate->SetConnectionManager(shared_from_this());
    // Tracking ignores a delegate that isn't the connection's current one, so it has to follow the
    // exchange above.
    TrackReceivingDelegate(connectionID, delegate);
    TrackSendingDelegate(connectionID, delegate);
    // Read before the report: a delegate that closes the connection from within ConnectionAccepted
    // is told so by CloseConnection, and would otherwise hear it twice.
    const bool closed = connection->transportConnections.empty();
    delegate->ConnectionAccepted_(connectionID);
    if (closed)
        delegate->ConnectionClosed_(connectionID);
    return true;
}

void CConnectionManager::CloseConnection(uint64_t connectionID)
{
    const std::lock_guard lock(m_connectionsLock);
    CConnection* const connection = FindLiveConnection(connectionID);
    if (!connection || connection->IsClosing())
        return;
    // Without a completed handshake there is no session to resume, so the connection ends for
    // good, and its delegate gets no report.
    if (connection->IsV2() && !connection->IsHandshakeCompleted())
        return Condemn(*connection);

    std::erase(m_pendingConnections, connectionID);
    connection->awaitsSocket = false;
    connection->reconnectPending = false;
    // The exchange leaves the connection without sockets, which is how Reconnect recognizes a
    // closed one. The handles wait for the network thread to delete them.
    for (const Transport::Connection& handle : std::exchange(connection->transportConnections, {}))
        GetCloseList(connection->IsUDP()).connections.push_back(handle);
    FindDelegate(connectionID)->ConnectionClosed_(connectionID);
}

void CConnectionManager::CloseConnectionBySession(const std::string& sessionID)
{
    const std::lock_guard lock(m_connectionsLock);
    // Connections without a session have an empty id, so an empty argument must not be looked up:
    // it could end one of them.
    if (CConnection* const connection = sessionID.empty() ? nullptr : m_connections.FindBySessionID(sessionID))
        EndSession(*connection);
}

void CConnectionManager::EndSession(CConnection& connection)
{
    if (connection.garbage || connection.IsClosing())
        return;
    IConnectionDelegate* const delegate = FindDelegate(connection.GetID());
    // A hang-up needs a protocol that knows it and a socket to carry it. Everything else is
    // condemned at once, and its delegate told.
    if (!connection.IsV2() || !connection.IsUDP() || connection.transportConnections.empty())
        return Condemn(connection, delegate);
    connection.Hangup();
    // Hangup leaves its packet in the outgoing ring. Tracking gets the sending pass to look at
    // this connection even if no message is queued.
    TrackSendingDelegate(connection.GetID(), delegate);
}

void CConnectionManager::Condemn(CConnection& connection, IConnectionDelegate* delegateToTell)
{
    // The first call wins, so the delegate is told once at most. The object itself stays in the
    // map until the network thread clears it away.
    if (std::exchange(connection.garbage, true))
        return;
    const uint64_t id = connection.GetID();
    LogConnection(id, "Connection has been marked as garbage (session ID: %s)", connection.GetSessionID());
    // Removed before the report, so that whatever the delegate calls from within it already finds
    // the connection dead. This is why the delegate comes as an argument.
    m_delegates.erase(id);
    std::erase(m_pendingConnections, id);
    if (delegateToTell)
    {
        delegateToTell->RemoveQueues(id);
        delegateToTell->ConnectionClosed_(id);
    }
}

void CConnectionManager::CondemnFor(eDisconnectReason reason, CConnection& connection,
                                    IConnectionDelegate* delegateToTell)
{
    // Stored first, so that the delegate can ask for the reason while it is being told of the end.
    connection.disconnectReason = reason;
    Condemn(connection, delegateToTell);
}

void CConnectionManager::UpdateDelegates()
{
    const std::lock_guard lock(m_connectionsLock);
    // The set is taken out whole, because delegates may track connections while they are called;
    // those ids land in the new set and wait for the next call. An id goes back in only if its
    // queue may hold more.
    for (const uint64_t id : std::exchange(m_receiving, {}))
        if (IConnectionDelegate* const delegate = FindDelegate(id);
            delegate && !IsClosingUdpConnection(id) && !FlushDelegateReceive(id, *delegate))
            m_receiving.insert(id);
}

// Returns whether the delegate's queue is empty now.
bool CConnectionManager::FlushDelegateReceive(uint64_t connectionID, IConnectionDelegate& delegate)
{
    // Ends the pass for this connection, not just the message. If a delegate refuses the second of
    // three messages, the second is gone, and the third waits until the next UpdateDelegates.
    const auto drop = [connectionID](const char* format)
    {
        QZLog(format, connectionID);
        return false;
    };

    CMessageQueue& queue = delegate.GetMessageQueue();
    for (CNetworkMessage message{CNetworkMessage::SUnnumbered()}; queue.Receive(message, connectionID);)
    {
        // Taken off before the delegate sees it, so that a nested UpdateDelegates can't deliver it
        // again, and a change of delegate doesn't carry it along.
        queue.PopReceiveQueue(connectionID);
        // Anew for each message: the delegate may have ended the connection.
        const CConnection* const connection = m_connections.FindConnection(connectionID);
        if (message.GetPayload().empty())
            return drop("Received a zero-length message queued from connection %llu- message was dropped");
        if (!connection)
            return drop("Error! Message received for connection %llu, which is no longer in the connection map (we "
                        "need it in the map so we can check DC state!) - message was dropped");
        if (connection->garbage)
            return drop("Error! Message received for garbage connection %llu - message was dropped");
        if (connection->IsClosing())
            return drop(
                "Error! Message received for connection that has started its hangup flow %llu - message was dropped");
        if (!delegate.MessageReceived_(connectionID, message))
            return drop("Error! Delegate of connection %llu didn't consume a message - message was dropped");
    }
    return true;
}

void CConnectionManager::AddScheduledOperation(float periodSeconds, bool repeat, std::function<void()> operation)
{
    const std::lock_guard lock(m_connectionsLock);
    // The period is also the time remaining at first, so the first call comes after a full period,
    // not at once.
    m_scheduledOperations.push_back({repeat, periodSeconds, periodSeconds, std::move(operation)});
}

void CConnectionManager::TrackSendingDelegate(uint64_t connectionID, const IConnectionDelegate* delegate)
{
    const std::lock_guard lock(m_connectionsLock);
    // A former delegate that still sends is ignored here, as is a condemned connection, which has
    // none. An existing entry is kept as it is, since it may record a write in flight.
    if (FindDelegate(connectionID) == delegate)
        m_sending.try_emplace(connectionID);
}

void CConnectionManager::TrackReceivingDelegate(uint64_t connectionID, const IConnectionDelegate* delegate)
{
    const std::lock_guard lock(m_connectionsLock);
    if (FindDelegate(connectionID) == delegate)
        m_receiving.insert(connectionID);
}

void CConnectionManager::UnregisterDelegate(const IConnectionDelegate* delegate)
{
    const std::lock_guard lock(m_connectionsLock);
    // The handles have to be saved for the network thread before the entries that hold them are
    // erased.
    for (const SListener& listener : m_listeners)
        if (listener.delegate == delegate)
            GetCloseList(listener.udp).listeners.push_back(listener.handle);
    std::erase_if(m_listeners, [&](const SListener& listener) { return listener.delegate == delegate; });

    // Condemned without naming the delegate, so it gets no report: it may be in the middle of its
    // destruction. Taking the lock has already waited for any report running on another thread.
    for (CConnection* const connection : m_connections.GetAll())
        if (FindDelegate(connection->GetID()) == delegate)
            CondemnFor(eDisconnectReason::Local, *connection);
}

// Condemned connections remain in the map for a while, and count as absent here.
// GetDisconnectReason searches the map directly, so the reason can still be read then.
CConnection* CConnectionManager::FindLiveConnection(uint64_t connectionID) const
{
    CConnection* const connection = m_connections.FindConnection(connectionID);
    return connection && !connection->garbage ? connection : nullptr;
}

IConnectionDelegate* CConnectionManager::FindDelegate(uint64_t connectionID) const
{
    const auto found = m_delegates.find(connectionID);
    return found != m_delegates.end() ? found->second : nullptr;
}

// The pointer is good only until m_listeners changes. Listeners not yet begun share id 0, so 0
// identifies none of them.
CConnectionManager::SListener* CConnectionManager::FindListener(uint64_t listenerID)
{
    for (SListener& listener : m_listeners)
        if (listener.handle.id == listenerID)
            return &listener;
    return nullptr;
}

eDisconnectReason CConnectionManager::GetDisconnectReason(uint64_t connectionID) const
{
    const std::lock_guard lock(m_connectionsLock);
    const CConnection* const connection = m_connections.FindConnection(connectionID);
    return connection ? connection->disconnectReason : eDisconnectReason::NoReason;
}

void CConnectionManager::SetDisconnectReason(uint64_t connectionID, eDisconnectReason reason)
{
    const std::lock_guard lock(m_connectionsLock);
    if (CConnection* const connection = m_connections.FindConnection(connectionID))
        connection->disconnectReason = reason;
}

// Leaves host untouched when the connection is unknown.
bool CConnectionManager::GetConnectionHost(SNetworkHost& host, uint64_t connectionID) const
{
    const std::lock_guard lock(m_connectionsLock);
    const CConnection* const connection = m_connections.FindConnection(connectionID);
    if (connection)
        host = connection->remoteHost;
    return connection;
}

bool CConnectionManager::IsClosingUdpConnection(uint64_t connectionID) const
{
    const std::lock_guard lock(m_connectionsLock);
    const CConnection* const connection = m_connections.FindConnection(connectionID);
    return connection && connection->IsUDP() && connection->IsClosing();
}

void CConnectionManager::WriteConnectionLog(uint64_t connectionID, const std::string& message) const
{
    // Keeps its default value for an unknown connection, so the line is written even then.
    SNetworkHost host;
    GetConnectionHost(host, connectionID);
    CLogger::GetInstance().PrintTimestamped("(%llu : %s) %s", connectionID, host.host, message);
}
