// An aircraft's owner and modes, and the helicopter's ways to fly. AircraftRoutes.cpp has those of planes.

#include "Game/Objects/Towers/Aircraft.h"

#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMaskModifier.h"
#include "Game/Objects/Paths/CubicBezierCurve.h"
#include "Game/Objects/Paths/SparseGraph.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>

namespace
{

constexpr float c_arrivalDistanceSquared = 400.0f;
constexpr float c_pickUpPause = 0.3f;

// Nearer than this, aircraft push each other away, and one doesn't turn to its goal any more.
constexpr float c_nearDistanceSquared = 7000.0f;
constexpr float c_pushAtUnitDistance = 100.0f;
constexpr float c_pushSpeed = 35.0f;
constexpr float c_turnSpeed = 4.25f; // radians a second

bool HasArrived(CVec2 way)
{
    return way.LengthSquared() < c_arrivalDistanceSquared;
}

// A pursuer aims below and to the right of its Plimb: by 48 from afar, by 9.6 once it is within 40.
CVec2 GetPursuitOffset(float distance)
{
    const float offset = 4.8f / std::clamp(40.0f - distance, 0.1f, 0.5f);
    return {offset, offset};
}

} // namespace

SPursuitInfo::SPursuitInfo() = default;
SPursuitInfo::~SPursuitInfo() = default;

void SPursuitInfo::Start(CEventManager* events, CAircraft* aircraft)
{
    Target = nullptr;
    Aircraft = aircraft;
    SubscribeAll(events);
}

void SPursuitInfo::Stop()
{
    UnsubscribeAll();
}

void SPursuitInfo::HandleEvent(const CPlimbEscapedEvent& event)
{
    if (Target.Get() == event.plimb)
        Target = nullptr;
    for (const auto& slot : Aircraft->WeaponSlots)
        if (CWeapon* weapon = slot->GetWeapon(); weapon && weapon->Target.Get() == event.plimb)
            weapon->Target = nullptr;
}

void SPursuitInfo::HandleEvent(const CPlimbPoppedEvent& event)
{
    if (Target.Get() == event.plimb)
        Target = event.firstChild;
}

void SPursuitInfo::HandleEvent(const CPlimbUpgradedEvent& event)
{
    if (Target.Get() == event.plimb)
        Target = event.newPlimb;
}

CAircraft::CAircraft(int32_t ownerId) : CBaseTower(ownerId)
{
    IsAircraft = true;
}

CAircraft::~CAircraft()
{
    LeaveOwnersList();
    ReleaseReservedArea();
}

void CAircraft::SetOwnerTower(CBaseTower* owner)
{
    LeaveOwnersList();
    OwnerTower = owner;
    if (owner)
        owner->ChildTowers.push_back(this);
}

void CAircraft::LeaveOwnersList()
{
    if (OwnerTower)
        std::erase(OwnerTower->ChildTowers, this);
}

void CAircraft::ResetAircraft()
{
    OnAddedToGame();
    // The definition may have chosen the mode.
    if (FlightMode == FLIGHT_PURSUIT)
        SetPathMode(FLIGHT_PURSUIT);
    if (HasStrafingRun)
        StartStrafingRun();
}

void CAircraft::RemoveChildren()
{
    CBaseTower::RemoveChildren();
    LeaveOwnersList();
    BreakOffRedeploy();
}

void CAircraft::OnRemovedFromGame()
{
    CBaseTower::OnRemovedFromGame();
    Pursuit.Stop();
}

uint32_t CAircraft::GetPopCount() const
{
    return OwnerTower ? OwnerTower->GetPopCount() : PopCount;
}

void CAircraft::AddPops(uint32_t count, CPlimb* popped)
{
    CBaseTower::AddPops(count, popped);
    if (OwnerTower)
        OwnerTower->AddPops(count, popped);
}

void CAircraft::AppendTargetPointChange(SGameNetTick& tick)
{
    CBaseTower::AppendTargetPointChange(tick);
    if (!std::exchange(FollowPointChanged, false) || !OwnerTower)
        return;
    const CVec2 offset = FollowPoint - OwnerTower->GetXY();
    tick.AircraftTargets.push_back({UniqueId, offset.x, offset.y});
}

void CAircraft::SetFollowPoint(CVec2 point)
{
    FollowPoint = point;
    FollowPointChanged = true;
}

