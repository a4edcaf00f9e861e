/*
 * Works out which cycle of an event a moment falls in and draws that cycle's track, towers and
 * terms. A request finds the event, fills in the cycle, hands back the kept result if the same
 * cycle was drawn last, and otherwise draws from a generator seeded with the event's seed plus the
 * cycle number. Equal event data and settings thus give equal draws, as long as the order of the
 * draws stays the same. SetupSKUData supplies the map selectors for the track and has to run again
 * when they change.
 */
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"

#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/RandomNumberGenerator.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"

#include <algorithm>
#include <utility>

namespace
{

template <class Info> void CopyTeamTerms(Info& info, const TeamCycleEvent& event)
{
    info.towerDiscount = event.discount;
    info.upgradeDiscount = event.upgradesDiscount;
    info.rewardMultiplier = event.rewardMultiplier;
}

} // namespace

CTeamEventManager::CTeamEventManager(CGameSystemPointers& systems, const char* logName)
    : m_systems(systems), m_logName(logName)
{
    m_mapPools.SetupBuiltInTrackLists(systems.trackList);
    // Gathered once, so that DrawTrack can test a track by its id alone.
    for (const STrack& track : systems.trackList.GetAllTracks())
        if (track.HAS_WATER)
            m_waterTracks.insert(track.ID);
}

void CTeamEventManager::SetupSKUData()
{
    // Forgets the last draw. Otherwise a cycle drawn with the old selectors could be returned
    // again, with a track that the new ones rule out.
    m_listOfLastDraw = 0;
    m_mapPools.SetSelectors(SpecialTimedEventHelper::GetSettings({"bossData", "mapSelectors"}).Get());
    if (m_mapPools.IsEmpty())
        QZLog("%s MANAGER : Map selector is empty... events aint gonna work!!!", m_logName);
}

// Null counts as closed, so callers can pass on the result of a search untested. A rank equal to
// the unlock rank is enough.
bool CTeamEventManager::IsOpenToPlayer(const TeamCycleEvent* event) const
{
    return event && m_systems.profile->Rank >= event->rankUnlock;
}

bool CTeamEventManager::FillCycle(SEventCycle& info, const TeamCycleEvent* event, uint64_t time)
{
    if (time == 0)
        time = SpecialTimedEventHelper::GetNow();
    // The end is exclusive: at exactly event->end there is no cycle any more. On false the cycle
    // and its end stay as the caller had them.
    if (!event || time >= event->end || event->GetCycleAt(time) < 0)
        return false;
    info.cycle = event->GetCycleAt(time);
    info.cycleEndTime = event->GetCycleStart(info.cycle + 1);
    return true;
}

bool CTeamEventManager::WasDrawnLast(const SEventCycle& wanted, const SEventCycle& last) const
{
    const uint32_t list = CSpecialEvents::GetInstance()->GetListCount();
    // The exchange has to stand first in the chain: it notes the current list count even when the
    // rest does not match. After false the caller must store its new result in m_lastDrawn, or the
    // next equal request would get the stale one.
    return std::exchange(m_listOfLastDraw, list) == list && wanted.eventId == last.eventId &&
           wanted.cycle == last.cycle;
}

// A tower that can stand on land as well does not need water, and neither does a name without
// tower info.
bool CTeamEventManager::NeedsWater(const std::string& towerName) const
{
    const STowerInfo* const info =
        m_systems.towerFactory->GetTowerInfo(m_systems.towerFactory->GetTypeByName(towerName));
    return info && info->prototype && info->prototype->CanBePlacedInWater && !info->prototype->CanBePlacedOnLand;
}

