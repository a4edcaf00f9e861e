#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"
#include "Game/Objects/Towers/TargetingFilter.h"
#include "Game/Objects/Weapons/WeaponTaskAddress.h"

#include <array>
#include <memory>
#include <span>
#include <vector>

class CWeapon;
class CWeaponTask;

// A task of a weapon definition, and below it the sub-tasks that it may fire.
struct SWeaponTaskNode
{
    SWeaponTaskNode();
    ~SWeaponTaskNode();

    // Stamps this node and all below it, and their tasks.
    void AssignAddresses(const SWeaponTaskAddress& own);
    // Both give null when there is no such node. A type is looked for depth first, starting with this node.
    SWeaponTaskNode* FindByPath(std::span<const int32_t> path);
    SWeaponTaskNode* FindByType(int32_t taskType);
    std::unique_ptr<SWeaponTaskNode> Clone(SWeaponTaskNode* newParent) const;

    SWeaponTaskAddress address;
    // Null in the root, and for a task that could not be read: its node stays, since sub-tasks are named by position.
    std::unique_ptr<CWeaponTask> task;
    SWeaponTaskNode* parent = nullptr;
    std::vector<std::unique_ptr<SWeaponTaskNode>> children;
};

// One ".weapon" file, and the upgraded forms of its tasks as far as they were asked for.
struct SWeaponInfo
{
    static constexpr int32_t c_MaxTaskUpgrades = 4; // on one path

    SWeaponInfo();
    ~SWeaponInfo();
    std::unique_ptr<SWeaponInfo> Clone() const;

    std::unique_ptr<CWeapon> prototype;
    std::unique_ptr<SWeaponTaskNode> taskTree;
    CPlimbTargetingFilter targetingFilter;
    // By the number of task upgrades on path A, then on path B.
    std::array<std::array<std::unique_ptr<SWeaponTaskNode>, c_MaxTaskUpgrades + 1>, c_MaxTaskUpgrades + 1>
        upgradedTrees;
    // By path: the "TaskUpgrade" arrays, as the first weapon of this kind received them.
    std::array<std::vector<JsonArray>, 2> taskUpgrades;
};
