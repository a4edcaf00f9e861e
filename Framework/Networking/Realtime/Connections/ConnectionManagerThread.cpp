/*
 * Runs the network thread and the periodic work on it. Three timers on the TCP transport drive it:
 * one removes garbage, one sends and updates delegates, and one carries out pending connects,
 * listens and scheduled operations. Each timer's work holds the connections lock, and other code
 * leaves its requests in lists that the next pass empties. A stop request is handled in the same
 * passes, which give outgoing data a limited time before everything is closed and the loop ends.
 */
#include "Framework/Networking/Realtime/Connections/ConnectionManager.h"

#include "Framework/Networking/Realtime/Connections/NetworkConfig.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Core.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/system_info.h"

#include <utility>

namespace
{

// Seconds.
constexpr float c_passPeriod = 0.0125f;
constexpr float c_garbagePeriod = 1.0f;
// The longest that a stop waits for m_sending to become empty.
constexpr float c_shutdownGrace = 1.0f;

} // namespace

// While the thread runs, only it may call this; before and after, any thread may. The mutex is
// recursive, so a method that holds the lock can call another that takes it again.
std::unique_lock<std::recursive_mutex> CConnectionManager::LockOnNetworkThread()
{
    QZAssert(!m_running || IsNetworkThread(), "Unsafe access to network thread method");
    return std::unique_lock(m_connectionsLock);
}

void CConnectionManager::_NetworkThread()
{
    SetThreadName("Network Transport");
    CCore::SetThreadID(THREAD_NETWORK_TRANSPORT);
    m_threadID = std::this_thread::get_id();

    m_timers = {m_tcp.StartTimer(c_garbagePeriod, [this] { _NetworkThread_CleanGarbage(); }),
                m_tcp.StartTimer(c_passPeriod, [this] { _NetworkThread_UpdateDelegates(); }),
                m_tcp.StartTimer(c_passPeriod, [this] { _NetworkThread_RunAsyncOps(); })};
    // An exception that left the thread's function would terminate the process, so it is logged
    // and ends just the loop.
    try
    {
        m_tcp.Run();
    }
    catch (const std::exception& error)
    {
        QZLog("The network thread ends: %s", error.what());
    }

    // From here on LockOnNetworkThread accepts other threads, so this comes after the loop has
    // ended.
    m_running = false;
    m_threadID = std::thread::id();
    CCore::ClearThreadID();
}

void CConnectionManager::_NetworkThread_RunAsyncOps()
{
    const auto lock = LockOnNetworkThread();
    _NetworkThread_ProcessPendingConnections();
    _NetworkThread_ProcessPendingListeners();
    _NetworkThread_RunScheduledOperations();
    // Checked last, so that requests made before the stop still get their turn in this pass.
    if (m_stopRequested)
        _NetworkThread_StopWhenDone();
}

void CConnectionManager::_NetworkThread_ProcessPendingConnections()
{
    // First, so that the old socket of a reconnect no longer writes into the connection's ring.
    if (!m_pendingConnections.empty())
        _NetworkThread_DeleteClosed();

    // The list is emptied before the first Connect, so an id that is added meanwhile waits for the
    // next pass.
    for (const uint64_t id : std::exchange(m_pendingConnections, {}))
    {
        const CConnection* const connection = m_connections.FindConnection(id);
        if (!QZAssert(connection, "Error - invalid connection in pending connections list"))
            continue;
        GetTransport(connection->IsUDP())
            .Connect(id, connection->remoteHost,
                     std::bind_front(&CConnectionManager::_NetworkThread_ConnectCB, this, connection->IsUDP()));
    }
}

// A handle id of 0 marks a listener that has not been opened yet. The id from Listen is stored at
// once, since the listen and accept callbacks find the listener by it.
void CConnectionManager::_NetworkThread_ProcessPendingListeners()
{
    for (SListener& listener : m_listeners)
    {
        if (listener.handle.id != 0)
            continue;
        const auto onListen = std::bind_front(&CConnectionManager::_NetworkThread_ListenCB, this, listener.udp);
        const auto onAccept = std::bind_front(&CConnectionManager::_NetworkThread_AcceptCB, this, listener.udp);
        const uint64_t id = GetTransport(listener.udp).Listen(listener.localHost, onListen, onAccept);
        if (FindListener(id))
            QZLog("ERROR: Listener ID clash (handle %llu already in map)", id);
        else
            listener.handle.id = id;
    }
    // What still has 0 got no usable id and is dropped rather than tried again in every pass.
    std::erase_if(m_listeners, [](const SListener& listener) { return listener.handle.id == 0; });
}

void CConnectionManager::_NetworkThread_RunScheduledOperations()
{
    std::list<SScheduledOperation> operations = std::exchange(m_scheduledOperations, {}); // they may add others
    operations.remove_if(
        [](SScheduledOperation& operation)
        {
            // Time is counted in passes, not measured. A repeated operation with a period of 0.03
            // goes 0.0175, 0.005, -0.0075 and runs on every third pass, that is every 0.0375
            // seconds, because the overshoot is not carried over.
            operation.remaining -= c_passPeriod;
            if (operation.remaining > 0.0f)
                return false;
            operation.callback();
            operation.remaining = operation.period;
            return !operation.repeat;
        });
    // Puts the operations that remain back in front of those that the callbacks have added.
    m_scheduledOperations.splice(m_scheduledOperations.begin(), operations);
}

