/*
 * Shows three leaderboards, one at a time, for all players or just for friends, as a list that
 * fetches more ranks while it is scrolled. StartBoard empties the list and asks for the first
 * ranks; OnScoresReceived merges each answer into the rows, and CurrentItemChanged asks for the
 * next page when the centred row nears an end. The waiting state ties these together: it is set
 * while an answer is due or rows are being changed, and blocks both paging and the buttons that
 * would start another request. Rows are kept in order of rank, without duplicates, which the
 * searching and paging rely on.
 */
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFameLeaderboardsScreen.h"

#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/RowScroller.h"
#include "Game/Objects/UI/ScrollerRows.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/HallOfFame/ChallengeSelectionScreen.h"
#include "Game/Screens/Generic/Menu/HallOfFame/FriendSelectionScreen.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textToAchievements = 182;
constexpr unsigned int c_textFriendScores = 371;
constexpr unsigned int c_textGlobalScores = 372;
constexpr unsigned int c_textToChallenges = 373;
constexpr unsigned int c_textLeaderboards = 374;
constexpr unsigned int c_textNoStanding = 375;
constexpr unsigned int c_textEmptyBoard = 377;

// left and right are indices into this same table: the boards that the two arrow buttons lead to.
// From each board they reach the other two, so board 0 has 1 on the left and 2 on the right.
// ChallengeOrShare also depends on the order, as it takes board 0 for the one that counts pops.
constexpr struct
{
    const char* name;
    unsigned int title;
    const char* icon; // on the buttons that lead to it
    size_t left;
    size_t right;
} c_leaderboards[] = {{"PWAR_Popped", 379, "total_board", 1, 2},
                      {"PWAR_zerididade", 380, "zerididade_board", 0, 2},
                      {"PWAR_deflation", 381, "deflation_board", 1, 0}};
constexpr const char* c_rankMedals[] = {"gold_leaderboard", "silver_leaderboard", "bronze_leaderboard"};

constexpr int32_t c_ranksAPage = 25;
// The first request asks for this many, and AddPage trims the list back to it, so the list holds
// at most 100 rows once a page has been added.
constexpr int32_t c_mostScoreRows = 4 * c_ranksAPage;
constexpr size_t c_mostChallengesCounted = 99;
constexpr int c_longestRank = 12; // letters
constexpr int c_longestScore = 15;
constexpr int c_longestOwnName = 16;

constexpr CVec2 c_scoreBoardPlace = {0.0f, -2.0f};
constexpr CVec2 c_playerBarPlace = {0.0f, -72.0f};
constexpr CVec2 c_scoreListPlace = {0.0f, 20.0f};
constexpr CVec2 c_scoreListSize = {330.0f, 140.0f};
constexpr float c_scoreSwipeSpeed = 100.0f;
constexpr CVec2 c_scoreRowSize = {312.0f, 32.0f};
constexpr CRGBA c_scoreRowColour = {23, 14, 14, 110};
constexpr CRGBA c_ownScoreRowColour = {42, 92, 180, 200};
// The columns of a row, and of the player's bar.
constexpr CVec2 c_medalColumn = {-130.0f, 0.0f};
constexpr CVec2 c_rankColumn = {-130.0f, 2.0f};
constexpr float c_rankColumnWidth = 48.0f;
constexpr CVec2 c_avatarColumn = {-88.0f, 0.0f};
constexpr CVec2 c_nameColumn = {-66.0f, -7.0f};
constexpr CVec2 c_scoreColumn = {-66.0f, 7.0f};
constexpr float c_nameColumnWidth = 215.0f;

constexpr CVec2 c_globalButtonPlace = {72.0f, 122.0f}; // the left ones mirror these three
constexpr CVec2 c_nextBoardPlace = {170.0f, 122.0f};
constexpr CVec2 c_shareButtonPlace = {208.0f, c_playerBarPlace.y};
// The arrows close up to 35 on either side when the two mode buttons, at 72 on either side, are
// not there.
constexpr float c_nextBoardXWithoutModes = 35.0f;
constexpr CVec2 c_modeIconPlace = {-42.0f, -2.0f};
constexpr float c_modeLabelX = 12.0f;

constexpr const char* c_standingFont = "oetztype_22_black_stroke";

