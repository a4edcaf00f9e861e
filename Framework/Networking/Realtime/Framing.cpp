/*
 * Wraps messages into two kinds of byte frames and takes them out of receive buffers again. VEXA
 * frames carry no length, so their end is worked out by walking the fields that the message's tag
 * promises. QZMulti version 1 frames carry one, and a single check sorts them into incomplete,
 * damaged and whole for both of its decoders. A decoder hands out at most one message per call; an
 * incomplete frame stays in place until more bytes have come.
 */
#include "Framework/Networking/Realtime/Framing.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <cstring>

namespace
{
using QZMulti::c_magic;
constexpr std::string_view c_v1FinishCode = "Fn";
constexpr uint8_t c_v1VersionCode = 1;
// Magic 5, version 1 and length 2 bytes; with the finish code, a frame is 10 bytes longer than its
// payload.
constexpr size_t c_v1HeadSize = 8;
constexpr size_t c_v1EmptyFrameSize = c_v1HeadSize + c_v1FinishCode.size();
constexpr uint32_t c_bytesDumped = 256; // a peer must not fill the log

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

// The fields must stand in the order in which the messages write them, or FindPayloadEnd falls
// back to the first finish code. Each text, the tag included, has a 4-byte count in front. So ECHO
// takes 4 + 4 for its tag and 8 + 4 + 4 for its fields, which makes 24, or 28 with the tail.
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

    // Moves past a count and its text. The text is returned only when all of it has arrived,
    // otherwise an empty one, which matches no tag.
    std::string_view SkipText()
    {
        const uint32_t length = SkipCount();
        // substr throws for a start beyond the bytes, and m_end may already lie there.
        const std::string_view text = m_bytes.substr(std::min<uint64_t>(m_end, m_bytes.size()), length);
        m_end += length;
        return text.size() == length ? text : std::string_view();
    }

    // A digit stands for its own number of bytes. A list is given up once the end is past the
    // largest payload: each text moves the end by at least 4, so even a count of billions costs
    // only some eight thousand steps.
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
    // 64 bits, so that adding 32-bit counts from the payload does not wrap round.
    uint64_t m_end = 0;
};

// Up to `count` bytes, fewer where the ring ends before.
std::vector<uint8_t> CopyFromRing(const ByteRing& ring, uint32_t offset, size_t count)
{
    // The offset must not exceed the ring's length, or the unsigned difference wraps; the decoders
    // check that first.
    std::vector<uint8_t> bytes(std::min<size_t>(count, ring.GetLength() - offset));
    ring.Peek(offset, bytes.data(), bytes.size());
    return bytes;
}

// Incomplete leaves the bytes for a later call, Damaged makes both decoders empty their buffer,
// and only Whole gives a message.
enum class eV1Frame
{
    Incomplete,
    Damaged,
    Whole
};

// What the head of a version 1 frame announces, as far as it has arrived.
uint16_t ReadV1Length(std::span<const uint8_t> frame)
{
    // The low byte comes first: 2c 01 gives 44 + 256 = 300. A head that is still short reads as 0.
    return frame.size() < c_v1HeadSize ? 0
                                       : static_cast<uint16_t>(frame[c_v1HeadSize - 2] | frame[c_v1HeadSize - 1] << 8);
}

// Judges the bytes from a magic on, and logs what is wrong with them; `dump` lists the buffer that they stand in.
template <class Dump> eV1Frame CheckV1Frame(std::span<const uint8_t> frame, const char* logPrefix, Dump dump)
{
    if (frame.size() <= c_magic.size())
        return eV1Frame::Incomplete;
    if (const uint8_t version = frame[c_magic.size()]; version != c_v1VersionCode)
    {
        QZLog("Received message with wrong version code (expected %d, received %d)", c_v1VersionCode, version);
        QZLog("Dropping buffered data: %s", dump());
        return eV1Frame::Damaged;
    }
    if (frame.size() < c_v1HeadSize)
        return eV1Frame::Incomplete;

    const uint16_t length = ReadV1Length(frame);
    if (length == 0)
    {
        QZLog("%sData length of 0 is not supported", logPrefix);
        return eV1Frame::Damaged;
    }
    if (length > c_maxFramedPayload)
    {
        QZLog("%sSpecified length is larger than maximum (length: %u, maximum: %u)", logPrefix, length,
              c_maxFramedPayload);
        QZLog("%sDropping buffered data: %s", logPrefix, dump());
        return eV1Frame::Damaged;
    }
    // A payload of 5 bytes needs 15. From here on the subspan below stays within the frame.
    if (frame.size() < c_v1EmptyFrameSize + length)
        return eV1Frame::Incomplete;
    if (!AsText(frame.subspan(c_v1HeadSize + length)).starts_with(c_v1FinishCode))
    {
        QZLog("Finish code not present after specified data length (%u)", length);
        QZLog("Dropping buffered data: %s", dump());
        return eV1Frame::Damaged;
    }
    return eV1Frame::Whole;
}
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
        // The shorter end is tried first; without an optional tail both are the same. An end that
        // has not arrived means waiting, even if a finish code is seen earlier, since that one may
        // belong to the payload. THX ends at 4 + 3 = 7, so 9 bytes are needed.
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

