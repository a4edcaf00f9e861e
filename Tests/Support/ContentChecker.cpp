/*
 * Checks the JSON content by letting the game's own readers loose on it and then looking at what
 * they passed over. While the checker is installed as the read watcher, it notes which keys were
 * asked for, which had the wrong type and which names were unknown. Run reads the whole selection
 * before it reviews any file, because one file is often read on behalf of another, as upgrades are
 * with their tower. FindKind picks the reader by folder and ending, and both passes set m_file,
 * under which Report files its findings.
 */
#include "Tests/Support/ContentChecker.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/ReadWatcher.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Plimbs/PlimbAbilityFactory.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Factories/Rules/GameRuleFactory.h"
#include "Game/Factories/Rules/GameSetupFactory.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Factories/Towers/UpgradeFactory.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/AchievementList.h"
#include "Game/Managers/DailyRewardsManager.h"
#include "Game/Managers/HintsManager.h"
#include "Game/Managers/ProductCatalogue.h"
#include "Game/Objects/DailyQuests/DailyQuest.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/UI/Selection/MissionInfoPanel.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTask.h"
#include "Game/Screens/Generic/ItemList.h"
#include "Game/Screens/Generic/Menu/Store/ShopOffers.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/LogCapture.h"
#include "Tests/Support/TestFont.h"
#include "Tests/Support/TextChecker.h"

#include <filesystem>
#include <set>
#include <span>

namespace
{

// ListFiles cuts this off, so file names in the checker begin with the folder below it, and Load
// puts it back.
constexpr const char* c_contentRoot = "Assets/JSON/";
constexpr const char* c_menuLists = "ScreenDefinitions/MainMenu/";
constexpr const char* c_barLists = "ScreenDefinitions/AbilitySelectionScreen/";
// Objects that skins, hints and tracks look into without a property reader, and so unwatched.
constexpr std::string_view c_walkedTables[] = {"ProjectileMap", "TowerMap", "Hints", "Modifiers", "Towers"};

// Drops both folders and ending: "a/b.json" gives "b".
std::string GetStem(const std::string& file)
{
    return std::filesystem::path(file).stem();
}

// The "TaskUpgrade" arrays that the first levels of a path have for one slot of the tower itself.
std::vector<JsonArray> ListTaskUpgrades(const UpgradeInfoMap& upgrades, std::span<const std::string> names, int slot)
{
    std::vector<JsonArray> arrays;
    for (const std::string& name : names)
    {
        const auto found = upgrades.find(name);
        // Names without an entry are passed over, as ReadTower reports them itself. Upgrades for
        // aircraft do not concern the tower's own slots.
        if (found == upgrades.end() || found->second.isAircraftUpgrade)
            continue;
        // A copy, so that the single upgrade can be put in front of the list without changing the
        // definition.
        std::vector<JsonObject> parts = found->second.weaponUpgrades;
        parts.insert(parts.begin(), found->second.weaponUpgrade);
        for (const JsonValue part : parts)
        {
            // "SlotIndices" goes before "SlotIndex", and a part with neither means slot 0. A part
            // with "SlotIndex": 1 gives the list [1].
            const JsonValue slots = part.value("SlotIndices", JsonValue::array({part.value("SlotIndex", 0)}));
            if (part.contains("TaskUpgrade") && std::count(slots.begin(), slots.end(), slot))
                arrays.push_back(part["TaskUpgrade"].get<JsonArray>());
        }
    }
    return arrays;
}

// The watcher's callbacks fill the sets during the first pass, and the Review methods search them
// in the second.
class CContentChecker : IReadWatcher
{
public:
    // There is a single s_installed, so a second checker made meanwhile would take the reports
    // away from this one.
    explicit CContentChecker(CHeadlessGame& game) : m_game(game), m_systems(game.systems) { s_installed = this; }
    ~CContentChecker() { s_installed = nullptr; }

    // The filter is a part of a file name; an empty one lets all listed files through.
    std::vector<std::string> Run(const std::string& only)
    {
        const std::set<std::string> files = ListFiles(only);
        for (const std::string& file : files)
            Read(file);
        // The review uses readers too, for example for the indices of sub-tasks. Were the watcher
        // still installed, those reads would count as the game's own and hide keys that nothing
        // else asks for.
        s_installed = nullptr;
        for (const std::string& file : files)
            Review(file);
        // RequireEveryType looks at definitions whether or not they were selected, so a filtered
        // run leaves it out.
        if (only.empty())
        {
            RequireEveryType();
            m_findings.merge(m_texts.Check());
        }
        return {m_findings.begin(), m_findings.end()};
    }

private:
    // Readers copy objects about, so an object is known by what it holds.
    using Key = std::pair<size_t, std::string>;

    // One row of the table in FindKind. A file belongs to it if its name starts with the folder
    // and ends with the ending; the reader gets the name without the folder.
    struct SKind
    {
        const char* folder;
        const char* ending;
        void (*read)(CContentChecker& checker, const std::string& name); // null: read with the files that name it
        bool isCached = false;                                           // listed in the folder's CacheList.json
    };

