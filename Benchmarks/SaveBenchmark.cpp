// A save happens in the middle of a game. What the main thread does for it should stay well below a frame; the time
// that the disk takes is the background's.

#include "Framework/IO/SafeFile.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Tests/Support/HeadlessGame.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace
{

// One who has played everything.
void FillProfile(CPlayerProfileV1& profile)
{
    profile.InternalLoad(nullptr, "", false);
    for (int bit = 1; bit < 48; ++bit)
    {
        profile.AddTowerXP(1ull << bit, 12345.6f);
        profile.AddTowerToInventory(1ull << bit, 5);
    }
    for (int number = 0; number < 250; ++number)
        profile.AddRandomMissionCompletion(number);
    for (int number = 0; number < 100; ++number)
    {
        const std::string name = "a_rather_long_name_" + std::to_string(number);
        profile.SetMapProgress(name, 85, 2);
        profile.MarkMapUnlockViewed(name);
        profile.AchievementProgress[name] = 33.3f;
    }
}

// The argument is 1 when the time of the disk counts too.
template <class Save> void Measure(benchmark::State& state, const Save& save)
{
    for (auto _ : state)
    {
        save();
        if (state.range(0) == 1)
            CSafeFile::WaitForBackgroundWrites();
        state.PauseTiming();
        CSafeFile::WaitForBackgroundWrites();
        state.ResumeTiming();
    }
}

void SaveFullProfile(benchmark::State& state)
{
    CHeadlessGame game;
    FillProfile(*game.systems.profile);
    Measure(state,
            [&]
            {
                ++g_GameTime.wallClock;
                game.systems.profile->Save(game.systems.fileIO);
            });
}
BENCHMARK(SaveFullProfile)->ArgName("disk")->DenseRange(0, 1)->Iterations(200)->Unit(benchmark::kMillisecond);

void SaveGameOf100Towers(benchmark::State& state)
{
    CHeadlessGame game;
    for (int number = 0; number < 100; ++number)
    {
        CBaseTower& tower = game.Place("DiruRidaze", {20.3f * float(number % 20), 20.7f * float(number / 20)});
        game.systems.towerManager->UpgradeTower(&tower, UPGRADE_PATH_A, true);
    }
    Measure(state, [&] { game.systems.currentGame->SaveInBackground(); });
}
BENCHMARK(SaveGameOf100Towers)->ArgName("disk")->DenseRange(0, 1)->Iterations(200)->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv)
{
    // Never among the files of whoever runs this.
    std::string folder = (std::filesystem::temp_directory_path() / "pwar-saves-XXXXXX").string();
    if (!mkdtemp(folder.data()))
        return 1;
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    std::filesystem::remove_all(folder);
}
