/*
 * Drives the search for a partner as a state machine: m_state decides which report or message
 * counts next, and the handlers move it on. Requests go out on the server connection, whose answer
 * names the partner's host; the second connection then carries an echo test and an exchange of
 * readiness. A connection that fails or an unexpected answer only leads to a waiting state, and it
 * takes further calls of Update to retry or to start the echo test. An id of 0 means that no
 * connection is held.
 */
#include "Framework/Networking/Realtime/Matchmaking/LegacyMatchmakingClient_PWAR.h"

#include "Framework/Networking/Realtime/Connections/LegacyDelegateAdapter.h"
#include "Framework/Networking/Realtime/LatencyMessages.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Networking/Realtime/Matchmaking/MatchmakingMessages.h"
#include "Framework/Networking/Realtime/PingMeter.h"
#include "Framework/Networking/Realtime/RealtimeTitle.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/GameTime.h"

#include <utility>

CLegacyMatchmakingClient_PWAR::CLegacyMatchmakingClient_PWAR(const void* owner, const std::string& serverHostName,
                                                             std::shared_ptr<CConnectionManager> connectionManager)
    : m_serverHost{serverHostName.empty() ? GetDefaultMatchmakingHost() : serverHostName, "",
                   GetDefaultMatchmakingPort()},
      m_owner(owner)
{
    // The choice made here holds for the client's lifetime: a null m_newerRoad sends all later
    // calls to the older manager's singleton.
    if (connectionManager)
        m_newerRoad = std::make_unique<CLegacyDelegateAdapter>(std::move(connectionManager), *this);
}

CLegacyMatchmakingClient_PWAR::~CLegacyMatchmakingClient_PWAR()
{
    // A partner's connection that was handed over is not closed here, because PartnerStatusChanged
    // has set its id to 0 on the way to HandedOver.
    Disconnect(m_partnerConnectionID);
    Disconnect(m_serverConnectionID);
}

void CLegacyMatchmakingClient_PWAR::Connect(uint64_t& connectionID, const SNetworkHost& host)
{
    // The id is about to be overwritten, so a connection still held under it has to be closed
    // first or nobody could close it later. With neither road available the id stays 0.
    Disconnect(connectionID);
    if (m_newerRoad)
        connectionID = m_newerRoad->Connect(host);
    else if (CLegacyNetConnectionManager* const manager = CLegacyNetConnectionManager::GetInstance())
        connectionID = manager->Connect(eRealtimeProtocol::VEXA, host, this);
}

void CLegacyMatchmakingClient_PWAR::Send(uint64_t connectionID, const CNetworkMessage& message)
{
    if (m_newerRoad)
        m_newerRoad->Send(connectionID, message);
    else if (CLegacyNetConnectionManager* const manager = CLegacyNetConnectionManager::GetInstance())
        manager->Send(connectionID, message);
}

void CLegacyMatchmakingClient_PWAR::Disconnect(uint64_t& connectionID)
{
    if (connectionID == 0)
        return;
    if (m_newerRoad)
        m_newerRoad->Disconnect(connectionID);
    else if (CLegacyNetConnectionManager* const manager = CLegacyNetConnectionManager::GetInstance())
        manager->Disconnect(connectionID);
    connectionID = 0;
}

void CLegacyMatchmakingClient_PWAR::HandOverTo(CLegacyNetworkQueue& queue)
{
    // A copy is needed, since the report of the change of delegate can set the member to 0. That
    // report, not this method, moves the state to HandedOver.
    const uint64_t connectionID = GetPeerConnectionId();
    if (connectionID == 0)
        return;
    // Clearing comes before the change of delegate; afterwards the lists could already hold
    // messages of the new partner.
    queue.ClearLists();
    if (m_newerRoad)
        m_newerRoad->SetConnectionDelegate(connectionID, queue.GetConnectionDelegate());
    else if (CLegacyNetConnectionManager* const manager = CLegacyNetConnectionManager::GetInstance())
        manager->SetConnectionDelegate(connectionID, queue.GetLegacyConnectionDelegate());
}