    // Mixes the hashes of keys and values, nested ones included. Two objects with the same content
    // therefore share one identity, and a key read in one of them counts as read in the other.
    static size_t GetIdentity(const JsonObject& object)
    {
        size_t identity = 0;
        for (const auto& [key, value] : object)
            identity = identity * 31 + (std::hash<std::string>()(key) ^ std::hash<JsonValue>()(value));
        return identity;
    }

    // The pair of identity and key answers later whether this key was asked for; the identity
    // alone tells that a reader opened the object at all.
    void KeyWasRead(const JsonObject& object, std::string_view key) override
    {
        const size_t identity = GetIdentity(object);
        m_readObjects.insert(identity);
        m_readKeys.emplace(identity, key);
        m_mistypedKeys.erase({identity, std::string(key)}); // a reader may try one type after another
    }
    void KeyHadWrongType(const JsonObject& object, std::string_view key) override
    {
        m_mistypedKeys.emplace(GetIdentity(object), key);
    }
    // Kept without the object it came from, so ReviewName reports the name wherever a watched file
    // holds it.
    void NameWasUnknown(const std::string& name) override { m_unknownNames.insert(name); }

    // Returns null for files that no row claims and for the cache lists, which are not content of
    // their folder's kind.
    static const SKind* FindKind(const std::string& file)
    {
        using Name = const std::string&;
        // The first match wins, so a narrow ending has to stand before a wide one. In
        // "GameModeDefinitions/" the ".json" files go to the round factory, and the row with the
        // empty ending takes the rest. The lambdas capture nothing, which lets them be stored as
        // plain function pointers.
        static const SKind s_kinds[] = {
            {"TowerDefinitions/", ".tower", [](CContentChecker& self, Name name) { self.ReadTower(name); }, true},
            {"TowerSpriteUpgradeDefinitions/", ".json", nullptr},
            {"UpgradeDefinitions/", ".upgrades", nullptr},
            {"WeaponDefinitions/", ".weapon", [](CContentChecker& self, Name name) { self.ReadWeapon(name); }},
            {"PlimbDefinitions/", ".plimb", [](CContentChecker& self, Name name) { self.ReadPlimb(name); }, true},
            {"PlimbAbilities/", ".json",
             [](CContentChecker& self, Name name) { self.m_systems.plimbAbilityFactory->GetInfo(name); }},
            {"GameModeDefinitions/", ".json",
             [](CContentChecker& self, Name name) { self.m_systems.roundFactory->GetInfo(name); }},
            {"GameModeDefinitions/", "", [](CContentChecker& self, Name name) { self.ReadMode(name); }},
            {"LabDefinitions/", ".json", [](CContentChecker& self, Name name) { self.ReadLabItem(name); }},
            {"SpecialtyDefinitions/", ".json", [](CContentChecker& self, Name name) { self.ReadBuilding(name); }, true},
            {"ProjectileSkinDefinitions/", ".json",
             [](CContentChecker& self, Name name) { self.ReadSkin("ProjectileSkinDefinitions/" + name); }, true},
            {"TowerSkinDefinitions/", ".json",
             [](CContentChecker& self, Name name) { self.ReadSkin("TowerSkinDefinitions/" + name); }, true},
            {"LevelDefinitions/", ".map", [](CContentChecker& self, Name name) { self.ReadTrack(name); }},
            {"Challenges/", "/DailyQuests.json", [](CContentChecker& self, Name) { self.ReadQuests(); }},
            {"Challenges/", "/chestRewards.json", [](CContentChecker& self, Name) { self.ReadChest(); }},
            {c_menuLists, "/PremiumShop.json", [](CContentChecker& self, Name) { self.ReadPackShop(); }},
            {c_menuLists, "/UpgradeShop.json", [](CContentChecker& self, Name) { self.ReadUpgradeShop(); }},
            {c_menuLists, "/AgentShop.json", [](CContentChecker& self, Name) { self.ReadAgentShop(); }},
            {c_menuLists, "/LabShop.json", [](CContentChecker& self, Name) { self.ReadLabShop(); }},
            {c_menuLists, "/Specialties.json", [](CContentChecker& self, Name) { self.ReadSpecialtyShop(); }},
            {c_menuLists, "/HallOfFame.json", [](CContentChecker& self, Name) { self.ReadAchievements(); }},
            {"ScreenDefinitions/TowerSelectionScreen/", ".json",
             [](CContentChecker& self, Name) { self.ReadTowerBar(); }},
            {c_barLists, "/AbilityIcons.json", [](CContentChecker& self, Name) { self.ReadAbilityIcons(); }},
            {c_barLists, "/AgentIcons.json", [](CContentChecker& self, Name) { self.ReadAgentIcons(); }},
            {"hints.json", "", [](CContentChecker& self, Name) { self.ReadHints(); }},
            {"Audio/", ".json", [](CContentChecker& self, Name) { self.ReadSoundTable(); }},
        };
        for (const SKind& kind : s_kinds)
            if (file.starts_with(kind.folder) && file.ends_with(kind.ending) && !file.ends_with("/CacheList.json"))
                return &kind;
        return nullptr;
    }

