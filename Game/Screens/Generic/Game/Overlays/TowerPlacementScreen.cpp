#include "Game/Screens/Generic/Game/Overlays/TowerPlacementScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/DebugShapes.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMaskModifier.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Towers/TowerLimits.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>

namespace
{

constexpr CRGBA c_validRangeColour = {0, 0, 0, 64};
constexpr CRGBA c_invalidRangeColour = {255, 0, 0, 64};
constexpr CRGBA c_flightLoopColour = {255, 255, 255, 160};
constexpr CVec2 c_outOfSight = {-1000.0f, -1000.0f};
constexpr float c_fineAdjustPace = 0.25f;
constexpr float c_catchDistance = 35.0f;
constexpr float c_catchDistanceOnHud = 15.0f; // the tower itself: what lies beside it there has clicks of its own
constexpr float c_buttonMargin = 0.1f;        // of a button's size
constexpr float c_steadyDistance = 5.0f;      // a press that has moved less is a click
constexpr float c_refusalDistance = 28.0f;

// These go down in heaps: asking for a tick each time would be a nuisance.
constexpr uint64_t c_roadItems =
    TOWER_ROAD_SPIKES | TOWER_EXPLODING_PINEAPPLE | TOWER_PLIMBBERRY_BUSH | TOWER_PLIMBBERRY_BUSH_PRO;

const std::string c_towerBarName = "TowerSelectionScreen";

// The route that a plane will fly: the two loops of an eight, or the one circle.
void DrawFlightLoops(const CAircraft& aircraft)
{
    if (aircraft.FlightMode != FLIGHT_FOLLOW_PATH || aircraft.FlightPath || aircraft.CustomFlightGraph)
        return;
    const bool isEight = aircraft.FlightPathIndex != FLIGHT_SHAPE_CIRCLE;
    const float radius = aircraft.AircraftRadius * (isEight ? 0.5f : 0.75f);
    CVec2 apart;
    if (isEight)
        (aircraft.FlightPathIndex == FLIGHT_SHAPE_LYING_EIGHT ? apart.x : apart.y) = radius;
    for (const CVec2 centre : {aircraft.GetXY() - apart, aircraft.GetXY() + apart})
        CDebugOutlineCircle(centre, radius, c_flightLoopColour).Draw(false);
}

} // namespace

CTowerPlacementScreen::CTowerPlacementScreen(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("TowerPlacementScreen", systems),
      m_dragLock(systems->profile->GetControlScheme() == CONTROL_SCHEME_TOUCH)
{
    AddFlags(SCREEN_BLOCKS_INPUT);
}

CTowerPlacementScreen::~CTowerPlacementScreen() = default;

void CTowerPlacementScreen::Init(const IScreenData* data)
{
    const auto& placement = static_cast<const STowerPlacementData&>(*data);
    CBaseScreen::Init(data);
    Subscribe(m_gameSystems->eventManager);
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame");
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "in_game_hud");

    m_placeImmediately = placement.placeImmediately;
    m_manualTargetHidesBelow = placement.manualTargetHidesBelow;
    m_towerFileName = placement.towerName + ".tower";
    m_gameScreen = CGameScreen::GetRunning(*m_gameSystems);
    if (m_gameScreen->IsCoop())
    {
        const SPlayArea half = m_gameScreen->GetPlayerArea(1 - m_gameScreen->GetLocalPlayer());
        m_blockedAreas.push_back({half.minX, half.maxX, half.minY, half.maxY});
    }
    CreateButtons();
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_20_black_stroke");
    m_refusal = std::make_unique<CTextObject>(fontManager->GetFont("oetztype_20_black_stroke"),
                                              loc->GetText("LOC_PLACING_REFUSED"));

    CreateGhost(placement.position);
    ShowGhost();
    if (m_ghostTower->Type & c_roadItems)
        m_dragLock = false;
    if (m_gameSystems->profile->UsesMouseScheme() && !m_placeImmediately)
        MoveGhostToHover();
}

void CTowerPlacementScreen::Activate()
{
    CPlimbsBaseScreen::Activate();
    if (!m_placeImmediately)
        return;
    if (!TakeFreeTower(*m_ghostTower))
        return CancelPlacement();
    CommitPlacement(m_ghostTower.release());
    MarkForRemoval();
}

void CTowerPlacementScreen::Suspend()
{
    CPlimbsBaseScreen::Suspend();
    CancelPlacement();
}

