/*
 * Finds a private game for a guest in one of two ways. With a code, the entry popup calls
 * OnCodeEntered, which connects and looks for the game whose id is built from the code. With an
 * invitation, the screen connects first, and OnServerIdle then asks for invited games until some
 * are found or too many searches were empty. The list popup reports the choice through
 * SetSelectedGame, and its closing leads to JoinSelectedGame.
 */
#include "Game/Screens/Generic/Menu/Coop/CoopJoinGameScreen.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Screens/Screens.h"

namespace
{

enum eJoinText : unsigned int
{
    JOIN_ENTER_CODE = 425,
    JOIN_GAME_CENTER_INVITATIONS = 433,
    JOIN_STEAM_INVITATIONS = 437,
    JOIN_SEARCHING = 446
};

constexpr float c_joinSpinnerY = -15.0f;
// The count is tested before it is raised, so the eleventh empty search is the one that opens the
// empty list, after ten waits of 2 seconds, or 20 seconds, besides the searches themselves.
constexpr int c_mostEmptySearches = 10;
constexpr size_t c_mostGamesListed = 32; // each becomes a card, and one answer can name thousands
constexpr float c_secondsBetweenSearches = 2.0f;

} // namespace

void CCoopJoinGameScreen::Init(const IScreenData* data)
{
    CCoopPrivateGameScreen::Init(data);
    CreateViews("Login", {JOIN_GAME_CENTER_INVITATIONS, JOIN_STEAM_INVITATIONS, JOIN_ENTER_CODE}, c_joinSpinnerY);
}

void CCoopJoinGameScreen::OnKindChosen(CPrivateGameInterface& service)
{
    // The code needs no connection yet; OnCodeEntered makes it once there is something to look
    // for.
    if (m_privateGameKind == CPrivateGameInterface::c_kindInviteCode)
        return ShowCodeEntry();
    if (!service.IsAvailable())
        return ShowServiceUnavailable();
    m_lobby->GetClient()->ConnectToServer();
    ShowStatus();
}

unsigned int CCoopJoinGameScreen::GetStatusTextId() const
{
    // Between two searches m_searchStarted is false, and the count of empty ones keeps the text
    // from changing back during the pause.
    if (m_lobby->GetState() == eMatchmakingState::ConnectedToServer && (m_searchStarted || m_emptySearches > 0))
        return JOIN_SEARCHING;
    return CCoopPrivateGameScreen::GetStatusTextId();
}

void CCoopJoinGameScreen::ScreenClosed(SScreenClosed closed)
{
    if (closed.flag)
        return;
    if (closed.name == "CoopAvailableGameScreen")
        JoinSelectedGame();
    else if (closed.name != "CoopEnterCodeScreen")
        CCoopPrivateGameScreen::ScreenClosed(closed);
    else if (m_enteredCode.empty()) // else the status is on its way, and showing the buttons would stop it
        ShowAllButtons();
}

void CCoopJoinGameScreen::CancelMatchMaking()
{
    CCoopPrivateGameScreen::CancelMatchMaking();
    CancelPrivateGame(m_selectedGame.kind);
    m_searchStarted = false;
    // An empty id means that nothing is chosen. If the old one stayed, closing the next list
    // without a choice would join the former game.
    m_selectedGame.gameId.clear();
}

// By code

void CCoopJoinGameScreen::ShowCodeEntry()
{
    SCoopEnterCodeScreenData entry;
    entry.delegate = this;
    // The local entry is gone when the callback runs, so the lambda holds a copy and passes the
    // address of that.
    HideAllButtons([this, entry](int) { OpenInFront(*this, m_gameSystems, "CoopEnterCodeScreen", &entry); });
}

void CCoopJoinGameScreen::OnCodeEntered(const std::string& code)
{
    if (m_privateGameKind != CPrivateGameInterface::c_kindInviteCode || !m_lobby->GetClient())
        return;
    // Stored first, because JoinByCode reads it, OnRetry needs it again, and ScreenClosed takes it
    // as the sign not to bring the buttons back.
    m_enteredCode = code;
    m_lobby->GetClient()->ConnectToServer();
    JoinByCode();
    ShowStatus();
}

void CCoopJoinGameScreen::OnRetry()
{
    if (m_privateGameKind == CPrivateGameInterface::c_kindInviteCode)
        JoinByCode();
}

void CCoopJoinGameScreen::JoinByCode()
{
    // The caller makes sure that there is a client. The prefix of the service and the typed
    // letters together form the id of the game.
    if (CPrivateGameInterface* const service = FindService(m_privateGameKind))
        m_lobby->GetClient()->LookForGameWithStrings(service->GetGameId(), service->GetIdPrefix() + m_enteredCode);
}

// By invitation

void CCoopJoinGameScreen::OnServerIdle(const SGameTime& time)
{
    // While a search is out the delay does not run. A delay of 2 seconds takes about 100 frames of
    // 0.02 seconds, and the initial 0 lets the first search start at once.
    if (m_searchStarted || (m_searchDelay -= time.frameTime) > 0.0f)
        return;
    m_searchStarted = true;
    CPrivateGameInterface* const service = FindService(m_privateGameKind);
    // m_searchStarted stays true on this path, so the list is not opened again on the next frame.
    if (!service || !service->IsAvailable())
        return ShowAvailableGames();
    m_lobby->GetClient()->FindInvitedGames(service->GetGameId(), [this](const std::vector<std::string>& gameIds)
                                           { OnInvitedGamesFound(gameIds); });
}

void CCoopJoinGameScreen::OnInvitedGamesFound(const std::vector<std::string>& gameIds)
{
    m_foundGames.clear();
    if (CPrivateGameInterface* const service = FindService(m_privateGameKind))
    {
        // Asking a span for more elements than it has is undefined, hence the smaller of the two
        // numbers: 5 ids give 5 cards, 5000 give 32.
        for (const std::string& gameId : std::span(gameIds).first(std::min(gameIds.size(), c_mostGamesListed)))
            m_foundGames.push_back(service->MakeGameInfo(gameId));
    }
    // Here too m_searchStarted stays true, which stops further searches while the list is open.
    if (!m_foundGames.empty() || m_emptySearches >= c_mostEmptySearches)
        return ShowAvailableGames();
    ++m_emptySearches;
    m_searchStarted = false;
    m_searchDelay = c_secondsBetweenSearches;
}

void CCoopJoinGameScreen::ShowAvailableGames()
{
    SCoopAvailableGameScreenData found;
    found.games = m_foundGames;
    // The popup gets a copy of the list, independent of m_foundGames, which the next answer
    // clears.
    HideAllButtons([this, found](int) { OpenInFront(*this, m_gameSystems, "CoopAvailableGameScreen", &found); });
}

void CCoopJoinGameScreen::JoinSelectedGame()
{
    CLegacyMatchmakingClient_PWAR* const client = m_lobby->GetClient();
    CPrivateGameInterface* const service = FindService(m_selectedGame.kind);
    // The list was closed without a choice, or the means to join are gone, so the screen is left.
    if (m_selectedGame.gameId.empty() || !service || !client)
        return Leave();
    ShowAllButtons();
    client->LookForGameWithStrings(service->GetGameId(), m_selectedGame.gameId);
}
