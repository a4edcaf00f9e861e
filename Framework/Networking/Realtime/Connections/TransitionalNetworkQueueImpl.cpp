/*
 * Runs a network queue over a connection that may be replaced while the queue lives. Reports from
 * the network thread change only m_link, under its mutex, and mark it fresh. The main thread
 * notices that in RestartIfFresh, before it handles a message or advances the ping timer, and
 * resets the timers that belong to it alone. Latency tests are consumed here, and other messages
 * go to the received list.
 */
#include "Framework/Networking/Realtime/Connections/TransitionalNetworkQueueImpl.h"

#include "Framework/Networking/Realtime/Connections/ConnectionManager.h"
#include "Framework/Networking/Realtime/LatencyMessages.h"
#include "Framework/Utilities/Assert.h"

#include <utility>

CTransitionalNetworkQueueImpl::CTransitionalNetworkQueueImpl(std::shared_ptr<CConnectionManager> manager,
                                                             const SNetworkQueueSettings& settings,
                                                             std::function<uint64_t()> clock)
    : CNetworkQueueImpl(settings), m_manager(std::move(manager)), m_clock(std::move(clock))
{
}

CTransitionalNetworkQueueImpl::~CTransitionalNetworkQueueImpl()
{
    // Set before the close, because End asks the manager for the reason when a close is reported.
    m_manager->SetDisconnectReason(GetLink().connectionID, eDisconnectReason::NoReason);
    m_manager->CloseConnectionBySession(m_sessionID);
    Unbind();
}

CTransitionalNetworkQueueImpl::SLink CTransitionalNetworkQueueImpl::GetLink() const
{
    const std::lock_guard lock(m_linkMutex);
    // Returns a copy, so callers see fields that belong together and can call the manager without
    // holding the mutex.
    return m_link;
}

void CTransitionalNetworkQueueImpl::Disconnect()
{
    m_receiveTimer = 0.0f;
    std::unique_lock lock(m_linkMutex);
    // Set before the close, so IsConnected is false at once. It also makes ConnectionOpened turn
    // away a different connection that is reported later.
    m_link.status = eConnectionStatus::Disconnected;
    const uint64_t connectionID = m_link.connectionID;
    lock.unlock();
    m_manager->CloseConnection(connectionID);
}

void CTransitionalNetworkQueueImpl::Open(uint64_t connectionID)
{
    SNetworkHost host;
    // Asked before the mutex is taken, since this calls the manager.
    m_manager->GetConnectionHost(host, connectionID);
    const std::lock_guard lock(m_linkMutex);
    m_link.connectionID = connectionID;
    m_link.status = eConnectionStatus::Connected;
    m_link.host = std::move(host);
    m_link.fresh = true;
}

void CTransitionalNetworkQueueImpl::End(uint64_t connectionID, eConnectionStatus status)
{
    const char* const reason = GetDisconnectReasonName(m_manager->GetDisconnectReason(connectionID));
    const std::lock_guard lock(m_linkMutex);
    // The late end of a replaced connection must not mark its successor as down: once the link has
    // moved from 5 to 8, a close of 5 leaves the status alone. The reason is stored in either
    // case.
    if (connectionID == m_link.connectionID)
        m_link.status = status;
    m_link.disconnectReason = reason;
}

void CTransitionalNetworkQueueImpl::ConnectionOpened(uint64_t connectionID)
{
    const SLink former = GetLink();
    // A different connection may take over only while the link is connected. A new queue is not,
    // so its first connection has to come through ConnectionAccepted.
    if (connectionID != former.connectionID && former.status != eConnectionStatus::Connected)
        return;
    // The link moves to the new connection before the former is closed, so that the former's close
    // no longer matches in End.
    Open(connectionID);
    if (connectionID != former.connectionID)
        m_manager->CloseConnection(former.connectionID);
}

