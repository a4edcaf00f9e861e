#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/BaseApplication/VideoCaptureInterface.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Widgets/Spinner.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/UI/Hud/BossAbilitiesContainer.h"
#include "Game/Objects/UI/Hud/BouncyArrow.h"
#include "Game/Objects/UI/Hud/CoopAllyInfoSlider.h"
#include "Game/Objects/UI/Hud/SideDisplay.h"
#include "Game/Objects/UI/Hud/Tooltip.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Game/TowerSelectionScreenBase.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Game/Screens/Tablet/Game/AbilitiesSelectionScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/HudParts.h"

#include <algorithm>

namespace
{

constexpr float c_seamWidth = 6.0f; // under the side bar's edge, on a wide layout
constexpr CRGBA c_seamColour(0xFF0E1C22);

constexpr float c_poleOnSideBar = 3.5f;
constexpr float c_roundButtonsAboveBottom = 27.0f;
constexpr float c_roundButtonsGap = 2.0f;
constexpr float c_waitingStepSeconds = 0.05f;
constexpr float c_waitingStepDegrees = 30.0f;
constexpr float c_waitingScale = 0.9f;
constexpr uint64_t c_pulsesBelowRank = 3;              // by then the player knows the button
constexpr CVec2 c_recordButtonPlace = {-92.0f, 20.0f}; // from the top right corner
constexpr float c_recordHitScale = 1.25f;
constexpr float c_sandboxArrowSeconds = 15.0f;

constexpr float c_allyPanelInset = 45.0f; // of its middle, from the right edge
constexpr float c_allyPanelSlide = -82.0f;
constexpr float c_recordButtonGap = 5.0f; // to the ally panel

constexpr CVec2 c_bossBarPlace = {250.0f, 20.0f};
constexpr CVec2 c_bossAbilitiesPlace = {420.0f, 20.0f};
constexpr float c_bossAbilitiesBelowRecord = 70.0f;
constexpr float c_bossDisplaysHiddenY = -50.0f;

constexpr float c_tooltipInset = 10.0f; // from the edges of the track
constexpr CRGBA c_tooltipBorderColour(0x031422);
constexpr CRGBA c_tooltipBodyColour(0x094266);
constexpr float c_tooltipBorderWidth = 1.5f;
constexpr float c_dragCaptionSeconds = 2.5f;

constexpr float c_magnetRange = 100.0f;
constexpr float c_magnetSpeed = 600.0f;

// These write their instructions where cash, lives and a boss's health stand.
const std::string c_purseHiders[] = {"ManualTargetScreen", "AircraftPathScreen", "InGameTowerSelectionScreen"};

const std::vector<SEntryMarker>& GetEntrances(const CMap& map, const SGameScreenPacket& packet)
{
    if (packet.reverse)
        return packet.fastTrack ? map.GetFTReverseEntryMarkers() : map.GetReverseEntryMarkers();
    return packet.fastTrack ? map.GetFTEntryMarkers() : map.GetEntryMarkers();
}

void TellPartnerOfCollection(const CBaseTower& tower, CVec2 point, CLegacyNetworkQueue* queue)
{
    SOpponentCollectedCollectable collected;
    collected.ObjectID = tower.UniqueId;
    collected.X = point.x - tower.GetX();
    collected.Y = point.y - tower.GetY();
    collected.IsAircraft = tower.IsAircraft;
    SendNetworkEvent(collected, queue);
}

} // namespace

// Building

