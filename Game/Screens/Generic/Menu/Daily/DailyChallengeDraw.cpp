/*
 * Draws a daily challenge from a seed: first a track that fits the difficulty, then four different
 * towers that can be used on it. All random choices step the one m_state, so their order and
 * number are part of the result; an added or moved draw changes what a stored seed stands for. The
 * track has to come first, because its water and its mode files decide which towers qualify.
 * BuildGamePacket later turns the result into the settings of a game.
 */
#include "Game/Screens/Generic/Menu/Daily/DailyChallengeDraw.h"

#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/Random.h"
#include "Game/Factories/Rules/GameRuleFactory.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BasicTowers.h"
#include "Game/Objects/Towers/TowerTypes.h"

#include <algorithm>

namespace
{

constexpr uint64_t c_roadItems = TOWER_ROAD_SPIKES | TOWER_EXPLODING_PINEAPPLE;
// Subtracting one single bit from a higher one sets the lower bit and those up to the higher,
// which stays out: 32 - 4 = 28 = 4 + 8 + 16.
constexpr uint64_t c_allAgents = TOWER_WIZARD_LORD - TOWER_MEERKAT_SPY; // the bits between the two
constexpr uint64_t c_waterTowers = TOWER_MONKEY_BUCCANEER | TOWER_REZADI_DAD;
constexpr uint64_t c_peacefulTowers = TOWER_MONKEY_VILLAGE | TOWER_BANANA_FARM;
constexpr uint64_t c_slowingTowers = TOWER_ICE_TOWER | TOWER_GLUE_GUNNER; // can't hold a track alone
constexpr uint64_t c_camoAndLeadTowers =
    TOWER_SNIPER_MONKEY | c_waterTowers | TOWER_ZEVIVU_ZEV | TOWER_MONKEY_APPRENTICE | TOWER_MONKEY_VILLAGE |
    TOWER_MORTAR_TOWER | TOWER_DARTLING_GUN | TOWER_SPIKE_FACTORY | TOWER_HELI_PILOT | TOWER_MONKEY_ENGINEER;
constexpr uint64_t c_camoTowers = c_camoAndLeadTowers | TOWER_DIRU_RIDAZE | TOWER_NINJA_MONKEY;
constexpr uint64_t c_leadTowers = c_camoAndLeadTowers | TOWER_BOOMERANG_THROWER | TOWER_BOMB_TOWER | c_slowingTowers |
                                  TOWER_SUPER_MONKEY | TOWER_PLIMBCHIPPER;
constexpr float c_cheapPrice = 650.0f;

// The first and the last class of track, by difficulty.
constexpr std::pair<int32_t, int32_t> c_challengeClasses[c_difficultyCount] = {{0, 0}, {1, 1}, {1, 2}, {2, 3}};

class CChallengeDrawer
{
public:
    CChallengeDrawer(CGameSystemPointers& systems, eGameDifficulty difficulty, uint32_t seed)
        : m_systems(systems), m_state(MinStdSeed(seed)),
          m_hasPresent(systems.profile->IsTowerUnlocked(TOWER_REZADI_DAD))
    {
        m_challenge.difficulty = difficulty;
    }

    std::optional<SDrawnChallenge> Draw()
    {
        if (PickTrack() && PickTowers())
            return m_challenge;
        QZLog("Too few tracks or towers for a daily challenge");
        return std::nullopt;
    }

private:
    // Steps the generator once and reduces it to an index below count, which must not be 0.
    size_t DrawIndex(size_t count)
    {
        m_state = MinStdRandNext(c_MinStdMultiplier, m_state);
        return m_state % count;
    }

    bool PickTrack();
    bool PickTowers();
    uint64_t FindUsableTowers() const;
    uint64_t FindCheapTowers(uint64_t usable) const;
    uint64_t DrawTower(uint64_t candidates, uint64_t refused);

