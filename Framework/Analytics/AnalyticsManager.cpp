/*
 * Passes events, timed events, custom values and log lines on to the registered receivers, and
 * takes the logger's errors and failed assertions as its reporter. Every call to a receiver except
 * Init goes through ForEach, which skips those that aren't initialised. LogEvent checks the
 * switches and the channel first, while each receiver decides by the level mask whether it wants
 * an event. AddAnalytics opens the way and Shutdown closes it, waiting for threads that are still
 * inside.
 */
#include "Framework/Analytics/AnalyticsManager.h"

#include "Framework/Analytics/Analytics.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/QZSession.h"
#include "Framework/Steam/DeviceID.h"

#include <memory>
#include <thread>

// It is never destroyed: other threads log while the process ends.
CAnalyticsManager& CAnalyticsManager::GetInstance()
{
    static CAnalyticsManager& s_manager = *new CAnalyticsManager;
    return s_manager;
}

template <class Call> void CAnalyticsManager::ForEach(const Call& call) const
{
    // Counted before the flag is read: a thread either sees that the manager has stopped, or
    // Shutdown sees the thread and waits. The other way round, it could slip in between and use a
    // receiver that is gone.
    ++m_callers;
    const auto leave = [](std::atomic<int>* callers) { --*callers; };
    // Lowers the count on every way out, also when a receiver throws.
    const std::unique_ptr<std::atomic<int>, decltype(leave)> guard(&m_callers, leave);
    if (!m_running)
        return;
    for (IAnalytics* const analytics : m_backEnds)
        if (analytics->initialised)
            call(*analytics);
}

void CAnalyticsManager::AddAnalytics(IAnalytics* analytics, const std::string& key, const SVersion& version,
                                     bool initialiseNow)
{
    if (!m_running)
        m_backEnds.clear(); // those of an application that is gone
    m_backEnds.push_back(analytics);
    if (initialiseNow)
        analytics->Init(key, version);
    // Raised only after the first receiver is in the list. What that receiver logs through the
    // manager during its Init is therefore dropped.
    m_running = true;
    CLogger::GetInstance().SetReporter(this);
}

void CAnalyticsManager::Shutdown()
{
    // The order matters: the logger lets go first, the receivers are told while the flag still
    // lets ForEach through, and only then is it lowered. A receiver must not call this from within
    // ForEach, as it would wait for its own call to end.
    CLogger::GetInstance().SetReporter(nullptr);
    ForEach([](IAnalytics& analytics) { analytics.Shutdown(); });
    m_running = false;
    while (m_callers > 0) // a thread that was logging still uses the receivers
        std::this_thread::yield();
}

void CAnalyticsManager::LogEvent(const SAnalyticsEvent& event, bool alsoValue, uint32_t channel, uint32_t levelMask)
{
    uint32_t source = 0;
    // Events that pass here skip both switches and keep source 0, even on a channel that has
    // another one.
    if (!bypassChannels && channel != ANALYTICS_ALWAYS_SEND)
    {
        if (!enabled)
            return;
        // A channel beyond the table, 7 or more, throws std::out_of_range.
        const SAnalyticsChannel& settings = m_channels.at(channel);
        if (!settings.enabled)
            return;
        source = settings.source;
    }
    if (alsoValue)
        LogEventValue(event.name, event.parameters, event.value, event.valueText, channel, levelMask);
    ForEach(
        [&](IAnalytics& analytics)
        {
            if (analytics.AcceptsLevel(levelMask))
                analytics.LogEvent(GetUserID(), event, source);
        });
}

void CAnalyticsManager::LogEventValue(const std::string& name, const SAnalyticsParams& parameters, double value,
                                      const std::string& valueText, uint32_t channel, uint32_t levelMask)
{
    if (!IsSending())
        return;
    ForEach(
        [&](IAnalytics& analytics)
        {
            if (analytics.AcceptsLevel(levelMask))
                analytics.LogEventValue(name, parameters, value, valueText, channel);
        });
}

void CAnalyticsManager::StartTimedEvent(const std::string& name, const SAnalyticsParams& parameters)
{
    if (IsSending())
        ForEach([&](IAnalytics& analytics) { analytics.StartTimedEvent(name, parameters); });
}

void CAnalyticsManager::EndTimedEvent(const std::string& name, const SAnalyticsParams& parameters)
{
    if (IsSending())
        ForEach([&](IAnalytics& analytics) { analytics.EndTimedEvent(name, parameters); });
}

void CAnalyticsManager::SetCustomValue(const std::string& key, const std::string& value)
{
    // Unlike events, custom values and log lines go out even while sending is switched off.
    ForEach([&](IAnalytics& analytics) { analytics.SetCustomValue(key, value); });
}

void CAnalyticsManager::LogFormatted(std::string_view format,
                                     std::initializer_list<StringHelper::CFormatArgument> arguments)
{
    ForEach(
        [&](IAnalytics& analytics)
        {
            constexpr size_t c_longestMessage = 2047;
            // The text is put together here, inside the loop, so that its cost arises only for a
            // receiver that wants it.
            if (analytics.WantsMessages())
                analytics.LogMessage(StringHelper::VFormat(format, arguments).substr(0, c_longestMessage));
        });
}

void CAnalyticsManager::ReportError(const char* file, int line, const char* function, const char* message)
{
    LogFormatted("ERROR: %s(%d) %s %s", file, line, function, message);
}

void CAnalyticsManager::ReportAssertion(const char* message, const char* file, const char* function, int line)
{
    SAnalyticsEvent event("QZAssert");
    event.AddValue("message", message).AddValue("file", file).AddValue("function", function).AddIntValue("line", line);
    LogEvent(event, true, ANALYTICS_ASSERT, 2);
}

void CAnalyticsManager::ReportShaderError(const char* stage, const char* shader, const char* reason)
{
    SAnalyticsEvent event("ShaderError");
    event.AddValue("type", stage).AddValue("name", shader).AddValue("info", reason);
    LogEvent(event, true, ANALYTICS_FRAMEWORK, 2);
}

std::string CAnalyticsManager::GetUserID() const
{
    const std::string& user = QZManager::GetInstance().GetSession().GetUser().qzapiID;
    return user.empty() ? GetFallbackUserID() : user;
}

std::string GetFallbackUserID()
{
    const std::string device = GetDeviceID();
    // Without a device id the result is empty rather than a bare prefix; "ab12" becomes
    // "NO_ZARPab12".
    return device.empty() ? device : "NO_ZARP" + device;
}
