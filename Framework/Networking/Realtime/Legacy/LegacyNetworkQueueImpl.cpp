/*
 * Feeds a message queue from the connection manager's callbacks and hands outgoing messages back
 * to that manager. A state report leaves the connection's ID and status here, and later sends and
 * hang-ups go by that ID. Latency tests are answered on the spot and stay out of the received
 * list; other messages go into it. The private overrides for sending, ping timing and logging are
 * reached through the base class, whose receive timer, settings and ping meter they share.
 */
#include "Framework/Networking/Realtime/Legacy/LegacyNetworkQueueImpl.h"

#include "Framework/Console/ConsoleVariable.h"
#include "Framework/Networking/Realtime/LatencyMessages.h"
#include "Platform/clock.h"

#include <ctime>

namespace
{
ConsoleVariable s_queueLogging("network.queue.logging", "Flag if the network queue logs each message it receives", "0");

// Fractions of a second are cut off: 1999 ms becomes second 1. The text has 19 characters, so it
// fits the buffer, and strftime's return value gives the string its length.
std::string FormatLocalTime()
{
    const auto now = static_cast<std::time_t>(GetWallClockMilliseconds() / 1000);
    std::tm local = {};
    localtime_r(&now, &local);
    char text[32];
    return std::string(text, std::strftime(text, sizeof(text), "%d-%m-%Y %I:%M:%S", &local));
}
} // namespace

CLegacyNetworkQueueImpl::CLegacyNetworkQueueImpl(const SNetworkQueueSettings& settings, std::function<uint64_t()> clock)
    : CNetworkQueueImpl(settings), m_clock(std::move(clock))
{
}

CLegacyNetworkQueueImpl::~CLegacyNetworkQueueImpl()
{
    Disconnect();
}

// Without a manager only the queue's own state is reset. The ID is kept, so a later report about
// the same connection does not count as a change of partner.
void CLegacyNetworkQueueImpl::Disconnect()
{
    if (CLegacyNetConnectionManager* const manager = CLegacyNetConnectionManager::GetInstance())
        manager->Disconnect(m_connectionID);
    m_status = eConnectionStatus::NotConnected;
    m_receiveTimer = 0.0f;
}

void CLegacyNetworkQueueImpl::ConnectionStateChanged(uint64_t connectionID, eConnectionStatus status)
{
    CLegacyNetConnectionManager::LogConnection(m_connectionID, "Old status was '%s'",
                                               GetConnectionStatusName(m_status));
    CLegacyNetConnectionManager::LogConnection(connectionID, "New status is '%s'", GetConnectionStatusName(status));
    // This must come before the new ID is stored. A ping report belongs to the connection it came
    // over, and a mere change of status must not lose it.
    if (connectionID != m_connectionID)
        m_ping.ForgetReport();
    m_connectionID = connectionID;
    m_status = status;

    const CLegacyNetConnectionManager* const manager = CLegacyNetConnectionManager::GetInstance();
    if (status == eConnectionStatus::Connected)
        m_connectedHost = manager ? manager->GetHost(connectionID) : SNetworkHost();
    else if (status == eConnectionStatus::Disconnected)
    {
        // The table erases a connection only after this report, so its text can still be fetched
        // here.
        m_disconnectReason = manager ? manager->GetStatusText(connectionID) : std::string();
        m_receiveTimer = 0.0f;
    }
}

void CLegacyNetworkQueueImpl::MessageReceived(uint64_t connectionID, const CNetworkMessage& message)
{
    m_receiveTimer = 0.0f;
    if (LegacyNet::CLatencyTestMessage test; test.Deserialize(message))
    {
        // A transitional queue sends no reports, but puts them into its tests.
        if (test.GetLastPingTime() != 0)
            m_ping.TakeReport(test.GetLastPingTime());
        const uint64_t difference = m_ping.TakeStamp(test.GetSendTime(), m_clock());
        if (s_queueLogging.GetInt())
            CLegacyNetConnectionManager::LogConnection(connectionID, "Ping: %u", static_cast<uint32_t>(difference));
        Send(LegacyNet::CLatencyReportMessage(difference));
        return;
    }

    // Unlike a test, a report goes on to the received list after its ping time is taken.
    if (LegacyNet::CLatencyReportMessage report; report.Deserialize(message))
        m_ping.TakeReport(report.GetPingTime());
    m_receivedList.push_back(message);
    if (s_queueLogging.GetInt())
        CLegacyNetConnectionManager::LogConnection(connectionID, "Reset receive timer");
}

bool CLegacyNetworkQueueImpl::SendToConnection(const CNetworkMessage& message)
{
    CLegacyNetConnectionManager* const manager = CLegacyNetConnectionManager::GetInstance();
    return manager && manager->Send(m_connectionID, message);
}

void CLegacyNetworkQueueImpl::AdvancePingTimer(float frameTime)
{
    // The test leaves on the call after the interval is reached: with an interval of 2 s and
    // frames of 0.5 s, four calls fill the timer and the fifth sends.
    if (m_pingTimer < m_settings.pingInterval)
    {
        m_pingTimer += frameTime;
        return;
    }
    // The zeros leave the last ping time at 0, which MessageReceived reads as "no report inside".
    Send(LegacyNet::CLatencyTestMessage(m_clock(), 0, 0));
    m_pingTimer = 0.0f;
}

void CLegacyNetworkQueueImpl::LogReceiveTimeout()
{
    CLegacyNetConnectionManager::LogConnection(
        m_connectionID, "~~ Receive timer expired at %s (local dead-man switch) - disconnecting network queue",
        FormatLocalTime());
}

void CLegacyNetworkQueueImpl::LogReachabilityChange(eNetworkReachability from, eNetworkReachability to)
{
    CLegacyNetConnectionManager::LogConnection(m_connectionID,
                                               "Disconnecting due to reachability change (%s became %s)",
                                               GetReachabilityName(from), GetReachabilityName(to));
}
