/*
 * Starts rounds on a headless game and checks what the round manager spawns, announces and gives
 * away. The fixture resets the manager; a test then registers small JSON round files or bonuses,
 * sets the rules, and steps the game or reads the manager's state. Times in the files are seconds,
 * and the game makes 60 steps in each.
 */
#include "Game/Objects/Waves/RoundManager.h"

#include "Game/Events/RoundEvents.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Tests/Support/PlimbTest.h"

namespace
{

class RoundManagerTest : public CPlimbTest
{
protected:
    RoundManagerTest() { rounds.Reset(); }

    // The name doubles as the hint of the file's one round, so a test can tell from the current
    // round which file it came from.
    void AddRoundFile(const std::string& name, int round, const std::string& waves)
    {
        game.Define("GameModeDefinitions/" + name, R"({"Rounds": [{"Round": )" + std::to_string(round) +
                                                       R"(, "Hint": ")" + name + R"(", "Waves": [)" + waves + "]}]}");
        rounds.AddRoundDefinition(name);
    }

    static std::string Wave(const std::string& type, int count, int start, int duration, bool special = false)
    {
        const std::string flag = special ? "true" : "false";
        return R"({"Plimb": ")" + type + R"(", "IsCamo": )" + flag + R"(, "IsRegen": )" + flag + R"(, "Count": )" +
               std::to_string(count) + R"(, "StartTime": )" + std::to_string(start) + R"(, "Duration": )" +
               std::to_string(duration) + "}";
    }

    CRoundManager& rounds = *game.systems.roundManager;
    CGameRules& rules = *game.systems.gameRules;
};

TEST_F(RoundManagerTest, AWaveSpawnsEvenlyAndItsPlimbsEscapeAtTheEnd)
{
    AddRoundFile("a", 1, Wave("Red", 10, 2, 5));
    int step = 0;
    std::vector<int> spawned, escaped;
    CEventCounter<CPlimbSpawnedEvent> spawns(game, [&](const auto&) { spawned.push_back(step); });
    CEventCounter<CPlimbEscapedEvent> escapes(game, [&](const auto&) { escaped.push_back(step); });
    rounds.StartRound(1);
    // The last Red spawns at step 420 and escapes 321 steps later, at 741, so 760 steps see them
    // all out.
    for (step = 1; step <= 760; ++step)
    {
        game.Step();
        ASSERT_EQ(rounds.AreAllWavesSpawned(), spawned.size() == 10);
    }
    ASSERT_EQ(escaped.size(), 10u);
    for (int i = 0; i < 10; ++i)
    {
        // Ten in 5 s is one every 30 steps, and the first comes a full interval after the start
        // time: 2 * 60 + 30 = 150.
        EXPECT_NEAR(spawned[i], 150 + 30 * i, 1);
        EXPECT_NEAR(escaped[i] - spawned[i], 321, 1);
    }
}

TEST_F(RoundManagerTest, ARoundComesFromTheFirstFileThatHasItElseItIsMadeUp)
{
    AddRoundFile("a", 1, Wave("Red", 1, 0, 1));
    AddRoundFile("b", 5, Wave("Red", 3, 0, 10) + "," + Wave("Green", 2, 8, 4));
    AddRoundFile("c", 5, Wave("Red", 1, 0, 1));
    rules.roundStep = 2.0f;
    std::pair<int, float> announced;
    CEventCounter<CRoundStartedEvent> starts(game,
                                             [&](const auto& event) {
                                                 announced = {event.round, event.duration};
                                             });

    // With a step of 2, round 3 plays what the files call round 5, yet is announced as 3. File b
    // wins over c because it was added first. The 12 s are the end of its later wave, 8 + 4, and
    // the RBE is 3 Reds at 1 plus 2 Greens at 3.
    rounds.StartRound(3);
    EXPECT_EQ(rounds.GetCurrentRound()->hint, "b");
    EXPECT_EQ(announced, std::pair(3, 12.0f));
    EXPECT_EQ(rounds.GetRoundTotalRBE(), 9u);
    EXPECT_TRUE(rounds.running);

    rounds.StartRound(-1);
    EXPECT_EQ(starts.count, 1);
    rounds.StartRound(2);
    EXPECT_EQ(rounds.GetCurrentRound()->waves.size(), 20u);

    rounds.Reset();
    EXPECT_EQ(rounds.GetRoundTotalRBE(), 0u) << "the next game would show it";
}

TEST_F(RoundManagerTest, FreeplayBeginsAfterTheTargetRoundAndNeverInAnEndlessMode)
{
    AddRoundFile("a", 6, Wave("Ceramic", 1, 0, 0, true));
    // The offset must stay out of the comparison with the target: 6 + 3 would pass a target of 6,
    // and 6 - 3 would not pass 5.
    rules.startRoundOffset = 3;
    for (const auto& [target, freeplay] : {std::pair(6, false), {5, true}, {-1, false}})
    {
        rules.targetRound = target;
        rounds.StartRound(6);
        game.Step(10);
        EXPECT_EQ(Plimbs().back()->GetActiveEffects(), STATUS_CAMO | STATUS_REGEN | (freeplay ? STATUS_FREEPLAY : 0u));
    }
}

TEST_F(RoundManagerTest, BonusesComeInTheirRoundsAndNoneIsLeftFromTheLastGame)
{
    game.Define("SpecialtyDefinitions/Shed.json", R"({"FileName": "Shed.json", "Name": "", "Icon": "", "Building": "",
        "RelatedTower": "TackTower", "Prices": [1], "Effects": {"I": {"Text": "", "InventoryBonuses": [
        {"ApplyOn": ["GameStart", "EveryNthRound"], "TowerType": "RoadSpikes", "TowerCount": 2, "RoundPeriod": 3}]}}})");
    game.systems.profile->AddSpecialtyBuilding("Shed.json");
    game.systems.profile->SetSpecialtyBuildingLevel("Shed.json", 1);
    game.systems.profile->SetSpecialtyActive("Shed.json", true);
    rules.freeTowersSecondRound = true;
    // This build and the reset play the earlier game; whatever survived them would raise the
    // counts below.
    rounds.BuildRoundBonuses(false);
    rounds.Reset();
    rules.startRoundOffset = 1;
    rounds.BuildRoundBonuses(true);

    for (int round = 1; round <= 5; ++round)
    {
        rounds.ApplyRoundBonuses(round);
        rounds.ApplyFreeTowerBonus(round);
    }
    // Spikes come in twos, so 4 means two payments in five rounds. Comparing the whole map also
    // shows that no other tower was given.
    const std::map<uint64_t, int32_t> expected = {
        {TOWER_DIRU_RIDAZE, 1}, {TOWER_TACK_TOWER, 1}, {TOWER_SNIPER_MONKEY, 1}, {TOWER_ROAD_SPIKES, 4}};
    EXPECT_EQ(game.systems.currentGame->Inventory, expected);
}

} // namespace