void CGameHudScreen_Tablet::Init(const IScreenData* data)
{
    CGameHudScreen_Base::Init(data);
    UseHudAssets(*this);
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "shared_sheet");
    const auto& hudData = dynamic_cast<const SGameHudData&>(*data);
    m_gameScreen = hudData.gameScreen;
    m_packet = *hudData.packet;

    m_area.reset(new CBasePositionableObject);
    m_area->SetX(GetInset());
    m_area->SetWH(GetLayoutSize().x - 2.0f * GetInset(), GetLayoutSize().y);
    for (CBasePositionableObject** const layer : {&m_trackLayer, &m_sideLayer, &m_purseLayer, &m_frontLayer})
        *layer = AddNode<CBasePositionableObject>(*m_area);

    if (m_packet.coop)
        CreateSideDisplay();
    CreateBackgrounds();
    if (IsSandbox())
        CreateSandboxPurse();
    else
    {
        CreatePurse();
        CreateInfoPanel();
        CreateExperienceBar();
    }
    CreateRoundButtons();
    if (videoCapture && videoCapture->IsAvailable())
        CreateRecordButton();
    if (hudData.beforeFirstRound)
        CreateEntranceArrows();
    if (IsBossFight())
        CreateBossDisplays();
    CreateTooltip();
    if (m_packet.coop)
        CreateAllyPanel();
    OpenBars();
    UpdateHudTexts();
    SubscribeAll(eventManager);
}

void CGameHudScreen_Tablet::Uninit()
{
    UnsubscribeAll();
    CGameHudScreen_Base::Uninit();
    m_entranceArrows.clear();
    m_bossHealthBar = nullptr;
    m_bossAbilities = nullptr;
    m_allyPanel = nullptr;
    m_area.reset();
    m_pulse = TransitionSlot();
}

void CGameHudScreen_Tablet::Activate()
{
    CGameHudScreen_Base::Activate();
    if (m_bossHealthBar && m_gameSystems->bossManager->showDisplaysAtStart)
        ShowBossDisplays();
    if (!IsSandbox()) // where no round will take them away
        return;
    for (CBouncyArrow* const arrow : m_entranceArrows)
    {
        arrow->elapsed = 0.0f;
        arrow->lifetime = c_sandboxArrowSeconds;
    }
}

float CGameHudScreen_Tablet::GetInset() const
{
    return std::max(0.0f, m_gameScreen->m_mapOffset.x);
}

// Every touch of it is kept from the track.
CSpriteButton* CGameHudScreen_Tablet::CreateButton(CBasePositionableObject& parent, const std::string& name,
                                                   const char* cell)
{
    CSpriteButton* const button = AddHudButton(*this, parent, name, cell, this);
    button->AddDelegate({c_anyPointer, BE_PRESS | BE_RELEASE_INSIDE | BE_MOVE_INSIDE | BE_DRAG_OUT, this});
    return button;
}

void CGameHudScreen_Tablet::CreateSideDisplay()
{
    const CVec2 centre = m_gameScreen->GetPlayerArea(m_gameScreen->GetLocalPlayer()).GetCentre();
    AddNode<CSideDisplay>(*m_trackLayer, m_gameSystems)
        ->SetXY(RoundHalfUp(centre.x - GetInset()), RoundHalfUp(centre.y));
}

// It slides out from under the side bar, and is wider than that: in a wide window it must not show on the other side.
void CGameHudScreen_Tablet::CreateAllyPanel()
{
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_24");
    auto* const window = AddNode<PWAR::CScissorObject>(*m_trackLayer);
    window->SetWH(m_area->GetWidth(), m_area->GetHeight());
    window->SetXY(window->GetHalfWidth(), window->GetHalfHeight());
    m_allyPanel = AddNode<CCoopAllyInfoSlider>(*window, c_allyPanelSlide, m_gameSystems);
    m_allyPanel->SetXY(
        CVec2(RoundHalfUp(m_area->GetWidth() - c_allyPanelInset), RoundHalfUp(m_allyPanel->GetHalfHeight())) -
        window->GetXY());
}

