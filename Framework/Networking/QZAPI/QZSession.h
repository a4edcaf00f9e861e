#pragma once

#include <cstdint>
#include <string>
#include <vector>

enum QZSessionState : int32_t
{
    QZSessionStateOpening,
    QZSessionStateOpen,
    QZSessionStateOpenNewUser,
    QZSessionStateNoChange,
    QZSessionStateSwitched,
    QZSessionStateSwitchedNewUser,
    QZSessionStateClosed,
    QZSessionStateClosedLoginFailed,
};

// Which hosts are asked. Any other number has none.
enum QZEnvironment : int32_t
{
    QZEnvironmentDeveloper1,
    QZEnvironmentDeveloper2,
    QZEnvironmentStaging,
    QZEnvironmentLive,
    QZEnvironmentNone,
};

struct QZMessageSession
{
    std::string sessionID;
    uint64_t expires = 0;
};

struct QZResponseUser
{
    std::string qzapiID;
    std::string shortcode;
    std::string displayName;
    uint64_t clan = 0;
    std::string country;
    std::string continent;
    uint64_t avatar = 0;
    bool online = false;
    uint64_t onlineApp = 0;
    std::vector<std::string> providersAvailable;
    uint64_t access = 0;
    int64_t age = 0;
};

// Who uses the online service, and as which application. Nobody logs in here: the session stays closed, and its readers
// get an empty id and an empty user.
class QZSession
{
public:
    void Init(int32_t appID, int32_t skuID, const std::string& appKey);

    QZSessionState GetState() const { return m_state; }
    int32_t GetAppID() const { return m_appID; }
    int32_t GetSkuID() const { return m_skuID; }
    const std::string& GetAppKey() const { return m_appKey; }
    int32_t GetEnvironment() const { return m_environment; }
    const std::string& GetSessionID() const { return m_session.sessionID; }
    const QZResponseUser& GetUser() const { return m_user; }

private:
    int32_t m_appID = -1;
    int32_t m_skuID = -1;
    std::string m_appKey;
    int32_t m_environment = QZEnvironmentNone;
    QZSessionState m_state = QZSessionStateClosed;
    QZMessageSession m_session;
    QZResponseUser m_user;
};
