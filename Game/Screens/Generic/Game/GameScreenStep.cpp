/*
 * Advances a running game by one fixed step and carries it from round to round. ProcessGame
 * updates the game systems first, so that the countdowns, the life drain and the test for the end
 * of a round see the state that this step has produced. EndRound then either stops the rounds
 * through StopAfterRound or starts the next one at once, and decides what is saved.
 * RequestStartRound starts a round for the host or a single player, while a co-op guest has to ask
 * the host for it.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Diagnostics/DebugXml.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/PropManager.h"
#include "Game/Objects/Plimbs/Abilities/BossParticles.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameHudScreenBase.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int32_t c_achievementRounds = 5; // they are looked at after every fifth

} // namespace

void CGameScreen::ProcessGame()
{
    const SGameTime step(c_timeStep);
    m_gameSystems->UpdateGameSystems(step);
    // On a map with this flag the props move while IsBetweenRounds holds and stand still
    // otherwise; without the flag they move on each step.
    if (m_map->GetProps()->IsBetweenRounds() || !(m_map->GetEffects() & MAP_EFFECT_ANIMATES_BETWEEN_ROUNDS))
        m_map->GetProps()->Process(step);
    if (m_gameProfile->m_countPlayTime)
        m_gameProfile->TimePlayed += c_timeStep;
    if (m_dummyTower)
        m_dummyTower->Process(step);
    if (m_gameSystems->roundManager->running)
    {
        CountDownToBoss(step);
        CountDownToGoldenPlimb();
    }
    UpdateEffects(step);

    if (IsSandbox()) // one round without an end
    {
        // Set again on each step. The return skips the life drain, the end of the round and
        // everything below, the net tick and the tower watch included.
        m_gameSystems->roundManager->running = true;
        return;
    }
    DrainLives();
    if (IsRoundOver())
        EndRound();
    UpdateBossObjects(step);
    if (m_goldenPlimbMarker)
        m_goldenPlimbMarker->Process(step);
    CountDownToNetTick();
    WatchTowers();
}

void CGameScreen::RestartLifeDrain()
{
    // The grace period counts once: with a grace of 10 and a timer of 5 the first loss comes after
    // 15, the following ones after 5 each.
    m_loseLivesCountdown = static_cast<float>(m_gameRules->loseLivesGracePeriod + m_gameRules->loseLivesTimer);
}

// In some modes Plimbs cost lives just by being on the track.
void CGameScreen::DrainLives()
{
    // An empty track holds the countdown where it is and does not restart it.
    if (!m_loseLivesActive || m_gameProfile->m_gameOver || m_gameSystems->plimbManager->GetObjects().empty())
        return;
    m_loseLivesCountdown -= c_timeStep;
    // The test of Health keeps a game without lives from sending the lost event again on the next
    // step, as the countdown stays below zero after the loss.
    if (m_loseLivesCountdown >= 0.0f || m_gameProfile->Health <= 0)
        return;
    // May go below zero: 3 lives less 5 leaves -2, so the test that follows asks for more than
    // zero.
    m_gameProfile->Health -= m_gameRules->loseLivesAmount;
    if (m_gameProfile->Health > 0)
    {
        m_loseLivesCountdown = static_cast<float>(m_gameRules->loseLivesTimer);
        return;
    }
    m_paused = true;
    eventManager->SendEvent(CLostGameEvent(LOSS_NO_LIVES));
}

// The flow of rounds

void CGameScreen::RequestStartRound(bool holdRound)
{
    if (IsGuest())
    {
        AskHostForRound();
        return;
    }
    if (m_packet.coop && IsBeforeFirstRound()) // as the guest will: both then make up the same rounds
        m_gameSystems->roundFactory->SetRandomSeed(m_gameSystems->roundFactory->GetRawSeed());
    // A held round is not started here, but in co-op it is announced all the same.
    if (!holdRound)
        m_gameSystems->roundManager->StartRound(GetRound() + 1);
    if (m_packet.coop)
        AnnounceRoundStart();
}

// Only the host knows whether the last round is won, for the lives that it cost may still be on their way.
bool CGameScreen::IsResultUnknown() const
{
    // With a target of 50, a guest in round 50 waits while the partner has completed 49, and goes
    // on at 50.
    return IsGuest() && GetRound() == m_gameRules->targetRound && m_partnerRoundComplete < GetRound();
}

bool CGameScreen::IsRoundOver() const
{
    const CRoundManager& rounds = *m_gameSystems->roundManager;
    // With pauses, the last Plimb must be gone as well. Without them the round is over once its
    // last wave has spawned, so Plimbs of several rounds can share the track.
    return rounds.running && rounds.AreAllWavesSpawned() && !m_gameProfile->m_gameOver && !m_bossDefeated &&
           !IsResultUnknown() &&
           (!m_gameRules->pauseBetweenRounds || m_gameSystems->plimbManager->GetObjects().empty());
}

void CGameScreen::EndRound()
{
    CRoundManager& rounds = *m_gameSystems->roundManager;
    // Read before StartRound can move the number on, so that the tests below are about the round
    // that has ended.
    const int32_t round = GetRound();
    eventManager->SendEvent(CRoundEndedEvent(round, rounds.GetRoundDuration())); // which may lose the game
    const bool tokensAwarded = AwardBonusTokens();
    // A Random game without pauses must still stop at its target, because a win is decided in
    // StopAfterRound alone.
    const bool stops = m_gameRules->pauseBetweenRounds ||
                       (m_packet.gameType == eGameType::Random && round == m_gameRules->targetRound);
    bool won = false;
    if (stops)
        won = StopAfterRound();
    else if (!m_gameLost)
        rounds.StartRound(round + 1); // which saves the game

    m_gameCompleted = won && !CanPlayOn();
    if (m_gameCompleted)
        DeleteSavedGame(); // nothing is left to resume, also when the window is closed on the victory
    else if (stops && !m_gameLost)
        SaveGame();
    // Testing stops first matters: a round that runs straight on leaves progressUnsaved set for a
    // later stop to find.
    const bool questsAdvanced = stops && std::exchange(m_gameSystems->dailyQuestManager->progressUnsaved, false);
    if (m_gameLost && (tokensAwarded || questsAdvanced))
        SavePlayerProfile();
    // Comes after SaveGame, so the save is made before the next round is requested.
    if (stops && !won && !m_gameLost && StartsRoundsItself())
        RequestStartRound();
}

bool CGameScreen::AwardBonusTokens()
{
    if (m_packet.gameType != eGameType::Standard || GetRound() != m_gameRules->bonusTokenRound)
        return false;
    m_playerProfile->EarnTokens(ClampToUnsigned(GetRewardMultiplier()));
    return true;
}

bool CGameScreen::StopAfterRound()
{
    m_gameSystems->roundManager->running = false;
    const int32_t round = GetRound();
    const int32_t target = m_gameRules->targetRound;
    bool won = !m_isBossGame && (round == target || (debugXml && debugXml->GetValue("ForceWinAfterRound")));
    // The test above needs the exact round, so with a target of 20 it misses round 21; this one
    // catches it.
    if (m_packet.gameType == eGameType::Odyssey && round > target)
    {
        QZLog("ODYSSEY : Somehow got past the target round, awarding the win");
        won = true;
    }
    // The event in EndRound may have lost the game in its target round, and then the track must
    // not count as completed.
    if (m_gameLost)
        return false;
    if (won)
        CompleteTrack();
    if (round % c_achievementRounds == 0 || round == target)
        CheckAchievements();
    return won;
}

bool CGameScreen::StartsRoundsItself() const
{
    return !WaitsForPlayer() && m_packet.mode != eGameMode::Zerezividi && !m_isBossGame;
}

// An event may ask for certain towers, and the bar marks those that are still missing.
void CGameScreen::WatchTowers()
{
    const CTowerManager& towers = *m_gameSystems->towerManager;
    const auto count = static_cast<int32_t>(towers.CountTopLevelTowers());
    // Unless the number of towers has changed since the last step, the wishes are not looked up
    // and the HUD is not told.
    if (std::exchange(m_towerWatchCount, count) == count)
        return;
    // A wish is a tower name and the least number of it: a wish for 2 is met by 2 or more.
    const auto isMet = [&](const auto& wish)
    {
        const uint64_t type = m_gameSystems->towerFactory->GetTypeByName(wish.first);
        return static_cast<int32_t>(towers.CountTowersOfType(type)) >= wish.second;
    };
    const CPreferredMonkeyInfo& event = m_gameProfile->m_preferredMonkeyInfo;
    // Set here and not taken back here, so the condition stays met when a tower goes later.
    if (IsPreferredMonkeyInfoValid(event) && std::ranges::all_of(event.preferredTowers, isMet))
        m_gameProfile->PreferredMonkeyRewardConditionsMet = true;
    if (CGameHudScreen_Base* const hud = GetHud())
        hud->TowerCountChanged();
}
