/*
 * Decides whether the town wears its Christmas dress and builds the matching sheet names and
 * folders. The answer is kept in s_christmasSeason, so all names agree until SetChristmasSeason
 * replaces or clears it.
 */
#include "Game/Objects/UI/Town/Season.h"

#include "Platform/calendar.h"
#include "Platform/clock.h"

namespace
{

std::optional<bool> s_christmasSeason;

std::string InSeason(const std::string& folder)
{
    // The folder must end in a slash: "Assets/JSON/UILayout/" becomes
    // "Assets/JSON/UILayout/Holidays/".
    return IsChristmasSeason() ? folder + "Holidays/" : folder;
}

} // namespace

bool IsChristmasDate(int64_t secondsSince1970)
{
    constexpr int32_t c_january = 0;
    constexpr int32_t c_december = 11;
    const LocalDate date = GetLocalDate(secondsSince1970);
    // Two ranges joined by "or", as the season spans the new year: 1 December and 8 January are
    // both outside.
    return (date.month == c_december && date.day >= 2) || (date.month == c_january && date.day <= 7);
}

bool IsChristmasSeason()
{
    if (!s_christmasSeason)
        s_christmasSeason = IsChristmasDate(static_cast<int64_t>(GetWallClockMilliseconds() / 1000));
    return *s_christmasSeason;
}

void SetChristmasSeason(std::optional<bool> inSeason)
{
    s_christmasSeason = inSeason;
}

std::string GetSeasonalSheet(const std::string& sheet)
{
    return IsChristmasSeason() ? sheet + "_christmas" : sheet;
}

std::string GetUILayoutFolder()
{
    return InSeason("Assets/JSON/UILayout/");
}

std::string GetTabletLayoutFolder()
{
    return InSeason("Assets/JSON/Tablet/UILayout/");
}

std::string GetSpecialtyLayoutFolder()
{
    return InSeason("Assets/JSON/UILayout/Specialty Buildings/");
}

std::string GetMainMenuLayoutName()
{
    return GetSeasonalSheet("main_menu") + ".json";
}
