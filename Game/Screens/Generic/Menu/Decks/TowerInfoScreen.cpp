/*
 * Shows the towers as a deck of cards and, behind it, the upgrades of the tower in the middle.
 * Init pauses a running game, builds both decks and picks the first card; Uninit lets the game go
 * on. CurrentItemChanged sets the caption and marks a reveal as due, and Process plays it once the
 * popup is open with no other screen on top. Turn fills the shared upgrade cards before showing
 * them. Level-ups are bought through m_store, whose callback refreshes the cards.
 */
#include "Game/Screens/Generic/Menu/Decks/TowerInfoScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BasicTowers.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/Cards/DeckPair.h"
#include "Game/Objects/UI/Cards/TowerCards.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Menu/Store/StoreErrand.h"

#include <algorithm>

namespace
{

// One product serves all towers, so BuyLevelUps notes in the profile which tower it is meant for.
constexpr const char* c_towerLevelUpProduct = "pwartowerlevelup";

constexpr float c_towerDeckHeight = 220.0f;
constexpr float c_towerAvatarY = -56.0f;
constexpr float c_towerAvatarScale = 1.5f;
constexpr float c_towerGlowScale = 0.6f;
constexpr float c_towerCaptionY = 144.0f;

// Those that have upgrades and are no secret, in the order in which a player gets them.
std::vector<uint64_t> ListShownTowers(CTowerFactory& towers, const CPlayerProfileV1& profile)
{
    std::vector<uint64_t> types;
    for (const uint64_t type : c_basicTowers)
    {
        // Dereferenced without a test, so the factory must know each type in c_basicTowers.
        const STowerInfo& info = *towers.GetTowerInfo(type);
        // A tower marked hideWhenLocked is left out until it is unlocked, while other locked
        // towers are listed and show their rank.
        if (CTowerFactory::IsValidUpgrade(&info, {}) && (!info.hideWhenLocked || profile.IsTowerUnlocked(type)))
            types.push_back(type);
    }
    // Stable, so towers of equal rank keep the order of c_basicTowers: ranks 5, 1, 5 become 1,
    // then the two fives as they stood.
    std::ranges::stable_sort(types, {}, [&](uint64_t type) { return towers.GetTowerInfo(type)->rankToUnlock; });
    return types;
}

} // namespace

CTowerInfoScreen::CTowerInfoScreen(CGameSystemPointers* systems) : CPopupScreenBase(systems, "TowerInfoScreen") {}

// Defaulted here, where CStoreErrand is a complete type, since destroying m_store has to be able
// to delete one.
CTowerInfoScreen::~CTowerInfoScreen() = default;

