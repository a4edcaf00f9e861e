/*
 * Runs connections against each other in memory and checks which messages arrive when packets are
 * lost, doubled, reordered or come at the wrong time. A pass moves queued messages into a
 * connection, advances its time and takes out one packet. The test then decides whether and when
 * the other end takes that packet, decodes it and notes the message numbers. The last tests try
 * the delivery queue and the session lookup by themselves.
 */
#include "Framework/Networking/Realtime/Connections/ConnectionMap.h"

#include "Framework/Networking/Realtime/Connections/MessageQueue.h"
#include "Tests/Framework/Networking/Realtime/Connections/NumberedMessages.h"

#include <gtest/gtest.h>

#include <random>

namespace
{
using eState = CConnection::eState;

// A connection without sockets; the test carries its packets.
struct SConnectionEnd
{
    SConnectionEnd(bool server, bool udp = true, eRealtimeProtocol protocol = eRealtimeProtocol::QZMultiV2)
        : connection(server, udp, protocol, server ? "" : "session", 1)
    {
        connection.transportConnections.emplace_back();
        queue.AddSendQueue(1);
    }

    // Feeds a packet in as if a socket had read it and drains queue 1 at once, so received keeps
    // the order of delivery.
    void Take(const std::vector<uint8_t>& packet)
    {
        connection.incoming.Write(packet.data(), packet.size());
        connection.Receive(queue);
        for (CNetworkMessage message; queue.Receive(message, 1); queue.PopReceiveQueue(1))
            received.push_back(ReadMessageNumber(message));
    }

    // One sending pass: the packet that leaves, if any.
    std::vector<uint8_t> Pass()
    {
        // A delegate has no send queue before its connection is ready.
        if (!connection.IsV2() || connection.IsHandshakeCompleted())
            queue.FlushSendQueueToConnection(&connection);
        // A pass counts as 1/80 s, so the 30 * 80 and 3 * 80 passes below are 30 and 3 seconds of
        // connection time.
        connection.Update(0.0125f);
        std::vector<uint8_t> packet;
        // Read leaves the packet in the ring, so it must be discarded too. With nothing to send,
        // the result stays empty.
        connection.outgoing.Read(packet);
        connection.outgoing.Discard(1);
        return packet;
    }

