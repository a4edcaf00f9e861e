/*
 * Draws two rectangles straight into the render manager's batch, with no sprite objects: a brown
 * one over all that is visible and a green one inside it. Their size is worked out anew at each
 * draw, so the field follows a change of the view.
 */
#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// Draws nothing itself. Its state, without a texture, is what the render manager needs to pick the
// batch for plain coloured corners.
struct SFieldRectangle : IRenderable
{
    SObjectDrawState GetDrawState() const override { return {nullptr, 0, eBaseObjectType::Coloured}; }
};

void DrawRectangle(float left, float top, float right, float bottom, CRGBA colour)
{
    // Two triangles make six corners, so two opposite corners of the rectangle are written twice.
    // Append gives room for exactly these six, and all have to be filled.
    auto* const corners =
        CRenderManager::GetInstance().GetBatchForObject(SFieldRectangle())->Append<SColouredVertex>(6);
    corners[0] = {left, top, colour};
    corners[1] = {right, top, colour};
    corners[2] = {right, bottom, colour};
    corners[3] = {right, bottom, colour};
    corners[4] = {left, bottom, colour};
    corners[5] = {left, top, colour};
}

class CFieldScreen : public CBaseScreen
{
public:
    CFieldScreen() : CBaseScreen("FieldScreen") {}
    void Draw() override
    {
        constexpr float c_border = 8.0f;
        constexpr CRGBA c_fence{122, 79, 42, 255};
        constexpr CRGBA c_grass{126, 200, 80, 255};

        const CScreenSettings& screen = CScreenSettings::GetInstance();
        const float visibleWidth = screen.GetViewWidth();
        // The view lies centred on the screen's width and may be wider. With a width of 512 and a
        // view of 600, left is -44 and right is 556.
        const float left = (static_cast<float>(screen.width) - visibleWidth) * 0.5f;
        const float right = left + visibleWidth;
        const float bottom = static_cast<float>(screen.height);
        DrawRectangle(left, 0.0f, right, bottom, c_fence);
        // Drawn second, so it covers the fence except for a border of 8 units.
        DrawRectangle(left + c_border, c_border, right - c_border, bottom - c_border, c_grass);
    }
};

const CSceneEntry s_field("Field", "The bordered field that fills the viewport",
                          [] { return std::make_unique<CFieldScreen>(); });

} // namespace