std::string CTeamEventManager::DrawTrack(const TeamCycleEvent& event, bool needsWater,
                                         CRandomNumberGenerator& random) const
{
    std::vector<std::string> pool = m_mapPools.BuildPool(event.mapSelectors, event.mapBlacklist);
    QZAssert(!pool.empty(), "Track pool empty, cannot pick a random map.");
    while (!pool.empty())
    {
        // A copy, because std::erase moves the pool's elements while it still compares with this
        // name. Each rejected track leaves the pool, so the loop ends, but it also uses up a draw
        // and so shifts the ones after it.
        const std::string pick = *random.RandomElement(pool);
        if (!needsWater || m_waterTracks.contains(pick))
            return pick;
        std::erase(pool, pick);
    }
    return "monkey_lane";
}

// Picked Troop

const MonkeyTeamEvent* CMonkeyTeamManager::GetCurrentEvent(const std::string& id) const
{
    const auto* const event = CPWARSpecialEvents::Find<MonkeyTeamEvent>(
        id.empty() ? SpecialTimedEventHelper::GetActiveEventID(MonkeyTeamEvent::c_type) : id);
    return IsOpenToPlayer(event) ? event : nullptr;
}

std::string CMonkeyTeamManager::GetCurrentEventID() const
{
    const MonkeyTeamEvent* const event = GetCurrentEvent();
    return event ? event->id : std::string();
}

// The rank is tested only for an empty id, through GetCurrentEventID. With a given id the cycle is
// worked out whatever the player's rank.
CMonkeyTeamInfo CMonkeyTeamManager::GetMonkeyTeamInfo(uint64_t time, const std::string& id) const
{
    CMonkeyTeamInfo info;
    info.eventId = id.empty() ? GetCurrentEventID() : id;
    const auto* const event = CPWARSpecialEvents::Find<MonkeyTeamEvent>(info.eventId);
    if (!FillCycle(info, event, time))
        return info;
    if (WasDrawnLast(info, m_lastDrawn))
        return m_lastDrawn;

    CopyTeamTerms(info, *event);
    info.team = event->team;
    // With a seed of 1000, cycle 3 is drawn from 1003 and cycle 4 from 1004.
    CRandomNumberGenerator random(event->GetSeed() + static_cast<uint32_t>(info.cycle));
    // One tower of the team that needs water is enough to demand a track with water.
    const bool needsWater = std::ranges::any_of(info.team, [this](const auto& name) { return NeedsWater(name); });
    info.mapName = DrawTrack(*event, needsWater, random);
    return m_lastDrawn = info;
}

CMonkeyTeamInfo CMonkeyTeamManager::GetMonkeyTeamInfoForCycle(int32_t cycle, const std::string& id) const
{
    const MonkeyTeamEvent* const event = cycle >= 0 && !id.empty() ? GetCurrentEvent(id) : nullptr;
    // The cycle's start goes in as the time, and FillCycle turns it back into the cycle number.
    return event ? GetMonkeyTeamInfo(event->GetCycleStart(cycle), id) : CMonkeyTeamInfo();
}

// Guest of Honour

const PreferredMonkeyEvent* CPreferredMonkeyManager::GetCurrentEvent(const std::string& id) const
{
    std::string wanted = id;
    // The skin type is asked first, and the plain type only if that gave no id. The rank is tested
    // after this choice.
    for (const char* const type : {PreferredMonkeyEvent::c_skinType, PreferredMonkeyEvent::c_type})
        if (wanted.empty())
            wanted = SpecialTimedEventHelper::GetActiveEventID(type);
    const auto* const event = CPWARSpecialEvents::Find<PreferredMonkeyEvent>(wanted);
    return IsOpenToPlayer(event) ? event : nullptr;
}

std::string CPreferredMonkeyManager::GetCurrentEventID() const
{
    const PreferredMonkeyEvent* const event = GetCurrentEvent();
    return event ? event->id : std::string();
}

