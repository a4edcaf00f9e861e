#pragma once

#include "Game/Screens/Generic/Menu/Coop/CoopLobbyScreen.h"

// Hosts the game that the player has chosen: reaches the matchmaking service, lets him invite a friend or shows him a
// code, and waits for the guest as long as he likes. Opened with SCoopHostPrivateGameScreenData.
class CCoopHostPrivateGameScreen : public CCoopPrivateGameScreen
{
public:
    explicit CCoopHostPrivateGameScreen(CGameSystemPointers* systems)
        : CCoopPrivateGameScreen(systems, "CoopHostPrivateGameScreen", CCoopLobby::eRole::Host)
    {
    }

    void Init(const IScreenData* data) override;
    void Activate() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ScreenClosed(SScreenClosed closed) override;

private:
    void OnServerIdle(const SGameTime& time) override;
    unsigned int GetStatusTextId() const override;
    void CancelMatchMaking() override;
    void OnKindChosen(CPrivateGameInterface& service) override;

    void CreateCodeDisplay();
    void OnPrivateGameHosted(const std::vector<std::string>& players);
    void ShowCode(const std::string& code);

    CTextObject* m_codeLabel = nullptr; // these hang in the status view
    CTextObject* m_codeText = nullptr;
    CSpriteButton* m_copyButton = nullptr;
    bool m_inviteButtonsShown = false; // once: the view stays when the service is reached anew
    bool m_overlayInvite = false;      // the status is shown while the player chooses a friend
};
