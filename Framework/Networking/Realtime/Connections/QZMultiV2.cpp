/*
 * Turns packets into bytes and finds them again in a ring of received bytes. The Encode functions
 * chain calls on a CPacketWriter, which puts the magic and the type byte in front.
 * DecodeNextPacket searches for the magic, lets a CPacketReader peek at the fields behind it, and
 * discards the bytes only when the whole packet has been read. Writer and reader must therefore
 * agree on the order and width of each field.
 */
#include "Framework/Networking/Realtime/Connections/QZMultiV2.h"

#include "Framework/Networking/Realtime/Framing.h"
#include "Framework/Utilities/Logger.h"

#include <utility>

namespace QZMulti::V2
{
namespace
{

constexpr uint8_t c_versionCode = 2;
// The type sits in the two lowest bits, the short form in a bit of its own. Short data is 2 | 0x10
// = 0x12; the reader gets 0x12 & 0x03 = 2 back as the type and finds the short-form bit set.
constexpr uint8_t c_typeBits = 0x03;
constexpr uint8_t c_shortFormBit = 0x10;
constexpr uint16_t c_maxSessionIDLength = 512;

class CPacketWriter
{
public:
    CPacketWriter(ePacketType type, bool shortForm = false) : m_bytes(c_magic.begin(), c_magic.end())
    {
        m_bytes.push_back(static_cast<uint8_t>(static_cast<uint8_t>(type) | (shortForm ? c_shortFormBit : 0)));
    }

    template <class Number> CPacketWriter& Add(Number number)
    {
        // Lowest byte first, whatever the machine's own order: the 16-bit number 0x0102 becomes 02
        // 01. The width on the wire is that of the argument's type, so callers must pass exactly
        // the type that the reader expects.
        for (size_t i = 0; i < sizeof(number); ++i)
            m_bytes.push_back(static_cast<uint8_t>(number >> (8 * i)));
        return *this;
    }

    template <class Bytes> CPacketWriter& AddWithLength(const Bytes& bytes)
    {
        // The length field has 16 bits, so callers must keep to 65535 bytes at most. The reader is
        // stricter still, with limits of its own for session IDs and payloads.
        Add(static_cast<uint16_t>(bytes.size()));
        m_bytes.insert(m_bytes.end(), bytes.begin(), bytes.end());
        return *this;
    }

    // Moves the bytes out, so it is the last call on a writer.
    std::vector<uint8_t> Finish() { return std::move(m_bytes); }

private:
    std::vector<uint8_t> m_bytes;
};

// Each read is false when its bytes have not arrived, or when they are nonsense: then it has emptied the ring.
class CPacketReader
{
public:
    // The offset counts from the start of the ring's contents and begins just behind the magic.
    CPacketReader(ByteRing& ring, uint32_t offset) : m_ring(ring), m_offset(offset) {}

    uint32_t GetOffset() const { return m_offset; }

    bool ReadPacket(SPacket& packet)
    {
        uint8_t flags = 0;
        if (!Read(flags))
            return false;
        packet.type = static_cast<ePacketType>(flags & c_typeBits);
        const bool shortForm = flags & c_shortFormBit;
        switch (packet.type)
        {
        case ePacketType::Handshake:
            packet.shortHandshake = shortForm;
            // The fields are read in wire order, and && stops at the first that fails, so no later
            // field is read from a wrong position.
            return ReadVersion() && ReadSessionID(packet.sessionID) && (shortForm || ReadValues(packet));
        case ePacketType::Hangup:
            return ReadValues(packet);
        case ePacketType::Data:
            packet.carriesValues = !shortForm;
            return (shortForm || ReadValues(packet)) && ReadData(packet.data);
        case ePacketType::Ack:
            return Read(packet.acknowledged);
        }
        // Not reached in practice: two bits give 0 to 3, and each has its case.
        return false;
    }

private:
    bool ReadBytes(void* bytes, uint32_t count)
    {
        // Peeks without consuming, so an incomplete packet can be read again from its start once
        // more bytes have arrived. The offset moves on even if the peek fails, which does not
        // matter because a failed read ends the whole decode.
        return m_ring.Peek(std::exchange(m_offset, m_offset + count), static_cast<uint8_t*>(bytes), count);
    }

    // Copies the bytes straight into the number, so it matches the writer's order on little-endian
    // machines.
    template <class Number> bool Read(Number& number) { return ReadBytes(&number, sizeof(number)); }
    bool ReadValues(SPacket& packet) { return Read(packet.sequence) && Read(packet.acknowledged); }

