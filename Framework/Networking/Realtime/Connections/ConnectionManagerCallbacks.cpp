/*
 * Handles what the TCP and UDP transports report about connecting, listening, accepting, reading
 * and writing. Each callback takes the connections lock and finds its connection or listener by
 * the handle's id. Without V2 a connection is ready as soon as it has a socket; with V2 it is
 * ready when a read turns its state to Active, and both ways end in ReportReady. A connection that
 * is finished is condemned, which marks it as garbage and leaves its removal to a later pass, so
 * references to it stay valid for the rest of a callback.
 */
#include "Framework/Networking/Realtime/Connections/ConnectionManager.h"

#include "Framework/Utilities/Logger.h"

#include <utility>

namespace
{

// A socket that was closed goes on reporting until it is deleted.
bool IsCurrentSocket(const CConnection& connection, const Transport::Connection& handle)
{
    // A reconnect adds a socket under the same connection id, so the id cannot tell the old socket
    // from the new. The last handle in the list is the one in use.
    return !connection.transportConnections.empty() && connection.transportConnections.back().IsSameSocket(handle);
}

// The transport reports bytes while the ring holds packets, so the count is used up packet by
// packet. With packets of 10, 20 and 30 bytes and 30 written, the first two go and the third
// stays, for 30 is more than the 0 left.
void RemoveWrittenPackets(PacketRing& ring, size_t written)
{
    for (std::vector<unsigned char> packet; ring.Peek(0, &packet, 1) && packet.size() <= written; ring.Discard(1))
        written -= packet.size();
}

} // namespace

void CConnectionManager::_NetworkThread_ConnectCB(bool udp, const Transport::Error& error,
                                                  const Transport::Connection& handle)
{
    const auto lock = LockOnNetworkThread();
    CConnection* const connection = FindLiveConnection(handle.id);
    const bool awaited = connection && std::exchange(connection->awaitsSocket, false);
    // A socket that arrives for a connection which is gone or no longer waits for one is deleted
    // at once, since it enters no connection's list and the garbage pass would not find it.
    if ((!awaited || error.failed) && !handle.record.expired())
        GetTransport(udp).DeleteConnection(handle);
    if (!awaited)
        return;

    IConnectionDelegate& delegate = *FindDelegate(handle.id);
    if (error.failed)
    {
        QZLog("Error establishing connection: %s", error.message);
        return ReportFailure(*connection, delegate);
    }

    connection->incoming.Clear(); // half a frame from a former socket
    if (!connection->IsV2())
        connection->reconnectPending = false;
    // The flag stays set after the handshake is sent. ReportReady clears it when the state turns
    // Active, and by it tells a reconnect from a new connection.
    if (connection->reconnectPending)
    {
        connection->outgoing.Clear(); // the handshake has to be the first packet
        connection->SendReconnectHandshake();
    }
    StartReading(*connection, handle);
    // The send pass visits just the connections in this map, so a fresh entry gets the waiting
    // packets written.
    m_sending[handle.id] = {};
    if (!connection->IsV2())
        ReportReady(*connection, delegate);
}

// The handle has to be in the list before reading starts, because the read callback ignores a
// socket that is not the last one there. The transport reads straight into the connection's ring,
// so the connection must outlive the socket.
void CConnectionManager::StartReading(CConnection& connection, const Transport::Connection& handle)
{
    connection.transportConnections.push_back(handle);
    GetTransport(connection.IsUDP())
        .Read(handle, &connection.incoming, std::bind_front(&CConnectionManager::_NetworkThread_ReadCB, this));
}

void CConnectionManager::ReportFailure(CConnection& connection, IConnectionDelegate& delegate)
{
    connection.disconnectReason = eDisconnectReason::CouldNotEstablish;
    // A session survives a reconnect that fails: its delegate may try again.
    if (!std::exchange(connection.reconnectPending, false))
    {
        delegate.RemoveQueues(connection.GetID());
        Condemn(connection);
    }
    delegate.ConnectionFailed_(connection.GetID());
}

// Called directly for a connection without V2, and from the read callback for V2. A reconnect
// keeps the queues it had; a new connection gets its own before the delegate hears of it.
void CConnectionManager::ReportReady(CConnection& connection, IConnectionDelegate& delegate)
{
    const uint64_t id = connection.GetID();
    TrackSendingDelegate(id, &delegate);
    if (std::exchange(connection.reconnectPending, false))
        return delegate.ConnectionReconnected_(id, connection.GetSessionID());

    if (connection.GetPreviousID() == 0) // else it has those of the adopted connection
        delegate.AddQueues(id);
    if (connection.IsServer())
        delegate.ConnectionAccepted_(id);
    else
        delegate.ConnectionOpened_(id);
}

void CConnectionManager::_NetworkThread_ListenCB(bool udp, const Transport::Error& error,
                                                 const Transport::Listener& handle)
{
    const auto lock = LockOnNetworkThread();
    if (error.failed)
        QZLog("Listener error (%llu): %s", handle.id, error.message);
    else if (SListener* const listener = FindListener(handle.id))
        listener->handle = handle;
    else
    {
        QZLog("ERROR! Got ListenCB for invalid listener %llu", handle.id);
        // No listener will hold this handle, so the close list has to see to its deletion.
        GetCloseList(udp).listeners.push_back(handle);
    }
}

