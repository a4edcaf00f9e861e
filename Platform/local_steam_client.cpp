/*
 * Plays an online player service with files, so that several games running on one machine see each
 * other. Start signs a player in by taking the lock of an account folder, which is held for the
 * client's life and shows others who is online. Lobbies and leaderboards change under one shared
 * lock, while invitations are files put into another player's inbox. Answer queues what handlers
 * and result functions are to be told; RunCallbacks hands it out and looks at the inbox and
 * lobbies from time to time.
 */
#include "Platform/local_steam_client.h"

#include "Platform/clock.h"
#include "Platform/file_lock.h"
#include "Platform/files.h"
#include "Platform/system_info.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace
{

using Json = nlohmann::json;

constexpr uint32_t c_maxAccounts = 100;
constexpr float c_stickDeadZone = 0.12f;
// The id of a board is its place here plus one: PWAR_Popped is 1, and 0 stays free for not found.
// Files carry the names, not the ids, so a renamed board starts from another file.
constexpr std::array<const char*, 3> c_leaderboards = {"PWAR_Popped", "PWAR_zerididade", "PWAR_deflation"};

// No object for a missing, unreadable or damaged file.
Json ReadJson(const std::string& path)
{
    std::FILE* file = OpenRegularFile(path, "rb"); // a stream throws for a folder
    if (!file)
        return {};
    // With false as the last argument a syntax error does not throw but gives a discarded value,
    // which is no object either.
    Json value = Json::parse(file, nullptr, false);
    std::fclose(file);
    return value;
}

// An object in any case.
Json ReadObject(const std::string& path)
{
    Json value = ReadJson(path);
    return value.is_object() ? value : Json::object();
}

// For a file that is written again: whatever else lies there is put aside first, under a name of its own.
Json ReadObjectToReplace(const std::string& path)
{
    Json value = ReadJson(path);
    if (value.is_object())
        return value;
    // The first free name is taken: stats.json.refused, then stats.json.refused2,
    // stats.json.refused3. A missing file comes this way too, with nothing to rename.
    std::string copy = path + ".refused";
    for (int number = 2; IsPathTaken(copy) == true; ++number)
        copy = path + ".refused" + std::to_string(number);
    RenameFile(path, copy);
    return Json::object();
}

// Negative numbers, fractions and numbers in quotes count as absent: 3 gives 3, but -3, 3.5 and
// "3" give 0. Lobbies and accounts are numbered from 1, so 0 can mean none.
uint64_t NumberIn(const Json& object, const char* name)
{
    const auto found = object.find(name);
    return found != object.end() && found->is_number_unsigned() ? found->get<uint64_t>() : 0;
}

std::string TextIn(const Json& object, const char* name)
{
    const auto found = object.find(name);
    return found != object.end() && found->is_string() ? found->get<std::string>() : std::string();
}

// The number that a text starts with, or 0.
uint64_t NumberOf(const std::string& text)
{
    return std::strtoull(text.c_str(), nullptr, 10);
}

bool Contains(const std::vector<uint32_t>& accounts, uint32_t account)
{
    return std::ranges::find(accounts, account) != accounts.end();
}

} // namespace

// Accounts

LocalSteamClient::LocalSteamClient(LocalSteamOptions options) : m_options(std::move(options)) {}

LocalSteamClient::~LocalSteamClient()
{
    // LeaveLobby erases the entry from m_lobbies, which would break a loop over the map. The
    // account's lock is still held here, since members are destroyed after this body.
    while (!m_lobbies.empty())
        LeaveLobby(m_lobbies.begin()->first);
}

std::unique_ptr<LocalSteamClient> LocalSteamClient::Start(LocalSteamOptions options, bool* taken)
{
    std::unique_ptr<LocalSteamClient> client(new LocalSteamClient(std::move(options)));
    const std::string& home = client->m_options.home;
    std::error_code ignored;
    // Asked before MakeFolder, as afterwards the folder exists in either case. Only a folder made
    // here is closed to other users; an older one keeps its permissions.
    const bool isNew = !std::filesystem::exists(home, ignored);
    if (MakeFolder(home) && isNew)
        std::filesystem::permissions(home, std::filesystem::perms::owner_all, ignored);
    const bool usable = MakeFolder(home + "/lobbies") && MakeFolder(home + "/leaderboards");
    if (usable && client->ClaimAccount())
        return client;
    const bool isTaken = usable && !client->m_options.orAnother;
    if (taken)
        *taken = isTaken;
    if (!isTaken)
        std::fprintf(stderr, "No player can be signed in: %s cannot be used\n", home.c_str());
    return nullptr;
}

