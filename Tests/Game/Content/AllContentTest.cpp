#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/BasicTowers.h"
#include "Tests/Support/ContentChecker.h"
#include "Tests/Support/HeadlessGame.h"

#include <gmock/gmock.h>

#include <set>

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
        {R"({"Type": "Fireball"})", "Type: is not the name of the file"},
        {R"({"DisabledTasks": [0]})", "DisabledTasks: there is no sub-task 0"},
        {task(R"("Type": "LaunchAircraft", "Aircraft": "Kite.tower")"), "there is no file TowerDefinitions/Kite.tower"},
        {R"({"TargetingFilter": {"Exclude": {"Plimb": "Red"}}})", "Plimb: no reader asks for it"},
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

TEST(AllContent, TheCheckerReadsTheOtherKindsOfFile)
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
        {"PlimbDefinitions/Red.plimb",
         R"({"Type": "Red", "StatusImmunity": [], "DamageImmunity": [], "RBE": 1, "InitialHealth": 1, "BaseSpeed": 1,
             "SpeedMultiplier": 0, "ChildPlimbs": ["Green.plimb"]})",
         "it descends from itself"},
        {"Audio/global.json", R"({"SFX": [["TAP", 0, ["unheard.wav"]]]})", "TAP: there is no sound unheard.wav"},
        {"ScreenDefinitions/TowerSelectionScreen/FixedTowerTop.json",
         R"({"Items": [{"FactoryName": "Caltrops", "Icon": ""}]})", "no table knows the name Caltrops"},
    };
    CHeadlessGame game;
    for (const auto& [file, text, finding] : slips)
    {
        game.Define(file, text);
        EXPECT_THAT(CheckContent(game, file), testing::Contains(testing::HasSubstr(finding))) << text;
    }
}

TEST(AllContent, TheCheckerSeesTwoSlotsOfOneWeaponUpgradedApart)
{
    CHeadlessGame game;
    game.DefineTower("DiruRidaze", R"({"DefaultWeapons": ["DiruRidaze.weapon", "DiruRidaze.weapon"]})");
    game.Define("UpgradeDefinitions/DiruRidaze.upgrades", R"({"Upgrades": [{"Name": "A1", "WeaponUpgrades": [
        {"SlotIndex": 0, "TaskUpgrade": []},
        {"SlotIndex": 1, "TaskUpgrade": [{"Operation": "SelectByLocation", "Location": [0]}]}]}]})");
    EXPECT_THAT(CheckContent(game, "DiruRidaze.tower"),
                testing::Contains(testing::HasSubstr("slot 1 gets those of another slot")));
}

TEST(AllContent, EveryUpgradeChangesATowersLook)
{
    CHeadlessGame game({.track = "monkey_lane"});
    CTowerFactory& towers = *game.systems.towerFactory;
    for (const uint64_t type : c_basicTowers)
    {
        if (towers.GetTowerInfo(type)->upgradeNames[UPGRADE_PATH_A].empty())
            continue;
        CBaseTower& tower = game.Place(towers.GetTypeName(type), {});
        std::set<std::string> looks;
        for (uint32_t a = 0; a < STowerInfo::c_Levels; ++a)
        {
            for (uint32_t b = 0; b < STowerInfo::c_Levels && STowerInfo::CanCombineLevels(a, b); ++b)
            {
                tower.UpgradePathA = int32_t(a);
                tower.UpgradePathB = int32_t(b);
                towers.UpdateSpriteGraphic(&tower);
                std::string look = tower.Sprite->GetDefinition()->name;
                for (const CCompoundSprite* part : tower.Sprite->GetSubCompounds())
                    for (const CSprite* actor : part->GetObjects())
                        look += actor->IsVisible() ? '+' : '-';
                EXPECT_TRUE(looks.insert(look).second) << towers.GetTypeName(type) << " " << a << b;
            }
        }
    }
}
