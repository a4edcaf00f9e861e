#pragma once

#include <cstdint>

// Seconds since the first call, from a clock that only goes forward.
double GetHighResolutionTime();
bool InitHighResolutionTime();

// Milliseconds since the machine started.
uint64_t GetBootTimeMilliseconds();

void SleepSeconds(double seconds);
