/*
 * Lists the challenges the player has received and leads from a picked one to the place where it
 * can be met. ListChallenges builds the rows from the service's list, both at the start and
 * whenever that list changes, and the heading is chosen from the number of rows, so it must be
 * read after them. A press goes to the achievement or to the friends' scores, by way of a screen
 * that is already open if there is one, and then closes this popup.
 */
#include "Game/Screens/Generic/Menu/HallOfFame/ChallengeSelectionScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Objects/UI/RowScroller.h"
#include "Game/Objects/UI/ScrollerRows.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFameLeaderboardsScreen.h"
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFameScreen.h"
#include "Game/Screens/Screens.h"

namespace
{

constexpr unsigned int c_textChallenges = 400;
constexpr unsigned int c_textNoChallenges = 401;
constexpr unsigned int c_textEarnAchievement = 402;
constexpr unsigned int c_textBeatScore = 403;

constexpr int c_longestChallengeLine = 22; // letters
constexpr CVec2 c_challengerAvatarPlace = {-103.0f, 0.0f};
constexpr CVec2 c_challengerNamePlace = {-84.0f, -7.0f};
constexpr CVec2 c_challengeGoalPlace = {-84.0f, 7.0f};

// Gives null both when no screen has this name and when the one found is of another class, so
// callers can go on to their next choice.
template <class Screen> Screen* FindOpenScreen(CScreenManager& screens, const char* name)
{
    return dynamic_cast<Screen*>(screens.FindChildByName(name));
}

} // namespace

void CChallengeSelectionScreen::Init(const IScreenData* data)
{
    CHallOfFamePopup::Init(data);
    const auto* const options = dynamic_cast<const SChallengeSelectionScreenData*>(data);
    m_releaseAvatars = options && options->releaseAvatars;
    // The list must exist before ListChallenges fills it, and the rows must be there before
    // GetHeading counts them.
    CreatePlayerList("PrevChallenge", "NextChallenge");
    ListChallenges();
    CreateLargeBoard(GetHeading());
}

void CChallengeSelectionScreen::OnChallengesChanged()
{
    ListChallenges();
    GetTitle()->SetName(GetHeading());
}

std::string CChallengeSelectionScreen::GetHeading() const
{
    return GetText(m_rows->GetItemCount() > 0 ? c_textChallenges : c_textNoChallenges);
}

void CChallengeSelectionScreen::ListChallenges()
{
    const auto line = [this](const std::string& text, CVec2 place) {
        return NewLabel("oetztype_24", StringHelper::TruncateWithEllipsis(text, c_longestChallengeLine), place,
                        SA_LEFT);
    };
    // Starts from an empty list, since this also runs when the challenges change and would
    // otherwise show the old ones twice.
    while (m_rows->GetItemCount() > 0)
        m_rows->RemoveFirstItem();
    for (const SChallengeInfo& challenge : GetService().GetReceivedChallenges())
    {
        const SAvatar avatar = NewAvatar(challenge.challengerId, c_challengerAvatarPlace);
        CTextObject* const goal = line(Describe(challenge), c_challengeGoalPlace);
        goal->SetColour(c_GoldText);
        m_rows->AddItem(new CChallengeScrollerItem(NewPlayerRow(), challenge, avatar.placeholder, avatar.picture,
                                                   line(challenge.challengerName, c_challengerNamePlace), goal));
    }
    m_rows->ScrollToStart();
}

std::string CChallengeSelectionScreen::Describe(const SChallengeInfo& challenge) const
{
    if (challenge.isAchievement)
        return GetText(c_textEarnAchievement) + GetService().GetAchievementInfo(challenge.achievementId).title;
    // The text from the table is a format with a place for the score, while the achievement's text
    // above is just followed by the title.
    return StringHelper::Format(GetText(c_textBeatScore), GroupDigits(*loc, challenge.score));
}

void CChallengeSelectionScreen::ItemSelected(CDynamicScroller*, int index)
{
    if (!TakesPresses())
        return;
    PlayTap();
    // A copy, because the row it comes from goes when ListChallenges runs again, and the steps
    // below still need the challenge.
    const SChallengeInfo challenge = static_cast<const CChallengeScrollerItem*>(m_rows->GetItem(index))->challengeInfo;
    if (challenge.isAchievement)
        GoToAchievement(challenge.achievementId);
    else
        GoToFriendScores();
    ClosePopup();
}

void CChallengeSelectionScreen::GoToAchievement(const std::string& achievementId)
{
    if (auto* const hall = FindOpenScreen<CHallOfFameScreen>(*screenManager, "HallOfFameScreen"))
        hall->ScrollToAchievement(achievementId);
    else
        HandOver(m_gameSystems, "HallOfFameScreen", std::make_shared<SHallOfFameScreenData>(achievementId));
}

// Tries the nearest screen first: open leaderboards only switch to the friends' scores, an open
// hall opens the leaderboards in that mode, and with neither open the leaderboards are started
// afresh with friendsOnly set.
void CChallengeSelectionScreen::GoToFriendScores()
{
    if (auto* const boards = FindOpenScreen<CHallOfFameLeaderboardsScreen>(*screenManager, "HallOfFameLeaderboards"))
        boards->RequestFriendScores();
    else if (auto* const hall = FindOpenScreen<CHallOfFameScreen>(*screenManager, "HallOfFameScreen"))
        hall->OpenLeaderboards(true);
    else
        HandOver(m_gameSystems, "HallOfFameLeaderboards", std::make_shared<SHallOfFameLeaderboardScreenData>(true));
}
