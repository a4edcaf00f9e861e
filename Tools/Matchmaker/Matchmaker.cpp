/*
 * Accepts connections, pairs their players through the lobby and then relays bytes between the
 * two. The first message of a connection decides its way: a ticket leads through RedeemTicket to
 * its match, anything else to the lobby. PlayersPaired issues the tickets, and the players bring
 * them on new connections, where Join links both directions and passes on what was held. Reading
 * stops while too much waits to be sent and resumes through BacklogShrank. The handlers share
 * their state without locks, because one thread runs them all.
 */
#include "Tools/Matchmaker/Matchmaker.h"

#include "Framework/Networking/Realtime/Framing.h"
#include "Tools/Matchmaker/Link.h"
#include "Tools/Matchmaker/Lobby.h"

#include <list>
#include <map>
#include <random>
#include <thread>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/v6_only.hpp>

namespace ip = boost::asio::ip;

class CMatchmaker::CServer final : CLink::IDelegate, CLobby::IDelegate
{
public:
    explicit CServer(SOptions options);
    ~CServer();

    uint16_t GetPort() const { return m_options.port; }

private:
    using Clock = std::chrono::steady_clock;

    // Reading stops before more than this would wait for one connection.
    static constexpr size_t c_maxHeldBytes = 65535;
    // The connections take turns, and the running games wait while the lobby answers all that one of them has said.
    static constexpr size_t c_bytesPerLobbyRead = 128;
    static constexpr size_t c_maxLobbyFrame = VEXA::c_startCode.size() + c_maxFramedPayload + VEXA::c_finishCode.size();

    enum class eRole
    {
        Silent,
        WaitingForTicket, // or for whatever else its first message turns out to be
        Lobby,
        WaitingForPartner,
        Joined,
        Leaving // the partner has gone; what he left is being sent
    };

    struct SClient
    {
        std::shared_ptr<CLink> link;
        eRole role = eRole::Silent;
        ByteRing received;
        uint64_t match = 0;
        uint64_t partner = 0; // while joined
    };

    struct STicket
    {
        uint64_t match;
        Clock::time_point expiry;
    };

    struct SListener
    {
        ip::tcp::acceptor acceptor;
        boost::asio::steady_timer pause;
    };

    void Listen(const ip::address& address);
    void Accept(SListener& listener);
    void ReadIfThereIsRoom(uint64_t id);
    void ReadMessages(uint64_t id);
    void Drop(uint64_t id, const char* reason);
    void Log(const std::string& line) const;

    uint32_t IssueTicket(uint64_t match);
    void RedeemTicket(uint64_t id, uint32_t ticket);
    void Join(uint64_t id, uint64_t partner);

    void BytesReceived(uint64_t id, std::span<const uint8_t> bytes) override;
    void BacklogShrank(uint64_t id) override;
    void LinkEnded(uint64_t id) override;
    void SendToPlayer(uint64_t player, const CNetworkMessage& message) override;
    void PlayersPaired(uint64_t left, uint64_t right) override;

    SOptions m_options;
    boost::asio::io_context m_context;
    // A list, because pending accept handlers keep references to its elements.
    std::list<SListener> m_listeners;
    std::map<uint64_t, SClient> m_clients;
    std::map<uint32_t, STicket> m_tickets;
    CLobby m_lobby;
    uint64_t m_lastClient = 0;
    uint64_t m_lastMatch = 0;
    std::random_device m_random;
    std::thread m_thread;
};

CMatchmaker::CServer::CServer(SOptions options) : m_options(std::move(options)), m_lobby(*this, m_options.minVersion)
{
    // Asked before the first Listen, which replaces port 0 by the one the system chose; the second
    // Listen then takes the same.
    const bool portWasChosen = m_options.port != 0;
    Listen(m_options.lan ? ip::address_v4::any() : ip::address_v4::loopback());
    // A port chosen by the system for IPv4 may happen to be taken under IPv6; then IPv4 alone will
    // do. A port that the caller chose must not be in use under either.
    try
    {
        Listen(m_options.lan ? ip::address_v6::any() : ip::address_v6::loopback());
    }
    catch (const boost::system::system_error& failure)
    {
        // A machine without IPv6 is fine: the game walks through a name's addresses.
        if (portWasChosen && failure.code() == boost::asio::error::address_in_use)
            throw;
    }
    // Comes last: the pending accepts give run something to wait for, and if the constructor
    // throws before, no thread is left unjoined.
    m_thread = std::thread([this] { m_context.run(); });
}

CMatchmaker::CServer::~CServer()
{
    // The thread must be over before the members it uses are destroyed.
    m_context.stop();
    m_thread.join();
}

