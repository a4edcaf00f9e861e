#include "Game/Managers/SpecialEvents/BossManager.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>

namespace
{

using BossEvent = CPWARSpecialEvents::BossEvent;

struct SBossKind
{
    uint32_t type;
    float health;
    CRGBA textColour;
};
constexpr SBossKind c_bossKinds[] = {{PLIMB_REVORIZEZU, 3000.0f, {170, 240, 22, 255}},
                                     {PLIMB_DEROVEVAVUDAZO, 2500.0f, {255, 105, 50, 255}},
                                     {PLIMB_ZEZADO, 2500.0f, {45, 215, 255, 255}},
                                     {PLIMB_ZEDIREVUVA, 1800.0f, {255, 227, 118, 255}}};

SBossKind GetBossKind(uint32_t type, const char* asker)
{
    const auto* const kind = std::ranges::find(c_bossKinds, type, &SBossKind::type);
    if (kind != std::end(c_bossKinds))
        return *kind;
    QZLog("Invalid boss type passed to %s", asker);
    return {type, 1000.0f, c_White};
}

bool IsBossEventThere(const BossEvent* event)
{
    return QZAssert(event, "Boss event no longer exists!");
}

template <class Entry> Entry GetEntryOfAttack(const std::vector<Entry>& list, int32_t attackIndex, bool wraps)
{
    if (list.empty())
        return {};
    const auto index = static_cast<uint32_t>(attackIndex);
    return list[wraps ? index % list.size() : std::min<size_t>(index, list.size() - 1)];
}

CBossManager::BossAttackData ReadBossAttack(const JsonValue& value)
{
    CBossManager::BossAttackData attack;
    const JSON_PropertyReader reader{.baseObject = value.get_ptr<const JsonObject*>()};
    reader.TryGetValue(attack.bossHealth, "bossHealth");
    reader.TryGetValue(attack.bossLevel, "bossLevel");
    if (JsonObject rules; reader.TryGetValue(rules, "additionalRules"))
        attack.additionalRules.Set(rules);
    if (std::string difficulty; reader.TryGetValue(difficulty, "difficultyStr"))
        ParseDifficultyName(difficulty, attack.difficulty);
    return attack;
}

} // namespace

void CBossManager::SetupSKUData()
{
    m_setUp = true;
    for (const auto& [selectors, key] : {std::pair(&m_mapSelectors, "mapSelectors"),
                                         {&m_attackSelectors, "attackSelectors"},
                                         {&m_rewardSelectors, "rewardSelectors"}})
    {
        selectors->values = SpecialTimedEventHelper::GetSettings({"bossData", key});
        m_setUp &= !selectors->values.Get().empty();
    }
    if (!m_setUp)
        QZLog("BOSS MANAGER : One of the selectors is empty... events aint gonna work!!!");
}

void CBossManager::Update()
{
    CPlayerProfileV1& profile = *m_systems.profile;
    if (profile.Rank < c_unlockRank)
    {
        ClearEvent();
        return;
    }
    const std::string activeId = SpecialTimedEventHelper::GetActiveEventID(BossEvent::c_type);
    if (activeId != profile.Bosses.EventID)
    {
        m_eventApplied = false;
        if (!SpecialTimedEventHelper::IsProgressOutdated(profile.Bosses.EventID))
            return;
        profile.ResetBossEvent();
        profile.Bosses.EventID = activeId;
        profile.Save(m_systems.fileIO);
    }
    // A profile from the cloud may stand at another event or attack than the one that it replaced.
    if (activeId.empty() || activeId != m_currentEventId || profile.Bosses.BossIndex != m_attackIndex)
        m_eventApplied = false;
    if (m_setUp && !m_eventApplied)
        SetEvent(activeId);

    const uint64_t windowEnd = static_cast<uint64_t>(profile.Bosses.StartTime) + m_cooldownMs;
    if (m_eventApplied && profile.Bosses.SeenTime != 0 && SpecialTimedEventHelper::GetNow() > windowEnd)
    {
        AdvanceAttack();
        profile.Save(m_systems.fileIO);
    }
}

void CBossManager::SetEvent(const std::string& id)
{
    const auto* const event = CPWARSpecialEvents::Find<BossEvent>(id);
    if (!event || event->bossesActive.empty())
        return;
    m_currentEventId = id;
    m_eventApplied = true;
    m_attackIndex = m_systems.profile->Bosses.BossIndex;
    LoadEventData(*event);
    SetupCurrentAttack(*event);
}

void CBossManager::ClearEvent()
{
    m_currentEventId.clear();
    m_eventApplied = false;
    m_attackIndex = 0;
    m_mapName.clear();
    m_currentAttack = {};
}

void CBossManager::LoadEventData(const BossEvent& event)
{
    m_attackMaps.clear();
    for (const JsonValue& map : m_mapSelectors.Find(event.mapSelection))
        if (map.is_string())
            m_attackMaps.push_back(map.get<std::string>());
    m_attackData.clear();
    for (const std::string& key : event.attackData)
        m_attackData.push_back(ReadBossAttack(m_attackSelectors.Find(key)));
    m_attackRewards.clear();
    for (const std::string& key : event.rewardsData)
        m_attackRewards.push_back(m_rewardSelectors.GetReward(key, m_systems));
    m_wrapAttacks = event.wrapAttackData;
    m_wrapRewards = event.wrapRewardsData;
}

