/*
 * Limits drawing to a rectangle, either around an object's own children or for as long as a
 * CClipToNode lives. Both push a scissor and pop it again after the drawing.
 */
#include "Game/Objects/UI/ScissorObject.h"

#include "Framework/Graphics/Render/RenderSystem.h"

#include <cmath>

void PWAR::CScissorObject::Draw(bool drawChildren)
{
    if (!IsVisible())
        return;
    const bool clips = clipEnabled; // the children may change it
    if (clips)
    {
        const CVec2 size = GetScaledWH();
        // The rectangle is worked out from its centre. At y 100 and a height of 60, SA_TOP moves
        // the centre to 130 and clips from 100 to 160; SA_BOTTOM clips from 40 to 100.
        CVec2 centre = GetAbsolutePosition();
        if (GetVerticalAlignment() == SA_TOP)
            centre.y += size.y * 0.5f;
        else if (GetVerticalAlignment() == SA_BOTTOM)
            centre.y -= size.y * 0.5f;
        const CVec2 corner = centre - size * 0.5f;
        RenderSystem::PushScissor(std::trunc(corner.x), std::trunc(corner.y), std::trunc(size.x), std::trunc(size.y));
    }
    CBasePositionableObject::Draw(drawChildren);
    if (clips)
        RenderSystem::PopScissor();
}

CClipToNode::CClipToNode(const CBasePositionableObject& node)
{
    const CVec2 corner = node.GetAbsolutePosition() - node.GetScaledWH() * 0.5f;
    RenderSystem::PushScissor(corner.x, corner.y, node.GetScaledWidth(), node.GetScaledHeight());
}

CClipToNode::~CClipToNode()
{
    RenderSystem::PopScissor();
}
