/*
 * Lays a popup panel over a HUD panel to show which of them receives a click. Both are child
 * screens that record pointer starts and draw a small mark at each, so a mark tells who got the
 * input. The scene keeps plain pointers to both, while the screens themselves are handed to
 * AddChild.
 */
#include "Tests/Scenes/PopupOverHudScene.h"

#include "Framework/Graphics/Render/RenderManager.h"
#include "Framework/IO/Input.h"
#include "Tests/Scenes/Scene.h"

namespace
{

const CSceneEntry s_popupOverHud("PopupOverHud", "Clicks on a popup never reach the HUD under it",
                                 [] { return std::make_unique<CPopupOverHudScene>(); });

struct SPanelQuad : IRenderable
{
    SObjectDrawState GetDrawState() const override { return {nullptr, 0, eBaseObjectType::Coloured}; }
};

void DrawPanelQuad(float left, float top, float right, float bottom, CRGBA colour)
{
    // Two triangles share the diagonal from top left to bottom right, so those two corners are
    // written twice.
    auto* const corners = CRenderManager::GetInstance().GetBatchForObject(SPanelQuad())->Append<SColouredVertex>(6);
    corners[0] = corners[5] = {left, top, colour};
    corners[1] = {right, top, colour};
    corners[2] = corners[3] = {right, bottom, colour};
    corners[4] = {left, bottom, colour};
}

} // namespace

CClickPanel::CClickPanel(const char* name, float left, float top, float right, float bottom, bool light)
    : CBaseScreen(name), m_left(left), m_top(top), m_right(right), m_bottom(bottom), m_light(light)
{
}

void CClickPanel::ProcessInput(const SGameTime&)
{
    // The position isn't compared with the panel's edges: a start anywhere counts if the input
    // reaches this screen.
    if (input->IsPointerState(0, CInput::POINTER_BEGAN))
        m_clicks.push_back(input->GetPointer(0).start);
}

void CClickPanel::Draw()
{
    constexpr float c_mark = 4.0f;
    DrawPanelQuad(m_left, m_top, m_right, m_bottom, m_light ? CRGBA(240, 226, 190, 255) : CRGBA(64, 110, 142, 255));
    for (const CVec2& click : m_clicks)
        DrawPanelQuad(click.x - c_mark, click.y - c_mark, click.x + c_mark, click.y + c_mark, CRGBA(214, 64, 48, 255));
}

CPopupOverHudScene::CPopupOverHudScene() : CBaseScreen("PopupOverHud") {}

void CPopupOverHudScene::Init(const IScreenData* data)
{
    CBaseScreen::Init(data);
    m_hud = AddChild(std::make_unique<CClickPanel>("Hud", -85.0f, 0.0f, 597.0f, 384.0f, false));
    m_popup = AddChild(std::make_unique<CClickPanel>("Popup", 128.0f, 96.0f, 384.0f, 288.0f, true), nullptr, 0, -1.0f);
    // Without this flag the HUD would record the popup's clicks too.
    m_popup->AddFlags(SCREEN_BLOCKS_INPUT);
}

void CPopupOverHudScene::BackButtonPressed()
{
    if (m_popup)
        m_popup->MarkForRemoval();
    // Dropped at once, so GetPopup returns null from here on and a second press does nothing.
    m_popup = nullptr;
}
