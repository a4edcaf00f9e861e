#pragma once

#include "Framework/Networking/Realtime/NetworkMessage.h"
#include "Framework/Networking/Realtime/RingBuffer.h"

// Typed packets: "QZMlt", a byte with the type and the short-form bit, then little-endian fields.
//
//     handshake         version 2, 16-bit length, session id, sequence, acknowledged    short: without the two values
//     hang-up           sequence, acknowledged
//     data              sequence, acknowledged, 16-bit length, bytes                    short: without the two values
//     acknowledgement   acknowledged
namespace QZMulti::V2
{

enum class ePacketType : uint32_t
{
    Handshake,
    Hangup,
    Data,
    Ack
};

struct SPacket
{
    ePacketType type = ePacketType::Handshake;
    std::string sessionID;
    bool shortHandshake = false; // asks for a session to be continued
    bool carriesValues = true;   // false for short data only
    uint32_t sequence = 0;       // both 0 where the packet has none
    uint32_t acknowledged = 0;
    CNetworkMessage data{CNetworkMessage::SUnnumbered()};
};

std::vector<uint8_t> EncodeHandshake(const std::string& sessionID, uint32_t sequence, uint32_t acknowledged,
                                     bool shortForm);
std::vector<uint8_t> EncodeHangup(uint32_t sequence, uint32_t acknowledged);
std::vector<uint8_t> EncodeData(const CNetworkMessage& message, uint32_t sequence, uint32_t acknowledged);
std::vector<uint8_t> EncodeShortData(const CNetworkMessage& message);
std::vector<uint8_t> EncodeAck(uint32_t acknowledged);

// Takes the first packet, and what stands before it, out of the ring. Half a packet stays; a damaged one empties the
// ring.
bool DecodeNextPacket(SPacket& packet, ByteRing& ring);

} // namespace QZMulti::V2
