/*
 * Steps the lobby once a frame while the popup is open and turns its news into a request, a dialog
 * or the start of the game. Derived screens make the request in OnServerIdle and build their own
 * buttons and status view, which has to exist before a status is first shown. A dialog answers in
 * two steps: ButtonPressed notes a yes, then ScreenClosed acts on it by searching again or
 * leaving. The lobby's client is null between a drop and a retry, so the screen keeps its own copy
 * of the last status and whether it was a failure.
 */
#include "Game/Screens/Generic/Menu/Coop/CoopLobbyScreen.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/Spinner.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Networking/PrivateGameInterface.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/LiveContent.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Platform/dialogs.h"

namespace
{

// The two texts about a new version are looked up in English, the others through GetText.
enum eLobbyText : unsigned int
{
    LOBBY_UPDATE = 82,
    LOBBY_TRY_AGAIN = 429,
    LOBBY_PLEASE_UPDATE = 457,
    LOBBY_NEW_VERSION = 458
};

constexpr float c_lobbyDialogDepth = -7.0f;
constexpr float c_lobbySpinnerSeconds = 0.05f;
constexpr float c_lobbySpinnerDegrees = 30.0f;

constexpr CVec2 c_kindCell = {160.0f, 100.0f};
constexpr int c_kindsPerRow = 3;
constexpr float c_kindButtonsY = -5.0f;
constexpr float c_kindLabelY = 52.0f;
constexpr float c_kindLabelWidth = 150.0f;
constexpr float c_statusBelowSpinner = 48.0f;
constexpr float c_privateStatusWidth = 340.0f;

} // namespace

CCoopLobbyScreen::CCoopLobbyScreen(CGameSystemPointers* systems, const std::string& name, CCoopLobby::eRole role,
                                   unsigned int titleTextId)
    : CPopupScreenBase(systems, name), m_role(role), m_titleTextId(titleTextId)
{
}

void CCoopLobbyScreen::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = m_processLayers = true;
    CreateLargeBoard(GetText(m_titleTextId));
    AddNavButton();
    // The lobby's client is not connected yet; a search begins only when a derived screen connects
    // it.
    m_lobby = std::make_unique<CCoopLobby>(*m_gameSystems, m_role);
}

// The partner's connection stays open: by now it may be the game's.
void CCoopLobbyScreen::Uninit()
{
    m_lobby.reset();
    CPopupScreenBase::Uninit();
}

void CCoopLobbyScreen::CreateStatusView(CVec2 spinnerPlace, CVec2 textPlace, float textWidth,
                                        SPRITE_ALIGNMENT textAlignment)
{
    m_statusView = new CBasePositionableObject;
    m_spinner = AddNode<CSpinner>(*m_statusView, c_lobbySpinnerSeconds, c_lobbySpinnerDegrees,
                                  textureManager->GetSpriteInfoPtr("newshared", "newshared_loading_spinner"));
    m_spinner->SetXY(spinnerPlace);
    m_statusText = AddNode<CTextObject>(*m_statusView, textPlace, m_font30, "");
    m_statusText->SetWrapWidth(textWidth);
    m_statusText->SetHorizontalAlignment(textAlignment);
    m_statusView->SetVisible(false);
    AddPopupObject(m_statusView, m_main.get(), 1);
}

// Enabled state and input are changed together, so a greyed button takes no presses. A call that
// changes nothing returns early, which lets callers repeat it freely.
void CCoopLobbyScreen::SetUsable(CMainButton& button, bool usable)
{
    if (button.IsEnabled() == usable)
        return;
    button.SetEnabled(usable);
    button.SetInputDisabled(!usable);
}

void CCoopLobbyScreen::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    // In any other popup state the lobby stands still, so no news can open a dialog or start the
    // game.
    if (GetPopupState() == POPUP_OPEN)
        CheckMatchMaking(time);
    // The shown status is empty at first, so the first frame with a client fills it in. After that
    // the text is set only when its id changes, and a dropped client leaves the last one standing.
    if (m_lobby->GetClient() && m_shownStatus != GetStatusTextId())
        ShowState();
}

