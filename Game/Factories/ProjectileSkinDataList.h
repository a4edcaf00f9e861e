#pragma once

#include "Game/Factories/BaseDataList.h"

#include <cstdint>
#include <map>

constexpr const char* c_ProjectileSkinFolder = "Assets/JSON/ProjectileSkinDefinitions/";
constexpr const char* c_TowerSkinFolder = "Assets/JSON/TowerSkinDefinitions/";

// What a skin shows in place of a graphic.
struct SSkinTextureEntry
{
    std::string prefix;
    std::string name;
    std::string location; // the texture of a cell, the folder of a compound

    std::string GetFullName() const { return prefix + name; }
};

// By the name of the cell or the stage file that is replaced.
using SkinTextureMap = std::map<std::string, SSkinTextureEntry>;

struct SProjectileSkinInfo
{
    std::string id;
    std::string displayIcon;
    std::string smallIcon;
    std::string requiresSkin;
    std::string requiresTower;
    int64_t cost = 0;
    int64_t medallionCost = 0;
    std::string type;
    std::string group;
    std::vector<std::string> tags;
    SkinTextureMap projectileMap;
    SkinTextureMap towerMap;
};

// The skins of one folder, by "ID". The game wears those of the projectile folder, the shop shows the other's.
class CProjectileSkinDataList : public CBaseDataList<SProjectileSkinInfo>
{
public:
    CProjectileSkinDataList();

    std::unique_ptr<SProjectileSkinInfo> Create(const JsonObject& object, int position) override;

    // One skin that replaces what the base (which may be null) and all the named skins replace.
    std::unique_ptr<SProjectileSkinInfo> BuildCombinedSkinData(const SProjectileSkinInfo* base,
                                                               const std::vector<std::string>& ids) const;
    // The first skin that belongs to this tower type, or null.
    SProjectileSkinInfo* GetSkinForTower(const std::string& towerName) const;
};
