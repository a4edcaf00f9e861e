/*
 * Takes the button's input area from the sprite's own matrix and vertex bounds.
 */
#include "Framework/Graphics/Widgets/SpriteButton.h"

CSpriteButton::CSpriteButton(CInput* input, const std::string& name, SSpriteInfo* info, bool scaleEffects, float x,
                             float y)
    : CBaseButton(input, name, scaleEffects), CSprite(info, false, x, y)
{
}

void CSpriteButton::UpdateInputMatrix()
{
    UpdateTransform();
    // Changed vertices must be rebuilt first, or the bounds would describe the old quad.
    if (m_verticesDirty)
        UpdateVerts();
    SetInputTransform(m_matrix, m_vertices.empty() ? AABoundingBox2D() : GetQuadBounds(m_vertices));
}