    bool ReadVersion()
    {
        uint8_t version = 0;
        if (!Read(version))
            return false;
        if (version == c_versionCode)
            return true;
        QZLog("## QZMulti - Received message with wrong version code (expected %d, received %d)", c_versionCode,
              version);
        return Refuse();
    }

    bool ReadSessionID(std::string& sessionID)
    {
        uint16_t length = 0;
        if (!Read(length))
            return false;
        // Checked before the string is resized, so a damaged length cannot ask for a large
        // allocation or make the reader wait for bytes that never come. 512 itself is accepted.
        if (length > c_maxSessionIDLength)
        {
            QZLog("## QZMulti - Session ID length is too large: %hu (expected < %hu)", length, c_maxSessionIDLength);
            return Refuse();
        }
        sessionID.resize(length);
        return ReadBytes(sessionID.data(), length);
    }

    bool ReadData(CNetworkMessage& message)
    {
        uint16_t length = 0;
        if (!Read(length))
            return false;
        if (length == 0)
        {
            QZLog("Data length of 0 is not supported");
            return Refuse();
        }
        if (length > c_maxFramedPayload)
        {
            QZLog("Specified length is larger than maximum (length: %u, maximum: %u)", length, c_maxFramedPayload);
            QZLog("Dropping buffered data: %s", RingBufferToHexString(m_ring));
            return Refuse();
        }
        std::vector<uint8_t> bytes(length);
        if (!ReadBytes(bytes.data(), length))
            return false;
        message.SetPayload(bytes);
        return true;
    }

    bool Refuse()
    {
        // Everything buffered goes, including packets behind the damaged one. If the bytes stayed,
        // the next call would find the same magic and fail in the same way.
        m_ring.Clear();
        return false;
    }

    ByteRing& m_ring;
    uint32_t m_offset;
};

} // namespace

std::vector<uint8_t> EncodeHandshake(const std::string& sessionID, uint32_t sequence, uint32_t acknowledged,
                                     bool shortForm)
{
    CPacketWriter writer(ePacketType::Handshake, shortForm);
    writer.Add(c_versionCode).AddWithLength(sessionID);
    if (!shortForm)
        writer.Add(sequence).Add(acknowledged);
    return writer.Finish();
}

std::vector<uint8_t> EncodeHangup(uint32_t sequence, uint32_t acknowledged)
{
    return CPacketWriter(ePacketType::Hangup).Add(sequence).Add(acknowledged).Finish();
}

std::vector<uint8_t> EncodeData(const CNetworkMessage& message, uint32_t sequence, uint32_t acknowledged)
{
    return CPacketWriter(ePacketType::Data)
        .Add(sequence)
        .Add(acknowledged)
        .AddWithLength(message.GetPayload())
        .Finish();
}

std::vector<uint8_t> EncodeShortData(const CNetworkMessage& message)
{
    return CPacketWriter(ePacketType::Data, /*shortForm=*/true).AddWithLength(message.GetPayload()).Finish();
}

std::vector<uint8_t> EncodeAck(uint32_t acknowledged)
{
    return CPacketWriter(ePacketType::Ack).Add(acknowledged).Finish();
}

bool DecodeNextPacket(SPacket& packet, ByteRing& ring)
{
    // Held until the return, so that the search, the reads and the discard all work on the same
    // contents and offsets.
    const auto lock = ring.Lock();
    const uint32_t length = ring.GetLength();
    const uint32_t start = ring.Search(c_magic.data(), c_magic.size());
    // The search returns the ring's length when there is no magic.
    if (start == length)
    {
        constexpr uint32_t c_keptTail = 6; // may be the beginning of a magic
        // With 100 bytes 94 are dropped and the last 6 stay; with 4 bytes nothing is dropped.
        // Without std::min the unsigned subtraction would wrap around for fewer than 6.
        ring.Discard(length - std::min(length, c_keptTail));
        return false;
    }

    // Decoded into a local packet, so the caller's one stays unchanged whenever the result is
    // false.
    SPacket decoded;
    CPacketReader reader(ring, start + static_cast<uint32_t>(c_magic.size()));
    // The reader's offset is now the end of the packet, so the discard also covers stray bytes
    // before the magic.
    if (!reader.ReadPacket(decoded) || !DiscardFrame(ring, reader.GetOffset()))
        return false;
    packet = decoded;
    return true;
}

} // namespace QZMulti::V2
