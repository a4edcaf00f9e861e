/*
 * Plays keyframe timelines on the actors of a compound sprite. A definition fills the shared
 * records; each sprite's player holds the same records through a shared pointer and keeps its own
 * time, play state and look-up positions. Process moves the time, SetTime wraps it and has
 * ApplyKeyframes blend the timelines onto the actors, and then the events go out through the
 * owner. Event receivers may destroy the player, so after a send a tracked pointer is checked
 * before a member is touched again.
 */
#include "Framework/Graphics/Animation/AnimationSystem.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

// Keeps the start and the end of a stage apart from each other, though they are one moment of a loop.
constexpr float c_smallestStep = 0x1p-23f;

// The difference is an int, so falling values work too: 200 to 100 at 0.25 gives 175. Fractions
// are cut off.
uint8_t BlendByte(uint8_t from, uint8_t to, float t)
{
    return uint8_t((to - from) * t + from);
}

SKeyframe BlendKeyframes(const SKeyframe& from, const SKeyframe& to, float t)
{
    // Visibility, alignment and the change bits come from the earlier keyframe and switch only
    // when the next one is reached. The angle runs straight between the two numbers, not the
    // shorter way round: 350 to 10 passes 180 at half time.
    SKeyframe blend = from;
    blend.position = Lerp(from.position, to.position, t);
    blend.scale = Lerp(from.scale, to.scale, t);
    blend.angle = from.angle + t * (to.angle - from.angle);
    if (!(from.colour == to.colour))
        blend.colour = {BlendByte(from.colour.r, to.colour.r, t), BlendByte(from.colour.g, to.colour.g, t),
                        BlendByte(from.colour.b, to.colour.b, t), BlendByte(from.colour.a, to.colour.a, t)};
    return blend;
}

void ApplyKeyframe(const SKeyframe& keyframe, CSprite& actor)
{
    actor.SetVisible(keyframe.shown);
    if (!keyframe.shown)
        return;
    actor.SetXY(keyframe.position);
    actor.SetAngle(keyframe.angle);
    actor.SetScale(keyframe.scale);
    if (keyframe.changes & KEYFRAME_ALIGNMENT)
        actor.SetAlignment(keyframe.horizontalAlignment, keyframe.verticalAlignment);
    if (keyframe.changes & KEYFRAME_COLOUR)
        actor.SetColour(keyframe.colour);
}

// The search goes on from the keyframe reached last and starts over only when time has moved back
// before it. With keyframes at 0, 1 and 2, time 1.5 reaches index 1 and blends at 0.5; going back
// to 0.5 resets to -1 and climbs to index 0. The timeline must not be empty.
void ApplyTimeline(const Timeline& keyframes, int32_t& reached, float time, CSprite& actor)
{
    const int32_t last = int32_t(keyframes.size()) - 1;
    if (reached >= 0 && keyframes[reached].time > time)
        reached = -1;
    while (reached < last && keyframes[reached + 1].time <= time)
        ++reached;

    if (reached < 0)
        return ApplyKeyframe(keyframes.front(), actor);
    const SKeyframe& from = keyframes[reached];
    if (from.changes == KEYFRAME_SHOWN)
        return actor.SetVisible(from.shown);
    // Nothing to blend here: the last keyframe holds, and a hidden actor need not move. Past this
    // line to.time is greater than from.time, so the divisor is above zero.
    if (reached == last || from.time == time || !from.shown)
        return ApplyKeyframe(from, actor);
    const SKeyframe& to = keyframes[reached + 1];
    ApplyKeyframe(BlendKeyframes(from, to, (time - from.time) / (to.time - from.time)), actor);
}

} // namespace

CAnimationSystem::CAnimationSystem() : m_records(std::make_shared<SRecords>()) {}

CAnimationSystem::CAnimationSystem(const CAnimationSystem& definition, CCompoundSprite* owner)
    : CAnimationSystem(definition)
{
    m_owner = owner;
}

// The records.

void CAnimationSystem::Add(uint32_t actor, Timeline keyframes)
{
    std::vector<STimeline>& timelines = m_records->timelines;
    const auto place = std::ranges::lower_bound(timelines, actor, {}, &STimeline::actor);
    if (place == timelines.end() || place->actor != actor)
    {
        timelines.insert(place, {actor, std::move(keyframes)});
        // m_reached runs parallel to the timelines. Appending fits even when the timeline went
        // into the middle, as all entries are -1 until keyframes are applied.
        m_reached.push_back(-1);
        return;
    }
    if (LegacyFeatures::AnimationTimelineCheck)
        QZLog("Timeline with id '%d' already exists.  Sizes: old[%d] / new[%d].", actor, place->keyframes.size(),
              keyframes.size());
    if (keyframes.size() > place->keyframes.size())
        place->keyframes = std::move(keyframes);
}

