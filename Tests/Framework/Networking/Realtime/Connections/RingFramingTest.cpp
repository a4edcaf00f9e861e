/*
 * Checks the ring buffer that gathers received bytes and the decoders that cut messages out of it.
 * A decoder may be called after any byte, so it must leave an unfinished frame in place, remove a
 * finished one along with garbage before it, and keep damaged input from piling up.
 */
#include "Framework/Networking/Realtime/Framing.h"

#include "Framework/Networking/Realtime/Connections/QZMultiV2.h"

#include <gtest/gtest.h>

namespace
{
using namespace std::string_literals;

template <class Bytes> void AppendToRing(ByteRing& ring, const Bytes& bytes)
{
    ring.Write(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
}

TEST(RingBuffer, KeepsWhatFitsAndReadsAcrossItsEnd)
{
    CRingBuffer<char, 5> ring;
    ring.Write("abcd", 4);
    // The cursor stands at b when a, b and c are discarded, so it moves to the new start, d, at
    // offset 0.
    ring.Seek(1);
    EXPECT_EQ(ring.Discard(3), 3u);
    EXPECT_EQ(ring.GetCursorOffset(), 0u);

    // With d still inside there is room for four of the five letters: efgh goes in and i is left
    // out. A failed search returns the length, 5, as it does for ghi.
    const SRingResult written = ring.Write("efghi", 5);
    EXPECT_EQ(written.status, eRingStatus::Full);
    EXPECT_EQ(written.lengthAfter, 5u);
    EXPECT_EQ(ring.Search("fgh", 3), 2u);
    EXPECT_EQ(ring.Search("ghi", 3), 5u);

    std::string read;
    for (char letter = 0; ring.Read(letter).status == eRingStatus::Ok;)
        read += letter;
    EXPECT_EQ(read, "defgh");
    EXPECT_EQ(ring.Search("d", 1), 5u); // behind the cursor
    EXPECT_EQ(ring.Discard(9), 5u);
}

TEST(RingFraming, FramesFullOfFinishCodesArriveWholeByteByByte)
{
    CNetworkMessage sent;
    sent.WriteString("GE");
    sent.WriteString("BoFN VEXA Fn QZMlt");
    const auto decodeV2 = [](ByteRing& ring, CNetworkMessage& message)
    {
        QZMulti::V2::SPacket packet;
        const bool decoded = QZMulti::V2::DecodeNextPacket(packet, ring);
        message = packet.data;
        return decoded;
    };
    const std::pair<std::vector<uint8_t>, bool (*)(ByteRing&, CNetworkMessage&)> framings[] = {
        {VEXA::EncodeMessage(sent), VEXA::DecodeNextMessage},
        {QZMulti::V1::EncodeMessage(sent), QZMulti::V1::DecodeNextMessage},
        {QZMulti::V2::EncodeData(sent, 1, 2), decodeV2},
        {QZMulti::V2::EncodeShortData(sent), decodeV2}};

    for (const auto& [frame, decode] : framings)
    {
        ByteRing ring;
        AppendToRing(ring, "some garbage"s);
        CNetworkMessage received;
        for (const uint8_t byte : frame)
        {
            // Each incomplete beginning must be refused without losing a byte of the frame, even
            // though the payload contains the packet start QZMlt itself.
            ASSERT_FALSE(decode(ring, received));
            ring.Write(&byte, 1);
        }
        ASSERT_TRUE(decode(ring, received));
        EXPECT_EQ(received.GetPayload(), sent.GetPayload());
        EXPECT_EQ(ring.GetLength(), 0u);
    }
}

TEST(RingFraming, PacketsOfVersionTwoHaveTheirBytes)
{
    using namespace QZMulti::V2;
    CNetworkMessage message;
    // Written with the lowest byte first, this becomes 61 62 63 64, which is abcd.
    message.WriteUInt32(0x64636261);
    // Numbers take four bytes and lengths two, lowest byte first: 0x102 becomes 2 1 0 0. The s
    // suffix keeps the zero bytes, at which a plain literal would end.
    const std::pair<std::vector<uint8_t>, std::string> cases[] = {
        {EncodeHandshake("id", 0x102, 3, false), "QZMlt\0\2\2\0id\2\1\0\0\3\0\0\0"s},
        {EncodeHandshake("id", 0x102, 3, true), "QZMlt\x10\2\2\0id"s},
        {EncodeHangup(4, 5), "QZMlt\1\4\0\0\0\5\0\0\0"s},
        {EncodeData(message, 4, 5), "QZMlt\2\4\0\0\0\5\0\0\0\4\0abcd"s},
        {EncodeShortData(message), "QZMlt\x12\4\0abcd"s},
        {EncodeAck(6), "QZMlt\3\6\0\0\0"s}};
    for (const auto& [encoded, expected] : cases)
        EXPECT_EQ(std::string(encoded.begin(), encoded.end()), expected);
}

TEST(RingFraming, DamageLeavesLittleInTheRing)
{
    // Of the twenty junk bytes the last six stay, as a packet may be starting in them. After a
    // valid start, a bad version or length empties the ring: 1 2 is 513 and 1 0x80 is 32769.
    const std::pair<std::string, uint32_t> cases[] = {{"twenty bytes of junk", 6},
                                                      {"QZMlt\0\1 another version"s, 0},
                                                      {"QZMlt\0\2\1\2 a session id of 513 bytes"s, 0},
                                                      {"QZMlt\x12\0\0 no data"s, 0},
                                                      {"QZMlt\x12\1\x80 too much data"s, 0}};
    for (const auto& [bytes, left] : cases)
    {
        ByteRing ring;
        AppendToRing(ring, bytes);
        QZMulti::V2::SPacket packet;
        EXPECT_FALSE(QZMulti::V2::DecodeNextPacket(packet, ring));
        EXPECT_EQ(ring.GetLength(), left) << bytes;
    }
}

} // namespace
