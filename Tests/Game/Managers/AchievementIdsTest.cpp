/*
 * Checks the lookup from a track's name to its achievement id, and that no id in the table serves
 * two tracks.
 */
#include "Game/Managers/AchievementIds.h"

#include <gtest/gtest.h>

#include <set>

TEST(AchievementIds, OfTracks)
{
    // Names are compared whole and by case: neither "Z_factor" nor "z_fact" may find the row of
    // "z_factor".
    const std::pair<const char*, const char*> c_cases[] = {{"z_factor", "PWAR_ZFactorOlympian"},
                                                           {"z_factor_coop", "PWAR_ZFactorCoopOlympian"},
                                                           {"snowman_coop", "PWAR_CoopSnowman"},
                                                           {"six_feet_coop", "PWARHD_SixFeetCoopOlympian"},
                                                           {"Z_factor", ""},
                                                           {"z_fact", ""},
                                                           {"", ""}};
    for (const auto& [track, achievement] : c_cases)
        EXPECT_EQ(GetTrackAchievementId(track), achievement) << track;

    std::set<std::string_view> ids;
    // insert reports false for an id that is already in the set.
    for (const SAchievementId& row : c_trackAchievements)
        EXPECT_TRUE(ids.insert(row.achievementId).second) << row.achievementId << " would unlock for two tracks";
}
