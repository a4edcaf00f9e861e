/*
 * Draws small scenes through the real render layer and checks single pixels of the finished
 * picture, together with the lines logged on the way. Most scenes are a CDrawingScene, whose
 * drawing is a lambda written in the test; FillScreen covers the whole picture, so that what
 * remains visible shows the scissor or the shader at work. The tests follow one order: open the
 * scene, clear the log so that only the frames under test count, step, and then take the picture.
 */
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Utilities/StringHelper.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/SceneRunner.h"

#include <gmock/gmock.h>

#include <functional>

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{

class CDrawingScene : public CBaseScreen
{
public:
    explicit CDrawingScene(std::function<void()> draw) : CBaseScreen("Drawing"), m_draw(std::move(draw)) {}
    void Draw() override { m_draw(); }

private:
    // The lambdas may hold references to locals of a test, while the runner that owns the scene is
    // a fixture member and outlives them. Frames must therefore be run from the test body only.
    std::function<void()> m_draw;
};

// One triangle is enough: its long side lies on x + y = 2000, and the far corner of the layout,
// 512 by 384 units, has a sum of just 896.
void FillScreen(CRGBA colour)
{
    struct SFill : IRenderable
    {
        // No texture and no shader of its own; the second value is the hash of a shader's name, as
        // SGlow uses it below.
        SObjectDrawState GetDrawState() const override { return {nullptr, 0, eBaseObjectType::Coloured}; }
    };
    auto* const out = CRenderManager::GetInstance().GetBatchForObject(SFill())->Append<SColouredVertex>(3);
    out[0] = {-1000, -1000, colour};
    out[1] = {3000, -1000, colour};
    out[2] = {-1000, 3000, colour};
}

constexpr CRGBA c_red{255, 0, 0, 255};
constexpr CRGBA c_green{0, 255, 0, 255};
constexpr CRGBA c_blue{0, 0, 255, 255};

} // namespace

class GLRenderLayerPicture : public testing::Test
{
protected:
    GLRenderLayerPicture() : m_runner({1024, 768}) {} // two pixels a unit, and nothing beside the layout

    // Declared before the runner, so it is there when the runner is built and still there when the
    // runner is destroyed.
    CLogCapture m_log;
    CSceneRunner m_runner;
};

TEST_F(GLRenderLayerPicture, AnInnerScissorOnlyNarrowsTheOuterOne)
{
    ASSERT_TRUE(m_runner.Open(std::make_unique<CDrawingScene>(
        []
        {
            // The outer scissor spans x 100 to 300 and y 100 to 200, the inner one x 200 to 400
            // and y 50 to 150. Green may appear only where they meet, x 200 to 300 and y 100 to
            // 150.
            RenderSystem::PushScissor(100, 100, 200, 100);
            FillScreen(c_red);
            RenderSystem::PushScissor(200, 50, 200, 100);
            FillScreen(c_green);
            RenderSystem::PopScissor();
            RenderSystem::PushScissor(400, 300, 50, 50); // does not meet the outer one
            FillScreen(c_blue);
            RenderSystem::PopScissor();
            RenderSystem::PopScissor();
        })));
    m_log.m_lines.clear();
    m_runner.Step(2);
    const SPicture picture = m_runner.TakePicture();
    // Takes layout units and reads the pixel at twice the place, so (299, 149) is pixel (598,
    // 298).
    const auto at = [&picture](int x, int y) { return picture.At(x * 2, y * 2); };
    EXPECT_EQ(at(100, 100), c_red);
    EXPECT_EQ(at(99, 100), c_Black);
    EXPECT_EQ(at(200, 100), c_green);
    EXPECT_EQ(at(299, 149), c_green);
    // The far edges are exclusive: at y 150 the inner scissor has ended and red shows, and at x
    // 300 the outer one has ended too and nothing is drawn.
    EXPECT_EQ(at(299, 150), c_red);
    EXPECT_EQ(at(300, 149), c_Black);
    // The middle of the blue square. Scissors that do not meet must leave an empty area, not lift
    // the limit.
    EXPECT_EQ(at(425, 325), c_Black);
    EXPECT_THAT(m_log.m_lines, ElementsAre()); // OpenGL refused nothing
}

