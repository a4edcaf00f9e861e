/*
 * Puts a Plimb into a sprite button as a child, fits its size and centres it vertically, then
 * draws it over the button and keeps its status effects running.
 */
#include "Game/Objects/UI/Hud/PlimbSelectionButton.h"

#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/StatusEffects/StatusEffect.h"

#include <algorithm>

CPlimbSelectionButton::CPlimbSelectionButton(CInput* input, float x, float y, SSpriteInfo* cell,
                                             const std::string& name, std::unique_ptr<CPlimb> plimb,
                                             float minimumHeight, float maximumHeight)
    : CSpriteButton(input, name, cell, true, x, y), m_plimb(std::move(plimb))
{
    if (!m_plimb)
        return;
    AddChild(m_plimb.get());
    const float height = m_plimb->GetBoundsMaximum().y - m_plimb->GetBoundsMinimum().y;
    // The bounds are taken as unscaled: height 50 at scale 2 shows as 100, a maximum of 80 cuts
    // that, and the new scale is 1.6.
    if (height > 0.0f)
        SetPlimbScale(std::clamp(height * m_plimb->GetScale().y, minimumHeight, maximumHeight) / height);
}

CPlimbSelectionButton::~CPlimbSelectionButton()
{
    DeleteChildren();
}

void CPlimbSelectionButton::OnDeleteChildren()
{
    // Leaves the pointer null, so the member's own destructor finds nothing to delete.
    m_plimb.reset();
}

void CPlimbSelectionButton::SetPlimbScale(float scale)
{
    m_plimb->SetScale(scale, scale);
    // Bounds from -10 to 30 at scale 2 have their middle at 20, so y becomes -20.
    m_plimb->SetXY(0.0f, -scale * (m_plimb->GetBoundsMinimum().y + m_plimb->GetBoundsMaximum().y) * 0.5f);
}

void CPlimbSelectionButton::Draw(bool)
{
    if (!IsVisible())
        return;
    CSpriteButton::Draw(false);
    if (m_plimb)
        m_plimb->Draw();
}

void CPlimbSelectionButton::Process(const SGameTime& time)
{
    // Takes the lowest set bit and then clears it: 6 gives kind 2, then kind 4.
    for (uint32_t kinds = m_plimb ? m_plimb->GetActiveEffects() : 0; kinds != 0; kinds &= kinds - 1)
        m_plimb->GetStatusEffect(static_cast<eStatusKind>(kinds & -kinds))->Update(time);
}