void CTowerPlacementScreen::Uninit()
{
    m_gameSystems->towerManager->DiscardTower(m_ghostTower.release()); // when the game ends under the player's hand
    m_partnerHalf.Clear(*m_gameScreen);
    for (CSpriteButton* const button : {m_confirmButton.get(), m_rejectButton.get(), m_trashButton.get()})
        button->DeleteChildren();
    if (!m_keepsPointer)
        input->Reset();
    CPlimbsBaseScreen::Uninit();
}

void CTowerPlacementScreen::Draw()
{
    if (m_dragLock)
    {
        m_confirmButton->Draw(true);
        m_rejectButton->Draw(true);
    }
    else if (IsTrashShown())
        m_trashButton->Draw(true);
    if (!m_ghostTower)
        return;
    m_ghostTower->Draw(); // once more, over the bars
    for (CBaseTower* const child : m_ghostTower->ChildTowers)
    {
        if (const CAircraft* const aircraft = child->AsAircraft())
            DrawFlightLoops(*aircraft);
        child->Draw();
    }
    DrawRefusal();
}

// The buttons

std::unique_ptr<CSpriteButton> CTowerPlacementScreen::CreateButton(const char* iconCell, float x, float y)
{
    auto button = std::make_unique<CSpriteButton>(
        input, "Trash", textureManager->GetSpriteInfoPtr("in_game_hud", "plain_button"), true, 0.0f, 0.0f);
    button->SetXY(x + button->GetWidth() * (0.5f + c_buttonMargin), y - button->GetHeight() * (0.5f + c_buttonMargin));
    button->AddDelegate({c_anyPointer, BE_CLICK, this});
    button->AddChild(new CSprite(textureManager->GetSpriteInfoPtr("in_game_hud", iconCell), false, 0.0f, 0.0f));
    return button;
}

void CTowerPlacementScreen::CreateButtons()
{
    const SPlayArea& area = m_gameScreen->m_map->GetPlayArea();
    const float left = std::max(0.0f, area.minX);
    m_trashButton = CreateButton("drag_lock_no", left, area.maxY);
    m_confirmButton = CreateButton("drag_lock_yes", left, area.maxY);
    m_rejectButton = CreateButton("drag_lock_no", left + m_confirmButton->GetWidth(), area.maxY);
}

// Where the bar stays in sight, the tower is dragged back to that instead.
bool CTowerPlacementScreen::IsTrashShown() const
{
    const int paradigm = CScreenSettings::GetInstance().desktopLayout;
    return m_ghostTower && paradigm != PARADIGM_TABLET && (paradigm != PARADIGM_PHONE || IsNarrowScreen());
}

void CTowerPlacementScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (button != m_confirmButton.get())
        CancelPlacement();
    else if (m_ghostTower)
        TryPlaceTower();
}

// The ghost

void CTowerPlacementScreen::CreateGhost(CVec2 position)
{
    m_ghostTower =
        m_gameSystems->towerFactory->InstantiateTower(m_towerFileName, m_gameSystems->currentGame->m_coopRole);
    MoveGhost(position);
}

void CTowerPlacementScreen::ShowGhost()
{
    m_gameSystems->towerManager->AddPreviewTower(m_ghostTower.get());
    m_ghostTower->IsSelected = true;
}

void CTowerPlacementScreen::MoveGhost(CVec2 position)
{
    m_ghostTower->SetXY(position);
    m_ghostTower->SetChildTowersPosition(position);
    m_ghostTower->SetChildTowersRotation(CGameScreen::c_parkedAircraftAngle);
}

void CTowerPlacementScreen::ProcessInput(const SGameTime& time)
{
    if (IsLeftForSomethingElse())
    {
        ClearFlags(SCREEN_BLOCKS_INPUT); // which gets this press or release
        m_keepsPointer = true;
        return CancelPlacement();
    }
    if (CBaseScreen* const bar = m_parent->FindChildByName(c_towerBarName); bar && bar->GetState() == STATE_RUNNING)
        bar->ProcessInput(time);
    if (m_dragLock)
    {
        m_confirmButton->ProcessInput(time);
        m_rejectButton->ProcessInput(time);
    }
    else if (IsTrashShown())
        m_trashButton->ProcessInput(time);
    if (!m_ghostTower)
        return;

    m_partnerHalf.Update(*m_gameScreen, m_ghostTower->GetX(), time.frameTime);
    if (!m_armed && !input->IsPointerState(0, CInput::POINTER_DOWN) && !m_gameSystems->profile->UsesMouseScheme())
        return;
    FollowPointer();
    if (IsTrashShown() && m_trashButton->HitTest(m_ghostTower->GetXY(), 1.0f))
        CancelPlacement();
}

