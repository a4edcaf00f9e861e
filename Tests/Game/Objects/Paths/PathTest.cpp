/*
 * Checks positions, flags and layers along a path, the searches for its closest point, the route
 * finder and the sampled curve. Most tests build a chain of nodes, each linked to the one before,
 * and ask the resulting path about distances. A distance can be looked up afresh or by updating an
 * earlier position, and a randomised test holds the two ways against each other.
 */
#include "Game/Objects/Paths/Path.h"

#include "Framework/Math/Angles.h"
#include "Game/Objects/Paths/CubicBezierCurve.h"
#include "Game/Objects/Paths/PathFinder.h"
#include "Game/Objects/Paths/SparseGraph.h"

#include <gmock/gmock.h>

#include <random>

namespace
{

// A graph that is one chain of nodes, and the path along it.
struct SChain
{
    struct SPart
    {
        std::vector<CVec2> points;
        int nodeFlags = 0;
        // Flags and layer belong to the link that leads into this part, so they have no effect on
        // the first one.
        int linkFlags = 0;
        int layer = 1;
    };

    explicit SChain(const std::vector<SPart>& parts, bool loops = false)
    {
        std::vector<int> nodes;
        for (const SPart& part : parts)
        {
            const int node = graph.GetNodeCount();
            graph.AddNode({part.points, {}, part.nodeFlags});
            if (node > 0)
                graph.AddLink(node - 1, node, part.linkFlags, part.layer);
            nodes.push_back(node);
        }
        // A link from the last node to itself makes the path circle there instead of ending.
        if (loops)
            graph.AddLink(nodes.back(), nodes.back(), 0, 1);
        path.SetNodes(nodes);
    }

    CSparseGraph graph;
    // The path is given the address of the graph beside it, so the graph must be declared first
    // and a chain must stay where it was built.
    CPath path{&graph};
};

SChain MakeRoadWithTunnel()
{
    // Returned as a temporary, the chain is built directly in the caller's variable, which keeps
    // the path's graph address valid. The length is 220 + 15 + 50 + 15 + 220 = 520, gaps included.
    return SChain({{{{-20, 160}, {200, 160}}},
                   {{{215, 160}, {265, 160}}, NODE_UNDERGROUND},
                   {{{280, 160}, {500, 160}}, NODE_END, 0, 2}});
}

} // namespace

TEST(Path, TellsWhereADistanceIsAndWhatIsThere)
{
    const SChain road = MakeRoadWithTunnel();
    EXPECT_EQ(road.path.GetLength(), 520.0f);

    // The road starts at x -20, so x is the distance less 20, held within the ends for -5 and 530.
    // At 290 the position is still in the gap before the last part, but already on layer 2 of the
    // link that leads there.
    const struct
    {
        float distance, x;
        int flags, layer;
    } cases[] = {{-5, -20, 0, 1},      {220, 200, 0, 1},     {227.5f, 207.5f, 0xE01, 1}, {240, 220, 0xC01, 1},
                 {290, 270, 0x201, 2}, {400, 380, 0x001, 2}, {520, 500, 0x101, 2},       {530, 500, 0x100, 1}};
    for (const auto& expected : cases)
    {
        const SPathPosition found = road.path.GetPositionAtDistance(expected.distance);
        EXPECT_NEAR(found.position.x, expected.x, 0.001f) << expected.distance;
        EXPECT_EQ(found.flags, expected.flags) << expected.distance;
        EXPECT_EQ(found.drawLayer, expected.layer) << expected.distance;
    }

    // Unlike the fresh search at 530, a mover that passes the end keeps the flags and layer of the
    // last part. The direction is that part's whole segment, not a unit vector.
    const SPathPosition escaped = road.path.UpdatePosition(530, road.path.UpdatePosition(519, {}));
    EXPECT_EQ(escaped.flags, 0x101);
    EXPECT_EQ(escaped.drawLayer, 2);
    EXPECT_EQ(escaped.direction, CVec2(220, 0));
}

TEST(Path, AMoverFindsWhatAFullSearchFindsHoweverItIsPushedAbout)
{
    // The fixed seed repeats the same routes in every run, so the printed route number is enough
    // to find a failure again.
    std::mt19937 random(7);
    const auto draw = [&](int count) { return int(random() % count); };
    for (int route = 0; route < 500; ++route)
    {
        std::vector<SChain::SPart> parts(1 + draw(5));
        for (SChain::SPart& part : parts)
        {
            part = {{}, draw(3) * NODE_UNDERGROUND, draw(2) * LINK_JUMP, 1 << draw(3)};
            // One to four points on a coarse 4 by 4 grid often coincide, which brings in segments
            // of no length.
            for (int count = 1 + draw(4); count > 0; --count)
                part.points.push_back({float(draw(4) * 30), float(draw(4) * 30)});
        }
        const SChain chain(parts);

        SPathPosition mover;
        // A route whose points all coincide has no length and offers no distance to test.
        for (int move = 0; move < 30 && chain.path.GetLength() > 0; ++move)
        {
            // The odd 0.31 keeps the distance strictly between the ends: the largest factor is
            // 10006.31 / 10007. Successive distances are unrelated, so the mover jumps backwards
            // as well as forwards.
            const float distance = chain.path.GetLength() * (float(draw(10007)) + 0.31f) / 10007;
            mover = chain.path.UpdatePosition(distance, mover);
            const SPathPosition searched = chain.path.GetPositionAtDistance(distance);
            ASSERT_EQ(mover.position, searched.position) << route;
            ASSERT_EQ(mover.flags, searched.flags) << route;
            ASSERT_EQ(mover.drawLayer, searched.drawLayer) << route;
        }
    }
}

