#pragma once

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Framework/Graphics/Widgets/DynamicScroller.h"
#include "Game/Events/GameEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <map>
#include <optional>

class CGameHudScreen_Tablet;
class CGameScreen;
class CTowerSelectionButtons;
struct SSpriteInfo;

// The lower bar. The agents that the player owns stand on it, followed by a button that leads to their shop; the
// towers' abilities float above it, where the upgrade panel leaves them free.
//
// Using an ability can send the very events that change the list it stands in, so the lists are only marked as outdated
// and are built anew in the next update.
class CAbilitiesSelectionScreen_Tablet
    : public CPlimbsBaseScreen,
      public IButtonDelegate,
      public CDynamicScrollerDelegate,
      private CObservers<CTowerAddedManualWeaponEvent, CTowerRemovedEvent, CTowerRemovedManualWeaponEvent,
                         CTowerSpawnedEvent, CTowerPurchaseAgentEvent, CTowerLeveledUpEvent, CSpecialsLoadedEvent>
{
public:
    explicit CAbilitiesSelectionScreen_Tablet(CGameSystemPointers* systems);

    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void BackButtonPressed() override { DeliverBackPress(); }
    void ScreenClosed(SScreenClosed closed) override; // the information about the bar

    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
    void ItemSelected(CDynamicScroller* list, int index) override;
    void ItemDragged(CDynamicScroller* list, int index) override;
    void ItemShortcutPressed(CDynamicScroller* list, int index) override;

    const CDynamicScroller& GetAbilities() const { return *m_abilities; }
    // Whether a click there would use an ability.
    bool IsReadyAbilityAt(CVec2 point) const;

private:
    struct SAgentIcon
    {
        std::string icon;
        bool autoPlace = false;
    };

    void HandleEvent(const CTowerAddedManualWeaponEvent&) override { m_abilitiesOutdated = m_agentsOutdated = true; }
    void HandleEvent(const CTowerRemovedEvent&) override { m_abilitiesOutdated = true; }
    void HandleEvent(const CTowerRemovedManualWeaponEvent&) override { m_abilitiesOutdated = true; }
    void HandleEvent(const CTowerSpawnedEvent&) override { m_agentsOutdated = true; }
    void HandleEvent(const CTowerPurchaseAgentEvent&) override { m_agentsOutdated = true; }
    void HandleEvent(const CTowerLeveledUpEvent&) override { ResetAgentButtons(); }
    void HandleEvent(const CSpecialsLoadedEvent&) override { ResetAgentButtons(); }

    void LoadAbilityIcons();
    void LoadAgentIcons();
    CDynamicScroller* CreateList(CVec2 place, CVec2 itemSize, int length);
    void CreateAbilitiesList();
    void CreateAgentsList();
    void RebuildAbilityButtons();
    void RebuildAgentButtons();
    void ResetAgentButtons();
    int64_t CountAgents(uint64_t type) const;
    void AddAgentButton(uint64_t type, const SAgentIcon& agent);
    void ProcessAgents(const SGameTime& time);
    bool IsAgentAllowedHere(uint64_t type) const;
    void SynchroniseTowerIcons();
    bool IsReady(int ability) const;
    void UseAbility(int index);
    void UseAgent(const CTowerSelectionButtons& button);
    void BeginAgentPlacement(uint64_t type);
    void ShowAbilitiesInfo();

    CGameScreen* m_gameScreen = nullptr;
    CGameHudScreen_Tablet* m_hud = nullptr;
    std::map<uint64_t, SSpriteInfo*> m_abilityIcons; // by weapon type
    std::map<uint64_t, SAgentIcon> m_agentIcons;     // by tower type

    OwnedTree<CSprite> m_bar; // owns all nodes; its origin is its top left corner
    CDynamicScroller* m_abilities = nullptr;
    CSpriteButton* m_abilityLeft = nullptr;
    CSpriteButton* m_abilityRight = nullptr;
    CBasePositionableObject* m_agentFurniture = nullptr; // title, tray and buttons
    CDynamicScroller* m_agents = nullptr;
    CSpriteButton* m_agentLeft = nullptr;
    CSpriteButton* m_agentRight = nullptr;

    float m_agentsPause = 0.0f;          // seconds in which they take no clicks
    std::optional<int64_t> m_agentTotal; // of the list as it stands
    bool m_abilitiesOutdated = true;
    bool m_agentsOutdated = true;
};
