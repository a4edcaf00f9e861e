/*
 * Draws a rectangle with one colour per corner. The colour setters write only to the corner array,
 * and each visible draw copies it into the vertices, so a new colour needs no rebuild. Positions
 * come from SetVerts, which Draw calls first when they are marked out of date.
 */
#include "Framework/Graphics/Objects/ColouredQuad.h"

#include "Framework/Graphics/Objects/DrawVertices.h"

CColouredQuad::CColouredQuad(float x, float y, float width, float height)
{
    m_position = {x, y};
    CBasePositionableObject::SetWH(width, height);
    SetVerts();
}

void CColouredQuad::Draw(bool drawChildren)
{
    if (!m_visible)
        return;
    if (m_verticesDirty)
        SetVerts();
    UpdateTransform(false);
    // Must match the vertex order of SetVerts: vertices 2 and 3 share corner 2, and vertices 0 and
    // 5 share corner 0.
    constexpr size_t cornerOfVertex[] = {0, 1, 2, 2, 3, 0};
    for (size_t i = 0; i < m_vertices.size(); ++i)
        m_vertices[i].colour = m_corners[cornerOfVertex[i]];
    DrawVertices(*this, m_vertices.data(), m_vertices.size(), m_matrix);
    if (drawChildren)
        DrawChildren();
}

void CColouredQuad::SetColour(const CRGBA& colour, int corner)
{
    // A number such as 5 or -1 changes nothing.
    if (corner == c_allCorners)
        m_corners.fill(colour);
    else if (corner >= 0 && corner < c_allCorners)
        m_corners[corner] = colour;
}

void CColouredQuad::SetRGBBytes(uint8_t r, uint8_t g, uint8_t b)
{
    for (CRGBA& corner : m_corners)
        corner = {r, g, b, corner.a};
}

void CColouredQuad::SetAlpha(float alpha)
{
    SetAlphaByte(CRGBA::ByteFromFloat(alpha));
}

void CColouredQuad::SetAlphaByte(uint8_t alpha)
{
    for (CRGBA& corner : m_corners)
        corner.a = alpha;
}

CRGBA CColouredQuad::GetColour(int corner) const
{
    if (corner >= 0 && corner < c_allCorners)
        return m_corners[corner];
    return AverageColour(m_corners);
}

void CColouredQuad::RefreshSize()
{
    CBasePositionableObject::SetWH(m_width, m_height);
    SetVerts();
}
