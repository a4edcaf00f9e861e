/*
 * Splits the screen into four quarters under one root node and refiles an object when it is told
 * of a move. Nothing here files an object for the first time: it must already be in a quarter's
 * list, with its node pointer set to match.
 */
#include "Game/Objects/Plimbs/SpatialHashing.h"

#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Utilities/ScreenSettings.h"

CSpatialHashing::CSpatialHashing()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const float xs[] = {0.0f, float(screen.width / 2), float(screen.width)};
    const float ys[] = {0.0f, float(screen.height / 2), float(screen.height)};
    m_root.right = xs[2];
    m_root.bottom = ys[2];
    for (int32_t quadrant = 0; quadrant < int32_t(m_root.children.size()); ++quadrant)
    {
        auto child = std::make_unique<SPartitionNode>();
        // The quarters point at a member of this object, so it must stay at its address once
        // built.
        child->parent = &m_root;
        child->quadrant = quadrant;
        // Quadrant 2, for example, has column 2 % 2 = 0 and row 2 / 2 = 1, the lower left.
        child->left = xs[quadrant % 2];
        child->right = xs[quadrant % 2 + 1];
        child->top = ys[quadrant / 2];
        child->bottom = ys[quadrant / 2 + 1];
        m_root.children[quadrant] = std::move(child);
    }
}

SPartitionNode* CSpatialHashing::FindQuadrant(const SPartitionNode& node, CVec2 point)
{
    for (const std::unique_ptr<SPartitionNode>& child : node.children)
    {
        if (child && child->left < point.x && point.x < child->right && child->top < point.y && point.y < child->bottom)
            return child.get();
    }
    return nullptr;
}

void CSpatialHashing::ObjectMoved(SPartitionedObject& object)
{
    if (!object.node || !object.node->parent)
        return;
    SPartitionNode* const quadrant = FindQuadrant(m_root, object.object->GetXY());
    if (!quadrant)
        return;
    // Must run while the node pointer still names the old list.
    std::erase(object.node->objects, &object);
    quadrant->objects.push_back(&object);
    object.node = quadrant;
}
