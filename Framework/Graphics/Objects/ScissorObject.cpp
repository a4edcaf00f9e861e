/*
 * Pushes a clip rectangle, draws the node with all its children whatever the argument says, then
 * pops it, so that later siblings are not clipped.
 */
#include "Framework/Graphics/Objects/ScissorObject.h"

#include "Framework/Graphics/Render/RenderSystem.h"

void CScissorObject::Draw(bool)
{
    const bool clips = enabled; // the children may change it
    if (clips)
    {
        CVec2 corner = clipPosition;
        if (relative)
            corner += GetWorldPosition().XY();
        RenderSystem::PushScissor(corner.x, corner.y, clipSize.x, clipSize.y);
    }
    CBasePositionableObject::Draw(true);
    if (clips)
        RenderSystem::PopScissor();
}
