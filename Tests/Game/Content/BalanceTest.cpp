// Whole games, played by lists: what the prices, the rounds and the tracks must add up to. The disabled ones are long:
// Tools/balance runs them.

#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Objects/Maps/TrackList.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/ScriptedPlayer.h"

#include <gtest/gtest.h>

#include <iostream>
#include <map>

namespace
{

constexpr const char* c_firstTrack = "monkey_lane";
constexpr uint32_t c_balanceSeeds = 20;
constexpr int c_longestBalanceRound = 10 * 60 * 60; // steps

const SShoppingList c_orchard = {
    "T T 1:12 R 2:12 3:11 E P L10 4:10 1:22 2:22 5:12 4:20 1:23 N20 3:21 5:22 6:22 4:30 2:32 7:31 3:31 5:23 3:41 "
    "4:40 6:32 2:42 P23 7:41 6:42 R41 F22 10:32 L42 P24 T42 R41 L42 N41 P42 L42 R41",
    ""};
// For short roads: neighbours hold the first rounds, and a Peach Tree pays for a few of everything.
const SShoppingList c_fewOfEverything = {
    "U U U B B B E21 L10 T12 P11 N20 L10 N20 N20 L10 7:20 8:22 9:32 10:23 11:32 12:32 13:32 L22 7:41 8:42 9:42 10:42 "
    "11:42 12:42 13:42",
    "N42 L42 P24 F32"};
// The ledge has room for twelve.
const SShoppingList c_packedLedge = {.first = "U B L23 L42 F32 F32 L42 L42 F32 L42 P24 P22",
                                     .thenInTurn = "",
                                     .places = {{224, 226},
                                                {205, 205},
                                                {243, 205},
                                                {224, 184},
                                                {198, 173},
                                                {249, 171},
                                                {221, 156},
                                                {196, 143},
                                                {246, 143},
                                                {220, 128},
                                                {236, 105},
                                                {208, 102}}};

struct SBalanceGame
{
    SShoppingList list;
    eGameDifficulty difficulty = eGameDifficulty::Easy;
    uint32_t seed = 1;
    bool isNewProfile = false; // else nothing is locked
    std::string track = c_firstTrack;
    int leftAndResumedBefore = 0; // a round
    uint32_t labLevel = 0;        // of every item
    std::string lodge = {};       // it stands in the town, at its top tier
};

struct SBalanceResult
{
    bool isWon = false;
    int round = 0; // the last that was played
    int hearts = 0;
    int heartsBeforeLastRound = 0;
    int heartsLost = 0;
    uint64_t rank = 0;
    bool hasMedal = false;
    std::map<int, double> earnedBefore; // by round
};

SBalanceResult PlayByList(const SBalanceGame& setup)
{
    SHeadlessOptions options;
    options.seed = setup.seed;
    CHeadlessGame game(options);
    CGameSystemPointers& systems = game.systems;
    systems.profile->BypassRanks = !setup.isNewProfile;
    if (setup.labLevel > 0)
        StockLab(systems, setup.labLevel);
    if (!setup.lodge.empty())
    {
        systems.profile->Upgrades.Specialties = {setup.lodge};
        systems.profile->Items.Specialties[setup.lodge] = c_topSpecialtyLevel;
    }
    const CEventCounter<CWonGameEvent> wins(game);
    SGameScreenPacket packet = CHeadlessGame::MakePacket(setup.track, setup.difficulty);
    CGameScreen* screen = &game.Play(packet);
    packet.newGame = false;
    CScriptedPlayer player(systems, setup.list, setup.seed);

    SBalanceResult result;
    result.hearts = systems.currentGame->Health;
    double spent = 0.0;
    while (wins.count == 0 && !screen->m_gameLost)
    {
        if (++result.round == setup.leftAndResumedBefore)
            screen = &game.Play(packet);
        result.earnedBefore[result.round] = spent + systems.currentGame->Money;
        player.Shop();
        spent = result.earnedBefore[result.round] - systems.currentGame->Money;
        screen->RequestStartRound();
        const auto isOver = [&]
        {
            player.PickFruit();
            return !systems.roundManager->running || screen->m_gameLost;
        };
        if (game.StepUntil(isOver, c_longestBalanceRound) < 0)
        {
            ADD_FAILURE() << setup.track << ": round " << result.round << " does not end";
            break;
        }
        result.heartsLost += std::max(0, result.hearts - systems.currentGame->Health);
        result.heartsBeforeLastRound = std::exchange(result.hearts, systems.currentGame->Health);
    }
    result.isWon = wins.count > 0;
    result.rank = systems.profile->Rank;
    const auto* const progress = systems.profile->FindMapProgress(setup.track);
    result.hasMedal = progress && progress->HasBronze;
    std::cout << setup.track << ", seed " << setup.seed << (result.isWon ? ": won" : ": lost") << " in round "
              << result.round << " with " << result.hearts << " hearts\n";
    return result;
}

void ExpectAKindFirstGame(const SBalanceResult& result)
{
    EXPECT_TRUE(result.isWon && result.hasMedal);
    EXPECT_EQ(result.round, 40);
    EXPECT_GE(result.hearts, 100);
    EXPECT_EQ(result.rank, 8u);
}

} // namespace