    // Gathers names relative to the content root from three places. A file present in more than
    // one of them is listed once, as the set holds the relative name.
    std::set<std::string> ListFiles(const std::string& only) const
    {
        std::set<std::string> files;
        for (const std::string& base : {m_game.GetOwnFolder(), GetSourceFolder(), GetBuildFolder() + "/content"})
        {
            const std::string root = base + "/" + c_contentRoot;
            std::error_code none;
            // With the error code, a folder that does not exist gives an empty range and no
            // exception.
            for (const auto& entry : std::filesystem::recursive_directory_iterator(root, none))
            {
                const std::string file = entry.path().string().substr(root.size());
                // An empty filter is found at position 0 of any name and so excludes nothing.
                if (entry.is_regular_file() && !file.ends_with(".mask") && file.find(only) != file.npos)
                    files.insert(file);
            }
        }
        return files;
    }

    JsonObject Load(const std::string& file) const
    {
        return CJSONWrapper(m_systems.fileIO).ReadObject(c_contentRoot + file, false);
    }

    // Gives an empty set if "Files" is absent, so that each file of that folder will be reported
    // as unlisted.
    std::set<std::string> ReadCacheList(const std::string& folder) const
    {
        return JsonValue(Load(folder + "CacheList.json")).value("Files", std::set<std::string>());
    }

    // The findings are a set, so the same fault met several times, as when a tower is built at
    // many levels, is told once.
    void Report(const std::string& key, const std::string& reason)
    {
        m_findings.insert(m_file + ": " + key + ": " + reason);
    }

    void RequireFile(const std::string& key, const std::string& file)
    {
        // An empty object stands for a missing file, so a file that holds just {} counts as
        // missing too.
        if (Load(file).empty())
            Report(key, "there is no file " + file);
    }

    // Goes from the types to the files, where the rest of the checker goes from the files to the
    // types. No file is in hand, so m_file names the folder, which also serves as the start of the
    // path.
    void RequireEveryType()
    {
        m_file = "TowerDefinitions/";
        for (uint64_t bit = 0; bit < c_towerTypeCount; ++bit)
            RequireFile("type", m_file + m_systems.towerFactory->GetTypeName(1ull << bit) + ".tower");
        m_file = "PlimbDefinitions/";
        // Runs through 1, 2, 4 and so on up to the last type. That type must stay below the top
        // bit of 32, or the shift would give 0 and the loop would not end.
        for (uint32_t type = 1; type <= PLIMB_ZEDIREVUVA; type <<= 1)
            RequireFile("type", m_file + m_systems.plimbFactory->GetTypeName(type) + ".plimb");
    }

    // Letting the readers read

    void Read(const std::string& file)
    {
        m_file = file;
        // Catches what is logged until this method returns. It stands before Load, so that
        // complaints about parsing the file are caught as well.
        const CLogCapture log;
        const JsonObject root = Load(file);
        // Index of the first character after the last slash. For a name without a slash rfind
        // gives npos, and adding 1 wraps to 0, the whole name.
        const size_t name = file.rfind('/') + 1;
        // Files with "actors" are compound sprites, whatever folder they lie in, and go to the
        // texture manager before their kind is looked at.
        if (root.contains("actors"))
            m_systems.textureManager->LoadCompound(c_contentRoot + file.substr(0, name), file.substr(name), false);
        else if (const SKind* const kind = FindKind(file); kind && kind->read)
            kind->read(*this, file.substr(std::string_view(kind->folder).size()));
        for (const std::string& line : log.m_lines)
            Report("logged", line);
    }

    void ReadTower(const std::string& name)
    {
        CTowerFactory& towers = *m_systems.towerFactory;
        const std::string typeName = name.substr(0, name.rfind('.'));
        const STowerInfo& info = *towers.GetInfo(name);
        const uint64_t type = info.prototype->Type;
        // The type must lead back to the name of the file. Later checks build the names of the
        // upgrade file and the texts from it, so there is no use in going on without.
        if (type == TOWER_NONE || towers.GetTypeName(type) != typeName)
            return Report("TypeName", "is not the name of the file");
        // Aircraft, the dummy and towers without an icon are not held to having texts and a cell.
        const bool isOffered = !info.prototype->AsAircraft() && !info.icon.empty() && type != TOWER_GAME_DUMMY;
        if (isOffered)
            CheckTowerTexts(typeName, info);
        CheckGateways(info);
        for (uint32_t path = 0; path < STowerInfo::c_Paths; ++path)
        {
            for (const std::string& upgrade : info.upgradeNames[path])
                if (!m_systems.upgradeFactory->FindUpgrade(typeName + ".upgrades", upgrade))
                    Report("Upgrades", upgrade + " is not in " + typeName + ".upgrades");
            if (info.upgradePrices[path].size() != info.upgradeNames[path].size())
                Report("UpgradePrices", "are not as many as the upgrades");
        }
        // Level 0 of both paths is the bare tower, and the last level is included. The inner loop
        // stops at the first pair that may not be combined, so it relies on higher levels of the
        // second path being barred as well.
        for (uint32_t a = 0; a <= info.upgradeNames[0].size(); ++a)
            for (uint32_t b = 0; b <= info.upgradeNames[1].size() && STowerInfo::CanCombineLevels(a, b); ++b)
                BuildAndArm(name, info, {a, b});
    }

