/*
 * Shows the achievements as a deck of cards, with ways on to the leaderboards, the platform's own
 * pages and the help. Init builds the curtains, buttons and spinner, then fills the deck from the
 * achievement list and scrolls to the card that the opening data names. The deck reports back
 * through CurrentItemChanged, which leaves just the centred card open to input, and ItemSelected,
 * which scrolls or flips. Children are mostly opened from the callback of HideAllButtons, and
 * OnRequestFailed brings the buttons back if no child is open.
 */
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFameScreen.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/AchievementList.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/AchievementScrollerItem.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Screens/Generic/Menu/HallOfFame/FriendSelectionScreen.h"
#include "Game/Screens/Generic/Menu/HallOfFame/HallOfFameLeaderboardsScreen.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Platform/steam_client.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textHallOfFame = 180;
constexpr unsigned int c_textToLeaderboards = 382;

// The scale shrinks the icon to 93 percent, so one 100 units high takes up 93.
constexpr float c_achievementIconScale = 0.93f; // to stay on the parchment

// The cast is unchecked and holds because AddCard fills the deck with this type; a card of another
// kind must not be added.
const SAchievementInfo& GetAchievementOf(const CBaseScrollerItem& card)
{
    return static_cast<const CAchievementScrollerItem&>(card).GetAchievementInfo();
}

} // namespace

void CHallOfFameScreen::PreloadAssets()
{
    CHallOfFamePopup::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "achievements_background");
    for (const char* const sheet : SListedAchievement::c_iconSheets)
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
}

void CHallOfFameScreen::Init(const IScreenData* data)
{
    CHallOfFamePopup::Init(data);
    // Read before Process marks the help as viewed: on a first visit the popup starts hidden, and
    // Process opens the help over it.
    m_startHidden = !m_gameSystems->profile->IsScreenHelpViewed(m_name);
    HangCurtain(POPUP_TOP_LEFT, 0);
    HangCurtain(POPUP_TOP_RIGHT, FLIP_HORIZONTAL);
    CreateTitle(GetText(c_textHallOfFame), true);
    AddNavButton();
    CreateOverlaySpriteButton(this, "Help");
    CreateServiceButtons();
    GetService().RequestUpdates();
    CreateSpinner();
    CreateAchievements();
    // The cast gives null both for no data and for data of another type, and the deck then stays
    // at its first card.
    if (const auto* const start = dynamic_cast<const SHallOfFameScreenData*>(data))
        ScrollToAchievement(start->achievementId);
    // Called by hand, because the deck got its delegate only after its first placing; without this
    // the centred card could stay locked.
    CurrentItemChanged(m_deck, m_deck->GetCentredItem());
}

void CHallOfFameScreen::HangCurtain(eCorner corner, int flips)
{
    SetOverlayCornerSprite("achievements_background", "curtains_01", corner, 1.0f, 1.0f, flips);
    // The corner sprite is not handed back, so it is found as the overlay's last child. Nothing
    // else may be added to the overlay between the two steps.
    CBasePositionableObject* swag = nullptr;
    for (CBasePositionableObject* const child : m_overlay->GetChildren())
        swag = child;
    // Puts the tail's top left corner at the swag's lower left, one unit up so that no gap shows:
    // for a swag of 200 by 100 that is (-100, 49).
    CSprite* const tail =
        NewSprite("achievements_background", "curtains_02", {-swag->GetHalfWidth(), swag->GetHalfHeight() - 1.0f});
    tail->SetAlignment(SA_LEFT, SA_TOP);
    swag->AddChild(tail);
}

void CHallOfFameScreen::CreateServiceButtons()
{
    CAchievementScoreInterface& service = GetService();
    // Asked once, during Init; without a ready service neither button is made.
    if (!service.IsReady())
        return;
    if (service.HasPlatformOverlay())
        AddPlatformButton("AchievementsView");
    if (service.HasPlatformLeaderboards() && app->GetReachability() != 0)
        AddButton("Leaderboard", "newshared_button_wide", "", GetText(c_textToLeaderboards), {});
    // The leaderboard button was added without a place of its own and gets it here.
    LayoutButtons();
}

// The cards

void CHallOfFameScreen::CreateAchievements()
{
    // Made only to measure the height of a card, and freed at the end of this method.
    const OwnedTree<> sample(NewLayout(*this, "wooden_card_w_med_parch.json"));
    m_deck = new CDeck(*this, 0.0f, 0.0f, GetSeenSize().x, sample->GetHeight());
    m_deck->CreateArrowButtons(this);
    AddPopupObject(m_deck, m_main.get(), 1);
    for (const SListedAchievement& achievement : ReadAchievementList(*this))
        AddCard(achievement);
    m_deck->SetScrollOffset(0.0f);
    // Added last, so that filling and placing the deck do not call back into a screen that is
    // still being built.
    m_deck->AddDelegate(this);
}

