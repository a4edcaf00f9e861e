#include "Tests/Scenes/HallOfFameScenes.h"

#include "Game/Managers/AchievementList.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Screens/Generic/Menu/HallOfFame/ChallengeReceivedScreens.h"
#include "Game/Screens/Screens.h"
#include "Platform/local_steam_client.h"
#include "Tests/Scenes/Scene.h"

#include <cstdlib>
#include <fstream>

namespace
{

// Sets progress at 100, just below it and far below it, so that 99.9 can be seen next to an
// achievement that is complete.
void OpenHallOfFame(CShopScene& scene, CGameSystemPointers& systems)
{
    systems.profile->TotalPlimbsPopped = 1'300'000;
    systems.profile->AchievementProgress = {{"PWAR_VUVAAssassin", 100.0f},
                                            {"PWAR_BUVABrawler", 99.9f},
                                            {"PWAR_ZUVAinator", 42.7f},
                                            {"PWAR_MonkeyLaneOlympian", 100.0f}};
    scene.OpenShop("HallOfFameScreen");
}

// Takes the achievements from the game's own list, so a new one there is covered without a change
// here. The help is marked as viewed before the screen opens.
void OpenFullHallOfFame(CShopScene& scene, CGameSystemPointers& systems)
{
    for (const SListedAchievement& achievement : ReadAchievementList(systems))
        systems.profile->AchievementProgress[std::string(GetAchievementFlag(achievement.type))] = 100.0f;
    systems.profile->MarkScreenHelpViewed("HallOfFameScreen");
    scene.OpenShop("HallOfFameScreen");
}

void ReceiveAchievementChallenge(CShopScene& scene, CGameSystemPointers& systems)
{
    SChallengeAchievementReceivedData data;
    data.challenger = "Auntie Fig";
    data.achievement = "Hats Off";
    data.description = "Pop 250,000 Tin Hats.";
    data.message = "Can you earn this achievement too?";
    scene.AddChild(GetScreen("ChallengeAchievementReceivedScreen", &systems), &data, 0, -1.0f);
}

void ReceiveScoreChallenge(CShopScene& scene, CGameSystemPointers& systems)
{
    SChallengeScoreReceivedData data;
    data.challenger = "Auntie Fig";
    data.score = 1234567;
    data.leaderboard = "Plimbs popped";
    data.message = "Can you beat my score?";
    scene.AddChild(GetScreen("ChallengeScoreReceivedScreen", &systems), &data, 0, -1.0f);
}

// The two arguments are copied into the returned function, so it can be called at any later time,
// and each call makes a fresh scene with its own folder.
CSceneEntry::Create FameSceneOf(bool withChallenges, CShopScene::Start start)
{
    return [=] { return std::make_unique<CHallOfFameScene>(withChallenges, start); };
}

const CSceneEntry s_fameScenes[] = {
    {"HallOfFame", "A first visit, and a leaderboard of 130 players", FameSceneOf(false, OpenHallOfFame)},
    {"FullHallOfFame", "Every achievement earned", FameSceneOf(false, OpenFullHallOfFame)},
    {"Challenges", "The hall of fame on a platform that has challenges", FameSceneOf(true, OpenHallOfFame)},
    {"AchievementChallenge", "A challenge to earn an achievement", FameSceneOf(true, ReceiveAchievementChallenge)},
    {"ScoreChallenge", "A challenge to beat a score", FameSceneOf(true, ReceiveScoreChallenge)}};

} // namespace

void CChallengingService::AddDelegate(CAchievementScoreDelegate* delegate)
{
    CSteamInterface::AddDelegate(delegate);
    // The second list is needed because IssueChallenge notifies the listeners itself. Both lists
    // must change together, or a removed delegate would still be called from here.
    m_listeners.Add(delegate);
}

void CChallengingService::RemoveDelegate(CAchievementScoreDelegate* delegate)
{
    CSteamInterface::RemoveDelegate(delegate);
    m_listeners.Remove(delegate);
}

SPlayerInfo CChallengingService::FindFriend(const std::string& id)
{
    // The friend "stranger" has an empty name, to show how the screens cope with one; all others
    // are called by their id.
    return {id, "", id == "stranger" ? "" : id, true};
}

std::vector<SChallengeInfo> CChallengingService::GetReceivedChallenges()
{
    // One challenge of each kind: the first has an achievement's id and no score, the second a
    // score and an empty id.
    return {{"PWAR_Steeley", "Auntie Fig", "Fig", 0, true}, {"", "Plum of the Upper Orchard", "Plum", 1234567, false}};
}

void CChallengingService::IssueChallenge(const SScoreEntry& entry)
{
    const std::vector<std::string> friends = {"Fig",    "stranger", "Plum",  "Quince", "Sloe",
                                              "Medlar", "Damson",   "Hazel", "Olive",  "Rowan"};
    // Answers at once, within the call, so listeners must be ready for the reply before
    // IssueChallenge returns.
    m_listeners.Notify([&](CAchievementScoreDelegate& delegate)
                       { delegate.OnFriendsForScoreChallenge(friends, entry); });
}

void CChallengingService::ChallengeFriendsWithScore(const std::vector<std::string>& friendIds, const SScoreEntry& entry,
                                                    const std::string&)
{
    // The entry is added first and the ids are appended to it in place. The message is not
    // recorded, and with no friends the entry ends in "to".
    sent.push_back(entry.leaderboardName + " " + std::to_string(entry.score) + " to");
    for (const std::string& id : friendIds)
        sent.back() += " " + id;
}

CHallOfFameScene::CHallOfFameScene(bool withChallenges, Start start) : CShopScene(false, std::move(start))
{
    std::string home = std::filesystem::temp_directory_path() / "hall_of_fame_XXXXXX";
    // mkdtemp replaces the six X's in the buffer itself, which is why it gets a writable string.
    // Each scene thus has a folder to itself.
    m_home = mkdtemp(home.data());
    std::filesystem::create_directory(m_home / "leaderboards");
    std::ofstream board(m_home / "leaderboards/PWAR_Popped.json");
    // Scores fall by 9721 from one account to the next: account 1 has 130 * 9721 = 1263730,
    // account 4 has 127 * 9721 = 1234567 and account 130 has 9721. Account 4, chosen below, is
    // therefore fourth.
    for (int account = 1; account <= 130; ++account)
        board << (account == 1 ? "{\"" : ", \"") << account << "\": " << (131 - account) * 9721;
    // The stream stays open until the constructor ends, so without the flush the client could
    // start on an incomplete file.
    board << "}" << std::flush;

    LocalSteamOptions options;
    options.home = m_home;
    options.account = 4;
    m_client = LocalSteamClient::Start(options);
    m_service = std::make_unique<CChallengingService>(m_client.get());
    m_service->hasChallenges = withChallenges;
}

CHallOfFameScene::~CHallOfFameScene()
{
    // With an error code remove_all reports a failure instead of throwing, which a destructor must
    // not let out.
    std::error_code ignored;
    std::filesystem::remove_all(m_home, ignored);
}

void CHallOfFameScene::Init(const IScreenData* data)
{
    CShopScene::Init(data);
    steamInterface = m_service.get();
}

void CHallOfFameScene::Process(const SGameTime& time)
{
    // Callbacks run first, so that what they deliver is there for the service's update in the same
    // frame.
    m_client->RunCallbacks();
    m_service->Update(time);
}
