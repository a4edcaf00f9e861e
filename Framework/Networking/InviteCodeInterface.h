#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Networking/PrivateGameInterface.h"

// A request to host may now be answered.
struct InviteCodeEvent : IEvent
{
};

// Private games without any platform: the host makes up a code of six letters and passes it on by himself. Both players
// then ask the matchmaking service for the game "qz_" and that code.
class InviteCodeInterface : public CPrivateGameInterface, private CObserver<InviteCodeEvent>
{
public:
    explicit InviteCodeInterface(CEventManager& events);

    // Makes a new code. The callback runs with the queued events, never inside this call.
    void HostGame(const std::string& message, HostCallback callback) override;
    void HostGameForPlayers(const std::string&, const std::vector<std::string>&, HostCallback) override {}
    bool IsAvailable() override { return true; }
    void Cancel() override {}
    void ClosePanel() override {}

    std::string GetGameId() override { return m_idPrefix + m_code; }
    SPrivateGameInfo MakeGameInfo(const std::string& gameId) override { return {gameId, "Player", m_kind, true}; }
    std::string GetPlayerName() override { return "PLAYER"; }
    std::string GetInviteCode() override { return m_code; }

private:
    void HandleEvent(const InviteCodeEvent&) override;

    CEventManager& m_events;
    std::string m_code; // empty until the first game is hosted
    HostCallback m_hostCallback;
};
