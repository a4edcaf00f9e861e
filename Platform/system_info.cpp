/*
 * Answers questions about the machine and this process from uname, the environment, the kernel's
 * files under /proc and /sys and the list of network interfaces. What can't be read becomes a
 * fallback value such as "unknown", 0 or false. Only the device model is kept between calls,
 * behind a mutex.
 */
#include "Platform/system_info.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <ifaddrs.h>
#include <mutex>
#include <net/if.h>
#include <pthread.h>
#include <sys/socket.h>
#include <sys/utsname.h>
#include <unistd.h>

std::string GetOSVersionString()
{
    utsname system;
    unsigned long major = 0;
    unsigned long minor = 0;
    unsigned long build = 0;
    // One number is enough, as sscanf leaves the others at 0: "6.8.0-45-generic" gives 6.8.0, and
    // "6.8-rc1" does too.
    if (uname(&system) != 0 || std::sscanf(system.release, "%lu.%lu.%lu", &major, &minor, &build) < 1 || major == 0)
        return "unknown";
    return std::to_string(major) + "." + std::to_string(minor) + "." + std::to_string(build);
}

std::string GetSystemLanguageCode()
{
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
    {
        const char* value = std::getenv(variable);
        // An empty variable counts as unset, so the next one in the order of precedence decides.
        if (!value || value[0] == '\0')
            continue;
        std::string locale(value, std::strcspn(value, ".@")); // "de_AT.UTF-8@euro" is "de_AT"
        if (locale == "C" || locale == "POSIX")
            return "en";
        if (const size_t separator = locale.find('_'); separator != std::string::npos)
            locale[separator] = '-';
        return locale;
    }
    return "en";
}

std::string GetDeviceModelString()
{
    static std::mutex s_mutex;
    static std::string s_model = "unknown";
    const std::lock_guard lock(s_mutex);
    // "unknown" doubles as the mark for "not read yet", so a failed read is tried again on the
    // next call.
    if (s_model == "unknown")
    {
        std::ifstream file("/sys/devices/virtual/dmi/id/product_name");
        std::string model;
        if (std::getline(file, model) && !model.empty())
            s_model = model;
    }
    return s_model;
}

std::string GetPlatformShortName()
{
    return "win";
}

void GetPlatformNames(std::string& platform, std::string& store)
{
    platform = "windows";
    store = "steam";
}

float GetProcessWorkingSetMegabytes(bool megabytes)
{
    std::ifstream file("/proc/self/statm");
    uint64_t total = 0;
    uint64_t resident = 0;
    if (!(file >> total >> resident))
        return 0.0f;
    // statm counts in pages: 25600 resident pages of 4096 bytes are 104857600 bytes, or 100
    // megabytes.
    const double bytes = static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE));
    return static_cast<float>(megabytes ? bytes / 1048576.0 : bytes);
}

bool GetProductVersion(int& major, int& minor, int& build, int& revision)
{
    major = PWAR_VERSION_MAJOR;
    minor = PWAR_VERSION_MINOR;
    build = PWAR_VERSION_BUILD;
    revision = 0;
    return true;
}

void SetThreadName(const char* name)
{
    char cut[16] = {};
    // strncpy writes no terminator when it cuts; the last byte stays zero from the initialisation.
    // Linux refuses a longer name outright instead of shortening it.
    std::strncpy(cut, name, sizeof(cut) - 1);
    pthread_setname_np(pthread_self(), cut);
}

bool IsNetworkConnected()
{
    if (const char* forced = std::getenv("PWAR_ONLINE");
        forced && (std::strcmp(forced, "1") == 0 || std::strcmp(forced, "0") == 0))
        return *forced == '1';
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0)
        return false;
    bool connected = false;
    for (const ifaddrs* it = interfaces; it && !connected; it = it->ifa_next)
    {
        // The list has an entry for each address, with other families among them, and the address
        // may be null.
        const bool hasAddress =
            it->ifa_addr && (it->ifa_addr->sa_family == AF_INET || it->ifa_addr->sa_family == AF_INET6);
        connected =
            hasAddress && (it->ifa_flags & IFF_UP) && (it->ifa_flags & IFF_RUNNING) && !(it->ifa_flags & IFF_LOOPBACK);
    }
    freeifaddrs(interfaces);
    return connected;
}

bool IsDebuggerAttached()
{
    std::ifstream file("/proc/self/status");
    // The kernel writes 0 here while no process traces this one.
    for (std::string line; std::getline(file, line);)
        if (line.starts_with("TracerPid:"))
            return std::atoi(line.c_str() + std::strlen("TracerPid:")) != 0;
    return false;
}

void ExitApplication()
{
    // Skips static destructors and atexit handlers.
    std::_Exit(1);
}