void CGameHudScreen_Tablet::CreateBackgrounds()
{
    const CVec2 size = m_area->GetScaledWH();
    const bool wide = GetLayoutSize().x / GetLayoutSize().y > c_wideLayoutAspect;
    float x = 0.0f;
    const auto addLowerPiece = [&](const char* cell)
    {
        CSprite* const piece = AddHudSprite(*this, *m_trackLayer, cell, {x, size.y});
        piece->SetAlignment(SA_LEFT, SA_BOTTOM);
        x += piece->GetWidth();
        return piece->GetHeight();
    };
    const float lowerHeight = addLowerPiece("lower_hud_bg_01");
    addLowerPiece("lower_hud_bg_02");

    const float sideLeft = size.x - GetHudCell(*this, "side_hud_bg_01")->spriteWidth;
    if (wide)
    {
        addLowerPiece("lower_hud_bg_03");
        auto* const seam = AddNode<CColouredQuad>(*m_sideLayer, sideLeft, 0.0f, c_seamWidth, size.y - lowerHeight);
        seam->SetVerticalAlignment(SA_TOP);
        seam->SetColour(c_seamColour);
    }
    AddHudSprite(*this, *m_sideLayer, "side_hud_bg_01", {sideLeft, 0.0f})->SetAlignment(SA_LEFT, SA_TOP);
    AddHudSprite(*this, *m_sideLayer, "side_hud_bg_02", {sideLeft, 0.0f})->SetAlignment(SA_RIGHT, SA_TOP);
}

void CGameHudScreen_Tablet::OpenBars()
{
    STowerSelectionData bar;
    bar.gameScreen = m_gameScreen;
    bar.hud = this;
    OpenInFront(*this, m_gameSystems, "TowerSelectionScreen", &bar);
    OpenInFront(*this, m_gameSystems, "AbilitiesSelectionScreen", &bar);
    AddFlags(SCREEN_BLOCKS_INPUT);
    const SPlimbSpawningData spawner;
    if (IsSandbox())
        OpenInFront(*this, m_gameSystems, "PlimbSpawningScreen", &spawner);
}

void CGameHudScreen_Tablet::CreateRoundButtons()
{
    const float middle = m_area->GetWidth() -
                         (GetHudCell(*this, "side_hud_bg_01")->spriteWidth - c_poleOnSideBar) * 0.5f +
                         c_roundButtonsGap * 0.5f;
    const float bottom = m_area->GetHeight() - c_roundButtonsAboveBottom;
    CSpriteButton* const pause = CreateButton(*m_frontLayer, "Pause", "pause_icon");
    pause->SetXY(middle + pause->GetHalfWidth(), bottom - pause->GetHalfHeight());

    m_startHolder = AddNode<CBasePositionableObject>(*m_frontLayer);
    m_startButton = CreateButton(*m_startHolder, "StartRound", "play_icon");
    m_startHolder->SetXY(middle - c_roundButtonsGap - m_startButton->GetHalfWidth(),
                         bottom - m_startButton->GetHalfHeight());
    if (!IsBetweenRounds())
        ShowSpeed(m_gameScreen->m_gameSpeed > 1.0f);

    m_waitingSpinner = AddNode<CSpinner>(*m_startButton, c_waitingStepSeconds, c_waitingStepDegrees,
                                         GetHudCell(*this, "building_animation"));
    m_waitingSpinner->SetScale(c_waitingScale, c_waitingScale);
    m_waitingSpinner->SetVisible(false);

    m_pulse = TransitionSlot(transitions);
    m_pulse.AddSegment(1.0f, 1.2f, 0.1f, TRANSITION_QUAD_IN);
    m_pulse.AddSegment(1.2f, 1.0f, 0.15f, TRANSITION_QUAD_OUT);
    m_pulse.AddSegment(1.0f, 1.0f, 1.0f, TRANSITION_LINEAR);
    m_pulse.SetLooping();
}

void CGameHudScreen_Tablet::CreateRecordButton()
{
    m_recordButton = CreateButton(*m_frontLayer, "Record", "camera_icon");
    m_recordButton->SetXY(c_recordButtonPlace + CVec2(m_area->GetWidth(), 0.0f));
    m_recordButton->SetHitScale({c_recordHitScale, c_recordHitScale});
    m_recordingAnimation = AddNode<CCompoundSprite>(
        *m_frontLayer, m_recordButton->GetXY(),
        textureManager->LoadCompound("Assets/JSON/HUD/", "camera_icon_recording.json", true), nullptr);
    m_recordingAnimation->SetAnimationTime(0.0f);
    m_recordingAnimation->SetVisible(false);
}

