/*
 * Gives a stat modifier to the towers around a point and takes it back when the task ends. FireAt
 * fixes the centre, subscribes to tower events and serves the towers found there; from then on the
 * events add, drop or check towers again, while Process watches the time and the target mode. Each
 * tower served has an entry in m_modifiedTowers with the id that its modifier stack gave out, and
 * taking back relies on that entry. In the merged slot the towers are only marked dirty.
 */
#include "Game/Objects/Weapons/Tasks/ApplyTowerModifierTask.h"

#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/PropManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

#include <algorithm>

namespace
{
// An aircraft is buffed by what reaches the tower that it belongs to. Null when that is gone.
const CBaseTower* GetGroundTower(CBaseTower& tower)
{
    const CAircraft* aircraft = tower.AsAircraft();
    return aircraft ? aircraft->OwnerTower.Get() : &tower;
}

// The tower and its aircraft.
std::vector<CBaseTower*> GetGroup(CBaseTower& tower)
{
    std::vector<CBaseTower*> group = {&tower};
    group.insert(group.end(), tower.ChildTowers.begin(), tower.ChildTowers.end());
    return group;
}

void MarkModifiersDirty(CBaseTower& tower)
{
    tower.ModifiersDirty = true;
    for (CBaseTower* child : tower.ChildTowers)
        child->ModifiersDirty = true;
}

void ShowEmptyPlinth(CPropManager& props, float x)
{
    const CPropManager::SPlinth& plinth = CPropManager::GetPlinthAt(x);
    props.SetPropFrameForTowerType(plinth.icons, TOWER_GAME_DUMMY);
    props.SetPropFrameForTowerType(plinth.iconsGlow, TOWER_GAME_DUMMY);
    props.HideProp(plinth.glow);
}
} // namespace

std::unique_ptr<CWeaponTask> CApplyTowerModifierTask::Clone() const
{
    return std::make_unique<CApplyTowerModifierTask>(*this);
}

void CApplyTowerModifierTask::FireAt(CPlimb*, CVec2 origin, CVec2)
{
    if (Weapon)
        SetTower(Weapon->Tower);
    // The shot of a tower that has been sold: nothing would ever end the task.
    if (!Tower || (Tower->IsExpired && !Tower->IsInPlay && Duration <= 0.0f))
    {
        Expire();
        return;
    }
    // Process compares with this to notice that the player has changed the target mode.
    m_savedTargetMode = Tower->TargetMode;
    // The centre for both FindTowers and AffectsTower, so it must be set before either is asked.
    SetXY(TargetIsWeaponTaskOrigin ? origin : Tower->GetXY());
    ListenToTowers();

    // The own tower comes first and uses up one of NumPersists: with 3, two are left for the
    // others. Its aircraft are not served here.
    if (ApplyToUserTower)
        ApplyToTower(Tower);
    for (CBaseTower* tower : FindTowers())
    {
        if (tower == Tower && !TargetIsWeaponTaskOrigin) // a tower may have been chosen to help itself
            continue;
        // Each aircraft counts towards NumPersists like a tower.
        for (CBaseTower* member : GetGroup(*tower))
            ApplyToTower(member);
    }
}

void CApplyTowerModifierTask::ListenToTowers()
{
    CEventManager* events = GameSystems->eventManager;
    if (TerminateOnUserUpgrade)
        CObserver<CTowerUpgradedEvent>::Subscribe(events);
    if (ModifyNewlySpawnedTowers)
        CObserver<CTowerSpawnedEvent>::Subscribe(events);
    CObserver<CTowerMovedEvent>::Subscribe(events);
    CObserver<CTowerRemovedEvent>::Subscribe(events);
}

std::vector<CBaseTower*> CApplyTowerModifierTask::FindTowers() const
{
    CTowerManager& towers = *GameSystems->towerManager;
    std::vector<CBaseTower*> found;
    // The filter belongs to the shared tower manager. It is cleared after the search, or it would
    // narrow the next one made by somebody else.
    towers.Filter = TowerFilter;
    if (UsesArea)
        towers.GetTowersInRect(GetXY(), AreaSize, found);
    else
        towers.GetTowersInRadius(Modifiers.TargetRange(Range), GetXY(), found);
    towers.Filter.Clear();
    return found;
}

