/*
 * Numbers, keeps, resends and reorders messages, so that they arrive once and in order over a
 * transport that loses them. A sent message stays in the outgoing ring behind the cursor until it
 * is acknowledged, and the timer moves the cursor back to send it again. Arrived messages wait in
 * the incoming ring until the one that continues the stream is there. Pass-through turns both
 * rings into plain queues.
 */
#include "Framework/Networking/Realtime/Connections/DeliveryQueue.h"

#include <random>
#include <utility>

namespace
{

// Not from the engine's generators: this runs on the network thread too.
uint32_t DrawFirstSequence()
{
    std::random_device device;
    // A start of at most 32767 leaves nearly the whole 32-bit range before a sequence would wrap.
    return std::uniform_int_distribution<uint32_t>(0, 32767)(device);
}

uint32_t GetPayloadSize(const CNetworkMessage& message)
{
    return static_cast<uint32_t>(message.GetPayload().size());
}

} // namespace

CDeliveryQueue::CDeliveryQueue(bool passThrough) : m_passThrough(passThrough), m_outgoingSequence(DrawFirstSequence())
{
}

bool CDeliveryQueue::QueueOutgoing(const CNetworkMessage& message)
{
    const std::lock_guard lock(m_mutex);
    const SDeliveryEntry entry = {message, m_outgoingSequence + GetPayloadSize(message)};
    if (m_outgoing.Write(&entry, 1).status != eRingStatus::Ok)
        return false;
    // Advances only when the message was stored; otherwise the stream would have a gap that the
    // receiver waits for in vain.
    m_outgoingSequence = entry.sequence;
    return true;
}

bool CDeliveryQueue::GetNextOutgoing(CNetworkMessage& message, uint32_t& sequence, uint32_t& acknowledgement)
{
    const std::lock_guard lock(m_mutex);
    SDeliveryEntry entry;
    if (m_outgoing.Read(entry).status != eRingStatus::Ok)
        return false;
    // Read only moves the cursor, so the message stays for a resend. Pass-through gets no
    // acknowledgements and must discard it here.
    if (m_passThrough)
        m_outgoing.Discard(1);
    message = entry.message;
    sequence = entry.sequence;
    acknowledgement = m_incomingSequence;
    return true;
}

// One acknowledgement covers all before it: with 110, 115 and 135 kept, 115 discards the first
// two. Progress restarts the timer.
void CDeliveryQueue::Acknowledge(uint32_t sequence)
{
    const std::lock_guard lock(m_mutex);
    for (SDeliveryEntry oldest; m_outgoing.Peek(0, &oldest, 1) && oldest.sequence <= sequence;)
    {
        m_outgoing.Discard(1);
        m_retransmissionTimer = c_retransmissionPeriod;
    }
}

void CDeliveryQueue::AdvanceRetransmissionTimer(float elapsedSeconds)
{
    const std::lock_guard lock(m_mutex);
    // Nothing has been sent that lacks an acknowledgement, so the timer stands still.
    if (m_outgoing.GetCursorOffset() == 0)
        return;
    m_retransmissionTimer -= elapsedSeconds;
    if (m_retransmissionTimer > 0.0f)
        return;
    m_retransmissionTimer = c_retransmissionPeriod;
    m_outgoing.Seek(0);
}

bool CDeliveryQueue::ReceiveIncoming(const CNetworkMessage& message, uint32_t sequence, uint32_t peerAcknowledgement)
{
    // Before the lock below, because Acknowledge takes the same mutex, which is not recursive.
    if (!m_passThrough)
        Acknowledge(peerAcknowledgement);

    const std::lock_guard lock(m_mutex);
    if (!m_passThrough && sequence <= m_incomingSequence)
    {
        m_ackPending = true; // the peer has not heard how far we are
        return false;
    }
    // Fullness is tested first, so a refused message leaves no sequence in the set and is accepted
    // when it comes again.
    if (m_incoming.IsFull() || (!m_passThrough && !m_waitingSequences.insert(sequence).second))
        return false;
    const SDeliveryEntry entry = {message, sequence};
    m_incoming.Write(&entry, 1);
    return true;
}

bool CDeliveryQueue::TakeNextIncoming(CNetworkMessage& message)
{
    const std::lock_guard lock(m_mutex);
    SDeliveryEntry entry;
    // Goes round the ring at most once. At 110, with C (20 bytes, 135) before B (5 bytes, 115), C
    // is put back since 110 + 20 is 130, and B is returned. The next call returns C, as 115 + 20
    // is 135.
    for (uint32_t left = m_incoming.GetLength(); left > 0; --left)
    {
        m_incoming.Read(entry);
        m_incoming.Discard(1);
        const bool isNext = m_passThrough || entry.sequence == m_incomingSequence + GetPayloadSize(entry.message);
        if (!isNext && entry.sequence > m_incomingSequence)
        {
            m_incoming.Write(&entry, 1); // waits for the gap before it
            continue;
        }
        m_waitingSequences.erase(entry.sequence);
        if (isNext)
        {
            message = entry.message;
            m_incomingSequence = entry.sequence;
            m_ackPending = true;
            return true;
        }
    }
    return false;
}

bool CDeliveryQueue::TakePendingAck(uint32_t& acknowledgement)
{
    const std::lock_guard lock(m_mutex);
    if (m_ackPending)
        acknowledgement = m_incomingSequence;
    return std::exchange(m_ackPending, false);
}

uint32_t CDeliveryQueue::GetOutgoingSequence() const
{
    const std::lock_guard lock(m_mutex);
    return m_outgoingSequence;
}

uint32_t CDeliveryQueue::GetIncomingSequence() const
{
    const std::lock_guard lock(m_mutex);
    return m_incomingSequence;
}

void CDeliveryQueue::SetIncomingSequence(uint32_t sequence)
{
    const std::lock_guard lock(m_mutex);
    m_incomingSequence = sequence;
}

bool CDeliveryQueue::HasOutgoing() const
{
    return m_outgoing.GetLength() > 0;
}

uint32_t CDeliveryQueue::GetUnsentCount() const
{
    const std::lock_guard lock(m_mutex);
    // With 5 messages kept and the cursor at 3, 2 are unsent; after the timer's Seek(0) it is 5.
    return m_outgoing.GetLength() - m_outgoing.GetCursorOffset();
}
