/*
 * Builds the selected tower's panel, keeps its contents current and turns input into actions on
 * that tower. Init creates the widgets once; ShowTower then fills them, for the first tower as for
 * one that is tapped later. Refresh rewrites what depends on the tower, while Process repeats in
 * every frame what can change during play. Buttons and popups answer by name through
 * ButtonPressed. All of this shares m_selectedTower, which is emptied when the tower is sold or
 * removed, and the plain widget pointers, which hold good from CreateWidgets until Uninit drops
 * m_root.
 */
#include "Game/Screens/Tablet/Game/TowerUpgradeScreen_Tablet.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/UI/Hud/TowerUpgradeInfoBox.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Game/Overlays/Reticule.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/HudParts.h"

namespace
{

constexpr unsigned int c_textSellFor = 232;
constexpr unsigned int c_textCannotSell = 233;
constexpr CRGBA c_cannotSellColour = {128, 128, 128, 255};
constexpr const char* c_panelFont = "oetztype_22_black_stroke";

// From the panel's top left corner.
constexpr CVec2 c_portraitFramePlace = {3.0f, 6.0f};
constexpr float c_portraitSize = 46.0f;
constexpr CVec2 c_towerNameOffset = {6.0f, 8.0f}; // beyond the frame's width
constexpr float c_towerNameWidth = 140.0f;
constexpr CVec2 c_sellTopRight = {202.0f, 23.0f};
constexpr CVec2 c_popsIconPlace = {66.0f, 32.5f};
constexpr float c_popsTextWidth = 44.0f;

// A key press triggers the button and skips its pointer input for that frame, so the two cannot
// both fire it. Null is allowed, because the context button and the arrows don't exist for every
// tower.
void PassInputWithHotkey(CBaseButton* button, int key, const SGameTime& time)
{
    if (button && !button->TriggerOnKeyPress(key))
        button->ProcessInput(time);
}

} // namespace