void CAnimationSystem::AddEvent(float eventTime, SStageEvent event)
{
    std::vector<STimedEvent>& events = m_records->events;
    const auto place = std::ranges::lower_bound(events, eventTime, {}, &STimedEvent::time);
    if (place == events.end() || place->time != eventTime)
        events.insert(place, {eventTime, std::move(event)});
}

void CAnimationSystem::AddCustomVariable(SCustomVariable variable)
{
    m_records->customVariables.push_back(std::move(variable));
}

// An empty timeline counts as changing nothing, whereas c_noTimeline has all bits set, so a mask
// test on it finds every change.
uint32_t CAnimationSystem::GetTimelineChangeFlags(uint32_t actor) const
{
    const std::vector<STimeline>& timelines = m_records->timelines;
    const auto found = std::ranges::lower_bound(timelines, actor, {}, &STimeline::actor);
    if (found != timelines.end() && found->actor == actor)
        return found->keyframes.empty() ? 0 : found->keyframes.front().changes;
    if (LegacyFeatures::AnimationTimelineCheck)
        QZLog("No timeline found for id '%d', may indicate that json is mangled (duplicate timeline ids).", actor);
    return c_noTimeline;
}

const SCustomVariable* CAnimationSystem::FindCustomVariable(std::string_view name) const
{
    const auto found = std::ranges::find(m_records->customVariables, name, &SCustomVariable::name);
    return found != m_records->customVariables.end() ? &*found : nullptr;
}

const SKeyframe* CAnimationSystem::GetFirstKeyframeAfterStart() const
{
    const SKeyframe* earliest = nullptr;
    for (const STimeline& timeline : m_records->timelines)
    {
        const auto first = std::ranges::lower_bound(timeline.keyframes, 0.001f, {}, &SKeyframe::time);
        if (first != timeline.keyframes.end() && (!earliest || first->time < earliest->time))
            earliest = &*first;
    }
    return earliest;
}

void CAnimationSystem::CutOpening(float seconds)
{
    length = std::max(0.0f, length - seconds);
    m_lastAppliedTime = -1.0f;
    if (std::exchange(m_records->openingCut, true))
        return;
    for (STimeline& timeline : m_records->timelines)
    {
        Timeline& keyframes = timeline.keyframes;
        // The first keyframe stays. Cutting 1.5 from 0, 2, 3 gives 0, 0.5, 1.5; cutting 2.5 would
        // put the second before the first, so it goes one float step after it instead, and the
        // third to 0.5.
        for (size_t i = 1; i < keyframes.size(); ++i) // they keep their order, however early they were
            keyframes[i].time = std::max(keyframes[i].time - seconds, std::nextafter(keyframes[i - 1].time, length));
    }
}

// The time.

void CAnimationSystem::Process(float frameTime)
{
    const float before = time;
    const bool looping = playState == LOOP;
    float next = time + speed * frameTime;
    bool ends = false;
    switch (playState)
    {
    case PLAY_TO_END:
    case PLAY_TO_TARGET:
    {
        const float end = playState == PLAY_TO_END ? length : targetTime;
        ends = next >= end;
        next = std::min(next, end);
        break;
    }
    case PLAY_BACK_TO_TARGET:
        ends = next <= targetTime;
        next = std::max(next, targetTime);
        break;
    case LOOP:
        break;
    case LOOP_RANGE:
    {
        const float range = rangeEnd - rangeStart;
        // Works in both directions: with a range from 2 to 5, 5.5 becomes 2.5 and 1.5 becomes 4.5.
        // An empty range holds at its start.
        next = range > 0.0f ? next - std::floor((next - rangeStart) / range) * range : rangeStart;
        break;
    }
    default:
        return;
    }

    const CTrackedPointer<CAnimationSystem> self(this);
    if (ends)
    {
        // Playing back needs a negative speed, which PlayLooping would otherwise take over.
        if (playState == PLAY_BACK_TO_TARGET)
            speed = 1.0f;
        // Stopped before the event goes out, so that a receiver can set a new play state that
        // lasts.
        playState = STOPPED;
        m_owner->SendEndedEvent();
        if (!self)
            return;
    }
    // Whoever starts the animation anew at its end wants it to begin where he says.
    if (time == before)
        SetTime(next, false);
    if (looping)
        m_owner->SendLoopedEvent();
    if (self)
        SendTimedEvents(before, Wrap(next));
}

