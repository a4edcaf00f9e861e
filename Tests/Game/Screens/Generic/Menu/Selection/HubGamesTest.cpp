/*
 * Checks how the hub decides which game to start: the quick play choice, the packet that resumes a
 * saved game, and the season. A packet is judged mostly by its list of mode files, joined into one
 * string so that both contents and order are compared. One test goes further and plays a head
 * start through saving, resuming and restarting.
 */
#include "Game/Screens/Generic/Menu/Selection/HubGames.h"

#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Town/Season.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

#include <ctime>

namespace
{

// Puts a space between the files but none in front, so an empty list gives an empty string.
std::string JoinModeFiles(const ModeFileList::Files& files)
{
    std::string text;
    for (const std::string& file : files)
        text += (text.empty() ? "" : " ") + file;
    return text;
}

STrack MakeHubTrack(int32_t trackClass, const char* id, int32_t rank)
{
    STrack track;
    track.DIFFICULTY = trackClass;
    track.ID = id;
    track.RANK_REQUIREMENT = rank;
    return track;
}

} // namespace

TEST(QuickPlay, TakesTheEasiestMedalThatIsMissingOnAnOpenTrack)
{
    // Two tracks are there to be passed over: peak needs rank 30, and unlisted has class 9, unlike
    // the 0 and 1 of the others.
    const std::vector<STrack> tracks = {MakeHubTrack(0, "pond", 0), MakeHubTrack(1, "hill", 1),
                                        MakeHubTrack(1, "peak", 30), MakeHubTrack(9, "unlisted", 0)};
    CPlayerProfileV1 player;
    const auto choice = [&](const std::vector<STrack>& list)
    { return JoinModeFiles(BuildQuickPlayPacket(player, list).modeFiles); };
    // Until UsedQuickPlay is set the list plays no part, and the first game is on monkey_lane. An
    // empty list gives the same game later on.
    EXPECT_EQ(choice(tracks), "Default/Default.mode Difficulty/Easy.mode Maps/monkey_lane.mode");

    player.UsedQuickPlay = true;
    EXPECT_EQ(choice({}), "Default/Default.mode Difficulty/Easy.mode Maps/monkey_lane.mode");
    player.SetMapMedal("pond", MEDAL_BRONZE);
    // A missing easy medal on hill comes before the medium one on pond. Once both have bronze, the
    // choice returns to pond at Medium.
    EXPECT_EQ(choice(tracks), "Default/Default.mode Difficulty/Easy.mode Maps/hill.mode");
    player.SetMapMedal("hill", MEDAL_BRONZE);
    EXPECT_EQ(choice(tracks), "Default/Default.mode Difficulty/Medium.mode Maps/pond.mode");
    for (const eMedal medal : {MEDAL_SILVER, MEDAL_GOLD, MEDAL_DOROVEDIDI})
        player.SetMapMedal("pond", medal);
    // Pond now has all four medals set here and peak is out of reach, so no medal is left to win.
    // The choice is then Hard on pond and not the first game again.
    EXPECT_EQ(choice({tracks[0], tracks[2]}), "Default/Default.mode Difficulty/Hard.mode Maps/pond.mode");
}

TEST(ResumedGame, GetsTheFilesAndTowersOfItsKind)
{
    CHeadlessGame game;
    CGameProfile saved(game.systems, 0);
    saved.Level = "pond";
    saved.MissionId = "7";
    saved.Difficulty = eGameDifficulty::Hard;
    saved.Mode = eGameMode::Standard;
    saved.AllowedTowers = 6;
    // Only the kind of game changes between the rows. The last file comes from MissionId for
    // missions and from Difficulty for a challenge, and the saved towers, 6, are passed on for the
    // challenge alone.
    const struct
    {
        eGameType type;
        const char* lastFile;
        std::optional<uint64_t> towers;
    } c_kinds[] = {{eGameType::Standard, "", {}},
                   {eGameType::Random, " missions/7.txt", {}},
                   {eGameType::Special, " special_missions/7.mode", {}},
                   {eGameType::Challenge, " Modes/ChallengeHard.mode", 6}};
    for (const auto& [type, lastFile, towers] : c_kinds)
    {
        saved.GameType = type;
        const SGameScreenPacket packet = BuildResumePacket(saved);
        EXPECT_EQ(JoinModeFiles(packet.modeFiles),
                  std::string("Default/Default.mode Difficulty/Hard.mode Maps/pond.mode") + lastFile);
        EXPECT_EQ(packet.gameType, type);
        EXPECT_EQ(packet.allowedTowers, towers);
        EXPECT_FALSE(packet.newGame);
    }

    saved.GameType = eGameType::Standard;
    // Without a difficulty there is no Default or Difficulty file; the files of the mode and of
    // mastery level 2 take their place.
    saved.Difficulty = eGameDifficulty::NotSet;
    saved.Mode = eGameMode::Deflation;
    saved.Mastery = saved.ClassicEnabled = true;
    saved.MasteryLevel = 2;
    EXPECT_EQ(JoinModeFiles(BuildResumePacket(saved).modeFiles),
              "Modes/Deflation.mode Modes/Mastery2.mode Maps/pond.mode");
    // The plain standard game above had no tower limit. This one has, and it is not the saved
    // value, which is still 6.
    EXPECT_EQ(BuildResumePacket(saved).allowedTowers, 10750190u);
}

TEST(ResumedGame, AHeadStartGoesOnAsItWasLeftAndIsOneAgainAfterARestart)
{
    CHeadlessGame game;
    SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
    packet.fastTrack = true;
    packet.modeFiles = ModeFileList::ForChosenGame(packet, false);
    CGameScreen* screen = &game.Play(packet);
    // Reads through the systems and not through screen, so it follows whichever game is being
    // played.
    const auto getStanding = [&]
    { return std::pair(game.systems.currentGame->Money, game.systems.roundManager->GetRoundNumber()); };
    const auto atFirst = getStanding();
    EXPECT_EQ(atFirst, std::pair(6200.0, 15));

    game.systems.currentGame->SpendMoney(200.0);
    // The second pass saves a game that was itself resumed. If resuming gave the head start again,
    // the money would not stay at 6200 - 200 = 6000.
    for (int time = 0; time < 2; ++time)
    {
        screen->SaveBetweenRounds();
        CGameProfile saved(game.systems, 0);
        ASSERT_TRUE(saved.Load(eGameType::Standard, false));
        screen = &game.Play(BuildResumePacket(saved));
        EXPECT_EQ(getStanding(), std::pair(6000.0, 15));
    }
    // Restarting must give the full 6200 at round 15 again, so the resumed packet has to remember
    // that the game was a head start.
    screen->RestartGame();
    EXPECT_EQ(getStanding(), atFirst);
}

TEST(Season, WinterLastsFromTheSecondOfDecemberToTheSeventhOfJanuary)
{
    // Both edges are tested from both sides. The first entry names its type and the braces after
    // it take that type over.
    for (const auto& [month, day, winter] : {std::tuple(12, 1, false), {12, 2, true}, {1, 7, true}, {1, 8, false}})
    {
        std::tm noon = {};
        // Years count from 1900, so 127 is 2027, and months count from 0. Noon keeps an hour's
        // shift in local time from changing the day.
        noon.tm_year = 127;
        noon.tm_mon = month - 1;
        noon.tm_mday = day;
        noon.tm_hour = 12;
        EXPECT_EQ(IsChristmasDate(std::mktime(&noon)), winter) << day << "." << month;
    }
}
