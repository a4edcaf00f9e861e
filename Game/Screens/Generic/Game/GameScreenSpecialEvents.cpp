/*
 * Carries event data from the start packet through a game and back into the player's profile. At
 * the start the ids of events that have already paid are cleared from the packet, and the valid
 * event infos are copied into the game profile, from which the rules take their discounts. During
 * play and at the end the methods go by those infos and by the ids left in the packet. After a win
 * the finished cycles are written to the player's profile, which the next fresh start asks before
 * it joins an event again.
 */
#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Managers/SpecialEvents/MixNMatchManager.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/PlimbvasionManager.h"
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"
#include "Game/Managers/SpecialEvents/TheCrucibleManager.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/PropManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Objects/Weapons/WeaponTypes.h"

// What a game does because it is part of a timed event or an odyssey. Bosses and the golden Plimb have files of their
// own.

namespace
{

// Overwrites id and cycle together. A cycle number means something only beside its event id, so
// neither may be written alone.
void NoteCompletedCycle(const SEventCycle& event, std::string& lastEvent, int32_t& lastCycle)
{
    lastEvent = event.eventId;
    lastCycle = event.cycle;
}

// Reads the infos from the game profile and not from the packet, so a resumed game gets the
// discounts of the event it was saved with. The two events fill separate discounts.
void SetEventDiscounts(CGameRules& rules, const CGameProfile& game, const CTowerFactory& towers)
{
    if (const CPreferredMonkeyInfo& event = game.m_preferredMonkeyInfo; IsPreferredMonkeyInfoValid(event))
    {
        // The whole discount is replaced before the types are or-ed in, so nothing set earlier
        // stays in the mask.
        rules.preferredMonkeyDiscount = {0, event.towerDiscount, event.upgradeDiscount};
        // The count that comes with each name plays no part here.
        for (const auto& [name, count] : event.preferredTowers)
            rules.preferredMonkeyDiscount.towerTypes |= towers.GetTypeByName(name);
    }
    if (const CMonkeyTeamInfo& event = game.m_monkeyTeamInfo; IsMonkeyTeamInfoActive(event))
    {
        rules.monkeyTeamDiscount = {0, event.towerDiscount, event.upgradeDiscount};
        for (const std::string& name : event.team)
            rules.monkeyTeamDiscount.towerTypes |= towers.GetTypeByName(name);
    }
}

// Tower types are bits, so the comparison goes by bit order: with a limit of 1 << 5, a type of 1
// << 3 passes and 1 << 6 does not.
bool CanStandInCrucible(uint64_t type)
{
    constexpr uint64_t c_excluded =
        TOWER_ROAD_SPIKES | TOWER_EXPLODING_PINEAPPLE | TOWER_PLIMBBERRY_BUSH | TOWER_PLIMBBERRY_BUSH_PRO;
    return !(type & c_excluded) && type <= TOWER_BANANA_FARMER_PRO;
}

// A host may name any cycle. Beside the running one only the last counts, in which he may have begun to wait.
bool IsCycleDue(const std::string& eventId, int32_t cycle)
{
    // With cycle 7 running, 7 and 6 are due, 5 and 8 are not. An unknown event gives -1, so no
    // cycle from 0 up is due.
    const auto* const event = CPWARSpecialEvents::Find<TeamCycleEvent>(eventId);
    const int32_t running = event ? event->GetCycleAt(SpecialTimedEventHelper::GetNow()) : -1;
    return cycle == running || cycle == running - 1;
}

// A game is part of one of the two at most.
void JoinTeamEvent(CGameProfile& game, const SGameScreenPacket& packet, const CGameSystemPointers& systems)
{
    // The packet's ids decide the branch. Once it names a preferred monkey event with a cycle from
    // 0 up, the team event is not looked at, even if the info then proves invalid.
    if (!packet.preferredMonkeyEventId.empty() && packet.preferredMonkeyEventCycle >= 0)
    {
        const CPreferredMonkeyInfo info = systems.preferredMonkeyManager->GetPreferredMonkeyInfoForCycle(
            packet.preferredMonkeyEventCycle, packet.preferredMonkeyEventId);
        if (IsPreferredMonkeyInfoValid(info))
            game.m_preferredMonkeyInfo = info;
    }
    else if (!packet.monkeyTeamEventId.empty() && packet.monkeyTeamEventCycle >= 0)
    {
        const CMonkeyTeamInfo info =
            systems.monkeyTeamManager->GetMonkeyTeamInfoForCycle(packet.monkeyTeamEventCycle, packet.monkeyTeamEventId);
        if (IsMonkeyTeamInfoActive(info))
            game.m_monkeyTeamInfo = info;
    }
}

} // namespace

// At the start

void CGameScreen::ApplyTeamEvent(bool resuming)
{
    if (!resuming) // a saved game has brought its own
        JoinTeamEvent(*m_gameProfile, m_packet, *m_gameSystems);
    // Runs for resumed games too, because both ways to start build the rules anew.
    SetEventDiscounts(*m_gameRules, *m_gameProfile, *m_gameSystems->towerFactory);
}

