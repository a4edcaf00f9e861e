#pragma once

#include "Framework/Networking/Realtime/NetworkMessage.h"

#include <deque>
#include <map>
#include <mutex>

class CConnection;

// Where a delegate and the network thread meet: for each connection the messages that wait to be sent, and those that
// wait to be read. Any thread may call.
class CMessageQueue
{
public:
    static constexpr size_t c_maxLength = 81920; // of each queue

    // A queue that exists already keeps its messages.
    void AddSendQueue(uint64_t connectionID);
    void AddReceiveQueue(uint64_t connectionID);
    void RemoveSendQueue(uint64_t connectionID);
    void RemoveReceiveQueue(uint64_t connectionID);

    // False for an empty message, and when the queue is full or was never added.
    bool Send(uint64_t connectionID, const CNetworkMessage& message);
    uint32_t GetSendQueueLength(uint64_t connectionID) const;
    // Gives the connection as much as it takes, and returns what its FlushSend says.
    bool FlushSendQueueToConnection(CConnection* connection);

    // Adds the queue when it is missing.
    bool PushReceiveQueue(uint64_t connectionID, const CNetworkMessage& message);
    // Copies the oldest message, which stays until it is popped.
    bool Receive(CNetworkMessage& message, uint64_t connectionID);
    bool PopReceiveQueue(uint64_t connectionID);

    // Both replace what the destination held. The first leaves empty queues behind, the second none.
    void TransferConnectionToMessageQueue(CMessageQueue& target, uint64_t connectionID);
    void Adopt(uint64_t oldID, uint64_t newID);

private:
    using Queue = std::deque<CNetworkMessage>;
    using Queues = std::map<uint64_t, Queue>;

    static Queue* Find(Queues& queues, uint64_t connectionID);
    static bool MoveContents(Queues& from, Queues& to, uint64_t connectionID);
    static bool ChangeID(Queues& queues, uint64_t oldID, uint64_t newID);

    Queues m_sendQueues;
    Queues m_receiveQueues;
    mutable std::recursive_mutex m_mutex;
};
