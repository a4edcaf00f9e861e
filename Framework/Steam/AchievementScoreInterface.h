#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

class CApp;
class CAchievementScoreInterface;
class CBaseFileIO;
class CSprite;
class CTextureManager;
struct SGameTime;

// One row of a leaderboard.
struct SScoreEntry
{
    std::string leaderboardName;
    int64_t score = 0;
    std::string playerName;
    std::string playerId; // the account number, in decimal
    int32_t rank = 0;     // 1 is the best
    bool isFriend = false;
};

struct SPlayerInfo
{
    std::string id;
    std::string alias;
    std::string displayName;
    bool valid = false; // the player was found
};

struct SAchievementProgress
{
    std::string achievementId;
    float percentComplete = 0.0f; // 100 unlocks it
    int32_t statValue = -1;       // below 0: no statistic goes with the report
};

// What an achievement's card shows; the texts are localised.
struct SAchievementInfo
{
    std::string id;
    std::string title;
    std::string descriptionUnachieved;
    std::string descriptionAchieved;
    bool replayable = false;
};

// A challenge that a friend sent: to reach an achievement or to beat a score.
struct SChallengeInfo
{
    std::string achievementId;
    std::string challengerName;
    std::string challengerId;
    uint64_t score = 0;
    bool isAchievement = false;
};

struct SAvatarTexture
{
    std::string name;
    bool changed = false; // whoever loads it again clears this
};

// Screens that show achievements or scores add themselves to the interface when they open, and remove themselves when
// they close.
class CAchievementScoreDelegate
{
public:
    virtual ~CAchievementScoreDelegate() = default;

    virtual void OnLoggedIn() {}
    virtual void OnLoginFailed(int32_t /*error*/) {}
    virtual void OnFriendsForScoreChallenge(const std::vector<std::string>& /*friendIds*/, const SScoreEntry&) {}
    virtual void OnFriendsForAchievementChallenge(const std::vector<std::string>& /*friendIds*/,
                                                  const std::string& /*achievementId*/, int32_t /*value*/,
                                                  int32_t /*index*/)
    {
    }
    virtual void OnRequestFailed() {}
    // For services that tell of challenges as they come and go. The texts are ready to be shown.
    virtual void OnScoreChallengeReceived(uint64_t /*score*/, const std::string& /*challenger*/,
                                          const std::string& /*leaderboard*/, const std::string& /*message*/)
    {
    }
    virtual void OnAchievementChallengeReceived(const std::string& /*challenger*/, const std::string& /*achievement*/,
                                                const std::string& /*description*/, const std::string& /*message*/)
    {
    }
    virtual void OnScoreChallengeCompleted(uint64_t /*score*/, const std::string& /*player*/,
                                           const std::string& /*leaderboard*/)
    {
    }
    virtual void OnAchievementChallengeCompleted(const std::string& /*player*/, const std::string& /*achievement*/,
                                                 const std::string& /*description*/)
    {
    }
    virtual void OnChallengeSent() {}
    virtual void OnChallengesChanged() {}
    virtual void OnScoresReceived(const std::vector<SScoreEntry>&) {}
};

// The player's achievements, statistics and scores, whatever service keeps them. What a service doesn't have keeps
// these defaults, which do nothing. Main thread only.
class CAchievementScoreInterface
{
public:
    virtual ~CAchievementScoreInterface() = default;

    virtual void Init() {}
    virtual void SetApplication(CApp*) {}
    virtual void OnSuspend() {}
    virtual void OnResume() {}
    virtual void Update(const SGameTime&) {}

    // For services that fetch in the background: screens call UpdateService every frame until it is up to date.
    virtual void RequestUpdates() {}
    virtual void UpdateService() {}
    virtual bool IsUpToDate() { return true; }

    virtual void AddDelegate(CAchievementScoreDelegate*) {}
    virtual void RemoveDelegate(CAchievementScoreDelegate*) {}
    virtual void NotifyDelegates() {} // tells them whether the player is signed in

    virtual bool IsOnline() { return false; }
    virtual bool IsReady() { return false; } // signed in
    virtual SPlayerInfo GetLocalPlayer() { return {}; }
    virtual SPlayerInfo FindFriend(const std::string& /*id*/) { return {}; }
    virtual std::string GetPlatformIconName() { return {}; }

    // The sprite is the caller's.
    virtual CSprite* GetAvatarSprite(const std::string& /*id*/, CTextureManager*, CBaseFileIO*, int32_t /*size*/)
    {
        return nullptr;
    }
    virtual void TouchAvatarTexture(const std::string& /*textureName*/) {}
    virtual std::span<SAvatarTexture> GetAvatarTextures() { return {}; }

    virtual void ShowAchievement(const SAchievementProgress&) {}
    virtual void ReportAchievementProgress(const SAchievementProgress&) {}
    virtual SAchievementInfo GetAchievementInfo(const std::string& /*achievementId*/) { return {}; }

    // The rows go to every delegate's OnScoresReceived; both ranks are included.
    virtual void RequestScores(const std::string& /*leaderboardName*/, int32_t /*firstRank*/, int32_t /*lastRank*/,
                               bool /*friendsOnly*/)
    {
    }
    virtual void ReportScore(const SScoreEntry&) {}
    virtual SScoreEntry GetLocalPlayerScore() { return {}; } // as last seen among downloaded rows

    virtual bool HasFriendScores() { return false; }
    virtual bool HasPlatformOverlay() { return false; }
    virtual bool HasPlatformLeaderboards() { return false; }
    virtual void ShowAchievements() {} // the service's own pages, over the game
    virtual void ShowCommunity() {}

    virtual bool HasReceivedChallenges() { return false; }
    virtual bool HasIssuedChallenges() { return false; }
    virtual std::vector<SChallengeInfo> GetReceivedChallenges() { return {}; }
    virtual void IssueChallenge(const SScoreEntry&) {}
    virtual void ShareScore(const SScoreEntry&) {}
    virtual void ChallengeFriendsWithScore(const std::vector<std::string>& /*friendIds*/, const SScoreEntry&,
                                           const std::string& /*message*/)
    {
    }
    virtual void ChallengeFriendsWithAchievement(const std::vector<std::string>& /*friendIds*/,
                                                 const std::string& /*achievementId*/, const std::string& /*message*/)
    {
    }
};
