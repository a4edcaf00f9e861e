// What the player's rank, pops and XP have earned of each tower type.

#include "Game/Factories/Towers/TowerFactory.h"

#include "Framework/Events/EventManager.h"
#include "Game/Events/GameEvents.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/BasicTowers.h"

#include <algorithm>

namespace
{

// The comparison in IsNewToPlayer is strict: 19.9 XP still counts as new, 20 does not.
constexpr float c_newTowerXP = 20.0f; // from here on a tower is no longer new to the player
// Only the types listed here take part in CountUnviewedAgents, so with one entry the count is 0 or
// 1.
constexpr uint64_t c_announcedAgents[] = {TOWER_TOVANIK};

// The types that are earned, as far as they have a definition.
template <class Visit> void ForEachBasicTower(CTowerFactory& factory, Visit visit)
{
    // The comparison with the prototype's type drops an info that belongs to some other tower.
    // GetTowerInfo is dereferenced unchecked, so it has to return an info for each type in
    // c_basicTowers. Visits follow the order of that list.
    for (const uint64_t type : c_basicTowers)
        if (const STowerInfo& info = *factory.GetTowerInfo(type); info.prototype->Type == type)
            visit(type, info);
}

// Hiding needs both: a tower that is locked but lacks hideWhenLocked still shows, and unlocking
// ends the hiding.
bool IsHiddenFrom(const CPlayerProfileV1& profile, uint64_t type, const STowerInfo& info)
{
    return info.hideWhenLocked && !profile.IsTowerUnlocked(type);
}

// Only sends events and leaves the profile as it is. Until the profile records the unlock, each
// further call with enough rank and pops sends the event again.
void AnnounceTower(CGameSystemPointers& systems, uint64_t rank, uint64_t type, const STowerInfo& info)
{
    const CPlayerProfileV1& profile = *systems.profile;
    // Rank and pops must both suffice. A tower without a pop requirement has popsToUnlock 0, which
    // any count meets, so rank alone decides there.
    if (profile.IsTowerUnlocked(type) || rank < info.rankToUnlock ||
        profile.GetTowerUnlockPopCount(type) < info.popsToUnlock)
        return;
    // A tower that does not unlock in game gets no unlock event. One such type shows a tip
    // instead, and the others pass silently.
    if (info.unlocksInGame)
        systems.eventManager->SendEvent(CTowerUnlockedEvent(type, UPGRADE_PATH_A, UNLOCK_TOWER));
    else if (type == TOWER_REZADI_DAD)
        systems.eventManager->SendEvent(CTipPopupEvent(TIP_PRESENT_READY));
}

// Rank alone opens the fourth upgrade as a whole, while a single level needs both its XP and its
// rank. As in AnnounceTower, the profile is only asked, so whatever it has not recorded is
// announced again on the next call.
void AnnounceUpgrades(CGameSystemPointers& systems, uint64_t rank, uint64_t type, const STowerInfo& info, float xp)
{
    const CPlayerProfileV1& profile = *systems.profile;
    constexpr size_t c_upgrades = c_maxUpgradeLevel;
    const std::vector<SUpgradeGateway>& pathA = info.upgradeGateways[UPGRADE_PATH_A];
    // The size test must come first, because it guards the index of the last gateway. Only path
    // A's gateway is consulted, and the event names path A although the unlock is kept per tower
    // type.
    if (pathA.size() >= c_upgrades && rank >= pathA[c_upgrades - 1].rank && !profile.IsLevel4UpgradeUnlocked(type))
        systems.eventManager->SendEvent(CTowerUnlockedEvent(type, UPGRADE_PATH_A, UNLOCK_FOURTH_UPGRADE));
    for (uint32_t path = 0; path < STowerInfo::c_Paths; ++path)
    {
        const std::vector<SUpgradeGateway>& gateways = info.upgradeGateways[path];
        // Each level is judged by itself and the loop does not stop at the first one out of reach.
        // A jump in XP past several gateways therefore sends one event per level, lowest first.
        for (uint32_t level = 0; level < std::min(gateways.size(), c_upgrades); ++level)
            if (xp >= gateways[level].xp && rank >= gateways[level].rank &&
                !profile.IsTowerLevelUpUnlocked(type, path, level))
                systems.eventManager->SendEvent(
                    CTowerLeveledUpEvent(type, static_cast<int32_t>(path), static_cast<int32_t>(level)));
    }
}

// The level is signed so that callers may ask for the rung below the first one. Level -1, like a
// level past the last gateway, gives 0.
float GetGatewayXP(const STowerInfo& info, uint32_t path, int32_t level)
{
    const std::vector<SUpgradeGateway>& gateways = info.upgradeGateways[path];
    return level >= 0 && level < std::ssize(gateways) ? gateways[static_cast<size_t>(level)].xp : 0.0f;
}

} // namespace

