#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMaskModifier.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Tasks/AbilityTasks.h"
#include "Game/Objects/Weapons/Tasks/CollectableTask.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

#include <algorithm>
#include <bit>
#include <optional>
#include <utility>

// A tower has the same id on both machines, and comes into play at the same game time, which the host names: for his
// own in NET_BUILT_TOWER, for the guest's in the answer to it. Until then it waits among the pending towers. The two
// clocks are only about the same, so an order may well come for a tower that still waits here.

namespace
{

constexpr float c_coopBuildSeconds = 0.2f; // beyond the way of the message to the partner
constexpr float c_whenTheHostSays = -1.0f;
constexpr float c_longestOffset = 2000.0f; // far beyond the track, and still safe to calculate with

// What piles up here without an end has its limits: ten orders a second, and at once those of a minute, for as long may
// the line stand still.
constexpr int32_t c_mostOrdersAtOnce = 600;
constexpr size_t c_mostTowers = 1000; // of both players; a track has room for some 200

CVec2 LimitOffset(float x, float y)
{
    return {std::clamp(x, -c_longestOffset, c_longestOffset), std::clamp(y, -c_longestOffset, c_longestOffset)};
}

CTowerManager::SPendingTower* FindPendingTower(CTowerManager& towers, uint32_t id)
{
    const auto found =
        std::ranges::find(towers.PendingTowers, id, [](const auto& pending) { return pending.Tower->UniqueId; });
    return found == towers.PendingTowers.end() ? nullptr : &*found;
}

CBaseTower* FindPlacedTower(CTowerManager& towers, uint32_t id)
{
    const CTowerManager::SPendingTower* const pending = FindPendingTower(towers, id);
    return pending ? pending->Tower : towers.FindTowerById(id);
}

CBaseTower* FindPlacedObject(const CGameSystemPointers& systems, uint32_t id, bool isAircraft)
{
    return isAircraft ? FindPlacedTower(*systems.aircraftManager, id) : FindPlacedTower(*systems.towerManager, id);
}

// The partner gives orders to what is his, and to nothing of this player's.
CBaseTower* FindPartnersObject(const CGameSystemPointers& systems, uint32_t id, bool isAircraft)
{
    CBaseTower* const object = FindPlacedObject(systems, id, isAircraft);
    return object && !object->IsLocal() ? object : nullptr;
}

// Its cooldown may end later here: by the line's delay, and by what a round lasted longer there. So half of it will do.
bool IsRested(const CWeapon& ability)
{
    return ability.State == WEAPON_STATE_READY ||
           (ability.State == WEAPON_STATE_COOLDOWN &&
            ability.GetRemainingCooldown() <= 0.5f * ability.GetCooldownDuration());
}

// Its player had a target. Here that may just have burst, and what was in it comes with the next step.
void FireWithoutAsking(CWeapon& ability)
{
    const bool needsTarget = std::exchange(ability.RequiresTargetToFire, false);
    ability.TryFire(ability.Target.Get());
    ability.RequiresTargetToFire = needsTarget;
}

bool IsTowerIdInUse(const CGameSystemPointers& systems, uint32_t id)
{
    return FindPlacedObject(systems, id, false) || FindPlacedObject(systems, id, true);
}

// Only one that has a tower, from which its points are measured.
CAircraft* FindPartnersAircraft(const CGameSystemPointers& systems, uint32_t id)
{
    CBaseTower* const object = FindPartnersObject(systems, id, true);
    CAircraft* const aircraft = object ? object->AsAircraft() : nullptr;
    return aircraft && aircraft->OwnerTower ? aircraft : nullptr;
}

CVec2 FromAirfield(const CAircraft& aircraft, float x, float y)
{
    return aircraft.OwnerTower->GetXY() + LimitOffset(x, y);
}

// Beyond the middle his machine lets it lie on a road only, to which it snapped there, and that place stays as it is.
// Any other would take room from this player's towers.
void KeepOnRoad(CBaseTower& tower, const CPathManager& paths)
{
    constexpr float c_onRoad = 1.0f; // from its middle
    const std::optional<CVec2> place = paths.FindClosestPlace(tower.GetXY());
    if (place && (*place - tower.GetXY()).Length() > c_onRoad)
        tower.SetXY(*place);
}

void SeedTower(CBaseTower& tower, uint32_t seed)
{
    tower.SetRandomSeed(seed);
    for (CBaseTower* const child : tower.ChildTowers)
        child->SetRandomSeed(seed);
}

void RaiseToLevel(CTowerManager& towers, CBaseTower& tower, uint32_t path, int32_t level)
{
    for (int32_t missing = level - tower.GetUpgradeLevel(path); missing > 0; --missing) // each may be refused
        towers.UpgradeTower(&tower, path, true);
}

// The bar of abilities has passed over those of the partner, and must hear of them again.
void TakeOverTower(CBaseTower& tower)
{
    tower.OwnerId = 0;
    if (!tower.IsInPlay || tower.IsExpired)
        return;
    for (const auto& slot : tower.WeaponSlots)
    {
        if (CWeapon* const weapon = slot->GetWeapon(); weapon && std::exchange(weapon->ManualEventSent, false))
            weapon->AnnounceManualWeapon();
    }
}

} // namespace

