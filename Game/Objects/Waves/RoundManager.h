#pragma once

// A game is played in numbered rounds. The game screen says when one starts and decides when it is over; the manager
// fetches it from the round files of the mode, or has one generated, and the registry's step lets its waves spawn.

#include "Game/Objects/Waves/Round.h"

#include <map>
#include <memory>

class CRoundBonus;

class CRoundManager
{
public:
    void SetGameSystemPointers(CGameSystemPointers* systems) { m_systems = systems; }
    // Between games. The round number stays.
    void Reset();

    // A round comes from the first of these files that has it.
    void AddRoundDefinition(const std::string& name);
    // Where a game begins or resumes; nothing is started.
    void SetRound(int32_t round);
    // When no round can be made, the old one is announced again.
    void StartRound(int32_t round);
    bool AreAllWavesSpawned() const { return !m_currentRound || m_currentRound->AreAllWavesSpawned(); }

    CRound* GetCurrentRound() const { return m_currentRound.get(); } // null before the first
    int32_t GetRoundNumber() const { return m_roundNumber; }
    uint32_t GetRoundTotalRBE() const { return m_roundTotalRBE; }
    float GetRoundDuration() const { return m_roundDuration; }

    // From the player's specialty buildings and the rules. `applyNow` hands out what is given once, at the start.
    void BuildRoundBonuses(bool applyNow);
    // Those whose period divides the round.
    void ApplyRoundBonuses(uint32_t round);
    // The tower that the rule "FreeTowersSecondRound" holds for this round, if any.
    void ApplyFreeTowerBonus(int32_t round);

    bool running = false; // the game screen clears it after the round's end has been announced

private:
    std::unique_ptr<CRound> CreateRound() const;
    void BuildSpecialtyBonuses(bool applyNow);
    void BuildFreeTowerBonuses(bool applyNow);

    CGameSystemPointers* m_systems = nullptr;
    std::unique_ptr<CRound> m_currentRound;
    std::vector<std::string> m_definitionNames;
    int32_t m_roundNumber = 0;
    uint32_t m_roundTotalRBE = 0;
    float m_roundDuration = 0.0f;
    std::map<uint32_t, std::shared_ptr<CRoundBonus>> m_periodicBonuses; // by period
    std::map<int32_t, std::shared_ptr<CRoundBonus>> m_freeTowerBonuses; // by round
};
