#include "Framework/Graphics/Objects/RenderableColouredObject.h"

#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <cmath>

CRenderableColouredObject::CRenderableColouredObject()
{
    SetObjectType(eBaseObjectType::Coloured);
}

void CRenderableColouredObject::SetWH(float width, float height)
{
    CBasePositionableObject::SetWH(width, height);
    m_verticesDirty = true;
}

void CRenderableColouredObject::SetWidth(float width)
{
    CBasePositionableObject::SetWidth(width);
    m_verticesDirty = true;
}

void CRenderableColouredObject::SetHeight(float height)
{
    CBasePositionableObject::SetHeight(height);
    m_verticesDirty = true;
}

void CRenderableColouredObject::SetHorizontalAlignment(SPRITE_ALIGNMENT alignment)
{
    CBasePositionableObject::SetHorizontalAlignment(alignment);
    m_verticesDirty = true;
}

void CRenderableColouredObject::SetVerticalAlignment(SPRITE_ALIGNMENT alignment)
{
    CBasePositionableObject::SetVerticalAlignment(alignment);
    m_verticesDirty = true;
}

void CRenderableColouredObject::SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical)
{
    CBasePositionableObject::SetAlignment(horizontal, vertical);
    m_verticesDirty = true;
}

float CRenderableColouredObject::GetLeft() const
{
    return m_position.x + m_alignmentOffset.x * m_scale.x - m_halfWidth * std::abs(m_scale.x);
}

float CRenderableColouredObject::GetTop() const
{
    return m_position.y + m_alignmentOffset.y * m_scale.y - m_halfHeight * std::abs(m_scale.y);
}

float CRenderableColouredObject::GetRight() const
{
    return m_position.x + m_alignmentOffset.x * m_scale.x + m_halfWidth * std::abs(m_scale.x);
}

float CRenderableColouredObject::GetBottom() const
{
    return m_position.y + m_alignmentOffset.y * m_scale.y + m_halfHeight * std::abs(m_scale.y);
}

bool CRenderableColouredObject::HitTest(CVec2 point, float)
{
    const auto [left, right] = std::minmax({m_vertices[0].x, m_vertices[2].x});
    const auto [top, bottom] = std::minmax({m_vertices[0].y, m_vertices[2].y});
    const CVec2 local = point - m_position;
    return left < local.x && local.x < right && top < local.y && local.y < bottom;
}

void CRenderableColouredObject::SetVerts()
{
    constexpr const char* function = "void __thiscall CRenderableColouredObject::SetVerts(void)";
    float left = m_vertices[0].x;
    float top = m_vertices[0].y;
    switch (m_horizontalAlignment)
    {
    case SA_CENTRE:
        m_alignmentOffset.x = 0.0f;
        left = -m_halfWidth;
        break;
    case SA_LEFT:
        m_alignmentOffset.x = m_halfWidth;
        left = 0.0f;
        break;
    case SA_RIGHT:
        m_alignmentOffset.x = -m_halfWidth;
        left = -m_width;
        break;
    case SA_CUSTOM:
        m_alignmentOffset.x = m_customAlignment.x;
        left = m_customAlignment.x;
        break;
    default:
        CLogger::GetInstance().Print(__FILE__, function, __LINE__, "Unhandled case in horizontal sprite alignment.");
    }
    switch (m_verticalAlignment)
    {
    case SA_CENTRE:
        m_alignmentOffset.y = 0.0f;
        top = -m_halfHeight;
        break;
    case SA_TOP:
        m_alignmentOffset.y = m_halfHeight;
        top = 0.0f;
        break;
    case SA_BOTTOM:
        m_alignmentOffset.y = -m_halfHeight;
        top = -m_height;
        break;
    case SA_CUSTOM:
        m_alignmentOffset.y = m_customAlignment.y;
        top = m_customAlignment.y;
        break;
    default:
        CLogger::GetInstance().Print(__FILE__, function, __LINE__, "Unhandled case in vertical sprite alignment.");
    }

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
