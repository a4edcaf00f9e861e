/*
 * Appends fields to a byte payload and reads them back through an offset that moves forward, with
 * an error flag that, once set, makes later reads fail.
 */
#include "Framework/Networking/Realtime/NetworkMessage.h"

#include <atomic>
#include <bit>
#include <cstring>

static_assert(std::endian::native == std::endian::little, "numbers go on the wire as they lie in memory");

void CNetworkMessage::Renumber()
{
    static std::atomic<uint64_t> counter = 0;
    m_sequenceNumber = ++counter;
}

void CNetworkMessage::Write(const void* bytes, size_t size)
{
    const uint8_t* const first = static_cast<const uint8_t*>(bytes);
    m_payload.insert(m_payload.end(), first, first + size);
}

void CNetworkMessage::WriteString(std::string_view text)
{
    // The length replaces a terminator: "RDY" becomes 03 00 00 00 52 44 59.
    WriteUInt32(static_cast<uint32_t>(text.size()));
    Write(text.data(), text.size());
}

bool CNetworkMessage::CanRead(size_t size)
{
    // Subtracting avoids the overflow that offset plus size could cause. With 7 bytes and an
    // offset of 4, 3 may be read but not 4.
    if (m_readOffset > m_payload.size() || size > m_payload.size() - m_readOffset)
        m_readError = true;
    return !m_readError;
}

bool CNetworkMessage::Read(void* bytes, size_t size)
{
    if (!CanRead(size))
        return false;
    std::memcpy(bytes, m_payload.data() + m_readOffset, size);
    m_readOffset += size;
    return true;
}

bool CNetworkMessage::ReadString(std::string& text)
{
    uint32_t length = 0;
    if (!ReadUInt32(length) || !CanRead(length))
        return false;
    text.assign(m_payload.begin() + m_readOffset, m_payload.begin() + m_readOffset + length);
    m_readOffset += length;
    return true;
}

bool CNetworkMessage::ReadTagOf(const CNetworkMessage& received, std::string_view tag)
{
    // The offset is not rewound, so an object can deserialize only once.
    m_payload = received.m_payload;
    std::string found;
    return ReadString(found) && found == tag;
}
