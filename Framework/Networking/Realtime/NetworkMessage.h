#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// What two machines send each other: bytes that are written and read front to back. Numbers are little-endian, a text
// stands behind its 32-bit length. Once a read has failed, all further ones do.
class CNetworkMessage
{
public:
    struct SUnnumbered
    {
    };

    CNetworkMessage() { Renumber(); }
    explicit CNetworkMessage(SUnnumbered) {}
    CNetworkMessage(const CNetworkMessage&) = default;
    CNetworkMessage& operator=(const CNetworkMessage&) = default;
    virtual ~CNetworkMessage() = default;

    // For the classes of tagged messages: whether the received message is one of theirs. They then hold its fields.
    virtual bool Deserialize(const CNetworkMessage&) { return true; }

    // Takes the process's next sequence number.
    void Renumber();
    uint64_t GetSequenceNumber() const { return m_sequenceNumber; }
    const std::vector<uint8_t>& GetPayload() const { return m_payload; }
    void SetPayload(std::span<const uint8_t> bytes) { m_payload.assign(bytes.begin(), bytes.end()); }

    void WriteUInt32(uint32_t value) { Write(&value, sizeof(value)); }
    void WriteUInt64(uint64_t value) { Write(&value, sizeof(value)); }
    void WriteString(std::string_view text);

    bool ReadUInt32(uint32_t& value) { return Read(&value, sizeof(value)); }
    bool ReadUInt64(uint64_t& value) { return Read(&value, sizeof(value)); }
    bool ReadString(std::string& text);

protected:
    // How a Deserialize begins: takes the received payload over, and tells whether it starts with this tag.
    bool ReadTagOf(const CNetworkMessage& received, std::string_view tag);

    std::vector<uint8_t> m_payload;

private:
    void Write(const void* bytes, size_t size);
    bool CanRead(size_t size);
    bool Read(void* bytes, size_t size);

    uint64_t m_sequenceNumber = 0;
    size_t m_readOffset = 0;
    bool m_readError = false;
};
