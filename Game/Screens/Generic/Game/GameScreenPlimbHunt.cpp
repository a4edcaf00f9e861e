/*
 * Runs the hunt for the golden Plimb and the agent's flight to the HUD. PreparePlimbHunt sets it
 * up, ResetPlimbHunt arms the countdown, and CountDownToGoldenPlimb spawns the Plimb when the
 * round and the wait have come. The event handlers for damage, pops and escapes then call in here,
 * and a pop as well as an escape ends in EndPlimbHunt. Prizes are fired by dummy weapons;
 * CGiveAgentEvent starts the flight, which MoveAgent carries out step by step.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Abilities/BossParticles.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTypes.h"

#include <algorithm>

// Once in the game a golden Plimb comes the other way. It costs no lives, drops money as it is hit, and an agent when
// it pops.

namespace
{

constexpr int32_t c_noHuntType = 1;
constexpr int32_t c_noHuntRound = -1;
constexpr const char* c_huntSheet = "plimbhunt_sheet";

constexpr float c_dropsUntilPopped = 10.0f;
constexpr int32_t c_dropsAtPop = 5;

struct SHuntSegment
{
    float from;
    float to;
    float seconds;
};

// The agent waits, swells, and shrinks on its way to the HUD.
constexpr SHuntSegment c_agentFlight[] = {{0.0f, 0.0f, 1.0f}, {0.0f, 1.0f, 1.0f}};
// Both tables last 2 seconds in all, and have to agree because MoveAgent watches only the flight.
// The swelling ends after 0.7 + 0.3 = 1 second, just as the agent sets off.
constexpr SHuntSegment c_agentScale[] = {
    {1.0f, 1.0f, 0.7f}, {1.0f, 1.6f, 0.3f}, {1.6f, 1.0f, 0.6f}, {1.0f, 0.7f, 0.3f}, {0.7f, 0.5f, 0.1f}};
constexpr float c_agentIconScale = 0.8f;
constexpr float c_agentGoalAboveEdge = 50.0f;

template <size_t N> int32_t CreatePausedTransition(CTransitions& list, const SHuntSegment (&segments)[N])
{
    const int transition = list.CreateTransition();
    for (const auto& [from, to, seconds] : segments)
        list.AddSegment(transition, from, to, seconds, from == to ? TRANSITION_LINEAR : TRANSITION_QUAD_IN_OUT);
    // The handler of CGiveAgentEvent starts it; until then it must not run.
    list.PauseTransition(transition);
    return transition;
}

} // namespace

void CGameScreen::PreparePlimbHunt()
{
    if (m_packet.plimbHuntType == c_noHuntType)
        return;
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, c_huntSheet);
    m_agentFlightTransition = CreatePausedTransition(*transitions, c_agentFlight);
    m_agentScaleTransition = CreatePausedTransition(*transitions, c_agentScale);
    m_goldenPlimbEnabled = true;
}

void CGameScreen::ResetPlimbHunt()
{
    if (m_goldenPlimbEnabled && m_goldenPlimbDone) // a restart does not bring it again
    {
        m_packet.plimbHuntEventId.clear();
        m_packet.plimbHuntType = c_noHuntType;
        m_packet.plimbHuntRound = c_noHuntRound;
        m_goldenPlimbEnabled = false;
    }
    m_goldenPlimbDone = false;
    m_goldenPlimbPopped = false;
    m_goldenPlimbTimer = c_goldenPlimbSeconds;
    // Dropped before it may be pushed again, so a reset does not queue it twice.
    m_popUpQueue.Drop(POPUP_KIND_PLIMB_HUNT_INFO);
    if (m_goldenPlimbEnabled && m_packet.plimbHuntRound != c_noHuntRound &&
        !m_playerProfile->IsScreenHelpViewed("PlimbHuntInfoScreen_Golden"))
        m_popUpQueue.Push(CPopupEvent(POPUP_KIND_PLIMB_HUNT_INFO));
}

void CGameScreen::CountDownToGoldenPlimb()
{
    if (!m_goldenPlimbEnabled || m_goldenPlimbDone || GetRound() < m_packet.plimbHuntRound)
        return;
    m_goldenPlimbTimer -= c_timeStep;
    if (m_goldenPlimbTimer <= 0.0f)
        SpawnGoldenPlimb();
}

void CGameScreen::SpawnGoldenPlimb()
{
    // Set before anything can fail: if no Plimb is made, CountDownToGoldenPlimb would otherwise
    // try again at each step.
    m_goldenPlimbDone = true;
    // A negative award would wrap to a huge sum in the unsigned type.
    const auto money = static_cast<uint32_t>(std::max(m_packet.plimbHuntMMAward, 0));
    if (CWeapon* const drop = EnableDummyWeapon(WEAPON_PLIMB_HUNT_DROP))
    {
        drop->PoolAmount = money;
        drop->PoolMinimum = m_packet.plimbHuntMinDrop;
        drop->PoolMaximum = m_packet.plimbHuntMaxDrop;
    }
    CPlimbFactory& factory = *m_gameSystems->plimbFactory;
    const std::string name = factory.GetTypeName(static_cast<uint32_t>(m_packet.plimbHuntType));
    m_goldenPlimb = factory.InstantiateByName(name + ".plimb").release();
    if (!m_goldenPlimb)
        return;
    // A Plimb with 200 health drops money once for every 20 points of damage.
    m_goldenPlimbDamageStep = m_goldenPlimb->health / c_dropsUntilPopped;
    m_gameSystems->plimbManager->AddOnSpecialPath(m_goldenPlimb.Get());

    m_goldenPlimbMarker = std::make_unique<CBossTrailEmitter>(0.1f, m_gameSystems, CVec2(3.0f, 6.0f), 1.0f, 1.0f, 1.0f);
    for (const char* const cell : {"golden_plimb_glow", "golden_plimb_sparkle"})
        m_goldenPlimbMarker->spriteChoices.push_back(textureManager->GetSpriteInfoPtr(c_huntSheet, cell));
    m_goldenPlimbMarker->SetX(-25.0f);
    // The screen owns the marker and the Plimb gets a bare pointer to it, which is why
    // EndPlimbHunt has to detach it.
    m_goldenPlimb->GetAttachment().AddChild(m_goldenPlimbMarker.get());

    // If this comes out as 0, the hunt has no agent to give and CGiveAgentEvent is ignored.
    m_agentTowerType = CGameRewardData::GetProAgentIfUnlocked(m_packet.plimbHuntAgentAward, *m_gameSystems);
    m_playerProfile->BeginPlimbHunt(m_packet.plimbHuntRespawnTime + g_GameTime.serverClock / 1000, money,
                                    m_agentTowerType);
}

void CGameScreen::DamageGoldenPlimb(float damage)
{
    m_gameSystems->plimbManager->GetPopEffectPool().ShowTrailSpark(m_goldenPlimb->GetXY());
    CWeapon* const drop = FindDummyWeapon(WEAPON_PLIMB_HUNT_DROP);
    // With a step of 0 the loop below would never end.
    if (!drop || m_goldenPlimbDamageStep <= 0.0f)
        return;
    // A blow far beyond its health drops no more than one that just pops it.
    m_goldenPlimbDamage += std::min(damage, m_goldenPlimbDamageStep * c_dropsUntilPopped);
    // What is left over counts towards the next drop: with a step of 20, damage of 50 gives two
    // drops and keeps 10. The cap holds a blow of 5000 to 200, which is ten drops.
    for (; m_goldenPlimbDamage >= m_goldenPlimbDamageStep; m_goldenPlimbDamage -= m_goldenPlimbDamageStep)
    {
        m_dummyTower->SetTargetPosition(m_goldenPlimb->GetXY());
        drop->Fire();
    }
}

void CGameScreen::RewardGoldenPlimb()
{
    const CVec2 position = m_goldenPlimb->GetXY();
    m_goldenPlimbPopped = true;
    m_goldenPlimbPopRound = GetRound();
    AddBurst(position, textureManager->GetSpriteInfoPtr(c_huntSheet, "golden_plimb_sparkle"),
             {.particles = 100, .lifetime = {0.5f, 0.2f}, .speed = {150.0f, 50.0f}});
    AddBurst(position, textureManager->GetSpriteInfoPtr(c_huntSheet, "golden_plimb_glow"),
             {.particles = 20, .lifetime = {0.7f, 0.2f}, .speed = {200.0f, 70.0f}});
    if (m_dummyTower)
        m_dummyTower->SetTargetPosition(position);
    if (CWeapon* const drop = FindDummyWeapon(WEAPON_PLIMB_HUNT_DROP))
    {
        drop->Target = m_goldenPlimb;
        // Has to match the number of shots fired in the loop.
        drop->PoolDraws = c_dropsAtPop;
        for (int32_t i = 0; i < c_dropsAtPop; ++i)
            drop->Fire();
    }
    if (CWeapon* const agent = FindDummyWeapon(WEAPON_AGENT_DROP))
    {
        agent->Target = m_goldenPlimb;
        agent->Fire();
    }
    // Last, because it clears m_goldenPlimb, which both weapons are given as their target.
    EndPlimbHunt(true);
}

// A hunt that ends after the game is lost is reported, but this leaves it open in the profile and
// in the saved game.
void CGameScreen::EndPlimbHunt(bool popped)
{
    m_goldenPlimb = nullptr;
    m_goldenPlimbMarker->RemoveFromParent();
    m_goldenPlimbMarker->emitting = false;
    ReportHuntEnd(popped);
    if (m_gameLost) // a paid Continue brings it again
        return;
    m_playerProfile->EndPlimbHunt(popped);
    if (CanSaveGame())
        m_gameProfile->EndPlimbHunt();
    m_playerProfile->SaveInBackground(fileIO); // also where there is no saved game
}

// The round in which it was popped has ended, its prizes are collected, and the player may want to hunt on elsewhere.
bool CGameScreen::IsHuntOver() const
{
    // A weapon that is missing counts as having nothing on its way.
    const auto isOnItsWay = [this](uint32_t type)
    {
        const CWeapon* const drop = FindDummyWeapon(type);
        return drop && !drop->LiveTasks.empty();
    };
    // Popped in round 20, the hunt is over once no round is running or round 21 has begun,
    // provided that neither a drop nor the flying agent is still out.
    return m_goldenPlimbPopped && !m_askedToLeaveHunt && !m_gameLost &&
           (!m_gameSystems->roundManager->running || GetRound() > m_goldenPlimbPopRound) && !m_agentSprite &&
           !isOnItsWay(WEAPON_PLIMB_HUNT_DROP) && !isOnItsWay(WEAPON_AGENT_DROP);
}

// The agent

void CGameScreen::HandleEvent(const CGiveAgentEvent& event)
{
    if (!m_agentTowerType)
        return;
    // Credited and saved before the flight, so leaving during the animation does not cost the
    // player the agent.
    m_playerProfile->EarnHuntAgent(m_agentTowerType);
    SavePlayerProfile();

    const CScreenSettings& screen = CScreenSettings::GetInstance();
    // y grows downwards, so the control points lie above the start: the agent lifts off before it
    // sinks to the middle of the bottom edge.
    m_agentFlightCurve.start = event.Position;
    m_agentFlightCurve.firstControl = event.Position - CVec2(0.0f, 30.0f);
    m_agentFlightCurve.secondControl = event.Position - CVec2(0.0f, 10.0f);
    m_agentFlightCurve.end = {static_cast<float>(screen.width / 2),
                              static_cast<float>(screen.height) - c_agentGoalAboveEdge};
    m_agentFlightCurve.BuildSamples();

    const std::string& icon = m_gameSystems->towerFactory->GetTowerInfo(m_agentTowerType)->icon;
    m_agentSprite = std::make_unique<CSprite>(textureManager->GetSpriteInfoPtr("in_game_hud", icon), false,
                                              event.Position.x, event.Position.y);
    for (const int32_t transition : {m_agentFlightTransition, m_agentScaleTransition})
    {
        // Both may have run for an earlier agent, so they go back to the start first.
        transitions->Rewind(transition);
        transitions->StartTransition(transition);
    }
}

void CGameScreen::MoveAgent()
{
    if (!m_agentSprite)
        return;
    // Dropping the sprite makes the next call return at once, so the event goes out once per
    // flight. IsHuntOver waits for the sprite to go as well.
    if (!transitions->IsTransitionRunning(m_agentFlightTransition))
    {
        m_agentSprite.reset();
        eventManager->SendEvent(CTowerPurchaseAgentEvent(m_agentTowerType, true));
        return;
    }
    m_agentSprite->SetXY(m_agentFlightCurve.PointAtFraction(transitions->GetValue(m_agentFlightTransition)));
    // At its largest the icon has a scale of 0.8 x 1.6 = 1.28, at the end 0.8 x 0.5 = 0.4.
    m_agentSprite->SetUniformScale(c_agentIconScale * transitions->GetValue(m_agentScaleTransition));
}
