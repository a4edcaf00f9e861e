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
