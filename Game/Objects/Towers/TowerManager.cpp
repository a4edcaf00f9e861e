// The lists of towers and the step. TowerManagerQueries.cpp finds towers, TowerManagerProgress.cpp upgrades them.

#include "Game/Objects/Towers/TowerManager.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/Spinner.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Weapons/Tasks/ApplyTowerModifierTask.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"

#include <cmath>

namespace
{

constexpr float c_spinnerInterval = 0.05f;
constexpr float c_spinnerStep = 30.0f;

// An aircraft covers its pad, so the spinner goes on top of that.
CBaseTower& GetSpinnerHolder(CBaseTower& tower)
{
    return tower.ChildTowers.empty() ? tower : *tower.ChildTowers.front();
}

// Buffs of one stat don't add up: the oldest that changes it wins. Only these stats take part.
void MergeTowerModifiers(CTowerStatModifier& merged, const CTowerStatModifier& later)
{
    // Each stat is tried on a base of 100 to see whether a modifier changes it. If the first buff
    // makes it 110, it is taken over; a second that makes it 120 then finds 110 in the merged one
    // and is left out, however strong it is.
    constexpr float c_probe = 100.0f;
    const auto takeOver = [&](TOWER_STAT stat, float before, float after)
    {
        constexpr float c_tolerance = 0.01f;
        if (std::abs(before - c_probe) <= c_tolerance && std::abs(after - c_probe) > c_tolerance)
            merged.Stats[stat] = later.Stats[stat];
    };
    for (const TOWER_STAT stat :
         {STAT_COST, STAT_TARGET_RANGE, STAT_FIRE_DELAY, STAT_COOLDOWN, STAT_ABILITY_COOLDOWN, STAT_CASH_PER_POP})
        takeOver(stat, merged.Apply(stat, c_probe), later.Apply(stat, c_probe));
    // Popping power has its own function, so it is probed apart from the stats that go through
    // Apply.
    takeOver(STAT_POPPING_POWER, float(merged.PoppingPower(c_probe)), float(later.PoppingPower(c_probe)));

    if (!merged.CamoOverride)
        merged.CamoOverride = later.CamoOverride;
    if (!merged.PopAllOverride)
        merged.PopAllOverride = later.PopAllOverride;
}

} // namespace

CTowerManager::~CTowerManager()
{
    CTowerManager::DeleteAll();
}

void CTowerManager::LoadSounds()
{
    const C_GameSFXManager& sounds = C_GameSFXManager::GetInstance();
    SellSoundId = sounds.GetSoundID("TOWER_SELL");
    PlaceSoundId = sounds.GetSoundID("TOWER_PLACE");
    UpgradeSoundId = sounds.GetSoundID("TOWER_UPGRADE");
    LevelUpSoundId = sounds.GetSoundID("TOWER_LEVEL_UP");
}

void CTowerManager::Add(CBaseTower* tower)
{
    if (tower->IsInPlay)
        return;
    // A tower that comes in ahead of its agreed moment must leave the pending list, or it would be
    // drawn and counted twice.
    RemovePendingTower(tower);
    m_objects.push_back(tower);
    AllTowers.push_back(tower);
    tower->IsInPlay = true;
    // Without this the refresh on the next line could return early and leave the tower without its
    // buffs.
    tower->ModifiersDirty = true;
    RefreshTowerModifierSlot(*tower); // a Drum Hut helps with what is fired on arriving, too
    tower->OnAddedToGame();
    m_systems->eventManager->SendEvent(CTowerSpawnedEvent(tower));
    AddChildrenOf(*tower);
}

void CTowerManager::AddChildrenOf(const CBaseTower& tower)
{
    CAircraftManager& aircraft = *m_systems->aircraftManager;
    for (size_t i = 0; i < tower.ChildTowers.size(); ++i)
    {
        // The aircraft stops being a preview before it is handed over, so it isn't in both lists.
        std::erase(aircraft.PreviewTowers, tower.ChildTowers[i]);
        aircraft.Add(tower.ChildTowers[i]);
    }
}

// Nothing is deleted here. As the tower leaves AllTowers too, the caller must delete it or list it
// there again, as DiscardTower does while references remain.
void CTowerManager::Remove(CBaseTower* tower)
{
    if (!std::erase(m_objects, tower))
        return;
    std::erase(AllTowers, tower);
    tower->IsInPlay = false;
    if (HoveredTower == tower)
        HoveredTower = nullptr;
}

