/*
 * Builds and refreshes one upgrade path of the selected tower: the box of the last bought upgrade
 * with its pips, and beside it the buy button. The constructor makes the child nodes once; later
 * calls only change their cells, texts, colours, scale, alpha and visibility. SetTower keeps the
 * tower pointer and sets icons and pips from its level on this path. SetState then reads that same
 * tower for the price, name and status, so it needs a SetTower before it. The caller chooses the
 * state, and clicks go from the button straight to the delegate.
 */
#include "Game/Objects/UI/Hud/TowerUpgradeButtons.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/UI/Hud/FillBar.h"
#include "Game/Objects/UI/WidgetKit.h"

namespace
{

constexpr unsigned int c_textPathComplete = 227;
constexpr unsigned int c_textPathClosed = 228;

constexpr CRGBA c_barredUpgradeColour = {223, 223, 223, 255};
constexpr float c_tooDearIconAlpha = 0.5f;
constexpr float c_lockedIconAlpha = 0.4f;

// From the top left corner of their box.
constexpr CVec2 c_currentIconPlace = {22.0f, 28.0f};
constexpr CVec2 c_boughtLabelPlace = {22.0f, 4.0f};
constexpr CVec2 c_nextIconPlace = {35.0f, 28.0f};
constexpr CVec2 c_upgradeNamePlace = {35.0f, 4.5f};
constexpr CVec2 c_upgradeCostPlace = {35.0f, 38.0f};
constexpr CVec2 c_upgradeStatusPlace = {35.0f, 17.0f};
constexpr CVec2 c_upgradeXPBarPlace = {35.0f, 46.0f};
constexpr CVec2 c_firstPipPlace = {4.5f, 5.0f}; // from the box's bottom left corner
constexpr float c_upgradeGap = 2.0f;            // between the boxes, and between the pips
constexpr float c_boughtLabelScale = 0.75f;
constexpr float c_upgradeLabelScale = 0.7f;
constexpr float c_smallestNameScale = 0.56f; // a longer name takes two lines
constexpr float c_upgradeLabelInset = 8.0f;  // both sides together

// A null cell means there is no such upgrade to show. Visibility is set on each call, so an icon
// that was hidden once comes back with the next real cell.
void ShowUpgradeIcon(CSprite& icon, SSpriteInfo* cell)
{
    icon.SetSpriteInfo(cell);
    icon.SetVisible(cell != nullptr);
}

} // namespace

// A path index other than UPGRADE_PATH_A is taken as UPGRADE_PATH_B, so m_pathIndex can index the
// per-path arrays of STowerInfo.
CTowerUpgradeButtons::CTowerUpgradeButtons(IButtonDelegate* delegate, CGameSystemPointers* systems, uint32_t pathIndex)
    : m_systems(systems), m_pathIndex(pathIndex == UPGRADE_PATH_A ? UPGRADE_PATH_A : UPGRADE_PATH_B)
{
    m_boughtBox = AddNode<CSprite>(*this, GetCell("upgrade_box_bought"), false, 0.0f, 0.0f);
    m_boughtBox->SetAlignment(SA_LEFT, SA_TOP);
    m_buyButton =
        AddNode<CSpriteButton>(*this, systems->input, pathIndex == UPGRADE_PATH_A ? "FirstUpgrade" : "SecondUpgrade",
                               GetCell("upgrade_box_cant"), true, m_boughtBox->GetWidth() + c_upgradeGap, 0.0f);
    m_buyButton->SetAlignment(SA_LEFT, SA_TOP);
    m_buyButton->SetHoverScale(1.025f); // it grows from its corner, towards its neighbour
    m_buyButton->SetPressScale(0.96f);
    m_buyButton->AddDelegate({c_anyPointer, BE_CLICK, delegate});

    // Both icons start with this one cell; SetTower replaces it with the tower's own or hides the
    // icon.
    SSpriteInfo* const anyIcon =
        systems->textureManager->GetSpriteInfoPtr("upgrade_icons", "dart_monkey_longer_range_icon");
    m_currentIcon = AddNode<CSprite>(*m_boughtBox, anyIcon, false, c_currentIconPlace.x, c_currentIconPlace.y);
    m_nextIcon = AddNode<CSprite>(*m_buyButton, anyIcon, false, c_nextIconPlace.x, c_nextIconPlace.y);
    CreatePips();
    m_xpBar = AddNode<CFillBar>(*m_buyButton, systems->textureManager);
    m_xpBar->SetXY(c_upgradeXPBarPlace);
    m_xpBar->SetVisible(false);

    m_costText = CreateText(*m_buyButton, c_upgradeCostPlace, 1.0f);
    m_boughtLabel = CreateText(*m_boughtBox, c_boughtLabelPlace, c_boughtLabelScale);
    m_boughtLabel->SetText(systems->loc->GetText(c_textBought));
    m_boughtLabel->ScaleToFitWidth(m_boughtBox->GetWidth() - c_upgradeLabelInset, 0.0f);
    m_nameLabel = CreateText(*m_buyButton, c_upgradeNamePlace, c_upgradeLabelScale);
    m_statusText = CreateText(*m_buyButton, c_upgradeStatusPlace, c_upgradeLabelScale);
    // The wrap width counts in unscaled text units, so the room is divided by the label scale.
    // With a button 78 wide, 78 - 8 = 70 units on screen are 70 / 0.7 = 100 units of text.
    m_statusText->SetWrapWidth((m_buyButton->GetWidth() - c_upgradeLabelInset) / c_upgradeLabelScale);
    m_statusText->SetColour(c_barredUpgradeColour);
}

