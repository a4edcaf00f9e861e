#pragma once

#include "Framework/Utilities/Json/Json.h"
#include "Game/Factories/BaseFactory.h"

// One upgrade of a tower type. It stays JSON: the tower and weapon factories read it when it is bought.
struct SUpgradeInfo
{
    JsonObject towerUpgrade;
    JsonObject weaponUpgrade;
    std::vector<JsonObject> weaponUpgrades;
    bool hasTowerUpgrade = false;
    bool hasWeaponUpgrade = false;
    bool hasWeaponUpgrades = false;
    bool isAircraftUpgrade = false; // for each of the tower's aircraft instead of the tower
};

// The upgrades of one file, by name.
using UpgradeInfoMap = std::map<std::string, SUpgradeInfo>;

// A record's name is the tower type's with ".upgrades".
class CUpgradeFactory : public CBaseFactory<UpgradeInfoMap, UpgradeInfoMap>
{
public:
    CUpgradeFactory();

    // Throws JSON_PropertyException for a file without "Upgrades" or an upgrade without "Name".
    std::unique_ptr<UpgradeInfoMap> Create(const JsonObject& object) override;
    // A copy.
    std::unique_ptr<UpgradeInfoMap> Instantiate(UpgradeInfoMap* info, int context) override;

    // Null when the file or the upgrade is missing.
    const SUpgradeInfo* FindUpgrade(const std::string& fileName, const std::string& upgradeName);
};
