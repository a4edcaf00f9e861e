/*
 * Takes the host from the connection with the matchmaking service to the wait for a guest.
 * Activate connects, and the first OnServerIdle swaps in the buttons for the kinds of invitation.
 * OnKindChosen then asks the chosen service to host and the client to create a match under the
 * same game id. The service answers through OnPrivateGameHosted, which shows the code or sends the
 * invitations. The lobby is shared with the base class and may have lost its client by the time an
 * answer comes, so the client is looked up anew at each step.
 */
#include "Game/Screens/Generic/Menu/Coop/CoopHostPrivateGameScreen.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Networking/PrivateGameInterface.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Selection/GameModeAddonScreen.h"
#include "Platform/dialogs.h"
#include "Platform/steam_client.h"

namespace
{

enum eHostText : unsigned int
{
    HOST_INVITE_FRIENDS = 423,
    HOST_INVITE_WITH_CODE = 424,
    HOST_YOUR_CODE = 426,
    HOST_WAITING_FOR_FRIEND = 431,
    HOST_INVITATION = 438
};

constexpr float c_hostSpinnerY = 22.0f;
constexpr CVec2 c_codeLabelPlace = {0.0f, -76.0f};
constexpr CVec2 c_codePlace = {0.0f, 30.0f}; // from the label, as is the button
constexpr float c_codeScale = 1.25f;
constexpr CRGBA c_codeColour = {255, 204, 0, 255};
constexpr CVec2 c_copyButtonPlace = {68.0f, 32.0f}; // clear of the widest code
constexpr float c_copyButtonScale = 0.8f;

} // namespace

void CCoopHostPrivateGameScreen::Init(const IScreenData* data)
{
    CCoopPrivateGameScreen::Init(data);
    // The cast gives null for missing data and for data of another type, and the lobby then keeps
    // the game it has. The packet must be set before the hand-over, when the lobby describes its
    // hosted game to the guest.
    if (const auto* const game = dynamic_cast<const SCoopHostPrivateGameScreenData*>(data); game && game->packet)
        m_lobby->SetHostedGame(*game->packet);
    // The first two kinds share one text; only the invitation by code has its own.
    CreateViews("Invite", {HOST_INVITE_FRIENDS, HOST_INVITE_FRIENDS, HOST_INVITE_WITH_CODE}, c_hostSpinnerY);
    CreateCodeDisplay();
    // The kinds stay hidden until OnServerIdle, since a match cannot be created before the service
    // is reached.
    ShowKindButtons(false);
}

void CCoopHostPrivateGameScreen::CreateCodeDisplay()
{
    // The code and the copy button are children of the label, so moving the label moves all three.
    // Seen from the status view the code stands at -76 + 30 = -46 and the button at -76 + 32 =
    // -44.
    m_codeLabel = AddNode<CTextObject>(*m_statusView, c_codeLabelPlace, m_font30, "");
    m_codeText = AddNode<CTextObject>(*m_codeLabel, c_codePlace, m_font30, "");
    m_codeText->SetScale(c_codeScale, c_codeScale);
    // ButtonPressed recognises this button by its pointer, so its name plays no part there.
    m_copyButton = AddNode<CSpriteButton>(*m_codeLabel, input, "PasteFromClipboard",
                                          textureManager->GetSpriteInfoPtr("newshared", "copy"), true,
                                          c_copyButtonPlace.x, c_copyButtonPlace.y);
    m_copyButton->AddDelegate({.delegate = this});
    m_copyButton->SetScale(c_copyButtonScale, c_copyButtonScale);
    // There is nothing to copy until ShowCode has filled in the text.
    m_copyButton->SetInvisibleAndDisabled();
}

void CCoopHostPrivateGameScreen::Activate()
{
    CCoopPrivateGameScreen::Activate();
    if (CLegacyMatchmakingClient_PWAR* const client = m_lobby->GetClient())
        client->ConnectToServer();
}

