#include "Game/Objects/Profile/SavedTower.h"

#include "Framework/Math/Angles.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/SaveDocument.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Game/Objects/Weapons/Tasks/SacrificeTask.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

#include <ranges>

namespace
{

constexpr int32_t c_templeWeaponSlot = 7; // the one that the sacrifice makes stronger
constexpr uint64_t c_birdNests = TOWER_RADADACTYL | TOWER_RADADACTYL_PRO;
constexpr uint64_t c_bushes = TOWER_PLIMBBERRY_BUSH | TOWER_PLIMBBERRY_BUSH_PRO;

bool IsManualTargetMode(int32_t mode)
{
    return mode == TARGET_MANUAL_ACTIVE || mode == TARGET_MANUAL_PASSIVE;
}

int32_t CountSlots(const CBaseTower& tower)
{
    return static_cast<int32_t>(tower.WeaponSlots.size());
}

std::vector<CWeapon*> WeaponsOfType(const CBaseTower& tower, uint32_t type)
{
    std::vector<CWeapon*> weapons;
    for (const auto& slot : tower.WeaponSlots)
        if (CWeapon* const weapon = slot->GetWeapon(); weapon && weapon->Type == type)
            weapons.push_back(weapon);
    return weapons;
}

CWeapon* FirstWeaponOfType(const CBaseTower& tower, uint32_t type)
{
    const std::vector<CWeapon*> weapons = WeaponsOfType(tower, type);
    return weapons.empty() ? nullptr : weapons.front();
}

CWeapon* GetTempleWeapon(const CBaseTower& tower)
{
    const CWeaponSlot* const slot = tower.GetWeaponSlot(c_templeWeaponSlot);
    return slot && slot->IsEnabled ? slot->GetWeapon() : nullptr;
}

// A bush is one projectile that stays where it is; what it has left is its size.
CProjectile* FindBushProjectile(const CBaseTower& tower)
{
    const uint32_t type = tower.Type == TOWER_PLIMBBERRY_BUSH ? WEAPON_PLIMBBERRY_BUSH : WEAPON_PLIMBBERRY_BUSH_PRO;
    for (const CWeapon* const weapon : WeaponsOfType(tower, type))
    {
        std::vector<CWeaponTask*> tasks;
        weapon->CollectTasksOfType(TASK_PROJECTILE, tasks);
        if (!tasks.empty())
            return dynamic_cast<CProjectile*>(tasks.front());
        QZLog("****** ERROR: trying to save plimbberry bush that has no projectiles *********");
    }
    return nullptr;
}

void CaptureHelicopter(SSavedTower& saved, const CAircraft& helicopter)
{
    const int32_t mode =
        helicopter.FlightMode == FLIGHT_REDEPLOY_TOWER ? helicopter.PreviousFlightMode : helicopter.FlightMode;
    saved.HeliPosition = helicopter.GetXY();
    saved.HeliFlightMode = static_cast<uint32_t>(mode);
    if (mode != FLIGHT_PATROL)
    {
        saved.HeliTargetPosition = helicopter.FollowPoint;
        return;
    }
    saved.HeliPatrolPointA = helicopter.Patrol.PatrolPointA;
    saved.HeliPatrolPointB = helicopter.Patrol.PatrolPointB;
    saved.HeliTargetPatrolState = helicopter.Patrol.PatrolTarget;
}

void CaptureAircraft(SSavedTower& saved, const CBaseTower& tower)
{
    for (CBaseTower* const child : tower.ChildTowers)
    {
        const CAircraft* const aircraft = child->AsAircraft();
        if (aircraft && aircraft->Type == TOWER_HELI_PILOT_AIRCRAFT)
            CaptureHelicopter(saved, *aircraft);
        else if (aircraft && aircraft->Type == TOWER_ACE_PLANE)
        {
            saved.AceFlightPath = aircraft->FlightPathIndex;
            saved.AceFlightPathDistanceTravelled = aircraft->PathDistance;
        }
    }
}

void CaptureTemple(SSavedTower& saved, const CBaseTower& tower)
{
    // In mid-sacrifice it has no weapon at all, and a rebuilt temple does not sacrifice again.
    for (const CWeaponTask* const task : tower.GameSystems->weaponTaskManager->GetObjects())
        if (task->TaskType == TASK_SACRIFICE && task->Tower == &tower && !task->IsExpired)
        {
            const CSacrificeTask::SOutcome outcome = static_cast<const CSacrificeTask*>(task)->GetOutcome();
            saved.EnabledWeaponSlots = outcome.enabledSlots;
            saved.TempleBonusDamage = outcome.bonusDamage;
            return;
        }

    saved.EnabledWeaponSlots.emplace();
    for (const auto& slot : tower.WeaponSlots)
        saved.EnabledWeaponSlots->push_back(slot->IsEnabled);
    if (const CWeapon* const weapon = GetTempleWeapon(tower))
        saved.TempleBonusDamage = weapon->SacrificeBonus;
}

void CaptureCreepers(SSavedTower& saved, const CBaseTower& tower)
{
    saved.Creepers.emplace();
    const CWeapon* const weapon = FirstWeaponOfType(tower, WEAPON_PLIMBBERRY_BUSH_CREEPERS);
    if (!weapon)
        return;
    saved.RoundsSinceLastCreeperShot = static_cast<int32_t>(weapon->RoundsSinceShot);
    for (const CWeaponTask* const task : weapon->LiveTasks)
    {
        if (task->IsExpired || (task->TaskType != TASK_PROJECTILE && task->TaskType != TASK_EFFECT))
            continue;
        const auto* const creeper = dynamic_cast<const CProjectile*>(task);
        saved.Creepers->push_back({task->GetXY(), creeper ? creeper->NumPersists : -1, task->GetAngle()});
    }
}

// A mill's other heaps don't outlive the round.
void CaptureRootedHeaps(SSavedTower& saved, const CWeapon& mill)
{
    saved.RootedHeaps.emplace();
    std::vector<CWeaponTask*> heaps;
    mill.CollectTasksOfType(TASK_PROJECTILE, heaps);
    for (const CWeaponTask* const task : heaps)
    {
        const auto& heap = static_cast<const CProjectile&>(*task);
        if (heap.GrowsOnRoundEnd && !heap.IsExpired)
            saved.RootedHeaps->emplace_back(heap.NumPersists, heap.TimeAlive);
    }
}

void CaptureWeapons(SSavedTower& saved, const CBaseTower& tower)
{
    if (tower.Type == TOWER_SUPER_MONKEY && tower.UpgradePathA == c_maxUpgradeLevel)
        CaptureTemple(saved, tower);
    if (const CWeapon* bank = tower.Type == TOWER_BANANA_FARM ? FirstWeaponOfType(tower, WEAPON_MONKEY_BANK) : nullptr)
        saved.BankedMoney = bank->HeldMoney;
    if (tower.Type & c_birdNests)
        saved.BirdCount = static_cast<int32_t>(std::ranges::count_if(
            tower.WeaponSlots, [](const auto& slot) { return slot->GetWeapon() && slot->GetWeapon()->IsOutOfAmmo(); }));
    if (const CProjectile* const bush = tower.Type & c_bushes ? FindBushProjectile(tower) : nullptr)
        saved.BushPersists = bush->NumPersists;
    if (tower.Type == TOWER_PLIMBBERRY_BUSH_PRO)
        CaptureCreepers(saved, tower);
    if (const CWeapon* const mill = FirstWeaponOfType(tower, WEAPON_SPIKE_FACTORY))
        CaptureRootedHeaps(saved, *mill);
    for (int32_t slot = 0; slot < CountSlots(tower); ++slot)
        if (const CWeapon* const weapon = tower.GetWeapon(slot); weapon && weapon->ManuallyFired)
            saved.WeaponCooldowns.emplace_back(
                slot, weapon->State == WEAPON_STATE_COOLDOWN ? weapon->GetRemainingCooldown() : 0.0f);
}

// Builds one saved tower. The file is not trusted: what it says is cut to what the tower can be.
class CTowerRebuild
{
public:
    CTowerRebuild(const SSavedTower& saved, CBaseTower& tower, const CGameSystemPointers& systems, CVec2 shift)
        : m_saved(saved), m_tower(tower), m_systems(systems), m_shift(shift),
          m_isTemple(tower.Type == TOWER_SUPER_MONKEY && saved.UpgradePathA >= c_maxUpgradeLevel)
    {
    }

