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
    void SetWH(float width, float height) override;
    void SetWidth(float width) override;
    void SetHeight(float height) override;
    void SetHorizontalAlignment(SPRITE_ALIGNMENT alignment) override;
    void SetVerticalAlignment(SPRITE_ALIGNMENT alignment) override;
    void SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical) override;

    // The edges in the parent's coordinates, without the angle.
    virtual float GetLeft() const;
    virtual float GetTop() const;
    virtual float GetRight() const;
    virtual float GetBottom() const;
    virtual CVec2 GetTopLeft() const { return {GetLeft(), GetTop()}; }
    virtual CVec2 GetBottomRight() const { return {GetRight(), GetBottom()}; }

    // Builds the quad from size and alignment. SA_CUSTOM puts its top left corner at the custom offset.
    void SetVerts();
    // Top left, top right, bottom right; bottom right, bottom left, top left.
    const std::array<SColouredVertex, 6>& GetVertices() const { return m_vertices; }

protected:
    std::array<SColouredVertex, 6> m_vertices{};
    CVec2 m_alignmentOffset;
    bool m_verticesDirty = false;
};
