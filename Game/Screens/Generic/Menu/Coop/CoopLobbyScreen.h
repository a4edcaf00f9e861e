#pragma once

#include "Game/Screens/Generic/Menu/Coop/CoopLobby.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

class CSpinner;

// What the three screens that look for a partner share: the lobby, its status beside a spinner, the dialogs of a
// time-out and of an outdated version, and the start of the game.
class CCoopLobbyScreen : public CPopupScreenBase
{
public:
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ScreenClosed(SScreenClosed closed) override;

    const CCoopLobby& GetLobby() const { return *m_lobby; }

protected:
    CCoopLobbyScreen(CGameSystemPointers* systems, const std::string& name, CCoopLobby::eRole role,
                     unsigned int titleTextId);

    // Every frame in which the service is reached and has no request.
    virtual void OnServerIdle(const SGameTime& time) = 0;
    virtual unsigned int GetStatusTextId() const { return m_lobby->GetStatusTextId(); }
    virtual void CancelMatchMaking() { m_lobby->Drop(); }
    // After a time-out, with a new client that is connecting.
    virtual void OnRetry() {}

    void Leave();
    // Hidden at first. It may be given further children.
    void CreateStatusView(CVec2 spinnerPlace, CVec2 textPlace, float textWidth, SPRITE_ALIGNMENT textAlignment);
    // Hides the buttons first.
    void ShowNotice(unsigned int titleTextId, unsigned int bodyTextId) { OpenDialog(titleTextId, bodyTextId, false); }
    static void SetUsable(CMainButton& button, bool usable);

    std::unique_ptr<CCoopLobby> m_lobby;
    int32_t m_privateGameKind = 0;                   // the service that the player chose; 0 for none
    CBasePositionableObject* m_statusView = nullptr; // in the main root

private:
    void CheckMatchMaking(const SGameTime& time);
    void ShowState();
    void StartGame();
    void OpenDialog(unsigned int titleTextId, unsigned int bodyTextId, bool asks);
    void ShowTimedOut();
    void ShowUpdateRequired();
    void Retry();

    const CCoopLobby::eRole m_role;
    const unsigned int m_titleTextId;
    CTextObject* m_statusText = nullptr; // in the status view, as is the spinner
    CSpinner* m_spinner = nullptr;
    std::optional<unsigned int> m_shownStatus;
    bool m_failed = false; // which the status says; nothing is under way then
    bool m_versionDialogShown = false;
    bool m_retry = false; // the answer to the open dialog
};

// The host's and the guest's screen: first one button for each service that carries invitations, then the status.
class CCoopPrivateGameScreen : public CCoopLobbyScreen
{
public:
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    // The labels of the buttons.
    struct SKindTexts
    {
        unsigned int gameCenter;
        unsigned int steam;
        unsigned int inviteCode;
    };

    CCoopPrivateGameScreen(CGameSystemPointers* systems, const std::string& name, CCoopLobby::eRole role);

    // The button of this service was pressed; its kind is now the chosen one.
    virtual void OnKindChosen(CPrivateGameInterface& service) = 0;

    void CreateViews(const char* buttonName, const SKindTexts& texts, float statusY);
    // One of the two views, in place of the other.
    void ShowKindButtons(bool shown);
    void ShowStatus();
    void ShowServiceUnavailable();
    CPrivateGameInterface* FindService(int32_t kind) const; // null when this machine has none
    void CancelPrivateGame(int32_t kind) const;

private:
    std::map<int32_t, CMainButton*> m_kindButtons; // children of the button parent
};
