#pragma once

#include <cstdint>
#include <vector>

// Where a task stands in its weapon's tree. A copy that was fired finds its own sub-tasks by it.
struct SWeaponTaskAddress
{
    int32_t weaponType = 0;
    std::vector<int32_t> path; // the child to take at each level, from the root

    bool operator==(const SWeaponTaskAddress&) const = default;
};

// Which tree that is, and who fired: stamped on every copy of a task.
struct SWeaponFiringContext
{
    int32_t upgradePathA = 0; // the task upgrades that the weapon has received on each path, 0 to 4
    int32_t upgradePathB = 0;
    uint64_t towerType = 0;
    int32_t weaponType = 0;
    int32_t slotIndex = -1; // -1: the weapon is in none of its tower's slots

    bool operator==(const SWeaponFiringContext&) const = default;
};
