/*
 * Fills one set of line points in two ways: as a rectangle split into ten parts each way with its
 * size written beside it, or as a grid with a line every 10 units over the screen. Both ways clear
 * the old points first, so the latest call decides what is shown.
 */
#include "Framework/Graphics/Widgets/Ruler.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/DebugShapes.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"

#include <algorithm>

CRuler::CRuler(const std::shared_ptr<CFont>& font)
    : m_lines(new CDebugLines({0.0f, 0.0f}, CRGBA(255, 255, 0, 160))), m_widthLabel(new CTextObject(font, "")),
      m_heightLabel(new CTextObject(font, ""))
{
    AddChild(m_lines);
    AddChild(m_widthLabel);
    AddChild(m_heightLabel);
}

CRuler::~CRuler()
{
    DeleteChildren();
}

void CRuler::OnDeleteChildren()
{
    // With the pointers null, SetWH and ShowScreenGrid return at once instead of using deleted
    // children.
    m_lines = nullptr;
    m_widthLabel = m_heightLabel = nullptr;
}

void CRuler::SetWH(float width, float height)
{
    if (!m_lines)
        return;
    m_lines->ClearPoints();
    // Eleven lines each way bound ten equal parts: at a width of 200, i = 3 gives x = 60.
    for (int i = 0; i <= 10; ++i)
    {
        const float x = width * i / 10.0f;
        const float y = height * i / 10.0f;
        AddLine({0.0f, y}, {width, y});
        AddLine({x, 0.0f}, {x, height});
    }
    // The labels stand outside the rectangle.
    m_widthLabel->SetVisible(true);
    m_widthLabel->SetX(width * 0.5f);
    m_widthLabel->SetText(StringHelper::Format("%.0f", width));
    // The label stays at y = 0, so the sign of the height picks the side that is away from the
    // rectangle.
    m_widthLabel->SetVerticalAlignment(height > 0.0f ? SA_BOTTOM : SA_TOP);
    m_heightLabel->SetVisible(true);
    m_heightLabel->SetY(height * 0.5f);
    m_heightLabel->SetText(StringHelper::Format("%.0f", height));
    m_heightLabel->SetHorizontalAlignment(width > 0.0f ? SA_RIGHT : SA_LEFT);
}

void CRuler::ShowScreenGrid()
{
    if (!m_lines)
        return;
    SetXY(0.0f, 0.0f);
    m_lines->ClearPoints();
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const float height = static_cast<float>(screen.height);
    // Covers the widest allowed aspect: a height of 600 and a maxAspect of 2 give at least 1200.
    const float width = std::max(height * screen.maxAspect, static_cast<float>(screen.logicalWidth));
    for (float x = 0.0f; x < width; x += 10.0f)
        AddLine({x, 0.0f}, {x, height});
    for (float y = 0.0f; y < height; y += 10.0f)
        AddLine({0.0f, y}, {width, y});
    m_widthLabel->SetVisible(false);
    m_heightLabel->SetVisible(false);
}

void CRuler::AddLine(CVec2 from, CVec2 to)
{
    m_lines->AddPoint(from.x, from.y);
    m_lines->AddPoint(to.x, to.y);
}
