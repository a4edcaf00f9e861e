/*
 * Runs one realtime connection between two byte buffers, `incoming` and `outgoing`, which others
 * fill and empty. Receive decodes what has arrived and passes messages to the queue, FlushSend
 * frames waiting messages, and Update repeats whatever the peer has not answered. With the V2
 * protocol a state machine surrounds this: client handshake, server handshake, acknowledgement,
 * Active, and later a hangup that the peer must echo. Numbering and retransmission live in
 * m_delivery, which a later connection can take over through Adopt.
 */
#include "Framework/Networking/Realtime/Connections/Connection.h"

#include "Framework/Networking/Realtime/Connections/MessageQueue.h"
#include "Framework/Networking/Realtime/Framing.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"

CConnection::CConnection(bool server, bool udp, eRealtimeProtocol protocol, std::string sessionID, uint64_t id)
    : m_server(server), m_udp(udp), m_protocol(protocol), m_id(id), m_sessionID(std::move(sessionID)),
      m_delivery(std::make_shared<CDeliveryQueue>(/*passThrough=*/!udp))
{
    // The older protocols have no handshake, so their state is left as it is.
    if (!IsV2())
        return;
    m_state = server ? eState::WaitClientHandshake : eState::WaitServerHandshake;
    if (!server)
        SendHandshake();
}

const char* CConnection::GetStateName(eState state)
{
    constexpr const char* c_names[] = {
        "Created", "WaitClientHandshake", "WaitServerHandshake", "WaitHandshakeAck", "WaitAdopt",
        "Active",  "WaitHangupAck",       "WaitSendHangupAck",   "HungUp",           "HungUpSaturated"};
    const auto index = static_cast<size_t>(state);
    return index < std::size(c_names) ? c_names[index] : "";
}

CConnection::eReceiveResult CConnection::Receive(CMessageQueue& queue)
{
    return static_cast<eReceiveResult>(IsV2() ? ReceivePackets(queue) : ReceiveBareMessages(queue));
}

uint32_t CConnection::ReceiveBareMessages(CMessageQueue& queue)
{
    uint32_t result = RECEIVED_NOTHING;
    // Runs until a pass takes no bytes. With frames of 4 and 8 bytes the length goes 12, 8, 0, and
    // one more pass finds it unchanged and ends the loop.
    for (uint32_t lengthBefore = 0; lengthBefore != incoming.GetLength();)
    {
        // An empty frame is taken out without giving a message; those behind it should not wait for further bytes.
        lengthBefore = incoming.GetLength();
        CNetworkMessage message;
        const bool decoded = m_protocol == eRealtimeProtocol::VEXA ? VEXA::DecodeNextMessage(incoming, message)
                                                                   : QZMulti::V1::DecodeNextMessage(incoming, message);
        if (decoded && QZAssert(!message.GetPayload().empty(),
                                StringHelper::Format("Received 0-length message over connection %llu", m_id)))
        {
            queue.PushReceiveQueue(m_id, message);
            result = RECEIVED_MESSAGES;
        }
    }
    return result;
}

uint32_t CConnection::ReceivePackets(CMessageQueue& queue)
{
    using QZMulti::V2::ePacketType;
    uint32_t result = RECEIVED_NOTHING;
    for (QZMulti::V2::SPacket packet; QZMulti::V2::DecodeNextPacket(packet, incoming);)
    {
        if (packet.type == ePacketType::Handshake)
            result |= OnHandshake(packet);
        else if (packet.type == ePacketType::Hangup)
            result |= OnHangup(packet);
        else if (packet.type == ePacketType::Data)
            OnData(packet);
        else
            OnAck(packet);
    }

    // Messages leave m_delivery only after all packets at hand were processed, so a handshake or
    // acknowledgement behind a data packet has already taken effect.
    for (CNetworkMessage message; m_delivery->TakeNextIncoming(message); result |= RECEIVED_MESSAGES)
        queue.PushReceiveQueue(m_id, message);

    // While messages are unsent, the next of them carries the acknowledgement.
    if (uint32_t value = 0; m_udp && m_delivery->TakePendingAck(value) && m_delivery->GetUnsentCount() == 0)
    {
        Push(QZMulti::V2::EncodeAck(value));
        result |= RECEIVED_NEEDS_FLUSH;
    }
    return result;
}