void CTowerInfoScreen::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    for (const char* const sheet : {"basic_avatars", "towers_almanac_upgrades", "premium_store_building"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    for (const char* const font : {"oetztype_20", "oetztype_24", "oetztype_30", "oetztype_24_black_stroke"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

void CTowerInfoScreen::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = true;
    m_processLayers = true;
    // A game that was already paused is left alone and m_pausedGame stays unset, so Uninit does
    // not resume a game that something else had paused.
    if (CGameScreen* const game = CGameScreen::GetRunning(*m_gameSystems); game && !game->IsPaused())
    {
        game->Pause(false);
        m_pausedGame = true;
    }
    // The callback uses m_towers, which CreateDecks sets only later, so it must not run before
    // Init is done. Calling CurrentItemChanged there renews the caption and makes a reveal due
    // again.
    m_store = std::make_unique<CStoreErrand>(*this, m_gameSystems,
                                             [this](const std::string&)
                                             {
                                                 m_towers->RefreshAllCards();
                                                 CurrentItemChanged(m_towers, m_towers->GetCentredItem());
                                             });

    SetOverlayCornerSprite("newshared", "newshared_vines", POPUP_TOP_LEFT, 1.0f, 1.0f, 0);
    SetOverlayCornerSprite("newshared", "newshared_vines", POPUP_TOP_RIGHT, 1.0f, 1.0f, FLIP_HORIZONTAL);
    CreateTitle(loc->GetText("LOC_TOWER_INFO_TITLE"), true);
    AddNavButton();
    m_textFont = fontManager->GetFont("oetztype_24_black_stroke");
    m_layout.body = {0.0f, c_towerCaptionY};
    m_caption = CreateBodyText("");
    CreateDecks();

    // The cast gives null for no data or data of another kind. TOWER_NONE then stands for no wish,
    // and FindFirstCard goes by news instead.
    const auto* const wishes = dynamic_cast<const STowerInfoScreenData*>(data);
    const int first = FindFirstCard(wishes ? wishes->towerType : TOWER_NONE);
    m_towers->JumpTo(first);
    // Calls made while the decks were being built returned early because m_decks was still null,
    // so the first caption and locks are set here.
    CurrentItemChanged(m_towers, first);
}

void CTowerInfoScreen::Uninit()
{
    // Dropped first, because its callback reaches into this screen and its decks.
    m_store.reset();
    CPopupScreenBase::Uninit();
    if (CGameScreen* const game = CGameScreen::GetRunning(*m_gameSystems); game && m_pausedGame)
        game->Unpause();
}

void CTowerInfoScreen::CreateDecks()
{
    m_towers = new CDeck(*this, 0.0f, 0.0f, GetSeenSize().x, c_towerDeckHeight);
    for (const uint64_t type : ListShownTowers(*m_gameSystems->towerFactory, *m_gameSystems->profile))
        AddTowerCard(type);
    m_upgrades = new CDeck(*this, 0.0f, 0.0f, GetSeenSize().x, c_towerDeckHeight);
    // These cards carry no tower yet; Turn gives them one each time the decks turn to the back.
    for (uint32_t level = 0; level < SPlayerState::c_levelUpsPerPath; ++level)
        m_upgrades->AddItem(new CTowerUpgradeItem(NewLayout(*this, "wooden_card_w_med_parch_x_2.json"), m_gameSystems,
                                                  m_font30, fontManager->GetFont("oetztype_20"), this));
    for (CDeck* const deck : {m_towers, m_upgrades})
    {
        deck->CreateArrowButtons(this);
        deck->AddDelegate(this);
    }
    m_decks = new CDeckPair(m_towers, m_upgrades);
    AddPopupObject(m_decks, m_main.get(), 1);
}

void CTowerInfoScreen::AddTowerCard(uint64_t type)
{
    CTowerFactory& towers = *m_gameSystems->towerFactory;
    const STowerInfo* const info = towers.GetTowerInfo(type);
    CSprite* const avatar =
        new CSprite(textureManager->GetSpriteInfoPtr("basic_avatars", towers.GetTypeName(type) + "_avatar"), false,
                    0.0f, c_towerAvatarY);
    avatar->SetUniformScale(c_towerAvatarScale);
    // A tower that is not new has no glow, and its card is handed null.
    CCompoundSprite* const glow = info->newTower ? NewLayout(*this, "popup_flare.json") : nullptr;
    if (glow)
    {
        glow->SetY(c_towerAvatarY);
        glow->SetUniformScale(c_towerGlowScale);
        glow->SetAnimationTime(0.0f);
    }
    auto* const card =
        new CTowerInfoItem(avatar, glow, type, info, m_font30, NewLayout(*this, "wooden_card_w_large_parch.json"),
                           m_gameSystems, this, transitions);
    // Unlocked but not yet marked as viewed means there is an unlock to play. The key must be the
    // same one that RevealCurrentCard marks, or the reveal would come back each time.
    if (!card->IsLocked() && !m_gameSystems->profile->IsTowerUnlockViewed(towers.GetTowerNameLocKey(type)))
        card->SetUnlockPending();
    m_towers->AddItem(card);
}

CTowerInfoItem* CTowerInfoScreen::GetTowerCard(int index) const
{
    return static_cast<CTowerInfoItem*>(m_towers->GetCard(index));
}

// That of the wanted tower, else the first with news.
int CTowerInfoScreen::FindFirstCard(uint64_t wantedType) const
{
    int first = 0;
    // Going backwards, the last index stored is the lowest: with news on cards 2 and 5, first
    // becomes 5 and then 2. The wanted tower returns at once, whatever news was found before it.
    // With neither, the result is 0.
    for (int index = m_towers->GetItemCount() - 1; index >= 0; --index)
    {
        if (GetTowerCard(index)->towerType == wantedType)
            return index;
        if (GetTowerCard(index)->HasSomethingToReveal())
            first = index;
    }
    return first;
}

// The frame

void CTowerInfoScreen::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    // The exchange stands last so that the flag is used up only when the other conditions hold. A
    // reveal that falls due under another screen waits until that is gone.
    if (GetPopupState() == POPUP_OPEN && m_children.empty() && std::exchange(m_revealDue, false))
        RevealCurrentCard();
}

void CTowerInfoScreen::RevealCurrentCard()
{
    CTowerInfoItem* const card = GetTowerCard(m_towers->GetCentredItem());
    if (!card || !card->HasSomethingToReveal())
        return;
    card->PlayUnlockAnimations();
    // Marked and saved as the animation starts, so the unlock is not shown again on the next
    // visit.
    m_gameSystems->profile->MarkTowerUnlockViewed(m_gameSystems->towerFactory->GetTowerNameLocKey(card->towerType));
    m_gameSystems->profile->Save(fileIO);
}

void CTowerInfoScreen::ProcessInput(const SGameTime& time)
{
    // Cleared before the test for turning, so ItemSelected sees only a press from this same pass.
    m_buttonTookPress = false;
    if (!m_decks->IsTurning())
        CPopupScreenBase::ProcessInput(time);
}

void CTowerInfoScreen::ScreenSizeChanged()
{
    m_decks->LayoutArrows();
    CPopupScreenBase::ScreenSizeChanged();
}

// What the player does

void CTowerInfoScreen::CurrentItemChanged(CDynamicScroller* scroller, int index)
{
    // A change in the upgrade deck gives null and returns, so the caption and the locks stay with
    // the tower.
    CTowerInfoItem* const card = scroller == m_towers ? GetTowerCard(index) : nullptr;
    if (!card || !m_decks)
        return;
    m_towers->LockAllCards();
    card->SetInputLocked(false);
    m_revealDue = true;
    // A locked tower names the rank that unlocks it in place of its description.
    m_caption->SetText(card->IsLocked() ? StringHelper::Format(GetText(c_textUnlocksAtRank),
                                                               static_cast<int>(card->towerInfo->rankToUnlock))
                                        : m_gameSystems->towerFactory->GetTowerDescription(card->towerType));
}

void CTowerInfoScreen::ItemSelected(CDynamicScroller* scroller, int index)
{
    if (m_buttonTookPress)
        return;
    if (index != scroller->GetCentredItem())
        return m_decks->GetShownDeck().ScrollTo(index);
    PlayTap();
    Turn();
}

void CTowerInfoScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    CDeck& deck = m_decks->GetShownDeck();
    const std::string& name = button->GetName();
    // Returns before m_buttonTookPress is set, so ItemSelected can still treat the press as a tap
    // and scroll to that card. The cast is to a reference and throws if a button of this name is
    // no CSpriteButton.
    if (name == "InfoButton" && !dynamic_cast<CSpriteButton&>(*button).IsInTreeOf(*deck.GetCurrentCard()))
        return; // a tap on its card, which brings that to the middle
    m_buttonTookPress = true;
    deck.HandleArrowEvent(button, event);
    // On the back, the back button turns the decks instead of going to the base class.
    if (name == "InfoButton" || (button == m_backButton && m_decks->IsShowingBack()))
        Turn();
    else if (name == "UnlockTower")
        BuyLevelUps();
    else
        CPopupScreenBase::ButtonPressed(button, event);
}

void CTowerInfoScreen::Turn()
{
    const CTowerInfoItem* const tower = GetTowerCard(m_towers->GetCentredItem());
    // Also covers a deck without a centred tower, where there would be nothing to fill the upgrade
    // cards with.
    if (m_decks->IsShowingBack() || !tower)
        return m_decks->ShowFront();
    for (int level = 0; level < m_upgrades->GetItemCount(); ++level)
        static_cast<CTowerUpgradeItem*>(m_upgrades->GetCard(level))
            ->SetUpgrade(tower->towerType, tower->towerInfo, level);
    // Opens at the first upgrade, whatever the player already owns.
    m_decks->ShowBack(0);
}

void CTowerInfoScreen::BuyLevelUps()
{
    const uint64_t type = GetTowerCard(m_towers->GetCentredItem())->towerType;
    // The product does not say which tower it is for, so the choice is saved before the purchase
    // starts and is still known if the game ends in between.
    m_gameSystems->profile->PendingLevelUpTower = type;
    m_gameSystems->profile->Save(fileIO);
    m_store->Buy(c_towerLevelUpProduct, m_gameSystems->towerFactory->GetTowerName(type));
}