TEST(Path, ALoopIsCircledAtConstantSpeedAndOneOfNoLengthIsAnEnd)
{
    // A lead-in of 50 and a square of 4 * 40 = 160, closed by a link of no length.
    const SChain ring({{{{-50, 0}, {0, 0}}}, {{{0, 0}, {40, 0}, {40, 40}, {0, 40}, {0, 0}}}}, true);
    SPathPosition mover = ring.path.UpdatePosition(0, {});
    for (int step = 0; step < 300; ++step)
    {
        // Corners lie at 50, 90, 130 and so on, which steps of 2 hit exactly, so the straight
        // distance between two positions is 2 even there.
        const SPathPosition next = ring.path.UpdatePosition(mover.distance + 2, mover);
        ASSERT_NEAR((next.position - mover.position).Length(), 2.0f, 0.001f) << step;
        ASSERT_FALSE(next.flags & POSITION_AT_END);
        mover = next;
    }
    // The first lap is complete at 50 + 160 = 210; three more laps and 10 units end at (10, 0).
    EXPECT_EQ(ring.path.UpdatePosition(210 + 3 * 160 + 10, mover).position, CVec2(10, 0));

    // A loop of a single point could never use up the remaining distance, so it has to count as an
    // end.
    const SChain dot({{{{-50, 0}, {0, 0}}}, {{{0, 0}}}}, true);
    EXPECT_TRUE(dot.path.UpdatePosition(60, {}).flags & POSITION_AT_END);
}

TEST(Path, TheClosestPointLeavesOutWhatIsHiddenOrJumpedOver)
{
    const SChain road({{{{0, 0}, {100, 0}}},
                       {{{110, 0}, {200, 0}}, NODE_COVERED},
                       {{{210, 0}, {300, 0}}},
                       {{{400, 0}, {500, 0}, {500, 0}}, 0, LINK_JUMP}});
    // At 140 the hidden part and the links to it are left out, so the answer is the open road's
    // end at 100. The jump adds no length: x 300 is at distance 300 and x 400 too, which puts the
    // far end, x 500, at 400.
    const struct
    {
        float x;
        bool skipHidden;
        float pathDistance;
    } cases[] = {{50, true, 50}, {140, true, 100}, {140, false, 140}, {340, true, 300}, {600, true, 400}};
    for (const auto& expected : cases)
    {
        float gap = 0, along = -1;
        CVec2 segment;
        road.path.GetClosestPoint({expected.x, 5}, gap, along, segment, expected.skipHidden);
        EXPECT_FLOAT_EQ(along, expected.pathDistance) << expected.x;
    }
}

TEST(Path, TheClosestPointInADirectionPassesOverNearerOnesThatRunAnotherWay)
{
    const SChain hairpin({{{{100, 10}, {50, 10}, {0, 10}, {0, 30}, {50, 30}, {100, 34}}}});
    CVec2 point, direction;
    // The point lies on the first leg, but that runs at 180 degrees. The leg back runs at 0, which
    // is within 20 of 350 only if angles wrap around.
    hairpin.path.GetClosestPointInDirection({50, 10}, point, direction, 350, 20);
    EXPECT_EQ(point, CVec2(50, 30));
    EXPECT_NEAR(direction.Length(), 1.0f, 0.0001f);
}

TEST(PathFinder, TakesTheFirstRouteInTheOrderOfTheLinks)
{
    CSparseGraph graph;
    for (int i = 0; i < 6; ++i)
        graph.AddNode({{{float(i), 0}}, {}, 0});
    // Node 1 only leads back; 3 links to itself, but not first; 4 is a loop.
    for (const auto& [from, to] : {std::pair(0, 1), {1, 0}, {0, 3}, {0, 2}, {3, 4}, {3, 3}, {4, 4}, {4, 5}})
        graph.AddLink(from, to, 0, 1);

    CDepthFirstPathFinder finder(&graph);
    CPath path(&graph);
    // A target of -1 accepts any end. Node 1 is tried first and given up; node 4 counts as an end
    // because its first link is to itself.
    ASSERT_TRUE(finder.FindPath(0, -1, &path));
    EXPECT_THAT(path.GetNodes(), testing::ElementsAre(0, 3, 4));
    ASSERT_TRUE(finder.FindPath(0, 2, &path));
    EXPECT_FALSE(finder.FindPath(2, 0, &path));
    EXPECT_FALSE(finder.FindPath(6, -1, &path));
    // The two failed searches, one without a route and one from a node that does not exist, leave
    // the last path found untouched.
    EXPECT_THAT(path.GetNodes(), testing::ElementsAre(0, 2));
}

TEST(CubicBezierCurve, IsSampledShortOfItsEndAfterItWasTurned)
{
    CCubicBezierCurve curve;
    // Controls at the thirds make a straight line of even speed, so the expected points are simple
    // fractions of 100.
    curve.firstControl = {100.0f / 3, 0};
    curve.secondControl = {200.0f / 3, 0};
    curve.end = {100, 0};
    curve.Rotate(ToRadians(90));

    // The last sample lies a third of a unit before the end, and fractions above 1 stop there.
    EXPECT_NEAR(curve.Length(), 99.667f, 0.01f);
    EXPECT_NEAR(curve.PointAtFraction(0.5f).y, 149.0f / 3, 0.001f);
    EXPECT_NEAR(curve.PointAtFraction(7).y, 99.667f, 0.01f);
    EXPECT_NEAR(curve.PointAtFraction(7).x, 0, 0.001f);
    EXPECT_EQ(curve.PointAtFraction(-1), CVec2());
}