void CTowerManager::DeleteAll()
{
    // DiscardTower takes the entry out of the list itself, which is what ends these loops.
    while (!PendingTowers.empty())
        DiscardTower(PendingTowers.back().Tower);
    while (!DeferredTowers.empty())
        DiscardTower(DeferredTowers.back());
    PreviewTowers.clear();
    AddDeferredNow = false;
    HoveredTower = nullptr;
    m_objects.clear();
    // The list is emptied before the first delete, so nothing that a destructor calls can find a
    // deleted tower in it.
    for (CBaseTower* tower : std::exchange(AllTowers, {}))
        delete tower;
}

void CTowerManager::AddPreviewTower(CBaseTower* tower)
{
    PreviewTowers.push_back(tower);
}

void CTowerManager::AddAllPreviewTowers()
{
    // Works on a copy, as Add may set off changes to the list. The previews stay listed until
    // ClearGhostTowers.
    for (CBaseTower* tower : std::vector(PreviewTowers))
        Add(tower);
}

void CTowerManager::AddPendingTower(float startTime, CBaseTower* tower)
{
    if (ShowBuildSpinner && m_systems->textureManager)
    {
        SSpriteInfo* cell = m_systems->textureManager->GetSpriteInfoPtr("in_game_hud", "building_animation");
        GetSpinnerHolder(*tower).BuildSpinner = std::make_unique<CSpinner>(c_spinnerInterval, c_spinnerStep, cell);
    }
    PendingTowers.push_back({startTime, tower});
}

void CTowerManager::RemovePendingTower(CBaseTower* tower)
{
    if (!std::erase_if(PendingTowers, [tower](const SPendingTower& pending) { return pending.Tower == tower; }))
        return;
    tower->BuildSpinner.reset();
    // Clears both possible holders, so it doesn't matter whether the tower had its aircraft when
    // the spinner was made.
    GetSpinnerHolder(*tower).BuildSpinner.reset();
}

void CTowerManager::DiscardTower(CBaseTower* tower)
{
    if (!tower)
        return;
    RemovePendingTower(tower);
    std::erase(PreviewTowers, tower);
    std::erase(DeferredTowers, tower);
    Remove(tower);
    if (m_systems->currentMap)
        m_systems->currentMap->ForgetTower(tower);
    // Remove has just taken a tower in play out of AllTowers, so one still found here was
    // discarded before. Going on would lower its reference count a second time.
    if (std::ranges::count(AllTowers, tower))
        return; // it has left already, and waits for its last reference

    tower->IsExpired = true;
    tower->OnRemovedFromGame();
    tower->RemoveChildren();
    // With a count of 2, one reference remains and the tower waits in AllTowers, out of play,
    // until DeleteUnreferencedTowers sees the count at 0.
    if (--tower->RefCount > 0)
        AllTowers.push_back(tower);
    else
        delete tower;
}

// Pending towers come first and so take part in this step; deferred ones come after the live
// towers and are first processed in the next. Towers whose last reference went during the live
// step are deleted in between.
void CTowerManager::Update(const SGameTime& time)
{
    bool anyAdded = UpdatePendingTowers(time);
    UpdateLiveTowers(time);
    DeleteUnreferencedTowers();
    anyAdded |= UpdateDeferredTowers();
    for (CBaseTower* tower : PreviewTowers)
        RefreshTowerModifierSlot(*tower);
    if (anyAdded)
        SortForDrawing();
}

bool CTowerManager::UpdatePendingTowers(const SGameTime& time)
{
    const CGameProfile* game = m_systems->currentGame;
    bool anyAdded = false;
    for (size_t i = 0; i < PendingTowers.size();)
    {
        // A copy, not a reference: Add and DiscardTower erase the entry while its values are still
        // in use.
        const auto [startTime, tower] = PendingTowers[i];
        if (game && startTime >= 0.0f && game->TimePlayed >= startTime)
        {
            Add(tower);
            // Add does this too, but returns early for a tower that is already in play. The entry
            // would then stay at this index and the loop would never end.
            RemovePendingTower(tower);
            anyAdded = true;
        }
        else if (tower->IsExpired)
        {
            m_systems->eventManager->SendEvent(CTowerRemovedEvent(tower));
            DiscardTower(tower);
        }
        else
        {
            if (tower->BuildSpinner)
                tower->BuildSpinner->Process(time);
            ++i;
        }
    }
    return anyAdded;
}

