/*
 * Builds the list of achievement cards from a JSON file and matches the short types used there
 * with full achievement identifiers. ReadAchievementList turns one entry after another into a
 * record whose texts are already localised. Both lookups, from a record to an identifier and from
 * a type to the identifier the game knows, go through the same comparison, so they cannot disagree
 * on what matches. No state is kept between calls.
 */
#include "Game/Managers/AchievementList.h"

#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/AchievementIds.h"

#include <algorithm>
#include <cctype>
#include <span>

namespace
{

constexpr const char* c_achievementListFile = "Assets/JSON/ScreenDefinitions/MainMenu/HallOfFame.json";

// Those that go with no track and no special mission.
constexpr std::string_view c_generalAchievements[] = {
    "PWAR_VUVAAssassin",    "PWAR_BUVABrawler",        "PWAR_ZUVAinator",
    "PWAR_Steeley",         "PWAR_HardBaked",          "PWAR_Infrared",
    "PWAR_Dorovedidi",      "PWAR_TokenAffection",     "PWAR_Moneybags",
    "PWAR_PointyBits",      "PWAR_FastandFurious",     "PWAR_MonkeyTycoon",
    "PWAR_LongLived",       "PWAR_RORIDorira",         "PWAR_AlwaysOn",
    "PWAR_SomewhatRandom",  "PWAR_IncreasinglyRandom", "PWAR_PersistentlyRandom",
    "PWAR_AmazinglyRandom", "PWAR_EntirelyRandom",     "PWAR_TrackStar",
    "PWAR_UltimateAgent",   "PWAR_UltimateSpecialist", "PWAR_MissionAccomplished",
    "PWAR_Poppable",        "PWAR_NighDorovedidi",     "PWAR_4OfAKind",
    "PWAR_PerfectWeek",     "PWAR_Centurion",          "PWAR_Reverse"};

bool IsAchievementOfType(std::string_view identifier, std::string_view type)
{
    // std::tolower is undefined for most negative values, which a plain char above 127 can be; the
    // unsigned parameter prevents that.
    const auto lower = [](unsigned char letter) { return std::tolower(letter); };
    // Without a "_", npos + 1 wraps to 0 and the whole identifier is compared. "PWAR_4OfAKind" is
    // of type "4ofakind"; a mere beginning such as "4Of" does not match, because the lengths
    // differ.
    return std::ranges::equal(identifier.substr(identifier.find('_') + 1), type, {}, lower, lower);
}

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
    // Optional: without it the texts are used as they are, and no formatting touches a % in them.
    std::string subject;
    reader.TryGetValue(subject, "Subject");
    const auto readText = [&](const char* key)
    {
        // The subject is looked up too, so both the pattern and what fills it are localised.
        const std::string text = loc.GetText(read(key));
        return subject.empty() ? text : StringHelper::Format(text, loc.GetText(subject));
    };
    SListedAchievement achievement;
    achievement.type = read("Type");
    read("Icon"); // every entry has one, though nothing shows it
    achievement.iconFile = read("CompletedIcon") + ".json";
    achievement.title = readText("BackupTitle");
    achievement.descriptionUnachieved = readText("BackupDescriptionUnAchieved");
    achievement.descriptionAchieved = readText("BackupDescriptionAchieved");
    reader.GetValue(achievement.replayable, "Replayable");
    return achievement;
}

} // namespace

bool SListedAchievement::HasIdentifier(std::string_view identifier) const
{
    return IsAchievementOfType(identifier, type);
}

// Goes through the tables in a fixed order and returns the first match as the table spells it, not
// as the caller did.
std::string_view GetAchievementFlag(std::string_view type)
{
    for (const std::string_view identifier : c_generalAchievements)
        if (IsAchievementOfType(identifier, type))
            return identifier;
    // Spans let tables of different lengths, 10 and 158 rows, share one loop.
    for (const auto table :
         std::initializer_list<std::span<const SAchievementId>>{c_missionAchievements, c_trackAchievements})
        for (const SAchievementId& row : table)
            if (IsAchievementOfType(row.achievementId, type))
                return row.achievementId;
    return {};
}

std::vector<SListedAchievement> ReadAchievementList(const IBasePointers& services)
{
    // Stands outside the try, so the entries read before a fault are still returned.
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
