#pragma once

#include "Framework/Analytics/AnalyticsEvent.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"

#include <array>
#include <atomic>
#include <vector>

class IAnalytics;
struct SVersion;

// Channels of events; each can be switched off by itself.
enum eAnalyticsChannel : uint32_t
{
    ANALYTICS_GLOBAL = 0,
    ANALYTICS_ALWAYS_SEND = 1,
    ANALYTICS_GAMEPLAY = 2,
    ANALYTICS_NETWORK = 3,
    ANALYTICS_ACCOUNT = 4,
    ANALYTICS_FRAMEWORK = 5,
    ANALYTICS_ASSERT = 6,
};

// Hands what the program reports to every registered receiver, failed assertions among it. Receivers are added and the
// manager is shut down on the main thread; any thread may log.
class CAnalyticsManager : private ILogReporter
{
public:
    static CAnalyticsManager& GetInstance();

    // The receiver is borrowed until Shutdown has returned. When it isn't initialised now, it hears nothing until
    // somebody calls its Init.
    void AddAnalytics(IAnalytics* analytics, const std::string& key, const SVersion& version,
                      bool initialiseNow = true);

    void LogEvent(const SAnalyticsEvent& event, bool alsoValue = true, uint32_t channel = ANALYTICS_GLOBAL,
                  uint32_t levelMask = 2);
    void LogEventValue(const std::string& name, const SAnalyticsParams& parameters, double value,
                       const std::string& valueText, uint32_t channel, uint32_t levelMask);
    template <class... Arguments> void LogFormatted(std::string_view format, const Arguments&... arguments)
    {
        LogFormatted(format, {StringHelper::CFormatArgument(arguments)...});
    }
    void LogFormatted(std::string_view format, std::initializer_list<StringHelper::CFormatArgument> arguments);
    void StartTimedEvent(const std::string& name, const SAnalyticsParams& parameters);
    void EndTimedEvent(const std::string& name, const SAnalyticsParams& parameters);
    void SetCustomValue(const std::string& key, const std::string& value);

    void Shutdown();

    // The online user's id, without one a text made of the device's.
    std::string GetUserID() const;

    std::atomic<bool> enabled = true;         // off: only ANALYTICS_ALWAYS_SEND passes
    std::atomic<bool> bypassChannels = false; // on: everything passes, whatever is switched off

private:
    CAnalyticsManager() = default;
    void ReportError(const char* file, int line, const char* function, const char* message) override;
    void ReportAssertion(const char* message, const char* file, const char* function, int line) override;
    void ReportShaderError(const char* stage, const char* shader, const char* reason) override;

    bool IsSending() const { return enabled || bypassChannels; }
    // The receivers that listen now.
    template <class Call> void ForEach(const Call& call) const;

    struct SAnalyticsChannel
    {
        bool enabled = true;
        uint32_t source = 0;
    };

    // Filled at start-up, before other threads log; shutting down only lowers the flag.
    std::vector<IAnalytics*> m_backEnds;
    std::atomic<bool> m_running = false;
    mutable std::atomic<int> m_callers = 0; // those in ForEach
    std::array<SAnalyticsChannel, 7> m_channels{{{}, {}, {}, {}, {}, {}, {true, 1}}};
};

std::string GetFallbackUserID();
