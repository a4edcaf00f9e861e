#include "Tests/Support/ContentChecker.h"
#include "Tests/Support/HeadlessGame.h"

#include <gmock/gmock.h>

TEST(AllContent, HasNoSlipThatTheReadersWouldForgive)
{
    CHeadlessGame game({.track = "monkey_lane"});
    for (const std::string& finding : CheckContent(game))
        ADD_FAILURE() << finding;
}

TEST(AllContent, TheCheckerNamesFileKeyAndReason)
{
    const auto task = [](const std::string& keys) { return R"({"Tasks": [{)" + keys + "}]}"; };
    const std::pair<std::string, const char*> slips[] = {
        {R"({"TaskLimt": 1})", "TaskLimt: no reader asks for it"},
        {R"({"TaskLimit": 1.0})", "TaskLimit: has the wrong type"},
        {task(R"("Type": "Damage", "DamageType": "Sharp", "Amount": 1)"), "DamageType: no table knows the name Sharp"},
        {task(R"("Type": "Damage", "DamageType": "Fire")"), "\"Amount\""},
        {task(R"("Type": "Effect", "Graphic": "nobody_drew_it")"), "nobody_drew_it"},
        {task(R"("Type": "Effect", "SpriteFile": "nowhere.json")"), "nowhere.json"},
        {task(R"("Type": "TextEffect", "Text": "LOC_UNWRITTEN", "Font": "oetztype_16")"),
         "there is no text LOC_UNWRITTEN"},
    };
    for (const auto& [keys, finding] : slips)
    {
        CHeadlessGame game;
        game.DefineWeapon("GameDummy", "TestWeapon", keys);
        EXPECT_THAT(
            CheckContent(game, "GameDummy/TestWeapon"),
            testing::Contains(testing::AllOf(testing::StartsWith("WeaponDefinitions/GameDummy/TestWeapon.weapon: "),
                                             testing::HasSubstr(finding))));
    }
}

TEST(AllContent, TheCheckerReadsQuestsChestAndShops)
{
    const auto quest = [](const std::string& keys)
    { return R"({"Data": [{"_ID": "WIN_TWO", "Type": "TracksCompleted", "Target": 2, "Reward": {}, )" + keys + "}]}"; };
    const std::string shops = "ScreenDefinitions/MainMenu/";
    const std::array<std::string, 3> slips[] = {
        {"Challenges/DailyQuests.json", quest(R"("TypeData": {"Map": "Expert"})"), "Map: no reader asks for it"},
        {"Challenges/DailyQuests.json", quest(R"("TypeData": {"GameDifficulty": "Harsh"})"), "LOC_GM_Harsh"},
        {"Challenges/chestRewards.json", R"({"Data": [{"Reward": {"Token": 1}}]})", "Token: no reader asks for it"},
        {"Challenges/chestRewards.json", R"({"Data": [{"Reward": {"Agents": ["Nobody"]}}]})", "Nobody"},
        {shops + "PremiumShop.json", R"({"Premiums": [{"ProductType": "Token", "Type": "StashOTokens"}]})",
         "PopupIcon"},
        {shops + "UpgradeShop.json", R"({"Items": [{"Type": "Moon"}]})", "there is no product Moon"},
        {shops + "AgentShop.json", R"({"Agents": [{"Type": "Pontoon", "Cost": 1, "Avatar": "blank"}]})", "cell blank"},
        {shops + "LabShop.json", R"({"LabItems": [{"Type": "Alchemy"}]})", "Alchemy"},
        {shops + "Specialties.json", R"({"SpecialtyItems": [{"FileName": "Shed.json"}]})", "Shed"},
    };
    CHeadlessGame game;
    for (const auto& [file, text, finding] : slips)
    {
        game.Define(file, text);
        EXPECT_THAT(CheckContent(game, file), testing::Contains(testing::HasSubstr(finding))) << text;
    }
}
