#pragma once

#include "Game/Screens/Generic/Menu/Coop/CoopJoinData.h"
#include "Game/Screens/Generic/Menu/Coop/CoopLobbyScreen.h"

// Joins a private game: the one whose code the player enters, or one of those that he is invited to.
class CCoopJoinGameScreen : public CCoopPrivateGameScreen, public ICoopEnterCodeScreenDelegate, public ICoopGameChooser
{
public:
    explicit CCoopJoinGameScreen(CGameSystemPointers* systems)
        : CCoopPrivateGameScreen(systems, "CoopJoinGameScreen", CCoopLobby::eRole::Guest)
    {
    }

    void Init(const IScreenData* data) override;
    void ScreenClosed(SScreenClosed closed) override;

    void OnCodeChanged(const std::string&) override {}
    void OnCodeEntered(const std::string& code) override;
    void SetSelectedGame(const SPrivateGameInfo& game) override { m_selectedGame = game; }

private:
    void OnServerIdle(const SGameTime& time) override;
    unsigned int GetStatusTextId() const override;
    void CancelMatchMaking() override;
    void OnRetry() override;
    void OnKindChosen(CPrivateGameInterface& service) override;

    void ShowCodeEntry();
    void JoinByCode();
    void OnInvitedGamesFound(const std::vector<std::string>& gameIds);
    void ShowAvailableGames();
    void JoinSelectedGame();

    std::string m_enteredCode; // empty until one is submitted
    bool m_searchStarted = false;
    float m_searchDelay = 0.0f; // seconds until the service is asked for invitations again
    int m_emptySearches = 0;    // in the screen's whole life
    std::vector<SPrivateGameInfo> m_foundGames;
    SPrivateGameInfo m_selectedGame; // none while its id is empty
};
