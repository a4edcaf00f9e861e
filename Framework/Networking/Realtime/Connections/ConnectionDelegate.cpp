/*
 * Holds a delegate's message queue under the delegate's own lock, and passes the manager's reports
 * on under that lock too. SendMessage puts a message into the queue and then asks the manager to
 * look there. The manager calls in with its own lock held and takes the delegate's second. Unbind
 * and SendMessage go the other way, so they let go of the delegate's lock before they call the
 * manager; otherwise two threads could wait for each other for good.
 */
#include "Framework/Networking/Realtime/Connections/ConnectionDelegate.h"

#include "Framework/Networking/Realtime/Connections/ConnectionManager.h"
#include "Framework/Utilities/Logger.h"

void IConnectionDelegate::Unbind()
{
    std::unique_lock lock(m_delegateLock);
    // Leaves null behind, so that a second call, such as the base destructor's after a derived
    // one's, does nothing. The local pointer keeps the manager alive through the call below.
    const std::shared_ptr<CConnectionManager> manager = std::move(m_boundManager);
    lock.unlock();
    if (manager)
        manager->UnregisterDelegate(this);
}

bool IConnectionDelegate::SendMessage(uint64_t connectionID, const CNetworkMessage& message)
{
    if (connectionID == 0)
    {
        QZLog("Attempted to send message over delegate that isn't connected");
        return false;
    }
    if (message.GetPayload().empty())
    {
        QZLog("Attempted to send empty message over network (connection %llu)", connectionID);
        return false;
    }

    std::unique_lock lock(m_delegateLock);
    const bool queued = m_messageQueue.Send(connectionID, message);
    // Copied while locked, since Unbind may empty the member on another thread.
    const std::shared_ptr<CConnectionManager> manager = m_boundManager;
    lock.unlock();
    if (manager)
        manager->TrackSendingDelegate(connectionID, this);
    return queued;
}

// The lock is recursive, so a report may call SendMessage on the same delegate.
void IConnectionDelegate::ConnectionOpened_(uint64_t connectionID)
{
    const std::lock_guard lock(m_delegateLock);
    ConnectionOpened(connectionID);
}

void IConnectionDelegate::ConnectionAccepted_(uint64_t connectionID)
{
    const std::lock_guard lock(m_delegateLock);
    ConnectionAccepted(connectionID);
}

void IConnectionDelegate::ConnectionReconnected_(uint64_t connectionID, const std::string& sessionID)
{
    const std::lock_guard lock(m_delegateLock);
    ConnectionReconnected(connectionID, sessionID);
}

void IConnectionDelegate::ConnectionFailed_(uint64_t connectionID)
{
    const std::lock_guard lock(m_delegateLock);
    ConnectionFailed(connectionID);
}

void IConnectionDelegate::ConnectionClosed_(uint64_t connectionID)
{
    const std::lock_guard lock(m_delegateLock);
    ConnectionClosed(connectionID);
}

bool IConnectionDelegate::MessageReceived_(uint64_t connectionID, const CNetworkMessage& message)
{
    const std::lock_guard lock(m_delegateLock);
    return MessageReceived(connectionID, message);
}

void IConnectionDelegate::AddQueues(uint64_t connectionID)
{
    const std::lock_guard lock(m_delegateLock);
    m_messageQueue.AddSendQueue(connectionID);
    m_messageQueue.AddReceiveQueue(connectionID);
}

void IConnectionDelegate::RemoveQueues(uint64_t connectionID)
{
    const std::lock_guard lock(m_delegateLock);
    m_messageQueue.RemoveSendQueue(connectionID);
    m_messageQueue.RemoveReceiveQueue(connectionID);
}

void IConnectionDelegate::AdoptQueues(uint64_t oldID, uint64_t newID)
{
    const std::lock_guard lock(m_delegateLock);
    m_messageQueue.Adopt(oldID, newID);
}

void IConnectionDelegate::TransferQueuesTo(IConnectionDelegate& other, uint64_t connectionID)
{
    const std::lock_guard lock(m_delegateLock);
    // Two delegates' locks are held at once here. SetConnectionDelegate calls this under the
    // manager's lock, so two transfers in opposite directions can't block each other.
    const std::lock_guard otherLock(other.m_delegateLock);
    m_messageQueue.TransferConnectionToMessageQueue(other.m_messageQueue, connectionID);
}

void IConnectionDelegate::SetConnectionManager(std::shared_ptr<CConnectionManager> manager)
{
    const std::lock_guard lock(m_delegateLock);
    m_boundManager = std::move(manager);
}
