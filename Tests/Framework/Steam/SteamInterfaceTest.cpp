/*
 * Plays whole Steam sessions with one or two players in one process: scores, achievements, lobbies
 * and names. Each player pairs a client with the game's interface, and nothing is answered until
 * frames are run for that player. Tests therefore make a request, run a batch of frames and look
 * at the result. When two players meet, the order of their frames matters, as one has to act
 * before the other can notice it.
 */
#include "Framework/Steam/SteamInterface.h"

#include "Framework/Utilities/GameTime.h"
#include "Tests/Support/SteamPlayers.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

struct SPlayer
{
    explicit SPlayer(uint32_t account) : steam(account) {}

    // Delivers the client's callbacks before the game's update, so that the update can work with
    // what they brought.
    void Frame()
    {
        steam->RunCallbacks();
        game.Update(SGameTime());
    }

    // Declared before game, which is built from its client pointer and is destroyed first.
    SSteamPlayer steam;
    CSteamInterface game{steam.client.get()};
};

// Turns each answer into one string, a row being "player:score#rank ". An answer without rows adds
// an empty string, so it still counts as an answer.
struct SScores : CAchievementScoreDelegate
{
    void OnScoresReceived(const std::vector<SScoreEntry>& scores) override
    {
        std::string text;
        for (const SScoreEntry& row : scores)
            text += row.playerId + ":" + std::to_string(row.score) + "#" + std::to_string(row.rank) + " ";
        lists.push_back(text);
        // Runs after the list is stored, so a request made from here finds its own answer behind
        // this one.
        if (onScores)
            onScores();
    }
    std::vector<std::string> lists;
    std::function<void()> onScores;
};

SScoreEntry Score(int64_t score, const std::string& board = "PWAR_Popped")
{
    SScoreEntry entry;
    entry.leaderboardName = board;
    entry.score = score;
    return entry;
}

// A request needs several frames until its answer is there; the default count leaves room for a
// few requests in a row.
void Frames(SPlayer& player, int count = 20)
{
    for (int i = 0; i < count; ++i)
        player.Frame();
}

} // namespace

TEST(SteamInterface, RanksTheBestScoresAndServesTheNewestRequestFirst)
{
    SPlayer one(1);
    for (uint32_t account : {2u, 3u})
    {
        SPlayer other(account);
        // 2^31 is one more than a signed 32-bit number holds. The list below shows it as
        // 2147483647, so it is capped and does not turn negative.
        other.game.ReportScore(Score(account == 2 ? int64_t{1} << 31 : 100));
        Frames(other);
        other.game.ReportScore(Score(20)); // the best stays
        Frames(other);
    }
    SScores scores;
    one.game.AddDelegate(&scores);
    EXPECT_EQ(one.game.GetLocalPlayerScore().playerId, "");
    one.game.ReportScore(Score(50));
    Frames(one);

    one.game.RequestScores("PWAR_Popped", 1, 100, false);
    one.Frame(); // the first is under way
    one.game.RequestScores("PWAR_Popped", 2, 2, false);
    one.game.RequestScores("no such board", 1, 100, false);
    scores.onScores = [&]
    {
        scores.onScores = nullptr;
        one.game.RequestScores("PWAR_Popped", 3, 3, false); // a request from within an answer is served too
    };
    Frames(one);
    // The request under way finishes first. Its answer asks for rank 3, which is now the newest
    // request and comes second; then follow the unknown board with no rows and at last the oldest
    // one waiting, rank 2.
    EXPECT_THAT(scores.lists, ElementsAre("2:2147483647#1 3:100#2 1:50#3 ", "1:50#3 ", "", "3:100#2 "));
    EXPECT_EQ(one.game.GetLocalPlayerScore().rank, 3);
}

TEST(SteamInterface, KeepsStatisticsAndAchievements)
{
    {
        SPlayer player(1);
        player.game.ReportAchievementProgress({"early", 100.0f, 3}); // before the statistics have come
        Frames(player);
        player.game.ReportAchievementProgress({"won", 100.0f, -1});
        player.game.ReportAchievementProgress({"half", 40.0f, 5});
        Frames(player);
    }
    // A second session of the same account: what it finds must have been stored by the first.
    SPlayer player(1);
    Frames(player);
    int32_t value = -1;
    EXPECT_TRUE(player.steam->GetStat("half_stat", value));
    EXPECT_EQ(value, 5);
    player.game.ShowAchievements();
    // "half" stays locked at 40 percent, though its value 5 was stored. "early" is missing because
    // a report made before the statistics have come is dropped.
    EXPECT_THAT(player.steam.questions, ElementsAre("1 unlocked\nwon"));
}

