#pragma once

#include "Framework/Math/Vec2.h"

// Four rows of four floats, applied to row vectors: p' = p x M, the translation in the last row, and A x B applies A
// first. A scene node moves its vertices with the first two columns of the first, second and last row.
struct alignas(16) CMatrix4
{
    float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    static CMatrix4 Orthographic(float left, float right, float bottom, float top, float near, float far);
    // Turned by an angle in degrees (clockwise on the screen, where y grows downwards), then moved.
    static CMatrix4 Transform2D(float degrees, float x, float y);

    void SetRotation(float degrees);
    // Both act before what the matrix already does.
    void Translate(float x, float y);
    void Scale(float x, float y);

    CVec2 TransformPoint(float x, float y) const
    {
        return {x * m[0][0] + y * m[1][0] + m[3][0], x * m[0][1] + y * m[1][1] + m[3][1]};
    }
    CVec2 TransformPoint(const CVec2& point) const { return TransformPoint(point.x, point.y); }
    CVec3 TransformPoint(const CVec3& point) const;

    // False for a matrix that flattens (a node scaled to 0, say); out then stays as it was.
    bool Inverse(CMatrix4& out) const;
};

CMatrix4 operator*(const CMatrix4& a, const CMatrix4& b);
bool operator==(const CMatrix4& a, const CMatrix4& b);
