#include "Game/Screens/Tablet/Game/AbilitiesSelectionScreen_Tablet.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerLimits.h"
#include "Game/Objects/UI/Hud/AbilitySelectionButton.h"
#include "Game/Objects/UI/Hud/TowerSelectionButtons.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/ManualWeaponManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Game/Overlays/TowerPlacementScreen.h"
#include "Game/Screens/Generic/ItemList.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/HudParts.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textLowerBarTitle = 213;
constexpr int32_t c_textLowerBarInfoTitle = 80;
constexpr int32_t c_textLowerBarInfoTouch = 81;
constexpr int32_t c_textLowerBarInfoMouse = 3046;

const std::string c_iconListFolder = "Assets/JSON/ScreenDefinitions/AbilitySelectionScreen/";
const std::string c_questionName = "GenericConfirmationScreen";

// From the bar's top left corner.
constexpr CVec2 c_lowerTitlePlace = {35.0f, 18.0f};
constexpr float c_lowerTitleWidth = 60.0f;
constexpr CVec2 c_lowerInfoPlace = {74.0f, 18.0f};
constexpr CVec2 c_agentsPlace = {220.0f, 44.0f};
constexpr CVec2 c_abilitiesPlace = {222.0f, -15.0f};
constexpr float c_itemSpacing = 1.1f;   // of the box
constexpr float c_plateOverlap = 1.04f; // its cell has a clear margin
constexpr float c_listArrowGap = 13.0f;

constexpr int c_agentsAPage = 10;
constexpr int c_abilitiesAPage = 14;
constexpr int c_abilitiesWithoutArrows = 15;
constexpr int c_abilityKeys = 9;
constexpr float c_offsetTolerance = 0.0001f;

constexpr CVec2 c_offTheTrack = {-100.0f, -100.0f};

// Both lists rest with whole items in view.
bool HasEarlierItems(const CDynamicScroller& list, int page)
{
    return list.GetScrollOffset() < 0.5f * static_cast<float>(1 - page) - c_offsetTolerance;
}

bool HasLaterItems(const CDynamicScroller& list, int page)
{
    return list.GetScrollOffset() > 0.5f * static_cast<float>(1 + page - 2 * list.GetItemCount()) + c_offsetTolerance;
}

void ScrollBy(CDynamicScroller& list, int items)
{
    list.SetScrollOffset(list.GetScrollOffset() + static_cast<float>(items));
}

} // namespace

// Building

CAbilitiesSelectionScreen_Tablet::CAbilitiesSelectionScreen_Tablet(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("AbilitiesSelectionScreen", systems)
{
}

void CAbilitiesSelectionScreen_Tablet::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    UseHudAssets(*this);
    const auto& bar = dynamic_cast<const STowerSelectionData&>(*data);
    m_gameScreen = bar.gameScreen;
    m_hud = bar.hud;
    LoadAbilityIcons();
    LoadAgentIcons();

    m_bar.reset(new CSprite(GetHudCell(*this, "lower_hud_bg_01"), false, bar.hud->GetInset(), 0.0f));
    m_bar->SetAlignment(SA_LEFT, SA_TOP);
    m_bar->SetY(GetLayoutSize().y - m_bar->GetHeight());
    CreateAbilitiesList();
    if (m_gameScreen->m_packet.mode != eGameMode::Sandbox)
        CreateAgentsList();
    SubscribeAll(eventManager);
    Process(SGameTime());
}

void CAbilitiesSelectionScreen_Tablet::Uninit()
{
    UnsubscribeAll();
    CPlimbsBaseScreen::Uninit();
    m_bar.reset();
}

void CAbilitiesSelectionScreen_Tablet::LoadAbilityIcons()
{
    const CWeaponFactory& factory = *m_gameSystems->GetWeaponFactory(0);
    ReadItemList(fileIO, c_iconListFolder + "AbilityIcons.json",
                 [&](const JSON_PropertyReader& item)
                 {
                     uint64_t type = 0;
                     std::string icon;
                     item.GetFlags(type, &factory, CWeaponFactory::CATEGORY_WEAPON_TYPE, "Type");
                     item.GetValue(icon, "Icon");
                     m_abilityIcons[type] = GetHudCell(*this, icon);
                 });
}

