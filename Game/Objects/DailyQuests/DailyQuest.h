#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Objects/Profile/GameRewardData.h"

#include <string>

struct JSON_PropertyReader;

// A daily quest is a counter with a target. Each kind listens to one class of event and counts those that pass its
// filter; the manager (DailyQuestManager.h) says which quests are on offer. In "Challenges/DailyQuests.json"
//
//     {"_ID": "POP_SHY", "Type": "PopPlimb", "Target": 200, "TypeData": {"IsCamo": true}, "Reward": {"Tokens": 1}}
//
// is called LOC_DAILYQUEST_NAME_POP_SHY and describes itself by its filter, unless a "DescID" names a text.

struct SDailyQuestDefinition
{
    std::string identifier;
    int32_t target = 0;
    bool isLong = false;
    std::string descriptionKey;        // empty: the kind's own description
    bool descriptionUsesValue = false; // that text is formatted with the target
};

class CDailyQuest : public SDailyQuestDefinition
{
public:
    static constexpr int64_t c_secondsPerDay = 86400;

    explicit CDailyQuest(const SDailyQuestDefinition& definition) : SDailyQuestDefinition(definition) {}
    virtual ~CDailyQuest() = default;

    // A kind counts either whenever it is on offer, or only in games.
    virtual void Subscribe(CEventManager*) {}
    virtual void Unsubscribe(CEventManager*) {}
    virtual void SubscribeInGame(CEventManager*) {}
    virtual void UnsubscribeInGame(CEventManager*) {}
    virtual bool CountsOnlyInGames() const { return false; }

    // The reader looks at the quest's "TypeData".
    virtual void SetTypeDataFromJSON(const JSON_PropertyReader&) {}
    virtual std::string GetDescription() const = 0;
    virtual void OnActivated() {}

    CGameRewardData GetRewardData() const { return reward; }
    bool IsComplete() const { return progress >= target; }
    bool IsOwed() const { return IsComplete() && !rewardClaimed; }
    int32_t GetDuration() const { return isLong ? 5 : 1; }                                     // days
    int64_t GetExpiryTime() const { return (int64_t{day} + GetDuration()) * c_secondsPerDay; } // seconds since 1970

    CGameSystemPointers* systems = nullptr;
    CGameRewardData reward;
    bool needsSub = false; // offered only to a player who has the submerging tower

    bool active = false;
    bool rewardClaimed = false;
    int32_t progress = 0; // goes on past the target
    int32_t day = 0;      // since 1970, on which it was first offered

protected:
    void Count(uint64_t amount);

    // Pieces of descriptions.
    std::string GetText(const std::string& key) const;
    std::string GetTextOr(const std::string& key, const std::string& fallback) const;
    std::string GetTargetText() const;
    std::string GetTowerPlural(uint64_t towerType) const;
};

template <class Event> class CAnyTimeQuest : public CDailyQuest, protected CObserver<Event>
{
public:
    using CDailyQuest::CDailyQuest;
    void Subscribe(CEventManager* events) override { CObserver<Event>::Subscribe(events); }
    void Unsubscribe(CEventManager* events) override
    {
        if (this->IsSubscribed())
            CObserver<Event>::Unsubscribe(events);
    }
};

template <class Event> class CInGameQuest : public CDailyQuest, protected CObserver<Event>
{
public:
    using CDailyQuest::CDailyQuest;
    void SubscribeInGame(CEventManager* events) override { CObserver<Event>::Subscribe(events); }
    void UnsubscribeInGame(CEventManager* events) override
    {
        if (this->IsSubscribed())
            CObserver<Event>::Unsubscribe(events);
    }
    bool CountsOnlyInGames() const override { return true; }
};