bool LocalSteamClient::TryAccount(uint32_t account, double patience)
{
    // On a disk that cannot be written the player still has his own saves, not those of a new one.
    const std::string folder = AccountFolder(account);
    MakeFolder(folder + "/inbox");
    MakeFolder(folder + "/remote");
    auto lock = std::make_unique<FileLock>(folder + "/lock");
    // The first try does not wait, so the message appears only when there is something to wait
    // for. The account and its lock are stored on success alone.
    if (!lock->Try())
    {
        if (patience > 0.0)
            std::fprintf(stderr, "Player %u is still playing: waiting for that game to end\n", account);
        if (!lock->Try(patience))
            return false;
    }
    m_account = account;
    m_accountLock = std::move(lock);
    return true;
}

bool LocalSteamClient::ClaimAccount()
{
    bool claimed = TryAccount(m_options.account, m_options.patience);
    // Starts from 1, so the lowest free number wins: when 2 is asked for and both 1 and 2 are
    // taken, player 3 signs in.
    for (uint32_t account = 1; !claimed && m_options.orAnother && account <= c_maxAccounts; ++account)
        claimed = TryAccount(account, 0.0);
    if (!claimed)
        return false;
    // What reached the player before, or a game that was killed, is over.
    for (const FolderEntry& message : ListFolder(AccountFolder(m_account) + "/inbox"))
        RemoveFile(AccountFolder(m_account) + "/inbox/" + message.name);
    // The account's lock is held by now, so a lobby that still names this player from a killed
    // game would count him as present. Rewriting the files also drops others who are gone.
    for (const SteamId lobby : ListLobbies())
        LeaveLobby(lobby);
    return true;
}

std::string LocalSteamClient::AccountFolder(uint32_t account) const
{
    return m_options.home + "/accounts/" + std::to_string(account);
}

// The held lock is the sign, so nothing has to be written when a player goes offline.
bool LocalSteamClient::IsOnline(uint32_t account) const
{
    return FileLock::IsHeld(AccountFolder(account) + "/lock");
}

std::string LocalSteamClient::PersonaName(SteamId user)
{
    return "Player " + std::to_string(SteamAccount(user));
}

std::vector<SteamId> LocalSteamClient::Friends()
{
    std::vector<SteamId> friends;
    for (const FolderEntry& entry : ListFolder(m_options.home + "/accounts"))
    {
        const uint32_t account = static_cast<uint32_t>(NumberOf(entry.name));
        if (account != 0 && account != m_account)
            friends.push_back(SteamUser(account));
    }
    std::ranges::sort(friends);
    return friends;
}

// A mirrored pattern of 8 x 8 squares in the account's own colour.
bool LocalSteamClient::Avatar(SteamId user, std::vector<uint8_t>& rgba)
{
    constexpr int c_squares = 8;
    // The multiplier makes neighbouring accounts look different. Bits 40 to 63 choose the ink,
    // each part between 40 and 199 and so darker than the paper; bits 0 to 31 say which squares
    // are inked.
    const uint64_t pattern = (SteamAccount(user) + 1) * 0x9e3779b97f4a7c15;
    const std::array<uint8_t, 4> paper = {244, 236, 216, 255};
    const std::array<uint8_t, 4> ink = {static_cast<uint8_t>(40 + (pattern >> 56) % 160),
                                        static_cast<uint8_t>(40 + (pattern >> 48) % 160),
                                        static_cast<uint8_t>(40 + (pattern >> 40) % 160), 255};
    rgba.clear();
    rgba.reserve(static_cast<size_t>(c_avatarSize * c_avatarSize) * 4);
    for (int y = 0; y < c_avatarSize; ++y)
    {
        const int row = y * c_squares / c_avatarSize;
        for (int x = 0; x < c_avatarSize; ++x)
        {
            const int column = x * c_squares / c_avatarSize;
            // Four bits serve a row, and the right half reads them backwards. The pixel x = 150, y
            // = 50 lies in column 6, row 2: bit 2 * 8 / 2 + min(6, 1) = 9, the same as for column
            // 1.
            const int bit = row * c_squares / 2 + std::min(column, c_squares - 1 - column);
            const auto& colour = (pattern >> bit & 1) != 0 ? ink : paper;
            rgba.insert(rgba.end(), colour.begin(), colour.end());
        }
    }
    return true;
}

