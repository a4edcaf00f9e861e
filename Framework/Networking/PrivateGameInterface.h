#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <string>
#include <utility>
#include <vector>

class CSprite;
class CTextureManager;

// A private game that can be joined.
struct SPrivateGameInfo
{
    std::string gameId; // as the matchmaking server knows it
    std::string playerName;
    int32_t kind = 0; // of the interface that made the record
    bool valid = false;
    bool joinFromCommandLine = false; // the player started the program to join it
};

// A private co-op game has one host and one invited partner. How the invitation travels depends on the service that
// carries it, and each service is one of these. A game's id is the service's prefix and what the service calls the
// game. Main thread only.
class CPrivateGameInterface
{
public:
    static constexpr int32_t c_kindGameCenter = 1; // no service of the desktop
    static constexpr int32_t c_kindSteam = 4;
    static constexpr int32_t c_kindInviteCode = 5;

    // Receives the ids of the games to connect to; none when hosting failed.
    using HostCallback = std::function<void(const std::vector<std::string>& gameIds)>;

    CPrivateGameInterface(int32_t kind, std::string idPrefix) : m_kind(kind), m_idPrefix(std::move(idPrefix)) {}
    virtual ~CPrivateGameInterface() = default;

    virtual void HostGame(const std::string& message, HostCallback callback) = 0;
    virtual void HostGameForPlayers(const std::string& message, const std::vector<std::string>& playerIds,
                                    HostCallback callback) = 0;
    virtual bool IsAvailable() = 0;
    virtual void Cancel() = 0;
    virtual void ClosePanel() = 0;

    virtual std::string GetGameId() = 0;
    virtual bool NeedsSignIn() { return false; } // before the player can use it; no service of the desktop does
    virtual bool OwnsGameId(const std::string& gameId) { return gameId.starts_with(m_idPrefix); }
    virtual SPrivateGameInfo MakeGameInfo(const std::string& gameId) = 0;
    virtual std::string GetPlayerName() = 0;
    virtual std::string GetInviteCode() = 0; // the game's id without the prefix
    // The caller owns the sprite; null when there is none (yet).
    virtual CSprite* CreateAvatarSprite(const std::string& /*playerId*/, uint32_t /*size*/, CTextureManager*)
    {
        return nullptr;
    }

    // Games that the player was invited to or asked to join, the latest last.
    const std::deque<SPrivateGameInfo>& GetPendingInvites() const { return m_pendingInvites; }
    // Whether one has come since the last call.
    bool TakeNewInvite() { return std::exchange(m_hasNewInvite, false); }
    virtual void ClearPendingInvites()
    {
        m_pendingInvites.clear();
        m_hasNewInvite = false;
    }
    virtual int32_t GetKind() { return m_kind; }
    virtual std::string GetIdPrefix() { return m_idPrefix; }

protected:
    void AddPendingInvite(SPrivateGameInfo game)
    {
        m_pendingInvites.push_back(std::move(game));
        m_hasNewInvite = true;
    }

    int32_t m_kind;
    std::string m_idPrefix;

private:
    std::deque<SPrivateGameInfo> m_pendingInvites;
    bool m_hasNewInvite = false;
};
