// What the asset packer made of this build's sources.

#include "Framework/BaseApplication/App.h"
#include "Framework/IO/ZipArchive.h"
#include "Tests/Support/BuildPaths.h"

#include <gtest/gtest.h>

TEST(BuiltAssets, TheArchiveKnowsItsFolders)
{
    ASSERT_NE(CApp::OpenArchive(GetBuildFolder() + "/run/Assets/PWAR.jet"), nullptr);
    EXPECT_NE(C_ZipArchive::FindArchive("Assets/JSON/UILayout/"), nullptr);
    EXPECT_EQ(C_ZipArchive::FindArchive("Assets/JSON/NoSuchFolder/"), nullptr);
}