    // The XP of the two paths is one ladder: A1, B1, A2, B2 and so on.
    void CheckGateways(const STowerInfo& info)
    {
        float reached = 0.0f;
        for (uint32_t level = 0; level < STowerInfo::c_Levels; ++level)
        {
            // A path that is shorter than this level is left out, and the ladder goes on with the
            // other one.
            for (uint32_t path = 0; path < STowerInfo::c_Paths && level < info.upgradeNames[path].size(); ++path)
            {
                // Without this entry there is nothing to compare, so the check ends here.
                if (level >= info.upgradeGateways[path].size())
                    return Report("UpgradeGateway", "has not one entry for each of the \"Upgrades\"");
                const float xp = info.upgradeGateways[path][level].xp;
                // The exchange compares with the step before and stores this one at the same time.
                // Equal XP passes. With A1 at 100, B1 at 150 and A2 at 120, A2 is reported and B2
                // is then held against 120.
                if (xp < std::exchange(reached, xp))
                    Report("UpgradeGateway", "its XP does not rise in the order A1, B1, A2, B2");
            }
        }
    }

    // A definition keeps the task upgrades of the first weapon of its kind, and all others get those.
    void CheckTaskUpgrades(const CBaseTower& tower, const STowerInfo& info, std::array<uint32_t, 2> levels)
    {
        const std::string file = m_systems.towerFactory->GetTypeName(tower.Type) + ".upgrades";
        // A tower without upgrades has nothing to compare. The null pointer then ends the loop
        // over the slots before it begins.
        const UpgradeInfoMap* const upgrades =
            levels[0] + levels[1] ? m_systems.upgradeFactory->GetInfo(file) : nullptr;
        for (int32_t slot = 0; upgrades && tower.GetWeaponSlot(slot); ++slot)
        {
            const CWeapon* const weapon = tower.GetWeapon(slot);
            for (uint32_t path = 0; weapon && path < STowerInfo::c_Paths; ++path)
            {
                // Takes as many names as the path has levels bought: at level 2 the first two.
                const auto own = ListTaskUpgrades(*upgrades, {info.upgradeNames[path].data(), levels[path]}, slot);
                const std::vector<JsonArray>& shared = weapon->Info->taskUpgrades[path];
                // The slot's own arrays must be the beginning of the shared ones, which may go on
                // further. Own [a, b] agrees with [a, b, c] but not with [a] or [b, a].
                if (std::mismatch(own.begin(), own.end(), shared.begin(), shared.end()).first != own.end())
                    Report("TaskUpgrade", StringHelper::Format("slot %d gets those of another slot", slot));
            }
        }
    }

    // Upgrades stay JSON until they are bought, and those of tasks until the weapon is fired.
    void BuildAndArm(const std::string& name, const STowerInfo& info, std::array<uint32_t, 2> levels)
    {
        // Ownership leaves the smart pointer here and ends with DiscardTower below. A return added
        // in between would have to discard the tower too.
        CBaseTower* const tower = m_systems.towerFactory->InstantiateTower(name, 0).release();
        if (!tower)
            return;
        // Buys the first path up to its level and then the second. The tower's own counter rises
        // only after an upgrade was applied.
        for (uint32_t path = 0; path < STowerInfo::c_Paths; ++path)
            for (uint32_t level = 0; level < levels[path]; ++level)
                if (m_systems.towerFactory->ApplyUpgrade(&info, tower, {path, level}, static_cast<int>(path)))
                    ++(path == 0 ? tower->UpgradePathA : tower->UpgradePathB);
        CheckTaskUpgrades(*tower, info, levels);
        // Child towers have weapon slots of their own, so they are armed along with their parent.
        std::vector<CBaseTower*> armed = tower->ChildTowers;
        armed.push_back(tower);
        for (const CBaseTower* const carrier : armed)
        {
            // The clones are made just so that their JSON is read. The list ends with each carrier
            // and thus before the tower is discarded.
            CWeaponFactory::TaskList tasks;
            for (int32_t slot = 0; carrier->GetWeaponSlot(slot); ++slot)
                if (const CWeapon* const weapon = carrier->GetWeapon(slot))
                    m_systems.weaponFactories[0]->CloneWeaponTasks(*weapon, tasks);
        }
        m_systems.towerManager->DiscardTower(tower);
    }

    // The keys are built from the type name: for a tower Abc the first is LOC_Abc_TOWER. Each
    // upgrade needs a name and a description besides.
    void CheckTowerTexts(const std::string& typeName, const STowerInfo& info)
    {
        for (const char* const key :
             {"LOC_%s_TOWER", "LOC_%s_TOWER_CAPS", "LOC_%s_TOWER_PLURAL", "LOC_TOWER_DESC_%s", "LOC_TOWER_DESC_OSX_%s"})
            RequireText("TypeName", StringHelper::Format(key, typeName));
        for (uint32_t path = 0; path < STowerInfo::c_Paths; ++path)
        {
            for (uint32_t level = 0; level < info.upgradeNames[path].size(); ++level)
            {
                RequireText("Upgrades",
                            m_systems.towerFactory->GetUpgradeNameLocKey(info.prototype->Type, {path, level}));
                RequireText("Upgrades",
                            m_systems.towerFactory->GetUpgradeDescriptionLocKey(info.prototype->Type, {path, level}));
            }
        }
        RequireCell("Icon", "in_game_hud", info.icon);
    }

