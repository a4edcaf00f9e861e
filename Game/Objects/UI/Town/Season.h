#pragma once

#include <cstdint>
#include <optional>
#include <string>

// In winter the town has sheets and stage files of its own. Nothing falls back from one set to the other.

bool IsChristmasDate(int64_t secondsSince1970); // 2 December to 7 January in the machine's calendar
// Decided when it is first asked, so that the town does not change its dress at midnight.
bool IsChristmasSeason();
// Decides it instead. Without a value the calendar is asked again.
void SetChristmasSeason(std::optional<bool> inSeason);

std::string GetSeasonalSheet(const std::string& sheet);
std::string GetUILayoutFolder();
std::string GetTabletLayoutFolder();
std::string GetSpecialtyLayoutFolder();
std::string GetMainMenuLayoutName();
