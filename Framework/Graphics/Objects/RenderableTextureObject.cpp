/*
 * Keeps the texture and shader state of a node, tests points against its scaled quad, and shifts
 * freshly written vertices by the alignment.
 */
#include "Framework/Graphics/Objects/RenderableTextureObject.h"

#include "Framework/Utilities/StringHelper.h"

CRenderableTextureObject::CRenderableTextureObject() : m_shaderId(StringHelper::HashFNV1a("default"))
{
    SetObjectType(eBaseObjectType::Textured);
}

bool CRenderableTextureObject::HitTest(CVec2 point, float scale)
{
    return HitTestScaled(point.x, point.y, scale, scale);
}

bool CRenderableTextureObject::HitTestScaled(float x, float y, float scaleX, float scaleY) const
{
    // Leaves the sum of the ancestors' positions, which is not scaled. With parent 100, own x 20,
    // half width 10 and factor 2, x hits between 120 and 160.
    const CVec2 parent = GetAbsolutePosition() - m_position;
    const CVec2 distance = CVec2(x, y) - parent - m_position * CVec2(scaleX, scaleY);
    const CVec2 extent = {scaleX * m_halfWidth, scaleY * m_halfHeight};
    return -extent.x < distance.x && distance.x < extent.x && -extent.y < distance.y && distance.y < extent.y;
}

void CRenderableTextureObject::SetVerts()
{
    UpdateAlignmentOffset("void __thiscall CRenderableTextureObject::SetVerts(void)");
    // Adds to what is there, so the vertices must be unaligned on entry; a second call would shift
    // them twice.
    for (STexturedVertex& vertex : m_vertices)
    {
        vertex.x += m_alignmentOffset.x;
        vertex.y += m_alignmentOffset.y;
    }
    m_verticesDirty = false;
}