CVec2 OnTheLeft(CVec2 place)
{
    return {-place.x, place.y};
}

} // namespace

void CHallOfFameLeaderboardsScreen::Init(const IScreenData* data)
{
    CHallOfFamePopup::Init(data);
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_36");
    AddPopupObject(NewSprite("newshared", "newshared_board", c_scoreBoardPlace), m_background.get(), 0);
    CreateTitle(GetText(c_textLeaderboards));
    AddNavButton();
    CreateOverlaySpriteButton(this, "Help");
    CreateButtons();
    CreatePlayerBar();
    CreateSpinner();
    GetService().RequestUpdates();

    // StartBoard empties this list and Process counts its rows, so it has to be made before either
    // runs.
    m_rows = new CRowScroller(*this, c_scoreListPlace, c_scoreListSize, c_scoreSwipeSpeed);
    m_rows->AddDelegate(this);
    AddPopupObject(m_rows, m_main.get(), 1);
    m_emptyCaption = NewLabel("oetztype_36", GetText(c_textEmptyBoard), c_scoreListPlace, SA_CENTRE);
    AddPopupObject(m_emptyCaption, m_main.get(), 1);

    // Sets the badge for the first time; later calls come when the challenges change.
    OnChallengesChanged();
    const auto* const start = dynamic_cast<const SHallOfFameLeaderboardScreenData*>(data);
    // A wish for the friends' scores is dropped when the service has none, and the board opens
    // with everyone's.
    StartBoard(0, start && start->friendsOnly && GetService().HasFriendScores());
}

void CHallOfFameLeaderboardsScreen::Process(const SGameTime& time)
{
    CHallOfFamePopup::Process(time);
    // An empty list means an empty board only when no answer is due, so the caption stays hidden
    // during loading.
    m_emptyCaption->SetVisible(m_rows->GetItemCount() == 0 && !IsWaiting());
}

// What stands on the screen

void CHallOfFameLeaderboardsScreen::CreateButtons()
{
    CAchievementScoreInterface& service = GetService();
    if (service.IsReady())
        AddButton("Achievements", "newshared_button_wide", "", GetText(c_textToAchievements), {});
    // Without challenges the badge is never made, and OnChallengesChanged takes its absence as a
    // sign that there is nothing to update.
    if (service.HasIssuedChallenges() || service.HasReceivedChallenges())
    {
        CMainButton* const button =
            AddButton("Challenges", "newshared_button_wide", "", GetText(c_textToChallenges), {});
        m_badge = NewSprite("achievements", "notification_icon",
                            {button->GetHalfWidth() - 10.0f, -button->GetHeight() / 3.0f});
        m_badgeCount = NewLabel(c_standingFont, "0", {}, SA_CENTRE);
        m_badge->AddChild(m_badgeCount);
        button->AddChild(m_badge);
        AddIconButton("IssueChallenge", "challenge_button", OnTheLeft(c_shareButtonPlace));
        AddIconButton("ShareButton", "share_buttono", c_shareButtonPlace);
    }
    LayoutButtons();
    if (service.HasPlatformOverlay())
        AddPlatformButton("LeaderboardView");

    // Decides both where the arrows go and whether m_friendsButton exists, which ShowBoardAndMode
    // checks before it touches either mode button.
    const bool hasModes = service.IsReady() && service.HasFriendScores();
    const CVec2 right = {hasModes ? c_nextBoardPlace.x : c_nextBoardXWithoutModes, c_nextBoardPlace.y};
    m_leftButton = AddIconButton("LeftButtonPressed", "zerididade_board", OnTheLeft(right));
    m_rightButton = AddIconButton("RightButtonPressed", "deflation_board", right);
    if (hasModes)
        CreateModeButtons();
}

CMainButton* CHallOfFameLeaderboardsScreen::AddIconButton(const std::string& name, const std::string& icon,
                                                          CVec2 position)
{
    return AddButtonAlt(m_overlay.get(), name, "newshared_button_square", icon, "", position);
}