void CAircraft::SetPathMode(int32_t mode)
{
    // A tower must not be left hanging when the pilot is given something else to do.
    BreakOffRedeploy();
    FlightMode = mode;
    if (mode == FLIGHT_PURSUIT)
        Pursuit.Start(GameSystems ? GameSystems->eventManager : nullptr, this);
    else if (mode != FLIGHT_REDEPLOY_TOWER)
        Pursuit.Stop();
    else if (CBaseTower* tower = FindRedeployTower())
        RedeployOrder.SavedCanUpgradeInMenu = std::exchange(tower->CanUpgradeInMenu, false);
}

void CAircraft::StartRedeploy(uint32_t towerId, CVec2 dropPoint)
{
    BreakOffRedeploy();
    // The later order holds. Of two porters one would take the other's lock for the tower's own, and leave it on.
    if (CAircraft* porter = GameSystems ? GameSystems->aircraftManager->FindPorterOf(towerId) : nullptr)
        porter->BreakOffRedeploy();
    PreviousFlightMode = FlightMode;
    RedeployOrder = {towerId, dropPoint};
    SetPathMode(FLIGHT_REDEPLOY_TOWER);
    // The ground at both ends has to stay until the tower is down. It comes first: the reserved area hides it.
    if (CBaseTower* tower = FindRedeployTower(); tower && GameSystems->currentMap)
    {
        GameSystems->currentMap->RememberTower(tower, dropPoint);
        ReserveDropPoint(*tower);
    }
}

void CAircraft::ReserveDropPoint(const CBaseTower& tower)
{
    const CVec2 dropPoint = RedeployOrder.DropPoint;
    const CVec2 size = {tower.Modifiers.PlacementW(tower.PlacementW), tower.Modifiers.PlacementH(tower.PlacementH)};
    if (tower.UseRadiusPlacement)
        m_reservedArea = std::make_unique<CCircleMapMaskModifier>(dropPoint, MASK_BLOCKED, tower.PlacementRadius);
    else
        m_reservedArea = std::make_unique<CAreaMapMaskModifier>(dropPoint, size, MASK_BLOCKED);
    GameSystems->currentMap->AddMaskModifier(m_reservedArea.get());
}

void CAircraft::Process(const SGameTime& time)
{
    CBaseTower::Process(time);
    UpdateFlight(time.frameTime);
}

void CAircraft::UpdateFlight(float frameTime)
{
    CVec2 way;
    switch (FlightMode)
    {
    case FLIGHT_FOLLOW_PATH:
        FollowPath(frameTime);
        return;
    case FLIGHT_PATROL:
        way = UpdatePatrol();
        break;
    case FLIGHT_FOLLOW_PLAYER:
    case FLIGHT_LOCK_IN_PLACE:
        way = FollowPoint - GetXY();
        break;
    case FLIGHT_REDEPLOY_TOWER:
        way = UpdateRedeploy(frameTime);
        break;
    case FLIGHT_PURSUIT:
        way = UpdatePursuit();
        break;
    default:
        return;
    }
    if (FlightMode != FLIGHT_PATROL)
        KeepApart(frameTime);
    FlyAlong(way, frameTime);
    if (RotatesToTarget)
        TurnToGoal(frameTime);
}

CVec2 CAircraft::UpdatePatrol()
{
    const CVec2 way = Patrol.GetGoal() - GetXY();
    if (HasArrived(way))
        Patrol.PatrolTarget = !Patrol.PatrolTarget;
    return way;
}

CVec2 CAircraft::UpdatePursuit()
{
    if (Pursuit.Target)
    {
        const CVec2 way = Pursuit.Target->GetXY() - GetXY();
        return way + GetPursuitOffset(way.Length());
    }
    CPlimbManager& plimbs = *GameSystems->plimbManager;
    if (plimbs.GetObjects().empty())
        return {};
    CPlimbTargetingFilter filter;
    filter.ExcludeUnderground();
    if (!CanDetectCamo())
        filter.ExcludeCamo();
    const CPlimbManager::CFilterScope scope(plimbs, filter);
    Pursuit.Target = plimbs.GetStrongestPlimb();
    return {};
}

void CAircraft::KeepApart(float frameTime)
{
    CVec2 push;
    int neighbours = 0;
    for (const CBaseTower* other : GameSystems->aircraftManager->GetObjects())
    {
        const CVec2 away = GetXY() - other->GetXY();
        const float distanceSquared = away.LengthSquared();
        if (other == this || distanceSquared >= c_nearDistanceSquared)
            continue;
        ++neighbours;
        if (distanceSquared > 0.0f)
            push += away * (c_pushAtUnitDistance / distanceSquared);
    }
    if (neighbours > 0)
        SetXY(GetXY() + push / float(neighbours) * c_pushSpeed * frameTime);
}

