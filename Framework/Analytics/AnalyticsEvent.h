#pragma once

#include <cstdint>
#include <map>
#include <string>

using SAnalyticsParams = std::map<std::string, std::string>;

// Something worth counting: a name and its parameters. A key that is there already keeps its first value.
struct SAnalyticsEvent
{
    explicit SAnalyticsEvent(std::string name) : name(std::move(name)) {}

    SAnalyticsEvent& AddValue(const std::string& key, const std::string& text);
    SAnalyticsEvent& AddIntValue(const std::string& key, int32_t number);
    SAnalyticsEvent& AddUnsignedValue(const std::string& key, uint32_t number)
    {
        return AddValue(key, std::to_string(number));
    }
    SAnalyticsEvent& AddKeyOrValue(const std::string& text); // keys and values in turn

    std::string name;
    double value = 0.0;
    std::string valueText;
    SAnalyticsParams parameters;

private:
    bool m_expectKey = true;
    std::string m_pendingKey;
};
