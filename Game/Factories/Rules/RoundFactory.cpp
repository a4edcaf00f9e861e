/*
 * Turns round files into lists of rounds, and makes up rounds from random draws. A file goes
 * through Create, ReadRound and ApplyGameRules, and Instantiate then picks the round at the
 * current index, which must be set beforehand. The two generators go by the same index and draw
 * from one shared random state, so equal seeds give equal rounds only if the same calls come in
 * the same order. All these ways end in BuildRound, which makes the CRound and sums up its
 * strength.
 */
#include "Game/Factories/Rules/RoundFactory.h"

#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Rules/ModeFileFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Waves/Round.h"

#include <algorithm>
#include <cmath>
#include <ctime>

namespace
{

constexpr float c_shortestWave = 0.1f;       // seconds
constexpr int c_highestRoundNumber = 100000; // a slip in a file must not make the list huge

// A generated round grows in length and strength up to this index, and in density far beyond it.
constexpr float c_fullStrengthRound = 80.0f;
constexpr float c_shortestGap = 0.06f;

// Each kind of airship joins in at some round, with three a round at first and this many more ten rounds later.
constexpr struct
{
    ePlimbType type;
    uint32_t firstRound;
    float added;
} c_generatedAirships[] = {{PLIMB_VUVA, 40, 40.0f}, {PLIMB_BUVA, 50, 30.0f}, {PLIMB_ZUVA, 60, 20.0f}};

// Seconds from one single Plimb to the next.
float GetSinglePlimbGap(uint32_t round)
{
    // Falls from 1 second at round 0 to 0.6 at round 40, then more slowly. The lower limit is
    // reached at about round 360; without it the formula would give 0 at round 400, and the loop
    // in GenerateRound would not end.
    const auto number = static_cast<float>(round);
    return std::max(round <= 40 ? 1.0f - number * 0.01f : 0.6f - number * 0.0015f, c_shortestGap);
}

// Late rounds are meant to start at 85. One before that is as hard as they get.
constexpr uint32_t c_firstLateRound = 85;
constexpr uint32_t c_mostLateWaves = 20;
constexpr float c_closestLateSpacing = 0.2f;

uint32_t CountLateWaves(uint32_t round)
{
    if (round < c_firstLateRound)
        return c_mostLateWaves;
    // One more wave each round, from 6 at 85 to 16 at 95, then one more every five rounds up to
    // the limit at about 115.
    if (round <= 95)
        return round - 79;
    return std::min(ClampToUnsigned(16.0f + static_cast<float>(round - 95) * 0.2f), c_mostLateWaves);
}

float GetLateSpacing(uint32_t round)
{
    if (round < c_firstLateRound)
        return c_closestLateSpacing;
    return std::max(0.425f - static_cast<float>(round - c_firstLateRound) * 0.005f, c_closestLateSpacing);
}

ePlimbType GetLateType(uint32_t roll)
{
    // The caller scales a fraction by the round's index plus 15. At round 85 the scale is 100, so
    // the limits read as percentages; in later rounds more and more rolls land above 95.
    return roll <= 20 ? PLIMB_CERAMIC : roll <= 60 ? PLIMB_VUVA : roll <= 95 ? PLIMB_BUVA : PLIMB_ZUVA;
}

} // namespace

CRoundFactory::CRoundFactory()
{
    m_folder = c_GameModeFolder;
    SetRandomSeed(static_cast<uint32_t>(std::time(nullptr)));
}

void CRoundFactory::SetRandomSeed(uint32_t seed)
{
    // Kept as given, because the working state changes with each draw and could not restart the
    // stream.
    m_rawSeed = seed;
    m_randomState = MinStdSeed(seed);
}

