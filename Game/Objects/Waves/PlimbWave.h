#pragma once

#include "Game/Objects/Waves/RoundInfo.h"

struct CGameSystemPointers;

// Plimbs of one type, evenly spread: ten over five seconds from second 2 come at 2.5, 3, ... 7.
class CPlimbWave
{
public:
    CPlimbWave(const SWaveInfo& info, CGameSystemPointers* systems);

    // At most one Plimb a step; time that is left over counts towards the next.
    void Update(float frameTime);
    void SpawnPlimb();

    const SWaveInfo& GetInfo() const { return m_info; }
    uint32_t GetRemaining() const { return m_remaining; }

private:
    bool IsFreeplay() const;

    CGameSystemPointers* m_systems;
    SWaveInfo m_info;
    uint32_t m_remaining;
    float m_interval = 0.0f;
    float m_elapsed;
};
