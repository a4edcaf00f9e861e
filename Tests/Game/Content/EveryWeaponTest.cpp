// All that can be bought, at full strength, in rounds with Shy Plimbs, rushes and giants.

#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/Aircraft.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Tasks/AbilityTasks.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Game/Objects/Weapons/WeaponTaskMovement.h"
#include "Tests/Game/Content/ArmouryBench.h"

#include <gtest/gtest.h>

#include <bit>
#include <bitset>

namespace
{

constexpr int c_roundHasBegun = 6 * 60; // steps

struct SKindsSeen
{
    std::bitset<TASK_TYPE_COUNT> tasks;
    uint32_t movements = 0;
    uint32_t statuses = 0;

    void Note(const CWeaponTask& task)
    {
        tasks.set(size_t(task.TaskType));
        movements |= task.Movement ? uint32_t(task.Movement->Type) : 0;
    }

    void Note(const CPlimb& plimb)
    {
        for (uint32_t status = STATUS_ICE; status <= STATUS_DAMAGE_MULTIPLIER; status <<= 1)
            statuses |= plimb.HasStatusEffect(status) ? status : 0;
    }
};

// Stands in for the game's own while it lives: many tasks come and go within one step, so they are noted as they
// arrive.
class CNotingTaskManager : public CWeaponTaskManager
{
public:
    CNotingTaskManager(CGameSystemPointers& systems, SKindsSeen& seen)
        : m_registry(systems), m_original(std::exchange(systems.weaponTaskManager, this)), m_seen(seen)
    {
        SetGameSystemPointers(&systems);
    }

    ~CNotingTaskManager() override
    {
        DeleteAll();
        m_registry.weaponTaskManager = m_original;
    }

    void Add(CWeaponTask* task) override
    {
        m_seen.Note(*task);
        CWeaponTaskManager::Add(task);
    }

private:
    CGameSystemPointers& m_registry;
    CWeaponTaskManager* m_original;
    SKindsSeen& m_seen;
};

// The overlays ask for a tower: it is always the helper.
void AnswerOverlays(CStandInGameScreen& screen, const CBaseTower& helper)
{
    if (COverclockTowerTask* const key = std::exchange(screen.overclockTask, nullptr))
        key->ChoosePoint(helper.GetXY());
    if (const CWeapon* const piggyback = std::exchange(screen.redeployWeapon, nullptr))
        piggyback->Tower->AsAircraft()->StartRedeploy(helper.UniqueId, {150.0f, 160.0f});
}

// With a Burr Tosser as its helper.
void PlayRoundsWith(const std::string& type, const std::string& levels, std::initializer_list<int> rounds,
                    SKindsSeen& seen)
{
    CHeadlessGame game(HairpinTrack());
    const CNotingTaskManager tasks(game.systems, seen);
    const CTowerReference helper(&game.Place("DiruRidaze", {60.0f, 160.0f}));
    const CTowerReference tower(&PlaceUpgraded(game, type, levels));
    if (tower->Type == TOWER_GAME_DUMMY)
        tower->WeaponSlots.front()->IsEnabled = true; // the Last Gust
    for (const int round : rounds)
    {
        game.StartRound(round);
        int step = 0;
        const auto isOver = [&]
        {
            if (++step > c_roundHasBegun && tower->IsInPlay)
                FireAbilities(*tower.Get());
            AnswerOverlays(game.screen, *helper.Get());
            for (CPlimb* plimb : game.systems.plimbManager->GetObjects())
            {
                seen.Note(*plimb);
                if (tower->Type == TOWER_GAME_DUMMY && plimb->distance >= plimb->path->GetLength() - 2.0f)
                    tower->OnPlimbEscaped(plimb); // as the game screen would
            }
            return game.systems.roundManager->AreAllWavesSpawned() && game.CountPlimbs() == 0;
        };
        EXPECT_GT(game.StepUntil(isOver, 2 * c_longestRound), 0) << type << ' ' << levels << ", round " << round;
        game.EndRound();
        game.Step(60);
    }
}

} // namespace

// Long: run it with --gtest_also_run_disabled_tests.
TEST(EveryWeapon, DISABLED_LetsItsRoundsEndAndAllKindsOfTaskMovementAndStatusAreUsed)
{
    constexpr int c_mendingRound = 24, c_overtimeRound = 86;
    SKindsSeen seen;
    for (uint64_t flag = TOWER_DIRU_RIDAZE; flag <= TOWER_TOVANIK_PRO; flag <<= 1)
    {
        const std::string type = CHeadlessGame().systems.towerFactory->GetTypeName(flag);
        if (flag >= TOWER_MEERKAT_SPY || flag == TOWER_ROAD_SPIKES || flag == TOWER_EXPLODING_PINEAPPLE)
            PlayRoundsWith(type, "", {28, 29, 46}, seen);
        else
        {
            for (const char* levels : {"A4B2", "A2B4"})
                PlayRoundsWith(type, levels, {28, 29, 46}, seen);
        }
    }
    PlayRoundsWith("GameDummy", "", {c_mendingRound, c_overtimeRound}, seen);

    for (int32_t task = 0; task < TASK_TYPE_COUNT; ++task)
        EXPECT_EQ(seen.tasks[size_t(task)], task != TASK_FIRE_TASK_AT_LOCATION) << "task " << task;
    for (uint32_t movement = MOVEMENT_FORWARD; movement <= MOVEMENT_BEE_SWARM; movement <<= 1)
        EXPECT_TRUE(seen.movements & movement) << "movement " << std::countr_zero(movement);
    for (uint32_t status = STATUS_ICE; status <= STATUS_DAMAGE_MULTIPLIER; status <<= 1)
        EXPECT_TRUE(seen.statuses & status) << "status " << std::countr_zero(status);
}