    // A shot finds its tasks by its weapon's type, not by the file that the weapon came from.
    void ReadWeapon(const std::string& name)
    {
        CWeaponFactory& weapons = *m_systems.weaponFactories[0];
        const SWeaponInfo* const info = weapons.GetInfo(name);
        // Turns the type back into its name and compares that with the file's name without the
        // ending. A file that gives no info is passed over here.
        if (info && weapons.FlagsToString(CWeaponFactory::CATEGORY_WEAPON_TYPE, info->prototype->Type) != GetStem(name))
            Report("Type", "is not the name of the file");
    }

    void ReadPlimb(const std::string& name)
    {
        CPlimbFactory& plimbs = *m_systems.plimbFactory;
        // The new Plimb is dropped at once; making it is what lets the readers see the definition.
        if (!plimbs.InstantiateByName(name))
            return;
        const SPlimbInfo& info = *plimbs.GetInfo(name);
        if (plimbs.GetTypeName(info.type) != GetStem(name))
            Report("Type", "is not the name of the file");
        // Walks down the children with a list of open names. A name is opened only when it is new
        // to the set, so the walk ends even in a circle. If a has the child b and b the child a,
        // then a turns up among its own descendants and is reported.
        std::set<std::string> descendants;
        for (std::vector<std::string> open = info.childPlimbs; !open.empty();)
        {
            const auto [child, isNew] = descendants.insert(open.back());
            open.pop_back();
            if (const SPlimbInfo* const known = isNew ? plimbs.GetInfo(*child) : nullptr)
                open.insert(open.end(), known->childPlimbs.begin(), known->childPlimbs.end());
        }
        if (descendants.contains(name))
            Report("ChildPlimbs", "it descends from itself");
    }

    void ReadBuilding(const std::string& name)
    {
        const CSpecialtyInfo& building = *m_systems.specialtyFactory->GetInfo(name);
        // The name still has its ending here, so "FileName" must carry it too.
        if (building.fileName != name)
            Report("FileName", "is not the name of the file");
    }

    void ReadMode(const std::string& name)
    {
        // The title marks a mission, which is also read as a mode below, since its file serves
        // both.
        if (Load(m_file).contains("qz_title"))
            ReadMission(name);
        CGameRuleFactory(&m_systems).GetInfo(name);
        CGameSetupFactory setups(&m_systems);
        // The rounds that a mode names are read along with it.
        for (const std::string& rounds : setups.GetInfo(name)->roundFiles)
            m_systems.roundFactory->GetInfo(rounds);
    }

    void ReadMission(const std::string& name)
    {
        // Below "missions/" the stem must be a number, as std::stoi throws on anything that does
        // not begin with one. Other missions are known by the stem itself.
        const std::string id = std::filesystem::path(name).stem();
        const CTestFont font;
        CMissionInfoPanel panel(&m_systems, font, font, font);
        if (!(name.starts_with("missions/") ? panel.LoadMission(std::stoi(id)) : panel.LoadSpecialMission(id)))
            return Report("file", "is no mission");
        // The packet is what would start the game, and each mode file in it has to exist.
        const std::shared_ptr<SGameScreenPacket> packet = panel.CreateGameScreenPacket();
        for (const std::string& file : packet->modeFiles)
            if (Load("GameModeDefinitions/" + file).empty())
                Report("qz_track", "there is no file " + file);
    }

    void ReadLabItem(const std::string& name)
    {
        const SLabInfo& item = *m_systems.labFactory->GetInfo(name);
        if (item.levels.size() != item.levelGateway.size())
            Report("LevelGateway", "has not one entry for each of the \"Upgrades\"");
        for (const SLabLevelInfo& level : item.levels)
        {
            // Levels without factory data have nothing for the two factories to read.
            if (level.factoryData.empty())
                continue;
            // Both factories get the same data, and the results are dropped. A key counts as read
            // if either of them asks for it.
            CGameRuleFactory(&m_systems).Create(level.factoryData);
            CGameSetupFactory(&m_systems).Create(level.factoryData);
        }
    }

    // Takes the path with its folder, because skins of projectiles and of towers come from
    // different folders and share this reader.
    void ReadSkin(const std::string& file)
    {
        const std::unique_ptr<SProjectileSkinInfo> skin = m_systems.projectileSkins->Create(Load(file), 0);
        if (!skin)
            return;
        for (const std::string& icon : {skin->smallIcon, skin->displayIcon})
            if (!icon.empty())
                RequireCell("icon", "premium_store_building", icon);
        for (const SkinTextureMap* const map : {&skin->projectileMap, &skin->towerMap})
        {
            // Begins anew for each map, so the same replacement may stand once in the projectile
            // map and once in the tower map.
            std::set<std::string> replacements;
            for (const auto& [original, entry] : *map)
            {
                // Taking the skin off goes by the names of the replacements.
                if (!replacements.insert(entry.GetFullName()).second)
                    Report(original, "has the same replacement as another graphic");
                // A name with ".json" is a compound sprite and anything else a single cell.
                // Whatever these calls log becomes a finding in Read.
                if (entry.name.ends_with(".json"))
                    m_systems.textureManager->LoadCompound(entry.location, entry.GetFullName(), false);
                else
                    m_systems.textureManager->GetSpriteInfoPtr(entry.location, entry.GetFullName());
            }
        }
    }

