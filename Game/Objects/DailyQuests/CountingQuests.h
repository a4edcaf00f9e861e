#pragma once

#include "Game/Events/GameEvents.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Events/WeaponEvents.h"
#include "Game/Objects/DailyQuests/DailyQuest.h"
#include "Game/Objects/Profile/GameEnums.h"

#include <optional>

// The kinds of quest with a simple filter. A filter that is left out, or names nothing known, lets everything pass.

// Agents bought in their shop.
class CDailyQuestBuyAgents : public CAnyTimeQuest<CTowerPurchaseAgentEvent>
{
public:
    using CAnyTimeQuest::CAnyTimeQuest;
    void SetTypeDataFromJSON(const JSON_PropertyReader& reader) override;
    std::string GetDescription() const override;

private:
    void HandleEvent(const CTowerPurchaseAgentEvent& event) override;

    uint64_t m_towerType = 0;
};

class CDailyQuestCollectCash : public CInGameQuest<SCollectedCashEvent>
{
public:
    using CInGameQuest::CInGameQuest;
    void SetTypeDataFromJSON(const JSON_PropertyReader& reader) override;
    std::string GetDescription() const override;

private:
    void HandleEvent(const SCollectedCashEvent& event) override;

    uint64_t m_towerType = 0;
};

class CDailyQuestEarnItem : public CAnyTimeQuest<CZoderiVerurEarned>
{
public:
    using CAnyTimeQuest::CAnyTimeQuest;
    std::string GetDescription() const override;

private:
    void HandleEvent(const CZoderiVerurEarned& event) override { Count(event.amount); }
};

class CDailyQuestSpecialAbility : public CInGameQuest<SFiredSpecialAbilityEvent>
{
public:
    using CInGameQuest::CInGameQuest;
    void SetTypeDataFromJSON(const JSON_PropertyReader& reader) override;
    std::string GetDescription() const override;

private:
    void HandleEvent(const SFiredSpecialAbilityEvent& event) override;

    std::string m_abilityName;
    uint64_t m_weaponType = 0;
};

// Levels of specialty buildings bought.
class CDailyQuestSpecialtyBuilding : public CAnyTimeQuest<SSpecialityBuildingPurchasedEvent>
{
public:
    using CAnyTimeQuest::CAnyTimeQuest;
    // Never shown: such a quest brings a text of its own.
    std::string GetDescription() const override { return "TODO: SPECIALITY BUILDINGS"; }
    // Complete at once when nothing is left to buy.
    void OnActivated() override;

private:
    void HandleEvent(const SSpecialityBuildingPurchasedEvent&) override { Count(1); }
};

class CDailyQuestTrackCompleted : public CAnyTimeQuest<CTrackCompletedEvent>
{
public:
    using CAnyTimeQuest::CAnyTimeQuest;
    void SetTypeDataFromJSON(const JSON_PropertyReader& reader) override;
    std::string GetDescription() const override;

private:
    void HandleEvent(const CTrackCompletedEvent& event) override;

    std::optional<int32_t> m_mapDifficulty;
    std::optional<eGameDifficulty> m_gameDifficulty;
    std::optional<eGameType> m_gameType;
    bool m_andAbove = false; // of the game's difficulty
};
