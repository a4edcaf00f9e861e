#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Networking/PrivateGameInterface.h"
#include "Framework/Networking/Realtime/LegacyNetworkQueue.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"
#include "Game/Screens/Generic/Menu/Store/ShopOffers.h"

#include <algorithm>
#include <utility>

// Both machines play the whole game. The host says when rounds start and with which random numbers, and counts the
// lives; each side tells the other what its own player did. From one round to the next:
//
//     guest   NET_ROUND_COMPLETE 5 ->        <- NET_LIVES, NET_ROUND_COMPLETE 5   host
//             NET_REQUEST_START_ROUND ->        starts round 6, as he may do unasked
//             starts round 6                 <- NET_HOST_STARTING_ROUND
//
// Nothing that the partner says is trusted further than that it does no harm here.

namespace
{

constexpr unsigned int c_textPartnersSide = 257;
constexpr CRGBA c_partnersSideColour = {233, 0, 0, 0}; // unseen until an overlay fades it in
constexpr unsigned int c_textPartnerLeft = 248;

// No game comes near it, and what is added to it overflows nothing.
constexpr int32_t c_largestAmount = 1'000'000'000;

// Within this game time the guest has heard a count of lives, and the host what the guest said before that. At the
// highest speed it passes in two and a half seconds.
constexpr double c_longestExchange = 10.0;

template <class Number> Number LimitAmount(Number amount)
{
    return std::clamp<Number>(amount, 0, c_largestAmount);
}

// What he has collected from them is in his last count, and nothing tells how much that was.
void EmptyPartnersBanks(const CTowerManager& towers)
{
    for (const CBaseTower* const tower : towers.GetObjects())
    {
        for (const auto& slot : tower->WeaponSlots)
        {
            if (CWeapon* const weapon = slot->GetWeapon(); weapon && !tower->IsLocal())
                weapon->HeldMoney = 0;
        }
    }
}

} // namespace

void CGameScreen::CreateCoopHalfShade()
{
    const SPlayArea& area = m_map->GetPlayArea();
    const float toPartner = area.GetWidth() * (m_packet.coopSide == 0 ? 0.25f : -0.25f);
    m_coopHalfShade = std::make_unique<CColouredQuad>(area.GetCentre().x + toPartner, area.GetCentre().y,
                                                      area.GetWidth() * 0.5f, area.GetHeight());
    m_coopHalfShade->SetColour(c_partnersSideColour);
    m_coopHalfText = std::make_unique<CTextObject>(
        fontManager ? fontManager->GetFont("oetztype_30_black_stroke") : nullptr, loc->GetText(c_textPartnersSide));
    m_coopHalfText->SetColour(c_partnersSideColour);
    m_coopHalfText->ScaleToFitWidth(m_coopHalfShade->GetWidth() * 0.9f, 0.5f);
    m_coopHalfShade->AddChild(m_coopHalfText.get());
}

// Rounds

bool CGameScreen::IsBeforeFirstRound() const
{
    return !m_gameSystems->roundManager->GetCurrentRound();
}

// Until the first round begins, the game's record holds that round's number, which nobody can have finished.
bool CGameScreen::IsPartnerBehind() const
{
    return m_packet.coop && m_partnerRoundComplete < (IsBeforeFirstRound() ? 0 : m_gameProfile->CurrentRound);
}

void CGameScreen::AskHostForRound()
{
    SRequestStartRound request;
    request.Round = GetRound();
    SendNetworkEvent(request, networkQueue);
    if (CGameHudScreen_Base* const hud = GetHud())
        hud->ShowWaitingForPartner(true);
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_REQUEST_START_ROUND>&)
{
    if (!IsGuest() && !m_gameLost)
        RequestStartRound(IsPartnerBehind() || m_gameSystems->roundManager->running);
}

