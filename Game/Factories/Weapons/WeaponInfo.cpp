/*
 * Walks, searches and copies the task tree of a weapon definition. AssignAddresses gives a node
 * and its task the same path, and FindByPath later leads from such a path back to the node. Clone
 * makes new nodes and tasks, so that a tree can be upgraded while the one it came from stays as it
 * was.
 */
#include "Game/Factories/Weapons/WeaponInfo.h"

#include "Framework/Utilities/Json/Json.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTask.h"

SWeaponTaskNode::SWeaponTaskNode() = default;
SWeaponTaskNode::~SWeaponTaskNode() = default;

void SWeaponTaskNode::AssignAddresses(const SWeaponTaskAddress& own)
{
    address = own;
    if (task)
        task->TreePath = std::make_shared<SWeaponTaskAddress>(own);
    SWeaponTaskAddress next = own;
    // A root with the path [] gives its children [0] and [1]; the first of them then gives its own
    // first child [0, 0].
    next.path.push_back(0);
    for (const auto& child : children)
    {
        child->AssignAddresses(next);
        ++next.path.back();
    }
}

SWeaponTaskNode* SWeaponTaskNode::FindByPath(std::span<const int32_t> path)
{
    // An empty path gives this node itself.
    SWeaponTaskNode* node = this;
    for (int32_t index : path)
    {
        if (index < 0 || index >= std::ssize(node->children))
            return nullptr;
        node = node->children[static_cast<size_t>(index)].get();
    }
    return node;
}

SWeaponTaskNode* SWeaponTaskNode::FindByType(int32_t taskType)
{
    if (task && task->TaskType == taskType)
        return this;
    for (const auto& child : children)
        if (SWeaponTaskNode* found = child->FindByType(taskType))
            return found;
    return nullptr;
}

std::unique_ptr<SWeaponTaskNode> SWeaponTaskNode::Clone(SWeaponTaskNode* newParent) const
{
    auto copy = std::make_unique<SWeaponTaskNode>();
    copy->address = address;
    copy->parent = newParent;
    if (task)
        copy->task = task->Clone();
    // The children must name the copy as their parent, not the node they were copied from.
    for (const auto& child : children)
        copy->children.push_back(child->Clone(copy.get()));
    return copy;
}

SWeaponInfo::SWeaponInfo() = default;
SWeaponInfo::~SWeaponInfo() = default;

std::unique_ptr<SWeaponInfo> SWeaponInfo::Clone() const
{
    auto copy = std::make_unique<SWeaponInfo>();
    copy->prototype = prototype->Clone();
    // The copied prototype has to point to its own definition.
    copy->prototype->Info = copy.get();
    copy->taskTree = taskTree->Clone(nullptr);
    copy->targetingFilter = targetingFilter;
    for (size_t a = 0; a < upgradedTrees.size(); ++a)
        for (size_t b = 0; b < upgradedTrees[a].size(); ++b)
            if (upgradedTrees[a][b])
                copy->upgradedTrees[a][b] = upgradedTrees[a][b]->Clone(nullptr);
    copy->taskUpgrades = taskUpgrades;
    return copy;
}
