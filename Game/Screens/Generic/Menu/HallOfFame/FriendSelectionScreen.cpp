/*
 * Lets the player tick friends in a list and sends the chosen ones a challenge. Init keeps a copy
 * of the data it is given and makes a row for each friend the service can name; a press on a row
 * flips its tick, which lives in the row itself. The send button gathers the ticked rows and
 * passes their ids to the service with the achievement, the score, or both, whichever the data
 * holds.
 */
#include "Game/Screens/Generic/Menu/HallOfFame/FriendSelectionScreen.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Game/Objects/UI/RowScroller.h"
#include "Game/Objects/UI/ScrollerRows.h"

namespace
{

constexpr unsigned int c_textChooseFriends = 164;
constexpr unsigned int c_textNoFriends = 165;
constexpr unsigned int c_textSendChallenge = 166;
constexpr unsigned int c_textAchievementDare = 167;
constexpr unsigned int c_textScoreDare = 168;

constexpr CVec2 c_friendAvatarPlace = {-103.0f, 0.0f};
constexpr CVec2 c_friendNamePlace = {-84.0f, 0.0f};
constexpr float c_friendNameWidth = 168.0f;
constexpr CVec2 c_friendBoxPlace = {103.0f, 0.0f};

} // namespace

void CFriendSelectionScreen::Init(const IScreenData* data)
{
    CHallOfFamePopup::Init(data);
    // Without data of this type m_challenge keeps its defaults: there are no friends to list and
    // nothing to send.
    if (const auto* const challenge = dynamic_cast<const SFriendSelectionScreenData*>(data))
        m_challenge = *challenge;
    CreatePlayerList("PrevFriend", "NextFriend");
    for (const std::string& id : m_challenge.friendIds)
        AddFriend(id);
    // Counts the rows, not the ids, because AddFriend may have left out every one of them.
    CreateLargeBoard(GetText(m_rows->GetItemCount() > 0 ? c_textChooseFriends : c_textNoFriends));
    AddButton("SendChallenge", "newshared_button_wide", "", GetText(c_textSendChallenge), {});
    LayoutButtons();
}

void CFriendSelectionScreen::AddFriend(const std::string& id)
{
    SPlayerInfo player = GetService().FindFriend(id);
    // A friend without a display name gets no row, and so can't be challenged.
    if (player.displayName.empty())
        return;
    CTextObject* const name = NewLabel("oetztype_24", player.displayName, c_friendNamePlace, SA_LEFT);
    name->ScaleToFitWidth(c_friendNameWidth, 0.0f);
    const SAvatar avatar = NewAvatar(id, c_friendAvatarPlace);
    // The player is moved into the row here, so the name label above has to be made first.
    m_rows->AddItem(new CFriendScrollerItem(NewPlayerRow(), std::move(player), avatar.placeholder, avatar.picture,
                                            NewSprite("newshared", "newshared_box", c_friendBoxPlace),
                                            NewSprite("newshared", "newshared_box_selected", {}), name));
}

void CFriendSelectionScreen::ItemSelected(CDynamicScroller*, int index)
{
    auto* const row = static_cast<CFriendScrollerItem*>(m_rows->GetItem(index));
    row->selected = !row->selected;
    PlayTap();
}

void CFriendSelectionScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    if (button->GetName() == "SendChallenge")
        SendChallenge();
    else
        CHallOfFamePopup::ButtonPressed(button, event);
}

void CFriendSelectionScreen::SendChallenge()
{
    std::vector<std::string> ids;
    for (const CBaseScrollerItem* const item : m_rows->GetItems())
        if (const auto* const row = static_cast<const CFriendScrollerItem*>(item); row->selected)
            ids.push_back(row->friendInfo.id);

    // An empty id or board name means that this kind of challenge was not asked for. With neither,
    // nothing is sent and the popup stays open.
    const bool hasAchievement = !m_challenge.achievementId.empty();
    const bool hasScore = !m_challenge.entry.leaderboardName.empty();
    if (hasAchievement)
        GetService().ChallengeFriendsWithAchievement(ids, m_challenge.achievementId, GetText(c_textAchievementDare));
    if (hasScore)
        GetService().ChallengeFriendsWithScore(ids, m_challenge.entry, GetText(c_textScoreDare));
    if (hasAchievement || hasScore)
        ClosePopup();
}
