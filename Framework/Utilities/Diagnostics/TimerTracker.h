#pragma once

#include <map>
#include <string>
#include <vector>

// Takes measured times by the name of what was measured.
class ITimer
{
public:
    virtual ~ITimer() = default;
    virtual void AddTime(const std::string& section, double seconds) = 0;
    virtual void AddSubTime(const std::string& section, const std::string& subSection, double seconds) = 0;
};

struct STimerSection
{
    double total = 0.0; // seconds
    std::map<std::string, STimerSection> subSections;
};
using TimerSections = std::map<std::string, STimerSection>;

// Shows the times of a CTimerTracker.
class ITimerTrackerListener
{
public:
    virtual ~ITimerTrackerListener() = default;
    virtual void TimesChanged(const TimerSections& sections) = 0;
};

// Sums up the time that each part of the program takes over its run. Main thread only.
class CTimerTracker : public ITimer
{
public:
    void AddTime(const std::string& section, double seconds) override;
    // A section that nothing was added to yet has no parts: the time is dropped.
    void AddSubTime(const std::string& section, const std::string& subSection, double seconds) override;

    const TimerSections& GetSections() const { return m_sections; }

    void AddListener(ITimerTrackerListener* listener);
    void RemoveListener(ITimerTrackerListener* listener);
    // Hands the sections to the listeners; the application calls it at the end of each frame.
    void Report() const;

private:
    TimerSections m_sections;
    std::vector<ITimerTrackerListener*> m_listeners;
};
