/*
 * Runs a row of cards that scrolls sideways, can slide in and out of the screen, and can spread
 * from a stack or gather into one. Arrows and keys go through Step() to ScrollTo(), which merely
 * notes a target; Process() then glides there, while dragging cancels it. The slide and spread
 * transitions are read in Draw(), which applies their values, draws, and then acts on those that
 * have ended. Calls into the base scroller may destroy the deck, so the code after them first
 * checks a tracked pointer to itself.
 */
#include "Game/Objects/UI/Cards/Deck.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Objects/UI/Cards/Card.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

constexpr float c_deckMoveSeconds = 0.2f;
constexpr float c_smallestSeenDeck = 0.5f;
constexpr float c_scrollToRate = 5.0f; // of the remaining way, a second

constexpr float c_deckArrowInset = 50.0f;
constexpr uint8_t c_idleArrowAlpha = 125;
constexpr double c_arrowQuickensAfter = 1.0; // seconds
constexpr int c_largestArrowStep = 3;

} // namespace

CDeck::CDeck(const IBasePointers& services, float x, float y, float width, float height)
    : CDynamicScroller(services, x, y, width, height), m_services(services), m_slideInTransition(m_transitions),
      m_slideOutTransition(m_transitions), m_spreadTransition(m_transitions), m_gatherTransition(m_transitions),
      m_spreadDelayTransition(m_transitions), m_slideInDelayTransition(m_transitions), m_home(x, y)
{
    itemLength = static_cast<float>(spreadDistance);
    step = {itemLength, 0.0f};
    snap = momentum = wheelByItems = true;
    SetLimits(LIMIT_ITEMS, 0.5f, 0.0f);

    // A slide value is a share of the screen height below the home position: 1 is a whole screen
    // down, 0 is home.
    m_slideInTransition.Prepare(1.0f, 0.0f, c_deckMoveSeconds, TRANSITION_QUAD_IN);
    m_slideOutTransition.Prepare(0.0f, 1.0f, c_deckMoveSeconds, TRANSITION_QUAD_OUT);
    m_spreadTransition.Prepare(0.0f, 1.0f, c_deckMoveSeconds, TRANSITION_QUAD_IN);
    m_gatherTransition.Prepare(1.0f, 0.0f, c_deckMoveSeconds, TRANSITION_QUAD_OUT);
    // The two delays run from 0 to 0 because their value is not used. They serve as clocks of 0.2
    // s, whose end starts the spread or the slide-in.
    m_spreadDelayTransition.Prepare(0.0f, 0.0f, c_deckMoveSeconds, TRANSITION_QUAD_IN);
    m_slideInDelayTransition.Prepare(0.0f, 0.0f, c_deckMoveSeconds, TRANSITION_QUAD_IN);
}

CDeck::~CDeck()
{
    DeleteChildren();
}

void CDeck::OnDeleteChildren()
{
    CDynamicScroller::OnDeleteChildren();
    // The arrows are children and have just been deleted. Their other users test these pointers
    // for null.
    m_prevArrow = m_nextArrow = nullptr;
}

void CDeck::SetXY(float x, float y)
{
    // Slides are measured from this point, so moving the deck through here moves its home as well.
    m_home = {x, y};
    CDynamicScroller::SetXY(x, y);
}

void CDeck::SetUniformScale(float scale, bool allowNegative)
{
    CDynamicScroller::SetUniformScale(scale, allowNegative);
    // A deck shrunk below half size is hidden, but growing again does not show it; that is left to
    // the caller.
    if (scale < c_smallestSeenDeck)
        SetVisible(false);
}

// The two delays are not counted: a deck that is still waiting to spread or slide in is not
// animating.
bool CDeck::IsAnimating() const
{
    return m_scrollingToTarget || m_slideInTransition.IsRunning() || m_slideOutTransition.IsRunning() ||
           m_spreadTransition.IsRunning() || m_gatherTransition.IsRunning();
}

// The cards

CCard* CDeck::GetCard(int index) const
{
    // Null for an item that is not a card, so callers test the result.
    return dynamic_cast<CCard*>(GetItem(index));
}

void CDeck::LockAllCards()
{
    for (int index = 0; index < GetItemCount(); ++index)
        if (CCard* const card = GetCard(index))
            card->SetInputLocked(true);
}

