/*
 * Turns the running totals of the timer sections into stacked curves. Each TimesChanged call drops
 * the lines of vanished sections, creates those of new ones, records how much each total has grown
 * since the previous call and rebuilds the points.
 */
#include "Framework/Graphics/Widgets/TimerTrackerGraph.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/DebugShapes.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr size_t c_graphFrames = 120;
constexpr float c_graphHeight = 50.0f; // shared by all sections
constexpr CRGBA c_graphColour = {154, 223, 104, 255};

} // namespace

CTimerTrackerGraph::CTimerTrackerGraph(std::shared_ptr<CFont> font) : m_font(std::move(font)) {}

CTimerTrackerGraph::~CTimerTrackerGraph()
{
    DeleteChildren();
}

CTimerTrackerGraph::SLine CTimerTrackerGraph::CreateLine(const std::string& section)
{
    SLine line;
    line.curve = new CDebugLines({}, c_graphColour);
    AddChild(line.curve);
    CTextObject* const name = new CTextObject({-4.0f, 0.0f}, m_font, section);
    name->SetAlignment(SA_RIGHT, SA_BOTTOM);
    line.curve->AddChild(name);
    return line;
}

void CTimerTrackerGraph::TimesChanged(const TimerSections& sections)
{
    for (auto line = m_lines.begin(); line != m_lines.end();)
    {
        if (sections.contains(line->first))
        {
            ++line;
            continue;
        }
        // The name label is a child of the curve, so it is deleted along with it.
        line->second.curve->DeleteChildren();
        delete line->second.curve;
        line = m_lines.erase(line);
    }

    // The lower bound of 1 avoids a division by zero when there are no sections.
    const float height = c_graphHeight / static_cast<float>(std::max<size_t>(sections.size(), 1));
    float bottom = 0.0f;
    for (const auto& [name, section] : sections)
    {
        auto found = m_lines.find(name);
        if (found == m_lines.end())
            found = m_lines.emplace(name, CreateLine(name)).first;
        SLine& line = found->second;
        // The exchange stores the new total and returns the old one: 2.0 followed by 2.5 adds 0.5.
        // A new line starts at 0, so its first sample is the whole total.
        line.added.push_back(static_cast<float>(section.total - std::exchange(line.total, section.total)));
        line.largest = std::max(line.largest, line.added.back());
        if (line.added.size() > c_graphFrames)
            line.added.erase(line.added.begin());

        bottom += height;
        line.curve->SetXY(0.0f, bottom);
        line.curve->ClearPoints();
        // Two sections get 25 units each, so the largest sample rises 22.5. If nothing was
        // measured yet, the curve stays flat.
        const float scale = line.largest > 0.0f ? 0.9f * height / line.largest : 0.0f;
        // Each pair of points is one segment, so 120 samples give 119 segments and a single sample
        // gives none.
        for (size_t frame = 1; frame < line.added.size(); ++frame)
        {
            line.curve->AddPoint(static_cast<float>(frame - 1), -line.added[frame - 1] * scale);
            line.curve->AddPoint(static_cast<float>(frame), -line.added[frame] * scale);
        }
    }
}
