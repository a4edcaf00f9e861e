#pragma once

#include "Platform/dialogs.h"
#include "Platform/gamepad.h"
#include "Platform/steam_client.h"

#include <limits>
#include <map>
#include <memory>
#include <set>

class FileLock;

struct LocalSteamOptions
{
    std::string home;
    uint32_t account = 1;
    bool orAnother = true;     // when somebody else keeps that account, the lowest free one will do
    double patience = 2.0;     // seconds to wait for that account: the game that had it may still be closing
    double lookInterval = 0.1; // seconds between two looks at what other players did
    std::function<void(const std::string& text, const std::string& caption, const std::vector<std::string>& options,
                       std::function<void(int)> answer)>
        ask = AskChoice;
};

// The player service, played on this machine's disk. No two running copies of the game are the same player, and all
// players are friends, so that two windows can play together:
//
//     <home>/accounts/2/lock             held while player 2 plays
//                       userdata/        configuration and saves
//                       remote/          cloud files
//                       stats.json       statistics and achievements
//                       inbox/*.json     what others send: {"lobby": 3, "from": 1} invites to a game,
//                                        {"order": "17", "item": "Gold"} has the player confirm a purchase
//            leaderboards/<name>.json    the best score of each account
//            lobbies/<id>.json           who is in
//            lock                        held while something shared is changed
//
// A message must appear whole: write it under another name and rename it.
class LocalSteamClient : public SteamClient
{
public:
    // Null when the folder cannot be used, or when the account is taken and no other will do: then taken is set.
    static std::unique_ptr<LocalSteamClient> Start(LocalSteamOptions options, bool* taken = nullptr);
    ~LocalSteamClient() override;

    void RunCallbacks() override;

    SteamId UserId() override { return SteamUser(m_account); }
    bool LoggedOn() override { return true; }
    std::string UserDataFolder() override { return AccountFolder(m_account) + "/userdata"; }
    std::string PersonaName(SteamId user) override;
    std::vector<SteamId> Friends() override;
    bool Avatar(SteamId user, std::vector<uint8_t>& rgba) override;
    uint32_t AppId() override { return 1; }
    std::string Country() override;
    std::string GameLanguage() override;
    int DlcCount() override { return std::numeric_limits<int>::max(); } // its store has a page for whatever is asked

    bool OverlayEnabled() override { return true; }
    void ShowOverlay(const std::string& page) override;
    void ShowStorePage(uint32_t app) override;
    void ShowInviteDialog(SteamId lobby) override;

    bool RequestStats() override;
    bool GetStat(const std::string& name, int32_t& value) override;
    bool SetStat(const std::string& name, int32_t value) override;
    bool SetAchievement(const std::string& name) override;
    bool StoreStats() override;

    void FindLeaderboard(const std::string& name, std::function<void(Leaderboard)> result) override;
    void UploadScore(Leaderboard board, int32_t score, std::function<void(bool)> result) override;
    void DownloadScores(Leaderboard board, int32_t first, int32_t last, bool friendsOnly,
                        std::function<void(bool, const std::vector<SteamScore>&)> result) override;

    void CreateLobby(int maxMembers) override;
    void JoinLobby(SteamId lobby) override;
    void LeaveLobby(SteamId lobby) override;
    void InviteToLobby(SteamId lobby, SteamId user) override;
    std::vector<SteamId> LobbyMembers(SteamId lobby) override;

    bool CloudEnabled() override { return true; }
    bool FileExists(const std::string& name) override;
    size_t FileSize(const std::string& name) override;
    size_t FileRead(const std::string& name, uint8_t* data, size_t size) override;
    bool FileWrite(const std::string& name, const uint8_t* data, size_t size) override;

    bool ControllerConnected() override;
    bool DigitalAction(const std::string& name) override;
    std::pair<float, float> AnalogAction(const std::string& name) override;

private:
    struct Lobby
    {
        int maxMembers = 0;
        std::vector<uint32_t> members; // accounts, in the order they came
    };

    explicit LocalSteamClient(LocalSteamOptions options);
    bool ClaimAccount();
    bool TryAccount(uint32_t account, double patience);

    std::string AccountFolder(uint32_t account) const;
    std::string RemotePath(const std::string& name) const;
    std::string LobbyPath(SteamId lobby) const;
    std::string LeaderboardPath(Leaderboard board) const;
    bool IsOnline(uint32_t account) const;

    void Answer(std::function<void()> answer) { m_answers.push_back(std::move(answer)); }
    void Ask(const std::string& text, const std::string& caption, const std::vector<std::string>& options,
             std::function<void(int)> answer);
    void ReadInbox();
    void WelcomeMembers();

    Lobby ReadLobby(SteamId lobby) const; // without those who are gone
    bool WriteLobby(SteamId id, const Lobby& lobby);
    std::vector<SteamId> ListLobbies() const;

    LocalSteamOptions m_options;
    std::shared_ptr<bool> m_alive = std::make_shared<bool>(true); // a question may still be open when this is gone
    uint32_t m_account = 0;
    std::unique_ptr<FileLock> m_accountLock;
    std::vector<std::function<void()>> m_answers; // handed out by RunCallbacks
    double m_nextLook = 0.0;

    std::map<std::string, int32_t> m_stats;
    std::set<std::string> m_achievements;
    std::map<SteamId, std::vector<uint32_t>> m_lobbies; // those this player is in, with the members last seen
    PadState m_pad;
};