std::unique_ptr<std::vector<SRoundInfo>> CRoundFactory::Create(const JsonObject& object)
{
    auto rounds = std::make_unique<std::vector<SRoundInfo>>();
    try
    {
        std::vector<JsonObject> entries;
        ReaderOf(object).TryGetValue(entries, "Rounds");
        for (const JsonObject& entry : entries)
        {
            int number = -1;
            ReaderOf(entry).TryGetValue(number, "Round");
            if (number > c_highestRoundNumber)
                throw JSON_PropertyException("Round", "is too high");
            SRoundInfo round = ReadRound(entry);
            const size_t position = number < 0 ? rounds->size() : static_cast<size_t>(number);
            // Rounds may come in any order: the list grows but never shrinks, places skipped are
            // turned down by Instantiate, and a repeated number replaces the earlier round.
            rounds->resize(std::max(rounds->size(), position + 1));
            (*rounds)[position] = std::move(round);
        }
    }
    catch (const JSON_PropertyException& reason)
    {
        ReportBroken(reason);
    }
    return rounds;
}

SRoundInfo CRoundFactory::ReadRound(const JsonObject& object) const
{
    SRoundInfo round;
    round.defined = true;
    std::vector<JsonObject> waves;
    ReaderOf(object).GetValue(round.hint, "Hint");
    ReaderOf(object).GetValue(waves, "Waves");
    for (const JsonObject& entry : waves)
    {
        const JSON_PropertyReader reader = ReaderOf(entry);
        SWaveInfo& wave = round.waves.emplace_back();
        std::string type;
        int count = 0;
        reader.GetValue(type, "Plimb");
        reader.GetValue(wave.camo, "IsCamo");
        reader.GetValue(wave.regen, "IsRegen");
        reader.GetValue(count, "Count");
        reader.GetValue(wave.startTime, "StartTime");
        reader.GetValue(wave.duration, "Duration");
        wave.kind = m_systems->plimbFactory->GetTypeByName(type);
        wave.count = static_cast<uint32_t>(std::max(count, 0));
        wave.duration = std::max(wave.duration, c_shortestWave);
        ApplyGameRules(wave);
    }
    return round;
}

// Changes the wave in place, so it must run once for each wave: a second pass would add the level
// offset again. BuildRound does not call it.
void CRoundFactory::ApplyGameRules(SWaveInfo& wave) const
{
    const CGameRules* rules = m_systems->gameRules;
    if (!rules)
        return;
    // Kinds are single bits in order of strength, so a shift by one is one level. An offset of -2
    // takes two steps down, but stops at Red.
    if (wave.kind >= PLIMB_RED && wave.kind <= PLIMB_ZUVA)
    {
        int offset = rules->GetPlimbLevelOffset(wave.kind);
        for (; offset < 0 && wave.kind != PLIMB_RED; ++offset)
            wave.kind >>= 1;
        for (; offset > 0 && wave.kind != PLIMB_ZUVA; --offset)
            wave.kind <<= 1;
    }
    if (wave.kind & rules->plimbsForcedCamo)
        wave.camo = true;
    if (rules->disableRegenPlimbs)
        wave.regen = false;
}

std::unique_ptr<CRound> CRoundFactory::Instantiate(std::vector<SRoundInfo>* info, int)
{
    if (!info)
    {
        QZLog("Instantiate received NULL pointer");
        return nullptr;
    }
    if (m_currentRoundIndex >= info->size() || !(*info)[m_currentRoundIndex].defined)
        return nullptr;
    return BuildRound((*info)[m_currentRoundIndex]);
}

std::unique_ptr<CRound> CRoundFactory::BuildRound(const SRoundInfo& info) const
{
    auto round = std::make_unique<CRound>();
    round->hint = info.hint;
    round->waves.reserve(info.waves.size());
    for (const SWaveInfo& wave : info.waves)
    {
        round->waves.emplace_back(wave, m_systems);
        if (const SPlimbInfo* plimb = m_systems->plimbFactory->GetInfoByType(wave.kind))
            round->totalRBE += plimb->rbe * wave.count;
    }
    return round;
}