void CConnectionManager::_NetworkThread_UpdateDelegates()
{
    const auto lock = LockOnNetworkThread();
    _NetworkThread_UpdateTrackedSendingDelegates();
    if (m_updateDelegatesOnNetworkThread)
        UpdateDelegates();
}

void CConnectionManager::_NetworkThread_UpdateTrackedSendingDelegates()
{
    // Only this loop removes entries, so what a delegate does in a report leaves the iterator valid.
    for (auto entry = m_sending.begin(); entry != m_sending.end();)
    {
        CConnection* const connection = FindLiveConnection(entry->first);
        // A connection that has no socket loses its entry; the connect callback makes a new one
        // when the socket arrives. The order of the tests also ensures that the send below finds a
        // last socket.
        const bool keep = connection && !connection->transportConnections.empty() &&
                          _NetworkThread_Send(*connection, *FindDelegate(entry->first), entry->second);
        entry = keep ? std::next(entry) : m_sending.erase(entry);
    }
}

// Returns whether the connection needs the next pass too.
bool CConnectionManager::_NetworkThread_Send(CConnection& connection, IConnectionDelegate& delegate, SSending& sending)
{
    // One write at a time for each connection. Every pass that finds it unfinished counts as an
    // attempt, and the write callback sets the count back. With a limit of 80, the 81st such pass
    // condemns the connection, after about a second.
    if (sending.writeInFlight)
    {
        const int32_t limit =
            m_config ? m_config->GetMaxFailedSendAttempts() : CNetworkConfig::SValues().maxFailedSendAttempts;
        if (++sending.attempts > limit)
            CondemnFor(eDisconnectReason::Saturated, connection, &delegate);
        return !connection.garbage;
    }

    delegate.GetMessageQueue().FlushSendQueueToConnection(&connection);
    if (connection.IsV2() && connection.IsUDP())
        connection.Update(c_passPeriod);
    // Checked after the flush and the update, since either may change the state, and before a
    // write is started on a connection that has ended.
    if (CondemnIfHungUp(connection))
        return false;
    // A UDP connection with an empty ring stays tracked while it has something pending, for
    // without its entry the calls to Update above would end too.
    if (connection.outgoing.GetLength() == 0)
        return connection.IsUDP() && connection.HasPendingSend();

    if (connection.transportConnections.back().id != connection.GetID())
    {
        QZLog("## Connection Manager - ERROR! The last transport connection is not the current one");
        return false;
    }
    // Set before the call, so that it cannot overwrite the reset that the write callback makes in
    // this same entry.
    sending.writeInFlight = true;
    GetTransport(connection.IsUDP())
        .Write(connection.transportConnections.back(), &connection.outgoing,
               std::bind_front(&CConnectionManager::_NetworkThread_WriteCB, this));
    return true;
}

void CConnectionManager::_NetworkThread_DeleteClosed()
{
    for (const bool udp : {false, true})
    {
        const SCloseList closed = std::exchange(GetCloseList(udp), {});
        for (const Transport::Connection& handle : closed.connections)
            GetTransport(udp).DeleteConnection(handle);
        for (const Transport::Listener& handle : closed.listeners)
            GetTransport(udp).DeleteListener(handle);
    }
}

void CConnectionManager::_NetworkThread_CleanGarbage()
{
    const auto lock = LockOnNetworkThread();
    _NetworkThread_DeleteClosed();
    // GetAll returns a copy of the list, so connections can be removed while it is walked.
    for (const CConnection* const connection : m_connections.GetAll())
    {
        if (!connection->garbage)
            continue;
        // The sockets go first, because they read into and write from rings that are destroyed
        // with the connection.
        for (const Transport::Connection& handle : connection->transportConnections)
            GetTransport(connection->IsUDP()).DeleteConnection(handle);
        m_connections.RemoveConnection(connection);
    }
}

// Runs on every pass after a stop request. The first call starts the grace timer; the rest of the
// work waits until nothing is being sent or the grace is over.
void CConnectionManager::_NetworkThread_StopWhenDone()
{
    if (!m_tcp.IsTimerRunning(m_graceTimer))
        m_graceTimer = m_tcp.StartTimer(c_shutdownGrace, [this] { m_graceIsOver = true; });
    if (!m_sending.empty() && !m_graceIsOver)
        return;

    for (CConnection* const connection : m_connections.GetAll())
        Condemn(*connection, FindDelegate(connection->GetID()));
    for (const SListener& listener : std::exchange(m_listeners, {}))
        GetCloseList(listener.udp).listeners.push_back(listener.handle);
    // Called directly, because the garbage timer is stopped next and would not collect what was
    // just condemned.
    _NetworkThread_CleanGarbage();

    for (Transport::Timer& timer : m_timers)
        m_tcp.StopTimer(timer);
    m_tcp.StopTimer(m_graceTimer);
    m_tcp.StopTimeoutTimer();
    m_udp.StopTimeoutTimer();
    m_tcp.Stop(); // a connect that nobody answers would keep the loop busy for minutes
}