bool VEXA::DecodeNextMessage(ByteRing& ring, CNetworkMessage& message)
{
    // Held until the return, so that the offsets found here still fit when the frame is discarded.
    const auto lock = ring.Lock();
    const uint32_t length = ring.GetLength();
    const uint32_t start = ring.Search(c_startCode.data(), c_startCode.size());
    if (length <= c_startCode.size() + c_finishCode.size() || start == length)
        return false;

    // Most frames are short, and many may wait behind this one: look at more of the ring only where that is needed.
    constexpr size_t c_firstLook = 128;
    const uint32_t payloadStart = start + static_cast<uint32_t>(c_startCode.size());
    std::vector<uint8_t> bytes;
    std::optional<size_t> payloadSize;
    // Each round copies afresh from the start of the payload, four times as much as before. With
    // 1000 bytes behind the start code it looks at 128, 512 and then all 1000, and stops because
    // nothing new is left.
    for (size_t count = c_firstLook; !payloadSize && payloadStart + bytes.size() < length; count *= 4)
    {
        bytes = CopyFromRing(ring, payloadStart, count);
        payloadSize = FindPayloadEnd(bytes);
    }
    if (!payloadSize)
        return false;

    message.SetPayload(std::span(bytes).first(*payloadSize));
    if (!DiscardFrame(ring, payloadStart + *payloadSize + c_finishCode.size()))
        return false;
    if (*payloadSize == 0)
        QZLog("Target message is invalid (no bytes in internal buffer)");
    return *payloadSize != 0;
}

std::vector<uint8_t> QZMulti::V1::EncodeMessage(const CNetworkMessage& message)
{
    const size_t size = message.GetPayload().size();
    std::string head(c_magic);
    // The low byte of the size goes first, as ReadV1Length expects it.
    head += {c_v1VersionCode, static_cast<char>(size), static_cast<char>(size >> 8)};
    return MakeFrame(head, message, c_v1FinishCode);
}

bool QZMulti::V1::DecodeNextMessage(uint8_t* buffer, uint32_t capacity, uint32_t& used, CNetworkMessage& message)
{
    if (used < c_v1EmptyFrameSize)
        return false;
    if (used > capacity)
    {
        QZLog("Packet buffer index has overrun the buffer's maximum size (index: %u, size: %u)", used, capacity);
        used = 0;
        return false;
    }
    const size_t start = AsText({buffer, used}).find(c_magic);
    if (start == std::string_view::npos)
        return false;

    const std::span<const uint8_t> frame(buffer + start, used - start);
    const eV1Frame verdict = CheckV1Frame(frame, "", [&] { return BytesToHexString(buffer, used); });
    if (verdict == eV1Frame::Damaged)
        used = 0;
    if (verdict != eV1Frame::Whole)
        return false;

    const uint16_t length = ReadV1Length(frame);
    message.SetPayload(frame.subspan(c_v1HeadSize, length));
    // What stands behind the frame moves to the front. With used 20, start 3 and length 4, the
    // frame view has 17 bytes, of which 17 - 10 - 4 = 3 remain. The payload must be handed over
    // before this, as its bytes are overwritten.
    used = static_cast<uint32_t>(frame.size() - c_v1EmptyFrameSize - length);
    std::memmove(buffer, frame.data() + c_v1EmptyFrameSize + length, used);
    return true;
}

bool QZMulti::V1::DecodeNextMessage(ByteRing& ring, CNetworkMessage& message)
{
    const auto lock = ring.Lock();
    const uint32_t start = ring.Search(c_magic.data(), c_magic.size());
    if (ring.GetLength() < c_v1EmptyFrameSize || start == ring.GetLength())
        return false;

    // The head is copied first to learn how much the second copy needs. That one is never longer
    // than the frame, so for a whole frame its size also gives the end to discard.
    const uint16_t length = ReadV1Length(CopyFromRing(ring, start, c_v1HeadSize));
    const std::vector<uint8_t> frame = CopyFromRing(ring, start, c_v1EmptyFrameSize + length);
    // The dump moves the ring's cursor, but it is made only for a damaged frame, after which the
    // ring is cleared anyway.
    const eV1Frame verdict = CheckV1Frame(frame, "## QZMulti - ", [&] { return RingBufferToHexString(ring); });
    if (verdict == eV1Frame::Damaged)
        ring.Clear();
    if (verdict != eV1Frame::Whole)
        return false;

    message.SetPayload(std::span(frame).subspan(c_v1HeadSize, length));
    return DiscardFrame(ring, start + frame.size());
}

bool DiscardFrame(ByteRing& ring, size_t end)
{
    return QZAssert(ring.Discard(static_cast<uint32_t>(end)) == end,
                    "Unable to discard bytes from ring buffer after parsing message");
}

std::string BytesToHexString(const uint8_t* bytes, uint32_t count)
{
    std::string text;
    for (const uint8_t byte : std::span(bytes, std::min(count, c_bytesDumped)))
        text += StringHelper::Format("%x ", byte);
    return text;
}

std::string RingBufferToHexString(ByteRing& ring)
{
    return ring.ToHexString(c_bytesDumped);
}
