/*
 * Swings an arrow sprite out and back by a pair of half-second transitions. Process places it,
 * counts the time if there is a lifetime, and at a swing's end restarts the bounce and hides an
 * arrow whose time is up.
 */
#include "Game/Objects/UI/Hud/BouncyArrow.h"

#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Utilities/GameTime.h"

namespace
{

constexpr float c_arrowRest = 10.0f;
constexpr float c_arrowSwing = 10.0f;
constexpr float c_halfSwingSeconds = 0.5f;

} // namespace

CBouncyArrow::CBouncyArrow(SSpriteInfo* cell, CTransitions* transitions)
    : m_arrow(AddNode<CSprite>(*this, cell, false, c_arrowRest, 0.0f)), m_bounce(transitions)
{
    m_arrow->SetHorizontalAlignment(SA_LEFT);
    m_bounce.AddSegment(0.0f, 1.0f, c_halfSwingSeconds, TRANSITION_QUAD_OUT);
    m_bounce.AddSegment(1.0f, 0.0f, c_halfSwingSeconds, TRANSITION_QUAD_IN);
}

CBouncyArrow::~CBouncyArrow()
{
    DeleteChildren();
}

void CBouncyArrow::Process(const SGameTime& time)
{
    m_arrow->SetX(c_arrowRest + c_arrowSwing * m_bounce.GetValue());
    if (lifetime >= 0.0f)
        elapsed += time.frameTime;
    if (!m_bounce.IsFinished())
        return;
    m_bounce.Restart();
    // Tested at the end of a swing, so a lifetime of 2.5 hides the arrow after about 3 seconds.
    if (lifetime >= 0.0f && elapsed >= lifetime)
        SetVisible(false);
}
