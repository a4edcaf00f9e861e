// Reading JSON: what the player waits for at the start.

#include "Framework/IO/ArchivePassword.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/IO/ZipArchive.h"
#include "Framework/Utilities/Encoding/Digest.h"
#include "Framework/Utilities/Encoding/Encryption.h"
#include "Framework/Utilities/FlagStringConvertor.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/StringHelper.h"
#include "Tests/Support/ZipWriter.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

namespace
{

constexpr int c_FileCount = 1000;

std::string DefinitionName(int i)
{
    return "Assets/JSON/WeaponDefinitions/Weapon" + std::to_string(i) + ".json";
}

// A weapon with nine tasks that follow each other, as people write them.
JsonValue MakeDefinition(int i)
{
    // Starts as an explicit array, so that the tasks are appended as elements.
    JsonValue tasks = JsonValue::array();
    for (int task = 0; task < 9; ++task)
        tasks.push_back({{"Type", "Damage"},
                         {"Targets", {"Regular", "Camo", "Regen"}},
                         {"Damage", i % 7 + task},
                         {"Radius", 12.5 + task},
                         {"Speed", 300.0},
                         {"Sprite", "dart_" + std::to_string(task)},
                         {"Offset", {1.5, -2.0}}});
    return {{"Type", "Projectile"},
            {"Name", "Weapon" + std::to_string(i)},
            {"CooldownTime", 0.95},
            {"Range", 100 + i},
            {"Tasks", tasks}};
}

// The fields have different types on purpose of coverage: text, flags, whole numbers, fractions
// and a list each go through their own conversion in the reader.
struct SLoadedTask
{
    std::string type;
    std::string sprite;
    uint64_t targets = 0;
    int damage = 0;
    float radius = 0;
    float speed = 0;
    std::vector<double> offset;
};

struct SLoadedWeapon
{
    std::string type;
    std::string name;
    float cooldown = 0;
    int range = 0;
    std::vector<SLoadedTask> tasks;
};

// Parses one file and copies it into records: first the weapon's own values, then each task
// through the same reader. The names must have the targets registered under category 0, because
// the flags are looked up there.
SLoadedWeapon LoadWeapon(const CJSONWrapper& json, const CFlagStringConvertor& names, const std::string& file)
{
    const JsonObject object = json.ReadObject(file, false);
    JSON_PropertyReader reader;
    reader.SetObjects(&object);
    SLoadedWeapon weapon;
    reader.GetValue(weapon.type, "Type");
    reader.GetValue(weapon.name, "Name");
    reader.GetValue(weapon.cooldown, "CooldownTime");
    reader.GetValue(weapon.range, "Range");
    std::vector<JsonObject> tasks;
    // The task objects are fetched into a separate list first, because the reader is pointed at
    // each of them in turn below.
    reader.GetValue(tasks, "Tasks");
    for (const JsonObject& source : tasks)
    {
        reader.SetObjects(&source);
        // The reference is taken anew for each task, since a growing vector may move its elements.
        SLoadedTask& task = weapon.tasks.emplace_back();
        reader.GetValue(task.type, "Type");
        reader.GetValue(task.sprite, "Sprite");
        reader.GetFlags(task.targets, &names, 0, "Targets");
        reader.GetValue(task.damage, "Damage");
        reader.GetValue(task.radius, "Radius");
        reader.GetValue(task.speed, "Speed");
        reader.GetValue(task.offset, "Offset");
    }
    return weapon;
}

// 1,000 files, 3 MB, from the packed archive into records: under 80 ms on one core.
void LoadDefinitionsFromArchive(benchmark::State& state)
{
    // mkdtemp replaces the six X characters in place, so afterwards the string holds the real
    // folder name that is used for the environment and for the removal at the end.
    std::string folder = (std::filesystem::temp_directory_path() / "pwar-benchmark-XXXXXX").string();
    // From here the relative name of the archive refers to the temporary folder.
    std::filesystem::current_path(mkdtemp(folder.data()));
    setenv("XDG_DATA_HOME", folder.c_str(), 1);

    std::vector<std::pair<std::string, std::string>> files;
    size_t bytes = 0;
    for (int i = 0; i < c_FileCount; ++i)
    {
        files.emplace_back(DefinitionName(i), WriteJsonPretty(MakeDefinition(i)));
        bytes += files.back().second.size();
    }
    WriteZip("definitions.zip", files, GetArchivePassword());
    C_ZipArchive::GetRegistry().Open("definitions.zip");

    const std::string targets[] = {"Regular", "Camo", "Regen"};
    CFlagStringConvertor names;
    // Bit flags let one number hold several targets, as each task lists three of them.
    names.AddCategory(0, targets, 3, CFlagStringConvertor::eIndexingMode_BitFlags);
    for (auto _ : state)
    {
        // The file IO is made anew in each pass, so attaching the archive to it is part of the
        // measured time. The archive itself was opened once, before the loop.
        WinFileIO fileIO;
        fileIO.m_asset.AddArchiveLocation("definitions.zip");
        const CJSONWrapper json(&fileIO);
        size_t taskCount = 0;
        for (int i = 0; i < c_FileCount; ++i)
            taskCount += LoadWeapon(json, names, DefinitionName(i)).tasks.size();
        // Each of the 1,000 files has nine tasks, so a full pass finds 9,000. Without this check,
        // files that could not be read would look like a very fast run.
        if (taskCount != 9 * c_FileCount)
            state.SkipWithError("definitions were not read");
    }
    state.counters["MB"] = static_cast<double>(bytes) / 1e6;
    // Leaves the temporary folder before it is deleted, as it is still the working directory.
    std::filesystem::current_path("/");
    std::filesystem::remove_all(folder);
}
BENCHMARK(LoadDefinitionsFromArchive)->Unit(benchmark::kMillisecond)->MinTime(2);

// 50 MB of small objects in memory.
void ParseLargeText(benchmark::State& state)
{
    // The size is tested before each object is added, so the text ends a little beyond 50 million
    // bytes. Each object brings a trailing comma, and the last one is overwritten with the closing
    // bracket to make a valid array.
    std::string text = "[";
    for (int i = 0; text.size() < 50'000'000; ++i)
        text += R"({"id":)" + std::to_string(i) + R"(,"name":"Plimb","x":1.5,"tags":["Camo","Regen"]},)";
    text.back() = ']';
    for (auto _ : state)
    {
        // The value is local to the pass, so the time for destroying the parsed tree counts as
        // well.
        JsonValue value;
        if (!ParseJson(text, value))
            state.SkipWithError("no JSON");
    }
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(text.size()));
}
BENCHMARK(ParseLargeText)->Unit(benchmark::kMillisecond);

// A saved game of 1 MB: its scrambling undone and its checksum tested, not parsed.
void DecipherSave(benchmark::State& state)
{
    const std::string text(1'000'000, 'x');
    // The header is six letters and eight hexadecimal digits, 14 bytes in all, and the text
    // follows it. The checksum is taken over the plain text, before any scrambling.
    std::string bytes = "VXDATA" + StringHelper::Format("%08x", CalculateCRC32(text.data(), 1'000'000)) + text;
    // The pointer stays valid because the string is not resized after this.
    auto* data = reinterpret_cast<unsigned char*>(bytes.data());
    for (auto _ : state)
    {
        // Skips the 14 bytes of the header, which must stay readable, and scrambles only the text.
        // This is done in each pass and therefore counts in the time; it relies on the previous
        // pass having left plain text in the buffer.
        CTarvashEncryption().Encrypt(data + 14, text.size());
        // The second part of the result tells whether the data was accepted, so a wrong checksum
        // ends the benchmark with an error instead of giving a time.
        if (!CJSONWrapper().DecryptIfNeeded(data, static_cast<unsigned int>(bytes.size())).second)
            state.SkipWithError("damaged");
    }
}
BENCHMARK(DecipherSave)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
