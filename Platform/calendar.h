#pragma once

#include <cstdint>

// Reckoning in the machine's calendar, where a day may have 23 or 25 hours. Times are seconds since 1970; one that the
// calendar can't hold comes back unchanged.

int64_t AddLocalSeconds(int64_t time, int32_t seconds);
int64_t AddLocalDays(int64_t time, int32_t days);
int64_t GetNextLocalMidnight(int64_t time);
int64_t GetEndOfLocalWeek(int64_t time); // the start of the next Sunday
