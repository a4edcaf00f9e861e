#include "Framework/Graphics/Widgets/BaseScrollerItem.h"

#include "Framework/Graphics/Widgets/DynamicScroller.h"

#include <algorithm>

CBaseScrollerItem::~CBaseScrollerItem()
{
    if (CDynamicScroller* const scroller = dynamic_cast<CDynamicScroller*>(owner))
        scroller->RemoveItem(this);
}

void CBaseScrollerItem::UpdateTouch(const SGameTime&, const CVec2& point)
{
    // The item as it was last drawn, without the shrink, so that it doesn't flicker at its own edge.
    const float unshrink = m_touchScaled ? 1.0f / touchScale : 1.0f;
    const CVec2 centre = {m_matrix.m[3][0], m_matrix.m[3][1]};
    const CVec2 extent = {m_halfWidth * m_scale.x * unshrink, m_halfHeight * m_scale.y * unshrink};
    const auto [left, right] = std::minmax({centre.x - extent.x, centre.x + extent.x});
    const auto [top, bottom] = std::minmax({centre.y - extent.y, centre.y + extent.y});
    touched = left < point.x && point.x <= right && top < point.y && point.y <= bottom;

    if (!scaleOnTouch || touched == m_touchScaled)
        return;
    m_touchScaled = touched;
    SetScale(touched ? m_scale * touchScale : m_scale / touchScale);
}
