#pragma once

#include "Framework/Networking/Realtime/Matchmaking/MatchmakingMessages.h"

#include <deque>
#include <map>

// Who waits for what. A host is paired with the player who joins his key; two quick matches are paired when their masks
// share a bit in the low half and one in the high half. The oldest request is served first, and one without a match
// waits in silence: the time-outs are the game's. Players are the numbers of their connections.
class CLobby
{
public:
    class IDelegate
    {
    public:
        virtual void SendToPlayer(uint64_t player, const CNetworkMessage& message) = 0;
        // Both know their sides by now, and wait for nothing any more.
        virtual void PlayersPaired(uint64_t left, uint64_t right) = 0;

    protected:
        ~IDelegate() = default;
    };

    CLobby(IDelegate& delegate, uint32_t minVersion) : m_delegate(delegate), m_minVersion(minVersion) {}

    void Receive(uint64_t player, const CNetworkMessage& message);
    void Forget(uint64_t player);

private:
    enum class eWish
    {
        Host,
        Join,
        Search
    };

    struct SRequest
    {
        uint64_t player;
        eWish wish;
        std::string key;   // of a private match
        uint32_t mask = 0; // of a search
        std::deque<std::string> invitees = {};
        uint64_t number = 0; // grows from one to the next

        bool Suits(const SRequest& other) const;
    };

    static SRequest ReadRequest(uint64_t player, const LegacyNet::CLookingForGameMessage& message);
    void Add(LegacyNet::STitle title, SRequest request);
    void Remove(std::vector<SRequest>::iterator request);
    void Invite(uint64_t player, const LegacyNet::CInvitePlayerToMatchMessage& message);
    void EndInvitation(const std::string& invitee, uint64_t match);
    std::vector<std::string> FindInvitations(const std::string& invitee) const;

    IDelegate& m_delegate;
    uint32_t m_minVersion;
    std::vector<SRequest> m_requests; // the oldest first; one a player at most
    uint64_t m_lastRequest = 0;
    // By invitee and number of the match: how often. Whoever asks must not hold up the games that run.
    std::map<std::pair<std::string, uint64_t>, size_t> m_invitations;
};