bool CTowerPlacementScreen::IsCaughtBy(CVec2 pointer, float distance) const
{
    return (pointer - m_ghostTower->GetXY()).LengthSquared() < distance * distance;
}

bool CTowerPlacementScreen::IsOtherTowerAt(CVec2 pointer) const
{
    const auto distanceTo = [pointer](const CBaseTower& tower) { return (tower.GetXY() - pointer).LengthSquared(); };
    const CBaseTower* const tower = m_gameSystems->towerManager->GetTowerAt(pointer, true, true);
    return tower && distanceTo(*tower) < distanceTo(*m_ghostTower);
}

// Known only at the release: on a full field slow drags begin on towers too, and a click there may have put the ghost
// where it fits.
bool CTowerPlacementScreen::IsOtherTowerClicked() const
{
    const CInput::SPointer& pointer = input->GetPointer(0);
    return m_pressedOtherTower && (pointer.flags & CInput::POINTER_ENDED) &&
           (pointer.end - pointer.start).LengthSquared() < c_steadyDistance * c_steadyDistance &&
           IsRefused(IsSpotValid());
}

bool CTowerPlacementScreen::IsLeftForSomethingElse() const
{
    if (!m_ghostTower || m_dragLock)
        return false;
    const bool spacePressed = input->IsKeyState(KEY_SPACE, CInput::KEY_WENT_DOWN);
    if (m_gameSystems->profile->UsesMouseScheme()) // in the middle of a click the tower comes first
        return spacePressed && input->IsPointerState(0, CInput::POINTER_HOVERS);
    if (IsOtherTowerClicked())
        return true;
    if (!m_fineAdjust)
        return false;
    if (!input->IsPointerState(0, CInput::POINTER_DOWN))
        return spacePressed;
    if (!input->IsPointerState(0, CInput::POINTER_BEGAN))
        return false;
    const CVec2 pointer = input->GetPointerPosition(0);
    CGameHudScreen_Base* const hud = m_gameScreen->GetHud();
    if (hud && hud->TakesClickAt(pointer))
        return !IsCaughtBy(pointer, c_catchDistanceOnHud);
    return !IsCaughtBy(pointer, c_catchDistance) && !m_gameScreen->m_map->GetPlayArea().HasRoomAround(pointer, 0.0f);
}

void CTowerPlacementScreen::FollowPointer()
{
    if (m_gameSystems->profile->UsesMouseScheme() && input->IsPointerState(0, CInput::POINTER_HOVERS))
    {
        MoveGhostToHover();
        WatchPlayAreaEdge();
    }
    else if (input->IsPointerState(0, CInput::POINTER_DOWN))
    {
        DragGhost();
        WatchPlayAreaEdge();
        m_armed = true;
    }
    else if (m_dragLock)
        m_fineAdjust = true;
    else if (m_enteredPlayArea || IsGhostInPlayArea())
        TryPlaceTower();
    else
        CancelPlacement();
}

void CTowerPlacementScreen::DragGhost()
{
    const CVec2 pointer = input->GetPointerPosition(0);
    if (input->IsPointerState(0, CInput::POINTER_BEGAN))
        m_pressedOtherTower = IsOtherTowerAt(pointer);
    if (IsCaughtBy(pointer, c_catchDistance))
        m_fineAdjust = false;
    if (!m_fineAdjust)
        MoveGhost(pointer);
    else if (!input->IsPointerState(0, CInput::POINTER_BEGAN))
        MoveGhost(m_ghostTower->GetXY() + (pointer - m_lastPointer) * c_fineAdjustPace);
    GhostMoved(pointer);
}

void CTowerPlacementScreen::MoveGhostToHover()
{
    const CVec2 pointer = input->GetPointer(0).hover;
    MoveGhost(pointer);
    GhostMoved(pointer);
}

void CTowerPlacementScreen::GhostMoved(CVec2 pointer)
{
    CBaseTower& ghost = *m_ghostTower;
    AimNewTower(ghost);
    ghost.RangeCircleColour = IsSpotValid() ? c_validRangeColour : c_invalidRangeColour;
    m_lastPointer = pointer;
    eventManager->SendEvent(CTowerMovedEvent(&ghost, false, CTowerMovedEvent::c_noPreviousX));
}

