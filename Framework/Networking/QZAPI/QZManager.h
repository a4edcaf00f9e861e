#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

class QZModuleUtility;
class QZSession;
struct QZError;

// Milliseconds since 1970. No clock comes near it, and no sum with it overflows.
inline constexpr int64_t c_farthestTime = int64_t(1) << 53;

// The door to the online services: the application's identity, the session, the modules that make calls, and the
// service's clock. Main thread only, but for the clock.
class QZManager
{
public:
    static QZManager& GetInstance();

    void Init(int32_t appID, int32_t skuID, const std::string& appKey);

    QZSession& GetSession() { return *m_session; }
    int32_t GetAppID() const { return m_appID; }
    int32_t GetSkuID() const { return m_skuID; }
    const std::string& GetAppKey() const { return m_appKey; }
    int64_t GetCreationTime() const { return m_creationTime; } // seconds since 1970

    // Milliseconds since 1970; any thread may ask. The machine's clock stands in until the service has answered, and
    // where there is no service.
    uint64_t GetServerTime() const;
    bool IsServerTimeKnown() const { return m_serverTimeKnown; }
    // Asks the service again, three times at most; nothing while a request is in flight.
    void RefreshServerTime();
    void SetServerTime(uint64_t time);
    void ForgetServerTime() { m_serverTimeKnown = false; }

private:
    QZManager();
    ~QZManager() = delete;
    void RequestServerTime();
    void ServerTimeCallback(const QZError* error, uint64_t time);

    int32_t m_appID = 0;
    int32_t m_skuID = 0;
    std::string m_appKey;
    const int64_t m_creationTime;
    std::atomic<int64_t> m_serverOffset = 0; // the service's clock less the machine's
    std::atomic<bool> m_serverTimeKnown = false;
    bool m_serverTimeInFlight = false;
    int32_t m_serverTimeRetries = 0;
    const std::unique_ptr<QZSession> m_session;
    const std::unique_ptr<QZModuleUtility> m_utility;
};

uint64_t GetUTCTimeMilliseconds();