uint32_t CConnection::OnHandshake(const QZMulti::V2::SPacket& packet)
{
    m_sessionID = packet.sessionID;
    switch (m_state)
    {
    case eState::WaitServerHandshake:
        AlignSequences(packet);
        CompleteHandshake();
        [[fallthrough]];
    // Push may fail here without harm to the state: the server's next repeat of its handshake asks
    // for this acknowledgement again.
    case eState::Active:
        // The server repeats its handshake until it hears from us, and we may have nothing else to say.
        Push(QZMulti::V2::EncodeAck(m_delivery->GetIncomingSequence()));
        return RECEIVED_NEEDS_FLUSH;
    case eState::WaitClientHandshake:
        // A client that completed a handshake before is coming back. Its messages belong to an
        // earlier connection's queue, so no answer goes out until Adopt has brought that queue
        // here.
        if (packet.shortHandshake)
        {
            reconnectPending = true;
            m_state = eState::WaitAdopt;
            return RECEIVED_NEEDS_FLUSH;
        }
        // Align first, because the handshake sent below reports our incoming sequence as the
        // acknowledgement.
        AlignSequences(packet);
        m_state = eState::WaitHandshakeAck;
        SendHandshake();
        return RECEIVED_NEEDS_FLUSH;
    // A client's repeated handshake ends here in WaitHandshakeAck; Update already repeats our own
    // on its timer.
    default:
        return RECEIVED_NOTHING;
    }
}

void CConnection::AlignSequences(const QZMulti::V2::SPacket& handshake)
{
    // Streams need no numbering, and after a short handshake both sides go on with the numbers
    // they had.
    if (!m_udp || handshake.shortHandshake)
        return;
    m_delivery->SetIncomingSequence(handshake.sequence);
    m_delivery->Acknowledge(handshake.acknowledged);
}

void CConnection::CompleteHandshake()
{
    m_handshakeCompleted = true;
    m_state = eState::Active;
}

uint32_t CConnection::OnHangup(const QZMulti::V2::SPacket& packet)
{
    if (!m_udp)
        return RECEIVED_NOTHING;
    // Leaving Active also stops FlushSend, so after the echo no further messages are framed.
    m_state = eState::WaitSendHangupAck;
    PushOrSaturate(QZMulti::V2::EncodeAck(packet.sequence));
    return IsHungUp() ? RECEIVED_NOTHING : RECEIVED_NEEDS_FLUSH;
}

void CConnection::OnData(const QZMulti::V2::SPacket& packet)
{
    if (!QZAssert(!packet.data.GetPayload().empty(),
                  StringHelper::Format("## Connection - Received 0-length message over connection %llu", m_id)))
        return;
    // The delegate must not hear from a peer that has not sent its handshake.
    if (!m_handshakeCompleted && m_state != eState::WaitHandshakeAck)
        return;
    m_delivery->ReceiveIncoming(packet.data, packet.sequence, packet.acknowledged);
    // Data proves as well as an acknowledgement that the client got our handshake.
    if (m_state == eState::WaitHandshakeAck)
        CompleteHandshake();
}

void CConnection::OnAck(const QZMulti::V2::SPacket& packet)
{
    if (m_state == eState::WaitHandshakeAck)
        CompleteHandshake();
    else if (m_state == eState::WaitHangupAck && packet.acknowledged == m_hangupSequence)
        m_state = eState::HungUp;
    if (m_udp)
        m_delivery->Acknowledge(packet.acknowledged);
}

// False only when messages remain because the buffer is full. True can also mean that sending is
// on hold, before the handshake is done or without a transport; the messages then stay in
// m_delivery.
bool CConnection::FlushSend()
{
    if ((m_udp || IsV2()) && m_state != eState::Active)
        return true;
    if (m_udp && (transportConnections.empty() || reconnectPending))
        return true;

    CNetworkMessage message{CNetworkMessage::SUnnumbered()};
    uint32_t sequence = 0;
    uint32_t acknowledgement = 0;
    // Room first: a pass-through queue forgets the message that it hands out.
    while (!outgoing.IsFull() && m_delivery->GetNextOutgoing(message, sequence, acknowledgement))
        Push(Frame(message, sequence, acknowledgement));
    if (m_delivery->GetUnsentCount() == 0)
        return true;
    QZLog("Connection %llu send buffer has reached maximum size (%lu)", m_id, outgoing.GetLength());
    return false;
}