void CBossManager::SetupCurrentAttack(const BossEvent& event)
{
    m_mapName = GetMapNameForAttackIndex(m_attackIndex);
    m_bossName = event.GetBossName(static_cast<uint32_t>(m_attackIndex));
    m_bossType = m_systems.plimbFactory->GetTypeByName(m_bossName);
    m_currentAttack = GetAttackDataForEventAttackIndex(m_attackIndex);
    if (!(m_currentAttack.bossHealth > 0.0f))
        m_currentAttack.bossHealth = GetDefaultHealthForBossType(m_bossType);
    m_cooldownMs = event.timeAvailableInSecs == 0 ? c_usualWindowMs : event.timeAvailableInSecs * 1000;
    m_singleBoss = event.bossesActive.size() == 1;
}

void CBossManager::AdvanceAttack()
{
    SPlayerState::SBosses& progress = m_systems.profile->Bosses;
    progress.BossIndex = ++m_attackIndex;
    progress.BossAttempt = 0;
    progress.SeenTime = 0;
    if (const BossEvent* const event = GetCurrentEvent())
        SetupCurrentAttack(*event);
    m_systems.eventManager->SendEvent(CBossUpdatedEvent());
}

void CBossManager::CompleteAttack()
{
    CPlayerProfileV1& profile = *m_systems.profile;
    GetEntryOfAttack(m_attackRewards, m_attackIndex, m_wrapRewards).Grant(profile, m_systems);
    const uint64_t windowEnd = static_cast<uint64_t>(profile.Bosses.StartTime) + m_cooldownMs;
    if (windowEnd > SpecialTimedEventHelper::GetNow())
        profile.Bosses.StartTime = static_cast<int64_t>(windowEnd);
    AdvanceAttack();
    profile.Save(m_systems.fileIO);
}

const BossEvent* CBossManager::GetCurrentEvent() const
{
    return CPWARSpecialEvents::Find<BossEvent>(m_currentEventId);
}

uint64_t CBossManager::GetTimeIntoCurrentEvent() const
{
    const BossEvent* const event = GetCurrentEvent();
    return IsBossEventThere(event) ? (SpecialTimedEventHelper::GetNow() - event->start) / 1000 : 0;
}

bool CBossManager::IsAttackOnCooldown() const
{
    return SpecialTimedEventHelper::GetNow() < static_cast<uint64_t>(m_systems.profile->Bosses.StartTime);
}

std::string CBossManager::GetAttackTimeText() const
{
    const auto start = static_cast<uint64_t>(m_systems.profile->Bosses.StartTime);
    const uint64_t windowEnd = IsAttackOnCooldown() ? start : start + m_cooldownMs;
    const uint64_t now = SpecialTimedEventHelper::GetNow();
    int64_t seconds = SpecialTimedEventHelper::GetTimeLeftInEventSeconds(GetCurrentEvent());
    if (windowEnd >= now) // an attack that was not opened yet has the whole event
        seconds = std::min(seconds, static_cast<int64_t>((windowEnd - now) / 1000));

    CLoc& loc = *m_systems.loc;
    const int64_t minutes = seconds / 60;
    if (minutes == 0)
        return loc.GetText("LOC_BOSS_LASTCHANCE");
    const std::string time = minutes < 60
                                 ? StringHelper::Format(loc.GetText("LOC_DURATIONFORMATSHORT_Minutes"), minutes)
                                 : loc.FormatTimeSpan(seconds);
    return StringHelper::Format(loc.GetText("LOC_BOSS_ATTACK_TIME_REMAINING"), time);
}

std::string CBossManager::GetMapNameForAttackIndex(int32_t index) const
{
    if (!QZAssert(!m_attackMaps.empty(), "GetMapNameForAttackIndex : NO map data found!"))
        return "monkey_lane";
    return GetEntryOfAttack(m_attackMaps, index, true);
}

CBossManager::BossAttackData CBossManager::GetAttackDataForEventAttackIndex(int32_t index) const
{
    return IsBossEventThere(GetCurrentEvent()) ? GetEntryOfAttack(m_attackData, index, m_wrapAttacks)
                                               : BossAttackData();
}

CGameRewardData CBossManager::GetRewardDataForEventAttackIndex(int32_t index) const
{
    return IsBossEventThere(GetCurrentEvent()) ? GetEntryOfAttack(m_attackRewards, index, m_wrapRewards)
                                               : CGameRewardData();
}

// What CompleteAttack paid, with or without the event.
CGameRewardData CBossManager::GetRewardDataForJustCompletedEvent() const
{
    if (!QZAssert(m_attackIndex != 0, "Reward data requested for attack that hasnt been completed"))
        return {};
    return GetEntryOfAttack(m_attackRewards, m_attackIndex - 1, m_wrapRewards);
}

float CBossManager::GetDefaultHealthForBossType(uint32_t type)
{
    return GetBossKind(type, "GetDefaultHealthForBossType").health;
}

CRGBA CBossManager::GetTextColourForBossType(uint32_t type)
{
    return GetBossKind(type, "GetTextColourForBossType").textColour;
}

CRGBA CBossManager::GetDefaultTextColour()
{
    return c_bossKinds[0].textColour;
}