void CGameHudScreen_Tablet::CreateEntranceArrows()
{
    const CMap& map = *m_gameScreen->m_map;
    for (const SEntryMarker& marker : GetEntrances(map, m_packet))
    {
        auto* const arrow = AddNode<CBouncyArrow>(*m_trackLayer, GetHudCell(*this, "direction_arrow"), transitions);
        arrow->SetXY(map.ClampToPlayArea({marker.x, marker.y}) - m_area->GetXY());
        arrow->SetAngle(marker.value);
        m_entranceArrows.push_back(arrow);
    }
}

void CGameHudScreen_Tablet::CreateTooltip()
{
    const SPlayArea& track = m_gameScreen->m_map->GetPlayArea();
    m_tooltip = AddNode<CTooltip>(*m_frontLayer, m_gameSystems);
    m_tooltip->clampEnabled = true;
    m_tooltip->clampMinX = track.minX - GetInset() + c_tooltipInset;
    m_tooltip->clampMaxX = track.maxX - GetInset() - c_tooltipInset;
    m_tooltip->clampMinY = track.minY + c_tooltipInset;
    m_tooltip->clampMaxY = track.maxY - c_tooltipInset;
    m_tooltip->borderWidth = c_tooltipBorderWidth;
    m_tooltip->borderQuad->SetColour(c_tooltipBorderColour);
    m_tooltip->bodyQuad->SetColour(c_tooltipBodyColour);
    SetupFontObject(&m_dragCaption, m_frontLayer, fontManager->GetFont("oetztype_20_black_stroke"), {}, SA_CENTRE,
                    SA_CENTRE, loc->GetText("LOC_PLACING_BY_DRAG"), c_White);
    m_dragCaption->SetVisible(false);
}

void CGameHudScreen_Tablet::CreateBossDisplays()
{
    m_bossHealthBar = AddNode<CBossHealthBar>(*m_purseLayer, m_gameSystems, c_bossBarPlace,
                                              CVec2(c_bossBarPlace.x, c_bossDisplaysHiddenY), "",
                                              static_cast<uint32_t>(m_packet.bossType));
    CBaseTower* const dummyTower = m_gameScreen->GetDummyTower();
    if (!dummyTower || !m_gameSystems->bossManager->abilitiesEnabled)
        return;
    const CVec2 place(c_bossAbilitiesPlace.x, m_recordButton ? c_bossAbilitiesBelowRecord : c_bossAbilitiesPlace.y);
    m_bossAbilities = AddNode<CBossAbilitiesContainer>(*m_frontLayer, m_gameSystems, &m_bossButtons, *dummyTower, place,
                                                       CVec2(place.x, c_bossDisplaysHiddenY));
}

// The frame

void CGameHudScreen_Tablet::Process(const SGameTime& time)
{
    UpdateHudTexts();
    m_waitingSpinner->Process(time);
    ProcessEntranceArrows(time);
    ProcessTooltip(time);
    if (m_experienceTooltip)
        ProcessExperienceTooltip(time);
    const bool pulses = m_pulse.IsRunning() && !m_gameSystems->towerManager->GetObjects().empty();
    m_startHolder->SetUniformScale(pulses ? m_pulse.GetValue() : 1.0f);
    if (m_allyPanel)
        m_allyPanel->Process(time);
    if (m_recordButton)
        ProcessRecording(time);
    if (m_bossHealthBar)
        ProcessBossDisplays(time);
}

void CGameHudScreen_Tablet::ProcessTooltip(const SGameTime& time)
{
    m_dragCaptionTime = input->IsPointerState(0, CInput::POINTER_BEGAN) ? 0.0f : m_dragCaptionTime - time.frameTime;
    m_dragCaption->SetVisible(m_dragCaptionTime > 0.0f);
    if (m_tooltipRequested && !m_dragCaption->IsVisible())
        m_tooltip->Show();
    else
        m_tooltip->Hide();
    m_tooltip->Process(time);
}

