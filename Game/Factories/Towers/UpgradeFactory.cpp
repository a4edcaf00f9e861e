/*
 * Turns the JSON of an upgrade file into a map from upgrade name to record, and finds single
 * records in it. The parts of a record are stored unread, so mistakes inside them surface only
 * when the tower factory applies the upgrade.
 */
#include "Game/Factories/Towers/UpgradeFactory.h"

#include "Game/Factories/DefinitionReading.h"

CUpgradeFactory::CUpgradeFactory()
{
    m_folder = "Assets/JSON/UpgradeDefinitions/";
}

std::unique_ptr<UpgradeInfoMap> CUpgradeFactory::Create(const JsonObject& object)
{
    auto upgrades = std::make_unique<UpgradeInfoMap>();
    std::vector<JsonObject> entries;
    ReaderOf(object).GetValue(entries, "Upgrades");
    for (const JsonObject& entry : entries)
    {
        const JSON_PropertyReader reader = ReaderOf(entry);
        // The name is the key of the map, so a later entry with the same name replaces the earlier
        // one.
        std::string name;
        reader.GetValue(name, "Name");
        SUpgradeInfo upgrade;
        // The flag tells an absent part from one that is present but empty.
        upgrade.hasTowerUpgrade = reader.TryGetValue(upgrade.towerUpgrade, "TowerUpgrade");
        upgrade.hasWeaponUpgrade = reader.TryGetValue(upgrade.weaponUpgrade, "WeaponUpgrade");
        upgrade.hasWeaponUpgrades = reader.TryGetValue(upgrade.weaponUpgrades, "WeaponUpgrades");
        reader.TryGetValue(upgrade.isAircraftUpgrade, "IsAircraftUpgrade");
        (*upgrades)[name] = std::move(upgrade);
    }
    return upgrades;
}

std::unique_ptr<UpgradeInfoMap> CUpgradeFactory::Instantiate(UpgradeInfoMap* info, int)
{
    return info ? std::make_unique<UpgradeInfoMap>(*info) : nullptr;
}

const SUpgradeInfo* CUpgradeFactory::FindUpgrade(const std::string& fileName, const std::string& upgradeName)
{
    const UpgradeInfoMap* upgrades = GetInfo(fileName);
    if (!upgrades)
        return nullptr;
    const auto found = upgrades->find(upgradeName);
    // Points into the map that GetInfo returned, not to a copy, so it is valid only as long as
    // that map.
    return found == upgrades->end() ? nullptr : &found->second;
}