void CCoopLobbyScreen::ShowState()
{
    m_shownStatus = GetStatusTextId();
    m_statusText->SetText(GetText(*m_shownStatus));
    m_statusText->SetColour(c_BlueText);
    // Kept here because ShowTimedOut needs it after the lobby has forgotten its client.
    m_failed = m_lobby->HasFailed();
    m_spinner->SetVisible(!m_failed);
}

void CCoopLobbyScreen::CheckMatchMaking(const SGameTime& time)
{
    switch (m_lobby->CheckMatchMaking(time))
    {
    case CCoopLobby::eNews::None:
        return;
    case CCoopLobby::eNews::ServerIdle:
        return OnServerIdle(time);
    case CCoopLobby::eNews::VersionOutdated:
        return ShowUpdateRequired();
    case CCoopLobby::eNews::TimedOut:
        return ShowTimedOut();
    case CCoopLobby::eNews::GameReady:
        return StartGame();
    }
}

void CCoopLobbyScreen::StartGame()
{
    HandOver(m_gameSystems, "GameScreen",
             std::make_shared<SGameScreenPacket>(m_lobby->MakeGamePacket(m_privateGameKind)));
    // This way out does not pass through ClosePopup, so the count is cleared by hand.
    s_openPopups = 0;
}

void CCoopLobbyScreen::Leave()
{
    // Once the game has started it uses the partner's connection, which cancelling would end.
    if (m_lobby->HasGameStarted())
        return;
    CancelMatchMaking();
    input->Reset();
    ClosePopup();
}

// The yes of the time-out dialog is only remembered until that dialog closes. The yes of the
// version dialog opens the store page and leaves m_retry false, so the screen still closes
// afterwards.
void CCoopLobbyScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (button == m_backButton)
        Leave();
    else if (button->GetName() == "ConfirmYes")
        m_retry = true;
    else if (button->GetName() == "GenericConfirmYes")
        OpenURL(CLiveContent::GetStorePageURL());
}

// Dialogs

void CCoopLobbyScreen::OpenDialog(unsigned int titleTextId, unsigned int bodyTextId, bool asks)
{
    SConfirmationScreenData dialog;
    dialog.listener = this;
    dialog.titleText = GetText(titleTextId);
    dialog.bodyText = GetText(bodyTextId);
    dialog.buttonSet = asks ? BUTTON_SET_NO_YES : BUTTON_SET_OK;
    // The callback may run after this function has returned, so it holds its own copy of the
    // dialog data and passes the address of that copy.
    HideAllButtons([this, dialog](int)
                   { AddChild(GetScreen("ConfirmationScreen", m_gameSystems), &dialog, 0, c_lobbyDialogDepth); });
}

void CCoopLobbyScreen::ShowTimedOut()
{
    CancelMatchMaking();
    // This comes before OpenDialog, because the dialog is added as a child too and would be
    // removed with the rest.
    for (const auto& child : m_children) // a list of games that can no longer be joined
        child->MarkForRemoval();
    // A failure gives its own status as the title, anything else says that no games were found.
    // The status can be read here because m_failed is set only in ShowState, just after the status
    // is filled in.
    OpenDialog(m_failed ? *m_shownStatus : c_textNoGamesFound, LOBBY_TRY_AGAIN, true);
}

void CCoopLobbyScreen::ShowUpdateRequired()
{
    // The lobby repeats this news with every step; only the first one gets past here.
    if (std::exchange(m_versionDialogShown, true))
        return;
    // Title and body come from the English texts whatever language is in use, so these are loaded
    // before the lookup. The button labels go through the ordinary GetText.
    loc->LoadLanguage("en");
    const SLanguage* const english = loc->FindLanguage(false, "en");
    SGenericConfirmationScreenData dialog;
    dialog.listener = this;
    dialog.titleText = loc->GetText(LOBBY_NEW_VERSION, english);
    dialog.bodyText = loc->GetText(LOBBY_PLEASE_UPDATE, english);
    dialog.yesLabel = GetText(LOBBY_UPDATE);
    dialog.noLabel = GetText(c_textNo);
    HideAllButtons([this, dialog](int) { OpenInFront(*this, m_gameSystems, "GenericConfirmationScreen", &dialog); });
}

// Whatever the dialog was, only a yes to searching again keeps the screen open.
void CCoopLobbyScreen::ScreenClosed(SScreenClosed closed)
{
    if (closed.flag)
        return;
    // Reading the answer also clears it, so a yes given to one dialog cannot count for a later
    // one, such as a notice with only an OK button.
    if (std::exchange(m_retry, false))
        Retry();
    else
        Leave();
}

