// The upgrade panel's two paths: what they offer, buying it, and what describes it.

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Diagnostics/DebugXml.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/UI/Hud/Tooltip.h"
#include "Game/Objects/UI/Hud/TowerUpgradeInfoBox.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/HudParts.h"
#include "Game/Screens/Tablet/Game/TowerUpgradeScreen_Tablet.h"

namespace
{

constexpr unsigned int c_textLastUpgradeBody = 141;
constexpr unsigned int c_textLastUpgradeTitle = 142;
constexpr unsigned int c_textLastUpgradeYes = 143;
constexpr unsigned int c_textLastUpgradeNo = 144;
constexpr unsigned int c_textPathEndsHere = 1090;
constexpr unsigned int c_textNothingLeftOnPath = 1091;

constexpr CVec2 c_upgradePathPlaces[] = {{205.0f, 5.0f}, {325.0f, 5.0f}};
constexpr float c_infoBoxTop = 2.0f; // while it hides
constexpr CVec2 c_infoBoxMargin = {7.0f, 9.0f};
constexpr float c_upgradeTipWidth = 116.0f;

const std::string c_ignoreLevelSwitch = "towerUpgradesIgnoreLevel";
const std::string c_ignoreMoneySwitch = "towerUpgradesIgnoreMoney";

} // namespace

void CTowerUpgradeScreen_Tablet::CreateInfoBoxes()
{
    for (uint32_t path = 0; path < m_paths.size(); ++path)
    {
        CTowerUpgradeInfoBox* const box =
            AddNode<CTowerUpgradeInfoBox>(*m_root, 0.0f, m_gameSystems, CVec2(0.0f, -1.0f), false);
        box->SetXY(c_upgradePathPlaces[path].x, c_infoBoxTop);
        box->SetMargins(c_infoBoxMargin.x, c_infoBoxMargin.y);
        box->SetVisible(false);
        m_paths[path].infoBox = box;
    }
}

void CTowerUpgradeScreen_Tablet::CreateUpgradeButtons()
{
    for (uint32_t path = 0; path < m_paths.size(); ++path)
    {
        m_paths[path].buttons = AddNode<CTowerUpgradeButtons>(*m_root, this, m_gameSystems, path);
        m_paths[path].buttons->SetXY(c_upgradePathPlaces[path]);
    }
}

// What is offered

bool CTowerUpgradeScreen_Tablet::HasUpgradePaths() const
{
    return m_selectedTower && m_selectedTower->CanUpgradeInMenu && !m_selectedTower->IsAgent;
}

int32_t CTowerUpgradeScreen_Tablet::GetUpgradePrice(uint32_t path) const
{
    return m_paths[path].buttons->GetUpgradeCost(m_selectedTower.Get(), m_selectedTowerInfo, path);
}

eUpgradeButtonState CTowerUpgradeScreen_Tablet::GetUpgradeState(uint32_t path) const
{
    using enum eUpgradeButtonState;
    if (!m_selectedTower || path >= m_paths.size())
        return RankLocked;
    const auto level = static_cast<uint32_t>(m_selectedTower->GetUpgradeLevel(path));
    const auto otherLevel = static_cast<uint32_t>(m_selectedTower->GetUpgradeLevel(1 - path));
    if (m_selectedTower->IsAgent || level >= m_selectedTowerInfo->upgradeGateways[path].size())
        return Complete;
    if (!STowerInfo::CanCombineLevels(level + 1, otherLevel) || level >= m_paths[path].limit)
        return Capped;
    if (const std::optional<eUpgradeButtonState> lock = FindLock(path, level))
        return *lock;

    const CGameProfile& game = *m_gameSystems->currentGame;
    const bool isFree = game.Mode == eGameMode::Sandbox || debugXml->GetValue(c_ignoreMoneySwitch);
    return isFree || game.Money >= GetUpgradePrice(path) ? CanBuy : CannotAfford;
}

