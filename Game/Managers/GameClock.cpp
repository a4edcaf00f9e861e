#include "Game/Managers/GameClock.h"

#include "Framework/Networking/QZAPI/QZManager.h"

GameClock::GameClock() : m_time(static_cast<int64_t>(GetUTCTimeMilliseconds())) {}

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
        m_firstServerTime = now - m_time;
    }
    m_time = now - m_firstServerTime;
}
