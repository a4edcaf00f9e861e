#include "Game/Managers/SpecialEvents/MixNMatchManager.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/RandomNumberGenerator.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

CMixNMatchManager::CMixNMatchManager(CGameSystemPointers& systems)
    : CRewardCycleManager(
          systems, {MixNMatchEvent::c_type, "the Mix n match event", "Cycle count for mix n match is <=0. Returning...",
                    "Mix N Match current cycle is larger than the last cycle that the rewards have been assigned to."})
{
    m_mapPools.SetupBuiltInTrackLists(systems.trackList);
}

void CMixNMatchManager::SetupSKUData()
{
    const SharedJsonObject mapSelectors = SpecialTimedEventHelper::GetSettings({"bossData", "mapSelectors"});
    m_mapPools.SetSelectors(mapSelectors.Get());
    const bool usable = ReadRewardSelectors() && !mapSelectors.Get().empty();
    if (!usable)
        QZLog("MIX N MATCH MANAGER : Reward or map selector is empty... events aint gonna work!!!");
    SetSetUp(usable);
}

std::string CMixNMatchManager::GetProfileEvent() const
{
    return m_systems.profile->GetCurrentMixNMatchEvent();
}

void CMixNMatchManager::StartProfileEvent(const std::string& id)
{
    // A cycle of it may have been won while the server's time was not known.
    if (m_systems.profile->MixNMatch.last_completed_mix_n_match_event != id)
        m_systems.profile->MixNMatch = {};
    m_systems.profile->SetCurrentMixNMatchEvent(id);
}

void CMixNMatchManager::SetDataFromEvent(const RewardCycleEvent& event)
{
    CRewardCycleManager::SetDataFromEvent(event);
    const auto& mix = static_cast<const MixNMatchEvent&>(event);
    std::vector<std::string> pool = m_mapPools.BuildPool(mix.mapPool, mix.mapBlacklist);
    if (!QZAssert(!pool.empty(), "*all_maps is not loaded/empty!"))
        pool = {CMixNMatchInfo().mapName};
    m_mapPerCycle.clear();
    for (uint32_t cycle = 0; cycle < GetCycleCount(); ++cycle)
        m_mapPerCycle.push_back(*CRandomNumberGenerator(event.GetSeed() + 100 * (cycle + 1)).RandomElement(pool));
}

const MixNMatchEvent* CMixNMatchManager::GetCurrentEvent(const std::string& id) const
{
    return static_cast<const MixNMatchEvent*>(FindEvent(id));
}

CMixNMatchInfo CMixNMatchManager::GetMixNMatchInfo(uint64_t time, const std::string& id) const
{
    CMixNMatchInfo info;
    if (const auto* const event = static_cast<const MixNMatchEvent*>(FillCycle(info, time, id)))
    {
        info.mapName = GetMapNameForCycle(info.cycle);
        info.halloweenMode = event->halloweenMode;
        info.christmasMode = event->christmasMode;
        info.rewards = GetRewardDataForCycle(info.cycle);
    }
    return info;
}

CMixNMatchInfo CMixNMatchManager::GetMixNMatchInfoForCycle(int32_t cycle, const std::string& id) const
{
    const uint64_t start = GetCycleStart(cycle, id);
    return start == 0 ? CMixNMatchInfo() : GetMixNMatchInfo(start, id);
}

CGameRewardData CMixNMatchManager::GetRewardDataForCycle(int32_t cycle) const
{
    return IsKnownCycle(cycle) ? GetCycleReward(cycle) : CGameRewardData();
}

std::string CMixNMatchManager::GetMapNameForCycle(int32_t cycle) const
{
    return IsKnownCycle(cycle) ? m_mapPerCycle[static_cast<size_t>(cycle)] : CMixNMatchInfo().mapName;
}

CGameRewardData CMixNMatchManager::GetRewardDataForCompletedGame() const
{
    const CMixNMatchInfo kept = m_systems.currentGame ? m_systems.currentGame->m_mixNMatchInfo : CMixNMatchInfo();
    return PaysNothing(kept.rewards) ? GetRewardDataForCycle(kept.eventId.empty() ? -1 : kept.cycle) : kept.rewards;
}

SGameScreenPacket CMixNMatchManager::CreateGamePacket(int32_t cycle, const std::string& mapName)
{
    SGameScreenPacket packet = CreatePacket(ModeFileList::ForMixNMatch(), mapName);
    packet.gameType = eGameType::MixNMatch;
    packet.mixNMatchEventId = SpecialTimedEventHelper::GetActiveEventID(MixNMatchEvent::c_type);
    packet.mixNMatchEventCycle = cycle;
    return packet;
}
