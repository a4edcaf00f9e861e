/*
 * Runs achievements, leaderboards, private games and avatars through the Steam client. Calls from
 * the game mostly record what is wanted or ask the client, and the answers come back through the
 * handlers set in the constructor or through callbacks given with a request. Update drives the
 * statistics and the leaderboards: it asks for the statistics, waits for them, stores changes and
 * then starts one leaderboard operation at a time. Hosting and joining don't pass through Update;
 * they are tied together by the lobby ids, the host's callback and the count of lobbies asked for.
 */
#include "Framework/Steam/SteamInterface.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Utilities/Logger.h"
#include "Platform/steam_client.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <utility>

namespace
{

constexpr int c_lobbyMembers = 2; // a private game has one host and one partner

// 0, which is nobody's, for what is no account number.
uint32_t AccountFromText(std::string_view text)
{
    uint32_t account = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), account);
    // The whole text has to be a number: "12a" stops early, and "4294967296" doesn't fit into 32
    // bits, so both give 0, as does an empty text.
    return error == std::errc() && end == text.data() + text.size() ? account : 0;
}

std::string AccountToText(SteamId user)
{
    return std::to_string(SteamAccount(user));
}

} // namespace

CSteamInterface::CSteamInterface(SteamClient* steam) : CPrivateGameInterface(c_kindSteam, "steam_"), m_steam(steam)
{
    if (!m_steam)
        return;
    // The client has a single set of handlers, so a second interface on the same client would take
    // them from the first. The client must outlive this object, whose destructor still writes to
    // them.
    SteamHandlers& handlers = m_steam->handlers;
    handlers.statsReceived = [this](bool ok) { OnUserStatsReceive(ok); };
    handlers.lobbyCreated = [this](bool ok, SteamId lobby) { OnLobbyCreated(ok, lobby); };
    handlers.lobbyEntered = [this](SteamId lobby) { OnLobbyEntered(lobby); };
    handlers.memberEntered = [this](SteamId lobby, SteamId member) { OnMemberEntered(lobby, member); };
    handlers.joinRequested = [this](SteamId lobby) { OnJoinRequested(lobby); };
}

CSteamInterface::~CSteamInterface()
{
    if (!m_steam)
        return;
    SteamHandlers& handlers = m_steam->handlers;
    // The handlers hold a pointer to this object, and the client would go on calling them after
    // its end.
    handlers.statsReceived = nullptr;
    handlers.lobbyCreated = nullptr;
    handlers.lobbyEntered = nullptr;
    handlers.memberEntered = nullptr;
    handlers.joinRequested = nullptr;
}

void CSteamInterface::Update(const SGameTime&)
{
    if (!IsReady())
        return;
    // A request that could not be made leaves the flag false, so the next frame asks again.
    // OnUserStatsReceive clears it as well when the answer is a failure.
    if (!m_statsRequested)
        m_statsRequested = m_steam->RequestStats();
    if (!m_statsReceived)
        return;
    // Stays dirty until StoreStats accepts the changes; several reports between two frames go out
    // in one call.
    if (m_statsDirty)
        m_statsDirty = !m_steam->StoreStats();
    if (!m_currentLeaderboardOp && !m_pendingLeaderboardOps.empty())
        StartLeaderboardOperation();
}

// The player

void CSteamInterface::NotifyDelegates()
{
    // Asked once, so that every delegate is told the same.
    const bool ready = IsReady();
    m_delegates.Notify([ready](CAchievementScoreDelegate& delegate)
                       { ready ? delegate.OnLoggedIn() : delegate.OnLoginFailed(-1); });
}

bool CSteamInterface::IsOnline()
{
    return m_app && m_app->GetReachability() != 0;
}

bool CSteamInterface::IsReady()
{
    return m_steam && m_steam->LoggedOn();
}

SPlayerInfo CSteamInterface::GetLocalPlayer()
{
    SPlayerInfo player;
    if (IsReady())
    {
        player.id = AccountToText(m_steam->UserId());
        player.displayName = m_steam->PersonaName(m_steam->UserId());
    }
    return player;
}

SPlayerInfo CSteamInterface::FindFriend(const std::string& id)
{
    SPlayerInfo player;
    const uint32_t account = AccountFromText(id);
    if (!IsReady() || account == 0)
        return player;
    // Only friends are searched: for anybody else the result stays empty, with valid false.
    for (const SteamId user : m_steam->Friends())
    {
        if (SteamAccount(user) != account)
            continue;
        player.id = id;
        player.alias = player.displayName = m_steam->PersonaName(user);
        player.valid = true;
        break;
    }
    return player;
}