// Needs the new game profile and the loaded map, so StartFreshGame calls it after SetUpGame.
// RestoreGame does not call it.
void CGameScreen::JoinCycleEvent()
{
    if (m_packet.gameType == eGameType::MixNMatch)
    {
        const CMixNMatchInfo info = m_gameSystems->mixNMatchManager->GetMixNMatchInfoForCycle(
            m_packet.mixNMatchEventCycle, m_packet.mixNMatchEventId);
        if (IsEventCycleInfoValid(info))
            m_gameProfile->m_mixNMatchInfo = info;
    }
    if (m_packet.gameType != eGameType::TheCrucible)
        return;
    const CTheCrucibleInfo info = m_gameSystems->crucibleManager->GetTheCrucibleInfoForCycle(
        m_packet.theCrucibleEventCycle, m_packet.theCrucibleEventId);
    if (!IsEventCycleInfoValid(info))
        return;
    m_gameProfile->SetTheCrucibleInfo(info);
    // Both plinths begin with an empty icon and no glow; HandleEvent fills them in when a tower is
    // boosted.
    m_map->GetProps()->SetAllPropTimes(CPropManager::c_emptyIconFrame);
    m_map->GetProps()->HideProp(CPropManager::c_leftPlinth.glow);
    m_map->GetProps()->HideProp(CPropManager::c_rightPlinth.glow);
}

// Null in any other game.
COdysseyManager* CGameScreen::GetOdyssey() const
{
    return m_packet.gameType == eGameType::Odyssey ? m_gameSystems->odysseyManager : nullptr;
}

// Each pays once. A game that is restarted in overtime has been won before, and so may one that a partner hosts.
void CGameScreen::LeavePaidEvents()
{
    // Clears the ids in the packet itself, so it has to run before the game profile is made:
    // DescribeGame and JoinTeamEvent both read them from there.
    const CPlayerProfileV1& player = *m_playerProfile;
    // Example for a guest whose last won cycle is 7 and whose host names 6: the test for 6 fails,
    // the one for 6 + 1 succeeds, and the event counts as over.
    const auto isOver = [&](const std::string& eventId, int32_t cycle, auto hasCompleted)
    {
        if ((player.*hasCompleted)(eventId, cycle))
            return true;
        // The profile knows only the cycle that was won last, so there is no way back to the one before it.
        return IsGuest() && (!IsCycleDue(eventId, cycle) || (player.*hasCompleted)(eventId, cycle + 1));
    };
    if (isOver(m_packet.preferredMonkeyEventId, m_packet.preferredMonkeyEventCycle,
               &CPlayerProfileV1::HasCompletedPreferredMonkeyEvent))
        m_packet.preferredMonkeyEventId.clear();
    if (isOver(m_packet.monkeyTeamEventId, m_packet.monkeyTeamEventCycle,
               &CPlayerProfileV1::HasCompletedMonkeyTeamEvent))
        m_packet.monkeyTeamEventId.clear();
    // Goes by map and start day, not by the event's id.
    if (player.HasCollectedOnMapDay(m_packet.mapName, m_packet.collectibleStartDay))
        m_packet.collectibleEventId.clear();
}

// During the game

// The crucible: a tower on one of its two plinths gets the dummy tower's boost.
void CGameScreen::HandleEvent(const CTowerSpawnedEvent& event)
{
    CBaseTower& tower = *event.Tower;
    // Without the crucible rule this is null and the handler does nothing.
    CWeapon* const boost = m_gameRules->waterToCrucible ? FindDummyWeapon(WEAPON_CRUCIBLE_BOOST) : nullptr;
    if (!boost || !boost->IsEnabled || boost->State == WEAPON_STATE_WIND_UP || !CanStandInCrucible(tower.Type) ||
        !m_map->GetMaskFlagsUnderTower(&tower))
        return;
    // The dummy tower stands off the track, so it is aimed at the new tower before it fires.
    m_dummyTower->SetTargetPosition(tower.GetXY());
    tower.IsInCrucible = true;
    for (CBaseTower* const child : tower.ChildTowers)
        child->IsInCrucible = true;
    boost->Fire();
    boost->StartCooldown();

    // The plinth is chosen by the tower's x alone.
    const CPropManager::SPlinth& plinth = CPropManager::GetPlinthAt(tower.GetX());
    CPropManager& props = *m_map->GetProps();
    props.SetPropFrameForTowerType(plinth.icons, tower.Type);
    props.SetPropFrameForTowerType(plinth.iconsGlow, tower.Type);
    props.ShowProp(plinth.glow);
    // Compared by address, so GetPlinthAt has to return the constants themselves and not copies.
    ReportCrucibleTower(tower.Type, &plinth == &CPropManager::c_leftPlinth);
}

void CGameScreen::NotePlimbvasionAttempt()
{
    m_playerProfile->Plimbvasion.LastAttempt = static_cast<int64_t>(SpecialTimedEventHelper::GetNow());
}

// At the end

