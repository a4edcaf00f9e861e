/*
 * Turns each logged event into one JSON request and hands the waiting requests to the HTTP
 * manager. LogEvent builds the request on the caller's thread, stores it in the queue and
 * announces it with a CProcessAnalyticsQueueEvent; HandleEvent then empties the queue.
 * OnHttpRequestComplete reads the answer and may add the event's name to the disabled set, which
 * LogEvent asks first. The address, sources, key and version aren't under the mutex, so Configure,
 * SetSource and Init belong before the first event.
 */
#include "Framework/Analytics/VXAnalyticsService.h"

#include "Framework/Networking/HTTP/HttpRequestManager.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Version.h"

#include <ctime>

namespace
{

// The letters are a set, not a substring: "level_up now" without " _" is "levelupnow".
std::string WithoutLetters(std::string text, std::string_view letters)
{
    std::erase_if(text, [&](char letter) { return letters.find(letter) != letters.npos; });
    return text;
}

std::string FormatUTC(std::time_t time)
{
    std::tm calendar = {};
    // gmtime_r fills the caller's own buffer, so several threads may log at once; plain gmtime
    // shares one.
    gmtime_r(&time, &calendar);
    char text[32];
    return std::string(text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &calendar));
}

int64_t GetServerSeconds()
{
    return static_cast<int64_t>(QZManager::GetInstance().GetServerTime() / 1000);
}

} // namespace

VXAnalytics_Service::VXAnalytics_Service(IHttpRequestManager& http, CEventManager& eventManager)
    : m_http(http), m_eventManager(eventManager), m_sessionId(static_cast<int32_t>(GetServerSeconds()))
{
    Subscribe(&eventManager);
}

void VXAnalytics_Service::Configure(const std::string& baseUrl, const std::string& source,
                                    const std::string& analyticsKey)
{
    m_baseUrl = baseUrl;
    // Both sources get the name, so a SetSource that should last comes after this.
    m_sources.fill(source);
    m_analyticsKey = analyticsKey;
}

void VXAnalytics_Service::SetSource(const std::string& name, uint32_t index)
{
    if (index < m_sources.size())
        m_sources[index] = name;
}

void VXAnalytics_Service::Init(const std::string&, const SVersion& version)
{
    m_versionNumber = version.GetPacked();
    initialised = true;
}

void VXAnalytics_Service::LogEvent(const std::string& userId, const SAnalyticsEvent& event, uint32_t source)
{
    if (!loggingEnabled)
        return;
    {
        const std::lock_guard lock(m_mutex);
        if (m_disabledEvents.contains(event.name))
            return;
    }
    SHttpRequest request;
    // The name as logged, not the stripped one of the address: the answer is matched to
    // m_disabledEvents by it.
    request.callbackKey = event.name;
    // A source of 2 or more makes at throw std::out_of_range.
    request.url = m_baseUrl + "/" + m_sources.at(source) + "/mobile/" + WithoutLetters(event.name, " _");
    request.method = HTTP_POST;
    request.contentType = HTTP_CONTENT_JSON;
    request.body = MakeBody(userId, event, source);
    {
        const std::lock_guard lock(m_mutex);
        m_queue.push_back(std::move(request));
    }
    // Announced once the request is in the queue and the lock is free, so the handler finds it.
    if (!paused)
        m_eventManager.QueueEvent(std::make_unique<CProcessAnalyticsQueueEvent>());
}

std::string VXAnalytics_Service::MakeBody(const std::string& userId, const SAnalyticsEvent& event,
                                          uint32_t source) const
{
    OrderedJson object = OrderedJson::object();
    AppendPair(object, "sku_addval", m_analyticsKey);
    AppendPair(object, "userId", userId);
    AppendPair(object, "created_at", FormatUTC(GetServerSeconds()));
    // An event of source 1 is posted under m_sources[1], and its body names m_sources[0] too.
    if (source != 0)
        AppendPair(object, "source_game", m_sources[0]);
    AppendPair(object, "app_version_number", std::to_string(m_versionNumber));
    // Names that become the same are all sent.
    for (const auto& [key, value] : event.parameters)
        AppendPair(object, WithoutLetters(key, LegacyFeatures::LegacyAnalytics ? " _" : " "), value);
    if (addSessionId)
        AppendPair(object, "session_id", m_sessionId);
    return WriteJson(object);
}

void VXAnalytics_Service::HandleEvent(const CProcessAnalyticsQueueEvent&)
{
    if (paused)
        return;
    std::vector<SHttpRequest> queue;
    {
        const std::lock_guard lock(m_mutex);
        // One swap takes all that has gathered, so a later notice may find nothing, and the lock
        // is free before AddRequest.
        queue.swap(m_queue);
    }
    for (SHttpRequest& request : queue)
    {
        // Set when the request leaves, so a choice changed while it waited still counts.
        request.requestHeaders["DNT"] = std::to_string(doNotTrack);
        m_http.AddRequest(request, this);
    }
}

void VXAnalytics_Service::OnHttpRequestComplete(const SHttpRequest& request)
{
    JsonValue answer;
    std::string error;
    if (!ParseJson(request.GetResponseBody(), answer, &error))
    {
        const std::string message = "Got mangled success response: " + error;
        if (request.callbackKey == "QZAssert")
            QZLog("%s", message); // a report of it would get the same answer
        else
            QZAssert(false, message);
        return;
    }
    bool sent = false;
    std::string refusal;
    JSON_PropertyReader reader;
    reader.SetObjects(answer.get_ptr<const JsonObject*>());
    reader.TryGetValue(sent, "send");
    reader.TryGetValue(refusal, "error");
    // It takes both a false "send" and the error "disabled" to turn an event off; another refusal
    // leaves it on.
    if (sent || refusal != "disabled")
        return;
    const std::lock_guard lock(m_mutex);
    m_disabledEvents.insert(request.callbackKey);
}
