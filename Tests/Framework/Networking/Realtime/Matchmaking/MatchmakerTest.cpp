/*
 * Checks the matchmaker first as a bare lobby, fed with messages by player number, and then as a
 * running service on loopback sockets. In the lobby tests the fixture takes the place of the
 * network and keeps the pairs and the last answer. Over sockets a pair first gets tickets, then
 * each player opens a second connection that begins with his ticket, and from there the service
 * passes on bytes whatever they are. The rest is about limits: who is hung up on, when an
 * invitation ends, and that closed connections give their descriptors back.
 */
#include "Tools/Matchmaker/Matchmaker.h"

#include "Framework/Networking/Realtime/Framing.h"
#include "Tests/Support/LocalMatchmaker.h"
#include "Tests/Support/LoopbackPeer.h"
#include "Tools/Matchmaker/Lobby.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <list>

#include <boost/asio/read.hpp>

namespace
{
using namespace LegacyNet;

class MatchmakerLobby : public testing::Test, public CLobby::IDelegate
{
protected:
    void SendToPlayer(uint64_t, const CNetworkMessage& message) override { lastAnswer = message; }
    void PlayersPaired(uint64_t left, uint64_t right) override { pairs.emplace_back(left, right); }

    std::vector<std::string> FindInvitations(const std::string& player)
    {
        lobby.Receive(99, CFindInvitedGamesMessage(player));
        CNotifyInvitedGamesMessage answer;
        EXPECT_TRUE(answer.Deserialize(lastAnswer));
        return answer.GetGames();
    }

    CMatchmakingPort ourTitle{1};
    CLobby lobby{*this, 0};
    CNetworkMessage lastAnswer;
    std::vector<std::pair<uint64_t, uint64_t>> pairs;
};

// A connection to the service that does what the test says, and waits for it.
class CCaller
{
public:
    explicit CCaller(const CMatchmaker& service)
    {
        m_socket.connect({boost::asio::ip::address_v4::loopback(), service.GetPort()});
    }
    CCaller(const CMatchmaker& service, const CNetworkMessage& first) : CCaller(service)
    {
        Write(VEXA::EncodeMessage(first));
    }

    template <class Bytes> void Write(const Bytes& bytes)
    {
        // The service may hang up in the middle of a write; the error is kept in the member
        // instead of thrown, since an exception in a writer's thread would end the program.
        boost::asio::write(m_socket, boost::asio::buffer(bytes), m_error);
    }
    void HangUp() { m_socket.close(); }
    void AwaitAnswer() { m_socket.wait(m_socket.wait_read); }

    // Goes byte by byte, so nothing behind the message with the ticket is taken from the socket;
    // other messages before it are skipped. The lower 32 bits are what the ticket message takes.
    uint32_t ReadTicket()
    {
        ByteRing ring;
        for (uint8_t byte = 0; boost::asio::read(m_socket, boost::asio::buffer(&byte, 1));)
        {
            ring.Write(&byte, 1);
            CNetworkMessage message;
            if (CRequestGameMessage request; VEXA::DecodeNextMessage(ring, message) && request.Deserialize(message))
                return static_cast<uint32_t>(request.GetTicket());
        }
        return 0;
    }
    void ReadAnswers(int count)
    {
        ByteRing ring;
        for (std::array<uint8_t, 4096> bytes; count > 0;)
        {
            ring.Write(bytes.data(), m_socket.read_some(boost::asio::buffer(bytes)));
            for (CNetworkMessage message; VEXA::DecodeNextMessage(ring, message);)
                --count;
        }
    }
    std::string ReadUntilClosed()
    {
        std::string bytes;
        boost::asio::read(m_socket, boost::asio::dynamic_buffer(bytes), m_error);
        return bytes;
    }

private:
    boost::asio::io_context m_context;
    boost::asio::ip::tcp::socket m_socket{m_context};
    boost::system::error_code m_error;
};

std::array<CSpecifyMatchTicketMessage, 2> GetTickets(const CMatchmaker& service)
{
    CCaller host(service, CCreatePrivateMatchMessage("key"));
    CCaller guest(service, CLookingForGameMessage(0, 0.0f, "", "key"));
    // Both callers hang up on return, so the tickets have to be good without the connections that
    // they came on.
    return {CSpecifyMatchTicketMessage(host.ReadTicket()), CSpecifyMatchTicketMessage(guest.ReadTicket())};
}
} // namespace

