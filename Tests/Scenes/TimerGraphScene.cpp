/*
 * Feeds a timer graph with invented times, so that it can be watched without a game running.
 * Process adds to the running total of each section and hands the whole set to the graph, which
 * Draw shows.
 */
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Widgets/TimerTrackerGraph.h"
#include "Framework/Utilities/GameTime.h"
#include "Tests/Scenes/Scene.h"

#include <cmath>
#include <memory>

namespace
{

// Three sections, of which one is left out after two seconds.
class CTimerGraphScene : public CBaseScreen
{
public:
    CTimerGraphScene() : CBaseScreen("TimerGraph") {}

    void PreloadAssets() override { StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_20"); }
    void Activate() override
    {
        CBaseScreen::Activate();
        m_graph = std::make_unique<CTimerTrackerGraph>(fontManager->GetFont("oetztype_20"));
        m_graph->SetXY(120, 60);
        m_graph->SetScale(3.0f, 3.0f);
    }
    void Process(const SGameTime& time) override
    {
        const double now = time.totalTime;
        // Adds between 0.001 and 0.007 in each frame, in a slow wave.
        m_sections["draw"].total += 0.004 + 0.003 * std::sin(now * 5.0);
        // Peaks briefly, in the first 0.03 of each half second.
        m_sections["input"].total += std::fmod(now, 0.5) < 0.03 ? 0.002 : 0.0001;
        // The amount added shrinks from 0.02 at the start to 0 at two seconds. Later calls of
        // erase find nothing to remove.
        if (now < 2.0)
            m_sections["load"].total += 0.01 * (2.0 - now);
        else
            m_sections.erase("load");
        m_graph->TimesChanged(m_sections);
    }
    void Draw() override { m_graph->Draw(true); }

private:
    TimerSections m_sections;
    std::unique_ptr<CTimerTrackerGraph> m_graph;
};

const CSceneEntry s_timerGraph("TimerGraph", "Where the time goes, by section",
                               [] { return std::make_unique<CTimerGraphScene>(); });

} // namespace
