#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

// What the game asks of the platform's player service: who is playing, friends, achievements, leaderboards, lobbies,
// cloud files and purchases. Main thread only.

using SteamId = uint64_t;

constexpr uint32_t SteamAccount(SteamId id)
{
    return static_cast<uint32_t>(id);
}

// The id of a person; lobbies have ids of another kind.
constexpr SteamId SteamUser(uint32_t account)
{
    return 0x0110000100000000 | account;
}

struct SteamScore
{
    SteamId user = 0;
    int32_t score = 0;
    int32_t rank = 0; // 1 is the best
};

// Called by RunCallbacks, never from within a call to the client. An empty one is skipped.
struct SteamHandlers
{
    std::function<void(bool ok)> statsReceived;
    std::function<void(bool ok, SteamId lobby)> lobbyCreated;
    std::function<void(SteamId lobby)> lobbyEntered; // this player is in
    std::function<void(SteamId lobby, SteamId member)> memberEntered;
    std::function<void(SteamId lobby)> joinRequested; // the player accepted a friend's invitation
    std::function<void(uint64_t order, bool authorised)> purchaseAnswered;
};

class SteamClient
{
public:
    static constexpr int c_avatarSize = 184;

    virtual ~SteamClient() = default;

    SteamHandlers handlers;
    virtual void RunCallbacks() = 0; // once a frame

    virtual SteamId UserId() = 0;
    virtual bool LoggedOn() = 0;
    virtual std::string UserDataFolder() = 0;
    virtual std::string PersonaName(SteamId user) = 0;
    virtual std::vector<SteamId> Friends() = 0;
    // Pixels of 4 bytes, c_avatarSize in each direction; false when there is no picture yet.
    virtual bool Avatar(SteamId user, std::vector<uint8_t>& rgba) = 0;
    virtual uint32_t AppId() = 0;
    virtual std::string Country() = 0; // two letters
    virtual std::string GameLanguage() = 0;
    virtual int DlcCount() = 0;

    virtual bool OverlayEnabled() = 0;
    virtual void ShowOverlay(const std::string& page) = 0;
    virtual void ShowStorePage(uint32_t app) = 0;
    virtual void ShowInviteDialog(SteamId lobby) = 0;

    // Answered by handlers.statsReceived; until then there are no statistics.
    virtual bool RequestStats() = 0;
    virtual bool GetStat(const std::string& name, int32_t& value) = 0; // false: no such statistic
    virtual bool SetStat(const std::string& name, int32_t value) = 0;
    virtual bool SetAchievement(const std::string& name) = 0;
    virtual bool StoreStats() = 0;

    using Leaderboard = uint64_t; // 0: not found
    virtual void FindLeaderboard(const std::string& name, std::function<void(Leaderboard)> result) = 0;
    // Keeps the player's best score.
    virtual void UploadScore(Leaderboard board, int32_t score, std::function<void(bool ok)> result) = 0;
    // Ranks first to last, both included; of friends and the player alone, all of them.
    virtual void DownloadScores(Leaderboard board, int32_t first, int32_t last, bool friendsOnly,
                                std::function<void(bool ok, const std::vector<SteamScore>&)> result) = 0;

    virtual void CreateLobby(int maxMembers) = 0; // private; answered by handlers.lobbyCreated
    virtual void JoinLobby(SteamId lobby) = 0;    // answered by handlers.lobbyEntered
    virtual void LeaveLobby(SteamId lobby) = 0;
    virtual void InviteToLobby(SteamId lobby, SteamId user) = 0;
    virtual std::vector<SteamId> LobbyMembers(SteamId lobby) = 0;

    virtual bool CloudEnabled() = 0;
    virtual bool FileExists(const std::string& name) = 0;
    virtual size_t FileSize(const std::string& name) = 0;
    virtual size_t FileRead(const std::string& name, uint8_t* data, size_t size) = 0; // the bytes read
    virtual bool FileWrite(const std::string& name, const uint8_t* data, size_t size) = 0;

    virtual bool ControllerConnected() = 0;
    virtual bool DigitalAction(const std::string& name) = 0;
    virtual std::pair<float, float> AnalogAction(const std::string& name) = 0;
};

// Null while the client is not running; everybody who asks lives with that.
SteamClient* Steam();

// False: not running. Three environment variables have a say: PWAR_STEAM=off keeps it from running, PWAR_STEAM_ACCOUNT
// is the number of the player who signs in, and PWAR_STEAM_HOME the folder of all players. When the named player is
// playing already, the next free one signs in. Nobody named is player 1 and no other: a game that still runs as him has
// ten seconds to end. But who joins another's game also comes as the next free one, since his host may be player 1.
bool InitSteam(bool joinsAnother = false);
// Whether nobody could be signed in because player 1 is playing already.
bool IsSteamPlayerTaken();
// The folder of all players, when nobody could be signed in because it can't be used; else empty.
const std::string& GetUnusableSteamFolder();
bool IsSteamRunning();
bool IsSteamOverlayEnabled();
bool ShutdownSteam(); // whether it was running
