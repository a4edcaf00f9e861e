#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <vector>

// Shapes in plain colours, without a texture: a path's course, a tower's range, the outline of a hit area. Their
// vertices are built once and transformed while they are drawn.
class CDebugRenderObject : public CBasePositionableObject
{
public:
    CDebugRenderObject() { SetObjectType(eBaseObjectType::Lines); }

protected:
    void DrawShape(size_t vertexCount, bool drawChildren);

    std::vector<SColouredVertex> m_vertices;
};

// Separate lines: each pair of points is one. A last point without a partner waits for it.
class CDebugLines : public CDebugRenderObject
{
public:
    CDebugLines(CVec2 position, const CRGBA& colour);
    void Draw(bool drawChildren) override;

    void AddPoint(float x, float y) { AddPoint(x, y, m_colour); }
    void AddPoint(float x, float y, const CRGBA& colour) { m_vertices.push_back({x, y, colour}); }
    void ClearPoints() { m_vertices.clear(); }
    const std::vector<SColouredVertex>& GetPoints() const { return m_vertices; }

private:
    CRGBA m_colour;
};

// Drawn whether visible or not.
class CDebugOutlineCircle : public CDebugRenderObject
{
public:
    CDebugOutlineCircle(CVec2 position, float radius, const CRGBA& colour);
    void Draw(bool drawChildren) override { DrawShape(m_vertices.size(), drawChildren); }
};

// A filled circle, or a sector of it that begins at the positive x axis. After a change of the fields call
// BuildVertices.
class CDebugCircle : public CDebugRenderObject
{
public:
    CDebugCircle(CVec2 position, float radius, const CRGBA& colour, float sweep = 360.0f);
    void Draw(bool drawChildren) override;
    void BuildVertices();

    float radius;
    CRGBA rimColour;
    CRGBA centreColour;
    float sweep; // degrees
};