CPreferredMonkeyInfo CPreferredMonkeyManager::GetPreferredMonkeyInfo(uint64_t time, const std::string& id) const
{
    CPreferredMonkeyInfo info;
    info.eventId = id.empty() ? GetCurrentEventID() : id;
    const auto* const event = CPWARSpecialEvents::Find<PreferredMonkeyEvent>(info.eventId);
    if (!FillCycle(info, event, time))
        return info;
    if (WasDrawnLast(info, m_lastDrawn))
        return m_lastDrawn;

    CopyTeamTerms(info, *event);
    info.buildingBonus = event->buildingBonus;
    info.isSkinEvent = event->type == PreferredMonkeyEvent::c_skinType;

    // One generator serves all draws: their order is part of the result.
    CRandomNumberGenerator random(event->GetSeed() + static_cast<uint32_t>(info.cycle));
    info.preferredTowers = DrawTowers(*event, random);
    const bool needsWater =
        std::ranges::any_of(info.preferredTowers, [this](const auto& tower) { return NeedsWater(tower.first); });
    info.mapName = DrawTrack(*event, needsWater, random);
    using enum PreferredMonkeyEvent::eAddBuilding;
    // Always takes no number from the generator. As this step comes last, the setting changes
    // neither the towers nor the track.
    if (event->addPreferredBuilding == Always || (event->addPreferredBuilding == Random && random.RandomBool()))
        info.buildingName = DrawBuilding(info.preferredTowers, random);
    return m_lastDrawn = info;
}

CPreferredMonkeyInfo CPreferredMonkeyManager::GetPreferredMonkeyInfoForCycle(int32_t cycle, const std::string& id) const
{
    const PreferredMonkeyEvent* const event = cycle >= 0 && !id.empty() ? GetCurrentEvent(id) : nullptr;
    return event ? GetPreferredMonkeyInfo(event->GetCycleStart(cycle), id) : CPreferredMonkeyInfo();
}

CPreferredMonkeyManager::TowerCounts CPreferredMonkeyManager::DrawTowers(const PreferredMonkeyEvent& event,
                                                                         CRandomNumberGenerator& random)
{
    std::vector<std::string> pool = event.towerPool;
    // Limited to the pool's size, since each round below takes one tower out of the pool.
    const int32_t count =
        std::min(*random.RandomElement(event.preferredMonkeyCounts), static_cast<int32_t>(pool.size()));
    TowerCounts towers;
    int32_t total = 0;
    for (int32_t toCome = count - 1; toCome >= 0; --toCome)
    {
        const auto pick = random.RandomElement(pool);
        // Keeps the minimum back for each tower still to come. With a total of 10, a minimum of 2,
        // a maximum of 6 and three towers, the first has room for 10 - 0 - 2 * 2 = 6. If it gets
        // 5, the second has room for 10 - 5 - 2 = 3.
        const int32_t room = event.maxTotalRequiredMonkeys - total - toCome * event.minIndividualRequiredMonkeys;
        const int32_t most = std::max(1, std::min(event.maxIndividualRequiredMonkeys, room));
        const int32_t least = std::min(event.minIndividualRequiredMonkeys, most);
        // Equal bounds are handled first, as the remainder would otherwise divide by zero. With 2
        // and 6 the result lies between 2 and 5.
        const int32_t required =
            least == most ? least : least + static_cast<int32_t>(random.Next() % static_cast<uint32_t>(most - least));
        towers[*pick] = required;
        total += required;
        // Last, because erasing invalidates the iterator that was read above.
        pool.erase(pick);
    }
    return towers;
}

// Takes the candidates by value, so it can strike out towers without a building and draw again
// while the caller's list stays whole. The name is empty when no tower has one.
std::string CPreferredMonkeyManager::DrawBuilding(TowerCounts candidates, CRandomNumberGenerator& random) const
{
    while (!candidates.empty())
    {
        const auto pick = random.RandomElement(candidates);
        if (const CSpecialtyInfo* const building = m_systems.specialtyFactory->GetInfoForRelatedTower(pick->first))
            return building->fileName;
        candidates.erase(pick);
    }
    return {};
}