    void Run(CBaseTower* dummyTower)
    {
        Place();
        RestoreValues();
        ApplyUpgrades();
        CheckTargetMode();
        m_systems.towerManager->Add(&m_tower);
        m_systems.towerManager->ClearGhostTowers();
        m_systems.towerManager->ResetTowerStateFlag();
        if (m_isTemple && m_saved.EnabledWeaponSlots)
            RestoreTemple();
        RestoreAircraft();
        if (m_tower.Type == TOWER_BANANA_FARM)
            for (CWeapon* const bank : WeaponsOfType(m_tower, WEAPON_MONKEY_BANK))
                bank->AddMoney(m_saved.BankedMoney.value_or(0));
        if (m_tower.Type & c_birdNests)
            SendBirdsOut();
        if (m_tower.Type & c_bushes)
            RestoreBush();
        if (m_tower.Type == TOWER_PLIMBBERRY_BUSH_PRO)
            RestoreCreepers();
        if (CWeapon* const mill = FirstWeaponOfType(m_tower, WEAPON_SPIKE_FACTORY); mill && m_saved.RootedHeaps)
            ScatterRootedHeaps(*mill);
        RestoreCooldowns();
        if (m_systems.gameRules && m_systems.gameRules->waterToCrucible)
            RestoreCrucibleBoost(dummyTower);
    }

private:
    // Points on the track move with it.
    CVec2 OnTrack(CVec2 point) const
    {
        constexpr float c_farthest = 10000.0f; // far off any screen, and safe to reckon with
        point += m_shift;
        return {std::clamp(point.x, -c_farthest, c_farthest), std::clamp(point.y, -c_farthest, c_farthest)};
    }

