/*
 * Fills the deck with one card for each usable entry of LabShop.json and lets the player turn
 * tokens into lab levels. The profile holds the tokens spent per item; level, price and
 * description are worked out from that sum whenever they are needed. Anything that changes the sum
 * or the item's switch must therefore be followed by RefreshItem, or the card shows old values.
 * Presses on a card's own buttons are handled in ButtonPressed, while the base screen takes the
 * rest and makes purchases through CanAfford and Buy.
 */
#include "Game/Screens/Generic/Menu/Store/MonkeyLabScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Objects/UI/Cards/MonkeyLabItem.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/ItemList.h"
#include "Game/Screens/Generic/ScreenData.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textLabTitle = 55;
constexpr int32_t c_textLabHelpTitle = 71;
constexpr int32_t c_textLabHelpForTouch = 72;
constexpr int32_t c_textLabHelpForMouse = 3045;

constexpr float c_labIconScale = 1.5f;
constexpr float c_labCostIconX = 50.0f;
constexpr CVec2 c_helpFlaskPlace = {-35.0f, 130.0f};
constexpr float c_helpFlaskScale = 0.95f;
// How far the tubes' left edge reaches into the flask in the help picture.
constexpr float c_helpTubesOverlap = 10.0f;

// The cast is unchecked. It holds because AddItem is what fills this deck, and it adds nothing but
// CMonkeyLabItem cards.
const CMonkeyLabItem& AsLabItem(const CCard& card)
{
    return static_cast<const CMonkeyLabItem&>(card);
}

} // namespace

void CMonkeyLabScreen::PreloadAssets()
{
    CDeckShopScreen::PreloadAssets();
    // The cards' icons, both corner pictures and the help picture come from this sheet.
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "monkey_lab");
}

void CMonkeyLabScreen::Init(const IScreenData* data)
{
    CDeckShopScreen::Init(data);
    Subscribe(eventManager);
    CreateFurniture(c_textLabTitle, {"monkey_lab", "front_cables"}, {"monkey_lab", "front_desk"}, "Help",
                    CreateTokensButton(this, IsStoreAvailable(), true));
    const auto readItem = [this](const JSON_PropertyReader& item)
    {
        std::string type;
        item.GetValue(type, "Type");
        AddItem(type);
    };
    ReadItemList(fileIO, "Assets/JSON/ScreenDefinitions/MainMenu/LabShop.json", readItem, "LabItems");
    // Stays behind the reading of the list, as the deck must be full by now.
    StartAtCard(0);
}

void CMonkeyLabScreen::AddItem(const std::string& type)
{
    const SLabInfo* const info = m_gameSystems->labFactory->GetInfo(type + ".json");
    // An item without thresholds has no level to sell, and the methods below use labInfo
    // unchecked, so neither case may become a card.
    if (!info || info->levelGateway.empty()) // the factory has said why
        return;
    CSprite* const icon = new CSprite(textureManager->GetSpriteInfoPtr("monkey_lab", info->icon), false, 0.0f, 0.0f);
    icon->SetUniformScale(c_labIconScale);
    CMonkeyLabItem* const item =
        new CMonkeyLabItem(icon, type, info, m_font24, NewLayout(*this, "wooden_card_w_large_parch.json"),
                           m_gameSystems, this, fontManager->GetFont("oetztype_24_black_stroke"));
    item->AddCardButtonIcon(textureManager->GetSpriteInfoPtr("shared_sheet", "tokens_icon_shared"), c_labCostIconX,
                            0.0f);
    // Done before the card joins the deck, so that it never stands there without its level, price
    // and text.
    RefreshItem(*item);
    m_deck->AddItem(item);
}

// Where an item stands

uint32_t CMonkeyLabScreen::GetProgress(const CMonkeyLabItem& item) const
{
    // Looked up with find, so that asking about an untouched item adds no entry to the profile. No
    // entry means that nothing has been spent.
    const auto& spent = m_gameSystems->profile->Levels.Lab;
    const auto entry = spent.find(item.labName);
    return entry == spent.end() ? 0 : Truncate<uint32_t>(entry->second);
}

uint32_t CMonkeyLabScreen::GetLabLevel(const CMonkeyLabItem& item) const
{
    return item.labInfo->GetLevelForValue(GetProgress(item));
}

uint32_t CMonkeyLabScreen::GetLabCostToNextLevel(const CMonkeyLabItem& item) const
{
    // The thresholds are running totals, not prices of single levels. With thresholds 10, 30 and
    // 60 and 12 tokens spent the level is 1, and the next one costs 30 - 12 = 18. The subtraction
    // is unsigned, so the threshold at the present level must not lie below the progress.
    const std::vector<int32_t>& thresholds = item.labInfo->levelGateway;
    const uint32_t level = GetLabLevel(item);
    return level < thresholds.size() ? static_cast<uint32_t>(thresholds[level]) - GetProgress(item) : 0;
}

bool CMonkeyLabScreen::CanToggleItem(const CMonkeyLabItem& item) const
{
    // The same test decides that nothing more can be bought: Buy refuses an item that has reached
    // the cap.
    return GetLabLevel(item) >= CMonkeyLabItem::GetLevelCap(*m_gameSystems->profile);
}