void CTransitionalNetworkQueueImpl::ConnectionAccepted(uint64_t connectionID)
{
    {
        // Cleared before Open marks the link fresh; otherwise the main thread could restart its
        // timers with the flag of an earlier reconnect.
        const std::lock_guard lock(m_linkMutex);
        m_link.reconnected = false;
    }
    Open(connectionID);
}

void CTransitionalNetworkQueueImpl::ConnectionReconnected(uint64_t connectionID, const std::string&)
{
    {
        const std::lock_guard lock(m_linkMutex);
        // Set before the link becomes fresh, because RestartIfFresh chooses the ping delay by it.
        m_link.reconnected = true;
    }
    ConnectionOpened(connectionID);
}

void CTransitionalNetworkQueueImpl::ConnectionFailed(uint64_t connectionID)
{
    End(connectionID, eConnectionStatus::ConnectionFailed);
}

void CTransitionalNetworkQueueImpl::ConnectionClosed(uint64_t connectionID)
{
    End(connectionID, eConnectionStatus::Disconnected);
}

void CTransitionalNetworkQueueImpl::RestartIfFresh()
{
    // Tests that waited out the break would count it as their way.
    constexpr float c_pingDelayAfterReconnect = 6.0f;

    const std::lock_guard lock(m_linkMutex);
    // The exchange makes the restart happen once for each opening, however many messages or frames
    // follow.
    if (!std::exchange(m_link.fresh, false))
        return;
    m_receiveTimer = 0.0f;
    // With 0, the first AdvancePingTimer only takes the timer below zero, for example to -0.016,
    // and the next call sends the test.
    m_pingTimer = m_link.reconnected ? c_pingDelayAfterReconnect : 0.0f;
    m_lastPingTime = 0; // the peer may be another, with another clock
    m_ping.ForgetReport();
}

bool CTransitionalNetworkQueueImpl::MessageReceived(uint64_t connectionID, const CNetworkMessage& message)
{
    // Must come before the message is handled, or a later restart would wipe the ping time just
    // taken from it.
    RestartIfFresh();
    const SLink link = GetLink();
    if (!QZAssert(connectionID == link.connectionID, "Received message from an unexpected connection handle"))
        return true;

    m_receiveTimer = 0.0f;
    if (LegacyNet::CLatencyTestMessage test; test.Deserialize(message))
    {
        // Until our own next test goes out, tests from the peer may have waited through the break,
        // so their stamps are not used.
        if (link.reconnected)
            return true;
        // 0 means that the peer has no ping time to report yet.
        if (test.GetLastPingTime() != 0)
            m_ping.TakeReport(test.GetLastPingTime());
        // Kept for our next test, which carries it back to the peer.
        m_lastPingTime = static_cast<uint32_t>(m_ping.TakeStamp(test.GetSendTime(), m_clock()));
        return true;
    }

    // Unlike a test, a report is also passed on to the received list.
    if (LegacyNet::CLatencyReportMessage report; report.Deserialize(message))
        m_ping.TakeReport(report.GetPingTime());
    m_receivedList.push_back(message);
    return true;
}

bool CTransitionalNetworkQueueImpl::SendToConnection(const CNetworkMessage& message)
{
    return SendMessage(GetLink().connectionID, message);
}

void CTransitionalNetworkQueueImpl::AdvancePingTimer(float frameTime)
{
    RestartIfFresh();
    if (m_pingTimer >= 0.0f)
    {
        m_pingTimer -= frameTime;
        return;
    }
    m_pingTimer = m_settings.pingInterval;
    // The last argument is the report for the peer's latest test; 0 if there has been none since
    // the restart.
    Send(LegacyNet::CLatencyTestMessage(m_clock(), 0, m_lastPingTime));
    // Locked only after the send, because SendToConnection takes the same mutex through GetLink
    // and it is not recursive. From here on the peer's tests count again.
    const std::lock_guard lock(m_linkMutex);
    m_link.reconnected = false;
}

void CTransitionalNetworkQueueImpl::LogReceiveTimeout()
{
    m_manager->LogConnection(GetLink().connectionID,
                             "Receive timer expired (local dead-man switch) - disconnecting network queue");
}
