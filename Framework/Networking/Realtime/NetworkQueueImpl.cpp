/*
 * Keeps waiting and received messages in two lists and drives one connection: Update hands waiting
 * messages to the derived class, then runs its ping timer and the receive timer, which disconnects
 * once it reaches the limit. A disconnect leaves both lists as they are; ClearLists empties them.
 */
#include "Framework/Networking/Realtime/NetworkQueueImpl.h"

#include "Framework/Utilities/GameTime.h"

#include <algorithm>
#include <utility>

CNetworkQueueImpl::CNetworkQueueImpl(const SNetworkQueueSettings& settings)
    : m_settings(settings), m_ping(settings.receiveTimeout)
{
}

bool CNetworkQueueImpl::PopReceivedMessage(CNetworkMessage& message)
{
    // Messages left from a lost connection stay listed, but are given out only while there is a
    // connection.
    if (m_receivedList.empty() || !IsConnected())
        return false;
    message = m_receivedList.front();
    m_receivedList.pop_front();
    return true;
}

void CNetworkQueueImpl::ClearLists()
{
    m_sendList.clear();
    m_receivedList.clear();
    m_ping.ClearSamples();
}

void CNetworkQueueImpl::Update(uint32_t frameNumber)
{
    // Further calls in the same frame do nothing, so its time is counted once.
    if (std::exchange(m_lastUpdateFrame, frameNumber) == frameNumber)
        return;

    // A refused message stays in front, which keeps the order.
    while (!m_sendList.empty() && IsConnected() && SendToConnection(m_sendList.front()))
        m_sendList.pop_front();
    if (!IsConnected())
        return;
    AdvancePingTimer(g_GameTime.frameTime);
    AdvanceReceiveTimer(g_GameTime.frameTime);
}

void CNetworkQueueImpl::AdvanceReceiveTimer(float frameTime)
{
    // A stall of our own is not the partner's silence.
    constexpr float c_longestCountedFrame = 0.05f;
    if (m_receiveTimer < m_settings.receiveTimeout)
    {
        // A two-second hitch adds 0.05 s.
        m_receiveTimer += std::min(frameTime, c_longestCountedFrame);
        return;
    }
    LogReceiveTimeout();
    Disconnect();
    m_receiveTimer = 0.0f;
}

void CNetworkQueueImpl::OnReachabilityChanged(eNetworkReachability reachability)
{
    if (reachability == m_reachability || !m_settings.disconnectOnReachabilityChange || !IsConnected())
        return;
    const eNetworkReachability former = std::exchange(m_reachability, reachability);
    // The first report is only the state to compare later ones with.
    if (former == eNetworkReachability::Unknown)
        return;
    LogReachabilityChange(former, reachability);
    Disconnect();
}