void CApplyTowerModifierTask::Process(const SGameTime& time)
{
    m_elapsed += time.frameTime;
    // A duration of 0 or less never runs out.
    const bool timeIsUp = Duration > 0.0f && Duration <= m_elapsed;
    if (timeIsUp || (TerminateOnUserTargetChange && Tower && Tower->TargetMode != m_savedTargetMode))
        End();
}

void CApplyTowerModifierTask::End()
{
    // It is deleted only in the next step, and must not buff anybody until then.
    UnsubscribeAll();
    RemoveFromAllTowers();
    Expire();
}

bool CApplyTowerModifierTask::AffectsTower(const CBaseTower* tower) const
{
    if (!tower)
        return false;
    // The own tower counts as reached wherever it stands.
    if (tower == Tower && ApplyToUserTower)
        return true;
    const CVec2 way = tower->GetXY() - GetXY();
    // AreaSize is the full width and height around the centre: an x of 100 reaches 50 to either
    // side, edge included.
    if (UsesArea)
        return std::abs(way.x) <= AreaSize.x * 0.5f && std::abs(way.y) <= AreaSize.y * 0.5f;
    const float range = Modifiers.TargetRange(Range);
    return way.LengthSquared() <= range * range;
}

auto CApplyTowerModifierTask::FindEntry(const CBaseTower* tower) -> std::vector<SModifiedTower>::iterator
{
    return std::ranges::find(m_modifiedTowers, tower, [](const SModifiedTower& entry) { return entry.tower.Get(); });
}

void CApplyTowerModifierTask::ApplyToTower(CBaseTower* tower)
{
    // One entry for each tower: a second copy in the same slot would add up, and only one id could
    // be found again.
    if (NumPersists == 0 || FindEntry(tower) != m_modifiedTowers.end())
        return;

    // Stays None in the merged slot, where the tower is given no modifier of its own and TakeBack
    // needs no id.
    eModifierId id = eModifierId::None;
    if (PriorityLevel == c_mergedBuffSlot)
        MarkModifiersDirty(*tower);
    else
    {
        if (ReplacesPriorityLevel)
            tower->Modifiers.ClearSlot(PriorityLevel);
        id = tower->Modifiers.AddModifier(Modifier, PriorityLevel);
    }
    m_modifiedTowers.push_back({CTrackedPointer<CBaseTower>(tower), id});
    // A negative count is left alone and so stays unlimited.
    if (NumPersists > 0)
        --NumPersists;
    FireSubTasks(nullptr, tower->GetXY(), GetDirection());
}

// Leaves the entry in the list for the caller to erase, so that RemoveFromAllTowers can loop over
// the list while it calls this.
void CApplyTowerModifierTask::TakeBack(const SModifiedTower& entry) const
{
    if (!entry.tower)
        return;
    if (PriorityLevel == c_mergedBuffSlot)
        MarkModifiersDirty(*entry.tower);
    else
        entry.tower->Modifiers.RemoveModifier(entry.id, PriorityLevel);
}

// The tower's share of NumPersists is not given back here; the spawn handler does that itself.
void CApplyTowerModifierTask::RemoveFromTower(CBaseTower* tower)
{
    const auto entry = FindEntry(tower);
    if (entry == m_modifiedTowers.end())
        return;
    TakeBack(*entry);
    m_modifiedTowers.erase(entry);
}

void CApplyTowerModifierTask::RemoveFromAllTowers()
{
    for (const SModifiedTower& entry : m_modifiedTowers)
        TakeBack(entry);
    m_modifiedTowers.clear();
}

void CApplyTowerModifierTask::HandleEvent(const CTowerUpgradedEvent& event)
{
    if (event.Tower == Tower)
        End();
}

