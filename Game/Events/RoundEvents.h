#pragma once

#include "Framework/Events/Event.h"

#include <cstdint>

class CBaseRoundEvent : public IEvent
{
public:
    CBaseRoundEvent(int32_t round_, float duration_) : round(round_), duration(duration_) {}

    int32_t round;
    float duration; // seconds until the last wave has spawned
};

class CRoundStartedEvent : public CBaseRoundEvent
{
public:
    using CBaseRoundEvent::CBaseRoundEvent;
};

// From the game screen. The round still counts as running meanwhile.
class CRoundEndedEvent : public CBaseRoundEvent
{
public:
    using CBaseRoundEvent::CBaseRoundEvent;
};

// A game begins or resumes at this round. The duration is 0.
class CRoundSetEvent : public CBaseRoundEvent
{
public:
    using CBaseRoundEvent::CBaseRoundEvent;
};