void CTowerFactory::CheckForUnlocks(uint64_t rank)
{
    ForEachBasicTower(*this,
                      [&](uint64_t type, const STowerInfo& info)
                      {
                          // Read before AnnounceTower sends anything, so the upgrades are judged
                          // by the XP the tower had when its turn began.
                          const float xp = m_systems->profile->GetTowerXP(type);
                          AnnounceTower(*m_systems, rank, type, info);
                          // These two are announced as towers but never for upgrades.
                          const bool isRoadItem = type == TOWER_ROAD_SPIKES || type == TOWER_EXPLODING_PINEAPPLE;
                          if (!isRoadItem && !IsHiddenFrom(*m_systems->profile, type, info))
                              AnnounceUpgrades(*m_systems, rank, type, info, xp);
                      });
}

bool CTowerFactory::IsNewToPlayer(uint64_t type)
{
    return GetTowerInfo(type)->newTower && m_systems->profile->GetTowerXP(type) < c_newTowerXP;
}

int CTowerFactory::CountNewTowers()
{
    CPlayerProfileV1& profile = *m_systems->profile;
    int count = 0;
    // The bool adds 0 or 1. A hidden tower is left out, so that the count does not give away
    // something the player cannot see yet.
    ForEachBasicTower(*this, [&](uint64_t type, const STowerInfo& info)
                      { count += IsNewToPlayer(type) && !IsHiddenFrom(profile, type, info); });
    return count;
}

int CTowerFactory::CountUnviewedAgents() const
{
    return static_cast<int>(std::ranges::count_if(c_announcedAgents, [this](uint64_t type)
                                                  { return !m_systems->profile->IsAgentViewed(type); }));
}

void CTowerFactory::GetTowersUnlockedByPops(std::vector<uint64_t>& out)
{
    // The caller's vector is reused, and old entries would otherwise mix with the new. The result
    // holds each type with a pop requirement, whether or not the player has met it.
    out.clear();
    ForEachBasicTower(*this,
                      [&](uint64_t type, const STowerInfo& info)
                      {
                          if (info.popsToUnlock > 0)
                              out.push_back(type);
                      });
}

// The gateways of the two paths form one ladder: A1, B1, A2, B2 and so on.
float CTowerFactory::GetUpgradeProgress(const CBaseTower* tower, const STowerInfo* info, uint32_t path) const
{
    if (!tower || !info || path >= STowerInfo::c_Paths)
        return 0.0f;
    // The number of upgrades bought on the path is also the index of the next gateway, since
    // levels count from 0.
    const int32_t level = tower->GetUpgradeLevel(path);
    const float upper = GetGatewayXP(*info, path, level);
    // The rung below A2 is B1, and below B2 it is A2. With B1 at 250 XP and A2 at 500, a tower
    // with one upgrade on path A and 300 XP stands at (300 - 250) / (500 - 250) = 0.2. For A1 the
    // index is -1, so its lower end is 0.
    const float lower = path == UPGRADE_PATH_A ? GetGatewayXP(*info, UPGRADE_PATH_B, level - 1)
                                               : GetGatewayXP(*info, UPGRADE_PATH_A, level);
    // An upper end of 0 means that no gateway is left or that it costs nothing, so the bar is
    // full. Equal ends would divide by zero below.
    if (upper == 0.0f || upper == lower)
        return 1.0f;
    return std::clamp((m_systems->profile->GetTowerXP(tower->Type) - lower) / (upper - lower), 0.0f, 1.0f);
}