    void Place()
    {
        m_tower.SetRandomSeed(static_cast<uint32_t>(EngineRand()));
        m_tower.SetXY(OnTrack({m_saved.Position[0], m_saved.Position[1]}));
        m_tower.SetChildTowersPosition(m_tower.GetXY());
        if (m_systems.currentMap)
            m_systems.currentMap->RememberTower(&m_tower, m_tower.GetXY());
    }

    void RestoreValues()
    {
        m_tower.SetPopCount(*m_saved.PopCount);
        m_tower.MoneySpent = static_cast<int32_t>(std::min<uint32_t>(m_saved.MoneySpent, INT32_MAX / 2));
        m_tower.CanUpgradeInMenu = m_saved.CanUpgradeInMenu.value_or(true);
        m_tower.CanBeSold = m_saved.CanBeSold;
        m_tower.Age = m_saved.Age;
        m_tower.TargetMode = static_cast<int32_t>(*m_saved.Target);
        if (m_saved.TowerHasLimitedTime.value_or(false))
        {
            m_tower.TowerHasLimitedTime = true;
            m_tower.IsTaskCreated = true; // a copy, which must not make copies
            m_tower.TowerLimitedTimeRemaining = m_saved.TowerLimitedTimeRemaining.value_or(0.0f);
        }
        if (m_saved.TowerColour)
            m_tower.TowerColour = CRGBA(*m_saved.TowerColour);
        if (IsManualTargetMode(m_tower.TargetMode) && m_saved.TargetPosition)
            m_tower.SetTargetPosition(OnTrack(*m_saved.TargetPosition));
    }

    void ApplyUpgrades()
    {
        if (m_isTemple)
            m_tower.CanSacrifice = false; // it has had its sacrifice
        const uint32_t levelA = std::min<uint32_t>(m_saved.UpgradePathA, c_maxUpgradeLevel);
        const uint32_t levelB = std::min<uint32_t>(m_saved.UpgradePathB, c_maxUpgradeLevel);
        for (uint32_t level = 1; level <= levelA; ++level)
            m_systems.towerManager->UpgradeTower(&m_tower, UPGRADE_PATH_A, false);
        for (uint32_t level = 1; level <= levelB && STowerInfo::CanCombineLevels(levelA, level); ++level)
            m_systems.towerManager->UpgradeTower(&m_tower, UPGRADE_PATH_B, false);
    }

    void CheckTargetMode()
    {
        const std::vector<int32_t>& allowed =
            m_tower.AvailableTargetModes.empty()
                ? m_systems.towerFactory->GetTowerInfo(m_tower.Type)->selectableTargetModes
                : m_tower.AvailableTargetModes;
        // An upgrade may have chosen a mode; the player's later choice holds.
        if (const auto saved = static_cast<int32_t>(*m_saved.Target); std::ranges::count(allowed, saved) > 0)
            m_tower.TargetMode = saved;
        if (allowed.empty() || std::ranges::count(allowed, m_tower.TargetMode) > 0)
            return;
        m_tower.TargetMode = allowed.front();
        if (IsManualTargetMode(m_tower.TargetMode))
            m_tower.SetTargetPosition(m_tower.GetXY());
    }

