#include "Framework/Networking/Realtime/Framing.h"

#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <cstring>

namespace
{
constexpr std::string_view c_v1Magic = "QZMlt";
constexpr std::string_view c_v1FinishCode = "Fn";
constexpr uint8_t c_v1VersionCode = 1;
constexpr size_t c_v1HeadSize = 8;

std::string_view AsText(std::span<const uint8_t> bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::vector<uint8_t> MakeFrame(std::string_view head, const CNetworkMessage& message, std::string_view finishCode)
{
    const std::string frame = std::string(head).append(AsText(message.GetPayload())).append(finishCode);
    return {frame.begin(), frame.end()};
}

// The fields behind each tag: numbers of 4 and 8 bytes, (t)exts and (l)ists of texts.
struct STagLayout
{
    std::string_view tag;
    std::string_view fields;
    size_t optionalTail = 0; // bytes
};

constexpr STagLayout c_tagLayouts[] = {{"GE", "t"},       {"ECHO", "844", 4}, {"ECHR", "8"},  {"RDY", ""},
                                       {"THX", ""},       {"NUP", ""},        {"LFT", ""},    {"RGT", ""},
                                       {"TKT", "44884t"}, {"PLZ", "4444tt"},  {"CPM", "44t"}, {"IPM", "tl"},
                                       {"FIG", "t"},      {"NIG", "l"},       {"ACC", "4"},   {"REQ", "t48"}};

// Steps over the fields of a payload of which only a part may have arrived. A count that is still missing reads as 0,
// so that the end is then the least that it can be, and lies beyond what has arrived.
class CFieldWalker
{
public:
    explicit CFieldWalker(std::string_view bytes) : m_bytes(bytes) {}

    uint64_t GetEnd() const { return m_end; }

    std::string_view SkipText()
    {
        const uint32_t length = SkipCount();
        const std::string_view text = m_bytes.substr(std::min<uint64_t>(m_end, m_bytes.size()), length);
        m_end += length;
        return text.size() == length ? text : std::string_view();
    }

    void SkipField(char kind)
    {
        if (kind == 't')
            SkipText();
        else if (kind == 'l')
            for (uint32_t left = SkipCount(); left > 0 && m_end <= c_maxFramedPayload; --left)
                SkipText();
        else
            m_end += static_cast<uint64_t>(kind - '0');
    }

private:
    uint32_t SkipCount()
    {
        uint32_t count = 0;
        if (m_end + sizeof(count) <= m_bytes.size())
            std::memcpy(&count, m_bytes.data() + m_end, sizeof(count));
        m_end += sizeof(count);
        return count;
    }

    std::string_view m_bytes;
    uint64_t m_end = 0;
};
} // namespace

std::vector<uint8_t> VEXA::EncodeMessage(const CNetworkMessage& message)
{
    return MakeFrame(c_startCode, message, c_finishCode);
}

std::optional<size_t> VEXA::FindPayloadEnd(std::span<const uint8_t> afterStartCode)
{
    const std::string_view bytes = AsText(afterStartCode);
    CFieldWalker walker(bytes);
    const STagLayout* const layout = std::ranges::find(c_tagLayouts, walker.SkipText(), &STagLayout::tag);
    if (layout != std::end(c_tagLayouts))
    {
        for (const char kind : layout->fields)
            walker.SkipField(kind);
        for (const uint64_t end : {walker.GetEnd(), walker.GetEnd() + layout->optionalTail})
        {
            if (end > c_maxFramedPayload)
                break;
            if (end + c_finishCode.size() > bytes.size())
                return std::nullopt;
            if (bytes.substr(end).starts_with(c_finishCode))
                return end;
        }
    }
    const size_t first = bytes.find(c_finishCode);
    return first != bytes.npos ? std::optional(first) : std::nullopt;
}

std::vector<uint8_t> QZMulti::V1::EncodeMessage(const CNetworkMessage& message)
{
    const size_t size = message.GetPayload().size();
    std::string head(c_v1Magic);
    head += {c_v1VersionCode, static_cast<char>(size), static_cast<char>(size >> 8)};
    return MakeFrame(head, message, c_v1FinishCode);
}

bool QZMulti::V1::DecodeNextMessage(uint8_t* buffer, uint32_t capacity, uint32_t& used, CNetworkMessage& message)
{
    const auto drop = [&]
    {
        QZLog("Dropping buffered data: %s", BytesToHexString(buffer, used));
        used = 0;
        return false;
    };

    if (used < c_v1HeadSize + c_v1FinishCode.size())
        return false;
    if (used > capacity)
    {
        QZLog("Packet buffer index has overrun the buffer's maximum size (index: %u, size: %u)", used, capacity);
        used = 0;
        return false;
    }
    const size_t start = AsText({buffer, used}).find(c_v1Magic);
    if (start == std::string_view::npos || used - start <= c_v1Magic.size())
        return false;

    const std::span<const uint8_t> frame(buffer + start, used - start);
    if (const uint8_t version = frame[c_v1Magic.size()]; version != c_v1VersionCode)
    {
        QZLog("Received message with wrong version code (expected %d, received %d)", c_v1VersionCode, version);
        return drop();
    }
    if (frame.size() < c_v1HeadSize)
        return false;
    uint16_t length = 0;
    std::memcpy(&length, &frame[c_v1HeadSize - sizeof(length)], sizeof(length));
    if (length == 0)
    {
        QZLog("Data length of 0 is not supported");
        used = 0;
        return false;
    }
    if (length > c_maxFramedPayload)
    {
        QZLog("Specified length is larger than maximum (length: %u, maximum: %u)", length, c_maxFramedPayload);
        return drop();
    }
    const size_t frameSize = c_v1HeadSize + length + c_v1FinishCode.size();
    if (frame.size() < frameSize)
        return false;
    if (!AsText(frame.first(frameSize)).ends_with(c_v1FinishCode))
    {
        QZLog("Finish code not present after specified data length (%u)", length);
        return drop();
    }

    message.SetPayload(frame.subspan(c_v1HeadSize, length));
    used = static_cast<uint32_t>(frame.size() - frameSize);
    std::memmove(buffer, frame.data() + frameSize, used);
    return true;
}

std::string BytesToHexString(const uint8_t* bytes, uint32_t count)
{
    constexpr uint32_t c_bytesShown = 256;
    std::string text;
    for (const uint8_t byte : std::span(bytes, std::min(count, c_bytesShown)))
        text += StringHelper::Format("%x ", byte);
    return text;
}
