#include "Framework/Graphics/Widgets/CompoundSpriteButton.h"

CCompoundSpriteButton::CCompoundSpriteButton(CInput* input, const std::string& name, bool scaleEffects, CVec2 position,
                                             SCompoundSprite* definition)
    : CBaseButton(input, name, scaleEffects), CCompoundSprite(position, definition, nullptr)
{
}

void CCompoundSpriteButton::UpdateInputMatrix()
{
    UpdateTransform();
    // The alignment moves the actors' root, and what is seen with it.
    const CVec2 root = GetRoot().GetXY();
    const CVec2 minimum = GetBoundsMinimum() + root;
    const CVec2 maximum = GetBoundsMaximum() + root;
    SetInputTransform(m_matrix, {minimum.x, maximum.x, minimum.y, maximum.y});
}
