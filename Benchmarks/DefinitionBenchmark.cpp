// The start reads a thousand definition files, 3 MB, from the archive: that should stay under 80 ms on one core.

#include "Framework/IO/ArchivePassword.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/IO/ZipArchive.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Tests/Support/ZipWriter.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace
{

constexpr int c_files = 1000;

// 3 KB, laid out as people write them.
std::string DefinitionText(int number)
{
    JsonValue definition = {{"TypeName", "Tower" + std::to_string(number)}, {"Cost", 100 + number}, {"Range", 82.5}};
    for (int i = 0; i < 19; ++i)
    {
        definition["Upgrades"].push_back({{"Name", "upgrade_" + std::to_string(i)},
                                          {"Cost", 50 * i},
                                          {"Speed", 0.25 * i},
                                          {"Locked", i % 2 == 0},
                                          {"Flags", {"Camo", "Iron"}}});
    }
    return definition.dump(2);
}

std::string DefinitionName(int number)
{
    return "Assets/JSON/TowerDefinitions/Tower" + std::to_string(number) + ".tower";
}

// Writes the archive once, outside the timed loop. Each pass then reads and parses all the
// definitions and fetches their values through a property reader, as a loader would.
void ReadDefinitions(benchmark::State& state)
{
    const std::string path = std::filesystem::temp_directory_path() / "pwar-definitions.zip";
    std::vector<std::pair<std::string, std::string>> files;
    int64_t bytes = 0;
    for (int i = 0; i < c_files; ++i)
    {
        // The same function gives the name for writing and, in the loop, for reading, so the two
        // cannot drift apart.
        files.emplace_back(DefinitionName(i), DefinitionText(i));
        // Counts the text before it is packed, so the reported rate refers to JSON and not to
        // archive bytes.
        bytes += static_cast<int64_t>(files.back().second.size());
    }
    // The archive is opened only if it could be written. On failure of either step the benchmark
    // reports an error and the timed loop is not entered.
    if (!WriteZip(path, files, GetArchivePassword()) || !C_ZipArchive::GetRegistry().Open(path))
        return state.SkipWithError("no archive");

    WinFileIO fileIO;
    fileIO.m_asset.AddArchiveLocation(path);
    const CJSONWrapper json(&fileIO);
    int cost = 0;
    for (auto _ : state)
    {
        for (int i = 0; i < c_files; ++i)
        {
            const JsonObject definition = json.ReadObject(DefinitionName(i), false);
            JSON_PropertyReader reader;
            // The reader is given the address of the definition, which therefore has to live as
            // long as values are read from it.
            reader.SetObjects(&definition);
            std::string name;
            double range = 0.0;
            std::vector<JsonObject> upgrades;
            reader.GetValue(name, "TypeName");
            reader.GetValue(cost, "Cost");
            reader.GetValue(range, "Range");
            reader.GetValue(upgrades, "Upgrades");
            for (const JsonObject& upgrade : upgrades)
            {
                // From here the same reader looks at one upgrade at a time. The definition's own
                // values must have been fetched before, since the reader has now been pointed
                // elsewhere.
                reader.SetObjects(&upgrade);
                reader.GetValue(name, "Name");
                reader.GetValue(cost, "Cost");
            }
            // Makes the result count as used, so the compiler cannot drop the work that leads to
            // it.
            benchmark::DoNotOptimize(cost);
        }
    }
    state.SetBytesProcessed(state.iterations() * bytes);
    // The archive is closed before its file is removed, so that the registry's entry does not keep
    // the file open.
    C_ZipArchive::GetRegistry().Find(path)->Close();
    std::filesystem::remove(path);
}
BENCHMARK(ReadDefinitions)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
