#pragma once

#include "Game/Objects/Plimbs/Abilities/PlimbAbility.h"

// The boss lets out one Plimb at each boundary between two sections.
class CSpawnPlimbAbility : public CPlimbAbility
{
public:
    // The spawns are Plimb types, one for each boundary.
    CSpawnPlimbAbility(CGameSystemPointers* systems, CPlimb* plimb, const SBossAttack& attack, int32_t sections,
                       std::vector<uint32_t> spawns);

    void Update(float frameTime) override;

private:
    void Spawn(int32_t index);

    int32_t m_sectionsLeft;
    std::vector<uint32_t> m_spawns;
};
