/*
 * Moves single numbers along chains of eased segments, a frame at a time. Process walks the slots
 * and gives each running transition its share of the frame time; Update spends that on the delay,
 * then on the segments, and SetValue stores the result for GetValue to read. An index is a
 * position in m_slots, and a freed slot can be handed out again. The state of the current segment
 * decides whether Process advances a transition, stops it or frees it.
 */
#include "Framework/Math/Transitions/Transitions.h"

#include "Framework/Utilities/Logger.h"

#include <cmath>

void STransition::AddSegment(float from, float to, float duration, TRANSITION_TYPE type)
{
    // Adding may move the vector's storage, so pointers from GetCurrentSegment must not be kept
    // across this call.
    segments.push_back(
        {from, from, to, 0.0f, duration, type, STransitionSegment::RUNNING, GetTransitionFunctionFromType(type)});
    if (segment < 0)
        segment = 0;
}

// Only the current segment is rewound; Update calls this for each segment it enters. The bound
// value is not written here but by the next SetValue.
void STransition::Reset()
{
    value = 0.0f;
    time = 0.0f;
    if (STransitionSegment* const current = GetCurrentSegment())
    {
        current->current = current->from;
        current->elapsed = 0.0f;
        current->state = STransitionSegment::RUNNING;
        value = current->from;
    }
    endReached = false;
    delay = 0.0f;
}

void STransition::Update(float dt)
{
    if (delay > 0.0f)
    {
        delay -= dt;
        if (delay >= 0.0f)
            return;
        // What the frame has left after the delay goes into the movement: a delay of 0.1 with a dt
        // of 0.25 leaves 0.15.
        dt = -delay;
    }
    if (!GetCurrentSegment())
        return;

    float elapsed = GetCurrentSegment()->elapsed + dt;
    // A long frame can cross several segments, and the time left over is carried on: 0.3 seconds
    // into segments of 0.2 and 0.5 ends 0.1 into the second. With elapsed at 0 or more, a segment
    // of duration 0 is passed here without calling its easing.
    while (elapsed >= GetCurrentSegment()->duration)
    {
        const float rest = elapsed - GetCurrentSegment()->duration;
        if (segment + 1 < static_cast<int32_t>(segments.size()))
        {
            ++segment;
            Reset();
            elapsed = rest;
            continue;
        }
        // A loop whose segments add up to 0 seconds would keep this while going for good, so it
        // falls through and rests on its end value.
        const float loopLength = looping ? GetLength() : 0.0f;
        if (loopLength > 0.0f)
        {
            segment = 0;
            Reset();
            // Whole rounds are dropped: 4.5 seconds left over in a loop of 2 become 0.5.
            elapsed = std::fmod(rest, loopLength);
            continue;
        }
        STransitionSegment& last = *GetCurrentSegment();
        if (endReached && !looping)
            last.state = STransitionSegment::ENDED;
        endReached = true;
        last.elapsed = last.duration;
        SetValue(last.to);
        return;
    }

    STransitionSegment& current = *GetCurrentSegment();
    endReached = false;
    current.elapsed = elapsed;
    time = elapsed;
    SetValue(current.easing(elapsed, current.from, current.to - current.from, current.duration));
}

void STransition::Finish()
{
    if (segments.empty())
        return;
    segment = static_cast<int32_t>(segments.size()) - 1;
    STransitionSegment& last = segments.back();
    last.elapsed = last.duration + 1.0f;
    // Process passes over STOPPED, so the slot stays taken, persistent or not.
    last.state = STransitionSegment::STOPPED;
    time = last.elapsed;
    SetValue(last.to);
}

void STransition::ClearSegments()
{
    segments.clear();
    // GetCurrentSegment tests only for a negative index, so keeping the old one would make it read
    // from the empty vector.
    segment = -1;
}

void STransition::SetValue(float newValue)
{
    value = newValue;
    GetCurrentSegment()->current = newValue;
    if (boundValue)
        *boundValue = newValue;
}

float STransition::GetLength() const
{
    float length = 0.0f;
    for (const STransitionSegment& part : segments)
        length += part.duration;
    return length;
}

CTransitions::CTransitions() : m_slots(10) {}

int CTransitions::AddTransition(float from, float to, float duration, TRANSITION_TYPE type, bool persistent)
{
    const int index = CreateTransition();
    STransition& transition = *m_slots[index];
    transition.persistent = persistent;
    transition.value = from;
    transition.AddSegment(from, to, duration, type);
    return index;
}

int CTransitions::AddPersistentTransition(float from, float to, float duration, TRANSITION_TYPE type)
{
    return AddTransition(from, to, duration, type, true);
}

int CTransitions::CreateTransition()
{
    size_t index = 1;
    while (index < m_slots.size() && m_slots[index])
        ++index;
    // With 10 slots and 1 to 9 taken, the next index is 10 and the vector grows to 110. The
    // transitions themselves stay where they are, since only the owning pointers move.
    if (index == m_slots.size())
        m_slots.resize(m_slots.size() + 100);
    m_slots[index] = std::make_unique<STransition>();
    m_slots[index]->persistent = true;
    ++m_created;
    return static_cast<int>(index);
}

