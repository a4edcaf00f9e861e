#pragma once

#include <string>
#include <string_view>
#include <vector>

struct IBasePointers;

// How an achievement is shown, on its card and in its popup. The texts are localised.
struct SListedAchievement
{
    static constexpr const char* c_iconFolder = "Assets/JSON/UILayout/Achievements/";
    static constexpr const char* c_iconSheets[] = {"achievements", "random_mission_map_thumbs"};

    // The type is the identifier after its first "_", in any letter case: "VuvaAssassin" is "PWAR_VUVAAssassin".
    bool HasIdentifier(std::string_view identifier) const;

    std::string type;
    std::string iconFile; // a stage file
    std::string title;
    std::string descriptionUnachieved;
    std::string descriptionAchieved;
    bool replayable = false;
};

// The identifier of the achievement of that type; empty when the game has none.
std::string_view GetAchievementFlag(std::string_view type);

// "ScreenDefinitions/MainMenu/HallOfFame.json", in its order. A faulty entry is logged and ends the list. An entry's
// "Subject" names a text that takes the place of the %s in its own texts.
std::vector<SListedAchievement> ReadAchievementList(const IBasePointers& services);
