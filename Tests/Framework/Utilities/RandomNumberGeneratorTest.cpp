#include "Framework/Utilities/RandomNumberGenerator.h"

#include <gtest/gtest.h>

#include <set>
#include <vector>

TEST(RandomNumberGenerator, IsTheSameOnEveryMachine)
{
    CRandomNumberGenerator generator;
    EXPECT_EQ(generator.Next(), 4013899583u);
    EXPECT_EQ(generator.Next(), 1879581045u);
    EXPECT_EQ(generator.Next(), 3673615093u);
    generator.Seed(5489);
    EXPECT_TRUE(generator.RandomBool());
    EXPECT_FALSE(generator.RandomBool());
}

TEST(RandomNumberGenerator, ChoosesElements)
{
    CRandomNumberGenerator generator(5489);
    std::vector<int> none;
    EXPECT_EQ(generator.RandomElement(none), none.end());
    const std::vector<int> tracks = {0, 1, 2, 3, 4, 5, 6};
    EXPECT_EQ(*generator.RandomElement(tracks), static_cast<int>(4013899583u % 7));
    const std::set<int> teams = {10, 20, 30};
    EXPECT_EQ(*generator.RandomElement(teams), 10 + 10 * static_cast<int>(1879581045u % 3));
}
