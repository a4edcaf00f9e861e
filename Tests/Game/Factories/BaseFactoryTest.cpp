#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Tests/Game/Factories/DefinitionsTest.h"

using BaseFactoryTest = DefinitionsTest;

TEST_F(BaseFactoryTest, ReadsAFileOnceButTriesARefusedOneAgain)
{
    game.Define("PlimbDefinitions/Odd.plimb", R"({"Type": "Mauve"})");
    EXPECT_EQ(plimbs.GetInfo("Odd.plimb"), nullptr);
    EXPECT_TRUE(log.Has("Odd.plimb"));

    game.Define("PlimbDefinitions/Odd.plimb", R"({"Type": "Blue"})");
    const SPlimbInfo* info = plimbs.GetInfo("Odd.plimb");
    ASSERT_NE(info, nullptr);
    game.Define("PlimbDefinitions/Odd.plimb", R"({"Type": "Pink"})");
    EXPECT_EQ(plimbs.GetInfo("Odd.plimb"), info);
    EXPECT_EQ(plimbs.GetInfo(Object(R"({"Type": "Lead"})"), "Odd.plimb"), info);
    EXPECT_EQ(plimbs.GetInfo(""), nullptr);
}

TEST_F(BaseFactoryTest, AMissingOrBrokenDefinitionCostsOneLineWithItsName)
{
    game.Define("LabDefinitions/Broken.json", R"({"Name": "kept", "Icon": "never read"})");
    for (const char* name : {"Absent.json", "Broken.json"})
    {
        log.m_lines.clear();
        EXPECT_EQ(systems.labFactory->GetInfo(name)->icon, "");
        systems.labFactory->GetInfo(name);
        EXPECT_EQ(log.m_lines.size(), 1u) << name;
        EXPECT_TRUE(log.Has(name));
    }
    EXPECT_EQ(systems.labFactory->GetInfo("Broken.json")->name, "kept");
}

TEST_F(BaseFactoryTest, PreloadingReadsAfreshAndLeavesOldRecordsToTheirHolders)
{
    game.Define("TowerDefinitions/CacheList.json", R"({"Files": ["DiruRidaze.tower"]})");
    game.DefineTower("DiruRidaze", R"({"BaseCost": 1})");
    const STowerInfo* old = towers.GetTowerInfo(TOWER_DIRU_RIDAZE);
    game.DefineTower("DiruRidaze", R"({"BaseCost": 2})");
    towers.PreloadCacheList();
    game.DefineTower("DiruRidaze", R"({"BaseCost": 3})");
    EXPECT_EQ(towers.GetTowerInfo(TOWER_DIRU_RIDAZE)->baseCost, 2u);
    EXPECT_EQ(old->baseCost, 1u);

    game.Define("TowerDefinitions/CacheList.json", R"({"Flies": []})");
    towers.PreloadCacheList();
    EXPECT_TRUE(log.Has("CacheList.json"));
    EXPECT_EQ(towers.GetTowerInfo(TOWER_DIRU_RIDAZE)->baseCost, 3u);
}

TEST_F(BaseFactoryTest, ADataListKeysItsFilesByLabelOrElseByName)
{
    game.Define("Skins/CacheList.json", R"({"Files": ["A.json", "A.txt", "Absent.json", "B.json"]})");
    game.Define("Skins/A.json", R"({"Cost": 1})");
    game.Define("Skins/A.txt", R"({"Cost": 2})");
    game.Define("Skins/B.json", R"({"ID": "Moss", "Cost": 3, "RequiresTower": "BombTower"})");
    CProjectileSkinDataList list;
    EXPECT_FALSE(list.HasInfo("A"));
    EXPECT_TRUE(list.BuildFromFolderData("Assets/JSON/Skins/", &systems));

    ASSERT_EQ(list.GetCount(), 2u);
    EXPECT_EQ(list.GetInfo("A", true)->cost, 1);
    EXPECT_EQ(list.GetInfo("Moss", true), list.GetInfo(1u));
    EXPECT_EQ(list.GetSkinForTower("BombTower"), list.GetInfo(1u));
    EXPECT_EQ(list.GetInfo("B", false), nullptr);
    EXPECT_EQ(list.GetInfo(2u), nullptr);
}

TEST_F(BaseFactoryTest, ADataListIsRebuiltOnlyFromOtherValuesAndCombinesSkins)
{
    const JsonArray values = Json(R"([
        {"ID": "One", "TowerMap": {"K": {"Prefix": "A", "Name": "x", "Location": "L"}}},
        {"ID": "Two", "TowerMap": {"K": {"Prefix": "B", "Name": "y", "Location": "M"}, "J": {"Name": "z"}}}])")
                                 .get<JsonArray>();
    CProjectileSkinDataList list;
    EXPECT_TRUE(list.RebuildCache(values, false));
    EXPECT_FALSE(list.RebuildCache(values, false));
    EXPECT_TRUE(list.RebuildCache(values, true));

    const auto combined = list.BuildCombinedSkinData(nullptr, {"One", "", "Three", "Two"});
    EXPECT_TRUE(log.Has("Missing skin info for Three"));
    EXPECT_EQ(combined->towerMap.at("K").GetFullName(), "Ay");
    EXPECT_EQ(combined->towerMap.at("K").location, "L");
    EXPECT_EQ(combined->towerMap.at("J").GetFullName(), "z");
}