void CAbilitiesSelectionScreen_Tablet::LoadAgentIcons()
{
    ReadItemList(fileIO, c_iconListFolder + "AgentIcons.json",
                 [&](const JSON_PropertyReader& item)
                 {
                     uint64_t type = 0;
                     SAgentIcon agent;
                     item.GetFlags(type, m_gameSystems->towerFactory, CTowerFactory::CATEGORY_TOWER_TYPE, "Type");
                     item.GetValue(agent.icon, "Icon");
                     item.TryGetValue(agent.autoPlace, "AutoPlace");
                     if (type != TOWER_NONE)
                         m_agentIcons[type] = agent;
                 });
}

CDynamicScroller* CAbilitiesSelectionScreen_Tablet::CreateList(CVec2 place, CVec2 itemSize, int length)
{
    const CVec2 pitch = itemSize * c_itemSpacing;
    auto* const list =
        AddNode<CDynamicScroller>(*m_bar, *this, place.x, place.y, pitch.x * static_cast<float>(length), pitch.y);
    list->step = {pitch.x, 0.0f};
    list->itemLength = list->wheelStep = pitch.x;
    list->SetLimits(CDynamicScroller::LIMIT_VIEW, 0.5f, 0.0f);
    list->AddDelegate(this);
    return list;
}

void CAbilitiesSelectionScreen_Tablet::CreateAbilitiesList()
{
    const SSpriteInfo& box = *GetHudCell(*this, "abilities_thumb_box");
    m_abilities = CreateList(c_abilitiesPlace, {box.spriteWidth, box.spriteHeight}, c_abilitiesAPage);
    const CVec2 toArrow = {m_abilities->GetHalfWidth() + c_listArrowGap, 0.0f};
    m_abilityLeft = AddHudButton(*this, *m_bar, "AbilityLeft", "scroll_arrow_left", this, c_abilitiesPlace - toArrow);
    m_abilityRight =
        AddHudButton(*this, *m_bar, "AbilityRight", "scroll_arrow_right", this, c_abilitiesPlace + toArrow);
}

void CAbilitiesSelectionScreen_Tablet::CreateAgentsList()
{
    const SSpriteInfo& box = *GetHudCell(*this, "tower_thumbs_box");
    m_agents = CreateList(c_agentsPlace, {box.spriteWidth, box.spriteHeight}, c_agentsAPage);
    m_agents->sideDragDetection = true;

    CBasePositionableObject& furniture = *(m_agentFurniture = AddNode<CBasePositionableObject>(*m_bar));
    AddHudSprite(*this, furniture, "agents_tray", c_agentsPlace);
    AddHudButton(*this, furniture, "Info", "info_button", this, c_lowerInfoPlace);
    const CVec2 toArrow = {m_agents->GetHalfWidth() + c_listArrowGap, 0.0f};
    m_agentLeft = AddHudButton(*this, furniture, "AgentPgLeft", "scroll_up_arrow", this, c_agentsPlace - toArrow);
    m_agentRight = AddHudButton(*this, furniture, "AgentPgRight", "scroll_down_arrow", this, c_agentsPlace + toArrow);
    m_agentLeft->SetAngle(-90.0f);
    m_agentRight->SetAngle(-90.0f);
    CTextObject* title;
    SetupFontObject(&title, &furniture, fontManager->GetFont("oetztype_24_black_stroke"), c_lowerTitlePlace, SA_CENTRE,
                    SA_CENTRE, loc->GetText(c_textLowerBarTitle), c_GoldText);
    title->ScaleToFitWidth(c_lowerTitleWidth, 0.0f);
}

// The lists

