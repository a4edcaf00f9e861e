#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Objects/Plimbs/StatusEffects/MarkerStatusEffects.h"
#include "Game/Objects/Weapons/Projectile.h"
#include "Tests/Support/PlimbTest.h"

#include <random>

namespace
{

class CNotingProjectile : public CProjectile
{
public:
    CNotingProjectile(CVec2 from, CVec2 to, float radius) : CProjectile(nullptr)
    {
        LastPosition = from;
        m_position = to;
        Radius = radius;
        NumPersists = c_unlimitedPierce;
        CollisionType = COLLISION_ONCE;
    }
    void HitPlimb(CPlimb* plimb) override
    {
        hits.push_back(plimb);
        NumPersists -= NumPersists > 0;
    }

    std::vector<CPlimb*> hits;
};

// The order in which a query meets Plimbs: by cell, the big ones last, and in a cell the one furthest along first.
auto GetVisitingKey(const CPlimb* plimb)
{
    const int width = CScreenSettings::GetInstance().width / 24;
    const int height = CScreenSettings::GetInstance().height / 16;
    const int column = std::clamp(int(plimb->GetX() / float(width)), 0, 23);
    const int row = std::clamp(int(plimb->GetY() / float(height)), 0, 15);
    const bool big = plimb->info->radius > float(std::min(width, height));
    return std::tuple(big ? 24 * 16 : column * 16 + row, -plimb->distance, -int(plimb->info->rbe));
}

using PlimbGridTest = CPlimbTest;

TEST_F(PlimbGridTest, QueriesEqualAWalkOverAllPlimbs)
{
    std::mt19937 random(5);
    // Coarse, so that there are ties of every kind; some lie off the screen.
    const auto place = [&]
    { return CVec2(float(random() % 140) * 4.0f - 40.0f, float(random() % 100) * 4.0f - 40.0f); };
    DefinePlimb("Pink", 1, 3, "", R"(, "Radius": 20, "HitAddon": 8)");
    for (int i = 0; i < 300; ++i)
    {
        const char* const types[] = {"Red", "Red", "Green", "Pink", "Ceramic", "VUVA"};
        CPlimb& plimb = game.Spawn(types[random() % 6], float(random() % 12));
        plimb.SetXY(place());
        plimb.captured = random() % 20 == 0;
        if (random() % 5 == 0)
            Apply<CCamoStatusEffect>(plimb, nullptr);
    }
    Manager().RebuildCollisionGrid();
    std::vector<CPlimb*> seen = Plimbs();
    std::erase_if(seen, [](const CPlimb* plimb) { return plimb->captured || plimb->HasStatusEffect(STATUS_CAMO); });
    std::ranges::stable_sort(seen, {}, GetVisitingKey);

    CPlimbTargetingFilter filter;
    filter.ExcludeCamo();
    const CPlimbManager::CFilterScope scope(Manager(), filter);
    const auto progress = [](const CPlimb* plimb) { return std::pair(plimb->distance, plimb->info->rbe); };
    const auto strength = [](const CPlimb* plimb) { return std::pair(plimb->info->rbe, plimb->distance); };
    EXPECT_EQ(Manager().GetFirstPlimb(), std::ranges::max(seen, {}, progress));
    EXPECT_EQ(Manager().GetStrongestPlimb(), std::ranges::max(seen, {}, strength));

    for (int query = 0; query < 1000; ++query)
    {
        const CVec2 point = place();
        const float radius = float(random() % 25) * 4.0f;
        const auto gap = [&](const CPlimb* plimb) { return (plimb->GetXY() - point).LengthSquared(); };
        const auto isWithin = [&](const CPlimb* plimb, float reach) { return gap(plimb) <= reach * reach; };

        CNotingProjectile shot(point + CVec2(float(random() % 15) - 7.0f, float(random() % 15) - 7.0f), point,
                               radius / 8);
        std::vector<CPlimb*> inRange, touched, found;
        for (CPlimb* const plimb : seen)
        {
            if (isWithin(plimb, radius + plimb->info->hitAddon))
                inRange.push_back(plimb);
            // A step is not followed beyond the cell next to the shot's, which only a Plimb as wide as a cell notices.
            if (plimb->GetType() != PLIMB_PINK &&
                (isWithin(plimb, shot.Radius + plimb->info->radius) ||
                 SegmentIntersectsCircle(point, shot.LastPosition - point, plimb->GetXY(), plimb->info->radius)))
                touched.push_back(plimb);
        }
        Manager().CollideProjectile(&shot);
        std::erase_if(shot.hits, [](const CPlimb* plimb) { return plimb->GetType() == PLIMB_PINK; });
        ASSERT_EQ(shot.hits, touched);
        Manager().GetPlimbsInRadius(point, radius, found);
        ASSERT_EQ(found, inRange);
        if (inRange.empty())
        {
            ASSERT_EQ(Manager().GetFirstPlimbInRadius(point, radius), nullptr);
            continue;
        }
        ASSERT_EQ(Manager().GetFirstPlimbInRadius(point, radius), std::ranges::max(inRange, {}, progress));
        ASSERT_EQ(Manager().GetStrongestPlimbInRadius(point, radius), std::ranges::max(inRange, {}, strength));
        std::ranges::reverse(inRange); // of equals, these two take the one met last
        ASSERT_EQ(Manager().GetLastPlimbInRadius(point, radius), std::ranges::min(inRange, {}, progress));
        ASSERT_EQ(Manager().GetClosestPlimbInRadius(point, radius), std::ranges::min(inRange, {}, gap));
    }
}

TEST_F(PlimbGridTest, AShotHitsWhatItFlewThroughOnceAndWhileItHasPierce)
{
    DefinePlimb("Pink", 1, 1, "", R"(, "Radius": 3)");
    CPlimb* const behind = &game.Spawn("Pink", 108.0f);
    CPlimb* const ahead = &game.Spawn("Pink", 110.0f);

    CNotingProjectile resting({109.0f, 170.0f}, {109.0f, 170.0f}, 1.0f);
    Manager().CollideProjectile(&resting);
    EXPECT_TRUE(resting.hits.empty());

    CNotingProjectile fast({109.0f, 150.0f}, {109.0f, 170.0f}, 1.0f);
    fast.NumPersists = 1;
    Manager().CollideProjectile(&fast);
    EXPECT_EQ(fast.hits, std::vector{ahead});
    fast.NumPersists = 5;
    Manager().CollideProjectile(&fast);
    EXPECT_EQ(fast.hits, (std::vector{ahead, behind}));
}

TEST_F(PlimbGridTest, AnyPlaceHasACell)
{
    game.Spawn("Red").SetXY(NAN, 1e30f);
    CPlimb& plimb = game.Spawn("Red", 100.0f);
    EXPECT_EQ(Manager().GetFirstPlimbInRadius({0.0f, 0.0f}, 1e15f), &plimb);
    EXPECT_EQ(Manager().GetClosestPlimbInRadius({NAN, -1e30f}, 10.0f), nullptr);
}

} // namespace