void CGameHudScreen_Tablet::AskForDrag(const CBasePositionableObject& button)
{
    const CVec2 room = {m_dragCaption->GetHalfWidth(), m_dragCaption->GetHalfHeight()};
    const CVec2 place = button.GetAbsolutePosition() - m_area->GetXY();
    m_dragCaption->SetXY(std::clamp(place.x, m_tooltip->clampMinX + room.x, m_tooltip->clampMaxX - room.x),
                         std::clamp(place.y, m_tooltip->clampMinY + room.y, m_tooltip->clampMaxY - room.y));
    m_dragCaptionTime = c_dragCaptionSeconds;
}

void CGameHudScreen_Tablet::ProcessBossDisplays(const SGameTime& time)
{
    const CPlimb* const boss = m_gameScreen->GetBoss();
    m_bossHealthBar->Process(time);
    m_bossHealthBar->UpdateHealth(boss ? Ratio(boss->health, m_bossFullHealth, 0.0f) : 0.0f);
    if (m_bossAbilities)
        m_bossAbilities->Process(time);
}

void CGameHudScreen_Tablet::ShowBossDisplays()
{
    if (const CPlimb* const boss = m_gameScreen->GetBoss())
        m_bossFullHealth = std::max(m_bossFullHealth, boss->health);
    if (m_bossHealthBar)
        m_bossHealthBar->Show();
    if (m_bossAbilities)
        m_bossAbilities->Show();
}

void CGameHudScreen_Tablet::ProcessEntranceArrows(const SGameTime& time)
{
    std::erase_if(m_entranceArrows,
                  [&](CBouncyArrow* arrow)
                  {
                      arrow->Process(time);
                      if (arrow->IsVisible())
                          return false;
                      delete arrow;
                      return true;
                  });
}

void CGameHudScreen_Tablet::ProcessRecording(const SGameTime& time)
{
    if (m_allyPanel)
    {
        const float panelLeft = m_area->GetWidth() - c_allyPanelInset + m_allyPanel->GetLeftEdge();
        m_recordButton->SetX(panelLeft - c_recordButtonGap - m_recordButton->GetHalfWidth());
        m_recordingAnimation->SetX(m_recordButton->GetX());
    }
    m_recordingAnimation->SetVisible(videoCapture->IsRecording());
    m_recordButton->SetVisible(!videoCapture->IsRecording()); // unseen, it still takes the click that stops
    m_recordingAnimation->Process(time);
}

void CGameHudScreen_Tablet::Draw()
{
    const auto isOpen = [this](const std::string& name) { return m_gameScreen->FindChildByName(name) != nullptr; };
    m_purseLayer->SetVisible(std::ranges::none_of(c_purseHiders, isOpen));
    m_area->Draw(true);
}

// The track

void CGameHudScreen_Tablet::ProcessInput(const SGameTime& time)
{
    const bool panelOpen = FindChildByName(c_upgradePanelName) != nullptr;
    m_inputConsumed = false;
    m_startButton->TriggerOnKeyPress(KEY_SPACE);
    if (m_allyPanel)
        m_allyPanel->ProcessButtons(time);
    ProcessButtons(time);
    if (m_bossAbilities)
        m_bossAbilities->HandleInput(time);

    const CInput::SPointer& pointer = input->GetPointer(0);
    if ((pointer.flags & CInput::POINTER_HOVERS) && (!m_gameScreen->m_paused || m_packet.coop))
        AttractCollectables();
    if ((pointer.flags & CInput::POINTER_ENDED) && CollectAt(pointer.end))
        input->Reset();
    if (m_inputConsumed)
        return;
    if ((pointer.flags & CInput::POINTER_ENDED) && !panelOpen && m_touchGuidedTasks == 0 && !IsPanelAt(pointer.end) &&
        SelectTowerAt(pointer.end))
        return;
    if (pointer.flags & (CInput::POINTER_DOWN | CInput::POINTER_HOVERS))
    {
        m_gameSystems->towerManager->HandlePointer(pointer);
        m_gameSystems->aircraftManager->HandleFollowPointer(pointer);
    }
}

