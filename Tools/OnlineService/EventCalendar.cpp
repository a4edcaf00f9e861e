#include "Tools/OnlineService/EventCalendar.h"

#include "Framework/Utilities/StringHelper.h"

#include <optional>

namespace
{

constexpr uint64_t c_mostMinutes = 1'000'000;
constexpr uint64_t c_minuteMs = 60'000;
constexpr uint64_t c_dayMs = 1440 * c_minuteMs;

std::optional<uint64_t> FindMinutesAsMs(const JsonValue& event, const char* name)
{
    const auto minutes = event.find(name);
    if (minutes == event.end() || !minutes->is_number_unsigned() || *minutes >= c_mostMinutes)
        return std::nullopt;
    return minutes->get<uint64_t>() * c_minuteMs;
}

} // namespace

CEventCalendar::CEventCalendar(int day, uint64_t now) : m_day(day)
{
    if (day > 0)
        m_daysAhead = (static_cast<uint64_t>(day - 1 + c_days) - now / c_dayMs % c_days) % c_days;
}

void CEventCalendar::SetEventTimes(JsonValue& value, uint64_t now) const
{
    if (value.is_object())
        PlaceEvent(value, now);
    if (value.is_structured())
        for (JsonValue& member : value)
            SetEventTimes(member, now);
}

void CEventCalendar::PlaceEvent(JsonValue& event, uint64_t now) const
{
    uint64_t origin = now / c_dayMs * c_dayMs;
    if (const uint64_t period = FindMinutesAsMs(event, "period").value_or(0); period > 0)
    {
        const uint64_t shift = m_daysAhead * c_dayMs;
        const uint64_t turn = (now + shift) / period;
        origin = turn * period - shift;
        if (const auto id = event.find("id"); id != event.end() && id->is_string())
        {
            // The same day asked for on another date has other times, and so must be another event.
            *id = id->get<std::string>() + "_" + std::to_string(turn) +
                  (m_day > 0 ? StringHelper::Format("_day%d_%d", m_day, m_daysAhead) : "");
        }
    }
    for (const char* const name : {"start", "end"})
        if (const std::optional<uint64_t> offset = FindMinutesAsMs(event, name))
            event[name] = origin + *offset;
}