void CTransitions::Free(std::unique_ptr<STransition>& slot)
{
    slot.reset();
    ++m_freed;
}

void CTransitions::DeleteTransition(int index)
{
    if (index < 0 || index >= static_cast<int>(m_slots.size()))
        return;
    if (m_slots[index])
        Free(m_slots[index]);
    else
        QZLog("WARNING: tried to delete a non existant transition.");
}

void CTransitions::AddSegment(int index, float from, float to, float duration, TRANSITION_TYPE type)
{
    if (STransition* const transition = GetTransition(index))
        transition->AddSegment(from, to, duration, type);
}

void CTransitions::ResetTransition(int index, float from, float to, float duration, TRANSITION_TYPE type)
{
    STransition* const transition = GetTransition(index);
    if (!transition)
        return;
    transition->ClearSegments();
    transition->AddSegment(from, to, duration, type);
    // Reset comes after AddSegment, since it takes the value from the new segment. A transition
    // that would have freed itself now stays until it is deleted.
    transition->Reset();
    transition->persistent = true;
    transition->delayMode = STransition::NO_DELAY;
}

void CTransitions::StartTransition(int index)
{
    STransition* const transition = GetTransition(index);
    if (!transition)
        return;
    if (STransitionSegment* const segment = transition->GetCurrentSegment())
        segment->state = STransitionSegment::RUNNING;
    transition->delay = 0.0f;
}

void CTransitions::PauseTransition(int index)
{
    STransition* const transition = GetTransition(index);
    if (transition && transition->GetCurrentSegment())
        transition->GetCurrentSegment()->state = STransitionSegment::PAUSED;
}

void CTransitions::Rewind(int index)
{
    STransition* const transition = GetTransition(index);
    if (!transition)
        return;
    transition->segment = transition->segments.empty() ? -1 : 0;
    transition->Reset();
}

void CTransitions::FinishTransition(int index)
{
    if (STransition* const transition = GetTransition(index))
        transition->Finish();
}

void CTransitions::SetDelay(int index, float seconds)
{
    if (STransition* const transition = GetTransition(index))
    {
        transition->delayMode = STransition::COUNTS_DOWN;
        // Update counts this down with the speed applied, so at speed 2 a delay of 1 takes half a
        // second. While the transition is paused, the delay stands still too.
        transition->delay = seconds;
    }
}

void CTransitions::SetLooping(int index)
{
    if (STransition* const transition = GetTransition(index))
        transition->looping = true;
}

float CTransitions::GetValue(int index) const
{
    const STransition* const transition = GetTransition(index);
    return transition ? transition->value : 0.0f;
}

STransition* CTransitions::GetTransition(int index) const
{
    return index >= 0 && index < static_cast<int>(m_slots.size()) ? m_slots[index].get() : nullptr;
}

bool CTransitions::IsDelayed(int index) const
{
    const STransition* const transition = GetTransition(index);
    if (!transition)
        return false;
    switch (transition->delayMode)
    {
    case STransition::NO_DELAY:
        return false;
    case STransition::COUNTS_DOWN:
        return transition->delay > 0.0f;
    }
    QZLog("ERROR: Unhandled case in CTransitions::IsDelayed().");
    return false;
}

bool CTransitions::IsInState(int index, STransitionSegment::eState state) const
{
    const STransition* const transition = GetTransition(index);
    return transition && transition->GetCurrentSegment() && transition->GetCurrentSegment()->state == state;
}

bool CTransitions::IsTransitionRunning(int index) const
{
    return IsInState(index, STransitionSegment::RUNNING);
}

bool CTransitions::IsTransitionPaused(int index) const
{
    return IsInState(index, STransitionSegment::PAUSED);
}

bool CTransitions::IsTransitionEnded(int index) const
{
    return IsInState(index, STransitionSegment::ENDED);
}

bool CTransitions::IsTransitionFinished(int index) const
{
    const STransition* const transition = GetTransition(index);
    // Having no segments counts as finished, but a missing transition does not: once one has freed
    // itself, the answer is false.
    return transition && (!transition->GetCurrentSegment() || IsInState(index, STransitionSegment::ENDED) ||
                          IsInState(index, STransitionSegment::STOPPED));
}

// With a duration of 1 and frames of 0.5, the second call reaches the end value, the third sets
// ENDED and the fourth turns that into STOPPED or frees the slot. So callers have one frame in
// which to see ENDED.
void CTransitions::Process(float frameTime)
{
    for (std::unique_ptr<STransition>& transition : m_slots)
    {
        STransitionSegment* const segment = transition ? transition->GetCurrentSegment() : nullptr;
        if (!segment)
            continue;
        if (segment->state == STransitionSegment::RUNNING)
            transition->Update(transition->speed * frameTime);
        else if (segment->state == STransitionSegment::ENDED && transition->persistent)
            segment->state = STransitionSegment::STOPPED;
        else if (segment->state == STransitionSegment::ENDED)
            Free(transition);
    }
}
