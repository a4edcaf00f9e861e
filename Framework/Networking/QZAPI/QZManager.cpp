#include "Framework/Networking/QZAPI/QZManager.h"

#include "Framework/Networking/QZAPI/QZModuleUtility.h"
#include "Framework/Networking/QZAPI/QZSession.h"
#include "Platform/clock.h"

// It is never destroyed: other threads ask for the time while the process ends.
QZManager& QZManager::GetInstance()
{
    static QZManager& s_manager = *new QZManager;
    return s_manager;
}

QZManager::QZManager()
    : m_creationTime(static_cast<int64_t>(GetUTCTimeMilliseconds() / 1000)), m_session(std::make_unique<QZSession>()),
      m_utility(std::make_unique<QZModuleUtility>())
{
}

void QZManager::Init(int32_t appID, int32_t skuID, const std::string& appKey)
{
    m_appID = appID;
    m_skuID = skuID;
    m_appKey = appKey;
    m_session->Init(appID, skuID, appKey);
    // What an earlier application of this process asked is never answered.
    m_utility->DropPendingCalls();
    m_serverTimeInFlight = false;
}

uint64_t QZManager::GetServerTime() const
{
    const uint64_t now = GetUTCTimeMilliseconds();
    return m_serverTimeKnown ? now + static_cast<uint64_t>(m_serverOffset.load()) : now;
}

void QZManager::RefreshServerTime()
{
    if (m_serverTimeInFlight)
        return;
    m_serverTimeKnown = false;
    m_serverTimeRetries = 0;
    if (HasOnlineService())
        RequestServerTime();
    else
        SetServerTime(GetUTCTimeMilliseconds()); // else timed rewards would wait for time spent in the game
}

void QZManager::RequestServerTime()
{
    m_serverTimeInFlight =
        m_utility->RequestTime([this](const QZError* error, uint64_t time) { ServerTimeCallback(error, time); }) != 0;
}

void QZManager::ServerTimeCallback(const QZError* error, uint64_t time)
{
    constexpr int32_t c_mostFailures = 3;
    m_serverTimeInFlight = false;
    if (!error && time != 0 && time <= static_cast<uint64_t>(c_farthestTime)) // what is signed may still hold no time
        SetServerTime(time);
    else if (++m_serverTimeRetries < c_mostFailures)
        RequestServerTime();
}

void QZManager::SetServerTime(uint64_t time)
{
    m_serverOffset = static_cast<int64_t>(time - GetUTCTimeMilliseconds());
    m_serverTimeKnown = true;
}

uint64_t GetUTCTimeMilliseconds()
{
    return GetWallClockMilliseconds();
}
