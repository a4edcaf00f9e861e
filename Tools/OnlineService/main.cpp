// Runs the online service on this machine until it is stopped: see OnlineService.h. The game finds it by the file
// service.json, which is written into the content folder.

#include "Tools/OnlineService/OnlineService.h"

#include "Framework/Utilities/Json/Json.h"
#include "Platform/files.h"
#include "Tools/OnlineService/EventCalendar.h"

#include <boost/program_options.hpp>

#include <csignal>
#include <cstdio>
#include <iostream>
#include <random>
#include <sys/stat.h>

namespace options = boost::program_options;

namespace
{

std::string DrawText(size_t length, const std::string& letters)
{
    std::random_device random;
    std::string text;
    while (text.size() < length)
        text += letters[random() % letters.size()];
    return text;
}

// The keys are drawn once and kept: the game's copies of earlier answers stay valid.
SOnlineService PrepareAccess(const std::string& path)
{
    SOnlineService access = ReadOnlineService(path);
    if (access.key.empty())
        access.key = DrawText(16, "0123456789abcdef");
    if (access.analyticsKey.empty())
        access.analyticsKey = DrawText(12, "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789");
    return access;
}

void Run(const COnlineService::SOptions& request)
{
    const std::string path = request.folder + "/service.json";
    const SOnlineService access = PrepareAccess(path);
    COnlineService::SOptions settings = request;
    settings.key = access.key;
    settings.log = [](const std::string& line) { std::cout << line << std::endl; };
    const COnlineService service(settings);
    const JsonValue file = {{"key", access.key}, {"analytics", access.analyticsKey}, {"url", service.GetUrl()}};
    if (!ReplaceFile(path, WriteJson(file)))
        throw std::runtime_error("Cannot write " + path);
    std::cout << "Serving " << request.folder << " at " << service.GetUrl() << std::endl;

    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    int received = 0;
    sigwait(&signals, &received);
}

} // namespace

int main(int argc, char** argv)
{
    // The service's thread inherits both: signals wait for the main thread, and the keys are nobody else's business.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    umask(077);

    COnlineService::SOptions request;
    options::options_description visible("OnlineService <content folder>");
    visible.add_options()("help", "this text")                                           //
        ("port", options::value(&request.port)->default_value(8904), "where it listens") //
        ("day", options::value(&request.day), "today is this day of the calendar")       //
        ("steam", options::value(&request.steamFolder), "the folder of the local Steam client");
    options::options_description all;
    all.add(visible).add_options()("folder", options::value(&request.folder)->required());
    options::positional_options_description places;
    places.add("folder", 1);
    try
    {
        options::variables_map values;
        options::store(options::command_line_parser(argc, argv).options(all).positional(places).run(), values);
        if (values.count("help"))
        {
            std::cout << visible;
            return 0;
        }
        options::notify(values);
        if (values.count("day") && (request.day < 1 || request.day > CEventCalendar::c_days))
            throw std::runtime_error("The calendar has the days 1 to " + std::to_string(CEventCalendar::c_days));
        Run(request);
        return 0;
    }
    catch (const std::exception& failure)
    {
        std::cerr << failure.what() << '\n';
        return 1;
    }
}
