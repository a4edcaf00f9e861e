#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Networking/Realtime/Matchmaking/LegacyMatchmakingClient_PWAR.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Objects/Profile/GameScreenPacket.h"

#include <memory>
#include <optional>

struct CGameSystemPointers;

// Turns a conversation with the matchmaking service into a co-op game. A lobby screen makes the request through the
// client and steps the lobby every frame. Once the service has paired two players, each lobby gives the partner's
// connection to the game's network queue, and they exchange one record, which says what the player owns and, from the
// one on the left, what will be played:
//
//     private game     host  --- player, track, difficulty, options -->  guest      both at once
//                            <-- player ---------------------------------
//
//     quick match      left  <-- player, ticks --------------------------  right    the left one answers, since he
//                            --- player, drawn track and difficulty ---->           needs the other's ticks and towers
//
// Main thread only.
class CCoopLobby : private CObserver<CGameNetworkEvent<NET_PLAYER_INFO>>
{
public:
    enum class eRole
    {
        Host, // waits for his guest without a time-out
        Guest,
        QuickMatch
    };

    // What the screen has to do after a step.
    enum class eNews
    {
        None,
        ServerIdle,      // a request may be made
        VersionOutdated, // with every step from now on
        TimedOut,        // the conversation has been dropped
        GameReady        // once: MakeGamePacket
    };

    // With a client that is not connected yet.
    CCoopLobby(CGameSystemPointers& systems, eRole role);

    void SetHostedGame(const SGameScreenPacket& packet) { m_hostedGame = packet; }
    void SetSelectionMask(uint32_t mask) { m_selectionMask = mask; }

    CLegacyMatchmakingClient_PWAR* GetClient() const { return m_client.get(); } // null once it is dropped
    void CreateClient();
    // Ends the conversation with the service and with the partner, and forgets both.
    void Drop();

    eNews CheckMatchMaking(const SGameTime& time);
    // The client's; but a partner who left after the hand-over counts as failed. There must be a client.
    eMatchmakingState GetState() const;
    bool HasFailed() const; // this client tries no more
    unsigned int GetStatusTextId() const;
    bool HasGameStarted() const { return m_progress.gameStarted; }
    SGameScreenPacket MakeGamePacket(int32_t privateGameKind) const;

private:
    // How far it has come with one client.
    struct SProgress
    {
        eMatchmakingState lastState = eMatchmakingState::ConnectingToServer;
        std::optional<float> secondsLeft;
        float serviceSilence = 0.0f; // seconds since it was asked for invitations
        float partnerSeconds = 0.0f; // since he was reached
        bool partnerConnected = false;
        bool leftSide = false;
        std::optional<SSendingPlayerInfo> sent;
        std::optional<SSendingPlayerInfo> received;
        bool gameStarted = false;
    };

    void HandleEvent(const CGameNetworkEvent<NET_PLAYER_INFO>& event) override;
    eNews AdvanceHandOver();
    void TranslateEarlyMessage();
    bool ChoosesTheGame() const { return m_role == eRole::QuickMatch && m_progress.leftSide; }
    void SendPlayerInfo();
    const SSendingPlayerInfo& GetAgreedSetup() const;
    void RestartTimeOut(eMatchmakingState state);
    bool CountDown(float seconds);
    bool IsServiceSilent(float seconds);
    void WatchPartner(eMatchmakingState state, float seconds);

    CGameSystemPointers& m_systems;
    const eRole m_role;
    SGameScreenPacket m_hostedGame;
    uint32_t m_selectionMask = 0; // of a quick match
    std::unique_ptr<CLegacyMatchmakingClient_PWAR> m_client;
    SProgress m_progress;
};
