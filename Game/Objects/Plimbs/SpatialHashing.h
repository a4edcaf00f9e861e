#pragma once

#include "Framework/Math/Vec2.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

class CBasePositionableObject;
struct SPartitionNode;

// A scene node's place in a partition.
struct SPartitionedObject
{
    const CBasePositionableObject* object = nullptr;
    SPartitionNode* node = nullptr;
};

struct SPartitionNode
{
    static constexpr int32_t c_root = 4;

    std::array<std::unique_ptr<SPartitionNode>, 4> children; // in reading order; null in a leaf
    SPartitionNode* parent = nullptr;
    std::vector<SPartitionedObject*> objects;
    float left = 0.0f;
    float top = 0.0f;
    float right = 0.0f;
    float bottom = 0.0f;
    int32_t quadrant = c_root;
};

class IPartitionListener
{
public:
    virtual ~IPartitionListener() = default;
    virtual void ObjectChanged(SPartitionedObject&) {}
    virtual void ObjectMoved(SPartitionedObject& object) = 0;
};

// Files moving objects under the quarter of the screen that they are in. No object of this game takes part: CPlimbGrid
// is what finds Plimbs.
class CSpatialHashing : public IPartitionListener
{
public:
    CSpatialHashing();

    // Null on a border and outside.
    static SPartitionNode* FindQuadrant(const SPartitionNode& node, CVec2 point);
    // An object under the root stays there, and so does one that is in no quadrant now.
    void ObjectMoved(SPartitionedObject& object) override;

    SPartitionNode& GetRoot() { return m_root; }

private:
    SPartitionNode m_root;
};
