/*
 * Turns each player's message into a request, an invitation or an answer. Add pairs a new request
 * with the oldest one that suits it, or leaves it waiting in m_requests. m_invitations counts, by
 * invitee and request number, the entries in the invitees lists of the waiting requests, so both
 * must change together: EndInvitation takes for granted that the pair is counted, and
 * FindInvitations that its request still waits.
 */
#include "Tools/Matchmaker/Lobby.h"

#include "Framework/Networking/Realtime/Framing.h"

#include <algorithm>

namespace
{
constexpr uint32_t c_servedTitleCode = 3;
constexpr size_t c_inviteesKept = 256; // of one match, the latest
constexpr size_t c_longestName = 256;  // of a match or a player; a platform's own may be part of it
} // namespace

bool CLobby::SRequest::Suits(const SRequest& other) const
{
    if (wish != eWish::Search && other.wish != eWish::Search)
        return wish != other.wish && key == other.key;
    // A private request has mask 0, so it never suits a search. Of two searches, 0x00010003 and
    // 0x00030002 share 0x00010002, a bit in each half, and suit; 0x00010001 and 0x00010002 share
    // only a high bit and do not.
    const uint32_t shared = mask & other.mask;
    return (shared & 0x0000ffff) != 0 && (shared & 0xffff0000) != 0;
}

void CLobby::Receive(uint64_t player, const CNetworkMessage& message)
{
    if (LegacyNet::CLookingForGameMessage search; search.Deserialize(message))
        Add(search.GetTitle(), ReadRequest(player, search));
    else if (LegacyNet::CCreatePrivateMatchMessage match; match.Deserialize(message))
        Add(match.GetTitle(), {player, eWish::Host, match.GetMatchKey()});
    else if (LegacyNet::CInvitePlayerToMatchMessage invitation; invitation.Deserialize(message))
        Invite(player, invitation);
    else if (LegacyNet::CFindInvitedGamesMessage question; question.Deserialize(message))
        m_delegate.SendToPlayer(player, LegacyNet::CNotifyInvitedGamesMessage(FindInvitations(question.GetPlayer())));
}

void CLobby::Forget(uint64_t player)
{
    const auto request = std::ranges::find(m_requests, player, &SRequest::player);
    if (request != m_requests.end())
        Remove(request);
}

void CLobby::Remove(std::vector<SRequest>::iterator request)
{
    for (const std::string& invitee : request->invitees)
        EndInvitation(invitee, request->number);
    m_requests.erase(request);
}

CLobby::SRequest CLobby::ReadRequest(uint64_t player, const LegacyNet::CLookingForGameMessage& message)
{
    // The second text decides before the first: a message with both is a join.
    if (!message.GetSecondText().empty())
        return {player, eWish::Join, message.GetSecondText()};
    if (!message.GetFirstText().empty())
        return {player, eWish::Host, message.GetFirstText()};
    return {player, eWish::Search, "", message.GetNumber()};
}

void CLobby::Add(LegacyNet::STitle title, SRequest request)
{
    if (title.code != c_servedTitleCode || title.version < m_minVersion)
    {
        Forget(request.player);
        m_delegate.SendToPlayer(request.player, LegacyNet::CVersionUnsupportedMessage());
        return;
    }
    if (request.key.size() > c_longestName)
        return;

    // Who repeats his request keeps his place and his invitations; another one replaces it.
    const auto former = std::ranges::find(m_requests, request.player, &SRequest::player);
    if (former != m_requests.end() && former->wish == request.wish && former->key == request.key &&
        former->mask == request.mask)
        return;
    // Done before the search, or a player who changes from hosting a key to joining it would be
    // paired with himself.
    Forget(request.player);

    const auto waiting = std::ranges::find_if(m_requests, [&](const SRequest& other) { return request.Suits(other); });
    if (waiting == m_requests.end())
    {
        // Numbers grow in the order of the list, which FindInvitations needs for its binary
        // search.
        request.number = ++m_lastRequest;
        m_requests.push_back(std::move(request));
        return;
    }
    uint64_t left = waiting->player;
    uint64_t right = request.player;
    // A host gets the left side whether he came first or last; of two searches the older one does.
    if (request.wish == eWish::Host)
        std::swap(left, right);
    Remove(waiting);
    m_delegate.SendToPlayer(left, LegacyNet::CLeftSideMessage());
    m_delegate.SendToPlayer(right, LegacyNet::CRightSideMessage());
    m_delegate.PlayersPaired(left, right);
}

void CLobby::Invite(uint64_t player, const LegacyNet::CInvitePlayerToMatchMessage& message)
{
    const auto match = std::ranges::find(m_requests, player, &SRequest::player);
    if (match == m_requests.end() || match->wish != eWish::Host || match->key != message.GetMatchKey())
        return;
    for (const std::string& invitee : message.GetInvitees())
    {
        if (invitee.size() > c_longestName)
            continue;
        match->invitees.push_back(invitee);
        ++m_invitations[{invitee, match->number}];
        // A name invited twice is listed twice and counted 2. When the 257th entry pushes out one
        // of them, the count falls to 1 and the invitation stands.
        if (match->invitees.size() > c_inviteesKept)
        {
            EndInvitation(match->invitees.front(), match->number);
            match->invitees.pop_front();
        }
    }
}

void CLobby::EndInvitation(const std::string& invitee, uint64_t match)
{
    const auto invitation = m_invitations.find({invitee, match});
    if (--invitation->second == 0)
        m_invitations.erase(invitation);
}

std::vector<std::string> CLobby::FindInvitations(const std::string& invitee) const
{
    std::vector<std::string> keys;
    size_t room = c_maxFramedPayload - LegacyNet::CNotifyInvitedGamesMessage().GetPayload().size();
    for (auto at = m_invitations.lower_bound({invitee, 0}); at != m_invitations.end() && at->first.first == invitee;
         ++at)
    {
        // The request is there: Remove ends its invitations before it goes.
        const std::string& key = std::ranges::lower_bound(m_requests, at->first.second, {}, &SRequest::number)->key;
        const size_t size = sizeof(uint32_t) + key.size();
        // A key that does not fit is passed over, since a shorter one may still.
        if (size > room)
            continue;
        keys.push_back(key);
        room -= size;
    }
    return keys;
}
