/*
 * Takes two players through a local matchmaker, from the search to the exchange of game messages.
 * Each player's client connects and searches, then hands over to the player's queue, which carries
 * the messages alone once the client is gone. Clients and queues advance only in Step, so each
 * wait keeps stepping the players until its condition holds.
 */
#include "Framework/Events/EventManager.h"
#include "Framework/Networking/Realtime/Connections/ConnectionManager.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Networking/Realtime/Matchmaking/LegacyMatchmakingClient_PWAR.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Framework/Networking/Realtime/Connections/NumberedMessages.h"
#include "Tests/Support/LocalMatchmaker.h"
#include "Tests/Support/LoopbackPeer.h"

#include <optional>

namespace
{

// What the application and a lobby do, on the newer road or on the older one.
struct SPlayerOnRoad
{
    // The manager holds a pointer to events, and the queue and client share the manager, so the
    // order of the members matters: events must be built first and destroyed last. On the older
    // road the manager is null.
    explicit SPlayerOnRoad(bool newerRoad)
        : manager(newerRoad ? std::make_shared<CConnectionManager>(&events) : nullptr),
          queue(manager, 60.0f, 2.0f, 1446, true, newerRoad), client(std::in_place, nullptr, "", manager)
    {
        if (manager)
        {
            // Set before the thread starts, so that delegates are updated only by Step, on the
            // test's own thread.
            manager->SetUpdateDelegatesOnNetworkThread(false);
            manager->StartNetworkThread();
        }
        client->ConnectToServer();
    }
    ~SPlayerOnRoad()
    {
        if (manager)
            manager->Shutdown();
    }

    void Step(float frameTime = 0.0f)
    {
        if (manager)
            manager->UpdateDelegates();
        CNetworkMessage message;
        if (client)
        {
            client->Update(SGameTime(frameTime));
            // Game messages that already reached the client are read before those of the queue,
            // because the test compares received with an ordered list.
            client->HandOverTo(queue);
            while (client->TakeGameMessages(message))
                received.push_back(ReadMessageNumber(message));
        }
        queue.Update(++frame);
        while (queue.PopReceivedMessage(message))
            received.push_back(ReadMessageNumber(message));
    }
    // Needs a client, so it must not be asked after the client has been reset.
    bool Is(eMatchmakingState state) const { return client->GetState() == state; }

    CEventManager events;
    std::shared_ptr<CConnectionManager> manager;
    CLegacyNetworkQueue queue;
    std::optional<CLegacyMatchmakingClient_PWAR> client;
    std::vector<int> received;
    uint32_t frame = 0;
};

// The parameters: whether the partner takes the newer road too, and whether they meet by a code.
class MatchOnTheNewerRoad : public testing::TestWithParam<std::tuple<bool, bool>>
{
protected:
    MatchOnTheNewerRoad() { g_GameTime.frameTime = 0.0f; } // no pings, no dead-man switch
    ~MatchOnTheNewerRoad() override { g_GameTime = savedTime; }

    bool RunUntil(const std::function<bool()>& isDone)
    {
        return PollUntil(
            [&]
            {
                ours.Step();
                partner.Step();
                legacyManager.Update(0.02f);
                return isDone();
            });
    }

    // Copied before the constructor's body sets the frame time to 0, so the destructor can put the
    // global back as it was.
    const SGameTime savedTime = g_GameTime;
    CLocalMatchmaker service;
    CLegacyNetConnectionManager legacyManager;
    // The players come after the service because they connect as soon as they are built. They are
    // also destroyed before it.
    SPlayerOnRoad ours{true};
    SPlayerOnRoad partner{std::get<0>(GetParam())};
};

TEST_P(MatchOnTheNewerRoad, LeadsToTwoQueuesThatOutliveTheirClients)
{
    // Ours is asked before its connection is open.
    if (std::get<1>(GetParam()))
        ours.client->LookForGameWithStrings("qz_BoFN", "qz_ABFNKL");
    else
        ours.client->LookForGame(0x00010001, 1.0f);
    ASSERT_TRUE(RunUntil([&] { return partner.Is(eMatchmakingState::ConnectedToServer); }));
    if (std::get<1>(GetParam()))
        partner.client->CreatePrivateMatch("qz_ABFNKL");
    else
        partner.client->LookForGame(0x00030003, 1.0f);

    constexpr eMatchmakingState c_end = eMatchmakingState::HandedOver;
    ASSERT_TRUE(RunUntil([&] { return ours.Is(c_end) && partner.Is(c_end); }));
    EXPECT_NE(ours.client->IsLeftSide(), partner.client->IsLeftSide());

    for (SPlayerOnRoad* const player : {&ours, &partner})
    {
        // With the clients gone, the numbers can only travel through the queues. The wait below
        // needs exactly 0 to 9 in order on both sides, so a lost, doubled or swapped message makes
        // it fail.
        player->client.reset();
        for (uint32_t number = 0; number < 10; ++number)
            player->queue.Send(MakeNumberedMessage(number));
    }
    EXPECT_TRUE(RunUntil([&] { return ours.received == NumbersBelow(10) && partner.received == NumbersBelow(10); }));

    partner.queue.Disconnect();
    EXPECT_TRUE(RunUntil([&] { return !ours.queue.IsConnected(); }));
}

INSTANTIATE_TEST_SUITE_P(, MatchOnTheNewerRoad, testing::Combine(testing::Bool(), testing::Bool()));

TEST(NewerRoadWithoutAServer, EndsInServerFailed)
{
    CLoopbackPeer nobody;
    nobody.Refuse();
    // Must be in place before the player is built, since its constructor already connects.
    const CMatchmakingPort port(nobody.GetHost().port);
    SPlayerOnRoad player(true);
    EXPECT_TRUE(PollUntil(
        [&]
        {
            player.Step(1.0f);
            return player.Is(eMatchmakingState::ServerFailed);
        }));
}

} // namespace
