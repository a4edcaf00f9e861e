/*
 * Leads the players' side of matchmaking from the connect to the server up to the hand over of the
 * partner's connection, with a local matchmaker or with loopback peers that speak the server's and
 * the partner's lines. One manager serves the players of a test. A player changes state both in
 * the manager's callbacks and in its own Update, so some helpers run only the manager, to hold a
 * player where he is, and others run both. The tests look at the order of states, the waits
 * between retries and the messages kept until the match is ready.
 */
#include "Framework/Networking/Realtime/Matchmaking/LegacyMatchmakingClient_PWAR.h"

#include "Framework/Networking/Realtime/Framing.h"
#include "Framework/Networking/Realtime/LatencyMessages.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Networking/Realtime/Matchmaking/MatchmakingMessages.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Support/LocalMatchmaker.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/LoopbackPeer.h"

#include <gmock/gmock.h>

namespace
{
using namespace LegacyNet;
using enum eMatchmakingState;

class MatchmakingClient : public testing::Test
{
protected:
    struct SPlayer : CLegacyMatchmakingClient_PWAR
    {
        // Connects at once, so the manager and a CMatchmakingPort, where one is used, must exist
        // before the player.
        SPlayer() { ConnectToServer(); }
        void NoteState()
        {
            if (states.back() != static_cast<int>(GetState()))
                states.push_back(static_cast<int>(GetState()));
        }
        void MessageReceived(uint64_t id, const CNetworkMessage& message) override
        {
            CLegacyMatchmakingClient_PWAR::MessageReceived(id, message);
            NoteState(); // one Update of the manager can pass through two
            // Counted after the base class is done with the message, so Tell returns only when it
            // has taken effect.
            ++messages;
        }

        // Set before the constructor's body runs, so the list begins with the state from before
        // the connect.
        std::vector<int> states = {static_cast<int>(GetState())};
        int messages = 0;
    };

    bool PlayUntil(std::initializer_list<SPlayer*> players, const std::function<bool()>& isDone)
    {
        return PollUntil(
            [&]
            {
                std::ranges::for_each(players, &SPlayer::NoteState);
                manager.Update(c_frameTime);
                std::ranges::for_each(players, &SPlayer::NoteState);
                // Asked before the players are updated, so that they stay in the state that was
                // waited for.
                if (isDone())
                    return true;
                for (SPlayer* const player : players)
                    player->Update(SGameTime(c_frameTime));
                return false;
            });
    }
    bool Reach(SPlayer& player, eMatchmakingState state)
    {
        // The player's own Update is left out, so no retry starts and no wait runs down meanwhile.
        return PollUntil([&] { return manager.Update(c_frameTime), player.GetState() == state; });
    }
    bool Match(SPlayer& one, SPlayer& other)
    {
        return PlayUntil({&one, &other}, [&] { return one.GetPeerConnectionId() && other.GetPeerConnectionId(); });
    }
    void Tell(SPlayer& player, CLoopbackPeer& peer, const CNetworkMessage& message)
    {
        peer.Write(VEXA::EncodeMessage(message));
        const int before = player.messages;
        ASSERT_TRUE(PollUntil([&] { return manager.Update(c_frameTime), player.messages > before; }));
    }
    static bool HasHeard(CLoopbackPeer& peer, const CNetworkMessage& message)
    {
        // Looks through all that the peer has read so far. Where char is signed, a letter of 0xFF
        // would be -1 and never equal the frame's 255, hence the projection.
        return !std::ranges::search(peer.Read(), VEXA::EncodeMessage(message), {}, AsByte).empty();
    }
    bool Hears(CLoopbackPeer& peer, const CNetworkMessage& message)
    {
        return PollUntil([&] { return manager.Update(c_frameTime), HasHeard(peer, message); });
    }
    // The seconds that each retry is waited for, until the client gives up.
    std::vector<float> CountRetries(SPlayer& player, eMatchmakingState waiting, const std::function<void()>& fail)
    {
        std::vector<float> waits;
        while (waits.size() < 10)
        {
            fail();
            EXPECT_TRUE(Reach(player, waiting));
            float waited = 0.0f;
            // Half-second steps: a result of 4.5 means that eight steps were not enough and the
            // ninth ended the wait.
            for (; player.GetState() == waiting; waited += 0.5f)
                player.Update(SGameTime(0.5f));
            if (player.GetState() > waiting) // each failed state follows its wait
                break;
            // The failure that makes the client give up adds no number, so three entries mean
            // three retries and four failures.
            waits.push_back(waited);
        }
        return waits;
    }
    static uint8_t AsByte(char letter) { return static_cast<uint8_t>(letter); }

