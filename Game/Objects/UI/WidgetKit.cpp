/*
 * Small helpers for widgets: numbers in the player's language, label and arrow states, the repeat
 * of a held arrow, and a handle that owns one transition. TransitionSlot passes its calls on to
 * CTransitions by index, and without one each call does nothing and the slot reads as finished
 * with the value 0.
 */
#include "Game/Objects/UI/WidgetKit.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

constexpr unsigned int c_textThousandsSeparator = 2;
constexpr unsigned int c_textFactor = 2924; // "x%g"

constexpr double c_firstRepeatSeconds = 0.4;
constexpr double c_nextRepeatSeconds = 0.15;

} // namespace

float Ratio(double part, double whole, float ifZero)
{
    // Zero is caught before the division; other cases without a number, such as infinity over
    // infinity, are caught below. That test comes before the clamp, which would let NaN through. 5
    // of 4 gives 1, -1 of 4 gives 0.
    const double ratio = whole == 0.0 ? ifZero : part / whole;
    return std::isnan(ratio) ? ifZero : static_cast<float>(std::clamp(ratio, 0.0, 1.0));
}

std::string GroupDigits(CLoc& loc, int64_t number)
{
    return StringHelper::InsertThousandsSeparators(std::to_string(number), loc.GetText(c_textThousandsSeparator));
}

std::string LocaliseDecimals(CLoc& loc, std::string text)
{
    // Only the first point is replaced, so none may stand before the number. "1.5%" becomes "1,5%"
    // where the language has a comma; a whole number stays as it is.
    if (const size_t point = text.find('.'); point != std::string::npos)
        text.replace(point, 1, loc.GetText("LOC_DECIMAL_POINT"));
    return text;
}

std::string FormatFactor(CLoc& loc, float factor)
{
    return LocaliseDecimals(loc, StringHelper::Format(loc.GetText(c_textFactor), factor));
}

CVec2 GetLayoutSize()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    return {static_cast<float>(screen.width), static_cast<float>(screen.height)};
}

CVec2 GetPointerPlace(const CInput& input)
{
    const CInput::SPointer& pointer = input.GetPointer(0);
    return pointer.flags & CInput::POINTER_HOVERS ? pointer.hover : pointer.current;
}

void FitLabel(CTextObject& label, const std::string& text, float scale, float width)
{
    label.SetText(text);
    // The full scale is set again first, so that a label shrunk for a long text does not stay
    // small for a short one.
    label.SetUniformScale(scale);
    label.ScaleToFitWidth(width, 0.0f);
}

void ShowPageArrow(CSpriteButton& arrow, bool leadsOn)
{
    arrow.SetAlpha(leadsOn ? 1.0f : 0.5f);
    arrow.SetInputDisabled(!leadsOn);
}

// Compares this question with the last one. A press at 10.0 s steps at once, then at 10.4 and
// 10.55 while it is asked in every frame; a gap of a frame or another direction makes it a new
// press.
bool CArrowRepeat::IsDue(const CInput& input, int direction, bool released)
{
    const uint32_t frames = input.GetFrame() - std::exchange(m_frame, input.GetFrame());
    if (frames == 0) // two are held, or one is asked twice: the first question counts
        return false;
    // The direction is stored even when frames were missed. A release stores 0, so the next press
    // counts as new.
    const bool held = std::exchange(m_direction, released ? 0 : direction) == direction && frames == 1;
    if (held && (released || g_GameTime.totalTime < m_nextStep))
        return false;
    // Counted from the step just made, not from when it was due, so a long frame gives one step
    // and no burst of late ones.
    m_nextStep = g_GameTime.totalTime + (held ? c_nextRepeatSeconds : c_firstRepeatSeconds);
    return true;
}

TransitionSlot::TransitionSlot(CTransitions* transitions)
    : m_transitions(transitions), m_index(transitions ? transitions->CreateTransition() : -1)
{
}

// The source is left without a transition, so that only one of the two deletes it.
TransitionSlot::TransitionSlot(TransitionSlot&& other) noexcept
    : m_transitions(std::exchange(other.m_transitions, nullptr)), m_index(std::exchange(other.m_index, -1))
{
}

// The swap hands the old transition to the other slot, whose destructor deletes it.
TransitionSlot& TransitionSlot::operator=(TransitionSlot&& other) noexcept
{
    std::swap(m_transitions, other.m_transitions);
    std::swap(m_index, other.m_index);
    return *this;
}

TransitionSlot::~TransitionSlot()
{
    if (m_transitions)
        m_transitions->DeleteTransition(m_index);
}

void TransitionSlot::Play(float from, float to, float seconds, TRANSITION_TYPE easing, float delay)
{
    if (!m_transitions)
        return;
    m_transitions->ResetTransition(m_index, from, to, seconds, easing);
    m_transitions->SetDelay(m_index, delay);
}

void TransitionSlot::Prepare(float from, float to, float seconds, TRANSITION_TYPE easing)
{
    // Play sets the transition running, so the pause has to follow it.
    Play(from, to, seconds, easing);
    Pause();
}

void TransitionSlot::Rest()
{
    // Restart without an argument also clears a delay that was set earlier.
    Restart();
    Pause();
}

bool TransitionSlot::TakeEnd()
{
    if (!IsFinished())
        return false;
    // Going back to the start is what keeps the same end from being reported again.
    Rest();
    return true;
}

void TransitionSlot::AddSegment(float from, float to, float seconds, TRANSITION_TYPE easing)
{
    if (!m_transitions)
        return;
    // The first segment goes through Play, which resets the transition and its delay; later ones
    // are appended.
    if (m_transitions->GetTransition(m_index)->segments.empty())
        Play(from, to, seconds, easing);
    else
        m_transitions->AddSegment(m_index, from, to, seconds, easing);
}

void TransitionSlot::Restart(float delay)
{
    if (!m_transitions)
        return;
    m_transitions->Rewind(m_index);
    m_transitions->SetDelay(m_index, delay);
}

void TransitionSlot::Advance(float seconds)
{
    if (m_transitions)
        m_transitions->GetTransition(m_index)->Update(seconds);
}

void TransitionSlot::Pause()
{
    if (m_transitions)
        m_transitions->PauseTransition(m_index);
}

void TransitionSlot::Resume()
{
    if (m_transitions)
        m_transitions->StartTransition(m_index);
}

void TransitionSlot::Finish()
{
    if (m_transitions)
        m_transitions->FinishTransition(m_index);
}

void TransitionSlot::SetLooping()
{
    if (m_transitions)
        m_transitions->SetLooping(m_index);
}

float TransitionSlot::GetValue() const
{
    return m_transitions ? m_transitions->GetValue(m_index) : 0.0f;
}

bool TransitionSlot::IsRunning() const
{
    return m_transitions && m_transitions->IsTransitionRunning(m_index);
}

bool TransitionSlot::IsPaused() const
{
    return m_transitions && m_transitions->IsTransitionPaused(m_index);
}

bool TransitionSlot::IsFinished() const
{
    return !m_transitions || m_transitions->IsTransitionFinished(m_index);
}
