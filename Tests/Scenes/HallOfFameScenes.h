#pragma once

#include "Framework/Steam/SteamInterface.h"
#include "Tests/Scenes/ShopScenes.h"

#include <filesystem>

class LocalSteamClient;

// The real service, and on top of it what some other platform would have: friends who challenge each other.
class CChallengingService : public CSteamInterface
{
public:
    using CSteamInterface::CSteamInterface;

    void AddDelegate(CAchievementScoreDelegate* delegate) override;
    void RemoveDelegate(CAchievementScoreDelegate* delegate) override;
    SPlayerInfo FindFriend(const std::string& id) override;
    SAchievementInfo GetAchievementInfo(const std::string& id) override { return {id, "Hats Off", "", ""}; }
    bool HasReceivedChallenges() override { return hasChallenges; }
    bool HasIssuedChallenges() override { return hasChallenges; }
    std::vector<SChallengeInfo> GetReceivedChallenges() override;
    void IssueChallenge(const SScoreEntry& entry) override;
    void ChallengeFriendsWithScore(const std::vector<std::string>& friendIds, const SScoreEntry& entry,
                                   const std::string& message) override;

    bool hasChallenges = false;
    std::vector<std::string> sent; // "<board> <score> to <id> <id>"

private:
    CDelegateList<CAchievementScoreDelegate> m_listeners;
};

// A lawn, and a platform on which 130 players have popped Plimbs. This player is the fourth.
class CHallOfFameScene : public CShopScene
{
public:
    CHallOfFameScene(bool withChallenges, Start start);
    ~CHallOfFameScene() override;
    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;

    CChallengingService& GetService() { return *m_service; }

private:
    std::filesystem::path m_home;
    std::unique_ptr<LocalSteamClient> m_client;
    std::unique_ptr<CChallengingService> m_service;
};