void AimNewTower(CBaseTower& tower)
{
    if (tower.TargetMode == TARGET_MANUAL_PASSIVE)
        tower.SetTargetPosition(tower.GetXY() + CVec2(1.0f, 0.0f));
    else if (tower.TargetMode == TARGET_MANUAL_ACTIVE)
        tower.SetTargetPosition(tower.GetXY() + CVec2(0.0f, -1.0f));
}

// Any number will do, since the partner is sent it.
uint32_t CGameScreen::DrawTowerSeed()
{
    return static_cast<uint32_t>(g_GameTime.wallClock);
}

void CGameScreen::SeedAllTowers(uint32_t seed)
{
    for (CBaseTower* const tower : m_gameSystems->towerManager->GetObjects())
        SeedTower(*tower, seed);
}

// No player gives so many. One who does is as good as gone.
bool CGameScreen::IsOrderTooMany()
{
    const CTowerManager& towers = *m_gameSystems->towerManager;
    if (++m_partnerOrders <= c_mostOrdersAtOnce &&
        towers.GetObjects().size() + towers.PendingTowers.size() < c_mostTowers)
        return false;
    networkQueue->Disconnect();
    return true;
}

// Building

// A moment that the host's message will reach the guest before.
float CGameScreen::GetBuildTime() const
{
    return static_cast<float>(GetAverageLatency() * 0.5 * m_gameSpeed + m_gameProfile->TimePlayed + c_coopBuildSeconds);
}

// Its aircraft have no time of their own: they come with it.
void CGameScreen::QueueTower(CBaseTower* tower, float startTime, uint32_t seed)
{
    CAircraftManager& aircraft = *m_gameSystems->aircraftManager;
    SeedTower(*tower, seed);
    m_gameSystems->towerManager->AddPendingTower(startTime, tower);
    for (CBaseTower* const child : tower->ChildTowers)
    {
        std::erase(aircraft.PreviewTowers, child);
        aircraft.AddPendingTower(c_whenTheHostSays, child);
    }
}

void CGameScreen::QueueTowerForBothPlayers(CBaseTower* tower)
{
    const float startTime = IsGuest() ? c_whenTheHostSays : GetBuildTime();
    SOpponentBuiltATower built;
    built.TowerID = tower->UniqueId;
    built.TowerType = tower->Type;
    built.Position = tower->GetXY() - m_map->GetPlayArea().GetCentre();
    built.RandSeed = DrawTowerSeed();
    built.BuildTime = startTime;
    for (const CBaseTower* const child : tower->ChildTowers)
        built.ChildTowerIDs.push_back(child->UniqueId);
    SendNetworkEvent(built, networkQueue);

    tower->IsSelected = false;
    QueueTower(tower, startTime, built.RandSeed);
}

