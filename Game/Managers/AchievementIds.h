#pragma once

#include <array>
#include <string>
#include <string_view>

// The Steam achievement that goes with a track or a special mission.
struct SAchievementId
{
    std::string_view name; // as the track and mission files have it
    std::string_view achievementId;
};

extern const std::array<SAchievementId, 158> c_trackAchievements;
extern const std::array<SAchievementId, 10> c_missionAchievements;

std::string GetTrackAchievementId(std::string_view track); // empty for a track without one
