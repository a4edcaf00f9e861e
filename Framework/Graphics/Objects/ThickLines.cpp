/*
 * Builds a band of triangles along a row of points and draws it. BuildMesh makes the vertices anew
 * from the points, with one quad for each piece and one for each join between two pieces. Draw
 * submits the mesh as it stands, so changed points show only after another build.
 */
#include "Framework/Graphics/Objects/ThickLines.h"

#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Objects/DrawVertices.h"
#include "Framework/Math/Angles.h"

#include <cmath>

namespace
{

CVec2 DirectionOf(float degrees)
{
    return UnitVector(ToRadians(degrees));
}

// The far corners are drawn in a little where the line turns. A line without width has no corners to draw in.
CVec2 EndCorrection(float angle, float direction, float width)
{
    // The width is a divisor below.
    if (width == 0.0f)
        return {};
    return DirectionOf(direction) * (DirectionOf(angle).y / (2.0f * width));
}

} // namespace

CThickLines::CThickLines(CVec2 position, const CRGBA& colour_) : colour(colour_)
{
    m_position = position;
}

void CThickLines::Clear()
{
    points.clear();
    BuildMesh();
}

void CThickLines::SetColour(const CRGBA& newColour)
{
    for (STexturedVertex& vertex : m_vertices)
        vertex.colour = newColour;
}

void CThickLines::BuildMesh()
{
    m_vertices.clear();
    if (points.size() < 2)
        return;
    // With n points there are n - 1 pieces and n - 2 joins of six vertices each: 3 points give 18.
    // The check above keeps the unsigned subtraction from wrapping.
    m_vertices.reserve(12 * points.size() - 18);

    const auto emit = [this](CVec2 position, const CRGBA& vertexColour)
    {
        CVec2 texCoord;
        // Every quad adds six vertices, so each one takes the cell's coordinates in the order 1,
        // 2, 3, 4, 5, 0.
        if (spriteInfo)
            texCoord = spriteInfo->vertexTexCoords[(m_vertices.size() + 1) % 6];
        m_vertices.push_back({position.x, position.y, vertexColour, texCoord.x, texCoord.y});
    };
    // Two triangles between the edges of the band at two points.
    const auto emitQuad = [&](const SPoint& from, float fromAngle, const SPoint& to, float toAngle, CVec2 correction)
    {
        const CVec2 fromSide = DirectionOf(fromAngle + 90.0f) * from.width;
        const CVec2 toSide = DirectionOf(toAngle + 90.0f) * to.width;
        const CVec2 a = from.position + fromSide;
        const CVec2 b = from.position - fromSide;
        CVec2 c = to.position - toSide;
        CVec2 d = to.position + toSide;
        if (toAngle < 0.0f)
            c += correction;
        else if (toAngle > 0.0f)
            d += correction;
        emit(a, from.colour);
        emit(b, from.colour);
        emit(c, to.colour);
        emit(c, to.colour);
        emit(d, to.colour);
        emit(a, from.colour);
    };

    float previousAngle = 0.0f;
    for (size_t i = 0; i + 1 < points.size(); ++i)
    {
        const SPoint& from = points[i];
        const SPoint& to = points[i + 1];
        const CVec2 way = to.position - from.position;
        const float angle = ToDegrees(std::atan2(way.y, way.x));
        // A join begins and ends at the same point and only turns. From 0 to 90 degrees with width
        // 2, its corners lie at (0, 2), (0, -2), (2, 0) and (-2, 0) around the point, before the
        // correction. The first piece has no predecessor to join.
        if (i > 0)
            emitQuad(from, previousAngle, from, angle, EndCorrection(angle, m_angle, from.width));
        emitQuad(from, angle, to, angle, EndCorrection(angle, angle, to.width));
        previousAngle = angle;
    }
}

void CThickLines::Draw(bool drawChildren)
{
    // Without a mesh the children are not drawn either.
    if (m_vertices.empty())
        return;
    UpdateTransform(false);
    DrawVertices(*this, m_vertices.data(), m_vertices.size(), m_matrix);
    if (drawChildren)
        DrawChildren();
}