// Null for what no player can build.
std::unique_ptr<CBaseTower> CGameScreen::CreatePartnersTower(const SOpponentBuiltATower& built)
{
    CTowerFactory& factory = *m_gameSystems->towerFactory;
    std::unique_ptr<CBaseTower> tower =
        factory.InstantiateTower(factory.GetTypeName(built.TowerType) + ".tower", 1 - m_gameProfile->m_coopRole);
    if (!tower || tower->IsAircraft)
        return nullptr;
    if (!tower->IsAgent) // what he paid: his shrine reckons with it, and a sale once he has gone
        tower->MoneySpent = m_gameRules->GetTowerCost(*tower, *factory.GetTowerInfo(tower->Type));
    tower->UniqueId = built.TowerID;
    for (size_t i = 0; i < std::min(tower->ChildTowers.size(), built.ChildTowerIDs.size()); ++i)
    {
        if (!IsTowerIdInUse(*m_gameSystems, built.ChildTowerIDs[i]))
            tower->ChildTowers[i]->UniqueId = built.ChildTowerIDs[i];
    }
    tower->SetXY(m_map->GetPlayArea().GetCentre() + LimitOffset(built.Position.x, built.Position.y));
    tower->SetChildTowersPosition(tower->GetXY());
    tower->SetChildTowersRotation(c_parkedAircraftAngle);
    AimNewTower(*tower);
    return tower;
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_BUILT_TOWER>& event)
{
    const auto& built = event.Get<SOpponentBuiltATower>();
    if (IsOrderTooMany())
        return;
    CBaseTower* const tower =
        IsTowerIdInUse(*m_gameSystems, built.TowerID) ? nullptr : CreatePartnersTower(built).release();
    if (!tower)
        return;
    const bool isInHisHalf = (built.Position.x > 0.0f) == !IsGuest();
    if (tower->CanBePlacedOnPath && !isInHisHalf)
        KeepOnRoad(*tower, *m_gameSystems->pathManager);
    CMapMaskModifier* ground = nullptr;
    const bool hasRoom = m_map->CanPlaceTower(tower, &ground);
    // What is placed on the road has snapped to it, maybe across the middle or where it leaves the track. A flock has
    // no place at all.
    const bool fitsAnywhere = tower->CanBePlacedOnPath || tower->FireWeaponAndDestroy;
    const bool fits = fitsAnywhere || (isInHisHalf && (hasRoom || IsGuest())); // room is for the host to judge
    const float startTime = IsGuest() ? static_cast<float>(built.BuildTime) : GetBuildTime();
    if (!IsGuest())
    {
        SOpponentConfirmBuiltATower answer;
        answer.TowerID = built.TowerID;
        answer.BuildTime = startTime;
        answer.Accepted = fits;
        SendNetworkEvent(answer, networkQueue);
    }
    if (!fits)
        return m_gameSystems->towerManager->DiscardTower(tower);
    if (ground)
        ground->towers.push_back(tower);
    QueueTower(tower, startTime, built.RandSeed);
    tower->ResetChildAircraft();
    AddPlacementBurst(tower);
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_CONFIRM_BUILT_TOWER>& event)
{
    const auto& answer = event.Get<SOpponentConfirmBuiltATower>();
    CTowerManager::SPendingTower* const pending = FindPendingTower(*m_gameSystems->towerManager, answer.TowerID);
    if (!IsGuest() || !pending || !pending->Tower->IsLocal() || pending->Tower->IsExpired)
        return;
    pending->StartTime = answer.Accepted ? static_cast<float>(answer.BuildTime) : c_whenTheHostSays;
    if (answer.Accepted)
        return;
    pending->Tower->IsExpired = true;
    RefundTower(*pending->Tower);
}

void CGameScreen::RefundTower(const CBaseTower& tower)
{
    if (tower.IsAgent)
        m_playerProfile->AddTowerToInventory(tower.Type);
    else if (tower.MoneySpent > 0)
        m_gameProfile->AddMoney(tower.MoneySpent);
    else
        m_gameProfile->AddInventoryTower(tower.Type);
}

// Selling and upgrading

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_SOLD_TOWER>& event)
{
    CBaseTower* const tower = FindPartnersObject(*m_gameSystems, event.Get<SOpponentSoldATower>().TowerID, false);
    if (!tower || tower->IsExpired)
        return;
    AddSmokePuff(tower);
    tower->IsExpired = true;
}

void CGameScreen::SendTowerUpgrade(CBaseTower* tower)
{
    SOpponentUpgradedATower upgraded;
    upgraded.TowerID = tower->UniqueId;
    upgraded.Levels = {static_cast<int16_t>(tower->UpgradePathA), static_cast<int16_t>(tower->UpgradePathB)};
    upgraded.RandSeed = m_packet.coop ? DrawTowerSeed() : static_cast<uint32_t>(EngineRand()); // alone, no clock counts
    SeedTower(*tower, upgraded.RandSeed);
    SendNetworkEvent(upgraded, networkQueue);
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_UPGRADED_TOWER>& event)
{
    const auto& upgraded = event.Get<SOpponentUpgradedATower>();
    CTowerManager& towers = *m_gameSystems->towerManager;
    CBaseTower* const tower = FindPartnersObject(*m_gameSystems, upgraded.TowerID, false);
    if (!tower || tower->IsExpired)
        return;
    const int32_t levelA = std::max<int32_t>(tower->UpgradePathA, upgraded.Levels[UPGRADE_PATH_A]);
    const int32_t levelB = std::max<int32_t>(tower->UpgradePathB, upgraded.Levels[UPGRADE_PATH_B]);
    if (!STowerInfo::CanCombineLevels(levelA, levelB))
        return;
    RaiseToLevel(towers, *tower, UPGRADE_PATH_A, levelA);
    RaiseToLevel(towers, *tower, UPGRADE_PATH_B, levelB);
    SeedTower(*tower, upgraded.RandSeed);
}

