/*
 * Steps the waves of a round side by side; the round ends with the latest of them.
 */
#include "Game/Objects/Waves/Round.h"

#include "Framework/Utilities/GameTime.h"

#include <algorithm>

void CRound::Update(const SGameTime& time)
{
    for (CPlimbWave& wave : waves)
        wave.Update(time.frameTime);
}

bool CRound::AreAllWavesSpawned() const
{
    // A round without waves counts as fully spawned, and its duration is zero.
    return std::ranges::all_of(waves, [](const CPlimbWave& wave) { return wave.GetRemaining() == 0; });
}

float CRound::GetDuration() const
{
    float duration = 0.0f;
    for (const CPlimbWave& wave : waves)
        duration = std::max(duration, wave.GetInfo().startTime + wave.GetInfo().duration);
    return duration;
}
