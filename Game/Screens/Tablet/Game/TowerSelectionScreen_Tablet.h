#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Events/GameEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/UI/Hud/TowerSelectionButtons.h"
#include "Game/Screens/Generic/Game/TowerSelectionScreenBase.h"

#include <set>

class CGameHudScreen_Tablet;
struct STowerInfo;

// The towers for sale, on the side bar: two columns that scroll as one, under a row that stays. Dragging a tower out,
// or with the mouse scheme clicking it, opens the placement overlay; its icon is away until that is done.
class CTowerSelectionScreen_Tablet : public CTowerSelectionScreen_Base,
                                     public CDynamicScrollerDelegate,
                                     public IButtonDelegate,
                                     private CObservers<CTowerPlacementDone, CTowerUnlockedEvent>
{
public:
    using CTowerSelectionScreen_Base::CTowerSelectionScreen_Base;

    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void BackButtonPressed() override { DeliverBackPress(); }
    CVec2 GetFirstTowerButtonPosition() override;

    void ItemSelected(CDynamicScroller* list, int index) override;
    void ItemDragged(CDynamicScroller* list, int index) override;
    void ItemTouched(CDynamicScroller* list, int index) override;
    void ItemShortcutPressed(CDynamicScroller* list, int index) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    // Null when the bar does not offer the type.
    CTowerSelectionButtons* FindButton(uint64_t towerType) const;
    eTowerButtonState GetTowerAvailability(const CTowerSelectionButtons* button) const;
    bool CanAffordTower(uint64_t type) const;
    bool IsTowerUnlocked(const STowerInfo& info) const;
    int32_t GetTowerPrice(uint64_t type) const; // -1 without a definition

private:
    enum eList
    {
        LEFT_COLUMN,
        RIGHT_COLUMN,
        LEFT_FIXED,
        RIGHT_FIXED
    };

    void HandleEvent(const CTowerPlacementDone& event) override;
    void HandleEvent(const CTowerUnlockedEvent& event) override;

    void CreateLists();
    void FillColumns();
    void AddUnlockedTowers();
    void RefreshTowerButtons();
    void SyncColumns(const SGameTime& time);
    void Page(int rows);
    // False while the overlay is still opening, or closing.
    bool CancelPlacement();
    void BeginTowerPlacement(CTowerSelectionButtons& button);
    void UpdateHover();
    void PrepareTooltip(const CTowerSelectionButtons& button);
    void FillTooltip(const CTowerSelectionButtons& button);
    bool IsDebugSwitchOn(const std::string& name) const;

    CGameHudScreen_Tablet* m_hud = nullptr;
    OwnedTree<> m_root;                          // at the top of the side bar's middle line; owns all nodes
    CBasePositionableObject* m_window = nullptr; // through which the columns are seen
    CBasePositionableObject* m_shelves = nullptr;
    CSpriteButton* m_infoButton = nullptr;
    CSpriteButton* m_pageUp = nullptr;
    CSpriteButton* m_pageDown = nullptr;

    CTrackedPointer<CTowerSelectionButtons> m_currentButton; // last pressed or hovered
    CTrackedPointer<CTowerSelectionButtons> m_describedButton;
    bool m_describing = false; // the tooltip is this bar's
    bool m_placing = false;
    float m_placingTime = 0.0f;
    uint32_t m_lastInputFrame = 0;
    std::set<uint64_t> m_awaitedTowers; // hidden ones that are about to be unlocked
};
