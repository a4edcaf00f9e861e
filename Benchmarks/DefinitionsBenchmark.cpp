// The game's own definitions: what the start of the program, a frame during weapon caching and a shot pay for them.

#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Towers/WeaponCaching.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Waves/Round.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTask.h"
#include "Platform/clock.h"
#include "Tests/Support/HeadlessGame.h"

#include <benchmark/benchmark.h>

namespace
{

// What the splash does before its first picture.
void Preload(CGameSystemPointers& systems)
{
    systems.specialtyFactory->PreloadCacheList();
    systems.towerFactory->PreloadCacheList();
    systems.plimbFactory->PreloadCacheList();
}

template <class Info, class Product> double CountRecords(const CBaseFactory<Info, Product>& factory)
{
    std::vector<std::pair<std::string, Info*>> infos;
    factory.GetAllInfos(infos);
    return double(infos.size());
}

// Empty frames beside the caching thread, until it is done. Gives the longest wait of one for its turn.
double RunFramesWhileCaching(CTowerFactory& towers)
{
    double longest = 0.0;
    for (towers.StartWeaponCaching(); towers.IsCachingWeapons();)
    {
        towers.GetWeaponCaching().EndMainTurn();
        SleepSeconds(0.0005);
        const double asked = GetHighResolutionTime();
        towers.GetWeaponCaching().BeginMainTurn();
        longest = std::max(longest, GetHighResolutionTime() - asked);
    }
    towers.StopWeaponCaching();
    return longest;
}

// Every tower, upgrade, weapon and Plimb with its stage files, and the standard rounds. The aim is 0.3 s, and no wait
// near a sixtieth of a second.
void ReadAllDefinitions(benchmark::State& state)
{
    double longestWait = 0.0;
    for (auto _ : state)
    {
        CHeadlessGame game;
        const double start = GetHighResolutionTime();
        Preload(game.systems);
        state.counters["preload_ms"] = (GetHighResolutionTime() - start) * 1000.0;
        state.counters["towers"] = CountRecords(*game.systems.towerFactory);
        game.systems.roundFactory->GetInfo("Rounds/Standard.json");
        longestWait = std::max(longestWait, RunFramesWhileCaching(*game.systems.towerFactory));
        state.SetIterationTime(GetHighResolutionTime() - start);
        state.counters["weapons"] = CountRecords(*game.systems.weaponFactories[0]);
    }
    state.counters["longest_wait_ms"] = longestWait * 1000.0;
}
BENCHMARK(ReadAllDefinitions)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);

// A dart and the damage below it, copied as for a shot that hits. After the first one there are no files to be had.
void CopyTheTasksOfAShot(benchmark::State& state)
{
    CHeadlessGame game;
    game.DefineTower("DiruRidaze");
    game.DefineWeapon("DiruRidaze", "DiruRidaze", R"({"Tasks": [
        {"Type": "Projectile", "GraphicName": "burr", "NumPersists": 1, "TerminateOnZeroPersists": true,
         "CollisionType": "Once", "Movement": {"Type": "Forward", "Speed": 640, "CutOffDistance": 260},
         "Tasks": [{"Type": "Damage", "DamageType": "Piercing", "Amount": 1}]}]})");
    const CWeapon& weapon = *game.Place("DiruRidaze", {100, 100}).GetWeapon(0);
    WeaponTaskList tasks;
    weapon.Factory->CloneWeaponTasks(weapon, tasks);
    CBaseFileIO* files = std::exchange(game.systems.fileIO, nullptr);
    for (auto _ : state)
    {
        tasks.clear();
        weapon.Factory->CloneWeaponTasks(weapon, tasks);
        weapon.Factory->CloneSubTasks(*tasks.at(0), tasks);
    }
    if (tasks.size() != 2)
        state.SkipWithError("The shot has lost a task");
    game.systems.fileIO = files;
}
BENCHMARK(CopyTheTasksOfAShot)->Iterations(100000);

} // namespace

BENCHMARK_MAIN();
