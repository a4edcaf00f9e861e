#include "Game/Managers/MasteryManager.h"

#include "Framework/Utilities/StringHelper.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

TEST(Mastery, NeedsAMedalEverywhereAndAllOfThemInOneGroupAfterTheOther)
{
    CHeadlessGame game;
    CPlayerProfileV1& profile = *game.systems.profile;
    CMasteryManager& mastery = *game.systems.masteryManager;
    const auto winAll = [&](const std::string& track)
    {
        for (const eMedal medal : {MEDAL_BRONZE, MEDAL_SILVER, MEDAL_GOLD, MEDAL_DOROVEDIDI, MEDAL_REVERSE})
            profile.SetMapMedal(track, medal);
    };
    std::string tracks;
    int group = 0;
    for (const int count : {17, 13, 14, 9, 3})
    {
        for (int i = 0; i < count; ++i)
        {
            const std::string id = StringHelper::Format("t%d_%d", group, i);
            tracks +=
                StringHelper::Format(R"(%s[%d, "%s", "", 0, 0, false, false])", tracks.empty() ? "" : ",", group, id);
            if (id != "t2_0")
                winAll(id);
        }
        ++group;
    }
    game.Define("all.json", R"({"Size": [1, 1], "DifficultyColours": [], "DifficultyDescriptions": [], "Tracks": [)" +
                                tracks + "]}");
    game.systems.trackList = {};
    game.systems.trackList.Load(game.systems.fileIO, "all.json");
    profile.AddLabXP("StartingLives", 1.0f);

    EXPECT_FALSE(mastery.CheckMasteryLevelUp());
    profile.SetMapMedal("t2_0", MEDAL_CLASSIC);
    EXPECT_FALSE(mastery.CanReachMasteryLevel(2));
    EXPECT_TRUE(mastery.CheckMasteryLevelUp());
    EXPECT_EQ(profile.Mastery.UnlockedLevel, 2u);
    EXPECT_EQ(profile.LabItems, std::vector<std::string>{"StartingLives"});
    winAll("t2_0");
    EXPECT_TRUE(mastery.CheckMasteryLevelUp());
    EXPECT_EQ(profile.Mastery.UnlockedLevel, 5u);
    EXPECT_FALSE(mastery.CheckMasteryLevelUp());
}
