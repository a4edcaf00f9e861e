/*
 * Keeps a running time as the server's clock minus a fixed offset, or by adding up frames while
 * that clock is unknown.
 */
#include "Game/Managers/GameClock.h"

#include "Framework/Networking/QZAPI/QZManager.h"
#include "Game/Objects/Profile/PlayerState.h"

GameClock::GameClock() : m_time(static_cast<int64_t>(GetUTCTimeMilliseconds())) {}

void GameClock::ContinueFrom(const SPlayerState& profile)
{
    // Values out of range are refused as a whole, and the machine's time from the constructor
    // stays.
    if (profile.OfflineTimer <= 0 || profile.OfflineTimer > c_farthestTime ||
        profile.FirstServerTime > c_farthestTime || profile.FirstServerTime < -c_farthestTime)
        return;
    m_time = profile.OfflineTimer;
    m_seenServerTime = profile.SeenServerTime;
    m_firstServerTime = profile.FirstServerTime;
}

void GameClock::StoreIn(SPlayerState& profile) const
{
    profile.OfflineTimer = m_time;
    profile.SeenServerTime = m_seenServerTime;
    profile.FirstServerTime = m_firstServerTime;
}

void GameClock::Advance(float frameTime)
{
    const QZManager& online = QZManager::GetInstance();
    if (!online.IsServerTimeKnown())
    {
        m_time += static_cast<int64_t>(frameTime * 1000.0f); // whole milliseconds
        return;
    }
    const auto now = static_cast<int64_t>(online.GetServerTime());
    if (!m_seenServerTime)
    {
        m_seenServerTime = true;
        // Fixes the offset so that the time does not change at first contact: at 1000, with the
        // server at 5000, it is 4000, and server time 6000 then gives 2000.
        m_firstServerTime = now - m_time;
    }
    m_time = now - m_firstServerTime;
}
