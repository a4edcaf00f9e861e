#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/ProfileEvents.h"

#include <memory>
#include <string>
#include <vector>

class CDailyQuest;
struct CGameSystemPointers;
struct SQuestProgress;

// Owns all daily quests and keeps three of them on offer. A refresh replaces those whose days are over, each in its
// slot; one that is complete stays until its reward is claimed. Days are the machine's, in UTC. Which quests come
// follows from the day, the day on which the program started and the number of picks since. Every save of the profile
// takes their progress along. Main thread only.
class CDailyQuestManager : CObserver<CDailyQuestRefreshRequest>
{
public:
    static constexpr size_t c_slots = 3;

    explicit CDailyQuestManager(CGameSystemPointers& systems);
    ~CDailyQuestManager() override;

    // Reads the quests, up to the first fault of the file, and goes on with those that the profile names.
    void LoadQuestData();
    void PopulateQuestsFromProfile();
    // Does nothing until the quests were restored: it would wipe what the profile knows.
    void SaveQuestsToProfile();
    // Before the profile is replaced. The next refresh restores from the new one.
    void ClearActiveQuests();

    // Saves the profile.
    void RefreshQuests(bool restoreFromProfile);
    void ClaimQuestReward(CDailyQuest* quest);

    // For the length of a game that counts.
    void SubscribeInGame();
    void UnsubscribeInGame();
    // Where those stand that only playing advances.
    std::vector<SQuestProgress> GetQuestsOfRounds() const;

    std::string GetQuestDisplayName(const CDailyQuest* quest) const;
    std::string GetQuestDescription(const CDailyQuest* quest) const;
    std::string GetQuestTimeLeftText(const CDailyQuest* quest) const;

    const std::vector<std::unique_ptr<CDailyQuest>>& GetAllQuests() const { return m_quests; }
    // By slot. Fewer than three when the file has no more to offer.
    const std::vector<CDailyQuest*>& GetActiveQuests() const { return m_activeQuests; }

    bool newQuests = false;       // a refresh has changed the offer; cleared by whoever shows it
    bool progressUnsaved = false; // cleared by whoever saves the profile for it

private:
    void HandleEvent(const CDailyQuestRefreshRequest&) override { RefreshQuests(false); }

    // Both are true when they changed something.
    bool ExpireQuests();
    bool FillActiveQuests();
    CDailyQuest* ActivateForSlot(size_t slot);
    CDailyQuest* PickQuest(uint32_t hint); // null when none can be offered
    CDailyQuest* FindQuestToOffer(bool isLong, uint32_t hint) const;
    void Activate(CDailyQuest& quest);
    void Deactivate(CDailyQuest& quest);
    int32_t ClampToToday(const CDailyQuest& quest, int32_t day) const;
    void SaveProfile();

    CGameSystemPointers& m_systems;
    std::vector<std::unique_ptr<CDailyQuest>> m_quests; // in the file's order
    std::vector<CDailyQuest*> m_activeQuests;
    int32_t m_currentDay; // as of the last refresh
    uint32_t m_randomState;
    bool m_restored = false;
};