float CGameScreen::GetRewardMultiplier() const
{
    // Example: an event multiplier of 2 with a building bonus of 0.5 gives 2 * 1.5 = 3, and an
    // active team event of 2 makes it 6. Without either event it stays 1.
    float multiplier = 1.0f;
    // Being in this event is not enough; its conditions must have been met. The team event below
    // asks only for an active info.
    if (m_gameProfile->PreferredMonkeyRewardConditionsMet)
    {
        const CPreferredMonkeyInfo& event = m_gameProfile->m_preferredMonkeyInfo;
        multiplier = event.rewardMultiplier;
        if (m_playerProfile->IsSpecialtyActive(event.buildingName))
            multiplier *= 1.0f + event.buildingBonus;
    }
    if (IsMonkeyTeamInfoActive(m_gameProfile->m_monkeyTeamInfo))
        multiplier *= m_gameProfile->m_monkeyTeamInfo.rewardMultiplier;
    return multiplier;
}

// False for the kinds of game that have none, and pay as a track does.
bool CGameScreen::GrantEventPrize()
{
    if (m_isBossGame)
        m_gameSystems->bossManager->CompleteAttack();
    else if (m_packet.gameType == eGameType::TheCrucible)
        m_gameSystems->crucibleManager->GetRewardDataForCompletedGame().Grant(*m_playerProfile, *m_gameSystems);
    else if (m_packet.gameType == eGameType::MixNMatch)
        m_gameSystems->mixNMatchManager->GetRewardDataForCompletedGame().Grant(*m_playerProfile, *m_gameSystems);
    else
        return false;
    return true;
}

// Nothing when the event has ended during the game.
int32_t CGameScreen::GrantCollectibles()
{
    const CGameProfile& game = *m_gameProfile;
    // Turning away rewards of 0 and below also keeps the unsigned cast further down from wrapping.
    if (game.CollectibleEventID.empty() || game.CollectibleReward <= 0)
        return 0;
    // Recorded before the event is looked up, so the map counts as collected for that start day
    // even if nothing is paid.
    m_playerProfile->RecordCollectibleCollected(game.CollectibleStartDay, game.Level, game.Difficulty);
    const auto* const event =
        CPWARSpecialEvents::FindActive<CPWARSpecialEvents::CollectibleEvent>(SpecialTimedEventHelper::GetNow());
    // Another event may be active by now, so the id has to match as well.
    if (!event || event->id != game.CollectibleEventID)
        return 0;
    m_playerProfile->Collectibles.currency += static_cast<uint32_t>(game.CollectibleReward);
    return game.CollectibleReward;
}

void CGameScreen::CompleteOdysseyTrack()
{
    // Uses the manager directly, so it is meant for odyssey games, where GetOdyssey is not null.
    // The final map is asked about before the progress moves on.
    COdysseyManager& odyssey = *m_gameSystems->odysseyManager;
    if (odyssey.IsOnFinalMap())
        m_playerProfile->AddCompletedOdyssey(m_gameProfile->MissionId);
    odyssey.AdvanceProgress();
}

void CGameScreen::NoteCompletedCycles()
{
    const CGameProfile& game = *m_gameProfile;
    CPlayerProfileV1& player = *m_playerProfile;
    // The same condition as in GetRewardMultiplier: a win that missed the conditions does not mark
    // the cycle as completed.
    if (game.PreferredMonkeyRewardConditionsMet)
        NoteCompletedCycle(game.m_preferredMonkeyInfo, player.PreferredMonkey.last_completed_preferred_monkey_event,
                           player.PreferredMonkey.last_completed_preferred_monkey_event_cycle);
    if (IsMonkeyTeamInfoActive(game.m_monkeyTeamInfo))
        NoteCompletedCycle(game.m_monkeyTeamInfo, player.MonkeyTeam.last_completed_monkey_team_event,
                           player.MonkeyTeam.last_completed_monkey_team_event_cycle);
    if (!m_packet.theCrucibleEventId.empty() && IsEventCycleInfoValid(game.m_theCrucibleInfo))
        NoteCompletedCycle(game.m_theCrucibleInfo, player.TheCrucible.last_completed_the_crucible_event,
                           player.TheCrucible.last_completed_the_crucible_event_cycle);
    if (!m_packet.mixNMatchEventId.empty() && IsEventCycleInfoValid(game.m_mixNMatchInfo))
        NoteCompletedCycle(game.m_mixNMatchInfo, player.MixNMatch.last_completed_mix_n_match_event,
                           player.MixNMatch.last_completed_mix_n_match_event_cycle);
}

void CGameScreen::EndEvents(bool won)
{
    if (won)
        NoteCompletedCycles();
    if (!m_packet.plimbvasionEventId.empty())
    {
        // Noted before the prizes, so that the save made there includes the attempt. It counts
        // after a loss too.
        NotePlimbvasionAttempt();
        m_gameSystems->plimbvasionManager->AwardPrizesForCurrentDay(); // which saves the profile
    }
    ReportEventEnds(won);
}
