#include "Framework/Graphics/Widgets/ColouredButton.h"

CColouredButton::CColouredButton(CInput* input, const std::string& name, float x, float y, float width, float height)
    : CBaseButton(input, name, false), CColouredQuad(x, y, width, height)
{
    UpdateTransform();
}

void CColouredButton::UpdateInputMatrix()
{
    UpdateTransform();
    if (m_verticesDirty)
        UpdateVerts();
    SetInputTransform(m_matrix, GetQuadBounds(m_vertices));
}
