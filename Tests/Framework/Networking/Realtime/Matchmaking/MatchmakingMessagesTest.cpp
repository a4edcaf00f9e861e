/*
 * Checks that matchmaking messages keep their exact bytes and get through framing, cutting and
 * damage. ReadBack serves the test that compares single messages with bytes written out by hand.
 * The stream tests draw random payloads with DrawPayloads, frame them with MakeStream and feed the
 * result to ReceiveInPieces, which runs both receivers on the same pieces. One generator with a
 * fixed seed passes through all these steps, so an added or removed draw changes whatever is drawn
 * after it.
 */
#include "Framework/Networking/Realtime/Matchmaking/MatchmakingMessages.h"

#include "Framework/Networking/Realtime/Framing.h"
#include "Framework/Networking/Realtime/LatencyMessages.h"
#include "Framework/Networking/Realtime/Legacy/LegacyReceiveBuffer.h"
#include "Tests/Support/LocalMatchmaker.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

#include <random>

namespace
{
using namespace LegacyNet;
using namespace std::string_literals;
using Payloads = std::vector<std::vector<uint8_t>>;

// The class must put exactly these bytes on the wire, read them back, and refuse every beginning of them.
template <class Message> Message ReadBack(const Message& sent, const std::string& bytes)
{
    EXPECT_EQ(std::string(sent.GetPayload().begin(), sent.GetPayload().end()), bytes);
    CNetworkMessage received;
    // Stops one byte short of the whole payload, so each shorter beginning, the empty one
    // included, must be refused.
    for (size_t size = 0; size < sent.GetPayload().size(); ++size)
    {
        received.SetPayload(std::span(sent.GetPayload()).first(size));
        EXPECT_FALSE(Message().Deserialize(received)) << size;
    }
    received = sent;
    // Bytes behind the known fields must not make reading fail, so a message may grow at its end.
    received.WriteString("what a later version adds");
    Message read;
    EXPECT_TRUE(read.Deserialize(received));
    return read;
}

// Messages of every kind, whose texts and numbers are full of start and finish codes.
Payloads DrawPayloads(std::mt19937& random, size_t count)
{
    const auto text = [&]
    {
        const char* const syllables[] = {"FN", "VEXA", "F", "N", "Fn", "QZMlt", "x"};
        std::string drawn;
        // About one text in ten has 300 syllables, some 690 bytes on average and so longer than
        // the largest piece of 500 in ReceiveInPieces; the others have none to four, so empty
        // texts occur too.
        for (size_t left = random() % 10 == 0 ? 300 : random() % 5; left > 0; --left)
            drawn += syllables[random() % std::size(syllables)];
        return drawn;
    };
    // Lies on the little-endian wire as 46 4e 46 4e, the letters FNFN, so that a number too can
    // look like the end of a frame.
    constexpr uint32_t c_finishCodes = 0x4e464e46;
    Payloads payloads;
    while (payloads.size() < count)
    {
        CStringNetworkMessage gameEvent("GE");
        gameEvent.WriteString(text());
        // All twelve kinds are built in each round and one is picked, so the number of draws does
        // not depend on the pick.
        const CNetworkMessage kinds[] = {gameEvent,
                                         CReadyToPlayMessage(),
                                         CAcceptGameMessage(),
                                         CLatencyTestMessage(c_finishCodes, c_finishCodes, 7),
                                         CLatencyReportMessage(c_finishCodes),
                                         CSpecifyMatchTicketMessage(c_finishCodes, 1.0f, 2.0f, text()),
                                         CLookingForGameMessage(c_finishCodes, 1.0f, text(), text()),
                                         CCreatePrivateMatchMessage(text()),
                                         CInvitePlayerToMatchMessage(text(), {text(), text()}),
                                         CFindInvitedGamesMessage(text()),
                                         CNotifyInvitedGamesMessage({text(), text(), text()}),
                                         CRequestGameMessage(text(), c_finishCodes, c_finishCodes)};
        payloads.push_back(kinds[random() % std::size(kinds)].GetPayload());
    }
    return payloads;
}

std::vector<uint8_t> MakeStream(eRealtimeProtocol protocol, const Payloads& payloads)
{
    std::vector<uint8_t> stream;
    for (CNetworkMessage message; const std::vector<uint8_t>& payload : payloads)
    {
        message.SetPayload(payload);
        std::ranges::copy(protocol == eRealtimeProtocol::VEXA ? VEXA::EncodeMessage(message)
                                                              : QZMulti::V1::EncodeMessage(message),
                          std::back_inserter(stream));
    }
    return stream;
}

// What the receivers of the two roads make of a stream that arrives in pieces.
std::array<Payloads, 2> ReceiveInPieces(eRealtimeProtocol protocol, std::span<const uint8_t> stream,
                                        std::mt19937& random)
{
    std::array<Payloads, 2> received;
    CLegacyReceiveBuffer buffer(0);
    ByteRing ring;
    while (!stream.empty())
    {
        // About three pieces in four have 1 to 8 bytes and the rest 1 to 500, cut down to what is
        // left. Without the 1 + a piece could be empty and bring the stream no nearer to its end.
        const auto piece = stream.first(std::min<size_t>(stream.size(), 1 + random() % (random() % 4 ? 8 : 500)));
        stream = stream.subspan(piece.size());
        for (const CNetworkMessage& message : buffer.Take(protocol, piece))
            received[0].push_back(message.GetPayload());
        ring.Write(piece.data(), piece.size());
        // One piece may finish several messages or none, so decode until the ring yields no more;
        // an unfinished message waits there for the next piece.
        for (CNetworkMessage message; protocol == eRealtimeProtocol::VEXA
                                          ? VEXA::DecodeNextMessage(ring, message)
                                          : QZMulti::V1::DecodeNextMessage(ring, message);)
            received[1].push_back(message.GetPayload());
    }
    return received;
}
} // namespace

