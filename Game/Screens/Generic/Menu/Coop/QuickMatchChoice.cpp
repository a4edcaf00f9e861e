/*
 * Draws the difficulty and the track of a quick match from what both players ticked, and for a
 * track also from the towers both own. Every call draws anew, so one side has to choose and tell
 * the other.
 */
#include "Game/Screens/Generic/Menu/Coop/QuickMatchChoice.h"

#include "Framework/Utilities/Random.h"
#include "Game/Events/NetworkEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>

namespace QuickMatch
{

namespace
{

template <class Value> Value DrawOneOf(const std::vector<Value>& candidates, const Value& otherwise)
{
    // The empty list is caught first, as a remainder by zero is undefined. With three candidates a
    // random 7 picks index 1.
    return candidates.empty() ? otherwise : candidates[static_cast<size_t>(SceneRand()) % candidates.size()];
}

} // namespace

int32_t ChooseDifficulty(uint32_t selectionMask, const SSendingPlayerInfo& partner)
{
    std::vector<int32_t> candidates;
    for (int32_t difficulty = 0; difficulty < c_difficulties; ++difficulty)
    {
        // If one player ticked 0 and 1 and the other 1 and 2, only 1 remains.
        if (selectionMask & partner.GameDifficultyMask & GameDifficultyBit(difficulty))
            candidates.push_back(difficulty);
    }
    return DrawOneOf(candidates, 0);
}

std::string ChooseTrack(const CGameSystemPointers& systems, uint32_t selectionMask, const SSendingPlayerInfo& partner)
{
    const auto bothHave = [&](const std::string& tower)
    {
        // The tower's type serves as its bit in the partner's mask.
        const uint64_t type = systems.towerFactory->GetTypeByName(tower);
        return systems.profile->IsTowerUnlocked(type) && (type & partner.UnlockedTowerMask) != 0;
    };
    const auto bothTicked = [&](int32_t difficulty)
    {
        // The range is checked before a bit is made from the track's difficulty. Despite its name,
        // the partner's mask holds the track ticks too.
        return difficulty >= 0 && difficulty < c_difficulties &&
               (selectionMask & partner.GameDifficultyMask & MapDifficultyBit(difficulty)) != 0;
    };
    std::vector<std::string> candidates;
    for (const STrack& track : systems.coopTrackList.GetAllTracks())
    {
        // A track that requires no towers passes the second test.
        if (bothTicked(track.DIFFICULTY) && std::ranges::all_of(track.REQUIRED_TOWERS, bothHave))
            candidates.push_back(track.ID);
    }
    // The fallback is used without checking ticks or towers.
    return DrawOneOf<std::string>(candidates, "z_factor");
}

} // namespace QuickMatch
