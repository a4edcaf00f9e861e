#pragma once

#include "Framework/Utilities/Json/Json.h"

#include <cstdint>

// Lets the events of a file return for ever. A "start" or "end" below 1,000,000 is minutes from today's midnight (UTC),
// or, beside a "period" in minutes, from the last whole multiple of that period since 1970. The number of that multiple
// is appended to the "id": to the game each return is a new event, whose progress begins anew.
class CEventCalendar
{
public:
    static constexpr int c_days = 28;

    // A day from 1 on shifts all periods so that it is that day of the calendar now. Times are milliseconds since 1970.
    CEventCalendar(int day, uint64_t now);

    void SetEventTimes(JsonValue& value, uint64_t now) const;

private:
    void PlaceEvent(JsonValue& event, uint64_t now) const;

    int m_day;
    uint64_t m_daysAhead = 0;
};