// The offsets set here stay in m_buttonDef, so this comes last in CreateButtons, after the buttons
// that are laid out without them.
void CHallOfFameLeaderboardsScreen::CreateModeButtons()
{
    m_buttonDef.iconX = c_modeIconPlace.x;
    m_buttonDef.iconY = c_modeIconPlace.y;
    m_buttonDef.labelX = c_modeLabelX;
    m_friendsButton = AddButtonAlt(m_overlay.get(), "FriendsOnlyButton", "newshared_button_wide", "friends_button",
                                   GetText(c_textFriendScores), OnTheLeft(c_globalButtonPlace));
    m_globalButton = AddButtonAlt(m_overlay.get(), "GlobalButton", "newshared_button_wide", "global_button",
                                  GetText(c_textGlobalScores), c_globalButtonPlace);
}

// Leaves m_bar empty when the player has no name or the service isn't ready; ShowOwnStanding then
// does nothing. The labels start with the text for no standing until the first scores arrive.
void CHallOfFameLeaderboardsScreen::CreatePlayerBar()
{
    const SPlayerInfo player = GetService().GetLocalPlayer();
    if (player.displayName.empty() || !GetService().IsReady())
        return;
    const std::string none = GetText(c_textNoStanding);
    m_bar = {NewMedal(0), NewLabel(c_standingFont, none, c_rankColumn, SA_CENTRE),
             NewLabel(c_standingFont, player.displayName, c_nameColumn, SA_LEFT),
             NewLabel(c_standingFont, none, c_scoreColumn, SA_LEFT)};
    m_bar.name->ScaleToFitWidth(c_nameColumnWidth, 0.0f);
    m_bar.score->SetColour(c_GoldText);
    const SAvatar avatar = NewAvatar(player.id, c_avatarColumn);

    CBasePositionableObject* const bar = new CBasePositionableObject;
    bar->SetXY(c_playerBarPlace);
    // The order is the order in which the pieces are added, with the layout first. A piece that
    // could not be made is null and is left out.
    for (CBasePositionableObject* const piece : std::initializer_list<CBasePositionableObject*>{
             NewLayout(*this, "achievements_player_bar.json"), avatar.placeholder, avatar.picture, m_bar.medal,
             m_bar.rank, m_bar.name, m_bar.score})
        if (piece)
            bar->AddChild(piece);
    AddPopupObject(bar, m_main.get(), 1);
}

CSprite* CHallOfFameLeaderboardsScreen::NewMedal(int32_t rank) const
{
    CSprite* const medal = NewSprite("achievements", c_rankMedals[0], c_medalColumn);
    ShowMedal(*medal, rank);
    return medal;
}

// Ranks 1 to 3 take the entries 0 to 2 of c_rankMedals. For 0, which stands for no standing, and
// from 4 on the medal is hidden and its sprite stays as it was, so the table is never read outside
// its bounds.
void CHallOfFameLeaderboardsScreen::ShowMedal(CSprite& medal, int32_t rank) const
{
    medal.SetVisible(rank >= 1 && rank <= std::ssize(c_rankMedals));
    if (medal.IsVisible())
        medal.SetSpriteInfo(textureManager->GetSpriteInfoPtr("achievements", c_rankMedals[rank - 1]));
}

CBaseScrollerItem* CHallOfFameLeaderboardsScreen::NewRow(const SScoreEntry& entry)
{
    // The player's row is found by rank, not by id, and gets its own colour. GetOwnEntry compares
    // the board first, so a rank from another board does not mark a row here.
    const bool own = entry.rank == GetOwnEntry().rank;
    CColouredQuad* const ground = new CColouredQuad(0.0f, 0.0f, c_scoreRowSize.x, c_scoreRowSize.y);
    ground->SetColour(own ? c_ownScoreRowColour : c_scoreRowColour);
    CTextObject* const rank = NewLabel(c_standingFont, std::to_string(entry.rank), c_rankColumn, SA_CENTRE);
    rank->ScaleToFitWidth(c_rankColumnWidth, 0.0f);
    CTextObject* const name =
        NewLabel(c_standingFont, entry.playerName.empty() ? "Mr Rodeva" : entry.playerName, c_nameColumn, SA_LEFT);
    name->ScaleToFitWidth(c_nameColumnWidth, 0.0f);
    CTextObject* const score = NewLabel(c_standingFont, GroupDigits(*loc, entry.score), c_scoreColumn, SA_LEFT);
    score->SetColour(c_GoldText);
    // Only the player's own row and those of friends pass an id on; other players' rows pass an
    // empty one.
    const SAvatar avatar = NewAvatar(own || entry.isFriend ? entry.playerId : "", c_avatarColumn);
    return new CLeaderboardScrollerItem(ground, rank, avatar.placeholder, avatar.picture, name, score,
                                        NewMedal(entry.rank), entry.rank, 0);
}

