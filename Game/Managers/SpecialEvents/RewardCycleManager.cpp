/*
 * Keeps one kind of event in step with the server's list, and holds what each of its cycles pays.
 * Update compares the active id with the applied one and, once set up, passes it to SetEvent. From
 * there SetDataFromEvent fills two tables with the same index, the cycle: the names of the drawn
 * rewards and their sum. Lookups of an event go through FindEvent, which hides it until setup is
 * done and the player's rank suffices. The selectors have to be read before the tables are filled,
 * because the sums are worked out from them at that moment.
 */
#include "Game/Managers/SpecialEvents/RewardCycleManager.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/RandomNumberGenerator.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

CRewardCycleManager::CRewardCycleManager(CGameSystemPointers& systems, const SKind& kind)
    : m_systems(systems), m_kind(kind), m_rewardSelectors{"Reward", kind.eventName}
{
}

bool CRewardCycleManager::ReadRewardSelectors()
{
    m_rewardSelectors.values = SpecialTimedEventHelper::GetSettings({"globalRewardSelectors"});
    return !m_rewardSelectors.values.Get().empty();
}

void CRewardCycleManager::SetSetUp(bool setUp)
{
    // Has to come first: GetCurrentEventID finds nothing while this is false. Turning it off
    // therefore empties the applied id and clears m_eventApplied, so that Update applies the event
    // again after the next setup.
    m_setUp = setUp;
    const std::string id = GetCurrentEventID();
    if (id != m_currentEventId)
        m_eventApplied = false;
    m_currentEventId = id;
}

void CRewardCycleManager::Update()
{
    const std::string activeId = SpecialTimedEventHelper::GetActiveEventID(m_kind.type);
    if (!m_systems.gameScreen)
    {
        // The profile may lag behind the tables, or come from the cloud and be ahead of them.
        if (activeId != m_currentEventId)
            m_eventApplied = false;
        // A different id is not enough to drop progress, since the list may not have come yet. The
        // active id may also be empty, and then the profile starts over with no event.
        if (activeId != GetProfileEvent() && SpecialTimedEventHelper::IsProgressOutdated(GetProfileEvent()))
        {
            StartProfileEvent(activeId);
            m_systems.profile->Save(m_systems.fileIO);
        }
    }
    if (activeId.empty())
        m_eventApplied = false;
    else if (m_setUp && !m_eventApplied)
    {
        SetEvent(activeId);
        // Also set when SetEvent refused the id. The applied id then still differs from the active
        // one, so the next Update outside a game clears the flag and tries again.
        m_eventApplied = true;
    }
}

void CRewardCycleManager::SetEvent(const std::string& id)
{
    // An unknown id, or one of another kind, leaves the applied id and both tables as they were.
    const auto* const event = CPWARSpecialEvents::Find<RewardCycleEvent>(id);
    if (!event || event->type != m_kind.type)
        return;
    m_currentEventId = id;
    SetDataFromEvent(*event);
}

void CRewardCycleManager::SetDataFromEvent(const RewardCycleEvent& event)
{
    // Emptied before the check, so that an event without a whole cycle leaves a cycle count of 0
    // and not the rewards of the last event.
    m_rewardKeysPerCycle.clear();
    m_rewardsPerCycle.clear();
    if (!QZAssert(event.HasWholeCycle(), m_kind.noCycles))
        return;

    const uint64_t length = event.CycleLengthMs();
    // Rounds up: 7 days in cycles of 2 days give (7 + 2 - 1) / 2 = 4 cycles, the last one cut
    // short.
    const auto cycleCount = static_cast<uint32_t>((event.end - event.start + length - 1) / length); // a begun one too
    for (uint32_t cycle = 0; cycle < cycleCount; ++cycle)
    {
        std::vector<std::string>& keys = m_rewardKeysPerCycle.emplace_back();
        // Each draw has a generator of its own, so its result does not depend on the draws before
        // it. The seed grows by 32 for draw 1 of cycle 2: 2 * 10 + 1 + 11. Another formula would
        // change the rewards of events already running.
        for (uint32_t draw = 0; draw < event.rewardAmount; ++draw)
            keys.push_back(
                *CRandomNumberGenerator(event.GetSeed() + cycle * 10 + draw + 11).RandomElement(event.rewardsPool));
        CGameRewardData& sum = m_rewardsPerCycle.emplace_back();
        for (const CGameRewardData& reward : GetRewardDataFromStrings(keys))
            sum.Add(reward);
    }
}