void CCoopLobbyScreen::Retry()
{
    ShowAllButtons();
    // The time-out dropped the old client, so GetClient would return null without this. OnRetry
    // comes last, since it may count on a client that is connecting.
    m_lobby->CreateClient();
    m_lobby->GetClient()->ConnectToServer();
    OnRetry();
}

// Private games

CCoopPrivateGameScreen::CCoopPrivateGameScreen(CGameSystemPointers* systems, const std::string& name,
                                               CCoopLobby::eRole role)
    : CCoopLobbyScreen(systems, name, role, c_textPrivateMatch)
{
}

void CCoopPrivateGameScreen::CreateViews(const char* buttonName, const SKindTexts& texts, float statusY)
{
    const struct
    {
        int32_t kind;
        const char* iconSheet;
        const char* icon;
        unsigned int textId;
    } kinds[] = {
        {CPrivateGameInterface::c_kindGameCenter, "newshared", "game_center_icon", texts.gameCenter},
        {CPrivateGameInterface::c_kindSteam, "newshared", "steam_icon", texts.steam},
        {CPrivateGameInterface::c_kindInviteCode, "shared_sheet", "join_private_icon_shared", texts.inviteCode}};

    m_buttonDef.labelY = c_kindLabelY;
    for (const auto& [kind, iconSheet, icon, textId] : kinds)
    {
        if (!FindService(kind))
            continue;
        m_buttonDef.iconSheet = iconSheet;
        // The button is made without a place, which LayoutButtons assigns once all the available
        // services have theirs.
        CMainButton* const button = m_kindButtons[kind] =
            AddButton(buttonName, "newshared_button", icon, GetText(textId), {});
        if (CTextObject* const label = button->GetLabel())
            label->ScaleToFitWidth(c_kindLabelWidth, 0.0f);
    }
    LayoutButtons(m_buttonParent, 0.0f, c_kindButtonsY, c_kindCell.x, c_kindCell.y, c_kindsPerRow);
    // The text hangs 48 below the spinner: a statusY of 10 puts the spinner at 10 and the text at
    // 58.
    CreateStatusView({0.0f, statusY}, {0.0f, statusY + c_statusBelowSpinner}, c_privateStatusWidth, SA_CENTRE);
}

void CCoopPrivateGameScreen::ShowKindButtons(bool shown)
{
    // The status and the buttons are never visible together. The buttons are also disabled, so
    // that none can be pressed while the status is in their place.
    m_statusView->SetVisible(!shown);
    m_buttonParent->SetVisible(shown);
    for (const auto& [kind, button] : m_kindButtons)
        SetUsable(*button, shown);
}

void CCoopPrivateGameScreen::ShowStatus()
{
    // The views are swapped in the callback of HideAllButtons, and ShowAllButtons then ends the
    // hiding for whatever the new view leaves usable.
    HideAllButtons(
        [this](int)
        {
            ShowKindButtons(false);
            ShowAllButtons();
        });
}

void CCoopPrivateGameScreen::ShowServiceUnavailable()
{
    ShowNotice(c_textPrivateMatch, c_textServiceUnavailable);
}

void CCoopPrivateGameScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // The service buttons share one name, so the pressed one is found by its pointer. Any other
    // button, such as the back button or a dialog's yes, goes to the base class.
    const auto pressed = std::ranges::find(m_kindButtons, button, [](const auto& entry) { return entry.second; });
    if (pressed == m_kindButtons.end())
        return CCoopLobbyScreen::ButtonPressed(button, event);
    // Set before OnKindChosen, which may rely on it, and later passed to MakeGamePacket.
    m_privateGameKind = pressed->first;
    if (CPrivateGameInterface* const service = FindService(m_privateGameKind))
        OnKindChosen(*service);
}

CPrivateGameInterface* CCoopPrivateGameScreen::FindService(int32_t kind) const
{
    return GetPrivateGameInterface(*this, kind);
}

void CCoopPrivateGameScreen::CancelPrivateGame(int32_t kind) const
{
    // Without such a service on this machine there is nothing to cancel.
    if (CPrivateGameInterface* const service = FindService(kind))
        service->Cancel();
}