void CMatchmaker::CServer::Listen(const ip::address& address)
{
    const ip::tcp::endpoint endpoint(address, m_options.port);
    ip::tcp::acceptor acceptor(m_context, endpoint.protocol());
    acceptor.set_option(ip::tcp::acceptor::reuse_address(true));
    // Otherwise the IPv6 socket might claim the port for IPv4 as well and clash with the first
    // listener.
    if (address.is_v6())
        acceptor.set_option(ip::v6_only(true));
    acceptor.bind(endpoint);
    acceptor.listen();
    m_options.port = acceptor.local_endpoint().port();
    Accept(m_listeners.emplace_back(SListener{std::move(acceptor), boost::asio::steady_timer(m_context)}));
}

void CMatchmaker::CServer::Accept(SListener& listener)
{
    listener.acceptor.async_accept(
        [this, &listener](boost::system::error_code error, ip::tcp::socket socket)
        {
            if (error)
            {
                // Out of descriptors, most likely. Trying again at once would only spin.
                listener.pause.expires_after(std::chrono::milliseconds(100));
                listener.pause.async_wait([this, &listener](boost::system::error_code) { Accept(listener); });
                return;
            }
            const uint64_t id = ++m_lastClient;
            // The base is private: the conversion works here, but not inside make_shared.
            CLink::IDelegate& delegate = *this;
            m_clients[id].link = std::make_shared<CLink>(id, std::move(socket), delegate);
            ReadIfThereIsRoom(id);
            Accept(listener);
        });
}

// Whoever does not take what he is sent stops the reading that would add to it: his partner's, or in the lobby his own.
void CMatchmaker::CServer::ReadIfThereIsRoom(uint64_t id)
{
    const auto found = m_clients.find(id);
    if (found == m_clients.end())
        return;
    const SClient& client = found->second;
    // In the roles not named below this stays 0, so reading goes on. Up to 61439 held bytes leave
    // room for a full read, since 61439 + 4096 = 65535.
    size_t held = 0;
    if (client.role == eRole::Lobby)
        held = client.link->GetBacklog();
    else if (client.role == eRole::WaitingForPartner)
        held = client.received.GetLength();
    else if (client.role == eRole::Joined)
        held = m_clients.at(client.partner).link->GetBacklog();
    if (held + CLink::c_bytesPerRead <= c_maxHeldBytes)
        client.link->Read(client.role == eRole::Joined ? CLink::c_bytesPerRead : c_bytesPerLobbyRead);
}

void CMatchmaker::CServer::BacklogShrank(uint64_t id)
{
    const SClient& client = m_clients.at(id);
    // What has left this link came from the partner, so it is the partner's reading that may go
    // on.
    if (client.role == eRole::Joined)
        return ReadIfThereIsRoom(client.partner);
    if (client.role == eRole::Lobby)
        ReadMessages(id); // those that had to wait
    ReadIfThereIsRoom(id);
}

void CMatchmaker::CServer::BytesReceived(uint64_t id, std::span<const uint8_t> bytes)
{
    SClient& client = m_clients.at(id);
    if (client.role == eRole::Silent)
    {
        client.role = eRole::WaitingForTicket;
        client.link->SetDeadline(m_options.ticketWait);
    }

    if (client.role == eRole::Joined)
        m_clients.at(client.partner).link->Send({bytes.begin(), bytes.end()}, m_options.delay);
    else if (client.role != eRole::Leaving)
        client.received.Write(bytes.data(), bytes.size());
    // This may drop the client, so only the id is used from here on.
    if (client.role == eRole::WaitingForTicket || client.role == eRole::Lobby)
        ReadMessages(id);
    ReadIfThereIsRoom(id);
}

// Ends when a pass takes nothing out. With 40 bytes, 30 of them a frame, the length goes from 0 to
// 40, then to 10, then stays 10.
void CMatchmaker::CServer::ReadMessages(uint64_t id)
{
    SClient& client = m_clients.at(id);
    // An empty frame is taken out without giving a message, and others may follow it.
    for (uint32_t length = 0; std::exchange(length, client.received.GetLength()) != client.received.GetLength();)
    {
        // The rest stays in received until BacklogShrank calls again.
        if (client.link->GetBacklog() > c_maxHeldBytes) // an answer may be much longer than its question
            return;
        CNetworkMessage message;
        if (!VEXA::DecodeNextMessage(client.received, message))
            continue;
        if (message.GetPayload().size() > c_maxFramedPayload)
            return Drop(id, "its message is too long");
        // Only the first message can be a ticket. What follows it stays in received, unread by the
        // lobby, and Join passes it to the partner.
        if (client.role == eRole::WaitingForTicket)
        {
            if (LegacyNet::CSpecifyMatchTicketMessage ticket; ticket.Deserialize(message))
                return RedeemTicket(id, ticket.GetTicket());
            client.role = eRole::Lobby;
            client.link->ClearDeadline();
        }
        m_lobby.Receive(id, message);
    }
    // What is left is an unfinished frame; longer than this, it could only become one with too
    // long a payload.
    if (client.received.GetLength() > c_maxLobbyFrame)
        Drop(id, "its message is too long");
}