std::string LocalSteamClient::Country()
{
    const std::string language = GetSystemLanguageCode();
    return language.size() == 5 ? language.substr(3) : "US";
}

std::string LocalSteamClient::GameLanguage()
{
    return GetSystemLanguageCode().substr(0, 2);
}

// Callbacks

void LocalSteamClient::RunCallbacks()
{
    DeliverChoices();
    if (const double now = GetHighResolutionTime(); now >= m_nextLook)
    {
        // Looking means reading folders and files, so it is done at most once per lookInterval,
        // not in every frame.
        m_nextLook = now + m_options.lookInterval;
        ReadInbox();
        WelcomeMembers();
    }
    // The queue is emptied before the first answer runs. An answer may call the client and queue
    // another, which would upset a loop over m_answers itself; now it waits for the next
    // RunCallbacks.
    for (const std::function<void()>& answer : std::exchange(m_answers, {}))
        answer();
}

void LocalSteamClient::Ask(const std::string& text, const std::string& caption, const std::vector<std::string>& options,
                           std::function<void(int)> answer)
{
    // The weak pointer expires with the client, so a late choice does nothing instead of using the
    // destroyed object that answer has captured.
    m_options.ask(text, caption, options,
                  [alive = std::weak_ptr(m_alive), answer = std::move(answer)](int choice)
                  {
                      if (!alive.expired())
                          answer(choice);
                  });
}

void LocalSteamClient::ReadInbox()
{
    const std::string inbox = AccountFolder(m_account) + "/inbox/";
    for (const FolderEntry& entry : ListFolder(inbox))
    {
        if (!entry.name.ends_with(".json"))
            continue;
        const Json message = ReadObject(inbox + entry.name);
        // Removed before the question is asked, or the next look would ask it again.
        RemoveFile(inbox + entry.name);
        const uint32_t sender = static_cast<uint32_t>(NumberIn(message, "from"));
        // An invitation counts only while its sender is in the lobby and online. A message without
        // a lobby gives id 0, which CreateLobby does not hand out, and so no members.
        if (const SteamId lobby = NumberIn(message, "lobby"); Contains(ReadLobby(lobby).members, sender))
        {
            Ask(PersonaName(sender) + " invites you to a game.", "Invitation", {"Join", "Not now"},
                [this, lobby](int choice)
                {
                    if (choice == 0 && handlers.joinRequested)
                        handlers.joinRequested(lobby);
                });
        }
        if (const uint64_t order = NumberOf(TextIn(message, "order")); order != 0)
        {
            Ask("Buy " + TextIn(message, "item") + "?", "Purchase", {"Buy", "Cancel"},
                [this, order](int choice)
                {
                    if (handlers.purchaseAnswered)
                        handlers.purchaseAnswered(order, choice == 0);
                });
        }
    }
}

void LocalSteamClient::WelcomeMembers()
{
    for (auto& [lobby, known] : m_lobbies)
    {
        std::vector<uint32_t> members = ReadLobby(lobby).members;
        for (const uint32_t member : members)
        {
            if (!Contains(known, member))
            {
                // Queued and not called here, because the handler may join or leave a lobby and so
                // change the map this loop runs over.
                Answer(
                    [this, lobby = lobby, member]
                    {
                        if (handlers.memberEntered)
                            handlers.memberEntered(lobby, SteamUser(member));
                    });
            }
        }
        if (members.size() < known.size())
        {
            // Who was killed has left, also when he starts again.
            FileLock lock(m_options.home + "/lock");
            lock.Wait();
            // Read again under the lock, as another game may have changed the file since the first
            // look. ReadLobby leaves out who is offline, so writing its result back strikes them
            // off.
            WriteLobby(lobby, ReadLobby(lobby));
        }
        known = std::move(members);
    }
}

// The overlay

void LocalSteamClient::ShowOverlay(const std::string& page)
{
    std::string text;
    if (page == "Achievements")
    {
        text = std::to_string(m_achievements.size()) + " unlocked";
        for (const std::string& achievement : m_achievements)
            text += "\n" + achievement;
    }
    else
    {
        text = PersonaName(UserId()) + ", that's you";
        for (const SteamId user : Friends())
            text += "\n" + PersonaName(user) + (IsOnline(SteamAccount(user)) ? " plays" : " is offline");
    }
    Ask(text, page, {"Close"}, [](int) {});
}

