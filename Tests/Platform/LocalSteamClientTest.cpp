#include "Platform/local_steam_client.h"

#include "Platform/files.h"
#include "Tests/Support/SteamPlayers.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(LocalSteamClient, ARunningCopyKeepsItsAccount)
{
    auto first = std::make_unique<SSteamPlayer>(1);
    SSteamPlayer second(1);
    SSteamPlayer third(1);
    EXPECT_EQ(third->UserId(), SteamUser(3));
    EXPECT_THAT(third->Friends(), ElementsAre(SteamUser(1), SteamUser(2)));
    EXPECT_NE(second->UserDataFolder(), third->UserDataFolder());

    const auto permissions = std::filesystem::status("steam").permissions();
    EXPECT_EQ(permissions, std::filesystem::perms::owner_all);

    first.reset();
    EXPECT_EQ(SSteamPlayer(1)->UserId(), SteamUser(1));
}

TEST(LocalSteamClient, ThePlaceOfWhoIsGoneComesFree)
{
    SSteamPlayer host(1);
    SteamId lobby = 0;
    std::vector<SteamId> arrived;
    host->handlers.lobbyCreated = [&](bool, SteamId id) { lobby = id; };
    host->handlers.memberEntered = [&](SteamId, SteamId member) { arrived.push_back(member); };
    host->CreateLobby(2);
    EXPECT_EQ(lobby, 0u); // never within the call
    host->RunCallbacks();

    auto guest = std::make_unique<SSteamPlayer>(2);
    SSteamPlayer late(3);
    (*guest)->JoinLobby(lobby);
    late->JoinLobby(lobby); // full
    EXPECT_THAT((*guest)->LobbyMembers(lobby), ElementsAre(SteamUser(1), SteamUser(2)));
    EXPECT_THAT(late->LobbyMembers(lobby), ElementsAre());

    // A killed game leaves the lobby's file as it was: only its lock is gone.
    const std::string file = "steam/lobbies/" + std::to_string(lobby) + ".json";
    std::filesystem::copy_file(file, "before");
    guest.reset();
    std::filesystem::copy_file("before", file, std::filesystem::copy_options::overwrite_existing);
    EXPECT_THAT(host->LobbyMembers(lobby), ElementsAre(SteamUser(1)));
    late->JoinLobby(lobby);
    host->RunCallbacks();
    EXPECT_THAT(arrived, ElementsAre(SteamUser(3)));
}

TEST(LocalSteamClient, AsksBeforeAnInvitationOrAPurchaseIsAccepted)
{
    SSteamPlayer host(1);
    SSteamPlayer guest(2);
    SteamId lobby = 0;
    SteamId joined = 0;
    host->handlers.lobbyCreated = [&](bool, SteamId id) { lobby = id; };
    guest->handlers.joinRequested = [&](SteamId id) { joined = id; };
    host->CreateLobby(2);
    host->RunCallbacks();
    host.choice = 0;
    host->ShowInviteDialog(lobby); // the first friend online
    guest->RunCallbacks();
    EXPECT_EQ(joined, 0u);
    guest.choice = 0;
    host->InviteToLobby(lobby, SteamUser(2));
    guest->RunCallbacks();
    EXPECT_EQ(joined, lobby);
    EXPECT_EQ(guest.questions.size(), 2u);

    std::vector<std::pair<uint64_t, bool>> answers;
    guest->handlers.purchaseAnswered = [&](uint64_t order, bool yes) { answers.emplace_back(order, yes); };
    const auto send = [&](const std::string& message)
    {
        ASSERT_TRUE(ReplaceFile("steam/accounts/2/inbox/message.json", message));
        guest->RunCallbacks();
        guest->RunCallbacks();
    };
    send(R"({"order": "17", "item": "Gold"})");
    guest.choice = 1;
    send(R"({"order": "18", "item": "Gold"})");
    for (const char* nonsense : {"", "[1]", R"({"order": "x", "item": 5, "lobby": -1})", R"({"lobby": 99, "from": 1})"})
        send(nonsense);
    EXPECT_THAT(answers, ElementsAre(std::pair(17u, true), std::pair(18u, false)));
    EXPECT_EQ(guest.questions.size(), 4u);
}

TEST(LocalSteamClient, StartsWithFoldersInPlaceOfItsFiles)
{
    std::filesystem::create_directories("steam/lobbies/5.json");
    std::filesystem::create_directories("steam/accounts/1/stats.json");
    SSteamPlayer player(1);
    EXPECT_EQ(player->UserId(), SteamUser(1));
    EXPECT_TRUE(player->RequestStats());
    EXPECT_TRUE(player->StoreStats());
    EXPECT_TRUE(std::filesystem::is_directory("steam/accounts/1/stats.json.refused"));
}

TEST(LocalSteamClient, KeepsEachFileThatItCannotRead)
{
    SSteamPlayer player(1);
    const std::string file = "steam/accounts/1/stats.json";
    for (const char* content : {R"({"achievements": ["FIRST_)", "[]", "{}"})
    {
        ASSERT_TRUE(ReplaceFile(file, content));
        EXPECT_TRUE(player->RequestStats());
        EXPECT_TRUE(player->StoreStats());
    }
    EXPECT_EQ(std::filesystem::file_size(file + ".refused"), 25u);
    EXPECT_EQ(std::filesystem::file_size(file + ".refused2"), 2u);
    EXPECT_FALSE(std::filesystem::exists(file + ".refused3"));
}

TEST(LocalSteamClient, WhoseLockCannotBeOpenedIsStillThatPlayer)
{
    std::filesystem::create_directories("steam/accounts/1/lock"); // a folder can't be opened as a file
    EXPECT_EQ(SSteamPlayer(1)->UserId(), SteamUser(1));
}
