/*
 * Checks the panel that describes a mission: which mode files its game will load, which reward it
 * shows, and when it cannot be played. Most tests write a small mission file into a headless game,
 * load it into a new panel and read the panel or the packet made from it. The player's profile is
 * changed between loads, so the same mission can be seen before and after a win or an unlocking.
 * The last test goes through the numbered missions and compares the shown rewards with the loaded
 * rules.
 */
#include "Game/Objects/UI/Selection/MissionInfoPanel.h"

#include "Game/Factories/Rules/GameRuleFactory.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Maps/TrackList.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/TestFont.h"

#include <gmock/gmock.h>

#include <set>

namespace
{

class MissionPanel : public testing::Test
{
protected:
    std::unique_ptr<CMissionInfoPanel> NewPanel()
    {
        return std::make_unique<CMissionInfoPanel>(&game.systems, font, font, font);
    }

    // Writes mission 900 and returns its panel, or null if the panel refuses the file. The helper
    // opens the JSON object and the keys must close it, which is why they end in an extra brace.
    std::unique_ptr<CMissionInfoPanel> Load(const std::string& keys)
    {
        game.Define("GameModeDefinitions/missions/900.txt", R"({"qz_description": "LOC_0002", )" + keys);
        std::unique_ptr<CMissionInfoPanel> panel = NewPanel();
        // The move is needed because a unique_ptr cannot be copied out of a conditional
        // expression.
        return panel->LoadMission(900) ? std::move(panel) : nullptr;
    }

    CTestFont font;
    CHeadlessGame game;
    // Refers into the game, which therefore has to be declared before it.
    CPlayerProfileV1& player = *game.systems.profile;
};

TEST_F(MissionPanel, ItsModeChoosesTheFilesOfItsGame)
{
    const auto plain = Load(R"("qz_track": "igloos", "qz_rank_required": -3})");
    // The order is checked as well: general files first, the mission last. A mode adds its own
    // file between difficulty and map, as the second mission shows.
    EXPECT_THAT(
        plain->CreateGameScreenPacket()->modeFiles,
        testing::ElementsAre("Default/Default.mode", "Difficulty/Medium.mode", "Maps/igloos.mode", "missions/900.txt"));
    EXPECT_FALSE(plain->IsRankTooLow());

    // The panel is deleted at the end of this statement, so the packet must hold all it needs by
    // itself.
    const auto packet = Load(R"("qz_track": "igloos", "qz_mode": 4})")->CreateGameScreenPacket();
    EXPECT_THAT(packet->modeFiles,
                testing::ElementsAre("Default/Default.mode", "Difficulty/Medium.mode", "Modes/Deflation.mode",
                                     "Maps/igloos.mode", "missions/900.txt"));
    EXPECT_EQ(packet->mode, eGameMode::Deflation);
    EXPECT_EQ(packet->gameType, eGameType::Random);
    EXPECT_EQ(packet->missionId, "900");
}

TEST_F(MissionPanel, ShowsLessForAMissionThatWasWon)
{
    // Both rewards are present here, and the money is the one shown. The XP appears only in the
    // other mission, where the money is 0.
    const std::string money = R"("qz_track": "igloos", "Rules": {"Reward": {"ZoderiVerur": 250, "XP": 9}}})";
    const std::string xp = R"("qz_track": "igloos", "Rules": {"Reward": {"ZoderiVerur": 0, "XP": 500}}})";
    EXPECT_EQ(Load(money)->GetRewardString(), "$250");
    EXPECT_THAT(Load(xp)->GetRewardString(), testing::StartsWith("500 "));

    // From here on both missions count as won: 250 falls to 100, and 500 XP also to 100. Each
    // check loads a new panel that reads the changed profile.
    player.AddRandomMissionCompletion(900);
    player.AddCompletedSpecialMission("vuva_madness");
    EXPECT_EQ(Load(money)->GetRewardString(), "$100");
    EXPECT_THAT(Load(xp)->GetRewardString(), testing::StartsWith("100 "));
    const auto giants = NewPanel();
    giants->LoadSpecialMission("vuva_madness");
    EXPECT_EQ(giants->GetRewardString(), "$5");

    CSpecialsManager::GetInstance().AddZoderiVerurBoosterSpecial(player);
    const auto boosted = NewPanel();
    boosted->LoadSpecialMission("vuva_madness");
    EXPECT_EQ(boosted->GetRewardString(), "$7");
    // The manager is a singleton, so the booster would otherwise change the rewards in later
    // tests.
    CSpecialsManager::GetInstance().ClearSpecials();
}

TEST_F(MissionPanel, RefusesABrokenFile)
{
    // The first text breaks off inside a string. The second is valid JSON but names no track.
    EXPECT_FALSE(Load(R"("qz_track": "igl)"));
    EXPECT_FALSE(Load(R"("qz_mode": 1})"));
    const auto missing = NewPanel();
    EXPECT_FALSE(missing->LoadSpecialMission("no_such_mission"));
    EXPECT_TRUE(missing->unplayable);
}

TEST_F(MissionPanel, NeedsATowerThatThePlayerHasOrIsGiven)
{
    // The Rules are closed here but the mission is not, so that a test can add a Setup before the
    // last brace.
    const std::string locked = R"("qz_track": "igloos", "Rules": {"LockedTowers": ["DiruRidaze"]})";
    EXPECT_TRUE(Load(locked + "}")->unplayable);
    // A tower in the inventory makes the mission playable although the player's own tower is
    // locked.
    EXPECT_FALSE(Load(locked + R"(, "Setup": {"Inventory": [{"Type": "BeeKeeper", "Amount": 1}]}})")->unplayable);
    player.UnlockTower(TOWER_TACK_TOWER);
    EXPECT_FALSE(Load(locked + "}")->unplayable);
}

TEST_F(MissionPanel, TheNumberedMissionsVisitEveryOrdinaryTrackAndPayWhatTheyShow)
{
    std::set<std::string> tracks;
    for (int32_t number = 0; number < 250; ++number)
    {
        const auto panel = NewPanel();
        ASSERT_TRUE(panel->LoadMission(number)) << number;
        const auto packet = panel->CreateGameScreenPacket();
        tracks.insert(packet->mapName);
        // The rank rises by 4 with every 50 missions: 20 for number 49, 24 for number 50 and 36
        // for number 249.
        EXPECT_EQ(panel->GetRankRequired(), 20 + 4 * (number / 50));
        CGameRuleFactory factory(&game.systems);
        const SGameRulesInfo& rules = *factory.LoadModeFiles(packet->modeFiles);
        // Worked out from the same files that the game would load. The result is cut down to whole
        // dollars, not rounded.
        const float paid =
            2.0f * rules.zoderiVerurMultiplier * rules.modeZoderiVerurMultiplier * float(rules.zoderiVerur);
        EXPECT_EQ(panel->GetRewardString(), "$" + std::to_string(int(paid))) << number;
        EXPECT_GE(rules.targetRound, 20) << number;
    }
    // Works in both directions: an ordinary track must occur at least once, and one that is too
    // difficult or needs certain towers must not occur at all.
    for (const STrack& track : game.systems.trackList.GetAllTracks())
        EXPECT_EQ(tracks.contains(track.ID), track.DIFFICULTY < 4 && track.REQUIRED_TOWERS.empty()) << track.ID;
}

} // namespace
