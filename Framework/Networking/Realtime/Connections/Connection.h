#pragma once

#include "Framework/Networking/Realtime/ConnectionStatus.h"
#include "Framework/Networking/Realtime/Connections/DeliveryQueue.h"
#include "Framework/Networking/Realtime/Connections/QZMultiV2.h"
#include "Framework/Networking/Realtime/Connections/Transport/Interface.h"

class CMessageQueue;

// One conversation of CConnectionManager, apart from its sockets: it turns the bytes of its incoming ring into
// messages, and messages into the packets of its outgoing ring. With QZMultiV2 it also is a session, which outlives a
// socket:
//
//     client                                       server
//     WaitServerHandshake  -- handshake -------->  WaitClientHandshake
//     Active               <-------- handshake --  WaitHandshakeAck
//                          -- acknowledgement -->  Active
//     on a new socket                              a new connection
//     WaitServerHandshake  -- short handshake -->  WaitAdopt: takes over the old one's delivery queue
//     Active               <-- short handshake --  WaitHandshakeAck, and so on as above
//     WaitHangupAck        -- hang-up ---------->  WaitSendHangupAck
//     HungUp               <-- acknowledgement --
//
// The manager calls it under its connections lock.
class CConnection
{
public:
    enum class eState : int32_t
    {
        Created, // the other protocols stay here
        WaitClientHandshake,
        WaitServerHandshake,
        WaitHandshakeAck,
        WaitAdopt,
        Active,
        WaitHangupAck,
        WaitSendHangupAck,
        HungUp,
        HungUpSaturated // the outgoing ring had no room for a packet of the diagram
    };

    // Bits.
    enum eReceiveResult : uint32_t
    {
        RECEIVED_NOTHING = 0,
        RECEIVED_MESSAGES = 1,
        RECEIVED_NEEDS_FLUSH = 2 // an answer waits in the outgoing ring
    };

    CConnection(bool server, bool udp, eRealtimeProtocol protocol, std::string sessionID, uint64_t id = 0);

    // Decodes all that has arrived whole.
    eReceiveResult Receive(CMessageQueue& queue);
    bool QueueMessage(const CNetworkMessage& message) { return m_delivery->QueueOutgoing(message); }
    // Frames the queued messages. False when some have to wait for room in the outgoing ring.
    bool FlushSend();
    // Sends again what has not been answered.
    void Update(float elapsedSeconds);
    // Whether Update and FlushSend have work left.
    bool HasPendingSend() const;

    void Hangup();
    void SendReconnectHandshake();
    bool Adopt(const CConnection* earlier);

    uint64_t GetID() const { return m_id; }
    uint64_t GetPreviousID() const { return m_previousID; } // of the adopted connection
    const std::string& GetSessionID() const { return m_sessionID; }
    eRealtimeProtocol GetProtocol() const { return m_protocol; }
    bool IsV2() const { return m_protocol == eRealtimeProtocol::QZMultiV2; }
    bool IsServer() const { return m_server; }
    bool IsUDP() const { return m_udp; }
    bool IsHandshakeCompleted() const { return m_handshakeCompleted; }
    eState GetState() const { return m_state; }
    bool IsClosing() const { return m_state >= eState::WaitHangupAck; }
    bool IsHungUp() const { return m_state >= eState::HungUp; }
    static const char* GetStateName(eState state); // empty for a value that is none

    // The manager's and the transport's.
    bool garbage = false;
    bool reconnectPending = false;
    bool awaitsSocket = false; // a connect is under way, and has not been called off
    SNetworkHost remoteHost;
    eDisconnectReason disconnectReason = eDisconnectReason::NoReason;
    std::vector<Transport::Connection> transportConnections;
    ByteRing incoming;
    PacketRing outgoing;

private:
    static constexpr float c_resendInterval = 1.0f; // seconds, for handshakes and hang-ups

    uint32_t ReceiveBareMessages(CMessageQueue& queue);
    uint32_t ReceivePackets(CMessageQueue& queue);
    uint32_t OnHandshake(const QZMulti::V2::SPacket& packet);
    uint32_t OnHangup(const QZMulti::V2::SPacket& packet);
    void OnData(const QZMulti::V2::SPacket& packet);
    void OnAck(const QZMulti::V2::SPacket& packet);
    void AlignSequences(const QZMulti::V2::SPacket& handshake);
    void CompleteHandshake();

    std::vector<uint8_t> Frame(const CNetworkMessage& message, uint32_t sequence, uint32_t acknowledgement) const;
    bool Push(const std::vector<uint8_t>& packet);
    void PushOrSaturate(const std::vector<uint8_t>& packet);
    void SendHandshake();
    void SendHangup();
    bool IsWaitingForAnswer() const;

    const bool m_server;
    const bool m_udp;
    const eRealtimeProtocol m_protocol;
    const uint64_t m_id;
    uint64_t m_previousID = 0;
    std::string m_sessionID;
    std::shared_ptr<CDeliveryQueue> m_delivery; // shared with an adopted connection
    eState m_state = eState::Created;
    bool m_handshakeCompleted = false; // once: every later one is short
    float m_resendTimer = c_resendInterval;
    uint32_t m_hangupSequence = 0;
};