// Aiming and abilities

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_TARGET_MODE>& event)
{
    const auto& changed = event.Get<SOpponentTowerTargetModeChanged>();
    CBaseTower* const tower = FindPartnersObject(*m_gameSystems, changed.TowerID, false);
    const auto mode = static_cast<uint32_t>(changed.TargetMode);
    if (!tower || !std::has_single_bit(mode) || mode > TARGET_SUBMERGE || IsOrderTooMany())
        return;
    // A change ends what the last one fired, and fires anew. Without one it would pile up, and likewise on a tower that
    // does not aim, for which there are no modes to choose from.
    if (tower->TargetMode == TARGET_NONE || tower->TargetMode == changed.TargetMode)
        return;
    tower->TargetMode = changed.TargetMode;
    tower->FireWeaponsNow();
}

void CGameScreen::AimTower(const SNetTickEntry& target)
{
    if (CBaseTower* const tower = FindPartnersObject(*m_gameSystems, target.ID, false))
        tower->SetTargetPosition(tower->GetXY() + LimitOffset(target.X, target.Y));
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_TARGET_POSITION>& event)
{
    const auto& target = event.Get<SOpponentTargetPositionChanged>();
    AimTower({target.TowerID, target.X, target.Y});
}

// Two abilities ask their player for a place first. What he chose comes in a message of its own.
void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_USED_ABILITY>& event)
{
    const auto& used = event.Get<SOpponentUsedAbility>();
    const CBaseTower* const tower = FindPartnersObject(*m_gameSystems, used.TowerID, used.IsAircraft);
    // No player is offered the abilities of a tower that another has made: it could make more of its kind.
    CWeapon* const weapon = tower && !tower->IsTaskCreated ? tower->GetWeapon(used.AbilityIndex) : nullptr;
    if (weapon && weapon->Type != WEAPON_REDEPLOY && weapon->Type != WEAPON_OVERCLOCK && !IsOrderTooMany() &&
        IsRested(*weapon))
        FireWithoutAsking(*weapon);
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_OVERCLOCK>& event)
{
    const auto& order = event.Get<SOpponentOverclock>();
    CBaseTower* const tower = m_gameSystems->towerManager->FindTowerById(order.TowerID);
    CWeapon* const weapon = FindWeapon(tower, WEAPON_OVERCLOCK);
    if (weapon && !tower->IsLocal() && !IsOrderTooMany()) // one of the player's own would send the order back
        ApplyPartnerOverclock(*tower, *weapon, LimitOffset(order.X, order.Y));
}

void CGameScreen::ApplyPartnerOverclock(CBaseTower& tower, CWeapon& weapon, CVec2 offset)
{
    WeaponTaskList tasks;
    m_gameSystems->GetWeaponFactory(tower.OwnerId)->CloneWeaponTasks(weapon, tasks);
    for (auto& clone : tasks)
    {
        CWeaponTask& task = *clone;
        task.Weapon = &weapon;
        task.SetTower(&tower);
        task.Modifiers = tower.Modifiers;
        task.CanTargetCamo = weapon.CanDetectCamo();
        if (auto* const overclock = dynamic_cast<COverclockTowerTask*>(&task))
            overclock->ChoosePoint(tower.GetXY() + offset);
        m_gameSystems->weaponTaskManager->Add(clone.release());
        task.FireAt(nullptr, weapon.GetFirePosition(), weapon.AimDirection);
    }
}