TEST_F(GLRenderLayerPicture, ShaderFilesDrawWhatTheirNamesSay)
{
    ASSERT_TRUE(m_runner.Open("Shaders")) << m_runner.GetError();
    m_log.m_lines.clear();
    m_runner.Step(2);
    const SPicture picture = m_runner.TakePicture();
    const auto at = [&picture](float x, float y) { return picture.At(int(x * 2), int(y * 2)); };
    EXPECT_THAT(m_log.m_lines, ElementsAre()); // every parameter reached its shader

    // The Plimb's belly: coloured, half grey, grey.
    const CRGBA colour = at(64, 120);
    const CRGBA half = at(320, 120);
    const CRGBA grey = at(448, 120);
    EXPECT_GT(colour.r, colour.g + 100);
    EXPECT_EQ(at(192, 120), colour);
    // Mixing half way to a grey, where red equals green, halves the distance between red and
    // green; 2 allows for rounding.
    EXPECT_NEAR(half.r - half.g, (colour.r - colour.g) / 2, 2);
    EXPECT_EQ(grey.r, grey.g);
    EXPECT_EQ(grey.g, grey.b);

    // The ring, 45 units from its middle: red all round, then red over blue, then with a white edge.
    constexpr float ring = 45.0f;
    // Lies outside the red band, where the plain ring is still black and the third one has its
    // white edge.
    constexpr float edge = 63.0f;
    EXPECT_EQ(at(256, 290 + edge), c_Black);
    EXPECT_EQ(at(412, 290 + edge), c_White);
    EXPECT_EQ(at(100, 290 - ring), c_red);
    EXPECT_EQ(at(100, 290 + ring), c_red);
    EXPECT_EQ(at(100, 290), c_Black);
    EXPECT_GT(at(256, 290 - ring).r, at(256, 290 - ring).b + 100);
    EXPECT_GT(at(256, 290 + ring).b, at(256, 290 + ring).r + 100);
}

TEST_F(GLRenderLayerPicture, ABrokenShaderIsReportedAndTheFrameGoesOn)
{
    // Raised after opening and lowered by the first drawing, so the faulty calls are made once and
    // after the log was cleared. Without this their lines would be logged again with each further
    // drawing.
    bool queues = false;
    ASSERT_TRUE(m_runner.Open(std::make_unique<CDrawingScene>(
        [&queues]
        {
            const uint32_t coloured = StringHelper::HashFNV1a("coloured");
            // Twenty floats are 80 bytes, 16 more than the 64 of a four by four matrix, so they
            // cannot fit in ModelViewProj.
            const float values[20] = {};
            if (queues)
            {
                RenderSystem::AddShader("broken", "void main(void) { nonsense; }", "void main(void) {}");
                RenderSystem::AddShader("missing");
                RenderSystem::SetShaderParameter(coloured, "ModelViewProj", values, sizeof(values));
                RenderSystem::SetShaderParameter(coloured, "Nothing", values, 4);
            }
            queues = false;
            FillScreen(c_green);
        })));
    m_log.m_lines.clear();
    queues = true;
    m_runner.Step(2);
    EXPECT_EQ(m_runner.TakePicture().At(512, 384), c_green);
    // Exactly these five lines in this order; one report too many fails the test as well.
    EXPECT_THAT(m_log.m_lines,
                ElementsAre(HasSubstr("Shader problems for shader 'broken.vert'"), HasSubstr("Error loading file"),
                            HasSubstr("Could not find vertex shader at path 'Assets/Shaders/missing.vert'"),
                            HasSubstr("80 bytes at 0 do not fit"), HasSubstr("unknown parameter 'Nothing'")));
}

TEST_F(GLRenderLayerPicture, AShaderAddedAgainDrawsAnewAtOnce)
{
    struct SGlow : IRenderable
    {
        SObjectDrawState GetDrawState() const override
        {
            return {nullptr, StringHelper::HashFNV1a("glow"), eBaseObjectType::Textured};
        }
    };
    // Steers the drawing: empty draws nothing, because the shader does not exist yet; a list of
    // four numbers adds the shader with that colour; "added" draws with what is there.
    std::string colour;
    ASSERT_TRUE(m_runner.Open(std::make_unique<CDrawingScene>(
        [&colour]
        {
            if (colour.empty())
                return;
            if (colour != "added")
                RenderSystem::AddShader("glow",
                                        "// Comments may stand before the version, other lines may not.\n#version 120\n"
                                        "attribute lowp vec4 Pos; uniform mat4 ModelViewProj;"
                                        "void main(void) { gl_Position = ModelViewProj * Pos; }",
                                        "void main(void) { gl_FragColor = vec4(" + colour + "); }");
            // Set in the same drawing that added the shader, so later ones do not add it again.
            // The triangle below already uses the new shader in this frame.
            colour = "added";
            auto* const out = CRenderManager::GetInstance().GetBatchForObject(SGlow())->Append<STexturedVertex>(3);
            out[0] = {0, 0, c_White, 0, 0};
            out[1] = {1000, 0, c_White, 0, 0};
            out[2] = {0, 1000, c_White, 0, 0};
        })));
    m_log.m_lines.clear();
    colour = "0, 1, 0, 1";
    m_runner.Step(2);
    EXPECT_EQ(m_runner.TakePicture().At(512, 384), c_green);
    // The same name with another source must replace the first shader. The vertices are white, so
    // blue can only come from the new fragment shader.
    colour = "0, 0, 1, 1";
    m_runner.Step(2);
    EXPECT_EQ(m_runner.TakePicture().At(512, 384), c_blue);
    EXPECT_THAT(m_log.m_lines, ElementsAre());
}
