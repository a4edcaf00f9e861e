/*
 * Hangs six columns of medals from pins and rocks them. Each column is a chain of nodes, hanger,
 * shadow and medals, and the angle is kept on the hanger, so shadow and medals turn together while
 * the pin, a child of the row itself, stays upright. Swing adds to that angle and SwingBack wears
 * it off again.
 */
#include "Game/Objects/UI/MedalRow.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr float c_medalPinSpacing = 28.0f;
constexpr float c_medalBelowPin = 18.0f;
constexpr float c_medalSwingKept = 0.65f; // from frame to frame
constexpr float c_medalAtRest = 0.01f;    // degrees

} // namespace

CMedalRow::CMedalRow(CTextureManager& textures, CVec2 firstPin, float shadowScale) : m_textures(textures)
{
    SetXY(firstPin);
    for (size_t column = 0; column < c_columns; ++column)
    {
        m_hangers[column] = AddNode<CBasePositionableObject>(*this);
        m_hangers[column]->SetX(c_medalPinSpacing * static_cast<float>(column));
        m_shadows[column] = AddNode<CSprite>(
            *m_hangers[column], textures.GetSpriteInfoPtr("medal_icons", "medal_shadow"), false, 0.0f, c_medalBelowPin);
        m_shadows[column]->SetUniformScale(shadowScale);
    }
    // After all medals, so that the sheet changes once.
    for (const CBasePositionableObject* const hanger : m_hangers)
        AddNode<CSprite>(*this, textures.GetSpriteInfoPtr("map_select", "map_select_badge_pin"), false, hanger->GetX(),
                         0.0f);
}

CSprite* CMedalRow::AddMedal(size_t column, const std::string& cell)
{
    CSprite* const medal =
        AddNode<CSprite>(*m_shadows[column], m_textures.GetSpriteInfoPtr("medal_icons", cell), false, 0.0f, 0.0f);
    medal->SetVisible(false);
    return medal;
}

void CMedalRow::Swing(float degrees, float limit)
{
    for (size_t column = 0; column < c_columns; ++column)
    {
        for (const CBasePositionableObject* const medal : m_shadows[column]->GetChildren())
        {
            // The limit holds for the sum, not for the push: at 8 degrees, a push of 5 under a
            // limit of 10 stops at 10. A negative limit would cross the bounds of the clamp.
            if (medal->IsVisible()) // one at most
                m_hangers[column]->SetAngle(std::clamp(GetSwing(column) + degrees, -limit, limit));
        }
    }
}

void CMedalRow::SwingBack()
{
    for (CBasePositionableObject* const hanger : m_hangers)
    {
        // From 10 degrees it goes to 6.5, then to 4.225. Shrinking alone would approach zero very
        // slowly, so a small rest is cut off.
        if (const float angle = hanger->GetAngle(); angle != 0.0f)
            hanger->SetAngle(std::abs(angle) < c_medalAtRest ? 0.0f : angle * c_medalSwingKept);
    }
}