std::optional<eUpgradeButtonState> CTowerUpgradeScreen_Tablet::FindLock(uint32_t path, size_t level) const
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    if (player.BypassRanks || debugXml->GetValue(c_ignoreLevelSwitch))
        return std::nullopt;
    const SUpgradeGateway& gateway = m_selectedTowerInfo->upgradeGateways[path][level];
    if (player.Rank < gateway.rank && !player.IsLevel4UpgradeUnlocked(m_selectedTower->Type))
        return eUpgradeButtonState::RankLocked;
    if (player.GetTowerXP(m_selectedTower->Type) < gateway.xp)
        return eUpgradeButtonState::XPLocked;
    return std::nullopt;
}

void CTowerUpgradeScreen_Tablet::RefreshUpgradeButtons()
{
    for (uint32_t index = 0; index < m_paths.size(); ++index)
    {
        SPath& path = m_paths[index];
        path.buttons->SetVisible(HasUpgradePaths());
        const SOffer offer = {GetUpgradeState(index), m_selectedTower->GetUpgradeLevel(index), GetUpgradePrice(index)};
        if (!HasUpgradePaths() || std::exchange(path.shown, offer) == offer)
            continue;
        path.buttons->SetTower(m_selectedTower.Get());
        path.buttons->SetState(offer.state);
        if (m_infoShown)
            FillInfoBox(offer.state, index, offer.level);
    }
    if (!m_bankBalance && IsBank())
        RebuildContextControl();
}

// Buying

void CTowerUpgradeScreen_Tablet::AskOrUpgradeFirstPath()
{
    if (!m_selectedTowerInfo->confirmLevel4FirstUpgrade || m_selectedTower->UpgradePathA != c_maxUpgradeLevel - 1)
        return Upgrade(UPGRADE_PATH_A);
    SGenericConfirmationScreenData question;
    question.listener = this;
    question.bodyText = loc->GetText(c_textLastUpgradeBody);
    question.titleText = loc->GetText(c_textLastUpgradeTitle);
    question.yesLabel = loc->GetText(c_textLastUpgradeYes);
    question.noLabel = loc->GetText(c_textLastUpgradeNo);
    OpenInFront(*this, m_gameSystems, "GenericConfirmationScreen", &question);
}

void CTowerUpgradeScreen_Tablet::Upgrade(uint32_t path)
{
    if (!HasUpgradePaths() || m_selectedTower->IsExpired || GetUpgradeState(path) != eUpgradeButtonState::CanBuy)
        return;
    CBaseTower* const tower = m_selectedTower.Get();
    const int32_t price = GetUpgradePrice(path);
    const int32_t level = tower->GetUpgradeLevel(path);
    m_gameSystems->towerManager->UpgradeTower(tower, path, true);
    if (tower->GetUpgradeLevel(path) == level)
        return;
    m_gameSystems->currentGame->SpendMoney(price);
    m_gameScreen->SendTowerUpgrade(tower);
    m_lastUpgradedPath = path;
    Refresh();
}

// Descriptions

std::string CTowerUpgradeScreen_Tablet::FillInfoBox(eUpgradeButtonState state, uint32_t path, int32_t level)
{
    const CTowerFactory& factory = *m_gameSystems->towerFactory;
    const SUpgradeReference upgrade = {path, static_cast<uint32_t>(level)};
    std::string key = factory.GetUpgradeDescriptionLocKey(m_selectedTower->Type, upgrade);
    std::string tip;
    if (state == eUpgradeButtonState::Capped)
    {
        key = "LOC_UPGRADE_AVAIL_Capped";
        tip = loc->GetText(c_textPathEndsHere);
    }
    else if (state == eUpgradeButtonState::Complete)
    {
        key = "LOC_UPGRADE_AVAIL_Maxed";
        tip = loc->GetText(c_textNothingLeftOnPath);
    }
    else
        tip = factory.GetUpgradeName(m_selectedTower->Type, upgrade); // the button shows it only while it can be bought
    m_paths[path].infoBox->SetTextKey(key);
    AlignInfoBoxes();
    return tip;
}

