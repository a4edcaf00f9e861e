#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

// Clips all below it to a rectangle.
class CScissorObject : public CBasePositionableObject
{
public:
    CScissorObject(const CVec2& position, const CVec2& size) : clipPosition(position), clipSize(size) {}

    void Draw(bool drawChildren) override;

    CVec2 clipPosition; // the top left corner, in units of the screen
    CVec2 clipSize;
    bool enabled = true;
    bool relative = false; // the rectangle moves with the node
};
