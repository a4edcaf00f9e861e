/*
 * Fades the shade over one half of a co-op track in while x lies within it, and out again
 * otherwise. Clear hides it at once.
 */
#include "Game/Screens/Generic/Game/Overlays/PartnerHalfFade.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Game/Screens/Generic/Game/GameScreen.h"

#include <algorithm>
#include <cmath>

bool CPartnerHalfFade::Update(const CGameScreen& game, float x, float frameTime)
{
    constexpr float c_fullShade = 0.5f;
    if (!game.IsCoop() || !game.m_coopHalfShade)
        return false;
    const bool isOver = std::abs(x - game.m_coopHalfShade->GetX()) <= game.m_coopHalfShade->GetHalfWidth();
    // The clamp ends the fade at half opacity: 0.45 and a frame of 0.1 give 0.5.
    m_coopShadeFade = std::clamp(m_coopShadeFade + (isOver ? frameTime : -frameTime), 0.0f, c_fullShade);
    Show(game);
    return isOver;
}

void CPartnerHalfFade::Clear(const CGameScreen& game)
{
    m_coopShadeFade = 0.0f;
    if (game.m_coopHalfShade)
        Show(game);
}

// Callers must have checked that the shade exists.
void CPartnerHalfFade::Show(const CGameScreen& game) const
{
    game.m_coopHalfShade->SetAlpha(m_coopShadeFade);
    game.m_coopHalfText->SetAlpha(m_coopShadeFade);
}
