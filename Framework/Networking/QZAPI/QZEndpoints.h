#pragma once

#include <cstdint>
#include <string>

// Where the online service is, and the keys shared with it. They come from the file "service.json", which the service
// writes:
//
//     {"key": "<16 hexadecimal digits>", "analytics": "<12 capitals or digits>", "url": "http://127.0.0.1:8904"}
//
// Without the file there is no service: the hosts are empty, every request fails at once, and the game plays offline.
struct SOnlineService
{
    std::string url; // https, or a port of this machine
    std::string key; // signs calls and answers
    std::string analyticsKey;
    std::string adKey = {}; // "ads", optional: the GUID by which a provider of advertisements knows the program
};

// The file's content; nothing when it is missing or damaged, or names an address that others could listen to.
SOnlineService ReadOnlineService(const std::string& path);
// The file that the environment variable PWAR_SERVICE names, else the one among the player's documents. Empty without
// a player.
std::string GetOnlineServicePath();

// Set once at the start of the program, before anything asks.
void SetOnlineService(const SOnlineService& service);
const SOnlineService& GetOnlineService();
bool HasOnlineService();

// Where a call goes: a path of the API, or a whole address.
struct QZRequestTarget
{
    std::string text;
    bool isFullUrl = false;
};

// Without a slash at the end; empty for an environment that is none (QZSession::GetEnvironment).
std::string GetQZApiHost(int32_t environment);
std::string GetQZStaticHost(int32_t environment);
std::string MakeQZPublicFileUrl(int32_t environment, const std::string& first, const std::string& second,
                                const std::string& third);
QZRequestTarget GetQZTimeServiceTarget();

// The folder of the online client's local files.
std::string GetQZAppDataPrefix();
