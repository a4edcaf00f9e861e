/*
 * Draws a bar from two sprites, a background and a fill that is its child, and shows progress by
 * stretching the fill.
 */
#include "Game/Objects/UI/Hud/FillBar.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Game/Objects/UI/WidgetKit.h"

namespace
{

constexpr float c_fillBarRim = 1.0f;
constexpr float c_fillBarLift = -0.5f;
constexpr float c_fillBarScaleY = 0.37f;

} // namespace

// The fill is built as a child of m_background and placed by its width, so m_background must stay
// declared before m_fill.
CFillBar::CFillBar(CTextureManager* textures)
    : m_background(
          AddNode<CSprite>(*this, textures->GetSpriteInfoPtr("in_game_hud", "upgrade_xp_box_bg"), false, 0.0f, 0.0f)),
      m_fill(AddNode<CSprite>(*m_background, textures->GetSpriteInfoPtr("shared_sheet", "probar_fill"), false,
                              c_fillBarRim - m_background->GetHalfWidth(), c_fillBarLift))
{
    m_fill->SetScaleY(c_fillBarScaleY);
    // Left alignment keeps the fill's left edge in place when its width changes.
    m_fill->SetAlignment(SA_LEFT, SA_CENTRE);
}

void CFillBar::Process(const SGameTime& time)
{
    m_background->Process(time);
    m_fill->Process(time);
}

void CFillBar::SetProgress(float fraction)
{
    // The full width leaves a rim of 1 on both sides: a background of 102 and a fill picture of 10
    // at fraction 0.5 give scale 5, so 50 units. The fraction is not clamped.
    if (m_fill->GetWidth() > 0.0f)
        m_fill->SetScaleX((m_background->GetWidth() - 2.0f * c_fillBarRim) * fraction / m_fill->GetWidth());
}
