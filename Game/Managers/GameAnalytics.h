#pragma once

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Analytics/VXAnalyticsService.h"

#include <string>

// How the game reports everything. Without a service nobody hears it.
void LogGameEvent(const SAnalyticsEvent& event, eAnalyticsChannel channel = ANALYTICS_GLOBAL);

// Reports to the analytics service while it lives, first of all that the game was started. Make one only where there is
// such a service.
class CGameAnalytics
{
public:
    CGameAnalytics(IHttpRequestManager& http, CEventManager& eventManager, const SVersion& version);
    ~CGameAnalytics();
    CGameAnalytics(const CGameAnalytics&) = delete;
    CGameAnalytics& operator=(const CGameAnalytics&) = delete;

    // That the game has begun to run, and on what.
    void LogGameRun(const std::string& language);

private:
    VXAnalytics_Service m_service;
};