void CHallOfFameScreen::AddCard(const SListedAchievement& achievement)
{
    const std::string id(GetAchievementFlag(achievement.type));
    // Only logged: the card is still made, with an empty identifier.
    if (id.empty())
        QZLog("Unknown achievement info: %s", achievement.type);
    CCompoundSprite* const icon = new CCompoundSprite(
        {}, textureManager->LoadCompound(SListedAchievement::c_iconFolder, achievement.iconFile, false), nullptr);
    icon->SetVerticalAlignment(SA_BOTTOM);
    icon->SetUniformScale(c_achievementIconScale);
    icon->SetAnimationTime(0.0f);

    // Caps the stored progress, so a value beyond the complete percentage counts as just complete.
    const float percent =
        std::min(m_gameSystems->profile->FindAchievementProgress(id), CAchievementScrollerItem::c_completePercent);
    CAchievementScrollerItem* const card = new CAchievementScrollerItem(
        icon, {id, achievement.title, achievement.descriptionUnachieved, achievement.descriptionAchieved},
        achievement.title, percent, m_font24, NewLayout(*this, "wooden_card_w_large_parch.json"), m_gameSystems,
        nullptr, m_buttonDef.font);
    card->SetTitle(achievement.title, true);
    // Has to follow the construction of the card, whose dimmed state picks the text: the
    // unachieved one if dimmed, else the achieved one.
    card->SetBackDescription(card->IsIconDimmed() ? achievement.descriptionUnachieved : achievement.descriptionAchieved,
                             0.0f, 0.0f);
    card->AddCornerDelegate(this);
    m_deck->AddItem(card);
}

void CHallOfFameScreen::ScrollToAchievement(const std::string& achievementId)
{
    // The offset counts cards and runs backwards, so the card with index 3 is centred by -3. The
    // search does not stop at a match; with duplicates the last one wins.
    for (const CBaseScrollerItem* const card : m_deck->GetItems())
        if (GetAchievementOf(*card).id == achievementId)
            m_deck->SetScrollOffset(static_cast<float>(-card->index));
}

void CHallOfFameScreen::CurrentItemChanged(CDynamicScroller*, int index)
{
    // Locks everything first, so the card that was current before needs no tracking. If the index
    // has no card, all stay locked.
    m_deck->LockAllCards();
    if (CCard* const card = m_deck->GetCard(index))
        card->SetInputLocked(false);
}

void CHallOfFameScreen::ItemSelected(CDynamicScroller*, int index)
{
    // A tap that makes the deck scroll is used up by that; otherwise the card flips, unless it is
    // still busy.
    if (m_deck->ScrollToTapped(index))
        return;
    if (CCard* const card = m_deck->GetCard(index); card && !card->IsBusy())
    {
        PlayTap();
        card->Flip();
    }
}

// The frame

void CHallOfFameScreen::Process(const SGameTime& time)
{
    CHallOfFamePopup::Process(time);
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    // Waits for the hidden state that Init asked for on a first visit.
    if (GetPopupState() != POPUP_HIDDEN || profile.IsScreenHelpViewed(m_name))
        return;
    // Marked and saved before the help opens, so this branch runs once, and quitting with the help
    // open does not bring it back.
    profile.MarkScreenHelpViewed(m_name);
    profile.Save(fileIO);
    ShowHelp();
}

void CHallOfFameScreen::ScreenSizeChanged()
{
    m_deck->LayoutArrows();
    CHallOfFamePopup::ScreenSizeChanged();
}

// Buttons and the service

void CHallOfFameScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // Guards the arrows and cards as well as the named buttons.
    if (!TakesPresses())
        return;
    m_deck->HandleArrowEvent(button, event);
    const std::string& name = button->GetName();
    if (name == "CardButton")
        ShareCurrentCard();
    else if (name == "InfoButton")
        ItemSelected(m_deck, m_deck->GetCentredItem());
    else if (name == "Leaderboard")
        HideAllButtons([this](int) { OpenLeaderboards(false); });
    else if (name == "AchievementsView")
        ShowPlatformAchievements();
    else
        CHallOfFamePopup::ButtonPressed(button, event);
}

void CHallOfFameScreen::ShareCurrentCard()
{
    // An empty deck has no current card, and then nothing is sent to the service.
    if (const CCard* const card = m_deck->GetCurrentCard())
        GetService().ShowAchievement({GetAchievementOf(*card).id, CAchievementScrollerItem::c_completePercent, -1});
}

// Does not hide the buttons itself; ButtonPressed does that first and calls this when they are
// gone.
void CHallOfFameScreen::OpenLeaderboards(bool friendsOnly)
{
    const SHallOfFameLeaderboardScreenData data(friendsOnly);
    OpenChild("HallOfFameLeaderboards", &data);
}

void CHallOfFameScreen::ShowPlatformAchievements()
{
    GetService().ShowAchievements();
    // With the Steam overlay switched off the request above shows nothing, so a notice explains
    // why.
    if (IsSteamOverlayEnabled())
        return;
    HideAllButtons(
        [this](int)
        {
            SConfirmationScreenData notice;
            notice.titleText = GetText(c_textOverlayOffTitle);
            notice.bodyText = GetText(c_textOverlayOff);
            notice.buttonSet = BUTTON_SET_OK;
            OpenChild("ConfirmationScreen", &notice);
        });
}

void CHallOfFameScreen::OnFriendsForAchievementChallenge(const std::vector<std::string>& friendIds,
                                                         const std::string& achievementId, int32_t value, int32_t index)
{
    // The answer has come, so the spinner stops before the child covers this screen.
    SetWaiting(false);
    const SFriendSelectionScreenData data(friendIds, achievementId, value, index);
    OpenChild("FriendSelectionScreen", &data);
}

void CHallOfFameScreen::OnRequestFailed()
{
    SetWaiting(false);
    if (m_children.empty()) // else the request was a child's
        ShowAllButtons();
}
