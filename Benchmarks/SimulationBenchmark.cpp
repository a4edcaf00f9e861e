// A late round at its worst, played by the real classes from definition files: 2,000 Plimbs on four zigzag routes over
// 1280 x 720 units, and 100 towers that each fire every sixth step at the first Plimb in range a shot that hits up to
// ten. A Plimb pops at its fifth hit into a new one, and one that escapes is replaced at the start, so that their
// number stays.
//
//     SimulationBenchmark [Plimbs [steps]]

#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Tests/Support/HeadlessGame.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <random>

namespace
{

constexpr int c_width = 1280;
constexpr int c_height = 720;
constexpr int c_routes = 4;
constexpr int c_towers = 100;
// Goes into the definitions as the initial health and into the count of hits, which is right only
// while both use the same number.
constexpr int c_health = 5;
constexpr int c_stepsATiming = 50;

// From 60 to 180 units a second.
constexpr const char* c_plimbTypes[] = {"Red", "Blue", "Green", "Yellow", "Pink"};

// Range 162 to a Plimb's centre; speed 600 for one second.
constexpr const char* c_weapon = R"({"TargetRange": 259.2, "FireDelayTime": 0, "CooldownTime": 0.08, "Tasks": [
    {"Type": "Projectile", "GraphicName": "burr", "NumPersists": 10, "TerminateOnZeroPersists": true,
     "CollisionType": "Once", "Radius": 6, "Movement": {"Type": "Forward", "Speed": 960, "CutOffDistance": 960},
     "Tasks": [{"Type": "Damage", "DamageType": "Piercing", "Amount": 1}]}]})";

// Each route has twelve corners from x = 0 to x = 1280 and swings between top and bottom. Route 0
// starts at y = 660 and goes to 60; route 1 starts at 80 and goes to 640, so that neighbours run
// against each other.
SHeadlessOptions MakeTrack()
{
    SHeadlessOptions options;
    options.routes.assign(c_routes, {});
    for (int route = 0; route < c_routes; ++route)
        for (int corner = 0; corner < 12; ++corner)
            options.routes[route].push_back(
                {corner * c_width / 11.0f, (corner + route) % 2 ? 60.0f + 20 * route : 660.0f - 20 * route});
    return options;
}

// Sets up the whole round in its constructor, then advances it one step at a time. Its event
// counters gather pops and escapes while the game runs, and Step fills the gaps that escapes
// leave.
class CBattle
{
public:
    explicit CBattle(int plimbs)
    {
        DefinePlimbs();
        for (int i = 0; i < plimbs; ++i)
        {
            const CPath* route = m_game.systems.pathManager->GetPath(i % c_routes);
            const std::string type = c_plimbTypes[m_random() % std::size(c_plimbTypes)];
            // A random place along the whole route, so that the first step already finds the track
            // full.
            Spawn(m_game.systems.plimbFactory->GetTypeByName(type), route, Between(0.0f, route->GetLength()));
        }

        m_game.DefineTower("DiruRidaze", R"({"DefaultSprite": "burr_tosser_plain.json"})");
        m_game.DefineWeapon("DiruRidaze", "DiruRidaze", c_weapon);
        for (int i = 0; i < c_towers; ++i)
        {
            // Ten columns 128 apart and ten rows 72 apart, each tower shifted a little. Tower 37
            // stands in column 7 of row 3, around (960, 252).
            const CVec2 place = {64 + i % 10 * 128 + Between(-20, 20), 36 + i / 10 * 72 + Between(-15, 15)};
            CWeapon& weapon = *m_game.Place("DiruRidaze", place).GetWeapon(0);
            weapon.StartCooldown();
            // Overwrites the time that StartCooldown has set, so that the towers don't all fire in
            // the same step: tower 8 waits two steps, tower 11 five.
            weapon.Timer = i % 6 * CHeadlessGame::c_stepTime;
        }
    }

    void Step()
    {
        m_game.Step();
        // Replacements are added only when the game's step is over, and before the next one, after
        // which the escaped pointers would no longer hold.
        for (const CPlimb* escaped : m_escaped)
        {
            // An escaped Plimb is missing from the manager's list at the end, so its hits are
            // counted now: with a health of 3 it took two.
            m_hitsOnEscaped += c_health - long(escaped->health);
            Spawn(escaped->GetType(), escaped->path, 0.0f);
        }
        m_escaped.clear();
    }