    static constexpr float c_frameTime = 0.02f;

    CLogCapture log;
    CLegacyNetConnectionManager manager;
};
} // namespace

TEST_F(MatchmakingClient, QuickMatchesInARowEndInTheQueuesOfTwoSides)
{
    const CLocalMatchmaker service;
    for (int match = 0; match < 20; ++match)
    {
        SPlayer players[2];
        for (SPlayer& player : players)
            ASSERT_TRUE(PlayUntil({&player}, [&] { return player.GetState() == ConnectedToServer; }));
        for (SPlayer& player : players)
            player.LookForGame(0x00010001, 12.0f);
        ASSERT_TRUE(Match(players[0], players[1]));
        EXPECT_NE(players[0].IsLeftSide(), players[1].IsLeftSide());

        CLegacyNetworkQueue queues[2];
        const uint64_t firstID = players[0].GetPeerConnectionId();
        for (const int side : {0, 1})
        {
            players[side].HandOverTo(queues[side]);
            players[side].NoteState();
            // A retry or a failure on the way would add a number, so this also shows that each
            // match succeeded at the first try.
            EXPECT_THAT(players[side].states, testing::ElementsAre(0, 3, 7, 10, 13, 14, 15, 16));
        }
        // Sent on the first player's connection and read from the other queue: the connections
        // outlive the hand over, and the queue is now the one that hears them.
        manager.Send(firstID, CStringNetworkMessage("hello"));
        CNetworkMessage received;
        ASSERT_TRUE(PollUntil([&] { return manager.Update(c_frameTime), queues[1].PopReceivedMessage(received); }));
        EXPECT_TRUE(CStringNetworkMessage("hello").Deserialize(received));
    }
}

TEST_F(MatchmakingClient, AGuestFindsHisInvitationAndJoinsWhateverTheNames)
{
    const CLocalMatchmaker service;
    SPlayer host;
    SPlayer guest;
    ASSERT_TRUE(Reach(host, ConnectedToServer) && Reach(guest, ConnectedToServer));
    host.CreatePrivateMatch("qz_ABFNKL");
    host.InvitePlayersToMatch("qz_ABFNKL", {"BoFN"});

    std::vector<std::string> found;
    // Asks again from inside its own answer and names itself in doing so, so it must live as long
    // as answers can come.
    const std::function<void(const std::vector<std::string>&)> listener = [&](const std::vector<std::string>& keys)
    {
        found = keys;
        guest.FindInvitedGames("BoFN", listener); // the last answer will cross the request to join
    };
    guest.FindInvitedGames("BoFN", listener);
    // Early answers can be empty, when the question reaches the service ahead of the invitation.
    ASSERT_TRUE(PlayUntil({&host, &guest}, [&] { return !found.empty(); }));
    EXPECT_THAT(found, testing::ElementsAre("qz_ABFNKL"));

    guest.LookForGameWithStrings("BoFN", found[0]);
    ASSERT_TRUE(Match(host, guest));
    EXPECT_TRUE(host.IsLeftSide());
    EXPECT_FALSE(guest.IsLeftSide());
}

TEST_F(MatchmakingClient, AnOldVersionIsTurnedAway)
{
    const CLocalMatchmaker service({.minVersion = 1});
    SPlayer player;
    ASSERT_TRUE(Reach(player, ConnectedToServer));
    player.CreatePrivateMatch("key");
    ASSERT_TRUE(Reach(player, ServerFailed));
    EXPECT_TRUE(player.IsVersionUnsupported());
}

TEST_F(MatchmakingClient, GivesUpOnAServerThatIsNotThere)
{
    CLoopbackPeer server;
    server.Refuse();
    const CMatchmakingPort port(server.GetHost().port);
    SPlayer player;
    EXPECT_THAT(CountRetries(player, ServerRetryWait, [] {}), testing::ElementsAre(0.5f, 4.5f, 4.5f));
    EXPECT_EQ(player.GetState(), ServerFailed);
}

TEST_F(MatchmakingClient, ARequestAheadOfAConnectThatFailsGoesOutWithTheNext)
{
    CLoopbackPeer server;
    server.Refuse();
    const CMatchmakingPort port(server.GetHost().port);
    SPlayer player;
    player.LookForGameWithStrings("own", "key");
    ASSERT_TRUE(Reach(player, ServerRetryWait));
    server.ListenAgain();
    // One update is enough, as the first retry does not wait; the request is not given again.
    player.Update(SGameTime());
    ASSERT_TRUE(Reach(player, AwaitingMatch));
    server.Accept();
    EXPECT_TRUE(Hears(server, CLookingForGameMessage(0, 0.0f, "own", "key")));
}