TEST_F(MatchmakerLobby, PairsTheOldestThatSuitsWithTheHostOnTheLeft)
{
    lobby.Receive(1, CLookingForGameMessage(0x00010002));
    lobby.Receive(2, CLookingForGameMessage(0x00020001));
    lobby.Receive(3, CLookingForGameMessage(0x00010001)); // one half in common with each
    // This wish shares a bit with 0x00020001 in each half, but none with 0x00010002 in the lower
    // half. So 3 goes to 2, although 1 has waited longer.
    lobby.Receive(3, CLookingForGameMessage(0x00030001)); // another wish, and not his own partner
    lobby.Receive(4, CLookingForGameMessage(0x00030003));

    lobby.Receive(5, CLookingForGameMessage(0x00030003, 0.0f, "own", "early"));
    lobby.Receive(6, CLookingForGameMessage(0x00030003, 0.0f, "own", "early"));
    // The host comes after those who look for him; the older of the two gets him, and the host is
    // on the left though he came last.
    lobby.Receive(7, CLookingForGameMessage(0, 0.0f, "early"));

    // The second request of 9 does not cost him his place: with 8 forgotten, he is taken before
    // 10.
    for (const uint64_t host : {8, 9, 10, 9})
        lobby.Receive(host, CCreatePrivateMatchMessage("key"));
    lobby.Forget(8);
    lobby.Receive(11, CLookingForGameMessage(0, 0.0f, "own", "key"));

    using testing::Pair;
    EXPECT_THAT(pairs, testing::ElementsAre(Pair(2, 3), Pair(1, 4), Pair(7, 5), Pair(9, 11)));
}

TEST_F(MatchmakerLobby, OnlyItsHostInvitesToAMatchAndOnlyWhileHeWaits)
{
    lobby.Receive(1, CCreatePrivateMatchMessage("one"));
    lobby.Receive(2, CCreatePrivateMatchMessage("two"));
    lobby.Receive(1, CInvitePlayerToMatchMessage("one", {"Ann", "Bob"}));
    lobby.Receive(2, CInvitePlayerToMatchMessage("two", {"Ann"}));
    lobby.Receive(2, CInvitePlayerToMatchMessage("one", {"Eve"}));
    lobby.Receive(2, CInvitePlayerToMatchMessage("two", {std::string(300, 'x')}));
    const std::string endless(300, 'k');
    lobby.Receive(3, CCreatePrivateMatchMessage(endless));
    lobby.Receive(3, CInvitePlayerToMatchMessage(endless, {"Ann"}));
    EXPECT_THAT(FindInvitations("Ann"), testing::ElementsAre("one", "two"));
    EXPECT_THAT(FindInvitations("Eve"), testing::IsEmpty());
    EXPECT_THAT(FindInvitations(std::string(300, 'x')), testing::IsEmpty());
    lobby.Forget(1);
    EXPECT_THAT(FindInvitations("Bob"), testing::IsEmpty());
}

TEST_F(MatchmakerLobby, AnInvitationEndsWithItsMatchOrWhenLaterOnesPushItOut)
{
    const auto host = [&](uint64_t player, const std::string& key)
    {
        lobby.Receive(player, CCreatePrivateMatchMessage(key));
        lobby.Receive(player, CInvitePlayerToMatchMessage(key, {"Ann", "Ann"}));
    };
    for (const auto& [player, key] : {std::pair(1, "left"), {2, "found"}, {3, "changed"}, {4, "crowded"}, {5, "open"}})
        host(player, key);
    lobby.Forget(1);
    host(1, "newest");
    lobby.Receive(6, CLookingForGameMessage(0, 0.0f, "", "found"));
    lobby.Receive(3, CCreatePrivateMatchMessage("uninvited"));
    // Repeated names count: 255 later invitations leave Ann's standing, and the single one below
    // pushes it out.
    lobby.Receive(4, CInvitePlayerToMatchMessage("crowded", std::vector<std::string>(255, "Bob")));
    EXPECT_THAT(FindInvitations("Ann"), testing::ElementsAre("crowded", "open", "newest"));
    lobby.Receive(4, CInvitePlayerToMatchMessage("crowded", {"Bob"}));
    EXPECT_THAT(FindInvitations("Ann"), testing::ElementsAre("open", "newest"));
}

