/*
 * Keeps the one player service client of the process, which InitSteam sets up from the environment
 * and Steam hands out. Until InitSteam succeeds, and again after ShutdownSteam, Steam gives null,
 * and IsSteamRunning and IsSteamOverlayEnabled give false. InitSteam changes nothing while a
 * client exists.
 */
#include "Platform/steam_client.h"

#include "Platform/files.h"
#include "Platform/local_steam_client.h"

#include <cstdlib>
#include <cstring>

namespace
{

std::unique_ptr<SteamClient> s_client;
std::string s_unusableFolder;
bool s_taken = false;

std::string ReadSetting(const char* name)
{
    const char* value = std::getenv(name);
    return value ? value : "";
}

} // namespace

SteamClient* Steam()
{
    return s_client.get();
}

bool InitSteam(bool joinsAnother)
{
    if (!s_client && ReadSetting("PWAR_STEAM") != "off")
    {
        LocalSteamOptions options;
        options.home = ReadSetting("PWAR_STEAM_HOME");
        if (options.home.empty())
            options.home = LocalDataFolder() + "/steam";
        // atoi gives 0 for an empty text or one without a number, so these, like a negative
        // number, count as nobody named.
        if (const int account = std::atoi(ReadSetting("PWAR_STEAM_ACCOUNT").c_str()); account > 0)
        {
            options.account = static_cast<uint32_t>(account);
        }
        else if (!joinsAnother)
        {
            // Another player's empty town would look like lost progress.
            options.orAnother = false;
            options.patience = 10.0; // a slow disk can take that long to save
        }
        s_client = LocalSteamClient::Start(options, &s_taken);
        s_unusableFolder = s_client || s_taken ? std::string() : options.home;
    }
    return IsSteamRunning();
}

bool IsSteamPlayerTaken()
{
    return s_taken;
}

const std::string& GetUnusableSteamFolder()
{
    return s_unusableFolder;
}

bool IsSteamRunning()
{
    return s_client != nullptr;
}

bool IsSteamOverlayEnabled()
{
    return s_client && s_client->OverlayEnabled();
}

bool ShutdownSteam()
{
    const bool wasRunning = IsSteamRunning();
    // Destroying the client leaves its lobbies and gives up the account, so InitSteam can sign in
    // anew.
    s_client.reset();
    return wasRunning;
}
