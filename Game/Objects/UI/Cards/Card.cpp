/*
 * Runs a card's flips, bumps and size changes as a set of transitions. Show, Hide and the two
 * requests only start or note a change; Process carries it out by applying the scale, then
 * handling what has ended, then starting a size change that waits. An end can begin the next
 * stage: a delay ends by calling Show or Hide again, this time without delay. A slot that is not
 * paused counts as moving, so ends must be taken before the card can come to rest.
 */
#include "Game/Objects/UI/Cards/Card.h"

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/Deck.h"

#include <algorithm>

CCard::CCard(CBasePositionableObject* content, CGameSystemPointers* systems)
    : m_content(content), m_systems(systems), m_bumpTransition(systems->transitions),
      m_flipInTransition(systems->transitions), m_flipOutTransition(systems->transitions),
      m_hideDelayTransition(systems->transitions), m_showDelayTransition(systems->transitions),
      m_grow{TransitionSlot(systems->transitions), false, true}, m_shrink{TransitionSlot(systems->transitions)}
{
    if (m_content)
        AddChild(m_content);
    m_bumpTransition.Prepare(1.0f, 1.2f, 0.1f, TRANSITION_QUAD_IN);
    m_bumpTransition.AddSegment(1.2f, 1.0f, 0.1f, TRANSITION_QUAD_OUT);
    // The first segment holds the card edge-on for 0.1 before the second opens it.
    m_flipInTransition.Prepare(0.0f, 0.0f, 0.1f, TRANSITION_QUAD_OUT);
    m_flipInTransition.AddSegment(0.0f, 1.0f, 0.1f, TRANSITION_QUAD_OUT);
    m_flipOutTransition.Prepare(1.0f, 0.0f, 0.1f, TRANSITION_QUAD_IN);
    m_hideDelayTransition.Prepare(1.0f, 0.0f, 0.3f, TRANSITION_QUAD_IN);
    m_showDelayTransition.Prepare(1.0f, 0.0f, 0.3f, TRANSITION_QUAD_IN);
    m_grow.transition.Prepare(0.0f, 1.0f, 0.15f, TRANSITION_LINEAR);
    m_shrink.transition.Prepare(1.0f, 0.0f, 0.15f, TRANSITION_LINEAR);
}

CCard::~CCard()
{
    DeleteChildren();
}

CDeck* CCard::GetDeck() const
{
    return dynamic_cast<CDeck*>(owner);
}

bool CCard::IsCurrent() const
{
    const auto* const scroller = dynamic_cast<const CDynamicScroller*>(owner);
    return scroller && scroller->GetCentredItem() == index;
}

bool CCard::IsBusy() const
{
    const CDeck* const deck = GetDeck();
    return IsAnimating() || (deck && deck->IsAnimating());
}

bool CCard::IsTurning() const
{
    return !m_flipInTransition.IsPaused() || !m_flipOutTransition.IsPaused() || !m_hideDelayTransition.IsPaused() ||
           !m_showDelayTransition.IsPaused();
}

bool CCard::IsAnimating() const
{
    return IsTurning() || !m_grow.transition.IsPaused() || !m_shrink.transition.IsPaused();
}

void CCard::Show(bool delayed, bool bump)
{
    SetInputLocked(false);
    SetScaleX(0.0f);
    if (delayed)
    {
        m_showDelayTransition.Restart();
        return;
    }
    SetVisible(true);
    m_bumpOnShow = bump;
    if (bump)
        m_bumpTransition.Restart();
    m_flipInTransition.Restart();
}

void CCard::Hide(bool delayed, bool bump)
{
    // Input is locked at once, even when the turn itself is still delayed.
    SetInputLocked(true);
    (delayed ? m_hideDelayTransition : m_flipOutTransition).Restart();
    m_bumpOnHide = bump;
    if (bump && !delayed)
        m_bumpTransition.Restart();
}

void CCard::Flip()
{
    if (IsTurning())
        return;
    // Hide must come first, since Show lifts its input lock. The card closes in 0.1; the show
    // delay ends at 0.3, and the flip in then holds for 0.1 and opens for 0.1, so it is whole
    // again after about 0.5.
    Hide(false, true);
    Show(true, true);
}

