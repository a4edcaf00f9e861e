/*
 * Scrolls a list of rows by whole rows on a sideways swipe, on top of what the base scroller does.
 * ProcessInput recognises the swipe and GlideBy sets a target; Process then moves the offset
 * towards it through Glide before the base has its turn. Offsets are counted in rows from the
 * middle of the list, and they fall as the list moves on: row i lies at (offset + i) * 35 units
 * from the middle.
 */
#include "Game/Objects/UI/RowScroller.h"

#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/IO/Input.h"
#include "Framework/Utilities/GameTime.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr float c_rowGlideRate = 5.0f; // of the remaining way, a second
constexpr float c_rowArrival = 0.03f;  // rows
constexpr float c_rowOverscroll = 0.5f;
constexpr float c_shortestRowSwipe = 20.0f; // anything less is a tap

} // namespace

CRowScroller::CRowScroller(const IBasePointers& services, CVec2 position, CVec2 size, float swipeSpeed)
    : CDynamicScroller(services, position.x, position.y, size.x, size.y), m_swipeSpeed(swipeSpeed)
{
    step = {0.0f, c_rowSpacing};
    itemLength = c_rowSpacing;
    wheelStep = c_rowSpacing;
    momentum = true;
    sideDragDetection = true;
    // The first and the last row stop at the edges.
    SetLimits(LIMIT_ITEMS, 0.5f - m_halfHeight / c_rowSpacing, c_rowOverscroll);
}

void CRowScroller::Draw(bool drawChildren)
{
    const CVec2 size = GetScaledWH();
    const CVec2 corner = GetAbsolutePosition() - size * 0.5f;
    RenderSystem::PushScissor(corner.x, corner.y, size.x, size.y);
    CDynamicScroller::Draw(drawChildren);
    RenderSystem::PopScissor();
}

// The layout formula turned round: 70 units below the middle at an offset of -4 is 2 + 4 = row 6.
// Points outside the list, or where there is no row, give -1.
int CRowScroller::NearestItemAt(float x, float y) const
{
    const float row = std::round((y - GetAbsolutePosition().y) / c_rowSpacing - GetScrollOffset());
    return ContainsPoint(x, y) && row >= 0.0f && row < static_cast<float>(GetItemCount()) ? static_cast<int>(row) : -1;
}

void CRowScroller::ProcessInput(const SGameTime& time)
{
    const CInput::SPointer& pointer = m_input->GetPointer(0);
    if ((pointer.flags & CInput::POINTER_ENDED) && !IsDragging() && ContainsPoint(pointer.start.x, pointer.start.y))
    {
        const float travel = pointer.end.x - pointer.start.x;
        const auto seconds = static_cast<float>(pointer.endTime - pointer.startTime);
        // The way needed grows with the time taken, but is at least 20. At a swipe speed of 200, a
        // quarter of a second asks for 50 units and a twentieth still for 20. A swipe to the left
        // goes down the list.
        if (std::abs(travel) >= std::max(c_shortestRowSwipe, m_swipeSpeed * seconds))
            GlideBy(travel > 0.0f ? -1 : 1);
    }
    CDynamicScroller::ProcessInput(time);
}

void CRowScroller::Process(const SGameTime& time)
{
    if (m_glideTarget)
        Glide(time.frameTime);
    CDynamicScroller::Process(time);
}

void CRowScroller::Glide(float frameTime)
{
    // The offset must be exactly what the last step left.
    if (IsDragging() || GetScrollOffset() != m_glideOffset)
        return m_glideTarget.reset();
    const float remaining = *m_glideTarget - m_glideOffset;
    const bool arrives = std::abs(remaining) < c_rowArrival;
    // A frame of 0.02 seconds covers a tenth of the remaining way. The limit of 1 keeps a frame
    // longer than 0.2 seconds from overshooting.
    m_glideOffset += remaining * (arrives ? 1.0f : std::min(1.0f, c_rowGlideRate * frameTime));
    if (arrives)
        m_glideTarget.reset();
    SetScrollOffset(m_glideOffset);
}

void CRowScroller::GlideBy(int rows)
{
    if (m_glideTarget || IsGliding())
        return;
    m_glideOffset = GetScrollOffset();
    m_glideTarget = std::clamp(m_glideOffset - static_cast<float>(rows), GetEndOffset(), margin);
}

// A glide under way finds the offset changed and gives up at the next Process.
void CRowScroller::ScrollToStart()
{
    SetScrollOffset(margin);
}

// For a list 350 high the margin is 0.5 - 5 = -4.5, and 20 rows end at 1 - 20 + 4.5 = -14.5. Five
// rows would give 0.5, so the minimum holds a short list at its start; it also keeps the bounds in
// order for std::clamp.
float CRowScroller::GetEndOffset() const
{
    return std::min(margin, 1.0f - static_cast<float>(GetItemCount()) - margin);
}

bool CRowScroller::IsAtStart() const
{
    return GetScrollOffset() > margin - c_rowArrival;
}

bool CRowScroller::IsAtEnd() const
{
    return GetScrollOffset() < GetEndOffset() + c_rowArrival;
}
