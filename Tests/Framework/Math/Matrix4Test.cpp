/*
 * Checks which way CMatrix4 turns, in which order products act, and that the inverse holds for all
 * four axes or leaves its output alone.
 */
#include "Framework/Math/Matrix4.h"

#include <gtest/gtest.h>

namespace
{

void ExpectPoint(const CVec2& point, float x, float y)
{
    EXPECT_NEAR(point.x, x, 0.0001f);
    EXPECT_NEAR(point.y, y, 0.0001f);
}

} // namespace

TEST(Matrix4, TurnsClockwiseOnTheScreenThenMoves)
{
    ExpectPoint(CMatrix4::Transform2D(90, 10, 20).TransformPoint(1, 0), 10, 21);
}

TEST(Matrix4, TheLeftFactorActsFirst)
{
    const CMatrix4 move = CMatrix4::Transform2D(0, 5, 0);
    CMatrix4 grow;
    grow.Scale(2, 3);
    // Moving first takes (1, 1) to (6, 1) and growing then to (12, 3); growing first gives (2, 3)
    // and then (7, 3).
    ExpectPoint((move * grow).TransformPoint(1, 1), 12, 3);
    ExpectPoint((grow * move).TransformPoint(1, 1), 7, 3);

    CMatrix4 inPlace = grow;
    // Translate acts before what the matrix already does, like a factor on the left.
    inPlace.Translate(5, 0);
    EXPECT_TRUE(inPlace == move * grow);
}

TEST(Matrix4, InverseUndoesEveryAxis)
{
    CMatrix4 matrix = CMatrix4::Transform2D(33, 17, -40) * CMatrix4::Orthographic(-3, 512, 384, 7, 10, -10);
    // These two entries tie the third and fourth axes to the others, so inverting just the flat 2D
    // part would not pass.
    matrix.m[0][2] = 0.5f;
    matrix.m[1][3] = 0.25f;
    CMatrix4 inverse;
    ASSERT_TRUE(matrix.Inverse(inverse));
    const CMatrix4 product = matrix * inverse;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            EXPECT_NEAR(product.m[row][column], row == column ? 1.0f : 0.0f, 0.001f) << row << column;
}

TEST(Matrix4, AFlatMatrixHasNoInverse)
{
    CMatrix4 flat;
    flat.Scale(0, 1);
    CMatrix4 out = CMatrix4::Transform2D(0, 1, 2);
    EXPECT_FALSE(flat.Inverse(out));
    EXPECT_TRUE(out == CMatrix4::Transform2D(0, 1, 2));
}
