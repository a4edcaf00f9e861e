#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <array>

// A node with a quad of coloured vertices and no texture. The node is a virtual base, so a class may join it with
// another kind of node; casts down from the node are dynamic_casts.
class CRenderableColouredObject : public virtual CBasePositionableObject
{
public:
    CRenderableColouredObject();

    // The point is in the parent's coordinates; scale and angle don't count.
    bool HitTest(CVec2 point, float scale) override;

    // Builds the quad from size and alignment. SA_CUSTOM puts its top left corner at the custom offset.
    void SetVerts();
    // Top left, top right, bottom right; bottom right, bottom left, top left.
    const std::array<SColouredVertex, 6>& GetVertices() const { return m_vertices; }

protected:
    std::array<SColouredVertex, 6> m_vertices{};
};
