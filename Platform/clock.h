#pragma once

#include <cstdint>

// Seconds since the first call, from a clock that only goes forward.
double GetHighResolutionTime();
bool InitHighResolutionTime();

// The moment the machine started, in milliseconds since 1970: the same on every call of a run.
uint64_t GetBootTimeMilliseconds();

void SleepSeconds(double seconds);

// Milliseconds since 1970, by the machine's calendar.
uint64_t GetWallClockMilliseconds();
// For the viewer and for tests: the calendar of this process goes on from there.
void SetWallClock(int64_t secondsSince1970);
