/*
 * Loads a track and keeps what belongs to it until it is unloaded. Load fetches routes, mask and
 * props and places the mask's origin, then reads the level definition, whose parts go to the path,
 * Plimb and tower managers or into members. The order matters: the boss route is looked up among
 * the loaded paths, and the play area and entry markers are reckoned from the mask's origin. Load
 * works on the mask and props that the constructor made and Unload frees, so it has to come before
 * Unload. Mask modifiers are borrowed: they are listed here but not deleted.
 */
#include "Game/Objects/Maps/Map.h"

#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/MapMask.h"
#include "Game/Objects/Maps/MapMaskHelper.h"
#include "Game/Objects/Maps/PropManager.h"
#include "Game/Objects/Paths/PathManager.h"
#include "Game/Objects/Paths/PathModifier.h"
#include "Game/Objects/Paths/PathModifierFactory.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Towers/TowerManager.h"

#include <algorithm>

namespace
{
constexpr float c_sideBarWidth = 67.0f;
constexpr int c_hudInset = 48;
constexpr int c_widestInsetScreen = 568; // the inset shrinks on wider ones
constexpr int c_startingTowerOwner = 0;
constexpr CRGBA c_startingTowerRange = {0, 0, 0, 64};

// The names are matched exactly, capitals included. A name without an entry here sets no flag in
// LoadEffects and is not logged.
constexpr std::pair<std::string_view, eMapEffect> c_mapEffects[] = {
    {"Fireworks", MAP_EFFECT_FIREWORKS},
    {"Snowfall", MAP_EFFECT_SNOWFALL},
    {"AnimatesBetweenRounds", MAP_EFFECT_ANIMATES_BETWEEN_ROUNDS}};

// A value of another type counts as missing.
template <class T> bool ReadMapValue(const JsonObject& object, T& out, std::string_view key)
{
    JSON_PropertyReader reader;
    reader.SetObjects(&object);
    return reader.TryGetValue(out, key);
}

// Throws for anything but two numbers.
CVec2 ReadMapPoint(const JsonValue& pair)
{
    return {pair.at(0).get<float>(), pair.at(1).get<float>()};
}

// Returns whether the key held an array, not whether a marker came out of it: an array whose
// elements are all skipped still keeps the caller from trying its fallback.
bool ReadMarkers(const JsonObject& root, const char* key, const CVec2& origin, std::vector<SEntryMarker>& markers)
{
    markers.clear();
    JsonArray elements;
    if (!ReadMapValue(root, elements, key))
        return false;
    for (const JsonValue& element : elements)
    {
        try
        {
            // With the origin at (44, 0), [[10, 160], 0] becomes {54, 160, 0}. An element that
            // throws here or on the next line has added nothing to the list.
            const CVec2 place = ReadMapPoint(element.at(0)) + origin;
            markers.push_back({place.x, place.y, element.at(1).get<float>()});
        }
        catch (const JsonValue::exception& error)
        {
            QZLog("Skipped a marker of \"%s\": %s", key, error.what());
        }
    }
    return true;
}
} // namespace

CMap::CMap(CGameSystemPointers* systems)
    : m_systems(systems), m_props(std::make_unique<CPropManager>(systems)), m_mask(std::make_unique<CMapMask>())
{
}

// Defined here because the unique_ptr members need the complete CPropManager and CMapMask to
// delete them, and the header only declares those two.
CMap::~CMap()
{
    Unload();
}

std::string CMap::GetFolder(const std::string& name)
{
    return "Assets/JSON/LevelDefinitions/" + name + "/";
}

bool CMap::Load(const std::string& name, bool skipStartingTowers, const CVec2& offset, bool reverse, bool loadOpposite)
{
    m_name = name;
    const std::string baseName = GetFolder(m_name) + m_name;
    // Each result is kept in a variable rather than chained with &&, so a failure does not stop
    // the later loads, and the level definition is read regardless. How that last file fares has
    // no part in the result.
    const bool pathsLoaded = m_systems->pathManager->Load(baseName, offset, reverse, loadOpposite);
    const bool maskLoaded = CMapMaskHelper::Load(m_systems->fileIO, baseName + ".mask", *m_mask);
    if (maskLoaded)
        m_mask->origin = offset;
    const bool propsLoaded = m_props->LoadForMap(m_name, offset);

    // The margin left of the track is taken off on the right as well, beside the side bar. On a
    // screen 568 wide with the origin at x = 44 the area runs from 44 to 568 - 67 - 44 = 457. A
    // negative origin counts as 0 and gives 0 to 501.
    const float left = std::max(m_mask->origin.x, 0.0f);
    m_playArea = {left, float(CScreenSettings::GetInstance().width) - c_sideBarWidth - left, 0.0f, c_size.y};

    LoadLevelDefinition(skipStartingTowers, reverse, offset);
    return pathsLoaded && maskLoaded && propsLoaded;
}