void CAbilitiesSelectionScreen_Tablet::RebuildAbilityButtons()
{
    m_abilities->DeleteChildren();
    for (auto [type, weapons] : m_gameSystems->manualWeaponManager->ManualWeapons)
    {
        // A tower also announces the abilities in slots that it has yet to switch on.
        std::erase_if(weapons, [](const CWeapon* weapon) { return !weapon->Tower->IsWeaponActive(weapon); });
        const auto icon = m_abilityIcons.find(type);
        if (weapons.empty() || icon == m_abilityIcons.end())
            continue;
        auto* const button = new CAbilitySelectionButton(icon->second, GetHudCell(*this, "ability_plate"), weapons,
                                                         fontManager->GetFont("oetztype_20_black_stroke"));
        button->SetUniformScale(c_plateOverlap * m_abilities->itemLength / button->GetWidth());
        button->shortcutEnabled = m_abilities->GetItemCount() < c_abilityKeys;
        button->shortcut = button->shortcutEnabled ? static_cast<char>('1' + m_abilities->GetItemCount()) : '\0';
        m_abilities->AddItem(button);
    }

    const bool scrolls = m_abilities->GetItemCount() > c_abilitiesWithoutArrows;
    m_abilities->dragScrolling = scrolls;
    m_abilities->SetWidth(m_abilities->itemLength * (scrolls ? c_abilitiesAPage : c_abilitiesWithoutArrows));
    m_abilities->SetScrollOffset(m_abilities->GetScrollOffset());
    for (CSpriteButton* const arrow : {m_abilityLeft, m_abilityRight})
    {
        arrow->SetVisible(scrolls);
        arrow->SetInputDisabled(!scrolls);
    }
}

int64_t CAbilitiesSelectionScreen_Tablet::CountAgents(uint64_t type) const
{
    return int64_t{m_gameSystems->profile->GetTowerInventoryAmount(type)} +
           m_gameSystems->currentGame->GetInventoryAmount(type);
}

void CAbilitiesSelectionScreen_Tablet::RebuildAgentButtons()
{
    int64_t total = 0;
    for (const auto& [type, agent] : m_agentIcons)
        total += CountAgents(type);
    if (std::exchange(m_agentTotal, total) == total)
        return;
    m_agents->DeleteChildren();
    for (const auto& [type, agent] : m_agentIcons)
        if (CountAgents(type) != 0)
            AddAgentButton(type, agent);
    AddAgentButton(TOWER_NONE, {"add_agent_icon", true});
    m_agents->dragScrolling = m_agents->GetItemCount() > c_agentsAPage;
    m_agents->sideDragAngle = m_agents->dragScrolling ? c_barScrollAngle : 0.0f;
    m_agents->SetScrollOffset(m_gameSystems->currentGame->m_agentBarOffset);
}

// For when agents have changed their kind, but not their number.
void CAbilitiesSelectionScreen_Tablet::ResetAgentButtons()
{
    m_agentTotal.reset();
    m_agentsOutdated = true;
}

void CAbilitiesSelectionScreen_Tablet::AddAgentButton(uint64_t type, const SAgentIcon& agent)
{
    auto* const button = new CTowerSelectionButtons(
        type, GetHudCell(*this, agent.icon), GetHudCell(*this, "tower_thumbs_box"),
        type == TOWER_NONE ? "" : m_gameSystems->towerFactory->GetTowerName(type), agent.icon, nullptr, m_gameSystems,
        fontManager->GetFont("oetztype_20_black_stroke"));
    button->autoPlace = agent.autoPlace;
    m_agents->AddItem(button);
}

// The add button sells only where an agent may come.
bool CAbilitiesSelectionScreen_Tablet::IsAgentAllowedHere(uint64_t type) const
{
    if (type != TOWER_NONE)
        return IsTowerAllowedHere(*m_gameSystems, type);
    return std::ranges::any_of(m_agentIcons, [this](const auto& agent) { return IsAgentAllowedHere(agent.first); });
}

void CAbilitiesSelectionScreen_Tablet::SynchroniseTowerIcons()
{
    for (CBaseScrollerItem* const item : m_agents->GetItems())
    {
        auto& button = static_cast<CTowerSelectionButtons&>(*item);
        button.SetState(IsAgentAllowedHere(button.towerType) ? eTowerButtonState::Available
                                                             : eTowerButtonState::NotAllowed);
    }
}

