#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Analytics/AnalyticsManager.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"

namespace
{

constexpr int32_t c_roundCashBase = 99; // a round pays this and its number

constexpr struct
{
    int32_t round;
    eTip tip;
} c_roundTips[] = {{17, TIP_ROUND_17}, {20, TIP_ROUND_20}, {24, TIP_ROUND_24}, {28, TIP_ROUND_28},
                   {40, TIP_ROUND_40}, {46, TIP_ROUND_46}, {85, TIP_ROUND_85}};

// The further path goes on to its end, then the other as far as it may.
void UpgradeForFree(CTowerManager& towers, CBaseTower& tower)
{
    const int32_t a = tower.UpgradePathA;
    const int32_t b = tower.UpgradePathB;
    const bool pathA = a == c_maxUpgradeLevel || b == c_maxUpgradeLevel ? a < b : a >= b;
    const int32_t level = pathA ? a : b;
    if (level < c_maxUpgradeLevel && STowerInfo::CanCombineLevels(level + 1, pathA ? b : a))
        towers.UpgradeTower(&tower, pathA ? UPGRADE_PATH_A : UPGRADE_PATH_B, false);
}

} // namespace

bool CGameScreen::WaitsForPlayer() const
{
    return m_packet.coop || IsSandbox() || !m_playerProfile->AutoRoundOn;
}

bool CGameScreen::IsStandardGame() const
{
    return m_packet.mode == eGameMode::Standard && m_packet.gameType == eGameType::Standard;
}

void CGameScreen::HandleEvent(const CRoundStartedEvent& event)
{
    if (m_packet.coop && !IsGuest())
        SetFastForward(m_fastForwardRemembered, true);
    else if (m_fastForwardRemembered && WaitsForPlayer())
        SetFastForward(true, false);
    m_fireworks = false;

    m_gameProfile->CurrentRound = GetRound() - 1; // a resumed game plays this round again
    SaveGame();
    m_gameSystems->roundManager->ApplyRoundBonuses(static_cast<uint32_t>(GetRound()));
    m_gameProfile->CurrentRound = GetRound();

    CAnalyticsManager::GetInstance().SetCustomValue("Game Round", std::to_string(GetRound()));
    RestartLifeDrain();
    if (IsStandardGame())
        SendRoundTips(event.round);
    else if (GetOdyssey() && event.round == 1 && GetOdyssey()->IsOnFirstMap())
        eventManager->SendEvent(CTipPopupEvent(TIP_ODYSSEY));
    if (!m_packet.plimbvasionEventId.empty())
        NotePlimbvasionAttempt();
}

void CGameScreen::SendRoundTips(int32_t round)
{
    for (const auto& [tipRound, tip] : c_roundTips)
    {
        if (tipRound == round)
            eventManager->SendEvent(CTipPopupEvent(tip));
    }
    if (round == m_gameRules->targetRound + 1)
        eventManager->SendEvent(CTipPopupEvent(TIP_FREEPLAY));
}

void CGameScreen::HandleEvent(const CRoundEndedEvent& event)
{
    if (m_gameLost)
        return;
    const bool endless = m_packet.mode == eGameMode::Zerezividi;
    PostModeRoundStat();
    RecordTrackBest(GetRound());
    if (!endless && WaitsForPlayer())
        SetFastForward(false, false);

    ApplyTowerRules(event.round);
    AddFarmLives();
    m_gameSystems->towerManager->DistributeRoundXP(static_cast<uint32_t>(event.round),
                                                   static_cast<float>(m_gameSystems->roundManager->GetRoundTotalRBE()));
    if (m_gameRules->canEarnMoney && !endless)
        m_gameProfile->AddMoney(c_cashFactor *
                                (event.round + c_roundCashBase + static_cast<double>(m_gameRules->moneyPerRound)));
    m_gameSystems->towerFactory->CheckForUnlocks(m_playerProfile->Rank);
    if (IsStandardGame() && !m_gameRules->disableHints && m_playerProfile->ShowHints)
        m_popUpQueue.Push(CHintEvent(event.round));
    if (COdysseyManager* const odyssey = GetOdyssey())
    {
        odyssey->livesLeft = m_gameProfile->Health;
        odyssey->SaveProgress();
    }

    SOpponentRoundComplete complete;
    complete.Round = m_gameProfile->CurrentRound;
    SendNetworkEvent(complete, networkQueue);
}

// What some missions do to the towers after a round.
void CGameScreen::ApplyTowerRules(int32_t round)
{
    if (m_gameRules->towerLifespan != -1)
        AgeTowers();
    if (const int32_t period = m_gameRules->consumeMostExpensiveTowerRounds; period > 0 && round % period == 0)
        ConsumeMostExpensiveTower();
    if (m_gameRules->freeTowersSecondRound)
        m_gameSystems->roundManager->ApplyFreeTowerBonus(round);
    if (!m_gameRules->towersAutoUpgrade)
        return;
    CTowerManager& towers = *m_gameSystems->towerManager;
    for (CBaseTower* const tower : std::vector(towers.GetObjects())) // an upgrade may build others
    {
        if (!tower->IsAgent)
            UpgradeForFree(towers, *tower);
    }
}

void CGameScreen::AgeTowers()
{
    for (CBaseTower* const tower : m_gameSystems->towerManager->GetObjects())
    {
        if (static_cast<int32_t>(++tower->Age) < m_gameRules->towerLifespan)
            continue;
        AddSmokePuff(tower);
        tower->PayOut();
        tower->IsExpired = true;
    }
}

void CGameScreen::ConsumeMostExpensiveTower()
{
    CBaseTower* dearest = nullptr;
    for (CBaseTower* const tower : m_gameSystems->towerManager->GetObjects())
    {
        if (tower->Type != TOWER_WIZARD_LORD && !tower->IsBuiltByTower() &&
            (!dearest || tower->MoneySpent > dearest->MoneySpent))
            dearest = tower;
    }
    if (dearest)
    {
        AddSmokePuff(dearest);
        dearest->PayOut();
        dearest->IsExpired = true;
        return;
    }
    m_paused = true;
    eventManager->SendEvent(CLostGameEvent(LOSS_NO_TOWER_LEFT));
}

// The guest takes the host's count: it knows of no escapes, and would hand back the lives that they cost.
void CGameScreen::AddFarmLives()
{
    if (IsGuest())
        return;
    for (const CBaseTower* const tower : m_gameSystems->towerManager->GetObjects())
    {
        if (tower->Type == TOWER_BANANA_FARM && m_packet.difficulty != eGameDifficulty::Dorovedidi)
            m_gameProfile->Health += 1 + tower->UpgradePathA + tower->UpgradePathB;
    }
    SendLives();
}
