/*
 * Turns a type flag into its definition record, loaded on first use, and answers questions about
 * upgrades from that record. The rest is the weapon caching walk: StartWeaponCaching raises the
 * running flag and hands WeaponCachingThread to CWeaponCaching, and the walk then builds a
 * throwaway tower for each type and pair of levels. Each build goes through TakeTurn, and a
 * refused turn ends the walk early. Lookups and walk share the records in m_infoByType.
 */
#include "Game/Factories/Towers/TowerFactory.h"

#include "Game/Factories/Towers/WeaponCaching.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <bit>

namespace
{

// The cells are read apart from the upgrade names and may be fewer: with four names and two icons,
// level 2 gives null. IsValidUpgrade must come first, as it keeps the path inside the array.
SSpriteInfo* FindUpgradeCell(const STowerInfo& info, const STowerInfo::ByPath<SSpriteInfo*>& cells,
                             SUpgradeReference upgrade)
{
    if (!CTowerFactory::IsValidUpgrade(&info, upgrade) || upgrade.level >= cells[upgrade.path].size())
        return nullptr;
    return cells[upgrade.path][upgrade.level];
}

} // namespace

// Defined here because the header only declares CBaseTower, and deleting the prototype needs the
// full type.
STowerInfo::STowerInfo() = default;
STowerInfo::~STowerInfo() = default;

CTowerFactory::CTowerFactory() : m_weaponCaching(std::make_unique<CWeaponCaching>())
{
    m_folder = "Assets/JSON/TowerDefinitions/";
    AddNameTables();
}

CTowerFactory::~CTowerFactory()
{
    // The thread's callback holds `this`, so it is stopped while the members still exist.
    StopWeaponCaching();
}

STowerInfo* CTowerFactory::GetTowerInfo(uint64_t type)
{
    // Type 0 has slot 0, type 1 slot 1, type 4 slot 3 and the highest bit slot 64. The reference
    // lets the assignment below fill the slot.
    STowerInfo*& info = m_infoByType[static_cast<size_t>(std::bit_width(type))];
    if (!info)
        info = GetInfo(GetTypeName(type) + ".tower");
    return info;
}

bool CTowerFactory::IsValidUpgrade(const STowerInfo* info, SUpgradeReference upgrade)
{
    return info && upgrade.path < STowerInfo::c_Paths && upgrade.level < info->upgradeNames[upgrade.path].size();
}

const std::string& CTowerFactory::GetUpgradeDefinitionName(uint64_t type, SUpgradeReference upgrade)
{
    // Static, because the function returns a reference, which must outlive the call.
    static const std::string s_none;
    const STowerInfo* info = GetTowerInfo(type);
    return IsValidUpgrade(info, upgrade) ? info->upgradeNames[upgrade.path][upgrade.level] : s_none;
}

SSpriteInfo* CTowerFactory::GetUpgradeIcon(uint64_t type, SUpgradeReference upgrade)
{
    const STowerInfo& info = *GetTowerInfo(type);
    return FindUpgradeCell(info, info.upgradeIcons, upgrade);
}

SSpriteInfo* CTowerFactory::GetUpgradeAvatar(uint64_t type, SUpgradeReference upgrade)
{
    const STowerInfo& info = *GetTowerInfo(type);
    return FindUpgradeCell(info, info.upgradeAvatars, upgrade);
}

void CTowerFactory::StartWeaponCaching()
{
    if (IsCachingWeapons())
        return;
    OnWeaponCachingStarted(); // here and not on the thread: a game that is asked for at once must wait too
    m_weaponCaching->Start([this] { WeaponCachingThread(); });
}

void CTowerFactory::StopWeaponCaching()
{
    m_weaponCaching->Stop();
}

void CTowerFactory::WeaponCachingThread()
{
    // The shift visits one flag at a time. A stopped walk also reaches the call below, or
    // IsCachingWeapons would stay true and block the next start.
    for (uint64_t type = TOWER_DIRU_RIDAZE; type <= TOWER_BANANA_FARMER_PRO; type <<= 1)
        if (!CacheWeaponsForTower(type))
            break;
    OnWeaponCachingFinished();
}

// One turn a tower. False when the thread is to stop.
bool CTowerFactory::CacheWeaponsForTower(uint64_t type)
{
    // Levels count upgrades bought, 0 to 4. Of the 25 pairs CanCombineLevels drops the four with
    // both at 3 or more.
    for (uint32_t levelA = 0; levelA < STowerInfo::c_Levels; ++levelA)
        for (uint32_t levelB = 0; levelB < STowerInfo::c_Levels; ++levelB)
            if (STowerInfo::CanCombineLevels(levelA, levelB) &&
                !m_weaponCaching->TakeTurn([&] { CacheWeaponsForLevels(type, levelA, levelB); }))
                return false;
    return true;
}

// Builds the tower, and the tasks that it and its aircraft would fire, and throws them away.
void CTowerFactory::CacheWeaponsForLevels(uint64_t type, uint32_t levelA, uint32_t levelB)
{
    STowerInfo* info = GetTowerInfo(type);
    // A record without a file has type 0 and fails the first test. With two upgrades on a path,
    // level 2 passes and level 3 does not.
    if (info->prototype->Type != type || levelA > info->upgradeNames[UPGRADE_PATH_A].size() ||
        levelB > info->upgradeNames[UPGRADE_PATH_B].size())
        return;
    m_buildingForCache = true;
    const std::unique_ptr<CBaseTower> tower = Instantiate(info, 0);
    // Upgrades go on in order from the first, and each level is raised only after its upgrade took
    // effect, as ApplyUpgrade leaves that to its caller.
    for (uint32_t path : {UPGRADE_PATH_A, UPGRADE_PATH_B})
        for (uint32_t level = 0; level < (path == UPGRADE_PATH_A ? levelA : levelB); ++level)
            if (ApplyUpgrade(info, tower.get(), {path, level}, static_cast<int>(path)))
                tower->IncrementUpgradeLevel(path);

    // A copy, so that adding the tower itself does not make it its own child.
    std::vector<CBaseTower*> armed = tower->ChildTowers;
    armed.push_back(tower.get());
    CWeaponFactory::TaskList tasks;
    for (const CBaseTower* carrier : armed)
        for (const auto& slot : carrier->WeaponSlots)
            if (slot->GetWeapon())
                m_systems->GetWeaponFactory(0)->CloneWeaponTasks(*slot->GetWeapon(), tasks);
    m_buildingForCache = false;
}
