#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

namespace PWAR
{

// Clips its children to its own scaled size. Its vertical alignment says which edge lies at its position.
class CScissorObject : public CBasePositionableObject
{
public:
    void Draw(bool drawChildren) override;

    bool clipEnabled = true;
};

} // namespace PWAR

// While it lives, nothing is drawn outside the node's rectangle.
class CClipToNode
{
public:
    explicit CClipToNode(const CBasePositionableObject& node);
    CClipToNode(const CClipToNode&) = delete;
    CClipToNode& operator=(const CClipToNode&) = delete;
    ~CClipToNode();
};
