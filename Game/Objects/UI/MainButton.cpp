/*
 * Puts an icon, a label and two overlays on a sprite button and keeps its look and its click area
 * in step with them. The parts are children of the button, and the member pointers only refer to
 * them, so they are null when a part was not made or the children are gone. The lock overlay and
 * SetEnabled share one dimmed look.
 */
#include "Game/Objects/UI/MainButton.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/TextObject.h"

#include <algorithm>

CMainButton::CMainButton(CInput* input, IButtonDelegate* delegate, const std::string& name, const std::string& label,
                         SSpriteInfo* button, SSpriteInfo* icon, const SMainButtonDef& definition)
    : CSpriteButton(input, name, button, true, 0.0f, 0.0f), m_definition(definition)
{
    AddDelegate({1, BE_CLICK, delegate});
    if (icon)
        m_icon = AddSprite(icon, definition.iconX, definition.iconY);
    if (label.empty())
        return;
    m_label = AddLabel(definition.font, label, definition.labelX, definition.labelY, definition.labelColour);
    m_label->SetWrapWidth(definition.labelWrapWidth);
    m_label->SetAlignment(definition.labelAlignH, definition.labelAlignV);
    m_label->RefreshVertices();
}

// The children are going away, so the pointers are cleared; ShowOverlay, SetDimmed and
// SetLabelText check them for null.
void CMainButton::OnDeleteChildren()
{
    m_icon = m_lockOverlay = m_badgeOverlay = nullptr;
    m_label = nullptr;
}

// Widens the click area from the button's quad to the box around it and its visible, non-empty
// texts. If the quad ends at y 50 and a label reaches from 55 to 75, the area ends at 75 and the
// gap between takes clicks too. Without vertices the base class's result stands.
void CMainButton::UpdateInputMatrix()
{
    CSpriteButton::UpdateInputMatrix();
    if (m_vertices.empty())
        return;
    AABoundingBox2D area = GetQuadBounds(m_vertices);
    for (CBasePositionableObject* const child : GetChildren())
    {
        auto* const text = dynamic_cast<CTextObject*>(child);
        if (!text || !text->IsVisible() || text->GetText().empty())
            continue;
        // The text may have changed since it was last laid out, so its edges are refreshed before
        // they are read.
        text->RefreshVertices();
        area = {std::min(area.minX, text->GetLeft()), std::max(area.maxX, text->GetRight()),
                std::min(area.minY, text->GetTop()), std::max(area.maxY, text->GetBottom())};
    }
    SetInputTransform(m_matrix, area);
}

// A disabled button leaves out the base class's response to a click.
void CMainButton::OnClicked()
{
    if (m_enabled)
        CSpriteButton::OnClicked();
}

void CMainButton::CreateOverlay(eOverlay kind, SSpriteInfo* cell, float x, float y)
{
    CSprite*& overlay = kind == OVERLAY_LOCK ? m_lockOverlay : m_badgeOverlay;
    overlay = AddSprite(cell, x, y);
    // An overlay starts hidden and waits for ShowOverlay.
    overlay->SetVisible(false);
}

void CMainButton::ShowOverlay(eOverlay kind, bool visible)
{
    CSprite* const overlay = kind == OVERLAY_LOCK ? m_lockOverlay : m_badgeOverlay;
    // Without a lock overlay the button is not dimmed either.
    if (!overlay)
        return;
    overlay->SetVisible(visible);
    if (kind == OVERLAY_LOCK)
        SetDimmed(visible);
}

void CMainButton::SetEnabled(bool enabled)
{
    m_enabled = enabled;
    SetDimmed(!enabled);
}

// The last call decides, whether it came from the lock or from SetEnabled. The icon gets its own,
// lower alpha.
void CMainButton::SetDimmed(bool dimmed)
{
    SetAlpha(dimmed ? 0.5f : 1.0f);
    if (m_icon)
        m_icon->SetAlpha(dimmed ? 0.3f : 1.0f);
}

CSprite* CMainButton::AddSprite(SSpriteInfo* cell, float x, float y)
{
    CSprite* const sprite = new CSprite(cell, false, x, y);
    AddChild(sprite);
    return sprite;
}

CTextObject* CMainButton::AddLabel(const std::shared_ptr<CFont>& font, const std::string& text, float x, float y,
                                   const CRGBA& colour)
{
    CTextObject* const label = new CTextObject({x, y}, font, text);
    label->SetColour(colour);
    label->RefreshVertices(); // callers place things by its width at once
    AddChild(label);
    return label;
}

// A button made without a label ignores this. The click area follows at the next
// UpdateInputMatrix.
void CMainButton::SetLabelText(const std::string& text)
{
    if (m_label)
        m_label->SetText(text);
}
