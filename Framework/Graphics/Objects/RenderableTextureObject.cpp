#include "Framework/Graphics/Objects/RenderableTextureObject.h"

#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"

#include <cmath>

CRenderableTextureObject::CRenderableTextureObject() : m_shaderId(StringHelper::HashFNV1a("default"))
{
    SetObjectType(eBaseObjectType::Textured);
}

void CRenderableTextureObject::SetWH(float width, float height)
{
    CBasePositionableObject::SetWH(width, height);
    m_verticesDirty = true;
}

void CRenderableTextureObject::SetWidth(float width)
{
    CBasePositionableObject::SetWidth(width);
    m_verticesDirty = true;
}

void CRenderableTextureObject::SetHeight(float height)
{
    CBasePositionableObject::SetHeight(height);
    m_verticesDirty = true;
}

void CRenderableTextureObject::SetHorizontalAlignment(SPRITE_ALIGNMENT alignment)
{
    CBasePositionableObject::SetHorizontalAlignment(alignment);
    m_verticesDirty = true;
}

void CRenderableTextureObject::SetVerticalAlignment(SPRITE_ALIGNMENT alignment)
{
    CBasePositionableObject::SetVerticalAlignment(alignment);
    m_verticesDirty = true;
}

void CRenderableTextureObject::SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical)
{
    CBasePositionableObject::SetAlignment(horizontal, vertical);
    m_verticesDirty = true;
}

float CRenderableTextureObject::GetLeft() const
{
    return m_position.x + m_alignmentOffset.x * m_scale.x - m_halfWidth * std::abs(m_scale.x);
}

float CRenderableTextureObject::GetTop() const
{
    return m_position.y + m_alignmentOffset.y * m_scale.y - m_halfHeight * std::abs(m_scale.y);
}

float CRenderableTextureObject::GetRight() const
{
    return m_position.x + m_alignmentOffset.x * m_scale.x + m_halfWidth * std::abs(m_scale.x);
}

float CRenderableTextureObject::GetBottom() const
{
    return m_position.y + m_alignmentOffset.y * m_scale.y + m_halfHeight * std::abs(m_scale.y);
}

bool CRenderableTextureObject::HitTest(CVec2 point, float scale)
{
    return HitTestScaled(point.x, point.y, scale, scale);
}

bool CRenderableTextureObject::HitTestScaled(float x, float y, float scaleX, float scaleY) const
{
    const CVec2 parent = GetAbsolutePosition() - m_position;
    const CVec2 distance = CVec2(x, y) - parent - m_position * CVec2(scaleX, scaleY);
    const CVec2 extent = {scaleX * m_halfWidth, scaleY * m_halfHeight};
    return -extent.x < distance.x && distance.x < extent.x && -extent.y < distance.y && distance.y < extent.y;
}

void CRenderableTextureObject::UpdateAlignmentOffset()
{
    constexpr const char* function = "void __thiscall CRenderableTextureObject::SetVerts(void)";
    switch (m_horizontalAlignment)
    {
    case SA_CENTRE:
        m_alignmentOffset.x = 0.0f;
        break;
    case SA_LEFT:
        m_alignmentOffset.x = m_halfWidth;
        break;
    case SA_RIGHT:
        m_alignmentOffset.x = -m_halfWidth;
        break;
    case SA_CUSTOM:
        m_alignmentOffset.x = m_customAlignment.x;
        break;
    default:
        CLogger::GetInstance().Print(__FILE__, function, __LINE__,
                                     "Unhandled case in horizontal sprite alignment.");
    }
    switch (m_verticalAlignment)
    {
    case SA_CENTRE:
        m_alignmentOffset.y = 0.0f;
        break;
    case SA_TOP:
        m_alignmentOffset.y = m_halfHeight;
        break;
    case SA_BOTTOM:
        m_alignmentOffset.y = -m_halfHeight;
        break;
    case SA_CUSTOM:
        m_alignmentOffset.y = m_customAlignment.y;
        break;
    default:
        CLogger::GetInstance().Print(__FILE__, function, __LINE__, "Unhandled case in vertical sprite alignment.");
    }
}

void CRenderableTextureObject::SetVerts()
{
    UpdateAlignmentOffset();
    for (STexturedVertex& vertex : m_vertices)
    {
        vertex.x += m_alignmentOffset.x;
        vertex.y += m_alignmentOffset.y;
    }
    m_verticesDirty = false;
}