std::vector<uint8_t> CConnection::Frame(const CNetworkMessage& message, uint32_t sequence,
                                        uint32_t acknowledgement) const
{
    if (m_protocol == eRealtimeProtocol::VEXA)
        return VEXA::EncodeMessage(message);
    if (m_protocol == eRealtimeProtocol::QZMultiV1)
        return QZMulti::V1::EncodeMessage(message);
    // A stream already keeps order, so its packets carry neither sequence nor acknowledgement.
    return m_udp ? QZMulti::V2::EncodeData(message, sequence, acknowledgement) : QZMulti::V2::EncodeShortData(message);
}

bool CConnection::Push(const std::vector<uint8_t>& packet)
{
    return outgoing.Write(&packet, 1).status == eRingStatus::Ok;
}

void CConnection::PushOrSaturate(const std::vector<uint8_t>& packet)
{
    // Callers must set their new state before they send. Set afterwards, it would overwrite
    // HungUpSaturated and hide that the packet found no room.
    if (!Push(packet))
        m_state = eState::HungUpSaturated;
}

bool CConnection::IsWaitingForAnswer() const
{
    // In these states the peer owes us a packet, and Update repeats ours until it comes. WaitAdopt
    // is not among them, as it waits for a call of Adopt.
    return m_state == eState::WaitServerHandshake || m_state == eState::WaitHandshakeAck ||
           m_state == eState::WaitHangupAck;
}

bool CConnection::HasPendingSend() const
{
    return IsWaitingForAnswer() || m_delivery->HasOutgoing();
}

void CConnection::Update(float elapsedSeconds)
{
    if (IsWaitingForAnswer())
    {
        m_resendTimer -= elapsedSeconds;
        if (m_resendTimer > 0.0f)
            return;
        m_resendTimer = c_resendInterval;
        if (m_state == eState::WaitHangupAck)
            SendHangup();
        else
            SendHandshake();
        // Messages are not retransmitted while a handshake or hangup is open.
        return;
    }

    // So many packets leave in one retransmission period. Behind a longer line, what is unacknowledged has not even
    // been sent, and copies of it would make the line grow faster than it shrinks.
    constexpr uint32_t c_packetsPerPeriod = 40;
    // At 39 packets the timer runs, at 40 it stands still until the line is shorter.
    if ((!IsV2() || m_state == eState::Active) && outgoing.GetLength() < c_packetsPerPeriod)
        m_delivery->AdvanceRetransmissionTimer(elapsedSeconds);
}

void CConnection::SendHandshake()
{
    PushOrSaturate(QZMulti::V2::EncodeHandshake(m_sessionID, m_delivery->GetOutgoingSequence(),
                                                m_delivery->GetIncomingSequence(), m_handshakeCompleted));
}

void CConnection::Hangup()
{
    // A second call must not choose a new number, or the answer to the first hangup would no
    // longer match.
    if (IsClosing())
        return;
    m_state = eState::WaitHangupAck;
    // The peer echoes this. One beyond the last message, whose late acknowledgement would otherwise pass for the
    // answer.
    m_hangupSequence = m_delivery->GetOutgoingSequence() + 1;
    SendHangup();
}

void CConnection::SendHangup()
{
    PushOrSaturate(QZMulti::V2::EncodeHangup(m_hangupSequence, m_delivery->GetIncomingSequence()));
}

void CConnection::SendReconnectHandshake()
{
    if (m_server)
        return QZLog("Only client connections can attempt to reconnect");
    if (!m_handshakeCompleted)
        return QZLog("Cannot reconnect an existing connection until the initial handshake has been completed");
    // FlushSend holds messages back from here until the server's handshake makes the connection
    // Active again.
    m_state = eState::WaitServerHandshake;
    SendHandshake();
}

// `earlier` must not be null. Both checks come before any change, so a refusal leaves the two
// connections as they were.
bool CConnection::Adopt(const CConnection* earlier)
{
    if (m_state != eState::WaitAdopt)
    {
        QZLog("Cannot adopt a connection if we're not in the 'WaitAdopt' state");
        return false;
    }
    if (!m_server || !earlier->m_server)
    {
        QZLog("Cannot adopt a connection into this one unless both are server connections");
        return false;
    }
    m_previousID = earlier->m_id;
    // The queue is shared, not copied, so unsent and unacknowledged messages go on under their old
    // numbers.
    m_delivery = earlier->m_delivery;
    m_handshakeCompleted = true;
    // While this is set, FlushSend sends nothing over UDP.
    reconnectPending = false;
    m_state = eState::WaitHandshakeAck;
    SendHandshake();
    return true;
}
