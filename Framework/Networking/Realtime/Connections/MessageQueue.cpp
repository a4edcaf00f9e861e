/*
 * Keeps two maps of message queues, one to send and one to read, keyed by connection ID. Outgoing
 * messages enter through Send and leave in FlushSendQueueToConnection; incoming ones enter through
 * PushReceiveQueue and are read with Receive, then removed with PopReceiveQueue. One mutex guards
 * both maps. It has to be recursive, because PushReceiveQueue and TransferConnectionToMessageQueue
 * call the Add methods while they already hold it.
 */
#include "Framework/Networking/Realtime/Connections/MessageQueue.h"

#include "Framework/Networking/Realtime/Connections/Connection.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"

#include <utility>

// Null when the connection has no queue. The pointer leads into the map, so it may be used only
// while the mutex is held and until that entry is erased.
CMessageQueue::Queue* CMessageQueue::Find(Queues& queues, uint64_t connectionID)
{
    const auto found = queues.find(connectionID);
    return found != queues.end() ? &found->second : nullptr;
}

void CMessageQueue::AddSendQueue(uint64_t connectionID)
{
    const std::lock_guard lock(m_mutex);
    // ID 0 never gets a queue here. try_emplace leaves an existing entry untouched, so a second
    // call costs a log line but no messages.
    if (connectionID == 0)
        QZLog("Connection handle 0 is invalid - couldn't add send queue");
    else if (!m_sendQueues.try_emplace(connectionID).second)
        QZLog("Attempted to replace existing send queue for connection %llu", connectionID);
}

void CMessageQueue::AddReceiveQueue(uint64_t connectionID)
{
    const std::lock_guard lock(m_mutex);
    if (connectionID == 0)
        QZLog("Connection handle %llu is invalid - couldn't add receive queue", connectionID);
    else if (!m_receiveQueues.try_emplace(connectionID).second)
        QZLog("Attempted to replace existing receive queue for connection %llu", connectionID);
}

void CMessageQueue::RemoveSendQueue(uint64_t connectionID)
{
    const std::lock_guard lock(m_mutex);
    if (connectionID == 0)
        QZLog("Invalid connection handle - couldn't remove send queue");
    // Erasing an ID without an entry does nothing, so removing twice is harmless. Messages still
    // waiting are dropped with the queue.
    m_sendQueues.erase(connectionID);
}

void CMessageQueue::RemoveReceiveQueue(uint64_t connectionID)
{
    const std::lock_guard lock(m_mutex);
    if (connectionID == 0)
        QZLog("Invalid connection handle - couldn't remove receive queue");
    m_receiveQueues.erase(connectionID);
}

bool CMessageQueue::Send(uint64_t connectionID, const CNetworkMessage& message)
{
    if (message.GetPayload().empty())
    {
        QZLog("Attempted to add empty message to send queue (connection %llu)", connectionID);
        return false;
    }
    const std::lock_guard lock(m_mutex);
    Queue* const queue = Find(m_sendQueues, connectionID);
    // The limit is checked before the push: with 81919 messages waiting one more fits, with 81920
    // it is refused. A missing queue is not created here, unlike in PushReceiveQueue, so
    // AddSendQueue must come first.
    if (!queue || queue->size() >= c_maxLength)
    {
        QZLog("Something's wrong with the send queue...");
        return false;
    }
    queue->push_back(message);
    return true;
}

uint32_t CMessageQueue::GetSendQueueLength(uint64_t connectionID) const
{
    const std::lock_guard lock(m_mutex);
    // Searches by itself because Find takes a map that is not const. The result 0 stands for an
    // empty queue as well as for a missing one.
    const auto found = m_sendQueues.find(connectionID);
    return found != m_sendQueues.end() ? static_cast<uint32_t>(found->second.size()) : 0;
}

bool CMessageQueue::FlushSendQueueToConnection(CConnection* connection)
{
    // The connection is used unchecked, so it must not be null.
    const uint64_t id = connection->GetID();
    if (!QZAssert(id != 0, StringHelper::Format("Can't flush to invalid connection handle %llu", id)))
        return false;
    {
        const std::lock_guard lock(m_mutex);
        Queue* const queue = Find(m_sendQueues, id);
        // A message is popped only after the connection has taken it. The first refusal ends the
        // loop with that message still in front, so the order holds and the next flush begins with
        // it.
        while (queue && !queue->empty() && connection->QueueMessage(queue->front()))
            queue->pop_front();
    }
    // Runs after the mutex is released, and also when nothing was queued or the queue is missing,
    // so that data the connection took earlier can still go out.
    return connection->FlushSend();
}

