#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Graphics/Colour.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"

// The next attack has become the current one.
struct CBossUpdatedEvent : IEvent
{
};

// A Family Visit is a series of attacks. An attack's window opens when the player first looks at it; the next attack
// comes when that window has run out, whether it was won or not. The profile's Bosses holds where the player stands.
// The manager knows of the event only once a screen has called Update; SpecialTimedEventHelper::GetActiveEventID always
// does.
class CBossManager
{
public:
    static constexpr uint64_t c_unlockRank = 25;

    struct BossAttackData
    {
        float bossHealth = 0.0f; // 0: the boss's usual health
        eGameDifficulty difficulty = eGameDifficulty::Easy;
        int32_t bossLevel = 1;
        SharedJsonObject additionalRules;
    };

    explicit CBossManager(CGameSystemPointers& systems) : m_systems(systems) {}

    void SetupSKUData();
    void Update();
    void SetEvent(const std::string& id); // one without a known boss is left alone
    void ClearEvent();

    const std::string& GetCurrentEventID() const { return m_currentEventId; }
    const CPWARSpecialEvents::BossEvent* GetCurrentEvent() const;
    uint64_t GetTimeIntoCurrentEvent() const; // seconds
    bool IsEventApplied() const { return m_eventApplied; }
    bool IsSingleBoss() const { return m_singleBoss; }

    // The current attack.
    int32_t GetAttackIndex() const { return m_attackIndex; }
    const BossAttackData& GetCurrentAttack() const { return m_currentAttack; }
    const std::string& GetMapName() const { return m_mapName; }
    const std::string& GetBossName() const { return m_bossName; }
    uint32_t GetBossType() const { return m_bossType; }
    uint64_t GetCooldownMs() const { return m_cooldownMs; } // the length of its window
    bool IsAttackOnCooldown() const;
    std::string GetAttackTimeText() const;

    std::string GetMapNameForAttackIndex(int32_t index) const;
    BossAttackData GetAttackDataForEventAttackIndex(int32_t index) const;
    CGameRewardData GetRewardDataForEventAttackIndex(int32_t index) const;
    CGameRewardData GetRewardDataForCurrentEvent() const { return GetRewardDataForEventAttackIndex(m_attackIndex); }
    CGameRewardData GetRewardDataForJustCompletedEvent() const;

    // Pays the current attack and moves on, also when the event has left the list during the game.
    void CompleteAttack();

    static float GetDefaultHealthForBossType(uint32_t type);
    static CRGBA GetTextColourForBossType(uint32_t type);
    static CRGBA GetDefaultTextColour();

    bool abilitiesEnabled = true;    // the HUD offers the four abilities against the boss
    bool showDisplaysAtStart = true; // else they wait for the boss

private:
    static constexpr uint64_t c_usualWindowMs = 14'400'000;

    void LoadEventData(const CPWARSpecialEvents::BossEvent& event);
    void SetupCurrentAttack(const CPWARSpecialEvents::BossEvent& event);
    void AdvanceAttack();

    CGameSystemPointers& m_systems;
    SpecialTimedEventHelper::SSelectors m_mapSelectors{"Map", "boss event"};
    SpecialTimedEventHelper::SSelectors m_attackSelectors{"Attack", "boss event"};
    SpecialTimedEventHelper::SSelectors m_rewardSelectors{"Reward", "boss event"};
    bool m_setUp = false;

    std::string m_currentEventId;
    bool m_eventApplied = false;
    bool m_singleBoss = true;
    std::vector<std::string> m_attackMaps;
    std::vector<BossAttackData> m_attackData;
    std::vector<CGameRewardData> m_attackRewards;
    bool m_wrapAttacks = false; // past its end a list starts again; otherwise its last entry stays
    bool m_wrapRewards = false;

    int32_t m_attackIndex = 0;
    BossAttackData m_currentAttack;
    std::string m_mapName;
    std::string m_bossName;
    uint32_t m_bossType = PLIMB_TEST;
    uint64_t m_cooldownMs = c_usualWindowMs;
};
