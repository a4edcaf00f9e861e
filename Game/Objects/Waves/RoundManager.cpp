/*
 * Fetches, starts and tracks the current round, and hands out the bonuses tied to round numbers.
 * StartRound turns the number into an index for the round factory, has CreateRound make the round,
 * and announces it. BuildRoundBonuses has to run before ApplyRoundBonuses and ApplyFreeTowerBonus,
 * which just look things up in the two maps that it fills.
 */
#include "Game/Objects/Waves/RoundManager.h"

#include "Framework/Events/EventManager.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Rules/RoundFactory.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BasicTowers.h"

#include <algorithm>

namespace
{

constexpr int32_t c_freeTowerPeriod = 2;
// Tower types are bits, so one mask tests for both.
constexpr uint64_t c_neverFree = TOWER_ROAD_SPIKES | TOWER_EXPLODING_PINEAPPLE;

} // namespace

void CRoundManager::Reset()
{
    m_currentRound.reset();
    m_roundTotalRBE = 0;
    m_definitionNames.clear();
    m_periodicBonuses.clear();
    running = false;
}

void CRoundManager::AddRoundDefinition(const std::string& name)
{
    // The order of the names decides which file wins in CreateRound, so a name added twice keeps
    // its first place.
    if (std::ranges::find(m_definitionNames, name) == m_definitionNames.end())
        m_definitionNames.push_back(name);
}

void CRoundManager::SetRound(int32_t round)
{
    m_roundNumber = round;
    m_systems->eventManager->SendEvent(CRoundSetEvent(round, 0.0f));
    m_roundDuration = m_currentRound ? m_currentRound->GetDuration() : 0.0f;
}

void CRoundManager::StartRound(int32_t round)
{
    if (round < 0)
        return;
    const float roundStep = m_systems->gameRules ? m_systems->gameRules->roundStep : 1.0f;
    // Round 1 stays at index 1 whatever the step is; with a step of 2, round 3 becomes index 5.
    const float index = static_cast<float>(round - 1) * roundStep + 1.0f;
    // Converting a negative or too large float to an unsigned integer is undefined, hence the
    // clamp first. Round 0 with a step of 2 gives -1 and becomes 0.
    m_systems->roundFactory->SetCurrentRoundIndex(static_cast<uint32_t>(std::clamp(index, 0.0f, 0x1p31f)));
    if (std::unique_ptr<CRound> created = CreateRound())
    {
        m_currentRound = std::move(created);
        m_roundNumber = round;
    }

    m_roundDuration = m_currentRound ? m_currentRound->GetDuration() : 0.0f;
    m_roundTotalRBE = m_currentRound ? m_currentRound->totalRBE : 0;
    running = true;
    m_systems->eventManager->SendEvent(CRoundStartedEvent(m_roundNumber, m_roundDuration));
}

// One mode has every round generated and ignores the files. Otherwise a late round is generated
// once no file has the round at the index that StartRound has set.
std::unique_ptr<CRound> CRoundManager::CreateRound() const
{
    CRoundFactory& factory = *m_systems->roundFactory;
    if (m_systems->currentGame && m_systems->currentGame->Mode == eGameMode::Zerezividi)
        return factory.GenerateRound();
    for (const std::string& name : m_definitionNames)
    {
        if (std::unique_ptr<CRound> round = factory.InstantiateByName(name))
            return round;
    }
    return factory.GenerateLateRound();
}

void CRoundManager::BuildRoundBonuses(bool applyNow)
{
    m_periodicBonuses.clear();
    m_freeTowerBonuses.clear();
    BuildSpecialtyBonuses(applyNow);
    if (m_systems->gameRules && m_systems->gameRules->freeTowersSecondRound)
        BuildFreeTowerBonuses(applyNow);
}

// Of two bonuses with one period the later stays.
void CRoundManager::BuildSpecialtyBonuses(bool applyNow)
{
    const CPlayerProfileV1& profile = *m_systems->profile;
    for (const std::string& name : profile.Upgrades.Specialties)
    {
        CSpecialtyInfo* const specialty = m_systems->specialtyFactory->GetInfo(name);
        if (!specialty)
            continue;
        for (const SSpecialtyTierInfo* const tier : specialty->GetTierChain(profile.GetSpecialtyBuildingLevel(name)))
        {
            for (const std::shared_ptr<CRoundBonus>& bonus : tier->gameStartBonuses)
            {
                // Without `applyNow` the start bonuses are skipped, but the periodic ones below
                // are still registered.
                if (applyNow)
                    bonus->Apply();
            }
            for (const auto& [period, bonus] : tier->periodicBonuses)
                m_periodicBonuses[period] = bonus;
        }
    }
}

void CRoundManager::BuildFreeTowerBonuses(bool applyNow)
{
    if (applyNow)
        CInventoryTowerRoundBonus(m_systems, TOWER_DIRU_RIDAZE, 1).Apply();
    int32_t round = m_systems->gameRules->startRoundOffset;
    for (const uint64_t type : c_basicTowers)
    {
        if (type == TOWER_DIRU_RIDAZE || (type & c_neverFree))
            continue;
        // Counted after the skip, so an excluded tower leaves no gap: with an offset of 0 the
        // first eligible towers come at rounds 2, 4 and 6.
        round += c_freeTowerPeriod;
        m_freeTowerBonuses[round] = std::make_shared<CInventoryTowerRoundBonus>(m_systems, type, 1);
    }
}

void CRoundManager::ApplyRoundBonuses(uint32_t round)
{
    for (const auto& [period, bonus] : m_periodicBonuses)
    {
        // A period of 0 would divide by zero. A period of 5 pays at rounds 5 and 10, and round 0
        // matches every other period.
        if (period != 0 && round % period == 0)
            bonus->Apply();
    }
}

void CRoundManager::ApplyFreeTowerBonus(int32_t round)
{
    // Most rounds may have no entry; indexing with [] would insert a null bonus.
    if (const auto found = m_freeTowerBonuses.find(round); found != m_freeTowerBonuses.end())
        found->second->Apply();
}
