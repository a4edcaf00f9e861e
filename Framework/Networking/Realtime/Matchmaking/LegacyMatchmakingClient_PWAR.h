#pragma once

#include "Framework/Networking/Realtime/Legacy/LegacyNetConnectionManager.h"

#include <deque>
#include <functional>

class CConnectionManager;
class CLegacyDelegateAdapter;
class CLegacyNetworkQueue;
struct SGameTime;

enum class eMatchmakingState : int32_t
{
    ConnectingToServer = 0,
    ServerRetryWait = 1,
    ServerFailed = 2,      // the end: no server, or one that refuses this version
    ConnectedToServer = 3, // idle: requests may be sent
    AwaitingMatch = 7,
    SearchRetryWait = 8, // the server has answered something unexpected
    SearchFailed = 9,    // the end
    ConnectingToPartner = 10,
    PartnerRetryWait = 11,
    PartnerFailed = 12, // the end: not reached, or lost
    PartnerConnected = 13,
    LatencyTest = 14,
    Matched = 15,
    HandedOver = 16 // the end: the partner's connection has another delegate
};

// Finds the partner of a co-op game. It asks the matchmaking server, connects to the place that the server names, makes
// sure that somebody answers there, and holds that connection until its owner hands it to the network queue:
//
//     with the server                          with the partner             state afterwards
//     connect                                                               ConnectedToServer
//     "PLZ" or "CPM" out                                                    AwaitingMatch
//     "LFT" or "RGT" in, "REQ" in              connect                      ConnectingToPartner
//     "THX" out                                "TKT" out                    PartnerConnected
//                                              "ECHO" out                   LatencyTest
//                                              that "ECHO" in, "RDY" out    Matched
//                                              "RDY" in                     (GetPeerConnectionId gives the connection)
//
// Server, search and partner are each tried again three times. How long to wait for a match is the owner's business.
// Main thread only; messages arrive during the connection manager's Update.
class CLegacyMatchmakingClient_PWAR : public CLegacyNetConnectionManager::IConnectionDelegate
{
public:
    using InvitedGamesListener = std::function<void(const std::vector<std::string>& matchKeys)>;

    // Opens nothing yet. An empty name stands for the title's own server. Without a connection manager the client takes
    // the older road.
    explicit CLegacyMatchmakingClient_PWAR(const void* owner = nullptr, const std::string& serverHostName = {},
                                           std::shared_ptr<CConnectionManager> connectionManager = nullptr);
    ~CLegacyMatchmakingClient_PWAR() override;
    CLegacyMatchmakingClient_PWAR(const CLegacyMatchmakingClient_PWAR&) = delete;
    CLegacyMatchmakingClient_PWAR& operator=(const CLegacyMatchmakingClient_PWAR&) = delete;

    // Requests may follow at once: they leave when the connection is up, if need be that of a later attempt.
    void ConnectToServer();

    // A quick match. The number is the mask of what the player would like to play, the rating his rank.
    void LookForGame(uint32_t number, float rating);
    // Joins a private match: the player's own game id, then the key of the match.
    void LookForGameWithStrings(const std::string& firstText, const std::string& secondText);
    void CreatePrivateMatch(const std::string& matchKey);
    void InvitePlayersToMatch(const std::string& matchKey, const std::vector<std::string>& invitees);
    // The listener is called once, if the answer finds the client idle. It may ask again.
    void FindInvitedGames(const std::string& player, InvitedGamesListener listener);
    bool IsAwaitingInvitedGames() const { return !m_invitedGamesListeners.empty(); }

    void Update(const SGameTime& time);

    // The oldest of what the partner's game has sent before the hand-over.
    bool TakeGameMessages(CNetworkMessage& message);

    // Gives the partner's connection to a queue of the same road, once GetPeerConnectionId has one. What the queue has
    // kept of a former partner is dropped.
    void HandOverTo(CLegacyNetworkQueue& queue);
    // Hangs up on a partner whose connection is still the client's: PartnerFailed.
    void GiveUpOnPartner();

    eMatchmakingState GetState() const { return m_state; }
    uint64_t GetPeerConnectionId() const; // 0 until both sides are ready, and again after the hand-over
    bool IsLeftSide() const { return m_leftSide; }
    bool IsVersionUnsupported() const { return m_versionUnsupported; }
    const void* GetOwner() const { return m_owner; }

    void ConnectionStateChanged(uint64_t connectionID, eConnectionStatus status) override;
    void MessageReceived(uint64_t connectionID, const CNetworkMessage& message) override;

private:
    // The first attempt is due at once, the others after the interval. Attempts are never given back.
    struct SRetry
    {
        static constexpr uint32_t c_attemptLimit = 3;

        float interval; // seconds
        uint32_t attempts = 0;
        float elapsed = 0.0f;
        bool due = true;
    };

    // All that touches a connection manager.
    void Connect(uint64_t& connectionID, const SNetworkHost& host);
    void Send(uint64_t connectionID, const CNetworkMessage& message);
    void Disconnect(uint64_t& connectionID);

    void ConnectToPartner();
    void SendSearch(const std::string& firstText, const std::string& secondText);
    void StartLatencyTest();
    // Whether to try again now. Enters the failed state when no attempt is left.
    bool TakeRetry(SRetry& retry, float frameTime, eMatchmakingState failedState);

    void ServerStatusChanged(eConnectionStatus status);
    void PartnerStatusChanged(eConnectionStatus status);
    void ReceiveInvitedGames(const CNetworkMessage& message);
    void ReceiveSearchAnswer(const CNetworkMessage& message);
    void ReceiveFromPartner(const CNetworkMessage& message);

    eMatchmakingState m_state = eMatchmakingState::ConnectingToServer;
    uint64_t m_serverConnectionID = 0; // 0: none
    uint64_t m_partnerConnectionID = 0;
    SNetworkHost m_serverHost;
    SNetworkHost m_partnerHost;
    SRetry m_serverRetry = {.interval = 4.0f};
    SRetry m_searchRetry = {.interval = 1.0f};
    SRetry m_partnerRetry = {.interval = 5.0f};
    const void* m_owner;

    // The last request, should it have to be repeated.
    uint32_t m_searchNumber = 0;
    float m_searchRating = 0.0f;
    std::string m_firstText;
    std::string m_secondText;
    bool m_requestUnsent = false; // it waited on a connection that never came up

    bool m_leftSide = false;
    bool m_partnerReady = false;
    bool m_versionUnsupported = false;
    uint32_t m_matchTicket = 0;
    std::vector<InvitedGamesListener> m_invitedGamesListeners;
    std::deque<CNetworkMessage> m_gameMessages;
    std::unique_ptr<CLegacyDelegateAdapter> m_newerRoad; // null on the older one
};