// Taking the tower off the track again gives it back.
void CTowerPlacementScreen::WatchPlayAreaEdge()
{
    if (IsGhostInPlayArea())
        m_enteredPlayArea = true;
    else if (m_enteredPlayArea)
        CancelPlacement();
}

bool CTowerPlacementScreen::IsGhostInPlayArea() const
{
    return m_gameScreen->m_map->GetPlayArea().HasRoomAround(m_ghostTower->GetXY(), 1.0f);
}

bool CTowerPlacementScreen::IsGhostInOwnHalf() const
{
    const bool isInHostsHalf = m_ghostTower->GetX() <= m_gameScreen->m_map->GetPlayArea().GetCentre().x;
    return !m_gameScreen->IsCoop() || isInHostsHalf == (m_gameScreen->GetLocalPlayer() == 0);
}

bool CTowerPlacementScreen::IsInBlockedArea() const
{
    if (!m_dragLock && CScreenSettings::GetInstance().desktopLayout == PARADIGM_TABLET)
        return false;
    const CVec2 at = m_ghostTower->GetXY();
    return std::ranges::any_of(m_blockedAreas,
                               [at](const AABoundingBox2D& area) {
                                   return area.minX < at.x && at.x < area.maxX && area.minY < at.y && at.y < area.maxY;
                               });
}

bool CTowerPlacementScreen::IsUnderPanel() const
{
    const CGameHudScreen_Base* const hud = m_gameScreen->GetHud();
    return hud && hud->IsPanelAt(m_ghostTower->GetXY());
}

bool CTowerPlacementScreen::IsSpotValid(CMapMaskModifier** modifier) const
{
    return !IsInBlockedArea() && !IsUnderPanel() && m_gameScreen->m_map->CanPlaceTower(m_ghostTower.get(), modifier);
}

// A tower for the road snaps to it.
bool CTowerPlacementScreen::IsRefused(bool valid) const
{
    return !IsGhostInOwnHalf() || IsUnderPanel() || (!valid && !m_ghostTower->CanBePlacedOnPath);
}

// Below the ghost, or above it where the track ends.
void CTowerPlacementScreen::DrawRefusal()
{
    if (!m_fineAdjust || m_gameSystems->profile->UsesMouseScheme() || input->IsPointerState(0, CInput::POINTER_DOWN) ||
        !IsRefused(IsSpotValid()))
        return;
    const SPlayArea& area = m_gameScreen->m_map->GetPlayArea();
    const CVec2 ghost = m_ghostTower->GetXY();
    const float halfWidth = m_refusal->GetHalfWidth();
    const bool hasRoomBelow = ghost.y + 2.0f * c_refusalDistance < area.maxY;
    m_refusal->SetXY(std::clamp(ghost.x, area.minX + halfWidth, area.maxX - halfWidth),
                     ghost.y + (hasRoomBelow ? c_refusalDistance : -c_refusalDistance));
    m_refusal->Draw(true);
}

// Placing

void CTowerPlacementScreen::TryPlaceTower()
{
    CMapMaskModifier* ground = nullptr;
    const bool valid = IsSpotValid(&ground);
    if (IsRefused(valid))
    {
        m_fineAdjust = true;
        return;
    }
    if (!valid)
        SnapGhostToPath();
    if (!TakeFreeTower(*m_ghostTower) && !PayForTower(*m_ghostTower))
        return CancelPlacement();

    CBaseTower* const tower = m_ghostTower.release();
    if (ground)
        ground->towers.push_back(tower);
    CommitPlacement(tower);

    const bool continuing = CanPlaceAnother(*tower);
    if (continuing)
    {
        CreateGhost(tower->CanBePlacedMultipleTimes ? c_outOfSight : tower->GetXY());
        m_armed = false;
        m_fineAdjust = false;
    }
    if (tower->TargetMode == TARGET_MANUAL_ACTIVE)
    {
        SManualTargetData target;
        target.tower = tower;
        target.hidesScreensBelow = m_manualTargetHidesBelow;
        m_gameScreen->OpenOverlay("ManualTargetScreen", &target);
    }
    eventManager->SendEvent(CTowerPlacementDone(tower, true, continuing));
    if (m_ghostTower)
        ShowGhost();
    else
        MarkForRemoval();
}

void CTowerPlacementScreen::SnapGhostToPath()
{
    if (const auto place = m_gameSystems->pathManager->FindClosestPlace(m_ghostTower->GetXY()))
        m_ghostTower->SetXY(*place);
    else
        QZLog("Path not found for placing road spikes");
}

