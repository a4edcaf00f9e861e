#pragma once

#include <string>
#include <string_view>
#include <vector>

struct IBasePointers;

// How an achievement is shown, on its card and in its popup. The texts are localised.
struct SListedAchievement
{
    static constexpr const char* c_iconFolder = "Assets/JSON/UILayout/Achievements/";

    // The type is the identifier after its first "_", in any letter case: "VuvaAssassin" is "PWAR_VUVAAssassin".
    bool HasIdentifier(std::string_view identifier) const;

    std::string type;
    std::string iconFile; // a stage file
    std::string title;
    std::string descriptionUnachieved;
    std::string descriptionAchieved;
    bool replayable = false;
};

// "ScreenDefinitions/MainMenu/HallOfFame.json", in its order. A faulty entry is logged and ends the list.
std::vector<SListedAchievement> ReadAchievementList(const IBasePointers& services);
