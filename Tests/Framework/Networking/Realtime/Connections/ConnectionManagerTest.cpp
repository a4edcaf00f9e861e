/*
 * Connects two connection managers on this machine, each with its own network thread, and checks
 * what their delegates hear and receive over TCP, and over UDP through a relay that loses and
 * reorders datagrams. Reports can come from the network threads, while messages wait until the
 * test calls UpdateDelegates(). RunUntil() does that in every step, PollUntil() alone does not.
 * The last tests hand a running connection over to a network queue, which takes the place of the
 * recording delegate.
 */
#include "Framework/Networking/Realtime/Connections/ConnectionManager.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Networking/Realtime/Connections/TransitionalNetworkQueueImpl.h"
#include "Framework/Networking/Realtime/Legacy/LegacyNetworkQueueImpl.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Framework/Networking/Realtime/Connections/NumberedMessages.h"
#include "Tests/Support/LoopbackPeer.h"

#include <boost/asio/ip/udp.hpp>
#include <optional>
#include <random>

namespace
{
using Transport::eMethod;
using Reports = std::vector<std::string>;

// The network thread can report while the test reads, so m_mutex guards the reports. received
// needs no lock, because UpdateDelegates() delivers messages on the thread of the test.
class CRecordingDelegate : public IConnectionDelegate
{
public:
    // Has to happen here and not in the base class, where the overrides and the members that a
    // report needs would already be gone.
    ~CRecordingDelegate() override { Unbind(); }

    Reports GetReports() const
    {
        const std::lock_guard lock(m_mutex);
        return m_reports;
    }
    bool Heard(const std::string& report) const { return std::ranges::count(GetReports(), report) > 0; }
    // Sends from up to, but not including, to on the last connection that became ready. Each
    // message has to be accepted, even while that connection is closed and waits for Reconnect().
    void SendNumbers(uint32_t from, uint32_t to, size_t size = 8)
    {
        for (uint32_t number = from; number < to; ++number)
            EXPECT_TRUE(SendMessage(id, MakeNumberedMessage(number, size)));
    }

    std::atomic<uint64_t> id = 0; // the last that became ready
    std::vector<int> received;
    const CConnectionManager* askForReason = nullptr;
    std::atomic<eDisconnectReason> endReason = eDisconnectReason::Other; // its answer at the last ConnectionClosed

private:
    // The id is set after the report is stored, so a test that waits for the id finds the report.
    // Failures and closings pass no id, and the last one stays for Reconnect() and later
    // questions.
    void Record(const char* report, uint64_t readyID = 0)
    {
        const std::lock_guard lock(m_mutex);
        m_reports.push_back(report);
        if (readyID != 0)
            id = readyID;
    }
    void ConnectionOpened(uint64_t ready) override { Record("opened", ready); }
    void ConnectionAccepted(uint64_t ready) override { Record("accepted", ready); }
    void ConnectionReconnected(uint64_t ready, const std::string&) override { Record("reconnected", ready); }
    void ConnectionFailed(uint64_t) override { Record("failed"); }
    void ConnectionClosed(uint64_t closed) override
    {
        // Asks before it records, so that whoever sees "closed" can rely on endReason.
        if (askForReason)
            endReason = askForReason->GetDisconnectReason(closed);
        Record("closed");
    }
    bool MessageReceived(uint64_t, const CNetworkMessage& message) override
    {
        received.push_back(ReadMessageNumber(message));
        return true;
    }

    mutable std::mutex m_mutex;
    Reports m_reports;
};

// Carries datagrams between clients and a server. Of five it drops one and holds another back until a later one has
// passed. Each client has a port of its own towards the server, as behind a router.
class CLossyRelay
{
    using udp = boost::asio::ip::udp;

public:
    explicit CLossyRelay(uint16_t serverPort) : m_server(boost::asio::ip::address_v4::loopback(), serverPort) {}

    uint16_t GetPort() const { return m_front.local_endpoint().port(); }