    CConnection connection;
    CMessageQueue queue;
    std::vector<int> received;
};

TEST(Connection, MessagesCrossABadLineOnceAndInOrder)
{
    for (const uint32_t seed : {1u, 2u, 3u, 4u, 5u})
    {
        std::mt19937 random(seed);
        SConnectionEnd ends[] = {{false}, {true}};
        std::vector<std::vector<uint8_t>> underWay[2];
        for (uint32_t i = 0; i < 100; ++i)
            for (SConnectionEnd& end : ends)
                end.queue.Send(1, MakeNumberedMessage(i, 8 + i));

        for (int pass = 0; pass < 30 * 80; ++pass)
            for (int side = 0; side < 2; ++side)
            {
                auto& line = underWay[side];
                // Of five equal chances, one loses the packet, three send it once and one sends it
                // twice.
                line.insert(line.end(), std::array{0u, 1u, 1u, 1u, 2u}[random() % 5], ends[side].Pass());
                std::ranges::shuffle(line, random);
                // Up to three shuffled packets stay under way, so later ones can overtake them.
                // With three waiting, a doubled packet makes five and two are delivered.
                for (; line.size() > 3; line.pop_back())
                    ends[1 - side].Take(line.back());
            }
        for (const SConnectionEnd& end : ends)
        {
            EXPECT_EQ(end.received, NumbersBelow(100)) << seed;
            EXPECT_FALSE(end.connection.HasPendingSend()) << seed;
        }
    }
}

TEST(Connection, AHandshakeGetsThroughWhicheverPacketIsLostAndWithoutAMessage)
{
    for (int lost = 0; lost < 3; ++lost)
    {
        SConnectionEnd ends[] = {{false}, {true}};
        int sent = 0;
        for (int pass = 0; pass < 3 * 80; ++pass)
            for (int side = 0; side < 2; ++side)
            {
                // The manager, too, passes over a connection that says it has nothing to do.
                if (ends[side].connection.outgoing.GetLength() == 0 && !ends[side].connection.HasPendingSend())
                    continue;
                // Only packets that exist are counted, over both directions together. With lost ==
                // 1 the first packet arrives, the second is dropped and the third arrives, so the
                // ends must recover by sending again.
                if (const std::vector<uint8_t> packet = ends[side].Pass(); !packet.empty() && sent++ != lost)
                    ends[1 - side].Take(packet);
            }
        for (const SConnectionEnd& end : ends)
        {
            EXPECT_EQ(end.connection.GetState(), eState::Active) << lost;
            EXPECT_EQ(end.connection.GetSessionID(), "session");
        }
    }
}

TEST(Connection, ALateAcknowledgementOfDataIsNotThatOfTheHangup)
{
    SConnectionEnd client(false);
    SConnectionEnd server(true);
    client.queue.Send(1, MakeNumberedMessage(0));
    server.Take(client.Pass());
    client.Take(server.Pass());
    server.Take(client.Pass());
    server.Take(client.Pass());
    ASSERT_EQ(server.received, NumbersBelow(1));

    client.connection.Hangup();
    // The hangup is held back, so the server's next packet can only acknowledge the data. A client
    // that accepted any acknowledgement would be HungUp before the server had heard of it.
    const std::vector<uint8_t> hangup = client.Pass();
    client.Take(server.Pass());
    EXPECT_EQ(client.connection.GetState(), eState::WaitHangupAck);
    server.Take(hangup);
    EXPECT_EQ(server.connection.GetState(), eState::WaitSendHangupAck);
    client.Take(server.Pass());
    EXPECT_EQ(client.connection.GetState(), eState::HungUp);
}

TEST(Connection, AFullPacketRingLosesNothingOfAStream)
{
    SConnectionEnd sender(false, false, eRealtimeProtocol::QZMultiV1);
    SConnectionEnd receiver(true, false, eRealtimeProtocol::QZMultiV1);
    // Everything is queued before the first pass, while each pass takes out only one packet.
    // Messages that find no room in the outgoing ring must therefore wait their turn instead of
    // being dropped.
    for (uint32_t i = 0; i < 1030; ++i)
        sender.queue.Send(1, MakeNumberedMessage(i));
    for (int pass = 0; pass < 1030; ++pass)
        receiver.Take(sender.Pass());
    EXPECT_EQ(receiver.received, NumbersBelow(1030));
}

TEST(Connection, DataBeforeTheHandshakeIsNotDelivered)
{
    for (const bool server : {false, true})
    {
        SConnectionEnd end(server);
        // The 8 is where an 8-byte first message ends in the stream, so only the missing handshake
        // speaks against delivery. The hangup in between must not change that.
        end.Take(QZMulti::V2::EncodeData(MakeNumberedMessage(0), 8, 0));
        end.Take(QZMulti::V2::EncodeHangup(0, 0));
        end.Take(QZMulti::V2::EncodeData(MakeNumberedMessage(0), 8, 0));
        EXPECT_TRUE(end.received.empty()) << server;
    }
}

TEST(DeliveryQueue, CopiesOfAnEarlyMessageLeaveRoomForTheLateOne)
{
    CDeliveryQueue queue(false);
    // Message 1 ends at byte 16 and message 0 at byte 8, so message 1 has to wait. If each copy
    // took a place, the queue would be full, message 0 would be refused and message 1 could never
    // be delivered.
    for (uint32_t copy = 0; copy < CDeliveryQueue::c_capacity; ++copy)
        queue.ReceiveIncoming(MakeNumberedMessage(1), 16, 0);
    EXPECT_TRUE(queue.ReceiveIncoming(MakeNumberedMessage(0), 8, 0));

    std::vector<int> delivered;
    for (CNetworkMessage message; queue.TakeNextIncoming(message);)
        delivered.push_back(ReadMessageNumber(message));
    EXPECT_EQ(delivered, NumbersBelow(2));
}

TEST(ConnectionMap, OnlyANamedSessionThatWasEstablishedCanBeContinued)
{
    // Each row after the first changes one column of it, and only the first is to be found.
    const struct
    {
        const char* sessionID;
        bool acknowledged, closing, garbage, found;
    } cases[] = {{"a", true, false, false, true},
                 {"", true, false, false, false},
                 {"a", false, false, false, false},
                 {"a", true, true, false, false},
                 {"a", true, false, true, false}};
    for (const auto& [sessionID, acknowledged, closing, garbage, found] : cases)
    {
        auto earlier = std::make_unique<CConnection>(true, true, eRealtimeProtocol::QZMultiV2, "", 1);
        std::vector<uint8_t> bytes = QZMulti::V2::EncodeHandshake(sessionID, 0, 0, false);
        // The acknowledgement follows the handshake in the same bytes, so the single Receive below
        // establishes the session.
        if (acknowledged)
            std::ranges::copy(QZMulti::V2::EncodeAck(0), std::back_inserter(bytes));
        earlier->incoming.Write(bytes.data(), bytes.size());
        CMessageQueue queue;
        earlier->Receive(queue);
        if (closing)
            earlier->Hangup();
        earlier->garbage = garbage;

        CConnectionMap map;
        map.AddConnection(std::move(earlier));
        const CConnection later(true, true, eRealtimeProtocol::QZMultiV2, sessionID, 2);
        EXPECT_EQ(map.FindOtherWithSessionID(&later) != nullptr, found)
            << sessionID << acknowledged << closing << garbage;
    }
}

} // namespace