TEST(Matchmaker, RelaysEveryByteAfterTheTicketAlsoThoseOfAPlayerWhoHasLeft)
{
    const CLocalMatchmaker service({.delay = CMatchmaker::Duration(1)});
    const auto tickets = GetTickets(service);
    // Opens with the start code and never finishes a frame, so a service that waited for frames
    // would pass on nothing.
    std::string stream = "VEXA, but no frame";
    while (stream.size() < 1 << 20) // far more than the service holds
        stream += std::to_string(stream.size());

    CCaller early(service, tickets[0]);
    // The write blocks once the buffers are full, so it runs beside the reader. The thread is
    // joined before the caller and the stream that it uses are destroyed.
    const std::jthread writer([&] { early.Write(stream), early.HangUp(); });
    EXPECT_TRUE(CCaller(service, tickets[1]).ReadUntilClosed() == stream);
}

TEST(Matchmaker, AnswersWhoReadsAndLetsGoOfWhoVanishes)
{
    constexpr int c_questions = 1000;
    // The listing's own descriptor is counted both times and cancels out; the service runs in this
    // process, so its sockets are included.
    const auto countDescriptors = [] {
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"),
                             std::filesystem::directory_iterator());
    };
    const CLocalMatchmaker service;
    const auto before = countDescriptors();
    {
        std::list<CCaller> hosts;
        for (int i = 0; i < 50; ++i)
        {
            const std::string key = std::to_string(i) + std::string(250, 'k');
            hosts.emplace_back(service, CCreatePrivateMatchMessage(key));
            hosts.back().Write(VEXA::EncodeMessage(CInvitePlayerToMatchMessage(key, {"Ann"})));
        }
        std::vector<uint8_t> questions;
        for (int i = 0; i < c_questions; ++i)
            std::ranges::copy(VEXA::EncodeMessage(CFindInvitedGamesMessage("Ann")), std::back_inserter(questions));
        // With fifty keys of over 250 letters an answer can exceed 12,500 bytes, and a thousand of
        // them are due to a caller who reads only after his last question.
        CCaller patient(service);
        patient.Write(questions);
        patient.ReadAnswers(c_questions);
        CCaller vanishing(service);
        vanishing.Write(questions);
        vanishing.AwaitAnswer();
    }
    // The service closes its side in its own time; the test ends only when the count is back.
    while (countDescriptors() > before)
        std::this_thread::yield();
}

TEST(Matchmaker, HangsUpOnBadTicketsLongMessagesAndLateComers)
{
    // An hour or nothing, so that only the limit under test can end a connection.
    constexpr CMatchmaker::Duration c_never = std::chrono::hours(1);
    constexpr CMatchmaker::Duration c_atOnce{0};
    {
        const CLocalMatchmaker service({.ticketWait = c_never, .partnerWait = c_never});
        EXPECT_EQ(CCaller(service, CSpecifyMatchTicketMessage(0)).ReadUntilClosed(), "");
        EXPECT_EQ(CCaller(service, CFindInvitedGamesMessage(std::string(40'000, 'x'))).ReadUntilClosed(), "");

        const auto tickets = GetTickets(service);
        CCaller left(service, tickets[0]);
        // Gone at the end of the statement: the left player still gets the word before his own
        // connection is closed.
        CCaller(service, tickets[1]).Write(std::string("bye"));
        EXPECT_EQ(left.ReadUntilClosed(), "bye");
        EXPECT_EQ(CCaller(service, tickets[0]).ReadUntilClosed(), "");
    }
    // First a ticket that has run out by the time it is shown, then a good one whose partner is
    // not waited for.
    for (const CMatchmaker::SOptions& options :
         {CMatchmaker::SOptions{.ticketLifetime = c_atOnce, .partnerWait = c_never}, {.partnerWait = c_atOnce}})
    {
        const CLocalMatchmaker service(options);
        EXPECT_EQ(CCaller(service, GetTickets(service)[0]).ReadUntilClosed(), "");
    }
    const CLocalMatchmaker service({.ticketWait = c_atOnce});
    CCaller stammerer(service);
    stammerer.Write(std::string("VEXA"));
    EXPECT_EQ(stammerer.ReadUntilClosed(), "");
}