void CLegacyMatchmakingClient_PWAR::GiveUpOnPartner()
{
    if (m_partnerConnectionID == 0)
        return;
    Disconnect(m_partnerConnectionID);
    // Set after hanging up, so that a report raised during Disconnect cannot leave another state
    // behind.
    m_state = eMatchmakingState::PartnerFailed;
}

void CLegacyMatchmakingClient_PWAR::ConnectToServer()
{
    Connect(m_serverConnectionID, m_serverHost);
}

void CLegacyMatchmakingClient_PWAR::ConnectToPartner()
{
    // PartnerStatusChanged accepts Connected in this state alone, so the first attempt and the
    // retries both enter it here. m_partnerHost is kept, and a retry dials the same place.
    m_state = eMatchmakingState::ConnectingToPartner;
    Connect(m_partnerConnectionID, m_partnerHost);
}

void CLegacyMatchmakingClient_PWAR::LookForGame(uint32_t number, float rating)
{
    m_searchNumber = number;
    m_searchRating = rating;
    SendSearch("", "");
}

void CLegacyMatchmakingClient_PWAR::LookForGameWithStrings(const std::string& firstText, const std::string& secondText)
{
    // Stored because a retry from Update, or a connection that comes up late, sends them again.
    // The number and rating beside them are those of the last LookForGame, or 0.
    m_firstText = firstText;
    m_secondText = secondText;
    SendSearch(m_firstText, m_secondText);
}

void CLegacyMatchmakingClient_PWAR::SendSearch(const std::string& firstText, const std::string& secondText)
{
    Send(m_serverConnectionID,
         LegacyNet::CLookingForGameMessage(m_searchNumber, m_searchRating, firstText, secondText));
    m_state = eMatchmakingState::AwaitingMatch;
}

void CLegacyMatchmakingClient_PWAR::CreatePrivateMatch(const std::string& matchKey)
{
    // Kept as the first text because repeats go through SendSearch: the server then gets a "PLZ"
    // with this key, not a second "CPM".
    m_firstText = matchKey;
    Send(m_serverConnectionID, LegacyNet::CCreatePrivateMatchMessage(matchKey));
    m_state = eMatchmakingState::AwaitingMatch;
}

void CLegacyMatchmakingClient_PWAR::InvitePlayersToMatch(const std::string& matchKey,
                                                         const std::vector<std::string>& invitees)
{
    // Neither stored nor reflected in the state, so a retry of the search does not repeat it.
    Send(m_serverConnectionID, LegacyNet::CInvitePlayerToMatchMessage(matchKey, invitees));
}

void CLegacyMatchmakingClient_PWAR::FindInvitedGames(const std::string& player, InvitedGamesListener listener)
{
    // One answer serves all listeners waiting at that moment, so two questions asked in a row may
    // both be settled by the first "NIG".
    m_invitedGamesListeners.push_back(std::move(listener));
    Send(m_serverConnectionID, LegacyNet::CFindInvitedGamesMessage(player));
}

bool CLegacyMatchmakingClient_PWAR::TakeGameMessages(CNetworkMessage& message)
{
    if (m_gameMessages.empty())
        return false;
    message = m_gameMessages.front();
    m_gameMessages.pop_front();
    return true;
}

uint64_t CLegacyMatchmakingClient_PWAR::GetPeerConnectionId() const
{
    // The two conditions may come true in either order: the partner's "RDY" can arrive while our
    // own echo is still under way, and m_partnerReady remembers it until then.
    return m_state == eMatchmakingState::Matched && m_partnerReady ? m_partnerConnectionID : 0;
}

void CLegacyMatchmakingClient_PWAR::Update(const SGameTime& time)
{
    // Comes before the checks below, so that a state changed by a delivered report is acted on in
    // the same call.
    if (m_newerRoad)
        m_newerRoad->DeliverReports();

    using enum eMatchmakingState;
    if (m_state == ServerRetryWait && TakeRetry(m_serverRetry, time.frameTime, ServerFailed))
    {
        // ConnectToServer leaves the state alone. Without this line the client would stay in
        // ServerRetryWait, ignore the Connected report and dial again after the interval.
        m_state = ConnectingToServer;
        ConnectToServer();
    }
    else if (m_state == SearchRetryWait && TakeRetry(m_searchRetry, time.frameTime, SearchFailed))
        SendSearch(m_firstText, m_secondText);
    else if (m_state == PartnerRetryWait && TakeRetry(m_partnerRetry, time.frameTime, PartnerFailed))
        ConnectToPartner();
    else if (m_state == PartnerConnected)
        StartLatencyTest();
}