    void ReadTrack(const std::string& name)
    {
        // The folder is the track: "abc/x.map" gives "abc".
        const std::string track = name.substr(0, name.find('/'));
        for (const bool reverse : {false, true})
        {
            // The reverse run is made just for tracks that the track list knows.
            if (reverse && !m_systems.trackList.HasTrack(track))
                continue;
            CMap map(&m_systems);
            if (!map.Load(track, reverse, {}, false, false))
                Report("track", "does not load");
            // Clears what the map set up in the game systems before the next direction is loaded.
            m_systems.ResetGameSystems();
        }
    }

    void ReadHints()
    {
        CHintsManager().Load(m_systems);
        const JsonObject root = Load(m_file);
        // Calling the watcher's method by hand marks these three keys as asked for, so the review
        // does not report them.
        for (const char* const table : {"Hints", "TipsOSX", "GameOverOSX"}) // it walks them without a reader
            KeyWasRead(root, table);
    }

    // Rows of a name, a pause and the files to choose from.
    void ReadSoundTable()
    {
        const JsonObject root = Load(m_file);
        // Column 0 names the sound and column 2 lists its files; the name is what a finding is
        // filed under.
        for (const JsonArray& row : GetRows(ReaderOf(root), 3, "SFX"))
            for (const std::string& file : ElementAt<std::vector<std::string>>(row, 2))
                if (!HasSound(GetStem(file)))
                    Report(ElementAt<std::string>(row, 0), "there is no sound " + file);
    }

    static bool HasSound(const std::string& name)
    {
        // Compares without folder and ending, so any file of that name directly in the sounds
        // folder will do.
        return std::ranges::any_of(std::filesystem::directory_iterator(GetSourceFolder() + "/Art/sounds"),
                                   [&](const auto& entry) { return entry.path().stem() == name; });
    }

    void ReadAchievements()
    {
        for (const SListedAchievement& achievement : ReadAchievementList(m_systems))
        {
            if (GetAchievementFlag(achievement.type).empty())
                Report("Type", "there is no achievement " + achievement.type);
            m_systems.textureManager->LoadCompound(SListedAchievement::c_iconFolder, achievement.iconFile, false);
        }
    }

    void ReadQuests()
    {
        CDailyQuestManager& manager = *m_systems.dailyQuestManager;
        manager.LoadQuestData();
        std::set<std::string> identifiers;
        for (const auto& quest : manager.GetAllQuests())
        {
            // The identifier also forms the key of the quest's name, so two quests with one
            // identifier would share a text.
            if (!identifiers.insert(quest->identifier).second)
                Report("_ID", quest->identifier + " stands twice");
            RequireText("_ID", "LOC_DAILYQUEST_NAME_" + quest->identifier);
            CheckReward(quest->reward);
        }
    }

    void ReadChest()
    {
        m_systems.dailyRewardsManager->LoadData();
        // The file itself tells the number of days, and the rewards are asked for from day 0 to
        // the last.
        const size_t days = Load(m_file)["Data"].size();
        for (uint32_t day = 0; day < days; ++day)
            CheckReward(m_systems.dailyRewardsManager->GetChestReward(day));
    }

    void CheckReward(const CGameRewardData& reward)
    {
        const CTowerFactory& towers = *m_systems.towerFactory;
        for (const auto* const counts : {&reward.Agents, &reward.Towers})
            for (const auto& [type, count] : *counts)
            {
                RequireCell("Reward", "quest_icons", "daily_quests_" + StringHelper::ToLower(towers.GetTypeName(type)));
                // A count of 1 asks for the singular text and any other count for the one with
                // "_PLURAL".
                RequireText("Reward", towers.GetTowerNameLocKey(type) + (count == 1 ? "" : "_PLURAL"));
            }
    }

    void ReadPackShop()
    {
        m_systems.loc->LoadLanguage("en");
        m_systems.loc->SetLanguage("en");
        GetZoderiVerurOffers(m_systems);
        GetTokenOffers(m_systems);
        // Also those that only the service's settings put on offer.
        const auto readPack = [this](const JSON_PropertyReader& pack)
        {
            // The price is not used; asking for it is what marks the key as read.
            GetName(pack, "BackupPrice");
            RequireCell("PopupIcon", "shared_sheet", GetName(pack, "PopupIcon"));
            RequireText("BackupDisplayName", GetName(pack, "BackupDisplayName") + "_short");
        };
        ReadList("Premiums", readPack);
    }

    // The other shops read their lists while they make their cards, which takes a window. These ask for the same keys.

    void ReadList(const char* key, const std::function<void(const JSON_PropertyReader&)>& read) const
    {
        // Reads the list from m_file, so it must be called while the shop's own file is in hand.
        ReadItemList(m_systems.fileIO, c_contentRoot + m_file, read, key);
    }