// A collector that finds nothing to claim never joins the game.
void CGameHudScreen_Tablet::AttractCollectables()
{
    const CVec2 point = input->GetPointer(0).hover;
    m_collectables.clear();
    m_gameSystems->weaponTaskManager->GetCollectablesInRadius(c_magnetRange, point, m_collectables);
    if (m_collectables.empty())
        return;
    auto collector = std::make_unique<CCollectCollectableTask>(m_gameSystems->GetWeaponFactory(0));
    collector->GameSystems = m_gameSystems;
    collector->FollowsPointer = true;
    collector->Range = c_magnetRange;
    collector->Speed = c_magnetSpeed;
    collector->FireAt(nullptr, point, {});
    if (collector->IsExpired)
        return;
    if (const CCollectableTask& claimed = *collector->Target; claimed.Tower)
        TellPartnerOfCollection(*claimed.Tower, claimed.GetXY(), networkQueue);
    m_gameSystems->weaponTaskManager->Add(collector.release());
}

// True when there was anything of the player's under the tap.
bool CGameHudScreen_Tablet::CollectAt(CVec2 point)
{
    m_collectables.clear();
    m_gameSystems->weaponTaskManager->GetCollectablesInRadius(CGameScreen::c_collectRange, point, m_collectables);
    std::erase_if(m_collectables, [](const CWeaponTask* task) { return task->Tower && !task->Tower->IsLocal(); });
    bool told = false;
    for (CWeaponTask* const task : m_collectables)
    {
        if (task->IsExpired)
            continue;
        if (task->Tower && !std::exchange(told, true))
            TellPartnerOfCollection(*task->Tower, point, networkQueue);
        static_cast<CCollectableTask*>(task)->Collect();
    }
    return !m_collectables.empty();
}

bool CGameHudScreen_Tablet::IsPanelAt(CVec2 point) const
{
    return (m_bossAbilities && m_bossAbilities->Covers(point)) || (m_allyPanel && m_allyPanel->Covers(point));
}

bool CGameHudScreen_Tablet::TakesClickAt(CVec2 point)
{
    const auto* const abilities =
        dynamic_cast<const CAbilitiesSelectionScreen_Tablet*>(FindChildByName("AbilitiesSelectionScreen"));
    return IsPanelAt(point) || HasButtonAt(point) || m_bossButtons.HasButtonAt(point) ||
           (m_allyPanel && m_allyPanel->HasButtonAt(point)) || (abilities && abilities->IsReadyAbilityAt(point));
}

bool CGameHudScreen_Tablet::SelectTowerAt(CVec2 point)
{
    CBaseTower* const tower = m_gameSystems->towerManager->GetTowerAt(point, true, true);
    if (!tower || !tower->CanUpgradeInMenu)
    {
        m_gameSystems->towerManager->ResetTowerStateFlag();
        return false;
    }
    PlayTap();
    OpenUpgradePanel(*tower);
    return true;
}

void CGameHudScreen_Tablet::OpenUpgradePanel(CBaseTower& tower)
{
    tower.IsSelected = true;
    input->Reset();
    STowerUpgradeData data;
    data.tower = &tower;
    data.hud = this;
    OpenInFront(*this, m_gameSystems, "TowerUpgradeMenu", &data);
}

void CGameHudScreen_Tablet::TowerCountChanged()
{
    if (auto* const bar = dynamic_cast<CTowerSelectionScreen_Base*>(FindChildByName("TowerSelectionScreen")))
        bar->UpdatePreferredMarkers();
}

// The buttons

