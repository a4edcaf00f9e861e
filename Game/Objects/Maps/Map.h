#pragma once

#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/Json/JsonFwd.h"
#include "Game/Objects/Maps/PlayArea.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CBaseTower;
class CMapMask;
class CMapMaskModifier;
class CPropManager;
struct CGameSystemPointers;

// The track that is being played. It is four files in "Assets/JSON/LevelDefinitions/<track>/", which the build makes
// from one source in Art/Tracks:
//
//     <track>.path    the routes; the path manager keeps them
//     <track>.mask    land, road and water, cell by cell: where a tower may stand
//     <track>.props   the picture and its moving parts
//     <track>.map     the rest, all of it optional:
//
//     {"Music": "meadow.mp3", "Effects": ["Snowfall"], "BossSpawn": 0,
//      "Modifiers": [{"type": "pattern", "pattern": [[0, 1]]}],
//      "entryMarkers": [[[10, 160], 0]], "reverseEntryMarkers": [[[470, 160], 180]],
//      "OnNewGame": {"Towers": [{"Type": "DiruRidaze", "Position": [240, 60], "Upgrades": [1, 0]}]}}
//
// The files count 480 x 320 units from the track's top left corner; all that is loaded is moved to where that corner
// lies on the screen.

enum eMapEffect : uint32_t
{
    MAP_EFFECT_FIREWORKS = 1,
    MAP_EFFECT_SNOWFALL = 2,
    MAP_EFFECT_ANIMATES_BETWEEN_ROUNDS = 4 // the props stand still while a round runs
};

// An arrow that shows where the Plimbs will come in.
struct SEntryMarker
{
    float x = 0.0f;
    float y = 0.0f;
    float value = 0.0f; // its angle, in degrees

    bool operator==(const SEntryMarker&) const = default;
};

class CMap
{
public:
    static constexpr CVec2 c_size = {480.0f, 320.0f};

    explicit CMap(CGameSystemPointers* systems);
    ~CMap();
    CMap(const CMap&) = delete;
    CMap& operator=(const CMap&) = delete;

    // True when routes, mask and props all loaded. `loadOpposite` adds a route that runs against the others.
    bool Load(const std::string& name, bool skipStartingTowers, const CVec2& offset, bool reverse, bool loadOpposite);
    // Afterwards the map has neither mask nor props. It may be called again, and the destructor does.
    void Unload();

    // Whether the tower may stand where it is. `modifier` starts as null and learns which one the tower would stand on;
    // whoever places the tower adds it to that modifier's towers.
    bool CanPlaceTower(CBaseTower* tower, CMapMaskModifier** modifier = nullptr) const;
    // Whether there is nothing but water under the tower.
    bool GetMaskFlagsUnderTower(CBaseTower* tower, CMapMaskModifier** modifier = nullptr) const;
    CVec2 ClampToPlayArea(const CVec2& point) const;

    // It lies on top of the earlier ones: a spot on a lake can be reserved. The modifier stays its maker's.
    void AddMaskModifier(CMapMaskModifier* modifier);
    void RemoveMaskModifier(CMapMaskModifier* modifier);
    // The modifier below the place, if there is one, counts the tower among its own.
    void RememberTower(CBaseTower* tower, CVec2 place);
    // No modifier counts it among its towers any more.
    void ForgetTower(const CBaseTower* tower);

    // For the layout of the side bar.
    static float GetHudInset();
    // Ends in "/".
    static std::string GetFolder(const std::string& name);

    const std::string& GetName() const { return m_name; }
    const std::string& GetMusic() const { return m_music; }
    // Where towers may stand.
    const SPlayArea& GetPlayArea() const { return m_playArea; }
    const std::vector<SEntryMarker>& GetEntryMarkers() const { return m_entryMarkers; }
    const std::vector<SEntryMarker>& GetReverseEntryMarkers() const { return m_reverseEntryMarkers; }
    const std::vector<SEntryMarker>& GetFTEntryMarkers() const { return m_ftEntryMarkers; }
    const std::vector<SEntryMarker>& GetFTReverseEntryMarkers() const { return m_ftReverseEntryMarkers; }
    uint32_t GetEffects() const { return m_effects; } // eMapEffect
    CMapMask* GetMask() const { return m_mask.get(); }
    CPropManager* GetProps() const { return m_props.get(); }

private:
    void LoadLevelDefinition(bool skipStartingTowers, bool reverse, const CVec2& offset);
    void LoadBossSpawn(const JsonObject& root, bool reverse);
    void LoadModifiers(const JsonObject& root, bool reverse);
    void LoadMusic(const JsonObject& root);
    void LoadEntryMarkers(const JsonObject& root);
    void LoadEffects(const JsonObject& root);
    void LoadOnNewGame(const JsonObject& root, const CVec2& offset);
    void AddStartingTower(const JsonValue& description, const CVec2& offset);

    // The ground that a tower covers, round or not.
    class CFootprint;
    bool TestPlacement(const CFootprint& footprint, const CBaseTower& tower, CMapMaskModifier** modifier) const;
    bool TestTerrain(const CFootprint& footprint, const CBaseTower& tower, CMapMaskModifier** modifier) const;
    bool IsPlinthTaken(const CVec2& position) const;

    std::string m_name;
    std::string m_music = "main.mp3";
    CGameSystemPointers* m_systems;
    std::unique_ptr<CPropManager> m_props;
    std::unique_ptr<CMapMask> m_mask;
    SPlayArea m_playArea;
    std::vector<SEntryMarker> m_entryMarkers;
    std::vector<SEntryMarker> m_reverseEntryMarkers;
    std::vector<SEntryMarker> m_ftEntryMarkers;
    std::vector<SEntryMarker> m_ftReverseEntryMarkers;
    uint32_t m_effects = 0;
};