void CSteamInterface::ShowAchievements()
{
    if (IsReady())
        m_steam->ShowOverlay("Achievements");
}

void CSteamInterface::ShowCommunity()
{
    if (IsReady())
        m_steam->ShowOverlay("Community");
}

// Statistics and achievements

void CSteamInterface::OnUserStatsReceive(bool ok)
{
    if (ok)
    {
        m_statsReceived = true;
        return;
    }
    m_statsRequested = false;
    QZLog("Request Stats Failed");
}

void CSteamInterface::ReportAchievementProgress(const SAchievementProgress& progress)
{
    // Progress reported before the statistics have arrived is dropped, not kept for later.
    if (!m_statsReceived || !IsReady())
        return;
    const std::string statistic = progress.achievementId + "_stat";
    int32_t before = 0;
    // The old value isn't used; SetStat is tried only for a statistic that can be read.
    if (progress.statValue >= 0 && m_steam->GetStat(statistic, before) &&
        m_steam->SetStat(statistic, progress.statValue))
        m_statsDirty = true;
    if (progress.percentComplete >= 100.0f)
    {
        m_steam->SetAchievement(progress.achievementId);
        m_statsDirty = true;
    }
}

// Leaderboards

void CSteamInterface::RequestScores(const std::string& leaderboardName, int32_t firstRank, int32_t lastRank,
                                    bool friendsOnly)
{
    if (IsReady())
        m_pendingLeaderboardOps.push_back({leaderboardName, false, firstRank, lastRank, friendsOnly, 0});
}

void CSteamInterface::ReportScore(const SScoreEntry& entry)
{
    if (!IsReady())
        return;
    // The queue holds 32 bits: a score of 3000000000 is sent as 2147483647, where a bare cast
    // would make it negative.
    const int64_t score = std::min<int64_t>(entry.score, std::numeric_limits<int32_t>::max());
    m_pendingLeaderboardOps.push_back({entry.leaderboardName, true, 0, 0, false, static_cast<int32_t>(score)});
}

void CSteamInterface::StartLeaderboardOperation()
{
    // Taken from the back, so the latest request runs first. The shared pointer marks the
    // interface as busy until an answer resets it.
    m_currentLeaderboardOp = std::make_shared<LeaderboardOperation>(std::move(m_pendingLeaderboardOps.back()));
    m_pendingLeaderboardOps.pop_back();
    const std::string& name = m_currentLeaderboardOp->leaderboardName;
    // A handle found before saves the search, and OnLeaderboardFound then runs at once instead of
    // from a callback.
    if (const auto known = m_leaderboardHandles.find(name); known != m_leaderboardHandles.end())
        OnLeaderboardFound(known->second);
    else
        m_steam->FindLeaderboard(name,
                                 [this, operation = std::weak_ptr(m_currentLeaderboardOp)](uint64_t leaderboard)
                                 {
                                     // The weak pointer expires with the operation and also with
                                     // the interface, which owns it. It must be tested before
                                     // anything is reached through this.
                                     if (!operation.expired())
                                         OnLeaderboardFound(leaderboard);
                                 });
}

void CSteamInterface::OnLeaderboardFound(uint64_t leaderboard)
{
    const LeaderboardOperation& operation = *m_currentLeaderboardOp;
    const std::weak_ptr<LeaderboardOperation> running = m_currentLeaderboardOp;
    if (leaderboard == 0)
    {
        // Copied first, because the reset destroys the operation that the reference points to.
        const bool upload = operation.upload;
        m_currentLeaderboardOp.reset();
        // Whoever asked for scores still gets an answer, an empty one; a failed upload ends
        // silently.
        if (!upload)
            NotifyScores({});
        return;
    }
    // An unknown leaderboard never gets here, so its name is searched for again next time.
    m_leaderboardHandles[operation.leaderboardName] = leaderboard;
    if (operation.upload)
        m_steam->UploadScore(leaderboard, operation.score,
                             [this, running](bool)
                             {
                                 if (!running.expired())
                                     m_currentLeaderboardOp.reset();
                             });
    else
        m_steam->DownloadScores(leaderboard, operation.firstRank, operation.lastRank, operation.friendsOnly,
                                [this, running](bool, const std::vector<SteamScore>& rows)
                                {
                                    if (!running.expired())
                                        OnScoresDownloaded(rows);
                                });
}