void LocalSteamClient::ShowStorePage(uint32_t app)
{
    Ask("Content " + std::to_string(app) + " is not sold on this machine.", "Store", {"Close"}, [](int) {});
}

void LocalSteamClient::ShowInviteDialog(SteamId lobby)
{
    std::vector<SteamId> online = Friends();
    std::erase_if(online, [this](SteamId user) { return !IsOnline(SteamAccount(user)); });
    std::vector<std::string> options;
    for (const SteamId user : online)
        options.push_back(PersonaName(user));
    options.push_back("Close");
    const std::string option = "+connect_lobby " + std::to_string(lobby);
    std::printf("Your game is open: %s\n", option.c_str());
    std::fflush(stdout);
    // A name has the same place in options as in online, and Close lies behind the last. With two
    // friends online, 0 and 1 invite, while 2 or a negative choice does nothing. The captured copy
    // keeps these places valid when players come or go meanwhile.
    Ask("Whom do you invite?\nA game started with " + option + " joins too.", "Invite a friend", options,
        [this, lobby, online](int choice)
        {
            if (choice >= 0 && static_cast<size_t>(choice) < online.size())
                InviteToLobby(lobby, online[static_cast<size_t>(choice)]);
        });
}

// Statistics and achievements

bool LocalSteamClient::RequestStats()
{
    // StoreStats will overwrite this file, so a damaged one is put aside first. Changes made since
    // the last StoreStats are lost by this call.
    const Json file = ReadObjectToReplace(AccountFolder(m_account) + "/stats.json");
    m_stats.clear();
    m_achievements.clear();
    const Json stats = file.value("stats", Json::object());
    for (const auto& [name, value] : stats.items())
        m_stats[name] = value.is_number_integer() ? value.get<int32_t>() : 0;
    for (const Json& name : file.value("achievements", Json::array()))
        m_achievements.insert(name.is_string() ? name.get<std::string>() : std::string());
    Answer(
        [this]
        {
            if (handlers.statsReceived)
                handlers.statsReceived(true);
        });
    return true;
}

bool LocalSteamClient::GetStat(const std::string& name, int32_t& value)
{
    // The ending alone decides whether a statistic exists. One that was never set has the value 0;
    // without the ending, value stays untouched.
    if (!name.ends_with("_stat"))
        return false;
    const auto found = m_stats.find(name);
    value = found == m_stats.end() ? 0 : found->second;
    return true;
}

bool LocalSteamClient::SetStat(const std::string& name, int32_t value)
{
    m_stats[name] = value;
    return true;
}

bool LocalSteamClient::SetAchievement(const std::string& name)
{
    m_achievements.insert(name);
    return true;
}

bool LocalSteamClient::StoreStats()
{
    const Json file = {{"stats", m_stats}, {"achievements", m_achievements}};
    return ReplaceFile(AccountFolder(m_account) + "/stats.json", file.dump(4), {}, {}, false);
}

// Leaderboards

std::string LocalSteamClient::LeaderboardPath(Leaderboard board) const
{
    // Valid ids are 1 to 3. With 0 the unsigned subtraction wraps around, and at throws
    // std::out_of_range.
    return m_options.home + "/leaderboards/" + c_leaderboards.at(board - 1) + ".json";
}

void LocalSteamClient::FindLeaderboard(const std::string& name, std::function<void(Leaderboard)> result)
{
    const auto found = std::ranges::find(c_leaderboards, name);
    const Leaderboard board =
        found == c_leaderboards.end() ? 0 : static_cast<Leaderboard>(found - c_leaderboards.begin() + 1);
    Answer([result = std::move(result), board] { result(board); });
}

void LocalSteamClient::UploadScore(Leaderboard board, int32_t score, std::function<void(bool)> result)
{
    // The lock has to cover both reading and writing, or a score that another game stores in
    // between would be lost.
    FileLock lock(m_options.home + "/lock");
    bool ok = lock.Wait();
    Json scores = ReadObjectToReplace(LeaderboardPath(board));
    Json& best = scores[std::to_string(m_account)];
    // A new entry is null, so a first score is stored even below zero. With 120 stored, 90 writes
    // nothing and still counts as a success; 121 replaces it.
    if (ok && (!best.is_number_integer() || best.get<int32_t>() < score))
    {
        best = score;
        ok = ReplaceFile(LeaderboardPath(board), scores.dump(4), {}, {}, false);
    }
    Answer([result = std::move(result), ok] { result(ok); });
}

