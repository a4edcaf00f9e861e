#pragma once

#include "Framework/Networking/PrivateGameInterface.h"
#include "Framework/Steam/AchievementScoreInterface.h"
#include "Framework/Utilities/DelegateList.h"

#include <map>
#include <memory>

class SteamClient;
struct SSpriteInfo;
struct SteamScore;

// What the engine has from the Steam client of Platform/steam_client.h. The game sees it through two interfaces that
// don't name the service: CAchievementScoreInterface, and CCloudSaveSystem for the saved profile.

// Achievements, statistics, leaderboards and private co-op games over the Steam client.
class CSteamInterface : public CAchievementScoreInterface, public CPrivateGameInterface
{
public:
    // The client must live longer. Null: it isn't running, and every operation is idle.
    explicit CSteamInterface(SteamClient* steam);
    ~CSteamInterface() override;

    void SetApplication(CApp* app) override { m_app = app; }
    void Update(const SGameTime& time) override;

    void AddDelegate(CAchievementScoreDelegate* delegate) override { m_delegates.Add(delegate); }
    void RemoveDelegate(CAchievementScoreDelegate* delegate) override { m_delegates.Remove(delegate); }
    void NotifyDelegates() override;

    bool IsOnline() override;
    bool IsReady() override;
    SPlayerInfo GetLocalPlayer() override;
    SPlayerInfo FindFriend(const std::string& id) override;
    std::string GetPlatformIconName() override { return "steam_icon_mid"; }

    // Lost until the player's statistics have arrived.
    void ReportAchievementProgress(const SAchievementProgress& progress) override;
    // One request is carried out at a time, the newest first.
    void RequestScores(const std::string& leaderboardName, int32_t firstRank, int32_t lastRank,
                       bool friendsOnly) override;
    void ReportScore(const SScoreEntry& entry) override;
    SScoreEntry GetLocalPlayerScore() override { return m_localScore; }

    bool HasFriendScores() override { return true; }
    bool HasPlatformOverlay() override { return true; }
    bool HasPlatformLeaderboards() override { return true; }
    void ShowAchievements() override;
    void ShowCommunity() override;

    // Answers once a friend has entered the lobby.
    void HostGame(const std::string& message, HostCallback callback) override;
    // Answers as soon as the players are invited.
    void HostGameForPlayers(const std::string& message, const std::vector<std::string>& playerIds,
                            HostCallback callback) override;
    bool IsAvailable() override { return IsReady(); }
    void Cancel() override;
    void ClosePanel() override {}
    std::string GetGameId() override;
    SPrivateGameInfo MakeGameInfo(const std::string& gameId) override;
    std::string GetPlayerName() override;
    std::string GetInviteCode() override;
    CSprite* CreateAvatarSprite(const std::string& playerId, uint32_t size, CTextureManager* textureManager) override;

    // For a lobby named on the command line.
    void JoinSteamLobby(uint64_t lobby);

private:
    struct LeaderboardOperation
    {
        std::string leaderboardName;
        bool upload = false;
        int32_t firstRank = 0;
        int32_t lastRank = 0;
        bool friendsOnly = false;
        int32_t score = 0;
    };

    void OnUserStatsReceive(bool ok);
    void StartLeaderboardOperation();
    void OnLeaderboardFound(uint64_t leaderboard);
    void OnScoresDownloaded(const std::vector<SteamScore>& rows);
    void NotifyScores(const std::vector<SScoreEntry>& scores);

    void CreateLobby(HostCallback callback, std::vector<uint64_t> invitees);
    void LeaveHostedLobby();
    void AnswerHost(const std::vector<std::string>& gameIds);
    void OnLobbyCreated(bool ok, uint64_t lobby);
    void OnMemberEntered(uint64_t lobby, uint64_t member);
    void OnJoinRequested(uint64_t lobby);
    void OnLobbyEntered(uint64_t lobby);

    SteamClient* m_steam;
    CApp* m_app = nullptr;
    CDelegateList<CAchievementScoreDelegate> m_delegates;

    bool m_statsRequested = false;
    bool m_statsReceived = false;
    bool m_statsDirty = false; // set, but not stored yet

    std::vector<LeaderboardOperation> m_pendingLeaderboardOps;
    std::shared_ptr<LeaderboardOperation> m_currentLeaderboardOp; // answers are dropped once it is gone
    std::map<std::string, uint64_t> m_leaderboardHandles;
    SScoreEntry m_localScore;

    uint64_t m_hostedLobbyId = 0;
    int m_lobbiesAsked = 0; // and not answered yet: only the last one counts
    uint64_t m_joinLobbyId = 0;
    bool m_joinFromCommandLine = false;
    HostCallback m_hostCallback;
    std::vector<uint64_t> m_invitees;

    std::map<uint32_t, std::unique_ptr<SSpriteInfo>> m_avatarSprites; // by account
};
