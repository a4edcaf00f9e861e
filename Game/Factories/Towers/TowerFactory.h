#pragma once

#include "Framework/Utilities/FlagStringConvertor.h"
#include "Game/Factories/BaseFactory.h"
#include "Game/Factories/Towers/TowerInfo.h"

#include <atomic>

class CCompoundSprite;
class CTowerStatModifier;
class CTowerTargetingFilter;
class CWeapon;
class CWeaponCaching;
struct SProjectileSkinInfo;
struct SUpgradeInfo;

// Knows the tower types by name, reads their ".tower" files, and builds and upgrades towers. A new tower is its type's
// prototype, changed by its owner's specialty buildings and lab items, armed by the owner's weapon factory:
//
//     auto tower = factory.InstantiateTower("TackTower.tower", owner);
//     if (factory.ApplyUpgrade(factory.GetTowerInfo(type), tower.get(), {path, level}, path))
//         ... the caller raises the tower's level of that path, and calls UpdateSpriteGraphic
//
// A type is a 64-bit flag throughout, an owner the player slot 0 or 1. One source file a duty: TowerNames, TowerReader,
// TowerBuilder, TowerUpgrades, TowerLooks, TowerUnlocks; the caching walk is in TowerFactory.
class CTowerFactory : public CBaseFactory<STowerInfo, CBaseTower>, public CFlagStringConvertor
{
public:
    enum eCategory : unsigned int
    {
        CATEGORY_TOWER_TYPE,
        CATEGORY_TARGET_MODE,
        CATEGORY_PROPERTY,
        CATEGORY_FLIGHT_MODE,
        CATEGORY_PRO_VARIANT,
        CATEGORY_COUNTERPART
    };
    static constexpr int c_EverySlot = -1;

    CTowerFactory();
    ~CTowerFactory() override;

    // Names. A flag of no type is "INVALID", a name of no type 0.
    std::string GetTypeName(uint64_t type) const { return FlagsToString(CATEGORY_TOWER_TYPE, type); }
    uint64_t GetTypeByName(const std::string& name) const { return StringToFlags(CATEGORY_TOWER_TYPE, name); }
    bool IsProTower(uint64_t type) const;
    bool IsNonProTower(uint64_t type) const;
    bool HasProVersion(uint64_t type) const;
    // Both log and give 0 for a type that has no Pro version.
    uint64_t GetProVersion(uint64_t type) const;
    uint64_t GetNonProVersion(uint64_t type) const;

    // Texts, and their keys.
    std::string GetTowerNameLocKey(uint64_t type) const;
    std::string GetTowerName(uint64_t type) const;
    std::string GetTowerNameCaps(uint64_t type) const;
    std::string GetTowerDescription(uint64_t type) const;
    std::string GetUpgradeNameLocKey(uint64_t type, SUpgradeReference upgrade) const;
    std::string GetUpgradeName(uint64_t type, SUpgradeReference upgrade) const;
    std::string GetUpgradeDescriptionLocKey(uint64_t type, SUpgradeReference upgrade) const;
    std::string GetUpgradeDescription(uint64_t type, SUpgradeReference upgrade) const;

    // Definitions. Neither gives null.
    std::unique_ptr<STowerInfo> Create(const JsonObject& object) override;
    STowerInfo* GetTowerInfo(uint64_t type);
    static bool IsValidUpgrade(const STowerInfo* info, SUpgradeReference upgrade);
    // Empty or null for an upgrade that the type does not have.
    const std::string& GetUpgradeDefinitionName(uint64_t type, SUpgradeReference upgrade);
    SSpriteInfo* GetUpgradeIcon(uint64_t type, SUpgradeReference upgrade);
    SSpriteInfo* GetUpgradeAvatar(uint64_t type, SUpgradeReference upgrade);
    // Reads the object's "Modifier", and its "TargetingFilter" when there is a filter to fill.
    void ReadStatModifier(const JsonObject& object, CTowerStatModifier* modifier, CTowerTargetingFilter* filter) const;
    void ReadSpriteUpgradeDefinition(const JsonObject& object, STowerInfo& info) const;
    void LookUpSpriteInfos(std::vector<SSpriteInfo*>& out, const std::vector<std::string>& names,
                           const std::string& texture) const;