void CGameScreen::AnnounceRoundStart()
{
    SHostStartingARound start;
    start.RandomSeed = m_gameSystems->roundFactory->GetRawSeed();
    start.TowerSeed = DrawTowerSeed();
    start.GameTime = m_gameProfile->TimePlayed;
    SendNetworkEvent(start, networkQueue);
    SeedAllTowers(start.TowerSeed);
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_HOST_STARTING_ROUND>& event)
{
    CRoundManager& rounds = *m_gameSystems->roundManager;
    const bool busy = rounds.running || !m_gameSystems->plimbManager->GetObjects().empty();
    if (!IsGuest() || IsPartnerBehind() || busy || IsSandbox() || m_gameLost)
        return;
    const auto& start = event.Get<SHostStartingARound>();
    m_gameProfile->TimePlayed = LimitAmount(start.GameTime) + 0.5 * GetAverageLatency();
    if (IsBeforeFirstRound())
        m_gameSystems->roundFactory->SetRandomSeed(start.RandomSeed);
    rounds.StartRound(GetRound() + 1);
    SeedAllTowers(start.TowerSeed);
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_ROUND_COMPLETE>& event)
{
    if (m_partnerRoundComplete >= 0) // else it is a round of the game before a restart
        m_partnerRoundComplete = std::max(m_partnerRoundComplete, event.Get<SOpponentRoundComplete>().Round);
    if (CGameHudScreen_Base* const hud = m_coopPartnerReady ? GetHud() : nullptr)
        hud->ShowWaitingForPartner(IsPartnerBehind());
}

// Speed

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_REQUEST_FAST_FORWARD>& event)
{
    if (!IsGuest() && event.Get<SRequestFastForward>().On != (m_gameSpeed > c_fastAbove))
        ToggleFastForward();
}

void CGameScreen::SendFastForward(bool on, bool remember)
{
    SFastForward speed;
    speed.On = on;
    speed.SetToggle = remember;
    SendNetworkEvent(speed, networkQueue);
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_FAST_FORWARD>& event)
{
    const auto& speed = event.Get<SFastForward>();
    if (speed.SetToggle)
        m_fastForwardRemembered = speed.On;
    SetFastForward(speed.On, false);
}

// Lives and cash

void CGameScreen::SendLives()
{
    SOpponentSyncRetrieved lives;
    lives.Lives = m_gameProfile->Health;
    SendNetworkEvent(lives, networkQueue);
    NoteGuestsLives(lives.Lives);
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_LIVES>& event)
{
    // Until the partner has restarted too, his Plimbs go on escaping from the game that was lost.
    if (IsSandbox() || !m_coopPartnerReady)
        return;
    const int32_t lives = LimitAmount(event.Get<SOpponentSyncRetrieved>().Lives);
    if (IsGuest())
        TakeHostsLives(lives);
    else if (!IsOrderTooMany())
        AddGuestsGain(lives);
}

// The host's part. A count holds for the guest until the next has reached him.
void CGameScreen::NoteGuestsLives(int32_t lives)
{
    ForgetOldCounts();
    m_livesTold.guests.push_back({m_gameProfile->TimePlayed, lives});
}

void CGameScreen::ForgetOldCounts()
{
    auto& counts = m_livesTold.guests;
    while (counts.size() > 1 && counts[1].gameTime < m_gameProfile->TimePlayed - c_longestExchange)
        counts.pop_front();
}

// The guest sends his count whenever he has gained some lives, and may not know yet what happened here meanwhile. What
// he buys is told exactly, since nothing else is so much; what he finds, from the latest count that allows it.
int32_t CGameScreen::FindGuestsGain(int32_t lives) const
{
    constexpr int32_t c_purchase = c_LivesOnOffer;
    int32_t gain = 0;
    for (const auto& before : m_livesTold.guests)
    {
        const int32_t difference = lives - before.lives;
        if (difference == c_purchase)
            return c_purchase;
        if (difference > 0)
            gain = std::min(difference, c_purchase);
    }
    return gain;
}

void CGameScreen::AddGuestsGain(int32_t lives)
{
    ForgetOldCounts(); // a find could look like a purchase since one of them
    const auto gain = static_cast<uint32_t>(FindGuestsGain(lives));
    NoteGuestsLives(lives);
    HandleEvent(CGiveLivesEvent(gain)); // which answers with the true count
}

// The guest's part.
void CGameScreen::TakeHostsLives(int32_t lives)
{
    if (lives > std::exchange(m_livesTold.hosts, lives) && m_livesTold.unansweredPurchases > 0)
        --m_livesTold.unansweredPurchases;
    m_gameProfile->Health = lives;
    if (lives > 0 || m_gameLost)
        return;
    PayBackUnansweredPurchases();
    RecordTrackBest(std::max(GetRound() - 1, 0));
    eventManager->SendEvent(CLostGameEvent(LOSS_NO_LIVES));
}

