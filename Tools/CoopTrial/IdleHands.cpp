/*
 * Plays the restless part of a player: picks fruit, presses ability keys, has a tower carried and
 * changes his aircraft's flight, mostly by pointer and keys through the runner. DoSomething rolls
 * for one of these; UseAbility may lead on to HaveATowerCarried, and that to ChangeFlight. The
 * choices come from one seeded generator, so they depend on the order of the calls.
 */
#include "Tools/CoopTrial/IdleHands.h"

#include "Framework/IO/Input.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/HudParts.h"
#include "Tests/Support/SceneRunner.h"
#include "Tools/CoopTrial/Trial.h"

#include <algorithm>

namespace
{

constexpr int c_abilityKeys = 4;
constexpr int c_attemptsToPlace = 30;
constexpr int c_panelFrames = 30;
constexpr int c_longestFlight = 600; // frames
constexpr float c_wholeTrack = 1000.0f;
constexpr float c_edge = 20.0f; // an aircraft is sent no nearer to it

} // namespace

CIdleHands::CIdleHands(CSceneRunner& runner, CGameSystemPointers& systems, SPlayerNotes& notes, uint32_t seed)
    : m_runner(runner), m_systems(systems), m_notes(notes), m_random(seed)
{
}

CGameScreen& CIdleHands::Game() const
{
    return *CGameScreen::GetRunning(m_systems);
}

bool CIdleHands::IsOpen(const char* overlay) const
{
    return Game().FindChildByName(overlay) != nullptr;
}

// In the player's own half.
CVec2 CIdleHands::AnyPlace()
{
    const SPlayArea area = Game().GetPlayerArea(Game().GetLocalPlayer());
    // Roll gives 0 to 999, so between 0 and 512 the result runs from 20 to about 491.5. The area
    // has to be larger than twice c_edge each way, or the range turns round.
    const auto within = [this](float from, float to)
    { return from + c_edge + static_cast<float>(Roll(1000)) * 0.001f * (to - from - 2.0f * c_edge); };
    const float x = within(area.minX, area.maxX);
    return {x, within(area.minY, area.maxY)};
}

CBaseTower* CIdleHands::ChooseTower()
{
    std::vector<CBaseTower*> towers = m_systems.towerManager->GetObjects();
    std::erase_if(towers, [](const CBaseTower* tower) { return !tower->IsLocal() || tower->Type == TOWER_HELI_PILOT; });
    // Roll divides by the number of towers, so an empty list has to be caught first; callers get
    // null for it.
    return towers.empty() ? nullptr : towers[Roll(towers.size())];
}

CAircraft* CIdleHands::FindDragonfly() const
{
    for (CBaseTower* const aircraft : m_systems.aircraftManager->GetObjects())
    {
        if (aircraft->Type == TOWER_HELI_PILOT_AIRCRAFT && aircraft->IsLocal())
            return aircraft->AsAircraft();
    }
    return nullptr;
}

bool CIdleHands::IsAnythingCarried() const
{
    // The partner's aircraft count too, as nothing here asks for IsLocal.
    return std::ranges::any_of(m_systems.aircraftManager->GetObjects(), [](CBaseTower* aircraft)
                               { return aircraft->AsAircraft()->FlightMode == FLIGHT_REDEPLOY_TOWER; });
}

void CIdleHands::DoSomething()
{
    CAircraft* const dragonfly = FindDragonfly();
    // A roll of 0 without a free dragonfly falls through to UseAbility, which takes 2 and 3 as
    // well. One that is carrying a tower is not disturbed.
    if (const uint32_t what = Roll(4); what == 0 && dragonfly && dragonfly->FlightMode != FLIGHT_REDEPLOY_TOWER)
        ChangeFlight(*dragonfly);
    else if (what == 1)
        PickFruit();
    else
        UseAbility();
}

void CIdleHands::PickFruit()
{
    for (int frame = 0; frame < c_longestFlight; ++frame)
    {
        std::vector<CWeaponTask*> fruit;
        // Looked up afresh in each frame, since the last step may have taken some away. The
        // pointer is only moved onto the first piece; no click follows.
        m_systems.weaponTaskManager->GetCollectablesInRadius(c_wholeTrack, AnyPlace(), fruit);
        std::erase_if(fruit, [](const CWeaponTask* task) { return !task->Tower || !task->Tower->IsLocal(); });
        if (fruit.empty())
            return;
        const CVec2 place = fruit.front()->GetXY();
        m_runner.Move(place.x, place.y);
        m_runner.Step();
    }
}

void CIdleHands::UseAbility()
{
    m_runner.PressKey('1' + static_cast<int>(Roll(c_abilityKeys)));
    m_runner.Step(3);
    ++m_notes.abilities;
    if (IsOpen("InGameTowerSelectionScreen"))
        HaveATowerCarried();
    else if (CBaseTower* const tower = IsOpen("TowerTargetScreen") ? ChooseTower() : nullptr)
        m_runner.Click(tower->GetX(), tower->GetY());
    m_runner.Step(3);
}

// An order that follows at once reaches the partner while his dragonfly may still be on the way.
void CIdleHands::HaveATowerCarried()
{
    CBaseTower* const tower = ChooseTower();
    const CVec2 home = tower ? tower->GetXY() : CVec2();
    CVec2 place = AnyPlace();
    for (int attempt = 0; tower && attempt < c_attemptsToPlace; ++attempt, place = AnyPlace())
    {
        // CanPlaceTower is asked with the tower standing at the new place, so it is moved there
        // and put back before a frame runs. A fitting place ends the loop before the next
        // AnyPlace; after 30 misses the drag goes to a place not tried.
        tower->SetXY(place);
        const bool fits = m_systems.currentMap->CanPlaceTower(tower);
        tower->SetXY(home);
        if (fits)
            break;
    }
    m_runner.Press(home.x, home.y);
    m_runner.Step(2);
    m_runner.Move(place.x, place.y);
    m_runner.Step(2);
    m_runner.Release(place.x, place.y);
    m_runner.Step(2);
    if (IsOpen("InGameTowerSelectionScreen"))
        return m_runner.PressKey(KEY_ESCAPE);
    CAircraft* const dragonfly = FindDragonfly();
    if (!dragonfly || dragonfly->FlightMode != FLIGHT_REDEPLOY_TOWER)
        return;
    ++m_notes.carries;
    // The aircraft may be gone after one of these frames, so porter is asked before dragonfly is
    // read.
    const CTrackedPointer<CBaseTower> porter(dragonfly);
    for (int frame = 0; frame < c_longestFlight && porter && dragonfly->FlightMode == FLIGHT_REDEPLOY_TOWER; ++frame)
        m_runner.Step();
    if (porter)
        ChangeFlight(*dragonfly);
}

void CIdleHands::ChangeFlight(CAircraft& dragonfly)
{
    static_cast<CGameHudScreen_Tablet*>(Game().GetHud())->OpenUpgradePanel(*dragonfly.OwnerTower);
    m_runner.Step(c_panelFrames);
    m_runner.PressButton("NextFlightMode");
    // If the new mode opens the path screen, it gets random points until it closes, five at the
    // most; otherwise the loop does nothing.
    for (int click = 0; click < 5 && IsOpen("AircraftPathScreen"); ++click)
    {
        const CVec2 place = AnyPlace();
        m_runner.Click(place.x, place.y);
        m_runner.Step(3);
    }
    if (IsOpen(c_upgradePanelName.c_str()))
        m_runner.PressKey(KEY_ESCAPE);
    m_runner.Step(c_panelFrames);
}
