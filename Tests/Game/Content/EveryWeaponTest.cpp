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
#include <map>

namespace
{

// Abilities are held back for this many steps of each round.
constexpr int c_roundHasBegun = 6 * 60; // steps
constexpr int c_stepsInAFlightMode = 4 * 60;
constexpr CVec2 c_besideTheStart = {110.0f, 100.0f};

// Gathers over all games what has been seen at least once. Task types are plain numbers and go
// into a bitset; movements, statuses and flight modes are single bits already and are joined with
// OR. Only the places belong to one game.
struct SKindsSeen
{
    std::bitset<TASK_TYPE_COUNT> tasks;
    uint32_t movements = 0;
    uint32_t statuses = 0;
    int32_t flightModes = 0;          // in which an aircraft has moved
    std::map<uint32_t, CVec2> places; // of this game's aircraft, a step ago

    void Note(const CWeaponTask& task)
    {
        tasks.set(size_t(task.TaskType));
        // A task without a movement adds nothing.
        movements |= task.Movement ? uint32_t(task.Movement->Type) : 0;
    }

    void Note(const CPlimb& plimb)
    {
        // Doubles the flag from the first status to the last, so the statuses must stay
        // neighbouring single bits in that order.
        for (uint32_t status = STATUS_ICE; status <= STATUS_DAMAGE_MULTIPLIER; status <<= 1)
            statuses |= plimb.HasStatusEffect(status) ? status : 0;
    }

    void Note(const CAircraft& aircraft)
    {
        // The first sighting stores the present place, so the distance is 0 and no mode is
        // credited. From then on a mode counts only if the aircraft has really moved; being
        // switched to it is not enough.
        CVec2& place = places.try_emplace(aircraft.UniqueId, aircraft.GetXY()).first->second;
        if ((aircraft.GetXY() - place).Length() > 0.0f)
            flightModes |= aircraft.FlightMode;
        place = aircraft.GetXY();
    }
};

// Stands in for the game's own while it lives: many tasks come and go within one step, so they are noted as they
// arrive.
class CNotingTaskManager : public CWeaponTaskManager
{
public:
    // Puts itself into the systems and keeps the manager that was there for the destructor.
    CNotingTaskManager(CGameSystemPointers& systems, SKindsSeen& seen)
        : m_systems(systems), m_original(std::exchange(systems.weaponTaskManager, this)), m_seen(seen)
    {
        SetGameSystemPointers(&systems);
    }

    ~CNotingTaskManager() override
    {
        // The tasks still held go while this manager is the installed one; the original returns
        // after that.
        DeleteAll();
        m_systems.weaponTaskManager = m_original;
    }

    void Add(CWeaponTask* task) override
    {
        m_seen.Note(*task);
        CWeaponTaskManager::Add(task);
    }

private:
    CGameSystemPointers& m_systems;
    CWeaponTaskManager* m_original;
    SKindsSeen& m_seen;
};

// The overlays ask for a tower: it is always the helper.
void AnswerOverlays(CStandInGameScreen& screen, const CBaseTower& helper)
{
    // Taking the pointer out and leaving null answers each request just once.
    if (COverclockTowerTask* const key = std::exchange(screen.overclockTask, nullptr))
        key->ChoosePoint(helper.GetXY());
    // Only aircraft can ask for this: the result of AsAircraft is used without a check.
    if (const CWeapon* const piggyback = std::exchange(screen.redeployWeapon, nullptr))
        piggyback->Tower->AsAircraft()->StartRedeploy(helper.UniqueId, {150.0f, 160.0f});
}

// Goes through the modes that the aircraft offers, each time with somewhere else to fly to.
void GiveFlightOrders(CAircraft& aircraft, int step)
{
    const std::vector<int32_t>& modes = aircraft.AvailableFlightModes;
    if (step % c_stepsInAFlightMode != 0 || modes.size() < 2 || aircraft.FlightMode == FLIGHT_REDEPLOY_TOWER)
        return;
    // At step 240 the order is 1: the second mode, flying to the start. At step 480 it is 2: the
    // third mode, or the first again if there are just two, flying to the bend. An aircraft that
    // is busy redeploying a tower is left to finish.
    const size_t order = size_t(step / c_stepsInAFlightMode);
    aircraft.SetPathMode(modes[order % modes.size()]);
    aircraft.SetFollowPoint(order % 2 == 0 ? c_onTheBend : c_besideTheStart);
    aircraft.SetPatrol({c_onTheBend, c_besideTheStart});
}

void FlyAircraftOf(const CBaseTower& owner, int step, SKindsSeen& seen)
{
    for (CBaseTower* child : owner.ChildTowers)
    {
        if (CAircraft* const aircraft = child->AsAircraft())
        {
            // Noted before new orders are given, so that the last step's movement is credited to
            // the mode in which it was flown.
            seen.Note(*aircraft);
            GiveFlightOrders(*aircraft, step);
        }
    }
}

// With a Burr Tosser as its helper.
void PlayRoundsWith(const std::string& type, const std::string& levels, std::initializer_list<int> rounds,
                    SKindsSeen& seen)
{
    CHeadlessGame game(HairpinTrack());
    // An id used again in a new game would be compared with a place from the old one and pass for
    // a movement.
    seen.places.clear();
    // Declared after the game, so it is destroyed first and can still hand the systems their own
    // manager back.
    const CNotingTaskManager tasks(game.systems, seen);
    const CTowerReference helper(&game.Place("DiruRidaze", {60.0f, 160.0f}));
    const CTowerReference tower(&PlaceUpgraded(game, type, levels));
    if (tower->Type == TOWER_GAME_DUMMY)
        tower->WeaponSlots.front()->IsEnabled = true; // the Last Gust
    for (const int round : rounds)
    {
        game.StartRound(round);
        int step = 0;
        // More than a condition: it also fires abilities, answers overlays, flies the aircraft and
        // takes the notes. The step count is right only if it is asked once for each step.
        const auto isOver = [&]
        {
            if (++step > c_roundHasBegun && tower->IsInPlay)
                FireAbilities(*tower.Get());
            AnswerOverlays(game.screen, *helper.Get());
            FlyAircraftOf(*tower.Get(), step, seen);
            for (CPlimb* plimb : game.systems.plimbManager->GetObjects())
            {
                seen.Note(*plimb);
                // A Plimb this close to the end is reported as escaped, which the dummy's weapon
                // waits for.
                if (tower->Type == TOWER_GAME_DUMMY && plimb->distance >= plimb->path->GetLength() - 2.0f)
                    tower->OnPlimbEscaped(plimb); // as the game screen would
            }
            // Both are needed: between two waves the track can be empty while more are still to
            // come.
            return game.systems.roundManager->AreAllWavesSpawned() && game.CountPlimbs() == 0;
        };
        // A round that does not end within the limit gives no positive result and fails here.
        EXPECT_GT(game.StepUntil(isOver, 2 * c_longestRound), 0) << type << ' ' << levels << ", round " << round;
        game.EndRound();
        game.Step(60);
    }
}

} // namespace

