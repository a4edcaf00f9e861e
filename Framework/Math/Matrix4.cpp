/*
 * Builds, combines and inverts 4x4 matrices for points treated as rows: a point is multiplied from
 * the left, and row 3 holds the translation. Hence in a * b, a acts first. Translate and Scale
 * change the matrix in place as if their step came before everything already in it. SetRotation
 * instead overwrites the upper left 2x2 part, so it has to come before Scale.
 */
#include "Framework/Math/Matrix4.h"

#include "Framework/Math/Angles.h"

#include <cmath>

// Maps left, bottom and near to -1, and right, top and far to 1. From 0 to 800 the factor is
// 0.0025 and the shift -1, so x = 400 lands on 0. Each pair must differ, as its difference is a
// divisor. Passing a bottom larger than top makes y point down.
CMatrix4 CMatrix4::Orthographic(float left, float right, float bottom, float top, float near, float far)
{
    CMatrix4 result;
    result.m[0][0] = 2.0f / (right - left);
    result.m[1][1] = 2.0f / (top - bottom);
    result.m[2][2] = 2.0f / (far - near);
    result.m[3][0] = -(right + left) / (right - left);
    result.m[3][1] = -(top + bottom) / (top - bottom);
    result.m[3][2] = -(far + near) / (far - near);
    return result;
}

// Turns about the local origin first, then moves to (x, y), so the position isn't affected by the
// angle.
CMatrix4 CMatrix4::Transform2D(float degrees, float x, float y)
{
    CMatrix4 result;
    result.m[3][0] = x;
    result.m[3][1] = y;
    if (degrees != 0.0f)
        result.SetRotation(degrees);
    return result;
}

// Replaces any scale held in these four entries and leaves the translation alone.
void CMatrix4::SetRotation(float degrees)
{
    const float radians = ToRadians(degrees);
    const float cosine = std::cos(radians);
    const float sine = std::sin(radians);
    m[0][0] = cosine;
    m[0][1] = sine;
    m[1][0] = -sine;
    m[1][1] = cosine;
}

// Moves along the matrix's own axes: after a rotation by 90 degrees, Translate(10, 0) adds (0, 10)
// to row 3.
void CMatrix4::Translate(float x, float y)
{
    for (int column = 0; column < 4; ++column)
        m[3][column] += x * m[0][column] + y * m[1][column];
}

// Row 3 is left out, so the position stays and only what is drawn around it grows.
void CMatrix4::Scale(float x, float y)
{
    for (int column = 0; column < 4; ++column)
    {
        m[0][column] *= x;
        m[1][column] *= y;
    }
}

// Takes w as 1 and doesn't compute the resulting w, so there is no perspective division.
CVec3 CMatrix4::TransformPoint(const CVec3& p) const
{
    return {p.x * m[0][0] + p.y * m[1][0] + p.z * m[2][0] + m[3][0],
            p.x * m[0][1] + p.y * m[1][1] + p.z * m[2][1] + m[3][1],
            p.x * m[0][2] + p.y * m[1][2] + p.z * m[2][2] + m[3][2]};
}