TEST(SteamInterface, TheHostLearnsWhoJoined)
{
    SPlayer host(1);
    SPlayer guest(2);
    // A value no answer contains, so a callback that comes too early would show.
    std::vector<std::string> partners = {"nobody asked"};
    int answers = 0;
    const auto callback = [&](const std::vector<std::string>& ids)
    {
        partners = ids;
        ++answers;
    };

    host.game.HostGame("", callback);
    Frames(host);
    // Hosting alone gives no answer; the callback waits for somebody to join.
    EXPECT_EQ(answers, 0);
    ASSERT_EQ(host.steam.questions.size(), 1u); // whom to invite
    guest.game.JoinSteamLobby(1);
    // The guest's frames come first, so that he is in the lobby when the host's frames look for
    // members.
    Frames(guest);
    Frames(host);
    EXPECT_THAT(partners, ElementsAre("steam_2"));
    EXPECT_EQ(answers, 1);
    // Entering a lobby counts as an invite from its host. TakeNewInvite reports it once, while the
    // list of pending invites still holds it.
    ASSERT_TRUE(guest.game.TakeNewInvite());
    EXPECT_EQ(guest.game.GetPendingInvites().back().gameId, "steam_1");
    EXPECT_FALSE(guest.game.TakeNewInvite());
    EXPECT_FALSE(host.game.TakeNewInvite()); // he has entered his own lobby

    // The friend accepts in his client; the host hosts again from within the answer.
    guest.steam.choice = 0;
    host.game.HostGameForPlayers("", {"steam_2", "steam_7"},
                                 [&](const std::vector<std::string>& ids)
                                 {
                                     callback(ids);
                                     host.game.HostGame("", callback);
                                 });
    Frames(host);
    EXPECT_THAT(partners, ElementsAre("steam_2", "steam_7"));

    // Nobody waits for a lobby that is still being made: it goes at once, and nobody is invited.
    host.game.HostGameForPlayers("", {"steam_2"}, callback);
    host.game.Cancel();
    // Reset after the cancel, so the count covers only what the frames below bring.
    answers = 0;
    Frames(host);
    EXPECT_EQ(answers, 0);
    EXPECT_THAT(host.steam->LobbyMembers(2), IsEmpty());
}

TEST(SteamInterface, WhoHostsAgainAtOnceHasOneLobby)
{
    SPlayer host(1);
    SPlayer guest(2);
    std::vector<std::string> partners;
    const auto callback = [&](const std::vector<std::string>& ids) { partners = ids; };
    host.game.HostGameForPlayers("", {"steam_7"}, callback);
    // No frame has run yet, so the first lobby is still being made when it is given up and the
    // second is asked for.
    host.game.Cancel();
    host.game.HostGame("", callback);
    Frames(host);
    // Only the second hosting asks whom to invite, as the first one named its players.
    EXPECT_EQ(host.steam.questions.size(), 1u); // whom to invite
    // Lobby 1 belongs to the cancelled game and must be left again; the guest finds the host in
    // lobby 2.
    EXPECT_THAT(host.steam->LobbyMembers(1), IsEmpty());
    guest.game.JoinSteamLobby(2);
    Frames(guest);
    Frames(host);
    EXPECT_THAT(partners, ElementsAre("steam_2"));
}

TEST(SteamInterface, PlayersByTheIdsOfTheirGames)
{
    SPlayer one(1);
    SPlayer two(2);
    EXPECT_EQ(one.game.GetGameId(), "steam_1");
    const auto nameOf = [&](const std::string& id)
    {
        // The id comes back unchanged even when it names nobody; only the name stays empty then.
        const SPrivateGameInfo info = one.game.MakeGameInfo(id);
        EXPECT_EQ(info.gameId, id);
        EXPECT_EQ(info.kind, 4);
        return info.playerName;
    };
    EXPECT_EQ(nameOf("steam_2"), "Player 2");
    // An id is "steam_" and an account number with nothing behind it. 99999999999 is above
    // 4294967295, the largest 32-bit number, and must not wrap round to some other account; the
    // last two are shorter than the prefix.
    for (const char* stranger : {"steam_7", "steam_2x", "steam_99999999999", "steam_", "qz_ABCKLM", "s", ""})
        EXPECT_EQ(nameOf(stranger), "") << stranger;
    for (const char* nobody : {"", "0", "2x"}) // the caller shows his own picture then
        EXPECT_EQ(one.game.CreateAvatarSprite(nobody, 92, nullptr), nullptr) << nobody;
}

TEST(SteamInterface, IsIdleWithoutTheClient)
{
    CSteamInterface game(nullptr);
    SScores scores;
    game.AddDelegate(&scores);
    game.RequestScores("PWAR_Popped", 1, 10, false);
    game.ReportAchievementProgress({"won", 100.0f, 1});
    game.Update(SGameTime());
    game.JoinSteamLobby(5);
    std::vector<std::string> partners = {"x"};
    // Without a client no lobby can come, so the callback is called at once with an empty list.
    // Starting with "x" proves that it was called, since no update follows.
    game.HostGame("", [&](const std::vector<std::string>& ids) { partners = ids; });
    EXPECT_THAT(partners, IsEmpty());
    EXPECT_THAT(scores.lists, IsEmpty());
    EXPECT_EQ(game.GetLocalPlayer().id, "");
    EXPECT_EQ(game.CreateAvatarSprite("1", 92, nullptr), nullptr);
}
