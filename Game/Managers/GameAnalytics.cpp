/*
 * Connects the game's events to the analytics service and sends those about the start of the
 * program. The constructor sets up the service, registers it with the shared analytics manager and
 * then reports the load; LogGameRun adds the device and the game's language. The events here go
 * through LogGameEvent, which hands them to the manager together with a channel.
 */
#include "Game/Managers/GameAnalytics.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Utilities/Version.h"
#include "Platform/system_info.h"

void LogGameEvent(const SAnalyticsEvent& event, eAnalyticsChannel channel)
{
    CAnalyticsManager::GetInstance().LogEvent(event, true, channel);
}

CGameAnalytics::CGameAnalytics(IHttpRequestManager& http, CEventManager& eventManager, const SVersion& version)
    : m_service(http, eventManager)
{
    const SOnlineService& service = GetOnlineService();
    CAnalyticsManager& analytics = CAnalyticsManager::GetInstance();
    m_service.Configure(service.url, "pwar", service.analyticsKey);
    m_service.SetSource("framework", 1);
    // The manager gets the address of a member, so the service is configured before this and has
    // to outlive its use. The first event comes afterwards, when there is a service to take it.
    analytics.AddAnalytics(&m_service, service.analyticsKey, version);

    SAnalyticsEvent event("gameLoad");
    event.AddValue("client_version", version.GetText() + ":" + std::to_string(version.GetPacked()))
        .AddValue("platform", "Win")
        .AddValue("device", GetDeviceModelString())
        .AddValue("device_id", analytics.GetUserID())
        .AddValue("ip_address", "")
        .AddValue("os_language", GetSystemLanguageCode());
    LogGameEvent(event, ANALYTICS_GLOBAL);
}

CGameAnalytics::~CGameAnalytics()
{
    // Members are destroyed after this body, so the manager is shut down while m_service still
    // exists.
    CAnalyticsManager::GetInstance().Shutdown();
}

void CGameAnalytics::LogGameRun(const std::string& language)
{
    const QZManager& online = QZManager::GetInstance();
    SAnalyticsEvent device("DeviceInfo");
    device.AddValue("game", "plimbwars")
        .AddValue("devicename", GetDeviceModelString())
        .AddValue("OSver", GetOSVersionString())
        .AddValue("lang", GetSystemLanguageCode())
        .AddIntValue("appID", online.GetAppID())
        .AddIntValue("skuID", online.GetSkuID());
    LogGameEvent(device, ANALYTICS_ASSERT);

    SAnalyticsEvent run("Game Run");
    run.AddValue("Game Language", language);
    LogGameEvent(run, ANALYTICS_GLOBAL);
}