    // Towers. The aircraft of a new tower wait in the aircraft manager's preview list.
    std::unique_ptr<CBaseTower> Instantiate(STowerInfo* info, int owner) override;
    std::unique_ptr<CBaseTower> InstantiateTower(const std::string& name, int owner);
    // The slot owns the weapon, the tower the aircraft until that is in play. Null without a definition.
    CWeapon* AddWeaponToSlot(const STowerInfo* info, CBaseTower* tower, int slot, bool enabled,
                             const std::string& weaponName, const std::string& typeName);
    CBaseTower* AddChildAircraft(CBaseTower* tower, const std::string& name, const std::string& extension = "");
    // `skipEnds` leaves out the first and the last tier in force, which a prototype has already.
    void ApplySpecialtyTowerModifiers(CBaseTower* tower, const std::string& building, int32_t tier, bool skipEnds);
    void ApplySpecialtyWeaponModifiers(CBaseTower* tower, const std::string& building, int32_t tier);
    void ApplyLabModifier(CBaseTower* tower, const std::string& item, uint32_t value);

    // Upgrades. After true the caller raises the tower's level of that path.
    bool ApplyUpgrade(const STowerInfo* info, CBaseTower* tower, SUpgradeReference upgrade, int path);
    void ApplyTowerUpgrade(CBaseTower* tower, const STowerInfo* info, const std::string& typeName,
                           const JsonObject& object);
    void ApplyWeaponUpgrade(CBaseTower* tower, const JsonObject& object, int path, int slotFilter);
    void ApplyWeaponUpgradeList(CBaseTower* tower, const SUpgradeInfo& upgrade, int path, int slotFilter);

    // Looks. Without an info the tower's own is looked up. The skin must live until RestoreTowerSprites.
    void UpdateSpriteGraphic(CBaseTower* tower, const STowerInfo* info = nullptr);
    // Each of a path's first two levels is a blossom, which the looks of the higher ones keep. The sprite's stage file
    // numbers them by path and level: 12 is the second of path A.
    static void ShowBlossoms(const CBaseTower& tower, const CCompoundSprite& blossoms);
    void ApplyTowerSkin(const SProjectileSkinInfo* skin, int player);
    void RestoreTowerSprites();

    // The player's progress. CheckForUnlocks sends a popup event for all that is earned and was not shown yet.
    void CheckForUnlocks(uint64_t rank);
    bool IsNewToPlayer(uint64_t type); // and wears a badge
    bool HasNewTowers() { return CountNewTowers() > 0; }
    int CountNewTowers();
    bool HasUnviewedAgents() const { return CountUnviewedAgents() > 0; }
    int CountUnviewedAgents() const;
    void GetTowersUnlockedByPops(std::vector<uint64_t>& out);
    // From 0 to 1: how far the type's XP has come towards the tower's next upgrade on this path.
    float GetUpgradeProgress(const CBaseTower* tower, const STowerInfo* info, uint32_t path) const;

    // Weapon caching: see CWeaponCaching. No game starts while it runs.
    void StartWeaponCaching();
    void StopWeaponCaching();
    bool IsCachingWeapons() const { return m_cachingRunning; }
    CWeaponCaching& GetWeaponCaching() { return *m_weaponCaching; }
    virtual void OnWeaponCachingStarted() { m_cachingRunning = true; }
    virtual void OnWeaponCachingFinished() { m_cachingRunning = false; }

    // Set by whoever changes the player's buildings or lab items, which are worked into the prototypes. The game screen
    // then calls PreloadCacheList before the next game, and clears it.
    bool needsRefresh = false;

protected:
    void OnCacheEmptied() override { m_infoByType.fill(nullptr); }

private:
    struct SSkinnedLook
    {
        SCompoundSprite** look; // in a record
        SCompoundSprite* unskinned;
    };

    void AddNameTables();
    uint64_t GetVersion(uint64_t type, bool pro) const;
    void ReadTower(const JsonObject& object, STowerInfo& info) const;
    void ReplaceWeapons(CBaseTower& tower, const STowerInfo& info, const std::string& typeName,
                        const JsonObject& weapons);
    void ApplyWeaponParts(CBaseTower& tower, const SUpgradeInfo& upgrade, int path, int slotFilter);
    void ReplaceAircraft(CBaseTower& tower, const std::vector<std::string>& names, bool dismissPresent);
    void WeaponCachingThread();
    bool CacheWeaponsForTower(uint64_t type);
    void CacheWeaponsForLevels(uint64_t type, uint32_t levelA, uint32_t levelB);

    std::array<STowerInfo*, 65> m_infoByType{}; // by the bit width of the type
    std::vector<SSkinnedLook> m_skinnedLooks;
    std::array<const SProjectileSkinInfo*, STowerInfo::c_Players> m_activeSkins{};
    std::atomic<bool> m_cachingRunning = false;
    bool m_buildingForCache = false; // the tower in hand is thrown away: the game must not hear of it
    std::unique_ptr<CWeaponCaching> m_weaponCaching;
};