    void PrintCounts() const
    {
        long shots = 0;
        for (const CBaseTower* tower : m_game.systems.towerManager->GetObjects())
            shots += tower->GetWeapon(0)->ShotCount;
        // Hits are not counted one by one but worked out from lost health. Three pops, a living
        // Plimb with health 4 and an escaped one with health 2 make 15 + 1 + 3 = 19.
        long hits = m_hitsOnEscaped + long(c_health) * m_pops.count;
        for (const CPlimb* plimb : m_game.systems.plimbManager->GetObjects())
            hits += c_health - long(plimb->health);
        std::printf("%zu Plimbs, %ld shots, %ld hits, %d pops, %d escapes\n",
                    m_game.systems.plimbManager->GetObjects().size(), shots, hits, m_pops.count, m_escapes.count);
    }

private:
    void DefinePlimbs()
    {
        float speed = 60.0f;
        for (const std::string type : c_plimbTypes)
        {
            // Each type names itself as its only child, so a pop brings back the same type. The
            // file holds 14/9 of the speed in units a second: 60 is written as about 93.33.
            m_game.Define("PlimbDefinitions/" + type + ".plimb",
                          R"({"Type": ")" + type + R"(", "ChildPlimbs": [")" + type + R"(.plimb"], "InitialHealth": )" +
                              std::to_string(c_health) + R"(, "BaseSpeed": )" + std::to_string(speed * 14.0f / 9.0f) +
                              R"(, "RBE": 1, "SpeedMultiplier": 0, "Radius": 12, "DamageImmunity": [],
                                 "StatusImmunity": [], "SpriteFile": "red"})");
            speed += 30.0f;
        }
    }

    // Distance and default path are set before Add, which takes over the pointer that release
    // gives up. The default path stays changed afterwards, so each call sets it anew.
    void Spawn(uint32_t type, const CPath* route, float distance)
    {
        CPlimbFactory& factory = *m_game.systems.plimbFactory;
        std::unique_ptr<CPlimb> plimb = factory.Instantiate(factory.GetInfoByType(type), 0);
        plimb->distance = distance;
        m_game.systems.plimbManager->defaultSpawnPath = route;
        m_game.systems.plimbManager->Add(plimb.release());
    }

    // Includes low but not high, in 65536 even steps: Between(-20, 20) gives 0 for a remainder of
    // 32768. The fixed seed makes the numbers the same in each run.
    float Between(float low, float high) { return low + (high - low) * float(m_random() % 65536) / 65536.0f; }

    // Must stay the first member: the event counters below are built from the game and have to go
    // before it.
    CHeadlessGame m_game{MakeTrack()};
    std::minstd_rand m_random{777};
    std::vector<const CPlimb*> m_escaped; // in this step; they live until the next
    long m_hitsOnEscaped = 0;
    CEventCounter<CPlimbPoppedEvent> m_pops{m_game};
    CEventCounter<CPlimbEscapedEvent> m_escapes{m_game,
                                                [this](const auto& event) { m_escaped.push_back(event.plimb); }};
};

} // namespace

int main(int argc, char** argv)
{
    const int plimbs = argc > 1 ? std::atoi(argv[1]) : 2000;
    // At least one timing is taken, and the loop below runs whole timings only: 6001 steps become
    // 6050.
    const int steps = std::max(argc > 2 ? std::atoi(argv[2]) : 6000, c_stepsATiming);
    CScreenSettings::GetInstance().width = c_width;
    CScreenSettings::GetInstance().height = c_height;

    CBattle battle(plimbs);
    std::vector<double> seconds; // of the processor, so that other programs count less
    for (int done = 0; done < steps; done += c_stepsATiming)
    {
        const std::clock_t start = std::clock();
        for (int i = 0; i < c_stepsATiming; ++i)
            battle.Step();
        // The average step of one timing. The default of 6000 steps gives 120 of these, and the
        // median is the 61st in order, so that a few slow ones hardly matter.
        seconds.push_back(double(std::clock() - start) / CLOCKS_PER_SEC / c_stepsATiming);
    }
    std::ranges::sort(seconds);
    const double median = seconds[seconds.size() / 2];
    battle.PrintCounts();
    std::printf("%.4f ms a step, %.0f steps a second\n", median * 1000.0, 1.0 / median);
}
