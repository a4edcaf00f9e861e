/*
 * Runs a shop of two decks back to back: the buildings in front, and behind them the tiers of the
 * building in the middle. The tier cards are shared, and ShowTiers fills them for the current
 * building before the pair turns. Purchases go through AskToBuy to Buy, and both Buy and the
 * "State" switch end in Commit, which saves the profile and redraws both decks. An owned level
 * doubles as an index: level n is also the place of the next effect, price and tier card, counted
 * from 0.
 */
#include "Game/Screens/Generic/Menu/Decks/SpecialtiesScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/Cards/DeckPair.h"
#include "Game/Objects/UI/Cards/SpecialtyCards.h"
#include "Game/Screens/Generic/ItemList.h"
#include "Game/Screens/Generic/ScreenData.h"

#include <algorithm>

namespace
{

constexpr float c_buildingPictureFoot = -5.0f;
constexpr float c_specialtyCaptionY = 138.0f;

} // namespace

void CSpecialtiesScreen::PreloadAssets()
{
    CDeckShopScreen::PreloadAssets();
    for (const char* const sheet : {"speciality_buildings_images", "premium_store_building"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_20_black_stroke");
}

void CSpecialtiesScreen::Init(const IScreenData* data)
{
    CDeckShopScreen::Init(data);
    CreateShopFurniture("LOC_LODGES_TITLE");
    m_textFont = fontManager->GetFont("oetztype_20_black_stroke");
    // Set before CreateBodyText, which is given no place of its own.
    m_layout.body = {0.0f, c_specialtyCaptionY};
    m_caption = CreateBodyText("");
    // CurrentItemChanged uses the caption and both decks, so all of these are built before a first
    // card is chosen.
    const int first = AddBuildings();
    CreateTierDeck();
    StartAtCard(first);
}

int CSpecialtiesScreen::AddBuildings()
{
    int active = 0;
    const auto readBuilding = [&](const JSON_PropertyReader& item)
    {
        std::string file;
        item.GetValue(file, "FileName");
        const CSpecialtyInfo* const info = m_gameSystems->specialtyFactory->GetInfo(file);
        // A skipped entry gets no card, so an index in the deck may differ from the place in the
        // file. The cards that remain have at least one effect, which ShowCaption relies on when
        // it calls front().
        if (!info || info->tiers.empty()) // the factory has said why
            return;
        CSprite* const picture =
            new CSprite(textureManager->GetSpriteInfoPtr("speciality_buildings_images", info->icon), false, 0.0f,
                        c_buildingPictureFoot);
        picture->SetAlignment(SA_CENTRE, SA_BOTTOM);
        // The count before AddItem is the index this card is about to get: with two cards in the
        // deck it becomes card 2. If no building is active the result stays 0.
        if (m_gameSystems->profile->IsSpecialtyActive(file))
            active = m_deck->GetItemCount();
        auto* const card =
            new CSpecialtyBuildingItem(picture, file, info, fontManager->GetFont("oetztype_24_black_stroke"),
                                       NewLayout(*this, "wooden_card_w_med_parch.json"), m_gameSystems, this);
        m_deck->AddItem(card);
    };
    ReadItemList(fileIO, "Assets/JSON/ScreenDefinitions/MainMenu/Specialties.json", readBuilding, "SpecialtyItems");
    return active;
}

void CSpecialtiesScreen::CreateTierDeck()
{
    m_tiers = new CDeck(*this, 0.0f, 0.0f, m_deck->GetWidth(), m_deck->GetHeight());
    // The cards are made once and without a building; SetTier in ShowTiers gives them their
    // content.
    for (uint32_t tier = 0; tier < c_topSpecialtyLevel; ++tier)
        m_tiers->AddItem(new CSpecialtyBuildingUpgradeItem(NewLayout(*this, "wooden_card_w_large_parch.json"),
                                                           m_gameSystems, m_font30, m_font24,
                                                           fontManager->GetFont("oetztype_24_black_stroke"), this));
    m_tiers->CreateArrowButtons(this);
    m_tiers->AddDelegate(this);
    m_decks = AddNode<CDeckPair>(*m_main, m_deck, m_tiers);
    AddToAnimationGroup(m_tiers, 1);
    m_decks->onTurned = [this] { GetCurrentBuilding()->StartLightReveals(); };
}

CSpecialtyBuildingItem* CSpecialtiesScreen::GetCurrentBuilding() const
{
    // The cast holds only as long as nothing but CSpecialtyBuildingItem cards goes into m_deck.
    return static_cast<CSpecialtyBuildingItem*>(m_deck->GetCurrentCard());
}

uint32_t CSpecialtiesScreen::GetLevel(const CSpecialtyBuildingItem& building) const
{
    return m_gameSystems->profile->GetSpecialtyBuildingLevel(building.buildingFile);
}

// The decks

void CSpecialtiesScreen::SetPopupState(ePopupState state)
{
    CAskingShopScreen::SetPopupState(state);
    // The state is part of the loop condition, so for any state but POPUP_OPEN the loop does not
    // run at all.
    for (int index = 0; state == POPUP_OPEN && index < m_deck->GetItemCount(); ++index)
        static_cast<CSpecialtyBuildingItem*>(m_deck->GetCard(index))->StartLightReveals();
}

// It would stick out under the board that asks before a purchase.
void CSpecialtiesScreen::Process(const SGameTime& time)
{
    CAskingShopScreen::Process(time);
    m_caption->SetVisible(m_children.empty());
}

void CSpecialtiesScreen::ProcessInput(const SGameTime& time)
{
    // ButtonPressed sets this flag and ItemSelected reads it, both within one pass. It is cleared
    // even while the decks turn, so an old press cannot swallow a later tap.
    m_buttonTookPress = false;
    if (!m_decks->IsTurning())
        CAskingShopScreen::ProcessInput(time);
}

void CSpecialtiesScreen::ScreenSizeChanged()
{
    m_decks->LayoutArrows();
    CAskingShopScreen::ScreenSizeChanged();
}

void CSpecialtiesScreen::CurrentItemChanged(CDynamicScroller* scroller, int index)
{
    CDeck& deck = scroller == m_tiers ? *m_tiers : *m_deck;
    // Locking all before unlocking one leaves just the current card of this deck open to input.
    deck.LockAllCards();
    deck.GetCard(index)->SetInputLocked(false);
    ShowCaption();
}

// A definition's last effect is its drawback; the land's only one says what it is for.
void CSpecialtiesScreen::ShowCaption()
{
    const std::vector<SSpecialtyTierInfo>& effects = GetCurrentBuilding()->specialtyInfo->tiers;
    std::string text = loc->GetText(effects.front().text);
    // With a single effect, front and back are the same entry, and the test keeps it from being
    // shown twice. With four, the caption joins the first and the fourth.
    if (effects.size() > 1)
        text += " " + loc->GetText(effects.back().text);
    m_caption->SetText(text);
}

void CSpecialtiesScreen::ItemSelected(CDynamicScroller* scroller, int index)
{
    if (m_buttonTookPress || !TakesPresses())
        return;
    // A tap on a card at the side only brings it to the middle; turning takes a tap on the centred
    // one.
    if (index != scroller->GetCentredItem())
        m_decks->GetShownDeck().ScrollTo(index);
    else if (m_decks->IsShowingBack() || !GetCurrentBuilding()->IsLand())
    {
        PlayTap();
        m_decks->IsShowingBack() ? m_decks->ShowFront() : ShowTiers();
    }
}

// They open at the next one to buy.
void CSpecialtiesScreen::ShowTiers()
{
    const CSpecialtyBuildingItem& building = *GetCurrentBuilding();
    for (int tier = 0; tier < m_tiers->GetItemCount(); ++tier)
        static_cast<CSpecialtyBuildingUpgradeItem*>(m_tiers->GetCard(tier))
            ->SetTier(building.buildingFile, building.specialtyInfo, tier);
    // With four tiers, level 0 opens card 0 and level 2 opens card 2, the third tier. A full level
    // 4 has no next one and is held at card 3.
    const auto next = static_cast<int>(std::min(GetLevel(building), c_topSpecialtyLevel - 1));
    m_decks->ShowBack(next);
    // Called directly so that the locks fit this card whether or not the deck reports a change by
    // itself.
    CurrentItemChanged(m_tiers, next);
}

// Buying and switching

void CSpecialtiesScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // Set before anything else, so that a press on any button, arrows included, does not also
    // count as a tap on the card beneath it.
    m_buttonTookPress = true;
    m_tiers->HandleArrowEvent(button, event);
    CSpecialtyBuildingItem* const building = GetCurrentBuilding();
    const std::string& name = button->GetName();
    if (name == "BuyFront" || name == "BuyBack")
        AskToBuy(*building, GetTextId(building->specialtyInfo->name), DescribeNextLevel(*building));
    else if (name == "State")
    {
        // Pressing the switch of the active building turns it off and leaves none active.
        SwitchBuilding(building->buildingFile, !m_gameSystems->profile->IsSpecialtyActive(building->buildingFile));
        Commit();
    }
    else if (button == m_backButton && m_decks->IsShowingBack())
        m_decks->ShowFront();
    else
        CAskingShopScreen::ButtonPressed(button, event);
}

// The drawback comes with the first level.
std::string CSpecialtiesScreen::DescribeNextLevel(const CSpecialtyBuildingItem& building) const
{
    const std::vector<SSpecialtyTierInfo>& effects = building.specialtyInfo->tiers;
    const uint32_t level = GetLevel(building);
    // For the first level the question repeats the caption, which already joins the first effect
    // and the drawback. Later, owned level 1 gives effects[1], the second one, and a level past
    // the end gives an empty text.
    if (level == 0)
        return m_caption->GetText();
    return level < effects.size() ? loc->GetText(effects[level].text) : "";
}

// Only a level that has a price has a button.
uint32_t CSpecialtiesScreen::GetPrice(const CCard& card) const
{
    const auto& building = static_cast<const CSpecialtyBuildingItem&>(card);
    // The index is the owned level, so a building not yet bought costs prices[0]. There is no
    // range check: callers must ask only while there is a next price.
    return static_cast<uint32_t>(building.specialtyInfo->prices[GetLevel(building)]);
}

void CSpecialtiesScreen::Buy(CCard& card)
{
    auto& building = static_cast<CSpecialtyBuildingItem&>(card);
    // Read before the level is raised, since the steps below need the old value.
    const uint32_t owned = GetLevel(building);
    if (!Pay(building, building.specialtyInfo->name))
        return;
    m_gameSystems->profile->AddSpecialtyBuilding(building.buildingFile);
    m_gameSystems->profile->SetSpecialtyBuildingLevel(building.buildingFile, owned + 1);
    // Only the first level can switch a building on, and only while the profile's
    // Upgrades.Specialties is empty. Later levels leave the switches alone.
    if (owned == 0 && !building.IsLand() && m_gameSystems->profile->Upgrades.Specialties.empty())
        SwitchBuilding(building.buildingFile, true);
    if (!building.IsLand())
        eventManager->SendEvent(SSpecialityBuildingPurchasedEvent());
    // Saves and redraws the cards with the new level before the effects below are played on them.
    Commit();
    building.StartLightReveals();
    // The old level is the index of the tier just bought: going from 1 to 2 unlocks card 1, the
    // second tier.
    if (m_decks->IsShowingBack())
        static_cast<CSpecialtyBuildingUpgradeItem*>(m_tiers->GetCard(static_cast<int>(owned)))->PlayUnlock();
}

// The land has room for one.
void CSpecialtiesScreen::SwitchBuilding(const std::string& file, bool on)
{
    // Clearing them all first keeps two from being active together. With on false, none is left
    // active.
    for (const char* const other : c_specialtyBuildings)
        m_gameSystems->profile->SetSpecialtyActive(other, false);
    m_gameSystems->profile->SetSpecialtyActive(file, on);
}

void CSpecialtiesScreen::Commit()
{
    m_gameSystems->towerFactory->needsRefresh = true;
    m_gameSystems->profile->Save(fileIO);
    // Both decks are redrawn, because a purchase can be made from either side.
    m_deck->RefreshAllCards();
    m_tiers->RefreshAllCards();
}

void CSpecialtiesScreen::DescribeHelp(SInfoBoxPopUpData& help)
{
    help.titleTextId = GetTextId("LOC_LODGES_TITLE");
    help.bodyTextId = GetTextId("LOC_LODGES_HELP");
}