void CConnectionManager::_NetworkThread_AcceptCB(bool udp, const Transport::Error& error,
                                                 const Transport::Listener& listenerHandle,
                                                 const Transport::Connection& handle, const SNetworkHost& peer)
{
    const auto lock = LockOnNetworkThread();
    if (error.failed)
        return QZLog("Error accepting connection: %s", error.message);

    const SListener* const listener = FindListener(listenerHandle.id);
    const eRealtimeProtocol protocol = listener ? listener->protocol : eRealtimeProtocol::QZMultiV2;
    m_connections.AddConnection(std::make_unique<CConnection>(/*server=*/true, udp, protocol, "", handle.id));
    CConnection& connection = *m_connections.FindConnection(handle.id);
    connection.remoteHost = peer;
    // Done even when there is no listener: it puts the socket into the connection's list, from
    // which the garbage pass deletes it once the connection is condemned.
    StartReading(connection, handle);
    if (!listener)
    {
        QZLog("## Connection Manager - Accepted connection %llu, but no delegate is mapped to listener", handle.id);
        return CondemnFor(eDisconnectReason::CouldNotAccept, connection);
    }

    m_delegates[handle.id] = listener->delegate;
    if (!connection.IsV2())
        ReportReady(connection, *listener->delegate);
}

void CConnectionManager::_NetworkThread_ReadCB(const Transport::Error& error, const Transport::Connection& handle)
{
    const auto lock = LockOnNetworkThread();
    CConnection* const connection = m_connections.FindConnection(handle.id);
    if (!connection)
        return QZLog("ERROR: CONNECTION WAS NULL IN READ CALLBACK - error: %s", error.message);
    if (connection->garbage || !IsCurrentSocket(*connection, handle))
        return;
    if (error.failed)
    {
        QZLog("Error in read callback: %s", error.message);
        connection->disconnectReason = eDisconnectReason::ReadError;
        return CloseBrokenConnection(*connection);
    }

    using eState = CConnection::eState;
    IConnectionDelegate& delegate = *FindDelegate(handle.id);
    // Receive can change the state. Comparing it with the earlier one makes the connection ready
    // once, on the read that turns it Active, and not on each later read.
    const eState stateBefore = connection->GetState();
    const CConnection::eReceiveResult result = connection->Receive(delegate.GetMessageQueue());
    if (result & CConnection::RECEIVED_MESSAGES)
        TrackReceivingDelegate(handle.id, &delegate);
    if (result & CConnection::RECEIVED_NEEDS_FLUSH)
        TrackSendingDelegate(handle.id, &delegate);

    if (connection->GetState() == eState::WaitAdopt)
        AdoptSession(*connection);
    else if (connection->GetState() == eState::Active && stateBefore != eState::Active)
        ReportReady(*connection, delegate);
    else
        CondemnIfHungUp(*connection);
}

// Lets a new connection continue the session of an earlier one. If connection 7 continues
// connection 3, the delegate of 3 replaces the one that the listener gave to 7, the queues move
// from id 3 to id 7, and 3 is condemned. If no connection fits or Adopt refuses, the new one is
// condemned instead.
void CConnectionManager::AdoptSession(CConnection& connection)
{
    CConnection* const earlier = m_connections.FindOtherWithSessionID(&connection);
    if (!earlier || !connection.Adopt(earlier))
        return CondemnFor(eDisconnectReason::Local, connection);

    // The session may have been handed on since the listener's delegate accepted it.
    IConnectionDelegate* const delegate = FindDelegate(earlier->GetID());
    if (!delegate)
    {
        QZLog("## Connection Manager - ERROR! Reconnected, but previous connection has no delegate. Making connection "
              "%llugarbage.",
              connection.GetID());
        Condemn(*earlier);
        return Condemn(connection);
    }
    m_delegates[connection.GetID()] = delegate;
    delegate->AdoptQueues(earlier->GetID(), connection.GetID());
    TrackReceivingDelegate(connection.GetID(), delegate); // messages that it has not been given yet
    Condemn(*earlier, delegate);
}

void CConnectionManager::_NetworkThread_WriteCB(const Transport::Error& error, const Transport::Connection& handle,
                                                uint32_t written)
{
    const auto lock = LockOnNetworkThread();
    CConnection* const connection = m_connections.FindConnection(handle.id);
    if (!connection)
        return LogConnection(handle.id, "Received write callback on null connection");
    if (connection->garbage)
        return LogConnection(handle.id, "Received write callback on garbage connection");
    if (!IsCurrentSocket(*connection, handle))
        return;

    // Resets the write in flight and the count of attempts, so the next pass may write again.
    m_sending[handle.id] = {};
    if (error.failed)
    {
        QZLog("ERROR: Write error on connection %llu: %s", handle.id, error.message);
        if (connection->IsUDP())
            connection->outgoing.Clear();
        return CloseBrokenConnection(*connection);
    }
    // Packets leave the ring only now, because the transport was given the ring itself to write
    // from.
    RemoveWrittenPackets(connection->outgoing, written);
    // The acknowledgement of the peer's hang-up is the last packet in the ring.
    if (connection->GetState() == CConnection::eState::WaitSendHangupAck && connection->outgoing.GetLength() == 0)
        Condemn(*connection, FindDelegate(handle.id));
}

// The first failure takes the ordinary way through CloseConnection; a failure while closing ends
// the connection at once.
void CConnectionManager::CloseBrokenConnection(CConnection& connection)
{
    // A hang-up that can no longer be answered would be repeated for ever.
    if (connection.IsClosing())
        Condemn(connection, FindDelegate(connection.GetID()));
    else
        CloseConnection(connection.GetID());
}

// True tells the caller that the connection is condemned and must not be written to. The reason is
// set before Condemn, and just for saturation; otherwise the one already there stands.
bool CConnectionManager::CondemnIfHungUp(CConnection& connection)
{
    if (!connection.IsHungUp())
        return false;
    if (connection.GetState() == CConnection::eState::HungUpSaturated)
        connection.disconnectReason = eDisconnectReason::Saturated;
    Condemn(connection, FindDelegate(connection.GetID()));
    return true;
}