std::unique_ptr<CRound> CRoundFactory::GenerateRound()
{
    // At round 40 growth is 0.5, strength about 0.65 and length 57 seconds. From round 80 on,
    // strength stays at 1 and length at 90, and just the gaps go on shrinking.
    const float growth = std::min(static_cast<float>(m_currentRoundIndex) / c_fullStrengthRound, 1.0f);
    const auto strength = static_cast<float>(std::pow(static_cast<double>(growth), 0.63));
    const float length = growth * 66.0f + 24.0f;

    // A wave of one Plimb sends it when its duration is over.
    SRoundInfo round;
    for (float time = 0.0f; time < length; time += GetSinglePlimbGap(m_currentRoundIndex))
        round.waves.push_back(DrawSinglePlimb(strength, time));
    for (const auto& [type, firstRound, added] : c_generatedAirships)
    {
        if (m_currentRoundIndex < firstRound)
            continue;
        const float grown = std::min(static_cast<float>(m_currentRoundIndex - firstRound) / 10.0f, 1.0f);
        // At round 40 a PLIMB_VUVA comes every 57 / 3 = 19 seconds: at 0, 19 and 38.
        const float spacing = length / (grown * added + 3.0f);
        for (float time = 0.0f; time < length; time += spacing)
            round.waves.push_back({.kind = type, .count = 1, .duration = time});
    }
    return BuildRound(round);
}

// Levels count from Red, 0, to Ceramic; a roll beyond that is a plain Ceramic.
SWaveInfo CRoundFactory::DrawSinglePlimb(float strength, float time)
{
    constexpr int c_ceramicLevel = 10;
    constexpr int c_regrowHandicap = 3;
    // The spread runs from -8 to 0. At strength 0 the level is 0, Red; at 0.65 it lies between 3
    // and 11.
    const double spread = std::pow(static_cast<double>(MinStdFraction(m_randomState)), 1.2) * 8.0 - 8.0;
    int level = std::clamp(static_cast<int>(std::floor(spread + strength * 18.0f)), 0, 13);
    SWaveInfo wave{.count = 1, .duration = time};
    // Camo needs a strength above 0.6, regen one above 0.4. The fraction stands before the test of
    // the level, so a Plimb takes three draws whatever its level.
    wave.camo = MinStdFraction(m_randomState) + strength > 1.6f && level <= c_ceramicLevel;
    wave.regen = MinStdFraction(m_randomState) + strength > 1.4f && level <= c_ceramicLevel;
    // Regrowing Plimbs start lower, 10 becoming 7, but never as Red.
    if (wave.regen)
        level = std::max(1, level - c_regrowHandicap);
    wave.kind = PLIMB_RED << std::min(level, c_ceramicLevel);
    return wave;
}

std::unique_ptr<CRound> CRoundFactory::GenerateLateRound()
{
    const uint32_t waveCount = CountLateWaves(m_currentRoundIndex);
    SRoundInfo round;
    float time = 0.0f;
    for (uint32_t i = 0; i < waveCount; ++i)
    {
        SWaveInfo& wave = round.waves.emplace_back(DrawLateWave(waveCount, GetLateSpacing(m_currentRoundIndex), time));
        ApplyGameRules(wave);
        time += wave.duration;
    }
    return BuildRound(round);
}

SWaveInfo CRoundFactory::DrawLateWave(uint32_t waveCount, float spacing, float time)
{
    SWaveInfo wave{.startTime = time};
    // Kind, count and interval take their draws in this order; another order would give other
    // rounds for the same seed.
    wave.kind =
        GetLateType(ClampToUnsigned(MinStdFraction(m_randomState) * static_cast<float>(m_currentRoundIndex + 15)));
    wave.count = ClampToUnsigned(6.0f * MinStdFraction(m_randomState) + static_cast<float>(waveCount));
    float interval = (MinStdFraction(m_randomState) + 1.0f) * spacing;
    if (wave.kind == PLIMB_CERAMIC)
    {
        // Three times as many at a third of the interval, so the wave lasts as long: 9 Plimbs at
        // 0.6375 seconds become 27 at 0.2125.
        wave.count *= 3;
        interval /= 3.0f;
    }
    else if (wave.kind == PLIMB_ZUVA)
    {
        // A third as many at four times the interval: those 9 become 3 at 2.55 seconds, and the
        // wave lasts longer.
        wave.count /= 3;
        interval *= 4.0f;
    }
    wave.duration = static_cast<float>(wave.count) * interval;
    return wave;
}