TEST(Balance, ABeginnerWinsTheFirstGameAlsoWhenItIsLeftAndResumed)
{
    ExpectAKindFirstGame(PlayByList({.list = c_beginner, .isNewProfile = true, .leftAndResumedBefore = 26}));
}

TEST(Balance, DISABLED_ABeginnerWinsTheFirstGameWhereverTheTowersStand)
{
    for (uint32_t seed = 1; seed <= c_balanceSeeds; ++seed)
        ExpectAKindFirstGame(PlayByList({.list = c_beginner, .seed = seed, .isNewProfile = true}));
}

TEST(Balance, DISABLED_TheRoundsPayWhatThePricesCountOn)
{
    const SBalanceResult result = PlayByList({.list = c_planner});
    ASSERT_EQ(result.heartsLost, 0);
    for (const auto& [round, shells] :
         std::map<int, double>{{1, 900}, {10, 3526}, {20, 7884}, {30, 13502}, {40, 23055}})
        EXPECT_NEAR(result.earnedBefore.at(round), shells, shells / 100.0) << "before round " << round;
}

TEST(Balance, DISABLED_PlainTossersLoseToTinHats)
{
    constexpr int c_firstTinHats = 20;
    const SBalanceResult result = PlayByList({.list = {"", "T T T T T T T T"}, .isNewProfile = true});
    EXPECT_FALSE(result.isWon);
    EXPECT_GE(result.round, c_firstTinHats);
    EXPECT_LE(result.round, 27);
}

TEST(Balance, DISABLED_HardIsLostLateByTheBeginnerAndWonByThePlanner)
{
    for (uint32_t seed = 1; seed <= c_balanceSeeds; ++seed)
    {
        const SBalanceResult result =
            PlayByList({.list = c_beginner, .difficulty = eGameDifficulty::Hard, .seed = seed});
        EXPECT_FALSE(result.isWon);
        EXPECT_GT(result.round, 45);
    }
    for (uint32_t seed = 1; seed <= 3; ++seed)
        EXPECT_TRUE(PlayByList({.list = c_planner, .difficulty = eGameDifficulty::Hard, .seed = seed}).isWon);
}

TEST(Balance, DISABLED_FewGamesAreLostInOneRoundFromFullHearts)
{
    constexpr int c_nearlyFull = 54; // of 60
    const std::vector<STrack> tracks = CHeadlessGame().systems.trackList.GetAllTracks();
    const auto isSudden = [&](const STrack& track)
    {
        const SBalanceResult result =
            PlayByList({.list = c_beginner, .difficulty = eGameDifficulty::Hard, .track = track.ID});
        return !result.isWon && result.heartsBeforeLastRound >= c_nearlyFull;
    };
    EXPECT_LE(std::ranges::count_if(tracks, isSudden), tracks.size() / 4);
}