    void RestoreTemple()
    {
        const std::vector<bool>& enabled = *m_saved.EnabledWeaponSlots;
        for (size_t slot = 0; slot < std::min(enabled.size(), m_tower.WeaponSlots.size()); ++slot)
            m_tower.WeaponSlots[slot]->IsEnabled = enabled[slot];
        CWeapon* const weapon = GetTempleWeapon(m_tower);
        if (!weapon)
            return;
        weapon->SacrificeBonus = m_saved.TempleBonusDamage.value_or(0);
        CTowerStatModifier bonus;
        bonus.Stats[STAT_DAMAGE].Addition = static_cast<float>(weapon->SacrificeBonus);
        weapon->SetEveryNthShotModifier(1, bonus);
    }

    void RestoreAircraft()
    {
        m_systems.aircraftManager->ClearGhostTowers();
        m_tower.ResetChildAircraft();
        for (CBaseTower* const child : m_tower.ChildTowers)
        {
            CAircraft* const aircraft = child->AsAircraft();
            if (aircraft && aircraft->Type == TOWER_HELI_PILOT_AIRCRAFT && m_saved.HeliFlightMode)
                RestoreHelicopter(*aircraft);
            else if (aircraft && aircraft->Type == TOWER_ACE_PLANE)
                RestorePlane(*aircraft);
        }
    }

    void RestoreHelicopter(CAircraft& helicopter)
    {
        for (const int32_t mode :
             {FLIGHT_FOLLOW_PATH, FLIGHT_PATROL, FLIGHT_FOLLOW_PLAYER, FLIGHT_LOCK_IN_PLACE, FLIGHT_PURSUIT})
            if (*m_saved.HeliFlightMode == static_cast<uint32_t>(mode))
                helicopter.SetPathMode(mode);
        if (m_saved.HeliPosition)
            helicopter.SetXY(OnTrack(*m_saved.HeliPosition));
        if (m_saved.HeliTargetPosition)
            helicopter.SetFollowPoint(OnTrack(*m_saved.HeliTargetPosition));
        if (m_saved.HeliPatrolPointA && m_saved.HeliPatrolPointB && m_saved.HeliTargetPatrolState)
            helicopter.SetPatrol({OnTrack(*m_saved.HeliPatrolPointA), OnTrack(*m_saved.HeliPatrolPointB),
                                  std::clamp(*m_saved.HeliTargetPatrolState, 0, 1)});
    }

    void RestorePlane(CAircraft& plane)
    {
        plane.SetFlightPath(std::clamp(m_saved.AceFlightPath.value_or(0), 0, FLIGHT_SHAPE_COUNT - 1), true);
        plane.PathDistance =
            std::max(0.0f, std::min(m_saved.AceFlightPathDistanceTravelled.value_or(0.0f), plane.GetRouteLength()));
        plane.UpdateFlight(0.0f);
    }

    void SendBirdsOut()
    {
        for (int32_t slot = 0; slot < std::min(m_saved.BirdCount.value_or(0), CountSlots(m_tower)); ++slot)
            if (CWeapon* const weapon = m_tower.GetWeapon(slot))
                weapon->TryFire(nullptr);
    }

    void RestoreBush()
    {
        if (m_saved.BushPersists.value_or(-1) < 0)
            return;
        if (CProjectile* const bush = FindBushProjectile(m_tower))
            bush->NumPersists = *m_saved.BushPersists;
    }

    void RestoreCreepers()
    {
        CWeapon* const weapon = FirstWeaponOfType(m_tower, WEAPON_PLIMBBERRY_BUSH_CREEPERS);
        if (!weapon)
        {
            QZLog("*************** Failed to find plimbberry bush pro creeper weapon ************");
            return;
        }
        if (const int32_t rounds = m_saved.RoundsSinceLastCreeperShot.value_or(0); rounds >= 0)
            weapon->RoundsSinceShot = static_cast<uint32_t>(rounds);
        if (m_saved.Creepers)
            for (const SSavedCreeper& creeper : *m_saved.Creepers)
                PlantCreeper(*weapon, creeper);
    }