// The last heart went before the host heard of them.
void CGameScreen::PayBackUnansweredPurchases()
{
    const uint32_t purchases = std::exchange(m_livesTold.unansweredPurchases, 0);
    if (purchases == 0)
        return;
    m_playerProfile->ZoderiVerur += purchases * GetLivesOffer(*this).price;
    SavePlayerProfile();
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_GAVE_MONEY>& event)
{
    if (!m_gameLost)
        m_gameProfile->AddMoney(LimitAmount(event.Get<SAllyGaveMoney>().Amount));
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_MONEY_UPDATE>& event)
{
    m_gameProfile->m_partner.m_allyMoney = static_cast<float>(LimitAmount(event.Get<SAllySentMoneyUpdate>().Amount));
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_FREEPLAY_DECISION>& event)
{
    m_gameProfile->m_partner.m_allyFreeplayDecision = event.Get<SAllyFreeplayDecision>().Decision;
}

// The tick

void CGameScreen::HandleEvent(const CMoneyUpdatedEvent&)
{
    m_coopMoneyDirty = true;
}

void CGameScreen::CountDownToNetTick()
{
    if (!m_packet.coop)
        return;
    m_netTickTimer -= c_timeStep;
    if (m_netTickTimer > 0.0f)
        return;
    m_netTickTimer = c_netTickSeconds;
    m_partnerOrders = std::max(m_partnerOrders - 1, 0);
    SendNetTick();
}

void CGameScreen::SendNetTick()
{
    SGameNetTick tick;
    tick.Cash = m_gameProfile->Money;
    m_gameSystems->towerManager->CollectTargetPointChanges(tick);
    m_gameSystems->aircraftManager->CollectTargetPointChanges(tick);
    if (std::exchange(m_coopMoneyDirty, false) || !tick.TowerTargets.empty() || !tick.AircraftTargets.empty())
        SendNetworkEvent(tick, networkQueue);
}

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_TICK>& event)
{
    const auto& tick = event.Get<SGameNetTick>();
    SAllySentMoneyUpdate cash;
    cash.Amount = LimitAmount(tick.Cash);
    eventManager->SendEvent(CGameNetworkEvent<NET_MONEY_UPDATE>(cash));
    for (const SNetTickEntry& target : tick.TowerTargets)
        AimTower(target);
    for (const SNetTickEntry& target : tick.AircraftTargets)
        SteerAircraft(target);
}

// The partner comes and goes

// He says so in every frame until he hears the same.
void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_LOADED>&)
{
    if (std::exchange(m_coopPartnerReady, true))
        return;
    m_partnerRoundComplete = 0;
    m_coopMoneyDirty = true; // the first tick came before his game was there
}

void CGameScreen::WatchConnection()
{
    if (m_packet.coop && !(networkQueue && networkQueue->IsConnected()))
        HandlePartnerConnectionLost();
}

void CGameScreen::HandlePartnerConnectionLost()
{
    eventManager->SendEvent(CDisconnectGameEvent(loc->GetText(c_textPartnerLeft)));
    if (CPrivateGameInterface* const privateGame = GetPrivateGameInterface(*this, m_packet.privateGameInterfaceIndex))
        privateGame->Cancel();
}

void CGameScreen::HandleEvent(const CDisconnectGameEvent& event)
{
    m_popUpQueue.Drop(POPUP_KIND_COOP_WELCOME);
    m_popUpQueue.Push(event);
    m_packet.coop = false;
    NetworkEventsEnabled = false; // it would all wait for the next partner
    PartnerObservers::UnsubscribeAll();
    m_gameProfile->m_partner.m_allyFreeplayDecision = DECISION_NO;
}

void CGameScreen::ContinueWithoutPartner()
{
    EmptyPartnersBanks(*m_gameSystems->towerManager); // while it is known whose they are
    m_packet.coop = false;
    m_gameProfile->m_coopRole = m_packet.coopSide = 0;
    TakeOverAllTowers();
    m_gameProfile->AddMoney(std::exchange(m_gameProfile->m_partner.m_allyMoney, 0.0f));
    ReapplySkins();
}