void CDeck::RefreshAllCards()
{
    for (int index = 0; index < GetItemCount(); ++index)
        if (CCard* const card = GetCard(index))
            card->Refresh();
}

// A card may have been hung on another parent while it stays listed here. This makes it the deck's
// child again and returns it in either case, or null if there is no card at that index.
CCard* CDeck::TakeBack(int index)
{
    CCard* const card = GetCard(index);
    if (card && card->GetParent() != this)
        AddChild(card);
    return card;
}

void CDeck::ResetCards()
{
    for (int index = 0; index < GetItemCount(); ++index)
    {
        CCard* const card = TakeBack(index);
        if (!card)
            continue;
        card->SetXY(0.0f, 0.0f);
        card->SetVisible(true);
        card->SetScaleX(card->IsSmall() ? CCard::c_smallScale : 1.0f);
    }
}

// The arrows

void CDeck::CreateArrowButtons(IButtonDelegate* delegate)
{
    SSpriteInfo* const cell = m_services.textureManager->GetSpriteInfoPtr("newshared", "newshared_blue_arrow");
    const auto addArrow = [&](const char* name)
    {
        CSpriteButton* const arrow = AddNode<CSpriteButton>(*this, m_input, name, cell, true, 0.0f, 0.0f);
        // The arrows report to the given delegate, not to the deck, so they move nothing unless it
        // passes their events on to HandleArrowEvent().
        arrow->AddDelegate({c_anyPointer, BE_MOVE_INSIDE, delegate});
        arrow->AddDelegate({c_anyPointer, BE_RELEASE_INSIDE, delegate});
        return arrow;
    };
    m_prevArrow = addArrow("PrevCard");
    m_nextArrow = addArrow("NextCard");
    m_nextArrow->SetScaleX(-1.0f);
    PlaceArrows();
}

void CDeck::PlaceArrows()
{
    if (!m_prevArrow)
        return;
    // Measured from the deck's centre: in a view 1000 wide the arrows stand at -450 and 450.
    const float x = 0.5f * CScreenSettings::GetInstance().GetViewWidth() - c_deckArrowInset;
    m_prevArrow->SetXY(RoundHalfUp(-x), 0.0f);
    m_nextArrow->SetXY(RoundHalfUp(x), 0.0f);
}

void CDeck::LayoutArrows()
{
    PlaceArrows();
    SetWidth(CScreenSettings::GetInstance().GetViewWidth());
    Layout();
}

void CDeck::UpdateArrow(CSpriteButton* arrow, int limit)
{
    if (!arrow)
        return;
    const bool mouse = m_input->GetPointer(0).kind == CInput::c_mouse;
    const bool idle = !mouse || GetItemCount() == 0 || GetCentredItem() == limit;
    arrow->SetVisible(mouse);
    // Input state and alpha change together, so nothing needs doing while the state already fits.
    if (arrow->IsInputDisabled() == idle)
        return;
    arrow->SetInputDisabled(idle);
    arrow->SetAlphaByte(idle ? c_idleArrowAlpha : 255);
}

void CDeck::HandleArrowEvent(CBaseButton* button, SButtonCB& event)
{
    if (button && (button == m_prevArrow || button == m_nextArrow))
        Step(button == m_prevArrow ? PREVIOUS : NEXT, event.event == BE_RELEASE_INSIDE);
}

bool CDeck::IsSwipe(const SButtonCB& event) const
{
    // Without a touch there is no way to measure, so the event is no swipe.
    return event.touch && (event.touch->position - event.touch->start).Length() > dragThreshold;
}

void CDeck::Step(eDirection direction, bool released)
{
    // Letting go resets the step, so the next hold begins again with single cards.
    if (accelerateArrows && released)
    {
        m_arrowStep = 0;
        return;
    }
    if (!m_visible || !m_arrowRepeat.IsDue(*m_input, direction, released))
        return;
    // With acceleration a hold moves one card at a time at first, two after a second and three
    // after another, which is the limit.
    if (accelerateArrows && (m_arrowStep == 0 || g_GameTime.totalTime >= m_repeatStartTime + c_arrowQuickensAfter))
    {
        m_repeatStartTime = g_GameTime.totalTime;
        m_arrowStep = std::min(m_arrowStep + 1, c_largestArrowStep);
    }
    // Counts from the pending target while the deck still glides, so quick steps add up: with card
    // 2 in the centre and 4 as target, one step on leads to 5.
    ScrollTo((m_scrollingToTarget ? m_targetIndex : GetCentredItem()) + direction * m_arrowStep);
}