const RewardCycleEvent* CRewardCycleManager::FindEvent(const std::string& id) const
{
    const auto* const event = CPWARSpecialEvents::Find<RewardCycleEvent>(
        id.empty() ? SpecialTimedEventHelper::GetActiveEventID(m_kind.type) : id);
    // Checked on each call, so a rise in rank opens the event without applying it again.
    const bool open = m_setUp && event && event->type == m_kind.type && event->HasWholeCycle() &&
                      m_systems.profile->Rank >= event->rankUnlock; // less than a cycle has no rewards
    return open ? event : nullptr;
}

std::string CRewardCycleManager::GetCurrentEventID() const
{
    const RewardCycleEvent* const event = FindEvent("");
    return event ? event->id : std::string();
}

int32_t CRewardCycleManager::GetCurrentCycle() const
{
    return SpecialTimedEventHelper::GetCurrentCycle(FindEvent(""));
}

std::string CRewardCycleManager::GetTimeLeftText(const std::string& which) const
{
    // Stays 0 for any other word, and also when FindEvent gives no event.
    int64_t seconds = 0;
    if (which == "total")
        seconds = SpecialTimedEventHelper::GetTimeLeftInEventSeconds(FindEvent(m_currentEventId));
    else if (which == "cycle")
        seconds = SpecialTimedEventHelper::GetTimeLeftInCycleSeconds(FindEvent(m_currentEventId));
    return SpecialTimedEventHelper::GetTimeLeftText(seconds, m_systems);
}

const RewardCycleEvent* CRewardCycleManager::FillCycle(SEventCycle& info, uint64_t time, std::string id) const
{
    if (time == 0)
        time = SpecialTimedEventHelper::GetNow();
    if (id.empty())
        id = m_currentEventId.empty() ? GetCurrentEventID() : m_currentEventId;
    // Set before the checks, so the caller gets the id even with a null result; cycle and end time
    // are then left alone.
    info.eventId = id;
    const RewardCycleEvent* const event = FindEvent(id);
    if (!event || time >= event->end || event->GetCycleAt(time) < 0)
        return nullptr;
    info.cycle = event->GetCycleAt(time);
    info.cycleEndTime = event->GetCycleStart(info.cycle + 1);
    return event;
}

uint64_t CRewardCycleManager::GetCycleStart(int32_t cycle, const std::string& id) const
{
    // An empty id is turned away here, because FindEvent would take it for the running event.
    const RewardCycleEvent* const event = cycle >= 0 && !id.empty() ? FindEvent(id) : nullptr;
    return event ? event->GetCycleStart(cycle) : 0;
}

bool CRewardCycleManager::IsKnownCycle(int32_t& cycle) const
{
    if (cycle == -1)
        cycle = GetCurrentCycle();
    // The cast turns a cycle still at -1 into a huge number, so this one comparison refuses it
    // too.
    return static_cast<size_t>(cycle) < GetCycleCount();
}

std::vector<CGameRewardData> CRewardCycleManager::GetRewardDataFromStrings(const std::vector<std::string>& keys) const
{
    std::vector<CGameRewardData> rewards;
    for (const std::string& key : keys)
        rewards.push_back(m_rewardSelectors.GetReward(key, m_systems));
    return rewards;
}

std::vector<CGameRewardData> CRewardCycleManager::GetCurrentCycleRewards() const
{
    // The -1 makes IsKnownCycle fill in the running cycle. With no event, or none applied yet, the
    // default reward is shown instead.
    int32_t cycle = -1;
    if (!QZAssert(IsKnownCycle(cycle), m_kind.beyondCycles))
        return GetRewardDataFromStrings({RewardCycleEvent::c_defaultReward});
    return GetRewardDataFromStrings(m_rewardKeysPerCycle[static_cast<size_t>(cycle)]);
}

bool CRewardCycleManager::PaysNothing(const CGameRewardData& reward)
{
    return reward.Agents.empty() && reward.Towers.empty() && reward.ZoderiVerur == 0 && reward.Tokens == 0;
}

SGameScreenPacket CRewardCycleManager::CreatePacket(const std::vector<std::string>& modeFiles,
                                                    const std::string& mapName)
{
    SGameScreenPacket packet;
    packet.modeFiles = modeFiles;
    packet.mapName = packet.missionId = packet.spareName = packet.missionLocId = mapName;
    packet.difficulty = eGameDifficulty::Medium;
    packet.mode = eGameMode::Standard;
    return packet;
}
