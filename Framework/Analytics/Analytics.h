#pragma once

#include "Framework/Analytics/AnalyticsEvent.h"

#include <atomic>

struct SVersion;

// A receiver of analytics: the manager hands on only to those that have set themselves up.
class IAnalytics
{
public:
    virtual ~IAnalytics() = default;

    virtual void Init(const std::string& key, const SVersion& version) = 0;
    virtual void LogMessage(const std::string& /*message*/) {}
    virtual void Shutdown() {}
    virtual void LogEventValue(const std::string& /*name*/, const SAnalyticsParams& /*parameters*/, double /*value*/,
                               const std::string& /*valueText*/, uint32_t /*channel*/)
    {
    }
    virtual void StartTimedEvent(const std::string& /*name*/, const SAnalyticsParams& /*parameters*/) {}
    virtual void EndTimedEvent(const std::string& /*name*/, const SAnalyticsParams& /*parameters*/) {}
    virtual void LogEvent(const std::string& /*userId*/, const SAnalyticsEvent& /*event*/, uint32_t /*source*/) {}
    virtual void SetCustomValue(const std::string& /*key*/, const std::string& /*value*/) {}
    virtual bool AcceptsLevel(uint32_t levelMask) const { return (levelMask & 2) != 0; }
    virtual void SetDoNotTrack(int32_t value) { doNotTrack = value; }

    // Whether LogMessage wants the program's log lines; while nobody does, none is put together.
    virtual bool WantsMessages() const { return false; }

    std::atomic<bool> initialised = false;
    std::atomic<int32_t> doNotTrack = 0; // 1: the player asks for it
};