// Builds the inverse from 2x2 determinants, each shared by several entries. On false, out is
// unchanged.
bool CMatrix4::Inverse(CMatrix4& out) const
{
    const auto minor = [this](int row, int left, int right)
    { return m[row][left] * m[row + 1][right] - m[row][right] * m[row + 1][left]; };
    // Of the upper two rows (a) and of the lower two (b), named by the columns they use.
    const float a01 = minor(0, 0, 1), a02 = minor(0, 0, 2), a03 = minor(0, 0, 3);
    const float a12 = minor(0, 1, 2), a13 = minor(0, 1, 3), a23 = minor(0, 2, 3);
    const float b01 = minor(2, 0, 1), b02 = minor(2, 0, 2), b03 = minor(2, 0, 3);
    const float b12 = minor(2, 1, 2), b13 = minor(2, 1, 3), b23 = minor(2, 2, 3);

    // Each product pairs two columns of the upper rows with the other two of the lower rows.
    const float determinant = a01 * b23 - a02 * b13 + a03 * b12 + a12 * b03 - a13 * b02 + a23 * b01;
    // The limit applies to the determinant, not to the scale: shrinking x and y to 0.003 gives
    // 0.000009 and fails, while 0.01 gives 0.0001 and passes. NaN fails too.
    if (!(std::fabs(determinant) > 0.00001f))
        return false;

    const float scale = 1.0f / determinant;
    const CMatrix4 s = *this; // out may be this matrix
    // Each entry is a signed 3x3 determinant, transposed and divided by the whole one. Columns 0
    // and 1 use the lower pairs, 2 and 3 the upper. For a scale of 2 in x and y this entry is 2 *
    // 1 / 4 = 0.5.
    out.m[0][0] = (s.m[1][1] * b23 - s.m[1][2] * b13 + s.m[1][3] * b12) * scale;
    out.m[0][1] = (-s.m[0][1] * b23 + s.m[0][2] * b13 - s.m[0][3] * b12) * scale;
    out.m[0][2] = (s.m[3][1] * a23 - s.m[3][2] * a13 + s.m[3][3] * a12) * scale;
    out.m[0][3] = (-s.m[2][1] * a23 + s.m[2][2] * a13 - s.m[2][3] * a12) * scale;
    out.m[1][0] = (-s.m[1][0] * b23 + s.m[1][2] * b03 - s.m[1][3] * b02) * scale;
    out.m[1][1] = (s.m[0][0] * b23 - s.m[0][2] * b03 + s.m[0][3] * b02) * scale;
    out.m[1][2] = (-s.m[3][0] * a23 + s.m[3][2] * a03 - s.m[3][3] * a02) * scale;
    out.m[1][3] = (s.m[2][0] * a23 - s.m[2][2] * a03 + s.m[2][3] * a02) * scale;
    out.m[2][0] = (s.m[1][0] * b13 - s.m[1][1] * b03 + s.m[1][3] * b01) * scale;
    out.m[2][1] = (-s.m[0][0] * b13 + s.m[0][1] * b03 - s.m[0][3] * b01) * scale;
    out.m[2][2] = (s.m[3][0] * a13 - s.m[3][1] * a03 + s.m[3][3] * a01) * scale;
    out.m[2][3] = (-s.m[2][0] * a13 + s.m[2][1] * a03 - s.m[2][3] * a01) * scale;
    out.m[3][0] = (-s.m[1][0] * b12 + s.m[1][1] * b02 - s.m[1][2] * b01) * scale;
    out.m[3][1] = (s.m[0][0] * b12 - s.m[0][1] * b02 + s.m[0][2] * b01) * scale;
    out.m[3][2] = (-s.m[3][0] * a12 + s.m[3][1] * a02 - s.m[3][2] * a01) * scale;
    out.m[3][3] = (s.m[2][0] * a12 - s.m[2][1] * a02 + s.m[2][2] * a01) * scale;
    return true;
}

// Order matters: moving by (10, 0) and then scaling by 2 takes zero to (20, 0), the reverse to
// (10, 0).
CMatrix4 operator*(const CMatrix4& a, const CMatrix4& b)
{
    CMatrix4 result;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            result.m[row][column] = a.m[row][0] * b.m[0][column] + a.m[row][1] * b.m[1][column] +
                                    a.m[row][2] * b.m[2][column] + a.m[row][3] * b.m[3][column];
    return result;
}

// Exact comparison without tolerance, so matrices that differ by rounding are unequal, and one
// that holds NaN doesn't equal itself.
bool operator==(const CMatrix4& a, const CMatrix4& b)
{
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            if (a.m[row][column] != b.m[row][column])
                return false;
    return true;
}
