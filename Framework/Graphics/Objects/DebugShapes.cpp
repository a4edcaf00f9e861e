/*
 * Builds lines and circles as vertices around the node's own origin and leaves the position to the
 * matrix. The shapes draw through DrawShape, which brings the matrix up to date before the
 * vertices are copied and transformed, then draws the children.
 */
#include "Framework/Graphics/Objects/DebugShapes.h"

#include "Framework/Graphics/Objects/DrawVertices.h"
#include "Framework/Math/Angles.h"

#include <cmath>

namespace
{

CVec2 RimPoint(float degrees, float radius)
{
    return UnitVector(ToRadians(degrees)) * radius;
}

} // namespace

void CDebugRenderObject::DrawShape(size_t vertexCount, bool drawChildren)
{
    UpdateTransform(false);
    DrawVertices(*this, m_vertices.data(), vertexCount, m_matrix);
    if (drawChildren)
        DrawChildren();
}

CDebugLines::CDebugLines(CVec2 position, const CRGBA& colour) : m_colour(colour)
{
    m_position = position;
}

// The integer division drops an odd last point: of 5 points, 4 are drawn.
void CDebugLines::Draw(bool drawChildren)
{
    // All lines share a batch, so a point without a partner would pair with the next object's.
    if (m_visible && !m_vertices.empty())
        DrawShape(m_vertices.size() / 2 * 2, drawChildren);
}

CDebugOutlineCircle::CDebugOutlineCircle(CVec2 position, float radius, const CRGBA& colour)
{
    SetObjectType(eBaseObjectType::LineStrip);
    m_position = position;
    constexpr int count = 20;
    for (int i = 0; i < count; ++i)
    {
        // Dividing by count - 1 puts the last point at 19 * 360 / 19 = 360 degrees, on top of the
        // first, which closes the strip.
        const CVec2 point = RimPoint(i * 360.0f / (count - 1), radius);
        m_vertices.push_back({point.x, point.y, colour});
    }
}

CDebugCircle::CDebugCircle(CVec2 position, float radius_, const CRGBA& colour, float sweep_)
    : radius(radius_), rimColour(colour), centreColour(colour), sweep(sweep_)
{
    SetObjectType(eBaseObjectType::TriangleFan);
    m_position = position;
}

void CDebugCircle::Draw(bool drawChildren)
{
    if (!m_visible)
        return;
    // Waits for the first visible draw, so fields changed before it need no BuildVertices call.
    if (m_vertices.empty())
        BuildVertices();
    DrawShape(m_vertices.size(), drawChildren);
}

void CDebugCircle::BuildVertices()
{
    constexpr int rimPoints = 71;
    m_vertices.clear();
    m_vertices.push_back({0.0f, 0.0f, centreColour});
    for (int i = 0; i < rimPoints; ++i)
    {
        // 71 points make 70 steps, so the last lies at the full sweep: for 90 degrees, i = 35
        // gives 45 and i = 70 gives 90.
        const CVec2 point = RimPoint(i * sweep / (rimPoints - 1), radius);
        m_vertices.push_back({point.x, point.y, rimColour});
    }
}
