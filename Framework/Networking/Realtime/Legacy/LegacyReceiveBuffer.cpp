/*
 * Collects raw bytes until they hold whole frames, then cuts the frames out as messages. Take
 * appends to one fixed array and picks the decoder by protocol; for VEXA that is ScanVEXA, which
 * searches for start and finish codes and moves the unfinished rest to the front. Whatever lies
 * outside a frame is skipped, and the logging helpers write about it until their allowance is used
 * up.
 */
#include "Framework/Networking/Realtime/Legacy/LegacyReceiveBuffer.h"

#include "Framework/Networking/Realtime/Framing.h"
#include "Framework/Networking/Realtime/Legacy/LegacyNetConnectionManager.h"
#include "Framework/Utilities/Assert.h"

#include <algorithm>
#include <cstring>

std::vector<CNetworkMessage> CLegacyReceiveBuffer::Take(eRealtimeProtocol protocol, std::span<const uint8_t> bytes)
{
    std::vector<CNetworkMessage> messages;
    // On overflow the new bytes go as well as the old ones. The limit itself counts as full: with
    // 40000 bytes waiting, 959 more are taken, but 960 empty the buffer.
    if (m_used + bytes.size() >= c_capacity)
    {
        CLegacyNetConnectionManager::LogConnection(m_connectionID,
                                                   "ERROR: Packet buffer full - dropping buffered data");
        m_used = 0;
        return messages;
    }
    std::ranges::copy(bytes, m_bytes.begin() + m_used);
    m_used += static_cast<uint32_t>(bytes.size());

    if (protocol == eRealtimeProtocol::QZMultiV1)
    {
        // One scratch message serves all rounds; the copy in the list is the one that is
        // renumbered, in the order of decoding.
        CNetworkMessage message{CNetworkMessage::SUnnumbered()};
        while (QZMulti::V1::DecodeNextMessage(m_bytes.data(), c_capacity, m_used, message))
            messages.emplace_back(message).Renumber();
    }
    else if (protocol != eRealtimeProtocol::QZMultiV2)
    {
        QZAssert(protocol == eRealtimeProtocol::VEXA, "Unsupported protocol");
        ScanVEXA(bytes.size(), messages);
    }
    return messages;
}

void CLegacyReceiveBuffer::ScanVEXA(size_t bytesRead, std::vector<CNetworkMessage>& messages)
{
    constexpr size_t c_emptyFrameSize = VEXA::c_startCode.size() + VEXA::c_finishCode.size();
    if (m_used <= c_emptyFrameSize)
        return;

    const std::string_view text(reinterpret_cast<const char*>(m_bytes.data()), m_used);
    size_t position = 0;
    // Fewer bytes than an empty frame cannot hold a message. They stay for the next call, so a
    // start code that is cut off right after a whole frame is not lost.
    while (text.size() - position >= c_emptyFrameSize)
    {
        const size_t start = text.find(VEXA::c_startCode, position);
        const size_t finish = text.find(VEXA::c_finishCode, position);
        if (start == text.npos)
        {
            const char* const what =
                finish == text.npos
                    ? "(no start or finish code found, likely garbage) - dropping buffered data"
                    : "(packet has no start code) - dropping buffered data up to and including finish code";
            if (LogInvalidData(what, bytesRead, position))
                LogContents();
            position = finish == text.npos ? text.size() : finish + VEXA::c_finishCode.size();
            continue;
        }
        // A missing finish code is npos, which is larger than any position, so a frame that is
        // merely incomplete draws no complaint.
        if (finish < start)
            LogInvalidData("(finish code appeared before start code) - dropping all data before the next start code",
                           bytesRead, position);

        position = start;
        const auto afterStart = std::span(m_bytes).first(m_used).subspan(start + VEXA::c_startCode.size());
        const std::optional<size_t> payloadSize = VEXA::FindPayloadEnd(afterStart);
        // The position already stands on the start code, so the unfinished frame is kept from its
        // first byte and searched again when more has arrived.
        if (!payloadSize)
            break;
        messages.emplace_back().SetPayload(afterStart.first(*payloadSize));
        position += c_emptyFrameSize + *payloadSize;
    }
    // The bytes move only after the loop, because the text and spans above look into the same
    // array. Source and destination can overlap, which memmove allows and memcpy does not.
    m_used -= static_cast<uint32_t>(position);
    std::memmove(m_bytes.data(), m_bytes.data() + position, m_used);
}

// The allowance covers the whole life of the buffer and is never refilled. When it is spent, bad
// data is still dropped, but silently.
bool CLegacyReceiveBuffer::LogInvalidData(const char* what, size_t bytesRead, size_t position)
{
    if (m_complaintsLeft == 0)
        return false;
    --m_complaintsLeft;
    CLegacyNetConnectionManager::LogConnection(
        m_connectionID, "ERROR: Invalid packet buffer data %s (bytes read: %u, pbidx: %u, bufpos: %u)", what, bytesRead,
        m_used, position);
    return true;
}

void CLegacyReceiveBuffer::LogContents() const
{
    // The peer must not fill the log.
    constexpr uint32_t c_bytesShown = 256;
    std::string hex;
    std::string characters;
    for (const uint8_t byte : std::span(m_bytes).first(std::min(m_used, c_bytesShown)))
    {
        // A byte takes three columns in both lines, so they match up: 41 00 7a is shown above "A
        // .  z".
        hex += StringHelper::Format(hex.empty() ? "%02x" : " %02x", byte);
        characters += characters.empty() ? "" : "  ";
        characters += byte >= ' ' && byte <= '~' ? static_cast<char>(byte) : '.';
    }
    CLegacyNetConnectionManager::LogConnection(m_connectionID, "PACKET: Packet buffer size: %u", m_used);
    CLegacyNetConnectionManager::LogConnection(m_connectionID, "PACKET: Packet buffer contents (hex): %s", hex);
    CLegacyNetConnectionManager::LogConnection(m_connectionID, "PACKET: Packet buffer contents (chr): %s", characters);
}
