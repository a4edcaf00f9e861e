#pragma once

#include "Framework/Events/Event.h"

// The machine's connection changed: 0 none, 1 and 2 local networks, 3 cellular, 4 any.
struct CEvent_ReachabilityChanged_iOSOnly : IEvent
{
    explicit CEvent_ReachabilityChanged_iOSOnly(int value) : reachability(value) {}
    int reachability;
};
