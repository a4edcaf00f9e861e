#include "Framework/Utilities/Version.h"

#include <gtest/gtest.h>

TEST(Version, ReadsAsTextWithoutAPatchOfZero)
{
    SVersion version;
    version.SetFromPacked(30102);
    EXPECT_EQ(version.text, "3.1.2");
    EXPECT_EQ(version.GetPacked(), 30102);
    version.SetFromPacked(30100);
    EXPECT_EQ(version.text, "3.1");
    version.SetFromPacked(0);
    EXPECT_EQ(version.text, "0.0");
}
