#pragma once

// The panel of the selected tower, along the lower edge of the track:
//
//     +----------+  name                +------+----------+  +------+----------+
//     | portrait |  pops        [sell]  |bought| next     |  |bought| next     |
//     +----------+  <  target mode  >   | oooo | upgrade  |  | oooo | upgrade  |
//
// The HUD opens it for a tapped tower. A tap on another tower shows that one instead; any other tap outside, Escape and
// the tower's end close it. The game runs on meanwhile, so the upgrades that it offers are worked out anew in every
// frame. The rest, as what the tower sells for, changes only with a purchase or a round's end.

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Framework/IAP/StoreInterface.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/UI/Hud/TowerUpgradeButtons.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Game/Overlays/TowerUpgradeScreen.h"
#include "Game/Screens/Generic/TransitionScreen.h"

#include <array>
#include <optional>

class CAircraft;
class CCompoundSprite;
class CGameHudScreen_Tablet;
class CGameScreen;
class CTowerUpgradeInfoBox;

class CTowerUpgradeScreen_Tablet : public CTowerUpgradeScreen,
                                   private CObservers<CTowerRemovedEvent, CRoundEndedEvent>,
                                   public IButtonDelegate,
                                   public CStoreInterfaceDelegate,
                                   public ITransitionLoader
{
public:
    using CTowerUpgradeScreen::CTowerUpgradeScreen;

    // TowerUpgradeScreen_Tablet.cpp: the frame, the tower and its sale
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void BackButtonPressed() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    // TowerUpgradePaths.cpp: the two paths and their descriptions
    eUpgradeButtonState GetUpgradeState(uint32_t path) const;

    // TowerUpgradeControl.cpp: aiming, flying and the bank
    // The two arrows, for an overlay that keeps the input from this panel.
    void PassInputToPathButtons(const SGameTime& time);

    // TowerUpgradePurchase.cpp: all of a tower's upgrades for real money
    void PurchaseStarted() override;
    void PurchaseCancelled(const std::string&) override { EndPurchaseWait(); }
    void PurchaseFailed(const SPurchaseError&) override { EndPurchaseWait(); }
    void ProductPurchased(const std::string& productId) override;
    bool IsLoadingDone() override { return m_purchaseFinished; }

private:
    static constexpr float c_smallPrint = 0.7f;
    static constexpr char c_upgradeKeys[] = {',', '.'}; // by path

    // All that a path's buttons show.
    struct SOffer
    {
        eUpgradeButtonState state;
        int32_t level;
        int32_t price;

        bool operator==(const SOffer&) const = default;
    };

    struct SPath
    {
        CTowerUpgradeButtons* buttons = nullptr;
        CTowerUpgradeInfoBox* infoBox = nullptr;
        uint32_t limit = 0; // the highest level that the rules allow
        std::optional<SOffer> shown;
    };

    // The upgrade that the mouse rests on.
    struct SHovered
    {
        uint32_t path;
        int32_t level;
        bool bought;
        eUpgradeButtonState state;

        bool operator==(const SHovered&) const = default;
    };

    // TowerUpgradeScreen_Tablet.cpp
    void HandleEvent(const CTowerRemovedEvent& event) override;
    void HandleEvent(const CRoundEndedEvent&) override { Refresh(); }
    CTextObject* CreateText(CBasePositionableObject& parent, const char* font, CVec2 position);
    void CreateWidgets();
    void ShowTower(CBaseTower* tower);
    void Refresh();
    void UpdatePortrait();
    void UpdatePops();
    void UpdateSellPrice();
    bool CanSell() const;
    void Sell();
    void HandleTapAt(CVec2 point);
    void Deselect();

    // TowerUpgradePaths.cpp
    void CreateInfoBoxes();
    void CreateUpgradeButtons();
    bool HasUpgradePaths() const;
    int32_t GetUpgradePrice(uint32_t path) const;
    std::optional<eUpgradeButtonState> FindLock(uint32_t path, size_t level) const;
    void RefreshUpgradeButtons();
    void AskOrUpgradeFirstPath();
    void Upgrade(uint32_t path);
    std::string FillInfoBox(eUpgradeButtonState state, uint32_t path, int32_t level); // answers the tooltip's text
    void AlignInfoBoxes();
    void ToggleInfo();
    std::optional<SHovered> FindHovered() const;
    void UpdateHover();
    void Describe(const SHovered& upgrade);

    // TowerUpgradeControl.cpp
    void RebuildContextControl();
    void CreateContextButton(const std::string& name, const std::string& label);
    void CreateArrows(const std::string& previous, const std::string& next);
    void CreateBankControl();
    void CreateFlightControl();
    void CreateTargetModeControl();
    void SetContextLabel(const std::string& text);
    bool IsBank() const;
    void UpdateBankBalance();
    const std::vector<int32_t>& GetTargetModes() const;
    std::string GetTargetModeLabel(int32_t mode) const;
    void CycleTargetMode(int direction);
    void OpenManualTargetScreen();
    CAircraft* GetAircraft() const;
    void ShowFlightMode(const CAircraft& aircraft);
    void CycleFlightMode(int direction);
    void SwitchFlightMode(CAircraft& aircraft, int32_t mode);

    // TowerUpgradePurchase.cpp
    void CreateUnlockButton(float backgroundHeight);
    void UpdateUnlockButton();
    void BuyLevelUp();
    void WatchPurchase(float frameTime);
    void EndPurchaseWait();

    CGameScreen* m_gameScreen = nullptr;
    CGameHudScreen_Tablet* m_hud = nullptr; // it has the tooltip; may be null

    OwnedTree<> m_root;
    CSprite* m_portrait = nullptr;
    CCompoundSprite* m_blossoms = nullptr; // on the portrait: how far the two paths have gone
    CTextObject* m_towerName = nullptr;
    CSpriteButton* m_sellButton = nullptr;
    CTextObject* m_sellPrice = nullptr;
    CSprite* m_popsIcon = nullptr;
    CTextObject* m_popsText = nullptr; // the icon's child
    std::optional<uint32_t> m_shownPops;

    std::array<SPath, c_upgradePathCount> m_paths;
    uint32_t m_lastUpgradedPath = UPGRADE_PATH_A;
    bool m_infoShown = false; // both boxes stay open
    bool m_hadInput = false;  // in this frame: nothing lies over the panel
    std::optional<SHovered> m_hovered;

    // What hangs under the holder is built anew for each tower; each of these may be null.
    CBasePositionableObject* m_contextHolder = nullptr;
    CSpriteButton* m_contextButton = nullptr;
    CTextObject* m_contextLabel = nullptr;
    CSpriteButton* m_previousArrow = nullptr;
    CSpriteButton* m_nextArrow = nullptr;
    CSprite* m_shapeIcon = nullptr;
    CTextObject* m_bankBalance = nullptr;
    std::optional<uint32_t> m_shownBalance;

    CSpriteButton* m_unlockButton = nullptr;
    bool m_purchaseFinished = true;
    float m_purchaseTimer = 0.0f;
};
