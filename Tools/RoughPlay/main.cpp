// Rough play: the real game under the hands of a player who does things at random. Meant for the checked build.
//
//     build/checked/RoughPlay --seeds 24 --minutes 5     two hours of game time
//     build/checked/RoughPlay --first 17 --seeds 1       the seed that went wrong, once more
//     build/release/RoughPlay --games 50                 no random play: does memory grow from game to game?
//
// For co-op, start "Matchmaker --port 4000" and two of these with "--coop 4000", each with seeds of its own.
//
// A seed picks the profile, the day and the state of the services (Setting.h), and is played in one or more sittings,
// each a process. A sitting ends with a quit: when the time is up, or on a screen that nobody has quit from yet. The
// next looks whether anything was lost. Loads and the network take real time, so a seed played again goes a like way,
// not the same; the folder of a seed keeps the player's files and all that was done in each sitting.
//
// The report names crashes, hangs, dead ends and lost progress (any of them makes the exit code 1), every place that
// wrote to the log, and the screens that were not reached.

#include "Tools/RoughPlay/Endurance.h"
#include "Tools/RoughPlay/Sitting.h"

#include <boost/program_options.hpp>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <sys/wait.h>
#include <unistd.h>

namespace options = boost::program_options;
namespace fs = std::filesystem;

// Graphics drivers leak.
extern "C" const char* __asan_default_options()
{
    return "detect_leaks=0:handle_abort=1";
}

namespace
{

constexpr int c_framesAMinute = 60 * 60;

class CReport
{
public:
    // Gives back how many frames were played.
    int ReadNotes(const std::string& output)
    {
        int frames = 0;
        std::ifstream notes(SSitting::c_notesFile);
        for (std::string line; std::getline(notes, line);)
        {
            std::istringstream fields(line);
            std::string kind, subject, details;
            std::getline(std::getline(std::getline(fields, kind, '\t'), subject, '\t'), details);
            if (kind == "frames")
                frames += std::stoi(subject);
            else
                Add(kind, subject, details + " (" + output + ")");
        }
        m_frames += frames;
        return frames;
    }

    void Add(const std::string& kind, const std::string& subject, const std::string& details)
    {
        SFinding& finding = m_findings[kind][subject];
        if (finding.count++ == 0)
            finding.firstDetails = details;
        if (kind == "fault")
            std::cout << "  " << subject << ": " << details << std::endl;
    }

    std::set<std::string> GetSubjects(const std::string& kind)
    {
        std::set<std::string> subjects;
        for (const auto& [subject, finding] : m_findings[kind])
            subjects.insert(subject);
        return subjects;
    }

    void Print()
    {
        std::cout << "\n" << m_frames / c_framesAMinute << " minutes of game time\n";
        PrintScreens("seen", "Reached");
        PrintScreens("quit", "Quit from");
        PrintFindings("log", "places wrote to the log");
        PrintFindings("fault", "faults");
    }

private:
    struct SFinding
    {
        int count = 0;
        std::string firstDetails;
    };

    void PrintScreens(const std::string& kind, const char* title)
    {
        std::set<std::string> missing = GetSubjects("exists");
        const size_t all = missing.size();
        const size_t found = std::erase_if(missing, [&](const auto& name) { return m_findings[kind].contains(name); });
        std::cout << title << " " << found << " of " << all << " screens" << (missing.empty() ? "" : ", not:");
        for (const std::string& name : missing)
            std::cout << " " << name;
        std::cout << "\n";
    }

    void PrintFindings(const std::string& kind, const char* title)
    {
        std::cout << m_findings[kind].size() << " " << title << "\n";
        for (const auto& [subject, finding] : m_findings[kind])
            std::cout << "  " << finding.count << " x " << subject << ": " << finding.firstDetails << "\n";
    }

    std::map<std::string, std::map<std::string, SFinding>> m_findings; // by kind and subject
    int64_t m_frames = 0;
};

// Gives back how many frames were played.
int RunSitting(const SSitting& sitting, CReport& report)
{
    const std::string output = fs::absolute("sitting" + std::to_string(sitting.number) + ".txt");
    std::cout.flush();
    const pid_t process = fork();
    if (process == 0)
    {
        if (!std::freopen(output.c_str(), "w", stdout) || dup2(STDOUT_FILENO, STDERR_FILENO) < 0)
            std::abort();
        std::setvbuf(stdout, nullptr, _IOLBF, 0);
        PlaySitting(sitting);
        std::exit(0);
    }
    int status = -1;
    waitpid(process, &status, 0);
    const int frames = report.ReadNotes(output);
    if (status != 0)
        report.Add("fault", WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM ? "hang" : "crash", output);
    return frames;
}

void PlaySeed(const SSetting& setting, int frames, bool quitEverywhere, CReport& report)
{
    SSitting sitting = {setting, 0, 0, {}};
    std::cout << sitting.setting.Describe() << std::endl;
    RunSitting(sitting, report);
    for (sitting.frames = frames; sitting.frames > 0;)
    {
        ++sitting.number;
        sitting.quitFrom = report.GetSubjects(quitEverywhere ? "quit" : "exists");
        const int played = RunSitting(sitting, report);
        sitting.frames = played > 0 ? std::max(0, sitting.frames - played) : 0;
    }
    ++sitting.number;
    RunSitting(sitting, report);
}

void EnterEmptyFolder(const fs::path& folder)
{
    fs::remove_all(folder);
    fs::create_directories(folder);
    fs::current_path(folder);
}

} // namespace

int main(int argc, char** argv)
{
    uint32_t first = 1;
    uint32_t seeds = 9;
    double minutes = 5.0;
    int games = 0;
    bool stay = false;
    uint16_t partnersPort = 0;
    std::string folder = fs::temp_directory_path() / "pwar-rough";
    options::options_description all("RoughPlay");
    all.add_options()("help", "this text")                                                           //
        ("first", options::value(&first), "the first seed (1)")                                      //
        ("seeds", options::value(&seeds), "how many seeds (9)")                                      //
        ("minutes", options::value(&minutes), "of game time for each (5)")                           //
        ("stay", options::bool_switch(&stay), "quit only when the time is up")                       //
        ("coop", options::value(&partnersPort), "play quick matches at the matchmaker on this port") //
        ("folder", options::value(&folder), "where each seed gets its folder (/tmp/pwar-rough)")     //
        ("games", options::value(&games), "instead: so many games in a row, watching the memory");
    try
    {
        options::variables_map values;
        options::store(options::parse_command_line(argc, argv, all), values);
        options::notify(values);
        if (values.count("help"))
        {
            std::cout << all;
            return 0;
        }
    }
    catch (const options::error& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }

    const fs::path home = fs::absolute(folder);
    if (games > 0)
    {
        EnterEmptyFolder(home / "games-in-a-row");
        return PlayGamesInARow(games) ? 0 : 1;
    }
    CReport report;
    for (uint32_t seed = first; seed < first + seeds; ++seed)
    {
        EnterEmptyFolder(home / ("seed" + std::to_string(seed)));
        SSetting setting(seed);
        setting.partnersPort = partnersPort;
        PlaySeed(setting, static_cast<int>(minutes * c_framesAMinute), !stay, report);
    }
    report.Print();
    return report.GetSubjects("fault").empty() ? 0 : 1;
}
