#pragma once

#include "Framework/Analytics/Analytics.h"
#include "Framework/Events/Observer.h"
#include "Framework/Networking/HTTP/HttpCallback.h"
#include "Framework/Networking/HTTP/HttpRequest.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <set>
#include <string>
#include <vector>

class IHttpRequestManager;

// Events wait to be posted.
class CProcessAnalyticsQueueEvent : public IEvent
{
};

// Posts every event to the analytics service, each by itself. Any thread may log; the main thread posts at the next
// dispatch of events, and what fails is not tried again. An event that the service wants no more is dropped from then
// on. It must outlive the requests, so the manager of those goes first or makes no more updates.
class VXAnalytics_Service : public IAnalytics, private IHttpCallback, private CObserver<CProcessAnalyticsQueueEvent>
{
public:
    VXAnalytics_Service(IHttpRequestManager& http, CEventManager& eventManager);

    // Before the first event. The source is a part of each address: 0 is the game, 1 the engine.
    void Configure(const std::string& baseUrl, const std::string& source, const std::string& analyticsKey);
    void SetSource(const std::string& name, uint32_t index);
    const std::string& GetAnalyticsKey() const { return m_analyticsKey; }

    void Init(const std::string& key, const SVersion& version) override;
    void LogEvent(const std::string& userId, const SAnalyticsEvent& event, uint32_t source) override;

    std::atomic<bool> paused = false; // events wait, and leave with the first one after the pause
    std::atomic<bool> loggingEnabled = true;
    std::atomic<bool> addSessionId = true;

private:
    void HandleEvent(const CProcessAnalyticsQueueEvent&) override;
    void OnHttpRequestComplete(const SHttpRequest& request) override;
    void OnHttpRequestFailed(const SHttpRequest&) override {}

    std::string MakeBody(const std::string& userId, const SAnalyticsEvent& event, uint32_t source) const;

    IHttpRequestManager& m_http;
    CEventManager& m_eventManager;
    const int32_t m_sessionId; // when the session began, in seconds since 1970
    int32_t m_versionNumber = 0;
    std::string m_baseUrl;
    std::string m_analyticsKey;
    std::array<std::string, 2> m_sources;

    std::mutex m_mutex; // guards the next two, and is never held while calling out
    std::vector<SHttpRequest> m_queue;
    std::set<std::string> m_disabledEvents;
};
