#pragma once

#include "Framework/Utilities/Json/Json.h"
#include "Game/Factories/BaseFactory.h"
#include "Game/Objects/Towers/TowerStatModifier.h"

struct SLabLevelInfo
{
    JsonObject factoryData; // a fragment of a mode file, whose numbers are added to the game's
    CTowerStatModifier towerModifier;
    bool hasTowerModifier = false;
    std::string displayValueString;
};

// An item of the lab: it rises in level with what the player has paid into it.
struct SLabInfo
{
    // The number of leading thresholds that the value reaches.
    uint32_t GetLevelForValue(uint32_t value) const;
    // Levels count from 1; null for one that the item does not have.
    const SLabLevelInfo* GetLevel(uint32_t level) const;

    std::string name;
    std::string description;
    std::string levelDescription;
    std::string icon;
    std::vector<int32_t> levelGateway;
    std::vector<SLabLevelInfo> levels;
};

// A record's name is the item's with ".json".
class CLabFactory : public CBaseFactory<SLabInfo, SLabInfo>
{
public:
    CLabFactory();

    // Never null.
    std::unique_ptr<SLabInfo> Create(const JsonObject& object) override;
    // Null: the records are only looked up.
    std::unique_ptr<SLabInfo> Instantiate(SLabInfo* info, int context) override;
};
