#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Waves/Round.h"
#include "Tests/Game/Factories/DefinitionsTest.h"

namespace
{

class RoundFactoryTest : public DefinitionsTest
{
protected:
    std::unique_ptr<CRound> Read(uint32_t index)
    {
        rounds.SetCurrentRoundIndex(index);
        return rounds.InstantiateByName("Own.json");
    }

    static std::string Wave(const std::string& type)
    {
        return R"({"Plimb": ")" + type +
               R"(", "IsCamo": false, "IsRegen": true, "Count": 3, "StartTime": 1, "Duration": 0})";
    }

    static auto Describe(const CRound& round)
    {
        std::vector<std::tuple<uint32_t, bool, bool, uint32_t, float>> waves;
        for (const CPlimbWave& wave : round.waves)
        {
            const SWaveInfo& info = wave.GetInfo();
            waves.emplace_back(info.kind, info.camo, info.regen, info.count, info.duration);
        }
        return waves;
    }

    CRoundFactory& rounds = *systems.roundFactory;
};

} // namespace

TEST_F(RoundFactoryTest, AFileHasTheRoundsItNumbersUpToItsFirstFault)
{
    game.Define("GameModeDefinitions/Own.json",
                R"({"Rounds": [{"Round": 5, "Hint": "five", "Waves": [)" + Wave("Blue") + "," + Wave("Mauve") + R"(]},
        {"Hint": "next", "Waves": []}, {"Round": 1, "Waves": []}, {"Round": 2, "Hint": "", "Waves": []}]})");
    for (uint32_t missing : {1u, 2u, 3u, 7u})
        EXPECT_EQ(Read(missing), nullptr);
    EXPECT_EQ(Read(6)->hint, "next");
    const auto round = Read(5);
    EXPECT_EQ(round->totalRBE, 3 * plimbs.GetInfoByType(PLIMB_BLUE)->rbe);
    EXPECT_EQ(round->waves.at(0).GetInfo().duration, 0.1f);
}

TEST_F(RoundFactoryTest, EachGameReadsTheRoundsByItsOwnRules)
{
    game.Define("GameModeDefinitions/Own.json", R"({"Rounds": [{"Round": 1, "Hint": "", "Waves": [)" + Wave("Black") +
                                                    "," + Wave("Rainbow") + "," + Wave("Zezado") + "]}]}");
    CGameRules& rules = *systems.gameRules;
    rules.plimbLevelOffsets[6] = -20;
    rules.plimbLevelOffsets[10] = 20;
    rules.plimbsForcedCamo = PLIMB_RED;
    rules.disableRegenPlimbs = true;
    using Waves = decltype(Describe(CRound()));
    EXPECT_EQ(Describe(*Read(1)), (Waves{{PLIMB_RED, true, false, 3, 0.1f},
                                         {PLIMB_ZUVA, false, false, 3, 0.1f},
                                         {PLIMB_ZEZADO, false, false, 3, 0.1f}}));

    rules = CGameRules();
    rules.plimbsForcedCamo = PLIMB_RAINBOW;
    rounds.ClearCache();
    EXPECT_EQ(Describe(*Read(1)), (Waves{{PLIMB_BLACK, false, true, 3, 0.1f},
                                         {PLIMB_RAINBOW, true, true, 3, 0.1f},
                                         {PLIMB_ZEZADO, false, true, 3, 0.1f}}));
}

TEST_F(RoundFactoryTest, GeneratedRoundsGrowAndAlwaysEnd)
{
    for (const auto& [index, waves] :
         {std::pair(0u, 24u), {20u, 51u}, {40u, 98u}, {60u, 224u}, {80u, 287u}, {400u, 1599u}})
    {
        rounds.SetCurrentRoundIndex(index);
        const size_t count = rounds.GenerateRound()->waves.size();
        EXPECT_GE(count, waves) << index;
        EXPECT_LE(count, waves + (index < 40 ? 0 : 4)) << index;
    }
    for (const auto& [index, waves] : {std::pair(10u, 20u), {85u, 6u}, {100u, 17u}, {120u, 20u}})
    {
        rounds.SetCurrentRoundIndex(index);
        const auto round = rounds.GenerateLateRound();
        ASSERT_EQ(round->waves.size(), waves) << index;
        const SWaveInfo& first = round->waves[0].GetInfo();
        EXPECT_EQ(round->waves[1].GetInfo().startTime, first.duration);
        EXPECT_GE(first.kind, PLIMB_CERAMIC);
    }
}

TEST_F(RoundFactoryTest, AUsedFactoryAndAFreshOneAgreeOnceSeededAlike)
{
    CRoundFactory fresh;
    fresh.Bind(&systems);
    fresh.SetCurrentRoundIndex(30);
    rounds.SetCurrentRoundIndex(30);
    const auto before = Describe(*rounds.GenerateRound());
    EXPECT_NE(Describe(*rounds.GenerateRound()), before);

    fresh.SetRandomSeed(rounds.GetRawSeed());
    rounds.SetRandomSeed(rounds.GetRawSeed());
    EXPECT_EQ(Describe(*rounds.GenerateRound()), Describe(*fresh.GenerateRound()));
    EXPECT_EQ(Describe(*rounds.GenerateLateRound()), Describe(*fresh.GenerateLateRound()));
}
