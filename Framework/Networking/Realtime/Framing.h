#pragma once

#include "Framework/Networking/Realtime/NetworkMessage.h"
#include "Framework/Networking/Realtime/RingBuffer.h"

#include <optional>
#include <span>

// How messages lie in a stream of bytes.

constexpr size_t c_maxFramedPayload = 32768;

// "VEXA", the payload, "FN". There is no length and nothing is escaped, so a payload may well contain the finish code:
// a player named "BoFN" is enough. But a tagged message says itself where it ends, and receivers go by that.
namespace VEXA
{
constexpr std::string_view c_startCode = "VEXA";
constexpr std::string_view c_finishCode = "FN";

std::vector<uint8_t> EncodeMessage(const CNetworkMessage& message);

// The size of the payload in the bytes that follow a start code; none while the frame is not complete. A payload with
// an unknown tag, or one that is not what its tag promises, ends at the first finish code.
std::optional<size_t> FindPayloadEnd(std::span<const uint8_t> afterStartCode);

// Takes the first frame, and what stands before it, out of the ring. One without payload is taken, but gives false.
bool DecodeNextMessage(ByteRing& ring, CNetworkMessage& message);
} // namespace VEXA

namespace QZMulti
{
constexpr std::string_view c_magic = "QZMlt"; // of both versions
} // namespace QZMulti

// "QZMlt", the byte 1, a 16-bit length, the payload, "Fn".
namespace QZMulti::V1
{
std::vector<uint8_t> EncodeMessage(const CNetworkMessage& message);

// Takes the first frame, and what stands before it, out of the used part of a buffer. A damaged frame empties it.
bool DecodeNextMessage(uint8_t* buffer, uint32_t capacity, uint32_t& used, CNetworkMessage& message);
bool DecodeNextMessage(ByteRing& ring, CNetworkMessage& message);
} // namespace QZMulti::V1

// "4e 0 ff a ", for the log: of the first 256 bytes only.
std::string BytesToHexString(const uint8_t* bytes, uint32_t count);
std::string RingBufferToHexString(ByteRing& ring); // puts the cursor on the oldest byte

// Takes a decoded frame, and all that stands before it, out of the ring.
bool DiscardFrame(ByteRing& ring, size_t end);