    // A creeper is fired from deep in its weapon's tree: below the volley, the scattering and the growing.
    void PlantCreeper(CWeapon& weapon, const SSavedCreeper& saved)
    {
        const SWeaponFiringContext context = {.towerType = TOWER_PLIMBBERRY_BUSH_PRO,
                                              .weaponType = WEAPON_PLIMBBERRY_BUSH_CREEPERS,
                                              .slotIndex = m_tower.FindWeaponSlotIndex(&weapon)};
        WeaponTaskList tasks;
        m_systems.weaponFactories[0]->CloneEnabledTasks(context, {WEAPON_PLIMBBERRY_BUSH_CREEPERS, {0, 0, 0}}, tasks,
                                                        nullptr);
        const auto found = std::ranges::find(tasks, TASK_PROJECTILE, &CWeaponTask::TaskType);
        auto* const creeper = found == tasks.end() ? nullptr : dynamic_cast<CProjectile*>(found->get());
        if (!creeper)
        {
            QZLog("******* Failed to find creeper projectile ***********");
            return;
        }
        creeper->Weapon = &weapon;
        creeper->SetTower(&m_tower);
        creeper->Modifiers = m_tower.Modifiers;
        m_systems.weaponTaskManager->Add(found->release());
        creeper->FireAt(nullptr, OnTrack(saved.Position), FacingDirection(std::fmod(saved.Angle, 360.0f)));
        if (saved.Persists >= 0)
            creeper->NumPersists = saved.Persists;
    }

    // The mill throws them out anew, so they come to lie elsewhere.
    void ScatterRootedHeaps(CWeapon& mill)
    {
        constexpr size_t c_mostHeaps = 500; // no mill has so many
        for (const auto& [hits, age] : *m_saved.RootedHeaps | std::views::take(c_mostHeaps))
        {
            mill.Fire();
            auto* const heap = mill.LiveTasks.empty() ? nullptr : dynamic_cast<CProjectile*>(mill.LiveTasks.back());
            if (!heap)
                return;
            heap->NumPersists = std::clamp(hits, 1, std::max(1, static_cast<int32_t>(heap->MaxGrowth)));
            heap->TimeAlive = std::max(age, 0.0f);
        }
    }

    void RestoreCooldowns()
    {
        for (const auto& [slot, seconds] : m_saved.WeaponCooldowns)
        {
            if (!m_tower.GetWeaponSlot(slot))
                QZLog("********** weapon cooldown slot (%lu) does not exists *********", slot);
            if (CWeapon* const weapon = m_tower.GetWeapon(slot))
            {
                weapon->StartCooldown();
                weapon->Timer = weapon->GetCooldownDuration() - std::max(0.0f, seconds);
            }
        }
    }

    void RestoreCrucibleBoost(CBaseTower* dummyTower)
    {
        m_tower.IsInCrucible = m_saved.IsInCrucible.value_or(false);
        if (!m_tower.IsInCrucible || !dummyTower)
            return;
        if (CWeapon* const boost = FirstWeaponOfType(*dummyTower, WEAPON_CRUCIBLE_BOOST))
        {
            dummyTower->SetTargetPosition(m_tower.GetXY());
            boost->Fire();
            boost->StartCooldown();
        }
    }

    const SSavedTower& m_saved;
    CBaseTower& m_tower;
    const CGameSystemPointers& m_systems;
    const CVec2 m_shift;
    const bool m_isTemple;
};

} // namespace