TEST(MatchmakingMessages, LieOnTheWireAsOtherProgramsExpect)
{
    const CMatchmakingPort ourTitle(1);
    using Texts = std::vector<std::string>;

    // A text is its length in four bytes, low byte first, and then its letters, so a tag of three
    // letters begins with 3 0 0 0. The s suffix matters: without it the expected string would end
    // at the first zero byte.
    const auto search = ReadBack(CLookingForGameMessage(5, 2.0f, "a", "bc"),
                                 "\3\0\0\0PLZ\5\0\0\0\0\0\0\x40\3\0\0\0\0\0\0\0\1\0\0\0a\2\0\0\0bc"s);
    EXPECT_EQ(search.GetRating(), 2.0f);
    EXPECT_EQ(search.GetSecondText(), "bc");
    // The reals take eight bytes here, not four as in the search above: 2 ends in 40 and -2 in c0.
    const auto ticket = ReadBack(CSpecifyMatchTicketMessage(7, 2.0f, -2.0f, "t"),
                                 "\3\0\0\0TKT\7\0\0\0\0\0\0\0\0\0\0\0\0\0\0\x40\0\0\0\0\0\0\0\xc0\0\0\0\0\1\0\0\0t"s);
    EXPECT_EQ(ticket.GetSecondReal(), -2.0);
    EXPECT_EQ(ReadBack(CCreatePrivateMatchMessage("k"), "\3\0\0\0CPM\3\0\0\0\0\0\0\0\1\0\0\0k"s).GetMatchKey(), "k");
    // The list is its count, 2, followed by the texts; the empty name stays in it as a length of
    // zero.
    EXPECT_EQ(ReadBack(CInvitePlayerToMatchMessage("k", {"a", ""}), "\3\0\0\0IPM\1\0\0\0k\2\0\0\0\1\0\0\0a\0\0\0\0"s)
                  .GetInvitees(),
              Texts({"a", ""}));
    EXPECT_EQ(ReadBack(CFindInvitedGamesMessage("p"), "\3\0\0\0FIG\1\0\0\0p"s).GetPlayer(), "p");
    EXPECT_EQ(ReadBack(CNotifyInvitedGamesMessage(), "\3\0\0\0NIG\0\0\0\0"s).GetGames(), Texts());
    // This ticket needs more than 32 bits: its 1 lies in the fifth of eight bytes, and a reader of
    // four bytes would get 0.
    EXPECT_EQ(
        ReadBack(CRequestGameMessage("h", 2, 1ull << 32), "\3\0\0\0REQ\1\0\0\0h\2\0\0\0\0\0\0\0\1\0\0\0"s).GetTicket(),
        1ull << 32);
    ReadBack(CAcceptGameMessage(), "\3\0\0\0ACC\0\0\0\0"s);
}

TEST(MatchmakingMessages, RefuseOtherTagsEmptyKeysAndCountsThatLie)
{
    EXPECT_FALSE(CLeftSideMessage().Deserialize(CRightSideMessage()));
    EXPECT_FALSE(CLeftSideMessage().Deserialize(CStringNetworkMessage("LFTX")));
    // A message made without arguments has an empty key. Its bytes are well formed, yet reading
    // must refuse them.
    EXPECT_FALSE(CCreatePrivateMatchMessage().Deserialize(CCreatePrivateMatchMessage()));
    EXPECT_FALSE(CInvitePlayerToMatchMessage().Deserialize(CInvitePlayerToMatchMessage("", {"a"})));
    EXPECT_FALSE(CFindInvitedGamesMessage().Deserialize(CFindInvitedGamesMessage()));

    // Promises 0xffffffff texts, the first of 0xfffffffe bytes, and then ends after 15 bytes.
    // Position 15 plus that length wraps to 13 in 32 bits, so a bounds check that added them in 32
    // bits would let it pass.
    CStringNetworkMessage boastful("NIG");
    boastful.WriteUInt32(0xffffffff);
    boastful.WriteUInt32(0xfffffffe);
    EXPECT_FALSE(CNotifyInvitedGamesMessage().Deserialize(boastful));
}

TEST(MatchmakingMessages, ArriveWholeAndInOrderHoweverTheStreamIsCut)
{
    std::mt19937 random(1);
    const Payloads sent = DrawPayloads(random, 300);
    // The stream is a temporary that the span sees only during the call; what comes back owns its
    // bytes, so the loop can go on after the stream is gone.
    for (const eRealtimeProtocol protocol : {eRealtimeProtocol::VEXA, eRealtimeProtocol::QZMultiV1})
        for (const Payloads& received : ReceiveInPieces(protocol, MakeStream(protocol, sent), random))
            EXPECT_TRUE(received == sent);
}

TEST(MatchmakingMessages, MostSurviveInADamagedStream)
{
    const CLogCapture log;
    std::mt19937 random(2);
    const Payloads sent = DrawPayloads(random, 600);
    for (const eRealtimeProtocol protocol : {eRealtimeProtocol::VEXA, eRealtimeProtocol::QZMultiV1})
    {
        std::vector<uint8_t> stream = MakeStream(protocol, sent);
        // At most 150 bytes change, since a place can be hit twice or be given the value it had.
        for (int damage = 0; damage < 150; ++damage)
            stream[random() % stream.size()] = static_cast<uint8_t>(random());
        // Only the number is compared: 600 / 4 is 150, so each receiver must deliver at least 151
        // messages.
        for (const Payloads& received : ReceiveInPieces(protocol, stream, random))
            EXPECT_GT(received.size(), sent.size() / 4);
    }
}