// For the server, with an interval of 4 seconds: the first call returns true at once, the second
// and third attempts need more than 4 seconds of waiting each, and the next call after that enters
// failedState without waiting. Time counts only while the caller is in the waiting state.
bool CLegacyMatchmakingClient_PWAR::TakeRetry(SRetry& retry, float frameTime, eMatchmakingState failedState)
{
    if (retry.attempts >= SRetry::c_attemptLimit)
    {
        m_state = failedState;
        return false;
    }
    if (!retry.due)
    {
        retry.elapsed += frameTime;
        if (retry.elapsed <= retry.interval)
            return false;
        retry.elapsed = 0.0f;
    }
    retry.due = false;
    ++retry.attempts;
    return true;
}

void CLegacyMatchmakingClient_PWAR::StartLatencyTest()
{
    // The returning echo is accepted only in LatencyTest. The side sent along is how both ends
    // tell whose test a message is, so the server's "LFT" or "RGT" must have come before.
    m_state = eMatchmakingState::LatencyTest;
    Send(m_partnerConnectionID, LegacyNet::CLatencyTestMessage(CPingMeter::Now(), m_leftSide));
}

// A connection reports Connecting before its id is known here, and so goes unheard.
void CLegacyMatchmakingClient_PWAR::ConnectionStateChanged(uint64_t connectionID, eConnectionStatus status)
{
    // Reports on a connection whose id was already set to 0 match neither branch and are dropped.
    if (connectionID == m_serverConnectionID)
        ServerStatusChanged(status);
    else if (connectionID == m_partnerConnectionID)
        PartnerStatusChanged(status);
}

void CLegacyMatchmakingClient_PWAR::ServerStatusChanged(eConnectionStatus status)
{
    using enum eMatchmakingState;
    // A request made ahead of the connection has its retries too: the name's next address may be the right one.
    if (m_state == AwaitingMatch && status == eConnectionStatus::ConnectionFailed)
    {
        // ConnectingToServer lasts only until the next block, which turns it into ServerRetryWait.
        // A later Connected then finds m_requestUnsent set and sends the stored request, which
        // leads back to AwaitingMatch.
        m_requestUnsent = true;
        m_state = ConnectingToServer;
    }

    if (m_state == ConnectingToServer || m_state == ConnectedToServer)
    {
        // Any status but Connected counts as a failure here. Once the partner is being dialled no
        // branch applies, and losing the server no longer matters.
        if (status != eConnectionStatus::Connected)
        {
            m_state = ServerRetryWait;
            m_serverConnectionID = 0;
        }
        else if (std::exchange(m_requestUnsent, false))
            SendSearch(m_firstText, m_secondText);
        else
            m_state = ConnectedToServer;
    }
    else if ((m_state == AwaitingMatch || m_state == SearchRetryWait) && status == eConnectionStatus::Disconnected)
        m_state = SearchFailed;
}

void CLegacyMatchmakingClient_PWAR::PartnerStatusChanged(eConnectionStatus status)
{
    using enum eMatchmakingState;
    if (status == eConnectionStatus::Connected)
    {
        if (m_state != ConnectingToPartner)
            return;
        // The ticket has to precede the echo test, which waits for the next Update. A ticket of 0
        // means there is none to present.
        if (m_matchTicket != 0)
            Send(m_partnerConnectionID, LegacyNet::CSpecifyMatchTicketMessage(m_matchTicket));
        Send(m_serverConnectionID, LegacyNet::CConnectedToPlayerMessage());
        m_state = PartnerConnected;
        return;
    }

    // The test for NotConnected must stand before the general one for Matched, which would turn a
    // hand-over into PartnerFailed.
    if (m_state == ConnectingToPartner)
        m_state = PartnerRetryWait;
    else if (m_state == Matched && status == eConnectionStatus::NotConnected)
        m_state = HandedOver;
    else if (m_state == PartnerConnected || m_state == LatencyTest || m_state == Matched)
        m_state = PartnerFailed;
    else
        return;
    // The connection is gone or belongs to another delegate, so the destructor must not close it.
    m_partnerConnectionID = 0;
}

