#include "Game/Factories/Rules/GameSetupFactory.h"

#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

namespace
{

// A player who has brought an agent to its highest level is given the Pro version.
uint64_t GetGrantedType(const std::string& name, const CGameSystemPointers& systems)
{
    const CTowerFactory& towers = *systems.towerFactory;
    const uint64_t type = towers.GetTypeByName(name);
    const bool earnedPro = towers.IsNonProTower(type) && systems.profile && systems.profile->IsTowerAtMaxLevel(type);
    return earnedPro ? towers.GetProVersion(type) : type;
}

void ReadSetupInventory(const JSON_PropertyReader& reader, const CGameSystemPointers& systems, SGameSetup& setup)
{
    std::vector<JsonObject> entries;
    reader.TryGetValue(entries, "Inventory");
    std::vector<SSetupInventoryEntry> granted;
    for (const JsonObject& entry : entries)
    {
        std::string type;
        int amount = 0;
        if (ReaderOf(entry).TryGetValue(type, "Type") && ReaderOf(entry).TryGetValue(amount, "Amount"))
            granted.push_back({GetGrantedType(type, systems), std::max(amount, 0)});
    }
    setup.inventory.insert(setup.inventory.begin(), granted.begin(), granted.end());
}

void ReadSetupTowers(const JSON_PropertyReader& reader, SGameSetup& setup)
{
    std::vector<JsonObject> entries;
    reader.TryGetValue(entries, "Towers");
    for (const JsonObject& entry : entries)
    {
        SSetupTower tower;
        ReaderOf(entry).GetValue(tower.type, "Type");
        ReaderOf(entry).GetValue(tower.position, "Position");
        ReaderOf(entry).GetValue(tower.upgrades, "Upgrades");
        if (HasLength(tower.position.size(), 2, "Position") && HasLength(tower.upgrades.size(), 2, "Upgrades"))
            setup.towers.push_back(std::move(tower));
    }
}

} // namespace

void CGameSetupFactory::Apply(const JsonObject& object, SGameSetup& record, bool adjust)
{
    const JsonObject* setup = FindObject(ReaderOf(object), "Setup");
    if (!setup)
        return;
    try
    {
        const JSON_PropertyReader reader = ReaderOf(*setup, adjust);
        reader.TryGetValue(record.health, "Health");
        reader.TryGetValue(record.money, "Money");
        reader.TryGetValue(record.startRound, "StartRound");
        ReadSetupInventory(reader, *m_systems, record);
        ReadSetupTowers(reader, record);
        std::vector<std::string> roundFiles;
        reader.TryGetValue(roundFiles, "RoundFiles");
        record.roundFiles.insert(record.roundFiles.begin(), roundFiles.begin(), roundFiles.end());
    }
    catch (const JSON_PropertyException& reason)
    {
        ReportBroken(reason);
    }
}

std::unique_ptr<SGameSetup> CGameSetupFactory::Instantiate(SGameSetup* info, int)
{
    if (info)
        return std::make_unique<SGameSetup>(*info);
    QZLog("Instantiate given NULL pointer");
    return nullptr;
}