// The null mask is what tells AddMaskModifier, ForgetTower, RemoveMaskModifier and CanPlaceTower
// that the map is gone; they test it before use.
void CMap::Unload()
{
    m_props.reset();
    m_mask.reset();
    for (auto* markers : {&m_entryMarkers, &m_reverseEntryMarkers, &m_ftEntryMarkers, &m_ftReverseEntryMarkers})
        markers->clear();
    m_music.clear();
    m_name.clear();
}

void CMap::LoadLevelDefinition(bool skipStartingTowers, bool reverse, const CVec2& offset)
{
    const JsonObject root = CJSONWrapper(m_systems->fileIO).ReadObject(GetFolder(m_name) + m_name + ".map", false);
    LoadBossSpawn(root, reverse);
    LoadModifiers(root, reverse);
    LoadMusic(root);
    LoadEntryMarkers(root);
    LoadEffects(root);
    if (!skipStartingTowers)
        LoadOnNewGame(root, offset);
}

void CMap::LoadBossSpawn(const JsonObject& root, bool reverse)
{
    // On a reversed track the node that the file names is an exit. Without a start there is no track to search.
    CPathManager& paths = *m_systems->pathManager;
    // The current path is the fallback. The conditions run left to right, so a node for which
    // GetPath returns null leaves the fallback in place.
    const CPath* route = paths.GetCurrentPath();
    if (int node = 0; route && !reverse && ReadMapValue(root, node, "BossSpawn") && paths.GetPath(node))
        route = paths.GetPath(node);
    m_systems->plimbManager->bossSpawnPath = route;
}

void CMap::LoadModifiers(const JsonObject& root, bool reverse)
{
    JsonArray elements;
    ReadMapValue(root, elements, "Modifiers");
    const CPathModifierFactory factory;
    // The index serves the log line. An element that is not an object is passed over and the rest
    // are still added.
    for (int i = 0; i < int(elements.size()); ++i)
    {
        if (elements[i].is_object())
            m_systems->pathManager->AddModifier(factory.Create(elements[i].get_ref<const JsonObject&>(), reverse));
        else
            QZLog("Map modifiers array element %d is not an object", i);
    }
}

void CMap::LoadMusic(const JsonObject& root)
{
    ReadMapValue(root, m_music, "Music");
}

void CMap::LoadEntryMarkers(const JsonObject& root)
{
    const CVec2 origin = m_mask->origin;
    // The ipad list wins when its key holds an array; the plain one is read only otherwise. The FT
    // lists fall back on copies of the two lists filled here, so they have to be read after them.
    if (!ReadMarkers(root, "ipadEntryMarkers", origin, m_entryMarkers))
        ReadMarkers(root, "entryMarkers", origin, m_entryMarkers);
    if (!ReadMarkers(root, "ipadReverseEntryMarkers", origin, m_reverseEntryMarkers))
        ReadMarkers(root, "reverseEntryMarkers", origin, m_reverseEntryMarkers);
    if (!ReadMarkers(root, "FTentryMarkers", origin, m_ftEntryMarkers))
        m_ftEntryMarkers = m_entryMarkers;
    if (!ReadMarkers(root, "FTreverseEntryMarkers", origin, m_ftReverseEntryMarkers))
        m_ftReverseEntryMarkers = m_reverseEntryMarkers;
}

void CMap::LoadEffects(const JsonObject& root)
{
    // The single empty name gives the first read a string to fill, for a file that says "Effects":
    // "Snowfall". If that fails, the whole vector is read as a list. If neither fits, m_effects
    // keeps its value.
    std::vector<std::string> names(1);
    if (!ReadMapValue(root, names.front(), "Effects") && !ReadMapValue(root, names, "Effects"))
        return;
    // ["Fireworks", "AnimatesBetweenRounds"] gives 1 | 4 = 5.
    m_effects = 0;
    for (const auto& [name, effect] : c_mapEffects)
        if (std::ranges::find(names, name) != names.end())
            m_effects |= effect;
}

