/*
 * Launches one aircraft for the tower and expires within the same FireAt call. Launch checks the
 * tower and its limit, builds the aircraft and seeds it; Attach then gives it an owner, a place
 * and a route before handing it to the aircraft manager. The sub-tasks fire only when an aircraft
 * was really made.
 */
#include "Game/Objects/Weapons/Tasks/LaunchAircraftTask.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>
#include <random>

namespace
{
constexpr int32_t c_anyNumberOfAircraft = -1;
constexpr float c_freeGap = 1.2f; // in even spacings: a gap this wide has lost an aircraft
} // namespace

std::unique_ptr<CWeaponTask> CLaunchAircraftTask::Clone() const
{
    return std::make_unique<CLaunchAircraftTask>(*this);
}

void CLaunchAircraftTask::FireAt(CPlimb* target, CVec2 origin, CVec2 direction)
{
    // Must come before Launch, since Attach reads this position for the aircraft and its anchor.
    // The sub-tasks still get the plain fire point.
    SetXY(HasPathOrigin ? PathOrigin : origin);
    if (Launch())
        FireSubTasks(target, origin, direction);
    // This also happens when no aircraft was launched.
    if (ResetToIdle && Weapon)
        Weapon->ResetToReady();
    Expire();
}

bool CLaunchAircraftTask::Launch()
{
    // A tower takes its aircraft along when it leaves, so one that has left gets no more.
    if (!Tower || (Tower->IsExpired && !Tower->IsInPlay))
        return false;
    if (MaxAircraft != c_anyNumberOfAircraft && std::ssize(Tower->ChildTowers) >= MaxAircraft)
        return false;

    CAnalyticsManager& analytics = CAnalyticsManager::GetInstance();
    analytics.SetCustomValue("Construct Aircraft", Aircraft);
    analytics.SetCustomValue("From Tower", std::to_string(Tower->Type));

    // From release() on, the raw pointer must end up with a manager: DiscardTower if it is no
    // aircraft, AircraftManager::Add if it is.
    CBaseTower* made = GameSystems->towerFactory->InstantiateTower(Aircraft, Tower->OwnerId).release();
    CAircraft* aircraft = made ? made->AsAircraft() : nullptr;
    if (!aircraft)
    {
        if (made)
            GameSystems->towerManager->DiscardTower(made);
        return false;
    }
    // Another generator lies between the two, or the aircraft would draw the tower's own numbers.
    aircraft->SetRandomSeed(uint32_t(std::minstd_rand0(Tower->NextRandom())()));
    if (Tower->CanDetectCamo())
        aircraft->CanTargetCamo = true;
    Attach(*aircraft);
    return true;
}

void CLaunchAircraftTask::Attach(CAircraft& aircraft)
{
    // HasPath wins over UseTargetPath, and PathIndex counts only when neither is set. The flight
    // path is chosen after the reset, and the spacing after that, because it needs the length of
    // the finished route.
    aircraft.SetOwnerTower(Tower);
    aircraft.SetGameSystems(GameSystems);
    aircraft.SetXY(GetXY());

    if (HasPath)
        aircraft.SetCustomFlightGraph(DrawWaypoints());
    else if (UseTargetPath)
        aircraft.HasStrafingRun = true;
    else
        aircraft.SetAnchor(GetXY());
    aircraft.ResetAircraft();
    if (!HasPath && !UseTargetPath)
        aircraft.SetFlightPath(PathIndex, true);
    if (EvenlySpace && MaxAircraft > 0)
        SpaceEvenly(aircraft);
    // Last, or the reset would fire its placement weapons a second time.
    GameSystems->aircraftManager->Add(&aircraft);
}

std::vector<CVec2> CLaunchAircraftTask::DrawWaypoints() const
{
    const auto between = [this](float low, float high) { return low + (high - low) * Tower->NextRandomFraction(); };
    std::vector<CVec2> points;
    for (const SWaypointBox& box : Path)
        points.push_back(CVec2{between(box.minX, box.maxX), between(box.minY, box.maxY)});
    return points;
}

// Into the first gap, or else behind the last.
void CLaunchAircraftTask::SpaceEvenly(CAircraft& aircraft) const
{
    std::vector<float> distances;
    for (CBaseTower* child : Tower->ChildTowers)
        if (const CAircraft* other = child->AsAircraft(); other && other != &aircraft)
            distances.push_back(other->PathDistance);
    // The first aircraft keeps the distance it already has.
    if (distances.empty())
        return;

    const float spacing = aircraft.GetRouteLength() / float(MaxAircraft);
    std::ranges::sort(distances);
    // On a route of 1200 with four aircraft the spacing is 300. Others at 0, 300 and 900 leave a
    // gap of 600, above the limit of 360, so the new one goes to 600. The search compares
    // neighbours, hence the sorting.
    const auto gap =
        std::ranges::adjacent_find(distances, [&](float a, float b) { return b - a > c_freeGap * spacing; });
    aircraft.PathDistance = (gap != distances.end() ? *gap : distances.back()) + spacing;
}