    // Asks for the key as the game would and gives an empty name if no value is set.
    static std::string GetName(const JSON_PropertyReader& item, const char* key)
    {
        std::string name;
        item.GetValue(name, key);
        return name;
    }

    void ReadUpgradeShop()
    {
        const auto readProduct = [this](const JSON_PropertyReader& item)
        {
            const std::string name = GetName(item, "Type");
            if (!FindProductInfo(name))
                return Report("Type", "there is no product " + name);
            // Products with this prefix need just the name of the skin. Their rows are not asked
            // for "Icon", so the review reports that key if one has it.
            if (FindProductInfo(name)->platformId.starts_with("DLC_"))
                return RequireText("Type", "LOC_SKIN_" + name);
            RequireCell("Icon", "premium_store_building", GetName(item, "Icon"));
            RequireText("Type", "LOC_SHOP_" + name);
            RequireText("Type", "LOC_SHOP_DESC_" + name);
        };
        ReadList("Items", readProduct);
    }

    void ReadAgentShop()
    {
        const auto readAgent = [this](const JSON_PropertyReader& item)
        {
            // Read for the sake of the key alone, like the offset in ReadAgentVersion.
            int cost = 0;
            item.GetValue(cost, "Cost");
            const uint64_t plain = ReadAgentVersion(item);
            // The nested "Pro" object has the same keys as the row around it and goes through the
            // same method. Its type has to be the one that the factory pairs with the plain type.
            if (ReadAgentVersion(ReaderOf(RequireObject(item, "Pro"))) != m_systems.towerFactory->GetProVersion(plain))
                Report("Pro", "is not the Pro version of " + GetName(item, "Type"));
        };
        ReadList("Agents", readAgent);
    }

    // Checks the pictures of one version and returns its type, so that the caller can compare the
    // two.
    uint64_t ReadAgentVersion(const JSON_PropertyReader& version)
    {
        float offset = 0.0f;
        version.TryGetValue(offset, "Offset");
        for (const char* const key : {"Avatar", "Icon"})
            RequireCell(key, "special_agent_hut_avatars_icons", GetName(version, key));
        return m_systems.towerFactory->GetTypeByName(GetName(version, "Type"));
    }

    void ReadLabShop()
    {
        const auto readItem = [this](const JSON_PropertyReader& item)
        { RequireCell("Type", "monkey_lab", m_systems.labFactory->GetInfo(GetName(item, "Type") + ".json")->icon); };
        // The shop has no icon key of its own here: the icon comes from the item's definition,
        // whose file name is the type with ".json" added.
        ReadList("LabItems", readItem);
    }

    void ReadSpecialtyShop()
    {
        const auto readBuilding = [this](const JSON_PropertyReader& item)
        {
            // Unlike the lab's "Type", this name goes to the factory as it stands, so it has to
            // include the ending.
            const CSpecialtyInfo& building = *m_systems.specialtyFactory->GetInfo(GetName(item, "FileName"));
            RequireCell("FileName", "speciality_buildings_images", building.icon);
        };
        ReadList("SpecialtyItems", readBuilding);
    }

    // So do the bars of the game screen.

    void ReadTowerBar()
    {
        const auto readButton = [this](const JSON_PropertyReader& item)
        {
            // The type is dropped. The lookup is made so that a name the watcher hears of as
            // unknown can be reported in the review.
            m_systems.towerFactory->GetTypeByName(GetName(item, "FactoryName"));
            RequireCell("Icon", "in_game_hud", GetName(item, "Icon"));
            std::string shortcut;
            // The shortcut is optional, hence TryGetValue, which still lets the watcher see the
            // key.
            item.TryGetValue(shortcut, "KeyboardShortcut");
        };
        ReadList("Items", readButton);
    }

    void ReadAbilityIcons()
    {
        const auto readIcon = [this](const JSON_PropertyReader& item)
        {
            m_systems.weaponFactories[0]->StringToFlags(CWeaponFactory::CATEGORY_WEAPON_TYPE, GetName(item, "Type"));
            RequireCell("Icon", "in_game_hud", GetName(item, "Icon"));
        };
        ReadList("Items", readIcon);
    }

    void ReadAgentIcons()
    {
        const auto readIcon = [this](const JSON_PropertyReader& item)
        {
            m_systems.towerFactory->GetTypeByName(GetName(item, "Type"));
            RequireCell("Icon", "in_game_hud", GetName(item, "Icon"));
            bool autoPlace = false;
            // Optional as well, with false as the value when it is absent.
            item.TryGetValue(autoPlace, "AutoPlace");
        };
        ReadList("Items", readIcon);
    }

    // The key tells where the cell is named and may differ from the place where the check runs.
    void RequireCell(const std::string& key, const char* sheet, const std::string& cell)
    {
        if (!m_systems.textureManager->SpriteInfoExists(sheet, cell))
            Report(key, "there is no cell " + cell);
    }

    // Looking at what they passed over

