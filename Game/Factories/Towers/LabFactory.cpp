/*
 * Reads the lab's items and works out how far a player has raised one. The value paid in becomes a
 * level through GetLevelForValue, and GetLevel then finds what that level gives. Create reads the
 * thresholds and the levels as separate lists; their lengths may differ, and a level beyond the
 * second list comes back as null.
 */
#include "Game/Factories/Towers/LabFactory.h"

#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"

namespace
{

SLabLevelInfo ReadLabLevel(const JsonObject& object, const CTowerFactory& towers)
{
    SLabLevelInfo level;
    const JSON_PropertyReader reader = ReaderOf(object);
    reader.TryGetValue(level.displayValueString, "DisplayValueString");
    reader.TryGetValue(level.factoryData, "FactoryData");
    if (const JsonObject* modifier = FindObject(reader, "TowerModifier"))
    {
        level.hasTowerModifier = true;
        // The null stands where a filter would go: a lab modifier is not limited to certain
        // towers.
        towers.ReadStatModifier(*modifier, &level.towerModifier, nullptr);
    }
    return level;
}

} // namespace

uint32_t SLabInfo::GetLevelForValue(uint32_t value) const
{
    uint32_t level = 0;
    // Stops at the first threshold not reached, so they must rise: with 10, 50 and 100, a value of
    // 60 gives 2.
    while (level < levelGateway.size() && static_cast<uint32_t>(levelGateway[level]) <= value)
        ++level;
    return level;
}

const SLabLevelInfo* SLabInfo::GetLevel(uint32_t level) const
{
    return level >= 1 && level <= levels.size() ? &levels[level - 1] : nullptr;
}

CLabFactory::CLabFactory()
{
    m_folder = "Assets/JSON/LabDefinitions/";
}

std::unique_ptr<SLabInfo> CLabFactory::Create(const JsonObject& object)
{
    auto info = std::make_unique<SLabInfo>();
    try
    {
        const JSON_PropertyReader reader = ReaderOf(object);
        reader.GetValue(info->name, "Name");
        reader.GetValue(info->description, "Description");
        reader.TryGetValue(info->levelDescription, "LevelDescription");
        reader.GetValue(info->icon, "Icon");
        reader.GetValue(info->levelGateway, "LevelGateway");
        std::vector<JsonObject> levels;
        reader.GetValue(levels, "Upgrades");
        for (const JsonObject& level : levels)
            info->levels.push_back(ReadLabLevel(level, *m_systems->towerFactory));
    }
    catch (const JSON_PropertyException& reason)
    {
        ReportBroken(reason);
    }
    return info;
}

std::unique_ptr<SLabInfo> CLabFactory::Instantiate(SLabInfo*, int)
{
    return nullptr;
}