SSavedTower SSavedTower::Capture(CBaseTower& tower, const CGameSystemPointers& systems)
{
    SSavedTower saved;
    saved.Type = systems.towerFactory->GetTypeName(tower.Type);
    saved.Position = {tower.GetX(), tower.GetY()};
    saved.PopCount = tower.GetPopCount();
    saved.Target = static_cast<uint32_t>(tower.TargetMode);
    saved.UpgradePathA = static_cast<uint32_t>(tower.UpgradePathA);
    saved.UpgradePathB = static_cast<uint32_t>(tower.UpgradePathB);
    saved.MoneySpent = static_cast<uint32_t>(tower.MoneySpent);
    saved.Age = tower.Age;
    saved.CanBeSold = tower.CanBeSold;
    if (systems.gameRules && systems.gameRules->waterToCrucible)
        saved.IsInCrucible = tower.IsInCrucible;
    // A helicopter's order is not saved, so neither is the lock that it puts on the tower.
    const CAircraft* const porter = systems.aircraftManager->FindPorterOf(tower.UniqueId);
    if (!(porter ? porter->RedeployOrder.SavedCanUpgradeInMenu : tower.CanUpgradeInMenu))
        saved.CanUpgradeInMenu = false;
    if (tower.TowerHasLimitedTime)
    {
        saved.TowerHasLimitedTime = true;
        saved.TowerLimitedTimeRemaining = tower.TowerLimitedTimeRemaining;
    }
    if (tower.TowerColour.Word() != c_White.Word())
        saved.TowerColour = tower.TowerColour.Word();
    if (IsManualTargetMode(tower.TargetMode))
        saved.TargetPosition = tower.TargetPoint;
    CaptureAircraft(saved, tower);
    CaptureWeapons(saved, tower);
    return saved;
}

void SSavedTower::Describe(CSaveDocument& file)
{
    file.Optional("Type", Type);
    file.Optional("Position", Position);
    file.Optional("PopCount", PopCount);
    file.Optional("Target", Target);
    file.Optional("UpgradePathA", UpgradePathA);
    file.Optional("UpgradePathB", UpgradePathB);
    file.Optional("MoneySpent", MoneySpent);
    file.Optional("IsInCrucible", IsInCrucible);
    file.Optional("CanUpgradeInMenu", CanUpgradeInMenu);
    file.Optional("TowerHasLimitedTime", TowerHasLimitedTime);
    file.Optional("TowerLimitedTimeRemaining", TowerLimitedTimeRemaining);
    file.Optional("Age", Age);
    file.Optional("TowerColour", TowerColour);
    file.Optional("TargetPosition", TargetPosition);
    file.Optional("HeliPosition", HeliPosition);
    file.Optional("HeliFlightMode", HeliFlightMode);
    file.Optional("HeliPatrolPointA", HeliPatrolPointA);
    file.Optional("HeliPatrolPointB", HeliPatrolPointB);
    file.Optional("HeliTargetPatrolState", HeliTargetPatrolState);
    file.Optional("HeliTargetPosition", HeliTargetPosition);
    file.Optional("AceFlightPath", AceFlightPath);
    file.Optional("AceFlightPathDistanceTravelled", AceFlightPathDistanceTravelled);
    file.Optional("EnabledWeaponSlots", EnabledWeaponSlots);
    file.Optional("TempleBonusDamage", TempleBonusDamage);
    file.Optional("BankedMoney", BankedMoney);
    file.Optional("BirdCount", BirdCount);
    file.Optional("BushPersists", BushPersists);
    file.Optional("RoundsSinceLastCreeperShot", RoundsSinceLastCreeperShot);
    if (file.IsReading())
        Creepers.emplace();
    if (Creepers)
        file.Records("Creepers", CSaveDocument::OPTIONAL, *Creepers,
                     [](CSaveDocument& element, SSavedCreeper& creeper)
                     {
                         element.Required("Position", creeper.Position);
                         element.Required("Persists", creeper.Persists);
                         element.Required("Angle", creeper.Angle);
                     });
    file.Optional("RootedHeaps", RootedHeaps);
    file.Optional("WeaponCooldowns", WeaponCooldowns);
    file.Optional("CanBeSold", CanBeSold);
}

bool SSavedTower::Rebuild(const CGameSystemPointers& systems, CVec2 shift, CBaseTower* dummyTower) const
{
    if (!Type || Position.size() != 2 || !PopCount || !Target)
        return false;
    // Only a known name may become the name of a file.
    CTowerFactory& factory = *systems.towerFactory;
    const uint64_t type = factory.GetTypeByName(*Type);
    const CBaseTower* const prototype = type ? factory.GetTowerInfo(type)->prototype.get() : nullptr;
    const bool isPlaced = prototype && prototype->Type == type && !prototype->IsAircraft;
    std::unique_ptr<CBaseTower> tower = isPlaced ? factory.InstantiateTower(*Type + ".tower", 0) : nullptr;
    if (!tower)
    {
        QZLog("The saved game has a tower of the unknown type %s", *Type);
        return false;
    }
    CTowerRebuild(*this, *tower.release(), systems, shift).Run(dummyTower); // gives it to the tower manager
    return true;
}