// By index: an aircraft may launch another.
void CTowerManager::UpdateLiveTowers(const SGameTime& time)
{
    for (size_t i = 0; i < m_objects.size();)
    {
        CBaseTower* const tower = m_objects[i];
        // One that was sold since the last step gets no parting shot.
        if (!tower->IsExpired)
        {
            // Comes before Process, so that the tower acts on its current buffs in this step.
            RefreshTowerModifierSlot(*tower);
            tower->Process(time);
        }
        // Asked again because Process may have expired the tower. DiscardTower then moves the next
        // one to this index, so i only advances for a tower that stays.
        if (!tower->IsExpired)
        {
            ++i;
            continue;
        }
        // Must precede DiscardTower, which may delete the tower that the event points to.
        m_systems->eventManager->SendEvent(CTowerRemovedEvent(tower));
        DiscardTower(tower);
    }
}

void CTowerManager::DeleteUnreferencedTowers()
{
    for (size_t i = 0; i < AllTowers.size();)
    {
        CBaseTower* const tower = AllTowers[i];
        if (tower->IsInPlay || tower->RefCount > 0)
        {
            ++i;
            continue;
        }
        AllTowers.erase(AllTowers.begin() + std::ptrdiff_t(i));
        delete tower;
    }
}

bool CTowerManager::UpdateDeferredTowers()
{
    // The flag is used up by one step. Until it is set, the deferred towers only have their buffs
    // kept up to date.
    if (!std::exchange(AddDeferredNow, false))
    {
        for (CBaseTower* tower : DeferredTowers)
            RefreshTowerModifierSlot(*tower);
        return false;
    }
    // What these build on arriving waits for the next step.
    const std::vector<CBaseTower*> arrivals = std::exchange(DeferredTowers, {});
    for (CBaseTower* tower : arrivals)
        Add(tower);
    return !arrivals.empty();
}

void CTowerManager::RefreshTowerModifierSlot(CBaseTower& tower)
{
    if (!tower.ModifiersDirty)
        return;
    tower.ModifiersDirty = false;
    // The slot is emptied before the early return below, so buffs that no longer apply vanish even
    // when no task is left or the airfield is gone.
    tower.Modifiers.ClearSlot(c_mergedBuffSlot);

    // An aircraft has the buffs of its airfield, wherever it flies.
    CBaseTower* const buffed = tower.AsAircraft() ? tower.AsAircraft()->OwnerTower.Get() : &tower;
    const CWeaponTaskManager& tasks = *m_systems->weaponTaskManager;
    if (!buffed || tasks.GetObjects().empty())
        return;

    CTowerStatModifier merged;
    for (CWeaponTask* task : tasks.GetTowerModifierTasks())
    {
        auto& buff = static_cast<CApplyTowerModifierTask&>(*task);
        // Buffs of other priority levels are passed over. Where several change one stat, the order
        // of the task list decides, since the merge keeps the first.
        if (!buff.IsExpired && buff.PriorityLevel == c_mergedBuffSlot && buff.AffectsTower(buffed) &&
            buff.TowerFilter.Matches(*buffed))
            MergeTowerModifiers(merged, buff.Modifier);
    }
    tower.Modifiers.AddModifier(merged, c_mergedBuffSlot);
}

void CTowerManager::SortForDrawing(std::vector<CBaseTower*>& towers)
{
    // False sorts before true, so a ground tower at y 300 still comes before any other at y 50.
    // The stable sort keeps towers of equal y from swapping places.
    std::ranges::stable_sort(towers, {},
                             [](const CBaseTower* t) { return std::pair(!(t->Type & c_groundTowers), t->GetY()); });
}

void CTowerManager::Draw()
{
    // Ranges get a pass of their own so that they lie beneath all the towers in play.
    for (CBaseTower* tower : m_objects)
        if (tower->IsSelected)
            tower->DrawRange();
    for (CBaseTower* tower : m_objects)
        tower->Draw();
    for (const SPendingTower& pending : PendingTowers)
        pending.Tower->Draw();
    if (HoveredTower && !(HoveredTower->Type & c_groundTowers)) // or it would hide who stands on it
        HoveredTower->Draw();
    for (CBaseTower* tower : PreviewTowers)
    {
        tower->DrawRange();
        tower->Draw();
    }
}

void CTowerManager::CollectTargetPointChanges(SGameNetTick& tick)
{
    for (CBaseTower* tower : m_objects)
        if (tower->IsLocal())
            tower->AppendTargetPointChange(tick);
}

void CTowerManager::ResetTowerStateFlag()
{
    for (CBaseTower* tower : m_objects)
        tower->IsSelected = false;
    for (const SPendingTower& pending : PendingTowers)
        pending.Tower->IsSelected = false;
}