void CApplyTowerModifierTask::HandleEvent(const CTowerSpawnedEvent& event)
{
    CBaseTower* tower = event.Tower;
    // An aircraft is measured from the tower it belongs to, but the filter is asked about the
    // aircraft itself. If that tower is gone, AffectsTower gets null and says no.
    if (tower == Tower || !AffectsTower(GetGroundTower(*tower)) || !TowerFilter.Matches(*tower))
        return;
    // It was counted while it was dragged here.
    if (NumPersists >= 0 && FindEntry(tower) != m_modifiedTowers.end())
        ++NumPersists;
    // With 0 left after the drag, the step above makes it 1 and ApplyToTower brings it back to 0.
    // Without that step the tower would lose the modifier here and be refused a new one.
    RemoveFromTower(tower);
    ApplyToTower(tower);
}

void CApplyTowerModifierTask::HandleEvent(const CTowerRemovedEvent& event)
{
    // Nothing is taken back from a tower that is leaving. This comes before the test for an empty
    // list, so that the last tower's leaving ends the task.
    std::erase_if(m_modifiedTowers,
                  [&](const SModifiedTower& entry) { return !entry.tower || entry.tower.Get() == event.Tower; });
    if (event.Tower == Tower || (TargetIsWeaponTaskOrigin && m_modifiedTowers.empty()))
        End();
}

void CApplyTowerModifierTask::HandleEvent(const CTowerMovedEvent& event)
{
    CBaseTower* tower = event.Tower;
    // Done before ModifyMovingTowers is asked, since leaving the crucible matters to tasks that
    // ignore moves too.
    if (event.ByAircraft && tower != Tower)
        LeaveCrucible(*tower, event.PreviousX);
    if (!ModifyMovingTowers)
        return;
    if (tower != Tower)
        return UpdateTower(*tower);
    if (!event.ByAircraft || TargetIsWeaponTaskOrigin)
        return;
    SetXY(tower->GetXY()); // it serves its new neighbours
    // Loops over a copy, because ApplyToTower fires sub-tasks and the manager's own list need not
    // stay the same meanwhile.
    for (CBaseTower* other : std::vector(GameSystems->towerManager->GetObjects()))
        if (other != Tower)
            UpdateTower(*other);
}

// Its aircraft have what it has.
void CApplyTowerModifierTask::UpdateTower(CBaseTower& tower)
{
    // The filter is asked about the tower alone, and its aircraft follow the answer.
    const bool isReached = AffectsTower(&tower) && TowerFilter.Matches(tower);
    // Calling this again for the same place changes nothing: ApplyToTower skips those with an
    // entry, RemoveFromTower those without.
    for (CBaseTower* member : GetGroup(tower))
        isReached ? ApplyToTower(member) : RemoveFromTower(member);
}

// In the crucible the plinths are the track's water.
void CApplyTowerModifierTask::LeaveCrucible(CBaseTower& tower, float previousX)
{
    const CMap* map = GameSystems->currentMap;
    const CGameRules* rules = GameSystems->gameRules;
    // Any mask flag under the tower means that it has not left yet.
    if (!map || !rules || !rules->waterToCrucible || !tower.IsInCrucible || map->GetMaskFlagsUnderTower(&tower))
        return;

    for (CBaseTower* leaver : GetGroup(tower))
    {
        // Once this is cleared, the other tasks that hear of the same move return at the test
        // above.
        leaver->IsInCrucible = false;
        RemoveFromTower(leaver);
        // Only the first task to hear of the move gets here, and that need not be the plinth's own.
        for (CWeaponTask* task : GameSystems->weaponTaskManager->GetTowerModifierTasks())
            if (task->FiringContext.weaponType == WEAPON_CRUCIBLE_BOOST)
                static_cast<CApplyTowerModifierTask*>(task)->RemoveFromTower(leaver);
    }

    // The plinth is found by the x that the tower came from, so without a previous x there is none
    // to empty.
    const CGameProfile* game = GameSystems->currentGame;
    if (game && game->GameType == eGameType::TheCrucible && previousX != CTowerMovedEvent::c_noPreviousX &&
        map->GetProps())
        ShowEmptyPlinth(*map->GetProps(), previousX);
}
