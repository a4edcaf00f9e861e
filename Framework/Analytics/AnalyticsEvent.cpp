/*
 * Collects parameters as text; each call returns the event, so that calls can be chained.
 */
#include "Framework/Analytics/AnalyticsEvent.h"

SAnalyticsEvent& SAnalyticsEvent::AddValue(const std::string& key, const std::string& text)
{
    parameters.emplace(key, text);
    return *this;
}

SAnalyticsEvent& SAnalyticsEvent::AddIntValue(const std::string& key, int32_t number)
{
    return AddValue(key, std::to_string(number));
}

SAnalyticsEvent& SAnalyticsEvent::AddKeyOrValue(const std::string& text)
{
    // "level" and then "3" store level = 3; a last key without a value is dropped.
    if (m_expectKey)
        m_pendingKey = text;
    else
        AddValue(m_pendingKey, text);
    m_expectKey = !m_expectKey;
    return *this;
}
