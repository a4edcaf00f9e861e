#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Networking/PrivateGameInterface.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"

#include <utility>

// Both machines play the whole game. The host says when rounds start and with which random numbers, and counts the
// lives; each side tells the other what its own player did.

namespace
{

constexpr unsigned int c_textPartnersSide = 257;
constexpr CRGBA c_partnersSideColour = {233, 0, 0, 0}; // unseen until an overlay fades it in
constexpr int32_t c_decisionLeave = 2;

// Any number will do, since the partner is sent it.
uint32_t DrawTowerSeed()
{
    return static_cast<uint32_t>(g_GameTime.wallClock);
}

void SeedTower(CBaseTower& tower, uint32_t seed)
{
    tower.SetRandomSeed(seed);
    for (CBaseTower* const child : tower.ChildTowers)
        child->SetRandomSeed(seed);
}

// Also those that still wait for their moment; the guest's would wait for the host's answer for ever.
void TakeOverTowers(CTowerManager& towers)
{
    for (CBaseTower* const tower : towers.GetObjects())
        tower->OwnerId = 0;
    for (const CTowerManager::SPendingTower& pending : towers.PendingTowers)
        pending.Tower->OwnerId = 0;
}

} // namespace

CPrivateGameInterface* GetPrivateGameInterface(const IBasePointers& services, int32_t index)
{
    if (!services.privateGameInterfaces)
        return nullptr;
    const auto found = services.privateGameInterfaces->find(static_cast<uint32_t>(index));
    return found == services.privateGameInterfaces->end() ? nullptr : found->second;
}

std::string GetPlayerDisplayName(const IBasePointers& services)
{
    for (int32_t index = 0; index <= CPrivateGameInterface::c_kindInviteCode; ++index)
    {
        if (CPrivateGameInterface* const service = GetPrivateGameInterface(services, index);
            service && service->IsAvailable())
            return service->GetPlayerName();
    }
    return "PLAYER";
}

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

// What the partner is told

void CGameScreen::AskHostForRound()
{
    SRequestStartRound request;
    request.Round = GetRound();
    SendNetworkEvent(request, networkQueue);
    if (CGameHudScreen_Base* const hud = GetHud())
        hud->ShowWaitingForPartner(true);
}

void CGameScreen::AnnounceRoundStart()
{
    SHostStartingARound start;
    start.RandomSeed = m_gameSystems->roundFactory->GetRawSeed();
    start.TowerSeed = DrawTowerSeed();
    start.GameTime = m_gameProfile->TimePlayed;
    SendNetworkEvent(start, networkQueue);
    for (CBaseTower* const tower : m_gameSystems->towerManager->GetObjects())
        SeedTower(*tower, start.TowerSeed);
}

void CGameScreen::SendFastForward(bool on, bool remember)
{
    SFastForward speed;
    speed.On = on;
    speed.SetToggle = remember;
    SendNetworkEvent(speed, networkQueue);
}

void CGameScreen::SendLives()
{
    SOpponentSyncRetrieved lives;
    lives.Lives = m_gameProfile->Health;
    SendNetworkEvent(lives, networkQueue);
}

void CGameScreen::SendTowerUpgrade(CBaseTower* tower)
{
    SOpponentUpgradedATower upgraded;
    upgraded.TowerID = tower->UniqueId;
    upgraded.Levels = {static_cast<int16_t>(tower->UpgradePathA), static_cast<int16_t>(tower->UpgradePathB)};
    upgraded.RandSeed = m_packet.coop ? DrawTowerSeed() : static_cast<uint32_t>(EngineRand()); // alone, no clock counts
    SeedTower(*tower, upgraded.RandSeed);
    SendNetworkEvent(upgraded, networkQueue);
}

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

// The partner comes and goes

void CGameScreen::HandleEvent(const CGameNetworkEvent<NET_LOADED>&)
{
    m_coopPartnerReady = true;
    m_partnerRoundComplete = 0;
}

void CGameScreen::HandleEvent(const CDisconnectGameEvent& event)
{
    m_popUpQueue.Push(event);
    m_packet.coop = false;
    NetworkEventsEnabled = false; // it would all wait for the next partner
    m_gameProfile->m_partner.m_allyFreeplayDecision = c_decisionLeave;
}

void CGameScreen::ContinueWithoutPartner()
{
    m_packet.coop = false;
    m_packet.coopSide = 0;
    m_gameProfile->m_coopRole = 0;
    TakeOverTowers(*m_gameSystems->towerManager);
    TakeOverTowers(*m_gameSystems->aircraftManager);
    for (CTowerManager::SPendingTower& pending : m_gameSystems->towerManager->PendingTowers)
    {
        if (!pending.Tower->IsExpired)
            pending.StartTime = static_cast<float>(m_gameProfile->TimePlayed);
    }
    m_gameProfile->AddMoney(std::exchange(m_gameProfile->m_partner.m_allyMoney, 0.0f));
    ReapplySkins();
}