void CTowerUpgradeScreen_Tablet::AlignInfoBoxes()
{
    const float extent = std::max(m_paths[0].infoBox->MeasureExtent(), m_paths[1].infoBox->MeasureExtent());
    for (SPath& path : m_paths)
        path.infoBox->SetExtent(extent);
}

void CTowerUpgradeScreen_Tablet::ToggleInfo()
{
    m_infoShown = !m_infoShown;
    for (uint32_t path = 0; path < m_paths.size(); ++path)
    {
        if (m_infoShown)
        {
            FillInfoBox(GetUpgradeState(path), path, m_selectedTower->GetUpgradeLevel(path));
            m_paths[path].infoBox->SlideIn();
        }
        else
            m_paths[path].infoBox->SlideOut();
    }
}

std::optional<CTowerUpgradeScreen_Tablet::SHovered> CTowerUpgradeScreen_Tablet::FindHovered() const
{
    if (m_infoShown || !m_hadInput || !HasUpgradePaths() || !input->IsPointerState(0, CInput::POINTER_HOVERS))
        return std::nullopt;
    for (uint32_t path = 0; path < m_paths.size(); ++path)
    {
        const CTowerUpgradeButtons& buttons = *m_paths[path].buttons;
        const int32_t level = m_selectedTower->GetUpgradeLevel(path);
        if (buttons.GetBuyButton().IsHovered())
            return SHovered{path, level, false, GetUpgradeState(path)};
        if (level > 0 && buttons.IsOverBoughtBox(input->GetPointer(0).hover))
            return SHovered{path, level - 1, true, eUpgradeButtonState::CanBuy};
    }
    return std::nullopt;
}

void CTowerUpgradeScreen_Tablet::UpdateHover()
{
    // A click on a button leaves its description standing.
    if (m_hadInput && input->IsPointerState(0, CInput::POINTER_DOWN | CInput::POINTER_ENDED))
        return;
    const std::optional<SHovered> hovered = FindHovered();
    if (m_hud && (hovered || m_hovered)) // in every frame: the bar takes its own request back a frame late
        m_hud->RequestTooltip(hovered.has_value());
    if (std::exchange(m_hovered, hovered) == hovered)
        return;
    if (hovered)
        Describe(*hovered);
    if (m_infoShown)
        return;
    for (uint32_t path = 0; path < m_paths.size(); ++path)
    {
        CTowerUpgradeInfoBox& box = *m_paths[path].infoBox;
        const bool wanted = hovered && hovered->path == path;
        if (wanted && !box.IsOpen())
            box.SlideIn();
        else if (!wanted && box.IsOpen())
            box.SlideOut();
    }
}

void CTowerUpgradeScreen_Tablet::Describe(const SHovered& upgrade)
{
    const std::string tip = FillInfoBox(upgrade.state, upgrade.path, upgrade.level);
    CTooltip* const tooltip = m_hud ? m_hud->GetTooltip() : nullptr;
    if (!tooltip)
        return;
    const std::string lines[] = {tip, GetShortcutText(*loc, c_upgradeKeys[upgrade.path])};
    for (size_t line = 0; line < std::size(lines); ++line)
    {
        tooltip->SetLineWithFont(line, fontManager->GetFont("oetztype_16_black_stroke"), lines[line]);
        tooltip->SetLineColour(line, 255, 255, 255);
    }
    using enum eUpgradeButtonState;
    const bool forSale = !upgrade.bought && (upgrade.state == CanBuy || upgrade.state == CannotAfford);
    tooltip->RemoveLinesFrom(forSale ? std::size(lines) : 1); // the key buys nothing else
    tooltip->SetWidth(c_upgradeTipWidth);
    tooltip->followX = true;
    tooltip->followY = false;
    tooltip->Relayout();
    // Clear of the box, which would cover it.
    const CTowerUpgradeInfoBox& box = *m_paths[upgrade.path].infoBox;
    tooltip->SetY(box.GetAbsolutePosition().y - box.GetExtent() - tooltip->GetHalfHeight() - 2.0f);
}