    CGameSystemPointers& m_systems;
    uint32_t m_state;
    const bool m_hasPresent;
    SDrawnChallenge m_challenge;
};

bool CChallengeDrawer::PickTrack()
{
    const auto difficulty = static_cast<size_t>(m_challenge.difficulty);
    // The cast makes a negative difficulty huge, so one comparison covers both ends. An unknown
    // one draws from the classes of the first entry and leaves the name black.
    const bool known = difficulty < c_difficultyCount;
    const auto [first, last] = c_challengeClasses[known ? difficulty : 0];
    std::vector<STrack> tracks = m_systems.trackList.GetAllTracks();
    std::erase_if(tracks,
                  [&](const STrack& track)
                  {
                      const bool inPresent = track.ID == "ice_flow" || track.ID == "challenger_deep";
                      return track.DIFFICULTY < first || track.DIFFICULTY > last || (inPresent && !m_hasPresent);
                  });
    if (tracks.empty())
        return false;
    // The index drawn next only means the same track each time if the order is fixed. A stable
    // sort keeps tracks of one class in list order, where a plain sort could swap them.
    std::ranges::stable_sort(tracks, {}, &STrack::DIFFICULTY);
    m_challenge.track = tracks[DrawIndex(tracks.size())];

    const std::vector<uint32_t>& colours = m_systems.trackList.GetDifficultyColours();
    if (const auto trackClass = static_cast<size_t>(m_challenge.track.DIFFICULTY); known && trackClass < colours.size())
    {
        // The lowest byte comes first: 0x332211 gives 0x11, 0x22, 0x33 and full alpha.
        const auto byte = [&](int index) { return static_cast<uint8_t>(colours[trackClass] >> (8 * index)); };
        m_challenge.nameColour = {byte(0), byte(1), byte(2), 255};
    }
    return true;
}

// Each draw refuses the towers already taken, so the four differ. One that finds nothing returns
// TOWER_NONE, and the whole challenge fails.
bool CChallengeDrawer::PickTowers()
{
    const uint64_t usable = FindUsableTowers();
    const uint64_t cheap = DrawTower(FindCheapTowers(usable), 0);
    const uint64_t camo = DrawTower(usable & c_camoTowers, cheap);
    const uint64_t lead = DrawTower(usable & c_leadTowers, cheap | camo);
    // With a village or a farm already among the camo and lead picks, both are refused for the
    // last slot, so that it does not add another tower of that kind.
    const uint64_t secondPeaceful = (camo | lead) & c_peacefulTowers ? c_peacefulTowers : 0;
    const uint64_t other = DrawTower(usable, cheap | camo | lead | secondPeaceful);
    m_challenge.towers = {cheap, camo, lead, other};
    return cheap && camo && lead && other;
}

// Needs the track to be picked, for HAS_WATER. A tower without an entry in the factory is left
// out, so the callers may use its info for every bit returned.
uint64_t CChallengeDrawer::FindUsableTowers() const
{
    uint64_t usable = 0;
    for (const uint64_t type : c_basicTowers)
    {
        if (m_systems.towerFactory->GetTowerInfo(type))
            usable |= type;
    }
    if (!m_hasPresent)
        usable &= ~uint64_t{TOWER_REZADI_DAD};
    if (!m_challenge.track.HAS_WATER)
        usable &= ~c_waterTowers;
    // Road items are allowed in every challenge by BuildGamePacket and would waste a slot.
    return usable & ~c_roadItems;
}

// Compares prices as the challenge's own mode files modify them: a base cost of 600 passes at a
// factor of 1, but at 1.2 it comes to 720 and is over the limit.
uint64_t CChallengeDrawer::FindCheapTowers(uint64_t usable) const
{
    CGameRuleFactory factory(&m_systems);
    const float priceFactor =
        factory.LoadModeFiles(ModeFileList::ForDailyChallenge(m_challenge.difficulty, m_challenge.track.ID))
            ->priceModifier;
    uint64_t cheap = 0;
    for (const uint64_t type : c_basicTowers)
    {
        if (type & usable &&
            static_cast<float>(m_systems.towerFactory->GetTowerInfo(type)->baseCost) * priceFactor <= c_cheapPrice)
            cheap |= type;
    }
    return cheap & ~c_slowingTowers;
}

// Draws among all candidates until one is not refused. When there is no such one any usable tower will do, else none.
uint64_t CChallengeDrawer::DrawTower(uint64_t candidates, uint64_t refused)
{
    // The second test repeats the first on the wider set. Once past it, at least one listed tower
    // is not refused, so the list is not empty and the loop below can end.
    if (!(candidates & ~refused))
        candidates = FindUsableTowers();
    if (!(candidates & ~refused))
        return TOWER_NONE;
    std::vector<uint64_t> list;
    for (const uint64_t type : c_basicTowers)
    {
        if (type & candidates)
            list.push_back(type);
    }
    uint64_t drawn = TOWER_NONE;
    // A refused tower costs another step of the generator. Taking the refused ones out of the list
    // beforehand would give other results for the same seed.
    while (!(drawn & ~refused))
        drawn = list[DrawIndex(list.size())];
    return drawn;
}

} // namespace

std::optional<SDrawnChallenge> DrawDailyChallenge(CGameSystemPointers& systems, eGameDifficulty difficulty,
                                                  uint32_t seed)
{
    return CChallengeDrawer(systems, difficulty, seed).Draw();
}

SGameScreenPacket SDrawnChallenge::BuildGamePacket() const
{
    SGameScreenPacket packet;
    packet.modeFiles = ModeFileList::ForDailyChallenge(difficulty, track.ID);
    packet.difficulty = difficulty;
    packet.mode = eGameMode::Standard;
    packet.mapName = track.ID;
    packet.gameType = eGameType::Challenge;
    packet.allowedTowers = c_roadItems | c_allAgents;
    for (const uint64_t tower : towers)
        *packet.allowedTowers |= tower;
    return packet;
}
