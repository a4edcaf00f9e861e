#pragma once

#include "Framework/Networking/Realtime/NetworkMessage.h"
#include "Framework/Networking/Realtime/RingBuffer.h"

#include <set>

// Makes datagrams, which get lost, doubled and overtaken, into messages that arrive once and in order. A message's
// sequence is the place of its end in the stream of all payload bytes. The receiver acknowledges how far that stream is
// whole; the sender keeps what lies beyond and sends it again every half second.
//
//     sent, from 100 on    A (10 bytes) 110     B (5 bytes) 115     C (20 bytes) 135
//     A and C arrive       A is delivered and 110 acknowledged; C waits, for 135 is not 110 + 20
//     B and C come again   B and C are delivered, 135 is acknowledged
//
// Sequences do not wrap: a session is good for 4 GB each way. Any thread may call.
class CDeliveryQueue
{
public:
    static constexpr uint32_t c_capacity = 1024; // messages each way

    // Pass-through is for TCP: first in, first out, and nothing is kept, checked or sent again.
    explicit CDeliveryQueue(bool passThrough);

    bool QueueOutgoing(const CNetworkMessage& message);
    // The next unsent message, and the acknowledgement that should ride with it.
    bool GetNextOutgoing(CNetworkMessage& message, uint32_t& sequence, uint32_t& acknowledgement);
    void Acknowledge(uint32_t sequence);
    // When the time is up, all that is unacknowledged counts as unsent again.
    void AdvanceRetransmissionTimer(float elapsedSeconds);

    // False when the message was not stored: it is known already, or there is no room.
    bool ReceiveIncoming(const CNetworkMessage& message, uint32_t sequence, uint32_t peerAcknowledgement);
    bool TakeNextIncoming(CNetworkMessage& message);
    bool TakePendingAck(uint32_t& acknowledgement);

    uint32_t GetOutgoingSequence() const;
    uint32_t GetIncomingSequence() const;
    void SetIncomingSequence(uint32_t sequence);
    bool HasOutgoing() const; // sent or not
    uint32_t GetUnsentCount() const;

private:
    static constexpr float c_retransmissionPeriod = 0.5f; // seconds

    struct SDeliveryEntry
    {
        CNetworkMessage message{CNetworkMessage::SUnnumbered()};
        uint32_t sequence = 0;
    };

    const bool m_passThrough;
    mutable std::mutex m_mutex;
    CRingBuffer<SDeliveryEntry, c_capacity> m_outgoing; // what lies before its cursor has been sent
    CRingBuffer<SDeliveryEntry, c_capacity> m_incoming;
    std::set<uint32_t> m_waitingSequences; // of m_incoming: copies of early messages would leave the late one no room
    uint32_t m_incomingSequence = 0;
    uint32_t m_outgoingSequence;
    bool m_ackPending = false;
    float m_retransmissionTimer = c_retransmissionPeriod;
};