void CSteamInterface::OnScoresDownloaded(const std::vector<SteamScore>& rows)
{
    // Fetched once for all rows, since each row is looked up in it.
    const std::vector<SteamId> friends = m_steam->Friends();
    std::vector<SScoreEntry> scores;
    for (const SteamScore& row : rows)
    {
        SScoreEntry entry;
        entry.leaderboardName = m_currentLeaderboardOp->leaderboardName;
        entry.score = row.score;
        entry.playerName = m_steam->PersonaName(row.user);
        entry.playerId = AccountToText(row.user);
        entry.rank = row.rank;
        entry.isFriend = std::ranges::find(friends, row.user) != friends.end();
        // Rows of others leave m_localScore alone, so it keeps its last value when the player is
        // outside the ranks asked for.
        if (row.user == m_steam->UserId())
            m_localScore = entry;
        scores.push_back(std::move(entry));
    }
    // Only now, as the loop still reads the leaderboard's name from the operation. With it gone,
    // Update may start the next one.
    m_currentLeaderboardOp.reset();
    NotifyScores(scores);
}

void CSteamInterface::NotifyScores(const std::vector<SScoreEntry>& scores)
{
    m_delegates.Notify([&scores](CAchievementScoreDelegate& delegate) { delegate.OnScoresReceived(scores); });
}

// Private games

void CSteamInterface::HostGame(const std::string&, HostCallback callback)
{
    CreateLobby(std::move(callback), {});
}

void CSteamInterface::HostGameForPlayers(const std::string&, const std::vector<std::string>& playerIds,
                                         HostCallback callback)
{
    std::vector<uint64_t> invitees;
    // Takes both forms of an id: a game id such as "steam_123" loses its prefix, and a bare "123"
    // is used as it is.
    for (const std::string& id : playerIds)
        invitees.push_back(SteamUser(AccountFromText(OwnsGameId(id) ? id.substr(m_idPrefix.size()) : id)));
    CreateLobby(std::move(callback), std::move(invitees));
}

void CSteamInterface::CreateLobby(HostCallback callback, std::vector<uint64_t> invitees)
{
    if (!IsReady())
    {
        // The same empty list that a failed lobby gives, but here before the call returns.
        callback({});
        return;
    }
    // Only one lobby is hosted at a time. A callback still waiting from an earlier call is
    // replaced below and gets no answer.
    LeaveHostedLobby();
    m_hostCallback = std::move(callback);
    m_invitees = std::move(invitees);
    // Counts the answers still to come, so that OnLobbyCreated can tell an outdated lobby from the
    // latest.
    ++m_lobbiesAsked;
    m_steam->CreateLobby(c_lobbyMembers);
}

void CSteamInterface::Cancel()
{
    // A lobby that is still being created can't be left yet. Without a callback, OnLobbyCreated
    // leaves it as soon as it arrives.
    m_hostCallback = nullptr;
    m_invitees.clear();
    LeaveHostedLobby();
}

void CSteamInterface::LeaveHostedLobby()
{
    // The id is cleared along with the call, so leaving twice does nothing the second time.
    if (const uint64_t lobby = std::exchange(m_hostedLobbyId, 0))
        m_steam->LeaveLobby(lobby);
}

// The host may host again from within his callback.
void CSteamInterface::AnswerHost(const std::vector<std::string>& gameIds)
{
    // The member is emptied before the call; clearing it afterwards would wipe out the callback of
    // a new game.
    if (const HostCallback callback = std::exchange(m_hostCallback, nullptr))
        callback(gameIds);
}

void CSteamInterface::OnLobbyCreated(bool ok, uint64_t lobby)
{
    // Hosting twice in a row makes the count 2: the first answer lowers it to 1 and its lobby is
    // left, the second lowers it to 0 and its lobby is kept. The count has to go down on failures
    // too.
    if (--m_lobbiesAsked > 0 || !m_hostCallback) // hosted anew or cancelled meanwhile
    {
        if (ok)
            m_steam->LeaveLobby(lobby);
        return;
    }
    // Taken out before the host is answered, as his callback may fill m_invitees for another game.
    const std::vector<uint64_t> invitees = std::exchange(m_invitees, {});
    if (!ok)
    {
        AnswerHost({});
        return;
    }
    // From here on OnMemberEntered accepts guests of this lobby, and OnLobbyEntered ignores it as
    // the player's own.
    m_hostedLobbyId = lobby;
    if (invitees.empty())
    {
        // Nobody was named, so the callback stays in place until OnMemberEntered reports who came.
        m_steam->ShowInviteDialog(lobby);
        return;
    }
    std::vector<std::string> gameIds;
    for (const SteamId user : invitees)
    {
        m_steam->InviteToLobby(lobby, user);
        gameIds.push_back(m_idPrefix + AccountToText(user));
    }
    // Named players are reported as soon as they are invited, not when they enter. This uses up
    // the callback, so their entering brings no second answer.
    AnswerHost(gameIds);
}