void CDeck::ScrollTo(int index)
{
    // The test for an empty deck also protects the clamp below, whose upper bound would otherwise
    // be -1.
    if (!navigationEnabled || GetItemCount() == 0)
        return;
    m_targetIndex = std::clamp(index, 0, GetItemCount() - 1);
    m_scrollingToTarget = true;
}

// False means that the card was in the centre already and the tap is left to the caller.
bool CDeck::ScrollToTapped(int index)
{
    if (index == GetCentredItem())
        return false;
    ScrollTo(index);
    return true;
}

void CDeck::JumpTo(int index)
{
    m_scrollingToTarget = false;
    m_selectedIndex = index;
    // Offsets count cards and run negative: card 3 is centred at -3. The index is not clamped, so
    // it must be a valid one.
    SetScrollOffset(static_cast<float>(-index));
}

// The frame

void CDeck::ProcessInput(const SGameTime& time)
{
    // Undoes the SetDragEnabled(false) with which a card answers a press on its button.
    if (!m_input->IsPointerState(0, CInput::POINTER_DOWN))
        SetDragEnabled(true);
    // Has to come before the base handles input, so that a release over an arrow is forgotten
    // before it can count as a tap on the card beneath.
    KeepArrowsFromCards();
    const CTrackedPointer<CBasePositionableObject> self(this);
    CDynamicScroller::ProcessInput(time);
    if (!self)
        return;
    StopGlideUnderPress();
    // A finger on the deck outranks a scroll under way. Otherwise the selection follows the
    // centred card, held at 0 or above.
    if (IsDragging())
        m_scrollingToTarget = false;
    else
        m_selectedIndex = std::max(0, GetCentredItem());

    for (CSpriteButton* const arrow : {m_prevArrow, m_nextArrow})
        if (self && arrow)
            arrow->ProcessInput(time);
    if (self)
        ProcessKeys();
}

// The arrows lie on cards. One that has just become idle, after its last step, takes the release all the same.
void CDeck::KeepArrowsFromCards()
{
    if (m_input->IsPointerState(0, CInput::POINTER_DOWN))
        m_pressedArrow =
            m_prevArrow && m_prevArrow->IsVisible() && (m_prevArrow->IsPointerOver() || m_nextArrow->IsPointerOver());
    else if (std::exchange(m_pressedArrow, false))
        ForgetPress();
}

// The press that stops a moving deck presses nothing.
void CDeck::StopGlideUnderPress()
{
    const CInput::SPointer& pointer = m_input->GetPointer(0);
    // Counts in the one frame in which the press begins, and only on a deck that glides by itself.
    if (!(pointer.flags & CInput::POINTER_BEGAN) || IsDragging() || !IsGliding())
        return;
    StopScrollTransition();
    ForgetPress();
    m_input->TouchCancelled(pointer.index, pointer.id, pointer.kind);
}

void CDeck::ProcessKeys()
{
    // The frame in which a key goes up is passed on too, since Step() needs it to end the repeat.
    for (const auto& [key, direction] : {std::pair(KEY_LEFT, PREVIOUS), std::pair(KEY_RIGHT, NEXT)})
        if (m_input->IsKeyState(key, CInput::KEY_HELD | CInput::KEY_WENT_UP))
            Step(direction, m_input->IsKeyState(key, CInput::KEY_WENT_UP));

    const bool chooses =
        m_input->IsKeyState(KEY_ENTER, CInput::KEY_HELD) || m_input->IsKeyState(KEY_SPACE, CInput::KEY_HELD);
    // Ignored during a scroll, when the selected card is merely one that is passing by.
    if (chooses && !m_scrollingToTarget && GetItemCount() > 0)
        Notify(&CDynamicScrollerDelegate::ItemSelected, m_selectedIndex);
}

