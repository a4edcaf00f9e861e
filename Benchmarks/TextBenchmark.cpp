// Labels of the HUD change often and are drawn every frame: laying out a character and drawing one should cost far less
// than a microsecond.

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderQueue.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Tests/Support/TestFont.h"

#include <benchmark/benchmark.h>

#include <deque>
#include <string>

namespace
{

const std::string c_paragraph =
    "Plimbs follow their path to the exit. Place monkeys beside it, and they pop the Plimbs "
    "layer by layer; each layer earns you a coin.";

void LayOutAParagraph(benchmark::State& state)
{
    // The switch is global and stays on for the benchmarks that run after this one.
    LegacyFeatures::LegacyTextLayout = true;
    const CTestFont font;
    CTextObject text(font, c_paragraph);
    for (auto _ : state)
    {
        text.SetWrapWidth(300.0f);
        text.RefreshVertices();
    }
    // Counts characters, so the rate reported is characters a second, not paragraphs.
    state.SetItemsProcessed(state.iterations() * int64_t(c_paragraph.size()));
}
BENCHMARK(LayOutAParagraph);

void DrawLabels(benchmark::State& state)
{
    constexpr int c_labels = 100;
    const CTestFont font(state.range(0) != 0);
    // A deque leaves its elements where they are while it grows, so no label is moved once it is
    // made.
    std::deque<CTextObject> labels;
    for (int i = 0; i < c_labels; ++i)
        labels.emplace_back(CVec2(0.0f, float(i)), font, "1280 coins");
    for (auto _ : state)
    {
        for (CTextObject& label : labels)
            label.Draw(true);
        // Ending the frame is part of the measured time, shared by the hundred labels.
        CRenderManager::GetInstance().ResetState();
        CRenderQueue::GetInstance().SwapBuffers();
    }
    // Here an item is a whole label of ten characters; a character costs a tenth of the time for
    // each item.
    state.SetItemsProcessed(state.iterations() * c_labels);
}
// Runs twice, and the argument reaches the font's constructor as false and then true.
BENCHMARK(DrawLabels)->ArgName("distances")->Arg(0)->Arg(1);

} // namespace

BENCHMARK_MAIN();