// The frame

void CAbilitiesSelectionScreen_Tablet::Process(const SGameTime& time)
{
    if (std::exchange(m_abilitiesOutdated, false))
        RebuildAbilityButtons();
    m_abilities->Process(time);
    if (m_abilities->dragScrolling)
    {
        ShowPageArrow(*m_abilityLeft, HasEarlierItems(*m_abilities, c_abilitiesAPage));
        ShowPageArrow(*m_abilityRight, HasLaterItems(*m_abilities, c_abilitiesAPage));
    }
    if (m_agents)
        ProcessAgents(time);
}

void CAbilitiesSelectionScreen_Tablet::ProcessAgents(const SGameTime& time)
{
    m_agentsPause -= time.frameTime;
    if (std::exchange(m_agentsOutdated, false))
        RebuildAgentButtons();
    m_agents->Process(time);
    ShowPageArrow(*m_agentLeft, HasEarlierItems(*m_agents, c_agentsAPage));
    ShowPageArrow(*m_agentRight, HasLaterItems(*m_agents, c_agentsAPage));
    m_gameSystems->currentGame->m_agentBarOffset = m_agents->GetScrollOffset();
    SynchroniseTowerIcons();
}

void CAbilitiesSelectionScreen_Tablet::Draw()
{
    m_bar->Draw(false);
    m_abilityLeft->Draw(true);
    m_abilityRight->Draw(true);
    {
        std::optional<CClipToNode> clip;
        if (m_abilities->dragScrolling)
            clip.emplace(*m_abilities);
        m_abilities->Draw(true);
    }
    if (!m_agents)
        return;
    m_agentFurniture->Draw(true);
    const CClipToNode clip(*m_agents);
    m_agents->Draw(true);
    DrawButtonOverlays(*m_agents);
}

// Input

void CAbilitiesSelectionScreen_Tablet::ProcessInput(const SGameTime& time)
{
    if (screenManager->FindChildByName(c_questionName))
        return;
    m_abilities->ProcessInput(time);
    m_abilityLeft->ProcessInput(time);
    m_abilityRight->ProcessInput(time);
    if (!m_agents)
        return;
    const bool panelOpen = GetParent()->FindChildByName(c_upgradePanelName) != nullptr;
    if (panelOpen && GetPointerPlace(*input).y > m_bar->GetY())
        m_agentsPause = c_doubleClickSeconds; // the second click on "Sell" is not for the agent under it
    if (panelOpen || m_agentsPause > 0.0f)
        return;
    PassInputToButtons(m_agentFurniture, time);
    m_agents->ProcessInput(time);
}

void CAbilitiesSelectionScreen_Tablet::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (button == m_abilityLeft || button == m_abilityRight)
    {
        ScrollBy(*m_abilities, button == m_abilityLeft ? c_abilitiesAPage : -c_abilitiesAPage);
        input->Reset(); // the track lies under these
    }
    else if (button == m_agentLeft || button == m_agentRight)
        ScrollBy(*m_agents, button == m_agentLeft ? c_agentsAPage : -c_agentsAPage);
    else if (button->GetName() == "Info")
        ShowAbilitiesInfo();
    else if (button->GetName() == "ConfirmYes")
        ResetAgentButtons();
}

void CAbilitiesSelectionScreen_Tablet::ShowAbilitiesInfo()
{
    SInfoBoxPopUpData box;
    box.titleTextId = c_textLowerBarInfoTitle;
    box.bodyTextId = input->GetPointer(0).kind == CInput::c_mouse ? c_textLowerBarInfoMouse : c_textLowerBarInfoTouch;
    OpenInFront(*this, m_gameSystems, "InfoBoxPopUp", &box);
    m_gameScreen->Pause(false);
    AddFlags(SCREEN_BLOCKS_INPUT); // the box keeps clicks and keys from the bar only, and no round may start now
    input->Reset();
}

