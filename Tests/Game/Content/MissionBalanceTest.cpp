// Missions played by lists. These are long: Tools/balance runs them.

#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Paths/Path.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/UI/Selection/MissionInfoPanel.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/ScriptedPlayer.h"
#include "Tests/Support/TestFont.h"

#include <gtest/gtest.h>

namespace
{

// What a mission locks is passed over, so a list may name more kinds than any squad has.
const SShoppingList c_missionLists[] = {{"", "T22 N22 G22 L22 P22 C22 R22 W22"},
                                        {"N22 C22 P22 L22 G22 T22 W22 R22", "N32 C32 P23 L32 G32 T32 W32 R32"},
                                        {"N32 C32 P23 L32 G32 T32", "L42 N42 P24 C42 G42 T42 W42 R42 F22"},
                                        {"", "L42 N42 P24 C42 G42 T42 R42"},
                                        {"P22 G22 N22 L22 C22", "P22 L22 G22 N22 C22"},
                                        {"T T T12 T12 T12 T12 T22 T22", "P22 L12 T22 P22 L22 T22"},
                                        {"T T T T T T T T R R T T R R", "P L10 T12 P11 L12 R11 P21 L12 T22"},
                                        {"T T T T T T T T R R T T R R", "P22 L12 P22 L12 G22 L12"},
                                        {"R42 T42 T42 P23", "P22 T22"},
                                        {"T T12 T12 R12 P11", "L22 N22 P22 R22 T22 L32 N32"},
                                        c_planner};

struct SMissionResult
{
    bool isWon;
    int round;
};

// Those that need no hand: each on the first free place on or beside the road, from its own distance on.
void PlaceNeighbours(CHeadlessGame& game)
{
    const CPath& road = *game.systems.plimbManager->defaultSpawnPath;
    float start = 100.0f;
    for (const char* const type :
         {"TribalTurtle", "AngrySquirrel", "BeeKeeper", "Radadactyl", "Tovanik", "PlimbberryBush"})
    {
        for (int copy = 0; copy < 2; ++copy)
        {
            CBaseTower* const probe = game.Build(type, {});
            start += 60.0f;
            for (int tries = 0; tries < 100 && !game.systems.currentMap->CanPlaceTower(probe); ++tries)
            {
                const CVec2 sides[] = {{0.0f, 37.0f}, {0.0f, -37.0f}, {37.0f, 0.0f}, {-37.0f, 0.0f}, {}};
                probe->SetXY(road.GetPositionAtDistance(start + 2.0f * float(tries)).position + sides[tries % 5]);
            }
            game.Place(type, probe->GetXY());
            game.systems.towerManager->DiscardTower(probe);
        }
    }
}

SMissionResult PlayMission(const std::string& mission, const SShoppingList& list)
{
    constexpr int c_stepsBetweenPurchases = 300;
    CHeadlessGame game;
    CGameSystemPointers& systems = game.systems;
    systems.profile->BypassRanks = true;
    const CTestFont font;
    CMissionInfoPanel panel(&systems, font, font, font);
    std::isdigit(mission.front()) ? panel.LoadMission(std::stoi(mission)) : panel.LoadSpecialMission(mission);
    const CEventCounter<CWonGameEvent> wins(game);
    CGameScreen& screen = game.Play(*panel.CreateGameScreenPacket());
    if (mission == "special_agents_only")
        PlaceNeighbours(game);
    CScriptedPlayer player(systems, list);
    while (wins.count == 0 && !screen.m_gameLost)
    {
        player.Shop();
        if (!systems.roundManager->running)
            screen.RequestStartRound();
        game.StepUntil([&] { return !systems.roundManager->running || screen.m_gameLost; }, c_stepsBetweenPurchases);
    }
    return {wins.count > 0, systems.roundManager->GetRoundNumber()};
}

class MissionBalance : public testing::TestWithParam<const char*>
{
};

TEST_P(MissionBalance, DISABLED_IsWonByOneOfTheLists)
{
    std::string losses;
    for (const SShoppingList& list : c_missionLists)
    {
        const SMissionResult result = PlayMission(GetParam(), list);
        if (result.isWon)
            return;
        losses += " " + std::to_string(result.round);
    }
    ADD_FAILURE() << GetParam() << " is lost in the rounds" << losses;
}

// Each twist in the first tier and in the last.
INSTANTIATE_TEST_SUITE_P(Numbered, MissionBalance,
                         testing::Values("0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "200", "201", "202", "203",
                                         "204", "205", "206", "207", "208", "209"));
INSTANTIATE_TEST_SUITE_P(Special, MissionBalance,
                         testing::Values("full_house", "vuva_madness", "protect_monkey_town", "there_can_be_only_one",
                                         "special_agents_only", "covert_pops", "wizard_lord", "fast_upgrades",
                                         "short_lived", "no_escape"));

} // namespace
