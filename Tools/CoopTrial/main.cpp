// Has two games play together and compares what they saw: see Trial.h.

#include "Tools/CoopTrial/Trial.h"
#include "Tools/Matchmaker/Matchmaker.h"

#include <boost/program_options.hpp>

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <iostream>
#include <map>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace options = boost::program_options;

// Graphics drivers leak, and that is not what a checked build should end with here.
extern "C" const char* __asan_default_options()
{
    return "detect_leaks=0";
}

namespace
{

constexpr const char* c_sideNames[] = {"host", "guest"};

// False: only help was asked for.
bool ReadTrial(int argc, char** argv, STrial& trial, uint16_t& delay)
{
    const std::map<std::string, eTrialEnd> ends = {
        {"quit", eTrialEnd::Quit},          {"win", eTrialEnd::Win},
        {"loss", eTrialEnd::Loss},          {"last-rounds", eTrialEnd::LastRounds},
        {"kill-host", eTrialEnd::KillHost}, {"kill-guest", eTrialEnd::KillGuest}};
    std::string end = "quit";
    options::options_description known("CoopTrial");
    known.add_options()("help", "this text")                                                                 //
        ("rounds", options::value(&trial.rounds), "how many are played before the end begins (20)")          //
        ("end", options::value(&end), "quit, win, loss, last-rounds, kill-host or kill-guest (quit)")        //
        ("buy-until", options::value(&trial.lastShoppingRound), "a round; an early one lets Plimbs through") //
        ("code", options::bool_switch(&trial.byCode), "meet by invite code, not by quick match")             //
        ("delay", options::value(&delay), "milliseconds by which each direction is held up (100)")           //
        ("slow", options::bool_switch(&trial.slow), "without fast forward")                                  //
        ("newer-host", options::bool_switch(&trial.newerRoad[0]), "on the newer connection manager")         //
        ("newer-guest", options::bool_switch(&trial.newerRoad[1]), "likewise")                               //
        ("seed", options::value(&trial.seed), "where the random numbers start (1)")                          //
        ("pictures", options::value(&trial.pictures), "a folder for pictures of both windows");
    options::variables_map values;
    options::store(options::parse_command_line(argc, argv, known), values);
    options::notify(values);
    if (values.count("help"))
        std::cout << known;
    if (!ends.contains(end))
        throw options::error("there is no end '" + end + "'");
    trial.end = ends.at(end);
    // Made absolute first, so that the folder stays the same one if a player's process changes its
    // working directory.
    if (!trial.pictures.empty())
        std::filesystem::create_directories(trial.pictures = std::filesystem::absolute(trial.pictures));
    return !values.count("help");
}

STrialNotes& MakeSharedNotes()
{
    // Shared and anonymous: the mapping is inherited by fork, so parent and players see the same
    // notes. It must therefore exist before StartPlayer is called, and it is kept until the
    // process ends.
    void* const memory = mmap(nullptr, sizeof(STrialNotes), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED)
        throw std::runtime_error("No shared memory");
    return *new (memory) STrialNotes;
}

// Only while this process has one thread.
pid_t StartPlayer(const STrial& trial, STrialNotes& notes, int side, const std::string& folder)
{
    // The parent gets the child's id and returns. The child never returns, but leaves through one
    // of the exits below, so that it cannot run on into RunTrial with the parent's duties.
    const pid_t process = fork();
    if (process < 0)
        throw std::runtime_error("No process for a player");
    if (process > 0)
        return process;
    // The kernel kills the player if the parent dies, so none is left running alone.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    try
    {
        PlayTrial(trial, notes, side, folder + "/" + c_sideNames[side]);
    }
    catch (const std::exception& failure)
    {
        std::cerr << "The " << c_sideNames[side] << " gives up: " << failure.what() << '\n';
        std::exit(1);
    }
    std::exit(0);
}

// The first who fails takes the other with him.
bool WaitForPlayers(const STrial& trial, STrialNotes& notes, const std::array<pid_t, 2>& players)
{
    bool well = true;
    for (int status = 0; !notes.players[0].gone || !notes.players[1].gone;)
    {
        const int side = wait(&status) == players[0] ? 0 : 1;
        notes.players[side].gone = true;
        // The side that is to be killed must end by SIGKILL, and even a normal exit counts as a
        // failure for it; the other must exit with 0.
        const bool isVictim = trial.end == (side == 0 ? eTrialEnd::KillHost : eTrialEnd::KillGuest);
        // After the first failure the other's end is passed over, for the kill below may have
        // caused it. The status is the raw one of wait: exit(1) shows as 256.
        if (!well || (isVictim ? WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL : status == 0))
            continue;
        std::cerr << "The " << c_sideNames[side] << " ended with status " << status << '\n';
        well = false;
        // A process already waited for must not be signalled: its number may belong to another by
        // now.
        if (!notes.players[1 - side].gone)
            kill(players[1 - side], SIGKILL);
    }
    return well;
}

bool RunTrial(const STrial& trial, uint16_t delay)
{
    std::string folder = std::filesystem::temp_directory_path() / "pwar-coop-XXXXXX";
    // mkdtemp puts the real name in place of the X's, in the string itself.
    if (!mkdtemp(folder.data()))
        throw std::runtime_error("Cannot make " + folder);
    STrialNotes& notes = MakeSharedNotes();
    // Both are forked before the service exists, for its constructor starts a thread, and fork
    // would copy only the calling one. The braces make the host start first.
    const std::array players = {StartPlayer(trial, notes, 0, folder), StartPlayer(trial, notes, 1, folder)};
    const CMatchmaker service({.host = "127.0.0.1", .delay = CMatchmaker::Duration(delay)});
    // The players have been started already, so the port reaches them through the shared notes.
    notes.port = service.GetPort();

    const bool played = WaitForPlayers(trial, notes, players);
    // The notes are compared even when a player failed, so the comparison stands first. remove_all
    // counts the folder itself, so success gives at least 1.
    if (CompareNotes(notes.players[0], notes.players[1]) && played)
        return std::filesystem::remove_all(folder) > 0;
    std::cerr << "The players' files stay in " << folder << '\n';
    return false;
}

} // namespace

int main(int argc, char** argv)
{
    try
    {
        STrial trial;
        uint16_t delay = 100;
        // Asking for help is success too: the exit code is 1 when the trial fails or something
        // throws.
        return !ReadTrial(argc, argv, trial, delay) || RunTrial(trial, delay) ? 0 : 1;
    }
    catch (const std::exception& failure)
    {
        std::cerr << "CoopTrial: " << failure.what() << '\n';
        return 1;
    }
}
