#pragma once

// Something that happened. Classes derived from this carry the details; receivers are CObservers of exactly that class.
class IEvent
{
public:
    virtual ~IEvent() = default;

    // A queued event that nobody received is tried again with every dispatch of the queue while this is true.
    virtual bool KeepIfUnhandled() const { return false; }
};