bool CMessageQueue::PushReceiveQueue(uint64_t connectionID, const CNetworkMessage& message)
{
    const std::lock_guard lock(m_mutex);
    if (!m_receiveQueues.contains(connectionID))
        AddReceiveQueue(connectionID);
    Queue* const queue = Find(m_receiveQueues, connectionID);
    // Still null for ID 0, which AddReceiveQueue refuses.
    if (!queue)
        return false;
    if (queue->size() >= c_maxLength)
    {
        QZLog("Exceeded maximum receive queue length for connection %llu (max length is %lu)", connectionID,
              c_maxLength);
        return false;
    }
    queue->push_back(message);
    return true;
}

bool CMessageQueue::Receive(CNetworkMessage& message, uint64_t connectionID)
{
    const std::lock_guard lock(m_mutex);
    Queue* const queue = Find(m_receiveQueues, connectionID);
    if (!queue || queue->empty())
        return false;
    // PushReceiveQueue lets empty messages in, so they are sorted out here. Each call drops at
    // most one and returns false, even if others wait behind it; the next call sees those.
    if (queue->front().GetPayload().empty())
    {
        queue->pop_front();
        QZLog("Received zero-length message from receive queue for connection %llu - message was dropped",
              connectionID);
        return false;
    }
    message = queue->front();
    return true;
}

bool CMessageQueue::PopReceiveQueue(uint64_t connectionID)
{
    const std::lock_guard lock(m_mutex);
    Queue* const queue = Find(m_receiveQueues, connectionID);
    if (!queue || queue->empty())
        return false;
    // Removes whatever is in front at this moment, so it belongs after a successful Receive by the
    // same reader.
    queue->pop_front();
    return true;
}

bool CMessageQueue::MoveContents(Queues& from, Queues& to, uint64_t connectionID)
{
    Queue* const source = Find(from, connectionID);
    Queue* const target = Find(to, connectionID);
    // The exchange leaves the source entry in place with an empty queue. If either side is
    // missing, nothing moves.
    if (source && target)
        *target = std::exchange(*source, {});
    return source && target;
}

void CMessageQueue::TransferConnectionToMessageQueue(CMessageQueue& target, uint64_t connectionID)
{
    // Takes both mutexes together without deadlock, even if another thread transfers in the
    // opposite direction at the same time.
    const std::scoped_lock locks(m_mutex, target.m_mutex);
    // Makes sure that the target has an entry, since MoveContents does not create one. The two
    // directions are moved independently: a missing send queue does not keep the receive queue
    // from moving.
    target.AddSendQueue(connectionID);
    if (!MoveContents(m_sendQueues, target.m_sendQueues, connectionID))
        QZLog("ERROR! - Unable to transfer contents of send queue - both source and target send queues must exist");
    target.AddReceiveQueue(connectionID);
    if (!MoveContents(m_receiveQueues, target.m_receiveQueues, connectionID))
        QZLog("ERROR! Unable to transfer contents of receive queue - both source and target send queues must exist");
}

bool CMessageQueue::ChangeID(Queues& queues, uint64_t oldID, uint64_t newID)
{
    auto old = queues.extract(oldID);
    if (old)
        queues[newID] = std::move(old.mapped());
    // Only the queue was moved out of the node, not the node itself, so the handle is still
    // non-empty exactly when the old ID was found.
    return !old.empty();
}

void CMessageQueue::Adopt(uint64_t oldID, uint64_t newID)
{
    using StringHelper::Format;
    const std::lock_guard lock(m_mutex);
    // Has to be asked before ChangeID, which creates the entry for the new ID. For example,
    // changing 7 to 9 with three messages waiting leaves no entry 7 and an entry 9 with those
    // three.
    QZAssert(!m_sendQueues.contains(newID),
             Format("## Message Queue - Send queue already exists for new connection %llu", newID));
    const bool hadSendQueue = ChangeID(m_sendQueues, oldID, newID);
    QZAssert(hadSendQueue, Format("## Message Queue - No send queue exists for old connection %llu", oldID));

    QZAssert(!m_receiveQueues.contains(newID),
             Format("## Message Queue - Receive queue already exists for new connection %llu", newID));
    const bool hadReceiveQueue = ChangeID(m_receiveQueues, oldID, newID);
    QZAssert(hadReceiveQueue, Format("## Message Queue - No receive queue exists for old connection %llu", oldID));
}