void CMap::LoadOnNewGame(const JsonObject& root, const CVec2& offset)
{
    JsonObject onNewGame;
    JsonArray towers;
    if (!ReadMapValue(root, onNewGame, "OnNewGame") || !ReadMapValue(onNewGame, towers, "Towers"))
        return;
    for (const JsonValue& description : towers)
    {
        // The try stands inside the loop so that a broken description costs one tower and not
        // those after it.
        try
        {
            AddStartingTower(description, offset);
        }
        catch (const JsonValue::exception& error)
        {
            QZLog("Skipped a starting tower of %s: %s", m_name, error.what());
        }
    }
}

// Throws, before anything is built, for a description that lacks something.
void CMap::AddStartingTower(const JsonValue& description, const CVec2& offset)
{
    const std::string type = description.at("Type");
    const CVec2 position = ReadMapPoint(description.at("Position")) + offset;
    const int upgrades[c_upgradePathCount] = {description.at("Upgrades").at(0), description.at("Upgrades").at(1)};

    // The unique_ptr owns the tower until release() hands it to the tower manager, so the early
    // return below deletes it.
    std::unique_ptr<CBaseTower> tower =
        m_systems->towerFactory->InstantiateTower(type + ".tower", c_startingTowerOwner);
    if (!tower || tower->Type == TOWER_NONE)
    {
        QZLog("Skipped a starting tower of %s: there is no tower \"%s\"", m_name, type);
        return;
    }
    tower->SetXY(position);
    tower->CanBeSold = false;
    // Upgrades [1, 0] makes one call for path 0 and none for path 1. A number above
    // c_maxUpgradeLevel is cut to it, and a negative one makes no call.
    for (int path = 0; path < c_upgradePathCount; ++path)
        for (int level = 0; level < std::min(upgrades[path], c_maxUpgradeLevel); ++level)
            m_systems->towerManager->UpgradeTower(tower.get(), path, false);
    tower->RangeCircleColour = c_startingTowerRange;
    tower->ResetChildAircraft();
    m_systems->towerManager->Add(tower.release());
}

CVec2 CMap::ClampToPlayArea(const CVec2& point) const
{
    // The upper bound is applied last, so it wins should a narrow screen put minX above maxX, a
    // case for which std::clamp is undefined. In an area of 0 to 413 by 0 to 320, (500, -5)
    // becomes (413, 0).
    return {std::min(std::max(point.x, m_playArea.minX), m_playArea.maxX),
            std::min(std::max(point.y, m_playArea.minY), m_playArea.maxY)};
}

void CMap::AddMaskModifier(CMapMaskModifier* modifier)
{
    // The mask asks its modifiers from the front and stops at the first that answers, so the
    // newest has to go in there. Null is kept out because ForgetTower and the queries dereference
    // each entry.
    if (m_mask && modifier)
        m_mask->modifiers.insert(m_mask->modifiers.begin(), modifier);
}

void CMap::ForgetTower(const CBaseTower* tower)
{
    // std::erase takes out all copies of the pointer, so a tower that was remembered twice is gone
    // too.
    if (m_mask)
        for (CMapMaskModifier* modifier : m_mask->modifiers)
            std::erase(modifier->towers, tower);
}

void CMap::RemoveMaskModifier(CMapMaskModifier* modifier)
{
    if (!m_mask)
        return;
    // Only the list entry goes; the modifier itself stays alive. One that is not in the list
    // changes nothing.
    if (const auto entry = std::ranges::find(m_mask->modifiers, modifier); entry != m_mask->modifiers.end())
        m_mask->modifiers.erase(entry);
}

float CMap::GetHudInset()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    // A screen 568 wide gets 48, and each two units more take one off: 600 gives 48 - 16 = 32. For
    // 480 this line gives 92, but the next caps it at 48, or with the alternate edge layout at
    // half the difference between logical and actual width. There is no lower bound: 700 gives
    // -18.
    const int inset = c_hudInset - (screen.width - c_widestInsetScreen) / 2;
    return float(std::min(inset, screen.alternateEdgeLayout ? (screen.logicalWidth - screen.width) / 2 : c_hudInset));
}
