#pragma once

#include "Platform/clock.h"

// A stop-watch that runs from its construction.
class CLocalTimer
{
public:
    double GetElapsed() const { return GetHighResolutionTime() - m_start; } // seconds

private:
    double m_start = GetHighResolutionTime();
};
