#include "Game/Managers/AchievementList.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"

namespace
{

constexpr const char* c_achievementListFile = "Assets/JSON/ScreenDefinitions/MainMenu/HallOfFame.json";

SListedAchievement ReadListedAchievement(const JsonObject& object, CLoc& loc)
{
    JSON_PropertyReader reader;
    reader.SetObjects(&object);
    const auto read = [&reader](const char* key)
    {
        std::string text;
        reader.GetValue(text, key);
        return text;
    };
    SListedAchievement achievement;
    achievement.type = read("Type");
    read("Icon"); // every entry has one, though nothing shows it
    achievement.iconFile = read("CompletedIcon") + ".json";
    achievement.title = loc.GetText(read("BackupTitle"));
    achievement.descriptionUnachieved = loc.GetText(read("BackupDescriptionUnAchieved"));
    achievement.descriptionAchieved = loc.GetText(read("BackupDescriptionAchieved"));
    reader.GetValue(achievement.replayable, "Replayable");
    return achievement;
}

} // namespace

bool SListedAchievement::HasIdentifier(std::string_view identifier) const
{
    return StringHelper::ToLower(std::string(identifier.substr(identifier.find('_') + 1))) ==
           StringHelper::ToLower(type);
}

std::vector<SListedAchievement> ReadAchievementList(const IBasePointers& services)
{
    std::vector<SListedAchievement> list;
    try
    {
        const JsonObject file = CJSONWrapper(services.fileIO).ReadObject(c_achievementListFile, false);
        JSON_PropertyReader reader;
        reader.SetObjects(&file);
        std::vector<JsonObject> entries;
        reader.GetValue(entries, "Achievements");
        for (const JsonObject& entry : entries)
            list.push_back(ReadListedAchievement(entry, *services.loc));
    }
    catch (const JSON_PropertyException& error)
    {
        QZLog("%s: %s", c_achievementListFile, error.what());
    }
    return list;
}
