#pragma once

#include "Framework/Events/Event.h"

#include <string>
#include <utility>

class CCompoundSprite;

// What a compound sprite tells through the event manager that it was given. All are sent at once, while the animation
// is being processed.

class CAnimationEndedEvent : public IEvent
{
public:
    explicit CAnimationEndedEvent(CCompoundSprite* sender_) : sender(sender_) {}

    CCompoundSprite* sender;
};

// With every frame of a looping animation.
class CAnimationLoopedEvent : public IEvent
{
public:
    explicit CAnimationLoopedEvent(CCompoundSprite* sender_) : sender(sender_) {}

    CCompoundSprite* sender;
};

class CAnimationTimedEvent : public IEvent
{
public:
    CAnimationTimedEvent(CCompoundSprite* sender_, std::string text_) : sender(sender_), text(std::move(text_)) {}

    CCompoundSprite* sender;
    std::string text; // as the stage file has it
};
