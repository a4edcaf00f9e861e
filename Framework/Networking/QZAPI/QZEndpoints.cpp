/*
 * Reads the record of the online service from a JSON file, keeps one copy for the whole program
 * and builds addresses from it. ReadOnlineService only returns what it read; the getters see it
 * after SetOnlineService has stored it.
 */
#include "Framework/Networking/QZAPI/QZEndpoints.h"

#include "Framework/Networking/HTTP/HttpUrl.h"
#include "Framework/Networking/QZAPI/QZSession.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/files.h"

#include <cstdlib>
#include <fstream>
#include <iterator>

namespace
{

// All roles and environments are one service.
SOnlineService s_onlineService;

} // namespace

SOnlineService ReadOnlineService(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    file.peek(); // a folder opens, but reading it would throw
    if (!file)
        return {};
    JsonValue value;
    const std::string text((std::istreambuf_iterator<char>(file)), std::istreambuf_iterator<char>());
    SOnlineService service;
    JSON_PropertyReader reader;
    if (ParseJson(text, value) && value.is_object())
        reader.SetObjects(value.get_ptr<const JsonObject*>());
    reader.TryGetValue(service.url, "url");
    reader.TryGetValue(service.key, "key");
    reader.TryGetValue(service.analyticsKey, "analytics");
    reader.TryGetValue(service.adKey, "ads");
    const std::optional<SHttpUrl> url = ParseHttpUrl(service.url);
    if (url && (url->secure || url->IsThisMachine()))
        return service;
    QZLog("%s names no address of an online service", path);
    return {};
}

std::string GetOnlineServicePath()
{
    // The variable wins whenever it is set, whether or not its file exists.
    if (const char* const path = std::getenv("PWAR_SERVICE"))
        return path;
    const std::string folder = GetUserDataFolder();
    // An empty folder is returned as it is, since appending to it would give a path at the root of
    // the drive.
    return folder.empty() ? folder : folder + "/Data/Docs/service.json";
}

void SetOnlineService(const SOnlineService& service)
{
    s_onlineService = service;
}

const SOnlineService& GetOnlineService()
{
    return s_onlineService;
}

bool HasOnlineService()
{
    return !s_onlineService.url.empty();
}

std::string GetQZApiHost(int32_t environment)
{
    // Both ends of the range count, and each environment within it gets the same address.
    return environment >= 0 && environment <= QZEnvironmentLive ? s_onlineService.url : "";
}

std::string GetQZStaticHost(int32_t environment)
{
    return GetQZApiHost(environment);
}

std::string MakeQZPublicFileUrl(int32_t environment, const std::string& first, const std::string& second,
                                const std::string& third)
{
    // With an empty host this gives "/first/second/third", which is not empty but has no scheme or
    // host to connect to.
    return GetQZStaticHost(environment) + "/" + first + "/" + second + "/" + third;
}

QZRequestTarget GetQZTimeServiceTarget()
{
    return {s_onlineService.url + "/utility/time", true};
}

std::string GetQZAppDataPrefix()
{
    return "com.tovanik.zarp/";
}