void CAircraft::FlyAlong(CVec2 way, float frameTime)
{
    const float topSpeed = FlightMode == FLIGHT_PURSUIT ? Modifiers.AircraftSpeed(AircraftSpeed) : AircraftSpeed;
    // The square keeps full speed until the last few points, and then lets it drift in.
    const float speed = std::min(way.LengthSquared(), topSpeed);
    const CVec2 position = GetXY() + way.Normalise() * frameTime * speed;
    SetXY(GameSystems->currentMap ? GameSystems->currentMap->ClampToPlayArea(position) : position);
}

void CAircraft::TurnToGoal(float frameTime)
{
    CVec2 goal = GetXY();
    if (FlightMode == FLIGHT_PATROL)
        goal = Patrol.GetGoal();
    else if (FlightMode == FLIGHT_FOLLOW_PLAYER || FlightMode == FLIGHT_LOCK_IN_PLACE)
        goal = FollowPoint;
    else if (FlightMode == FLIGHT_PURSUIT && Pursuit.Target)
        goal = Pursuit.Target->GetXY();

    const CVec2 way = goal - GetXY();
    if (way.LengthSquared() < c_nearDistanceSquared)
        return;
    const float heading = ToRadians(GetAngle() - 90.0f);
    const float limit = c_turnSpeed * frameTime;
    const float turn = std::clamp(WrapAngle(AngleOf(way) - heading), -limit, limit);
    SetAngle(ToDegrees(WrapAngle(heading + turn)) + 90.0f);
}

CBaseTower* CAircraft::FindRedeployTower() const
{
    return GameSystems ? GameSystems->towerManager->FindTowerById(RedeployOrder.RedeployTowerId) : nullptr;
}

CVec2 CAircraft::UpdateRedeploy(float frameTime)
{
    SRedeployOrder& order = RedeployOrder;
    CBaseTower* tower = FindRedeployTower();
    if (!tower)
    {
        EndRedeploy(); // it was sold
        return {};
    }
    if (order.IsPausing)
    {
        order.PauseTimer -= frameTime;
        order.IsPausing = order.PauseTimer > 0.0f;
        return {};
    }
    const CVec2 way = (order.IsCarrying ? order.DropPoint : tower->GetXY()) - GetXY();
    if (HasArrived(way))
        order.IsCarrying ? PutDown(*tower) : PickUp(*tower);
    return way;
}

void CAircraft::PickUp(CBaseTower& tower)
{
    RedeployOrder.IsCarrying = RedeployOrder.IsPausing = true;
    RedeployOrder.PauseTimer = c_pickUpPause;
    tower.IsActive = false;
}

void CAircraft::PutDown(CBaseTower& tower)
{
    const CVec2 dropPoint = RedeployOrder.DropPoint;
    const float previousX = tower.GetX();
    tower.SetXY(dropPoint);
    EndRedeploy();
    tower.IsSelected = false;
    for (CBaseTower* child : tower.ChildTowers)
        if (CAircraft* aircraft = child->AsAircraft())
        {
            aircraft->SetAnchor(dropPoint);
            aircraft->IsOnPath = false;
        }
    GameSystems->eventManager->SendEvent(CTowerMovedEvent(&tower, true, previousX));
}

// On the partner's machine the tower may be there already, so in co-op the order counts as carried out.
void CAircraft::BreakOffRedeploy()
{
    if (FlightMode != FLIGHT_REDEPLOY_TOWER)
        return;
    CBaseTower* const tower = FindRedeployTower();
    if (tower && GameSystems->gameScreen && GameSystems->gameScreen->IsCoop())
        PutDown(*tower);
    else
        EndRedeploy();
}

void CAircraft::EndRedeploy()
{
    ReleaseReservedArea();
    if (CBaseTower* tower = FindRedeployTower())
    {
        if (CMap* map = GameSystems->currentMap)
        {
            map->ForgetTower(tower);
            map->RememberTower(tower, tower->GetXY());
        }
        tower->IsActive |= RedeployOrder.IsCarrying;
        tower->CanUpgradeInMenu = RedeployOrder.SavedCanUpgradeInMenu;
    }
    RedeployOrder.IsCarrying = RedeployOrder.IsPausing = false;
    FlightMode = PreviousFlightMode;
}

void CAircraft::ReleaseReservedArea()
{
    if (m_reservedArea && GameSystems->currentMap)
        GameSystems->currentMap->RemoveMaskModifier(m_reservedArea.get());
    m_reservedArea.reset();
}
