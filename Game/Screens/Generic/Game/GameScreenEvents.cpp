/*
 * Turns what happens to Plimbs, and what the player picks up, into cash, XP and lives. Pops and
 * damage pay through AddPopCash, escapes cost lives through LoseLives, and LoseLives ends the game
 * when none are left. The boss and the golden Plimb are told from the rest by comparing the
 * event's Plimb with m_bossPlimb and m_goldenPlimb.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Math/Conversions.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Screens/Generic/Menu/Store/ShopOffers.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr double c_coopShare = 0.5;
constexpr int32_t c_lateRound = 70;
constexpr float c_lateXPPerPop = 0.3f;

} // namespace

// Pops

void CGameScreen::HandleEvent(const CPlimbPoppedEvent& event)
{
    if (m_gameLost)
        return;
    const CPlimb& plimb = *event.plimb;
    if (event.plimb == m_bossPlimb.Get())
    {
        PlayBossDeathSounds();
        ForgetBoss();
    }
    if (event.plimb == m_goldenPlimb.Get())
        RewardGoldenPlimb();
    if (!IsSandbox())
    {
        // A Plimb that is destroyed counts with its whole rbe, any other pop as 1. An rbe of 10
        // gives 10 XP up to round 69 and 3 XP from round 70.
        const uint32_t count = event.destroyed ? plimb.info->rbe : 1;
        PayForPop(plimb, count);
        if (m_playerProfile->AddXP(static_cast<float>(count) * (GetRound() < c_lateRound ? 1.0f : c_lateXPPerPop)))
            eventManager->SendEvent(CRankUpEvent(m_playerProfile->Rank));
        m_playerProfile->RecordPlimbPopped(plimb);
    }
    if (plimb.isBoss)
        BeginBossDefeat(plimb);
}

void CGameScreen::PayForPop(const CPlimb& plimb, uint32_t count)
{
    if (!plimb.earnsCash || !m_gameRules->canEarnMoney)
        return;
    if (m_isBossGame)
    {
        AddPopCash(GetBossGamePopCash());
        return;
    }
    // exchange stores the present round and returns the one before, so the rules are asked only
    // when the round has changed.
    if (std::exchange(m_roundOfCashFactor, GetRound()) != GetRound())
        m_roundCashFactor = m_gameRules->GetCashRoundModifier(GetRound());
    AddPopCash(c_cashFactor * m_roundCashFactor * count * plimb.cashPerPop);
}

void CGameScreen::AddPopCash(double cash)
{
    m_gameProfile->AddMoney(cash * m_gameRules->cashPerPopModifier * (m_packet.coop ? c_coopShare : 1.0));
}

void CGameScreen::HandleEvent(const CPlimbDamagedEvent& event)
{
    if (event.plimb->isBoss)
        AddPopCash(m_gameRules->bossDamageCash);
    if (event.plimb == m_goldenPlimb.Get())
        DamageGoldenPlimb(event.amount);
}

// Escapes

void CGameScreen::HandleEvent(const CPlimbEscapedEvent& event)
{
    CPlimb& plimb = *event.plimb;
    // Read before EndPlimbHunt clears m_goldenPlimb, since the lives lost below depend on it.
    const bool golden = event.plimb == m_goldenPlimb.Get();
    if (golden)
        EndPlimbHunt(false);
    else if (m_dummyTower && !plimb.IsVUVAClass() && !IsSandbox())
        m_dummyTower->OnPlimbEscaped(&plimb);

    const bool boss = event.plimb == m_bossPlimb.Get();
    if (boss)
        ForgetBoss();
    if (IsGuest() || IsSandbox()) // lives are the host's business
        return;
    // A boss takes all the lives there are. A golden Plimb, or one whose health is already gone,
    // takes none, but LoseLives is still called and sends the lives.
    if (boss)
        LoseLives(m_gameProfile->Health);
    else
        LoseLives(golden || plimb.health <= 0.0f ? 0 : static_cast<int32_t>(plimb.info->rbe));
}

void CGameScreen::LoseLives(int32_t lives)
{
    if (m_bossDefeated) // the fight is won, whatever gets away in the same step
        return;
    m_gameProfile->Health = std::max(m_gameProfile->Health - lives, 0);
    // m_gameLost is set by the handler of CLostGameEvent and keeps a further escape from sending
    // the loss again.
    if (m_gameProfile->Health == 0 && !m_gameLost)
    {
        if (COdysseyManager* const odyssey = GetOdyssey())
            odyssey->livesLeft = 0;
        // The present round was not survived, so a loss in round 12 counts as 11.
        RecordTrackBest(std::max(GetRound() - 1, 0));
        eventManager->SendEvent(CLostGameEvent(LOSS_NO_LIVES));
        if (m_isBossGame)
            EndBossGameLost();
    }
    SendLives();
}

// Pickups and banks

void CGameScreen::HandleEvent(const CGiveMoneyEvent& event)
{
    if (m_gameLost || !m_gameRules->canEarnMoney)
        return;
    const float cash = static_cast<float>(c_cashFactor * event.Amount);
    m_gameProfile->AddMoney(cash);
    eventManager->SendEvent(SCollectedCashEvent(ClampToUnsigned(cash), event.TowerType, event.CollectedFromWeapon));
}

void CGameScreen::HandleEvent(const CGiveLivesEvent& event)
{
    if (m_gameLost || IsSandbox() || m_packet.difficulty == eGameDifficulty::Dorovedidi)
        return;
    m_gameProfile->Health += static_cast<int32_t>(event.Amount);
    // The condition adds 1 or 0: only a guest's gift of exactly c_LivesOnOffer counts as a
    // purchase.
    m_livesTold.unansweredPurchases += IsGuest() && event.Amount == c_LivesOnOffer;
    SendLives();
}

void CGameScreen::HandleEvent(const CGiveZoderiVerurEvent& event)
{
    if (m_gameLost || IsSandbox())
        return;
    m_playerProfile->EarnHuntMoney(event.Amount);
    SavePlayerProfile();
}