void CMatchmaker::CServer::SendToPlayer(uint64_t player, const CNetworkMessage& message)
{
    m_clients.at(player).link->Send(VEXA::EncodeMessage(message));
}

void CMatchmaker::CServer::PlayersPaired(uint64_t left, uint64_t right)
{
    std::erase_if(m_tickets, [now = Clock::now()](const auto& ticket) { return ticket.second.expiry <= now; });
    const uint64_t match = ++m_lastMatch;
    // Two tickets, one match number: each player brings his own, and the number brings them
    // together.
    for (const uint64_t player : {left, right})
        SendToPlayer(player, LegacyNet::CRequestGameMessage(m_options.host, m_options.port, IssueTicket(match)));
    Log(StringHelper::Format("Match %llu: paired", match));
}

uint32_t CMatchmaker::CServer::IssueTicket(uint64_t match)
{
    uint32_t ticket = 0; // which a game takes for "none"
    while (ticket == 0 || m_tickets.contains(ticket))
        ticket = m_random();
    m_tickets[ticket] = {match, Clock::now() + m_options.ticketLifetime};
    return ticket;
}

void CMatchmaker::CServer::RedeemTicket(uint64_t id, uint32_t ticket)
{
    // Taken out even when it has expired: a ticket works once.
    const auto issued = m_tickets.extract(ticket);
    if (!issued || issued.mapped().expiry <= Clock::now())
        return Drop(id, "its ticket is not valid");

    const uint64_t match = issued.mapped().match;
    const auto partner =
        std::ranges::find_if(m_clients, [&](const auto& other) { return other.second.match == match; });
    SClient& client = m_clients.at(id);
    // Set only after the search for the partner, which would otherwise find this client itself.
    client.match = match;
    if (partner == m_clients.end())
    {
        client.role = eRole::WaitingForPartner;
        client.link->SetDeadline(m_options.partnerWait);
        return;
    }
    Join(id, partner->first);
    Join(partner->first, id);
    // The one who waited may have stopped being read for want of room. The newcomer is read on by
    // BytesReceived, from which this call came.
    ReadIfThereIsRoom(partner->first);
    Log(StringHelper::Format("Match %llu: both players are here", match));
}

// One direction.
void CMatchmaker::CServer::Join(uint64_t id, uint64_t partner)
{
    SClient& client = m_clients.at(id);
    client.role = eRole::Joined;
    client.partner = partner;
    client.link->ClearDeadline();

    // What came before the partner did is sent first, ahead of all that BytesReceived will pass
    // on.
    std::vector<uint8_t> held(client.received.GetLength());
    client.received.Peek(0, held.data(), held.size());
    client.received.Clear();
    m_clients.at(partner).link->Send(std::move(held), m_options.delay);
}

void CMatchmaker::CServer::Drop(uint64_t id, const char* reason)
{
    Log(StringHelper::Format("Connection %llu is closed: %s", id, reason));
    // Close does not tell the delegate, so LinkEnded is called by hand. It removes the client:
    // callers must not touch it afterwards.
    m_clients.at(id).link->Close();
    LinkEnded(id);
}

void CMatchmaker::CServer::LinkEnded(uint64_t id)
{
    // The extracted node keeps the client alive to the end of this function, though the map no
    // longer has it.
    const auto gone = m_clients.extract(id);
    const SClient& client = gone.mapped();
    m_lobby.Forget(id);
    if (client.role == eRole::WaitingForPartner)
    {
        // The other player need not wait for him.
        std::erase_if(m_tickets, [&](const auto& ticket) { return ticket.second.match == client.match; });
        Log(StringHelper::Format("Match %llu: given up", client.match));
    }
    else if (client.role == eRole::Joined)
    {
        // Closing with bytes unread would reset the connection and lose the last ones sent: so the partner is read on,
        // until he closes too.
        SClient& partner = m_clients.at(client.partner);
        partner.role = eRole::Leaving;
        partner.link->FinishSending();
        // Pieces sent last may still have to wait out the delay, so it is added.
        partner.link->SetDeadline(m_options.delay + m_options.partnerWait);
        partner.link->Read();
        Log(StringHelper::Format("Match %llu: ended", client.match));
    }
}

void CMatchmaker::CServer::Log(const std::string& line) const
{
    // Called on the service's own thread.
    if (m_options.log)
        m_options.log(line);
}

CMatchmaker::CMatchmaker(SOptions options) : m_server(std::make_unique<CServer>(std::move(options))) {}

// Here CServer is complete, as unique_ptr needs to delete it.
CMatchmaker::~CMatchmaker() = default;

uint16_t CMatchmaker::GetPort() const
{
    return m_server->GetPort();
}
