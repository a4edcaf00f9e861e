/*
 * Feeds a receive buffer with reads that are cut at awkward places and checks which payloads and
 * log lines come out. A frame runs from the start code VEXA to the finish code FN; an unfinished
 * one is kept for the next read, and bytes outside a frame are dropped. A good frame that follows
 * rubbish must still come out whole.
 */
#include "Framework/Networking/Realtime/Legacy/LegacyReceiveBuffer.h"

#include "Framework/Networking/Realtime/Framing.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{
using Texts = std::vector<std::string>;

Texts TakeTexts(CLegacyReceiveBuffer& buffer, eRealtimeProtocol protocol, const Texts& reads)
{
    Texts payloads;
    for (const std::string& read : reads)
        for (const CNetworkMessage& message : buffer.Take(protocol, std::vector<uint8_t>(read.begin(), read.end())))
            payloads.emplace_back(message.GetPayload().begin(), message.GetPayload().end());
    return payloads;
}
} // namespace

TEST(LegacyReceiveBuffer, FindsTheFramesAndDropsTheRest)
{
    // The last case fills the buffer to the brim: 4 bytes of start code and c_capacity - 4 others,
    // with no finish code.
    const struct
    {
        Texts reads;
        Texts payloads;
        // Null means that nothing at all may be logged: five stray bytes pass in silence, the
        // seven of 123456 and a line feed do not.
        const char* logged;
    } cases[] = {
        {{"VEXAfirstFNVEXAFNVEXAthirdFN"}, {"first", "", "third"}, nullptr},
        {{"VEXAfirstFNVE", "XAsecondF", "N"}, {"first", "second"}, nullptr},
        {{"abcVEXAx", "yzzyFN"}, {"xyzzy"}, nullptr},
        {{"12345", "VEXAfirstFN"}, {"first"}, nullptr},
        {{"123456\n", "VEXAfirstFN"}, {"first"}, "(chr): 1  2  3  4  5  6  ."},
        {{"lost headFNVEX", "AfirstFN"}, {"first"}, "has no start code"},
        {{"tailFNVEXAfirstFN"}, {"first"}, "finish code appeared before start code"},
        {{"VEXA", std::string(CLegacyReceiveBuffer::c_capacity - 4, 'x'), "VEXAfirstFN"}, {"first"}, "buffer full"},
    };
    for (const auto& [reads, payloads, logged] : cases)
    {
        const CLogCapture log;
        CLegacyReceiveBuffer buffer(0);
        EXPECT_EQ(TakeTexts(buffer, eRealtimeProtocol::VEXA, reads), payloads) << reads[0];
        EXPECT_TRUE(logged ? log.Has(logged) : log.m_lines.empty()) << reads[0];
    }
}

TEST(LegacyReceiveBuffer, AMessageFullOfCodesArrivesWholeWhereverItIsCut)
{
    CNetworkMessage message;
    message.WriteString("IPM");
    // Codes inside a string, even a whole empty frame, must not be taken for those of the frame.
    message.WriteString("qz_FNVEXAFN");
    message.WriteUInt32(1);
    message.WriteString("BoFN");
    const std::string payload(message.GetPayload().begin(), message.GetPayload().end());
    for (const eRealtimeProtocol protocol : {eRealtimeProtocol::VEXA, eRealtimeProtocol::QZMultiV1})
    {
        const std::vector<uint8_t> frame =
            protocol == eRealtimeProtocol::VEXA ? VEXA::EncodeMessage(message) : QZMulti::V1::EncodeMessage(message);
        const std::string stream = std::string(frame.begin(), frame.end()).append(frame.begin(), frame.end());
        // Two equal frames, cut once at each position; a cut at 0 gives an empty first read.
        for (size_t cut = 0; cut < stream.size(); ++cut)
        {
            CLegacyReceiveBuffer buffer(0);
            EXPECT_EQ(TakeTexts(buffer, protocol, {stream.substr(0, cut), stream.substr(cut)}), Texts(2, payload))
                << cut;
        }
    }
}

TEST(LegacyReceiveBuffer, GarbageDoesNotFillTheLog)
{
    std::string garbage;
    // 4096 bytes are 2048 finish codes, so a log line for each would give 4096 over the two reads.
    while (garbage.size() < 4096)
        garbage += "FN";
    const CLogCapture log;
    CLegacyReceiveBuffer buffer(0);
    EXPECT_EQ(TakeTexts(buffer, eRealtimeProtocol::VEXA, {garbage, garbage, "VEXAfirstFN"}), Texts{"first"});
    EXPECT_LT(log.m_lines.size(), 100u);
}