void CDeck::Process(const SGameTime& time)
{
    const CTrackedPointer<CBasePositionableObject> self(this);
    if (m_scrollingToTarget)
        AdvanceScrollTo(time);
    else
        Update(time, false);
    if (!self)
        return;

    for (int index = 0; autoFocus && index < GetItemCount(); ++index)
        if (CCard* const card = GetCard(index))
            index == GetCentredItem() ? card->RequestGrow() : card->RequestShrink();
    UpdateArrow(m_prevArrow, 0);
    UpdateArrow(m_nextArrow, GetItemCount() - 1);
}

// Only until the target is the current card: from there the deck snaps to it by itself.
void CDeck::AdvanceScrollTo(const SGameTime& time)
{
    if (!navigationEnabled)
        return;
    const CTrackedPointer<CBasePositionableObject> self(this);
    m_targetIndex = std::min(m_targetIndex, GetItemCount() - 1); // cards may have left
    const float away = static_cast<float>(m_targetIndex) + GetScrollOffset();
    // With offset -3 and target 5, 2 cards remain; a frame of 0.02 s covers a tenth of that and
    // gives -3.2. The cap of 1 makes a frame of 0.2 s or longer land on the target instead of
    // beyond it.
    SetScrollOffset(GetScrollOffset() - away * std::min(1.0f, c_scrollToRate * time.frameTime));
    if (!self)
        return;
    // Snapping would pull towards the nearest card and work against the scroll, so it is off
    // during this update. It is restored after the check, as the deck may be gone by then.
    snap = false;
    Update(time, true);
    if (!self)
        return;
    snap = true;
    if (GetCentredItem() == m_targetIndex)
        m_scrollingToTarget = false;
}

void CDeck::Draw(bool drawChildren)
{
    ApplyMovement();
    UpdateTransform();
    // Hidden before drawing, while the other ends wait until their last value has been drawn.
    if (m_slideOutTransition.TakeEnd())
        SetVisible(false);
    CDynamicScroller::Draw(drawChildren);
    HandleMovementEnds();
    for (CSpriteButton* const arrow : {m_prevArrow, m_nextArrow})
        if (arrow)
            arrow->Draw(true);
}

// What has ended counts too: the deck may not have been drawn when it reached its last value.
void CDeck::ApplyMovement()
{
    // A paused transition is not in use. Sliding in goes before sliding out, and any slide before
    // spreading or gathering, so one movement is applied per frame.
    const TransitionSlot& slide = m_slideInTransition.IsPaused() ? m_slideOutTransition : m_slideInTransition;
    const TransitionSlot& spread = m_spreadTransition.IsPaused() ? m_gatherTransition : m_spreadTransition;
    if (!slide.IsPaused())
    {
        const float screenHeight = static_cast<float>(CScreenSettings::GetInstance().height);
        // Calls the base directly, because the deck's own SetXY() would make the passing position
        // its home. At a value of 0.25 on a screen 800 high, the deck stands 200 below home.
        CBasePositionableObject::SetXY(m_position.x, m_home.y + screenHeight * slide.GetValue());
    }
    else if (!spread.IsPaused())
    {
        step = {spread.GetValue() * static_cast<float>(spreadDistance), 0.0f};
        // Cards lie closer as the step shrinks, until at 0 they are stacked. The step keeps the
        // sign of spreadDistance, but a length must not be negative.
        itemLength = std::abs(step.x);
        Layout();
    }
}

void CDeck::HandleMovementEnds()
{
    if (m_spreadDelayTransition.TakeEnd())
    {
        SetVisible(true);
        m_spreadTransition.Restart();
    }
    if (m_slideInDelayTransition.TakeEnd())
    {
        SetVisible(true);
        m_slideInTransition.Restart();
    }
    // The selected card may have been lent to another parent during the movement; it returns to
    // the deck at the end.
    if (CCard* const card = m_slideInTransition.TakeEnd() ? TakeBack(m_selectedIndex) : nullptr)
        card->SetY(0.0f);
    if (CCard* const card = m_spreadTransition.TakeEnd() ? TakeBack(m_selectedIndex) : nullptr)
        card->SetXY(0.0f, 0.0f);
    if (m_gatherTransition.TakeEnd())
        SetVisible(false);
}
