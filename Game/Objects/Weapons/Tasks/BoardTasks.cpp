/*
 * Builds towers and lays ground on behalf of weapon tasks. A create task sets its tower up
 * completely, hands it to the tower manager, and then either ends at once or stays until the
 * lifetime runs out or the tower is removed. A terrain task owns a mask modifier that it lends to
 * the map. The modifier's list of towers decides whether the task's own tower may be sold, and
 * which towers go when that one does.
 */
#include "Game/Objects/Weapons/Tasks/BoardTasks.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameScreenInterface.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMaskModifier.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

#include <algorithm>

std::unique_ptr<CWeaponTask> CCreateTowerTask::Clone() const
{
    return std::make_unique<CCreateTowerTask>(*this);
}

void CCreateTowerTask::FireAt(CPlimb* target, CVec2 origin, CVec2 direction)
{
    CTowerFactory& factory = *GameSystems->towerFactory;
    std::unique_ptr<CBaseTower> tower;
    // Without a tower there is no owner to build for. A parent that has expired gets no child
    // either.
    if (Tower && !(HasParentTower && Tower->IsExpired))
        tower = factory.InstantiateTower(factory.GetTypeName(TowerType) + ".tower", Tower->OwnerId);
    if (!tower)
    {
        Expire();
        return;
    }

    // The direction is used as an offset with its full length: (100, 100) and (20, 0) give (120,
    // 100).
    const CVec2 position = origin + direction;
    CreatedTower = tower.get();
    SetUpTower(*tower, position);
    Subscribe(GameSystems->eventManager);
    // Ownership goes to the manager here; CreatedTower only tracks the tower.
    GameSystems->towerManager->AddDeferredTower(tower.release());
    GameSystems->towerManager->AddDeferredNow = true;

    FireSubTasks(target, position, direction);
    if (!HasLifetime)
        Expire();
}

// Needs Tower to be set when the parent's levels are copied, which FireAt has checked.
void CCreateTowerTask::SetUpTower(CBaseTower& tower, CVec2 position) const
{
    // Before the upgrades, which would else offer its abilities to the player: a copy could then make copies.
    tower.IsTaskCreated = true;
    tower.TowerColour = TowerColour;
    tower.SetXY(position);
    if (HasParentTower)
        tower.SetParentTower(Tower);
    if (UseParentTowerUpgradeLevel)
    {
        // Upgrades go one level at a time: a parent at 2 and 1 takes three calls.
        for (const uint32_t path : {UPGRADE_PATH_A, UPGRADE_PATH_B})
            for (int32_t level = 0; level < Tower->GetUpgradeLevel(path); ++level)
                GameSystems->towerManager->UpgradeTower(&tower, path, false);
    }

    tower.CanUpgradeInMenu = false;
    if (GameSystems->gameScreen && GameSystems->gameScreen->IsCoop())
        tower.CanBeSold = false;
    if (HasLifetime)
    {
        tower.TowerHasLimitedTime = true;
        tower.TowerLimitedTimeRemaining = TowerLifetime;
    }
}

void CCreateTowerTask::Process(const SGameTime& time)
{
    // The lifetime stands still while no round is running.
    if (!HasLifetime || !GameSystems->roundManager->running)
        return;
    TowerLifetime -= time.frameTime;
    if (TowerLifetime > 0.0f)
        return;
    if (CreatedTower)
    {
        CreatedTower->IsExpired = true;
        FireSubTasks(nullptr, CreatedTower->GetXY(), GetDirection());
    }
    Expire();
}

void CCreateTowerTask::HandleEvent(const CTowerRemovedEvent& event)
{
    // A tower that leaves early ends the task without the closing sub-tasks.
    if (event.Tower == CreatedTower.Get())
        Expire();
}

CChangeTerrainTask::CChangeTerrainTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_CHANGE_TERRAIN) {}

// The ground and the subscriptions are not copied: each clone makes its own in FireAt.
CChangeTerrainTask::CChangeTerrainTask(const CChangeTerrainTask& other)
    : CWeaponTask(other), CObservers(), Mask(other.Mask), Radius(other.Radius), AreaSize(other.AreaSize),
      UsesArea(other.UsesArea)
{
}

// The map was given a plain pointer, which must be withdrawn before the modifier is destroyed.
CChangeTerrainTask::~CChangeTerrainTask()
{
    RestoreGround();
}

std::unique_ptr<CWeaponTask> CChangeTerrainTask::Clone() const
{
    return std::make_unique<CChangeTerrainTask>(*this);
}

void CChangeTerrainTask::FireAt(CPlimb*, CVec2 origin, CVec2)
{
    // Only its tower's leaving ends it, so that must be still to come.
    if (!Tower || (Tower->IsExpired && !Tower->IsInPlay))
    {
        Expire();
        return;
    }
    SubscribeAll(GameSystems->eventManager);
    if (UsesArea)
        TerrainModifier = std::make_unique<CAreaMapMaskModifier>(origin, AreaSize, Mask);
    else
        TerrainModifier = std::make_unique<CCircleMapMaskModifier>(origin, Mask, Radius);
    if (GameSystems->currentMap)
        GameSystems->currentMap->AddMaskModifier(TerrainModifier.get());
}

void CChangeTerrainTask::Process(const SGameTime&)
{
    UpdateSaleBlock();
}

// A tower may have laid several grounds, and one that carries something is enough.
void CChangeTerrainTask::UpdateSaleBlock()
{
    // Goes on only when this ground has gained its first tower or lost its last.
    if (!Tower || CarriesTowers() == m_carriedTowers)
        return;
    m_carriedTowers = CarriesTowers();
    const auto blocksSale = [this](const CWeaponTask* task)
    {
        return task && task->TaskType == TASK_CHANGE_TERRAIN && task->Tower.Get() == Tower.Get() &&
               static_cast<const CChangeTerrainTask*>(task)->CarriesTowers();
    };
    // If this ground is now empty but another one of the same tower still carries something, the
    // sale stays blocked.
    Tower->IsSaleBlocked =
        m_carriedTowers || std::ranges::any_of(GameSystems->weaponTaskManager->GetObjects(), blocksSale);
}

bool CChangeTerrainTask::CarriesTowers() const
{
    return TerrainModifier && !TerrainModifier->towers.empty();
}

// The modifier leaves the map but is not destroyed, as the removal handler still goes through its
// towers after this call.
void CChangeTerrainTask::Expire()
{
    UnsubscribeAll();
    RestoreGround();
    CWeaponTask::Expire();
}

void CChangeTerrainTask::RestoreGround() const
{
    if (TerrainModifier && GameSystems->currentMap)
        GameSystems->currentMap->RemoveMaskModifier(TerrainModifier.get());
}

void CChangeTerrainTask::HandleEvent(const CTowerRemovedEvent& event)
{
    if (event.Tower != Tower)
    {
        // Keeps the list free of towers that are gone.
        std::erase(TerrainModifier->towers, event.Tower);
        return;
    }
    // This unsubscribes first, so the removal of the towers below cannot change the list during
    // the loop.
    Expire();
    for (CBaseTower* tower : TerrainModifier->towers)
    {
        tower->PayOut();
        tower->IsExpired = true;
    }
}

void CChangeTerrainTask::HandleEvent(const CTowerSpawnedEvent& event)
{
    if (std::ranges::find(TerrainModifier->towers, event.Tower) == TerrainModifier->towers.end())
        return;
    // Done at once, so that the sale is blocked without waiting for the next Process.
    UpdateSaleBlock();
    FireSubTasks(nullptr, event.Tower->GetXY(), GetDirection());
}
