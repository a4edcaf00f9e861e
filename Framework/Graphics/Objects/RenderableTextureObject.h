#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <vector>

// A node with textured vertices of its own. A derived class writes their unaligned positions in UpdateVerts and ends
// with SetVerts, which moves them as the alignment says. They are rebuilt only when the size or the alignment has
// changed; drawing copies and transforms them.
class CRenderableTextureObject : public CBasePositionableObject
{
public:
    CRenderableTextureObject();

    bool HitTest(CVec2 point, float scale) override;

    // The number that the shader's name hashes to.
    virtual void SetShader(uint32_t id) { m_shaderId = id; }
    virtual void SetTexture(CTexture* texture) { m_texture = texture; }

    SObjectDrawState GetDrawState() const override { return {m_texture, m_shaderId, GetObjectType()}; }
    CTexture* GetTexture() const { return m_texture; }
    uint32_t GetShader() const { return m_shaderId; }

    // Whether the point hits the unturned quad around the node, with its position and size times the factors. The
    // node's own scale and alignment don't count.
    bool HitTestScaled(float x, float y, float scaleX, float scaleY) const;

    const std::vector<STexturedVertex>& GetVertices() const { return m_vertices; }
    // Replaces the vertices by ready ones, which stay until the next rebuild.
    void AdoptVertices(std::vector<STexturedVertex> vertices) { m_vertices = std::move(vertices); }

protected:
    // Moves every vertex by the alignment, and the vertices count as up to date.
    void SetVerts();

    std::vector<STexturedVertex> m_vertices; // aligned, in the node's own coordinates
    CTexture* m_texture = nullptr;           // the texture manager's
    uint32_t m_shaderId;
};
