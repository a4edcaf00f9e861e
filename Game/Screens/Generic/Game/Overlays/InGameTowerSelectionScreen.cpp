/*
 * Lets the player pick a tower, drag it to a new place and hand it to the aircraft that owns the
 * ability. A press goes to ChooseTower, a held pointer to DragTo, and the release to DragTo once
 * more and then to Drop. Whether m_chosenTower is set tells picking from dragging. The real tower
 * is moved just for a moment, to test a place or to draw the copy, and is put back each time.
 */
#include "Game/Screens/Generic/Game/Overlays/InGameTowerSelectionScreen.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Game/Overlays/Reticule.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textChooseTower = 217;
constexpr uint8_t c_carriedAlpha = 120;
constexpr float c_clickDistance = 5.0f; // a click on a tower leaves it where it is, and the ability unused

// Too large to be lifted, from this level of path A on.
constexpr struct
{
    uint64_t types;
    // A level of 0 shuts the types out whatever their upgrades. With 4, a Super Monkey can be
    // lifted at level 3 of path A but not at level 4.
    int32_t levelA;
} kRedeployExclusions[] = {{TOWER_WIZARD_LORD | TOWER_MONKEY_VILLAGE | TOWER_BANANA_FARM | c_groundTowers, 0},
                           {TOWER_SUPER_MONKEY, 4}};

} // namespace

CInGameTowerSelectionScreen::CInGameTowerSelectionScreen(CGameSystemPointers* systems)
    : CAimingOverlay("InGameTowerSelectionScreen", systems)
{
}

CInGameTowerSelectionScreen::~CInGameTowerSelectionScreen() = default;

void CInGameTowerSelectionScreen::Init(const IScreenData* data)
{
    const auto& selection = static_cast<const SInGameTowerSelectionData&>(*data);
    CAimingOverlay::Init(data);
    m_ownerTower = selection.ownerTower;
    m_abilityWeapon = selection.abilityWeapon;
    HideHudIfNarrow();
    SetPrompt(c_textChooseTower, c_promptColour);
    m_reticule = std::make_unique<CReticule>(*textureManager, CReticule::SMALL);
}

void CInGameTowerSelectionScreen::Uninit()
{
    // The shade belongs to the game screen and would stay visible after this overlay has gone.
    m_partnerHalf.Clear(*m_gameScreen);
    CAimingOverlay::Uninit();
}

bool CInGameTowerSelectionScreen::CanRedeploy(const CBaseTower& tower) const
{
    const auto excludes = [&](const auto& row) { return (tower.Type & row.types) && tower.UpgradePathA >= row.levelA; };
    // Draw marks towers by this same test, so the marks agree with what a press can pick.
    return &tower != m_ownerTower.Get() && !tower.IsAircraft && tower.IsLocal() &&
           std::ranges::none_of(kRedeployExclusions, excludes);
}

std::vector<CBaseTower*> CInGameTowerSelectionScreen::GetRedeployCandidates(CVec2 point) const
{
    std::vector<CBaseTower*> towers;
    m_gameSystems->towerManager->GetTowersInRadius(c_pickRadius, point, towers);
    // Done before the nearest is sought, so that a tower that cannot be lifted does not hide one
    // beside it that can.
    std::erase_if(towers, [this](const CBaseTower* tower) { return !CanRedeploy(*tower); });
    return towers;
}

void CInGameTowerSelectionScreen::ProcessInput(const SGameTime& time)
{
    const CInput::SPointer& pointer = input->GetPointer(0);
    if (!m_chosenTower)
    {
        if (pointer.flags & CInput::POINTER_BEGAN)
            ChooseTower(pointer.start);
    }
    else if (pointer.flags & CInput::POINTER_DOWN)
        DragTo(pointer.current, time.frameTime);
    else if (pointer.flags & CInput::POINTER_ENDED)
    {
        // The pointer may have moved since the last held frame, so the place of the release is
        // tested itself.
        DragTo(pointer.end, time.frameTime);
        // Has to follow DragTo, which overwrites m_dropValid. The limit is 25 when squared: a move
        // of (3, 4) gives exactly 25 and still counts as a click.
        m_dropValid &= (pointer.end - pointer.start).LengthSquared() > c_clickDistance * c_clickDistance;
        Drop(pointer.end);
    }
}

void CInGameTowerSelectionScreen::ChooseTower(CVec2 point)
{
    m_chosenTower = FindNearestTower(GetRedeployCandidates(point), point);
    m_dropPoint = point;
    // Stays false until DragTo has tested a place.
    m_dropValid = false;
    if (!m_chosenTower)
        Cancel();
}

