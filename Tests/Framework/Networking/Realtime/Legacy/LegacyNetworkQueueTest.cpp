/*
 * Tests the queue between the game's frames and one legacy connection, mostly by calling its
 * delegate directly instead of going through a manager. Messages to send wait in a list until a
 * connected manager can take them, and received ones until they are popped. The queue also
 * measures round trips and hangs up on silence or on a change of network. Its sense of time comes
 * from the global frame time, the frame number and a clock function, all of which the tests set.
 */
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"

#include "Framework/Networking/Realtime/Framing.h"
#include "Framework/Networking/Realtime/LatencyMessages.h"
#include "Framework/Networking/Realtime/Legacy/LegacyNetworkQueueImpl.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/LoopbackPeer.h"

#include <gmock/gmock.h>

namespace
{
class LegacyNetworkQueue : public testing::Test
{
protected:
    ~LegacyNetworkQueue() override { g_GameTime = SGameTime(); }

    void Frame(float seconds)
    {
        g_GameTime.frameTime = seconds;
        queue.Update(++frame);
        queue.Update(frame); // counts for nothing
    }
    void Report(eConnectionStatus status) { delegate.ConnectionStateChanged_(1, status); }

    static constexpr SNetworkQueueSettings c_settings = {60.0f, 2.0f, 1446, true};

    CLogCapture log;
    CLegacyNetworkQueue queue;
    CLegacyNetConnectionManager::IConnectionDelegate& delegate = *queue.GetLegacyConnectionDelegate();
    uint32_t frame = 0;
};

template <class Queue> std::vector<double> PopPingSamples(Queue& queue)
{
    std::vector<double> samples;
    for (double seconds = 0.0; queue.PopPingSample(seconds);)
        samples.push_back(seconds);
    return samples;
}
} // namespace

TEST_F(LegacyNetworkQueue, TalksToAPartnerAndKeepsWhatCouldNotBeHandedOn)
{
    CLoopbackPeer peer;
    CLegacyNetConnectionManager manager;
    CNetworkMessage message;
    message.WriteString("hello");
    const std::vector<uint8_t> bytes = VEXA::EncodeMessage(message);
    const uint64_t id = manager.Connect(eRealtimeProtocol::VEXA, peer.GetHost(), &delegate);
    queue.Send(message);
    Frame(0.02f);
    EXPECT_EQ(queue.GetSendList().size(), 1u);

    ASSERT_TRUE(PollUntil([&] { return manager.Update(0.0f), queue.IsConnected(); }));
    EXPECT_EQ(queue.GetConnectedHost().port, peer.GetHost().port);
    peer.Accept();
    // Two steps: the frame hands the list to the manager, and the manager's update writes it to
    // the socket.
    Frame(0.02f);
    manager.Update(0.02f);
    EXPECT_TRUE(PollUntil([&] { return peer.Read() == std::string(bytes.begin(), bytes.end()); }));

    CNetworkMessage received;
    peer.Write(bytes);
    ASSERT_TRUE(PollUntil([&] { return manager.Update(0.0f), queue.PopReceivedMessage(received); }));
    EXPECT_EQ(received.GetPayload(), message.GetPayload());

    // Received but not popped before the disconnect: the message is withheld while there is no
    // connection and comes out after the next one is reported.
    delegate.MessageReceived(id, message);
    queue.Disconnect();
    EXPECT_FALSE(queue.PopReceivedMessage(received));
    manager.Update(0.0f);
    EXPECT_EQ(manager.GetHost(id).port, 0);
    Report(eConnectionStatus::Connected);
    EXPECT_TRUE(queue.PopReceivedMessage(received));
}