// His pickups pay nothing here: they only go.
void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_COLLECTED>& event)
{
    const auto& tap = event.Get<SOpponentCollectedCollectable>();
    const CBaseTower* const tower = FindPlacedObject(*m_gameSystems, tap.ObjectID, tap.IsAircraft);
    if (!tower)
        return;
    std::vector<CWeaponTask*> pickups;
    m_gameSystems->weaponTaskManager->GetCollectablesInRadius(c_collectRange,
                                                              tower->GetXY() + LimitOffset(tap.X, tap.Y), pickups);
    for (CWeaponTask* const pickup : pickups)
    {
        if (pickup->Tower && !pickup->Tower->IsLocal())
            static_cast<CCollectableTask*>(pickup)->Collect();
    }
}

// Aircraft

// The number is a shape for a plane and a mode for a helicopter.
void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_FLIGHT_PATH>& event)
{
    const auto& changed = event.Get<SOpponentFlightPathChanged>();
    CAircraft* const aircraft = FindPartnersAircraft(*m_gameSystems, changed.AircraftID);
    if (!aircraft)
        return;
    if (aircraft->FlightMode == FLIGHT_FOLLOW_PATH)
    {
        if (changed.FlightPath >= 0 && changed.FlightPath < FLIGHT_SHAPE_COUNT)
            aircraft->SetFlightPath(changed.FlightPath, false);
    }
    else if (std::ranges::count(aircraft->AvailableFlightModes, changed.FlightPath))
    {
        aircraft->SetPatrol({aircraft->GetXY(), aircraft->GetXY()});
        aircraft->SetPathMode(changed.FlightPath);
    }
}

void CGameScreen::SteerAircraft(const SNetTickEntry& target)
{
    if (CAircraft* const aircraft = FindPartnersAircraft(*m_gameSystems, target.ID))
        aircraft->SetFollowPoint(FromAirfield(*aircraft, target.X, target.Y));
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_MOVEMENT_POSITION>& event)
{
    const auto& target = event.Get<SOpponentMovementPositionChanged>();
    SteerAircraft({target.AircraftID, target.X, target.Y});
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_PATROL_POSITION>& event)
{
    const auto& patrol = event.Get<SOpponentPatrolPositionChanged>();
    if (CAircraft* const aircraft = FindPartnersAircraft(*m_gameSystems, patrol.AircraftID))
        aircraft->SetPatrol(
            {FromAirfield(*aircraft, patrol.X1, patrol.Y1), FromAirfield(*aircraft, patrol.X2, patrol.Y2)});
}

// An aircraft stays over the track, so a place beside it would never be reached.
void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_REDEPLOY>& event)
{
    const auto& order = event.Get<SOpponentRedeploy>();
    CAircraft* const aircraft = FindPartnersAircraft(*m_gameSystems, order.AircraftID);
    const CBaseTower* const cargo = FindPlacedObject(*m_gameSystems, order.TowerID, false);
    if (!aircraft || (cargo && cargo->IsLocal()))
        return;
    const SPlayArea half = GetPlayerArea(1 - GetLocalPlayer());
    CVec2 place = m_map->ClampToPlayArea(FromAirfield(*aircraft, order.X, order.Y));
    place.x = std::clamp(place.x, half.minX, half.maxX);
    const CTowerManager::SPendingTower* const pending = FindPendingTower(*m_gameSystems->towerManager, order.TowerID);
    if (!pending)
        return aircraft->StartRedeploy(order.TowerID, place);
    // There is nothing to be fetched here yet: the tower will come up where it is carried to.
    m_map->ForgetTower(pending->Tower);
    m_map->RememberTower(pending->Tower, place);
    pending->Tower->SetXY(place);
    pending->Tower->SetChildTowersPosition(place);
}

// Going on alone

// Also those that are on their way, and sold ones whose pickups still lie about.
void CGameScreen::TakeOverAllTowers()
{
    CTowerManager* const managers[] = {m_gameSystems->towerManager, m_gameSystems->aircraftManager};
    for (CTowerManager* const towers : managers)
    {
        for (const auto* const list : {&towers->AllTowers, &towers->DeferredTowers, &towers->PreviewTowers})
        {
            for (CBaseTower* const tower : *list)
                TakeOverTower(*tower);
        }
        for (const CTowerManager::SPendingTower& pending : towers->PendingTowers)
            TakeOverTower(*pending.Tower);
    }
    if (m_dummyTower)
        TakeOverTower(*m_dummyTower);

    // The guest's would wait for the host's answer for ever.
    for (CTowerManager::SPendingTower& pending : m_gameSystems->towerManager->PendingTowers)
    {
        if (!pending.Tower->IsExpired)
            pending.StartTime = static_cast<float>(m_gameProfile->TimePlayed);
    }
}