void CAbilitiesSelectionScreen_Tablet::ScreenClosed(SScreenClosed)
{
    ClearFlags(SCREEN_BLOCKS_INPUT);
    m_gameScreen->Unpause();
}

void CAbilitiesSelectionScreen_Tablet::ItemSelected(CDynamicScroller* list, int index)
{
    if (list == m_agents)
        UseAgent(static_cast<CTowerSelectionButtons&>(*list->GetItem(index)));
    else if (IsReadyAbilityAt(input->GetPointer(0).end))
        UseAbility(index);
}

// The list finds the nearest item, also for a point on the track beside the last.
bool CAbilitiesSelectionScreen_Tablet::IsReadyAbilityAt(CVec2 point) const
{
    const int index = m_abilities->NearestItemAt(point.x, point.y);
    return index >= 0 && IsReady(index) &&
           std::abs(point.x - m_abilities->GetItem(index)->GetAbsolutePosition().x) <= m_abilities->itemLength * 0.5f;
}

bool CAbilitiesSelectionScreen_Tablet::IsReady(int ability) const
{
    return m_gameSystems->roundManager->running &&
           static_cast<CAbilitySelectionButton&>(*m_abilities->GetItem(ability)).GetReadyCount() != 0;
}

// In Sandbox games the numbers send Plimbs.
void CAbilitiesSelectionScreen_Tablet::ItemShortcutPressed(CDynamicScroller*, int index)
{
    if (m_gameScreen->m_packet.mode != eGameMode::Sandbox)
        UseAbility(index);
}

void CAbilitiesSelectionScreen_Tablet::ItemDragged(CDynamicScroller* list, int index)
{
    if (list != m_agents || index < 0 || m_gameSystems->profile->UsesMouseScheme())
        return;
    const auto& button = static_cast<CTowerSelectionButtons&>(*list->GetItem(index));
    if (button.GetState() == eTowerButtonState::Available && !button.autoPlace)
        BeginAgentPlacement(button.towerType);
}

void CAbilitiesSelectionScreen_Tablet::UseAbility(int index)
{
    if (!IsReady(index))
        return;
    if (static_cast<CAbilitySelectionButton&>(*m_abilities->GetItem(index)).UseAbility())
        PlayTap();
    input->Reset();
}

void CAbilitiesSelectionScreen_Tablet::UseAgent(const CTowerSelectionButtons& button)
{
    if (button.GetState() != eTowerButtonState::Available)
        return;
    if (button.towerType == TOWER_NONE)
    {
        PlayTap();
        const SSpecialAgentScreenData shop;
        OpenInFront(*screenManager, m_gameSystems, "SpecialAgentPopup", &shop);
    }
    else if (button.autoPlace && m_gameSystems->roundManager->running)
    {
        STowerPlacementData placement;
        placement.towerName = m_gameSystems->towerFactory->GetTypeName(button.towerType);
        placement.position = c_offTheTrack;
        placement.placeImmediately = true;
        m_gameScreen->OpenOverlay(c_placementOverlayName, &placement);
        m_agentsPause = c_doubleClickSeconds;
    }
    else if (!button.autoPlace && m_gameSystems->profile->UsesMouseScheme())
        BeginAgentPlacement(button.towerType);
    else if (!button.autoPlace)
        m_hud->AskForDrag(button);
}

void CAbilitiesSelectionScreen_Tablet::BeginAgentPlacement(uint64_t type)
{
    CTowerPlacementScreen::GiveWay(*m_gameScreen);
    STowerPlacementData placement;
    placement.towerName = m_gameSystems->towerFactory->GetTypeName(type);
    placement.position = GetPointerPlace(*input);
    auto* const overlay =
        dynamic_cast<CTowerPlacementScreen*>(m_gameScreen->OpenOverlay(c_placementOverlayName, &placement));
    if (!overlay)
        return;
    // The two left corners of the track.
    overlay->m_blockedAreas.emplace_back(0.0f, 60.0f, m_bar->GetY() - 50.0f, m_bar->GetY());
    overlay->m_blockedAreas.emplace_back(0.0f, 50.0f, 0.0f, 40.0f);
}
