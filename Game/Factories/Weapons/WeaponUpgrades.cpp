// How the weapon factory upgrades a weapon and its tasks, and copies the tasks of a shot.

#include "Game/Factories/Weapons/WeaponFactory.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/PlimbStore.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <algorithm>

namespace
{

// Modifiers reach the sub-tasks 0 to 19 of a task; one at 20 or above keeps what its filter says.
constexpr uint32_t c_switchableSubtasks = 20;

// Whether "RequiresMinUpgradeCounters", if it is there, is met.
bool MeetsMinimumCounters(const JSON_PropertyReader& reader, int32_t countA, int32_t countB)
{
    std::vector<int> least;
    // Without the key there is no condition. With [2, 0], counts of 1 and 3 fail, since both
    // minimums must be met and 1 is below 2.
    return !TryGetTuple(reader, least, 2, "RequiresMinUpgradeCounters") || (countA >= least[0] && countB >= least[1]);
}

// The first weapon of a kind to get this far leaves the upgrade with the definition, for all.
void CountTaskUpgrade(CWeapon& weapon, SWeaponInfo& info, const JsonArray& operations, int path)
{
    int32_t& counter = path == UPGRADE_PATH_A ? weapon.UpgradePathA : weapon.UpgradePathB;
    // The trees have room for counts from 0 to 4 on each path, so a fifth upgrade must not be
    // counted.
    if (counter >= SWeaponInfo::c_MaxTaskUpgrades)
    {
        QZLog("Too many upgrades");
        return;
    }
    std::vector<JsonArray>& known = info.taskUpgrades[static_cast<size_t>(path)];
    // With one upgrade known, a second weapon going from 0 to 1 adds nothing, as 1 is not below 1.
    // The first weapon to go from 1 to 2 adds its array as the second.
    if (std::ssize(known) < ++counter)
        known.push_back(operations);
}

// The factor comes after the duration's own key, so it also acts on a value changed by the same
// upgrade: a duration of 2 and a factor of 0.5 give 1. The factor starts at 1, which keeps the
// duration when its key is missing. Factors of successive upgrades multiply.
void ChangeDuration(const JSON_PropertyReader& reader, float& duration, const char* key, const char* factorKey)
{
    float factor = 1.0f;
    reader.TryGetValue(duration, key);
    reader.TryGetValue(factor, factorKey);
    duration *= factor;
}

void ChangeWeaponValues(const JSON_PropertyReader& reader, CWeapon& weapon)
{
    // The scale is set on a copy, so that the durations, money and counts below are read without
    // it.
    JSON_PropertyReader range = reader;
    range.adjustmentScale = c_DistanceScale; // a range that replaces is in screen units already
    range.TryGetValue(weapon.TargetRange, "TargetRange");
    ChangeDuration(reader, weapon.CooldownTime, "CooldownTime", "CooldownTimeMultiplier");
    ChangeDuration(reader, weapon.FireDelayTime, "FireDelayTime", "FireDelayTimeMultiplier");
    reader.TryGetValue(weapon.ManuallyFired, "ManuallyFired");
    reader.TryGetValue(weapon.TotalAmmo, "TotalAmmo");
    reader.TryGetValue(weapon.MaxMoney, "MaxMoney");
    reader.TryGetValue(weapon.InterestMultiplier, "InterestMultiplier");
    reader.TryGetValue(weapon.CanSpotFromOtherTowers, "CanSpotFromOtherTowers");
    reader.TryGetValue(weapon.CostToFire, "CostToFire");
    if (auto* store = dynamic_cast<CPlimbStore*>(&weapon))
        reader.TryGetValue(store->StoreCap, "PlimbStoreCap");
}

} // namespace

void CWeaponFactory::ApplyUpgrade(CWeapon* weapon, const JsonObject& upgrade, int path)
{
    if (!weapon || !weapon->Tower)
        return;
    const CBaseTower& tower = *weapon->Tower;
    // The tower is part of the lookup: the same weapon type on another tower type has a definition
    // of its own.
    SWeaponInfo* info = GetWeaponInfoForTower(tower.Type, static_cast<int32_t>(weapon->Type));
    const JsonArray* operations = FindArray(ReaderOf(upgrade), "TaskUpgrade");
    if (info && operations && (path == UPGRADE_PATH_A || path == UPGRADE_PATH_B))
        CountTaskUpgrade(*weapon, *info, *operations, path);

    // The task upgrade is counted by now. What returns here holds back only the weapon's own
    // values and its sprite.
    const std::optional<JSON_PropertyReader> reader = ReaderOfChanges(upgrade);
    if (!reader || !MeetsMinimumCounters(*reader, tower.UpgradePathA, tower.UpgradePathB))
        return;
    ChangeWeaponValues(*reader, *weapon);
    if (std::string name; reader->TryGetValue(name, "DefaultSprite"))
        ReplaceWeaponSprite(*weapon, name);
}

