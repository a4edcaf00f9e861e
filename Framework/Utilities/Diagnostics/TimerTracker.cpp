/*
 * Adds measured seconds to named sections and passes the whole table to listeners on request.
 */
#include "Framework/Utilities/Diagnostics/TimerTracker.h"

void CTimerTracker::AddTime(const std::string& section, double seconds)
{
    m_sections[section].total += seconds;
}

void CTimerTracker::AddSubTime(const std::string& section, const std::string& subSection, double seconds)
{
    // A find, because indexing would create the section. The section's own total is not raised by
    // its parts.
    const auto found = m_sections.find(section);
    if (found != m_sections.end())
        found->second.subSections[subSection].total += seconds;
}

void CTimerTracker::AddListener(ITimerTrackerListener* listener)
{
    m_listeners.push_back(listener);
}

void CTimerTracker::RemoveListener(ITimerTrackerListener* listener)
{
    std::erase(m_listeners, listener);
}

void CTimerTracker::Report() const
{
    // Listeners must not be added or removed from within TimesChanged, as this walks the list
    // itself.
    for (ITimerTrackerListener* listener : m_listeners)
        listener->TimesChanged(m_sections);
}
