#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Math/Vec2.h"

#include <vector>

// A coloured panel that marks where it was clicked.
class CClickPanel : public CBaseScreen
{
public:
    CClickPanel(const char* name, float left, float top, float right, float bottom, bool light);

    void ProcessInput(const SGameTime& time) override;
    void Draw() override;

    const std::vector<CVec2>& GetClicks() const { return m_clicks; }

private:
    float m_left, m_top, m_right, m_bottom;
    bool m_light;
    std::vector<CVec2> m_clicks;
};

// A HUD with a popup over it: while the popup is open no click reaches the HUD. Escape closes the popup.
class CPopupOverHudScene : public CBaseScreen
{
public:
    CPopupOverHudScene();
    void Init(const IScreenData* data) override;
    void BackButtonPressed() override;

    CClickPanel* GetHud() const { return m_hud; }
    CClickPanel* GetPopup() const { return m_popup; } // null once closed

private:
    CClickPanel* m_hud = nullptr;
    CClickPanel* m_popup = nullptr;
};