void CInGameTowerSelectionScreen::DragTo(CVec2 point, float frameTime)
{
    const CMap& map = *m_gameScreen->m_map;
    CBaseTower* const tower = m_chosenTower.Get();
    const CVec2 home = tower->GetXY();
    // The map tests the tower where it stands, so it is put at the point and then back at home.
    // Nothing may return between the two calls, or the tower would stay at the pointer.
    tower->SetXY(point);
    // Under the waterToCrucible rule, any mask flag beneath the tower refuses the place as well.
    m_dropValid =
        map.CanPlaceTower(tower) && !(m_gameSystems->gameRules->waterToCrucible && map.GetMaskFlagsUnderTower(tower));
    tower->SetXY(home);
    // Called even when the place is already refused, since the call also advances the fade.
    if (m_partnerHalf.Update(*m_gameScreen, point.x, frameTime))
        m_dropValid = false;
    m_dropPoint = point;
}

void CInGameTowerSelectionScreen::Drop(CVec2 point)
{
    // A bad drop keeps the overlay open and goes back to picking; the ability is neither used nor
    // refunded.
    if (!m_dropValid)
    {
        m_chosenTower = nullptr;
        return;
    }
    // Close and not Cancel, as OnCancelled would refund the ability that is about to be used.
    Close();
    m_gameSystems->towerManager->SortForDrawing();
    CAircraft* const aircraft = m_ownerTower ? m_ownerTower->AsAircraft() : nullptr;
    if (!aircraft || !aircraft->OwnerTower)
        return;
    aircraft->StartRedeploy(m_chosenTower->UniqueId, point);

    SOpponentRedeploy order;
    order.AircraftID = aircraft->UniqueId;
    order.TowerID = m_chosenTower->UniqueId;
    // The local aircraft gets the point itself, the message an offset from the owner tower: with
    // that at (400, 300), a drop at (460, 270) is sent as (60, -30).
    order.X = point.x - aircraft->OwnerTower->GetX();
    order.Y = point.y - aircraft->OwnerTower->GetY();
    SendNetworkEvent(order, networkQueue);
}

void CInGameTowerSelectionScreen::RefundAbility()
{
    // A full cooldown on the timer makes the ability ready again.
    if (m_abilityWeapon)
        m_abilityWeapon->Timer = m_abilityWeapon->GetCooldownDuration();
}

bool CInGameTowerSelectionScreen::OutlastsRounds() const
{
    return CAimingOverlay::OutlastsRounds() || m_gameSystems->currentGame->GameType == eGameType::Boss;
}

void CInGameTowerSelectionScreen::OnTowerRemoved(const CBaseTower* tower)
{
    const CAircraft* const aircraft = m_ownerTower ? m_ownerTower->AsAircraft() : nullptr;
    if (tower == m_ownerTower.Get() || (aircraft && tower == aircraft->OwnerTower.Get()))
        Close(); // the ability goes with it
    else if (tower == m_chosenTower.Get())
        Cancel();
}

void CInGameTowerSelectionScreen::Draw()
{
    DrawDimmer();
    DrawPrompt();
    if (m_chosenTower)
    {
        m_reticule->DrawAt(m_dropPoint);
        DrawChosenTower();
        return;
    }
    for (const CBaseTower* const tower : m_gameSystems->towerManager->GetObjects())
    {
        if (CanRedeploy(*tower))
            m_reticule->DrawAt(tower->GetXY());
    }
}

// A pale copy at the drop point, red where the tower may not stand.
void CInGameTowerSelectionScreen::DrawChosenTower()
{
    CBaseTower& tower = *m_chosenTower;
    CCompoundSprite* const sprite = tower.Modifiers.GetDisplaySprite(tower.Sprite.get());
    if (!sprite)
        return;
    // The copy is drawn with the tower's own sprite, so position, colour and alpha are kept here
    // and restored after drawing.
    const CVec2 home = tower.GetXY();
    const CRGBA colour = tower.TowerColour;
    const uint8_t alpha = sprite->GetColour().a;

    // With green and blue at zero, just the red part of the colour is left.
    if (!m_dropValid)
        tower.TowerColour.g = tower.TowerColour.b = 0;
    sprite->SetAlphaByte(c_carriedAlpha);
    tower.SetXY(m_dropPoint);
    tower.Draw();

    tower.SetXY(home);
    sprite->SetAlphaByte(alpha);
    tower.TowerColour = colour;
}