    void Pump()
    {
        udp::endpoint sender;
        while (m_front.available() > 0)
        {
            const std::string datagram = Receive(m_front, sender);
            // A new sender gets a route with its own socket, so a client that returns with another
            // socket has another address for the server too. For a known sender the route stays,
            // and the socket made here is closed again.
            SRoute& route = m_routes.try_emplace(sender, SRoute{MakeSocket()}).first->second;
            Forward(datagram, route.heldUp, route.back, m_server);
        }
        for (auto& [client, route] : m_routes)
            while (route.back.available() > 0)
                Forward(Receive(route.back, sender), route.heldDown, m_front, client);
    }

private:
    struct SRoute
    {
        udp::socket back;
        std::vector<std::string> heldUp = {};
        std::vector<std::string> heldDown = {};
    };

    udp::socket MakeSocket() { return {m_context, {boost::asio::ip::address_v4::loopback(), 0}}; }

    static std::string Receive(udp::socket& socket, udp::endpoint& sender)
    {
        std::string datagram(socket.available(), '\0');
        datagram.resize(socket.receive_from(boost::asio::buffer(datagram), sender));
        return datagram;
    }

    void Forward(const std::string& datagram, std::vector<std::string>& held, udp::socket& socket,
                 const udp::endpoint& to)
    {
        // 0 loses the datagram, 1 holds it, and 2 to 4 send it and then all that is held in this
        // direction, newest first: if A and B are held and C passes, the order is C, B, A. When
        // the traffic stops, what is held stays held, so the sender has to repeat it.
        const auto fate = m_random() % 5;
        const bool dropped = fate == 0;
        const bool heldBack = fate == 1;
        if (dropped)
            return;
        held.push_back(datagram);
        for (; !heldBack && !held.empty(); held.pop_back())
            socket.send_to(boost::asio::buffer(held.back()), to);
    }

    // Stands before the sockets, which are built on it and must be destroyed first.
    boost::asio::io_context m_context;
    udp::endpoint m_server;
    udp::socket m_front = MakeSocket();
    std::map<udp::endpoint, SRoute> m_routes;
    std::mt19937 m_random{7};
};

class ConnectionManager : public testing::Test
{
protected:
    ConnectionManager()
    {
        client.askForReason = clientManager.get();
        server.askForReason = serverManager.get();
    }
    ~ConnectionManager() override
    {
        // Shutdown() still reports closings, and both delegates exist until this body has ended.
        clientManager->Shutdown();
        serverManager->Shutdown();
    }

    std::shared_ptr<CConnectionManager> StartManager()
    {
        const auto manager = std::make_shared<CConnectionManager>(&events);
        // Set before the thread starts, so that no message reaches a delegate on that thread.
        manager->SetUpdateDelegatesOnNetworkThread(false);
        manager->StartNetworkThread();
        return manager;
    }

    bool RunUntil(const std::function<bool()>& isDone)
    {
        const auto step = [&]
        {
            if (relay)
                relay->Pump();
            clientManager->UpdateDelegates();
            serverManager->UpdateDelegates();
            return isDone();
        };
        // Every loss on the relay costs up to a second, which calls for more patience than usual.
        for (int round = 0; round < (relay ? 4 : 1); ++round)
            if (PollUntil(step))
                return true;
        return false;
    }

    uint16_t Listen(eMethod method = eMethod::TCP, eRealtimeProtocol protocol = eRealtimeProtocol::VEXA)
    {
        // Port 0 lets the system choose. The number is known only once the socket is open, hence
        // the wait.
        serverManager->Listen(&server, {"127.0.0.1", "", 0}, method, protocol);
        EXPECT_TRUE(RunUntil([&] { return serverManager->GetListeningPort(&server) != 0; }));
        return serverManager->GetListeningPort(&server);
    }

    uint64_t Connect(const SNetworkHost& host, eMethod method = eMethod::TCP,
                     eRealtimeProtocol protocol = eRealtimeProtocol::VEXA, const std::string& sessionID = "")
    {
        // Connect() fills in the id before it returns, so a test can compare it with the
        // connection that becomes ready.
        uint64_t id = 0;
        clientManager->Connect(id, &client, host, sessionID, method, protocol);
        return id;
    }