// The service remembers the player's row of whichever board it was last seen on.
SScoreEntry CHallOfFameLeaderboardsScreen::GetOwnEntry() const
{
    const SScoreEntry entry = GetService().GetLocalPlayerScore();
    return entry.leaderboardName == c_leaderboards[m_board].name ? entry : SScoreEntry();
}

// Fills the bar from the service's entry for this board. Rank 0 means that the player has no place
// on it, and then all three labels, the name too, show the text for no standing.
void CHallOfFameLeaderboardsScreen::ShowOwnStanding()
{
    if (!m_bar.rank)
        return;
    const SScoreEntry own = GetOwnEntry();
    const auto show = [&](CTextObject& label, const std::string& text, int longest)
    { label.SetText(own.rank != 0 ? StringHelper::TruncateWithEllipsis(text, longest) : GetText(c_textNoStanding)); };
    show(*m_bar.rank, std::to_string(own.rank), c_longestRank);
    show(*m_bar.score, GroupDigits(*loc, own.score), c_longestScore);
    show(*m_bar.name, GetService().GetLocalPlayer().displayName, c_longestOwnName);
    // Undoes the fit made for the previous text, so that a short rank after a long one is not left
    // small.
    m_bar.rank->SetUniformScale(1.0f);
    m_bar.rank->ScaleToFitWidth(c_rankColumnWidth, 0.0f);
    ShowMedal(*m_bar.medal, own.rank);
}

// Runs when scores arrive, not when a button is pressed, so the title and the arrows change
// together with the rows. Each arrow shows the icon of the board it leads to.
void CHallOfFameLeaderboardsScreen::ShowBoardAndMode()
{
    const auto& board = c_leaderboards[m_board];
    if (GetTitle()->GetText() != GetText(board.title))
        GetTitle()->SetName(GetText(board.title));
    for (const auto& [button, target] : {std::pair(m_leftButton, board.left), std::pair(m_rightButton, board.right)})
        button->GetIcon()->SetSpriteInfo(textureManager->GetSpriteInfoPtr("achievements", c_leaderboards[target].icon));
    if (!m_friendsButton)
        return;
    // The button of the mode that is showing is disabled, so only the other one can be pressed.
    m_friendsButton->SetEnabled(!m_friendsOnly);
    m_globalButton->SetEnabled(m_friendsOnly);
}

void CHallOfFameLeaderboardsScreen::OnChallengesChanged()
{
    if (!m_badge)
        return;
    const size_t count = GetService().GetReceivedChallenges().size();
    m_badge->SetVisible(count > 0);
    m_badgeCount->SetText(std::to_string(std::min(count, c_mostChallengesCounted)));
}

// Fetching rows

void CHallOfFameLeaderboardsScreen::StartBoard(size_t board, bool friendsOnly)
{
    m_board = board;
    m_friendsOnly = friendsOnly;
    // Comes before the rows are removed, so that the list's own changes don't set off a request
    // for a page.
    SetWaiting(true);
    while (m_rows->GetItemCount() > 0)
        m_rows->RemoveFirstItem();
    RequestRanks(1, c_mostScoreRows);
}

// The service takes the first and the last rank, both included: first 1 and count 100 ask for 1 to
// 100, first 101 and count 25 for 101 to 125.
void CHallOfFameLeaderboardsScreen::RequestRanks(int32_t first, int32_t count)
{
    SetWaiting(GetService().IsReady()); // else no answer will come
    GetService().RequestScores(c_leaderboards[m_board].name, first, first + count - 1, m_friendsOnly);
}

int32_t CHallOfFameLeaderboardsScreen::GetRank(int row) const
{
    return static_cast<const CLeaderboardScrollerItem*>(m_rows->GetItem(row))->firstValue;
}