// Long: Tools/balance runs it.
TEST(EveryWeapon, DISABLED_LetsItsRoundsEndAndAllKindsOfTaskMovementStatusAndFlightAreUsed)
{
    constexpr int c_mendingRound = 24, c_overtimeRound = 86;
    SKindsSeen seen;
    for (uint64_t flag = TOWER_DIRU_RIDAZE; flag <= TOWER_TOVANIK_PRO; flag <<= 1)
    {
        const std::string type = CHeadlessGame().systems.towerFactory->GetTypeName(flag);
        // These are placed without upgrades. The others play all three rounds twice, each time
        // with the other path at its fourth level.
        if (flag >= TOWER_MEERKAT_SPY || flag == TOWER_ROAD_SPIKES || flag == TOWER_EXPLODING_PINEAPPLE)
            PlayRoundsWith(type, "", {28, 29, 46}, seen);
        else
        {
            for (const char* levels : {"A4B2", "A2B4"})
                PlayRoundsWith(type, levels, {28, 29, 46}, seen);
        }
    }
    PlayRoundsWith("GameDummy", "", {c_mendingRound, c_overtimeRound}, seen);

    // Works both ways: each type must have been seen, except the one named here, which must not
    // have been.
    for (int32_t task = 0; task < TASK_TYPE_COUNT; ++task)
        EXPECT_EQ(seen.tasks[size_t(task)], task != TASK_FIRE_TASK_AT_LOCATION) << "task " << task;
    // The message gives the position of the bit, so a flag of 8 is reported as 3.
    for (uint32_t movement = MOVEMENT_FORWARD; movement <= MOVEMENT_BEE_SWARM; movement <<= 1)
        EXPECT_TRUE(seen.movements & movement) << "movement " << std::countr_zero(movement);
    for (uint32_t status = STATUS_ICE; status <= STATUS_DAMAGE_MULTIPLIER; status <<= 1)
        EXPECT_TRUE(seen.statuses & status) << "status " << std::countr_zero(status);
    for (int32_t mode = FLIGHT_FOLLOW_PATH; mode <= FLIGHT_PURSUIT; mode <<= 1)
        EXPECT_TRUE(seen.flightModes & mode) << "flight mode " << std::countr_zero(uint32_t(mode));
}

// Bosses are immune to slowing and crippling: the helps must get past that.
TEST(EveryWeapon, EachHelpWorksOnEachBoss)
{
    struct SEffect
    {
        float way = 0.0f;
        bool takesDouble = false;
        float healthLost = 0.0f;
    };
    // Plays one help against one boss in a fresh game, so that no effect carries over. The dummy
    // is redefined to hold that help as its only default weapon.
    const auto use = [](const std::string& help, const char* bossType)
    {
        CHeadlessGame game;
        game.DefineTower("GameDummy",
                         R"({"DefaultWeapons": [")" + help + R"(.weapon"], "TargetIsWeaponOrigin": true})");
        CBaseTower& dummy = game.Place("GameDummy", {-200.0f, 0.0f});
        game.StartEmptyRound();
        const CPlimb& boss = game.Spawn(bossType, 240.0f);
        game.Step(2);
        const float health = boss.health;
        FireAbilities(dummy);
        game.Step(30);
        // The way is measured over 120 steps, after the help has had 30 to take hold. The lost
        // health counts from before the help was fired.
        const float distance = boss.distance;
        game.Step(2 * 60);
        return SEffect{boss.distance - distance, boss.HasStatusEffect(STATUS_DAMAGE_MULTIPLIER), health - boss.health};
    };
    for (const char* boss : {"Revorizezu", "Derovevavudazo", "Zezado", "Zedirevuva"})
    {
        // This boss loses 100 of the 200 that the bane takes from the others.
        const float armour = boss == std::string("Zedirevuva") ? 100.0f : 0.0f;
        EXPECT_EQ(use("BossBane", boss).healthLost, 200.0f - armour) << boss;
        // The three helps differ in the way that follows: exactly none after the chill, backwards
        // after the blast, and still forwards for a weakened boss, which takes double damage
        // instead.
        EXPECT_EQ(use("BossChill", boss).way, 0.0f) << boss;
        EXPECT_LT(use("BossBlast", boss).way, 0.0f) << boss;
        const SEffect weakened = use("BossWeaken", boss);
        EXPECT_TRUE(weakened.takesDouble && weakened.way > 0.0f) << boss;
    }
}