TEST_F(MatchmakingClient, RepeatsItsSearchAndItsCallToThePartnerThreeTimes)
{
    CLoopbackPeer server;
    CLoopbackPeer partner;
    partner.Refuse();
    const CMatchmakingPort port(server.GetHost().port);
    {
        SPlayer player;
        ASSERT_TRUE(Reach(player, ConnectedToServer));
        server.Accept();
        player.CreatePrivateMatch("key");
        // An answer that makes no sense here fails the search, but the connection to the server
        // stays and carries the next try.
        EXPECT_THAT(CountRetries(player, SearchRetryWait, [&] { Tell(player, server, CStringNetworkMessage("?")); }),
                    testing::ElementsAre(0.5f, 1.5f, 1.5f));
        EXPECT_EQ(player.GetState(), SearchFailed);
        EXPECT_TRUE(Hears(server, CLookingForGameMessage(0, 0.0f, "key")));
        server.HangUp();
    }
    SPlayer player;
    ASSERT_TRUE(Reach(player, ConnectedToServer));
    server.Accept();
    player.LookForGame(1, 1.0f);
    Tell(player, server, CRequestGameMessage("127.0.0.1", partner.GetHost().port, 7));
    EXPECT_THAT(CountRetries(player, PartnerRetryWait, [] {}), testing::ElementsAre(0.5f, 5.5f, 5.5f));
    EXPECT_EQ(player.GetState(), PartnerFailed);
}

TEST_F(MatchmakingClient, KeepsWhatThePartnerSaysEarlyAndWaitsUntilHeIsReady)
{
    CLoopbackPeer server;
    CLoopbackPeer partner;
    const CMatchmakingPort port(server.GetHost().port);
    SPlayer player;
    ASSERT_TRUE(Reach(player, ConnectedToServer));
    server.Accept();
    player.LookForGame(1, 1.0f);
    Tell(player, server, CLeftSideMessage());
    // The ticket is wider than the 32 bits that go to the partner: of 0x500000007 only 7 is left.
    Tell(player, server, CRequestGameMessage("127.0.0.1", partner.GetHost().port, 0x500000007));
    ASSERT_TRUE(Reach(player, PartnerConnected));
    partner.Accept();
    EXPECT_TRUE(Hears(partner, CSpecifyMatchTicketMessage(7)) && Hears(server, CConnectedToPlayerMessage()));

    player.Update(SGameTime());
    Tell(player, partner, CStringNetworkMessage("first"));
    // With 0 as its second number the test is sent back; the one with 1 further down completes the
    // player's own latency test.
    Tell(player, partner, CLatencyTestMessage(123, 0));
    EXPECT_TRUE(Hears(partner, CLatencyTestMessage(123, 0)));
    EXPECT_EQ(player.GetState(), LatencyTest);
    Tell(player, partner, CLatencyTestMessage(0, 1));
    Tell(player, partner, CStringNetworkMessage("second"));
    EXPECT_EQ(player.GetState(), Matched);
    // Matched is not enough: there is no connection to hand out until the partner says that he is
    // ready.
    EXPECT_EQ(player.GetPeerConnectionId(), 0u);
    Tell(player, partner, CReadyToPlayMessage());
    EXPECT_NE(player.GetPeerConnectionId(), 0u);
    Tell(player, partner, CLatencyTestMessage(456, 0)); // his queue's: it must not come back
    manager.Send(player.GetPeerConnectionId(), CStringNetworkMessage("last"));
    EXPECT_TRUE(Hears(partner, CStringNetworkMessage("last")));
    // Messages leave in order, so once "last" has arrived, an echo would have been there before
    // it.
    EXPECT_FALSE(HasHeard(partner, CLatencyTestMessage(456, 0)));

    CNetworkMessage message;
    // The partner's two early texts come out in their order, without the latency and ready
    // messages around them.
    for (const char* const tag : {"first", "second"})
        EXPECT_TRUE(player.TakeGameMessages(message) && CStringNetworkMessage(tag).Deserialize(message));
    EXPECT_FALSE(player.TakeGameMessages(message));
    partner.HangUp();
    EXPECT_TRUE(Reach(player, PartnerFailed));
}