void CSteamInterface::OnMemberEntered(uint64_t lobby, uint64_t member)
{
    if (lobby == m_hostedLobbyId && member != m_steam->UserId())
        AnswerHost({m_idPrefix + AccountToText(member)});
}

void CSteamInterface::JoinSteamLobby(uint64_t lobby)
{
    if (!IsReady() || lobby == 0)
        return;
    // Kept until the lobby has been entered, where the flag moves into the invitation and is
    // cleared.
    m_joinFromCommandLine = true;
    OnJoinRequested(lobby);
}

void CSteamInterface::OnJoinRequested(uint64_t lobby)
{
    // Set before joining, because OnLobbyEntered accepts no other lobby. A later request replaces
    // an earlier one.
    m_joinLobbyId = lobby;
    m_steam->JoinLobby(lobby);
}

void CSteamInterface::OnLobbyEntered(uint64_t lobby)
{
    if (lobby == m_hostedLobbyId || lobby != m_joinLobbyId)
        return;
    const std::vector<SteamId> members = m_steam->LobbyMembers(lobby);
    // The members include this player, so a lobby with a host in it has two.
    if (members.size() < c_lobbyMembers) // the host has gone
    {
        m_steam->LeaveLobby(lobby);
        return;
    }
    for (const SteamId member : members)
    {
        if (member == m_steam->UserId())
            continue;
        SPrivateGameInfo game = MakeGameInfo(m_idPrefix + AccountToText(member));
        game.joinFromCommandLine = std::exchange(m_joinFromCommandLine, false);
        AddPendingInvite(std::move(game));
    }
}

std::string CSteamInterface::GetGameId()
{
    // Account 123 gives "steam_123", the form that HostGameForPlayers and MakeGameInfo take apart
    // again.
    return m_idPrefix + GetInviteCode();
}

SPrivateGameInfo CSteamInterface::MakeGameInfo(const std::string& gameId)
{
    SPrivateGameInfo game;
    game.gameId = gameId;
    game.kind = m_kind;
    game.valid = true;
    // The name comes from the friends list and stays empty for a host who isn't on it; the game is
    // valid all the same.
    if (OwnsGameId(gameId))
        game.playerName = FindFriend(gameId.substr(m_idPrefix.size())).displayName;
    return game;
}

std::string CSteamInterface::GetPlayerName()
{
    return GetLocalPlayer().displayName;
}

std::string CSteamInterface::GetInviteCode()
{
    return GetLocalPlayer().id;
}

CSprite* CSteamInterface::CreateAvatarSprite(const std::string& playerId, uint32_t size,
                                             CTextureManager* textureManager)
{
    constexpr int c_side = SteamClient::c_avatarSize;
    const uint32_t account = AccountFromText(playerId);
    std::vector<uint8_t> picture;
    if (account == 0 || !IsReady() || !m_steam->Avatar(SteamUser(account), picture))
        return nullptr;

    const std::string name = "steam_avatar_" + std::to_string(account) + "_large";
    CTexture* texture = textureManager->GetTexturePtr(name);
    // A missing texture is created and one that has lost its contents is filled again; any other
    // is used as it stands.
    if (!texture || (texture->GetOwnGLName() == 0 && !texture->GetPixels())) // with pixels it is on its way
    {
        PixelBuffer pixels = AllocatePixels(picture.size());
        std::ranges::copy(picture, pixels.get());
        if (texture)
            RenderSystem::UpdateTexture(texture, std::move(pixels));
        else
        {
            std::unique_ptr<CTexture> created = RenderSystem::CreateTexture(std::move(pixels), c_side, c_side);
            // Named before the manager takes it over, since GetTexturePtr asks for it by this name
            // on the next call.
            created->name = name;
            texture = textureManager->AddTexture(std::move(created));
        }
    }

    std::unique_ptr<SSpriteInfo>& info = m_avatarSprites[account];
    if (!info)
    {
        info = std::make_unique<SSpriteInfo>();
        SSpriteCell cell;
        cell.textureWidth = c_side;
        cell.width = cell.height = static_cast<float>(c_side);
        cell.scale = CVec2(1.0f, 1.0f) * (static_cast<float>(size) / static_cast<float>(c_side));
        SetupSpriteInfo(*info, cell);
    }
    info->texture = texture; // the one of an earlier call may have been removed
    return new CSprite(info.get(), false, 0.0f, 0.0f);
}
