#include "Game/Managers/HintsManager.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Game/Managers/AchievementList.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

TEST(Hints, AHintMayHaveOtherWordsForADifficultyAndADamagedFileKeepsItsGoodPart)
{
    CHeadlessGame game;
    game.Define("hints.json", R"({"Hints": [[4, "LOC_0249", {"Hard": "LOC_0250", "hard": "LOC_0251"}],
                                            [8, "LOC_HINT_8", {"About": "NextRound"}]],
                                  "TipsOSX": [["picture", "LOC_0270", "LOC_0271"]],
                                  "GameOverOSX": [["icon", "LOC_0249"], ["icon", "LOC_0250", "TackTower"], ["lame"]]})");
    CHintsManager hints;
    hints.Load(game.systems);
    hints.Load(game.systems);
    EXPECT_EQ(hints.GetHintText(4, eGameDifficulty::Easy), "Yes");
    EXPECT_EQ(hints.GetHintText(4, eGameDifficulty::Hard), "No");
    EXPECT_EQ(hints.GetHintText(5, eGameDifficulty::Easy), "");
    EXPECT_EQ(hints.GetHintText(4, eGameDifficulty::Easy, true), "Yes");
    EXPECT_EQ(hints.GetHintText(8, eGameDifficulty::Easy, true), game.systems.loc->GetText("LOC_HINT_8_CLICK"));
    EXPECT_EQ(hints.GetTipPicture(0) + hints.GetTipText(0) + hints.GetTipSecondText(0), "pictureOffOn");
    EXPECT_EQ(hints.GetTipPicture(1) + hints.GetTipText(1), "");
    EXPECT_EQ(hints.GetHintTopic(4) + hints.GetHintTopic(8), "NextRound");
    EXPECT_EQ(hints.CountGameOverTips(), 2u);
    EXPECT_EQ(hints.GetGameOverTipText(0), "LOC_0249");
    EXPECT_EQ(hints.GetGameOverTipTower(0) + hints.GetGameOverTipTower(1), "TackTower");
}

TEST(Hints, EveryTipOfTheGameHasItsPictureAndTexts)
{
    CHeadlessGame game;
    CTextureManager& textures = *game.systems.textureManager;
    CHintsManager hints;
    hints.Load(game.systems);
    for (const uint32_t bit : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 15, 16, 18, 19})
    {
        EXPECT_TRUE(textures.LoadCompound("Assets/JSON/UILayout/Tips/", hints.GetTipPicture(bit) + ".json", false))
            << bit;
        EXPECT_FALSE(hints.GetTipText(bit).empty() || hints.GetTipSecondText(bit).empty()) << bit;
    }
    ASSERT_GT(hints.CountGameOverTips(), 0u);
    for (uint32_t tip = 0; tip < hints.CountGameOverTips(); ++tip)
    {
        EXPECT_TRUE(textures.SpriteInfoExists("game_over_hints_icons", hints.GetGameOverTipIcon(tip))) << tip;
        EXPECT_TRUE(game.systems.loc->HasText(hints.GetGameOverTipText(tip))) << tip;
    }
}

TEST(AchievementList, AnEntryIsFoundByItsIdentifierAndAFaultyOneEndsTheList)
{
    CHeadlessGame game;
    game.Define("ScreenDefinitions/MainMenu/HallOfFame.json", R"({"Achievements": [
        {"Type": "VuvaAssassin", "Icon": "", "CompletedIcon": "vuva", "BackupTitle": "LOC_0249",
         "BackupDescriptionUnAchieved": "LOC_0270", "BackupDescriptionAchieved": "LOC_0271", "Replayable": false},
        {"Type": "Steeley"}]})");
    const std::vector<SListedAchievement> list = ReadAchievementList(game.systems);
    ASSERT_EQ(list.size(), 1u);
    EXPECT_EQ(list[0].iconFile + list[0].title + list[0].descriptionAchieved, "vuva.jsonYesOn");
    EXPECT_TRUE(list[0].HasIdentifier("PWAR_VUVAAssassin"));
    EXPECT_FALSE(list[0].HasIdentifier("PWAR_VUVA"));
}
