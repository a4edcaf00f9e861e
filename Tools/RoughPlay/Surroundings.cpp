/*
 * Prepares what the game finds around it: the wall clock, its data folder, Steam, the online
 * service and the matchmaker. The settings reach the game through environment variables and
 * service.json, so an object of this class must exist before the game starts. The servers belong
 * to SServices and live as long as the surroundings.
 */
#include "Tools/RoughPlay/Surroundings.h"

#include "Platform/clock.h"
#include "Platform/files.h"
#include "Platform/steam_client.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/LocalMatchmaker.h"
#include "Tools/OnlineService/OnlineService.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <optional>
#include <random>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>

using boost::asio::ip::tcp;

struct CSurroundings::SServices
{
    static constexpr const char* c_key = "0123456789abcdef";

    // Port 0 lets the system choose a free one.
    explicit SServices(uint32_t seed) : random(seed) { deadPort.bind({boost::asio::ip::address_v4::loopback(), 0}); }
    // Runs before the members are destroyed, so that a Halt still waiting, for up to 40 seconds,
    // gives up within about 0.05.
    ~SServices() { ending = true; }

    // On the service's thread, before each answer. The line reads "GET /path?query 200".
    void Halt(const std::string& line)
    {
        // "GET /news?id=3 200" gives "/news".
        const size_t start = line.find('/');
        const std::string path = line.substr(start, line.find_first_of("? ", start) - start);
        constexpr std::pair<int, const char*> c_nextAnswers[] = {
            {0, ""}, {0, ""}, {0, ""}, {0, ""}, {500, ""}, {403, ""}, {200, ""}, {200, R"({"data":)"}, {200, "[]"}};
        // Entries that occur more than once are that much likelier. The last two bodies are JSON
        // cut short and a list.
        const auto& [status, body] = c_nextAnswers[random() % std::size(c_nextAnswers)];
        if (!ending)
            online->Answer(path, status, body);
        constexpr double c_delays[] = {0.0, 0.0, 0.0, 0.1, 0.3, 1.0, 1.0, 3.0, 3.0, 40.0};
        const double end = GetHighResolutionTime() + c_delays[random() % std::size(c_delays)];
        while (!ending && GetHighResolutionTime() < end)
            SleepSeconds(0.05);
    }

    std::mt19937 random;
    std::atomic<bool> ending = false;
    boost::asio::io_context context;
    tcp::socket deadPort{context, tcp::v4()}; // taken, and nobody listens
    std::optional<COnlineService> online;
    std::optional<CLocalMatchmaker> matchmaker;
    std::optional<CMatchmakingPort> matchmakingPort;
};

CSurroundings::CSurroundings(const SSetting& setting, int sitting)
    : m_services(std::make_unique<SServices>(setting.seed + sitting))
{
    constexpr int64_t c_firstBreak = 20 * 60;
    // The breaks grow: sittings 0 and 1 begin at the start time, sitting 2 comes 40 minutes after
    // it, sitting 3 two hours and sitting 4 four hours.
    SetWallClock(setting.startTime + c_firstBreak * std::max(0, sitting - 1) * sitting);

    const std::string folder = std::filesystem::current_path();
    // The variables are set before the folder is made and Steam started, as both may depend on
    // them.
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("PWAR_STEAM_HOME", (folder + "/steam").c_str(), 1);
    setenv("PWAR_STEAM", setting.steam ? "on" : "off", 1);
    MakeFolder(LocalDataFolder());
    InitSteam();

    SServices& services = *m_services;
    const uint16_t deadPort = services.deadPort.local_endpoint().port();
    if (setting.service != eService::Down)
    {
        COnlineService::SOptions options = {GetBuildFolder() + "/live", 0, SServices::c_key, folder + "/steam", 0, {}};
        if (setting.service == eService::Halting)
            options.log = [&services](const std::string& line) { services.Halt(line); };
        services.online.emplace(options);
    }
    // When the service is down the game still gets an address, but connections to it are refused.
    const std::string url =
        services.online ? services.online->GetUrl() : "http://127.0.0.1:" + std::to_string(deadPort);
    std::ofstream("service.json") << R"({"analytics":"ROUGHPLAY000","key":")" << SServices::c_key << R"(","url":")"
                                  << url << R"("})";
    setenv("PWAR_SERVICE", (folder + "/service.json").c_str(), 1);
    setenv("PWAR_ONLINE", "1", 1);
    // A partner's port takes precedence, even when the setting has the matchmaker down. Without
    // one, a matchmaker that is down means the dead port.
    if (setting.matchmaker && setting.partnersPort == 0)
        services.matchmaker.emplace();
    else
        services.matchmakingPort.emplace(setting.partnersPort != 0 ? setting.partnersPort : deadPort);
}

CSurroundings::~CSurroundings()
{
    ShutdownSteam();
}
