#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Plimbs of one type, sent at even intervals.
struct SWaveInfo
{
    uint32_t kind = 0; // a Plimb type
    bool camo = false;
    bool regen = false;
    uint32_t count = 0;
    float startTime = 0.0f; // seconds into the round
    float duration = 0.0f;
};

struct SRoundInfo
{
    bool defined = false; // false for a round that its file leaves out
    std::string hint;
    std::vector<SWaveInfo> waves;
};
