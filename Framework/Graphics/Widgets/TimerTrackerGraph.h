#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Utilities/Diagnostics/TimerTracker.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

class CDebugLines;
class CFont;

// Shows where the time goes: a curve for each section of the tracker, with what was added to it in each of the last
// frames. Every curve reaches its full height at the largest value that its section has seen.
class CTimerTrackerGraph : public CBasePositionableObject, public ITimerTrackerListener
{
public:
    explicit CTimerTrackerGraph(std::shared_ptr<CFont> font);
    ~CTimerTrackerGraph() override;

    void TimesChanged(const TimerSections& sections) override;
    void OnDeleteChildren() override { m_lines.clear(); }

private:
    struct SLine
    {
        CDebugLines* curve = nullptr; // a child, which carries its name
        std::vector<float> added;     // seconds a frame, the oldest first
        double total = 0.0;
        float largest = 0.0f;
    };

    SLine CreateLine(const std::string& section);

    std::shared_ptr<CFont> m_font;
    std::map<std::string, SLine> m_lines; // by section
};
