// The events forgive a name that they don't know: they leave the tower out, or fall back to another track or prize.

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/HeadlessGame.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

namespace
{

// Each text in the value, with the keys that lead to it: "/events/metadata/monkey_team".
void CollectCalendarNames(const JsonValue& value, const std::string& place,
                          std::vector<std::pair<std::string, std::string>>& names)
{
    if (value.is_string())
        names.emplace_back(place, value);
    else if (value.is_structured())
        for (const auto& item : value.items())
            CollectCalendarNames(item.value(), value.is_object() ? place + "/" + item.key() : place, names);
}

} // namespace

TEST(WorldCalendar, EveryNameIsATrackATowerAPrizeATextOrAPicture)
{
    using Name = const std::string&;
    const std::string folder = GetSourceFolder() + "/Tools/OnlineService/Content/";
    const JsonValue calendar = JsonValue::parse(std::ifstream(folder + "settings.json"))["settings"];
    const JsonValue& settings = calendar["settings"];
    CHeadlessGame game;
    CGameSystemPointers& systems = game.systems;
    systems.loc->LoadLanguage("en");
    systems.loc->SetLanguage("en");

    const auto isOrdinaryTrack = [&](Name name)
    {
        return name == "?" ||
               std::ranges::any_of(systems.trackList.GetAllTracks(), [&](const STrack& track)
                                   { return track.ID == name && track.DIFFICULTY < 4 && !track.HIDE_WHEN_LOCKED; });
    };
    const auto isIn = [](const JsonValue& table) { return [&table](Name name) { return table.contains(name); }; };
    const auto isText = [&](Name name)
    { return !systems.loc->GetText(name).empty() && systems.loc->GetText(name).find(name) == name.npos; };
    const std::pair<const char*, std::function<bool(Name)>> kinds[] = {
        {"/(mapSelectors/.*|Maps?)$", isOrdinaryTrack},
        {"/(mapSelection|.*Map_Pool|Map_Selectors|map_selectors)$", isIn(settings["bossData"]["mapSelectors"])},
        {"/attackData$", isIn(settings["bossData"]["attackSelectors"])},
        {"/rewardsData$", isIn(settings["bossData"]["rewardSelectors"])},
        {"/(rewards_data_.|.*Rewards_Pool|[A-Za-z]+Rewards)$", isIn(settings["globalRewardSelectors"])},
        {"/(allowed_towers_.|monkey_team|[Aa]gents|Agents/Type)$",
         [&](Name name) { return systems.towerFactory->GetTypeByName(name) != TOWER_NONE; }},
        {"/displayData/.*ID.*$", isText},
        {"/(Title|Text)$", // any other key the notice board shows as it is
         [&](Name name) { return name.starts_with("LOC_LOCAL_FEED_") && isText(name); }},
        {"/ImageContent$", [&](Name name) { return systems.textureManager->SpriteInfoExists(name, name); }},
        {"/Image$",
         [&](Name name) // "{{URL}}/images/flood_{{RES}}.png"
         {
             return std::filesystem::exists(folder +
                                            std::regex_replace(name, std::regex(R"(.*/(images/.*)_\{.*)"), "$1.svg"));
         }},
        {"/(introTexture|uiicon|mapIcon)$",
         [&](Name name) { return systems.textureManager->SpriteInfoExists("acorn_harvest", name); }},
    };

    std::vector<std::pair<std::string, std::string>> names;
    CollectCalendarNames(calendar, "", names);
    for (const auto& [pattern, isKnown] : kinds)
    {
        const std::regex places(pattern);
        int count = 0;
        for (const auto& [place, name] : names)
        {
            if (!std::regex_search(place, places))
                continue;
            ++count;
            EXPECT_TRUE(isKnown(name)) << place << ": " << name;
        }
        EXPECT_GT(count, 0) << pattern;
        EXPECT_FALSE(isKnown("LOC_MISSPELT")) << pattern;
    }
}
