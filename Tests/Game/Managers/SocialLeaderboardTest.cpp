#include "Game/Managers/SocialLeaderboard.h"

#include "Tests/Support/OnlineFixture.h"

using SocialLeaderboard = COnlineTest;

TEST_F(SocialLeaderboard, KeepsEachPlayersBestScoreOfEachMap)
{
    const struct
    {
        const char* key;
        const char* answer;
        const char* table; // of the map "m" afterwards
    } c_cases[] = {
        {"postscore", R"({"score": 5, "fbid": "a", "map": "m"})", ""},
        {"getscores", R"({"score": 5, "fbid": "a", "map": "m"})", ""},
        {"getscore", R"({"score": 5, "fbid": "", "map": "m"})", ""},
        {"getscore", "", ""},
        {"getscore", "[1", ""},
        {"getscore", R"({"score": 999, "fbid": "b", "map": "m"})", "b999/0 "},
        {"getscore", R"({"score": "many", "fbid": "b", "map": "m"})", "b999/0 "},
        {"x getMapsScores?page=2", R"({"results": {"m": {"b": 1000, "a": 7}, "n": {"c": 1}}})", "b1000/1 a7/0 "},
        {"getMapsScores", R"({"results": {"m": {"a": 8, "b": 1.5, "c": 3}}})", "b1000/1 a8/0 "}};
    CSocialLeaderboard board;
    for (const auto& [key, answer, table] : c_cases)
    {
        service.Answer("/social", 200, answer);
        ++board.pending;
        SendHttpRequest(service.GetUrl() + "/social", {}, "", key, HTTP_GET, &board, 0, 0, 0, 0);
        WaitUntil([&] { return board.pending == 0; });
        board.ResetGameScores();
        std::string scores;
        for (const SSocialScore& entry : board.GetScores("m"))
            scores += entry.playerId + std::to_string(entry.score) + "/" + std::to_string(entry.scoreThousands) + " ";
        EXPECT_EQ(scores, table) << key << " " << answer;
    }
}
