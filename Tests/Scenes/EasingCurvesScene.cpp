/*
 * Plots each type of transition as a curve with a dot that runs along it. Init builds all plots at
 * once; afterwards Process just moves the dots and Draw draws the tree. The curve is computed
 * straight from the easing function, while the dot gets its place from the transition manager, so
 * a dot that leaves its curve shows that the two disagree.
 */
#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Objects/DebugShapes.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// Six by three plots, in the order of TRANSITION_TYPE: time to the right, the value from the lower line to the upper
// one. A dot runs along each.
class CEasingCurvesScene : public CBaseScreen
{
public:
    CEasingCurvesScene() : CBaseScreen("EasingCurves") {}
    ~CEasingCurvesScene() override { m_root.DeleteChildren(); }

    void Init(const IScreenData* data) override
    {
        CBaseScreen::Init(data);
        StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_16");
        // Six to a row, 82 units apart, with rows 120 apart. Type 7 comes to column 1 of row 1, so
        // its corner is at (98, 150).
        for (int type = 0; type < TRANSITION_COUNT; ++type)
            AddPlot(TRANSITION_TYPE(type), 16.0f + float(type % 6) * 82.0f, 30.0f + float(type / 6) * 120.0f);
    }

    void Process(const SGameTime&) override
    {
        // The transitions run between screen coordinates, so their values are used as they are.
        for (const SDot& dot : m_dots)
            dot.quad->SetXY(transitions->GetValue(dot.time), transitions->GetValue(dot.value));
    }

    void Draw() override { m_root.Draw(true); }

private:
    static constexpr float c_size = 64.0f;

    // The quad belongs to m_root; time and value are the numbers under which the transition
    // manager keeps the two movements.
    struct SDot
    {
        CColouredQuad* quad;
        int time;
        int value;
    };

    void AddPlot(TRANSITION_TYPE type, float left, float top)
    {
        auto* const frame = new CDebugLines({left, top}, CRGBA(150, 160, 170, 255));
        // Points pair up into lines, so two for each y give the upper and the lower edge.
        for (const float y : {0.0f, c_size})
        {
            frame->AddPoint(0.0f, y);
            frame->AddPoint(c_size, y);
        }
        m_root.AddChild(frame);

        auto* const curve = new CDebugLines({left, top}, c_White);
        const TransitionFunction ease = GetTransitionFunctionFromType(type);
        // 64 separate pieces. Inner points are added twice, as the end of one piece and the start
        // of the next, because the points are taken in pairs and not as a chain.
        for (float x = 0.0f; x < c_size; x += 1.0f)
        {
            // The arguments are time, start, change and duration. As y grows downwards, the value
            // starts at 64, the lower line, and changes by -64 to reach the upper one: the linear
            // type gives 48 at x 16.
            curve->AddPoint(x, ease(x, c_size, -c_size, c_size));
            curve->AddPoint(x + 1.0f, ease(x + 1.0f, c_size, -c_size, c_size));
        }
        m_root.AddChild(curve);

        m_root.AddChild(new CTextObject({left + c_size * 0.5f, top + c_size + 22.0f},
                                        fontManager->GetFont("oetztype_16"), c_TransitionNames[type]));

        SDot dot;
        dot.quad = new CColouredQuad(left, top + c_size, 4.0f, 4.0f);
        dot.quad->SetColour(CRGBA(240, 80, 60, 255));
        // Time runs linearly and only the value is eased. Both last one second and loop, so they
        // stay in step and the dot starts over at the lower left.
        dot.time = transitions->AddPersistentTransition(left, left + c_size, 1.0f, TRANSITION_LINEAR);
        dot.value = transitions->AddPersistentTransition(top + c_size, top, 1.0f, type);
        transitions->SetLooping(dot.time);
        transitions->SetLooping(dot.value);
        m_root.AddChild(dot.quad);
        m_dots.push_back(dot);
    }

    CBasePositionableObject m_root;
    std::vector<SDot> m_dots;
};

const CSceneEntry s_easingCurves("EasingCurves", "The eighteen ways from one value to another",
                                 [] { return std::make_unique<CEasingCurvesScene>(); });

} // namespace
