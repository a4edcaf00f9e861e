#pragma once

#include "Game/Objects/Waves/PlimbWave.h"

#include <string>
#include <vector>

struct SGameTime;

// The waves of one round, which all run side by side. The round factory fills it.
class CRound
{
public:
    void Update(const SGameTime& time);
    bool AreAllWavesSpawned() const;
    // Seconds until the last wave has spawned.
    float GetDuration() const;

    std::vector<CPlimbWave> waves;
    uint32_t totalRBE = 0;
    std::string hint;
};