    void ConnectPair(eMethod method = eMethod::TCP, eRealtimeProtocol protocol = eRealtimeProtocol::VEXA)
    {
        uint16_t port = Listen(method, protocol);
        // Over UDP the client gets the port of the relay instead of the server's. From here on
        // RunUntil() pumps the relay and waits longer.
        if (method == eMethod::UDP)
            port = relay.emplace(port).GetPort();
        Connect({"127.0.0.1", "", port}, method, protocol, "session");
        ASSERT_TRUE(RunUntil([&] { return client.id != 0 && server.id != 0; }));
    }

    bool BothReceive(size_t count)
    {
        // Waits for the number of messages, then compares the whole lists, so one that came twice
        // or out of order fails the test.
        return RunUntil([&] { return client.received.size() >= count && server.received.size() >= count; }) &&
               client.received == NumbersBelow(count) && server.received == NumbersBelow(count);
    }

    CEventManager events;
    const std::shared_ptr<CConnectionManager> clientManager = StartManager();
    const std::shared_ptr<CConnectionManager> serverManager = StartManager();
    CRecordingDelegate client;
    CRecordingDelegate server;
    std::optional<CLossyRelay> relay;
};

class ConnectionManagerOverTCP : public ConnectionManager, public testing::WithParamInterface<eRealtimeProtocol>
{
};

TEST_P(ConnectionManagerOverTCP, CarriesMessagesAndReportsTheEnd)
{
    ConnectPair(eMethod::TCP, GetParam());
    for (CRecordingDelegate* const side : {&client, &server})
        side->SendNumbers(0, 5, 3000);
    EXPECT_TRUE(BothReceive(5));

    clientManager->CloseConnectionBySession("session");
    ASSERT_TRUE(RunUntil([&] { return server.Heard("closed"); }));
    EXPECT_EQ(client.GetReports(), Reports({"opened", "closed"}));
    EXPECT_EQ(server.GetReports(), Reports({"accepted", "closed"}));
    // Over TCP the partner sees only that the stream has ended. The session over UDP below is
    // told, and has NoReason.
    EXPECT_EQ(serverManager->GetDisconnectReason(server.id), eDisconnectReason::ReadError);
    // Closing by session is final and further messages are refused, whereas after
    // CloseConnection() they are kept for Reconnect().
    EXPECT_FALSE(client.SendMessage(client.id, MakeNumberedMessage(0)));
}

INSTANTIATE_TEST_SUITE_P(, ConnectionManagerOverTCP,
                         testing::Values(eRealtimeProtocol::VEXA, eRealtimeProtocol::QZMultiV1,
                                         eRealtimeProtocol::QZMultiV2));

TEST_F(ConnectionManager, ASessionOverUDPSurvivesLossAndANewSocket)
{
    ConnectPair(eMethod::UDP, eRealtimeProtocol::QZMultiV2);
    for (CRecordingDelegate* const side : {&client, &server})
    {
        // Larger than an ordinary packet, so it has to arrive whole in spite of the losses, and
        // before the small ones.
        side->SendNumbers(0, 1, 4000);
        side->SendNumbers(1, 100);
    }
    ASSERT_TRUE(BothReceive(100));

    // Some are under way when the socket goes, others are sent while there is none.
    client.SendNumbers(100, 110);
    server.SendNumbers(100, 110);
    ASSERT_TRUE(RunUntil([&] { return server.received.size() > 100; }));
    clientManager->CloseConnection(client.id);
    client.SendNumbers(110, 120);
    server.SendNumbers(110, 120);
    // The server takes the returning client as a new connection with a new id, so the old one is
    // noted before Reconnect(). Messages sent under the old id still have to arrive.
    const uint64_t firstID = server.id;
    ASSERT_TRUE(clientManager->Reconnect(client.id));
    ASSERT_TRUE(RunUntil([&] { return server.id != firstID; }));
    EXPECT_TRUE(BothReceive(120));

    clientManager->CloseConnectionBySession("session");
    ASSERT_TRUE(RunUntil([&] { return client.GetReports().size() >= 4 && server.GetReports().size() >= 4; }));
    EXPECT_EQ(client.GetReports(), Reports({"opened", "closed", "reconnected", "closed"}));
    for (const CRecordingDelegate* const side : {&client, &server})
        EXPECT_EQ(side->endReason, eDisconnectReason::NoReason); // told, not timed out
    // A hang-up that is repeated because its answer was lost is answered by a further connection, which then closes.
    Reports serverReports = server.GetReports();
    serverReports.resize(4);
    EXPECT_EQ(serverReports, Reports({"accepted", "closed", "accepted", "closed"}));
}

TEST_F(ConnectionManager, AConnectionWithoutASessionOpensAgain)
{
    ConnectPair();
    EXPECT_FALSE(clientManager->Reconnect(client.id));
    clientManager->CloseConnection(client.id);
    client.SendNumbers(0, 2);
    ASSERT_TRUE(clientManager->Reconnect(client.id));
    EXPECT_TRUE(RunUntil([&] { return server.received == NumbersBelow(2); }));
    // The waiting messages arrived, but the connection counts as opened a second time and not as
    // reconnected.
    EXPECT_EQ(client.GetReports(), Reports({"opened", "closed", "opened"}));
}

TEST_F(ConnectionManager, AConnectionThatIsClosedWhileItOpensStaysClosed)
{
    const SNetworkHost host = {"127.0.0.1", "", Listen()};
    // The ids come from another manager in this test, so clientManager cannot be asked about them.
    client.askForReason = nullptr;
    // An operation comes just after the pass that begins connects, and before any of them can have ended.
    const auto manager = std::make_shared<CConnectionManager>(&events);
    uint64_t id = 0;
    manager->Connect(id, &client, host, "");
    // Queued before the thread starts, as the connect is, which fixes the order of the two. By
    // then id is filled in.
    manager->AddScheduledOperation(0.0f, false, [&] { manager->CloseConnection(id); });
    manager->StartNetworkThread();

    EXPECT_TRUE(RunUntil([&] { return server.Heard("closed"); }));
    manager->Shutdown();
    EXPECT_FALSE(client.Heard("opened"));
}

TEST_F(ConnectionManager, APeerThatNeverEndsItsFrameIsGivenUp)
{
    CLoopbackPeer peer;
    const uint64_t id = Connect(peer.GetHost());
    ASSERT_TRUE(RunUntil([&] { return client.id == id; }));
    peer.Accept();
    // Nothing in these 65539 bytes ends a message, so the client has to stop collecting at some
    // point.
    peer.Write("VEXA" + std::string(65535, 'x'));
    EXPECT_TRUE(RunUntil([&] { return client.Heard("closed"); }));
    EXPECT_EQ(clientManager->GetDisconnectReason(id), eDisconnectReason::ReadError);
    EXPECT_TRUE(client.received.empty());
}

TEST_F(ConnectionManager, ARefusedConnectionFails)
{
    CLoopbackPeer peer;
    peer.Refuse();
    Connect(peer.GetHost());
    ASSERT_TRUE(RunUntil([&] { return !client.GetReports().empty(); }));
    EXPECT_EQ(client.GetReports(), Reports({"failed"}));
}

TEST_F(ConnectionManager, APeerThatTakesNoMoreBytesIsGivenUp)
{
    CLoopbackPeer peer;
    Connect(peer.GetHost());
    ASSERT_TRUE(RunUntil([&] { return client.id != 0; }));
    // 16 << 20 is 16777216 bytes, and this peer reads none of them. The message is accepted all
    // the same, and the connection ends only when the writing gets stuck.
    client.SendNumbers(0, 1, 16 << 20); // more than the system buffers
    EXPECT_TRUE(RunUntil([&] { return client.Heard("closed"); }));
    EXPECT_EQ(client.endReason, eDisconnectReason::Saturated);
}

TEST_F(ConnectionManager, ADelegateMayGoAtAnyMoment)
{
    const uint16_t port = Listen();
    // The delegate lives about a millisecond longer in each round, from 0 to 19, so it can go at
    // different stages of its connection. It also listens, over TCP in even rounds and over UDP in
    // odd ones.
    for (int wait = 0; wait < 20; ++wait)
    {
        CRecordingDelegate passing;
        uint64_t id = 0;
        clientManager->Connect(id, &passing, {"127.0.0.1", "", port}, "");
        clientManager->Listen(&passing, {"127.0.0.1", "", 0}, wait % 2 ? eMethod::UDP : eMethod::TCP,
                              eRealtimeProtocol::QZMultiV2);
        // The first is sure to get as far as an open socket, however slow the machine is.
        ASSERT_TRUE(RunUntil([&] { return server.id != 0; }));
        std::this_thread::sleep_for(std::chrono::milliseconds(wait));
    }
    // No socket is left open.
    EXPECT_TRUE(RunUntil(
        [&]
        {
            const Reports reports = server.GetReports();
            return std::ranges::count(reports, "accepted") == std::ranges::count(reports, "closed");
        }));
}

TEST_F(ConnectionManager, ShutdownEndsWhateverIsUnderWay)
{
    ConnectPair(eMethod::UDP, eRealtimeProtocol::QZMultiV2); // its relay stands still from here on
    CLoopbackPeer silent;
    silent.NeverAnswer();
    Connect(silent.GetHost());
    CLoopbackPeer withoutSession;
    const uint64_t lastID = Connect(withoutSession.GetHost());
    ASSERT_TRUE(PollUntil([&] { return client.id == lastID; }));

    clientManager->Shutdown();
    serverManager->Shutdown();
    // Two became ready, but three end: the one that was still opening is reported as closed, not
    // as failed.
    EXPECT_EQ(client.GetReports(), Reports({"opened", "opened", "closed", "closed", "closed"}));
    EXPECT_EQ(server.GetReports(), Reports({"accepted", "closed"}));
}

TEST_F(ConnectionManager, ShutdownEndsAcceptedConnectionsAndUnansweredHandshakes)
{
    ConnectPair();
    // Its socket takes the handshake in and nobody answers. The server port of 0 is not used.
    const CLossyRelay deaf(0); // never pumped
    Connect({"127.0.0.1", "", deaf.GetPort()}, eMethod::UDP, eRealtimeProtocol::QZMultiV2);
    // A repeating operation without delay is due again at once, and Shutdown() has to end in spite
    // of it.
    clientManager->AddScheduledOperation(0.0f, true, [] {});

    serverManager->Shutdown();
    EXPECT_EQ(server.GetReports(), Reports({"accepted", "closed"}));
    ASSERT_TRUE(RunUntil([&] { return client.Heard("closed"); }));
    clientManager->Shutdown();
    EXPECT_FALSE(clientManager->Reconnect(client.id));
}

TEST_F(ConnectionManager, ScheduledOperationsRunOnceOrAgainAndAgain)
{
    std::atomic<int> once = 0;
    std::atomic<int> repeated = 0;
    clientManager->AddScheduledOperation(0.02f, false, [&] { ++once; });
    clientManager->AddScheduledOperation(0.02f, true, [&] { ++repeated; });
    EXPECT_TRUE(PollUntil([&] { return repeated >= 3; }));
    // After three rounds a second run of the single operation would have shown. Shutdown() comes
    // before the counters go, because both operations hold them by reference.
    clientManager->Shutdown();
    EXPECT_EQ(once, 1);
}

class TransitionalNetworkQueue : public ConnectionManager
{
protected:
    // savedTime is initialised before this body runs and so holds the old time. The clock is
    // shared by the whole program and has to be put back.
    TransitionalNetworkQueue() { g_GameTime.frameTime = 0.05f; }
    ~TransitionalNetworkQueue() override { g_GameTime = savedTime; }