SSpriteInfo* CTowerUpgradeButtons::GetCell(const char* name) const
{
    return m_systems->textureManager->GetSpriteInfoPtr("in_game_hud", name);
}

// The first pip lies at x 4.5 + 1 = 5.5 and 5 below the bought box, and each further one a pip's
// width plus 2 to the right. A green cell is the child of its empty pip, so a change of level only
// has to switch its visibility.
void CTowerUpgradeButtons::CreatePips()
{
    CVec2 place = c_firstPipPlace + CVec2(1.0f, m_boughtBox->GetHeight());
    for (CSprite*& greenCell : m_greenCells)
    {
        CSprite* const pip = AddNode<CSprite>(*this, GetCell("upgrade_path_bg"), false, place.x, place.y);
        greenCell = AddNode<CSprite>(*pip, GetCell("upgrade_path_green_cell"), false, 0.0f, 0.0f);
        greenCell->SetVisible(false);
        place.x += pip->GetWidth() + c_upgradeGap;
    }
}

// The position is the middle of the text's top edge, so a text grows to both sides when it
// changes. It starts empty.
CTextObject* CTowerUpgradeButtons::CreateText(CBasePositionableObject& parent, CVec2 position, float scale)
{
    CTextObject* const text =
        AddNode<CTextObject>(parent, position, m_systems->fontManager->GetFont("oetztype_22_grey_stroke"), "");
    text->SetAlignment(SA_CENTRE, SA_TOP);
    text->SetScale(scale, scale);
    return text;
}

// Only the button gets the frame from here.
void CTowerUpgradeButtons::Process(const SGameTime& time)
{
    m_buyButton->Process(time);
}

bool CTowerUpgradeButtons::IsOverBoughtBox(CVec2 screenPoint) const
{
    // The box is aligned left and top, so its absolute position is its top left corner and the
    // point counts from there.
    const CVec2 point = screenPoint - m_boughtBox->GetAbsolutePosition();
    return point.x >= 0.0f && point.x < m_boughtBox->GetWidth() && point.y >= 0.0f &&
           point.y < m_buyButton->GetHeight();
}

// The tower must not be null, and it must outlive the SetState calls that follow, since only the
// pointer is kept. The level is the number of upgrades bought, while upgrades count from 0: at
// level 2 the current icon is upgrade 1, the next icon is upgrade 2, and pips 0 and 1 are green.
void CTowerUpgradeButtons::SetTower(const CBaseTower* tower)
{
    m_tower = tower;
    CTowerFactory& factory = *m_systems->towerFactory;
    const auto level = static_cast<uint32_t>(tower->GetUpgradeLevel(m_pathIndex));
    // The level is unsigned, so level - 1 may only be formed above 0. At level 0 the null cell
    // hides the icon.
    ShowUpgradeIcon(*m_currentIcon,
                    level > 0 ? factory.GetUpgradeIcon(tower->Type, {m_pathIndex, level - 1}) : nullptr);
    ShowUpgradeIcon(*m_nextIcon, factory.GetUpgradeIcon(tower->Type, {m_pathIndex, level}));
    m_boughtLabel->SetVisible(level > 0);
    for (size_t pip = 0; pip < m_greenCells.size(); ++pip)
        m_greenCells[pip]->SetVisible(pip < level);
}

// The level doubles as the index of the next upgrade's price: level 0 reads prices[0], and with
// four prices level 4 has none left and gives 0. The listed price goes through the game rules, so
// the result can differ from the table.
int32_t CTowerUpgradeButtons::GetUpgradeCost(const CBaseTower* tower, const STowerInfo* info, uint32_t path) const
{
    if (!tower || !info || path >= STowerInfo::c_Paths)
        return 0;
    const std::vector<int32_t>& prices = info->upgradePrices[path];
    const auto level = static_cast<size_t>(tower->GetUpgradeLevel(path));
    return level < prices.size() ? m_systems->gameRules->GetUpgradeCost(*tower, static_cast<uint32_t>(prices[level]))
                                 : 0;
}

