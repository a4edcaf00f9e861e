// What a round that is left gives back, and what it leaves.

#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/ProfileLists.h"

#include <algorithm>
#include <utility>

void CPlayerProfileV1::MarkRoundStart()
{
    m_roundStart = {*this, m_systems->dailyQuestManager->GetQuestsOfRounds(), {}};
}

void CPlayerProfileV1::KeepRound()
{
    m_roundStart.reset();
    m_openHunt.reset();
}

void CPlayerProfileV1::TakeBackRound()
{
    if (!m_roundStart)
        return;
    m_systems->dailyQuestManager->SaveQuestsToProfile();
    UndoRound();
    KeepRound();
    m_systems->dailyQuestManager->PopulateQuestsFromProfile();
}

void CPlayerProfileV1::UndoRound()
{
    if (!m_roundStart)
        return;
    static_cast<SPlayedProgress&>(*this) = m_roundStart->progress;
    for (const SQuestProgress& quest : m_roundStart->quests)
    {
        if (SQuestProgress* const now = FindQuestProgress(quest.Name); now && now->Day == quest.Day)
            *now = quest;
    }
    for (const auto& [type, count] : m_roundStart->takenTowers)
        AddTowerToInventory(type, count);
    if (m_openHunt)
    {
        PlimbHunt = m_openHunt->before;
        ZoderiVerur -= std::min(ZoderiVerur, m_openHunt->money);
    }
}

void CPlayerProfileV1::KeepLevels()
{
    if (m_roundStart)
        m_roundStart->progress = *this;
}

bool CPlayerProfileV1::TakeTowerFromInventory(uint64_t towerType)
{
    const bool taken = ProfileLists::TakeOne(TowerInventory, towerType);
    if (taken && m_roundStart)
        ++m_roundStart->takenTowers[towerType];
    return taken;
}

// The next hunt is on the next track, after a while, however this one ends.
void CPlayerProfileV1::BeginPlimbHunt(int64_t nextStartTime)
{
    m_openHunt = {PlimbHunt};
    PlimbHunt.StartTime = nextStartTime;
    ++PlimbHunt.Index;
}

void CPlayerProfileV1::EarnHuntMoney(uint32_t amount)
{
    const uint64_t before = ZoderiVerur;
    EarnZoderiVerur(amount, true);
    if (m_openHunt)
        m_openHunt->money += ZoderiVerur - before;
}
