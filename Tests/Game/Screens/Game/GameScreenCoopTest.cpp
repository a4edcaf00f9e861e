/*
 * Plays one side of a coop game with no partner connected, by giving the game screen a network
 * queue and reading what it sends. StartAs picks the side, 0 for the host and 1 for the guest, and
 * TakeSent empties the list, so each check sees only the records since the last one.
 */
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Game/Objects/Maps/Map.h"
#include "Tests/Game/Screens/Game/GameScreenFixture.h"

#include <algorithm>

namespace
{

class CoopGameScreen : public GameScreen
{
protected:
    // The systems hold a pointer to the queue, which is destroyed right after this body, so the
    // game has to be left first.
    ~CoopGameScreen() override { game.Leave(); }

    void StartAs(int side)
    {
        packet.coop = true;
        packet.coopSide = side;
        systems.networkQueue = &queue;
        Start();
        // Drops what the start itself sent.
        queue.ClearLists();
    }

    // The numbers of the records sent since the last call, without the ticks.
    std::vector<int> TakeSent()
    {
        // The record's number is a single byte at this place in the payload.
        constexpr size_t c_typeOffset = 10;
        std::vector<int> types;
        for (const CNetworkMessage& message : queue.GetSendList())
            types.push_back(message.GetPayload()[c_typeOffset]);
        std::erase(types, NET_TICK);
        queue.ClearLists();
        return types;
    }

    CLegacyNetworkQueue queue;
};

} // namespace

TEST_F(CoopGameScreen, TheHostStartsRoundsAndCountsLives)
{
    StartAs(0);
    // Host and guest number their towers from ranges far apart, so ids made on both sides at once
    // cannot clash.
    EXPECT_LT(game.Place("DiruRidaze", {100.0f, 300.0f}).UniqueId, 1000u);
    EXPECT_EQ(screen->GetPlayerArea(0).maxX, 222.5f);
    screen->RequestStartRound();
    EXPECT_EQ(TakeSent(), (std::vector<int>{NET_FAST_FORWARD, NET_HOST_STARTING_ROUND}));
    // At 5000 the plimb is past the end of the road and costs a life in the next step.
    game.Spawn("Red", 5000.0f);
    game.Step();
    EXPECT_EQ(Books().Health, 199);
    EXPECT_EQ(TakeSent(), std::vector<int>{NET_LIVES});
    PopRound();
    EXPECT_EQ(TakeSent(), (std::vector<int>{NET_LIVES, NET_ROUND_COMPLETE}));
    EXPECT_EQ(Books().Money, 1300.0 + 20.0 + 200.0); // the pops are shared
}

TEST_F(CoopGameScreen, TheGuestAsksAndLeavesTheLivesToTheHost)
{
    StartAs(1);
    EXPECT_GE(game.Place("DiruRidaze", {400.0f, 300.0f}, 1).UniqueId, 0x80000000u);
    screen->RequestStartRound();
    screen->ToggleFastForward();
    EXPECT_EQ(TakeSent(), (std::vector<int>{NET_REQUEST_START_ROUND, NET_REQUEST_FAST_FORWARD}));
    // The guest only asks: neither the round nor the speed changes before the host answers.
    EXPECT_EQ(std::pair(Round(), screen->m_gameSpeed), std::pair(0, 1.0f));

    game.StartRound(1);
    game.Spawn("Red", 5000.0f);
    game.Step();
    PopRound();
    // A plimb got through here as well, but the guest waits for the host's count.
    EXPECT_EQ(Books().Health, 200);
    EXPECT_EQ(TakeSent(), std::vector<int>{NET_ROUND_COMPLETE});
}

TEST_F(CoopGameScreen, EveryStartWaitsForThePartner)
{
    StartAs(0);
    // The second pass shows that the partner's first answer is not taken for the next start.
    for (int start = 0; start < 2; ++start)
    {
        screen->StartLoading();
        EXPECT_FALSE(screen->IsReadyToFinish());
        NetworkMessageTranslator(systems.eventManager, queue.GetSendList().back()); // the partner says the same
        EXPECT_TRUE(screen->IsReadyToFinish());
    }
}

TEST_F(CoopGameScreen, WhoPlaysOnAloneGetsAllTowersAndThePartnersCash)
{
    StartAs(1);
    const CBaseTower& own = game.Place("DiruRidaze", {400.0f, 300.0f}, 1);
    CBaseTower* const waiting = game.Build("DiruRidaze", {300.0f, 300.0f}, 1);
    // A pending tower is not in play yet, but it too has to become the player's own.
    systems.towerManager->AddPendingTower(-1.0f, waiting);
    Books().m_partner.m_allyMoney = 70.0f;
    game.Step(60);

    systems.eventManager->SendEvent(CDisconnectGameEvent(""));
    screen->ContinueWithoutPartner();
    game.Step(2);
    EXPECT_TRUE(own.IsLocal() && waiting->IsLocal() && waiting->IsInPlay);
    // The 1300 of the start and the partner's 70.
    EXPECT_EQ(Books().Money, 1370.0);
    TakeSent();
    PopRound();
    EXPECT_TRUE(TakeSent().empty());
}