bool CTowerPlacementScreen::CanPlaceAnother(const CBaseTower& placed) const
{
    const bool wanted = placed.CanBePlacedMultipleTimes ||
                        (m_gameSystems->profile->UsesMouseScheme() && input->IsKeyState(KEY_SHIFT, CInput::KEY_HELD));
    if (!wanted || !IsTowerAllowedHere(*m_gameSystems, placed.Type))
        return false;
    const uint32_t cost = GetPlacementCost(placed);
    return IsTowerInStock(*m_gameSystems, placed.Type) || (cost != 0 && m_gameSystems->currentGame->Money >= cost);
}

uint32_t CTowerPlacementScreen::GetPlacementCost(const CBaseTower& tower) const
{
    const STowerInfo& info = *m_gameSystems->towerFactory->GetTowerInfo(tower.Type);
    return static_cast<uint32_t>(m_gameSystems->gameRules->GetTowerCost(tower, info));
}

bool CTowerPlacementScreen::TakeFreeTower(CBaseTower& tower)
{
    CGameProfile& game = *m_gameSystems->currentGame;
    if (game.Mode != eGameMode::Sandbox)
        return game.TakeInventoryTower(tower.Type) || m_gameSystems->profile->TakeTowerFromInventory(tower.Type);
    tower.MoneySpent = static_cast<int32_t>(GetPlacementCost(tower));
    return true;
}

bool CTowerPlacementScreen::PayForTower(CBaseTower& tower)
{
    if (m_gameSystems->profile->UnlockAll)
        return true;
    CGameProfile& game = *m_gameSystems->currentGame;
    const uint32_t price = GetPlacementCost(tower);
    if (tower.IsAgent || game.Money < price) // agents have no price here: they come from the stock only
        return false;
    tower.MoneySpent = static_cast<int32_t>(price);
    game.SpendMoney(price);
    return true;
}

void CTowerPlacementScreen::CommitPlacement(CBaseTower* tower)
{
    CTowerManager& towers = *m_gameSystems->towerManager;
    tower->RangeCircleColour = c_validRangeColour;
    if (m_gameScreen->IsCoop())
        m_gameScreen->QueueTowerForBothPlayers(tower);
    else
    {
        tower->SetRandomSeed(static_cast<uint32_t>(EngineRand()));
        towers.Add(tower); // a Thorn Bush draws from it at once
    }
    towers.ClearGhostTowers();
    m_gameSystems->aircraftManager->ClearGhostTowers();
    towers.ResetTowerStateFlag();
    towers.SortForDrawing();
    C_GameSFXManager::GetInstance().Play(SOUND_TOWER_PLACE);
    if (tower->IsAgent)
        towers.AddAgentPlacementXP(tower->Type);
    SendTips(*tower);
    tower->ResetChildAircraft();
    m_gameScreen->AddPlacementBurst(tower);
}

void CTowerPlacementScreen::SendTips(const CBaseTower& tower)
{
    if (tower.Type == TOWER_BANANA_FARM)
        eventManager->SendEvent(CTipPopupEvent(TIP_FARM));
    if (tower.Type == TOWER_HELI_PILOT)
        eventManager->SendEvent(CTipPopupEvent(TIP_HELICOPTER));
    if (tower.IsAgent)
        eventManager->SendEvent(CTipPopupEvent(TIP_AGENTS));
    m_gameSystems->towerManager->SendAbilityTips(tower);
}

void CTowerPlacementScreen::CancelPlacement()
{
    if (!m_ghostTower || GetState() != STATE_RUNNING)
        return;
    m_armed = false;
    CBaseTower* const ghost = m_ghostTower.release();
    m_gameSystems->towerManager->ResetTowerStateFlag();
    eventManager->SendEvent(CTowerRemovedEvent(ghost));
    eventManager->SendEvent(CTowerPlacementDone(ghost, false, false));
    m_gameSystems->towerManager->DiscardTower(ghost);
    MarkForRemoval();
    if (!m_keepsPointer)
        input->Reset();
}

void CTowerPlacementScreen::GiveWay(CGameScreen& game)
{
    auto* const overlay = dynamic_cast<CTowerPlacementScreen*>(game.FindChildByName("TowerPlacementScreen"));
    if (!overlay)
        return;
    overlay->m_keepsPointer = true;
    overlay->CancelPlacement();
}
