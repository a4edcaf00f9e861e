#pragma once

#include "Framework/Utilities/FlagStringConvertor.h"
#include "Game/Factories/BaseFactory.h"
#include "Game/Objects/Waves/RoundInfo.h"

class CRound;

// Reads round files, and makes up the rounds that none of them has. A file's record lists its rounds by number and has
// the rules of the running game worked in, so ClearCache comes before each game.
class CRoundFactory : public CBaseFactory<std::vector<SRoundInfo>, CRound>, public CFlagStringConvertor
{
public:
    CRoundFactory();

    std::unique_ptr<std::vector<SRoundInfo>> Create(const JsonObject& object) override;
    // The round at the current index; null when the file has none there.
    std::unique_ptr<CRound> Instantiate(std::vector<SRoundInfo>* info, int context) override;

    // For modes whose rounds are all made up: single Plimbs in a steady stream.
    std::unique_ptr<CRound> GenerateRound();
    // For play beyond the last written round: the big kinds, wave after wave.
    std::unique_ptr<CRound> GenerateLateRound();
    // Level offsets, forced camo and the regrow switch of the running game, if there is one.
    void ApplyGameRules(SWaveInfo& wave) const;

    void SetCurrentRoundIndex(uint32_t index) { m_currentRoundIndex = index; }

    // Restarts the stream of the generators. Both sides of a co-op game do so with the host's raw seed.
    void SetRandomSeed(uint32_t seed);
    uint32_t GetRawSeed() const { return m_rawSeed; }

private:
    SRoundInfo ReadRound(const JsonObject& object) const;
    std::unique_ptr<CRound> BuildRound(const SRoundInfo& info) const;
    SWaveInfo DrawSinglePlimb(float strength, float time);
    SWaveInfo DrawLateWave(uint32_t waveCount, float spacing, float time);

    uint32_t m_currentRoundIndex = 0;
    uint32_t m_rawSeed = 0;
    uint32_t m_randomState = 1;
};