void LocalSteamClient::DownloadScores(Leaderboard board, int32_t first, int32_t last, bool friendsOnly,
                                      std::function<void(bool, const std::vector<SteamScore>&)> result)
{
    const Json file = ReadObject(LeaderboardPath(board));
    std::vector<SteamScore> scores;
    for (const auto& [account, score] : file.items())
        if (score.is_number_integer())
            scores.push_back({SteamUser(static_cast<uint32_t>(NumberOf(account))), score.get<int32_t>(), 0});
    std::ranges::sort(scores, [](const SteamScore& a, const SteamScore& b)
                      { return a.score != b.score ? a.score > b.score : a.user < b.user; });
    // Ranked before the list is cut, so a part keeps its true ranks. Scores 50, 50 and 30 get 1, 2
    // and 3, the lower account first among equals; asking for 2 to 3 leaves the second 50 and the
    // 30.
    for (size_t i = 0; i < scores.size(); ++i)
        scores[i].rank = static_cast<int32_t>(i + 1);
    if (!friendsOnly) // everybody here is a friend
        std::erase_if(scores, [=](const SteamScore& score) { return score.rank < first || score.rank > last; });
    Answer([result = std::move(result), scores = std::move(scores)] { result(true, scores); });
}

// Lobbies

std::string LocalSteamClient::LobbyPath(SteamId lobby) const
{
    return m_options.home + "/lobbies/" + std::to_string(lobby) + ".json";
}

std::vector<SteamId> LocalSteamClient::ListLobbies() const
{
    std::vector<SteamId> lobbies;
    for (const FolderEntry& entry : ListFolder(m_options.home + "/lobbies"))
        lobbies.push_back(NumberOf(entry.name));
    return lobbies;
}

LocalSteamClient::Lobby LocalSteamClient::ReadLobby(SteamId id) const
{
    const Json file = ReadObject(LobbyPath(id));
    Lobby lobby;
    lobby.maxMembers = static_cast<int>(NumberIn(file, "max"));
    for (const Json& member : file.value("members", Json::array()))
    {
        const uint32_t account = member.is_number_unsigned() ? member.get<uint32_t>() : 0;
        if (account != 0 && IsOnline(account))
            lobby.members.push_back(account);
    }
    return lobby;
}

bool LocalSteamClient::WriteLobby(SteamId id, const Lobby& lobby)
{
    // A lobby without members has no file: the last one to leave deletes it.
    if (lobby.members.empty())
        return RemoveFile(LobbyPath(id));
    const Json file = {{"max", lobby.maxMembers}, {"members", lobby.members}};
    return ReplaceFile(LobbyPath(id), file.dump(), {}, {}, false);
}

void LocalSteamClient::CreateLobby(int maxMembers)
{
    // Without the lock two games could list the same lobbies and choose the same id. With 1.json
    // and 4.json there, the new one is 5.
    FileLock lock(m_options.home + "/lock");
    const bool locked = lock.Wait();
    SteamId id = 1;
    for (const SteamId other : ListLobbies())
        id = std::max(id, other + 1);
    const bool ok = locked && WriteLobby(id, {maxMembers, {m_account}});
    // The creator counts as seen, so WelcomeMembers does not announce him to himself.
    if (ok)
        m_lobbies[id] = {m_account};
    Answer(
        [this, ok, id]
        {
            if (handlers.lobbyCreated)
                handlers.lobbyCreated(ok, ok ? id : 0);
            if (ok && handlers.lobbyEntered)
                handlers.lobbyEntered(id);
        });
}

void LocalSteamClient::JoinLobby(SteamId id)
{
    FileLock lock(m_options.home + "/lock");
    const bool locked = lock.Wait();
    Lobby lobby = ReadLobby(id);
    // A missing lobby has a maximum of 0 and no members, and 0 >= 0 makes it full: a game that is
    // over is refused by the same test.
    const bool isFull = static_cast<int>(lobby.members.size()) >= lobby.maxMembers;
    // Who is in already passes even a full lobby and writes nothing, but is answered like a
    // newcomer.
    if (!Contains(lobby.members, m_account))
    {
        lobby.members.push_back(m_account);
        if (!locked || isFull || !WriteLobby(id, lobby))
        {
            std::fprintf(stderr, "The game %llu is full or over\n", static_cast<unsigned long long>(id));
            return;
        }
    }
    // Those already in count as seen; WelcomeMembers reports who comes later.
    m_lobbies[id] = lobby.members;
    Answer(
        [this, id]
        {
            if (handlers.lobbyEntered)
                handlers.lobbyEntered(id);
        });
}