void CLegacyMatchmakingClient_PWAR::MessageReceived(uint64_t connectionID, const CNetworkMessage& message)
{
    // Server messages in other states are dropped, among them those that arrive during
    // SearchRetryWait. The partner's are read in every state.
    if (connectionID == m_serverConnectionID && m_state == eMatchmakingState::ConnectedToServer)
        ReceiveInvitedGames(message);
    else if (connectionID == m_serverConnectionID && m_state == eMatchmakingState::AwaitingMatch)
        ReceiveSearchAnswer(message);
    else if (connectionID == m_partnerConnectionID)
        ReceiveFromPartner(message);
}

void CLegacyMatchmakingClient_PWAR::ReceiveInvitedGames(const CNetworkMessage& message)
{
    LegacyNet::CNotifyInvitedGamesMessage answer;
    if (!answer.Deserialize(message))
        return;
    // The member is emptied before the calls, so a listener that asks again adds to a new list and
    // does not disturb this loop.
    for (const InvitedGamesListener& listener : std::exchange(m_invitedGamesListeners, {}))
        listener(answer.GetGames());
}

void CLegacyMatchmakingClient_PWAR::ReceiveSearchAnswer(const CNetworkMessage& message)
{
    // Each attempt works on a fresh object with its own copy of the payload, so a tag that does
    // not fit leaves the message intact for the next one. ServerFailed is not a waiting state,
    // hence no retry follows.
    if (LegacyNet::CVersionUnsupportedMessage().Deserialize(message))
    {
        m_versionUnsupported = true;
        m_state = eMatchmakingState::ServerFailed;
    }
    else if (LegacyNet::CLeftSideMessage().Deserialize(message))
        m_leftSide = true;
    else if (LegacyNet::CRightSideMessage().Deserialize(message))
        m_leftSide = false;
    else if (LegacyNet::CRequestGameMessage request; request.Deserialize(message))
    {
        // The port is narrowed to the 16 bits of SNetworkHost and the ticket to the 32 bits that
        // "TKT" carries.
        m_partnerHost = {request.GetHost(), "", static_cast<uint16_t>(request.GetPort())};
        m_matchTicket = static_cast<uint32_t>(request.GetTicket());
        ConnectToPartner();
    }
    else if (LegacyNet::CAcceptGameMessage().Deserialize(message))
        QZAssert(false, "Accepting a game is no longer supported");
    // Invitations that were asked for before the search began are no surprise: a retry would miss the match behind
    // them.
    else if (!IsAwaitingInvitedGames() || !LegacyNet::CNotifyInvitedGamesMessage().Deserialize(message))
        m_state = eMatchmakingState::SearchRetryWait;
}

// The origin is 1 for the left side and 0 for the right. On the left, a test with origin 0 is the
// partner's and is sent back unchanged, while one with origin 1 is our own come home. If both ends
// had the same side, each would take the other's test for its echo.
void CLegacyMatchmakingClient_PWAR::ReceiveFromPartner(const CNetworkMessage& message)
{
    LegacyNet::CLatencyTestMessage test;
    if (LegacyNet::CReadyToPlayMessage().Deserialize(message))
        m_partnerReady = true;
    else if (!test.Deserialize(message))
        m_gameMessages.emplace_back().SetPayload(message.GetPayload());
    else if (test.GetOrigin() != static_cast<uint32_t>(m_leftSide))
    {
        // His own test precedes his "RDY". A later one is from his queue, which would take the echo for a stamp of
        // our clock and spoil our ping with its report.
        if (!m_partnerReady)
            Send(m_partnerConnectionID, message);
    }
    else if (m_state == eMatchmakingState::LatencyTest)
    {
        // Leaving LatencyTest makes a second copy of the echo harmless: it sends no further "RDY".
        m_state = eMatchmakingState::Matched;
        Send(m_partnerConnectionID, LegacyNet::CReadyToPlayMessage());
    }
}