void CGameHudScreen_Tablet::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    m_inputConsumed = true;
    if (event.event != BE_CLICK)
        return;
    const std::string& name = button->GetName();
    if (name == "StartRound" && IsBetweenRounds())
        m_gameScreen->RequestStartRound();
    else if (name == "StartRound")
        m_gameScreen->ToggleFastForward();
    else if (name == "Pause")
        m_gameScreen->Pause(true);
    else if (name == "BuyCashLives" && m_gameSystems->gameRules->canEarnMoney)
        OpenShop();
    else if (name == "Record")
        ToggleRecording();
    else if (name == "AbilitiesMain")
        m_bossAbilities->SetExpanded(!m_bossAbilities->IsExpanded());
}

void CGameHudScreen_Tablet::OpenShop()
{
    SShopPopUpData shop;
    shop.shopPage = SHOP_LIVES_AND_CASH;
    shop.bodyTextColour = c_GreenText;
    OpenInFront(*this, m_gameSystems, "ShopPopUp", &shop);
    input->Reset();
}

void CGameHudScreen_Tablet::ToggleRecording()
{
    if (videoCapture->IsRecording())
    {
        C_GameMusicManager::GetInstance().ResumeMusic();
        videoCapture->StopRecording();
        return;
    }
    C_GameMusicManager::GetInstance().SuspendMusic();
    videoCapture->StartRecording();
}

// The start button

// A round whose last Plimb has just gone still runs until the next step has ended it and paid for it.
bool CGameHudScreen_Tablet::IsBetweenRounds() const
{
    return !IsSandbox() && !m_gameSystems->roundManager->running && m_gameSystems->plimbManager->GetObjects().empty();
}

void CGameHudScreen_Tablet::ShowSpeed(bool fast)
{
    m_startButton->SetSpriteInfo(GetHudCell(*this, fast ? "ff_icon_red" : "ff_icon"));
}

void CGameHudScreen_Tablet::ShowWaitingForPartner(bool waiting)
{
    m_startButton->SetInputDisabled(waiting);
    m_waitingSpinner->SetVisible(waiting);
}

void CGameHudScreen_Tablet::HandleEvent(const CRoundStartedEvent&)
{
    if (GetState() > STATE_RUNNING) // the round is the next game's
        return;
    for (CBouncyArrow* const arrow : std::exchange(m_entranceArrows, {}))
        delete arrow;
    ShowSpeed(m_gameScreen->m_gameSpeed > 1.0f);
    m_pulse.Pause();
    if (m_gameSystems->profile->AutoRoundOn && !m_gameScreen->IsCoop())
        eventManager->SendEvent(CTipPopupEvent(TIP_AUTO_ROUNDS));
}

void CGameHudScreen_Tablet::HandleEvent(const CRoundEndedEvent& event)
{
    const bool pauses = m_gameSystems->gameRules->pauseBetweenRounds;
    const bool coop = m_gameScreen->IsCoop();
    if (pauses)
        m_startButton->SetSpriteInfo(GetHudCell(*this, "play_icon"));
    if (pauses && !coop && m_gameSystems->profile->Rank < c_pulsesBelowRank)
        m_pulse.Restart();
    ShowWaitingForPartner(coop && (!pauses || event.round > m_gameScreen->m_partnerRoundComplete));
}

void CGameHudScreen_Tablet::HandleEvent(const CFastForwardUpdated& event)
{
    // The speed also drops while the end of a round is being announced.
    const CRoundManager& rounds = *m_gameSystems->roundManager;
    const bool goesOn = !rounds.AreAllWavesSpawned() || !m_gameSystems->plimbManager->GetObjects().empty();
    if (goesOn || IsSandbox())
        ShowSpeed(event.fast);
}

void CGameHudScreen_Tablet::HandleEvent(const CGameNetworkEvent<NET_HOST_STARTING_ROUND>&)
{
    ShowWaitingForPartner(false);
}

void CGameHudScreen_Tablet::HandleEvent(const CDisconnectGameEvent&)
{
    ShowWaitingForPartner(false);
}
