/*
 * Puts one interface in front of two queue implementations and forwards the game's calls to the
 * one chosen at construction. The choice is final, and the transitional flag is kept beside it
 * because it decides which delegate may be handed out. Bind that delegate to a connection first;
 * after that, regular calls to Update keep the messages moving.
 */
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"

#include "Framework/Networking/Realtime/Connections/TransitionalNetworkQueueImpl.h"
#include "Framework/Networking/Realtime/Legacy/LegacyNetworkQueueImpl.h"
#include "Framework/Utilities/Assert.h"

CLegacyNetworkQueue::CLegacyNetworkQueue(std::shared_ptr<CConnectionManager> connectionManager, float receiveTimeout,
                                         float pingInterval, uint16_t maxMessageSize,
                                         bool disconnectOnReachabilityChange, bool transitional)
    : m_transitional(transitional)
{
    const SNetworkQueueSettings settings = {receiveTimeout, pingInterval, maxMessageSize,
                                            disconnectOnReachabilityChange};
    // Without its manager a transitional queue is one that nobody can connect.
    QZAssert(!transitional || connectionManager,
             "Please specify a connection manager when constructing transitional network queue");
    if (transitional && connectionManager)
        m_impl = std::make_unique<CTransitionalNetworkQueueImpl>(std::move(connectionManager), settings);
    else
        m_impl = std::make_unique<CLegacyNetworkQueueImpl>(settings);
}

// Defined here because the header knows the implementation only by a forward declaration, which is
// not enough to delete it.
CLegacyNetworkQueue::~CLegacyNetworkQueue() = default;

CLegacyNetConnectionManager::IConnectionDelegate* CLegacyNetworkQueue::GetLegacyConnectionDelegate()
{
    QZAssert(!m_transitional, "Can't access transitional net queue as a legacy delegate");
    // Without the flag the constructor can only have made a CLegacyNetworkQueueImpl, so the static
    // cast holds. It cannot be replaced by a plain reinterpretation: the delegate is the second
    // base class, and the conversion adjusts the pointer.
    return m_transitional ? nullptr : static_cast<CLegacyNetworkQueueImpl*>(m_impl.get());
}

// This is the global IConnectionDelegate, not the one nested in the legacy manager. The dynamic
// cast gives null for a legacy implementation, which does not derive from it.
IConnectionDelegate* CLegacyNetworkQueue::GetConnectionDelegate()
{
    return dynamic_cast<IConnectionDelegate*>(m_impl.get());
}

void CLegacyNetworkQueue::Send(const CNetworkMessage& message)
{
    m_impl->Send(message);
}

const std::deque<CNetworkMessage>& CLegacyNetworkQueue::GetSendList() const
{
    return m_impl->GetSendList();
}

bool CLegacyNetworkQueue::PopReceivedMessage(CNetworkMessage& message)
{
    return m_impl->PopReceivedMessage(message);
}

bool CLegacyNetworkQueue::PopPingSample(double& seconds)
{
    return m_impl->PopPingSample(seconds);
}

void CLegacyNetworkQueue::ClearLists()
{
    m_impl->ClearLists();
}

bool CLegacyNetworkQueue::IsConnected() const
{
    return m_impl->IsConnected();
}

SNetworkHost CLegacyNetworkQueue::GetConnectedHost() const
{
    return m_impl->GetConnectedHost();
}

void CLegacyNetworkQueue::Disconnect()
{
    m_impl->Disconnect();
}

void CLegacyNetworkQueue::Update(uint32_t frameNumber)
{
    m_impl->Update(frameNumber);
}

void CLegacyNetworkQueue::OnReachabilityChanged(eNetworkReachability reachability)
{
    m_impl->OnReachabilityChanged(reachability);
}