void CWeaponFactory::ReplaceWeaponSprite(CWeapon& weapon, const std::string& name)
{
    // The upgrade gives the plain name, so an active skin has to be looked up here for the new
    // sprite.
    const SSkinTextureEntry* skinned =
        m_activeSkin ? FindReplacement(m_activeSkin->projectileMap, name, c_TowerSpriteFolder) : nullptr;
    weapon.SetSprite(MakeStageSprite(LoadStage(GetTextureManager(), skinned ? skinned->location : c_TowerSpriteFolder,
                                               skinned ? skinned->GetFullName() : name, true)));
}

// Runs the elements in order, with one selection that lasts for this array only. An element that
// throws is logged and left out, and the next one still runs.
void CWeaponFactory::ApplyTaskUpgrade(const JsonArray& operations, SWeaponTaskNode& tree,
                                      const SWeaponFiringContext& context)
{
    SWeaponTaskNode* selection = nullptr;
    for (int i = 0; i < static_cast<int>(operations.size()); ++i)
    {
        try
        {
            ApplyTaskOperation(ElementAt<JsonObject>(operations, i), tree, context, selection);
        }
        catch (const JSON_PropertyException& reason)
        {
            QZLog("Element %d of a task upgrade of %s is left out: %s", i,
                  FlagsToString(CATEGORY_WEAPON_TYPE, static_cast<uint64_t>(context.weaponType)), reason.what());
        }
    }
}

void CWeaponFactory::ApplyTaskOperation(const JsonObject& element, SWeaponTaskNode& tree,
                                        const SWeaponFiringContext& context, SWeaponTaskNode*& selection)
{
    const JSON_PropertyReader reader = ReaderOf(element);
    TASK_OPERATION operation = TASK_OPERATION_NONE;
    GetFlagsAs(reader, operation, this, CATEGORY_OPERATION, "Operation");
    // These are the counts of the tree being built, while ApplyUpgrade compares with the tower's
    // own.
    if (!MeetsMinimumCounters(reader, context.upgradePathA, context.upgradePathB))
        return;
    if (operation == TASK_OPERATION_SELECT_BY_LOCATION)
    {
        selection = nullptr; // what follows a broken selection was not meant for the one before
        std::vector<int> path;
        reader.GetValue(path, "Location");
        selection = tree.FindByPath(path);
    }
    else if (operation == TASK_OPERATION_SELECT_BY_TYPE)
    {
        selection = nullptr;
        std::string type;
        reader.GetValue(type, "Type");
        // Only the first task of the type is selected; others of the same type need
        // "SelectByLocation".
        selection = tree.FindByType(static_cast<int32_t>(StringToFlags(CATEGORY_TASK_TYPE, type)));
    }
    else if (selection && (operation == TASK_OPERATION_ADJUST || operation == TASK_OPERATION_REPLACE))
    {
        ReadTask(element, *selection, operation);
    }
}

// Gives the tree for the weapon's two counts, and builds and keeps it when it is first asked for.
// Counts are limited to the known upgrades: with three on path A and two known, the tree for 2 is
// used. Kept under 3, it would still lack the third upgrade once that became known.
SWeaponTaskNode& CWeaponFactory::GetUpgradedTree(SWeaponInfo& info, const SWeaponFiringContext& context)
{
    // Counts from a save may be ahead of what the definition has been given.
    const auto limit = [](int32_t count, const std::vector<JsonArray>& known)
    { return std::min(static_cast<size_t>(std::max(count, 0)), known.size()); };
    const size_t counts[] = {limit(context.upgradePathA, info.taskUpgrades[UPGRADE_PATH_A]),
                             limit(context.upgradePathB, info.taskUpgrades[UPGRADE_PATH_B])};
    std::unique_ptr<SWeaponTaskNode>& tree = info.upgradedTrees[counts[UPGRADE_PATH_A]][counts[UPGRADE_PATH_B]];
    if (tree)
        return *tree;

    // All weapons with these counts share the tree, so its conditions are checked against the
    // limited counts, not those of the weapon that happens to fire first.
    SWeaponFiringContext reached = context;
    reached.upgradePathA = static_cast<int32_t>(counts[UPGRADE_PATH_A]);
    reached.upgradePathB = static_cast<int32_t>(counts[UPGRADE_PATH_B]);
    tree = info.taskTree->Clone(nullptr);
    if (m_activeSkin) // off and on again, so that no graphic is replaced twice
        ApplySkinToTaskTree(*tree, m_replacedNames);
    // All of path A comes before path B, whatever order they were bought in, so equal counts give
    // equal trees. Counts of 2 and 1 apply A's first, A's second, then B's first.
    for (size_t path = 0; path < info.taskUpgrades.size(); ++path)
        for (size_t i = 0; i < counts[path]; ++i)
            ApplyTaskUpgrade(info.taskUpgrades[path][i], *tree, reached);
    // This also covers graphics that the upgrades brought in.
    if (m_activeSkin)
        ApplySkinToTaskTree(*tree, m_activeSkin->projectileMap);
    return *tree;
}

