/*
 * Checks three bounding shapes and the collision helpers against results worked out by hand, and
 * the overlap of box and circle also against a plain search over grid points. Outlines and
 * crossings are appended to the caller's vector, and later checks count on what earlier calls left
 * there.
 */
#include "Framework/Math/CollisionDetection/BoundingGeometry/AABoundingBox2D.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/BoundingCircle2D.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/OBoundingBox2D.h"
#include "Framework/Math/CollisionDetection/Collision.h"
#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <random>

TEST(BoundingGeometry, RaysReportTheNearestFaceAndTheExitFromInside)
{
    const AABoundingBox2D box(0, 10, 0, 10);
    // A quarter turn about its centre makes this cover the same square as box, so the expected
    // faces are known while the normals still have to come out in world directions.
    const OBoundingBox2D turned(90, {5, 5}, {10, 10});
    const BoundingCircle2D circle(5, 5, 5);
    struct SCase
    {
        const CBoundingGeometryBase& shape;
        SRay ray;
        float distance; // 0: no hit
        CVec2 normal;
    };
    // Normals point out of the shape, also where a ray leaves it: from (5, 5) to the right it is
    // (1, 0) after 5. The start at x = -0.0005 is a hair outside, yet the far face is expected, so
    // a start almost on a face must not report that face.
    const SCase cases[] = {
        {box, {{-5, 5}, {1, 0}}, 5, {-1, 0}},    {box, {{5, 5}, {1, 0}}, 5, {1, 0}},
        {box, {{15, 5}, {-1, 0}}, 5, {1, 0}},    {box, {{5, -3}, {0, 1}}, 3, {0, -1}},
        {box, {{5, 5}, {0, -1}}, 5, {0, -1}},    {box, {{-0.0005f, 5}, {1, 0}}, 10.0005f, {1, 0}},
        {box, {{-5, 11}, {1, 0}}, 0, {}},        {box, {{15, 5}, {1, 0}}, 0, {}},
        {turned, {{-5, 5}, {1, 0}}, 5, {-1, 0}}, {turned, {{5, 15}, {0, -1}}, 5, {0, 1}},
        {circle, {{-5, 5}, {1, 0}}, 5, {-1, 0}}, {circle, {{5, 5}, {0, 1}}, 5, {0, 1}},
        {circle, {{-5, 10.5f}, {1, 0}}, 0, {}},
    };
    for (const SCase& c : cases)
    {
        SCOPED_TRACE(&c - cases);
        float distance = 0;
        CVec2 normal;
        EXPECT_EQ(c.shape.RayIntersect(c.ray, &distance, &normal), c.distance != 0);
        EXPECT_NEAR(distance, c.distance, 0.02f);
        EXPECT_LT((normal - c.normal).Length(), 0.01f);
    }
}

TEST(BoundingGeometry, ScalesInPlaceIntoANewShapeButNeverIntoAnotherKind)
{
    AABoundingBox2D box(0, 10, 0, 10);
    EXPECT_EQ(box.GetScaled({2, 3}, &box), &box);
    EXPECT_EQ(box.maxX, 20);
    EXPECT_EQ(box.maxY, 30);

    BoundingCircle2D circle(1, 1, 2);
    // Without a target the result is a new shape that the caller owns. Uneven factors keep a
    // circle round: radius 2 times the mean of 2 and 4 is 6.
    const std::unique_ptr<CBoundingGeometryBase> larger(circle.GetScaled({2, 4}, nullptr));
    EXPECT_EQ(static_cast<BoundingCircle2D&>(*larger).radius, 6);

    OBoundingBox2D oriented(30, {1, 2}, {10, 20});
    oriented.GetScaled({2, 0.5f}, &oriented);
    EXPECT_EQ(oriented.GetSize(), CVec2(20, 10));
    EXPECT_TRUE(oriented.Contains({2, 1}));

    CLogCapture log;
    EXPECT_EQ(circle.GetScaled({1, 1}, &box), nullptr);
    EXPECT_TRUE(log.Has("You are passing the wrong geometry type."));
    EXPECT_EQ(box.maxX, 20);
}

TEST(BoundingGeometry, AnOutlineIsClosed)
{
    std::vector<CVec2> points;
    // Four corners and the first one again make 5. The vector is not cleared, so the second
    // outline brings the returned total to 10.
    EXPECT_EQ(AABoundingBox2D(0, 1, 0, 1).GetOutline(points), 5);
    EXPECT_EQ(OBoundingBox2D(0, {}, {1, 1}).GetOutline(points), 10);
    points.clear();
    EXPECT_EQ(BoundingCircle2D(3, 4, 5).GetOutline(points), 50);
    EXPECT_EQ(points.front(), points.back());
}

// A circle meets a box where the box's nearest point lies within its radius: tried against the box's own points.
TEST(Collision, CirclesMeetBoxesInsideAtTheCornersAndAlongTheSides)
{
    const AABoundingBox2D box(-30, 30, -10, 10);
    // The first circle spans x from 12 to 24 and touches no side, so testing the sides alone would
    // miss it. The second is centred exactly 6 from the side at x = 30: touching counts.
    EXPECT_TRUE(BoxCircleOverlap(box, {18, 0, 6}));
    EXPECT_TRUE(BoxCircleOverlap(box, {36, 0, 6}));

    std::mt19937 random(7);
    std::uniform_real_distribution<float> position(-45, 45), radius(1, 25);
    for (int i = 0; i < 2000; ++i)
    {
        const BoundingCircle2D circle(position(random), position(random), radius(random));
        // The search can only overestimate: a centre at (0.5, 0.5) is in the box at distance 0,
        // but its nearest grid point is 0.71 away. Hence circles within 0.75 of touching are
        // skipped.
        float nearest = 1e9f;
        for (int x = -30; x <= 30; ++x)
            for (int y = -10; y <= 10; ++y)
                nearest = std::min(nearest, std::hypot(circle.centre.x - x, circle.centre.y - y));
        if (std::abs(nearest - circle.radius) > 0.75f) // finer than the grid of points can tell
        {
            ASSERT_EQ(BoxCircleOverlap(box, circle), nearest < circle.radius)
                << circle.centre.x << ' ' << circle.centre.y << ' ' << circle.radius;
        }
    }
}

TEST(Collision, SegmentsCrossCirclesAtTheirBorder)
{
    std::vector<CVec2> points;
    // The crossing farther along the segment comes first: 5, then -5.
    EXPECT_TRUE(SegmentCircleIntersections({-10, 0}, {10, 0}, {0, 0}, 5, points));
    ASSERT_EQ(points.size(), 2u);
    EXPECT_EQ(points[0].x, 5);
    EXPECT_EQ(points[1].x, -5);
    EXPECT_TRUE(SegmentCircleIntersections({0, 0}, {10, 0}, {0, 0}, 5, points));
    EXPECT_EQ(points.size(), 3u);
    EXPECT_FALSE(SegmentCircleIntersections({-1, 0}, {1, 0}, {0, 0}, 5, points)); // wholly inside
    EXPECT_FALSE(SegmentCircleIntersections({1, 1}, {1, 1}, {0, 0}, 5, points));

    EXPECT_EQ(ClosestPointOnSegment({3, 4}, {0, 0}, {10, 0}), CVec2(3, 0));
    EXPECT_EQ(ClosestPointOnSegment({-3, 4}, {0, 0}, {10, 0}), CVec2(0, 0));
    EXPECT_EQ(ClosestPointOnSegment({3, 4}, {2, 2}, {2, 2}), CVec2(2, 2));
}