// Gives the first row whose rank is not below the one asked for, which is also where a missing
// rank belongs. With the ranks 1, 2 and 4, rank 3 gives row 2, and rank 9 gives 3, the number of
// rows. It needs the rows in rising order.
int CHallOfFameLeaderboardsScreen::FindRow(int32_t rank) const
{
    int row = 0;
    while (row < m_rows->GetItemCount() && GetRank(row) < rank)
        ++row;
    return row;
}

void CHallOfFameLeaderboardsScreen::CurrentItemChanged(CDynamicScroller*, int index)
{
    // Besides avoiding a second request while one is under way, this keeps out the calls caused by
    // rows being added or removed.
    if (index < 0 || IsWaiting())
        return;
    const int32_t front = GetRank(index);
    const int32_t first = GetRank(0);
    const int32_t last = GetRank(-1);
    // Compares with the previous front rank and stores the new one in the same step. AddPage later
    // uses the direction to know which end the answer belongs to.
    m_pagingDown = front > std::exchange(m_frontRank, front);
    // Asks once the front is within a page of the last row: with ranks 1 to 100 loaded, reaching
    // 75 fetches 101 to 125. Upwards it works the same way: with 26 to 125 loaded, going back to
    // 51 fetches 1 to 25. The flags stop requests past an end that is already known.
    if (m_pagingDown && !m_hasLastRank && last <= front + c_ranksAPage)
        RequestRanks(last + 1, c_ranksAPage);
    else if (!m_pagingDown && !m_hasFirstRank && front > c_ranksAPage && front - c_ranksAPage <= first)
        RequestRanks(std::max(1, first - c_ranksAPage), c_ranksAPage);
}

// Takes both the first answer for a board and the later pages, told apart by whether the list has
// rows. An empty answer carries no board name and is let through, since it has to end the waiting
// too.
void CHallOfFameLeaderboardsScreen::OnScoresReceived(const std::vector<SScoreEntry>& scores)
{
    if (!scores.empty() && scores.front().leaderboardName != c_leaderboards[m_board].name)
        return;       // asked for before this screen opened
    SetWaiting(true); // rows that come and go are no scrolling
    if (m_rows->GetItemCount() > 0)
        AddPage(scores);
    else
    {
        MergeRows(scores);
        m_rows->ScrollToStart();
        // The first request starts at rank 1, so nothing can lie above it. Everyone's board may go
        // on below.
        m_hasFirstRank = true;
        m_hasLastRank = m_friendsOnly; // the friends come all at once
    }
    // Taken anew after the rows have changed, so that the next scroll is compared with where the
    // list now stands. An empty list has no row to ask and gives 0.
    m_frontRank = m_rows->GetItemCount() > 0 ? GetRank(m_rows->GetCentredItem()) : 0;
    ShowOwnStanding();
    ShowBoardAndMode();
    SetWaiting(false);
}

// Puts each entry in its place by rank and skips a rank that already has a row, so pages may
// overlap. The row already there is kept and not updated.
void CHallOfFameLeaderboardsScreen::MergeRows(const std::vector<SScoreEntry>& scores)
{
    for (const SScoreEntry& entry : scores)
    {
        const int row = FindRow(entry.rank);
        if (row == m_rows->GetItemCount() || GetRank(row) != entry.rank)
            m_rows->InsertItem(NewRow(entry), row);
    }
}

// Adds a page at one end, drops as many rows as needed at the other, and keeps the row the player
// is looking at in place. The front row's rank is noted beforehand, because its index changes when
// rows come or go above it.
void CHallOfFameLeaderboardsScreen::AddPage(const std::vector<SScoreEntry>& scores)
{
    const int frontRow = m_rows->GetCentredItem();
    const int32_t frontRank = GetRank(frontRow);
    const int rowsBefore = m_rows->GetItemCount();
    MergeRows(scores);
    // Nothing new in the page means that the board ends in this direction, and the flag keeps
    // CurrentItemChanged from asking again.
    if (m_rows->GetItemCount() == rowsBefore)
    {
        (m_pagingDown ? m_hasLastRank : m_hasFirstRank) = true;
        return;
    }
    while (m_rows->GetItemCount() > c_mostScoreRows)
    {
        // Rows go from the end the player is moving away from. After 101 to 125 have joined 1 to
        // 100, the first 25 go and 26 to 125 remain; the flag is cleared so that they can be
        // fetched again on the way back.
        m_rows->DeleteItem(m_rows->GetItem(m_pagingDown ? 0 : -1));
        (m_pagingDown ? m_hasFirstRank : m_hasLastRank) = false;
    }
    // With rank 1 loaded the top is known, without another request that could bring nothing.
    m_hasFirstRank |= GetRank(0) == 1;
    // The number of rows by which the front row has moved. In the example above rank 75 was in row
    // 74 and is now in row 49, so the shift is 25. A page added above gives a negative one.
    m_rows->ShiftScrollOffset(static_cast<float>(frontRow - FindRow(frontRank)));
}