void CCard::RequestGrow()
{
    Request(m_grow, m_shrink);
}

void CCard::RequestShrink()
{
    Request(m_shrink, m_grow);
}

void CCard::Request(SSizeChange& change, SSizeChange& opposite)
{
    if (change.reached)
        return;
    change.requested = true;
    // A newer request withdraws an opposite one that still waits. If the opposite is already
    // running, StartIfRequested stops it.
    if (!opposite.transition.IsRunning())
        opposite.requested = false;
}

void CCard::Process(const SGameTime& time)
{
    // The scale goes first, so that a transition's last value is applied before HandleEnds takes
    // its end.
    ApplyScale();
    HandleEnds();
    StartIfRequested(m_grow, m_shrink);
    StartIfRequested(m_shrink, m_grow);
    if (m_content)
        m_content->Process(time);
}

// What has ended counts too: the card may not have been processed when it reached its last value.
void CCard::ApplyScale()
{
    // The flip is scaled by the card's size: a small card halfway through has a width of 0.75 *
    // 0.5 = 0.375.
    float width = IsSmall() ? c_smallScale : 1.0f;
    const TransitionSlot& flip = m_flipInTransition.IsPaused() ? m_flipOutTransition : m_flipInTransition;
    if (!flip.IsPaused())
    {
        width *= flip.GetValue();
        SetScaleX(width);
    }
    // The bump sets both axes, so it has to carry the flip's width along: 1.2 on a large card half
    // turned gives an x scale of 0.6.
    if (!m_bumpTransition.IsPaused())
        SetScale(m_bumpTransition.GetValue() * width, m_bumpTransition.GetValue());
    // Growing from 0.75, a value of 0.5 gives 0.25 * 0.5 + 0.75 = 0.875. The max keeps a growing
    // card from stepping back, as the min below does for a shrinking one.
    if (!m_grow.transition.IsPaused())
        SetUniformScale(
            std::max(m_scale.x, (1.0f - m_sizeStartScale) * m_grow.transition.GetValue() + m_sizeStartScale));
    if (!m_shrink.transition.IsPaused())
        SetUniformScale(
            std::min(m_scale.x, (m_sizeStartScale - c_smallScale) * m_shrink.transition.GetValue() + c_smallScale));
}

void CCard::HandleEnds()
{
    if (m_flipInTransition.TakeEnd())
        OnTransitionEnded(m_flipInTransition.GetIndex());
    if (m_flipOutTransition.TakeEnd())
    {
        // An override is told while the card is edge-on but still visible, before it is hidden.
        OnTransitionEnded(m_flipOutTransition.GetIndex());
        SetVisible(false);
    }
    if (m_hideDelayTransition.TakeEnd())
    {
        OnTransitionEnded(m_hideDelayTransition.GetIndex());
        Hide(false, m_bumpOnHide);
    }
    if (m_showDelayTransition.TakeEnd())
    {
        OnTransitionEnded(m_showDelayTransition.GetIndex());
        Show(false, m_bumpOnShow);
    }
    // Nothing follows a bump, but its end must be taken, or ApplyScale would go on setting the
    // scale from it.
    m_bumpTransition.TakeEnd();
    m_grow.reached |= m_grow.transition.TakeEnd();
    m_shrink.reached |= m_shrink.transition.TakeEnd();
}

void CCard::StartIfRequested(SSizeChange& change, SSizeChange& opposite)
{
    change.requested &= !change.reached;
    if (!change.requested)
        return;
    // The opposite change has to rest first, or IsAnimating below would hold this one back until
    // it had finished.
    if (opposite.transition.IsRunning())
    {
        opposite.transition.Rest();
        opposite.requested = false;
    }
    // During a flip or a delay the request stays set, and the next Process tries again.
    if (IsAnimating())
        return;
    change.transition.Restart();
    // With both reached flags cleared, the card is neither large nor small while its size changes.
    change.requested = change.reached = opposite.reached = false;
    // Starting from the present scale lets a change that was cut short, at 0.9 for instance, turn
    // round without a jump.
    m_sizeStartScale = m_scale.x;
}
