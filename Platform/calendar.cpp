/*
 * Does sums on local time by splitting a moment into calendar fields, letting the caller's
 * function change them, and having mktime join them again. mktime carries fields that run over, so
 * 32 January becomes 1 February.
 */
#include "Platform/calendar.h"

#include <ctime>

namespace
{

template <class Move> int64_t MoveInCalendar(int64_t time, const Move& move)
{
    const std::time_t start = time;
    std::tm local{};
    // localtime_r, unlike localtime, need not read the time zone itself.
    tzset();
    if (!localtime_r(&start, &local))
        return time;
    move(local);
    // Lets mktime find out whether summer time holds at the new moment, which may differ from the
    // old one.
    local.tm_isdst = -1;
    const std::time_t moved = std::mktime(&local);
    return moved == -1 ? time : moved;
}

void MoveToMidnight(std::tm& local, int daysAhead)
{
    local.tm_mday += daysAhead;
    local.tm_hour = local.tm_min = local.tm_sec = 0;
}

} // namespace

int64_t AddLocalSeconds(int64_t time, int32_t seconds)
{
    return MoveInCalendar(time,
                          [seconds](std::tm& local)
                          {
                              local.tm_min += seconds / 60; // apart, so that no sum overflows
                              local.tm_sec += seconds % 60;
                          });
}

int64_t AddLocalDays(int64_t time, int32_t days)
{
    return MoveInCalendar(time, [days](std::tm& local) { local.tm_mday += days; });
}

int64_t GetNextLocalMidnight(int64_t time)
{
    return MoveInCalendar(time, [](std::tm& local) { MoveToMidnight(local, 1); });
}

int64_t GetEndOfLocalWeek(int64_t time)
{
    // Sunday is 0 and so moves 7 days ahead, Saturday 1.
    return MoveInCalendar(time, [](std::tm& local) { MoveToMidnight(local, 7 - local.tm_wday); });
}

LocalDate GetLocalDate(int64_t time)
{
    LocalDate date;
    // Only the fields are wanted here; if the split fails, the date keeps its defaults.
    MoveInCalendar(time,
                   [&date](const std::tm& local)
                   {
                       date = {local.tm_year + 1900, local.tm_mon,  local.tm_mday, local.tm_yday,
                               local.tm_wday,        local.tm_hour, local.tm_min};
                   });
    return date;
}
