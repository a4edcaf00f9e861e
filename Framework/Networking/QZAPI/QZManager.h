#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

class CBaseFileIO;
class CEventManager;
class CTextureManager;
class QZCrossPromo;
class QZModuleUtility;
class QZSession;
struct QZError;

// The door to the online services: the application's identity, the session, and the service's clock.
class QZManager
{
public:
    static QZManager& GetInstance();

    bool Init(int32_t appID, int32_t skuID, const std::string& appKey, CBaseFileIO* fileIO,
              CTextureManager* textureManager, CEventManager* eventManager, std::function<void(const QZError*)> done);

    QZSession& GetSession();
    QZCrossPromo* GetCrossPromo() const { return m_crossPromo.get(); }
    int32_t GetAppID() const { return m_appID; }
    int32_t GetSkuID() const { return m_skuID; }
    const std::string& GetAppKey() const { return m_appKey; }
    int64_t GetCreationTime() const { return m_creationTime; }

    // Milliseconds since 1970; any thread may ask. The machine's clock stands in until the service has answered.
    uint64_t GetServerTime() const;
    bool IsServerTimeKnown() const { return m_serverTimeKnown; }
    void RequestServerTime();
    void RefreshServerTime(); // nothing while a request is in flight
    void ForgetServerTime() { m_serverTimeKnown = false; }

private:
    QZManager();
    ~QZManager();
    void ServerTimeCallback(const QZError* error, uint64_t time);

    CBaseFileIO* m_fileIO = nullptr;
    int32_t m_appID = 0;
    int32_t m_skuID = 0;
    std::string m_appKey;
    std::atomic<int64_t> m_serverOffset = 0; // the service's clock less the machine's
    std::atomic<bool> m_serverTimeKnown = false;
    int64_t m_creationTime;
    bool m_serverTimeInFlight = false;
    int32_t m_serverTimeRetries = 0;
    std::unique_ptr<QZSession> m_session;
    std::unique_ptr<QZCrossPromo> m_crossPromo;
    std::unique_ptr<QZModuleUtility> m_utility;
};

uint64_t GetUTCTimeMilliseconds();
