/*
 * Draws its single content object while in view, within a scissor rectangle pushed and popped
 * around that one call.
 */
#include "Framework/Graphics/Widgets/SpriteScrollerItem.h"

#include "Framework/Graphics/Render/RenderSystem.h"

CSpriteScrollerItem::CSpriteScrollerItem(CBasePositionableObject* content) : m_content(content)
{
    AddChild(content);
}

CSpriteScrollerItem::~CSpriteScrollerItem() = default;

void CSpriteScrollerItem::OnDeleteChildren()
{
    // The content's own children go before the content; afterwards Draw finds null and stops.
    if (m_content)
        m_content->DeleteChildren();
    m_content.reset();
}

void CSpriteScrollerItem::Draw(bool drawChildren)
{
    UpdateTransform(false);
    if (!inView || !m_content)
        return;
    const bool clips = clip && owner;
    if (clips)
    {
        const CVec2 size = owner->GetScaledWH();
        // The owner's position is its middle, hence the half size. A width of 400 with a margin of
        // 10 leaves 380.
        const CVec2 corner = owner->GetAbsolutePosition() - size * 0.5f + clipMargin;
        RenderSystem::PushScissor(corner.x, corner.y, size.x - 2.0f * clipMargin.x, size.y - 2.0f * clipMargin.y);
    }
    m_content->Draw(drawChildren);
    if (clips)
        RenderSystem::PopScissor();
}