// Ends the waiting for scores as well as for a challenge. In the second case ChallengeOrShare has
// hidden the buttons and no child screen will open, so they are brought back here.
void CHallOfFameLeaderboardsScreen::OnRequestFailed()
{
    SetWaiting(false);
    if (m_children.empty()) // a challenge has hidden them
        ShowAllButtons();
}

// Buttons

void CHallOfFameLeaderboardsScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // A press that is accepted goes on to the base class as well, after it has been handled here.
    // The first three names work even while scores are loading; the others wait until the screen
    // is idle.
    if (!TakesPresses())
        return;
    const std::string& name = button->GetName();
    if (name == "Achievements")
        ClosePopup();
    else if (name == "Challenges")
        HideAllButtons(
            [this](int)
            {
                const SChallengeSelectionScreenData data(true);
                OpenChild("ChallengeSelectionScreen", &data);
            });
    else if (name == "LeaderboardView")
        GetService().ShowCommunity();
    else if (!IsWaiting())
        PressWhileIdle(name);
    CHallOfFamePopup::ButtonPressed(button, event);
}

// These start a request or a challenge, so only one of them can be under way. Names that aren't
// known here are ignored and left to the base class.
void CHallOfFameLeaderboardsScreen::PressWhileIdle(const std::string& name)
{
    if (name == "FriendsOnlyButton")
        RequestFriendScores();
    else if (name == "GlobalButton")
        RequestGlobalScores();
    else if (name == "LeftButtonPressed")
        StartBoard(c_leaderboards[m_board].left, m_friendsOnly);
    else if (name == "RightButtonPressed")
        StartBoard(c_leaderboards[m_board].right, m_friendsOnly);
    else if (name == "IssueChallenge" || name == "ShareButton")
        ChallengeOrShare(name == "IssueChallenge");
}

void CHallOfFameLeaderboardsScreen::ChallengeOrShare(bool challenge)
{
    SScoreEntry entry;
    entry.leaderboardName = c_leaderboards[m_board].name;
    // The profile counts pops, which are no score on the boards of rounds.
    const bool countsPops = m_board == 0;
    // On board 0 the profile's count is used, and on the others the score from the service, which
    // is that of a default entry if the player has no standing there.
    entry.score = countsPops ? static_cast<int64_t>(m_gameSystems->profile->TotalPlimbsPopped) : GetOwnEntry().score;
    if (!challenge)
        return GetService().ShareScore(entry);
    // A challenge takes the higher of the two: with 1000 pops in the profile and 1200 on the board
    // it is sent with 1200. On the other boards both are the same. Sharing has already returned
    // and keeps the profile's count.
    entry.score = std::max(entry.score, GetOwnEntry().score);
    // Stays set until OnFriendsForScoreChallenge or OnRequestFailed answers. The challenge is
    // issued only from the callback of HideAllButtons, and the entry is captured by value because
    // this method has ended by then.
    SetWaiting(true);
    HideAllButtons([this, entry](int) { GetService().IssueChallenge(entry); });
}

// The answer to IssueChallenge: the friends to choose from, and the score, which is passed on to
// the selection screen. The buttons are still hidden at this point, so the child opens over a
// cleared screen.
void CHallOfFameLeaderboardsScreen::OnFriendsForScoreChallenge(const std::vector<std::string>& friendIds,
                                                               const SScoreEntry& entry)
{
    SetWaiting(false);
    const SFriendSelectionScreenData data(friendIds, entry);
    OpenChild("FriendSelectionScreen", &data);
}
