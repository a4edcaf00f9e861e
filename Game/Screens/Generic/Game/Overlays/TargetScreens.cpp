/*
 * Two overlays that pass a chosen place on. CTowerTargetScreen gives the position of a picked
 * tower to a waiting task, and its Process then removes the screen; giving up cancels the task.
 * CManualTargetScreen lets its reticule follow the pointer and sets the tower's target when the
 * pointer is let go.
 */
#include "Game/Screens/Generic/Game/Overlays/TargetScreens.h"

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Objects/Weapons/Tasks/AbilityTasks.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Game/Overlays/Reticule.h"

namespace
{

constexpr unsigned int c_textTapTower = 218;
constexpr unsigned int c_textClickTower = 3047;

} // namespace

void CTowerTargetScreen::Init(const IScreenData* data)
{
    const auto& target = static_cast<const STowerTargetScreenData&>(*data);
    CAimingOverlay::Init(data);
    m_ownerTower = target.ownerTower;
    m_task = target.task;
    HideHudIfNarrow();
    SetPrompt(input->GetPointer(0).kind == CInput::c_mouse ? c_textClickTower : c_textTapTower, c_promptColour);
}

std::vector<CBaseTower*> CTowerTargetScreen::GetSelectableTowers(CVec2 point) const
{
    std::vector<CBaseTower*> towers;
    m_gameSystems->towerManager->GetTowersInRadius(c_pickRadius, point, towers);
    // Aircraft are left out before the nearest is sought, so one flying over a tower does not take
    // the press.
    std::erase_if(towers, [](const CBaseTower* tower) { return tower->IsAircraft; });
    return towers;
}

void CTowerTargetScreen::ProcessInput(const SGameTime&)
{
    if (m_done || !m_task || !input->IsPointerState(0, CInput::POINTER_BEGAN))
        return;
    const CVec2 point = input->GetPointer(0).start;
    // A press with no tower in reach changes nothing and the overlay stays, whereas the redeploy
    // overlay gives up on such a press.
    if (const CBaseTower* const chosen = FindNearestTower(GetSelectableTowers(point), point))
    {
        m_task->ChoosePoint(chosen->GetXY());
        m_done = true;
    }
}

void CTowerTargetScreen::Process(const SGameTime&)
{
    // Also removes the screen when there is no task left to answer. Cancel is not used, since it
    // would cancel a task that has just received its point.
    if (m_done || !m_task)
        MarkForRemoval();
}

void CTowerTargetScreen::Draw()
{
    DrawDimmer();
    DrawPrompt();
}

void CTowerTargetScreen::OnCancelled()
{
    if (m_task)
        m_task->Cancel();
}

void CTowerTargetScreen::OnTowerRemoved(const CBaseTower* tower)
{
    if (tower == m_ownerTower)
        Cancel();
}

CManualTargetScreen::CManualTargetScreen(CGameSystemPointers* systems) : CAimingOverlay("ManualTargetScreen", systems)
{
}

CManualTargetScreen::~CManualTargetScreen() = default;

void CManualTargetScreen::Init(const IScreenData* data)
{
    const auto& target = static_cast<const SManualTargetData&>(*data);
    CAimingOverlay::Init(data);
    m_tower = target.tower;
    if (target.hidesScreensBelow)
        AddFlags(SCREEN_HIDES_BEHIND);
    m_reticule = std::make_unique<CReticule>(*textureManager, CReticule::LARGE);
    m_reticule->FitTo(*m_tower);
    // Starts on the present target, before the pointer has been seen.
    m_reticule->SetXY(m_tower->TargetPoint);
}

void CManualTargetScreen::ProcessInput(const SGameTime&)
{
    if (input->IsPointerState(0, CInput::POINTER_DOWN | CInput::POINTER_HOVERS))
    {
        // Until this is set, a frame without a pointer is ignored; otherwise the overlay could
        // close at once, before the player has aimed.
        m_pointerSeen = true;
        m_reticule->SetXY(GetPointerPlace(*input));
    }
    else if (m_pointerSeen)
    {
        // If the tower has gone, the overlay still closes, without setting a target.
        if (m_tower)
            m_tower->SetTargetPosition(m_reticule->GetXY());
        MarkForRemoval();
    }
}

void CManualTargetScreen::Draw()
{
    m_reticule->Draw(true);
}

void CManualTargetScreen::OnTowerRemoved(const CBaseTower* tower)
{
    if (tower == m_tower.Get())
        Cancel();
}
