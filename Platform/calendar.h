#pragma once

#include <cstdint>

// Reckoning in the machine's calendar, where a day may have 23 or 25 hours. Times are seconds since 1970; one that the
// calendar can't hold comes back unchanged.

int64_t AddLocalSeconds(int64_t time, int32_t seconds);
int64_t AddLocalDays(int64_t time, int32_t days);
int64_t GetNextLocalMidnight(int64_t time);
int64_t GetEndOfLocalWeek(int64_t time); // the start of the next Sunday

struct LocalDate
{
    int32_t year = 1970;
    int32_t month = 0;     // from 0
    int32_t day = 1;       // of the month
    int32_t dayOfYear = 0; // from 0
    int32_t weekday = 0;   // from Sunday
    int32_t hour = 0;
    int32_t minute = 0;
};
LocalDate GetLocalDate(int64_t time);