void CTowerUpgradeScreen_Tablet::Init(const IScreenData* data)
{
    // The cast is unchecked: whoever opens this screen must pass an STowerUpgradeData.
    const auto& upgrade = static_cast<const STowerUpgradeData&>(*data);
    CTowerUpgradeScreen::Init(data);
    for (const char* const sheet : {"in_game_hud", "upgrade_icons", "shared_sheet"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    for (const char* const font : {c_panelFont, "oetztype_24_black_stroke", "oetztype_22_grey_stroke",
                                   "oetztype_20_black_stroke", "oetztype_16_black_stroke", "oetztype_20"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
    SubscribeAll(m_gameSystems->eventManager);
    m_hud = upgrade.hud;
    m_gameScreen = CGameScreen::GetRunning(*m_gameSystems);

    CreateWidgets();
    // Added only when the widgets exist, because a store answer can reach the unlock button.
    // ShowTower writes into the widgets too and so comes last.
    storeInterface->AddDelegate(this);
    ShowTower(upgrade.tower);
}

void CTowerUpgradeScreen_Tablet::Uninit()
{
    // The tooltip belongs to the HUD, which would go on showing it without the panel.
    if (m_hud && m_hovered)
        m_hud->RequestTooltip(false);
    // The store and the events are cut off before the widgets go, so that no late answer reaches a
    // deleted button.
    storeInterface->RemoveDelegate(this);
    UnsubscribeAll();
    m_root.reset();
    CTowerUpgradeScreen::Uninit();
}

// The widgets

CTextObject* CTowerUpgradeScreen_Tablet::CreateText(CBasePositionableObject& parent, const char* font, CVec2 position)
{
    return AddNode<CTextObject>(parent, position, fontManager->GetFont(font), "");
}

void CTowerUpgradeScreen_Tablet::CreateWidgets()
{
    m_root.reset(new CBasePositionableObject);
    CreateInfoBoxes(); // they hide behind the wood
    CSprite* const background = AddHudSprite(*this, *m_root, "lower_hud_bg_01");
    background->SetAlignment(SA_LEFT, SA_TOP);
    // Puts the background's lower edge on the layout's: with a layout 768 high and a background of
    // 100, the root stands at 668. The other widgets' places count from here.
    m_root->SetY(GetLayoutSize().y - background->GetHeight());

    CSprite* const frame = AddHudSprite(*this, *m_root, "tower_profile_pic_box", c_portraitFramePlace);
    frame->SetAlignment(SA_LEFT, SA_TOP);
    // The frame hangs from its top left corner, so half its size is its middle. The sprite stays
    // empty until UpdatePortrait picks a picture.
    m_portrait = AddNode<CSprite>(*frame, nullptr, false, frame->GetHalfWidth(), frame->GetHalfHeight());
    SCompoundSprite* const blossoms = LoadStage(textureManager, c_TowerSpriteFolder, "portrait_blossoms.json");
    m_blossoms = AddNode<CCompoundSprite>(*frame, m_portrait->GetXY(), blossoms, nullptr);
    m_towerName = CreateText(*m_root, c_panelFont, c_towerNameOffset + CVec2(frame->GetScaledWidth(), 0.0f));
    m_towerName->SetAlignment(SA_LEFT, SA_TOP);

    m_popsIcon = AddHudSprite(*this, *m_root, "pops_icon", c_popsIconPlace);
    m_popsText = CreateText(*m_popsIcon, c_panelFont, {m_popsIcon->GetHalfWidth(), 0.0f});
    m_popsText->SetAlignment(SA_LEFT, SA_CENTRE);

    m_sellButton = AddHudButton(*this, *m_root, "Sell", "sell_box", this, c_sellTopRight);
    // The button is placed by its centre; moving it by half its size brings its top right corner
    // to the given place. A button of 60 by 30 ends up centred on (172, 38).
    m_sellButton->MoveXY(-m_sellButton->GetHalfWidth(), m_sellButton->GetHalfHeight());
    m_sellPrice = CreateText(*m_sellButton, c_panelFont, {0.0f, -0.5f});

    m_contextHolder = AddNode<CBasePositionableObject>(*m_root);
    CreateUpgradeButtons();
    CreateUnlockButton(background->GetHeight());
}

void CTowerUpgradeScreen_Tablet::Draw()
{
    // Drawn first, so that the panel covers the reticule where they overlap.
    m_reticule->Draw(true);
    m_root->Draw(true);
}

// The tower

void CTowerUpgradeScreen_Tablet::ShowTower(CBaseTower* tower)
{
    m_selectedTower = tower;
    if (!tower)
        return;
    CTowerFactory& factory = *m_gameSystems->towerFactory;
    m_selectedTowerInfo = factory.GetTowerInfo(tower->Type);
    // Only breaks the tie in UpdatePortrait. What was bought last belongs to the tower shown
    // before, so a new one starts with path A.
    m_lastUpgradedPath = UPGRADE_PATH_A;
    // The limits depend only on the tower's type and the path, so they are fetched once per tower
    // and not in every frame.
    for (uint32_t path = 0; path < m_paths.size(); ++path)
        m_paths[path].limit = m_gameSystems->gameRules->GetUpgradeLimit(factory.GetTypeName(tower->Type), path);
    Refresh();
}

void CTowerUpgradeScreen_Tablet::Refresh()
{
    // The end of a round calls this too, possibly when the tower has already gone.
    if (!m_selectedTower)
        return;
    FitLabel(*m_towerName, m_gameSystems->towerFactory->GetTowerName(m_selectedTower->Type), 1.0f, c_towerNameWidth);
    // The remembered offers may belong to another tower. If they stayed, an equal offer of the new
    // tower could pass for one that is already shown.
    for (SPath& path : m_paths)
        path.shown.reset();
    UpdatePortrait();
    UpdateSellPrice();
    RebuildContextControl();
    RefreshUpgradeButtons();
    UpdateUnlockButton();
    UpdatePops();
}

// The look of the path that has gone further.
void CTowerUpgradeScreen_Tablet::UpdatePortrait()
{
    const CBaseTower& tower = *m_selectedTower;
    // With levels 3 and 1 this is path A, with 1 and 3 path B; with 2 and 2 it is the path that
    // was upgraded last.
    const uint32_t path = tower.UpgradePathA == tower.UpgradePathB  ? m_lastUpgradedPath
                          : tower.UpgradePathA > tower.UpgradePathB ? uint32_t(UPGRADE_PATH_A)
                                                                    : uint32_t(UPGRADE_PATH_B);
    const auto level = static_cast<uint32_t>(tower.GetUpgradeLevel(path));
    // Avatars count from zero, so level 3 takes number 2. A path without upgrades has none, and
    // the tower's icon steps in, as it does when the factory finds no avatar.
    SSpriteInfo* const avatar =
        level > 0 ? m_gameSystems->towerFactory->GetUpgradeAvatar(tower.Type, {path, level - 1}) : nullptr;
    m_portrait->SetSpriteInfo(avatar ? avatar : GetHudCell(*this, m_selectedTowerInfo->icon));
    // Fits the longer side to the portrait size and keeps the proportions: 92 by 60 gets a scale
    // of 0.5 and becomes 46 by 30. The 1.0 keeps an empty sprite from dividing by zero.
    const float scale = c_portraitSize / std::max({m_portrait->GetWidth(), m_portrait->GetHeight(), 1.0f});
    m_portrait->SetScale(scale, scale);
    CTowerFactory::ShowBlossoms(tower, *m_blossoms);
}

void CTowerUpgradeScreen_Tablet::UpdatePops()
{
    const uint32_t pops = m_selectedTower->GetPopCount();
    // Runs in every frame, but builds the text only when the number changes. At first m_shownPops
    // is empty, which differs from any number, so a count of 0 is written as well.
    if (std::exchange(m_shownPops, pops) != pops)
        FitLabel(*m_popsText, std::to_string(pops), c_smallPrint, c_popsTextWidth);
}

void CTowerUpgradeScreen_Tablet::HandleEvent(const CTowerRemovedEvent& event)
{
    if (event.Tower != m_selectedTower.Get())
        return;
    MarkForRemoval();
    // Process and ProcessInput test this pointer, so a frame that still comes before the panel is
    // gone leaves the tower alone.
    m_selectedTower = nullptr;
}

// Selling

bool CTowerUpgradeScreen_Tablet::CanSell() const
{
    // Needs a selected tower; the callers see to that.
    return m_selectedTower->CanBeSold && !m_selectedTower->IsSaleBlocked;
}

void CTowerUpgradeScreen_Tablet::UpdateSellPrice()
{
    const uint32_t price = m_gameSystems->gameRules->GetSalePrice(*m_selectedTower);
    const std::string text = CanSell() ? StringHelper::Format(loc->GetText(c_textSellFor), GroupDigits(*loc, price))
                                       : loc->GetText(c_textCannotSell);
    FitLabel(*m_sellPrice, text, c_smallPrint, m_sellButton->GetWidth() - 10.0f);
    m_sellPrice->SetColour(CanSell() ? c_White : c_cannotSellColour);
}

void CTowerUpgradeScreen_Tablet::Sell()
{
    CBaseTower* const tower = m_selectedTower.Get();
    // An expired tower has been sold or has ended already; without this test a second press could
    // pay for it twice.
    if (!CanSell() || tower->IsExpired)
        return;
    MarkForRemoval();
    m_gameScreen->AddSmokePuff(tower);
    // The same call as behind the CollectBalance button, so a balance still in the tower isn't
    // lost with it. The sale price comes on top.
    tower->PayOut();
    tower->IsExpired = true;
    m_gameSystems->currentGame->AddMoney(m_gameSystems->gameRules->GetSalePrice(*tower));
    C_GameSFXManager::GetInstance().Play(SOUND_TOWER_SELL);
    eventManager->SendEvent(CTowerSoldEvent(tower));
    // ProcessInput goes on to look for a released pointer after the Sell button; with the input
    // reset, the same release does nothing more.
    input->Reset();

    SOpponentSoldATower sold;
    // The other player's game knows the tower by its id, as a pointer would mean nothing there.
    sold.TowerID = tower->UniqueId;
    SendNetworkEvent(sold, networkQueue);
    m_selectedTower = nullptr;
}

// The frame

void CTowerUpgradeScreen_Tablet::Process(const SGameTime& time)
{
    // Closes the panel when the tower was dropped or is no longer active; everything below relies
    // on having one.
    if (!m_selectedTower || !m_selectedTower->IsActive)
        return Deselect();
    for (SPath& path : m_paths)
    {
        path.buttons->Process(time);
        path.infoBox->Process(time);
        // Set anew in each frame, so a box disappears once it has slid all the way in, and at once
        // for a tower without upgrade paths.
        path.infoBox->SetVisible(HasUpgradePaths() && path.infoBox->GetSlideState() != CTowerUpgradeInfoBox::HIDDEN);
    }
    UpdatePops();
    UpdateBankBalance();
    RefreshUpgradeButtons();
    UpdateHover();
    UpdateMortarReticule();
    WatchPurchase(time.frameTime);
    // Cleared last, so that the steps above can still see whether ProcessInput has run since the
    // frame before.
    m_hadInput = false;
}

void CTowerUpgradeScreen_Tablet::ProcessInput(const SGameTime& time)
{
    if (!m_selectedTower)
        return;
    m_hadInput = true;
    if (m_nextArrow) // it has the key: two steps a press skip every other way to fly
        m_contextButton->ProcessInput(time);
    else
        PassInputWithHotkey(m_contextButton, KEY_TAB, time);
    m_unlockButton->ProcessInput(time);
    // This arrow has no key and so doesn't go through PassInputWithHotkey, which would have tested
    // for null.
    if (m_previousArrow)
        m_previousArrow->ProcessInput(time);
    PassInputWithHotkey(m_nextArrow, KEY_TAB, time);
    if (HasUpgradePaths())
    {
        PassInputWithHotkey(&m_paths[UPGRADE_PATH_A].buttons->GetBuyButton(), c_upgradeKeys[UPGRADE_PATH_A], time);
        PassInputWithHotkey(&m_paths[UPGRADE_PATH_B].buttons->GetBuyButton(), c_upgradeKeys[UPGRADE_PATH_B], time);
    }
    PassInputWithHotkey(m_sellButton, KEY_BACKSPACE, time);
    if (input->IsPointerState(0, CInput::POINTER_ENDED))
        HandleTapAt(input->GetPointer(0).end);
}

void CTowerUpgradeScreen_Tablet::HandleTapAt(CVec2 point)
{
    const CVec2 inPanel = point - m_root->GetXY();
    // The panel reaches down to the layout's lower edge, so only its upper edge is tested: with
    // the root at 668, a tap at 700 gives 32 and is the panel's own. Clicks that the HUD takes
    // don't close the panel either.
    if ((inPanel.x > 0.0f && inPanel.x < GetLayoutSize().x && inPanel.y > 0.0f) ||
        (m_hud && m_hud->TakesClickAt(point)))
        return;
    CTowerManager& towers = *m_gameSystems->towerManager;
    CBaseTower* const tapped = towers.GetTowerAt(point, false, true);
    if (!tapped)
        return Deselect();
    PlayTap();
    // Clears the old selection first; after the next line it would take away the new one too.
    towers.ResetTowerStateFlag();
    tapped->IsSelected = true;
    ShowTower(tapped);
}

void CTowerUpgradeScreen_Tablet::Deselect()
{
    m_gameSystems->towerManager->ResetTowerStateFlag();
    MarkForRemoval();
}

void CTowerUpgradeScreen_Tablet::BackButtonPressed()
{
    // While a popup is open over the panel, the back press goes to the popup and the panel stays.
    if (GetChildren().empty())
        Deselect();
    else
        DeliverBackPress();
}

// The names must match those given where the buttons are made; an unknown name does nothing.
// Popups answer here too: GenericConfirmYes upgrades path A, while BuyYes and BuyNo settle a
// purchase.
void CTowerUpgradeScreen_Tablet::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (!button || !m_selectedTower)
        return;
    const std::string name = button->GetName();
    if (name == "Sell")
        Sell();
    else if (name == "Info")
        ToggleInfo();
    else if (name == "PrevTargetMode" || name == "NextTargetMode")
        CycleTargetMode(name == "NextTargetMode" ? 1 : -1);
    else if (name == "PrevFlightMode" || name == "NextFlightMode")
        CycleFlightMode(name == "NextFlightMode" ? 1 : -1);
    else if (name == "SetManualTarget")
        OpenManualTargetScreen();
    else if (name == "CollectBalance")
        m_selectedTower->PayOut();
    else if (name == "FirstUpgrade")
        AskOrUpgradeFirstPath();
    else if (name == "SecondUpgrade")
        Upgrade(UPGRADE_PATH_B);
    else if (name == "GenericConfirmYes")
        Upgrade(UPGRADE_PATH_A);
    else if (name == "UnlockUpgrades")
    {
        // The product is the same for every tower, so the profile has to note which one it is
        // meant for. This must be set before BuyLevelUp, which saves the profile.
        m_gameSystems->profile->PendingLevelUpTower = m_selectedTower->Type;
        BuyLevelUp();
    }
    else if (name == "BuyYes")
        BuyLevelUp();
    else if (name == "BuyNo")
        m_gameSystems->profile->PendingLevelUpTower = TOWER_NONE;
}