// What the next level gives, and what the present one does.
std::string CMonkeyLabScreen::GetItemDescription(const CMonkeyLabItem& item) const
{
    const SLabInfo& info = *item.labInfo;
    // Levels count from 1 and the list from 0, so level 1 reads levels[0]. A level beyond the list
    // gives the last entry, but 0 would wrap around in the subtraction and must not be passed.
    const auto value = [&](size_t level)
    {
        return info.levels.empty()
                   ? ""
                   : LocaliseDecimals(*loc, info.levels[std::min(level, info.levels.size()) - 1].displayValueString);
    };
    const uint32_t level = GetLabLevel(item);
    if (level == 0)
        return StringHelper::Format(loc->GetText(info.levelDescription + "_none"), value(1));
    if (level >= CMonkeyLabItem::c_levels)
        return StringHelper::Format(loc->GetText(info.levelDescription + "_full"), value(level));
    // The text takes the next level's value first and the present one second.
    return StringHelper::Format(loc->GetText(info.levelDescription), value(level + 1), value(level));
}

void CMonkeyLabScreen::RefreshItem(CMonkeyLabItem& item)
{
    item.SetBackDescription(GetItemDescription(item), 0.0f, 0.0f);
    item.SetLevel(GetLabLevel(item));
    item.SetPrice(static_cast<int>(GetLabCostToNextLevel(item)));
}

void CMonkeyLabScreen::CurrentItemChanged(CDynamicScroller* scroller, int index)
{
    CDeckShopScreen::CurrentItemChanged(scroller, index);
    // The card is used without a check, so the index must be that of a card in the deck.
    RefreshItem(static_cast<CMonkeyLabItem&>(*m_deck->GetCard(index)));
}

// What the player does

void CMonkeyLabScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // While presses are not taken the item is null, and even the card's own buttons fall through
    // to the base class.
    auto* const item = TakesPresses() ? static_cast<CMonkeyLabItem*>(m_deck->GetCurrentCard()) : nullptr;
    if (item && button->GetName() == "InfoButton")
        item->Flip();
    else if (item && button->GetName() == "Toggle")
        ToggleItem(*item);
    else
        CDeckShopScreen::ButtonPressed(button, event);
}

void CMonkeyLabScreen::ToggleItem(CMonkeyLabItem& item)
{
    SkipNextFlip();
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    // Only the switch changes. The tokens spent stay recorded, so an item that is switched off
    // keeps its level.
    profile.SetLabItem(item.labName, !profile.HasLabItem(item.labName));
    profile.Save(fileIO);
    RefreshItem(item);
    m_gameSystems->towerFactory->needsRefresh = true;
}

bool CMonkeyLabScreen::CanAfford(const CCard& card) const
{
    // Also true at the last level, where the cost is 0; Buy turns that case away itself.
    return m_gameSystems->profile->Tokens >= GetLabCostToNextLevel(AsLabItem(card));
}

void CMonkeyLabScreen::Buy(CCard& card)
{
    input->Reset();
    auto& item = static_cast<CMonkeyLabItem&>(card);
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    // Taken before anything is booked, because AddLabXP below changes the progress from which the
    // cost is worked out.
    const uint32_t cost = GetLabCostToNextLevel(item);
    // SpendTokens comes last in the condition, so tokens leave the balance only when the other two
    // tests have passed.
    if (CanToggleItem(item) || cost == 0 || !profile.SpendTokens(cost))
        return;
    // Logged before the XP is added, while GetProgress still gives the sum from before this
    // purchase.
    LogGameEvent(SAnalyticsEvent("SpendTokens")
                     .AddUnsignedValue("CurrentTokens", GetProgress(item))
                     .AddValue("ItemType", item.labName)
                     .AddUnsignedValue("ItemCost", cost));
    // Adding exactly the cost lifts the progress to the threshold: 12 spent and 18 paid make 30,
    // which is level 2 in the example above.
    profile.AddLabXP(item.labName, static_cast<float>(cost));
    // A purchase also switches the item on, even if the player had switched it off.
    profile.SetLabItem(item.labName, true);
    profile.Save(fileIO);

    RefreshItem(item);
    m_gameSystems->towerFactory->needsRefresh = true;
    item.PlayLevelUpEffect();
    C_GameSFXManager::GetInstance().Play(SOUND_BUY);
}

void CMonkeyLabScreen::HandleEvent(const CTokensUpdated&)
{
    // Reads the profile rather than the event, so the corner shows the balance as it is now, also
    // after tokens were bought in CShopPopUp.
    SetBalance(std::to_string(m_gameSystems->profile->Tokens));
}

void CMonkeyLabScreen::DescribeHelp(SInfoBoxPopUpData& help)
{
    CSprite* const flask = new CSprite(textureManager->GetSpriteInfoPtr("monkey_lab", "flask"), false,
                                       c_helpFlaskPlace.x, c_helpFlaskPlace.y);
    flask->SetUniformScale(c_helpFlaskScale);
    CSprite* const tubes =
        AddNode<CSprite>(*flask, textureManager->GetSpriteInfoPtr("monkey_lab", "test_tubes"), false, 0.0f, 0.0f);
    // Relative to the flask, whose child the tubes are. With half widths of 30 and 40 the x is 30
    // + 40 - 10 = 60, and the tubes' lower edge lies level with the flask's middle.
    tubes->SetXY(tubes->GetHalfWidth() + flask->GetHalfWidth() - c_helpTubesOverlap, -tubes->GetHalfHeight());

    help.titleTextId = c_textLabHelpTitle;
    help.bodyTextId = input->GetPointer(0).kind == CInput::c_mouse ? c_textLabHelpForMouse : c_textLabHelpForTouch;
    help.ExtraIcon = flask;
}
