/*
 * Builds the two triangles of a quad from size and alignment, and tests points against those same
 * vertices, so a hit counts for the quad as last built.
 */
#include "Framework/Graphics/Objects/RenderableColouredObject.h"

#include <algorithm>

CRenderableColouredObject::CRenderableColouredObject()
{
    SetObjectType(eBaseObjectType::Coloured);
}

bool CRenderableColouredObject::HitTest(CVec2 point, float)
{
    // Vertices 0 and 2 are opposite corners; minmax sorts them, since a negative width or height
    // swaps the edges.
    const auto [left, right] = std::minmax({m_vertices[0].x, m_vertices[2].x});
    const auto [top, bottom] = std::minmax({m_vertices[0].y, m_vertices[2].y});
    const CVec2 local = point - m_position;
    return left < local.x && local.x < right && top < local.y && local.y < bottom;
}

void CRenderableColouredObject::SetVerts()
{
    UpdateAlignmentOffset("void __thiscall CRenderableColouredObject::SetVerts(void)");
    // The offset leads to the middle, or to the edge itself for SA_CUSTOM. With width 100, a
    // centred quad spans -50 to 50, and a custom offset of 10 gives 10 to 110.
    const float left = m_alignmentOffset.x - (m_horizontalAlignment == SA_CUSTOM ? 0.0f : m_halfWidth);
    const float top = m_alignmentOffset.y - (m_verticalAlignment == SA_CUSTOM ? 0.0f : m_halfHeight);
    const float right = left + m_width;
    const float bottom = top + m_height;
    const CVec2 corners[] = {{left, top}, {right, top}, {right, bottom}, {right, bottom}, {left, bottom}, {left, top}};
    for (size_t i = 0; i < m_vertices.size(); ++i)
    {
        m_vertices[i].x = corners[i].x;
        m_vertices[i].y = corners[i].y;
    }
    m_verticesDirty = false;
}