void CAnimationSystem::SendTimedEvents(float after, float until)
{
    if (m_records->events.empty() || !m_owner->GetEventManager())
        return;
    const CTrackedPointer<CAnimationSystem> self(this);
    const std::shared_ptr<const SRecords> records = m_records; // the definition may go too
    for (const STimedEvent& timed : records->events)
    {
        // Open at the start and closed at the end, so an event on a frame boundary goes out once:
        // one at 2.0 belongs to the step from 1.9 to 2.0, not to that from 2.0 to 2.1.
        if (timed.time > after && timed.time <= until)
            m_owner->SendTimedEvent(timed.event);
        if (!self)
            return;
    }
}

float CAnimationSystem::Wrap(float newTime) const
{
    // The end stays the end instead of becoming 0, so that a play to the end rests on its last
    // frame. Otherwise, with length 20, 20.5 gives 0.5 and -0.5 gives 19.5.
    if (newTime == length)
        return newTime;
    return length > 0.0f ? newTime - std::floor(newTime / length) * length : 0.0f;
}

void CAnimationSystem::SetTime(float newTime, bool recursive)
{
    time = Wrap(newTime);
    if (time == m_lastAppliedTime)
        return;
    ApplyKeyframes();
    // Nested players get the unwrapped time, because each wraps it into its own length.
    if (recursive)
        ForEachNested([newTime](CAnimationSystem& nested) { nested.SetTime(newTime, true); });
}

void CAnimationSystem::ApplyKeyframes()
{
    if (time == m_lastAppliedTime)
        return;
    const std::vector<STimeline>& timelines = m_records->timelines;
    const std::vector<CSprite*>& actors = m_owner->GetObjects();
    for (size_t i = 0; i < timelines.size(); ++i)
    {
        const STimeline& timeline = timelines[i];
        if (!timeline.keyframes.empty() && timeline.keyframes.front().changes && timeline.actor < actors.size())
            ApplyTimeline(timeline.keyframes, m_reached[i], time, *actors[timeline.actor]);
    }
    m_lastAppliedTime = time;
}

// Playing.

template <class Operation> void CAnimationSystem::ForEachNested(Operation operation)
{
    for (CCompoundSprite* const nested : m_owner->GetSubCompounds())
    {
        if (CAnimationSystem* const animation = nested->GetAnimation())
            operation(*animation);
    }
}

void CAnimationSystem::PlayOnce(bool recursive)
{
    PlayTo(length - c_smallestStep);
    if (recursive)
        ForEachNested([](CAnimationSystem& nested) { nested.PlayOnce(true); });
}

void CAnimationSystem::Restart()
{
    time = c_smallestStep;
    PlayOnce(false);
}

// A target behind the current time is jumped to and ends the play with the next Process.
void CAnimationSystem::PlayTo(float target)
{
    speed = 1.0f;
    playState = PLAY_TO_TARGET;
    targetTime = target;
}

void CAnimationSystem::PlayLooping(bool recursive)
{
    playState = LOOP;
    if (recursive)
        PlayChildrenLooping();
}

void CAnimationSystem::PlayChildrenLooping()
{
    ForEachNested([](CAnimationSystem& nested) { nested.PlayLooping(true); });
}

void CAnimationSystem::PlayReverse(float newSpeed, bool recursive)
{
    constexpr float c_start = 0.005f;
    speed = newSpeed;
    playState = PLAY_BACK_TO_TARGET;
    targetTime = c_start;
    // Stepping back first lets a player at the very start go round to the end: length 20 and time
    // 0.00001 give about 19.995, from which it runs back to 0.005. newSpeed has to be negative, or
    // the time would move away from the target.
    SetTime(time - c_start, false);
    if (recursive)
        ForEachNested([newSpeed](CAnimationSystem& nested) { nested.PlayReverse(newSpeed, true); });
}

void CAnimationSystem::Stop()
{
    playState = STOPPED;
    ForEachNested([](CAnimationSystem& nested) { nested.Stop(); });
}

void CAnimationSystem::SetChildrenSpeed(bool recursive)
{
    ForEachNested(
        [this, recursive](CAnimationSystem& nested)
        {
            // Set before going deeper, since the nested player hands on its own speed.
            nested.speed = speed;
            if (recursive)
                nested.SetChildrenSpeed(true);
        });
}