void CWeaponFactory::CloneWeaponTasks(const CWeapon& weapon, TaskList& out)
{
    const CBaseTower* tower = weapon.Tower;
    if (!tower)
        return;
    const SWeaponFiringContext context = {weapon.UpgradePathA, weapon.UpgradePathB, tower->Type,
                                          static_cast<int32_t>(weapon.Type), tower->FindWeaponSlotIndex(&weapon)};
    // The empty path means the root, whose children are the weapon's own tasks.
    CloneSwitchedTasks(context, {context.weaponType, {}}, tower->Modifiers, weapon.SubtaskFilter, out);
}

void CWeaponFactory::CloneSubTasks(const CWeaponTask& task, TaskList& out, const CEnabledSubtaskFilter* filter)
{
    // The context was stamped on the task when it was copied, so its sub-tasks come from the tree
    // of that shot, even if the weapon has been upgraded since.
    if (task.TreePath)
        CloneSwitchedTasks(task.FiringContext, *task.TreePath, task.Modifiers, filter ? *filter : task.SubtaskFilter,
                           out);
}

void CWeaponFactory::CloneSwitchedTasks(const SWeaponFiringContext& context, const SWeaponTaskAddress& address,
                                        const CModifierStack& modifiers, const CEnabledSubtaskFilter& filter,
                                        TaskList& out)
{
    if (!modifiers.HasEnabledSubtasks() && !modifiers.HasDisabledSubtasks())
        return CloneEnabledTasks(context, address, out, &filter);
    // The switches go into a copy, since the filter belongs to the weapon or task and must outlast
    // the modifiers.
    CEnabledSubtaskFilter switched = filter;
    ApplyModifierTaskSwitches(context.slotIndex, address.path, modifiers, switched);
    CloneEnabledTasks(context, address, out, &switched);
}

void CWeaponFactory::ApplyModifierTaskSwitches(int32_t slotIndex, const std::vector<int32_t>& path,
                                               const CModifierStack& modifiers, CEnabledSubtaskFilter& filter)
{
    // For slot 1 and the path [0], the keys run from [0, 0] to [0, 19], all in slot 1.
    SSubtaskKey key = {slotIndex, path};
    key.Path.push_back(0);
    for (uint32_t i = 0; i < c_switchableSubtasks; ++i, ++key.Path.back())
    {
        // Enabling is asked first and so wins over disabling. If neither call decides, the
        // filter's own setting stays.
        if (modifiers.IsSubtaskEnabled(false, key))
            filter.Enable(i);
        else if (!modifiers.IsSubtaskEnabled(true, key))
            filter.Disable(i);
    }
}

void CWeaponFactory::CloneEnabledTasks(const SWeaponFiringContext& context, const SWeaponTaskAddress& address,
                                       TaskList& out, const CEnabledSubtaskFilter* filter)
{
    SWeaponInfo* info = GetWeaponInfoForTower(context.towerType, context.weaponType);
    // An unknown definition or a path that the upgraded tree does not have adds nothing to the
    // list.
    const SWeaponTaskNode* node = info ? GetUpgradedTree(*info, context).FindByPath(address.path) : nullptr;
    if (!node)
        return;
    // Only for an empty list: reserving the exact size at each append could make a filled one
    // reallocate every time.
    if (out.empty())
        out.reserve(node->children.size());
    for (uint32_t i = 0; i < node->children.size(); ++i)
    {
        const CWeaponTask* original = node->children[i]->task.get();
        // The index counts unreadable tasks too, so the filter's positions stay those of the file.
        // Without a filter, every readable task is copied.
        if (!original || (filter && !filter->Matches(i)))
            continue;
        CWeaponTask& copy = *out.emplace_back(original->Clone());
        // Only the copy is stamped. CloneSubTasks needs this context to find the same tree again
        // when the copy fires its sub-tasks.
        copy.FiringContext = context;
        copy.GameSystems = m_systems;
        copy.Factory = this;
    }
}