TEST(Balance, DISABLED_MonsoonCanBeWonWithAPeachTree)
{
    bool isWon = false;
    for (uint32_t seed = 1; seed <= 3 && !isWon; ++seed)
        isWon = PlayByList({.list = c_orchard, .difficulty = eGameDifficulty::Dorovedidi, .seed = seed}).isWon;
    EXPECT_TRUE(isWon);
}

TEST(Balance, DISABLED_MonsoonCanBeWonOnTheShortestTracksOfEachClassAndOnTheHardest)
{
    constexpr uint32_t c_labLevelBeforeMastery = 8;
    SBalanceGame games[] = {{.list = c_orchard, .track = "villageshore"},
                            {.list = c_orchard, .track = "dune_sea"},
                            {.list = c_orchard, .track = "lava_fields"},
                            {.list = c_fewOfEverything, .track = "campfire", .lodge = "NinjaAcademy.json"},
                            {.list = c_fewOfEverything, .track = "tributaries", .lodge = "NinjaAcademy.json"},
                            {.list = c_fewOfEverything, .track = "down_the_drain", .lodge = "NinjaAcademy.json"},
                            {.list = c_fewOfEverything, .track = "bigfoot", .lodge = "NinjaAcademy.json"},
                            {.list = c_fewOfEverything, .track = "long_range", .lodge = "NinjaAcademy.json"},
                            {.list = c_fewOfEverything, .track = "river_rapids", .lodge = "NinjaAcademy.json"},
                            {.list = c_fewOfEverything, .track = "trick_or_treat", .lodge = "NinjaAcademy.json"},
                            {.list = c_packedLedge, .track = "skull_peak", .lodge = "RifleRange.json"}};
    for (SBalanceGame& game : games)
    {
        game.difficulty = eGameDifficulty::Dorovedidi;
        game.labLevel = c_labLevelBeforeMastery;
        EXPECT_TRUE(PlayByList(game).isWon) << game.track;
    }
}

// The two kinds that come nearest to it.
TEST(Balance, DISABLED_NoKindOfTowerWinsHardAloneOnMoreThanAQuarterOfTheTracks)
{
    const std::vector<STrack> tracks = CHeadlessGame().systems.trackList.GetAllTracks();
    for (const SShoppingList& list : {SShoppingList{"L L 1:11 2:11 1:22 2:22 L32 3:32 1:42 2:42", "L42"},
                                      SShoppingList{"M M 1:11 2:11 1:22 2:22 M32 3:32 1:42 2:42", "M42"}})
    {
        const auto isWon = [&](const STrack& track)
        { return PlayByList({.list = list, .difficulty = eGameDifficulty::Hard, .track = track.ID}).isWon; };
        EXPECT_LE(std::ranges::count_if(tracks, isWon), tracks.size() / 4) << list.thenInTurn;
    }
}

TEST(Balance, DISABLED_ThePlannerWinsEveryTrackOnEasyAndOnMediumNoClassIsKinderThanTheLast)
{
    const std::vector<STrack> tracks = CHeadlessGame().systems.trackList.GetAllTracks();
    ASSERT_FALSE(tracks.empty());
    std::map<int, std::pair<double, int>> lostAndPlayed; // by class
    for (const STrack& track : tracks)
    {
        EXPECT_TRUE(PlayByList({.list = c_planner, .track = track.ID}).isWon) << track.ID;
        const SBalanceGame harder = {.list = c_planner, .difficulty = eGameDifficulty::Medium, .track = track.ID};
        lostAndPlayed[track.DIFFICULTY].first += PlayByList(harder).heartsLost;
        ++lostAndPlayed[track.DIFFICULTY].second;
    }
    double lostInClassBelow = 0.0;
    for (const auto& [trackClass, sums] : lostAndPlayed)
    {
        const double lost = sums.first / sums.second;
        std::cout << "class " << trackClass << " costs " << lost << " hearts a game\n";
        EXPECT_GE(lost, std::exchange(lostInClassBelow, lost)) << "class " << trackClass;
    }
}