void CTowerUpgradeButtons::SetState(eUpgradeButtonState state)
{
    using enum eUpgradeButtonState;
    CTowerFactory& factory = *m_systems->towerFactory;
    const STowerInfo* const info = factory.GetTowerInfo(m_tower->Type);
    const auto level = static_cast<uint32_t>(m_tower->GetUpgradeLevel(m_pathIndex));
    const std::vector<SUpgradeGateway>& gateways = info->upgradeGateways[m_pathIndex];

    // Set before the states are told apart, so that every state but XPLocked takes the bar away,
    // Unchanged too.
    m_xpBar->SetVisible(state == XPLocked);
    // Unchanged keeps the box, the input and the price of the last state. Otherwise only CanBuy
    // gets the buy box and takes input; the price is written even where the state then hides it.
    if (state != Unchanged)
    {
        m_buyButton->SetSpriteInfo(GetCell(state == CanBuy ? "upgrade_box_buy" : "upgrade_box_cant"));
        m_buyButton->SetInputDisabled(state != CanBuy);
        SetCost(GetUpgradeCost(m_tower, info, m_pathIndex));
    }
    switch (state)
    {
    case CanBuy:
        SetNameKey(factory.GetUpgradeNameLocKey(m_tower->Type, {m_pathIndex, level}));
        ShowOffer(c_White, 1.0f, true);
        break;
    case CannotAfford:
        SetNameKey("LOC_UPGRADE_AVAIL_CantAfford");
        ShowOffer(c_barredUpgradeColour, c_tooDearIconAlpha, true);
        break;
    case RankLocked:
        // A path with fewer gateways than the level shows rank 0 instead of reading past the end
        // of the list.
        SetNameText(StringHelper::Format(m_systems->loc->GetText(c_textUnlocksAtRank),
                                         level < gateways.size() ? gateways[level].rank : 0));
        ShowOffer(c_barredUpgradeColour, c_lockedIconAlpha, false);
        break;
    case XPLocked:
        SetNameKey("LOC_GUI_MISC_XPTOUNLOCK");
        ShowOffer(c_barredUpgradeColour, c_lockedIconAlpha, false);
        m_xpBar->SetProgress(factory.GetUpgradeProgress(m_tower, info, m_pathIndex));
        break;
    case Capped:
        ShowEndOfPath(c_textPathClosed);
        break;
    case Complete:
        ShowEndOfPath(c_textPathComplete);
        break;
    case Unchanged:
        break;
    }
    // This has to follow the switch, because ShowOffer makes the name visible again.
    if (!m_tower->CanUpgradeInMenu)
        m_nameLabel->SetVisible(false);
}

// Undoes what ShowEndOfPath did to the texts, but leaves the next icon's visibility alone: that
// belongs to SetTower.
void CTowerUpgradeButtons::ShowOffer(const CRGBA& colour, float iconAlpha, bool withCost)
{
    m_statusText->SetText("");
    m_nameLabel->SetColour(colour);
    m_nameLabel->SetVisible(true);
    m_costText->SetColour(colour);
    m_costText->SetVisible(withCost);
    m_nextIcon->SetAlpha(iconAlpha);
}

// The status text takes the place of name, price and icon. The icon stays hidden until SetTower
// gives it a cell again.
void CTowerUpgradeButtons::ShowEndOfPath(unsigned int textId)
{
    m_statusText->SetText(m_systems->loc->GetText(textId));
    m_nameLabel->SetVisible(false);
    m_costText->SetVisible(false);
    m_nextIcon->SetVisible(false);
}

void CTowerUpgradeButtons::SetCost(int32_t cost)
{
    m_costText->SetText("$" + GroupDigits(*m_systems->loc, cost));
}

void CTowerUpgradeButtons::SetNameKey(const std::string& key)
{
    SetNameText(m_systems->loc->GetText(key));
}

// The same text returns early and keeps its fitted layout. A new one first drops the wrapping and
// scale of the name before it, then shrinks from 0.7 to no less than 0.56. With 100 units of room,
// a name 160 wide fits at 0.625; one 200 wide would need 0.5, so it takes two lines.
void CTowerUpgradeButtons::SetNameText(const std::string& text)
{
    if (text == m_nameLabel->GetText())
        return;
    m_nameLabel->SetText(text);
    m_nameLabel->SetWrapWidth(0.0f);
    m_nameLabel->SetScale(c_upgradeLabelScale, c_upgradeLabelScale);
    m_nameLabel->ScaleToFitWidth(m_buyButton->GetWidth() - c_upgradeLabelInset, c_smallestNameScale);
}