void LocalSteamClient::LeaveLobby(SteamId id)
{
    FileLock lock(m_options.home + "/lock");
    lock.Wait();
    Lobby lobby = ReadLobby(id);
    // Does nothing for a lobby this player is not in, which lets ClaimAccount call this for every
    // lobby it finds.
    std::erase(lobby.members, m_account);
    WriteLobby(id, lobby);
    m_lobbies.erase(id);
}

void LocalSteamClient::InviteToLobby(SteamId lobby, SteamId user)
{
    const std::string inbox = AccountFolder(SteamAccount(user)) + "/inbox/";
    const Json message = {{"lobby", lobby}, {"from", m_account}};
    // One file for each sender: when player 1 invites twice before the inbox is read, the second
    // invitation_1.json replaces the first, and the friend is asked once.
    ReplaceFile(inbox + "invitation_" + std::to_string(m_account) + ".json", message.dump(), {}, {}, false);
}

std::vector<SteamId> LocalSteamClient::LobbyMembers(SteamId lobby)
{
    std::vector<SteamId> members;
    // Empty for a lobby this player has not joined. Members come fresh from the disk, so one may
    // appear here before memberEntered tells of him.
    if (m_lobbies.contains(lobby))
        for (const uint32_t account : ReadLobby(lobby).members)
            members.push_back(SteamUser(account));
    return members;
}

// Cloud files

std::string LocalSteamClient::RemotePath(const std::string& name) const
{
    // Folders in the name are dropped: saves/town.dat and town.dat are the same file.
    return AccountFolder(m_account) + "/remote/" + std::filesystem::path(name).filename().string();
}

bool LocalSteamClient::FileExists(const std::string& name)
{
    std::error_code ignored;
    return std::filesystem::is_regular_file(RemotePath(name), ignored);
}

size_t LocalSteamClient::FileSize(const std::string& name)
{
    std::error_code failure;
    const auto size = std::filesystem::file_size(RemotePath(name), failure);
    return failure ? 0 : static_cast<size_t>(size);
}

size_t LocalSteamClient::FileRead(const std::string& name, uint8_t* data, size_t size)
{
    std::ifstream file(RemotePath(name), std::ios::binary);
    file.read(reinterpret_cast<char*>(data), static_cast<std::streamsize>(size));
    // 0 for a missing file, and less than size when the file is shorter.
    return static_cast<size_t>(file.gcount());
}

bool LocalSteamClient::FileWrite(const std::string& name, const uint8_t* data, size_t size)
{
    return ReplaceFile(RemotePath(name), {reinterpret_cast<const char*>(data), size});
}

// Controllers

bool LocalSteamClient::ControllerConnected()
{
    // The first pad that answers fills m_pad, which DigitalAction and AnalogAction read without
    // asking the device. Call this before them in each frame, or they go on showing the old state.
    for (int index = 0; index < c_maxPads; ++index)
        if (ReadPad(index, m_pad))
            return true;
    return false;
}

bool LocalSteamClient::DigitalAction(const std::string& name)
{
    // In the order of PadButton.
    static constexpr std::array<const char*, 14> c_actions = {
        "view",      "pause",     "button_a",   "button_b", "button_x", "button_y", "dpad_up",
        "dpad_down", "dpad_left", "dpad_right", "l1",       "r1",       "l3",       "r3"};
    const auto found = std::ranges::find(c_actions, name);
    // The index becomes the button: button_a is PadButton 2, and a name put in before it would
    // shift it. An unknown name counts as not pressed.
    return found != c_actions.end() && m_pad.IsDown(static_cast<PadButton>(found - c_actions.begin()));
}

std::pair<float, float> LocalSteamClient::AnalogAction(const std::string& name)
{
    float x = 0.0f;
    float y = 0.0f;
    // A trigger has one axis: 51 of 255 gives x = 0.2, and y stays 0. An unknown name leaves both
    // at 0.
    if (name == "l2" || name == "r2")
        x = static_cast<float>(name == "l2" ? m_pad.leftTrigger : m_pad.rightTrigger) / 255.0f;
    else if (name == "Move")
        ApplyRadialDeadZone(m_pad.leftX, m_pad.leftY, c_stickDeadZone, x, y);
    else if (name == "Fire")
        ApplyRadialDeadZone(m_pad.rightX, m_pad.rightY, c_stickDeadZone, x, y);
    return {x, y};
}