    static constexpr SNetworkQueueSettings c_settings = {60.0f, 2.0f, 1446, true};
    const SGameTime savedTime = g_GameTime;
    uint32_t frame = 0;
};

TEST_F(TransitionalNetworkQueue, TakesOverAConnectionWithItsWaitingMessages)
{
    ConnectPair();
    CTransitionalNetworkQueueImpl queue(clientManager, c_settings);
    server.SendNumbers(0, 1);
    CNetworkMessage message;
    // Waits without UpdateDelegates(), which would give the message to client before the queue
    // takes over.
    ASSERT_TRUE(PollUntil([&] { return client.GetMessageQueue().Receive(message, client.id); }));
    client.SendNumbers(0, 1);
    // The queue has no connection yet and has to keep this one. It must go out behind number 0,
    // which client has already sent.
    queue.Send(MakeNumberedMessage(1));

    ASSERT_TRUE(clientManager->SetConnectionDelegate(client.id, &queue));
    EXPECT_EQ(queue.GetConnectedHost().host, "127.0.0.1");
    queue.Update(++frame);
    ASSERT_TRUE(RunUntil([&] { return server.received == NumbersBelow(2); }));
    ASSERT_TRUE(queue.PopReceivedMessage(message));
    EXPECT_EQ(ReadMessageNumber(message), 0);

    // The partner stays silent.
    while (queue.IsConnected() && frame < 2000)
        queue.Update(++frame);
    // The loop above runs on game time, not real time: its limit of 2000 frames is 100 seconds,
    // and the tolerance of 0.2 is four frames.
    EXPECT_NEAR(static_cast<float>(frame) * g_GameTime.frameTime, c_settings.receiveTimeout, 0.2f);
    EXPECT_TRUE(RunUntil([&] { return server.Heard("closed"); }));
    // The queue is the delegate now, so client hears nothing of the end.
    EXPECT_EQ(client.GetReports(), Reports({"opened"}));
}

TEST_F(TransitionalNetworkQueue, IsNotConnectedByAConnectionThatHasJustEnded)
{
    ConnectPair();
    clientManager->CloseConnection(client.id);
    CTransitionalNetworkQueueImpl queue(clientManager, c_settings);
    clientManager->SetConnectionDelegate(client.id, &queue);
    EXPECT_FALSE(queue.IsConnected());
}

// The clocks stand still, so the round trip is 0 however long the test takes.
TEST_F(TransitionalNetworkQueue, TheOffsetOfTheClocksIsNoPartOfThePingOnEitherRoad)
{
    CLegacyNetConnectionManager legacyManager;
    // The two clocks are 97000 apart. That difference would show in a ping that mixed the time of
    // one side with that of the other.
    CLegacyNetworkQueueImpl older(c_settings, [] { return 1000u; });
    CTransitionalNetworkQueueImpl newer(serverManager, c_settings, [] { return 98000u; });
    legacyManager.Connect(eRealtimeProtocol::VEXA, {"127.0.0.1", "", Listen()}, &older);
    ASSERT_TRUE(PollUntil([&] { return server.id != 0; }));
    serverManager->SetConnectionDelegate(server.id, &newer);

    // -1 stands for no sample yet, since a real one may be 0.
    double pings[2] = {-1.0, -1.0};
    ASSERT_TRUE(RunUntil(
        [&]
        {
            legacyManager.Update(0.05f);
            // A frame only now and then: the dead-man switch must not outrun the network thread.
            g_GameTime.frameTime = ++frame % 20 == 0 ? 0.05f : 0.0f;
            older.Update(frame);
            newer.Update(frame);
            older.PopPingSample(pings[0]);
            newer.PopPingSample(pings[1]);
            return pings[0] >= 0.0 && pings[1] >= 0.0;
        }));
    EXPECT_EQ(pings[0], 0.0);
    EXPECT_EQ(pings[1], 0.0);
}

} // namespace
