/*
 * Turns pointer input into a flight order for an aircraft, either a patrol between two points or a
 * single point to follow. HandlePoint lets the current point follow the pointer; a release moves
 * on from the patrol's start to its end, or gives the order and closes. StartPatrol sets the
 * patrol on the local aircraft and then sends it over the network. Both points begin off the
 * screen, so a reticule stays out of sight until its point has been touched.
 */
#include "Game/Screens/Generic/Game/Overlays/AircraftPathScreen.h"

#include "Framework/IO/Input.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Game/Overlays/Reticule.h"
#include "Game/Screens/Tablet/Game/HudParts.h"
#include "Game/Screens/Tablet/Game/TowerUpgradeScreen_Tablet.h"

namespace
{

constexpr unsigned int c_textPatrolStart = 219;
constexpr unsigned int c_textPatrolEnd = 220;
constexpr CRGBA c_patrolStartColour = {72, 185, 255, 255};
constexpr float c_flightEdgeMargin = 10.0f;

} // namespace

CAircraftPathScreen::CAircraftPathScreen(CGameSystemPointers* systems) : CAimingOverlay("AircraftPathScreen", systems)
{
}

CAircraftPathScreen::~CAircraftPathScreen() = default;

void CAircraftPathScreen::Init(const IScreenData* data)
{
    const auto& path = static_cast<const SAircraftPathData&>(*data);
    CAimingOverlay::Init(data);
    m_aircraft = path.aircraft;
    m_step = path.startStep;
    if (path.coversScreensBelow)
        AddFlags(SCREEN_HIDES_BEHIND);
    if (m_step == STEP_PATROL_START)
        SetPrompt(c_textPatrolStart, c_patrolStartColour);
    m_reticule = std::make_unique<CReticule>(*textureManager, CReticule::SMALL);
}

void CAircraftPathScreen::ProcessInput(const SGameTime& time)
{
    // Looked at before any point is handled, because StartPatrol reads the position of the owner
    // tower.
    if (!m_aircraft || !m_aircraft->OwnerTower)
        Cancel();
    else if (input->IsPointerState(0, CInput::POINTER_DOWN | CInput::POINTER_HOVERS))
        HandlePoint(false, time, GetPointerPlace(*input));
    else if (input->IsPointerState(0, CInput::POINTER_ENDED))
        HandlePoint(true, time, input->GetPointer(0).end);
}

void CAircraftPathScreen::HandlePoint(bool released, const SGameTime& time, CVec2 point)
{
    // A point too near the edge is ignored on release as well: the step does not advance and the
    // last accepted point stays. The upgrade panel may be absent, in which case the input goes
    // nowhere.
    if (!m_gameScreen->m_map->GetPlayArea().HasRoomAround(point, c_flightEdgeMargin))
    {
        // The player may still go on to another way of flying.
        if (auto* const panel =
                dynamic_cast<CTowerUpgradeScreen_Tablet*>(m_gameScreen->FindChildByName(c_upgradePanelName)))
            panel->PassInputToPathButtons(time);
        return;
    }
    (m_step == STEP_PATROL_END ? m_secondPoint : m_firstPoint) = point;
    // Up to here a held or hovering pointer has merely moved the reticule. The single point is
    // kept in m_firstPoint too, so Draw needs no case for it.
    if (!released)
        return;
    switch (m_step)
    {
    case STEP_PATROL_START:
        m_step = STEP_PATROL_END;
        SetPrompt(c_textPatrolEnd, c_promptColour);
        break;
    case STEP_PATROL_END:
        StartPatrol();
        Close();
        break;
    case STEP_SINGLE_POINT:
        m_aircraft->SetFollowPoint(point);
        Close();
        break;
    }
}

void CAircraftPathScreen::StartPatrol()
{
    m_aircraft->SetPathMode(FLIGHT_PATROL);
    m_aircraft->SetPatrol({m_firstPoint, m_secondPoint});

    const CVec2 pad = m_aircraft->OwnerTower->GetXY();
    SOpponentPatrolPositionChanged patrol;
    patrol.AircraftID = m_aircraft->UniqueId;
    // Sent as offsets from the owner tower: with the tower at (300, 200), the point (350, 180)
    // goes out as (50, -20).
    patrol.X1 = m_firstPoint.x - pad.x;
    patrol.Y1 = m_firstPoint.y - pad.y;
    patrol.X2 = m_secondPoint.x - pad.x;
    patrol.Y2 = m_secondPoint.y - pad.y;
    SendNetworkEvent(patrol, networkQueue);
}

void CAircraftPathScreen::Draw()
{
    DrawDimmer();
    m_reticule->DrawAt(m_firstPoint);
    m_reticule->DrawAt(m_secondPoint);
    DrawPrompt();
}

void CAircraftPathScreen::OnTowerRemoved(const CBaseTower* tower)
{
    if (m_aircraft && tower == m_aircraft->OwnerTower.Get())
        Cancel();
}
