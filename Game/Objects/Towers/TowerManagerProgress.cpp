// How towers get better: upgrades in the game, experience in the player's profile.

#include "Framework/Utilities/GameTime.h"
#include "Game/Events/GameEvents.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <map>

namespace
{

constexpr uint32_t c_firstLateRound = 70;
constexpr float c_lateRoundXPFactor = 0.3f;

// The order counts: which weapons are enabled is settled first, then they are refreshed, and only
// then fired.
void RestartWeapons(CBaseTower& tower)
{
    tower.RefreshWeaponEnables();
    tower.RefreshWeapons();
    tower.FireWeaponsNow();
}

} // namespace

void CTowerManager::UpgradeTower(CBaseTower* tower, uint32_t path, bool charge)
{
    CTowerFactory& factory = *m_systems->towerFactory;
    const STowerInfo* info = factory.GetTowerInfo(tower->Type);
    // Read before the increment, as both the upgrade and its price go by the old level: going from
    // level 1 to 2 applies step 1 and uses prices[1].
    const auto level = uint32_t(tower->GetUpgradeLevel(path));
    // On failure the level, the money spent and the graphic stay as they were, and no event is
    // sent.
    if (!factory.ApplyUpgrade(info, tower, {path, level}, int(path)))
        return;
    tower->IncrementUpgradeLevel(path);
    factory.UpdateSpriteGraphic(tower, info);

    const std::vector<int32_t>& prices = info->upgradePrices[path];
    // Only records what the tower has cost; nothing is taken from the player's cash here.
    // DistributeRoundXP later shares out experience by this sum.
    if (charge && m_systems->gameRules && level < prices.size())
        tower->MoneySpent += m_systems->gameRules->GetUpgradeCost(*tower, uint32_t(prices[level]));
    m_systems->eventManager->SendEvent(CTowerUpgradedEvent(tower));

    // A step of zero length lets the tower take in the upgrade without time passing, before its
    // weapons restart.
    tower->Process(SGameTime(0.0f));
    RestartWeapons(*tower);
    for (size_t i = 0; i < tower->ChildTowers.size(); ++i)
        RestartWeapons(*tower->ChildTowers[i]);

    C_GameSFXManager::GetInstance().Play(SOUND_TOWER_UPGRADE);
    if (tower->IsLocal())
        SendUpgradeTips(*tower);
}

void CTowerManager::SendUpgradeTips(const CBaseTower& tower)
{
    if (tower.Type == TOWER_REZADI_DAD && std::ranges::count(tower.AvailableTargetModes, TARGET_SUBMERGE))
        m_systems->eventManager->SendEvent(CTipPopupEvent(TIP_SUBMERGE));
    SendAbilityTips(tower);
}

void CTowerManager::SendAbilityTips(const CBaseTower& tower)
{
    // The squirrel's rage is a manual weapon that the player never fires.
    if (tower.Type == TOWER_ANGRY_SQUIRREL || tower.Type == TOWER_ANGRY_SQUIRREL_PRO)
        return;
    for (const auto& slot : tower.WeaponSlots)
        if (slot->IsEnabled && slot->GetWeapon() && slot->GetWeapon()->ManuallyFired)
            m_systems->eventManager->SendEvent(CTipPopupEvent(TIP_ABILITIES));
}

void CTowerManager::AddAgentPlacementXP(uint64_t type)
{
    CTowerFactory& factory = *m_systems->towerFactory;
    // Placing a pro tower counts towards its basic version.
    if (factory.IsProTower(type))
        type = factory.GetNonProVersion(type);
    const std::vector<SUpgradeGateway>& gateways = factory.GetTowerInfo(type)->upgradeGateways[UPGRADE_PATH_A];
    if (gateways.empty())
        return;

    CPlayerProfileV1& profile = *m_systems->profile;
    const float placementsForPro = gateways.front().xp;
    if (profile.GetTowerXP(type) >= placementsForPro)
        return;
    profile.Levels.Towers[type] += 1.0f;
    // Only the placement that reaches the threshold gets past this. With a threshold of 20, going
    // from 19 to 20 converts the stock and sends the event; later placements stop at the check
    // above.
    if (profile.GetTowerXP(type) < placementsForPro || !factory.HasProVersion(type))
        return;
    const uint64_t proType = factory.GetProVersion(type);
    profile.ConvertInventoryTowers(type, proType);
    m_systems->eventManager->SendEvent(CTowerLeveledUpEvent(proType, 0, 0));
}

void CTowerManager::DistributeRoundXP(uint32_t round, float experience)
{
    std::map<uint64_t, int64_t> spentByType;
    int64_t totalSpent = 0;
    for (const CBaseTower* tower : m_objects)
        if (tower->IsLocal())
        {
            spentByType[tower->Type] += tower->MoneySpent;
            totalSpent += tower->MoneySpent;
        }

    CPlayerProfileV1& profile = *m_systems->profile;
    // Also keeps the division below from dividing by zero.
    if (totalSpent == 0 || profile.BypassRanks)
        return;
    // Round 70 itself is already reduced. If a type has 300 of the 1000 spent, 500 experience
    // gives it 150 in round 69 and 45 in round 70.
    const float amount = round < c_firstLateRound ? experience : experience * c_lateRoundXPFactor;
    for (const auto& [type, spent] : spentByType)
        if (const float share = amount * (float(spent) / float(totalSpent)); share >= 0.0f)
            profile.AddTowerXP(type, share);
}
