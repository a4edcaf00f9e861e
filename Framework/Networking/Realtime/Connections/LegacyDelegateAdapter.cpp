/*
 * Lets a legacy delegate use the connection manager. Status reports are stored under a mutex and
 * passed on by DeliverReports, and messages sent before a connection is up wait in m_waiting until
 * its first report is delivered.
 */
#include "Framework/Networking/Realtime/Connections/LegacyDelegateAdapter.h"

#include "Framework/Networking/Realtime/Connections/ConnectionManager.h"
#include "Framework/Utilities/Assert.h"

#include <utility>

CLegacyDelegateAdapter::CLegacyDelegateAdapter(std::shared_ptr<CConnectionManager> manager, LegacyDelegate& delegate)
    : m_manager(std::move(manager)), m_delegate(delegate)
{
}

uint64_t CLegacyDelegateAdapter::Connect(const SNetworkHost& host)
{
    uint64_t connectionID = 0;
    m_manager->Connect(connectionID, this, host, "");
    m_waiting.try_emplace(connectionID);
    return connectionID;
}

void CLegacyDelegateAdapter::Send(uint64_t connectionID, const CNetworkMessage& message)
{
    if (const auto waiting = m_waiting.find(connectionID); waiting != m_waiting.end())
        waiting->second.push_back(message);
    else
        SendMessage(connectionID, message);
}

void CLegacyDelegateAdapter::Disconnect(uint64_t connectionID)
{
    m_manager->CloseConnection(connectionID);
}

void CLegacyDelegateAdapter::SetConnectionDelegate(uint64_t connectionID, ::IConnectionDelegate* successor)
{
    // The old delegate sees the handover as a disconnect, but only if the manager accepted the
    // successor.
    if (m_manager->SetConnectionDelegate(connectionID, successor))
        m_delegate.ConnectionStateChanged_(connectionID, eConnectionStatus::NotConnected);
}

void CLegacyDelegateAdapter::Keep(const SReport& report)
{
    const std::lock_guard lock(m_reportsMutex);
    m_reports.push_back(report);
}

void CLegacyDelegateAdapter::DeliverReports()
{
    std::unique_lock lock(m_reportsMutex);
    const std::vector<SReport> reports = std::exchange(m_reports, {});
    // Unlocked before the delegate is called, so new reports can be kept meanwhile; they wait for
    // the next delivery.
    lock.unlock();

    for (const auto& [connectionID, status] : reports)
    {
        // The entry goes with the first report, whatever its status, and later sends pass straight
        // through. Held messages go out before the delegate is told, so they precede what it sends
        // in reply; without a connection they are dropped.
        if (const auto waiting = m_waiting.extract(connectionID); waiting && status == eConnectionStatus::Connected)
            for (const CNetworkMessage& message : waiting.mapped())
                SendMessage(connectionID, message);
        m_delegate.ConnectionStateChanged_(connectionID, status);
    }
}

void CLegacyDelegateAdapter::ConnectionReconnected(uint64_t, const std::string&)
{
    QZAssert(false, "PWAR doesn't support reconnects");
}

bool CLegacyDelegateAdapter::MessageReceived(uint64_t connectionID, const CNetworkMessage& message)
{
    // Ensures that the delegate hears of a connection before its first message.
    DeliverReports();
    m_delegate.MessageReceived(connectionID, message);
    return true;
}
