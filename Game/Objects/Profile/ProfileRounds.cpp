// What a round that is left gives back, and what it leaves.

#include "Framework/Events/EventManager.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/ProfileLists.h"

#include <algorithm>
#include <utility>

// Makes it possible to take back a round that is left. MarkRoundStart copies the played progress
// and the quests, and towers taken later are noted beside them; KeepRound drops that mark, while
// TakeBackRound first restores from it. A plimb hunt has its own record of what was paid and what
// is still owed, because a won hunt stays won even if its round is undone. Saving also uses
// UndoRound, on a copy of the profile.
void CPlayerProfileV1::MarkRoundStart()
{
    m_roundStart = {*this, m_systems->dailyQuestManager->GetQuestsOfRounds(), {}};
}

void CPlayerProfileV1::KeepRound()
{
    // This must come before the resets, as it needs both the mark and the hunt. An unwon hunt
    // reports what it has paid so far; a won one is paid its remainder in the next line.
    CountHuntMoney();
    CountMoney(PayWonHunt());
    m_roundStart.reset();
    m_hunt.reset();
}

void CPlayerProfileV1::TakeBackRound()
{
    if (!m_roundStart)
        return;
    // The quests' current state has to be in the profile first, because UndoRound compares and
    // restores the records there. Once they are restored, the manager reads them back.
    m_systems->dailyQuestManager->SaveQuestsToProfile();
    const uint64_t money = UndoRound();
    // UndoRound has set an unwon hunt's paid money to 0 and removed a won one, so nothing is
    // reported or paid twice here.
    KeepRound();
    m_systems->dailyQuestManager->PopulateQuestsFromProfile();
    CountMoney(money); // by the quests as they are now
}

uint64_t CPlayerProfileV1::UndoRound()
{
    if (!m_roundStart)
        return 0;
    // Only the SPlayedProgress part is assigned; the rest of the profile keeps what happened
    // during the round.
    static_cast<SPlayedProgress&>(*this) = m_roundStart->progress;
    for (const SQuestProgress& quest : m_roundStart->quests)
    {
        // A quest that was removed, or now belongs to another day, is left as it is, so an old
        // record does not replace a newer quest.
        if (SQuestProgress* const now = FindQuestProgress(quest.Name); now && now->Day == quest.Day)
            *now = quest;
    }
    // The mark is not cleared here, so a second call would return these towers again.
    for (const auto& [type, count] : m_roundStart->takenTowers)
        AddTowerToInventory(type, count);
    if (m_hunt && !m_hunt->won)
    {
        PlimbHunt = m_hunt->before;
        // At most the present balance is taken: with 50 held and 80 paid, 50 go and 0 remains.
        ZoderiVerur -= std::min(ZoderiVerur, std::exchange(m_hunt->moneyPaid, 0));
    }
    return PayWonHunt();
}

void CPlayerProfileV1::KeepLevels()
{
    // Moves only the progress in the mark forward. Quests and taken towers still go back to the
    // start of the round.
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
void CPlayerProfileV1::BeginPlimbHunt(int64_t nextStartTime, uint32_t money, uint64_t agentType)
{
    // PlimbHunt is copied before the next lines advance it; UndoRound puts this copy back.
    m_hunt = {PlimbHunt, money, agentType};
    PlimbHunt.StartTime = nextStartTime;
    ++PlimbHunt.Index;
}

void CPlayerProfileV1::EarnHuntMoney(uint32_t amount)
{
    const uint64_t before = ZoderiVerur;
    EarnZoderiVerur(amount, !MayHuntBeginAgain());
    if (!m_hunt)
        return;
    // What was paid is measured by the growth of the balance, while what is left falls by the
    // amount asked for and stops at 0.
    m_hunt->moneyPaid += ZoderiVerur - before;
    m_hunt->moneyLeft -= std::min(m_hunt->moneyLeft, amount);
}

bool CPlayerProfileV1::MayHuntBeginAgain() const
{
    return m_roundStart && m_hunt && !m_hunt->won;
}

// Whoever adds up what is earned hears of a hunt's money once, when it is the player's for good.
void CPlayerProfileV1::CountHuntMoney()
{
    if (MayHuntBeginAgain())
        CountMoney(m_hunt->moneyPaid);
}

void CPlayerProfileV1::CountMoney(uint64_t earned)
{
    if (earned != 0)
        m_systems->eventManager->SendEvent(CZoderiVerurEarned(earned));
}

void CPlayerProfileV1::EarnHuntAgent(uint64_t towerType)
{
    AddTowerToInventory(towerType);
    // The agent has been handed over, and 0 keeps PayWonHunt from giving it a second time.
    if (m_hunt)
        m_hunt->agentLeft = 0;
}

void CPlayerProfileV1::EndPlimbHunt(bool won)
{
    // This must run before won is set, since a won hunt no longer passes MayHuntBeginAgain and its
    // paid money would go unreported.
    CountHuntMoney();
    if (m_hunt && won)
        m_hunt->won = true;
    else
        m_hunt.reset();
}

uint64_t CPlayerProfileV1::PayWonHunt()
{
    if (!m_hunt || !m_hunt->won)
        return 0;
    const uint64_t before = ZoderiVerur;
    EarnZoderiVerur(m_hunt->moneyLeft, false);
    if (m_hunt->agentLeft)
        AddTowerToInventory(m_hunt->agentLeft);
    // With the record gone, a second call pays nothing. The return value is the growth of the
    // balance, which the caller reports.
    m_hunt.reset();
    return ZoderiVerur - before;
}