TEST_F(LegacyNetworkQueue, TwoQueuesWhoseClocksAreFarApartBothMeasureTheRoundTrip)
{
    constexpr uint64_t c_frameTime = 10; // milliseconds
    // Both ways are multiples of the frame time, or the exact lookup by arrival time below would
    // miss messages. Sent at 2000, one from side 0 arrives at 2030.
    constexpr uint64_t c_wayFrom[2] = {30, 170};
    uint64_t now = 0;
    CLegacyNetworkQueueImpl queues[2] = {CLegacyNetworkQueueImpl(c_settings, [&] { return now; }),
                                         CLegacyNetworkQueueImpl(c_settings, [&] { return now + 97'000; })};
    for (CLegacyNetworkQueueImpl& each : queues)
        each.ConnectionStateChanged_(1, eConnectionStatus::Connected);

    // Without a manager the messages stay in the send lists, and the test carries them.
    std::multimap<uint64_t, std::pair<int, CNetworkMessage>> onTheWay;
    std::vector<double> samples[2];
    g_GameTime.frameTime = c_frameTime / 1000.0f;
    for (; now < 9000; now += c_frameTime)
    {
        for (auto [due, end] = onTheWay.equal_range(now); due != end; ++due)
            queues[due->second.first].MessageReceived(1, due->second.second);
        for (const int side : {0, 1})
        {
            queues[side].Update(++frame);
            for (const CNetworkMessage& message : queues[side].GetSendList())
                onTheWay.insert({now + c_wayFrom[side], {1 - side, message}});
            std::ranges::copy(PopPingSamples(queues[side]), std::back_inserter(samples[side]));
            queues[side].ClearLists();
        }
    }
    // The first of four tests arrives before any report.
    EXPECT_THAT(samples[0], testing::ElementsAre(0.2, 0.2, 0.2));
    // The difference of the clocks cancels out: 30 + 97000 one way and 170 - 97000 the other add
    // up to 200 milliseconds, so both sides get 0.2 seconds.
    EXPECT_THAT(samples[1], testing::ElementsAre(0.2, 0.2, 0.2));
}

TEST_F(LegacyNetworkQueue, KeepsTheLastTenSamplesThatCanBeTrue)
{
    CLegacyNetworkQueueImpl impl(c_settings, [] { return 100'000; });
    impl.ConnectionStateChanged_(1, eConnectionStatus::Connected);
    // As a transitional queue sends them, with the report inside.
    for (uint32_t report = 1000; report <= 11'000; report += 1000)
        impl.MessageReceived(1, LegacyNet::CLatencyTestMessage(100'000, 0, report));
    // This report of 61 seconds is refused and pushes nothing out. Of the eleven before it, 1 to
    // 11 seconds, the oldest made room for the last.
    impl.MessageReceived(1, LegacyNet::CLatencyTestMessage(100'000, 0, 61'000));
    EXPECT_THAT(PopPingSamples(impl), testing::ElementsAre(2, 3, 4, 5, 6, 7, 8, 9, 10, 11));

    CNetworkMessage received;
    // The queue keeps latency tests to itself, while a report that comes as a message of its own
    // is handed to the game.
    EXPECT_FALSE(impl.PopReceivedMessage(received));
    impl.MessageReceived(1, LegacyNet::CLatencyReportMessage(5));
    EXPECT_TRUE(impl.PopReceivedMessage(received));

    impl.ConnectionStateChanged_(2, eConnectionStatus::Connected); // another partner, another clock
    impl.MessageReceived(2, LegacyNet::CLatencyTestMessage(100'000, 0, 0));
    EXPECT_THAT(PopPingSamples(impl), testing::IsEmpty());
}

TEST_F(LegacyNetworkQueue, DropsAPartnerAfterAMinuteOfSilenceInWhichLongFramesCountLittle)
{
    // 3600 frames of 1/60 second make the minute; 1200 frames of 5 seconds mean that each counts
    // as only 0.05.
    for (const auto& [frameTime, expectedFrames] : {std::pair(1.0f / 60.0f, 3600), std::pair(5.0f, 1200)})
    {
        Report(eConnectionStatus::Connected);
        // At most 50 counted seconds, so the partner is still there. If the message below did not
        // restart the count, only 2600 or 200 frames would remain.
        for (int step = 0; step < 1000; ++step)
            Frame(frameTime);
        delegate.MessageReceived(1, LegacyNet::CLatencyTestMessage(0, 0, 0));
        int frames = 0;
        for (; frames < 10'000 && queue.IsConnected(); ++frames)
            Frame(frameTime);
        EXPECT_NEAR(frames, expectedFrames, 2);
    }
    EXPECT_TRUE(log.Has("(local dead-man switch)"));
}

TEST_F(LegacyNetworkQueue, HangsUpWhenAKnownKindOfNetworkChanges)
{
    using enum eNetworkReachability;
    // Each step is compared with the one before: a change away from WiFi or cellular hangs up, a
    // change from Unknown does not.
    const std::pair<eNetworkReachability, bool> steps[] = {{WiFiOrEthernet, true}, {WiFiOrEthernet, true},
                                                           {Cellular, false},      {WiFiOrEthernet, false},
                                                           {Unknown, false},       {Cellular, true}};
    for (const auto& [reachability, staysConnected] : steps)
    {
        Report(eConnectionStatus::Connected);
        queue.OnReachabilityChanged(reachability);
        EXPECT_EQ(queue.IsConnected(), staysConnected);
    }
    EXPECT_TRUE(log.Has("reachability change (WiFi/Ethernet became Cellular)"));
}