    void Review(const std::string& file)
    {
        m_file = file;
        const JsonValue root = Load(file);
        const SKind* const kind = FindKind(file);
        // Files without a kind and compound sprites go through unwatched: their keys are not
        // judged, but their texts and tunes are still looked up.
        ReviewValue(root, "", kind && !root.contains("actors"));
        if (!kind)
            return;
        // The root counts as read if a reader asked it for any key. Files whose kind has no reader
        // must have been read along with another file by now.
        if (!root.empty() && !m_readObjects.contains(GetIdentity(root.get_ref<const JsonObject&>())))
            Report("file", "nothing reads it");
        const std::string name = file.substr(std::string_view(kind->folder).size());
        // The cache list names files without their folder, just as the readers get them.
        if (kind->isCached && !ReadCacheList(kind->folder).contains(name))
            Report("file", "is not in CacheList.json");
    }

    // Elements of an array go on under the array's key, so a wrong name in a list is reported
    // under the list. Numbers, booleans and nulls need no look.
    void ReviewValue(const JsonValue& value, const std::string& key, bool isWatched)
    {
        if (const auto* const text = value.get_ptr<const std::string*>())
            ReviewName(*text, key, isWatched);
        else if (value.is_array())
            for (const JsonValue& element : value)
                ReviewValue(element, key, isWatched);
        else if (const auto* const object = value.get_ptr<const JsonObject*>())
            ReviewObject(*object, isWatched, std::ranges::count(c_walkedTables, key));
    }

    void ReviewObject(const JsonObject& object, bool isWatched, bool isTable)
    {
        // Hashing goes through the whole object, so it is spared where the keys are not judged.
        const size_t identity = isWatched ? GetIdentity(object) : 0;
        for (const auto& [key, value] : object)
        {
            // A table that no reader opened is passed over, but once one of its keys was asked
            // for, the others must have been too. A reported key is not looked into, so an unread
            // object gives one finding and not one for each key inside.
            if (isWatched && (!isTable || m_readObjects.contains(identity)) && !m_readKeys.contains({identity, key}))
                Report(key, "no reader asks for it");
            else if (m_mistypedKeys.contains({identity, key}))
                Report(key, "has the wrong type");
            else
                ReviewValue(value, key, isWatched);
        }
        if (isWatched && !object.contains("Operation")) // an upgrade names the sub-tasks of the task that it changes
            ReviewSubtaskIndices(object);
    }

    void ReviewSubtaskIndices(const JsonObject& task)
    {
        // Null if the task has no sub-tasks, in which case any index is wrong. With two sub-tasks
        // 0 and 1 pass, and -1 and 2 are reported.
        const JsonArray* const subtasks = FindArray(ReaderOf(task), "Tasks");
        for (const char* const key : {"DisabledTasks", "TasksToProcessOnCollision", "TasksToProcessOnTerminate"})
        {
            std::vector<int> indices;
            ReaderOf(task).TryGetValue(indices, key);
            for (const int index : indices)
                if (!subtasks || index < 0 || index >= std::ssize(*subtasks))
                    Report(key, "there is no sub-task " + std::to_string(index));
        }
    }

    // The first branch that fits decides, so a name gets one check at most. Text keys and tunes
    // are checked in unwatched files as well. A "GameDifficulty" of Abc needs the text LOC_GM_Abc,
    // and a "Music" of abc.x needs abc.abc among the sounds, since the name is cut at its first
    // dot.
    void ReviewName(const std::string& name, const std::string& key, bool isWatched)
    {
        if (name.starts_with("LOC_"))
            RequireText(key, name);
        else if (isWatched && !name.empty() && m_unknownNames.contains(name))
            Report(key, "no table knows the name " + name);
        else if (isWatched && (key == "MapDifficulty" || key == "GameDifficulty")) // a quest names them to the player
            RequireText(key, (key == "MapDifficulty" ? "LOC_PACK_" : "LOC_GM_") + name);
        else if (isWatched && key == "Aircraft")
            RequireFile(key, "TowerDefinitions/" + name);
        else if (isWatched && key == "Audio" && name != "ANGRY_SQUIRREL" && name != "PLIMB_SCRAMBLER")
            Report(key, "an effect cannot play " + name);
        else if (key == "Music" &&
                 !std::filesystem::exists(GetSourceFolder() + "/Art/sounds/" + name.substr(0, name.find('.')) + ".abc"))
            Report(key, "there is no tune " + name);
    }

    void RequireText(const std::string& key, const std::string& id)
    {
        if (!m_texts.HasText(id))
            Report(key, "there is no text " + id);
    }

    CHeadlessGame& m_game;
    CGameSystemPointers& m_systems;
    const CTextChecker m_texts;
    // Identities of the objects that a reader asked for at least one key.
    std::set<size_t> m_readObjects;
    std::set<Key> m_readKeys;
    // Keys stay here unless a later read of the same key succeeds.
    std::set<Key> m_mistypedKeys;
    std::set<std::string> m_unknownNames;
    std::string m_file; // in hand
    // Sorted by file and then by key, since each text begins with these.
    std::set<std::string> m_findings;
};

} // namespace

// The checker lives until Run has returned, and its destructor leaves no watcher behind. The game
// is not handed back as it was: its factories and managers have loaded the content that was read.
std::vector<std::string> CheckContent(CHeadlessGame& game, const std::string& only)
{
    return CContentChecker(game).Run(only);
}