void CCoopHostPrivateGameScreen::OnServerIdle(const SGameTime&)
{
    // The lobby reports an idle server on every check while connected. The exchange sets the flag
    // and returns its old value, so only the first report gets past this line.
    if (std::exchange(m_inviteButtonsShown, true))
        return;
    HideAllButtons(
        [this](int)
        {
            ShowKindButtons(true);
            ShowAllButtons();
        });
}

unsigned int CCoopHostPrivateGameScreen::GetStatusTextId() const
{
    if (m_lobby->GetState() == eMatchmakingState::AwaitingMatch)
        return HOST_WAITING_FOR_FRIEND;
    return CCoopPrivateGameScreen::GetStatusTextId();
}

void CCoopHostPrivateGameScreen::OnKindChosen(CPrivateGameInterface& service)
{
    CLegacyMatchmakingClient_PWAR* const client = m_lobby->GetClient();
    // The connection may have been lost since the buttons appeared, so it is tested again before
    // anything is hosted.
    if (!service.IsAvailable() || !client || client->GetState() != eMatchmakingState::ConnectedToServer)
        return ShowServiceUnavailable();
    if (m_privateGameKind == CPrivateGameInterface::c_kindSteam)
    {
        // This comes before HostGame, so a player without the overlay gets the notice and no match
        // has been started.
        if (!IsSteamOverlayEnabled())
            return ShowNotice(c_textOverlayOffTitle, c_textOverlayOff);
        // With Steam the status appears at once, and OnPrivateGameHosted uses the flag to leave it
        // alone. The other kinds show it when the service has answered.
        m_overlayInvite = true;
        ShowStatus();
    }
    // The service outlives this screen, and may answer late.
    service.HostGame(GetText(HOST_INVITATION),
                     [this, alive = CTrackedPointer<IButtonDelegate>(this)](const std::vector<std::string>& players)
                     {
                         if (alive)
                             OnPrivateGameHosted(players);
                     });
    // Does not wait for the answer to HostGame. The id is the one that InvitePlayersToMatch uses
    // later, so the invitations lead to this match.
    client->CreatePrivateMatch(service.GetGameId());
}

void CCoopHostPrivateGameScreen::OnPrivateGameHosted(const std::vector<std::string>& players)
{
    CLegacyMatchmakingClient_PWAR* const client = m_lobby ? m_lobby->GetClient() : nullptr;
    CPrivateGameInterface* const service = FindService(m_privateGameKind);
    // An empty list of players ends it here for every kind, also for the code, which makes no
    // other use of the list.
    if (!client || players.empty() || !service || !service->IsAvailable())
        return;
    if (service->GetKind() == CPrivateGameInterface::c_kindInviteCode)
        ShowCode(service->GetInviteCode());
    else
        client->InvitePlayersToMatch(service->GetGameId(), players);
    if (!m_overlayInvite)
        ShowStatus();
}

void CCoopHostPrivateGameScreen::ShowCode(const std::string& code)
{
    m_codeLabel->SetText(GetText(HOST_YOUR_CODE));
    m_codeLabel->SetColour(c_BlueText);
    m_codeText->SetText(code);
    m_codeText->SetColour(c_codeColour);
    m_copyButton->SetVisibleAndEnabled();
}

void CCoopHostPrivateGameScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // Copies the text on display, so the clipboard gets exactly the code that the player sees.
    if (button == m_copyButton)
        SetClipboardText(m_codeText->GetText());
    else
        CCoopPrivateGameScreen::ButtonPressed(button, event);
}

void CCoopHostPrivateGameScreen::ScreenClosed(SScreenClosed closed)
{
    if (closed.name == "ConfirmationScreen") // a notice: he may try the other service
        CPopupScreenBase::ScreenClosed(closed);
    else
        CCoopPrivateGameScreen::ScreenClosed(closed);
}

void CCoopHostPrivateGameScreen::CancelMatchMaking()
{
    CCoopPrivateGameScreen::CancelMatchMaking();
    // The base class ends the matchmaking, but the game hosted by the chosen service has to be
    // cancelled separately.
    CancelPrivateGame(m_privateGameKind);
}
